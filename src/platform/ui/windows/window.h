#pragma once
// Windows behind handles: classes, creating, showing, placing, asking, painting on time.
//
// A handle is a number in a pointer's clothes. None is nullptr; the handle of a destroyed window stays
// invalid for good. Every function takes such handles too: it does nothing and answers 0, none or empty.

#include <climits>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "platform/ui/drawing/geometry.h"

using Window = struct WindowHandle*;
using Menu = struct MenuHandle*;
using Cursor = int;  // see cursor.h

// What travels with messages and lies in window slots: numbers, handles, pointers. See message.h.
using WParam = std::intptr_t;
using LParam = std::intptr_t;
using LResult = std::intptr_t;
using WindowProc = LResult (*)(Window window, unsigned message, WParam wParam, LParam lParam);

template <typename T>
LParam AsParam(T* pointer) {
    return reinterpret_cast<LParam>(pointer);
}
template <typename T>
T* FromParam(LParam value) {
    return reinterpret_cast<T*>(value);
}

// ---- classes ----

enum : unsigned {
    CS_VREDRAW = 1,
    CS_HREDRAW = 2,  // a new height or width repaints all
    CS_DBLCLKS = 8,  // double clicks arrive as such, not as a second press
    CS_PARENTDC = 0x80,
    CS_BYTEALIGNCLIENT = 0x1000,
    CS_GLOBALCLASS = 0x4000,  // accepted, no effect
};

// Backgrounds: a system colour's index + 1, or one of these.
enum : int {
    BACKGROUND_NONE = 0,
    BACKGROUND_WHITE = -1,
    BACKGROUND_SCROLLBAR = 1,
    BACKGROUND_WINDOW = 6,
    BACKGROUND_FACE = 16
};

struct WindowClass {
    std::string name;  // compared without regard to case
    unsigned style = 0;
    std::string icon;  // name of a picture among the resources
    Cursor cursor = 0;
    int background = BACKGROUND_NONE;
    WindowProc procedure = nullptr;
};
// Both harmless when repeated. The answer is a token, never 0.
int RegisterClass(const WindowClass& description);

// A class on top of another one, most often a standard control: its procedure comes first and hands on what
// it does not handle to SuperClass_WndProc. A window's own data lies in slots from
// SuperClass_WindowDataOffset on (slots 0 to 19 from there), and starts at 0.
int SuperClass_Register(std::string_view name, std::string_view base, WindowProc procedure);
LResult SuperClass_WndProc(int id, Window window, unsigned message, WParam wParam, LParam lParam);
int SuperClass_WindowDataOffset(int id);

// ---- slots ----

enum : int { SLOT_RECORD = 0, SLOT_PROCEDURE = 4, SLOT_DIALOG_RECORD = 30, SLOT_USER = -21 };
// Every slot holds a number or a pointer and starts at 0. A window's own class uses 0 to 30.
LParam Window_GetLong(Window window, int index);
LParam Window_SetLong(Window window, int index, LParam value);  // answers the old value
// The procedure that gets the window's messages. Replace it, call the old one for what you leave alone.
WindowProc Window_SetProcedure(Window window, WindowProc procedure);
LResult Window_CallProcedure(WindowProc procedure, Window window, unsigned message, WParam wParam,
                             LParam lParam);
// What windows do when their own procedure leaves a message alone.
LResult Window_DefProc(Window window, unsigned message, WParam wParam, LParam lParam);

// ---- creating and destroying ----

// clang-format off
enum : unsigned {
    WS_POPUP = 0x80000000, WS_CHILD = 0x40000000, WS_MINIMIZE = 0x20000000, WS_VISIBLE = 0x10000000,
    WS_DISABLED = 0x08000000, WS_CLIPSIBLINGS = 0x04000000, WS_CLIPCHILDREN = 0x02000000, WS_MAXIMIZE = 0x01000000,
    WS_CAPTION = 0x00C00000, WS_BORDER = 0x00800000, WS_DLGFRAME = 0x00400000,
    WS_VSCROLL = 0x00200000, WS_HSCROLL = 0x00100000, WS_SYSMENU = 0x00080000, WS_THICKFRAME = 0x00040000,
    WS_MINIMIZEBOX = 0x00020000, WS_MAXIMIZEBOX = 0x00010000,  // of top-level windows
    WS_GROUP = 0x00020000, WS_TABSTOP = 0x00010000,            // of controls
    WS_OVERLAPPEDWINDOW = 0x00CF0000,
    WS_EX_TRANSPARENT = 0x20,
};
// clang-format on
inline constexpr int DEFAULT_POSITION = INT_MIN;  // as x, y, width or height: let the desktop choose

// A child's id or a top-level window's menu bar.
struct MenuOrId {
    MenuOrId(int id) : value(id) {}
    MenuOrId(Menu menu) : value(reinterpret_cast<std::intptr_t>(menu)) {}
    std::intptr_t value;
};

