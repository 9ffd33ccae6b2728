#pragma once
// The standard controls: their classes, styles, messages and notifications, and short functions over the
// messages.
//
//   EDIT        one line or several of text, the desktop's own text field
//   LISTBOX     rows of text, or rows that the owner draws
//   COMBOBOX    a text field with a list, or a list alone
//   BUTTON      push buttons, check boxes, radio buttons, group boxes
//   STATIC      text, pictures, frames
//   SCROLLBAR   a scroll bar of its own
//   FlexText    text that wraps: FlexText_...
//   TextCheck   a check box or radio button whose text wraps: TextCheck_...
//
// Controls tell their parent what happened with WM_COMMAND (message.h). Rows and positions count from 0; -1
// is none. Texts travel as pointers to std::u16string; the functions below hide that.

#include <string>
#include <string_view>
#include <vector>

#include "platform/ui/drawing/bitmap.h"
#include "platform/ui/windows/message.h"

// ---- rows that the owner draws ----

enum : int { ODT_LISTBOX = 2, ODT_COMBOBOX = 3 };
enum : int { ODA_DRAWENTIRE = 1, ODA_SELECT = 2, ODA_FOCUS = 4 };
enum : int {
    ODS_SELECTED = 1,
    ODS_DISABLED = 4,
    ODS_FOCUS = 0x10,
    ODS_COMBOBOXEDIT = 0x1000 /* the closed combo box */
};

struct DrawItem {  // WM_DRAWITEM
    int type;      // ODT_...
    int id;        // the control's
    int row;
    int action;  // ODA_...: why
    int state;   // ODS_...
    Window window;
    Device device;  // its font and colours are the control's; the background is painted already
    Rect rect;
    LParam data;
};
struct MeasureItem {  // WM_MEASUREITEM; the owner sets width and height
    int type;
    int id;
    int row;  // -1: all rows
    int width;
    int height;
    LParam data;
};
struct DeleteItem {  // WM_DELETEITEM
    int type;
    int id;
    int row;
    Window window;
    LParam data;
};
struct CompareItem {  // WM_COMPAREITEM: -1, 0 or 1
    int type;
    int id;
    Window window;
    int row1;
    LParam data1;
    int row2;
    LParam data2;
};

// ---- EDIT ----

enum : unsigned {
    ES_LEFT = 0,
    ES_CENTER = 1,
    ES_RIGHT = 2,
    ES_MULTILINE = 4,  // lines end in "\r\n", which counts as two characters
    ES_AUTOVSCROLL = 0x40,
    ES_AUTOHSCROLL = 0x80,  // several lines with ES_AUTOHSCROLL don't wrap
    ES_NOHIDESEL = 0x100,   // shows the selection without the focus too
    ES_READONLY = 0x800,
    ES_WANTRETURN = 0x1000,  // Enter makes a new line in a dialog too
};
enum : unsigned {
    EM_GETSEL = 0xB0,      // wParam, lParam: int for start and end, or 0
    EM_SETSEL = 0xB1,      // wParam start, lParam end, -1 or beyond = the text's end; start -1 = no selection
    EM_LINESCROLL = 0xB6,  // lParam lines down
    EM_GETMODIFY = 0xB8,
    EM_SETMODIFY = 0xB9,  // setting the text clears the mark
    EM_GETLINECOUNT = 0xBA,
    EM_LINEINDEX = 0xBB,   // wParam line, -1 the caret's; answers its first character
    EM_REPLACESEL = 0xC2,  // wParam can it be undone, lParam text
    // Cuts what is typed or pasted; what the program sets is never cut. 0 = no limit. To type for the user,
    // give the control a WM_CHAR: EM_REPLACESEL knows no limit.
    EM_LIMITTEXT = 0xC5,
    EM_CANUNDO = 0xC6,
    EM_UNDO = 0xC7,          // a second one brings back what the first undid
    EM_FMTLINES = 0xC8,      // wParam on: WM_GETTEXT has "\r\r\n" where a line wraps. WM_SETTEXT drops them
    EM_LINEFROMCHAR = 0xC9,  // wParam character, -1 the caret; lines as shown
    EM_EMPTYUNDOBUFFER = 0xCD,
    EM_GETFIRSTVISIBLELINE = 0xCE,
    EM_SETREADONLY = 0xCF,
    EM_GETLIMITTEXT = 0xD5,  // one that nobody types up to, when none was set
    // One line: wParam 1 left | 2 right, lParam left | right << 16: room kept free of text.
    EM_SETMARGINS = 0xD3,
};
enum : int {
    EN_SETFOCUS = 0x100,
    EN_KILLFOCUS = 0x200,
    EN_UPDATE = 0x400,  // the text has changed, by the user or the program; nothing is drawn yet
    EN_CHANGE = 0x300,  // the same, after EN_UPDATE
    EN_ERRSPACE = 0x500,
    EN_MAXTEXT = 0x501,  // the limit cut something
};

