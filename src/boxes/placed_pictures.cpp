/*
 * Keeps the pictures and captions placed on a tree in step with the view's style, and measures,
 * draws and finds them. A change goes to the style first: a copy of the list is altered and
 * stored, then Box_LoadPictures reads it back, measures it and finds the selected one again.
 * Measuring and drawing share LayOut, which fills the one shared text block, so its result must be
 * used before the next call. Drawing runs through the list forwards and hit tests backwards, so a
 * click finds what lies on top.
 */
#include "boxes/placed_pictures.h"

#include <algorithm>

#include "boxes/box_border.h"
#include "boxes/page_background.h"
#include "pictures/store/object_draw.h"
#include "storage/objects/attachment.h"
#include "storage/styles/style.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_services.h"

namespace {

// As a contrast of 100 it gives Box_Brightness 0, the picture as it is.
constexpr int kNotFaded = 100;

BoxShape FrameOf(const ViewState& view, bool has_object) {
    const auto setting = [&](StyleKey picture, StyleKey caption) {
        // Pictures and bare captions have separate settings for box, frame, fill and shadow; the
        // pen width is common to both.
        return view.Setting(has_object ? picture : caption);
    };
    return Box_MakeShape(
        {static_cast<int>(setting(Opt::PictureBox, Opt::CaptionBox)),
         setting(Opt::PictureFrame, Opt::CaptionFrame), setting(Opt::PictureFill, Opt::CaptionFill),
         setting(Opt::PictureShadow, Opt::CaptionShadow)},
        Box_Look(view).pen.width);
}

int CaptionWidth(const ViewState& view) {
    const double inches = Style_GetFloat(*view.owner->file, view.style, Opt::CaptionWidth);
    // Values outside the range, also one that isn't a number, fall back to one inch. The upper
    // limit keeps the product small enough for the cast.
    return inches > 0 && inches < 1000 ? static_cast<int>(inches * ViewInch) : ViewInch;
}

// Into the shared text block.
BoxShape LayOut(const ViewState& view, const RenderContext& context, const PlacedPicture& picture) {
    const FamilyFile& file = *view.owner->file;
    const bool has_object = Box_PictureHasObject(view, picture);
    BoxShape shape = FrameOf(view, has_object);
    TextBlock& block = TextBlock_Get();
    TextBlock_Reset(block);
    if (has_object) {
        const Size size = View_Services().object_size(file, picture.attachment);
        const auto scaled = [&](int side) {
            // A side that isn't known counts as one inch, and the result is at least 1. A side of
            // 600 at 50 percent gives 300. The product is formed in 64 bits, so a large side can't
            // overflow before the division.
            return std::max(CutToInt(std::int64_t{side > 0 ? side : ViewInch} * picture.scale / 100), 1);
        };
        TextBlock_AddPicture(shape, block, {&file, picture.attachment, ObjFaded | FitLeft},
                             {scaled(size.cx), scaled(size.cy)}, true, 0, GrowHeight | GrowWidth);
    } else {
        // There is no picture to give the box a width, so the text is set to the caption width.
        shape = BoxShape_Sized(shape, {CaptionWidth(view), 0});
    }
    // A bare caption is shown whatever the flag says, for it is all there is to see.
    if (!has_object || Attch_GetFlag(file, picture.attachment, ATTCH_SHOW_CAPTION)) {
        const std::u16string caption = Attch_GetText(file, picture.attachment, ATTCH_CAPTION);
        TextBlock_AddText(
            context, shape, block,
            Box_GetFormat(view, has_object ? SlotPictureCaption : SlotPictureMissing).Item(caption),
            {.lines = TextBlockLines, .flags = GrowHeight | TextOnce | MarkOverflow});
    }
    // The shape fitted here gives the width and height that Box_LoadPictures stores, and by which
    // pictures are hit, culled and inverted.
    BoxShape_ShrinkToText(shape, block);
    return shape;
}

// Changes the selected one in a copy of the list.
template <typename Change>
void ChangeSelected(ViewState& view, Change change) {
    if (!Box_SelectedPicture(view)) return;
    // The view's own list must stay as it was until the reload, since Box_LoadPictures looks up
    // the old selection in it.
    std::vector<PlacedPicture> pictures = Box_Look(view).pictures;
    change(pictures, pictures[view.selected_picture]);
    BoxDelta_StorePictures(*view.owner->file, view.style, pictures);
    Box_LoadPictures(view);
}

}  // namespace

void Box_LoadPictures(ViewState& view) {
    if (!view.owner->file) return;
    const PlacedPicture* selected = Box_SelectedPicture(view);
    // Copied now, because `selected` points into the list that is replaced below.
    const RecordNo attachment = selected ? selected->attachment : 0;
    std::vector<PlacedPicture>& pictures = Box_Look(view).pictures;
    pictures = BoxDelta_LoadPictures(*view.owner->file, view.style);
    // The selection follows the attachment, not the position: if position 2 was selected and an
    // earlier picture has gone, it becomes 1. Of several entries with the same attachment the
    // first is taken; with none found it is -1.
    const auto found = std::ranges::find(pictures, attachment, &PlacedPicture::attachment);
    view.selected_picture = found == pictures.end() ? -1 : static_cast<int>(found - pictures.begin());
    View_UpdateMovedFlag(view);
    if (!view.measuring) return;  // the window is just being made: its first build loads them again
    const RenderContext context = Gfx_BeginRender(view);
    for (PlacedPicture& picture : pictures) {
        const BoxShape shape = LayOut(view, context, picture);
        picture.width = shape.width;
        picture.height = shape.height;
    }
}

