#include "model/kin/life_signs.h"

#include <algorithm>
#include <climits>

#include "model/facts/fact_labels.h"
#include "model/facts/fact_order.h"
#include "model/kin/family_links.h"
#include "model/people/individual.h"
#include "platform/base/resources/texts.h"

namespace {

constexpr int since_birth = 100, since_event = 50, longest_life = 120;  // years

// Names of facts that happen to small children, and of those that the dead have, too.
constexpr std::uint32_t kInfancy[] = {92142 /*Christening*/, 92516 /*Baptism*/, 92520 /*Blessing*/};
constexpr std::uint32_t kAfterDeath[] = {92143 /*Burial*/,           92144 /*LDS Baptism*/,
                                         92145 /*LDS Endowment*/,    92146 /*Sealing (parents)*/,
                                         92188 /*Sealing (spouse)*/, 92536 /*LDS Confirmation*/,
                                         92540 /*Cremation*/,        92597 /*Probate*/,
                                         92711 /*Cause of Death*/,   11528 /*Change, of the record*/};

struct Event {
    int year = 0;  // the last that it may have been
    bool infancy = false;
};

// The dated events of a life, or of a marriage.
std::vector<Event> ListEvents(const FamilyFile& file, RecordRef record) {
    std::vector<Event> events;
    const auto add = [&](FIELDCODE code, DateValue date) {
        const int year = DateIsCMV(date) ? 0 : DateGetYear(DateGetLastYear(date));
        const FactNo fact = Fact_Number(code);
        if (year == 0 || fact == Fact_Number(IND_DATE_1)) return;
        const std::u16string name = FactLabel_GetText(file, fact);
        const auto is_called = [&](std::uint32_t text) { return name == String_Load(text); };
        if (std::ranges::none_of(kAfterDeath, is_called))
            events.push_back(
                {year, fact == Fact_Number(IND_DATE_0) || std::ranges::any_of(kInfancy, is_called)});
    };
    for (FIELDCODE code = record.marriage ? MRG_DATE_0 : IND_DATE_0,
                   last = record.marriage ? MRG_DATE_2 : IND_DATE_14;
         code <= last; ++code)
        add(code, Fact_GetDate(file, record, code, 0));
    if (Fact_HasFieldRefs(file, record))
        for (const FactOccurrence& further : Fact_ListFurther(file, record)) add(further.code, further.date);
    return events;
}

}  // namespace

LifeSign Life_ReadSigns(const FamilyFile& file, RecordNo individual, DateValue today) {
    const int now = DateGetYear(DateGetLastYear(today));
    int earliest = INT_MAX;
    for (const Event& event : ListEvents(file, IndRef(individual))) {
        if (event.year > now - (event.infancy ? since_birth : since_event)) return LifeSign::Alive;
        earliest = std::min(earliest, event.year);
    }
    // A year of birth that contradicts the family's is a slip of the finger.
    for (const RecordNo marriage : Rec_GetMarriages(file, individual)) {
        for (const Event& event : ListEvents(file, MrgRef(marriage)))
            if (event.year > now - since_event) return LifeSign::Alive;
        for (const RecordNo child : Rec_GetChildren(file, marriage))
            for (const Event& event : ListEvents(file, IndRef(child)))
                if (event.infancy && event.year > now - since_event) return LifeSign::Alive;
    }
    const DateValue birth = Ind_GetFactDate(file, individual, IND_DATE_0);
    const bool is_born = !DateIsRange(birth) && DateGetYear(birth) != 0;
    return !is_born && earliest < now - longest_life ? LifeSign::LongAgo : LifeSign::None;
}
