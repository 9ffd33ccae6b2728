#pragma once
// Dialogs that show settings and store what the user changed: a template and a table, no procedure.
//
//     OptionDlg_Run(view, {.dialog = "VKWDlgOptions", .action = Undo::Options, .options = {
//         Option_Check(1000, Opt::LabelGenerations),
//         Option_Check(1016, Opt::VariableBoxes).Inverted(),
//         Option_Number(1010, Opt::FirstNumber, 0, 9999).With(1009).When(Option_IsOn(1000)),
//     }});
//
// Nothing is stored before OK, and then only what differs from how the dialog opened: a stored value that no
// control can show stays as it is. The undo action begins only when there is something to store. Rows whose
// control the template lacks or hides are passed over, so one table can serve several templates.

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <variant>
#include <vector>

#include "storage/styles/style_keys.h"
#include "viewkit/view/view_state.h"

class OptionDialog;

// Whole numbers (also switches, choices and colours), numbers with decimals, texts.
using OptionValue = std::variant<std::int64_t, double, std::u16string>;

// Where a setting is kept: under a key of the dialog's style, in a variable, or behind two functions.
struct OptionPlace {
    OptionPlace(StyleKey key) : key(key) {}
    template <class T>
    OptionPlace(T* variable) : OptionPlace([=] { return *variable; }, [=](T value) { *variable = value; }) {}
    template <class Get, class Set>
    OptionPlace(Get read, Set write) {
        using T = std::decay_t<decltype(read())>;
        using Held =
            std::conditional_t<std::is_floating_point_v<T>, double,
                               std::conditional_t<std::is_scalar_v<T>, std::int64_t, std::u16string>>;
        get = [=] { return OptionValue(static_cast<Held>(read())); };
        set = [=](const OptionValue& value) { write(static_cast<T>(std::get<Held>(value))); };
    }

    StyleKey key = 0;
    std::function<OptionValue()> get;  // none: the key counts
    std::function<void(const OptionValue&)> set;
};

// For a control that the form's own functions fill and read: it begins with 0, and never counts as changed.
inline constexpr StyleKey Option_Nowhere = ~StyleKey{};
inline constexpr int Option_Caption = 10000;

using OptionRule = std::function<bool(const OptionDialog&)>;

struct OptionEntry {
    std::int64_t value = 0;
    int control = 0;           // of a choice: its button
    std::u16string text = {};  // of a list
};

// A row of the table. Made by the Option_ functions below, refined by its members.
struct Option {
    enum Kind { Check, Choice, List, Color, Number, Length, Text, Plain };

    Option& Inverted();                  // a check box that is on while the setting is 0
    Option& Bit(std::uint32_t mask);     // a check box for these bits of the setting
    Option& When(OptionRule rule);       // enabled only then; asked again after every change
    Option& With(int companion);         // a caption or other control that is enabled with it
    Option& Refusal(int text);           // for a number out of range, in place of the usual message
    Option& Otherwise(std::int64_t id);  // the value that a choice or list shows for one that it lacks
    // For a number: while that button is off, what is out of range isn't refused, but becomes `without`.
    Option& NeededFor(int button, std::int64_t without);

    Kind kind;
    int control;
    OptionPlace place;
    std::vector<OptionEntry> entries = {};
    double minimum = 0, maximum = 0;
    std::uint32_t mask = 0;
    bool inverted = false;
    bool with_none = false;
    int refusal = 0;
    std::optional<std::int64_t> otherwise = {};
    int needed_for = 0;
    OptionRule rule = {};
    std::vector<int> companions = {};
};

