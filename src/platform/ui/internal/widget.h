#pragma once
// The inside of a window: its record, its Qt widget, and the road that input takes between them. Only for
// src/platform/ui.
//
// A control class is a WindowProc like any other, plus a factory for its Qt widget:
//
//   class EditWidget : public QLineEdit { ... };          // state of the control lives here
//   LResult Edit_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
//       auto* edit = Widget_As<EditWidget>(window);
//       switch (message) {
//           case EM_LIMITTEXT: edit->setMaxLength(int(wParam)); return 0;
//       }
//       return Control_DefProc(window, message, wParam, lParam);
//   }
//   Control_RegisterClass({.name = "EDIT", .cursor = CURSOR_IBEAM, .procedure = Edit_WndProc},
//                         [](WindowRecord& record, QWidget* parent) -> QWidget* {
//                             return new EditWidget(record, parent);
//                         });
//
// Input. Keys and mouse events that Qt would give to the widget (or to a widget inside it, but not to its
// scroll bars) are taken away, queued as messages and dispatched to the window's procedure, so that
// superclasses and dialogs come first. What arrives in Control_DefProc nobody took: it makes a Qt event from
// the message and gives it to the widget. Characters come as WM_CHAR only, input methods' finished texts too;
// WM_KEYDOWN hands on keys without a character. The wheel goes straight to the widget; what it leaves alone
// scrolls the window around it.
//
// Notifications. A widget tells its parent with Control_Notify from its Qt signals. Handlers may raise
// errors, open dialogs and destroy the control: its widget lives until Qt has returned, its handle does not.
//
// Exceptions never cross Qt. Wherever Qt calls us and we may call a procedure, wrap it in CalledByQt;
// wherever we call Qt and it may call us back, wrap it in CallQt: it raises again what CalledByQt caught
// meanwhile.

#include <QPointer>
#include <QRegion>
#include <QWidget>
#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <utility>
#include <vector>

#include "platform/base/errors/kept_error.h"
#include "platform/ui/internal/surface.h"
#include "platform/ui/windows/window.h"

struct ControlState;  // see controls.h in this folder
struct WindowRecord;
using WidgetFactory = QWidget* (*)(WindowRecord& record, QWidget* parent);

struct ClassRecord {
    int id = 0;
    WindowClass description;
    WidgetFactory make = nullptr;       // none: the window paints itself on its surface
    const ClassRecord* base = nullptr;  // of a superclass
    int own_data = 0;                   // first slot free for a superclass of this class
};

struct WindowRecord {
    Window handle = nullptr;
    const ClassRecord* type = nullptr;
    WindowProc procedure = nullptr;
    WindowRecord* parent = nullptr;       // of a child
    WindowRecord* owner = nullptr;        // of a top-level window
    std::vector<WindowRecord*> children;  // child windows, oldest first; later ones lie on top
    unsigned style = 0;                   // WS_VISIBLE and WS_DISABLED follow Show and Enable
    unsigned ex_style = 0;
    int id = 0;
    Menu menu = nullptr;
    Rect place;  // outer frame in the parent's client coordinates, on the desktop for a top-level window
    std::u16string text;
    std::intptr_t font = 0;            // what WM_SETFONT gave: a Font
    QPointer<QWidget> widget;          // the client area
    QPointer<QWidget> frame;           // all of it; the same widget for children without a border
    std::unique_ptr<Surface> surface;  // what it shows, where no Qt widget paints
    QRegion invalid;                   // of the client area
    bool erase = false;                // the invalid part needs its background
    bool paint_taken = false;          // somebody began to paint since WM_PAINT was sent
    bool native_input = false;         // Qt serves it itself: one of Qt's own dialogs
    bool destroying = false;
    Window last_focus = nullptr;  // of a top-level window: what had the focus when it was last active
    int qt_depth = 0;             // calls into Qt that were running when it was made
    std::shared_ptr<struct DialogState> dialog;  // of a dialog
    LParam user = 0;
    std::vector<LParam> data;               // Window_GetLong
    std::shared_ptr<ControlState> control;  // of a standard control

    bool isChild() const { return style & WS_CHILD; }
    bool isControl() const { return type && type->make; }
};

// The record of a living window, else null. The record itself stays until the main loop has the word again,
// so it may be read after a message was sent; what it says about a destroyed window no longer counts.
WindowRecord* Window_Record(Window window);
// The window whose widget this is or that holds it. Null for Qt's own dialogs and menus.
WindowRecord* Widget_Record(const QWidget* widget);
// The widget of a control class, or null when the window is gone.
template <typename T>
T* Widget_As(Window window) {
    const WindowRecord* record = Window_Record(window);
    return record ? static_cast<T*>(record->widget.data()) : nullptr;
}

// ---- control classes ----

int Control_RegisterClass(const WindowClass& description, WidgetFactory make);
// Font, enabling, focus and all input for a Qt widget. What it has nothing for goes to Window_DefProc.
LResult Control_DefProc(Window window, unsigned message, WParam wParam, LParam lParam);
// Sends WM_TELLING to the control and WM_COMMAND to the parent.
void Control_SendNotice(Window control, int notification);
// The same for Qt signals: errors are kept for who called Qt.
void Control_Notify(Window control, int notification) noexcept;
// Gives the widget a key as the user would: press (with its text) or release.
void Control_GiveKey(Window control, bool press, int virtual_key, const QString& text = {});
// Gives a widget that lies inside another control (the edit of a combo box) a window of its own. Its class
// needs no factory call: the widget is there already.
Window Control_Adopt(Window parent, QWidget* inner, std::string_view class_name, int id);

// ---- exceptions and Qt ----

extern int Qt_Depth;  // calls into Qt that are running

template <typename F>
void CalledByQt(F&& call) noexcept {
    std::exception_ptr earlier = Exception_SetAside();  // not this handler's business
    try {
        call();
    } catch (...) {
        Exception_Keep();
    }
    if (earlier) Exception_PutBack(std::move(earlier));
}
template <typename F>
auto CallQt(F&& call) {
    struct Depth {
        Depth() { ++Qt_Depth; }
        ~Depth() { --Qt_Depth; }
    };
    if constexpr (std::is_void_v<decltype(call())>) {
        {
            Depth depth;
            call();
        }
        Exception_RaiseKept();
    } else {
        auto result = [&] {
            Depth depth;
            return call();
        }();
        Exception_RaiseKept();
        return result;
    }
}

// ---- modal loops ----

// Shows one of Qt's own dialogs and serves all messages until it closes. Other windows take no input
// meanwhile; the focus returns afterwards. Answers the dialog's result.
int Modal_Run(class QDialog& dialog, Window owner);
// Serves messages until `done` says so, or the program quits or is terminated (false).
bool Modal_Loop(const std::function<bool()>& done);
