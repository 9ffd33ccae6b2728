/*
 * Packs the two sort keys of a custom report into the bytes of one style option and reads them
 * back. Each key takes a block of 56 bytes, so the second key has its code at 56 and its direction
 * at 68.
 */
#include "tables/items/custom_sort.h"

#include "storage/styles/style.h"

namespace {

// Of a stored key. What lies between and behind the two is left 0.
constexpr std::size_t kKeySize = 56, kCodeAt = 0, kAscendingAt = 12;

}  // namespace

CustomSort Style_GetCustomSort(const FamilyFile& file, RecordNo style) {
    const Bytes bytes = Style_GetBytes(file, style, Opt::CustomSort);
    CustomSort sort{{{IND_NAME}, {IND_NAME}}};
    // A key whose block isn't there in full stays by name, ascending: with 56 bytes stored, only
    // the first is read.
    for (std::size_t i = 0; i < sort.size() && (i + 1) * kKeySize <= bytes.size(); ++i)
        sort[i] = {static_cast<FIELDCODE>(Load32(&bytes[i * kKeySize + kCodeAt])),
                   Load32(&bytes[i * kKeySize + kAscendingAt]) != 0};
    return sort;
}

void Style_SetCustomSort(FamilyFile& file, RecordNo style, const CustomSort& sort) {
    Bytes bytes(sort.size() * kKeySize);
    for (std::size_t i = 0; i < sort.size(); ++i) {
        Store32(&bytes[i * kKeySize + kCodeAt], sort[i].code);
        Store32(&bytes[i * kKeySize + kAscendingAt], sort[i].ascending);
    }
    Style_SetBytes(file, style, Opt::CustomSort, bytes);
    // The first key is also kept as two plain options, which have to be written along with the
    // bytes to agree with them.
    Style_SetValue(file, style, Opt::SortField, sort[0].code);
    Style_SetValue(file, style, Opt::SortAscending, sort[0].ascending);
}
