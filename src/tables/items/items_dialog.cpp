/*
 * Edits a view's list of items in a modal dialog, working on the style itself and not on a copy. A
 * change first calls Begin() on the StyleTrial, then writes to the style, and ShowChosen reads the
 * result back into chosen_ and the list box. Rows of the list count from 0 but lines of the style
 * from 1, so row + 1 is the line throughout. ItemsDlg_Run owns the trial and keeps it only after
 * OK. The window procedure finds the dialog object through a pointer stored in the window.
 */
#include "tables/items/items_dialog.h"

#include "model/fields/field_lists.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/windows/input.h"
#include "storage/styles/style.h"
#include "storage/styles/style_trial.h"
#include "tables/items/item_captions.h"
#include "tables/items/item_options.h"
#include "texts/tables.h"
#include "texts/undo.h"
#include "viewkit/dialogs/text_format_dialog.h"

namespace {

enum Controls {
    Available = 1000,
    Chosen = 1001,
    Add = 1004,
    Remove = 1006,
    RemoveAll = 1008,
    ChooseFont = 1010,
    ChooseOptions = 1018,
    Header = 1019,
    MoveUp = 1020,
    MoveDown = 1021,
};

// Lives on the stack of ItemsDlg_Run while the modal box runs. Open() must come first, because the
// other methods need window_.
class ItemsDialog {
  public:
    ItemsDialog(const ViewState& view, const ItemsKind& kind, StyleTrial& trial)
        : trial_(trial),
          owner_{*view.owner->file, view.style, view.style_index},
          kind_(kind),
          fixed_size_(view.forced_font_size),
          available_(ItemsDlg_LoadAvailable(owner_.file, view.style_index)) {}

    void Open(Window window) {
        window_ = window;
        Window_SetText(window, String_Load(kind_.title));
        if (kind_.header) Dialog_SetItemText(window, Header, String_Load(kind_.header));
        Dialog_SetItemText(window, ID_HELP_TOPIC, Text_Format(u"%d", {kind_.help}));
        if (Is({PermList, PermOutline, PermMap})) Window_Hide(Item(ChooseFont));
        const Caption wording = Is({PermList, PermScrapbook}) ? Caption::Heading : Caption::Name;
        // Rows are added in the order of available_, and OnAdd uses the selected row as an index
        // into it, so the two must stay parallel.
        for (const FIELDCODE code : available_) {
            // Relies on the numeric order of the codes: those after FGS_FGS_PAGE up to and
            // including FGS_NOTES_MRG get the prefix, the first page itself doesn't.
            const bool additional = code > FGS_FGS_PAGE && code <= FGS_NOTES_MRG;
            ListBox_Add(Item(Available), (additional ? String_Load(Text::AdditionalPage) : u"") +
                                             Field_ListCaption(owner_.file, code, wording));
        }
        ListBox_SetSel(Item(Available), 0);
        // Done before the first ShowChosen, so that no dead item is listed. The trial begins only
        // if there is something to drop; merely opening the dialog changes nothing.
        if (!Items_AreAvailable(owner_, available_)) {
            trial_.Begin();
            Items_DropUnavailable(owner_, available_);
        }
        ShowChosen(-1);
    }

    void OnCommand(int control, int notice) {
        if (control == Available || control == Chosen) {
            // A double click on a chosen row removes the whole selection, just as the button does.
            if (notice == LBN_DBLCLK) return control == Available ? OnAdd() : OnRemove(Selected());
            // Picking an available item clears the other list, so UpdateButtons then turns off the
            // buttons that act on chosen rows.
            if (control == Available && notice == LBN_SELCHANGE) Select(-1);
            return UpdateButtons();
        }
        if (notice != BN_CLICKED) return;
        switch (control) {
            case Add: return OnAdd();
            case Remove: return OnRemove(Selected());
            case RemoveAll:
                // Row -1 means all rows to LB_SETSEL, so removing everything is an ordinary
                // removal of the selection.
                Window_SendMessage(Item(Chosen), LB_SETSEL, true, -1);
                return OnRemove(Selected());
            case MoveUp: return OnMove(-1);
            case MoveDown: return OnMove(1);
            case ChooseFont:
                trial_.Begin();
                TextFmt_RunDialog(window_, owner_.file,
                                  {.style = owner_.style,
                                   .kind = owner_.style_index,
                                   .fixed_size = fixed_size_,
                                   .lines = Selected()});
                return;
            case ChooseOptions: return OnOptions();
            case IDOK: return OnOk();
            case IDCANCEL: return Dialog_End(window_, IDCANCEL);
        }
    }

