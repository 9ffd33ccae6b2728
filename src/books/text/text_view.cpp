/*
 * Lays out a text item in pages and paints one of them at a time. The text is read once, when the
 * window is created; each rebuild then works on that text in memory, and drawing uses the layout
 * that the last rebuild made. So a change to the text shows only after a rebuild.
 */
#include "books/text/text_view.h"

#include "books/text/text_pictures.h"
#include "boxes/box_formats.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_items.h"
#include "viewkit/view/view_registry.h"

namespace {

// Building never reads the text again: the editor may have changed it.
void Load(TextEdView& view) {
    const FamilyFile& file = *view.owner->file;
    view.text = BookText_Load(file, ViewMgr_GetShownItem(file, PermTextEditor), &view.lost_pictures);
}

void Rebuild(TextEdView& view) {
    // The order counts: captions are measured in the view's formats, lines need the finished sizes
    // of their pictures, and the number of pages is known only after the layout.
    Box_LoadFormats(view);
    BookObj_RefitAll(view, view.text);
    const Size room = BookObj_Room(view);
    view.layout.LayOut({room.cx, room.cy});
    View_SetExtentPages(view, room.cx, static_cast<int>(view.layout.page_count()));
}

void Draw(const TextEdView& view) {
    const RenderContext context = Gfx_BeginRender(view);
    // In print, or when nobody has set `frame_of`, the pictures get a null brush and so no frame.
    const bool on_screen = view.frame_of && context.kind == DeviceKind::Display;
    const auto draw_picture = [&](int number, const Rect& place) {
        BookObj_Draw(view, context, view.text.pictures.at(number), place,
                     on_screen ? view.frame_of(number) : nullptr);
    };
    // The view counts its pages from 1, the layout from 0.
    Rich_DrawPage(context.drawing, view.layout, view.page - 1,
                  {.use_color = context.use_color, .draw_object = draw_picture});
}

LResult TextEd_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // The cast holds because MakeRecord makes the state of this kind of view.
    auto& view = static_cast<TextEdView&>(*View_GetState(window));
    switch (message) {
        // Goes on to the default procedure after loading, unlike the two messages below, which are
        // finished here.
        case WM_CREATE: Load(view); break;
        case VIEW_REBUILD: Rebuild(view); return 0;
        case VIEW_DRAW: Draw(view); return 0;
    }
    return View_DefWndProc(window, message, wParam, lParam);
}

std::unique_ptr<ViewState> MakeRecord(int type, AppState& app) {
    auto view = std::make_unique<TextEdView>();
    View_InitState(*view, type, &app);
    view->paged = view->footer = true;
    view->printing = {.one_page_wide = true, .may_overlap = false, .may_join = false, .may_be_blank = false};
    return view;
}

}  // namespace

void TextEdView_Enter() {
    ViewKind_SetMaker({TextItemView}, {.record = MakeRecord, .create = [](ViewState& view) {
                                           return View_CreateWindow(view, TextEd_WndProc);
                                       }});
}
