/*
 * A window that shows a disc's pictures as numbered slides, eight at a time, with one selected.
 * Its state hangs on the window from the first PhotoCdSlides_Show until the window is destroyed.
 * Keys, clicks and the scroll bar end up in Select or ScrollTo, which between them keep the
 * selection on the visible page and repaint. Thumbnails are read while painting, so a large disc
 * opens without reading all its pictures. The parent hears of scrolling and double clicks and asks
 * for the selected number.
 */
#include "pictures/input/photo_cd_slides_control.h"

#include <utility>

#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/windows/input.h"
#include "texts/labels.h"
#include "viewkit/drawing/gfx.h"

namespace {

constexpr int kAcross = 4, kDown = 2, kShown = kAcross * kDown;

struct Slide {
    int number;
    std::string path;
    std::optional<PicImage> thumbnail = {};  // read when it is first shown
};

// `selected` and `top_row` are indexes from 0, not picture numbers. The methods that select need
// at least one slide, as the clamp to Count() - 1 has no valid range otherwise; PhotoCd_Open gives
// no disc without pictures.
struct Slides {
    Window window;
    std::vector<Slide> all = {};
    int top_row = 0;
    int selected = 0;

    int Count() const { return static_cast<int>(all.size()); }
    // Rounds up: 9 slides need (9 + 3) / 4 = 3 rows.
    int Rows() const { return (Count() + kAcross - 1) / kAcross; }
    void Notify(int what) const {
        Window_SendCommand(Window_Parent(window), Window_Id(window), what, window);
    }

    Rect PlaceOf(int index) const {
        const Rect client = Window_ClientRect(window);
        const int width = client.right / kAcross, height = client.bottom / kDown;
        // Index 6 with `top_row` 1 is in column 2 of the first visible row, so it moves by 2 *
        // width and 0. Rows above the page get a negative top.
        return Rect{0, 0, width, height}.moved(index % kAcross * width, (index / kAcross - top_row) * height);
    }

    // The selection stays in sight.
    void ScrollTo(int row) {
        // The last page is kept full where there are enough rows: with 3 rows `top_row` goes up to
        // 1.
        const int before = std::exchange(top_row, std::clamp(row, 0, std::max(0, Rows() - kDown)));
        // Moves the selection to the nearest visible row in the same column. With 12 slides, index
        // 1 selected and row 1 on top, it becomes 1 * 4 + 1 = 5.
        const int selected_row = std::clamp(selected / kAcross, top_row, top_row + kDown - 1);
        selected = std::min(selected_row * kAcross + selected % kAcross, Count() - 1);
        // With a page of kDown the bar's highest position is Rows() - kDown, the same limit as in
        // the clamp above.
        VKW_SetScrollInfo(window, SB_VERT, top_row, 0, Rows() - 1, kDown,
                          SCROLL_POSITION | SCROLL_RANGE | SCROLL_PAGE);
        Window_Invalidate(window);
        // Comes last because the parent may answer by showing another disc, which overwrites this
        // very object.
        if (top_row != before) Notify(SlidesScrolled);
    }

    // The same place on the page stays selected.
    void TurnTo(int row) {
        // Taken before ScrollTo, which may move the selection. From top row 0 and index 5, turning
        // to row 2 of 5 gives 2 * 4 + 5 = 13.
        const int place = selected - top_row * kAcross;
        ScrollTo(row);
        Select(top_row * kAcross + place);
    }

    void Select(int index) {
        // Callers may pass an index outside the list: left of the first slide or beyond the last,
        // it stops there.
        selected = std::clamp(index, 0, Count() - 1);
        // Scrolls no further than needed: from top row 0, index 13 in row 3 allows 2 to 3, so 2
        // becomes the top row.
        ScrollTo(std::clamp(top_row, selected / kAcross - kDown + 1, selected / kAcross));
    }

    void OnScroll(int code, int thumb) {
        if (code == SB_LINEUP || code == SB_LINEDOWN) ScrollTo(top_row + (code == SB_LINEUP ? -1 : 1));
        if (code == SB_PAGEUP || code == SB_PAGEDOWN) TurnTo(top_row + (code == SB_PAGEUP ? -kDown : kDown));
        if (code == SB_THUMBPOSITION || code == SB_THUMBTRACK) TurnTo(thumb);
    }

    void OnKey(int key) {
        const bool all_the_way = Key_IsDown(VK_CONTROL);
        switch (key) {
            case VK_LEFT: return Select(selected - 1);
            case VK_RIGHT: return Select(selected + 1);
            // Without this case the clamp in Select would send the upper row to the first slide,
            // in another column.
            case VK_UP: return Select(selected < kAcross ? selected : selected - kAcross);
            case VK_DOWN: return Select(selected + kAcross);
            case VK_HOME: return Select(all_the_way ? 0 : top_row * kAcross);
            // Count() is one too many, and Select brings it back to the last slide.
            case VK_END: return Select(all_the_way ? Count() : top_row * kAcross + kShown - 1);
            case VK_PRIOR: return OnScroll(SB_PAGEUP, 0);
            case VK_NEXT: return OnScroll(SB_PAGEDOWN, 0);
        }
    }

