/*
 * Brings names, titles and dates of a tree to one standard and reports what was changed or found
 * wrong. The constructor looks for stray early years and resets the preferences, after which
 * CheckIndividual and CheckMarriage are called for single records. For a name, several tries run
 * from the strictest to the mildest; each gathers its moves and findings in a Correction, which is
 * stored and reported only when the try succeeds. Impossible dates are emptied whatever becomes of
 * the name.
 */
#include "rpx/clean/standards.h"

#include <algorithm>
#include <climits>

#include "model/facts/facts.h"
#include "model/facts/own_labels.h"
#include "model/fields/fields.h"
#include "model/names/record_names.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "rpx/base/family_files.h"
#include "rpx/clean/bogon_report.h"
#include "rpx/disc/index_entry.h"
#include "search/names/search_keys.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "storage/styles/style_defaults.h"
#include "texts/batch.h"

namespace {

constexpr int FactLabelSlots = 14;
constexpr int EarlyYear = 1000, LateYear = 1500;

// The rule for titles comes before those that would take the period from "Dr.".
constexpr int kAllRules[] = {RuleSurnameBlanks,   RuleSurnameUnderscores, RuleSurnamePeriods,
                             RuleSurnameCommas,   RuleSurnameCharacters,  RuleSurnameQuestionMarks,
                             RuleSurnameEmpty,    RuleSurnameCapitals,    RuleGivenBlanks,
                             RuleTitles,          RuleGivenUnderscores,   RuleGivenPeriods,
                             RuleGivenCharacters, RuleGivenQuestionMarks, RuleGivenEmpty,
                             RuleGivenCapitals};

// Without those that make a name longer.
std::vector<int> ShortRules() {
    std::vector<int> rules(std::begin(kAllRules), std::end(kAllRules));
    // Leaves 13 of the 16 rules, in the same order.
    for (const int rule : {RuleSurnamePeriods, RuleSurnameCommas, RuleGivenPeriods}) std::erase(rules, rule);
    return rules;
}

// The four outcomes listed here are never reported, and neither is a fault that the rule has put
// right itself.
bool IsFinding(const DataRuleResult& result) {
    using enum NameFinding;
    for (const NameFinding harmless : {Underscore, Asterisk, QuestionMarks, InvalidCharacters})
        if (result.outcome == static_cast<int>(harmless)) return false;
    return !result.changed;
}

// Years of three digits far from all others are slips of the finger.
bool HasStrayEarlyYears(const FamilyFile& file) {
    int earliest = INT_MAX, earliest_usual = INT_MAX;
    for (const RecordRef record : Rpx_ListRecords(file))
        for (const FIELDCODE field : {record.marriage ? MRG_DATE_0 : IND_DATE_0, IND_DATE_1}) {
            // The second field is a date of individuals only. A marriage has just the one date to
            // look at.
            if (record.marriage && field == IND_DATE_1) continue;
            const DateValue date = Fact_GetDate(file, record, field, 0);
            // Ranges and CMV dates become 0, which is left out below, so only plain years decide.
            const int year = DateIsRange(date) || DateIsCMV(date) ? 0 : DateGetYear(date);
            if (year != 0) earliest = std::min(earliest, year);
            if (year >= EarlyYear) earliest_usual = std::min(earliest_usual, year);
        }
    // True for 186, 1820 and 1850: the earliest is below 1000 and the next usual one above 1500. A
    // date in 1450 makes old years believable and gives false, and so does a tree with early years
    // alone, where earliest_usual is still INT_MAX.
    return earliest < EarlyYear && earliest_usual != INT_MAX && earliest_usual > LateYear;
}

// What the facts are called and how the dates were meant stays.
void ResetPreferences(FamilyFile& file) {
    Style_ResetPermanent(file, false);
    Style_SetDefaults(file, CurrentFormatVersion, false);
    std::vector<std::u16string> labels;
    // All that is to stay is read before DBPrefsInitDefaults overwrites it, and written back
    // afterwards.
    for (int slot = 0; slot < FactLabelSlots; ++slot) labels.push_back(DBPrefsGetLabelSlot(file, slot));
    const int cutoff = DBPrefsGetCutoffYear(&file);
    const std::uint32_t locale = DBPrefsGetLocaleId(&file);
    const bool lds = DBPrefsIsLdsLayout(&file);
    DBPrefsInitDefaults(file);
    DBPrefsSetLdsLayout(file, lds);
    for (int slot = 0; slot < FactLabelSlots; ++slot) DBPrefsSetLabelSlot(file, slot, labels[slot]);
    DBPrefsSetCutoffYear(file, cutoff);
    DBPrefsSetLocaleId(file, locale);
    Cache_MarkChanged(file);
    DBPrefsClearLocaleSort(file);
}

// With one side empty the other comes back unchanged, without a comma. "Dr." and "Rev." give "Dr.,
// Rev.".
std::u16string Joined(const std::u16string& a, const std::u16string& b) {
    return a.empty() || b.empty() ? a + b : ToUtf16(Rpx_JoinList({ToUtf8(a), ToUtf8(b)}));
}

}  // namespace

