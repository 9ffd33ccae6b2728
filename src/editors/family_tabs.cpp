// The tabs at the family page's right edge, with names written downwards: to the husband's and the wife's parents, and to
// the families of the children shown.

#include <algorithm>
#include <iterator>
#include <utility>

#include "editors/family_page_state.h"
#include "model/field_text.h"
#include "model/name_format.h"
#include "platform/base/settings.h"
#include "platform/base/texts.h"
#include "platform/ui/device.h"
#include "platform/ui/input.h"
#include "platform/ui/message.h"

namespace {

constexpr int ParentsText = 1524;

// A tab is a sheet that narrows to the right. Lengths are units of the strip's design, 57 wide and 640 high.
struct Tab {
    int left, right;
    int top, top_right;        // at the left and the right edge
    int bottom_right, bottom;
};
constexpr Tab kTabs[] = {
    {2, 57, 2, 22, 138, 158},     {2, 57, 164, 184, 300, 320},  // parents of the husband and the wife
    {2, 28, 334, 346, 462, 474},  {2, 28, 482, 494, 610, 622},  // children of the odd rows
    {31, 57, 350, 362, 478, 490}, {31, 57, 498, 510, 626, 638},
};
// Indexed by child row from 0, which is the tab number less 2. Tab 3, the second row, takes
// kTabs[4], the sheet from x 31 to 57; tab 4 returns to the left column with kTabs[3].
constexpr int TabOfRow[] = {2, 4, 3, 5};
constexpr Size kDesign{59, 640};
constexpr double LargestScale = 1.4;

// Owned by its window: TabStrip_Create allocates it and WM_NCDESTROY deletes it. It refers to the
// page without owning it, so the page has to outlive the strip's window.
struct Strip {
    FamPage& page;
    Font font = nullptr;
    double scale = 1;
    // The tab drawn as pressed, or -1 for none.
    int pressed = -1;
    // True from a button press on a tab until the release. It stays true while the mouse is
    // dragged off the tabs and pressed is -1.
    bool tracking = false;
};

Strip* StripOf(Window window) { return FromParam<Strip>(Window_GetLong(window, SLOT_RECORD)); }

// 0 and 1 the parents, 2 to 5 the children by their rows: the number of TabCommand.
const Tab& ShapeOf(int tab) { return kTabs[tab < 2 ? tab : TabOfRow[tab - 2]]; }

// A page 800 high gives 1.25. One of 1000 would give 1.56 and is held at 1.4, so the tabs end
// above the bottom; below 192 the scale stays at 0.3 and the lowest tabs are cut off.
double ScaleFor(int height) { return std::clamp(double(height) / kDesign.cy, 0.3, LargestScale); }

// Goes back from pixels to design units, so that the shapes in kTabs serve for drawing and for
// hits alike. Gives -1 between the tabs.
int TabAt(const Strip& strip, Point point) {
    const double x = point.x / strip.scale;
    const double y = point.y / strip.scale;
    for (int tab = 0; tab < int(std::size(kTabs)); ++tab) {
        const Tab& t = ShapeOf(tab);
        if (x < t.left || x > t.right) continue;
        const double way = (x - t.left) / (t.right - t.left);
        // The slanted edges are interpolated between left and right. In the first tab x 29.5 is
        // halfway, so y counts from 2 + 10 = 12 to 158 - 10 = 148.
        if (y >= t.top + way * (t.top_right - t.top) && y <= t.bottom + way * (t.bottom_right - t.bottom)) return tab;
    }
    return -1;
}

void DrawTab(const Strip& strip, Device device, int tab) {
    const Tab& t = ShapeOf(tab);
    const auto at = [&strip](int x, int y) { return Point{int(x * strip.scale), int(y * strip.scale)}; };
    const Point corners[] = {at(t.left, t.top), at(t.right, t.top_right), at(t.right, t.bottom_right), at(t.left, t.bottom)};
    const FamPage& page = strip.page;
    const RecordNo person = tab == 0   ? page.now.family.husband
                            : tab == 1 ? page.now.family.wife
                                       : FamPage_ChildInRow(page, tab - 2);
    DC_SelectPen(device, Pen32_Create(PS_SOLID, 0, Color(ColorShadow)));
    // The pressed colour goes before the others, so a tab without a person also shows that it is
    // held down.
    DC_SelectBrush(device, Brush(tab == strip.pressed ? ColorLightLine : person ? ColorField : ColorFace));
    G32_Polygon(device, corners);
    if (!person) return;

    // The clipping below narrows what is already set. If it lasted beyond this tab, the following
    // ones would lose their text.
    const SavedDevice saved(device);
    DC32_SelectFont(device, strip.font);
    DC_SetBkMode(device, TRANSPARENT);
    DC_SetTextColor(device, Color(ColorFieldText));
    DC_SetTextAlign(device, TA_LEFT | TA_BOTTOM);
    const Rect room{corners[0].x, corners[0].y + int(8 * strip.scale), corners[1].x, corners[3].y - int(8 * strip.scale)};
    DC_IntersectClipRect(device, room);
    // Written downwards, the bottom of a line is its left edge.
    const auto line = [&](int x, const std::u16string& text) {
        const int length = G32_GetTextExtentPoint(device, text).cx;
        // Centred along the tab: a text of 100 in a room of 140 starts 20 below its top. A longer
        // one starts at the top, so that clipping takes its end and not its beginning.
        DC_ExtTextOut(device, x, room.top + std::max(0, (room.height() - length) / 2), 0, nullptr, text);
    };
    const std::u16string name = Rec_IndName(FileOf(page), person, NameGivenOnly);
    const int height = DC_GetTextMetrics(device).height;
    if (tab >= 2) return line(room.left + (room.width() - height) / 2, name);
    // Read downwards, the column on the right is the upper line. So the heading stands right of
    // the middle, and the name ends at the middle, one text height wide.
    line(room.left + room.width() / 2 + 1, String_Load(ParentsText));
    line(room.left + room.width() / 2 - height, name);
}

void Paint(Window window, const Strip& strip) {
    // Without validating, the window would be sent WM_PAINT again and again.
    if (!Paint_Allowed() || !strip.page.owner.file) return Window_Validate(window);
    const PaintDevice device(window);
    // The main window paints its background into this device, since WM_ERASEBKGND to the strip
    // itself does nothing but report success.
    Window_SendMessage(strip.page.owner.main_window, WM_ERASEBKGND, AsParam<DeviceHandle>(device));
    for (int tab = 0; tab < int(std::size(kTabs)); ++tab) DrawTab(strip, device, tab);
}

void Press(Window window, Strip& strip, int tab) {
    if (strip.pressed == tab) return;
    strip.pressed = tab;
    Window_Invalidate(window, false);
}

LResult StripProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_CREATE) Window_SetLong(window, SLOT_RECORD, FromParam<const CreateInfo>(lParam)->parameter);
    Strip* strip = StripOf(window);
    // Messages that arrive before WM_CREATE, or after the record is gone, find no strip.
    if (!strip) return Window_DefProc(window, message, wParam, lParam);
    switch (message) {
        case WM_NCDESTROY:
            // Cleared before the deletion, so that a later message can't reach the deleted record.
            Window_SetLong(window, SLOT_RECORD, 0);
            delete strip;
            break;
        case WM_ERASEBKGND: return 1;
        case WM_PAINT: Paint(window, *strip); return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            Press(window, *strip, TabAt(*strip, PointOf(lParam)));
            strip->tracking = strip->pressed >= 0;
            // With the capture the release arrives here even when the mouse has left the strip.
            if (strip->tracking) Capture_Set(window);
            return 0;
        case WM_MOUSEMOVE:
            // Dragging moves the press to the tab under the mouse, or to none; letting go there
            // cancels the command.
            if (strip->tracking) Press(window, *strip, TabAt(*strip, PointOf(lParam)));
            Cursor_Show(TabAt(*strip, PointOf(lParam)) >= 0 ? CURSOR_HAND : CURSOR_ARROW);
            return 0;
        case WM_LBUTTONUP: {
            if (!std::exchange(strip->tracking, false)) return 0;
            const int tab = strip->pressed;
            Capture_Release();
            Press(window, *strip, -1);
            // Posted, so that this procedure is done with the strip before the page acts. The
            // answer may call TabStrip_Create, which destroys this window and its record.
            if (tab >= 0) Window_PostMessage(strip->page.window, WM_COMMAND, MakeLong(TabCommand, tab), AsParam(window));
            return 0;
        }
    }
    return Window_DefProc(window, message, wParam, lParam);
}

}  // namespace

