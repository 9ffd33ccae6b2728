#include "viewkit/controls/picture_preview.h"

#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "texts/labels.h"
#include "viewkit/view/view_services.h"

namespace {

constexpr int kMargin = 7;  // pixels, with the frame

using Shown = std::function<void(Device device, const Rect& room)>;
Shown* ShownIn(Window preview) { return FromParam<Shown>(Window_GetLong(preview, SLOT_RECORD)); }

void Paint(Window preview, const Shown& shown) {
    const PaintDevice device(preview);
    const Rect client = Window_ClientRect(preview);
    G32_DrawControlFrame(device, client);
    G32_FillRect(device, client.grown(-2, -2), Brush_FromSysColor(COLOR_WINDOW));
    if (shown) shown(device, client.grown(-kMargin, -kMargin));
}

void Show(Window preview, Shown what) {
    if (Shown* shown = ShownIn(preview)) *shown = std::move(what);
    Window_Invalidate(preview);
}

LResult PreviewProc(Window preview, unsigned message, WParam wParam, LParam lParam) {
    switch (message) {
        case WM_CREATE: Window_SetLong(preview, SLOT_RECORD, AsParam(new Shown)); return 0;
        case WM_NCDESTROY: delete FromParam<Shown>(Window_SetLong(preview, SLOT_RECORD, 0)); break;
        case WM_LBUTTONDBLCLK:
            Window_SendCommand(Window_Parent(preview), Window_Id(preview), STN_DBLCLK, preview);
            return 0;
        case WM_PAINT: Paint(preview, *ShownIn(preview)); return 0;
    }
    return Window_DefProc(preview, message, wParam, lParam);
}

}  // namespace

void PicPreview_Register() {
    RegisterClass({.name = Label(Name::ClassName),
                   .style = CS_DBLCLKS,
                   .background = BACKGROUND_FACE,
                   .procedure = PreviewProc});
}

void PicPreview_Show(Window preview, const FamilyFile& file, RecordNo attachment) {
    Show(preview, [&file, attachment](Device device, const Rect& room) {
        if (attachment)
            View_Services().draw_object(Gfx_BeginRender(device, device), file, attachment, room,
                                        FitNotLarger | FitInPixels);
    });
}

void PicPreview_ShowImage(Window preview, PicImage image, int fit) {
    Show(preview, [=](Device device, const Rect& room) {
        const Rect place = Obj_FitRect(room, PicImage_GetSize(image), fit);
        Image_Paint(device, place, Image_Scale(image, Image_PixelsFor(device, place)));
    });
}

void PicPreview_ShowBitmap(Window preview, BitmapRef bitmap) {
    Show(preview, [=](Device device, const Rect& room) {
        Bitmap_Paint(device, Obj_FitRect(room, Bitmap_Size(*bitmap), FitNotLarger), *bitmap);
    });
}
