/*
 * Looks through people for doubtful names and dates, one find at a time, and writes back what the
 * user decides. A search can be resumed: the person, the name step and the date step are members,
 * and a step is counted before it is checked, so the next FindNext goes on behind the last find.
 * Names are tested by running groups of rules as corrections, dates by the rules marked as asked.
 * DataErr_Apply stores the answer, and since the record is read anew at each call, later steps see
 * it.
 */
#include "search/rules/error_scan.h"

#include <algorithm>
#include <vector>

#include "model/kin/family_links.h"
#include "platform/base/progress.h"
#include "platform/base/text/locale.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "texts/search.h"
#include "texts/shared.h"

namespace {

// Numbers not in use count too, since the box is served before they are passed over.
constexpr RecordNo ProgressStep = 128;

constexpr int kTitleRules[] = {RuleTitles};
// Each list is shown once at most, with all its corrections.
const struct {
    std::span<const int> rules;
    int title;
} kNameSteps[] = {
    {HyphenRules, Text::ShownLooseHyphen},
    {CharacterRules, Text::ShownWrongCharacter},
    {CapitalRules, Text::ShownWrongCapitals},
    {kTitleRules, Text::TitleInName},
};

// The rules for dates that the user is asked about, in their order.
const std::vector<const DateRule*>& DateQuestions() {
    // Built at the first call and kept, because date_step_ is an index into it between calls. The
    // pointers lead into the list of DataRule_DateRules, which has to stay where it is.
    static const std::vector<const DateRule*> questions = [] {
        std::vector<const DateRule*> rules;
        for (const DateRule& rule : DataRule_DateRules())
            if (rule.asked) rules.push_back(&rule);
        // `asked` is both the choice and the order: 0 leaves a rule out, and lower numbers come
        // first.
        std::ranges::sort(rules, {}, &DateRule::asked);
        return rules;
    }();
    return questions;
}

// Each rule sees what those before it have corrected. What moves to another field is shown by itself.
std::optional<DataRuleResult> CheckName(const DataRules& rules, const DataRuleNameTexts& name,
                                        std::span<const int> codes) {
    std::optional<DataRuleResult> last;
    for (const int& code : codes) {
        // With CapitalRules the surname is corrected first, and the given names are then checked
        // beside the corrected surname. The last result is returned: it carries all the
        // corrections, but only the number of the last rule that found something.
        DataRuleResults found =
            DataRule_CheckName(rules, last ? last->name : name, {&code, 1}, NameRuleMode::Correct);
        if (found.empty()) continue;
        last = std::move(found.front());
        // A later result would replace this one, and the text moved out would be lost.
        if (!last->moved_out.empty()) break;
    }
    return last;
}

std::u16string TextOf(const FamilyFile& file, const DoubtfulField& field) {
    return field.code ? Rec_GetFieldText(file, field.record, field.code, field.occurrence) : std::u16string();
}

// None when what is to be moved has no room beside what is there: then it is better left in the name.
std::optional<DataError> NameError(const FamilyFile& file, const DoubtfulField& name, int title,
                                   const DataRuleResult& found) {
    DataError error{.rule = found.rule, .title = title, .individual = name.record.number, .first = name};
    // If no name can be built the suggestion stays empty, and the error is still reported.
    if (const std::optional<NameValue> corrected = DataRule_BuildName(found.name))
        error.suggested = corrected->text;
    const bool is_aka = found.outcome == static_cast<int>(NameFinding::Bracketed);
    if (!is_aka && found.rule != RuleTitles) return error;
    if (is_aka) error.title = Text::AkaInName;
    error.second = {name.record, is_aka ? IND_AKA : IND_TITLE};
    const std::u16string there = TextOf(file, error.second);
    // "Jack" and "Smyth" don't make one name, and what "née" leads to has no end: the user sees to it.
    if (is_aka && (!there.empty() || found.moved_out.empty())) {
        error.suggested.clear();
        return error;
    }
    // With "Dr." there and "Rev." moved out this is "Dr. Rev."; with nothing there the trim takes
    // off the leading blank.
    error.suggested_second = String_Trim(there + u' ' + found.moved_out);
    if (error.suggested_second.size() <= (is_aka ? NameMaxLength : TitleMaxLength)) return error;
    // Only a title gets here with something there, as alternate names have returned above. None
    // makes FindInName go on to its next step.
    if (!there.empty()) return {};
    error.suggested.clear();
    return error;
}

void Store(FamilyFile& file, const DoubtfulField& field, std::u16string text, FieldQuestions& ask) {
    Rec_SetFieldText(file, field.record, field.code, field.occurrence, text, &ask);
}

}  // namespace

