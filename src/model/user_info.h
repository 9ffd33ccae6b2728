#pragma once
// Who keeps the family file. GEDCOM files name him as their sender, family group sheets as their preparer,
// and forms that are sent online begin with his address.
//
// Whatever changes the file belongs to the caller's action.

#include <string>
#include <string_view>

#include "storage/family_file.h"
#include "texts/model.h"

struct UserInfo {
    std::u16string first, middle, last;
    std::u16string address1, address2, city, state, zip, country, phone;
    std::u16string date;  // when he gave it, as he typed it
    std::u16string email = {};

    std::u16string Name() const;      // "Ann May Lee"
    std::u16string CityLine() const;  // "Springfield, IL  62701"
    bool operator==(const UserInfo&) const = default;
};
// Every text of it, for whoever treats them alike.
inline constexpr std::u16string UserInfo::*UserInfoTexts[] = {
    &UserInfo::first,    &UserInfo::middle, &UserInfo::last,  &UserInfo::address1,
    &UserInfo::address2, &UserInfo::city,   &UserInfo::state, &UserInfo::zip,
    &UserInfo::country,  &UserInfo::phone,  &UserInfo::date,  &UserInfo::email};

UserInfo UserInfo_Load(const FamilyFile& file);
void UserInfo_Store(FamilyFile& file, const UserInfo& user);
bool UserInfo_IsEmpty(const FamilyFile& file);  // the date doesn't count
// Gives the family group sheet the preparer's lines that it lacks.
void UserInfo_SeedGroupSheet(FamilyFile& file, const UserInfo& user);

// ---- the user as one of the family ----

// Whom the names were taken from; 0 nobody.
RecordNo UserInfo_GetSource(const FamilyFile& file);
void UserInfo_SetSource(FamilyFile& file, RecordNo individual);
// The three names become that person's. The source stays as it is.
void UserInfo_TakeNames(const FamilyFile& file, RecordNo individual, UserInfo& user);
void UserInfo_CopyFromInd(FamilyFile& file, RecordNo individual);  // the same, stored
void UserInfo_ClearNames(FamilyFile& file);
// The names go with the person that they came from. Every deletion calls it.
void UserInfo_ForgetInd(FamilyFile& file, RecordNo individual);

// ---- checks of what is typed ----

std::u16string UserInfo_DefaultCountry();  // only its addresses and phone numbers are checked

// Each is the number of the text that tells the user.
enum class UserInfoFault {
    None = 0,
    State = Text::BadState,
    Zip = Text::BadZip,
    Email = Text::BadEmail,
    Phone = Text::BadPhone
};
// The first thing that is wrong. A state's name becomes its two letters on the way.
UserInfoFault UserInfo_Check(UserInfo& user);
bool UserInfo_IsEmail(std::u16string_view text);

// What stands for a name that is missing.
bool UserInfo_IsNone(std::u16string_view text);
void UserInfo_SetNone(std::u16string& text);
