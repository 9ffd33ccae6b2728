// The date of a fact. What the family file's dates can't say stays readable in the note, or in the log.
#include <algorithm>
#include <regex>

#include "exchange/gedcom/import/import_state.h"
#include "exchange/gedcom/import/other_calendars.h"
#include "model/people/death_text.h"
#include "platform/base/dates/date.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "storage/file/preferences.h"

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

// Dates in figures aren't GEDCOM, but some files have them, also behind a word or in a range. With points
// between them the day comes first, however the family file writes its own: "5.3.1850" -> "5 MAR 1850".
void NameMonths(std::u16string& text) {
    if (text.find(u'.') == text.npos) return;
    static const std::regex figures(R"((^|[^\d. ]\.?) *([0-3]?\d) *\. *(0?[1-9]|1[0-2]) *\. *)");
    std::string named = ToUtf8(text);
    for (std::smatch found; std::regex_search(named, found, figures);)
        named = found.prefix().str() + found.str(1) + ' ' + found.str(2) + ' ' +
                ToUtf8(DateMonthString(std::stoi(found[3]), 0)) + ' ' + found.suffix().str();
    text = ToUtf16(named);
}

// "5/3/1850" is in March or in May.
bool HasTwoMeanings(const std::u16string& text) {
    if (text.find_first_of(u"/-") == text.npos) return false;
    static const std::regex figures(
        R"(\b0?([1-9]|1[0-2]) *[/-] *(?!0?\1\b)(0?[1-9]|1[0-2]) *[/,-] *\d{3,4}\b)");
    return std::regex_search(ToUtf8(text), figures);
}

// "185?" and "185_" are some year of that decade; "1850/51?" and "5_MAR_1850" hide nothing.
bool HidesDigits(const std::u16string& text) {
    if (text.find_first_of(u"?_") == text.npos) return false;
    static const std::regex hidden(R"((^|[^\d/])\d{1,3}(\?|_(?![A-Za-z\d]))|/\d{3}\?|\d\?\?)");
    return std::regex_search(ToUtf8(text), hidden);
}

// "185?" and "18__" -> "BET 1850 AND 1859", "BET 1800 AND 1899". Others stay as they are.
std::u16string WithHiddenYears(const std::u16string& text) {
    const std::size_t digits = text.find_first_not_of(u"0123456789");
    if (text.size() != 4 || digits < 2 || digits > 3 || text.find_first_not_of(u"?_", digits) != text.npos)
        return text;
    const std::u16string known = text.substr(0, digits);
    return u"BET " + known + std::u16string(4 - digits, u'0') + u" AND " + known +
           std::u16string(4 - digits, u'9');
}

// "3/5-1811" and "3/5 1811" are in May, as Nordic people write it.
std::u16string WithPoints(const std::u16string& text) {
    if (text.find(u'/') == text.npos) return text;
    static const std::regex nordic(R"(\b(\d{1,2})/(\d{1,2})(?: ?- ?| )(\d{4})\b)");
    return ToUtf16(std::regex_replace(ToUtf8(text), nordic, "$1.$2.$3"));
}

// "5/3/1850" is in March, and so is "5-3-1850": only where English is spoken it may be in May.
std::u16string WithDaysFirst(const std::u16string& text) {
    if (text.find_first_of(u"/-") == text.npos) return text;
    static const std::regex figures(R"(\b(\d{1,2})([/-])(\d{1,2})\2(\d{4})\b)");
    return ToUtf16(std::regex_replace(ToUtf8(text), figures, "$1.$3.$4"));
}

// What other programs reckoned: "<1845>", and their initials before "Est. 1820-1830".
std::u16string Reckoned(const std::u16string& text) {
    if (text.starts_with(u'<') && text.ends_with(u'>')) return u"ABT " + text.substr(1, text.size() - 2);
    const std::size_t at = text.find(u" Est");
    return at == text.npos ? text : text.substr(at + 1);
}

// "(Private)": exchange files put what is no date in brackets.
std::u16string WordInBrackets(const std::u16string& text) {
    if (!text.starts_with(u'(') || !text.ends_with(u')')) return text;
    const std::u16string word = text.substr(1, text.size() - 2);
    const DateParse parsed = DateFromString(nullptr, word);
    return parsed.error || DateGetYear(parsed.date) ? text : word;
}

