#include "search/rules/data_rules.h"

#include <algorithm>
#include <array>
#include <iterator>
#include <utility>

#include "model/fields/fields.h"
#include "model/kin/family_links.h"
#include "model/names/name_endings.h"
#include "model/names/name_format.h"
#include "model/names/record_names.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/direction.h"
#include "platform/base/text/locale.h"
#include "search/rules/name_brackets.h"
#include "search/rules/title_rules.h"
#include "texts/search.h"
#include "texts/shared.h"

namespace {

struct NameRuleRow {
    int surname, given;
    NameRule rule;
};
constexpr NameRuleRow kNameRules[] = {
    {RuleSurnameBlanks, RuleGivenBlanks, NameRule::Blanks},
    {RuleSurnameHyphens, RuleGivenHyphens, NameRule::Hyphens},
    {RuleSurnameUnderscores, RuleGivenUnderscores, NameRule::Underscores},
    {RuleSurnameAsterisks, RuleGivenAsterisks, NameRule::Asterisks},
    {RuleSurnamePeriods, RuleGivenPeriods, NameRule::Periods},
    {RuleSurnameCommas, RuleGivenCommas, NameRule::TrailingCommas},
    {RuleSurnameCharacters, RuleGivenCharacters, NameRule::InvalidCharacters},
    {RuleSurnameQuestionMarks, RuleGivenQuestionMarks, NameRule::QuestionMarks},
    {RuleSurnameEmpty, RuleGivenEmpty, NameRule::Empty},
    {RuleSurnameCapitals, RuleGivenCapitals, NameRule::Capitals},
};

bool Corrects(NameRuleMode mode) {
    return mode == NameRuleMode::CorrectOrGiveUp || mode == NameRuleMode::Correct;
}
bool IsNameCode(int code) { return code <= RuleTitlesUnused; }

// "[--?--]", "..." and "N.N." say that a name isn't known, as "???" does.
bool SaysUnknown(std::u16string_view text) {
    if (text == u"N.N." || text == u"N. N.") return true;
    return !text.empty() && text != u"*" && text.find(u'\\') == text.npos &&
           std::ranges::none_of(text, [](char16_t c) { return Match_IsLetter(c) || Match_IsDigit(c); });
}

// "山田太郎" has its given name, although no blank tells where it begins.
bool IsWholeName(std::u16string_view surname) {
    constexpr char16_t first_of_east_asia = 0x2E80;
    return surname.size() > 2 &&
           std::ranges::all_of(surname, [](char16_t c) { return c >= first_of_east_asia; });
}

// "SR" is "Sr", and "iii" is "III". All other endings are as they were typed.
std::u16string WithItsCapitals(std::u16string_view ending) {
    std::u16string text(ending);
    const std::size_t first = std::min(text.find_first_not_of(u" ,("), text.size());
    if (Name_IsGeneration(ending.substr(first))) return String_Convert(text, CharUpper);
    if (!Name_IsJunior(ending.substr(first))) return text;
    text = String_Convert(text, CharLower);
    text[first] = Match_Upper(text[first]);
    return text;
}

int ApplyNameRule(WordTable& words, int code, NameRuleMode mode, DataRuleNameTexts& name,
                  std::u16string& moved_out) {
    if (code >= RuleSuffixes)
        return Match_ApplyTitleRule(words, code, Corrects(mode), name.given, name.surname, moved_out);
    if (code == RuleGivenEmpty && IsWholeName(name.surname)) return 0;
    const std::u16string& text = code <= RuleSurnameCapitals ? name.surname : name.given;
    // But "(?)" and "[?]" may as well be a doubt about the surname before them.
    const bool is_doubt = code == RuleSurnameCharacters && !text.ends_with(u'?') &&
                          text.find_first_not_of(u"([?])") == text.npos;
    if (SaysUnknown(text) && !is_doubt) return 0;
    NameFinding brackets = NameFinding::None, finding = NameFinding::None;
    if (code == RuleSurnameCharacters) brackets = Brackets_CheckSurname(mode, name);
    for (const NameRuleRow& row : kNameRules) {
        if (code == row.surname && brackets == NameFinding::None)
            finding = Match_ApplyNameRule(words, row.rule, mode, name.surname, moved_out);
        if (code == row.given) finding = Match_ApplyGivenRule(words, row.rule, mode, name.given, moved_out);
    }
    if (code == RuleGivenCharacters) brackets = Brackets_CheckSuffix(words, mode, name, moved_out);
    return static_cast<int>(brackets == NameFinding::None ? finding : brackets);
}

std::optional<DataRuleResult> TestName(const DataRules& rules, int code, NameRuleMode mode,
                                       const DataRuleNameTexts& name) {
    // Most names pass every rule: they are tried in a copy that needs no new memory.
    static thread_local DataRuleResult result;
    result.name = name;
    result.moved_out.clear();
    result.rule = code;
    result.outcome = ApplyNameRule(*rules.words, code, mode, result.name, result.moved_out);
    if (!result.outcome) return {};
    result.changed = result.name != name;
    if (!Corrects(mode)) result.name = name;
    return result;
}

std::optional<DataRuleResult> TestDates(int code, DateValue a, DateValue b) {
    if (!DataRule_IsUnlikely(code, a, b)) return {};
    return DataRuleResult{.outcome = code, .rule = code, .a = a, .b = b};
}

std::optional<DataRuleResult> TestLife(const DataRules& rules, RecordNo individual, int code) {
    const DateRule* const rule = DataRule_FindDateRule(code);
    if (!rule || rule->whose != DateRule::Own) return {};
    const DateValue last = rules.OwnDate(individual, rule->b);
    return TestDates(code, rules.OwnDate(individual, rule->a), last == DateEmpty ? rules.today : last);
}

// The date that the child's own is held against. Who is too young to be a parent is so as either.
DateValue ParentsDate(const DataRules& rules, const DateRule& rule, RecordNo marriage, RecordNo parent) {
    if (rule.whose == DateRule::Parents)
        return marriage ? Mrg_GetFactDate(rules.file, marriage, rule.b) : DateEmpty;
    const bool of_either = rule.rule == RuleMotherTooYoung || rule.rule == RuleFatherTooYoung;
    const Sex sex = rule.whose == DateRule::Mothers ? SexFemale : SexMale;
    return of_either || Ind_GetSex(rules.file, parent) == sex ? Ind_GetFactDate(rules.file, parent, rule.b)
                                                              : DateEmpty;
}

template <class Test>
DataRuleResults Collect(std::span<const int> codes, Test test) {
    DataRuleResults results;
    for (const int code : codes)
        if (std::optional<DataRuleResult> result = test(code)) results.push_back(std::move(*result));
    return results;
}

DataRuleNameTexts NameOf(const FamilyFile& file, RecordNo individual, int occurrence) {
    return DataRule_GetNameTexts(Ind_GetName(file, individual, IND_NAME, occurrence));
}

// The given names of a list of people are checked without the rule for commas: a suffix has one.
bool IsListedNameCode(int code) { return IsNameCode(code) && code != RuleGivenCommas; }

bool Correct(FamilyFile& file, const DataRules& rules, RecordNo individual, std::span<const int> codes,
             NameRuleMode mode, const DataRuleAccept& accept, int occurrence, bool (*is_name_code)(int)) {
    DataRuleNameTexts name = NameOf(file, individual, occurrence);
    bool changed = false;
    for (const int code : codes) {
        const bool of_name = is_name_code(code);
        const auto result = of_name ? TestName(rules, code, mode, name) : TestLife(rules, individual, code);
        if (!result || (accept && !accept(*result)) || !of_name || !Corrects(mode)) continue;
        name = result->name;
        changed = true;
    }
    if (!changed && mode != NameRuleMode::CorrectOrGiveUp) return true;
    const std::optional<NameValue> built = DataRule_BuildName(name);
    if (built) Ind_SetName(file, individual, IND_NAME, *built, occurrence);
    return built.has_value();
}

}  // namespace

