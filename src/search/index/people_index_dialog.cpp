/*
 * Runs the index of people as a modal dialog and answers who was picked and under which name. One
 * IndexDialog, living in IndIndex_Run, holds the list, the options and the answer; the window
 * procedures reach it through a pointer stored in the window. Typing, finding and the keys move
 * the selection in the rows control, which reports back, and ShowSelected then brings the status
 * bar and buttons into line. Changing the options replaces the list, so rows remembered from the
 * old one are dropped. End fills in the answer, which stays empty on cancelling.
 */
#include "search/index/people_index_dialog.h"

#include "model/fields/field_text.h"
#include "model/kin/family_links.h"
#include "model/names/name_format.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/windows/input.h"
#include "search/index/people_list.h"
#include "search/index/people_rows_control.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "texts/labels.h"
#include "viewkit/controls/form_keys.h"
#include "viewkit/frame/status_bar.h"

namespace {

constexpr int NameBox = 101, RowsControl = 102, GoToFamily = 104, OptionsButton = 105, FindButton = 106,
              NextButton = 107, PreviousButton = 108, NameCaption = 100;

// What the index and the Find dialog share. It refers to the caller's file and question, so both
// must outlive the dialog.
struct IndexDialog {
    FamilyFile& file;
    const PeopleIndexQuestion& question;
    IndexOptions options;
    PeopleList list;
    PeopleIndexAnswer answer;
    Window about = nullptr;  // a status bar: who is selected
    std::u16string sought;   // by Find
    // Rows of the first and last match of the sought text, -1 for none. They belong to the current
    // list and bound the Next and Previous buttons.
    int first_match = -1;
    int last_match = -1;
};

// ---- Find Name ----

constexpr int FindEdit = 300, FindLimit = 48;

// The search itself runs with the dialog open: a miss leaves the user at what he typed.
LResult FindProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        Window_SetLong(window, SLOT_USER, lParam);
        const Window edit = Dialog_Item(window, FindEdit);
        Edit_SetLimit(edit, FindLimit);
        Window_SetText(edit, FromParam<IndexDialog>(lParam)->sought);
        Edit_SelectAll(edit);
    }
    if (message == WM_COMMAND && HiWord(wParam) == BN_CLICKED) {
        auto& dialog = *FromParam<IndexDialog>(Window_GetLong(window, SLOT_USER));
        if (LoWord(wParam) == IDOK) {
            dialog.sought = Dialog_GetItemText(window, FindEdit);
            // Forgotten before the search. As last_match is set at the very end, a search that is
            // broken off counts as a miss.
            dialog.first_match = dialog.last_match = -1;
            Error_Try([&] {
                // Starts just outside the list at either end: from -1 downwards for the first
                // match, from Count() upwards for the last. With a single match both are the same
                // row.
                dialog.first_match = dialog.list.FindAnywhere(dialog.sought, -1, true);
                if (dialog.first_match >= 0)
                    dialog.last_match = dialog.list.FindAnywhere(dialog.sought, dialog.list.Count(), false);
            });
            if (dialog.last_match >= 0) return Dialog_End(window, 1), 0;
            // A miss also ends the earlier search, so Next and Previous have nothing left to go
            // to.
            dialog.sought.clear();
            MessageBeep();
            Focus_Set(Dialog_Item(window, FindEdit));
            Edit_SelectAll(Dialog_Item(window, FindEdit));
            return 0;
        }
        if (LoWord(wParam) == IDCANCEL) return Dialog_End(window, 0), 0;
    }
    return VkwDlg_DefWndProc(window, message, wParam, lParam);
}

// ---- options ----

constexpr int FirstOrder = 200, UseAka = 205, AkaEntry = 206, AkaInName = 207, MarriedNames = 208;

// The first two orders are those by name, and only they make use of married names. The two places
// for an alternate name depend on its being used at all.
void EnableOptions(Window window) {
    const bool aka = Dialog_IsChecked(window, UseAka) != 0;
    for (const int id : {AkaEntry, AkaInName}) Window_Enable(Dialog_Item(window, id), aka);
    const bool by_name = Dialog_IsChecked(window, FirstOrder) || Dialog_IsChecked(window, FirstOrder + 1);
    Window_Enable(Dialog_Item(window, MarriedNames), by_name);
}

