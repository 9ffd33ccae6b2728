/*
 * Measures what an attachment shows and paints it into a given room. Sizes come from the
 * attachment's own numbers, pixels from the picture cache; where there are no pixels, a symbol
 * with the object's name is drawn, or the one for a damaged picture. Obj_Draw and Obj_Preload find
 * the place and ask for the pixels through the same two helpers, so that what one prepares fits
 * what the other asks for.
 */
#include "pictures/store/object_draw.h"

#include "pictures/objects/open_objects.h"
#include "pictures/store/embedded_file.h"
#include "pictures/store/picture_cache.h"
#include "platform/ui/drawing/bitmap.h"

namespace {

constexpr int kInch = 2400, kPixelsPerInch = 96, kObjectUnitsPerInch = 2540, kLongestSide = 8 * kInch;

Rect PlaceIn(const FamilyFile& file, RecordNo attachment, const Rect& room, int flags) {
    Size size = Obj_GetSize(file, attachment);
    // From 1/2400 inch to pixels: 2400 become 96. Tiny sizes stay at least 1, so that there is a
    // shape to fit.
    if (flags & FitInPixels)
        size = {std::max(1, MulDiv(size.cx, kPixelsPerInch, kInch)),
                std::max(1, MulDiv(size.cy, kPixelsPerInch, kInch))};
    return Obj_FitRect(room, size, flags);
}

PicImage PixelsFor(const RenderContext& context, const FamilyFile& file, RecordNo attachment,
                   const Rect& place, int flags) {
    const Size wanted = Image_PixelsFor(context.drawing, place);
    // With ObjFaded the negative brightness stands in for the attachment's contrast. Grey is asked
    // for only off the screen, on a device that uses no colour.
    return Pic_GetPixels(
        file, attachment, {std::max(wanted.cx, 1), std::max(wanted.cy, 1)},
        {.contrast = flags & ObjFaded ? -context.brightness : Obj_GetContrast(file, attachment),
         .brightness = context.brightness,
         .grey = !context.use_color && context.kind != DeviceKind::Display});
}

void DrawSymbol(Device device, const char* name, const Rect& room) {
    const BitmapRef symbol = Bitmap_Load(name);
    Bitmap_Paint(device, Obj_FitRect(room, Bitmap_Size(*symbol), 0), *symbol);
}

void DrawIcon(Device device, const ObjectInfo& info, const Rect& place) {
    const SavedDevice saved(device);
    G32_FillRect(device, place, Brush_Create(Color_FromRGB(255, 255, 255)));
    // An eighth of the shorter side is one line. In a place of 800 x 800 the name takes 600 to 800
    // and the symbol 50 to 600.
    const int line = std::min(place.width(), place.height()) / 8;
    Rect name{place.left, place.bottom - 2 * line, place.right, place.bottom};
    DrawSymbol(device,
               info.medium == ObjectMedium::Sound  ? "VKWBmpObjectSound"
               : info.medium == ObjectMedium::Film ? "VKWBmpObjectFilm"
                                                   : "VKWBmpObjectDocument",
               {place.left, place.top + line / 2, place.right, name.top});
    // A negative height means that of the characters without their leading; 0 would choose a
    // default size, hence at least 1.
    DC32_SelectFont(device, Font32_Create({.height = -std::max(line, 1), .face = u"Arial"}));
    DC_SetBkMode(device, TRANSPARENT);
    DC_SetTextColor(device, 0);
    DrawText(device, info.name.empty() ? info.type_name : ToUtf16(info.name), name,
             DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
}

// Slanting lines: it is open in another program.
void DrawShading(Device device, const Rect& place) {
    const SavedDevice saved(device);
    DC_IntersectClipRect(device, place);
    DC_SelectPen(device, Pen32_Create(PS_SOLID, 0, Color_FromRGB(128, 128, 128)));
    // Starts one height to the left, or the upper left corner would stay empty; the clipping cuts
    // off what sticks out. The step is 8 device pixels, and at least 1, or the loop wouldn't end.
    for (int x = place.left - place.height(); x < place.right; x += std::max(1, G32_LogicalWid(device, 8))) {
        G32_MoveToEx(device, x, place.bottom);
        G32_LineTo(device, x + place.height(), place.top);
    }
}

bool ShowsSomething(const FamilyFile& file, RecordNo attachment) {
    return attachment && Attch_GetObj(file, attachment) &&
           (Obj_IsPicture(file, attachment) || Attch_GetType(file, attachment) == AttchOle);
}

}  // namespace

Size Obj_GetSize(const FamilyFile& file, RecordNo attachment) {
    if (!attachment || !Attch_GetObj(file, attachment)) return {};
    const std::int64_t width = Attch_GetNumber(file, attachment, ATTCH_WIDTH),
                       height = Attch_GetNumber(file, attachment, ATTCH_HEIGHT),
                       longer = std::max(width, height);
    // An object without a stored size still gets a square inch to be drawn in.
    if (!width || !height) return {kInch, kInch};
    const int per_inch = Obj_IsPicture(file, attachment) ? kPixelsPerInch : kObjectUnitsPerInch;
    // A picture of 1920 x 1080 would be 48000 long; it is held to 19200, and the height follows as
    // 1080 * 19200 / 1920 = 10800. In 64 bits, since the products can exceed 32.
    const std::int64_t longest = std::min<std::int64_t>(longer * kInch / per_inch, kLongestSide);
    return {std::max(1, static_cast<int>(width * longest / longer)),
            std::max(1, static_cast<int>(height * longest / longer))};
}

int Obj_GetContrast(const FamilyFile& file, RecordNo attachment) {
    const int stored = static_cast<int>(Attch_GetNumber(file, attachment, ATTCH_CONTRAST));
    // 130 gives -30; a stored value above 200 is held to -100.
    return stored > 100 ? std::max(100 - stored, -100) : stored;
}

bool Obj_Draw(const RenderContext& context, const FamilyFile& file, RecordNo attachment, const Rect& room,
              int flags) {
    if (!ShowsSomething(file, attachment)) return false;
    const Device device = context.drawing;
    const bool on_screen = context.kind == DeviceKind::Display;
    const Rect place = PlaceIn(file, attachment, room, flags);
    // True although nothing was painted: there is something to show, only not here. On paper the
    // clipping isn't asked.
    if (place.empty() || (on_screen && Rect_Intersect(place, DC_GetClipBox(device)).empty())) return true;
    if (const PicImage pixels = PixelsFor(context, file, attachment, place, flags))
        Image_Paint(device, place, pixels);
    else if (const auto info = Obj_GetInfo(file, Attch_GetObj(file, attachment)))
        DrawIcon(device, *info, place);
    else
        DrawSymbol(device, "BmpCorruptImg", place);
    if (on_screen && Ole_IsOpen(file, attachment)) DrawShading(device, place);
    // Last, so that the shading is inverted with the rest.
    if (on_screen && flags & ObjSelected) G32_InvertRect(device, place);
    return true;
}

void Obj_Preload(const RenderContext& context, const FamilyFile& file, RecordNo attachment, const Rect& room,
                 int flags) {
    // The pixels themselves are dropped here; the gain lies in what the cache keeps. Room and
    // flags should be those of the later drawing, as they decide the size asked for.
    if (ShowsSomething(file, attachment))
        PixelsFor(context, file, attachment, PlaceIn(file, attachment, room, flags), flags);
}
