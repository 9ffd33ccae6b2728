/*
 * A window class that shows a picture at a chosen zoom, scrolls it and lets the user drag a
 * selection. The window procedure keeps one PictureView per window and passes messages to its
 * Handle; the ImgView functions reach the same record. A change of zoom or size ends in ScrollTo,
 * which settles the scroll bars and the position and asks for a repaint. Paint renders the picture
 * when no rendering for the present zoom is at hand. The selection is kept in pixels of the
 * picture and so survives zooming and scrolling, and dragging reports it to the parent window.
 */
#include "pictures/edit/picture_view_control.h"

#include <set>

#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "texts/labels.h"
#include "viewkit/controls/bitmap_button.h"

namespace {

constexpr int kStandardZooms[] = {25, 50, 75, 100, 200};
constexpr int kLine = 48, kPage = 200;  // pixels to scroll by
// SetBar and Scroll therefore count in steps of several pixels when the picture is long; see
// BarStep.
constexpr int kBarSteps = 30000;        // a scroll bar tells its position in 16 bits
constexpr int kScrollTimer = 1;

// At least 1, as ToPicture divides by zoomed lengths: 3 pixels at 25 percent would give 0. The
// product is taken in 64 bits so that it can't overflow.
int Zoomed(int length, int zoom) { return std::max(1, static_cast<int>(std::int64_t{length} * zoom / 100)); }

class PictureView {
  public:
    explicit PictureView(Window window) : window_(window) {}
    // Null before WM_CREATE and after WM_NCDESTROY.
    static PictureView* Of(Window window) {
        return FromParam<PictureView>(Window_GetLong(window, SLOT_RECORD));
    }

    void SetPicture(ViewedPicture picture) {
        picture_ = std::move(picture);
        anchor_ = corner_ = {};
        // The fitting zoom must be known first, or SetZoom would fall back on that of the previous
        // picture.
        Fit();
        SetZoom(fit_zoom_);
    }

    // What is in the middle of the window stays there.
    void SetZoom(int zoom) {
        const Rect client = Window_ClientRect(window_);
        // Must be worked out before `zoom_` changes, since ToPicture uses the old zoom.
        const Point middle = ToPicture({client.right / 2, client.bottom / 2});
        // Any value that isn't a standard zoom means the fitting one, so `zoom_` is either
        // standard or equal to `fit_zoom_`. StepZoom relies on this to find it in the list.
        zoom_ = std::ranges::count(kStandardZooms, zoom) ? zoom : fit_zoom_;
        pixels_ = {};
        // With a window 400 wide and picture column 1000 in the middle, 50 percent gives 500 - 200
        // = 300. ScrollTo corrects values beyond the ends.
        ScrollTo({Zoomed(middle.x, zoom_) - client.right / 2, Zoomed(middle.y, zoom_) - client.bottom / 2});
    }

    bool StepZoom(bool in) {
        // If 37 fits, the list is 25, 37, 50, 75, 100, 200: from 37 one step in leads to 50, and a
        // step out from 25 only beeps.
        const std::vector<int> zooms = ImgView_ZoomList(fit_zoom_);
        const auto next = std::ranges::find(zooms, zoom_) - zooms.begin() + (in ? 1 : -1);
        const bool possible = next >= 0 && next < std::ssize(zooms);
        possible ? SetZoom(zooms[next]) : MessageBeep();
        return possible;
    }

    // The user may drag in any direction, so the corners are put in order here and not while
    // dragging.
    Rect Selection() const {
        return {std::min(anchor_.x, corner_.x), std::min(anchor_.y, corner_.y),
                std::max(anchor_.x, corner_.x), std::max(anchor_.y, corner_.y)};
    }
    void Select(const Rect& rect) {
        anchor_ = {rect.left, rect.top}, corner_ = {rect.right, rect.bottom};
        Window_Invalidate(window_);
    }