LResult OptionsProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        Window_SetLong(window, SLOT_USER, lParam);
        const auto& options = *FromParam<IndexOptions>(lParam);
        // Four buttons in a row: name up, name down, birth up, birth down. By birth, descending is
        // 200 + 2 + 1 = 203.
        Dialog_Check(window, FirstOrder + 2 * options.by_birth + options.descending, 1);
        Dialog_Check(window, UseAka, options.aka_entries || options.aka_in_name);
        Dialog_Check(window, AkaEntry, options.aka_entries);
        // If alternate names are off, neither place is stored. One is ticked nevertheless, so that
        // switching them on gives a valid choice at once.
        Dialog_Check(window, AkaInName, options.aka_in_name || !options.aka_entries);
        Dialog_Check(window, MarriedNames, options.married_names);
        EnableOptions(window);
    }
    if (message == WM_COMMAND && HiWord(wParam) == BN_CLICKED) {
        const int id = LoWord(wParam);
        // An alternate name has to go somewhere.
        if (id == AkaEntry && !Dialog_IsChecked(window, AkaEntry)) Dialog_Check(window, AkaInName, 1);
        if (id == AkaInName && !Dialog_IsChecked(window, AkaInName)) Dialog_Check(window, AkaEntry, 1);
        if (id >= FirstOrder && id <= MarriedNames) EnableOptions(window);
        if (id == IDOK) {
            // The caller's options are written only at OK; until then the controls hold the
            // changes.
            auto& options = *FromParam<IndexOptions>(Window_GetLong(window, SLOT_USER));
            int order = 0;
            while (order < 3 && !Dialog_IsChecked(window, FirstOrder + order)) ++order;
            const bool aka = Dialog_IsChecked(window, UseAka) != 0;
            options = {.by_birth = order >= 2,
                       .descending = order % 2 == 1,
                       .aka_entries = aka && Dialog_IsChecked(window, AkaEntry),
                       .aka_in_name = aka && Dialog_IsChecked(window, AkaInName),
                       .married_names = Dialog_IsChecked(window, MarriedNames) != 0};
        }
        if (id == IDOK || id == IDCANCEL) return Dialog_End(window, id == IDOK), 0;
    }
    return VkwDlg_DefWndProc(window, message, wParam, lParam);
}

// ---- the index ----

PersonRow SelectedRow(Window window, const IndexDialog& dialog) {
    const int row = PeopleRows_GetSel(Dialog_Item(window, RowsControl));
    // Without a selection this is an empty row with individual 0, which ShowList takes as a wish
    // for the first row.
    return row >= 0 ? dialog.list.At(row) : PersonRow{};
}

// Namesakes are told apart by their spouses and numbers.
void ShowSelected(Window window, const IndexDialog& dialog) {
    const int row = PeopleRows_GetSel(Dialog_Item(window, RowsControl));
    std::u16string name, spouse, number;
    if (row >= 0) {
        const FamilyFile& file = dialog.file;
        const PersonRow& person = dialog.list.At(row);
        const RecordNo n = person.individual, partner = Ind_GetPrefSpouse(file, n);
        name = person.name == PersonRow::Aka ? Name_Format(Ind_GetName(file, n, IND_AKA), NameFull)
                                             : Rec_IndName(file, n, NameFull);
        if (partner) spouse = Rec_IndName(file, partner, NameFull);
        number = Rec_GetFieldText(file, IndRef(n), IND_REF_NUM);
    }
    // The panes are filled in the order in which Open made them. With nobody selected they are all
    // emptied.
    for (int pane = 0; const std::u16string& text : {name, spouse, number})
        StatusBar_SetText(dialog.about, pane++, text);
    Window_Enable(Dialog_Item(window, IDOK), row >= 0);
    Window_Enable(Dialog_Item(window, GoToFamily), row >= 0 && dialog.question.can_go_to_family);
    // With matches from row 4 to row 20, row 4 allows only Next, row 12 both, and row 20 only
    // Previous. Next needs no test for -1, as no row lies below it; Previous does, since -1 is
    // less than any selected row.
    Window_Enable(Dialog_Item(window, NextButton), dialog.last_match > row);
    Window_Enable(Dialog_Item(window, PreviousButton), dialog.first_match >= 0 && dialog.first_match < row);
}

