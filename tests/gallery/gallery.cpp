// Every control, font and line style in one window, to look at:
//
//   build/tests/gallery                                        on this desktop
//   VINEKEEP_PICTURE=/tmp/gallery.png build/tests/gallery      as a picture, when there is no desktop
//
// QT_SCALE_FACTOR=1.5 shows it at 150 %, VINEKEEP_DRIVE names a script: "desktop dark", then "picture PATH".

#include "driver/drive.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/drawing/arcs.h"
#include "platform/ui/drawing/bitmap.h"
#include "platform/ui/lists/virtual_list.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "texts/labels.h"
#include "viewkit/controls/bitmap_button.h"
#include "viewkit/controls/color_list.h"
#include "viewkit/controls/small_controls.h"
#include "viewkit/controls/spin_edit.h"

namespace {

// Places are dialog units, so that the gallery fits whatever font the desktop has.
class Page {
  public:
    explicit Page(Window window) : window_(window) {}

    // In units, right and bottom are a width and a height, not edges: {14, 18, 42, 9} reaches from
    // 14 to 56 and from 18 to 27. The edges are mapped rather than the sizes, so controls that
    // touch in units also touch in pixels.
    Window Add(const std::string& class_name, unsigned style, Rect units, std::u16string_view text = {}) {
        const Rect place =
            Dialog_MapRect({units.left, units.top, units.left + units.right, units.top + units.bottom});
        return Window_CreateEx(0, class_name, text, WS_CHILD | WS_VISIBLE | style, place.left, place.top,
                               place.width(), place.height(), window_, ++last_id_);
    }
    Window Text(Rect units, std::u16string_view text, unsigned style = SS_LEFTNOWORDWRAP) {
        return Add("STATIC", style, units, text);
    }
    Window Group(Rect units, std::u16string_view text) { return Add("BUTTON", BS_GROUPBOX, units, text); }
    // Like Add, but the control can be reached with the Tab key. Labels, frames and pictures go
    // through Add instead.
    Window Tab(const std::string& class_name, unsigned style, Rect units, std::u16string_view text = {}) {
        return Add(class_name, WS_TABSTOP | style, units, text);
    }

