/*
 * Keeps the texts about the file's keeper as strings of one permanent style record, along with the
 * number of the person that his names were taken from. Loading and storing walk the style keys and
 * the members of UserInfo in step, so a UserInfo is a plain copy that reaches the file only when
 * it is stored. The functions about a person change the names and leave address, phone and date
 * alone. The checks work on the copy in memory, so a caller runs them before storing.
 */
#include "model/user_info.h"

#include <algorithm>
#include <iterator>

#include "model/facts/place_format.h"
#include "model/people/individual.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "storage/styles/style.h"
#include "texts/model.h"

namespace {

constexpr std::u16string_view kNone = u"<none>";

// In the order of UserInfoTexts.
constexpr StyleKey kKeys[] = {Opt::UserFirstName, Opt::UserMiddleName, Opt::UserLastName, Opt::UserAddress1,
                              Opt::UserAddress2,  Opt::UserCity,       Opt::UserState,    Opt::UserZip,
                              Opt::UserCountry,   Opt::UserPhone,      Opt::UserDate,     Opt::UserEmail};
// This catches a differing count only. Two keys in the wrong order still compile, and would load
// one text into the member of another.
static_assert(std::size(kKeys) == std::size(UserInfoTexts));

RecordNo StyleOf(const FamilyFile& file) { return Style_GetPermanent(file, PermSubmitter); }

// `between` appears only if both sides have text. Without a middle name the result is "Ann Lee"
// with one space, and a zip alone has no blanks before it.
std::u16string Join(std::u16string_view first, std::u16string_view between, std::u16string_view second) {
    return std::u16string(first).append(first.empty() || second.empty() ? u"" : between).append(second);
}

bool IsDigit(char16_t c) { return c >= u'0' && c <= u'9'; }
bool IsLetter(char16_t c) { return Char_Type(c) & CharIsLetter; }

// `hyphens` holds positions counted from 0. A hyphen is allowed there but not demanded, since a
// digit passes at any position.
bool HasOnlyDigits(std::u16string_view text, std::initializer_list<std::size_t> hyphens) {
    for (std::size_t at = 0; at < text.size(); ++at)
        if (!IsDigit(text[at]) && !(text[at] == u'-' && std::ranges::count(hyphens, at))) return false;
    return true;
}

// Only a text of 5 or 10 characters is looked into, so an empty zip passes. "62701" and
// "62701-1234" are fine, "6270A" isn't.
bool IsZip(std::u16string_view zip) {
    return (zip.size() != 5 && zip.size() != 10) || HasOnlyDigits(zip, {5});
}
// Ten characters for "2175550123", twelve for "217-555-0123", whose hyphens stand at 3 and 7.
// Blanks or brackets make it fail.
bool IsPhone(std::u16string_view phone) {
    return (phone.size() == 10 || phone.size() == 12) && HasOnlyDigits(phone, {3, 7});
}

}  // namespace

std::u16string UserInfo::Name() const { return Join(Join(first, u" ", middle), u" ", last); }
std::u16string UserInfo::CityLine() const { return Join(Join(city, u", ", state), u"  ", zip); }

UserInfo UserInfo_Load(const FamilyFile& file) {
    UserInfo user;
    for (std::size_t i = 0; i < std::size(kKeys); ++i)
        user.*UserInfoTexts[i] = Style_GetString(file, StyleOf(file), kKeys[i]);
    return user;
}

void UserInfo_Store(FamilyFile& file, const UserInfo& user) {
    for (std::size_t i = 0; i < std::size(kKeys); ++i)
        Style_SetString(file, StyleOf(file), kKeys[i], user.*UserInfoTexts[i]);
}

bool UserInfo_IsEmpty(const FamilyFile& file) {
    UserInfo user = UserInfo_Load(file);
    // Cleared in the loaded copy only. The comparison takes in every member, so a date left in
    // would make the user count as filled in.
    user.date.clear();
    return user == UserInfo();
}