// Individual 0 in the checks stands for everybody, and the records are counted from 1.
DataErrScan::DataErrScan(const FamilyFile& file, const DataErrChecks& checks)
    : rules_(file), checks_(checks), individual_(checks.individual ? checks.individual : 1) {}

std::optional<DataError> DataErrScan::FindNext() {
    const FamilyFile& file = rules_.file;
    // A single person makes a range of one. Otherwise the size is read at each call; the last
    // number is one below it.
    const RecordNo end = checks_.individual ? checks_.individual + 1 : Ind_GetTableSize(file);
    std::optional<WaitBoxScope> progress;
    if (!checks_.individual) progress.emplace(Text::Looking);
    // The steps go back to 0 only on the way to the next person. After a return they stay, and the
    // same person is taken up again.
    for (; individual_ < end; ++individual_, name_step_ = date_step_ = 0) {
        if (progress && individual_ % ProgressStep == 0) WaitBox(individual_, end);
        if (!Ind_IsInUse(file, individual_)) continue;
        // Whoever ignores an error has seen only that one: the person's others are still shown in this run.
        if (checks_.names && (name_step_ > 0 || !Ind_GetFlag(file, individual_, IND_IGNORENAMEERR)))
            if (std::optional<DataError> error = FindInName()) return error;
        if (checks_.dates && (date_step_ > 0 || !Ind_GetFlag(file, individual_, IND_IGNOREDATEERR)))
            if (std::optional<DataError> error = FindInDates()) return error;
    }
    return {};
}

// A date that is compared only by rules without a question gives false.
bool DataErr_LooksAtDate(const FamilyFile& file, FIELDCODE field) {
    return std::ranges::any_of(DateQuestions(), [&](const DateRule* rule) {
        return field == DataRule_FieldOf(file, rule->a) || field == DataRule_FieldOf(file, rule->b);
    });
}

std::optional<DataError> DataErrScan::FindInName() {
    const DoubtfulField field{IndRef(individual_), IND_NAME, checks_.name_occurrence};
    const DataRuleNameTexts name =
        DataRule_GetNameTexts(Ind_GetName(rules_.file, individual_, IND_NAME, field.occurrence));
    // With all steps done the loop doesn't run: a call that goes on with the same person's dates
    // passes through here first.
    while (name_step_ < std::size(kNameSteps)) {
        const auto& step = kNameSteps[name_step_++];
        const std::optional<DataRuleResult> found = CheckName(rules_, name, step.rules);
        if (!found) continue;
        if (std::optional<DataError> error = NameError(rules_.file, field, step.title, *found)) return error;
    }
    return {};
}