  private:
    Window window_;
    // Counted up before use, so the first control gets 101.
    int last_id_ = 100;
};

struct Paint {
    std::u16string_view name;
    ColorRef color;
};
// Rows keep an index into this table as their data. Lists() enters the rows 0 to 3, so its loop
// has to follow when a color is added or taken away.
constexpr Paint Paints[] = {{u"Navy", Color_FromRGB(0, 0, 128)},
                            {u"Teal", Color_FromRGB(0, 128, 128)},
                            {u"Olive", Color_FromRGB(128, 128, 0)},
                            {u"Maroon", Color_FromRGB(128, 0, 0)}};

// A colour swatch and its name, as owners of such rows draw them.
void DrawPaint(const DrawItem& item) {
    const bool selected = item.state & ODS_SELECTED;
    G32_FillRect(item.device, item.rect, Brush_FromSysColor(selected ? COLOR_HIGHLIGHT : COLOR_WINDOW));
    // A negative row stands for no entry, as in a box where nothing is chosen. The background is
    // filled by then, and the table must not be read.
    if (item.row < 0) return;
    // The swatch is 24 pixels wide with a margin of 3, so the name begins 33 pixels from the left.
    const Rect swatch{item.rect.left + 3, item.rect.top + 3, item.rect.left + 27, item.rect.bottom - 3};
    G32_FillRect(item.device, swatch, Brush_Create(Paints[item.data].color));
    Rect text{swatch.right + 6, item.rect.top, item.rect.right, item.rect.bottom};
    // Otherwise the letters would bring a background of their own and cover the highlight.
    DC_SetBkMode(item.device, TRANSPARENT);
    DrawText(item.device, Paints[item.data].name, text, DT_SINGLELINE | DT_VCENTER);
}

// This is both the text of a field and the mark by which GalleryProc finds it. Once somebody types
// in that field, the texts differ and it has the usual colors again.
constexpr char16_t OwnColors[] = u"Its owner chooses";

void Fields(Page& page) {
    page.Group({7, 4, 190, 120}, u"Text fields");
    // Rows are 16 units apart. The label lies two units lower than the top of its field, to line
    // up with the text inside the border. It is made first because in Windows dialogs the
    // underlined letter of a label leads to the control that follows.
    const auto field = [&](int row, std::u16string_view label, std::u16string_view text, unsigned style = 0) {
        page.Text({14, 18 + row * 16, 42, 9}, label);
        return page.Tab("EDIT", WS_BORDER | ES_AUTOHSCROLL | style, {58, 16 + row * 16, 132, 12}, text);
    };
    // Has an umlaut, a dash and three Hebrew letters, so text in both directions meets in one
    // field.
    field(0, u"&Name:", u"Anna M\u00FCller \u2013 \u05D0\u05E0\u05D4");
    // Selects from the fourth letter up to the twelfth, "ladelphia".
    Edit_SetSel(field(1, u"&Born in:", u"Philadelphia, Pennsylvania"), 3, 12);
    field(2, u"Read-only:", u"Nobody can change this", ES_READONLY);
    field(3, u"Disabled:", u"Not now", WS_DISABLED);
    field(4, u"Own color:", OwnColors);
    page.Text({14, 98, 42, 9}, u"No&te:");
    // With ES_WANTRETURN the Enter key starts a new line here instead of pressing the default
    // button. The text needs more than the 24 units of height, which gives the scroll bar
    // something to do.
    page.Tab("EDIT", WS_BORDER | WS_VSCROLL | ES_MULTILINE | ES_AUTOVSCROLL | ES_WANTRETURN,
             {58, 96, 132, 24},
             u"She came over with her brothers in the spring of 1850.\r\n\r\nThe parish register names two "
             u"witnesses, "
             u"Karl Bauer and his wife, who lived in the same house until 1862.");
}

// Set by Lists() and used by main() once the window is shown, so Lists() has to run before that.
Window focused = nullptr;

void Lists(Page& page) {
    page.Group({7, 128, 190, 120}, u"Lists");
    const Window one = page.Tab("LISTBOX", WS_BORDER | WS_VSCROLL | LBS_NOTIFY | LBS_SORT, {14, 140, 84, 50});
    for (const auto name :
         {u"Ancestors", u"Descendants", u"Hourglass", u"Fan", u"All in one", u"Timeline", u"Calendar"})
        ListBox_Add(one, name);
    // The list sorts its entries, so 2 counts in alphabetical order and picks "Calendar", not the
    // third name entered above.
    ListBox_SetSel(one, 2);
    focused = one;
    const Window facts =
        page.Tab("LISTBOX", WS_BORDER | WS_VSCROLL | LBS_EXTENDEDSEL | LBS_USETABSTOPS, {106, 140, 84, 50});
    // The place in dialog units at which the text behind each tab begins.
    ListBox_SetTabStops(facts, {34});
    for (const auto fact :
         {u"Born\t12 May 1831", u"Married\t3 Jun 1855", u"Died\t30 Oct 1902", u"Buried\t2 Nov 1902"})
        ListBox_Add(facts, fact);
    // A list with several selections takes them one by one: the first 1 means select, the last
    // number is the row. "Married" and "Died" end up selected.
    Window_SendMessage(facts, LB_SETSEL, 1, 1);
    Window_SendMessage(facts, LB_SETSEL, 1, 2);

    // As in Windows, the height of 80 counts the opened list. Closed boxes are much lower, which
    // is why the next row can begin only 18 units below.
    const Window typed = page.Tab("COMBOBOX", CBS_DROPDOWN | WS_VSCROLL, {14, 196, 84, 80});
    const Window picked = page.Tab("COMBOBOX", CBS_DROPDOWNLIST | WS_VSCROLL, {106, 196, 84, 80});
    for (const Window combo : {typed, picked})
        for (const auto entry : {u"Single", u"Married", u"Separated", u"Widowed"}) Combo_Add(combo, entry);
    Combo_SetSel(typed, 1);
    Combo_SetSel(picked, 1);
    const Window colors = page.Tab("COMBOBOX", CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED, {14, 214, 84, 80});
    const Window colored = page.Tab("LISTBOX", WS_BORDER | LBS_OWNERDRAWFIXED, {106, 214, 84, 30});
    // These two lists are drawn by their owner and keep no strings, so the number passed in place
    // of a text becomes the data of the row, which DrawPaint uses as its index.
    for (int row = 0; row < 4; ++row) {
        Window_SendMessage(colors, CB_ADDSTRING, 0, row);
        Window_SendMessage(colored, LB_ADDSTRING, 0, row);
    }
    Combo_SetSel(colors, 1);
    ListBox_SetSel(colored, 0);
    const Window disabled = page.Tab("COMBOBOX", CBS_DROPDOWNLIST | WS_DISABLED, {14, 231, 84, 80});
    Combo_Add(disabled, u"Not now");
    Combo_SetSel(disabled, 0);
}

void Buttons(Page& page) {
    page.Group({204, 4, 190, 120}, u"Buttons");
    page.Tab("BUTTON", BS_DEFPUSHBUTTON, {211, 16, 54, 14}, u"&OK");
    page.Tab("BUTTON", BS_PUSHBUTTON, {271, 16, 54, 14}, u"Cancel");
    page.Tab("BUTTON", BS_PUSHBUTTON | WS_DISABLED, {331, 16, 54, 14}, u"Disabled");
    page.Tab("BUTTON", BS_AUTOCHECKBOX, {211, 36, 84, 10}, u"Not c&hecked");
    Button_SetCheck(page.Tab("BUTTON", BS_AUTOCHECKBOX, {211, 48, 84, 10}, u"Checked"), 1);
    // A box with three states takes 2 for the one between checked and not checked.
    Button_SetCheck(page.Tab("BUTTON", BS_AUTO3STATE, {211, 60, 84, 10}, u"Some of them"), 2);
    Button_SetCheck(page.Tab("BUTTON", BS_AUTOCHECKBOX | WS_DISABLED, {211, 72, 84, 10}, u"Disabled"), 1);
    // WS_GROUP opens a set of radio buttons that lasts until the next control with that style.
    // These three exclude one another.
    Button_SetCheck(page.Tab("BUTTON", BS_AUTORADIOBUTTON | WS_GROUP, {302, 36, 84, 10}, u"By name"), 1);
    page.Tab("BUTTON", BS_AUTORADIOBUTTON, {302, 48, 84, 10}, u"By date");
    page.Tab("BUTTON", BS_AUTORADIOBUTTON | WS_DISABLED, {302, 60, 84, 10}, u"Disabled");
    // Opens a group of its own, so that checking it does not clear "By name".
    const Window wrapped =
        page.Tab(Label(Name::TextCheckClass), BS_AUTORADIOBUTTON | WS_GROUP, {211, 88, 84, 10});
    TextCheck_SetText(wrapped, u"Born about 1850 in Philadelphia & baptised there");
    Button_SetCheck(wrapped, 1);
    const Window flexible = page.Add(Label(Name::FlexTextClass), 0, {302, 88, 84, 30},
                                     u"This text wraps and tells how much room it takes.");
    FlexText_SetColor(flexible, Color_FromRGB(0, 0, 255));
}

void Rest(Page& page) {
    page.Group({204, 128, 190, 120}, u"Texts, pictures, scroll bars");
    page.Text({211, 142, 84, 9}, u"A &label");
    page.Add("STATIC", SS_LEFT, {302, 142, 84, 18}, u"Wraps at words, as long as there is room");
    page.Text({211, 164, 84, 9}, u"in the middle", SS_CENTER);
    page.Text({302, 164, 84, 9}, u"at the right", SS_RIGHT);
    // Too long for its place, the path is shortened in the middle so that the file name stays
    // readable.
    page.Text({211, 176, 84, 9}, u"/home/anna/Documents/family/Smith.vkw", SS_PATHELLIPSIS);
    page.Text({302, 176, 84, 9}, u"Disabled", SS_LEFTNOWORDWRAP | WS_DISABLED);
    page.Add("STATIC", SS_GRAYFRAME, {211, 190, 40, 24});
    // With SS_BITMAP the text is the name of the picture to show.
    page.Add("STATIC", SS_BITMAP, {258, 190, 40, 24}, u"VKWBmpFamilyPage");
    const Window across = page.Tab("SCROLLBAR", SBS_HORZ, {211, 228, 150, 10});
    const Window down = page.Tab("SCROLLBAR", SBS_VERT, {376, 190, 10, 48});
    for (const Window bar : {across, down})
        VKW_SetScrollInfo(bar, SB_CTL, 20, 0, 100, 25, SCROLL_POSITION | SCROLL_RANGE | SCROLL_PAGE);
}

// ---- the program's own controls ----

constexpr int ColorsId = 50;

void OwnControls(Page& page) {
    page.Group({7, 252, 190, 92}, u"Numbers, colors, long lists");
    const auto number = [&](int row, std::u16string_view label, unsigned style = 0) {
        page.Text({14, 266 + row * 16, 46, 9}, label);
        return page.Tab(Label(Name::SpinEditClass), WS_BORDER | style, {62, 264 + row * 16, 34, 12});
    };
    SpinEdit_SetInt(number(0, u"Generations:"), 12, 1, 1, 99, 2);
    SpinEdit_SetReal(number(1, u"Margin:"), 0.75, 0.05, 0, 50, 5);
    number(2, u"Disabled:", WS_DISABLED);
    page.Add(Label(Name::LineClass), 0, {14, 314, 82, 2});
    const Window colors = page.Tab(
        "COMBOBOX", CBS_DROPDOWNLIST | CBS_OWNERDRAWFIXED | CBS_HASSTRINGS | WS_VSCROLL, {14, 320, 82, 80});
    Window_SetLong(colors, SLOT_USER, ColorsId);
    ColorList_Fill(colors, true);
    ColorList_Select(colors, Color_FromRGB(0, 128, 128));
    const Window people =
        page.Tab("LISTBOX", WS_BORDER | WS_VSCROLL | LBS_EXTENDEDSEL | LBS_USETABSTOPS, {104, 264, 86, 72});
    ListBox_SetTabStops(people, {48});
    // No row is stored: the list asks for the count and for the text of a row when it needs them.
    // Row 70'002 gives "No. 70003" and the year 1602, since the years start again after 400 rows.
    VList_SetRows(people, {.count = [] { return 100'000; },
                           .text =
                               [](int row) {
                                   return u"No. " + ToUtf16(std::to_string(row + 1) + "\t" +
                                                            std::to_string(1600 + row % 400));
                               }});
    Window_SendMessage(people, LB_SETSEL, 1, 70'002);
    // Puts the selected row third from the top, far down the list. The rows have to be set before
    // either message can refer to them.
    Window_SendMessage(people, LB_SETTOPINDEX, 70'000);

    page.Group({204, 252, 190, 92}, u"Pictures to press");
    int x = 211;
    // Places each button 3 units behind the last by moving x along, so the order of the calls is
    // the order on the window. The four captions begin at 211, 255, 299 and 343.
    const auto button = [&](unsigned style, std::u16string_view bitmap, int width, int height, int y) {
        const Window made = page.Tab(Label(Name::PictureButtonClass), style, {x, y, width, height}, bitmap);
        x += width + 3;
        return made;
    };
    for (const auto bitmap : {u"VKWBmpCaptionFirst", u"VKWBmpCaptionZoomIn"})
        button(BMB_CAPTION | BMB_NO_FOCUS, bitmap, 41, 26, 264);
    Window_SendMessage(button(BMB_CAPTION | BMB_NO_FOCUS | BMB_CHECK, u"VKWBmpCaptionAncestors", 41, 26, 264),
                       BM_SETCHECK, 1);
    button(BMB_CAPTION | BMB_NO_FOCUS | WS_DISABLED, u"VKWBmpCaptionZoomOut", 41, 26, 264);
    // Back to the left edge for the second row.
    x = 211;
    button(0, u"VKWBmpFamilyPage", 22, 18, 296);
    Window_SendMessage(button(BMB_CHECK, u"VKWBmpAncestorTree", 22, 18, 296), BM_SETCHECK, 1);
    button(WS_DISABLED, u"VKWBmpFind", 22, 18, 296);
    // The same picture as on the disabled button before it, on one about twice as large.
    button(0, u"VKWBmpFind", 44, 40, 296);
    page.Add(Label(Name::PictureClass), 0, {x, 296, 30, 30}, u"VKWBmpStarHalf");
}

// ---- what programs draw ----

// A fan with one box of each style; the second one is selected.
void DrawFan(Device device, Point centre) {
    // 2400 units make 96 pixels, so 25 units are one pixel: the pen of 24 is about one pixel wide,
    // and the boxes reach from 60 to 124 pixels around the centre. The mapping is not put back, so
    // anything drawn later would use it too; CanvasProc therefore draws the fan last.
    DC_SetMapping(device,
                  {.window_extent = {2400, 2400}, .viewport_origin = centre, .viewport_extent = {96, 96}});
    const Pen pen = Pen32_Create(PS_SOLID, 24, Color_FromRGB(0, 90, 160));
    for (int style = ArcFrameNone; style <= ArcFrameShadow; ++style) {
        // Each box begins 0.52 behind the one before and is 0.45 wide, which leaves a gap of 0.07.
        const RingSegment box{1500, 3100, 0.03 + style * 0.52, 0.48 + style * 0.52};
        G32_FilledArc(device, box,
                      {static_cast<ArcFrame>(style), pen, Brush_Create(Color_FromRGB(215, 232, 250)),
                       Brush(GRAY_BRUSH), 96});
        // Inverts what is already there, so it has to follow the drawing of the box.
        if (style == ArcFrameLine) G32_InvertFilledArc(device, box);
    }
    // The boxes got the pen as part of their style, while the bare arc is drawn with the pen
    // selected in the device.
    DC_SelectPen(device, pen);
    G32_ArcSegment(device, 1200, 0.25, 2.86);
}

LResult CanvasProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message != WM_PAINT) return Window_DefProc(window, message, wParam, lParam);
    PaintDevice device(window);
    DC_SetBkMode(device, TRANSPARENT);
    DC_SetTextColor(device, GetSysColor(COLOR_WINDOWTEXT));
    int y = 10;
    for (const auto face : {u"Arial", u"Times New Roman", u"Courier New"}) {
        // Each size has its own look as well: 8 is plain, 10 italic and 14 bold.
        for (const int points : {8, 10, 14}) {
            LogFont font;
            // Worked out for 96 dots per inch, whatever the desktop has: 10 points are about 13
            // pixels.
            font.height = Font32_HeightFromPoints(points, 96);
            font.face = face;
            font.italic = points == 10;
            font.weight = points == 14 ? 700 : 400;
            DC32_SelectFont(device, Font32_Create(font));
            DC_ExtTextOut(device, 12, y, 0, nullptr,
                          std::u16string(face) + u" " + ToUtf16(std::to_string(points)) + u", 1850");
            // Measures the font just selected, so lines move apart as the letters grow.
            y += DC_GetTextMetrics(device).height + 3;
        }
    }
    y += 8;
    const ColorRef ink = GetSysColor(COLOR_WINDOWTEXT);
    for (const int style : {PS_SOLID, PS_DASH, PS_DOT}) {
        for (const int width : {1, 2, 4}) {
            DC_SelectPen(device, Pen32_Create(style, width, ink));
            G32_MoveToEx(device, 12, y);
            G32_LineTo(device, 260, y);
            y += 9;
        }
    }
    y += 4;
    // PS_INSIDEFRAME keeps the whole width of the pen within the figure, so its three pixels do
    // not reach beyond the given rectangle.
    DC_SelectPen(device, Pen32_Create(PS_INSIDEFRAME, 3, Color_FromRGB(0, 90, 160)));
    DC_SelectBrush(device, Brush_Create(Color_FromRGB(215, 232, 250)));
    G32_Rectangle(device, {12, y, 82, y + 44});
    G32_Ellipse(device, {94, y, 164, y + 44});
    // As wide and high as the two figures before it, 70 by 44, and 12 pixels further on.
    const Point diamond[] = {{211, y}, {246, y + 22}, {211, y + 44}, {176, y + 22}};
    G32_Polygon(device, diamond);
    G32_InvertRect(device, {30, y + 12, 64, y + 32});
    y += 54;
    G32_DrawControlFrame(device, {12, y, 130, y + 26});
    G32_DrawFocusRect(device, {142, y, 260, y + 26});
    // The outer edge lies 124 pixels from the centre, so the fan stays 15 pixels clear of the
    // frames above, which are 26 high.
    DrawFan(device, {140, y + 165});
    return 0;
}

LResult GalleryProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    switch (message) {
        case WM_DRAWITEM: {
            const DrawItem& item = *FromParam<const DrawItem>(lParam);
            // Both kinds of rows arrive here, since the gallery is the parent of all these lists;
            // the user slot of the control tells them apart.
            Window_GetLong(item.window, SLOT_USER) == ColorsId ? ColorList_DrawItem(item) : DrawPaint(item);
            return 1;
        }
        // Fixed in pixels for every list that is drawn by its owner; the swatch of DrawPaint is
        // then 12 high.
        case WM_MEASUREITEM: FromParam<MeasureItem>(lParam)->height = 18; return 1;
        case WM_CTLCOLOREDIT:
            // The message comes for each text field, with its window in lParam and its device in
            // wParam. Just the field with the marked text gets colors, and the brush returned
            // fills its background.
            if (Window_GetText(reinterpret_cast<Window>(lParam)) != OwnColors) return 0;
            DC_SetTextColor(reinterpret_cast<Device>(wParam), Color_FromRGB(110, 40, 0));
            return AsParam(Brush_Create(Color_FromRGB(255, 244, 214)));
        // Ends the message loop in main() and with it the program.
        case WM_DESTROY: Message_PostQuit(0); return 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

}  // namespace

int main() {
    Drive_FromEnvironment();
    // Classes have to be known before a window of them is made, so this and the two below come
    // before the first Window_CreateEx.
    ViewControls_Register();
    RegisterClass({.name = "Gallery", .background = BACKGROUND_FACE, .procedure = GalleryProc});
    RegisterClass({.name = "Canvas", .background = BACKGROUND_WINDOW, .procedure = CanvasProc});
    // Dialog units are turned into pixels once for the whole page, and the canvas beside it is
    // laid out in pixels: 305 for itself and 10 to the edge make the 315 added to the width.
    const Rect size = Dialog_MapRect({0, 0, 401, 351});
    const Window window = Window_CreateEx(0, "Gallery", u"Gallery", WS_OVERLAPPEDWINDOW, 40, 40,
                                          size.right + 315, size.bottom, nullptr, 0);
    Page page(window);
    Fields(page);
    Lists(page);
    Buttons(page);
    Rest(page);
    OwnControls(page);
    // Mapped just to learn how many pixels seven units are, the margin above and below the canvas.
    const Rect inside = Dialog_MapRect({7, 7, 7, 7});
    Window_CreateEx(0, "Canvas", {}, WS_CHILD | WS_VISIBLE | WS_BORDER, size.right, inside.top, 305,
                    size.bottom - 2 * inside.top, window, 0);
    Window_Show(window);
    // Comes after Window_Show, when the list from Lists() can be seen and take the focus.
    Focus_Set(focused);
    Message message;
    while (Message_Get(message)) Message_Process(message);
}