void ShowList(Window window, IndexDialog& dialog, const PersonRow& selected) {
    // Somebody who isn't in the list, perhaps after a change of options, leads to the first row.
    const int row = selected.individual ? dialog.list.FindPerson(selected.individual, selected.name) : 0;
    PeopleRows_SetList(Dialog_Item(window, RowsControl), dialog.file, dialog.list, std::max(0, row));
    // Typing the beginning of a name finds its row only in a list sorted upwards by name, so in
    // other orders the box is disabled.
    const bool by_name = !dialog.options.by_birth && !dialog.options.descending;
    for (const int id : {NameCaption, NameBox}) Window_Enable(Dialog_Item(window, id), by_name);
    ShowSelected(window, dialog);
}

void Open(Window window, IndexDialog& dialog) {
    if (!dialog.question.title.empty()) Window_SetText(window, dialog.question.title);
    if (const int topic = dialog.question.help_topic)
        Dialog_SetItemText(window, ID_HELP_TOPIC, ToUtf16(std::to_string(topic)));
    Edit_SetLimit(Dialog_Item(window, NameBox), FindLimit);
    Window_Enable(Dialog_Item(window, OptionsButton), dialog.question.can_change_options);
    // Must exist before ShowList, which writes the selected person into it.
    dialog.about = StatusBar_Create(window, 0, {38, 38, 24});
    StatusBar_Layout(dialog.about);
    ShowList(window, dialog, {dialog.question.selected});
}

void OnTyped(Window window, IndexDialog& dialog) {
    const std::u16string typed = Dialog_GetItemText(window, NameBox);
    // The box is also emptied by the dialog itself, and that must not move the selection.
    if (typed.empty()) return;
    PeopleRows_SetSel(Dialog_Item(window, RowsControl), dialog.list.FindTyped(typed));
}

void RecordUse(const IndexOptions& options) {
    constexpr std::string_view group = "IndividualIndex Options";
    Telemetry(group, "Sort by", options.by_birth ? "Birth Date" : "Name");
    for (const auto& [name, on] : {std::pair{"Ascending", !options.descending},
                                   {"UseAka", options.aka_entries || options.aka_in_name},
                                   {"Aka is Extra Entry", options.aka_entries},
                                   {"Aka is Part of name", options.aka_in_name},
                                   {"Use married name", options.married_names}})
        Telemetry(group, name, on ? "True" : "False");
}

void ChangeOptions(Window window, IndexDialog& dialog) {
    // The options dialog works on a copy, so cancelling it changes nothing.
    IndexOptions options = dialog.options;
    if (!VkwDlg_Box(Label(Name::IndexOptionsTemplate), window, OptionsProc, AsParam(&options))) return;
    // Read before the list is replaced: the row number is good only for the old list, while the
    // person and name can be found again in the new one.
    const PersonRow selected = SelectedRow(window, dialog);
    dialog.list = PeopleList(dialog.file, options, dialog.question.list);
    dialog.options = options;
    RecordUse(options);
    // These rows were those of the old list; the user has to search again.
    dialog.first_match = dialog.last_match = -1;
    Undo_StoreSettings(dialog.file, [&] { DBPrefsSetIndexOptions(dialog.file, options); });
    ShowList(window, dialog, selected);
}

// The way out with a person, by button, Enter or a choice in the rows. The caller's accept may
// refuse, and the index then stays open with its answer untouched.
void End(Window window, IndexDialog& dialog, bool family) {
    const int row = PeopleRows_GetSel(Dialog_Item(window, RowsControl));
    if (row < 0) return;
    const PeopleIndexAnswer answer{dialog.list.At(row).individual, family, dialog.list.At(row).name};
    if (dialog.question.accept && !dialog.question.accept(window, answer.individual)) return;
    dialog.answer = answer;
    Dialog_End(window, 1);
}

