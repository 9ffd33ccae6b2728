#include "reports/document/recorded_facts.h"

#include <algorithm>

#include "model/facts/facts.h"
#include "model/facts/place_format.h"
#include "model/fields/field_lists.h"
#include "model/fields/field_text.h"
#include "platform/base/resources/texts.h"
#include "texts/reports.h"

namespace {

std::vector<FIELDCODE> ReportedFacts(const FamilyFile& file, FactOrder order) {
    std::vector<FIELDCODE> sections = {IND_NAME, IND_DATE_0, IND_DATE_1};
    sections.insert(order == FactOrder::ByLife ? sections.end() : sections.begin(), FIELDCODE_LAST);
    for (FIELDCODE code = IND_DATE_2; code <= IND_DATE_14; ++code) sections.push_back(code);
    sections.insert(sections.end(), {IND_DEATH_CAUSE, IND_MEDICAL, MRG_DATE_2, FIELDCODE_LAST});
    return Field_ExpandFieldList(file, {}, sections);
}

}  // namespace

FactWalk::FactWalk(const FamilyFile& file, FactOrder order) : file_(file) {
    for (const FIELDCODE code : ReportedFacts(file, order)) ranks_.emplace(code, ranks_.size());
}

std::vector<RecordedFact> FactWalk::FactsOf(RecordRef record) const {
    std::vector<FactTally> held = Field_ListFacts(file_, record);
    if (!record.marriage) held.insert(held.end(), {{IND_DEATH_CAUSE, 1}, {IND_MEDICAL, 1}});
    std::erase_if(held, [&](const FactTally& fact) { return !ranks_.contains(fact.code); });
    std::ranges::sort(held, {}, [&](const FactTally& fact) { return ranks_.at(fact.code); });

    std::vector<RecordedFact> facts;
    for (const auto& [code, count] : held)
        for (int i = 0; i < count; ++i)
            if (!Fact_IsRecordChange(file_, record, code, i))
                facts.push_back({record, code, i, count, Cite_Read(file_, record, code, i)});
    return facts;
}

std::u16string FactWalk::Value(const RecordedFact& fact) const {
    if (fact.code == IND_NAME)
        return Name_Format(Ind_GetName(file_, fact.record.number, IND_NAME, fact.occurrence), NameFull);
    std::u16string value = Rec_GetFieldText(file_, fact.record, fact.code, fact.occurrence);
    const FIELDCODE place_code = Field_FactPart(fact.code, FactText);
    if (place_code == fact.code) return value;
    const std::u16string place =
        Loc2aprx_ShortenPlace(Rec_GetFieldText(file_, fact.record, place_code, fact.occurrence), PlaceFull);
    if (!value.empty() && !place.empty()) value += String_Load(Text::BetweenDateAndPlace);
    return value + place;
}

std::u16string FactWalk::Label(const RecordedFact& fact, bool numbered) const {
    return Field_FactCaption(file_, fact.code, numbered && fact.count > 1 ? fact.occurrence + 1 : 0);
}
