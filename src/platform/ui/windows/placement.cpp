// Where windows are, how big, and whether they show. Our rectangles count; Qt's widgets follow them. Only for
// a top-level window the desktop has the last word.

#include <QDialog>
#include <QGuiApplication>
#include <QScreen>
#include <QWindow>
#include <algorithm>

#include "platform/ui/internal/painting.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/desktop_place.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/size_limits.h"

namespace {

constexpr int MinimizedPlace = -32000;

// Only the top-level window's frame is asked for its screen, so a child climbs to it first. With
// no record or no frame the primary screen serves.
QScreen* ScreenOf(const WindowRecord* record) {
    while (record && record->parent) record = record->parent;
    QScreen* screen = record && record->frame ? record->frame->screen() : nullptr;
    return screen ? screen : QGuiApplication::primaryScreen();
}

Size ClientSize(const WindowRecord& record) {
    return record.widget ? Size{record.widget->width(), record.widget->height()} : Size{};
}

void TellSize(WindowRecord& record, int kind) {
    const Size size = ClientSize(record);
    Window_SendMessage(record.handle, WM_SIZE, kind, MakeLong(size.cx, size.cy));
}

// Decides whether the record takes the size that the screen allowed or keeps the one that was
// asked for; see Window_Move and Placement_Changed.
bool IsResizable(const WindowRecord& record) { return record.style & (WS_THICKFRAME | WS_MAXIMIZEBOX); }

void SetVisible(WindowRecord& record, bool on) {
    record.style = on ? record.style | WS_VISIBLE : record.style & ~WS_VISIBLE;
}

// A child that appears has to be painted; what it covered or uncovers is Qt's business.
void ShowChild(WindowRecord& record, bool on) {
    if (bool(record.style & WS_VISIBLE) == on) return;
    // Before the style changes, and thus before the checks below: losing the focus may run
    // handlers that destroy the window.
    if (!on) Focus_LeaveWindow(record);
    if (record.destroying || !record.frame) return;
    // Sent while WS_VISIBLE still has its old value, so a handler that asks gets the state before
    // the change.
    Window_SendMessage(record.handle, WM_SHOWWINDOW, on);
    if (record.destroying || !record.frame) return;
    SetVisible(record, on);
    CallQt([&] { record.frame->setVisible(on); });
}

// Each message sent here may destroy the window, so `destroying` and the frame are checked again
// before the frame is used.
void ShowTop(WindowRecord& record, int how) {
    const bool visible = record.style & WS_VISIBLE;
    if (how == SW_HIDE) {
        if (!visible) return;
        Window_SendMessage(record.handle, WM_SHOWWINDOW, 0);
        Focus_LeaveWindow(record);
        if (record.destroying || !record.frame) return;
        SetVisible(record, false);
        CallQt([&] { record.frame->hide(); });
        return;
    }
    if (!visible) {
        Window_SendMessage(record.handle, WM_SHOWWINDOW, 1);
        if (record.destroying || !record.frame) return;
        // Must precede Paint_UpdateTree, as Window_Update does nothing for a window without
        // WS_VISIBLE.
        SetVisible(record, true);
        Paint_UpdateTree(record);  // the first picture on the screen is a whole one
        if (record.destroying || !record.frame) return;
    }
    const bool takes_focus =
        how != SW_SHOWNOACTIVATE && how != SW_MINIMIZE && record.frame->windowType() != Qt::ToolTip;
    // Qt reads this attribute when it shows the window, so it is set first, and set anew each time
    // because `how` may differ.
    record.frame->setAttribute(Qt::WA_ShowWithoutActivating, !takes_focus);
    CallQt([&] {
        switch (how) {
            case SW_MAXIMIZE: record.frame->showMaximized(); break;
            case SW_MINIMIZE: record.frame->showMinimized(); break;
            case SW_NORMAL:
            case SW_RESTORE: record.frame->showNormal(); break;
            default: record.frame->show(); break;
        }
        if (takes_focus) record.frame->activateWindow();
        if (const WindowRecord* focus = Window_Record(Focus_Get())) Frame_BringIntoSight(*focus);
    });
    if (takes_focus && !record.destroying) Focus_Activate(&record);
}

}  // namespace

void Window_Show(Window window, int how) {
    WindowRecord* record = Window_Record(window);
    if (!record || !record->frame) return;
    if (record->isChild())
        ShowChild(*record, how != SW_HIDE);
    else
        ShowTop(*record, how);
}

void Window_Hide(Window window) { Window_Show(window, SW_HIDE); }

