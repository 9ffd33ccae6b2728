/*
 * Moves values between a row of the table and its controls, with a switch on the row's kind in
 * each direction. Preparing comes first, because a list can only select a row that it already
 * holds. Showing and reading mirror each other: a list row is taken as an index into
 * `option.entries`, an inverted check box is turned round both ways, and lengths go from inches to
 * centimetres and back when `metric` is set. An empty result from reading means that nothing is
 * chosen or that a number can't be accepted.
 */
#include "viewkit/dialogs/option_controls.h"

#include <algorithm>
#include <cmath>

#include "model/fields/field_questions_dialog.h"
#include "model/fields/field_values.h"
#include "platform/base/resources/texts.h"
#include "platform/base/units.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/windows/input.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "texts/viewkit.h"
#include "viewkit/controls/color_list.h"
#include "viewkit/controls/spin_edit.h"

namespace {

bool IsListBox(Window control) { return Window_ClassName(control) == Label(Name::ListBoxClass); }
bool IsSpinEdit(Window control) { return Window_ClassName(control) == Label(Name::SpinEditClass); }
int SelectedRow(Window list) { return IsListBox(list) ? ListBox_GetSel(list) : Combo_GetSel(list); }

// Room for the largest number; lengths have a separator and two decimals.
int Digits(const Option& option) {
    // Counts the characters of the whole part: a maximum of 9999 gives 4. For a length up to 22.5
    // the whole part gives 2, and 3 more make room for "22.50".
    const int whole = static_cast<int>(std::to_string(static_cast<long>(option.maximum)).size());
    return option.kind == Option::Number ? whole : whole + 3;
}

void ShowEntry(Window dialog, const Option& option, std::int64_t value) {
    const auto& entries = option.entries;
    auto entry = std::ranges::find(entries, value, &OptionEntry::value);
    // A value without an entry falls back on `otherwise`. If that is unset or has no entry either,
    // the row becomes -1 and nothing is selected, so reading yields nothing and the stored value
    // isn't overwritten.
    if (entry == entries.end() && option.otherwise)
        entry = std::ranges::find(entries, *option.otherwise, &OptionEntry::value);
    const int row = entry == entries.end() ? -1 : static_cast<int>(entry - entries.begin());
    if (option.kind == Option::Choice) {
        // Goes through all buttons, so that the one that was on before is switched off; with row
        // -1 all go off.
        for (int i = 0; i < std::ssize(entries); ++i) Dialog_Check(dialog, entries[i].control, i == row);
    } else if (const Window list = Dialog_Item(dialog, option.control); IsListBox(list)) {
        ListBox_SetSel(list, row);
    } else {
        Combo_SetSel(list, row);
    }
}

void ShowNumber(Window field, const Option& option, double value) {
    // Whole numbers step by 1 and lengths by 0.1 in a spin field; a plain field gets the text with
    // no decimals or two.
    const bool whole = option.kind == Option::Number;
    if (!IsSpinEdit(field))
        Window_SetText(field, FldValue_FormatFloat(value, whole ? 0 : 2));
    else if (whole)
        SpinEdit_SetLong(field, static_cast<long>(value), 1, static_cast<long>(option.minimum),
                         static_cast<long>(option.maximum), Digits(option));
    else
        SpinEdit_SetReal(field, value, 0.1, option.minimum, option.maximum, Digits(option));
}

// From the text: a spin field would bring the number into its range without a word.
std::optional<OptionValue> ReadNumber(Window field, const Option& option, bool metric) {
    const std::optional<double> number = FldValue_ParseFloat(Window_GetText(field));
    // The limits are in the unit shown, so they are checked before any conversion to inches.
    if (!number || *number < option.minimum || *number > option.maximum) return {};
    if (option.kind != Option::Number) {
        // With centimetres, 2.546 becomes 2.55 and is then returned as about 1.004 inches.
        const double shown = std::round(*number * 100) / 100;  // as it will be when the dialog opens again
        return metric ? double{Units_CmToInches(shown)} : shown;
    }
    const auto whole = static_cast<std::int64_t>(*number);
    // 12.5 is cut to 12, which differs from what was typed, so it is rejected rather than rounded.
    if (static_cast<double>(whole) != *number) return {};
    return whole;
}

}  // namespace

