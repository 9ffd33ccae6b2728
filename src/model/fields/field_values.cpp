/*
 * Translates between stored values and the words for them, and between numbers and the way people
 * type them. Each ValueTable has an array of rows with a value and its long and short text;
 * TableOf finds the array, and the lookups walk its rows in both directions. The number functions
 * work with a point inside and exchange it for the desktop's decimal separator at the edges, so
 * that text they have written can be read back.
 */
#include "model/fields/field_values.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <iterator>
#include <span>

#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/text/locale.h"
#include "texts/model.h"
#include "texts/shared.h"

namespace {

// One row of a table. The texts are held as string ids and loaded at each use, so the tables
// themselves can be constants.
struct Value {
    int value, long_text, short_text;
};
constexpr Value sexes[] = {{0, Text::SexUnknown, Text::ShortSexUnknown},
                           {1, Text::Male, Text::ShortMale},
                           {2, Text::Female, Text::ShortFemale}};
constexpr Value kinds[] = {{0, Text::NoKind, Text::ShortNoKind},
                           {1, Text::KindUnknown, Text::ShortKindUnknown},
                           {2, Text::KindMarried, Text::ShortKindMarried},
                           {3, Text::KindFriends, Text::ShortKindFriends},
                           {4, Text::KindPartners, Text::ShortKindPartners},
                           {5, Text::KindSingle, Text::ShortKindSingle},
                           {6, Text::KindOther, Text::ShortKindOther},
                           {7, Text::KindPrivate, Text::ShortKindPrivate}};
// The values must agree with those in status_labels, which words the same statuses as names of
// facts.
constexpr Value statuses[] = {{0, Text::StatusAnnulled, Text::ShortStatusAnnulled},
                              {1, Text::StatusWidowed, Text::ShortStatusWidowed},
                              {2, Text::StatusDivorced, Text::ShortStatusDivorced},
                              {3, Text::NoneWord, Text::ShortStatusNone},
                              {4, Text::StatusOngoing, Text::ShortStatusOngoing},
                              {5, Text::StatusOther, Text::ShortStatusOther},
                              {6, Text::StatusSeparated, Text::ShortStatusSeparated},
                              {7, Text::StatusUnknown, Text::ShortStatusUnknown},
                              {8, Text::PrivateText, Text::ShortStatusPrivate}};
// Has no row for 0, unlike `kinds`: parsing a label never gives 0, and asking for the text of 0
// falls through to the last row.
constexpr Value kind_labels[] = {{1, Text::FirstMarriageKind, Text::ShortKindUnknown},
                                 {2, Text::BeginningMarriage, Text::ShortKindMarried},
                                 {3, Text::BeginningFriends, Text::ShortKindFriends},
                                 {4, Text::BeginningPartners, Text::ShortKindPartners},
                                 {5, Text::BeginningSingle, Text::ShortKindSingle},
                                 {6, Text::BeginningOther, Text::ShortKindOther},
                                 {7, Text::BeginningPrivate, Text::ShortKindPrivate}};
constexpr Value status_labels[] = {{0, Text::FirstMarriageStatus, Text::ShortStatusAnnulled},
                                   {1, Text::EndingDeath, Text::ShortStatusWidowed},
                                   {2, Text::EndingDivorce, Text::ShortStatusDivorced},
                                   {3, Text::EndingNone, Text::ShortStatusNone},
                                   {4, Text::EndingOngoing, Text::ShortStatusOngoing},
                                   {5, Text::EndingOther, Text::ShortStatusOther},
                                   {6, Text::EndingSeparation, Text::ShortStatusSeparated},
                                   {7, Text::EndingUnknown, Text::ShortStatusUnknown},
                                   {8, Text::EndingPrivate, Text::ShortStatusPrivate}};
constexpr Value parentages[] = {
    {0, Text::TieUnknown, Text::ShortUnknown},    {1, Text::TieNatural, Text::ShortTieNatural},
    {2, Text::TieAdopted, Text::ShortTieAdopted}, {3, Text::TieFoster, Text::ShortTieFoster},
    {4, Text::TieStep, Text::ShortTieStep},       {5, Text::TieFamilyMember, Text::ShortTieFamilyMember},
    {6, Text::TieAssumed, Text::ShortTieAssumed}};
constexpr Value name_formats[] = {{0, Text::HerSurnameThenHis, Text::ShortBothSurnames},
                                  {1, Text::HerMiddleNamesThenHis, Text::ShortHisSurname},
                                  {2, Text::HerOwnSurname, Text::ShortOwnSurname}};
constexpr Value import_statuses[] = {{0, Text::OriginOwn, Text::ShortOriginOwn},
                                     {1, Text::OriginAppended, Text::ShortOriginAppended},
                                     {2, Text::OriginMerged, Text::ShortOriginMerged}};
constexpr Value flags[] = {{0, Text::No, Text::No}, {1, Text::Yes, Text::Yes}};
constexpr Value preferred[] = {{0, Text::NotPreferred, Text::No}, {1, Text::Preferred, Text::Yes}};
// The rows aren't in the order of their values: 6 stands before 4, and 7 before 5. Lookups must
// therefore compare values and can't use them as an index.
constexpr Value objects[] = {{0, Text::NoneWord, Text::NoneWord},
                             {1, Text::AllCategories, Text::AllCategories},
                             {2, Text::PhotoCdType, Text::PhotoCdType},
                             {3, Text::PictureType, Text::PictureType},
                             {6, Text::DrawingType, Text::DrawingType},
                             {4, Text::SoundType, Text::SoundType},
                             {7, Text::SpreadsheetType, Text::SpreadsheetType},
                             {5, Text::VideoType, Text::VideoType},
                             {8, Text::TextType, Text::TextType},
                             {9, Text::LastType, Text::LastType}};
constexpr Value ged_sexes[] = {{0, Text::GedcomSexUnknown, Text::ShortGedcomSexUnknown},
                               {1, Text::GedcomMale, Text::ShortGedcomMale},
                               {2, Text::GedcomFemale, Text::ShortGedcomFemale}};

// A new ValueTable needs a case here, since one without it would quietly get the words of `flags`.
std::span<const Value> TableOf(ValueTable table) {
    switch (table) {
        case ValueTable::Sex: return sexes;
        case ValueTable::MarriageKind: return kinds;
        case ValueTable::MarriageStatus: return statuses;
        case ValueTable::KindLabel: return kind_labels;
        case ValueTable::StatusLabel: return status_labels;
        case ValueTable::Parentage: return parentages;
        case ValueTable::NameFormat: return name_formats;
        case ValueTable::ImportStatus: return import_statuses;
        case ValueTable::Flag: return flags;
        case ValueTable::Preferred: return preferred;
        case ValueTable::ObjectType: return objects;
        case ValueTable::GedSex: return ged_sexes;
    }
    return flags;
}

std::u16string TextOf(const Value& value, ValueForm form) {
    return String_Load(
        static_cast<std::uint32_t>(form == ValueForm::Long ? value.long_text : value.short_text));
}

// The setting is read once, at the first use, and a later change isn't noticed while the program
// runs. Only its first character counts. An empty setting, or one starting with an ASCII letter or
// digit, gives a point, because such a character couldn't be told from the number around it.
char16_t Separator() {
    static const char16_t separator = [] {
        const std::u16string text = Profile_GetString("intl", "sDecimal", u".");
        return text.empty() || (text[0] < 128 && (Char_Type(text[0]) & (CharIsLetter | CharIsDigit)))
                   ? u'.'
                   : text[0];
    }();
    return separator;
}

}  // namespace