// The window and all its parents need WS_VISIBLE: a child with the style in a hidden parent is not
// visible. A minimized window still counts as visible, as its style stays.
bool Window_IsVisible(Window window) {
    const WindowRecord* record = Window_Record(window);
    if (!record) return false;
    for (; record; record = record->parent)
        if (!(record->style & WS_VISIBLE)) return false;
    return true;
}

bool Window_IsMinimized(Window window) {
    const WindowRecord* record = Window_Record(window);
    return record && !record->isChild() && record->frame && record->frame->isMinimized();
}

bool Window_IsMaximized(Window window) {
    const WindowRecord* record = Window_Record(window);
    return record && !record->isChild() && record->frame && record->frame->isMaximized();
}

void Window_SetMinimumSize(Window window, Size size) {
    const WindowRecord* record = Window_Record(window);
    if (!record || !record->frame) return;
    // With room for 1000x700, a wish for 1200x600 becomes 1000x600.
    const Size room = Frame_LargestWindow();
    CallQt([&] { record->frame->setMinimumSize(std::min(size.cx, room.cx), std::min(size.cy, room.cy)); });
}

// The place passes through three hands: the window may change it, the screen may limit it, then
// Qt's frame gets it. WM_SIZE and WM_MOVE follow only for what really changed.
void Window_Move(Window window, int x, int y, int width, int height, bool repaint) {
    WindowRecord* record = Window_Record(window);
    if (!record || !record->frame) return;
    Rect place{x, y, x + std::max(width, 0), y + std::max(height, 0)};
    // The handler gets the address of `place`, so what it writes there is what is used from here
    // on.
    Window_SendMessage(window, WM_WINDOWPOSCHANGING, 0, AsParam(&place));
    if (record->destroying || !record->frame) return;
    const Rect before = record->place;
    const Size client_before = ClientSize(*record);
    const Rect shown = record->isChild() ? place : Frame_KeepOnScreen(*record, place);
    place = place.moved(shown.left - place.left, shown.top - place.top);
    // A window of fixed size remembers the size that was asked for, even when the screen cuts it:
    // asked for 600x900 and shown at 600x700, it records 900, a resizable one 700. Both record the
    // corner that is shown.
    record->place = IsResizable(*record) ? shown : place;
    CallQt([&] {
        // Before setGeometry, since the fixed size of an earlier move would otherwise limit the
        // new one.
        if (!record->isChild() && !IsResizable(*record))
            record->frame->setFixedSize(shown.width(), shown.height());
        record->frame->setGeometry(ToQt(shown));
        Frame_PlaceClient(*record);
    });
    if (record->destroying) return;
    // A window of the program's own that never had a place or a surface gets its first WM_SIZE
    // even if the client size happens to be the same.
    const bool first = record->type && !record->surface && before.empty();
    if (first || ClientSize(*record) != client_before) {
        // The invalid region is brought up to date before the WM_SIZE handler runs, which may
        // paint at once.
        Paint_Resize(*record);
        TellSize(*record, SIZE_RESTORED);
    }
    if (!record->destroying && (before.left != place.left || before.top != place.top))
        Window_SendMessage(window, WM_MOVE, 0, MakeLong(place.left, place.top));
    if (repaint && !record->destroying && record->isControl() && record->widget) record->widget->update();
}

void Window_MoveTo(Window window, int x, int y) {
    if (const WindowRecord* record = Window_Record(window))
        Window_Move(window, x, y, record->place.width(), record->place.height());
}

void Window_Resize(Window window, int width, int height) {
    if (const WindowRecord* record = Window_Record(window))
        Window_Move(window, record->place.left, record->place.top, width, height);
}

// For a client area that changes within its frame: the recorded place stays, and WM_SIZE is sent
// only if the size differs.
void Placement_ClientChanged(WindowRecord& record) {
    const Size before = ClientSize(record);
    Frame_PlaceClient(record);
    if (ClientSize(record) == before) return;
    Paint_Resize(record);
    TellSize(record, SIZE_RESTORED);
}

// The way back from Window_Move: the frame already has its new place, so only the record, the
// client area and the handlers catch up. A fixed dialog of 600x400 that is now at 50,30 with
// 600x300 is recorded at 50,30 with 600x400.
void Placement_Changed(WindowRecord& record, const Rect& place, int kind) {
    const Rect before = record.place;
    // A dialog that is cut to the screen still has the size that it was given, for whoever makes it smaller.
    record.place =
        IsResizable(record) ? place : before.moved(place.left - before.left, place.top - before.top);
    const Size client_before = ClientSize(record);
    Frame_PlaceClient(record);
    if (ClientSize(record) != client_before) {
        Paint_Resize(record);
        TellSize(record, kind);
        if (!record.destroying && record.style & WS_VISIBLE)
            Paint_UpdateTree(record);  // Qt shows it right after this
    }
    if (!record.destroying && (before.left != place.left || before.top != place.top))
        Window_SendMessage(record.handle, WM_MOVE, 0, MakeLong(place.left, place.top));
}

