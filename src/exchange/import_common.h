#pragma once
// What all imports have in common: foreign files may hold links and names that a family file can't.

#include <string>

#include "model/kin/family_links.h"

enum class LinkResult { Linked, WasThere, TooManyParents, TooManyChildren, TooManyMarriages, FamilyFull };
LinkResult Import_LinkChild(FamilyFile& file, RecordNo child, const ParentLink& link);
// Of two husbands or two wives, the second takes the other's place.
LinkResult Import_LinkSpouse(FamilyFile& file, RecordNo individual, RecordNo family, bool as_husband);

// Of a name with its surname between backslashes. Drops given names before anything else; a single word that
// is too long is cut. False when it fitted.
bool Ged_ShortenName(std::u16string& name, std::size_t limit);

// Writes a log under this path or a free one like it -> the path. Where the folder takes no log, the user can
// still read it in the temporary one. Empty when it can't be written anywhere. Whoever can't read the
// original can't read the log.
std::string Import_WriteLog(const std::string& path, std::string_view text, const std::string& original);