// The name box passes its keys on: they move through the list while the name is typed.
bool OnKey(Window window, IndexDialog& dialog, int key) {
    const Window box = Dialog_Item(window, NameBox);
    switch (key) {
        case VK_TAB:
            FormNav_MoveFocus(window, box, Key_IsDown(VK_SHIFT) ? FormMove::Previous : FormMove::Next, false);
            return true;
        case VK_RETURN: End(window, dialog, false); return true;
        case VK_ESCAPE:
            // The first Escape empties a filled box, the next one closes the index.
            if (Window_GetText(box).empty())
                Dialog_End(window, 0);
            else
                Window_SetText(box, {});
            return true;
        // Other keys are offered to the rows, and the result says whether they used them.
        default: return PeopleRows_OnKey(Dialog_Item(window, RowsControl), key);
    }
}

LResult IndexProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        Window_SetLong(window, SLOT_USER, lParam);
        Open(window, *FromParam<IndexDialog>(lParam));
    }
    // Null until WM_INITDIALOG has stored the pointer. Messages that come earlier go to the
    // default procedure.
    auto* dialog = FromParam<IndexDialog>(Window_GetLong(window, SLOT_USER));
    if (message == WM_KEYDOWN && dialog) return OnKey(window, *dialog, static_cast<int>(wParam));
    if (message != WM_COMMAND || !dialog) return VkwDlg_DefWndProc(window, message, wParam, lParam);
    const Window rows = Dialog_Item(window, RowsControl);
    const int id = LoWord(wParam);
    const int what = HiWord(wParam);
    if (id == NameBox && what == EN_CHANGE) OnTyped(window, *dialog);
    if (id == RowsControl && what == PEOPLE_SELECTED) {
        // Chosen by other means, somebody else is selected than was typed.
        if (const Window box = Dialog_Item(window, NameBox); Focus_Get() != box) Window_SetText(box, {});
        ShowSelected(window, *dialog);
    }
    if (id == RowsControl && what == PEOPLE_CHOSEN) End(window, *dialog, false);
    if (what == BN_CLICKED) switch (id) {
            case IDOK: End(window, *dialog, false); return 0;
            case GoToFamily: End(window, *dialog, true); return 0;
            case IDCANCEL: Dialog_End(window, 0); return 0;
            case OptionsButton:
                ChangeOptions(window, *dialog);
                Focus_Set(rows);  // where Enter chooses
                return 0;
            case FindButton:
                if (VkwDlg_Box(Label(Name::FindInIndexTemplate), window, FindProc, AsParam(dialog)))
                    PeopleRows_SetSel(rows, dialog->first_match);
                // Needed even if Find was cancelled: an attempt that missed has cleared the
                // matches, and the buttons must show it.
                ShowSelected(window, *dialog);
                Focus_Set(rows);
                return 0;
            case NextButton:
            case PreviousButton: {
                // Goes on from the selected row, not from the last match, so moving through the
                // list by hand changes where the search continues.
                const int row =
                    dialog->list.FindAnywhere(dialog->sought, PeopleRows_GetSel(rows), id == NextButton);
                if (row >= 0) PeopleRows_SetSel(rows, row);
                return 0;
            }
        }
    return VkwDlg_DefWndProc(window, message, wParam, lParam);
}

}  // namespace

PeopleIndexAnswer IndIndex_Run(Window owner, FamilyFile& file, const PeopleIndexQuestion& question) {
    // With nobody in the file there is nothing to pick, and the answer is the same as on
    // cancelling.
    if (Ind_GetCount(file) == 0) return {};
    IndIndex_RegisterClass();
    IndexOptions options = DBPrefsGetIndexOptions(file);
    PeopleList list(file, options, question.list);
    IndexDialog dialog{.file = file, .question = question, .options = options, .list = std::move(list)};
    // The result needn't be looked at, since the answer is filled in only when somebody was
    // accepted.
    VkwDlg_Box(Label(Name::PeopleIndexTemplate), owner, IndexProc, AsParam(&dialog));
    return dialog.answer;
}