    void OnClick(Point at, bool twice) {
        Focus_Set(window);
        for (int index = top_row * kAcross; index < Count(); ++index) {
            if (!PlaceOf(index).contains(at)) continue;
            // Selected before the parent is told, as it will ask for the number.
            Select(index);
            if (twice) Notify(SlidesDoubleClicked);
            return;
        }
    }

    void Paint() {
        const PaintDevice device(window);
        G32_FillRect(device, Window_ClientRect(window), Brush_FromSysColor(COLOR_BTNFACE));
        DC32_SelectFont(device, Font32_Stock(SYSTEM_FONT));
        DC_SetBkMode(device, TRANSPARENT);
        const int line = DC_GetTextMetrics(device).height + 4;
        for (int index = top_row * kAcross; index < std::min(Count(), top_row * kAcross + kShown); ++index) {
            Slide& slide = all[index];
            // Kept even when it comes out empty, so a picture that can't be read isn't tried again
            // at each repaint.
            if (!slide.thumbnail) slide.thumbnail = PhotoCd_Load(slide.path, 1).Render();
            const Rect mount = PlaceOf(index).grown(-5, -5);
            // Three pixels larger than the mount that is painted over it, so a frame of that width
            // remains visible.
            if (index == selected)
                G32_FillRect(device, mount.grown(3, 3), Brush_FromSysColor(COLOR_HIGHLIGHT));
            G32_FillRect(device, mount, Brush(ColorWhite));
            G32_FrameRect(device, mount, Brush(ColorGrey));
            const Rect room = Rect{mount.left, mount.top, mount.right, mount.bottom - line + 6}.grown(-6, -6);
            if (*slide.thumbnail)
                Image_Paint(device, Obj_FitRect(room, PicImage_GetSize(*slide.thumbnail), 0),
                            *slide.thumbnail);
            else
                Bitmap_Paint(device, Obj_FitRect(room, {64, 64}, FitNotLarger),
                             *Bitmap_Load("BmpCorruptImg"));
            DC_SetTextColor(device, Color(ColorBlack));
            DC_ExtTextOut(device, room.left, mount.bottom - line + 2, 0, nullptr,
                          ToUtf16(std::to_string(slide.number)));
        }
    }
};

Slides* SlidesOf(Window window) { return FromParam<Slides>(Window_GetLong(window, SLOT_RECORD)); }

LResult SlidesProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // The slot is emptied as the state is deleted, so the lookup below finds none and the message
    // gets the default treatment, as do those before the first Show.
    if (message == WM_NCDESTROY) delete FromParam<Slides>(Window_SetLong(window, SLOT_RECORD, 0));
    Slides* const slides = SlidesOf(window);
    switch (slides ? message : WM_NULL) {
        case WM_PAINT: slides->Paint(); return 0;
        // Otherwise the dialog would use the arrow keys to move the focus.
        case WM_GETDLGCODE: return DLGC_WANTARROWS;
        case WM_KEYDOWN: slides->OnKey(static_cast<int>(wParam)); return 0;
        case WM_VSCROLL: slides->OnScroll(LoWord(wParam), HiWord(wParam)); return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK: slides->OnClick(PointOf(lParam), message == WM_LBUTTONDBLCLK); return 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

}  // namespace

void PhotoCd_RegisterClass() {
    // Without CS_DBLCLKS no WM_LBUTTONDBLCLK would arrive.
    RegisterClass(
        {.name = Label(Name::Class), .style = CS_DBLCLKS, .cursor = CURSOR_ARROW, .procedure = SlidesProc});
}

void PhotoCdSlides_Show(Window window, const PhotoCd& disc, int number) {
    if (!SlidesOf(window)) Window_SetLong(window, SLOT_RECORD, AsParam(new Slides{window}));
    // Overwrites the state of a disc shown before, with its thumbnails, scroll position and
    // selection.
    Slides& slides = *SlidesOf(window) = {window};
    // The map is in ascending order, which the binary search in PhotoCdSlides_Select relies on.
    for (const auto& [each, path] : disc.pictures) slides.all.push_back({each, path});
    ScrollBar_Show(window, SB_VERT, true);
    PhotoCdSlides_Select(window, number);
}

void PhotoCdSlides_Select(Window window, int number) {
    Slides& slides = *SlidesOf(window);
    // Finds the first slide with this number or a higher one. Beyond the last it gives Count(),
    // which Select turns into the last slide.
    const auto found = std::ranges::lower_bound(slides.all, number, {}, &Slide::number);
    const int index = static_cast<int>(found - slides.all.begin()), row = index / kAcross;
    // Puts a row that is out of sight at the top, as far as the last page allows; Select alone
    // would bring a later one in at the bottom.
    if (row < slides.top_row || row >= slides.top_row + kDown) slides.top_row = row;
    slides.Select(index);
}

int PhotoCdSlides_GetNumber(Window window) {
    // Needs an earlier PhotoCdSlides_Show, without which there is no state to read.
    return SlidesOf(window)->all[SlidesOf(window)->selected].number;
}
