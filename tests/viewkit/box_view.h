/*
 * Provides a view whose content is a plain list of rectangles and a window to hold it, so that
 * scrolling, painting, selecting, moving and copying can be tried without real records. A test
 * fills the boxes, then VIEW_REBUILD measures them and VIEW_DRAW paints them. Clicks and drops
 * change the selection and places, which the test reads back from the fields. The on_ functions
 * run inside the matching messages, and the main window records the commands that reach it.
 */
#pragma once
// A main window with a view in it, to try the view base with: some thousand boxes with text, as a chart (one
// drawing) or as a report (a column of pages).

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/base/resources/texts.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "viewkit/drawing/font_cache.h"
#include "viewkit/drawing/text_block.h"
#include "viewkit/frame/generic_window.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_input.h"
#include "viewkit/view/view_paint.h"

struct BoxView : ViewState {
    struct Box {
        Rect place;
        // 0 in a chart. In a report it counts from 1, and place is measured from the top of that
        // page.
        int page = 0;
        std::u16string text;
    };
    std::vector<Box> boxes;
    // An index into boxes, -1 for none, like red below.
    int selected = -1;
    RecordNo object = 0;  // the selected picture's
    int red = -1;         // drawn in red
    int drawn = 0;        // boxes in the last paint
    ViewPoint dropped;
    int drops = 0;
    std::function<void()> on_build;  // may fail
    std::function<void()> on_layout;
    std::function<void()> on_draw;
    std::u16string clipboard_text;
    std::function<void()> on_text;

    // Adds boxes row by row, numbered from 0. With three columns, box 7 is in column 1 of row 2,
    // at step.cx and twice step.cy, and reads Anna 7.
    void Fill(int columns, int rows, Size box, Size step) {
        for (int i = 0; i < columns * rows; ++i) {
            const int x = i % columns * step.cx, y = i / columns * step.cy;
            boxes.push_back({{x, y, x + box.cx, y + box.cy}, 0, u"Anna " + Digits(i)});
        }
    }
    // On pages of their own, when the view is a report.
    void BreakIntoPages(int rows_of_page, int row) {
        for (Box& box : boxes) {
            const int line = box.place.top / row;
            box.page = line / rows_of_page + 1;
            box.place = box.place.moved(0, -(box.page - 1) * rows_of_page * row);
        }
    }
    static std::u16string Digits(int number) {
        const std::string digits = std::to_string(number);
        return {digits.begin(), digits.end()};
    }
};

inline void BoxView_Draw(BoxView& view) {
    const RenderContext context = Gfx_BeginRender(view);
    if (view.on_draw) view.on_draw();
    const Font font = FontCache_Intern({.height = 10, .face = u"Times New Roman"});
    TextBlock block;
    view.drawn = 0;
    for (std::size_t i = 0; i < view.boxes.size(); ++i) {
        const BoxView::Box& box = view.boxes[i];
        // What lies outside the part to be drawn is skipped and not counted, so drawn tells how
        // much a paint really took on.
        if ((view.paged && box.page != view.page) || Rect_Intersect(box.place, view.drawing_rect).empty())
            continue;
        ++view.drawn;
        Gfx_SelectPen(context, PS_SOLID, 24, Color_FromRGB(0, 0, 128));
        Gfx_SelectBrush(context, static_cast<int>(i) == view.red ? Color_FromRGB(255, 0, 0)
                                                                 : Color_FromRGB(255, 255, 230));
        G32_Rectangle(context.drawing, box.place);
        BoxShape shape{.width = box.place.width(), .height = box.place.height(), .lines = {{{24, 30}}}};
        BoxBorder_Init(shape);
        TextBlock_Reset(block);
        TextBlock_AddText(context, shape, block, {box.text, font},
                          {.lines = 20, .flags = TextOnce | MarkOverflow});
        TextBlock_Draw(context, block, shape, {box.place.left, box.place.top});
        // The selection belongs to the screen and must not appear in print.
        if (static_cast<int>(i) == view.selected && context.kind == DeviceKind::Display)
            G32_InvertRect(context.drawing, box.place);
    }
}