DataRules::DataRules(const FamilyFile& family_file) : file(family_file), words(Match_TitleTable()) {
    for (const DateRule& rule : DataRule_DateRules())
        for (const FIELDCODE date : {rule.a, rule.b})
            if (!fields.contains(date)) fields[date] = DataRule_FieldOf(file, date);
}

FIELDCODE DataRules::FieldOf(FIELDCODE date) const { return fields.at(date); }

DateValue DataRules::OwnDate(RecordNo individual, FIELDCODE date) const {
    const FIELDCODE field = FieldOf(date);
    return field ? Ind_GetFactDate(file, individual, field) : DateEmpty;
}

FIELDCODE DataRule_BurialField(const FamilyFile& file) {
    return DataRule_FieldOf(file, DataRule_FactNamed(Text::Burial));
}

DataRuleNameTexts DataRule_GetNameTexts(const NameValue& name) {
    if (Name_IsEmpty(name)) return {};
    const std::u16string typed = Name_GetSurname(name), given = Name_Format(name, NameGivenNames);
    const bool marked = typed.size() >= 2 && typed.front() == u'\\' && typed.back() == u'\\';
    DataRuleNameTexts texts = {given, std::u16string(Name_GetPart(name, NameSurname)),
                               std::u16string(Name_GetPart(name, NameSuffix)), marked,
                               marked && !given.empty() && name.text.starts_with(u'\\')};
    if (SaysUnknown(texts.surname)) return texts;  // "[--?--]"
    return Brackets_PutBehind(std::move(texts));
}

