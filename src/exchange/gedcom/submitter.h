#pragma once
// Who sent a GEDCOM file: the user of the family file (model/user_info.h).

#include <string_view>

#include "model/user_info.h"
#include "storage/styles/style_keys.h"

// In the export's style these keys hold what the sender of temple ordinances adds to his address.
inline constexpr StyleKey GedKeyStake = Opt::UserMiddleName, GedKeyUnit = Opt::UserLastName,
                          GedKeyComment1 = Opt::UserState, GedKeyComment2 = Opt::UserZip;

void Ged_StoreSubmitter(FamilyFile& file, UserInfo submitter);  // 63 characters of each text are kept
// "Springfield, IL  62701". False, and nothing is changed, when the line has no city and state.
bool Ged_SplitCityLine(std::u16string_view line, UserInfo& submitter);