// What one try has to store and to report, if the name comes out of it.
struct RpxStandards::Correction {
    std::u16string title, aka;
    std::vector<std::string> findings = {}, moves = {};
};

RpxStandards::RpxStandards(FamilyFile& file, RpxNumber number, RpxAppendFile& findings,
                           RpxAppendFile& changes)
    : file_(file),
      number_(number),
      findings_(findings),
      changes_(changes),
      rules_(file),
      clears_early_years_(HasStrayEarlyYears(file)) {
    // Changes the file at once, before any record is checked.
    ResetPreferences(file);
}

// Judges one result of a rule and notes in the correction what it would store and report. False
// turns the result down. Nothing is written to the file here, because the whole try may still
// fail.
bool RpxStandards::OnRuleResult(RecordNo n, const DataRuleResult& result, Correction& correction) const {
    const auto finding = [&](const std::string& text) {
        correction.findings.push_back(
            Rpx_ReportLine(RpxName::DataError, Rpx_Text(RpxName::Finding, Rpx_PersonText(file_, n), text)));
    };
    // Noted before the tests below, so a result that is then turned down has its finding in the
    // correction too.
    if (IsFinding(result)) finding(ToUtf8(DataRule_ErrorText(result.outcome, file_, 0, n)));
    if (result.moved_out.empty()) return true;

    const bool is_title = result.outcome == OutcomeTitleMoved;
    // "Earl Smith" and "Marquis Brooks II" have no other names.
    if (is_title && result.moved_out.find(u'.') == std::u16string::npos &&
        std::ranges::none_of(result.name.given, Match_IsLowerLetter))
        return false;
    std::u16string& target = is_title ? correction.title : correction.aka;
    const std::u16string after = Joined(target, result.moved_out),
                         name_field = Field_GetName(IND_NAME, Caption::Name),
                         field = Field_GetName(is_title ? IND_TITLE : IND_AKA, Caption::Name);
    // What doesn't fit is refused whole, never cut off, so no part of a name gets lost.
    if (after.size() > (is_title ? TitleMaxLength : NameMaxLength)) {
        finding(Rpx_Text(RpxName::NoRoom, result.moved_out, field));
        return false;
    }
    correction.moves.push_back(Rpx_ReportLine(
        RpxName::Changed,
        Rpx_Text(RpxName::Moved, name_field, Rec_IndName(file_, n, NameSurnameFirst), field, target,
                 name_field, Joined(result.name.surname, result.name.given), field, after)));
    // The next piece moved in the same try is added to this one and is measured against the room
    // that is left.
    target = after;
    return true;
}

// Only the mode that removes what it can't correct takes text in brackets or quotes out of a name.
void RpxStandards::MoveNicknames(RecordNo n) {
    constexpr int rules[] = {RuleSurnameCharacters, RuleGivenCharacters};
    // Spares names without such signs the run through the rules.
    if (Ind_GetName(file_, n).text.find_first_of(u"\"([<") != std::u16string::npos)
        ApplyRules(n, rules, NameRuleMode::Correct);
}

// One try at the name, true if the rules got through. The hyphens, and the stars if asked, are
// changed in the file before the rules run, and that stays even when they give up.
bool RpxStandards::CorrectName(RecordNo n, bool without_stars, bool all_rules) {
    const NameValue name = Ind_GetName(file_, n);
    std::u16string text = Match_MarkStrayHyphens(name.text);
    // Without a star in the name this try would only repeat the one before, so it fails at once.
    if (without_stars && std::erase(text, u'*') == 0) return false;
    if (text != name.text) Ind_SetName(file_, n, IND_NAME, Name_SetText(text));
    static const std::vector<int> short_rules = ShortRules();
    return ApplyRules(n, all_rules ? std::span<const int>(kAllRules) : short_rules,
                      NameRuleMode::CorrectOrGiveUp);
}