std::optional<DataError> DataErrScan::FindInDates() {
    const FamilyFile& file = rules_.file;
    const RecordNo mother = Rec_GetNaturalMother(file, individual_),
                   father = Rec_GetNaturalFather(file, individual_);
    while (date_step_ < DateQuestions().size()) {
        const DateRule& rule = *DateQuestions()[date_step_++];
        const std::span code(&rule.rule, 1);
        const FIELDCODE own = rules_.FieldOf(rule.a), other = rules_.FieldOf(rule.b);
        // 0 when the rule isn't about a parent, or when that parent isn't known. In the second
        // case no branch below applies, and the rule is passed over.
        const RecordNo parent = rule.whose == DateRule::Mothers   ? mother
                                : rule.whose == DateRule::Fathers ? father
                                                                  : 0;
        // The first date is this person's own; the second belongs to `whose`: a marriage, a parent
        // or the person again.
        const auto error = [&](RecordRef whose) {
            return DataError{rule.rule,     rule.question, individual_, parent, {IndRef(individual_), own},
                             {whose, other}};
        };
        if (rule.whose == DateRule::Marriages) {
            // The first marriage that breaks the rule is shown. The step is already counted, so a
            // second one under the same rule comes up only after LookAgain.
            for (const RecordNo marriage : Rec_GetMarriages(file, individual_))
                if (!DataRule_CheckMarriage(rules_, marriage, individual_, code).empty())
                    return error(MrgRef(marriage));
        } else if (parent) {
            if (!DataRule_CheckParentChild(rules_, 0, parent, individual_, code).empty())
                return error(IndRef(parent));
        } else if (rule.whose == DateRule::Own && own && other) {
            // Today doesn't stand in for a missing date here: nobody could correct it.
            if (DataRule_IsUnlikely(rule.rule, Ind_GetFactDate(file, individual_, own),
                                    Ind_GetFactDate(file, individual_, other)))
                return error(IndRef(individual_));
        }
    }
    return {};
}

DataErrEdits DataErr_GetTexts(const FamilyFile& file, const DataError& error) {
    return {TextOf(file, error.first), TextOf(file, error.second)};
}

// Only texts that differ from the file's are checked and stored. `edits` may change: dates come
// back as DateToString writes them. Every return of false stands before the undo action, so a
// refusal stores nothing.
bool DataErr_Apply(FamilyFile& file, const DataError& error, DataErrEdits& edits, FieldQuestions& ask) {
    const DataErrEdits stored = DataErr_GetTexts(file, error);
    const bool first_changed = edits.first != stored.first;
    // An error may have no second field; edits.second is then left alone.
    const bool second_changed = error.second.code && edits.second != stored.second;
    if (error.IsOfName()) {
        // Blanks are collapsed for this test only; the name is handed to Store as it was typed.
        if (first_changed && Name_IsEmpty(Name_SetText(Name_CollapseBlanks(edits.first)))) {
            ask.Warn(Text::EmptyName);
            return false;
        }
    } else {
        // Both are made sure of before either is stored.
        const auto settle = [&](const DoubtfulField& field, std::u16string& text) {
            const std::optional<DateValue> date = FldValue_ResolveDateError(file, field.code, text, &ask);
            if (date) text = DateToString(&file, *date);
            return date.has_value();
        };
        if (first_changed && !settle(error.first, edits.first)) return false;
        if (second_changed && !settle(error.second, edits.second)) return false;
    }
    // Nothing to store counts as success, and no undo action is made for it.
    if (!first_changed && !second_changed && !edits.ignore) return true;
    const UndoAction action(file, 0);
    if (first_changed) Store(file, error.first, edits.first, ask);
    if (second_changed) Store(file, error.second, edits.second, ask);
    // Last, because storing takes it back.
    if (edits.ignore)
        Ind_SetFlag(file, error.individual, error.IsOfName() ? IND_IGNORENAMEERR : IND_IGNOREDATEERR, true);
    Undo_BeginAction(file, 0);
    return true;
}

// Clears both kinds of marks for everybody within one undo action. Each flag is read first, so
// that people without it aren't written.
void DataErr_ResetIgnored(FamilyFile& file) {
    const UndoAction action(file, 0);
    for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n)
        for (const FIELDCODE flag : {IND_IGNORENAMEERR, IND_IGNOREDATEERR})
            if (Ind_IsInUse(file, n) && Ind_GetFlag(file, n, flag)) Ind_SetFlag(file, n, flag, false);
    Undo_BeginAction(file, 0);
}
