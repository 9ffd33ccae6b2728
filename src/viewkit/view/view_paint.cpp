/*
 * Draws a view on its window, and hands it out as a recorded picture, as text or for publishing.
 * Painting and recording meet in View_DrawPage: the caller sets the mapping, view.drawing,
 * view.page and view.drawing_rect, then the header, the footer and, by VIEW_DRAW, the view's own
 * content go on that device. State passes through ViewState, so ViewDrawing wraps painting and
 * recording and puts the former device back. Each page needs its mapping set anew, because drawing
 * may leave the origin moved.
 */
#include "viewkit/view/view_paint.h"

#include <algorithm>
#include <chrono>
#include <optional>
#include <string>
#include <utility>

#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/services/clipboard.h"
#include "platform/ui/windows/input.h"
#include "storage/styles/style.h"
#include "texts/labels.h"
#include "viewkit/printing/print_batch.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_input.h"
#include "viewkit/view/view_services.h"

namespace {

constexpr std::chrono::milliseconds SlowPainting{200};

// Moves what is drawn next by (dx, dy): the window origin goes the other way. From origin 0, a dy
// of 300 makes it -300, and y = 0 then lands where y = 300 was. Calls add up until the mapping is
// set anew.
void MoveOrigin(Device device, int dx, int dy) {
    Mapping mapping = DC_GetMapping(device);
    mapping.window_origin.x -= dx;
    mapping.window_origin.y -= dy;
    DC_SetMapping(device, mapping);
}

void Line(Device device, int x1, int y1, int x2, int y2) {
    G32_MoveToEx(device, x1, y1);
    G32_LineTo(device, x2, y2);
}

// Where the content is smaller than the view area, its edges show.
void DrawFrameLines(const ViewState& view, Device device) {
    if (view.full_screen) return;
    const Rect client = Window_ClientRect(view.window);
    if (!view.panels->horizontal.shown()) {
        Line(device, 0, 0, 0, client.bottom);
        Line(device, client.right - 1, 0, client.right - 1, client.bottom);
    }
    if (!view.panels->vertical.shown() || (view.paged && view.zoom_level == 0)) {
        Line(device, 0, 0, client.right, 0);
        Line(device, 0, client.bottom - 1, client.right, client.bottom - 1);
    }
}

// Margins, and the strips that neighbouring pages share. (0, 0) is the corner inside the first page's
// margins.
void DrawPageLines(const ViewState& view, Device device, int height, bool pages_down) {
    const PageMetrics& page = view.page_metrics;
    const Edges& margins = page.margins;
    const Rect all{-margins.left, -margins.top, CutToInt(view.total_width) - margins.left,
                   height - margins.top};
    const SavedDevice saved(device);
    DC_SelectPen(device, Pen32_Create(PS_DOT, 0, 0));
    DC_SetBkMode(device, TRANSPARENT);
    const auto across = [&](int x) { Line(device, x, all.top, x, all.bottom); };
    const auto down = [&](int y) { Line(device, all.left, y, all.right, y); };
    across(0);
    across(all.right - margins.right);
    // Counted from 0, page i starts one overlap before page i - 1 ends. With 18000 printable and
    // 600 overlap, page 1 begins at 17400 and page 0 ends at 18000: two lines bound the shared
    // strip. Joined pages get none.
    for (int i = 1; !page.join_across && i < view.pages_across; ++i) {
        across(i * (page.printable.cx - page.overlap.cx));
        across(i * (page.printable.cx - page.overlap.cx) + page.overlap.cx);
    }
    down(0);
    down(all.bottom - margins.bottom);
    for (int i = 1; pages_down && !page.join_down && i < view.pages_down; ++i) {
        down(i * (page.printable.cy - page.overlap.cy));
        down(i * (page.printable.cy - page.overlap.cy) + page.overlap.cy);
    }
}

void PaintBareText(const ViewState& view, Device device) {
    const SavedDevice saved(device);
    LogFont font = Font32_GetLogFont(Font32_Stock(SYSTEM_FONT));
    font.height = -ViewInch / 6;
    DC32_SelectFont(device, Font32_Create(font));
    DC_SetTextColor(device, Color_FromRGB(96, 96, 96));  // paper is white on dark desktops, too
    DC_SetBkMode(device, TRANSPARENT);
    Rect place{0, 2 * ViewInch, view.page_metrics.printable.cx, 4 * ViewInch};
    DrawText(device, String_Load(view.bare_text), place, DT_CENTER | DT_WORDBREAK | DT_NOPREFIX);
}

void PaintPages(ViewState& view, Device device, const Rect& pixels) {
    const PageMetrics& metrics = view.page_metrics;
    const int last = std::min(View_LastVisiblePage(view), view.pages_down);
    for (int page = View_TopPage(view); page <= last; ++page) {
        View_PrepareDevice(view, device, page);
        const Rect wanted = G32_DPtoLP(device, pixels).grown(5, 5);
        if (wanted.top > metrics.paper.cy - metrics.margins.top || wanted.bottom < -metrics.margins.top)
            continue;
        // View_DrawPage moves the origin below the header before VIEW_DRAW, so the rectangle is
        // told from there: with a header of 400, a top of 1000 becomes 600.
        view.drawing_rect = wanted.moved(0, -view.header_height);
        view.page = page;
        View_DrawPage(view);
        // View_DrawPage leaves the origin below the header; without this the text and the lines
        // would sit too low.
        View_PrepareDevice(view, device, page);
        if (view.bare_text) PaintBareText(view, device);
        if (!view.page_lines) continue;
        DrawPageLines(view, device, metrics.paper.cy, false);
        const int end = metrics.paper.cy - metrics.margins.top;
        Line(device, -metrics.margins.left, end, CutToInt(view.total_width) - metrics.margins.left, end);
    }
}

void PaintDrawing(ViewState& view, Device device, const Rect& pixels) {
    View_PrepareDevice(view, device);
    view.drawing_rect = G32_DPtoLP(device, pixels).grown(5, 5);
    View_DrawPage(view);
    if (!view.page_lines || view.full_screen) return;
    View_PrepareDevice(view, device);
    MoveOrigin(device, -view.centring.x, -view.centring.y);
    DrawPageLines(view, device, CutToInt(view.total_height), true);
}

bool HasHeader(const ViewState& view) { return view.book_item ? view.book_header : view.header; }
bool HasFooter(const ViewState& view) {
    if (view.book_item) return view.book_footer;
    const FamilyFile* file = view.owner->file.get();
    // Outside a book a footer needs something to say: page numbers or the print date. The file is
    // tested first, since the style is read through it.
    return view.footer && file &&
           (Print_NumbersPages(view) || Style_GetValue(*file, view.style, Opt::PrintDate));
}

void RecordPicture(ViewState& view, Device recorder, const Rect& content) {
    const ViewDrawing drawing(view, recorder);
    // The setting decides about the background for this recording only. ViewDrawing puts its own
    // changes back by itself, but this one must be undone on both ways out.
    const bool background = std::exchange(
        view.background, Ini_GetBool(Label(Name::ProgramSection), Label(Name::CopyBackgroundKey), false));
    try {
        view.drawing_rect = content;
        const int pages = view.paged ? view.pages_down : 1;
        for (view.page = 1; view.page <= pages; ++view.page) {
            View_SetZoomMapping(recorder, ViewFullZoom);
            // Pages are stacked into one picture, each a printable height below the one before.
            // With content.top at -36 and a height of 24000, page 3 moves down by 36 + 48000 =
            // 48036.
            MoveOrigin(recorder, -content.left,
                       -content.top + (view.page - 1) * view.page_metrics.printable.cy);
            View_DrawPage(view);
        }
    } catch (...) {
        view.background = background;
        throw;
    }
    view.background = background;
}

// An ordinary failure was told to the user and ends the command.
void EndsHere(const ProgramError& error) {
    // Rethrows the exception being handled, so call this only from inside a catch block; elsewhere
    // a bare throw ends the program.
    if (ErrorLevel(error.code()) > LevelClosesFile) throw;
}

}  // namespace

