/*
 * Keeps the moved boxes and placed pictures of a style as byte lists, and turns them into structs
 * and back. Load and Store do this for both sorts through Record; the public functions only map
 * its fields to MovedBox or PlacedPicture. The three layouts of boxes share one key, so storing
 * moves for one layout replaces those of another. BoxDelta_MoveBox reads the whole list, changes
 * it and stores it again.
 */
#include "storage/styles/placed_items.h"

#include <algorithm>

#include "platform/base/errors/error.h"
#include "storage/objects/attachment.h"
#include "storage/styles/style.h"

namespace {

constexpr std::uint16_t kSignature = 0x4C44;
constexpr std::uint32_t kVersion = 329;
constexpr std::size_t kVersionAt = 4;
// The short at 8 takes two bytes and the four places 16, which ends the record at 26,
// PlacedRecordSize.
constexpr std::size_t kShortAt = 8, kPlacesAt = 10;  // in a record

// So far that sums of a few hundred of them still fit; nobody drags further.
constexpr int kFarthest = 1 << 23;

// Boxes and pictures have records of one form.
struct Record {
    std::uint32_t subject = 0;
    std::uint32_t number = 0;
    // The number of boxes the individual had, or the scale of a picture. Records are filled and
    // unpacked by position, so the order of these fields matters.
    int count = 0;
    std::array<int, 4> places{};
};

// Sorting and searching must both use this order, or the binary search in BoxDelta_FindBox misses
// boxes.
auto OrderOf(const MovedBox& box) { return std::pair(box.individual, box.occurrence); }

StyleKey KeyOf(PlacedKind kind) {
    return kind == PlacedKind::Pictures ? Opt::PlacedPictures : Opt::MovedBoxes;
}

std::vector<Record> Load(const FamilyFile& file, RecordNo style, PlacedKind kind) {
    const Bytes bytes = Style_GetBytes(file, style, KeyOf(kind));
    // The empty test comes first because the check accepts empty bytes, which have no kind to
    // load. The kind is compared again since the check lets any box layout pass: moves stored for
    // Ancestors read as none when Descendants are asked for.
    if (bytes.empty() || !BoxDelta_CheckChain(bytes, kind == PlacedKind::Pictures) ||
        Load16(&bytes[PlacedKindAt]) != static_cast<int>(kind))
        return {};
    std::vector<Record> records;
    for (std::size_t at = PlacedHeadSize; at < bytes.size(); at += PlacedRecordSize) {
        Record record{Load32(&bytes[at + PlacedSubjectAt]), Load32(&bytes[at + PlacedNumberAt]),
                      Load16(&bytes[at + kShortAt])};
        // The place of a picture is counted from the chart's corner, and charts are large.
        const int most = kind == PlacedKind::Pictures ? kFarthest * 32 : kFarthest;
        // The cast brings back negative places. The limit for pictures, 8388608 * 32 = 268435456,
        // still fits an int.
        for (std::size_t i = 0; i < record.places.size(); ++i)
            record.places[i] =
                std::clamp(static_cast<int>(Load32(&bytes[at + kPlacesAt + 4 * i])), -most, most);
        records.push_back(record);
    }
    return records;
}

void Store(FamilyFile& file, RecordNo style, PlacedKind kind, const std::vector<Record>& records) {
    // Tested before anything is written, so the stored list survives the error. A full list takes
    // 10 + 2520 * 26 = 65530 bytes.
    if (records.size() > PlacedMostRecords) Error(ErrorListFull);
    if (records.empty()) return Style_SetBytes(file, style, KeyOf(kind), {});
    Bytes bytes(PlacedHeadSize + records.size() * PlacedRecordSize);
    Store16(bytes.data(), kSignature);
    Store16(&bytes[PlacedKindAt], static_cast<std::uint16_t>(kind));
    Store32(&bytes[kVersionAt], kVersion);
    Store16(&bytes[PlacedCountAt], static_cast<std::uint16_t>(records.size()));
    std::size_t at = PlacedHeadSize;
    for (const Record& record : records) {
        Store32(&bytes[at + PlacedSubjectAt], record.subject);
        Store32(&bytes[at + PlacedNumberAt], record.number);
        Store16(&bytes[at + kShortAt], static_cast<std::uint16_t>(record.count));
        for (std::size_t i = 0; i < record.places.size(); ++i)
            Store32(&bytes[at + kPlacesAt + 4 * i], static_cast<std::uint32_t>(record.places[i]));
        at += PlacedRecordSize;
    }
    Style_SetBytes(file, style, KeyOf(kind), bytes);
}

}  // namespace