  private:
    Window Item(int control) const { return Dialog_Item(window_, control); }
    bool Is(std::initializer_list<int> kinds) const {
        return std::ranges::count(kinds, owner_.style_index) != 0;
    }
    std::vector<int> Selected() const { return ListBox_SelectedRows(Item(Chosen)); }
    int Count() const { return static_cast<int>(chosen_.size()); }

    // Clears the old selection first, as the list allows several rows. A negative row leaves
    // nothing selected. The caret moves along so that the keyboard continues from the same row.
    void Select(int row) const {
        const Window list = Item(Chosen);
        Window_SendMessage(list, LB_SETSEL, false, -1);
        if (row < 0) return;
        Window_SendMessage(list, LB_SETSEL, true, row);
        Window_SendMessage(list, LB_SETCARETINDEX, row);
    }

    // The style is what counts: the list only shows it.
    void ShowChosen(int selected) {
        const Window list = Item(Chosen);
        // Clearing the list loses the scroll position, so it is read before and put back after
        // refilling.
        const LResult top = Window_SendMessage(list, LB_GETTOPINDEX);
        chosen_ = Items_Chosen(owner_);
        ListBox_Clear(list);
        for (int line = 1; line <= Count(); ++line) ListBox_Add(list, ItemCaption_Get(owner_, line));
        Window_SendMessage(list, LB_SETTOPINDEX, top);
        // After the last of five rows is removed, row 4 is asked for but Count() is 4, so row 3 is
        // selected. For an empty list this gives -1, which selects nothing.
        Select(std::min(selected, Count() - 1));
        UpdateButtons();
    }

    void UpdateButtons() const {
        const std::vector<int> rows = Selected();
        const bool one = rows.size() == 1, movable = one && !Is({PermMap});
        // A single blank row or line in the selection is enough to turn off the font button.
        const auto has_no_text = [&](int row) {
            return chosen_[row] == RPT_BLANKROW || chosen_[row] == RPT_LINE;
        };
        const std::pair<int, bool> buttons[] = {
            {Remove, !rows.empty()},
            {RemoveAll, Count() > 0},
            {MoveUp, movable && rows[0] > 0},
            {MoveDown, movable && rows[0] + 1 < Count()},
            {ChooseFont, !rows.empty() && std::ranges::none_of(rows, has_no_text)},
            {ChooseOptions, one && ItemOpt_DialogProc(chosen_[rows[0]], owner_.style_index)},
        };
        for (const auto& [button, on] : buttons) {
            // A disabled window that holds the focus would leave the keyboard dead, so the focus
            // moves to a list first.
            if (!on && Focus_Get() == Item(button)) Focus_Set(Item(Count() ? Chosen : Available));
            Window_Enable(Item(button), on);
        }
    }

    // False when the user cancelled.
    bool RunOptions(unsigned line, FIELDCODE code) const {
        // An item without a dialog counts as accepted, otherwise OnAdd would take it out again.
        const ItemOptionsDialog dialog = ItemOpt_DialogProc(code, owner_.style_index);
        return !dialog || dialog({owner_, line, code, window_});
    }