// Searches for the highest value instead of taking the last row, so it holds for any order of
// rows. It is a value and not a count: for sexes it is 2, with three rows.
int FldValue_Last(ValueTable table) { return std::ranges::max(TableOf(table), {}, &Value::value).value; }

std::u16string FldValue_Text(ValueTable table, int value, ValueForm form) {
    const std::span<const Value> values = TableOf(table);
    for (const Value& row : values)
        if (row.value == value) return TextOf(row, form);
    // `back` is the last row as written, so a row added at the end of a table also changes how
    // unknown values read.
    return TextOf(values.back(), form);
}

// Compares without regard to case and takes the first row that matches, so where two rows have the
// same word the earlier one wins.
std::optional<int> FldValue_Parse(ValueTable table, std::u16string_view text, ValueForm form) {
    for (const Value& row : TableOf(table))
        if (Locale_StringCompare(TextOf(row, form), text, IgnoreCase) == 0) return row.value;
    return {};
}

// The short words are tried first across the entire table. A text that is the short word of one
// row and the long word of another gets the value of the former.
std::optional<int> FldValue_Parse(ValueTable table, std::u16string_view text) {
    const auto value = FldValue_Parse(table, text, ValueForm::Short);
    return value ? value : FldValue_Parse(table, text, ValueForm::Long);
}

std::optional<unsigned> FldValue_ParseUnsigned(std::u16string_view text) {
    const std::string digits = ToUtf8(String_Trim(text));
    unsigned value = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    // The number must take up the entire text apart from blanks around it: " 12 " gives 12, but
    // "12a" stops early and gives none. Empty text, a sign, or a number too big for an unsigned
    // gives none as well.
    if (error != std::errc() || end != digits.data() + digits.size()) return {};
    return value;
}

std::optional<double> FldValue_ParseFloat(std::u16string_view text) {
    std::u16string number = String_Trim(text);
    // Only the first separator is exchanged. With a comma as separator "1,5" becomes 1.5, and
    // "1,5,0" is refused at its second comma. A typed point stays as it is, so "1.5" is understood
    // there too.
    if (const std::size_t at = number.find(Separator()); at != number.npos) number[at] = u'.';
    const std::string digits = ToUtf8(number);
    double value = 0;
    const auto [end, error] =
        std::from_chars(digits.data(), digits.data() + digits.size(), value, std::chars_format::fixed);
    // The fixed format stops at an exponent, so "1e3" isn't read to its end and is refused.
    // from_chars does accept "inf" and "nan", which is why isfinite is needed; negative numbers
    // are refused too.
    if (error != std::errc() || end != digits.data() + digits.size() || !std::isfinite(value) || value < 0)
        return {};
    return value;
}

std::u16string FldValue_FormatFloat(double value, int decimals) {
    char digits[64];
    const auto [end, error] =
        std::to_chars(digits, digits + sizeof digits, value, std::chars_format::fixed, decimals);
    // A number that doesn't fit into the 64 characters gives empty text and not a cut one.
    // to_chars writes a point whatever the locale, so the separator is put in afterwards: 1.78
    // becomes 1,78 where that is a comma.
    std::u16string text(digits, error == std::errc() ? end : digits);
    if (const std::size_t at = text.find(u'.'); at != text.npos) text[at] = Separator();
    return text;
}
