#include "model/kin/life_signs.h"

#include <algorithm>
#include <span>

#include "model/facts/fact_labels.h"
#include "model/facts/fact_order.h"
#include "model/fields/field_text.h"
#include "model/kin/family_links.h"
#include "model/people/death_text.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/resources/texts.h"
#include "texts/model.h"

namespace {

// Years after the birth: later, an event is a slip of the finger or the birth is.
constexpr int oldest_child = 10, oldest = 99;
// Years from the banns to the wedding, and from there to most else that is told of a couple.
constexpr int until_wedding = 2, since_wedding = 45;
constexpr int after = 30;  // "born after 1910" may mean any year in which the mother had children

// Names of facts that happen to small children, to the dead alone, and to the dead as well as the living.
constexpr int kInfancy[] = {Text::ChristeningLabel, Text::BaptismLabel, Text::BlessingLabel};
constexpr int kGrave[] = {Text::BurialLabel, Text::CremationLabel};
constexpr int kOfDeath[] = {Text::BurialLabel, Text::CremationLabel, Text::ProbateLabel,
                            Text::CauseOfDeathLabel};
constexpr int kAfterDeath[] = {Text::LdsBaptismLabel, Text::LdsEndowmentLabel,    Text::SealingToParents,
                               Text::SealingToSpouse, Text::LdsConfirmationLabel, Text::ChangeOfRecord};

bool IsCalled(const FamilyFile& file, FactNo fact, std::span<const int> names) {
    const std::u16string name = FactLabel_GetText(file, fact);
    return std::ranges::any_of(names, [&](int text) { return name == String_Load(text); });
}

// Other programs have these beside our own.
bool IsOfDeath(const FamilyFile& file, FactNo fact) {
    constexpr std::u16string_view others[] = {u"Funeral", u"Obituary", u"Interment"};
    return IsCalled(file, fact, kOfDeath) || std::ranges::count(others, FactLabel_GetText(file, fact));
}

// What the user or another program named may be anything, such as a memorial or an import.
bool IsEventOfLife(const FamilyFile& file, FactNo fact) {
    const std::vector<FactLabel>& labels = FactLabel_List(file, Fact_IsOfMarriage(fact));
    const auto label = std::ranges::find(labels, fact, &FactLabel::number);
    return label == labels.end() || (!label->may_rename && !IsCalled(file, fact, kAfterDeath));
}

struct Event {
    FactNo fact;
    DateValue date;
};
std::vector<Event> ListEvents(const FamilyFile& file, RecordRef record) {
    std::vector<Event> events;
    for (FIELDCODE code = record.marriage ? MRG_DATE_0 : IND_DATE_0,
                   last = record.marriage ? MRG_DATE_2 : IND_DATE_14;
         code <= last; ++code)
        if (const DateValue date = Fact_GetDate(file, record, code, 0); date != DateEmpty)
            events.push_back({Fact_Number(code), date});
    if (Fact_HasFieldRefs(file, record))
        for (const FactOccurrence& further : Fact_ListFurther(file, record))
            events.push_back({Fact_Number(further.code), further.date});
    return events;
}

// The years that all of them allow. Where they contradict each other, one is a slip of the finger, and it may
// have been any year among them.
std::optional<YearBounds> Agree(const std::vector<YearBounds>& told) {
    if (told.empty()) return {};
    YearBounds agreed = told[0], all = told[0];
    for (const YearBounds& years : told) {
        agreed = {std::max(agreed.low, years.low), std::min(agreed.high, years.high)};
        all = {std::min(all.low, years.low), std::max(all.high, years.high)};
    }
    return agreed.low > agreed.high ? all : agreed;
}

// The place alone says enough, unless it is one like "still living".
bool HasGrave(const FamilyFile& file, RecordRef record) {
    const auto is_grave = [&](FIELDCODE code, RecordNo line) {
        return line && IsCalled(file, Fact_Number(code), kGrave) &&
               !Life_DeniesDeath(Rec_GetFieldText(file, record, Field_FactPart(code, FactText)));
    };
    for (FIELDCODE code = IND_DATE_2; code <= IND_DATE_14; ++code)
        if (is_grave(code, Fact_GetLine(file, record, code, 0))) return true;
    return Fact_HasFieldRefs(file, record) &&
           std::ranges::any_of(Fact_ListFurther(file, record), [&](const FactOccurrence& further) {
               return is_grave(further.code, further.line);
           });
}

}  // namespace