// Swaps in the new device and forbids window painting until the destructor runs. The former values
// are kept, so scopes may nest: the inner one hands back what the outer one set.
ViewDrawing::ViewDrawing(ViewState& view, Device device)
    : view_(view),
      drawing_before_(std::exchange(view.drawing, device)),
      allowed_before_(std::exchange(view.painting_allowed, false)) {}

ViewDrawing::~ViewDrawing() {
    view_.drawing = drawing_before_;
    view_.painting_allowed = allowed_before_;
}

void View_SuspendPaint(ViewState& view, bool on) {
    view.painting_suspended = on;
    if (on) view.blank_once = true;
}

void View_OnPaint(ViewState& view) {
    // With views that are painted in no time, the pointer would only flicker.
    std::optional<CursorScope> wait;
    if (view.paints_slowly && !View_IsAncDescTree(view.type)) wait.emplace();
    const auto begun = std::chrono::steady_clock::now();
    bool whole = false;
    {
        // Made even when nothing may be drawn: Windows sends WM_PAINT again and again to a window
        // whose update region is never validated.
        const PaintDevice device(view.window);
        whole = device.rect() == Window_ClientRect(view.window);
        if (view.painting_allowed && Paint_Allowed()) {
            const ViewDrawing drawing(view, device);
            // What is left of the outlines goes, and all of them come back.
            if (view.drag.shown) G32_FillRect(device, device.rect(), Brush(WHITE_BRUSH));
            DrawFrameLines(view, device);
            if (!view.painting_suspended) {
                const SavedDevice saved(device);
                if (view.paged && !view.one_drawing)
                    PaintPages(view, device, device.rect());
                else
                    PaintDrawing(view, device, device.rect());
            }
            if (view.drag.shown) View_DrawOutlines(view, device);
        }
    }
    const bool slow = std::chrono::steady_clock::now() - begun > SlowPainting;
    // A quick paint of a strip proves nothing about the whole view. 250 ms for a strip sets the
    // flag, 10 ms for a strip leaves it, 10 ms for the full client area clears it.
    if (slow || whole) view.paints_slowly = slow;
    // The flag is cleared before Window_Update, which paints at once and so comes back in here;
    // otherwise the calls would never end. The paint device is already gone by now.
    if (view.painting_suspended && std::exchange(view.blank_once, false)) {
        Window_Invalidate(view.window);
        Window_Update(view.window);
    }
}

