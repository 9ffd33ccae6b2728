#include "model/kin/life_signs.h"

#include <algorithm>
#include <set>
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

constexpr int since_event = 50, longest_life = 120;  // years
constexpr int after_birth = 30;  // "born after 1910" may mean any year in which the mother had children

// How many years after somebody's birth a thing happens in his family. When it happened later than `most`,
// one of the two years is a slip of the finger. That his own is, counts if it happened so lately (`since`, in
// years) that he may be living then.
struct Distance {
    int first, last, most, since;
};
constexpr Distance kInfancyOf = {0, 30, 60, YearsOfDoubt}, kLifeOf = {0, 99, 99, since_event},
                   kWeddingOf = {14, 80, 80, since_event}, kChildOf = {12, 80, 80, since_event},
                   kPartnerOf = {-66, 66, 66, YearsOfDoubt}, kParentOf = {-90, -10, 0, YearsOfDoubt},
                   kSiblingOf = {-50, 50, 60, YearsOfDoubt}, kParentsWeddingOf = {-50, 50, 60, YearsOfDoubt},
                   kGrandchildOf = {30, 130, 130, since_event}, kNephewOf = {-30, 90, 110, YearsOfDoubt},
                   kGrandparentOf = {-150, -30, 0, YearsOfDoubt + 30};

// Names of facts that happen to small children, to the dead alone, and to the dead as well as the living.
constexpr int kInfancy[] = {Text::ChristeningLabel, Text::BaptismLabel, Text::BlessingLabel};
constexpr int kGrave[] = {Text::BurialLabel, Text::CremationLabel};
constexpr int kOfDeath[] = {Text::BurialLabel, Text::CremationLabel, Text::ProbateLabel,
                            Text::CauseOfDeathLabel};
constexpr int kAfterDeath[] = {Text::LdsBaptismLabel, Text::LdsEndowmentLabel,    Text::SealingToParents,
                               Text::SealingToSpouse, Text::LdsConfirmationLabel, Text::ChangeOfRecord};

struct Event {
    int year = 0;  // the last that it may have been
    FactNo fact = FactNone;
};

int LastYear(FIELDCODE code, DateValue date) {
    const int year = DateIsCMV(date) ? 0 : DateGetYear(DateGetLastYear(date));
    return year && code == IND_DATE_0 && DateGetQualifier(date) == DateAfter ? year + after_birth : year;
}

// What is dated in a life, or in a marriage. Deaths are none of it.
std::vector<Event> ListEvents(const FamilyFile& file, RecordRef record) {
    std::vector<Event> events;
    const auto add = [&](FIELDCODE code, DateValue date) {
        const int year = LastYear(code, date);
        if (year != 0 && (Fact_Number(code) != Fact_Number(IND_DATE_1) || Life_IsLastNews(date)))
            events.push_back({year, Fact_Number(code)});
    };
    for (FIELDCODE code = record.marriage ? MRG_DATE_0 : IND_DATE_0,
                   last = record.marriage ? MRG_DATE_2 : IND_DATE_14;
         code <= last; ++code)
        add(code, Fact_GetDate(file, record, code, 0));
    if (Fact_HasFieldRefs(file, record))
        for (const FactOccurrence& further : Fact_ListFurther(file, record)) add(further.code, further.date);
    return events;
}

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

bool IsOfInfancy(const FamilyFile& file, FactNo fact) {
    return fact == Fact_Number(IND_DATE_0) || IsCalled(file, fact, kInfancy);
}

// "Before 1950" may be any year, and one after the death is a slip.
int YearOfBirth(const FamilyFile& file, RecordNo person) {
    const DateValue birth = Ind_GetFactDate(file, person, IND_DATE_0);
    const int year = DateIsCMV(birth) || DateGetQualifier(birth) == DateBefore ? 0 : DateGetYear(birth),
              died = DateGetYear(DateGetLastYear(Ind_GetFactDate(file, person, IND_DATE_1)));
    return died && died < year && !Life_IsDummyDeath(file, person) ? 0 : year;
}

// Whether the years in somebody's family bear out the year of his own birth. "1885" between parents who wed
// in 1980 and a brother of 1983 is a slip; but a brother of "1983" among five of the 1880s is one himself.
class Witnesses {
  public:
    Witnesses(int born, int now) : born_(born), now_(now) {}

    void Hear(int year, const Distance& distance) {
        if (!year) return;
        const int after = year - born_;
        if (after > distance.most && year > now_ - distance.since)
            ++against_;
        else if (after >= distance.first && after <= distance.last)
            ++in_favor_;
    }
    void Hear(const FamilyFile& file, RecordNo relative, const Distance& distance) {
        Hear(relative ? YearOfBirth(file, relative) : 0, distance);
    }
    // For a relative without a year his children speak.
    void Hear(const FamilyFile& file, RecordNo relative, const Distance& distance, const Distance& children) {
        Hear(file, relative, distance);
        if (YearOfBirth(file, relative)) return;
        for (const RecordNo marriage : Rec_GetMarriages(file, relative))
            for (const RecordNo child : Rec_GetChildren(file, marriage)) Hear(file, child, children);
    }
    bool TellOfSlip() const { return against_ > 0 && against_ >= in_favor_; }

  private:
    int born_, now_, in_favor_ = 0, against_ = 0;
};

