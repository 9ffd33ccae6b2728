/*
 * Places the pages of a laid-out text in the window and paints, scrolls and hit-tests them there.
 * PageSize picks the scale from the window's width; Pixels turns the layout's lengths into pixels
 * with it, and HitTest goes the other way. The scrolled distance top_ enters through PageRect, on
 * which TextCorner, CaretRect and the painting build. Follow, called after a change, scrolls the
 * caret into view and tells the parent.
 */
#include "books/text/text_canvas.h"

#include <algorithm>
#include <utility>

#include "platform/ui/controls/controls.h"
#include "platform/ui/controls/spoken_names.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/text_input.h"
#include "richtext/layout/caret.h"
#include "richtext/layout/fragments.h"
#include "viewkit/frame/generic_window.h"
#include "viewkit/view/view_paint.h"

namespace {

constexpr int kGap = 12;  // pixels around the pages
constexpr int kMostPixelsPerInch = 132;
constexpr int kLine = 24;                                        // pixels that the scroll bar's arrows move
constexpr int kBlink = 530;                                      // milliseconds
constexpr int kLongestBar = 30000;                               // its positions travel in 16 bits
constexpr ColorRef kSelected = Color_FromRGB(0xB4, 0xD5, 0xFE);  // on white paper, whatever the desktop

}  // namespace

// window_ isn't assigned here: Procedure gets this object through the last parameter, and window_
// must be set by the time creation returns, as the calls below use it.
void TextCanvas::Create(Window parent, bool read_only) {
    GenWnd_Create(0, {},
                  WS_CHILD | WS_VISIBLE | WS_VSCROLL | ES_MULTILINE | (read_only ? ES_READONLY : ES_LEFT),
                  Window_ClientRect(parent), parent, Id, Procedure, AsParam(this));
    ScrollBar_Show(window_, SB_VERT, true);
    Control_SetSpokenName(window_, Window_GetText(parent));
}

bool TextCanvas::IsReadOnly() const { return Window_Style(window_) & ES_READONLY; }

// In a narrow window the margins give way, so that the letters stay readable.
Size TextCanvas::PageSize() const {
    const PageMetrics& page = view_.page_metrics;
    const int widest = MulDiv(page.paper.cx, kMostPixelsPerInch, ViewInch);
    // The printable part, not the paper, fills the window between the gaps. In a window of 824
    // pixels, paper 2100 wide with 1600 printable becomes 800 * 2100 / 1600 = 1050 pixels wide.
    const int fitting =
        MulDiv(Window_ClientRect(window_).width() - 2 * kGap, page.paper.cx, page.printable.cx);
    const int width = std::max(std::min(fitting, widest), 100);
    return {width, MulDiv(width, page.paper.cy, page.paper.cx)};
}

int TextCanvas::Pixels(int length) const {
    return MulDiv(length, PageSize().cx, view_.page_metrics.paper.cx);
}

Rect TextCanvas::PageRect(std::size_t page) const {
    const Size size = PageSize();
    const PageMetrics& metrics = view_.page_metrics;
    const int room = Window_ClientRect(window_).width();
    // When the paper is wider than the window, its printable part is centred instead and left may
    // be negative. With 800 printable pixels and a left margin of 125 in a window of 824, it is 12
    // - 125 = -113.
    const int left = size.cx <= room
                         ? (room - size.cx) / 2
                         : (room - Pixels(metrics.printable.cx)) / 2 - Pixels(metrics.margins.left);
    return Rect{0, 0, size.cx, size.cy}.moved(left, kGap + static_cast<int>(page) * (size.cy + kGap) - top_);
}

Point TextCanvas::TextCorner(std::size_t page) const {
    const Edges& margins = view_.page_metrics.margins;
    const Rect paper = PageRect(page);
    return {paper.left + Pixels(margins.left), paper.top + Pixels(margins.top + view_.header_height)};
}

Rect TextCanvas::CaretRect() const {
    const CaretPlace place = Rich_CaretAt(view_.layout, editing_.caret());
    const Point corner = TextCorner(place.page);
    return Rect{0, 0, 1, Pixels(place.height)}.moved(corner.x + Pixels(place.x),
                                                     corner.y + Pixels(place.top));
}

