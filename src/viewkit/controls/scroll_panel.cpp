/*
 * Builds a view's two scroll panels, each a window holding a bar and two page buttons, and
 * converts between the view's 64-bit positions and the bar's small range. Clicks and thumb moves
 * go from the parts to ScrollPanel_WndProc and on to the view as scroll messages; the setters
 * bring new positions back to the bar. After a range changes, ScrollPanel_Place and
 * ScrollPanel_Refresh have to follow, since both go by shown().
 */
#include "viewkit/controls/scroll_panel.h"

#include <algorithm>

#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/controls/spoken_names.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "texts/labels.h"
#include "texts/viewkit.h"
#include "viewkit/controls/bitmap_button.h"

namespace {

// The bar's own range: what the thumb's place in a message can tell.
constexpr int kBarRange = 30000;

// The page's share of the whole, in bar units. For 0 to 900 with a page of 100 it is 100 * 30000 /
// 1000 = 3000. It is at least 1, however long the range; with neither range nor page it fills the
// bar.
int BarPage(const ScrollPanel& panel) {
    const std::int64_t total = panel.maximum - panel.minimum + panel.page;
    return total <= 0 ? kBarRange : std::max(1, static_cast<int>(panel.page * kBarRange / total));
}
int LastThumb(const ScrollPanel& panel) { return kBarRange - BarPage(panel); }

void UpdateBar(const ScrollPanel& panel, int what) {
    const std::int64_t range = panel.maximum - panel.minimum;
    // With a page of 3000 the last thumb place is 27000, so position 450 of 900 lands at 450 *
    // 27000 / 900 = 13500. An empty range would divide by zero, hence the 0.
    const int thumb =
        range <= 0 ? 0 : static_cast<int>((panel.position - panel.minimum) * LastThumb(panel) / range);
    // A thumb stops at the upper end minus the page plus 1, so 29999 as the end makes that place
    // equal LastThumb.
    VKW_SetScrollInfo(panel.bar, SB_CTL, thumb, 0, kBarRange - 1, BarPage(panel), what);
}

void CreateParts(ScrollPanel& panel) {
    const auto part = [&](const std::string& type, std::u16string_view text, unsigned style, int id) {
        return Window_CreateEx(0, type, text, WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | style, 0, 0, 0, 0,
                               panel.window, id);
    };
    constexpr unsigned page_button = BMB_REPEAT | BMB_NO_FOCUS;
    panel.bar = part(Label(Name::ScrollBarClass), {}, panel.vertical ? SBS_VERT : SBS_HORZ, 0);
    // The button's id is the scroll code itself, so WM_COMMAND can pass LoWord(wParam) on to the
    // view as it is.
    panel.back = part(Label(Name::PictureButtonClass),
                      ToUtf16(panel.vertical ? Label(Name::PageUpPicture) : Label(Name::PageLeftPicture)),
                      page_button, SB_PREVIOUSPAGE);
    panel.forward =
        part(Label(Name::PictureButtonClass),
             ToUtf16(panel.vertical ? Label(Name::PageDownPicture) : Label(Name::PageRightPicture)),
             page_button, SB_NEXTPAGE);
    Control_SetSpokenName(panel.back, String_Load(Text::PageBack));
    Control_SetSpokenName(panel.forward, String_Load(Text::PageOn));
}

LResult ScrollPanel_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    auto* panel = FromParam<ScrollPanel>(Window_GetLong(window, SLOT_RECORD));
    switch (message) {
        case WM_CREATE:
            // Until the slot is filled here, panel is null. The window has to be stored before
            // CreateParts, which makes its children in it.
            panel = FromParam<ScrollPanel>(FromParam<const CreateInfo>(lParam)->parameter);
            panel->window = window;
            Window_SetLong(window, SLOT_RECORD, AsParam(panel));
            CreateParts(*panel);
            return 0;
        case WM_HSCROLL:
        case WM_VSCROLL: return Window_SendMessage(panel->owner, message, wParam);
        case WM_COMMAND: {
            if (HiWord(wParam) != BN_CLICKED) return 0;
            const unsigned scroll = panel->vertical ? WM_VSCROLL : WM_HSCROLL;
            // Taken out first, so that nothing is read from the panel once the view has begun to
            // react to the first message.
            const Window owner = panel->owner;
            Window_SendMessage(owner, scroll, LoWord(wParam));
            Window_SendMessage(owner, scroll, SB_ENDSCROLL);
            return 0;
        }
    }
    return Window_DefProc(window, message, wParam, lParam);
}