void View_DrawPage(ViewState& view) {
    if (view.empty) return;
    const ViewServices& services = View_Services();
    if (HasHeader(view)) {
        services.draw_header(view);
        MoveOrigin(view.drawing, 0, view.header_height);
    }
    if (HasFooter(view)) {
        // The footer's offset counts from below the header, where the origin now stands if there
        // is one. It is taken back, while the header's move stays for VIEW_DRAW.
        MoveOrigin(view.drawing, 0, view.footer_offset);
        services.draw_footer(view);
        MoveOrigin(view.drawing, 0, -view.footer_offset);
    }
    if (!view.blank_page) Window_SendMessage(view.window, VIEW_DRAW);
}

MetaFilePict View_MakeMetafile(ViewState& view) {
    constexpr int margin = 36;
    const Rect content =
        Rect{view.origin.x, view.origin.y, view.origin.x + view.content.cx, view.origin.y + view.content.cy}
            .grown(margin, margin);
    try {
        PictureDevice recorder;
        RecordPicture(view, recorder, content);
        return MetaFile_SetPict(content.width(), content.height(), ViewInch, ViewInch, recorder.Close());
    } catch (const ProgramError& error) {
        EndsHere(error);
        return {};
    }
}

void View_CopyToClipboard(ViewState& view) {
    const CursorScope wait;
    try {
        // All is made before the clipboard is opened: a failure leaves it as it was.
        MetaFilePict picture;
        // An ordinary failure here gives an empty picture, and the text is still copied.
        if (!view.no_picture_copy) picture = View_MakeMetafile(view);
        std::u16string text;
        Window_SendMessage(view.window, VIEW_GET_TEXT, 0, AsParam(&text));
        std::string rich_text;
        Window_SendMessage(view.window, VIEW_GET_RICH_TEXT, 0, AsParam(&rich_text));
        if (!picture.picture && text.empty() && rich_text.empty()) return;
        Clipboard_Open(view.window);
        Clipboard_Empty();
        if (picture.picture) Clipboard_SetPicture(picture);
        if (!text.empty()) Clipboard_SetText(text);
        if (!rich_text.empty()) Clipboard_SetRichText(rich_text);
        Clipboard_Close();
    } catch (const ProgramError& error) {
        EndsHere(error);
    }
}

void View_ExportText(ViewState& view) {
    if (!View_Services().confirm_upload(view)) return;
    try {
        // The follow-up command is posted, not sent, so it comes through the message queue after
        // the publishing is over.
        if (Window_SendMessage(view.window, VIEW_PUBLISH))
            Window_PostMessage(view.owner->main_window, WM_COMMAND, CommandOfferContribution);
    } catch (const ProgramError& error) {
        EndsHere(error);
    }
}
