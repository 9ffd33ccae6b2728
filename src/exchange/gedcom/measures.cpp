/*
 * Translates height and weight between the family file and text such as "180.3 cm", in both
 * directions by the same table. What Ged_MeasuresOf writes, Ged_ReadMeasure recognises by exactly
 * the same type and unit.
 */
#include "exchange/gedcom/measures.h"

#include <charconv>

#include "model/people/individual.h"
#include "platform/base/resources/texts.h"

namespace {

struct Measure {
    FIELDCODE field;
    std::u16string_view type, unit;
    double stored_per_unit;
};
constexpr Measure measures[] = {{IND_HEIGHT, u"Height", u" cm", 1}, {IND_WEIGHT, u"Weight", u" kg", 1000}};
constexpr double most = 10000;  // of either unit

}  // namespace

std::vector<GedMeasure> Ged_MeasuresOf(const FamilyFile& file, RecordNo individual) {
    std::vector<GedMeasure> found;
    for (const Measure& measure : measures) {
        // A stored weight of 72500 gives 72.5. As a float it is written with the fewest digits
        // that identify it, without the long tail that a double made from a float can have.
        const auto value =
            static_cast<float>(Ind_GetMeasure(file, individual, measure.field) / measure.stored_per_unit);
        if (value <= 0) continue;
        char digits[64];
        char* end = std::to_chars(digits, digits + sizeof digits, value, std::chars_format::fixed).ptr;
        found.push_back({measure.type, std::u16string(digits, end).append(measure.unit)});
    }
    return found;
}

bool Ged_ReadMeasure(FamilyFile& file, RecordNo individual, std::u16string_view type,
                     std::u16string_view value) {
    for (const Measure& measure : measures) {
        // A measure that the person already has isn't overwritten: the first one read stays.
        if (type != measure.type || !value.ends_with(measure.unit) ||
            Ind_GetMeasure(file, individual, measure.field) > 0)
            continue;
        const std::string digits = ToUtf8(value.substr(0, value.size() - measure.unit.size()));
        const char* end = digits.data() + digits.size();
        double number = 0;
        // "180,3" fails because reading stops at the comma. Missing digits leave 0, and the
        // negated comparison also turns away "nan".
        if (std::from_chars(digits.data(), end, number, std::chars_format::fixed).ptr != end ||
            !(number > 0 && number < most))
            return false;
        Ind_SetMeasure(file, individual, measure.field, static_cast<float>(number * measure.stored_per_unit));
        return true;
    }
    return false;
}
