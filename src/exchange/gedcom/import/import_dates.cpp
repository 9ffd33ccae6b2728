// The date of a fact. What the family file's dates can't say stays readable in the note, or in the log.
#include <algorithm>
#include <array>
#include <optional>

#include "exchange/gedcom/import/import_state.h"
#include "model/people/strip_living.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

constexpr std::size_t longest_date = 200;
constexpr const char* months[] = {"JAN", "FEB", "MAR", "APR", "MAY", "JUN",
                                  "JUL", "AUG", "SEP", "OCT", "NOV", "DEC"};

// "29 FEB 1900" -> "28 FEB 1900"
void MoveLeapDay(std::u16string& text) {
    const auto is_digit = [&](std::size_t at) {
        return at < text.size() && text[at] >= u'0' && text[at] <= u'9';
    };
    for (std::size_t at = text.find(u"29"); at != text.npos; at = text.find(u"29", at + 1)) {
        if (is_digit(at - 1) || is_digit(at + 2)) continue;
        text[at + 1] = u'8';
        return;
    }
}

// Dates in figures aren't GEDCOM, but some files have them. -> the first three numbers, when there is nothing
// else but `separator`.
std::optional<std::array<int, 3>> Figures(std::u16string_view text, char16_t separator) {
    std::array<int, 3> numbers{};
    std::size_t which = 0;
    for (const char16_t c : text) {
        if (c == separator && which < 2)
            ++which;
        else if (c >= u'0' && c <= u'9')
            numbers[which] = std::min(numbers[which] * 10 + (c - u'0'), 10000);
        else if (c != u' ')
            return {};
    }
    return which == 2 ? std::optional(numbers) : std::nullopt;
}

// "5/3/1850" is in March or in May.
bool HasTwoMeanings(std::u16string_view text) {
    const auto numbers = Figures(text, u'/');
    return numbers && (*numbers)[0] <= 12 && (*numbers)[1] <= 12 && (*numbers)[0] != (*numbers)[1];
}

// "185?" is some year of that decade.
bool HidesDigits(std::u16string_view text) {
    const std::size_t mark = text.find(u'?'), digits = text.find_last_not_of(u"0123456789", mark - 1) + 1;
    return mark != text.npos && mark && mark - digits < 4 && mark != digits;
}

struct ReadDate {
    DateValue date;
    bool changed = false;  // only a part of it was understood, or it was mended
};

ReadDate Parse(const FamilyFile& file, std::u16string text, bool moves_leap_day) {
    if (text.size() > longest_date || HidesDigits(text)) return {};
    // With points between them, the day comes first everywhere.
    if (const auto day = Figures(text, u'.'); day && (*day)[0] <= 31 && (*day)[1] >= 1 && (*day)[1] <= 12)
        text = ToUtf16(std::to_string((*day)[0]) + ' ' + months[(*day)[1] - 1] + ' ' +
                       std::to_string((*day)[2]));
    // Version 7 names calendars by plain words. We keep dates as they were written.
    for (const std::u16string_view calendar : {u"GREGORIAN ", u"JULIAN "})
        for (std::size_t at; (at = text.find(calendar)) != text.npos;) text.erase(at, calendar.size());
    DateParse parsed = DateFromString(&file, text);
    if (parsed.error == DateNotUnderstood) {
        std::erase(text, u',');
        std::ranges::replace(text, u'_', u' ');
        parsed = DateFromString(&file, text);
    }
    if (!parsed.error) return {parsed.date, HasTwoMeanings(text)};
    if (parsed.error == DateNoDoubleYear || parsed.error == DateReversed || parsed.error == DateOutOfRange) {
        parsed = DateFromString(&file, text.substr(0, text.find_first_of(u"/-")));
    } else if (parsed.error == DateImpossibleDay && moves_leap_day) {
        MoveLeapDay(text);
        parsed = DateFromString(&file, text);
    }
    // Exchange files write years in full, so two digits are no question but an error.
    return {parsed.error ? DateEmpty : parsed.date, true};
}

// The word of a date that a family file says with another ("EST" is "about"), or not at all. Empty for none.
std::u16string_view WordNotKept(std::u16string_view text, DateValue date) {
    if (text.find(u"JULIAN") != text.npos) return u"JULIAN";
    if (DateIsRange(date) || DateIsCMV(date)) return {};
    for (const std::u16string_view word : {u"EST", u"CAL", u"INT", u"FROM", u"TO"})
        if (text.size() > word.size() && String_Convert(text.substr(0, word.size()), CharUpper) == word)
            return word;
    return {};
}

}  // namespace

void GedImport::ImportDate(RecordRef record, Fact& fact) {
    if (fact.date != DateEmpty) return KeepInNote(record, fact.Name());  // a second one
    const std::u16string text = Value();
    const auto [date, changed] = Parse(file_, text, options_.batch);
    fact.date = date;
    fact.has_date = true;
    fact.is_denied = fact.tag == GedDEAT && !text.empty() && Life_DeniesDeath(text);
    if (date == DateEmpty && !text.empty()) Warn(GedWarnDate);
    if (date != DateEmpty && changed) Warn(GedWarnDateCut);
    if (changed || (date == DateEmpty && !text.empty()) || text.find(u'(') != text.npos)
        return KeepInNote(record, fact.Name());
    const bool begins_with_word = !text.empty() && text[0] > u'9';
    if (const std::u16string_view word = begins_with_word ? WordNotKept(text, date) : u""; !word.empty())
        Warn(GedWarnNearestDate, line_, text, word);
    Inside([&](GedTag tag) {
        const bool says_more = line_.tag == "PHRASE" || (tag == GedTIME && fact.tag != GedCHAN);
        says_more ? KeepInNote(record, fact.Name()) : LeaveOut();
    });
}
