#pragma once
// Files that aren't family files of today, and can be read into one.

#include <functional>
#include <string>

#include "exchange/merge/append.h"
#include "platform/ui/windows/window.h"

enum class ImportKind { None, Gedcom, DosFile, MultiDb, SingleDb };
ImportKind Main_GetImportKind(const std::string& path);  // by what the file holds
// The path after which a family file that is made from this one is named.
std::string Main_SuggestName(const std::string& source);

// Tells the user how an import went, and offers the log.
using ImportReport = std::function<void(Window owner)>;
// Makes a family file at `work_path` that is going to stand at `path`.
ImportReport Main_ImportNewFile(Window owner, const std::string& work_path, const std::string& path,
                                const std::string& source);
// Appends it to a family file, and reports unless it was cancelled.
AppendOutcome Main_ImportInto(Window owner, FamilyFile& target, const std::string& source,
                              AppendQuestions& ask);
