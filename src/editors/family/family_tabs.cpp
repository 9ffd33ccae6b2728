// The tabs at the family page's right edge, each beside those it belongs to: to the husband's and the wife's
// parents, and to the families of the children shown.

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "editors/family/family_page_state.h"
#include "model/fields/field_text.h"
#include "model/names/name_format.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/controls/tooltip.h"
#include "platform/ui/drawing/device.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "texts/editors.h"
#include "texts/help.h"
#include "texts/labels.h"
#include "viewkit/help_aids.h"

namespace {

// 0 and 1 the parents, then the children by their rows: the number of TabCommand.
constexpr int Tabs = 2 + MostRows;
constexpr double WidthOfForm = 0.19;

// Belongs to its window: TabStrip_Create makes it, WM_CREATE puts it into the window's slot, and
// WM_NCDESTROY deletes it. The page is held by reference and has to outlive the window.
struct Strip {
    FamPage& page;
    Font font = nullptr;
    double scale = 1;
    // The tab drawn as pressed, or -1. While the button is held it can be -1 with tracking still
    // on, when the pointer has left the tabs.
    int pressed = -1;
    bool tracking = false;
};

// Null until WM_CREATE has filled the slot and again once WM_NCDESTROY has cleared it, so callers
// must test it.
Strip* StripOf(Window window) { return FromParam<Strip>(Window_GetLong(window, SLOT_RECORD)); }

// Nobody means no tab: the drawing and the hit test both skip a tab for which this gives 0. There
// are numbers for MostRows children, but those beyond the rows the page has now are left empty.
RecordNo PersonOf(const FamPage& page, int tab) {
    if (tab < 2) return tab == 0 ? page.now.family.husband : page.now.family.wife;
    return tab - 2 < page.rows ? FamPage_ChildInRow(page, tab - 2) : 0;
}

// The given name; who has none goes by the nickname, or by what there is.
std::u16string NameOnTab(const FamilyFile& file, RecordNo person) {
    const std::u16string given = Name_Format(Ind_GetName(file, person), NameGivenOnly);
    return given.empty() ? Rec_IndName(file, person, NameFull, true) : given;
}

// From the top of one field to the bottom of another.
Rect Beside(const FamPage& page, int first, int last) {
    // The fields lie in another window, so their places go through screen coordinates into those
    // of the strip. Only top and bottom come from the fields; the width is the strip's own.
    const Rect client = Window_ClientRect(page.tabs);
    const auto place = [&](int id) {
        return Window_MapRect(nullptr, page.tabs, Window_Rect(ControlOf(page, id)));
    };
    return {client.left, place(first).top, client.right, place(last).bottom};
}

// A tab stands beside what it belongs to.
Rect PlaceOf(const FamPage& page, int tab) {
    if (tab >= 2) return Beside(page, InRow(ChildName, tab - 2), InRow(ChildName, tab - 2));
    const Rect husband = Beside(page, HusbandName, BirthDate);
    const Rect wife = Beside(page, WifeName, BirthDate + WifeOffset);
    // Different tops mean that the partners stand one above the other, and each tab can stay
    // beside its own fields.
    if (husband.top != wife.top) return tab == 0 ? husband : wife;
    // Husband and wife side by side.
    const int height = husband.height();
    // At the same height the two tabs would cover each other, so the wife's moves down by its
    // height and a quarter. With top 10 and height 40 his reaches from 10 to 50 and hers from 60
    // to 100.
    const int top = husband.top + tab * (height + height / 4);
    return {husband.left, top, husband.right, top + height};
}

// The places are worked out from the fields at each call, not stored, so the hit test agrees with
// the drawing after scrolling or a change of layout.
int TabAt(const Strip& strip, Point point) {
    for (int tab = 0; tab < Tabs; ++tab)
        if (PersonOf(strip.page, tab) && PlaceOf(strip.page, tab).contains(point)) return tab;
    return -1;
}

// A sheet that sticks out from the window's edge, with an arrow.
void DrawTab(const Strip& strip, Device device, int tab) {
    const RecordNo person = PersonOf(strip.page, tab);
    if (!person) return;
    const Rect place = PlaceOf(strip.page, tab);
    // Lengths are given for scale 1 and lose their fraction: at scale 1.5 a length of 4 becomes 6
    // and one of 8 becomes 12.
    const auto scaled = [&strip](int length) { return static_cast<int>(length * strip.scale); };
    const int cut = scaled(4), arrow = scaled(4), margin = scaled(8);
    // The pen, brush, font and colours chosen below last until this goes out of scope, so one
    // tab's settings don't reach the next.
    const SavedDevice saved(device);
    DC_SelectPen(device, Pen32_Create(PS_SOLID, 0, Color(ColorShadow)));
    DC_SelectBrush(device, Brush(tab == strip.pressed ? ColorLightLine : ColorField));
    // Six corners: the two on the left are cut off, and the right side, at the window's edge, is
    // straight. The bottom lies one pixel higher because the rectangle's own bottom is outside it.
    const Point sheet[] = {{place.left + cut, place.top},        {place.right, place.top},
                           {place.right, place.bottom - 1},      {place.left + cut, place.bottom - 1},
                           {place.left, place.bottom - 1 - cut}, {place.left, place.top + cut}};
    G32_Polygon(device, sheet);
    const int middle = (place.top + place.bottom) / 2;
    const int tip = place.right - margin;
    const Point head[] = {{tip - arrow, middle - arrow}, {tip, middle}, {tip - arrow, middle + arrow}};
    DC_SelectBrush(device, Brush(ColorShadow));
    G32_Polygon(device, head);

    DC32_SelectFont(device, strip.font);
    DC_SetBkMode(device, TRANSPARENT);
    DC_SetTextColor(device, Color(ColorFieldText));
    // Measured after the font is selected, as the metrics are those of the font in the device.
    const int height = DC_GetTextMetrics(device).height;
    const auto line = [&](int top, const std::u16string& text) {
        // The text stops 2 pixels short of the arrow, and a longer name ends in an ellipsis.
        Rect room{place.left + margin, top, tip - arrow - 2, top + height};
        DrawText(device, text, room, DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
    };
    const std::u16string name = NameOnTab(FileOf(strip.page), person);
    // A child's single line is centred, while the two lines for parents meet in the middle. With
    // the middle at 50 and a height of 16 the child's line starts at 42, the others at 34 and 50.
    if (tab >= 2) return line(middle - height / 2, name);
    line(middle - height, String_Load(Text::ParentsOf));
    line(middle, name);
}

void Paint(Window window, const Strip& strip) {
    // While painting is held back the records can't be read. The window must be validated all the
    // same, or Windows would go on sending WM_PAINT.
    if (!Paint_Allowed() || !strip.page.owner.file) return Window_Validate(window);
    const PaintDevice device(window);
    // The main window paints its background into this device, so the strip looks like part of it.
    // That is why the strip answers its own WM_ERASEBKGND with 1 and erases nothing.
    Window_SendMessage(strip.page.owner.main_window, WM_ERASEBKGND, AsParam<DeviceHandle>(device));
    for (int tab = 0; tab < Tabs; ++tab) DrawTab(strip, device, tab);
}

void Press(Window window, Strip& strip, int tab) {
    // Mouse moves within one tab end here, so they cause no repainting.
    if (strip.pressed == tab) return;
    strip.pressed = tab;
    Window_Invalidate(window, false);
}

LResult StripProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_CREATE)
        Window_SetLong(window, SLOT_RECORD, FromParam<const CreateInfo>(lParam)->parameter);
    Strip* strip = StripOf(window);
    // Some messages come before WM_CREATE, when there is no strip yet.
    if (!strip) return Window_DefProc(window, message, wParam, lParam);
    switch (message) {
        case WM_NCDESTROY:
            // The slot is emptied before the strip is deleted, so that a later message finds null
            // and not a dangling pointer.
            Window_SetLong(window, SLOT_RECORD, 0);
            delete strip;
            break;
        case WM_ERASEBKGND: return 1;
        case WM_PAINT: Paint(window, *strip); return 0;
        case WM_LBUTTONDOWN:
        case WM_LBUTTONDBLCLK:
            Press(window, *strip, TabAt(*strip, PointOf(lParam)));
            // Only a press on a tab starts tracking. The capture then brings the moves and the
            // release here even when the pointer has left the strip.
            strip->tracking = strip->pressed >= 0;
            if (strip->tracking) Capture_Set(window);
            return 0;
        case WM_MOUSEMOVE:
            // The press goes along with the pointer: to another tab, to none, and back again. What
            // counts in the end is the tab under it at the release.
            if (strip->tracking) Press(window, *strip, TabAt(*strip, PointOf(lParam)));
            Cursor_Show(TabAt(*strip, PointOf(lParam)) >= 0 ? CURSOR_HAND : CURSOR_ARROW);
            return 0;
        case WM_LBUTTONUP: {
            // A release without a press on a tab is ignored. The flag is cleared before the
            // capture is let go.
            if (!std::exchange(strip->tracking, false)) return 0;
            // Read before Press sets it back to -1.
            const int tab = strip->pressed;
            Capture_Release();
            Press(window, *strip, -1);
            if (tab >= 0)
                Window_PostMessage(strip->page.window, WM_COMMAND, MakeLong(TabCommand, tab),
                                   AsParam(window));
            return 0;
        }
    }
    return Window_DefProc(window, message, wParam, lParam);
}

}  // namespace