TextCanvas::Hit TextCanvas::HitTest(Point pixel) const {
    const RichLayout& layout = view_.layout;
    // Each page owns the gap above it, so a point in a gap finds a page too. Points above the
    // first page or below the last go to the nearest one. There must be at least one page.
    const std::size_t page =
        std::min<std::size_t>(std::max(pixel.y + top_, 0) / (PageSize().cy + kGap), layout.page_count() - 1);
    const Point corner = TextCorner(page);
    const auto length = [&](int pixels) {
        return MulDiv(pixels, view_.page_metrics.paper.cx, PageSize().cx);
    };
    const Point point{length(pixel.x - corner.x), length(pixel.y - corner.y)};

    Hit hit{Rich_PositionAt(layout, page, point.x, point.y), {}};
    // The position lies between two characters, so the picture may stand on either side of it; at
    // offset 0 there is only the one behind. The rectangle decides, as a point beside a picture
    // can have the same position.
    for (std::size_t back = 0; back <= std::min<std::size_t>(hit.position.offset, 1); ++back) {
        const auto picture =
            BookText_PictureAt(view_.text.doc, {hit.position.paragraph, hit.position.offset - back});
        if (!picture) continue;
        const CaretPlace place = Rich_CaretAt(layout, picture->at);
        if (place.page == page &&
            Rect{0, 0, picture->object.width, place.height}.moved(place.x, place.top).contains(point))
            hit.picture = picture;
    }
    return hit;
}

int TextCanvas::TotalHeight() const {
    return kGap + static_cast<int>(view_.layout.page_count()) * (PageSize().cy + kGap);
}
// Pixels for one position of the scroll bar, enough to keep the range below kLongestBar: a height
// of 90000 gives 90000 / 30000 + 1 = 4, and so 22500 positions.
int TextCanvas::ScrollUnit() const { return TotalHeight() / kLongestBar + 1; }

void TextCanvas::ScrollTo(int top) {
    const int height = Window_ClientRect(window_).height(), unit = ScrollUnit();
    // The lower bound comes last, so that pages shorter than the window stay at 0. CaretRect below
    // reads the new offset.
    top_ = std::max(std::min(top, TotalHeight() - height), 0);
    VKW_SetScrollInfo(window_, SB_VERT, top_ / unit, 0, TotalHeight() / unit, height / unit,
                      SCROLL_POSITION | SCROLL_RANGE | SCROLL_PAGE);
    TextInput_SetCaret(window_, CaretRect());
    Window_Invalidate(window_, false);
}

void TextCanvas::OnScroll(int code, int thumb) {
    const int page = std::max(Window_ClientRect(window_).height() - kLine, kLine);
    switch (code) {
        case SB_LINEUP: return ScrollTo(top_ - kLine);
        case SB_LINEDOWN: return ScrollTo(top_ + kLine);
        case SB_PAGEUP: return ScrollTo(top_ - page);
        case SB_PAGEDOWN: return ScrollTo(top_ + page);
        case SB_TOP: return ScrollTo(0);
        case SB_BOTTOM: return ScrollTo(TotalHeight());
        case SB_THUMBTRACK:
        case SB_THUMBPOSITION: return ScrollTo(thumb * ScrollUnit());
    }
}

void TextCanvas::Follow() {
    const Rect caret = CaretRect().grown(0, kGap);
    // caret.top is negative above the window, and below is positive under it. With top 730 and
    // below 30 the view moves down by 30; with top -40 and below -800, up by 40; with top 100 and
    // below -600 it stays.
    const int below = caret.bottom - Window_ClientRect(window_).height();
    // Of a picture that is higher than the window, any part will do.
    ScrollTo(top_ + std::clamp(0, std::min(below, caret.top), std::max(below, caret.top)));
    if (Focus_Get() == window_) Blink();
    // A mere move of the caret isn't reported. The revision is stored before the command goes out,
    // so a Follow called from the parent's handler doesn't report the same change again.
    if (std::exchange(told_revision_, editing_.revision()) != editing_.revision())
        Window_SendCommand(Window_Parent(window_), Id, EN_CHANGE, window_);
}

void TextCanvas::Blink() {
    caret_on_ = true;
    Timer_Set(window_, BlinkTimer, kBlink);
}