struct TextRange {
    int start = 0;
    int end = 0;
    bool empty() const { return start == end; }
    bool operator==(const TextRange&) const = default;
};
void Edit_SetLimit(Window edit, int characters);
TextRange Edit_GetSel(Window edit);
void Edit_SetSel(Window edit, int start, int end);
void Edit_SelectAll(Window edit);
void Edit_ReplaceSel(Window edit, std::u16string_view text, bool can_undo = true);
bool Edit_IsModified(Window edit);
void Edit_SetModified(Window edit, bool on = true);
void Edit_SetReadOnly(Window edit, bool on);

// ---- LISTBOX ----

enum : unsigned {
    LBS_NOTIFY = 1,  // LBN_ notifications
    LBS_SORT = 2,
    LBS_MULTIPLESEL = 8,  // each click turns one row on or off
    LBS_OWNERDRAWFIXED = 0x10,
    LBS_OWNERDRAWVARIABLE = 0x20,  // without LBS_HASSTRINGS a row is its data
    LBS_HASSTRINGS = 0x40,
    LBS_USETABSTOPS = 0x80,
    LBS_NOINTEGRALHEIGHT = 0x100,   // keeps its height; else it shrinks to whole rows
    LBS_WANTKEYBOARDINPUT = 0x400,  // keys go to the parent first: WM_VKEYTOITEM, WM_CHARTOITEM
    LBS_EXTENDEDSEL = 0x800,        // Shift and Ctrl select several
};
inline constexpr int LB_ERR = -1, LB_ERRSPACE = -2;  // no room for the row
enum : unsigned {
    LB_ADDSTRING = 0x180,     // lParam text, or data without strings; answers the row
    LB_INSERTSTRING = 0x181,  // wParam row, -1 the end; never sorts
    LB_DELETESTRING = 0x182,  // answers the rows left
    LB_RESETCONTENT = 0x184,
    LB_SETSEL = 0x185,     // several selected: wParam on, lParam row, -1 all
    LB_SETCURSEL = 0x186,  // one selected: wParam row, -1 none
    LB_GETCURSEL = 0x188,
    LB_GETTEXT = 0x189,  // wParam row, lParam std::u16string (or LParam without strings); answers the length
    LB_GETCOUNT = 0x18B,
    LB_GETTOPINDEX = 0x18E,
    // wParam the row before the first looked at, lParam how it begins; case doesn't count.
    LB_FINDSTRING = 0x18F,
    LB_GETSELITEMS = 0x191,          // lParam std::vector<int>
    LB_SETTABSTOPS = 0x192,          // wParam count, lParam const int, in dialog units
    LB_SETHORIZONTALEXTENT = 0x194,  // wParam pixels
    LB_SETTOPINDEX = 0x197,
    LB_GETITEMRECT = 0x198,  // lParam Rect
    LB_GETITEMDATA = 0x199,
    LB_SETITEMDATA = 0x19A,
    LB_SETCARETINDEX = 0x19E,  // the row with the focus
    LB_SETITEMHEIGHT = 0x1A0,
    LB_GETITEMHEIGHT = 0x1A1,
    LB_FINDSTRINGEXACT = 0x1A2,
};
enum : int { LBN_SELCHANGE = 1, LBN_DBLCLK = 2, LBN_SETFOCUS = 4, LBN_KILLFOCUS = 5 };  // by the user only

int ListBox_Add(Window list, std::u16string_view text, LParam data = 0);
int ListBox_Insert(Window list, int row, std::u16string_view text, LParam data = 0);
void ListBox_Delete(Window list, int row);
void ListBox_Clear(Window list);
int ListBox_Count(Window list);
int ListBox_GetSel(Window list);
void ListBox_SetSel(Window list, int row);
std::vector<int> ListBox_SelectedRows(Window list);
std::u16string ListBox_GetText(Window list, int row);
LParam ListBox_GetData(Window list, int row);
void ListBox_SetData(Window list, int row, LParam data);
int ListBox_FindExact(Window list, std::u16string_view text);
void ListBox_SetTabStops(Window list, const std::vector<int>& stops);

// ---- COMBOBOX ----

// Its height counts with the open list; closed it is as high as its font asks.
enum : unsigned {
    CBS_DROPDOWN = 2 /* its first child is the text field */,
    CBS_DROPDOWNLIST = 3,
    CBS_OWNERDRAWFIXED = 0x10,
    CBS_OWNERDRAWVARIABLE = 0x20,
    CBS_AUTOHSCROLL = 0x40,
    CBS_SORT = 0x100,
    CBS_HASSTRINGS = 0x200,
};
inline constexpr int CB_ERR = -1, CB_ERRSPACE = -2;
// clang-format off
enum : unsigned {
    CB_LIMITTEXT = 0x141,
    CB_SETEDITSEL = 0x142,  // lParam start | end << 16
    CB_ADDSTRING = 0x143, CB_DELETESTRING = 0x144, CB_GETCOUNT = 0x146, CB_GETCURSEL = 0x147,
    CB_GETLBTEXT = 0x148, CB_RESETCONTENT = 0x14B,
    CB_FINDSTRING = 0x14C,    // as LB_FINDSTRING; an empty text finds nothing
    CB_SETCURSEL = 0x14E, CB_SHOWDROPDOWN = 0x14F, CB_GETITEMDATA = 0x150, CB_SETITEMDATA = 0x151,
    CB_SETITEMHEIGHT = 0x153, CB_GETITEMHEIGHT = 0x154, CB_GETDROPPEDSTATE = 0x157, CB_FINDSTRINGEXACT = 0x158,
};
// clang-format on
enum : int {
    CBN_SELCHANGE = 1,
    CBN_SETFOCUS = 3,
    CBN_KILLFOCUS = 4,
    CBN_EDITCHANGE = 5,
    CBN_EDITUPDATE = 6,
    CBN_DROPDOWN = 7,
    CBN_CLOSEUP = 8,  // a row picked in the open list: CBN_CLOSEUP, then CBN_SELCHANGE
};

