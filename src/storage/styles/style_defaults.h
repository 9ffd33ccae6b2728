#pragma once
// The permanent styles of a family file and their default values. The values stand in
// resources/styles/defaults.txt.

#include <string_view>

#include "storage/records/field_code.h"
#include "storage/styles/style.h"

// Makes the permanent styles that are missing or damaged and writes the values that a file of this format
// version lacks. The create and the open of a file call it. `rebuild` makes all of them anew and leaves the
// old ones behind: for files whose styles can't be trusted.
void Style_SetDefaults(FamilyFile& file, int format_version, bool rebuild);
// Deletes the permanent styles; GLOBAL only when told, and then it keeps its record number. One whose slot is
// lent gets it back and stays. Style_SetDefaults or copies must follow.
void Style_ResetPermanent(FamilyFile& file, bool global);

// The box settings that a tree had for everybody become those for men, women and others, and for pictures.
void Style_SplitBoxSettings(FamilyFile& file, RecordNo style);

// Gives a new file the settings of another: its permanent styles, GLOBAL's values and the common group.
void Style_CopyPermanentToFile(const FamilyFile& source, FamilyFile& target, const PeopleMap& map);

std::string_view Style_PermanentName(int number);  // "GLOBAL", for check logs

// What usage records call the kind of a box, of a page border and of a line.
std::string_view Style_BorderKindName(std::uint32_t kind);
std::string_view Style_FrameKindName(std::uint32_t kind);
std::string_view Style_PenKindName(std::uint32_t kind);

// The custom reports of LDS ordinances show facts that are found by their label. The model answers the field
// code of the fact's date, 0 when the file has no such fact. Without it those columns stay empty.
void Style_SetFactLookup(FIELDCODE (*date_of_fact)(const FamilyFile& file, const std::u16string& label,
                                                   bool marriage));
// The user's own facts have other numbers in another file. The model answers what a field code of the source
// is in the target; without it a copied style keeps its codes.
using FieldMapper = FIELDCODE (*)(const FamilyFile& source, FIELDCODE code, FamilyFile& target);
void Style_SetFieldMapper(FieldMapper mapper);