    // No value means that the default procedure handles the message.
    std::optional<LResult> Handle(unsigned message, WParam wParam, LParam lParam) {
        switch (message) {
            case WM_PAINT: Paint(); break;
            case WM_SIZE: Resize(); break;
            case WM_HSCROLL:
            case WM_VSCROLL: Scroll(message == WM_VSCROLL, LoWord(wParam), HiWord(wParam)); break;
            // Without this the dialog would use the arrow keys to move the focus.
            case WM_GETDLGCODE: return DLGC_WANTARROWS;
            case WM_KEYDOWN: ScrollByKey(static_cast<int>(wParam)); break;
            // Swallowed, because the default procedure would destroy the window.
            case WM_CLOSE: break;
            case WM_SETCURSOR:
                if (!Selects()) return std::nullopt;
                Cursor_Show(CURSOR_CROSS);
                return 1;
            case WM_LBUTTONDOWN: BeginDrag(PointOf(lParam)); break;
            case WM_MOUSEMOVE: Drag(PointOf(lParam)); break;
            case WM_LBUTTONUP: EndDrag(PointOf(lParam)); break;
            case WM_TIMER: ScrollToMouse(); break;
            default: return std::nullopt;
        }
        return 0;
    }

    int zoom() const { return zoom_; }

  private:
    bool Selects() const { return Window_Style(window_) & IVS_SELECT; }
    Size ZoomedSize() const { return {Zoomed(picture_.size.cx, zoom_), Zoomed(picture_.size.cy, zoom_)}; }

    // Where the whole picture lies; one that is smaller than the window is centred.
    Rect Place() const {
        // Each direction is decided by itself: a picture 300 wide in a window of 500 starts at
        // 100, even if it scrolls vertically.
        const Rect client = Window_ClientRect(window_);
        const Size size = ZoomedSize();
        return Rect{0, 0, size.cx, size.cy}.moved(
            size.cx > client.right ? -scroll_.x : (client.right - size.cx) / 2,
            size.cy > client.bottom ? -scroll_.y : (client.bottom - size.cy) / 2);
    }
    // The inverse of what Paint does for the frame. The result may equal the picture's size, one
    // past the last pixel, so a caller that needs pixels must cut it.
    Point ToPicture(Point at) const {
        const Rect place = Place();
        return {std::clamp(MulDiv(at.x - place.left, picture_.size.cx, place.width()), 0, picture_.size.cx),
                std::clamp(MulDiv(at.y - place.top, picture_.size.cy, place.height()), 0, picture_.size.cy)};
    }

    // What the picture has without scroll bars.
    Size Room() const {
        // Measured from the outer frame, so the fitting zoom doesn't depend on whether scroll bars
        // are showing. Otherwise a bar could change the zoom, and the zoom the bar.
        const Rect outer = Window_Rect(window_);
        const int border = Window_Style(window_) & WS_BORDER ? 2 : 0;
        return {outer.width() - border, outer.height() - border};
    }
    void Fit() { fit_zoom_ = ImgView_FitZoom(picture_.size, Room(), Window_Style(window_)); }
    void Resize() {
        const int before = fit_zoom_;
        Fit();
        // A picture shown at the fitting zoom keeps fitting when the window changes; at another
        // zoom only the scroll position is checked again.
        zoom_ == before&& fit_zoom_ != before ? SetZoom(fit_zoom_) : ScrollTo(scroll_);
    }

    void Paint() {
        const PaintDevice device(window_);
        G32_FillRect(device, Window_ClientRect(window_), Brush_FromSysColor(COLOR_BTNFACE));
        if (!picture_.render) return;
        const Rect place = Place();
        // Rendering waits until the window is painted and is kept until SetZoom drops it, so
        // scrolling and selecting don't render again.
        if (!pixels_) {
            const CursorScope wait;
            const Size wanted = Image_PixelsFor(device, place);
            pixels_ = picture_.render(std::max(wanted.cx, wanted.cy));
        }
        G32_FillRect(device, place, Brush(WHITE_BRUSH));
        Image_Paint(device, place, pixels_);
        // Equal corners mean that nothing is selected, as after a plain click.
        if (anchor_ == corner_) return;
        const Rect part = Selection();
        const auto x = [&](int at) { return place.left + MulDiv(at, place.width(), picture_.size.cx); };
        const auto y = [&](int at) { return place.top + MulDiv(at, place.height(), picture_.size.cy); };
        const Rect frame{x(part.left), y(part.top), x(part.right), y(part.bottom)};
        // Two colours, so that it shows on any picture.
        G32_FrameRect(device, frame, Brush(WHITE_BRUSH));
        G32_FrameRect(device, frame.grown(1, 1), Brush(BLACK_BRUSH));
    }