// "Autumn 185?", "5/3/87" or the Hebrew year 5758, but neither "YYYY", "0000-00-00", "1/1/1" and "31 DEC
// 9999" nor "Est. 2010-2070", which is how long somebody is reckoned to live.
bool TellsOfPast(const std::u16string& text) {
    constexpr int first_year = 100, first_hebrew_year = 3761;
    if (Life_SaysDead(text)) return true;
    if (text.find_first_of(u"23456789") == text.npos || Life_DeniesDeath(text)) return false;
    static const std::regex years(R"(\b\d{4}\b)");
    const std::string bytes = ToUtf8(text);
    const int now = DateGetYear(DateSystem());
    return std::all_of(std::sregex_iterator(bytes.begin(), bytes.end(), years), std::sregex_iterator(),
                       [&](const std::smatch& match) {
                           const int year = std::stoi(match.str());
                           return (year >= first_year && year <= now) ||
                                  (year >= first_hebrew_year + first_year && year <= first_hebrew_year + now);
                       });
}

struct ReadDate {
    DateValue date = DateEmpty;
    bool changed = false;  // only a part of it was understood, or it was mended
};

ReadDate ParseOurs(const FamilyFile& file, std::u16string text, bool moves_leap_day) {
    text = WithPoints(text);
    NameMonths(text);
    constexpr std::u16string_view calendar = u"GREGORIAN ";  // as version 7 names it
    for (std::size_t at; (at = text.find(calendar)) != text.npos;) text.erase(at, calendar.size());
    DateParse parsed = DateFromString(&file, text);
    if (parsed.error == DateNotUnderstood) {
        std::erase(text, u',');
        std::ranges::replace(text, u'_', u' ');
        parsed = DateFromString(&file, text);
    }
    if (!parsed.error) return {parsed.date, HasTwoMeanings(text)};
    if (parsed.error == DateTwoMeanings && parsed.date != DateEmpty) return {parsed.date, true};
    if (const DateParse reckoned = DateFromString(&file, Reckoned(text)); !reckoned.error)
        return {reckoned.date, true};
    if (parsed.error == DateNoDoubleYear || parsed.error == DateReversed || parsed.error == DateOutOfRange) {
        parsed = DateFromString(&file, text.substr(0, text.find_first_of(u"/-")));
    } else if (parsed.error == DateImpossibleDay && moves_leap_day) {
        MoveLeapDay(text);
        parsed = DateFromString(&file, text);
    }
    // Exchange files write years in full, so two digits are no question but an error.
    return {parsed.error ? DateEmpty : parsed.date, true};
}

ReadDate Parse(const FamilyFile& file, const std::u16string& text, bool moves_leap_day) {
    if (text.size() > longest_date) return {};
    const std::u16string ours = Ged_InOurCalendars(WithHiddenYears(text), DBPrefsGetCutoffYear(&file));
    if (HidesDigits(ours)) return {};
    ReadDate read = ParseOurs(file, ours, moves_leap_day);
    read.changed |= ours != text;
    return read;
}

// The only month that begins so, or is called so: in French, "jui" may be June or July. 0 for another word.
int FindMonth(const MonthNames& names, const std::u16string& word) {
    constexpr std::size_t fewest_letters = 3;
    int found = 0, count = 0;
    for (int month = 1; month <= std::ssize(names) && word.size() >= fewest_letters; ++month) {
        const auto& forms = names[static_cast<std::size_t>(month - 1)];
        if (std::ranges::count(forms, word)) return month;
        if (std::ranges::none_of(forms, [&](const auto& form) { return form.starts_with(word); })) continue;
        found = month;
        ++count;
    }
    return count == 1 ? found : 0;
}

// "22 AUG 1877 SG": some programs write the temple behind the day of an ordinance. Empty where none stands.
std::u16string TakeTemple(const FamilyFile& file, std::u16string& text) {
    constexpr std::size_t longest_code = 5;
    const std::size_t at = text.rfind(u' ') + 1;
    const std::u16string code = text.substr(at), day = String_Trim(text.substr(0, at));
    const auto is_capital = [](char16_t c) { return c >= u'A' && c <= u'Z'; };
    if (day.empty() || code.size() > longest_code || !std::ranges::all_of(code, is_capital) ||
        !DateFromString(&file, text).error || DateFromString(&file, day).error)
        return {};
    text = day;
    return code;
}

// The word of a date that a family file says with another ("EST" is "about"), or not at all. Empty for none.
std::u16string_view WordNotKept(std::u16string_view text, DateValue date) {
    if (DateIsRange(date) || DateIsCMV(date)) return {};
    for (const std::u16string_view word : {u"EST", u"CAL", u"INT", u"FROM", u"TO"})
        if (text.size() > word.size() && String_Convert(text.substr(0, word.size()), CharUpper) == word)
            return word;
    return {};
}

}  // namespace

