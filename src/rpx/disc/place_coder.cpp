/*
 * Finds the region code of a place once for each distinct text and answers repeats from a map.
 */
#include "rpx/disc/place_coder.h"

#include "model/fields/field_text.h"
#include "model/fields/fields.h"
#include "model/names/record_names.h"
#include "search/index_codes.h"
#include "search/location/place_regions.h"

int RpxPlaceCoder::Code(RecordRef record, FIELDCODE field, RecordNo person, RpxCdFile purpose) {
    const std::u16string place = Rec_GetFieldText(file_, record, field);
    if (place.empty()) return kNdxNoLocality;
    // An existing entry is left alone, so the lookup runs only for a text that is new to this
    // tree.
    const auto [known, is_new] = known_.try_emplace(place);
    if (is_new) known->second = Loc2aprx_PlaceCode(place);
    // This stands outside the test for a new place, so a repeated place is reported again with its
    // own person and file.
    if (report_.IsOn())
        report_.Add(
            Rpx_FieldLine({Rpx_LoadString(static_cast<int>(purpose)).substr(0, 4), Rpx_NumberText(number_),
                           person ? ToUtf8(Rec_IndName(file_, person, NameSurnameFirst)) : "",
                           ToUtf8(Field_GetName(field, Caption::Name).substr(0, 1)), ToUtf8(place),
                           ToUtf8(NdxCode_LocalityText(known->second))}));
    return known->second;
}