    // ---- scrolling ----

    static int BarStep(int length) { return length / kBarSteps + 1; }
    void SetBar(int bar, int& position, int length, int room) const {
        // Writes the corrected value back into `scroll_`, so callers may ask for positions far
        // outside.
        position = std::clamp(position, 0, std::max(0, length - room));
        const int step = BarStep(length);
        VKW_SetScrollInfo(window_, bar, position / step, 0, length > room ? (length - 1) / step : 0,
                          room / step, SCROLL_POSITION | SCROLL_RANGE | SCROLL_PAGE);
    }
    void ScrollTo(Point position) {
        const Size size = ZoomedSize(), room = Room();
        const int bar = GetSystemMetrics(SM_CXVSCROLL);  // one bar may call for the other
        // With room for 400 by 300 and a bar of 17, a picture of 390 by 500 needs the vertical
        // bar; that leaves 383 across, so the horizontal one comes too.
        ScrollBar_Show(window_, SB_HORZ, size.cx > room.cx - (size.cy > room.cy ? bar : 0));
        ScrollBar_Show(window_, SB_VERT, size.cy > room.cy - (size.cx > room.cx ? bar : 0));
        // Set after the bars: showing one changes the client area, and the WM_SIZE for that
        // scrolls to the old position. The limits below also need the final client area.
        scroll_ = position;
        SetBar(SB_HORZ, scroll_.x, ZoomedSize().cx, Window_ClientRect(window_).right);
        SetBar(SB_VERT, scroll_.y, ZoomedSize().cy, Window_ClientRect(window_).bottom);
        Window_Invalidate(window_);
    }
    void Scroll(bool vertical, int code, int thumb = 0) {
        Point to = scroll_;
        int& position = vertical ? to.y : to.x;
        if (code == SB_LINEUP || code == SB_LINEDOWN) position += code == SB_LINEUP ? -kLine : kLine;
        if (code == SB_PAGEUP || code == SB_TOP) position -= kPage;
        if (code == SB_PAGEDOWN || code == SB_BOTTOM) position += kPage;
        // The bar tells steps, so they are turned back into pixels: thumb 10000 at a length of
        // 75000 is 30000.
        if (code == SB_THUMBTRACK || code == SB_THUMBPOSITION)
            position = thumb * BarStep(vertical ? ZoomedSize().cy : ZoomedSize().cx);
        ScrollTo(to);
    }
    void ScrollByKey(int key) {
        // INT_MAX stands for the far end in both directions; SetBar cuts it to the last possible
        // position.
        if (key == VK_HOME || key == VK_END)
            ScrollTo(key == VK_HOME ? Point{} : Point{INT_MAX, INT_MAX});
        else if (key >= VK_LEFT && key <= VK_DOWN)
            Scroll(key == VK_UP || key == VK_DOWN, key == VK_LEFT || key == VK_UP ? SB_LINEUP : SB_LINEDOWN);
    }

    // ---- the selection ----

    bool IsDragging() const { return Capture_Get() == window_; }
    void BeginDrag(Point at) {
        // Comes before the check, so that a click lets the arrow keys scroll even where nothing
        // can be selected.
        Focus_Set(window_);
        if (!Selects() || !picture_.render) return;
        Capture_Set(window_);
        // Keeps the picture scrolling while the mouse rests outside the window and sends no moves.
        Timer_Set(window_, kScrollTimer, BmButton_GetRepeatInterval());
        anchor_ = ToPicture(at);
        Drag(at);
    }
    void Drag(Point at) {
        if (!IsDragging()) return;
        const Rect client = Window_ClientRect(window_);
        mouse_ = at;
        // Outside the window the selection ends at the visible edge; ScrollToMouse brings more of
        // the picture into view.
        corner_ = ToPicture({std::clamp(at.x, 0, client.right), std::clamp(at.y, 0, client.bottom)});
        Window_Invalidate(window_);
        Window_SendCommand(Window_Parent(window_), Window_Id(window_), IVN_SELECTION, window_);
    }
    void EndDrag(Point at) {
        if (!IsDragging()) return;
        // Must come before the release, as Drag does nothing without the capture.
        Drag(at);
        Capture_Release();
    }
    void ScrollToMouse() {
        // EndDrag leaves the timer running; it stops here at the first tick after the drag.
        if (!IsDragging()) return Timer_Kill(window_, kScrollTimer);
        const Rect client = Window_ClientRect(window_);
        if (client.contains(mouse_)) return;
        const auto step = [](int at, int end) { return at < 0 ? -kLine : at >= end ? kLine : 0; };
        ScrollTo({scroll_.x + step(mouse_.x, client.right), scroll_.y + step(mouse_.y, client.bottom)});
        // The picture has moved under a resting mouse, so the corner must be found again.
        Drag(mouse_);
    }

