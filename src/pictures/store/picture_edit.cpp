/*
 * Keeps a user's crop, mirroring and turns of a picture as a few numbers, and converts them to
 * bytes and back. They apply in a fixed order, so each new step is rewritten into that order
 * instead of being added to a list. PartOf makes the stored part fit the original, and SizeOf and
 * Crop build on it.
 */
#include "pictures/store/picture_edit.h"

#include <utility>

#include "storage/types.h"

namespace {

constexpr std::size_t kLength = 20;  // the orientation and four edges, 32 bits each
constexpr int kMirrored = 4;

}  // namespace

void PictureEdit::Turn(int quarters) { quarter_turns = (quarter_turns + quarters) & 3; }

void PictureEdit::Mirror() {
    mirrored = !mirrored;
    // Mirroring comes before turning, so a mirror on top of some turns equals one beneath the
    // opposite turns: 1 becomes 3.
    quarter_turns = -quarter_turns & 3;
}

void PictureEdit::Flip() {
    Mirror();
    Turn(2);
}

// Undoes the turns, then the mirroring, then adds the corner of the part cut before. With an
// untouched 100 x 50 original turned once, {0, 0, 10, 20} becomes {0, 40, 20, 50}.
void PictureEdit::Crop(const Rect& shown, Size original) {
    Size size = SizeOf(original);
    Rect rect = Rect_Intersect(shown, {0, 0, size.cx, size.cy});
    if (rect.empty()) return;
    for (int turn = 0; turn < quarter_turns; ++turn) {  // back, against the clock
        rect = {rect.top, size.cx - rect.right, rect.bottom, size.cx - rect.left};
        size = {size.cy, size.cx};
    }
    if (mirrored) rect = {size.cx - rect.right, rect.top, size.cx - rect.left, rect.bottom};
    const Rect before = PartOf(original);
    part = rect.moved(before.left, before.top);
}

Rect PictureEdit::PartOf(Size original) const {
    const Rect all{0, 0, original.cx, original.cy}, inside = Rect_Intersect(part, all);
    return inside.empty() ? all : inside;
}

Size PictureEdit::SizeOf(Size original) const {
    const Rect cut = PartOf(original);
    return quarter_turns % 2 ? Size{cut.height(), cut.width()} : Size{cut.width(), cut.height()};
}

std::string PicEdit_Encode(const PictureEdit& edit) {
    std::string bytes(kLength, '\0');
    auto* at = reinterpret_cast<std::uint8_t*>(bytes.data());
    for (const int value : {edit.quarter_turns + (edit.mirrored ? kMirrored : 0), edit.part.left,
                            edit.part.top, edit.part.right, edit.part.bottom})
        Store32(std::exchange(at, at + 4), static_cast<std::uint32_t>(value));
    return bytes;
}

// The edges aren't checked here, as PartOf clips them on use.
PictureEdit PicEdit_Decode(std::string_view bytes) {
    if (bytes.size() < kLength) return {};
    const auto value = [&](int n) {
        return static_cast<int>(Load32(reinterpret_cast<const std::uint8_t*>(bytes.data()) + 4 * n));
    };
    return {{value(1), value(2), value(3), value(4)}, (value(0) & kMirrored) != 0, value(0) & 3};
}

Size Pic_FitSize(Size size, int longest) {
    const int longer = std::max(size.cx, size.cy);
    if (longer <= longest) return size;
    // The product is taken in 64 bits because side times `longest` can exceed int.
    const auto reduced = [&](int side) {
        return std::max(1, static_cast<int>(std::int64_t{side} * longest / longer));
    };
    return {reduced(size.cx), reduced(size.cy)};
}
