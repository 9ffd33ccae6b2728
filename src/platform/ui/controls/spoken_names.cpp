// What screen readers are told about controls: the names, and the roles of those that the program draws
// itself.

#include "platform/ui/controls/spoken_names.h"

#include <QAbstractButton>
#include <QAccessibleWidget>
#include <QLabel>
#include <algorithm>

#include "platform/ui/controls/tooltip.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/internal/controls.h"

namespace {

constexpr int CaptionBelow = 10000;  // from a picture button's id to that of its caption

bool IsButton(Window window) { return Window_SendMessage(window, WM_GETDLGCODE) & DLGC_BUTTON; }

// The text before a field says what belongs into it; so does a frame that begins with it, or the check box or
// radio button that it goes with.
std::u16string LabelOf(Window control) {
    const std::vector<Window> all = Window_Children(Window_Parent(control));
    const auto here = std::ranges::find(all, control);
    if (here == all.begin() || here == all.end()) return {};
    const Window label = *(here - 1);
    const auto* widget = Widget_As<QWidget>(label);
    const auto* button = qobject_cast<const QAbstractButton*>(widget);
    const bool names = qobject_cast<const QLabel*>(widget) || (button && button->isCheckable()) ||
                       (Window_ClassName(label) == "BUTTON" && (Window_Style(label) & 0xF) == BS_GROUPBOX);
    return names ? Window_GetText(label) : std::u16string();
}

std::u16string FindName(Window control) {
    const Window parent = Window_Parent(control);
    const bool button = IsButton(control);
    std::u16string name = Window_GetText(Dialog_Item(parent, Window_Id(control) + CaptionBelow));
    if (name.empty() && button) name = Tooltip_GetText(control);
    if (name.empty()) name = LabelOf(control);
    if (name.empty()) name = Tooltip_GetText(control);
    return name;
}

// A window that paints itself. Qt knows nothing about it but its place.
class DrawnControl : public QAccessibleWidget {
  public:
    DrawnControl(QWidget* widget, Window window) : QAccessibleWidget(widget), window_(window) {}

    QAccessible::Role role() const override {
        const WindowRecord* record = Window_Record(window_);
        if (record && !record->isChild()) return record->dialog ? QAccessible::Dialog : QAccessible::Window;
        return isButton() ? QAccessible::Button : QAccessible::Pane;
    }
    QAccessible::State state() const override {
        QAccessible::State state = QAccessibleWidget::state();
        if (isButton()) state.checked = Button_GetCheck(window_) != 0;
        return state;
    }
    QStringList actionNames() const override {
        QStringList names = QAccessibleWidget::actionNames();
        if (isButton()) names.prepend(pressAction());
        return names;
    }
    void doAction(const QString& action) override {
        if (action != pressAction()) return QAccessibleWidget::doAction(action);
        // Later: a click may open a dialog, and the screen reader waits for the answer.
        if (Window_IsEnabled(window_)) Window_PostMessage(window_, BM_CLICK);
    }

  private:
    bool isButton() const {
        bool button = false;
        CalledByQt([&] { button = Window_Is(window_) && IsButton(window_); });
        return button;
    }

    const Window window_;
};

QAccessibleInterface* Make(const QString&, QObject* object) {
    auto* widget = qobject_cast<QWidget*>(object);
    const WindowRecord* record = widget ? Widget_Record(widget) : nullptr;
    const bool drawn = record && !record->isControl() && !record->control && !record->native_input &&
                       (widget == record->widget || widget == record->frame);
    return drawn ? new DrawnControl(widget, record->handle) : nullptr;
}

}  // namespace

void Control_SetSpokenName(Window control, std::u16string_view name) {
    auto* widget = Widget_As<QWidget>(control);
    const QString plain = Text_WithoutMarks(QString::fromUtf16(name.data(), std::ssize(name)));
    if (widget && widget->accessibleName() != plain) widget->setAccessibleName(plain);
}

std::u16string Control_GetSpokenName(Window control) {
    const auto* widget = Widget_As<QWidget>(control);
    return widget ? widget->accessibleName().toStdU16String() : std::u16string();
}

void Control_TakeName(Window control) {
    const auto* widget = Widget_As<QWidget>(control);
    if (!widget || !widget->accessibleName().isEmpty()) return;
    const auto* button = qobject_cast<const QAbstractButton*>(widget);
    if (button && !button->text().isEmpty()) return;  // Qt reads that
    if (const std::u16string name = FindName(control); !name.empty())
        return Control_SetSpokenName(control, name);
    // A part of another control, such as the list in a list with headings.
    Control_SetSpokenName(control, Control_GetSpokenName(Window_Parent(control)));
}

void Control_LabelChanged(Window label, const QString& before) {
    const std::vector<Window> all = Window_Children(Window_Parent(label));
    const auto here = std::ranges::find(all, label);
    if (here == all.end() || here + 1 == all.end()) return;
    auto* widget = Widget_As<QWidget>(*(here + 1));
    if (!widget || widget->accessibleName() != before) return;
    widget->setAccessibleName({});
    Control_TakeName(*(here + 1));
}

void Control_TakeNames(Window parent) {
    for (const Window control : Window_Children(parent)) {
        Control_TakeName(control);
        Control_TakeNames(control);
    }
}

void SpokenNames_Initialize() { QAccessible::installFactory(Make); }