int Combo_Add(Window combo, std::u16string_view text, LParam data = 0);
void Combo_Clear(Window combo);
int Combo_Count(Window combo);
int Combo_GetSel(Window combo);
void Combo_SetSel(Window combo, int row);
std::u16string Combo_GetText(Window combo, int row);
LParam Combo_GetData(Window combo, int row);
void Combo_SetData(Window combo, int row, LParam data);
int Combo_FindExact(Window combo, std::u16string_view text);

// ---- BUTTON ----

enum : unsigned {
    BS_PUSHBUTTON = 0,
    BS_DEFPUSHBUTTON = 1,
    BS_CHECKBOX = 2,
    BS_AUTOCHECKBOX = 3,
    BS_RADIOBUTTON = 4,
    BS_3STATE = 5,
    BS_AUTO3STATE = 6,
    BS_GROUPBOX = 7,
    BS_AUTORADIOBUTTON = 9,
};
enum : unsigned {
    BM_GETCHECK = 0xF0,
    BM_SETCHECK = 0xF1,  // 0 off, 1 on, 2 neither
    BM_GETSTATE = 0xF2,  // the same, | 4 held down, | 8 focus
    BM_SETSTATE = 0xF3,  // wParam looks held down
    BM_SETSTYLE = 0xF4,  // wParam BS_..., lParam redraw
    BM_CLICK = 0xF5,     // as the user clicks
};
enum : int { BN_CLICKED = 0, BN_SETFOCUS = 6, BN_KILLFOCUS = 7 };

int Button_GetCheck(Window button);
void Button_SetCheck(Window button, int state);

// ---- STATIC ----

enum : unsigned {
    SS_LEFT = 0,
    SS_CENTER = 1,
    SS_RIGHT = 2,  // wrap at words
    SS_BLACKFRAME = 7,
    SS_GRAYFRAME = 8,
    SS_SIMPLE = 11,
    SS_LEFTNOWORDWRAP = 12,
    SS_BITMAP = 14,      // the text names a bitmap
    SS_NOPREFIX = 0x80,  // "&" is no mark
    SS_NOTIFY = 0x100,   // clicks arrive as STN_CLICKED; else they go to the parent
    SS_ENDELLIPSIS = 0x4000,
    SS_PATHELLIPSIS = 0x8000,
};
enum : int { STN_CLICKED = 0, STN_DBLCLK = 1 };

// ---- SCROLLBAR, and the bars that windows carry at their edges ----

enum : unsigned { SBS_HORZ = 0, SBS_VERT = 1 };
enum : int {
    SB_HORZ = 0,
    SB_VERT = 1,
    SB_CTL = 2
};  // which: a window's own two bars, or a scroll bar control
enum : int { SCROLL_POSITION = 1, SCROLL_RANGE = 2, SCROLL_PAGE = 4 };

// Sets what `what` names. A page of the range shows at a time: the last position is maximum - page + 1.
void VKW_SetScrollInfo(Window window, int which, int position, int minimum, int maximum, int page, int what);
int ScrollBar_GetPosition(Window window, int which);
void ScrollBar_Show(Window window, int which, bool on);

// ---- wrapping text ----

void FlexText_Initialize();  // registers the class Label(Name::FlexTextClass)
void FlexText_SetText(Window control, std::u16string_view text);
// Where the text lies in the control at its present width; empty for an empty text.
Rect FlexText_FitRect(Window control);
// The height that the text takes at the present width.
int FlexText_FitHeight(Window control);
void FlexText_SetColor(Window control, ColorRef color);
inline constexpr int FLEXTEXT_CLICKED = 2;  // notification

// A check box (BS_AUTOCHECKBOX) or radio button (BS_AUTORADIOBUTTON, ...) beside text that wraps. A click
// anywhere on it counts. Takes BM_ messages and sends BN_CLICKED.
void TextCheck_Register();  // registers the class Label(Name::TextCheckClass)
// Sets the text and makes the control as wide and high as the text takes, no wider than it was.
void TextCheck_SetText(Window control, std::u16string_view text);
// The height that the box has to itself: one line's, so that it stands beside the first line.
void TextCheck_SetHeight(Window control, int height);