std::optional<NameValue> DataRule_BuildName(const DataRuleNameTexts& texts) {
    const std::size_t comma = std::min(texts.given.find(u','), texts.given.size());
    std::u16string_view given = std::u16string_view(texts.given).substr(0, comma);
    const std::u16string_view more_suffix = std::u16string_view(texts.given).substr(comma);
    std::u16string_view ending = texts.suffix;
    // "Thomas Sr. \James\"
    if (const std::size_t last = given.rfind(u' ');
        last != given.npos && more_suffix.empty() && ending.empty()) {
        const std::u16string_view word = given.substr(last + 1);
        if (Name_IsJunior(word) || (Name_IsGeneration(word) && word.size() > 1)) {
            ending = word;
            given = given.substr(0, last);
        }
    }
    const std::u16string suffix = WithItsCapitals(ending);
    const auto build = [&](bool marked) -> std::optional<NameValue> {
        const std::u16string surname = marked ? u'\\' + texts.surname + u'\\' : texts.surname;
        std::u16string text;
        std::array<std::u16string_view, 4> parts = {given, surname, more_suffix, suffix};
        if (texts.surname_first) std::swap(parts[0], parts[1]);
        for (const std::u16string_view part : parts) {
            if (!text.empty() && !part.empty() && part.front() != u',') text += u' ';
            text += part;
        }
        return text.size() <= NameMaxLength ? std::optional(Name_SetText(text)) : std::nullopt;
    };
    if (texts.surname.find(u'\\') != texts.surname.npos) return build(false);
    const std::optional<NameValue> name = build(texts.marked || texts.surname.empty());
    // Without its marks a surname of two words would lose the first.
    return name && Name_GetPart(*name, NameSurname) != texts.surname ? build(true) : name;
}

DataRuleResults DataRule_CheckName(const DataRules& rules, const DataRuleNameTexts& name,
                                   std::span<const int> codes, NameRuleMode mode) {
    return Collect(codes, [&](int code) {
        return IsListedNameCode(code) ? TestName(rules, code, mode, name) : std::nullopt;
    });
}

DataRuleResults DataRule_CheckIndividual(const DataRules& rules, RecordNo individual,
                                         std::span<const int> codes, NameRuleMode mode, int name_occurrence) {
    const DataRuleNameTexts name = std::ranges::any_of(codes, IsNameCode)
                                       ? NameOf(rules.file, individual, name_occurrence)
                                       : DataRuleNameTexts();
    return Collect(codes, [&](int code) {
        return IsListedNameCode(code) ? TestName(rules, code, mode, name) : TestLife(rules, individual, code);
    });
}

DataRuleResults DataRule_CheckParentChild(const DataRules& rules, RecordNo marriage, RecordNo parent,
                                          RecordNo child, std::span<const int> codes) {
    const FamilyFile& file = rules.file;
    if (!parent || !child) return {};
    const DateValue birth = Ind_GetFactDate(file, child, IND_DATE_0);
    return Collect(codes, [&](int code) -> std::optional<DataRuleResult> {
        const DateRule* const rule = DataRule_FindDateRule(code);
        if (!rule) return {};
        switch (rule->whose) {
            case DateRule::Own:
            case DateRule::Marriages: return {};
            case DateRule::Siblings:
                if (const int position = marriage ? Rec_FindChild(file, marriage, child) : 0; position > 1)
                    return TestDates(
                        code, Ind_GetFactDate(file, Rec_GetChild(file, marriage, position - 1), IND_DATE_0),
                        birth);
                return {};
            default: return TestDates(code, birth, ParentsDate(rules, *rule, marriage, parent));
        }
    });
}

