#pragma once
// What the standard controls share. Each class lives in a file of its own: edit.cpp, list_box.cpp,
// combo_box.cpp, ...

#include <QPainter>
#include <QPalette>
#include <optional>
#include <vector>

#include "platform/ui/controls/controls.h"
#include "platform/ui/internal/painting.h"
#include "platform/ui/internal/widget.h"

// Registers all standard classes. Called once, when the window system starts.
void Controls_Register();
void Edit_RegisterClass();
void ListBox_RegisterClass();
void Combo_RegisterClass();
void Button_RegisterClass();
void Static_RegisterClass();
void ScrollBar_RegisterClass();
void SizeGrip_RegisterClass();

// The colours that the parent wants for a control.
struct ControlColors {
    QColor text;                 // invalid: the desktop's
    std::optional<QColor> back;  // none: what lies behind shows through
    bool operator==(const ControlColors&) const = default;
};

// What a control keeps beside its widget. It hangs on the window's record and lives as long.
struct ControlState {
    virtual ~ControlState() = default;
    bool collecting = false;              // a message is being handled
    std::vector<int> notices;             // notifications to send when it is done
    std::optional<ControlColors> colors;  // as asked for last
};
template <typename T>
T* State_Of(Window control) {
    const WindowRecord* record = Window_Record(control);
    return record ? static_cast<T*>(record->control.get()) : nullptr;
}

bool Tooltip_IsHelp();  // the tip that shows, or is about to

// Tells the parent. What arises while Qt does what a message asked for waits until the message is done:
// handlers may then destroy the control, and their errors reach who sent the message.
void Control_Tell(Window control, int notification) noexcept;
void Control_SendNotices(Window control, const std::vector<int>& notices);
// Handles one message of a standard control.
template <typename Handle>
LResult Control_Collect(Window control, Handle&& handle) {
    ControlState* state = State_Of<ControlState>(control);
    if (!state) return handle();
    const bool outer = std::exchange(state->collecting, true);
    std::vector<int> notices = std::exchange(state->notices, {});  // of a message that is still being handled
    const auto close = [&] {
        state->collecting = outer;
        std::swap(notices, state->notices);
    };
    LResult answer = 0;
    try {
        answer = handle();
    } catch (...) {
        close();
        throw;
    }
    close();
    if (!notices.empty()) Control_SendNotices(control, notices);
    return answer;
}

// Asks the parent; none when it leaves the colours to the desktop. `message` is WM_CTLCOLOR...
std::optional<ControlColors> Control_AskColors(Window control, unsigned message);
// Asks, and gives the widget a palette to match. For the start of a paint event.
void Control_TakeColors(Window control, QWidget& widget, unsigned message);

// Gives a control without one the name that screen readers say (spoken_names.h).
void Control_TakeName(Window control);
void Control_TakeNames(Window parent);  // all in that window
// Gives the control behind a text its new name, when it had the old one.
void Control_LabelChanged(Window label, const QString& before);
void SpokenNames_Initialize();

// A line along the inside of the rectangle, as the desktop's fields have it. Unlike a pen's it also shows on
// a desktop scaled to 150 %, where a widget may begin in the middle of a pixel.
void Border_Paint(QPainter& painter, const QRect& rect, const QColor& color);
inline QColor Border_Color(const QPalette& palette, bool focus = false) {
    return focus ? palette.color(QPalette::Highlight).darker(125)
                 : palette.color(QPalette::Window).darker(140);
}

// "&" marks the next character and "&&" is one: the text as it is read.
QString Text_WithoutMarks(const QString& text);
