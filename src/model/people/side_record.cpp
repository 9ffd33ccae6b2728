/*
 * Finds the bytes of a field from its place, which lies in the main record of the individual or
 * marriage or in a side record that can be reached from it. Side_Read and Side_Write follow the
 * number that Side_GetNumber gives, and this number is itself read as a field, so the link to one
 * side record may be kept in another. Words and reference numbers are turned into bytes and handed
 * to Side_Write, which makes and frees the side records.
 */
#include "model/people/side_record.h"

#include <algorithm>
#include <array>

#include "platform/base/text/locale.h"

namespace {

const std::uint8_t* Main(const FamilyFile& file, RecordRef record) {
    return record.marriage ? Aux_Get(file, record.number) : Ind_Get(file, record.number);
}

std::uint8_t* MainForWrite(FamilyFile& file, RecordRef record) {
    return record.marriage ? Aux_GetForWrite(file, record.number) : Ind_GetForWrite(file, record.number);
}

// This link is kept in two halves: 0x12345 puts 0x2345 into the main record and 1 into the place
// MrgGroupOHigh. The upper half goes through Side_Write, which may make or free a further side
// record for it.
void SetNumber(FamilyFile& file, RecordRef record, FIELDCODE side, RecordNo n) {
    if (side != MRG_GROUP_O) return Side_SetWord(file, record, Place_OfSide(side), n);
    Store16(MainForWrite(file, record) + MrgGroupOLow, static_cast<std::uint16_t>(n));
    std::array<std::uint8_t, 2> high;
    Store16(high.data(), static_cast<std::uint16_t>(n >> 16));
    Side_Write(file, record, MrgGroupOHigh, high);
}

}  // namespace

RecordNo Side_GetNumber(const FamilyFile& file, RecordRef record, FIELDCODE side) {
    if (side != MRG_GROUP_O) return Side_GetWord(file, record, Place_OfSide(side));
    const RecordNo low = Load16(Main(file, record) + MrgGroupOLow);
    const std::uint8_t* high = Side_Read(file, record, MrgGroupOHigh);
    return low | (high ? RecordNo{Load16(high)} << 16 : 0);
}

const std::uint8_t* Side_Read(const FamilyFile& file, RecordRef record, FieldPlace place) {
    if (!place.side) return Main(file, record) + place.offset;
    const RecordNo side = Side_GetNumber(file, record, place.side);
    return side ? Aux_Get(file, side) + place.offset : nullptr;
}

void Side_Write(FamilyFile& file, RecordRef record, FieldPlace place, std::span<const std::uint8_t> bytes) {
    if (!place.side) {
        std::copy(bytes.begin(), bytes.end(), MainForWrite(file, record) + place.offset);
        return;
    }
    const auto empty = Aux_EmptyBody(place.side);
    // Empty means equal to the empty body at this offset, which needn't be zeros.
    const bool clears = std::equal(bytes.begin(), bytes.end(), empty.begin() + place.offset);
    RecordNo side = Side_GetNumber(file, record, place.side);
    if (!side) {
        if (clears) return;
        side = Aux_Alloc(file, place.side, record.number);
        SetNumber(file, record, place.side, side);
    }
    // Fetched only after SetNumber, which may write to other records; an address doesn't hold good
    // forever.
    std::uint8_t* body = Aux_GetForWrite(file, side);
    std::copy(bytes.begin(), bytes.end(), body + place.offset);
    // Only a write that clears can have emptied the record, so others skip the comparison of the
    // whole body.
    if (clears && std::equal(empty.begin(), empty.end(), body)) {
        Aux_Free(file, side);
        SetNumber(file, record, place.side, 0);
    }
}

std::uint32_t Side_GetWord(const FamilyFile& file, RecordRef record, FieldPlace place,
                           std::uint32_t missing) {
    const std::uint8_t* word = Side_Read(file, record, place);
    return word ? Load32(word) : missing;
}

void Side_SetWord(FamilyFile& file, RecordRef record, FieldPlace place, std::uint32_t value) {
    std::array<std::uint8_t, 4> word;
    Store32(word.data(), value);
    Side_Write(file, record, place, word);
}

std::u16string Side_GetRefNum(const FamilyFile& file, RecordRef record) {
    std::u16string text;
    if (const std::uint8_t* at = Side_Read(file, record, record.marriage ? MrgRefNum : IndRefNum)) {
        for (int i = 0; i < RefNumLength && Load16(at + 2 * i); ++i)
            text += FromStoredUnit(Load16(at + 2 * i));
    }
    return text;
}

void Side_SetRefNum(FamilyFile& file, RecordRef record, std::u16string_view text) {
    // One unit more than the longest text and all zeros at first, so that a shorter text also
    // wipes the end of a longer one.
    std::array<std::uint8_t, 2 * (RefNumLength + 1)> stored{};
    for (std::size_t i = 0; i < Text_CharacterStart(text, RefNumLength); ++i) {
        Store16(&stored[2 * i], ToStoredUnit(text[i]));
    }
    Side_Write(file, record, record.marriage ? MrgRefNum : IndRefNum, stored);
}
