/*
 * Lets the user move commands between a list of available ones and a list of chosen ones. The list
 * boxes hold the working state: a change reads the chosen rows into a vector, alters it and has
 * show refill both lists and set the buttons. The record is written when OK or Reset ends the
 * dialog, so Cancel leaves it as it was. A Page is made anew for each message and carries nothing
 * over to the next.
 */
#include "viewkit/dialogs/toolbar_dialog.h"

#include <algorithm>

#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"

namespace {

enum : int {
    Available = 1020,
    Add = 1021,
    Chosen = 1022,
    Remove = 1023,
    RemoveAll = 1024,
    Reset = 1025,
    MoveUp = 1026,
    MoveDown = 1027
};

using Button = ToolbarCustomize::Button;
constexpr int Margin = 4;
constexpr int PictureSize = 22;

// The rows' data are commands.
std::vector<int> CommandsIn(Window list) {
    std::vector<int> commands;
    for (int row = 0; row < ListBox_Count(list); ++row)
        commands.push_back(static_cast<int>(ListBox_GetData(list, row)));
    return commands;
}

// The rows are drawn by the dialog and have no strings, so LB_ADDSTRING stores the command itself
// as the row's data, which CommandsIn reads back. The selection is held to the last row: row 4
// asked of 4 rows becomes 3, and an empty list gets -1, no selection.
void Fill(Window list, const std::vector<int>& commands, int selected) {
    Window_SendMessage(list, WM_SETREDRAW, 0);
    ListBox_Clear(list);
    for (const int command : commands) Window_SendMessage(list, LB_ADDSTRING, 0, command);
    ListBox_SetSel(list, std::min(selected, ListBox_Count(list) - 1));
    Window_SendMessage(list, WM_SETREDRAW, 1);
}

struct Page {
    Window dialog;
    ToolbarCustomize& record;

    Window list(int id) const { return Dialog_Item(dialog, id); }

    // Null for a command that isn't among the available ones; draw then leaves the row alone. The
    // pointer reaches into the record's vector and holds as long as that isn't changed.
    const Button* find(int command) const {
        const auto found = std::find_if(record.available.begin(), record.available.end(),
                                        [&](const Button& b) { return b.command == command; });
        return found == record.available.end() ? nullptr : &*found;
    }

    // On the left stands what isn't chosen, in the record's order.
    void show(std::vector<int> chosen, int selected) const {
        std::vector<int> rest;
        for (const Button& button : record.available)
            if (std::find(chosen.begin(), chosen.end(), button.command) == chosen.end())
                rest.push_back(button.command);
        // The left selection is read before Fill clears the list, so it stays at its row number;
        // without one the first row is taken.
        Fill(list(Available), rest, std::max(0, ListBox_GetSel(list(Available))));
        Fill(list(Chosen), chosen, selected);
        // Has to follow both fills, since it goes by the new selections and counts.
        enable();
    }

    void enable() const {
        const int selected = ListBox_GetSel(list(Chosen)), count = ListBox_Count(list(Chosen));
        Window_Enable(list(Add),
                      ListBox_GetSel(list(Available)) >= 0 && count < ToolbarCustomize::MaxButtons);
        Window_Enable(list(Remove), selected >= 0);
        Window_Enable(list(RemoveAll), count > 0);
        Window_Enable(list(MoveUp), selected > 0);
        // In a list of 3, row 2 is the last one: 2 + 1 < 3 fails.
        Window_Enable(list(MoveDown), selected >= 0 && selected + 1 < count);
    }

    void add() const {
        std::vector<int> chosen = CommandsIn(list(Chosen));
        const int row = ListBox_GetSel(list(Available));
        // A double click gets here without the Add button, so the button's conditions are tested
        // again.
        if (row < 0 || chosen.size() >= ToolbarCustomize::MaxButtons) return;
        // With nothing selected the row is -1 and the new button goes to the front. As show then
        // selects the new button, several added in turn keep their order.
        const int at = ListBox_GetSel(list(Chosen)) + 1;  // after the selected one
        chosen.insert(chosen.begin() + at, static_cast<int>(ListBox_GetData(list(Available), row)));
        show(std::move(chosen), at);
    }

