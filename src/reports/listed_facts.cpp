/*
 * Lists a record's facts sorted by caption in the locale's order; the stable sort leaves facts
 * with equal captions in the order that Field_ListFacts gave them.
 */
#include "reports/listed_facts.h"

#include "platform/base/text/locale.h"

std::vector<FactTally> Facts_ByCaption(const FamilyFile& file, RecordRef record) {
    std::vector<FactTally> facts = Field_ListFacts(file, record);
    std::ranges::stable_sort(
        facts,
        [](const std::u16string& a, const std::u16string& b) {
            return Locale_StringCompareIDigits(Locale_Id(), a, b) < 0;
        },
        [&](const FactTally& fact) { return Field_GetCaption(&file, fact.code, Caption::Name); });
    return facts;
}
