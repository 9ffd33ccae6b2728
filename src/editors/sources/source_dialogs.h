#pragma once
// The dialogs of citations and master sources. Whatever one opening changes is one undoable action; looking
// changes nothing.

#include <optional>

#include "editors/sources/citation_edit.h"
#include "platform/ui/windows/window.h"

// The citations of one occurrence of a fact. True: the file has changed; the fact's occurrences may have
// other numbers then, and one of which nothing is left is gone.
bool Src_RunSourcesDialog(Window owner, FamilyFile& file, const CitedFact& fact, const SourceEditing& how);

// Edit > Edit Master Sources. True: the file has changed.
bool Src_EditMasterSources(Window owner, FamilyFile& file, bool read_only);
// One source, from a citation: its fields as the user has changed them, if he has. Nothing is written.
std::optional<MasterSource> SrcEdit_RunForCitation(Window owner, FamilyFile& file, RecordNo source,
                                                   const MasterSource& fields, bool read_only);

// Find Master Source. 0: none was picked; without sources nothing is shown.
RecordNo SrcNdx_Run(Window owner, const FamilyFile& file, RecordNo selected);

// What stands beside a fact: a mark when it has citations, else nothing.
std::u16string Src_GetMark(bool cited);