void UserInfo_SeedGroupSheet(FamilyFile& file, const UserInfo& user) {
    const RecordNo sheet = Style_GetPermanent(file, PermFamilyGroupSheet);
    const auto lacks = [&](StyleKey key) { return Style_GetString(file, sheet, key).empty(); };
    // Only fills gaps: what the sheet already has stays, and an empty text is never written. A
    // second call with the same user therefore changes nothing.
    const auto seed = [&](StyleKey key, const std::u16string& text) {
        if (!text.empty() && lacks(key)) Style_SetString(file, sheet, key, text);
    };
    // The sheet takes the whole name as one line under the key of the first name. Without a first
    // name nothing is written, even if there is a last name.
    if (!user.first.empty()) seed(Opt::UserFirstName, user.Name());
    // An address is one thing: the lines of two don't mix.
    if (!user.address1.empty() && lacks(Opt::UserAddress1)) {
        seed(Opt::UserAddress1, user.address1);
        seed(Opt::UserAddress2, user.address2);
        // City, state and zip go in as one line under the key of the city.
        seed(Opt::UserCity, user.CityLine());
    }
    seed(Opt::UserPhone, user.phone);
    seed(Opt::UserDate, user.date);
}

RecordNo UserInfo_GetSource(const FamilyFile& file) {
    // The number lies in the same style record as the texts, but as a value and not as a string.
    return Style_GetValue(file, StyleOf(file), Opt::Individual);
}

void UserInfo_SetSource(FamilyFile& file, RecordNo individual) {
    Style_SetValue(file, StyleOf(file), Opt::Individual, individual);
}

// Replaces all three names in `user`, whatever they held before. Nothing is written to the file.
void UserInfo_TakeNames(const FamilyFile& file, RecordNo individual, UserInfo& user) {
    const NameValue name = Ind_GetName(file, individual);
    user.first = Name_GetPart(name, NameGiven);
    user.middle = Name_GetPart(name, NameMiddle);
    user.last = Name_GetPart(name, NameSurname);
}

void UserInfo_CopyFromInd(FamilyFile& file, RecordNo individual) {
    // Loaded first because storing writes every text. Starting from an empty UserInfo would wipe
    // the address, the phone and the rest.
    UserInfo user = UserInfo_Load(file);
    UserInfo_TakeNames(file, individual, user);
    UserInfo_Store(file, user);
}

void UserInfo_ClearNames(FamilyFile& file) {
    for (const StyleKey key : {Opt::UserFirstName, Opt::UserMiddleName, Opt::UserLastName})
        Style_SetString(file, StyleOf(file), key, {});
}

void UserInfo_ForgetInd(FamilyFile& file, RecordNo individual) {
    // Names that came from somebody else, or were typed in, stay. `individual` has to be a real
    // record, as 0 would match the source that means nobody.
    if (UserInfo_GetSource(file) != individual) return;
    UserInfo_ClearNames(file);
    UserInfo_SetSource(file, 0);
}

std::u16string UserInfo_DefaultCountry() { return String_Load(Text::DefaultCountry); }

// Checks state, zip, email and phone in this order and stops at the first fault. A state that was
// already turned into its letters stays so in `user` even if a later check fails. The country must
// equal the default text exactly. With another one, or none, only the email is checked.
UserInfoFault UserInfo_Check(UserInfo& user) {
    const bool is_at_home = user.country == UserInfo_DefaultCountry();
    if (is_at_home && !user.state.empty()) {
        const std::u16string letters = Loc2aprx_StateAbbrev(user.state);
        if (letters.empty()) return UserInfoFault::State;
        user.state = letters;
    }
    if (is_at_home && !IsZip(user.zip)) return UserInfoFault::Zip;
    if (!user.email.empty() && !UserInfo_IsEmail(user.email)) return UserInfoFault::Email;
    if (is_at_home && !user.phone.empty() && !IsPhone(user.phone)) return UserInfoFault::Phone;
    return UserInfoFault::None;
}

bool UserInfo_IsEmail(std::u16string_view text) {
    const std::size_t sign = text.find(u'@'), dot = text.rfind(u'.');
    if (sign == text.npos || dot == text.npos || dot < sign) return false;
    const std::u16string_view ending = text.substr(dot + 1);
    // An ending of two characters may contain digits, a longer one must be all letters. A single
    // character is too short.
    return ending.size() >= 2 && std::ranges::all_of(ending, [&](char16_t c) {
               return IsLetter(c) || (ending.size() == 2 && IsDigit(c));
           });
}

// Case doesn't matter, so "<None>" typed by hand counts too.
bool UserInfo_IsNone(std::u16string_view text) { return Locale_StringCompare(text, kNone, IgnoreCase) == 0; }

void UserInfo_SetNone(std::u16string& text) { text = kNone; }