void OptionControl_Prepare(Window dialog, const Option& option) {
    const Window control = Dialog_Item(dialog, option.control);
    switch (option.kind) {
        case Option::List:
            // The entries go in by table order, since the selected row later serves as their
            // index.
            for (const OptionEntry& entry : option.entries)
                IsListBox(control) ? ListBox_Add(control, entry.text) : Combo_Add(control, entry.text);
            break;
        case Option::Color: ColorList_Fill(control, option.with_none); break;
        // For a text the maximum is the number of characters, not a value.
        case Option::Text: Edit_SetLimit(control, static_cast<int>(option.maximum)); break;
        case Option::Number:
        case Option::Length: Edit_SetLimit(control, Digits(option)); break;
        default: break;
    }
}

void OptionControl_Show(Window dialog, const Option& option, const OptionValue& value, bool metric) {
    const Window control = Dialog_Item(dialog, option.control);
    // A lambda, so that std::get runs only for the kinds that hold a whole number; on a text or a
    // length it would throw.
    const auto whole = [&] { return std::get<std::int64_t>(value); };
    switch (option.kind) {
        case Option::Check:
            // With mask 4 a setting of 6 shows as on, because 6 & 4 isn't 0; `inverted` then swaps
            // on and off.
            return Button_SetCheck(control,
                                   ((option.mask ? whole() & option.mask : whole()) != 0) != option.inverted);
        case Option::Choice:
        case Option::List: return ShowEntry(dialog, option, whole());
        case Option::Color: return ColorList_Select(control, static_cast<ColorRef>(whole()));
        case Option::Number: return ShowNumber(control, option, static_cast<double>(whole()));
        case Option::Length: {
            const double inches = std::get<double>(value);
            return ShowNumber(control, option, metric ? Units_InchesToCm(inches) : inches);
        }
        case Option::Text: return Window_SetText(control, std::get<std::u16string>(value));
        case Option::Plain: return;
    }
}

std::optional<OptionValue> OptionControl_Read(Window dialog, const Option& option, bool metric) {
    const Window control = Dialog_Item(dialog, option.control);
    switch (option.kind) {
        case Option::Check: {
            // Gives only the row's own bits, 4 or 0 for mask 4. OptionDialog::Store adds the other
            // bits of the setting.
            const bool set = (Button_GetCheck(control) != 0) != option.inverted;
            return std::int64_t{!set ? 0 : option.mask ? option.mask : 1};
        }
        case Option::Choice:
            for (const OptionEntry& entry : option.entries)
                if (Dialog_IsChecked(dialog, entry.control)) return entry.value;
            return {};
        case Option::List:
            if (const int row = SelectedRow(control); row >= 0) return option.entries[row].value;
            return {};
        case Option::Color:
            // The colour comes from the data attached to the row, not from its position.
            if (const int row = Combo_GetSel(control); row >= 0)
                return std::int64_t{static_cast<ColorRef>(Combo_GetData(control, row))};
            return {};
        case Option::Number:
        case Option::Length: return ReadNumber(control, option, metric);
        case Option::Text: return Window_GetText(control);
        case Option::Plain: return {};
    }
    return {};
}

void OptionControl_Enable(Window dialog, const Option& option, bool on) {
    Window_Enable(Dialog_Item(dialog, option.control), on);
    for (const int companion : option.companions) Window_Enable(Dialog_Item(dialog, companion), on);
    // A choice goes by its first button alone, so the other buttons and the captions need this
    // loop. Button 1020 has its caption at 11020; a caption that the template lacks is passed
    // over.
    if (option.kind != Option::Choice) return;
    for (const OptionEntry& entry : option.entries)
        for (const int id : {entry.control, entry.control + Option_Caption})
            if (const Window item = Dialog_Item(dialog, id)) Window_Enable(item, on);
}

void OptionControl_Refuse(Window dialog, const Option& option) {
    if (option.kind == Option::Number)
        FldValue_NumberMessage(dialog, option.refusal ? option.refusal : Text::NumberRange,
                               static_cast<int>(option.minimum), static_cast<int>(option.maximum));
    else
        FldValue_FloatRangeMessage(dialog, option.refusal ? option.refusal : Text::LengthRange,
                                   option.minimum, option.maximum);
    const Window field = Dialog_Item(dialog, option.control);
    Focus_Set(field);
    // With the text selected, the next key typed replaces the refused number.
    Edit_SelectAll(field);
}
