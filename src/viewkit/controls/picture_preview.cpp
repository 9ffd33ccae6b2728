#include "viewkit/controls/picture_preview.h"

#include "platform/base/resources/texts.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "viewkit/view/view_services.h"

namespace {

constexpr int kClassName = 757;
constexpr int kMargin = 7;  // pixels, with the frame

struct Shown {
    const FamilyFile* file = nullptr;
    RecordNo attachment = 0;
};
Shown* ShownIn(Window preview) { return FromParam<Shown>(Window_GetLong(preview, SLOT_RECORD)); }

void Paint(Window preview, const Shown& shown) {
    const PaintDevice device(preview);
    const Rect client = Window_ClientRect(preview);
    G32_DrawControlFrame(device, client);
    if (!shown.attachment) return;
    View_Services().draw_object(Gfx_BeginRender(device, device), *shown.file, shown.attachment,
                                client.grown(-kMargin, -kMargin), FitNotLarger | FitInPixels);
}

LResult PreviewProc(Window preview, unsigned message, WParam wParam, LParam lParam) {
    switch (message) {
        case WM_CREATE: Window_SetLong(preview, SLOT_RECORD, AsParam(new Shown)); return 0;
        case WM_NCDESTROY: delete FromParam<Shown>(Window_SetLong(preview, SLOT_RECORD, 0)); break;
        case WM_PAINT: Paint(preview, *ShownIn(preview)); return 0;
    }
    return Window_DefProc(preview, message, wParam, lParam);
}

}  // namespace

void PicPreview_Register() {
    RegisterClass({.name = Label(kClassName), .background = BACKGROUND_FACE, .procedure = PreviewProc});
}

void PicPreview_Show(Window preview, const FamilyFile& file, RecordNo attachment) {
    if (Shown* shown = ShownIn(preview)) *shown = {&file, attachment};
    Window_Invalidate(preview);
}
