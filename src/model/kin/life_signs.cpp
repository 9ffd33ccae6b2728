#include "model/kin/life_signs.h"

#include <algorithm>
#include <span>

#include "model/facts/fact_labels.h"
#include "model/facts/fact_order.h"
#include "model/fields/field_text.h"
#include "model/kin/family_links.h"
#include "model/people/death_text.h"
#include "model/people/individual.h"
#include "platform/base/resources/texts.h"

namespace {

constexpr int since_event = 50, longest_life = 120;  // years
constexpr int after_birth = 30;  // "born after 1910" may mean any year in which the mother had children
// Where somebody would have been older than this, his year of birth is a slip of the finger.
constexpr int oldest_seen = 100, oldest_wed = 80, youngest_wed = 14;

// Names of facts that happen to small children, to the dead alone, and to the dead as well as the living.
constexpr std::uint32_t kInfancy[] = {92142 /*Christening*/, 92516 /*Baptism*/, 92520 /*Blessing*/};
constexpr std::uint32_t kGrave[] = {92143 /*Burial*/, 92540 /*Cremation*/};
constexpr std::uint32_t kOfDeath[] = {92143 /*Burial*/, 92540 /*Cremation*/, 92597 /*Probate*/,
                                      92711 /*Cause of Death*/};
constexpr std::uint32_t kAfterDeath[] = {92144 /*LDS Baptism*/,       92145 /*LDS Endowment*/,
                                         92146 /*Sealing (parents)*/, 92188 /*Sealing (spouse)*/,
                                         92536 /*LDS Confirmation*/,  92528 /*Change, of the record*/};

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

bool IsCalled(const FamilyFile& file, FactNo fact, std::span<const std::uint32_t> names) {
    const std::u16string name = FactLabel_GetText(file, fact);
    return std::ranges::any_of(names, [&](std::uint32_t text) { return name == String_Load(text); });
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

bool IsBornAfter(const FamilyFile& file, RecordNo person, int year) {
    const DateValue birth = person ? Ind_GetFactDate(file, person, IND_DATE_0) : DateEmpty;
    return !DateIsCMV(birth) && DateGetQualifier(birth) != DateBefore && DateGetYear(birth) > year;
}

// "1885" between a mother of 1955 and a wife of 1987 is a slip of the finger. Without a year of his own
// somebody is as young as his wife.
bool IsAmongYounger(const FamilyFile& file, RecordNo individual, int born, int first_of_today) {
    for (const ParentLink& link : Rec_GetParentLinks(file, individual))
        for (const RecordNo parent : {Rec_GetHusband(file, link.marriage), Rec_GetWife(file, link.marriage)})
            if (IsBornAfter(file, parent, std::max(born, first_of_today))) return true;
    constexpr int most_between_partners = oldest_wed - youngest_wed;
    return std::ranges::any_of(Rec_GetMarriages(file, individual), [&](RecordNo marriage) {
        return IsBornAfter(file, Rec_GetSpouse(file, individual, marriage),
                           std::max(born + most_between_partners, first_of_today));
    });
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

LifeSign Life_ReadSigns(const FamilyFile& file, RecordNo individual, DateValue today) {
    const int now = DateGetYear(DateGetLastYear(today));
    const DateValue birth = Ind_GetFactDate(file, individual, IND_DATE_0);
    const int born = LastYear(IND_DATE_0, birth);
    // Somebody born 130 years ago who lived at 90 is dead now.
    const auto is_since = [&](const Event& event, int years, int oldest) {
        return event.year > now - years &&
               (!born || born >= now - longest_life || event.year > born + oldest);
    };
    const auto is_recent = [&](const Event& event, int oldest) {
        return is_since(event, since_event, oldest) && IsEventOfLife(file, event.fact);
    };
    const std::vector<Event> own = ListEvents(file, IndRef(individual));
    const auto says_alive = [&](FactNo fact) {  // "Plot 7, reserved"
        return Life_SaysAlive(Rec_GetFieldText(file, IndRef(individual), Fact_FieldCode(fact, FactText)));
    };
    for (const Event& event : own)
        if (event.year <= now && IsCalled(file, event.fact, kOfDeath) && !says_alive(event.fact))
            return LifeSign::Dead;
    if (HasGrave(file, IndRef(individual))) return LifeSign::Dead;
    for (const Event& event : own)
        if (is_recent(event, oldest_seen) ||
            (is_since(event, YearsOfDoubt + 1, oldest_seen) && IsOfInfancy(file, event.fact)))
            return LifeSign::Alive;
    for (const RecordNo marriage : Rec_GetMarriages(file, individual)) {
        for (const Event& event : ListEvents(file, MrgRef(marriage)))
            if (is_recent(event, oldest_wed)) return LifeSign::Alive;
        for (const RecordNo child : Rec_GetChildren(file, marriage))
            for (const Event& event : ListEvents(file, IndRef(child)))
                if (is_since(event, since_event, oldest_wed) && IsOfInfancy(file, event.fact))
                    return LifeSign::Alive;
    }
    if (IsAmongYounger(file, individual, born, now - YearsOfDoubt)) return LifeSign::Alive;
    if (!DateIsRange(birth) && DateGetYear(birth) != 0) return LifeSign::None;
    const bool is_long_ago = std::ranges::any_of(own, [&](const Event& event) {
        return event.year < now - longest_life && !IsCalled(file, event.fact, kAfterDeath);
    });
    return is_long_ago ? LifeSign::Dead : LifeSign::None;
}