Option Option_Check(int control, OptionPlace place);
// Radio or bitmap buttons of which one is on: {{value, button}, ...}. It goes by the id of its first button.
// A caption beside a bitmap button, a text with `notify` and the button's id + Option_Caption, is clicked and
// greyed like the button.
Option Option_Choice(std::vector<OptionEntry> buttons, OptionPlace place);
// The same for `count` buttons with consecutive ids and values.
Option Option_Choice(int first_button, int count, OptionPlace place, int first_value = 0);
// A combo box or list box: {{.value = 1, .text = ...}, ...}.
Option Option_List(int control, OptionPlace place, std::vector<OptionEntry> entries);
Option Option_Color(int control, OptionPlace place, bool with_none = false);  // see color_list.h
// Spin fields or text fields. What is out of range is refused at OK with a message, unless the field is
// disabled: then the setting stays.
Option Option_Number(int control, OptionPlace place, int minimum, int maximum);
// Kept in inches, shown in the file's unit. The range is in the unit shown.
Option Option_Length(int control, OptionPlace place, double minimum, double maximum);
Option Option_Text(int control, OptionPlace place, int limit);
// A control without a setting, for the sake of its When.
Option Option_Plain(int control);

OptionRule Option_IsOn(int button);

struct OptionForm {
    std::string dialog;         // the template
    std::u16string title = {};  // in place of the template's
    int action = 0;             // a name such as Undo::Options, 0 for none; -1: no action is begun
    std::vector<Option> options = {};
    // Before the controls get their values: hide controls, set captions.
    std::function<void(OptionDialog&)> prepare = {};
    // When the dialog opens (control 0) and after each click or change of the user's, before the rules are
    // asked. Push buttons other than OK, Cancel and Help arrive here, too.
    std::function<void(OptionDialog&, int control)> changed = {};
    // At OK, when all numbers are in range. False keeps the dialog open.
    std::function<bool(OptionDialog&)> accept = {};
    // After the changed settings were stored, inside their action. Not called when nothing changed.
    std::function<void(OptionDialog&)> stored = {};
    // Messages that the table knows nothing of, such as WM_DRAWITEM. Nothing: not handled.
    std::function<std::optional<LResult>(OptionDialog&, unsigned message, WParam, LParam)> message = {};
};

// The open dialog, as the form's functions see it. Rows are named by their control.
class OptionDialog {
  public:
    OptionDialog(FamilyFile* file, RecordNo style, const OptionForm& form);
    bool Run(Window owner);

    Window window() const { return window_; }
    Window Item(int control) const;
    bool IsOn(int button) const;
    // As it would be stored. Nothing: no choice is made, or a number is unreadable or out of range.
    std::optional<OptionValue> Value(int control) const;
    std::int64_t Number(int control, std::int64_t without = -1) const;
    bool HasChanged(int control) const;
    void Show(int control, const OptionValue& value);  // as if the user had entered it
    void Hide(std::initializer_list<int> controls);
    // Hides what stands from the top of control `from` down to the top of `to`; the rest moves up.
    void Collapse(int from, int to);
    void CollapseRow(int control);  // as high as the control; the frame round it shrinks
    // Something beside the table has changed: OK begins the action and calls `stored`.
    void MarkChanged() { marked_ = true; }

  private:
    static LResult Procedure(Window dialog, unsigned message, WParam wParam, LParam lParam);
    void Open();
    Rect PlaceOf(Window control) const;  // in the dialog
    void TakeOut(int top, int bottom);
    void OnChange(int control);
    void OnOk();
    const Option* Find(int control) const;
    OptionValue Load(const Option& option) const;
    void Store(const Option& option, OptionValue value);

    FamilyFile* file_;
    RecordNo style_;
    const OptionForm& form_;
    Window window_ = nullptr;
    std::vector<const Option*> rows_;                // those whose control is there
    std::vector<std::optional<OptionValue>> first_;  // what they showed at first
    bool quiet_ = true;                              // the program sets the controls, not the user
    bool marked_ = false;
};

// True when something was stored. Without keys in the table neither file nor style is needed.
bool OptionDlg_Run(Window owner, FamilyFile* file, RecordNo style, const OptionForm& form);
bool OptionDlg_Run(const ViewState& view, const OptionForm& form);  // on the view's style
