#pragma once
// Messages: their numbers, sending, posting, the loop, hooks.
//
// What wParam and lParam hold stands beside each number. Texts travel as pointers to std::u16string, records
// as pointers to their struct (AsParam, FromParam in window.h). An error raised while a message is handled
// goes through to who sent it, or to the loop that dispatched it.

#include <functional>
#include <string>

#include "platform/ui/windows/window.h"

// clang-format off
enum : unsigned {
    WM_NULL = 0,
    WM_CREATE = 1,   // lParam const CreateInfo; -1 refuses
    WM_DESTROY = 2,
    WM_MOVE = 3,
    WM_SIZE = 5,     // wParam SIZE_...; lParam client width and height (PointOf)
    WM_ACTIVATE = 6, // wParam 0 no longer, 1 active, 2 by a click; lParam the other window
    WM_SETFOCUS = 7, // wParam the window that had it
    WM_KILLFOCUS = 8, // wParam the window that gets it; none when it leaves the program
    WM_ENABLE = 10,  // wParam on
    WM_SETREDRAW = 11, // wParam on
    WM_SETTEXT = 12, // lParam const std::u16string
    WM_GETTEXT = 13, // wParam most characters wanted (-1 all), lParam std::u16string; answers the length
    WM_GETTEXTLENGTH = 14,
    WM_PAINT = 15,
    WM_CLOSE = 16,
    WM_QUERYENDSESSION = 17, // 0 refuses; after a termination signal the end comes all the same
    WM_QUIT = 18,    // wParam the exit code
    WM_ERASEBKGND = 20, // wParam the device; 0 = background left alone
    WM_SYSCOLORCHANGE = 21,
    WM_ENDSESSION = 22, // wParam non-zero = the session really ends
    WM_SHOWWINDOW = 24, // wParam shown
    WM_CTLCOLOR = 25, // old form of 306-312: not sent, but answered
    WM_WININICHANGE = 26, // wParam 42, 44 = window metrics, else 0
    WM_ACTIVATEAPP = 28, // wParam on
    WM_SETCURSOR = 32, // wParam the window under it, lParam hit code 1 = client area; 1 = a cursor was set
    WM_MOUSEACTIVATE = 33, // 1 activates, 2 activates and swallows the click
    WM_NEXTDLGCTL = 40, // (0 next, 1 previous; 0) or (control, 1)
    WM_DRAWITEM = 43, WM_MEASUREITEM = 44, WM_DELETEITEM = 45, WM_COMPAREITEM = 57, // lParam a record of controls.h
    WM_VKEYTOITEM = 46, WM_CHARTOITEM = 47, // -1 do the default, -2 done
    WM_SETFONT = 48, // wParam font, lParam repaint
    WM_GETFONT = 49,
    WM_WINDOWPOSCHANGING = 70, // lParam Rect, the place it is going to get: may be changed
    WM_DISPLAYCHANGE = 126,
    WM_NCCREATE = 129, // lParam const CreateInfo; 0 refuses
    WM_NCDESTROY = 130,
    WM_GETDLGCODE = 135, // lParam the key's Message or 0; answers DLGC_...
    WM_KEYDOWN = 256, WM_KEYUP = 257, // wParam VK_..., lParam repeat count; bit 29 Alt held, bit 30 was down, bit 31 up
    WM_CHAR = 258,    // wParam one UTF-16 unit
    WM_SYSKEYDOWN = 260, WM_SYSKEYUP = 261, WM_SYSCHAR = 262, // the same with Alt held
    WM_INITDIALOG = 272, // wParam the control that will get the focus, lParam the caller's data; non-zero = focus by default
    WM_COMMAND = 273, // wParam id | notification << 16, lParam the control; menu: notification 0, accelerator 1, both lParam 0
    WM_SYSCOMMAND = 274, // wParam SC_...
    WM_TIMER = 275,   // wParam the timer's id
    WM_HSCROLL = 276, WM_VSCROLL = 277, // wParam SB_... | position << 16, lParam the scroll bar control or 0
    WM_INITMENU = 278, // wParam the menu bar
    WM_INITMENUPOPUP = 279, // wParam the popup, lParam its position in the parent, system menu << 16
    WM_LISTSCROLL = 280, // a list box scrolls by itself while the mouse drags outside
    WM_TELLING = 283, // wParam the notification that this control is about to send its parent: for classes built on it
    WM_MENUSELECT = 287, // wParam id or position of a popup | MF_... << 16, lParam the menu; 0xFFFF << 16 and 0 = closed
    WM_CTLCOLORMSGBOX = 306, WM_CTLCOLOREDIT = 307, WM_CTLCOLORLISTBOX = 308, WM_CTLCOLORBTN = 309, // wParam device,
    WM_CTLCOLORDLG = 310, WM_CTLCOLORSCROLLBAR = 311, WM_CTLCOLORSTATIC = 312, // lParam control; answers a brush or 0
    WM_MOUSEMOVE = 512, // wParam MK_..., lParam position in the client area (PointOf); so for all mouse messages
    WM_LBUTTONDOWN = 513, WM_LBUTTONUP = 514, WM_LBUTTONDBLCLK = 515,
    WM_RBUTTONDOWN = 516, WM_RBUTTONUP = 517, WM_RBUTTONDBLCLK = 518,
    WM_MBUTTONDOWN = 519, WM_MBUTTONUP = 520, WM_MBUTTONDBLCLK = 521,
    WM_MOUSEWHEEL = 522, // wParam MK_... | steps of 120 << 16, up counts positive; left alone it scrolls the window by lines
    WM_MOUSEHWHEEL = 526, // the same sideways, right counts positive
    WM_CUT = 768, WM_COPY = 769, WM_PASTE = 770, WM_CLEAR = 771, WM_UNDO = 772,
    WM_RENDERFORMAT = 773, WM_RENDERALLFORMATS = 774, WM_DESTROYCLIPBOARD = 775,
    WM_QUERYNEWPALETTE = 783, WM_PALETTECHANGED = 785, // never sent: colours are true
    WM_USER = 1024,
};
// clang-format on