DataRuleResults DataRule_CheckMarriage(const DataRules& rules, RecordNo marriage, RecordNo individual,
                                       std::span<const int> codes) {
    return Collect(codes, [&](int code) -> std::optional<DataRuleResult> {
        const DateRule* const rule = DataRule_FindDateRule(code);
        if (!marriage || !individual || !rule || rule->whose != DateRule::Marriages) return {};
        return TestDates(code, Ind_GetFactDate(rules.file, individual, rule->a),
                         Mrg_GetFactDate(rules.file, marriage, rule->b));
    });
}

bool DataRule_CorrectIndividual(FamilyFile& file, const DataRules& rules, RecordNo individual,
                                std::span<const int> codes, NameRuleMode mode, const DataRuleAccept& accept,
                                int name_occurrence) {
    return Correct(file, rules, individual, codes, mode, accept, name_occurrence, IsListedNameCode);
}

bool DataRule_CheckAll(FamilyFile& file, const DataRules& rules, RecordNo individual, NameRuleMode mode,
                       const DataRuleAccept& accept) {
    std::vector<int> codes;
    for (const auto& [first, last] : {std::pair{RuleSurnameBlanks, RuleSurnameCapitals},
                                      {RuleGivenBlanks, RuleGivenCapitals},
                                      {RuleSuffixes, RuleTitlesUnused}})
        for (int code = first; code <= last; ++code) codes.push_back(code);
    for (const DateRule& rule : DataRule_DateRules())
        if (rule.whose == DateRule::Own) codes.push_back(rule.rule);
    std::ranges::sort(codes);
    return Correct(file, rules, individual, codes, mode, accept, 0, IsNameCode);
}

DataRuleResults DataRule_CheckChild(const DataRules& rules, RecordNo marriage, RecordNo parent,
                                    RecordNo child) {
    constexpr int codes[] = {RuleMotherTooYoung,        RuleFatherTooYoung,      RuleMotherTooOld,
                             RuleBornAfterMotherDied,   RuleBornAfterFatherDied, RuleBornBeforeMarriage,
                             RuleBornLongAfterMarriage, RuleChildrenOutOfOrder};
    return DataRule_CheckParentChild(rules, marriage, parent, child, codes);
}

DataRuleResults DataRule_CheckMarriageAge(const DataRules& rules, RecordNo marriage, RecordNo individual) {
    constexpr int codes[] = {RuleMarriedTooYoung};
    return DataRule_CheckMarriage(rules, marriage, individual, codes);
}

std::u16string DataRule_ErrorText(int outcome, const FamilyFile& file, RecordNo marriage,
                                  RecordNo individual) {
    static constexpr struct {
        int outcome, text;
        DateRule::Names names = DateRule::Nobody;
    } rows[] = {
        {1, Text::NameNotChecked},
        {2, Text::NameWithSurnameAmongGiven},
        {3, Text::NameWithWrongCapitals},
        {4, Text::NameMisspelled},
        {5, Text::NameWithLooseHyphen},
        {6, Text::NameWithManyBlanks},
        {7, Text::NameWithWrongCharacter},
        {8, Text::NameWithWrongCharacter},
        {9, Text::NameWithWrongCharacter},
        {10, Text::NameWithWrongPeriod},
        {11, Text::NameWithWrongCharacter},
        {12, Text::NameIncomplete},
        {13, Text::NameWithTitle},
        {14, Text::NameWithTitle},
        {15, Text::NameFaulty},
        {16, Text::NameWithNickname},
        {FoundNoBirthDate, Text::BirthDateEmpty},
        {FoundNoMarriageDate, Text::MarriageDateEmpty, DateRule::Relative},
        {FoundNamesake, Text::NameAndBirthTaken},
        {FoundNoRelatives, Text::HasNoRelatives},
        {FoundHusbandsSurname, Text::HusbandsSurname},
    };
    const auto row = std::ranges::find(rows, outcome, [](const auto& each) { return each.outcome; });
    const DateRule* const rule = DataRule_FindDateRule(outcome);
    const int text = rule ? rule->report_text : row != std::end(rows) ? row->text : 0;
    if (!text) return {};
    const DateRule::Names names = rule ? rule->names : row->names;
    std::u16string name;
    if (names == DateRule::Relative && individual) name = Rec_IndName(file, individual, NameFull);
    if (names == DateRule::Couple && marriage)
        name = Rec_CoupleName(file, marriage, 0, {.placeholder = true});
    return String_Trim(Text_Sentence(String_Load(static_cast<std::uint32_t>(text)), {name}));
}