void TabStrip_Register() {
    RegisterClass({.name = Label(19), .style = CS_VREDRAW | CS_HREDRAW, .cursor = CURSOR_ARROW, .procedure = StripProc});
}

void TabStrip_Create(FamPage& page) {
    // Also replaces an existing strip. Scale and font are fixed at creation, so a page of another
    // height needs a new one.
    Window_Destroy(std::exchange(page.tabs, nullptr));
    // With the tabs switched off page.tabs stays null, and TabStrip_Width gives 0.
    if (!Ini_GetBool(Label(377), Label(397), true)) return;
    const Rect client = Window_ClientRect(page.window);
    const double scale = ScaleFor(client.bottom);
    const int width = int(kDesign.cx * scale);
    LogFont look = page.template_font;
    look.face = Ini_GetString(Label(377), Label(401), look.face);
    // A negative height asks for the size of the characters without the internal leading. The
    // default 13 at scale 1.25 gives -16.
    look.height = -int(Ini_GetInt(Label(377), Label(402), 13) * scale);
    look.weight = Ini_GetInt(Label(377), Label(403), 600);
    // In tenths of a degree, counterclockwise: 270 degrees lets the line run downwards.
    look.escapement = 2700;
    auto* strip = new Strip{.page = page, .font = Font32_Create(look), .scale = scale};
    page.tabs = Window_CreateEx(0, Label(19), {}, WS_CHILD | WS_VISIBLE, client.right - width, 0, width, client.bottom, page.window, 0,
                                AsParam(strip));
}

void TabStrip_Redraw(const FamPage& page) { Window_Invalidate(page.tabs, false); }

int TabStrip_Width(const FamPage& page) { return page.tabs ? Window_Rect(page.tabs).width() : 0; }