void Box_DrawAllPictures(const ViewState& view, const RenderContext& plain) {
    for (const PlacedPicture& picture : Box_Look(view).pictures) {
        // Uses the sizes stored by the last load. A picture outside the drawing rectangle is
        // passed over before the costlier layout.
        if (!Box_RectsIntersect(Box_PictureRect(picture), view.drawing_rect)) continue;
        const auto fade =
            static_cast<int>(Attch_GetNumber(*view.owner->file, picture.attachment, ATTCH_CONTRAST));
        const RenderContext context =
            Gfx_BeginRender(plain.measuring, plain.drawing, plain.use_color, Box_Brightness(fade));
        // Laid out anew for each picture, because the shared block holds the text of just one.
        const BoxShape shape = LayOut(view, context, picture);
        BoxBorder_Draw(context, shape, {picture.x, picture.y});
        TextBlock_Draw(context, TextBlock_Get(), shape, {picture.x, picture.y});
        // Compares addresses, so the loop must go over the view's own list by reference. On other
        // devices than a display the selection doesn't show.
        if (&picture == Box_SelectedPicture(view) && context.kind == DeviceKind::Display)
            G32_InvertRect(context.drawing, Box_PictureRect(picture));
    }
}

// No value without pictures, which a caller can tell from an empty rectangle.
std::optional<Rect> Box_GetPicturesExtent(const ViewState& view) {
    std::optional<Rect> all;
    for (const PlacedPicture& picture : Box_Look(view).pictures)
        all = Rect_Union(all.value_or(Rect{}), Box_PictureRect(picture));
    return all;
}

RecordNo Box_HitPicture(ViewState& view, Point point, bool select) {
    const std::vector<PlacedPicture>& pictures = Box_Look(view).pictures;
    // Backwards, since the last is topmost. A miss leaves the selection alone, even with `select`.
    for (auto n = static_cast<int>(pictures.size()) - 1; n >= 0; --n) {
        if (!Box_PointInRect(point, Box_PictureRect(pictures[n]))) continue;
        if (select) view.selected_picture = n;
        return pictures[n].attachment;
    }
    return 0;
}

// The position is checked here, so -1 or one past a shortened list gives null. The pointer holds
// until the list is loaded again.
const PlacedPicture* Box_SelectedPicture(const ViewState& view) {
    const std::vector<PlacedPicture>& pictures = Box_Look(view).pictures;
    const int n = view.selected_picture;
    return n >= 0 && n < std::ssize(pictures) ? &pictures[n] : nullptr;
}

Rect Box_PictureRect(const PlacedPicture& picture) {
    return Rect{0, 0, picture.width, picture.height}.moved(picture.x, picture.y);
}

bool Box_PictureHasObject(const ViewState& view, const PlacedPicture& picture) {
    return Attch_GetObj(*view.owner->file, picture.attachment) != FILEID{};
}

void Box_KeepChartSize(ViewState& view) {
    // A build right after Undo or Redo had to leave another person's moves and pictures in the style.
    if (const RecordNo made_for = view.Setting(Opt::Individual);
        made_for && made_for != view.primary_individual)
        BoxDelta_Clear(*view.owner->file, view.style);
    // Worked out again after the clearing above, as the next line depends on it.
    View_UpdateMovedFlag(view);
    // Once something is moved or placed, the stored root and size belong to that first change and
    // must not be overwritten.
    if (view.boxes_moved) return;
    Style_SetValue(*view.owner->file, view.style, Opt::Individual, view.primary_individual);
    Style_SetValue(*view.owner->file, view.style, Opt::ChartWidth, view.chart.cx);
    Style_SetValue(*view.owner->file, view.style, Opt::ChartHeight, view.chart.cy);
}

void Box_PlacePicture(ViewState& view, Point corner, RecordNo attachment) {
    FamilyFile& file = *view.owner->file;
    // Must come before the new list is stored: it may clear the style, and it records the size
    // only while nothing has been moved.
    Box_KeepChartSize(view);
    // Read from the style and not from the view, whose list may still hold pictures that were just
    // cleared.
    std::vector<PlacedPicture> pictures = BoxDelta_LoadPictures(file, view.style);
    // One more than the last entry's number, so gaps stay: after 1, 2 and 5 comes 6.
    const std::uint32_t number = pictures.empty() ? 1 : pictures.back().number + 1;
    pictures.push_back({.attachment = attachment, .number = number, .x = corner.x, .y = corner.y});
    BoxDelta_StorePictures(file, view.style, pictures);
    Attch_SetNumber(file, attachment, ATTCH_CONTRAST, kNotFaded);
    Attch_SetFlag(file, attachment, ATTCH_IS_PICCAPT, true);
    Box_LoadPictures(view);
    // The load has kept the earlier selection; the new picture was added at the end.
    view.selected_picture = static_cast<int>(Box_Look(view).pictures.size()) - 1;
}

void Box_MoveSelectedPicture(ViewState& view, Point by) {
    ChangeSelected(view, [&](auto&, PlacedPicture& picture) {
        picture.x += by.x;
        picture.y += by.y;
    });
}

void Box_ScaleSelectedPicture(ViewState& view, int percent) {
    // Replaces the scale and doesn't multiply it: 50 given twice is still 50.
    ChangeSelected(view, [&](auto&, PlacedPicture& picture) { picture.scale = percent; });
}

void Box_RemoveSelectedPicture(ViewState& view) {
    ChangeSelected(view,
                   [&](auto& pictures, auto&) { pictures.erase(pictures.begin() + view.selected_picture); });
}
