#pragma once
// Who sent a GEDCOM file: the user of the family file.

#include <string>
#include <string_view>

#include "storage/family_file.h"
#include "storage/styles/style_keys.h"

struct GedSubmitter {
    std::u16string first, middle, last;
    std::u16string address1, address2, city, state, zip, country, phone;
    std::u16string date;
    bool operator==(const GedSubmitter&) const = default;
};
// In the export's style these keys hold what the sender of temple ordinances adds to his address.
inline constexpr StyleKey GedKeyStake = Opt::UserMiddleName, GedKeyUnit = Opt::UserLastName,
                          GedKeyComment1 = Opt::UserState, GedKeyComment2 = Opt::UserZip;

GedSubmitter Ged_LoadSubmitter(const FamilyFile& file);
void Ged_StoreSubmitter(FamilyFile& file, const GedSubmitter& submitter);  // 63 characters of each are kept

// Both leave out what is empty, with its separator.
std::u16string Ged_JoinName(std::u16string_view first, std::u16string_view middle, std::u16string_view last);
// "Springfield, IL  62701"
std::u16string Ged_JoinCityLine(std::u16string_view city, std::u16string_view state, std::u16string_view zip);
// The other way round. False, and nothing is changed, when the line has no city and state.
bool Ged_SplitCityLine(std::u16string_view line, GedSubmitter& submitter);