enum : int { SIZE_RESTORED = 0, SIZE_MINIMIZED = 1, SIZE_MAXIMIZED = 2 };
enum : int {
    SC_MINIMIZE = 0xF020,
    SC_MAXIMIZE = 0xF030,
    SC_CLOSE = 0xF060,
    SC_KEYMENU = 0xF100,
    SC_RESTORE = 0xF120
};
enum : int {
    SB_LINEUP = 0,
    SB_LINEDOWN = 1,
    SB_PAGEUP = 2,
    SB_PAGEDOWN = 3,
    SB_THUMBPOSITION = 4,
    SB_THUMBTRACK = 5,
    SB_TOP = 6,
    SB_BOTTOM = 7,
    SB_ENDSCROLL = 8
};
enum : int {
    DLGC_WANTARROWS = 1,
    DLGC_WANTTAB = 2,
    DLGC_WANTALLKEYS = 4,
    DLGC_HASSETSEL = 8,
    DLGC_DEFPUSHBUTTON = 0x10,
    DLGC_UNDEFPUSHBUTTON = 0x20,
    DLGC_RADIOBUTTON = 0x40,
    DLGC_WANTCHARS = 0x80,
    DLGC_STATIC = 0x100,
    DLGC_BUTTON = 0x2000
};
enum : int { MK_LBUTTON = 1, MK_RBUTTON = 2, MK_SHIFT = 4, MK_CONTROL = 8, MK_MBUTTON = 16 };

// 16-bit halves of the low 32 bits.
constexpr int LoWord(std::intptr_t value) { return static_cast<int>(value & 0xFFFF); }
constexpr int HiWord(std::intptr_t value) { return static_cast<int>((value >> 16) & 0xFFFF); }
constexpr std::intptr_t MakeLong(int low, int high) {
    return static_cast<std::intptr_t>((static_cast<std::uint32_t>(high) & 0xFFFF) << 16 |
                                      (static_cast<std::uint32_t>(low) & 0xFFFF));
}
constexpr Point PointOf(LParam lParam) {
    return {static_cast<std::int16_t>(LoWord(lParam)), static_cast<std::int16_t>(HiWord(lParam))};
}

// ---- sending ----

// A direct call of the window's procedure.
LResult Window_SendMessage(Window window, unsigned message, WParam wParam = 0, LParam lParam = 0);
// First in, first out. False for a window that doesn't exist.
bool Window_PostMessage(Window window, unsigned message, WParam wParam = 0, LParam lParam = 0);
void Window_SendCommand(Window parent, int id, int notification, Window control);  // WM_COMMAND
// WM_QUIT: the loops end, inner ones first.
void Message_PostQuit(int exit_code);

// ---- the loop ----

struct Message {
    Window window = nullptr;
    unsigned message = 0;
    WParam wParam = 0;
    LParam lParam = 0;
    Point point;          // the cursor on the screen
    unsigned serial = 0;  // the key press that Message_Translate turns into characters
};

// Waits for the next message; false on WM_QUIT.
bool Message_Get(Message& message);
// The next message without waiting, removed; of one window and its children when given. An inner loop that
// gets WM_QUIT this way must post it again.
bool Message_Peek(Message& message, Window window = nullptr);
bool Message_IsWaiting(Window window, unsigned number);  // still queued? Nothing is removed
// Serves the keys of modeless and modal dialogs (Tab, arrows, Enter, Esc, marked letters): true when taken.
bool Message_IsDialog(const Message& message);
bool Message_IsDialog(Window dialog, const Message& message);
void Message_Translate(const Message& message);
LResult Message_Dispatch(const Message& message);
// All of it for one message, without accelerators: what inner loops do.
void Message_Process(const Message& message);

// ---- hooks ----

// Called for every keyboard or mouse message before it is handled, peeked or got; all are asked, the last one
// set first. Answering true swallows the message.
enum class Hook { Keyboard, Mouse };
using HookProc = std::function<bool(const Message& message)>;
int Hook_Set(Hook kind, HookProc procedure);  // a token for Hook_Remove, never 0
void Hook_Remove(int token);