void Refresh(const ScrollPanel& panel) {
    if (!panel.shown()) {
        Window_Hide(panel.window);
    } else if (Window_IsVisible(panel.window)) {
        Window_Invalidate(panel.window);
        Window_Update(panel.window);
    } else {
        Window_Show(panel.window);
    }
}

}  // namespace

// The windows keep a plain pointer to their panel, so they must not outlive it.
ScrollPanels::~ScrollPanels() {
    Window_Destroy(vertical.window);
    Window_Destroy(horizontal.window);
}

std::unique_ptr<ScrollPanels> ScrollPanel_CreatePair(Window parent, Window view) {
    BmButton_Register();
    RegisterClass({.name = Label(Name::ScrollPanelClass),
                   .cursor = CURSOR_ARROW,
                   .background = BACKGROUND_SCROLLBAR,
                   .procedure = ScrollPanel_WndProc});
    auto panels = std::make_unique<ScrollPanels>();
    // Direction and owner come before the window: WM_CREATE runs inside Window_CreateEx and
    // chooses the bar's style and the pictures by the direction.
    panels->vertical.vertical = true;
    for (ScrollPanel* panel : {&panels->vertical, &panels->horizontal}) {
        panel->owner = view;
        Window_CreateEx(0, Label(Name::ScrollPanelClass), {}, WS_CHILD | WS_CLIPSIBLINGS, 0, 0, 0, 0, parent,
                        0, AsParam(panel));
    }
    return panels;
}

void ScrollPanel_SetPos(ScrollPanel& panel, std::int64_t position) {
    panel.position = std::clamp(position, panel.minimum, std::max(panel.minimum, panel.maximum));
    UpdateBar(panel, SCROLL_POSITION);
}

void ScrollPanel_SetRange(ScrollPanel& panel, std::int64_t minimum, std::int64_t maximum) {
    panel.minimum = minimum;
    panel.maximum = std::max(minimum, maximum);
    // A shorter range pulls the position along: 800 becomes 500 when the maximum drops to 500.
    panel.position = std::clamp(panel.position, panel.minimum, panel.maximum);
    UpdateBar(panel, SCROLL_POSITION | SCROLL_RANGE | SCROLL_PAGE);
}

void ScrollPanel_SetPage(ScrollPanel& panel, std::int64_t page) {
    panel.page = std::max<std::int64_t>(page, 0);
    // The page changes the thumb's last place too, so the position is sent again with it.
    UpdateBar(panel, SCROLL_POSITION | SCROLL_RANGE | SCROLL_PAGE);
}

// The reverse of UpdateBar, rounded down. Long ranges lose detail: for 0 to 100000 without a page,
// the last place is 29999 and thumb 1 already means position 3. When the thumb fills the bar, the
// answer is the minimum.
std::int64_t ScrollPanel_FromProportional(const ScrollPanel& panel, int thumb) {
    const int last = LastThumb(panel);
    return last <= 0 ? panel.minimum
                     : panel.minimum + (panel.maximum - panel.minimum) * std::min(thumb, last) / last;
}

void ScrollPanel_Refresh(ScrollPanels& panels) {
    Refresh(panels.vertical);
    Refresh(panels.horizontal);
}

void ScrollPanel_Place(ScrollPanels& panels, const Rect& area) {
    const int bar_width = ScrollPanel_BarWidth(), bar_height = ScrollPanel_BarHeight();
    const bool both = panels.vertical.shown() && panels.horizontal.shown();  // they leave the corner free

    // For an area 300 high, bars of 16 and both shown, the panel is 284 high and its bar 252; the
    // buttons follow at 252 and 268. In a very low area the bar shrinks to 0 before the buttons
    // do.
    const int height = area.height() - (both ? bar_height : 0), length = std::max(height - 2 * bar_height, 0);
    Window_Move(panels.vertical.window, area.right - bar_width, area.top, bar_width, height);
    Window_Move(panels.vertical.bar, 0, 0, bar_width, length);
    Window_Move(panels.vertical.back, 0, length, bar_width, bar_height);
    Window_Move(panels.vertical.forward, 0, length + bar_height, bar_width, bar_height);

    const int width = area.width() - (both ? bar_width : 0), across = std::max(width - 2 * bar_width, 0);
    Window_Move(panels.horizontal.window, area.left, area.bottom - bar_height, width, bar_height);
    Window_Move(panels.horizontal.bar, 0, 0, across, bar_height);
    Window_Move(panels.horizontal.back, across, 0, bar_width, bar_height);
    Window_Move(panels.horizontal.forward, across + bar_width, 0, bar_width, bar_height);
}

int ScrollPanel_BarWidth() { return GetSystemMetrics(SM_CXVSCROLL); }
int ScrollPanel_BarHeight() { return GetSystemMetrics(SM_CYHSCROLL); }
