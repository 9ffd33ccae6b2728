/*
 * Decides how wide and high a picture stands in a text, and paints it. A width is first fitted to
 * the page. The caption is then laid out at that width, and its height goes into the object that
 * the document's line holds. Drawing repeats the same proportions and the same caption layout
 * inside the frame, so a change to one side must be made to the other, or the caption leaves its
 * place.
 */
#include "books/text/text_pictures.h"

#include "boxes/page_bands.h"
#include "pictures/store/object_draw.h"
#include "storage/objects/attachment.h"
#include "storage/styles/style_keys.h"

namespace {

constexpr Size kLargestNew{4 * ViewInch, 6 * ViewInch};
constexpr int kCaptionGap = 60;

int BookObj_HeightForWidth(Size picture, int width) { return MulDiv(width, picture.cy, picture.cx); }

// The largest width up to `width` that keeps the picture's proportions inside `most`. A picture of
// 1000 x 2000 in 800 x 1200 is first cut to 800, which would be 1600 high, so it becomes 1200 *
// 1000 / 2000 = 600.
int FitWidth(Size picture, int width, Size most) {
    width = std::min(width, most.cx);
    // An entry with only a caption has the height 0. It never passes this test, so the division by
    // the height isn't reached.
    if (BookObj_HeightForWidth(picture, width) > most.cy)
        width = static_cast<int>(std::int64_t{most.cy} * picture.cx / picture.cy);
    return std::max(width, 1);
}

// A page that is too small for the frame sets no limit.
Size WithinFrame(Size room) {
    // With 240 on each side, 481 leaves 1, while 480 or less gives the limit of a new picture. The
    // result is therefore always above 0.
    const auto less = [](int length, int otherwise) {
        return length > 2 * BookObjFrame ? length - 2 * BookObjFrame : otherwise;
    };
    return {less(room.cx, kLargestNew.cx), less(room.cy, kLargestNew.cy)};
}

// Below a picture in that rectangle -> the height that it takes
int BookObj_LayoutCaption(const ViewState& view, const RenderContext& context, const BookObjEntry& entry,
                          const Rect& picture, bool draw) {
    const std::u16string caption =
        entry.caption ? Attch_GetText(*view.owner->file, entry.attachment, ATTCH_CAPTION) : u"";
    // Without a caption the gap isn't counted either.
    if (caption.empty()) return 0;
    const int top = picture.bottom + kCaptionGap;
    const Rect room{picture.left, top, picture.right, top + BookObj_Room(view).cy};
    return TextBlock_LayoutWideText(context, Box_GetFormat(view, SlotSmallText).Item(caption), room, draw)
               .bottom -
           picture.bottom;
}

}  // namespace

int BookObj_NewWidth(Size picture, Size room) {
    // Starts from the natural width, so a new picture is made smaller where needed but not
    // enlarged.
    return FitWidth(picture, FitWidth(picture, picture.cx, kLargestNew), WithinFrame(room));
}

int BookObj_MaxWidth(Size picture, Size room) {
    // Starts from the page's width, so a picture may be drawn out beyond its natural size.
    return FitWidth(picture, WithinFrame(room).cx, WithinFrame(room));
}

Size BookObj_Room(const ViewState& view) {
    return {view.page_metrics.printable.cx, Box_UsablePageHeight(view)};
}

Size BookObj_NaturalSize(const ViewState& view, const BookObjEntry& entry) {
    const Size size = Obj_GetSize(*view.owner->file, entry.attachment);
    return size.cx > 0 ? size : Size{2 * ViewInch, 0};  // only a caption
}

RichObject BookObj_Sized(const ViewState& view, const BookObjEntry& entry, int number, int width) {
    // An entry that isn't valid gets no size, only its number.
    if (!BookObj_IsValid(*view.owner->file, entry)) return {number};
    const Size picture = BookObj_NaturalSize(view, entry), room = BookObj_Room(view);
    width = width ? std::min(width, BookObj_MaxWidth(picture, room)) : BookObj_NewWidth(picture, room);
    const auto caption = [&] {
        // Sees `width` by reference: each call measures the caption at the width reached so far.
        return BookObj_LayoutCaption(view, Gfx_BeginRender(view), entry, {0, 0, width, 0}, false);
    };
    // A picture as high as the page makes room for its caption, which may need more lines then. One that
    // would take half of the page gets no more.
    const auto widest = [&] {
        // On a page 10000 high a caption of 1000 leaves 9000, less 480 for the frame: 8520. A
        // caption of 6000 counts as 5000 and leaves 4520.
        return BookObj_MaxWidth(picture, {room.cx, room.cy - std::min(caption(), room.cy / 2)});
    };
    // A narrower picture can make the caption longer, so this repeats until the width fits. It
    // ends because each pass lowers the width, which can't go below 1.
    for (int most; (most = widest()) < width;) width = most;
    return {number, width + 2 * BookObjFrame,
            BookObj_HeightForWidth(picture, width) + caption() + 2 * BookObjFrame};
}

void BookObj_RefitAll(const ViewState& view, BookText& text) {
    // The pictures are a list of their own, and each is set where it stood, so the positions still
    // to come stay right.
    for (const auto& [at, object] : BookText_FindPictures(text.doc))
        BookText_SetPicture(text.doc, {at, BookObj_Sized(view, text.pictures.at(object.number), object.number,
                                                         BookObj_WidthOf(object))});
}

void BookObj_Draw(const ViewState& view, const RenderContext& context, const BookObjEntry& entry,
                  const Rect& place, BrushRef frame) {
    const FamilyFile& file = *view.owner->file;
    if (!BookObj_IsValid(file, entry)) return;
    const Rect inside = place.grown(-BookObjFrame, -BookObjFrame);
    if (frame) {
        // The whole place is filled first and the inside then made white, which leaves the frame
        // as a border. Without a brush the background stays as it is.
        G32_FillRect(context.drawing, place, frame);
        G32_FillRect(context.drawing, inside, Brush(WHITE_BRUSH));
    }
    Rect picture = inside;
    // Only the picture's share of the height; the caption is laid out below this edge.
    picture.bottom = picture.top + BookObj_HeightForWidth(BookObj_NaturalSize(view, entry), picture.width());
    Obj_Draw(context, file, entry.attachment, picture, 0);
    BookObj_LayoutCaption(view, context, entry, picture, true);
}
