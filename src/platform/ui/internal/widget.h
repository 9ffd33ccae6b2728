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
//                         [](WindowRecord& record, QWidget* parent) -> QWidget* { return new EditWidget(record, parent); });
//
// Input. Keys and mouse events that Qt would give to the widget (or to a widget inside it, but not to its scroll bars)
// are taken away, queued as messages and dispatched to the window's procedure, so that superclasses and dialogs come
// first. What arrives in Control_DefProc nobody took: it makes a Qt event from the message and gives it to the widget.
// Characters come as WM_CHAR only, input methods' finished texts too; WM_KEYDOWN hands on keys without a character.
//
// Notifications. A widget tells its parent with Control_Notify from its Qt signals. Handlers may raise errors, open
// dialogs and destroy the control: signal handlers of Qt must not touch `this` after it.
//
// Exceptions never cross Qt. Wherever Qt calls us and we may call a procedure, wrap it in CalledByQt; wherever we
// call Qt and it may call us back, wrap it in CallQt: it raises again what CalledByQt caught meanwhile.

#include <exception>
#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include <QPointer>
#include <QRegion>
#include <QWidget>

#include "platform/ui/internal/surface.h"
#include "platform/ui/window.h"

struct WindowRecord;
using WidgetFactory = QWidget* (*)(WindowRecord& record, QWidget* parent);

struct ClassRecord {
    int id = 0;
    WindowClass description;
    WidgetFactory make = nullptr;       // none: the window paints itself on its surface
    const ClassRecord* base = nullptr;  // of a superclass
    int own_data = 0;                   // first slot free for a superclass of this class
    std::vector<LParam> shared;         // Class_GetLong
};

struct WindowRecord {
    Window handle = nullptr;
    const ClassRecord* type = nullptr;
    WindowProc procedure = nullptr;
    WindowRecord* parent = nullptr;  // owner of a top-level window
    std::vector<WindowRecord*> children;
    unsigned style = 0;
    unsigned ex_style = 0;
    int id = 0;
    Menu menu = nullptr;
    Rect place;           // outer frame in the parent's client coordinates, on the desktop for a top-level window
    std::u16string text;
    std::intptr_t font = 0;  // what WM_SETFONT gave
    QPointer<QWidget> widget;  // the client area
    QPointer<QWidget> frame;   // all of it; the same widget unless there is a menu bar or a border
    QRegion invalid;      // of the client area
    bool erase = false;   // the invalid part needs its background
    std::unique_ptr<Surface> surface;  // what it shows, where no Qt widget paints
    bool destroying = false;
    std::vector<LParam> data;  // Window_GetLong
    LParam user = 0;

    bool isChild() const { return style & WS_CHILD; }
};

// The record of a living window, else null.
WindowRecord* Window_Record(Window window);
// The window whose widget this is or that holds it. Null for Qt's own dialogs and menus.
WindowRecord* Widget_Record(const QWidget* widget);
// The widget of a control class, or null when the window is gone.
template <typename T> T* Widget_As(Window window) {
    const WindowRecord* record = Window_Record(window);
    return record ? static_cast<T*>(record->widget.data()) : nullptr;
}

// ---- control classes ----

int Control_RegisterClass(const WindowClass& description, WidgetFactory make);
// Text, font, enabling, focus and all input for a Qt widget. What it has nothing for goes to Window_DefProc.
LResult Control_DefProc(Window window, unsigned message, WParam wParam, LParam lParam);
// Sends WM_COMMAND to the parent. Call it from Qt signals: errors are kept for the pump.
void Control_Notify(Window control, int notification);
// Gives a widget that lies inside another control (the edit of a combo box) a handle of its own.
Window Control_Adopt(Window parent, QWidget* inner, std::string_view class_name, int id);

// ---- exceptions and Qt ----

void Exception_Keep();          // inside a catch: keeps it for the next CallQt or the pump
void Exception_RaiseKept();     // raises the oldest one kept, if any

template <typename F> void CalledByQt(F&& call) noexcept {
    try {
        call();
    } catch (...) {
        Exception_Keep();
    }
}
template <typename F> auto CallQt(F&& call) {
    if constexpr (std::is_void_v<decltype(call())>) {
        call();
        Exception_RaiseKept();
    } else {
        auto result = call();
        Exception_RaiseKept();
        return result;
    }
}

// ---- modal loops ----

// Shows one of Qt's own dialogs and serves all messages until it closes. Other windows take no input meanwhile; the
// focus returns afterwards. Answers the dialog's result.
int Modal_Run(class QDialog& dialog, Window owner);
// Serves messages until `done` says so or the program quits (false).
bool Modal_Loop(const std::function<bool()>& done);