// "5 Mai 1850": the standard knows English months only, but many programs write their own, most of all German
// ones.
std::u16string GedImport::WithEnglishMonths(const std::u16string& text) {
    if (months_.empty()) {
        if (const std::string language = Language_Find(language_); !language.empty())
            months_.push_back(Language_Months(language));
        months_.push_back(Language_Months("de"));
        for (const auto& [month, name] : {std::pair(1, u"janner"), {2, u"feber"}, {3, u"mrz"}})
            months_.back()[static_cast<std::size_t>(month - 1)].emplace_back(name);
    }
    std::u16string changed;
    for (std::size_t at = 0, end; at < text.size(); at = end) {
        const auto is_letter = [&](char16_t c) { return (Char_Type(c) & CharIsLetter) != 0; };
        const bool in_word = is_letter(text[at]);
        for (end = at; end < text.size() && is_letter(text[end]) == in_word;) ++end;
        std::u16string word = text.substr(at, end - at);
        if (in_word && DateFromString(nullptr, u"1 " + word + u" 1850").error)
            for (const MonthNames& names : months_)
                if (const int month = FindMonth(names, Language_PlainWord(word))) {
                    word = DateMonthString(month, 0);
                    break;
                }
        changed += word;
    }
    return changed;
}

// What stands below the date is the fact's, whether the date is understood or not.
void GedImport::ImportDate(RecordRef record, Fact& fact) {
    const GedLine line = line_;
    const std::u16string written = ReadLine();
    const bool is_kept = fact.date == DateEmpty && TakeDate(fact, line, written);  // else it is a second one
    if (!is_kept && !written.empty())
        AddNote(record, fact.Name() + u": " + Ged_TagFactName(GedDATE) + u" " + written, line);
    Below(line.level, [&](GedTag tag) {
        if (tag == GedSOUR) return ReadCitation(fact.citations);
        if (tag == GedNOTE) return fact.notes.push_back(NoteFor(record));
        if (tag == GedTIME && fact.tag != GedCHAN) return KeepInNote(record, fact.Name());
        if (line_.tag != "PHRASE") return LeaveOut();
        const std::u16string phrase = ReadRemark();
        AddNote(record, fact.Name() + u": " + phrase, line);
        if (!fact.date_text.empty()) return;
        fact.date_text = phrase;
        fact.tells_of_past = !Life_DeniesDeath(phrase);
    });
}

// False when the note has to tell what was written.
bool GedImport::TakeDate(Fact& fact, const GedLine& line, const std::u16string& written) {
    std::u16string text = WordInBrackets(written);
    if (days_come_first_) text = WithDaysFirst(text);
    if (Ged_IsOrdinance(fact.tag) && fact.temple.empty()) fact.temple = TakeTemple(file_, text);
    ReadDate read = Parse(file_, text, options_.batch);
    if (read.date == DateEmpty && !text.empty()) {
        text = WithEnglishMonths(text);
        read = Parse(file_, text, options_.batch);
    }
    // No word is left that could say more, such as "INT 2020 (still living)".
    const bool is_plain = DateGetYear(read.date) && !read.changed && text.find(u'(') == text.npos;
    const bool says_alive = fact.tag == GedDEAT && !is_plain && Life_SaysAlive(text);
    const auto [date, changed] = says_alive ? ReadDate{} : read;
    fact.date = date;
    fact.has_date = true;
    // "(Just after Christmas)" was written by somebody who knew more than a program that fills a line.
    const bool is_phrase = text.starts_with(u'(') && text.ends_with(u')');
    fact.tells_of_past = date == DateEmpty && (is_phrase ? !Life_DeniesDeath(text) : TellsOfPast(text));
    fact.date_text = text;
    if (date == DateEmpty && !text.empty()) Warn(GedWarnDate, line, written);
    if (date != DateEmpty && changed) Warn(GedWarnDateCut, line, written);
    if (changed || (date == DateEmpty && !text.empty()) || text.find(u'(') != text.npos) return false;
    const bool begins_with_word = !text.empty() && text[0] > u'9';
    const std::u16string_view word = begins_with_word ? WordNotKept(text, date) : u"";
    if (!word.empty()) Warn(GedWarnNearestDate, line, text, word);
    return word != u"FROM" && word != u"TO";  // who began in 1471 didn't begin after it
}
