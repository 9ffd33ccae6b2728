// What a screen reader would say, for the step "names".

#include <QAccessible>
#include <QLabel>

#include "driver/driver.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/windows/input.h"

namespace {

// A control counts if Tab stops at it, if it has the focus now, or if its answer to WM_GETDLGCODE
// marks a button or a text that can be selected. So a radio button without WS_TABSTOP, which is
// reached by the arrow keys, is checked too.
bool CanTakeFocus(const WindowRecord& control) {
    if (!control.widget || control.style & WS_DISABLED || qobject_cast<QLabel*>(control.widget)) return false;
    const auto code = Window_SendMessage(control.handle, WM_GETDLGCODE);
    return control.style & WS_TABSTOP || control.handle == Focus_Get() ||
           code & (DLGC_BUTTON | DLGC_HASSETSEL);
}

// Goes depth first, so what is wrong inside a control is listed before the control itself. A
// hidden control is skipped with all its children; a disabled one is skipped itself, but its
// children are still visited.
void AddUnnamed(const WindowRecord& parent, std::vector<std::string>& unnamed) {
    for (const WindowRecord* control : parent.children) {
        if (!(control->style & WS_VISIBLE)) continue;
        AddUnnamed(*control, unnamed);
        if (!CanTakeFocus(*control)) continue;
        const QString name = Driver_SpokenName(*control->widget);
        const QAccessible::Role role = QAccessible::queryAccessibleInterface(control->widget)->role();
        const bool has_role = role != QAccessible::NoRole && role != QAccessible::Client;
        if (!has_role || name.trimmed().isEmpty())
            unnamed.push_back("#" + std::to_string(control->id) + " " + control->type->description.name +
                              " is called \"" + name.toStdString() + "\"" +
                              (has_role ? "" : " and has no role"));
    }
}

}  // namespace

QString Driver_SpokenName(QWidget& widget) {
    return QAccessible::queryAccessibleInterface(&widget)->text(QAccessible::Name);
}

std::vector<std::string> Driver_Unnamed() {
    std::vector<std::string> unnamed;
    const QWidget* top = Driver_ActiveTop();
    const WindowRecord* record = top ? Widget_Record(top) : nullptr;
    // The walk begins with the children, so the top window's own name isn't checked. Without a
    // window or a record, or with native_input set, the list stays empty.
    if (record && !record->native_input) AddUnnamed(*record, unnamed);
    return unnamed;
}
