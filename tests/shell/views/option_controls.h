/*
 * Sorts the controls of a dialog into switches, fields for typing and combo boxes by window class
 * and style, so that tests can pick those to operate.
 */
#pragma once
// The controls of a dialog of options, as its user tells them apart.

#include <algorithm>
#include <initializer_list>
#include <vector>

#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "texts/labels.h"

inline bool IsOneOf(Window control, std::initializer_list<int> classes) {
    return std::ranges::any_of(classes, [&](int name) { return Window_ClassName(control) == Label(name); });
}
inline bool IsSwitch(Window control) {
    constexpr int bitmap_button = 23;
    if (IsOneOf(control, {bitmap_button})) return true;
    // The low four bits hold the button type. Push buttons (0 and 1) lie below BS_CHECKBOX (2),
    // and the group box (7) is taken out by name.
    const unsigned kind = Window_Style(control) & 0xF;
    return IsOneOf(control, {Name::ButtonClass, Name::TextCheckClass}) && kind >= BS_CHECKBOX &&
           kind != BS_GROUPBOX;
}
inline bool IsField(Window control) {
    constexpr int spin_edit = 16;
    return IsOneOf(control, {Name::EditClass, spin_edit}) && !(Window_Style(control) & ES_READONLY);
}

// Those that the user can set now.
inline std::vector<Window> ControlsOf(Window dialog) {
    std::vector<Window> controls = Window_Children(dialog);
    std::erase_if(controls, [](Window control) {
        return !Window_IsVisible(control) || !Window_IsEnabled(control) ||
               !(IsSwitch(control) || IsField(control) || IsOneOf(control, {Name::ComboBoxClass}));
    });
    return controls;
}
