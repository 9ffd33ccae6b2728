// The date of a fact. What the family file's dates can't say stays readable in the note, or in the log.
#include <algorithm>

#include "exchange/gedcom/import/import_state.h"
#include "model/people/strip_living.h"
#include "platform/base/text/locale.h"

namespace {

constexpr std::size_t longest_date = 200;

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

struct ReadDate {
    DateValue date;
    bool changed = false;  // only a part of it was understood, or it was mended
};

ReadDate Parse(const FamilyFile& file, std::u16string text, bool moves_leap_day) {
    if (text.size() > longest_date) return {};
    // Version 7 names calendars by plain words. We keep dates as they were written.
    for (const std::u16string_view calendar : {u"GREGORIAN ", u"JULIAN "})
        for (std::size_t at; (at = text.find(calendar)) != text.npos;) text.erase(at, calendar.size());
    DateParse parsed = DateFromString(&file, text);
    if (parsed.error == DateNotUnderstood) {
        std::erase(text, u',');
        std::ranges::replace(text, u'_', u' ');
        parsed = DateFromString(&file, text);
    }
    if (!parsed.error) return {parsed.date};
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
