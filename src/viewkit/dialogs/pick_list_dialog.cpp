/*
 * Lets the user gather items from a list of available ones into a list of chosen ones. The window
 * holds a pointer to a working copy of the caller's record, and the procedure builds a Picker
 * around it for each command. Picker changes `chosen` and its list box together, because row
 * numbers of the box are used as indexes into the vector.
 */
#include "viewkit/dialogs/pick_list_dialog.h"

#include <algorithm>

#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/windows/input.h"
#include "texts/labels.h"

namespace {

enum : int {
    TextAvailable = 1001,
    ListAvailable = 1002,
    TextChosen = 1003,
    ListChosen = 1004,
    ButtonAdd = 104,
    ButtonAddAll = 105,
    ButtonRemove = 107,
    ButtonRemoveAll = 108,
};
using Item = PickListDlg::Item;

void Fill(Window list, std::vector<Item>& items, bool by_text) {
    if (by_text)
        std::ranges::stable_sort(items, [](const Item& a, const Item& b) {
            return Locale_StringCompare(a.text, b.text, IgnoreNothing) < 0;
        });
    for (const Item& item : items) ListBox_Add(list, item.text);
}

// The lists show the items of the record row by row.
struct Picker {
    PickListDlg& record;
    Window available;
    Window chosen;

    void Add(int row) {
        const Item& item = record.available[row];
        // Items are told apart by id, not by text; one that is already chosen is passed over
        // silently. A new one goes to the end, even when the lists were sorted at the start.
        if (std::ranges::find(record.chosen, item.id, &Item::id) != record.chosen.end()) return;
        record.chosen.push_back(item);
        ListBox_Add(chosen, item.text);
    }
    void AddSelected() {
        const int row = ListBox_GetSel(available);
        if (row < 0) return;
        Add(row);
        // On the last of 5 rows, min(5, 4) keeps the selection at row 4.
        ListBox_SetSel(available,
                       std::min(row + 1, ListBox_Count(available) - 1));  // ready for the next click
    }
    void AddAll() {
        for (int row = 0; row < static_cast<int>(record.available.size()); ++row) Add(row);
    }
    void RemoveSelected() {
        const std::vector<int> rows = ListBox_SelectedRows(chosen);
        // Goes from the last row to the first, since each removal shifts the rows after it: with 1
        // and 3 selected, removing 1 first would turn 3 into 2.
        for (auto row = rows.rbegin(); row != rows.rend(); ++row) {
            record.chosen.erase(record.chosen.begin() + *row);
            ListBox_Delete(chosen, *row);
        }
        Deselect();
        const int left = ListBox_Count(chosen);
        // Selects the row that took the place of the first one removed. If 3 and 4 of five rows
        // go, three are left and min(3, 2) selects row 2.
        if (left)
            Window_SendMessage(chosen, LB_SETSEL, 1, std::min(rows.empty() ? 0 : rows.front(), left - 1));
    }
    void RemoveAll() {
        record.chosen.clear();
        ListBox_Clear(chosen);
    }
    // For LB_SETSEL, -1 means all rows; the message works only on a list with multiple selection.
    void Deselect() { Window_SendMessage(chosen, LB_SETSEL, 0, -1); }
};

void Start(Window dialog, PickListDlg& record) {
    Window_SetText(dialog, record.title);
    Dialog_SetItemText(dialog, TextAvailable, record.available_caption);
    Dialog_SetItemText(dialog, TextChosen, record.chosen_caption);
    Dialog_SetItemText(dialog, ID_HELP_TOPIC, record.help_topic);
    Fill(Dialog_Item(dialog, ListAvailable), record.available, record.by_text);
    Fill(Dialog_Item(dialog, ListChosen), record.chosen, record.by_text);
}

LResult PickerProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        Window_SetLong(dialog, SLOT_DIALOG_RECORD, lParam);
        Start(dialog, *FromParam<PickListDlg>(lParam));
        // Leaves it to the system to set the first focus.
        return 1;
    }
    auto* record = FromParam<PickListDlg>(Window_GetLong(dialog, SLOT_DIALOG_RECORD));
    if (message != WM_COMMAND || !record) return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
    Picker picker{*record, Dialog_Item(dialog, ListAvailable), Dialog_Item(dialog, ListChosen)};
    const int id = LoWord(wParam), notification = HiWord(wParam);
    if (id == ListAvailable || id == ListChosen) {
        const bool from = id == ListAvailable;
        if (notification == LBN_DBLCLK) from ? picker.AddSelected() : picker.RemoveSelected();
        // Entering one list clears the selection in the other.
        if (notification == LBN_SETFOCUS) from ? picker.Deselect() : ListBox_SetSel(picker.available, -1);
        return 0;
    }
    if (notification != BN_CLICKED) return 0;
    switch (id) {
        case IDOK:
        case IDCANCEL: Dialog_End(dialog, id == IDOK); return 0;
        case ButtonAdd: picker.AddSelected(); return 0;
        case ButtonAddAll: picker.AddAll(); return 0;
        case ButtonRemove: picker.RemoveSelected(); return 0;
        case ButtonRemoveAll: picker.RemoveAll(); return 0;
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

}  // namespace

bool PickListDlg_Run(Window owner, PickListDlg& list) {
    // Cancel drops this copy, so the caller's record stays as it was; OK takes over the chosen
    // items alone, not the sorted order of the available ones.
    PickListDlg edited = list;
    if (VkwDlg_Box(Label(Name::PickListTemplate), owner, PickerProc, AsParam(&edited)) != 1) return false;
    list.chosen = std::move(edited.chosen);
    return true;
}