bool IsSlip(const FamilyFile& file, RecordNo individual, int born, int now, const std::vector<Event>& own) {
    Witnesses witnesses(born, now);
    for (const Event& event : own)
        if ((event.fact != Fact_Number(IND_DATE_0) || event.year != born) && IsEventOfLife(file, event.fact))
            witnesses.Hear(event.year, IsOfInfancy(file, event.fact) ? kInfancyOf : kLifeOf);
    for (const RecordNo marriage : Rec_GetMarriages(file, individual)) {
        witnesses.Hear(file, Rec_GetSpouse(file, individual, marriage), kPartnerOf);
        for (const Event& event : ListEvents(file, MrgRef(marriage)))
            if (IsEventOfLife(file, event.fact)) witnesses.Hear(event.year, kWeddingOf);
        for (const RecordNo child : Rec_GetChildren(file, marriage))
            witnesses.Hear(file, child, kChildOf, kGrandchildOf);
    }
    std::set<RecordNo> families;  // of half-brothers, too
    for (const ParentLink& link : Rec_GetParentLinks(file, individual)) {
        families.insert(link.marriage);
        for (const RecordNo parent :
             {Rec_GetHusband(file, link.marriage), Rec_GetWife(file, link.marriage)}) {
            witnesses.Hear(file, parent, kParentOf);
            if (!parent) continue;
            for (const RecordNo marriage : Rec_GetMarriages(file, parent)) families.insert(marriage);
            if (YearOfBirth(file, parent)) continue;
            for (const ParentLink& above : Rec_GetParentLinks(file, parent))
                for (const RecordNo grandparent :
                     {Rec_GetHusband(file, above.marriage), Rec_GetWife(file, above.marriage)})
                    witnesses.Hear(file, grandparent, kGrandparentOf);
        }
    }
    for (const RecordNo family : families) {
        witnesses.Hear(LastYear(MRG_DATE_0, Mrg_GetFactDate(file, family, MRG_DATE_0)), kParentsWeddingOf);
        for (const RecordNo sibling : Rec_GetChildren(file, family))
            if (sibling != individual) witnesses.Hear(file, sibling, kSiblingOf, kNephewOf);
    }
    return witnesses.TellOfSlip();
}

// He, his partners or his children did something of late. Without a year of his own somebody is as young as
// his parents or his wife, unless more years of his family lie so far back that one of late is a slip.
LifeSign HearLately(const FamilyFile& file, RecordNo individual, int born, int now,
                    const std::vector<Event>& own) {
    int lately = 0, long_ago = 0;
    // `age`: how old he was at least.
    const auto hear = [&](int year, bool is_late, int age) {
        lately += is_late;
        long_ago += year && year - age < now - longest_life;
    };
    const auto hear_event = [&](const Event& event, int age) {
        hear(event.year, event.year > now - since_event && IsEventOfLife(file, event.fact), age);
    };
    const auto hear_relative = [&](RecordNo relative, int age) {
        const int year = relative ? YearOfBirth(file, relative) : 0;
        hear(year, year > now - YearsOfDoubt, age);
    };
    for (const Event& event : own)
        if (IsOfInfancy(file, event.fact))
            hear(event.year, event.year >= now - YearsOfDoubt, 0);
        else
            hear_event(event, 0);
    for (const RecordNo marriage : Rec_GetMarriages(file, individual)) {
        hear_relative(Rec_GetSpouse(file, individual, marriage), -after_birth);  // she may be younger
        for (const Event& event : ListEvents(file, MrgRef(marriage))) hear_event(event, kWeddingOf.first);
        for (const RecordNo child : Rec_GetChildren(file, marriage))
            for (const Event& event : ListEvents(file, IndRef(child)))
                if (IsOfInfancy(file, event.fact)) hear_event(event, kChildOf.first);
    }
    for (const ParentLink& link : Rec_GetParentLinks(file, individual))
        for (const RecordNo parent : {Rec_GetHusband(file, link.marriage), Rec_GetWife(file, link.marriage)})
            hear_relative(parent, kParentOf.first);
    if (!born && long_ago > lately) return LifeSign::Dead;
    return lately ? LifeSign::Alive : LifeSign::None;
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

LifeSign Life_ReadSigns(const FamilyFile& file, RecordNo individual, DateValue today) {
    const int now = DateGetYear(DateGetLastYear(today));
    const DateValue birth = Ind_GetFactDate(file, individual, IND_DATE_0);
    const int born = LastYear(IND_DATE_0, birth);
    const std::vector<Event> own = ListEvents(file, IndRef(individual));
    const auto waits = [&](FactNo fact) {
        return Life_IsGraveWaiting(
            Rec_GetFieldText(file, IndRef(individual), Fact_FieldCode(fact, FactText)));
    };
    for (const Event& event : own)
        if (event.year <= now && IsOfDeath(file, event.fact) && !waits(event.fact)) return LifeSign::Dead;
    if (HasGrave(file, IndRef(individual))) return LifeSign::Dead;
    if (born && born < now - YearsOfDoubt && IsSlip(file, individual, born, now, own)) return LifeSign::Alive;
    // Somebody born 130 years ago who lived at 90 is dead now.
    if (!born || born >= now - longest_life)
        if (const LifeSign sign = HearLately(file, individual, born, now, own); sign != LifeSign::None)
            return sign;
    if (!DateIsRange(birth) && DateGetYear(birth) != 0) return LifeSign::None;
    const bool is_long_ago = std::ranges::any_of(own, [&](const Event& event) {
        return event.year < now - longest_life && !IsCalled(file, event.fact, kAfterDeath);
    });
    return is_long_ago ? LifeSign::Dead : LifeSign::None;
}