bool Life_IsDummyDeath(const FamilyFile& file, RecordNo individual) {
    const DateValue birth = Ind_GetFactDate(file, individual, IND_DATE_0),
                    death = Ind_GetFactDate(file, individual, IND_DATE_1);
    const int day = DateGetDay(death), month = DateGetMonth(death), died = DateGetYear(death);
    constexpr int long_before = 10;
    const bool is_new_year = day <= 1 && month == 1;
    if (DateIsLDS(death)) return false;
    if (!died) return is_new_year;
    if (!is_new_year && !(day >= 30 && month == 12) && !(day && death == birth)) return false;
    if (died < DateGetYear(birth)) return true;
    int first = 0;
    const auto hear = [&](DateValue date) {
        if (const int year = DateGetYear(date); year && (!first || year < first)) first = year;
    };
    for (const RecordNo marriage : Rec_GetMarriages(file, individual)) {
        hear(Mrg_GetFactDate(file, marriage, MRG_DATE_0));
        for (const RecordNo child : Rec_GetChildren(file, marriage))
            hear(Ind_GetFactDate(file, child, IND_DATE_0));
    }
    return first > died + long_before;
}

std::optional<YearBounds> Life_YearsOf(DateValue date) {
    const YearBounds years = {DateGetYear(DateGetFirstYear(date)), DateGetYear(DateGetLastYear(date))};
    if (!years.high || DateIsCMV(date)) return {};
    return YearBounds{DateGetQualifier(date) == DateBefore ? 0 : years.low, years.high};
}

std::optional<YearBounds> Life_BirthByOwnDates(const FamilyFile& file, RecordNo individual) {
    std::vector<YearBounds> told;
    for (const auto& [fact, date] : ListEvents(file, IndRef(individual))) {
        auto years = Life_YearsOf(date);
        const bool is_birth = fact == Fact_Number(IND_DATE_0), is_death = fact == Fact_Number(IND_DATE_1);
        if (!years ||
            (is_death ? Life_IsDummyDeath(file, individual) : !is_birth && !IsEventOfLife(file, fact)))
            continue;
        if (!is_death && DateGetQualifier(date) == DateAfter) years->high += after;
        if (!is_birth) years->low -= IsCalled(file, fact, kInfancy) ? oldest_child : oldest;
        told.push_back(*years);
    }
    return Agree(told);
}

std::optional<YearBounds> Life_WeddingByOwnDates(const FamilyFile& file, RecordNo marriage) {
    std::vector<YearBounds> told;
    for (const auto& [fact, date] : ListEvents(file, MrgRef(marriage))) {
        auto years = Life_YearsOf(date);
        const bool is_wedding = fact == Fact_Number(MRG_DATE_0);
        if (!years || (!is_wedding && !IsEventOfLife(file, fact))) continue;
        if (DateGetQualifier(date) == DateAfter) years->high += after;
        if (!is_wedding) *years = {years->low - since_wedding, years->high + until_wedding};
        told.push_back(*years);
    }
    return Agree(told);
}

bool Life_IsBuried(const FamilyFile& file, RecordNo individual, DateValue today) {
    const auto waits = [&](FactNo fact) {
        return Life_IsGraveWaiting(
            Rec_GetFieldText(file, IndRef(individual), Fact_FieldCode(fact, FactText)));
    };
    return HasGrave(file, IndRef(individual)) ||
           std::ranges::any_of(ListEvents(file, IndRef(individual)), [&](const Event& event) {
               const auto years = Life_YearsOf(event.date);
               return years && years->high <= DateGetYear(DateGetLastYear(today)) &&
                      IsOfDeath(file, event.fact) && !waits(event.fact);
           });
}