void TextCanvas::PaintSelection(Device device, std::size_t page) const {
    const RichRange range = editing_.selection();
    RichMetrics& metrics = view_.layout.metrics();
    for (const PageLine& line : view_.layout.LinesOf(page)) {
        if (line.paragraph < range.begin.paragraph || line.paragraph > range.end.paragraph) continue;
        const RichParagraph& paragraph = view_.text.doc.paragraphs[line.paragraph];
        const std::size_t begin = line.paragraph == range.begin.paragraph ? range.begin.offset : 0;
        const std::size_t end =
            line.paragraph == range.end.paragraph ? range.end.offset : std::u16string::npos;
        const auto mark = [&](int x1, int x2) {
            const Rect place{std::min(x1, x2), 0, std::max(x1, x2), line.height};
            G32_FillRect(device, place.moved(line.column_left, view_.header_height + line.top),
                         Brush_Create(kSelected));
        };
        const std::vector<Fragment> fragments = Rich_PlaceLine(metrics, paragraph, line);
        for (const Fragment& fragment : fragments)
            if (const std::size_t from = std::max(begin, fragment.begin), to = std::min(end, fragment.end);
                from < to)
                mark(Rich_OffsetX(metrics, paragraph, fragment, from),
                     Rich_OffsetX(metrics, paragraph, fragment, to));
        // The blank or the break at its end.
        const int right = fragments.back().x + fragments.back().width;
        // The strip makes a selected break visible even on an empty line. In "abc" on one line, a
        // selection from 2 to 3 gets none, while one that runs on into the next paragraph has npos
        // as its end and does.
        if (begin <= line.end && end > line.end) mark(right, right + ViewInch / 24);
    }
}

void TextCanvas::PaintPage(Device device, std::size_t page) {
    const Rect paper = PageRect(page);
    G32_FillRect(device, paper, Brush(WHITE_BRUSH));
    const SavedDevice saved(device);
    DC_IntersectClipRect(device, paper);
    const PageMetrics& metrics = view_.page_metrics;
    // Logical 0, 0 falls inside the margins, and the paper's width is the extent in both
    // directions, which gives one scale for both, as in Pixels. The fill and the clipping above
    // use pixels and so come before this.
    DC_SetMapping(device, {{-metrics.margins.left, -metrics.margins.top},
                           {metrics.paper.cx, metrics.paper.cx},
                           {paper.left, paper.top},
                           {paper.width(), paper.width()}});
    // Filled before the page is drawn, so that the letters stand on top of it.
    if (editing_.HasSelection()) PaintSelection(device, page);

    std::set<int> selected;
    for (const TextPicture& picture : BookText_FindPictures(view_.text.doc))
        if (picture.at >= editing_.selection().begin && picture.at < editing_.selection().end)
            selected.insert(picture.object.number);
    const ViewDrawing drawing(view_, device);
    // view_ outlives this function, so the set is captured by value.
    view_.frame_of = [selected](int number) {
        return Brush(selected.contains(number) ? DKGRAY_BRUSH : LTGRAY_BRUSH);
    };
    view_.page = static_cast<int>(page) + 1;
    View_DrawPage(view_);
}

void TextCanvas::PaintCaret(Device device) const {
    Rect caret = CaretRect();
    // Text still being composed isn't in the document yet. It is drawn over the page in window
    // pixels, hence the scaled font height, and the caret moves behind it.
    if (const std::u16string unfinished = TextInput_GetUnfinished(window_); !unfinished.empty()) {
        LogFont font = Rich_Font(editing_.char_format());
        font.height = Pixels(font.height);
        font.underline = 1;
        DC32_SelectFont(device, Font32_Create(font));
        const Size size = G32_GetTextExtentPoint(device, unfinished);
        DC_ExtTextOut(device, caret.left, caret.bottom - size.cy, 0, nullptr, unfinished);
        caret = caret.moved(size.cx, 0);
    }
    if (caret_on_ && Focus_Get() == window_ && !editing_.HasSelection())
        G32_FillRect(device, caret, Brush(BLACK_BRUSH));
}

void TextCanvas::Paint() {
    const PaintDevice device(window_);
    G32_FillRect(device, device.rect(), Brush(GRAY_BRUSH));
    if (!view_.painting_allowed || !Paint_Allowed()) return;  // it is being printed
    // With pages of 988 pixels and 2500 scrolled, painting from the window's top begins at 2500 /
    // 1000 = 2, the third page. The loop ends at the first page that begins below the area to
    // paint.
    const std::size_t first = std::max(device.rect().top + top_, 0) / (PageSize().cy + kGap);
    for (std::size_t page = first;
         page < view_.layout.page_count() && PageRect(page).top < device.rect().bottom; ++page)
        PaintPage(device, page);
    PaintCaret(device);
}