void TabStrip_Register() {
    RegisterClass({.name = Label(Name::TabStripClass),
                   .style = CS_VREDRAW | CS_HREDRAW,
                   .cursor = CURSOR_ARROW,
                   .procedure = StripProc});
}

double TabStrip_DesignWidth(int form_width) {
    // A form 400 wide gets 400 * 0.19 = 76 for the strip. When the setting turns the tabs off the
    // width is 0, for which TabStrip_Create makes no window.
    return Ini_GetBool(Label(Name::ProgramSection), Label(Name::ShownKey), true) ? form_width * WidthOfForm
                                                                                 : 0;
}

void TabStrip_Create(FamPage& page, int width, double scale) {
    // The old strip goes first, and its window deletes its record. page.tabs is null from here on,
    // and stays so if no strip is wanted.
    Window_Destroy(std::exchange(page.tabs, nullptr));
    if (width <= 0) return;
    const Rect client = Window_ClientRect(page.window);
    LogFont look = page.template_font;
    look.face = Ini_GetString(Label(Name::ProgramSection), Label(Name::TabFontKey), look.face);
    // A negative height in a LogFont means the height of the characters without the leading. The
    // setting is read as a positive size and then scaled: 12 at scale 1.5 becomes -18.
    look.height = -static_cast<int>(
        Ini_GetFontSize(Label(Name::ProgramSection), Label(Name::TabHeightKey), std::abs(look.height)) *
        scale);
    look.weight = Ini_GetInt(Label(Name::ProgramSection), Label(Name::TabWeightKey), 400);
    auto* strip = new Strip{.page = page, .font = Font32_Create(look), .scale = scale};
    page.tabs =
        Window_CreateEx(0, Label(Name::TabStripClass), {}, WS_CHILD | WS_VISIBLE, client.right - width, 0,
                        width, client.bottom, page.window, 0, AsParam(strip));
    // The tip holds no pointer to the strip but fetches it from the window, so a strip that is
    // gone gives an empty text.
    const auto tip = [](Window window) {
        const Strip* shown = StripOf(window);
        const int tab = shown ? TabAt(*shown, Window_ToClient(window, Cursor_Position())) : -1;
        // The husband's and the wife's tabs have a tip each, and the children share the third: tab
        // 5 gives FirstTab + 2.
        return tab < 0 ? std::u16string() : Bubble_GetTip(Tip::FirstTab + std::min(tab, 2));
    };
    Tooltip_Set(page.tabs, tip, TooltipKind::Help);
}

void TabStrip_Redraw(const FamPage& page) { Window_Invalidate(page.tabs, false); }
