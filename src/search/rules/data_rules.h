#pragma once
// The rules for names, titles and dates, applied to the people of a family file.
//
//     const DataRules rules(file);   // once for a whole report
//     for (const DataRuleResult& found : DataRule_CheckIndividual(rules, n, codes, NameRuleMode::Check)) ...
//
// Findings come in the order of the codes; codes that aren't a function's own are passed over. Only
// DataRule_CorrectIndividual changes the file.

#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "model/names/name_value.h"
#include "search/names/name_rules.h"
#include "search/rules/date_rules.h"
#include "storage/family_file.h"
#include "storage/records/field_code.h"

// What is looked up once for many people.
struct DataRules {
    explicit DataRules(const FamilyFile& family_file);
    FIELDCODE FieldOf(FIELDCODE date) const;  // as DataRule_FieldOf, of a date that a rule names
    DateValue OwnDate(RecordNo individual, FIELDCODE date) const;

    const FamilyFile& file;
    std::unique_ptr<WordTable> words;       // the titles
    std::map<FIELDCODE, FIELDCODE> fields;  // of all dates that rules name
    DateValue today = DateSystem();
};
FIELDCODE DataRule_BurialField(const FamilyFile& file);

struct DataRuleNameTexts {
    std::u16string given;  // behind a comma in it stands what a rule adds to the suffix
    std::u16string surname;
    std::u16string suffix = {};     // with the comma that it was typed with, and what stands in brackets
    bool marked = false;            // the surname was typed between backslashes
    bool surname_first = false;     // as names are written in China: "\Wang\ Wei"
    bool brackets_misread = false;  // those in `suffix` were taken for the surname, or for its end
    bool operator==(const DataRuleNameTexts&) const = default;
};
DataRuleNameTexts DataRule_GetNameTexts(const NameValue& name);
std::optional<NameValue> DataRule_BuildName(const DataRuleNameTexts& texts);  // none: too long for a name

struct DataRuleResult {
    int outcome = 0;  // a NameFinding, a RuleOutcome, or the date rule's own number
    int rule = 0;
    DateValue a = {}, b = {};  // that a date rule compared
    bool changed = false;      // a name rule has a correction
    // With this one correction in the modes that correct, else as it was.
    DataRuleNameTexts name = {};
    std::u16string moved_out = {};  // text in brackets, titles
};
using DataRuleResults = std::vector<DataRuleResult>;

// Name and title rules; each sees the name as it is given.
DataRuleResults DataRule_CheckName(const DataRules& rules, const DataRuleNameTexts& name,
                                   std::span<const int> codes, NameRuleMode mode);
// Those, and the rules about two of the person's own dates. Today stands in for a missing death or burial.
DataRuleResults DataRule_CheckIndividual(const DataRules& rules, RecordNo individual,
                                         std::span<const int> codes, NameRuleMode mode,
                                         int name_occurrence = 0);
// Rules for a mother or a father count only for a parent of that sex. `marriage` may be 0.
DataRuleResults DataRule_CheckParentChild(const DataRules& rules, RecordNo marriage, RecordNo parent,
                                          RecordNo child, std::span<const int> codes);
// RuleMarriedTooYoung and RuleMarriedAfterDeath.
DataRuleResults DataRule_CheckMarriage(const DataRules& rules, RecordNo marriage, RecordNo individual,
                                       std::span<const int> codes);

// Like DataRule_CheckIndividual, but each correction that `accept` takes (without one: all) is what the next
// rule sees, and the name is stored in the end: in the mode CorrectOrGiveUp always, tidied. False, and
// nothing stored, when it has become too long.
using DataRuleAccept = std::function<bool(const DataRuleResult&)>;
bool DataRule_CorrectIndividual(FamilyFile& file, const DataRules& rules, RecordNo individual,
                                std::span<const int> codes, NameRuleMode mode,
                                const DataRuleAccept& accept = {}, int name_occurrence = 0);

// With all the rules there are for an individual, a child, the age at a marriage.
bool DataRule_CheckAll(FamilyFile& file, const DataRules& rules, RecordNo individual, NameRuleMode mode,
                       const DataRuleAccept& accept = {});
DataRuleResults DataRule_CheckChild(const DataRules& rules, RecordNo marriage, RecordNo parent,
                                    RecordNo child);
DataRuleResults DataRule_CheckMarriageAge(const DataRules& rules, RecordNo marriage, RecordNo individual);

// A finding in words, by its outcome, or by the numbers 1294, 1295 and 1298 to 1300 of the data errors
// report. Some name the individual (a parent, a spouse) or the couple. Empty for a number without words.
std::u16string DataRule_ErrorText(int outcome, const FamilyFile& file, RecordNo marriage,
                                  RecordNo individual);