bool BoxDelta_CheckChain(std::span<const std::uint8_t> bytes, bool pictures) {
    if (bytes.empty()) return true;
    // A head without records is refused too, as Store writes an empty list as no bytes. Past this
    // line the loads from the head stay within the bytes.
    if (bytes.size() <= PlacedHeadSize) return false;
    const int kind = Load16(&bytes[PlacedKindAt]), picture_kind = static_cast<int>(PlacedKind::Pictures);
    // The size must match the count exactly: two records need 10 + 2 * 26 = 62 bytes. Load relies
    // on this to step through whole records.
    return Load16(bytes.data()) == kSignature && Load32(&bytes[kVersionAt]) == kVersion &&
           (pictures ? kind == picture_kind : kind < picture_kind) &&
           bytes.size() == PlacedHeadSize + Load16(&bytes[PlacedCountAt]) * PlacedRecordSize;
}

std::vector<MovedBox> BoxDelta_LoadBoxes(const FamilyFile& file, RecordNo style, PlacedKind kind) {
    std::vector<MovedBox> boxes;
    for (const auto& [individual, occurrence, count, places] : Load(file, style, kind))
        boxes.push_back({individual, occurrence, count, {places[0], places[1]}, {places[2], places[3]}});
    std::ranges::stable_sort(boxes, {}, OrderOf);
    return boxes;
}

std::vector<PlacedPicture> BoxDelta_LoadPictures(const FamilyFile& file, RecordNo style) {
    std::vector<PlacedPicture> pictures;
    // Records that name no attachment of this file are dropped; the number is checked against the
    // count before the record is looked at. A stored scale of 0 reads as 100.
    for (const auto& [attachment, number, scale, places] : Load(file, style, PlacedKind::Pictures))
        if (attachment != 0 && attachment < Aux_GetCount(file) && Attch_IsAttch(file, attachment))
            pictures.push_back({attachment, number, scale ? scale : 100, places[0], places[1]});
    std::ranges::stable_sort(pictures, {}, &PlacedPicture::number);
    return pictures;
}

std::optional<PlacedKind> BoxDelta_GetLayout(const FamilyFile& file, RecordNo style) {
    const Bytes bytes = Style_GetBytes(file, style, Opt::MovedBoxes);
    if (bytes.empty() || !BoxDelta_CheckChain(bytes, false)) return {};
    return static_cast<PlacedKind>(Load16(&bytes[PlacedKindAt]));
}

void BoxDelta_StoreBoxes(FamilyFile& file, RecordNo style, PlacedKind kind, std::vector<MovedBox> boxes) {
    std::ranges::stable_sort(boxes, {}, OrderOf);
    std::vector<Record> records;
    for (const MovedBox& box : boxes)
        records.push_back({box.individual,
                           box.occurrence,
                           box.occurrences,
                           {box.alone.dx, box.alone.dy, box.with_branch.dx, box.with_branch.dy}});
    Store(file, style, kind, records);
}

void BoxDelta_StorePictures(FamilyFile& file, RecordNo style, const std::vector<PlacedPicture>& pictures) {
    std::vector<Record> records;
    // Width and height are left out, so the last two places of the record become 0.
    for (const PlacedPicture& picture : pictures)
        records.push_back({picture.attachment, picture.number, picture.scale, {picture.x, picture.y}});
    Store(file, style, PlacedKind::Pictures, records);
}

void BoxDelta_Clear(FamilyFile& file, RecordNo style) {
    // The pictures go first, because the list cleared below is what names them.
    for (const PlacedPicture& picture : BoxDelta_LoadPictures(file, style))
        Style_DeletePicture(file, picture.attachment);
    // Works on the raw values, so a damaged list, which loads as empty, is removed as well.
    for (const StyleKey key : {Opt::MovedBoxes, Opt::PlacedPictures})
        if (Style_GetValue(file, style, key)) Style_SetBytes(file, style, key, {});
}

const MovedBox* BoxDelta_FindBox(std::span<const MovedBox> boxes, RecordNo individual,
                                 std::uint32_t occurrence) {
    // Needs boxes sorted by OrderOf. The search stops at the first box not below the pair: for
    // individual 5 and occurrence 0 that may be (5, 2), which is accepted, while asking for (5, 1)
    // would then give null. The result points into the caller's list.
    const auto box = std::ranges::lower_bound(boxes, std::pair(individual, occurrence), {}, OrderOf);
    const bool found = box != boxes.end() && box->individual == individual &&
                       (occurrence == 0 || box->occurrence == occurrence);
    return found ? &*box : nullptr;
}

void BoxDelta_MoveBox(FamilyFile& file, RecordNo style, PlacedKind kind, const MovedBox& move) {
    std::vector<MovedBox> boxes = BoxDelta_LoadBoxes(file, style, kind);
    const auto box = std::ranges::find(boxes, OrderOf(move), OrderOf);
    if (box == boxes.end()) {
        boxes.push_back(move);
    } else {
        // Moves add up: a dx of 10 moved by another 5 is stored as 15.
        box->alone = {box->alone.dx + move.alone.dx, box->alone.dy + move.alone.dy};
        box->with_branch = {box->with_branch.dx + move.with_branch.dx,
                            box->with_branch.dy + move.with_branch.dy};
    }
    BoxDelta_StoreBoxes(file, style, kind, std::move(boxes));
}
