/*
 * Runs one dialog from an OptionForm. Run hands `this` to the window procedure, which keeps it in
 * the window and calls Open on WM_INITDIALOG; Open loads each usable row, shows it and reads it
 * back into `first_`. The user's commands then lead to OnChange, which calls the form and asks the
 * rules, or to OnOk, which checks the numbers, compares the rows with `first_` and stores the
 * differences. `rows_` and `first_` run in parallel, and `rows_` points into the form's options,
 * so the form must outlive the dialog and its options must not be moved meanwhile.
 */
#include "viewkit/dialogs/option_dialog.h"

#include <algorithm>
#include <utility>

#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/windows/input.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "viewkit/controls/color_list.h"
#include "viewkit/dialogs/option_controls.h"

namespace {

Option Ranged(Option::Kind kind, int control, OptionPlace place, double minimum, double maximum) {
    return {
        .kind = kind, .control = control, .place = std::move(place), .minimum = minimum, .maximum = maximum};
}

bool IsNumeric(const Option& option) {
    return option.kind == Option::Number || option.kind == Option::Length;
}

// `Option::control` holds just the first button of a choice; the others are found through the
// entries.
bool HasButton(const Option& option, int control) {
    return option.kind == Option::Choice &&
           std::ranges::find(option.entries, control, &OptionEntry::control) != option.entries.end();
}

}  // namespace

// These return the row itself so that calls can be chained on the result of an Option_ function.
// That result is a temporary, so it has to be copied within the same expression, as a braced list
// of options does.
Option& Option::Inverted() { return inverted = true, *this; }
Option& Option::Bit(std::uint32_t bits) { return mask = bits, *this; }
Option& Option::When(OptionRule enabled) { return rule = std::move(enabled), *this; }
Option& Option::With(int companion) { return companions.push_back(companion), *this; }
Option& Option::Refusal(int text) { return refusal = text, *this; }
Option& Option::Otherwise(std::int64_t id) { return otherwise = id, *this; }
Option& Option::NeededFor(int button, std::int64_t without) {
    // Sets `otherwise` along with the button, which is why OnOk may dereference it whenever
    // `needed_for` is set.
    needed_for = button;
    return Otherwise(without);
}

Option Option_Check(int control, OptionPlace place) { return {Option::Check, control, std::move(place)}; }
Option Option_Choice(std::vector<OptionEntry> buttons, OptionPlace place) {
    // Takes the id from the first button, so the list must not be empty.
    return {Option::Choice, buttons.front().control, std::move(place), buttons};
}
Option Option_Choice(int first_button, int count, OptionPlace place, int first_value) {
    std::vector<OptionEntry> buttons;
    // For first button 1020, count 3 and first value 0 this gives {0, 1020}, {1, 1021} and {2,
    // 1022}.
    for (int i = 0; i < count; ++i) buttons.push_back({first_value + i, first_button + i});
    return Option_Choice(std::move(buttons), std::move(place));
}
Option Option_List(int control, OptionPlace place, std::vector<OptionEntry> entries) {
    return {Option::List, control, std::move(place), std::move(entries)};
}
Option Option_Color(int control, OptionPlace place, bool with_none) {
    return {.kind = Option::Color, .control = control, .place = std::move(place), .with_none = with_none};
}
Option Option_Number(int control, OptionPlace place, int minimum, int maximum) {
    return Ranged(Option::Number, control, std::move(place), minimum, maximum);
}
Option Option_Length(int control, OptionPlace place, double minimum, double maximum) {
    return Ranged(Option::Length, control, std::move(place), minimum, maximum);
}
Option Option_Text(int control, OptionPlace place, int limit) {
    // The limit travels as the row's maximum, where OptionControl_Prepare picks it up.
    return Ranged(Option::Text, control, std::move(place), 0, limit);
}
Option Option_Plain(int control) { return {Option::Plain, control, Option_Nowhere}; }

OptionRule Option_IsOn(int button) {
    // The id is captured by value, as the rule is called long after this function has returned.
    return [button](const OptionDialog& dialog) { return dialog.IsOn(button); };
}

OptionDialog::OptionDialog(FamilyFile* file, RecordNo style, const OptionForm& form)
    : file_(file), style_(style), form_(form) {}

bool OptionDialog::Run(Window owner) {
    // Only OnOk ends the dialog with 1, and only after storing; Cancel and an OK without changes
    // end it with 0.
    return VkwDlg_Box(form_.dialog, owner, Procedure, AsParam(this)) == 1;
}

Window OptionDialog::Item(int control) const { return Dialog_Item(window_, control); }
bool OptionDialog::IsOn(int button) const { return Dialog_IsChecked(window_, button) != 0; }

// Searches the rows in use, so it returns null for push buttons, for control 0 and for rows that
// Open passed over. Callers have to test for that.
const Option* OptionDialog::Find(int control) const {
    const auto row = std::ranges::find_if(rows_, [&](const Option* option) {
        return option->control == control || HasButton(*option, control);
    });
    return row == rows_.end() ? nullptr : *row;
}