    void remove() const {
        std::vector<int> chosen = CommandsIn(list(Chosen));
        const int row = ListBox_GetSel(list(Chosen));
        if (row < 0) return;
        chosen.erase(chosen.begin() + row);
        // The same row now holds the next button; if the last one went, Fill steps back to the new
        // end.
        show(std::move(chosen), row);
    }

    void move(int by) const {
        std::vector<int> chosen = CommandsIn(list(Chosen));
        const int row = ListBox_GetSel(list(Chosen)), to = row + by;
        if (row < 0 || to < 0 || to >= static_cast<int>(chosen.size())) return;
        std::swap(chosen[row], chosen[to]);
        show(std::move(chosen), to);
    }

    void command(int id, int notification) {
        if (id == Available || id == Chosen) {
            if (notification == LBN_SELCHANGE) enable();
            if (notification == LBN_DBLCLK) id == Available ? add() : remove();
            return;
        }
        if (notification != BN_CLICKED) return;
        switch (id) {
            case Add: add(); break;
            case Remove: remove(); break;
            case RemoveAll: show({}, -1); break;
            case MoveUp: move(-1); break;
            case MoveDown: move(1); break;
            // Reset closes the dialog as OK does and hands over the chosen rows as they stand; the
            // flag alone tells the two apart.
            case Reset:
            case IDOK:
                record.reset = id == Reset;
                record.chosen = CommandsIn(list(Chosen));
                Dialog_End(dialog, 1);
                break;
            case IDCANCEL: Dialog_End(dialog, 0); break;
        }
    }

    void draw(const DrawItem& item) const {
        const Button* button = find(static_cast<int>(item.data));
        if (!button) return;
        DC_ExtTextOut(item.device, 0, 0, ETO_OPAQUE, &item.rect, {});  // the row's colour
        Rect at = item.rect;
        at.left += Margin;
        // A row 30 high leaves 4 above and below the picture of 22.
        const int top = at.top + (at.height() - PictureSize) / 2;
        if (button->picture)
            Bitmap_Paint(item.device, {at.left, top, at.left + PictureSize, top + PictureSize},
                         *button->picture);
        // Done without a picture too, so that the names stand in one column, 4 + 22 + 8 = 34 from
        // the row's left.
        at.left += PictureSize + 2 * Margin;
        DC_SetBkMode(item.device, TRANSPARENT);
        DrawText(item.device, button->name, at, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    }
};

LResult Procedure(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    // The slot is filled during WM_INITDIALOG, so that message has to take the record from lParam.
    auto* record = FromParam<ToolbarCustomize>(
        message == WM_INITDIALOG ? lParam : Window_GetLong(dialog, SLOT_DIALOG_RECORD));
    // List rows can be measured while the dialog is still being created, before WM_INITDIALOG has
    // stored the record, so this must stand ahead of the null test.
    if (message == WM_MEASUREITEM) {
        FromParam<MeasureItem>(lParam)->height = PictureSize + 2 * Margin;
        return 1;
    }
    if (!record) return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
    Page page{dialog, *record};
    switch (message) {
        case WM_INITDIALOG:
            Window_SetLong(dialog, SLOT_DIALOG_RECORD, lParam);
            page.show(record->chosen, 0);
            return 1;
        case WM_DRAWITEM: page.draw(*FromParam<const DrawItem>(lParam)); return 1;
        case WM_COMMAND: page.command(LoWord(wParam), HiWord(wParam)); return 0;
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

}  // namespace

int CustomTlbrDialog(Window owner, ToolbarCustomize& record) {
    return VkwDlg_Box("VKWDlgToolBarCustomize", owner, Procedure, AsParam(&record)) == 1;
}