// Runs the rules and keeps title, other name and report lines in memory until they have succeeded.
// A try that fails therefore leaves no lines behind, and the next one doesn't report the same
// thing twice.
bool RpxStandards::ApplyRules(RecordNo n, std::span<const int> rules, NameRuleMode mode) {
    const Correction before{Ind_GetTitle(file_, n), Ind_GetName(file_, n, IND_AKA).text};
    Correction correction = before;
    const DataRuleAccept accept = [&](const DataRuleResult& result) {
        // In the mode Correct only results that take something out of the name are accepted; other
        // corrections wait for CorrectName.
        return (mode != NameRuleMode::Correct || !result.moved_out.empty()) &&
               OnRuleResult(n, result, correction);
    };
    if (!DataRule_CorrectIndividual(file_, rules_, n, rules, mode, accept)) return false;
    if (correction.title != before.title) Ind_SetTitle(file_, n, correction.title);
    if (correction.aka != before.aka) Ind_SetName(file_, n, IND_AKA, Name_SetText(correction.aka));
    for (const std::string& line : correction.moves) changes_.Add(line);
    for (const std::string& line : correction.findings) findings_.Add(line);
    // Findings count only when their report is switched on.
    if (findings_.IsOn()) count_ += correction.findings.size();
    return true;
}

std::vector<std::string> RpxStandards::NameColumns(RecordNo n) const {
    // With the report of changes off, both calls give an empty list, so CheckIndividual sees no
    // difference and writes no line.
    if (!changes_.IsOn()) return {};
    const NameValue name = Ind_GetName(file_, n);
    std::vector<std::string> columns = {ToUtf8(name.text)};
    for (const NamePart part : {NameGiven, NameMiddle, NameSurname, NameSuffix})
        columns.push_back(ToUtf8(Name_GetPart(name, part)));
    columns.push_back(ToUtf8(Ind_GetName(file_, n, IND_AKA).text));
    columns.push_back(ToUtf8(Ind_GetTitle(file_, n)));
    return columns;
}

bool RpxStandards::IsImpossible(DateValue date) const {
    // Must come first: the later tests read the year and compare, which makes sense only for a
    // valid date.
    if (!Rpx_IsDateValid(date)) return true;
    // Words in place of a date have no day to compare and are never impossible here.
    if (date == DateEmpty || DateIsLDS(date)) return false;
    // A range is judged by its first year. Year 0 means that none is given, which is not an early
    // year.
    const int year = DateGetYear(DateGetFirstYear(date));
    return DateCompare(date, rules_.today) > 0 || (clears_early_years_ && year != 0 && year < EarlyYear);
}

// Tidies the name, reports the difference and empties impossible dates. False means that no try
// got the name through.
bool RpxStandards::CheckIndividual(RecordNo n) {
    // Taken before MoveNicknames, so that its changes show in the report as well.
    std::vector<std::string> columns = NameColumns(n);
    MoveNicknames(n);
    // The nameless become "???", but for those of whom nothing is known at all: they are dropped.
    const bool is_tidy = RpxIndiv_IsEmpty(file_, n) || CorrectName(n, false, true) ||
                         CorrectName(n, true, true) || CorrectName(n, false, false);
    if (const std::vector<std::string> after = NameColumns(n); after != columns) {
        // The line has 15 columns: the number of the tree, seven from before and the same seven
        // from after.
        columns.insert(columns.begin(), Rpx_NumberText(number_));
        columns.insert(columns.end(), after.begin(), after.end());
        changes_.Add(Rpx_FieldLine(std::move(columns)));
    }
    for (const FIELDCODE field : {IND_DATE_0, IND_DATE_1})
        if (IsImpossible(Ind_GetFactDate(file_, n, field))) Ind_SetFactDate(file_, n, field, DateEmpty);
    return is_tidy;
}

// Only the date of the marriage is checked, by the same test as births and deaths.
void RpxStandards::CheckMarriage(RecordNo marriage) {
    if (IsImpossible(Mrg_GetFactDate(file_, marriage, MRG_DATE_0)))
        Mrg_SetFactDate(file_, marriage, MRG_DATE_0, DateEmpty);
}