std::optional<OptionValue> OptionDialog::Value(int control) const {
    const Option* option = Find(control);
    return option ? OptionControl_Read(window_, *option, DBPrefsIsMetric(file_)) : std::nullopt;
}

std::int64_t OptionDialog::Number(int control, std::int64_t without) const {
    const std::optional<OptionValue> value = Value(control);
    // Meant for rows with whole numbers: std::get throws if the row holds a length or a text.
    return value ? std::get<std::int64_t>(*value) : without;
}

bool OptionDialog::HasChanged(int control) const {
    const std::optional<OptionValue> value = Value(control);
    // Compares with what the control showed at first, not with the setting. A stored 1.234 inches
    // shows as 1.23 and reads back as 1.23, so it is unchanged and keeps its third decimal. A
    // value that can't be read doesn't count as a change. Where there is a value, Find has a row,
    // so the index is in range.
    return value && value != first_[std::ranges::find(rows_, Find(control)) - rows_.begin()];
}

void OptionDialog::Show(int control, const OptionValue& value) {
    // Setting a control can send the same notifications as typing in it, and these must not reach
    // OnChange. The earlier state is put back rather than false, because Open calls this while the
    // dialog is still quiet.
    const bool was_quiet = std::exchange(quiet_, true);
    if (const Option* option = Find(control))
        OptionControl_Show(window_, *option, value, DBPrefsIsMetric(file_));
    quiet_ = was_quiet;
}

void OptionDialog::Hide(std::initializer_list<int> controls) {
    for (const int control : controls) Window_Show(Item(control), SW_HIDE);
}

Rect OptionDialog::PlaceOf(Window control) const {
    // Window_Rect is in screen coordinates, and a child is placed in those of the dialog.
    return Window_MapRect(nullptr, window_, Window_Rect(control));
}

void OptionDialog::Collapse(int from, int to) { TakeOut(PlaceOf(Item(from)).top, PlaceOf(Item(to)).top); }

void OptionDialog::CollapseRow(int control) {
    const Rect place = PlaceOf(Item(control));
    TakeOut(place.top, place.bottom);
}

// Closes the band from `top` to `bottom`. For 100 to 140, a control at 150 moves to 110, one that
// starts at 120 is hidden, and a frame from 80 to 200 now ends at 160. A control that starts above
// the band and ends inside it stays as it is.
void OptionDialog::TakeOut(int top, int bottom) {
    for (const auto& [control, designed] : DlgItems_Allocate(window_)) {
        if (control == window_) continue;
        if (const Rect place = PlaceOf(control); place.top >= bottom)
            Window_MoveTo(control, place.left, place.top - (bottom - top));
        else if (place.top >= top)
            Window_Show(control, SW_HIDE);
        else if (place.bottom > bottom)
            Window_Move(control, place.left, place.top, place.width(), place.height() - (bottom - top));
    }
    // The dialog loses the same height, while its top left corner stays put.
    const Rect frame = Window_Rect(window_);
    Window_Move(window_, frame.left, frame.top, frame.width(), frame.height() - (bottom - top));
}

OptionValue OptionDialog::Load(const Option& option) const {
    // A getter goes before the key. The type it yields has to fit the row's kind: a length needs a
    // floating-point variable and a text needs a string, or std::get throws when the row is shown.
    if (option.place.get) return option.place.get();
    const StyleKey key = option.place.key;
    // Answered before the style is touched, since a table without keys may run without a file.
    if (key == Option_Nowhere) return std::int64_t{0};
    if (option.kind == Option::Text) return Style_GetString(*file_, style_, key);
    if (option.kind == Option::Length) return double{Style_GetFloat(*file_, style_, key)};
    return std::int64_t{Style_GetValue(*file_, style_, key)};
}

void OptionDialog::Store(const Option& option, OptionValue value) {
    // The control knows only its own bits, so the rest are taken from the setting as it is now. If
    // 6 is stored and the box for mask 4 is switched off, 0 | (6 & ~4) leaves 2.
    if (option.mask) std::get<std::int64_t>(value) |= std::get<std::int64_t>(Load(option)) & ~option.mask;
    const StyleKey key = option.place.key;
    if (option.place.set)
        option.place.set(value);
    else if (const auto* text = std::get_if<std::u16string>(&value))
        Style_SetString(*file_, style_, key, *text);
    else if (const auto* real = std::get_if<double>(&value))
        Style_SetFloat(*file_, style_, key, static_cast<float>(*real));
    else
        Style_SetValue(*file_, style_, key, static_cast<std::uint32_t>(std::get<std::int64_t>(value)));
}

void OptionDialog::Open() {
    if (!form_.title.empty()) Window_SetText(window_, form_.title);
    // Must run before the loop, so that rows whose controls it hides or collapses are left out.
    if (form_.prepare) form_.prepare(*this);
    for (const Option& option : form_.options) {
        const Window control = Item(option.control);
        if (!control || !(Window_Style(control) & WS_VISIBLE)) continue;
        rows_.push_back(&option);
        OptionControl_Prepare(window_, option);
        if (option.kind != Option::Plain) Show(option.control, Load(option));
        // Pushed even when nothing can be read, to keep the indexes in step with `rows_`. Reading
        // back rather than keeping the loaded value takes in whatever the control rounded or
        // couldn't show.
        first_.push_back(Value(option.control));
    }
    // From here on notifications count as the user's. The call with control 0 then brings the form
    // and the enabled states in line with the values just loaded.
    quiet_ = false;
    OnChange(0);
}