void Window_BringToTop(Window window) {
    WindowRecord* record = Window_Record(window);
    if (!record || !record->frame) return;
    CallQt([&] {
        record->frame->raise();
        // A child or a hidden window is only raised; activation is for visible top-level ones.
        if (!record->isChild() && record->style & WS_VISIBLE) record->frame->activateWindow();
    });
    if (!record->isChild() && record->style & WS_VISIBLE) Focus_Activate(record);
}

// In screen coordinates, whatever the window is. Minimized and maximized come first, because the
// recorded place doesn't describe those states.
Rect Window_Rect(Window window) {
    const WindowRecord* record = Window_Record(window);
    if (!record || !record->frame) return {};
    if (Window_IsMinimized(window))
        return {MinimizedPlace, MinimizedPlace, MinimizedPlace + 160, MinimizedPlace + 24};
    if (Window_IsMaximized(window)) return FromQt(ScreenOf(record)->availableGeometry()).grown(4, 4);
    // Qt knows where its dialog is; frameGeometry includes the desktop's frame.
    if (const auto* dialog = qobject_cast<const QDialog*>(record->frame.data()))
        return FromQt(dialog->frameGeometry());
    if (!record->isChild()) return record->place;
    // A child's recorded place is relative to its parent, so Qt supplies the corner on the screen
    // and the record just the size.
    const QPoint origin = record->frame->mapToGlobal(QPoint(0, 0));
    return {origin.x(), origin.y(), origin.x() + record->place.width(), origin.y() + record->place.height()};
}

Rect Window_ClientRect(Window window) {
    const WindowRecord* record = Window_Record(window);
    if (!record) return {};
    const Size size = ClientSize(*record);
    return {0, 0, size.cx, size.cy};
}

Rect Window_DesktopRect() {
    // Screens can only be asked for once the Qt application exists. Without a main window,
    // ScreenOf falls back to the primary one.
    Ui_Initialize();
    return FromQt(ScreenOf(Window_Record(GlobalWnd()))->availableGeometry());
}

Rect Window_OnDesktop(const Rect& place) {
    const Rect desktop = Window_DesktopRect();
    // Cutting the size first keeps the upper limits below from falling under the lower ones, which
    // std::clamp requires. On a desktop from 0 to 1000, a place at 900 that is 300 wide moves to
    // 700.
    const int width = std::min(place.width(), desktop.width()),
              height = std::min(place.height(), desktop.height());
    return Rect{0, 0, width, height}.moved(std::clamp(place.left, desktop.left, desktop.right - width),
                                           std::clamp(place.top, desktop.top, desktop.bottom - height));
}

Point Window_ToScreen(Window window, Point client) { return Window_MapPoint(window, nullptr, client); }
Point Window_ToClient(Window window, Point screen) { return Window_MapPoint(nullptr, window, screen); }

// Goes by way of the screen. A null window stands for the screen itself: handle counts start at 1,
// so null finds no record and that step is left out.
Point Window_MapPoint(Window from, Window to, Point point) {
    QPoint p(point.x, point.y);
    if (const WindowRecord* record = Window_Record(from); record && record->widget)
        p = record->widget->mapToGlobal(p);
    if (const WindowRecord* record = Window_Record(to); record && record->widget)
        p = record->widget->mapFromGlobal(p);
    return {p.x(), p.y()};
}

// Only the corner is mapped; width and height carry over as they are.
Rect Window_MapRect(Window from, Window to, const Rect& rect) {
    const Point corner = Window_MapPoint(from, to, {rect.left, rect.top});
    return {corner.x, corner.y, corner.x + rect.width(), corner.y + rect.height()};
}

Window Window_ChildAt(Window parent, Point client) {
    const WindowRecord* record = Window_Record(parent);
    if (!record || !Window_ClientRect(parent).contains(client)) return nullptr;
    // From the back, so that of overlapping children the last in the list wins. It looks one level
    // deep: for a grandchild the answer is the child that holds it. A point on no visible child
    // gives the parent, one outside the client area null.
    for (auto child = record->children.rbegin(); child != record->children.rend(); ++child)
        if ((*child)->style & WS_VISIBLE && (*child)->place.contains(client)) return (*child)->handle;
    return parent;
}