// What WM_NCCREATE and WM_CREATE carry in lParam (FromParam<const CreateInfo>).
struct CreateInfo {
    LParam parameter;  // the caller's
    int id;
    Window parent;
    unsigned style;
    unsigned ex_style;
    std::string_view class_name;
    std::u16string_view title;
    Rect place;
};

// Sends WM_NCCREATE (0 refuses), WM_CREATE (-1 refuses), then WM_SIZE. A window that moves itself in
// WM_CREATE stays there. None when refused or the class is unknown. An error raised in them destroys the
// half-made window and is raised again here.
Window Window_CreateEx(unsigned ex_style, std::string_view class_name, std::u16string_view title,
                       unsigned style, int x, int y, int width, int height, Window parent,
                       MenuOrId menu_or_id, LParam parameter = 0);
// WM_DESTROY reaches the window before its children, which still answer then; WM_NCDESTROY comes last,
// children first. Timers, capture and focus of the windows end with them.
void Window_Destroy(Window window);

// ---- showing and placing ----

enum : int {
    SW_HIDE = 0,
    SW_NORMAL = 1,
    SW_MINIMIZE = 2,
    SW_MAXIMIZE = 3,
    SW_SHOWNOACTIVATE = 4,
    SW_SHOW = 5,
    SW_RESTORE = 9
};
void Window_Show(Window window, int how = SW_SHOW);
void Window_Hide(Window window);
bool Window_IsVisible(Window window);  // it and all its parents
bool Window_IsMinimized(Window window);
bool Window_IsMaximized(Window window);
// In the parent's client coordinates, or the desktop's for a top-level window. The outer frame counts.
void Window_Move(Window window, int x, int y, int width, int height, bool repaint = true);
void Window_MoveTo(Window window, int x, int y);
void Window_Resize(Window window, int width, int height);
void Window_BringToTop(Window window);

void Window_Enable(Window window, bool on);
bool Window_IsEnabled(Window window);
bool Window_Is(Window window);  // does it still exist

void Window_SetText(Window window, std::u16string_view text);
std::u16string Window_GetText(Window window);
// "#A" in its text becomes the program's name; in a dialog's controls too.
void Window_ReplaceTextTokens(Window window);

unsigned Window_Style(Window window);
void Window_SetStyle(Window window, unsigned style);
int Window_Id(Window window);
const std::string& Window_ClassName(Window window);

// The outer frame on the screen, without the title bar that the desktop adds. A maximised window reports 4
// pixels more on each side than the desktop has, a minimised one lies far outside it.
Rect Window_Rect(Window window);
Rect Window_ClientRect(Window window);  // from 0, 0
Rect Window_DesktopRect();              // the part that windows may cover
Point Window_ToScreen(Window window, Point client);
Point Window_ToClient(Window window, Point screen);
// From one window's client coordinates to another's; none = the screen.
Point Window_MapPoint(Window from, Window to, Point point);
Rect Window_MapRect(Window from, Window to, const Rect& rect);

// ---- relatives ----

Window Window_Parent(Window window);                 // a top-level window's is its owner
bool Window_IsChild(Window parent, Window window);   // at any depth
std::vector<Window> Window_Children(Window window);  // in the order of creation
Window Window_Item(Window parent, int id);           // a child by its id
Window Window_TopLevel(Window window);
Window Window_ChildAt(Window parent, Point client);  // a visible child, or the parent itself, or none
Window Window_LastActivePopup(Window owner);         // the owner itself when it has none
Window Window_Active();
bool Task_IsActive();  // is a window of this program the active one

void SetGlobalWnd(Window window);  // the program's main window
Window GlobalWnd();

// ---- painting on time ----

void Window_Invalidate(Window window, bool erase = true);
void Window_InvalidateRect(Window window, const Rect& rect, bool erase = true);
void Window_Validate(Window window);
void Window_Update(Window window);  // paints at once what is invalid
// The mouse reaches what lies below the child window, as if it weren't there.
void Window_PassMouse(Window window);
// Moves the painted bits (of the rectangle) and invalidates what is uncovered.
void ScrollWindow(Window window, int dx, int dy);
void ScrollWindow(Window window, int dx, int dy, const Rect& rect);

// While painting is held back, windows are only validated and clicks on views ignored. The calls nest.
void Paint_Disallow();
void Paint_Allow();
bool Paint_Allowed();
// Was painting held back since this was last asked? The main loop then repaints everything.
bool Paint_WasDisallowed();
class PaintHold {
  public:
    PaintHold() { Paint_Disallow(); }
    ~PaintHold() { Paint_Allow(); }
    PaintHold(const PaintHold&) = delete;
    PaintHold& operator=(const PaintHold&) = delete;
};