void OptionDialog::OnChange(int control) {
    // Bitmap buttons don't know that they belong together.
    if (const Option* choice = Find(control); choice && choice->kind == Option::Choice)
        for (const OptionEntry& entry : choice->entries)
            Dialog_Check(window_, entry.control, entry.control == control);
    // The form goes first, so that the rules see the controls as it leaves them. All rules are
    // asked, as each may depend on any control.
    if (form_.changed) form_.changed(*this, control);
    for (const Option* option : rows_)
        if (option->rule) OptionControl_Enable(window_, *option, option->rule(*this));
}

void OptionDialog::OnOk() {
    for (const Option* option : rows_) {
        // A number without a value is unreadable or out of range. It is replaced if its button is
        // off, refused if the field is enabled, and otherwise left: having no value, it isn't
        // stored.
        if (!IsNumeric(*option) || Value(option->control)) continue;
        if (option->needed_for && !IsOn(option->needed_for))
            Show(option->control, *option->otherwise);
        else if (Window_IsEnabled(Item(option->control)))
            return OptionControl_Refuse(window_, *option);
    }
    // Called before the changes are gathered, so what `accept` alters with Show or reports with
    // MarkChanged is still taken into account.
    if (form_.accept && !form_.accept(*this)) return;
    std::vector<const Option*> changed = rows_;
    std::erase_if(changed, [&](const Option* option) {
        return option->place.key == Option_Nowhere || !HasChanged(option->control);
    });
    if (changed.empty() && !marked_) return Dialog_End(window_, 0);
    const auto store = [&] {
        std::optional<UndoAction> action;
        // Lives until the end of the lambda, so the settings and whatever `stored` does fall
        // within one action.
        if (file_ && form_.action >= 0) action.emplace(*file_, form_.action);
        // HasChanged let through only rows that have a value, so it can be dereferenced here. The
        // controls must still exist, hence Dialog_End comes last.
        for (const Option* option : changed) Store(*option, *Value(option->control));
        if (form_.stored) form_.stored(*this);
    };
    file_ ? Undo_StoreTyped(*file_, store) : store();
    Dialog_End(window_, 1);
}

LResult OptionDialog::Procedure(Window window, unsigned message, WParam wParam, LParam lParam) {
    // Messages that arrive before WM_INITDIALOG find no pointer yet and get the default treatment
    // below.
    if (message == WM_INITDIALOG) Window_SetLong(window, SLOT_USER, lParam);
    OptionDialog* dialog = FromParam<OptionDialog>(Window_GetLong(window, SLOT_USER));
    if (!dialog) return VkwDlg_DefWndProc(window, message, wParam, lParam);
    if (message == WM_INITDIALOG) {
        dialog->window_ = window;
        dialog->Open();
    }
    // Asked before the dialog's own handling, and for WM_INITDIALOG after Open. An answer ends the
    // matter, even for a command such as OK.
    if (dialog->form_.message)
        if (const auto answer = dialog->form_.message(*dialog, message, wParam, lParam)) return *answer;
    if (message == WM_DRAWITEM) {
        const DrawItem& item = *FromParam<const DrawItem>(lParam);
        if (const Option* option = dialog->Find(item.id); option && option->kind == Option::Color) {
            ColorList_DrawItem(item);
            return 1;
        }
    }
    int control = LoWord(wParam);
    const int notification = HiWord(wParam);
    if (message != WM_COMMAND || dialog->quiet_ || control == ID_HELP)
        return VkwDlg_DefWndProc(window, message, wParam, lParam);
    // A click on caption 11020 becomes one on button 1020, which also gets the focus. Ids up to
    // 10000 give no positive button and pass unchanged.
    if (const int button = control - Option_Caption; button > 0 && dialog->Find(button)) {
        control = button;
        Focus_Set(dialog->Item(button));
    }
    if (notification == BN_CLICKED && control == IDOK)
        dialog->OnOk();
    else if (notification == BN_CLICKED && control == IDCANCEL)
        Dialog_End(window, 0);
    else if (notification == BN_CLICKED || notification == EN_CHANGE || notification == CBN_SELCHANGE)
        dialog->OnChange(control);
    else
        return VkwDlg_DefWndProc(window, message, wParam, lParam);
    return 0;
}

bool OptionDlg_Run(Window owner, FamilyFile* file, RecordNo style, const OptionForm& form) {
    return OptionDialog(file, style, form).Run(owner);
}

bool OptionDlg_Run(const ViewState& view, const OptionForm& form) {
    FamilyFile* file = view.owner->file.get();
    // A view without a file has no style to change, so the dialog doesn't open.
    return file && OptionDlg_Run(view.window, file, view.style, form);
}