    const Window window_;
    ViewedPicture picture_;
    PicImage pixels_;  // for the present zoom
    int zoom_ = 25, fit_zoom_ = 25;
    // How many zoomed pixels are hidden at the left and above; Place ignores it in a direction
    // where the picture fits.
    Point scroll_;
    Point anchor_, corner_;  // of the selection
    Point mouse_;            // in the window, while it drags
};

LResult ImgView_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_CREATE) Window_SetLong(window, SLOT_RECORD, AsParam(new PictureView(window)));
    // The slot is emptied as the record is deleted, so the lookup below finds nothing and the
    // message goes to the default procedure.
    if (message == WM_NCDESTROY) delete FromParam<PictureView>(Window_SetLong(window, SLOT_RECORD, 0));
    if (PictureView* view = PictureView::Of(window))
        if (const auto answer = view->Handle(message, wParam, lParam)) return *answer;
    return Window_DefProc(window, message, wParam, lParam);
}

}  // namespace

void ImgView_RegisterClass() {
    RegisterClass(
        {.name = Label(Name::PictureViewClass), .cursor = CURSOR_ARROW, .procedure = ImgView_WndProc});
}

// Zoom 0 leaves the fitting zoom that SetPicture chose. The window must be a living one of this
// class, as the functions here use its record directly.
void ImgView_SetPicture(Window view, ViewedPicture picture, int zoom) {
    PictureView::Of(view)->SetPicture(std::move(picture));
    if (zoom) ImgView_SetZoom(view, zoom);
}
int ImgView_GetZoom(Window view) { return PictureView::Of(view)->zoom(); }
void ImgView_SetZoom(Window view, int zoom) { PictureView::Of(view)->SetZoom(zoom); }
bool ImgView_StepZoom(Window view, bool in) { return PictureView::Of(view)->StepZoom(in); }
Rect ImgView_GetSelection(Window view) { return PictureView::Of(view)->Selection(); }
void ImgView_SetSelection(Window view, const Rect& selection) { PictureView::Of(view)->Select(selection); }

// With both style bits or neither the whole picture fits, so the smaller zoom wins. An empty
// picture gets 25 and is never divided by.
int ImgView_FitZoom(Size picture, Size room, unsigned style) {
    if (picture.cx <= 0 || picture.cy <= 0) return kStandardZooms[0];
    const auto fitting = [](int space, int length) {
        return static_cast<int>(std::clamp<std::int64_t>(std::int64_t{space} * 100 / length, 1, 10000));
    };
    const int across = fitting(room.cx, picture.cx), down = fitting(room.cy, picture.cy);
    switch (style & (IVS_FIT_WIDTH | IVS_FIT_HEIGHT)) {
        case IVS_FIT_WIDTH:
            // If the picture is too tall at this zoom, a vertical bar will take some of the width.
            // For room 800 by 600, a picture of 1000 by 2000 and a bar of 17, 80 percent becomes
            // 78.
            return across > down ? fitting(room.cx - GetSystemMetrics(SM_CXVSCROLL), picture.cx) : across;
        case IVS_FIT_HEIGHT: return down;
        default: return std::min(across, down);
    }
}

std::vector<int> ImgView_ZoomList(int fit_zoom) {
    // The set sorts the zooms and drops a duplicate, so a fitting zoom of 50 leaves five entries.
    std::set<int> zooms(std::begin(kStandardZooms), std::end(kStandardZooms));
    zooms.insert(fit_zoom);
    return {zooms.begin(), zooms.end()};
}