    void OnAdd() {
        if (const int limit = Items_Limit(owner_.style_index); Count() >= limit) {
            MsgBox_StringId(
                window_, Is({PermList, PermFamilyGroupSheet, PermTimeline}) ? Text::ListFull : Text::BoxFull,
                MB_ICONEXCLAMATION, {}, {limit});
            return;
        }
        const int row = ListBox_GetSel(Item(Available));
        if (row < 0) return;
        const FIELDCODE code = available_[row];
        trial_.Begin();
        // These views take an item once. Only the map says so; in the scrapbook the selection just
        // moves on.
        if (Is({PermScrapbook, PermMap}) && std::ranges::count(chosen_, code)) {
            if (Is({PermMap})) MsgBox_Warning(window_, Text::OnceOnMap);
        } else if (const unsigned line = Items_Append(owner_, code); RunOptions(line, code)) {
            ShowChosen(static_cast<int>(line) - 1);
        } else {
            // The item had to be in the style before its options could be stored under its line,
            // so Cancel takes it out again. The list box still shows the earlier state and needs
            // no refresh.
            Style_RemoveSubIndex(owner_.file, owner_.style, line);
        }
        // Moves on to the next item, so that repeated adding walks down the list, and stops at the
        // last: of 10 entries, row 9 stays at 9.
        ListBox_SetSel(Item(Available), std::min(row + 1, ListBox_Count(Item(Available)) - 1));
        Focus_Set(Item(Add));
    }

    void OnRemove(const std::vector<int>& rows) {
        if (rows.empty()) return;
        trial_.Begin();
        for (auto row = rows.rbegin(); row != rows.rend(); ++row)
            Style_RemoveSubIndex(owner_.file, owner_.style, *row + 1);
        ShowChosen(rows.front());
    }

    void OnMove(int by) {
        const std::vector<int> rows = Selected();
        if (rows.size() != 1 || rows[0] + by < 0 || rows[0] + by >= Count()) return;
        trial_.Begin();
        Style_SwapSubIndexes(owner_.file, owner_.style, rows[0] + 1, rows[0] + by + 1);
        ShowChosen(rows[0] + by);
    }

    void OnOptions() {
        const std::vector<int> rows = Selected();
        if (rows.size() != 1) return;
        trial_.Begin();
        // The result doesn't matter here: after Cancel the item stays, unlike in OnAdd.
        RunOptions(rows[0] + 1, chosen_[rows[0]]);
        ShowChosen(rows[0]);
    }

    void OnOk() const {
        // An empty list is refused and the dialog stays open.
        if (chosen_.empty())
            return MsgBox_Warning(window_,
                                  Is({PermFamilyGroupSheet}) ? Text::NoPageIncluded : Text::NoItemIncluded);
        for (int row = 0; row < Count(); ++row)
            Telemetry("Items2Include", "Item", ToUtf8(ListBox_GetText(Item(Chosen), row)));
        Dialog_End(window_, IDOK);
    }

    StyleTrial& trial_;
    // Must be declared before available_, whose initializer reads owner_.file.
    const ItemsOwner owner_;
    const ItemsKind& kind_;
    const int fixed_size_;
    const std::vector<FIELDCODE> available_;
    // What the list box shows: chosen_[row] is the item on line row + 1. Refreshed only by
    // ShowChosen.
    std::vector<FIELDCODE> chosen_;
    Window window_ = nullptr;
};

LResult ItemsDlg_Proc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        // The pointer is stored after Open(), so commands that arise while the lists are being
        // filled find no dialog and go to the default procedure, as do messages that come before
        // WM_INITDIALOG.
        FromParam<ItemsDialog>(lParam)->Open(window);
        Window_SetLong(window, SLOT_DIALOG_RECORD, lParam);
        return 1;
    }
    auto* dialog = FromParam<ItemsDialog>(Window_GetLong(window, SLOT_DIALOG_RECORD));
    if (message != WM_COMMAND || !dialog || LoWord(wParam) == ID_HELP)
        return VkwDlg_DefWndProc(window, message, wParam, lParam);
    dialog->OnCommand(LoWord(wParam), HiWord(wParam));
    return 0;
}

}  // namespace

bool ItemsDlg_Run(ViewState& view) {
    const ItemsKind* kind = Items_KindOf(view.style_index);
    if (!kind || !view.owner->file) return false;
    StyleTrial trial(*view.owner->file, view.style, Undo::ItemsToInclude);
    ItemsDialog dialog(view, *kind, trial);
    // Keep() is reached only after OK. The trial is declared before the dialog, which holds a
    // reference to it.
    return VkwDlg_Box("VKWDLGFIELDSEL", view.window, ItemsDlg_Proc, AsParam(&dialog)) == IDOK && trial.Keep();
}