inline LResult BoxView_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    auto& view = static_cast<BoxView&>(*View_GetState(window));
    switch (message) {
        case VIEW_REBUILD: {
            // Runs before measuring, so the boxes it adds are counted in the extent.
            if (view.on_build) view.on_build();
            Rect all;
            int pages = 1;
            for (const BoxView::Box& box : view.boxes) {
                all = Rect_Union(all, box.place);
                pages = std::max(pages, box.page);
            }
            if (view.paged)
                View_SetExtentPages(view, all.right, pages);
            else
                View_SetExtent(view, all.right, all.bottom);
            return 0;
        }
        case VIEW_LAYOUT_AGAIN:
            if (view.on_layout) view.on_layout();
            break;
        case VIEW_DRAW: BoxView_Draw(view); return 0;
        case VIEW_GET_END: {
            if (view.boxes.empty()) return 0;
            auto& place = *FromParam<ViewPlace>(lParam);
            const BoxView::Box& box = place.which == ViewHome ? view.boxes.front() : view.boxes.back();
            place.rect = box.place;
            place.page = box.page;
            return 1;
        }
        case VIEW_CLICK: {
            const ViewPoint point = *FromParam<const ViewPoint>(lParam);
            // The search goes on after a hit, so the last box wins, which is the one painted on
            // top. A click beside all boxes leaves nothing selected.
            view.selected = -1;
            for (std::size_t i = 0; i < view.boxes.size(); ++i)
                if (view.boxes[i].page == point.page && view.boxes[i].place.contains({point.x, point.y}))
                    view.selected = static_cast<int>(i);
            return 0;
        }
        // Box 0 is reported as 1, since 0 means nobody.
        case VIEW_GET_INDIVIDUAL: return view.selected + 1;
        case VIEW_GET_OBJECT: return view.object;
        case VIEW_GET_TEXT:
            if (view.on_text) view.on_text();
            *FromParam<std::u16string>(lParam) = view.clipboard_text;
            return 0;
        case VIEW_BEGIN_MOVE: {
            if (view.selected < 0) return 0;
            const BoxView::Box& box = view.boxes[view.selected];
            const Rect outline = View_RectToDevice(view, {.rect = box.place, .page = box.page});
            Point& start = *FromParam<Point>(lParam);
            // A start of 0, 0 counts as not given and becomes the corner of the box, in pixels
            // like the outline.
            if (start == Point()) start = {outline.left, outline.top};
            View_BeginDrag(view, start);
            view.drag.outlines.push_back(outline);
            return 1;
        }
        case VIEW_DROP_MOVE:
            view.dropped = *FromParam<const ViewPoint>(lParam);
            ++view.drops;
            // A drop without a selection is still counted. The box keeps its page, and the extent
            // is not measured again.
            if (view.selected >= 0)
                view.boxes[view.selected].place =
                    view.boxes[view.selected].place.moved(view.dropped.x, view.dropped.y);
            Window_Invalidate(window);
            return 1;
    }
    return View_DefWndProc(window, message, wParam, lParam);
}

// The main window: a view area above a status bar.
class MainWindow {
  public:
    // The window keeps the address of this object for WndProc, so the object must stay where it
    // is. The fields are already initialised when creation sends its first messages.
    explicit MainWindow(Size size = {1000, 700}) {
        owner.main_window = GenWnd_Create(0, u"Main", WS_OVERLAPPEDWINDOW, {0, 0, size.cx, size.cy}, nullptr,
                                          0, WndProc, AsParam(this));
        owner.status_bar = StatusBar_Create(owner.main_window, StatusAllKeys, {100});
        Window_Show(owner.main_window);
        StatusBar_Layout(owner.status_bar);
    }
    // Runs before the fields are destroyed, so messages sent on the way out still find them.
    ~MainWindow() { Window_Destroy(owner.main_window); }

    AppState owner;
    Window focus_pane = nullptr;
    Window toolbar = nullptr;
    std::vector<int> commands;   // that views sent here
    std::vector<int> explained;  // commands that help was asked for

  private:
    static LResult WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
        auto& main = *FromParam<MainWindow>(Window_GetLong(window, SLOT_RECORD));
        // Only noted here; the message then goes on to the default procedure.
        if (message == HelpMessage() && lParam) main.explained.push_back(static_cast<int>(lParam));
        switch (message) {
            case MAIN_GET_VIEW_AREA: {
                Rect area = Window_ClientRect(window);
                area.bottom -= StatusBar_Height(main.owner.status_bar);
                *FromParam<Rect>(lParam) = area;
                return 0;
            }
            case MAIN_GET_PANE:
                return reinterpret_cast<LResult>(wParam == PaneFocus     ? main.focus_pane
                                                 : wParam == PaneToolbar ? main.toolbar
                                                                         : nullptr);
            case MAIN_SET_FOCUS_PANE: main.focus_pane = reinterpret_cast<Window>(lParam); return 0;
            // The command's number is in the low word.
            case WM_COMMAND: main.commands.push_back(LoWord(wParam)); return 0;
        }
        return Window_DefProc(window, message, wParam, lParam);
    }
};

// Works off everything waiting, with what is posted meanwhile, and returns once nothing is left
// instead of waiting for more.
inline void ServeMessages() {
    Message message;
    while (Message_Peek(message)) Message_Process(message);
}
