/*
 * Lets the user decide where each item of an ItemMap goes, or that it is left out. ItemsProc shows
 * the list; a button or a double click goes through Press to Edit, which sets the target directly
 * or asks in a further dialog, NewFactProc for a name and FieldProc for a field. All of them work
 * on the caller's map at once, so ImpMap_RunItemsDialog keeps a copy of the items and puts the
 * targets back on Cancel. Each dialog gets its data as lParam when it opens and keeps the pointer
 * in SLOT_USER.
 */
#include "exchange/items/items_dialog.h"

#include <algorithm>

#include "exchange/items/old_format_items.h"
#include "model/facts/fact_labels.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/drawing/color.h"
#include "platform/ui/drawing/device.h"
#include "platform/ui/windows/input.h"
#include "storage/pages/undo.h"
#include "texts/exchange.h"

namespace {

void SetHelp(Window dialog, int topic) {
    constexpr int hidden_id = 7501;
    Dialog_SetItemText(dialog, hidden_id, ToUtf16(std::to_string(topic)));
}

// ---- the name of a new fact ----

constexpr int NameEdit = 1035;

// The caller's string is both the name proposed at first and the answer; it comes back empty after
// Cancel.
LResult NewFactProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    auto* name = FromParam<std::u16string>(Window_GetLong(dialog, SLOT_USER));
    if (message == WM_INITDIALOG) {
        // The pointer read above isn't set yet in this message, so the text is taken from lParam.
        Window_SetLong(dialog, SLOT_USER, lParam);
        Edit_SetLimit(Dialog_Item(dialog, NameEdit), FactLabelMaxLength);
        Dialog_SetItemText(dialog, NameEdit, *FromParam<std::u16string>(lParam));
        Edit_SelectAll(Dialog_Item(dialog, NameEdit));
    }
    if (message == WM_COMMAND && HiWord(wParam) == BN_CLICKED &&
        (LoWord(wParam) == IDOK || LoWord(wParam) == IDCANCEL)) {
        *name = LoWord(wParam) == IDOK ? String_Trim(Dialog_GetItemText(dialog, NameEdit)) : std::u16string();
        // A name of blanks is empty once trimmed, so OK then ends the dialog as Cancel does.
        Dialog_End(dialog, !name->empty());
        return 0;
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

// ---- another field for an item ----

constexpr int FieldPrompt = 1025, FieldItem = 1026, FieldList = 1027;

// Lives in Edit while the dialog runs. The proposed field is the row to select first: the present
// target, or the fact just named.
struct FieldChoice {
    ItemMap& items;
    std::size_t item;
    FIELDCODE proposed;
};

LResult FieldProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    const Window list = Dialog_Item(dialog, FieldList);
    if (message == WM_INITDIALOG) {
        Window_SetLong(dialog, SLOT_USER, lParam);
        const auto& choice = *FromParam<FieldChoice>(lParam);
        Dialog_SetItemText(dialog, FieldPrompt, String_Load(Text::ChooseField));
        Dialog_SetItemText(dialog, FieldItem,
                           Text_Format(String_Load(Text::PutIntoField), {choice.items.NameOf(choice.item)}));
        SetHelp(dialog, choice.items.GetWords().field_help);
        for (const FIELDCODE target : choice.items.FreeTargets(choice.item)) {
            // The row carries its field as data, so OK can read the choice from the list alone.
            const int row = ListBox_Add(list, choice.items.TargetName(choice.item, target), target);
            // Row 0 serves when the proposed field isn't offered, as when another item holds that
            // fact.
            if (!row || target == choice.proposed) ListBox_SetSel(list, row);
        }
    }
    if (message == WM_COMMAND) {
        const int id = LoWord(wParam);
        const int what = HiWord(wParam);
        if ((id == FieldList && what == LBN_DBLCLK) || (id == IDOK && what == BN_CLICKED)) {
            const auto& choice = *FromParam<FieldChoice>(Window_GetLong(dialog, SLOT_USER));
            const int row = ListBox_GetSel(list);
            if (row >= 0)
                choice.items.SetTarget(choice.item, static_cast<FIELDCODE>(ListBox_GetData(list, row)));
            // Without a selected row this ends like Cancel, and Edit reports no change.
            Dialog_End(dialog, row >= 0);
            return 0;
        }
        if (id == IDCANCEL && what == BN_CLICKED) return Dialog_End(dialog, 0), 0;
        if (id == ID_HELP && what == BN_CLICKED) return DlgBoxPostHelpMsg(dialog), 0;
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

// ---- all items ----

constexpr int ItemList = 1000, ChangeButton = 1022, ExcludeButton = 1028, SourceHeading = 1029,
              TargetHeading = 1032, NewFactButton = 1033;

// DrawRow doesn't read this text but asks the items itself, so a change to what a row says belongs
// in both.
std::u16string RowText(const ItemMap& items, std::size_t item) {
    const std::u16string code = items.CodeOf(item);
    const FIELDCODE target = items.All()[item].target;
    return (code.empty() ? code : code + u"\t") + items.NameOf(item) +
           (target ? u"\t→\t" + items.TargetName(item, target) : u"");
}

// Items that can't be changed have a colour of their own.
void DrawRow(const ItemMap& items, const DrawItem& row) {
    // Draws no text, but fills the row with its background. This comes before the test, as an
    // empty list is drawn too, with row -1.
    DC_ExtTextOut(row.device, 0, 0, ETO_OPAQUE, &row.rect, {});
    if (row.row < 0) return;
    const auto item = static_cast<std::size_t>(row.row);
    // A selected row keeps the colour that goes with its highlight.
    if (items.IsFixed(item) && !(row.state & ODS_SELECTED)) DC_SetTextColor(row.device, Color(ColorPending));
    const auto cell = [&](int from, int to, const std::u16string& text) {
        // Columns are given in dialog units and converted here, so they grow with the dialog's
        // font.
        const Rect across = Dialog_MapRect({from, 0, to, 0});
        Rect place{row.rect.left + across.left, row.rect.top, row.rect.left + across.right, row.rect.bottom};
        DrawText(row.device, text, place, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    };
    constexpr int code_at = 2, name_at = 40, arrow_at = 146, target_at = 158, end_at = 250;  // dialog units
    const std::u16string code = items.CodeOf(item);
    cell(code_at, name_at, code);
    // Without a code the name begins at the left edge and has that column's width as well.
    cell(code.empty() ? code_at : name_at, arrow_at, items.NameOf(item));
    if (const FIELDCODE target = items.All()[item].target) {
        cell(arrow_at, target_at, u"→");
        cell(target_at, end_at, items.TargetName(item, target));
    }
}

void UpdateButtons(Window dialog, const ItemMap& items) {
    const Window list = Dialog_Item(dialog, ItemList);
    const int row = ListBox_GetSel(list);
    // Means nothing when no row is selected; each use below tests the row first.
    const auto item = static_cast<std::size_t>(row);
    const bool is_free = row >= 0 && !items.IsFixed(item);
    const bool included = row >= 0 && items.All()[item].target;
    const auto enable = [&](int id, bool on) {
        const Window button = Dialog_Item(dialog, id);
        // A disabled button that kept the focus would leave the keyboard without effect, so the
        // focus goes to OK beforehand.
        if (!on && Focus_Get() == button) Focus_Set(Dialog_Item(dialog, IDOK));
        Window_Enable(button, on);
    };
    Dialog_SetItemText(dialog, ChangeButton,
                       String_Load(row < 0 || included ? Text::ChangeFieldButton : Text::IncludeItemButton));
    // An included item counts its present field among the free ones and needs a second to change
    // to; for one that was left out, a single field is enough.
    enable(ChangeButton, is_free && items.FreeTargets(item).size() > (included ? 1 : 0));
    enable(NewFactButton, is_free && items.CanBeFact(item));
    enable(ExcludeButton, is_free && included);
}

void Open(Window dialog, const ItemMap& items) {
    const ItemMap::Words words = items.GetWords();
    Window_SetText(dialog, String_Load(words.title));
    Dialog_SetItemText(dialog, SourceHeading, String_Load(words.sources));
    Dialog_SetItemText(dialog, TargetHeading, String_Load(words.targets));
    SetHelp(dialog, words.help);
    if (!items.MakesFacts()) Window_Show(Dialog_Item(dialog, NewFactButton), SW_HIDE);
    const Window list = Dialog_Item(dialog, ItemList);
    // The row's number is the item's index everywhere in this dialog, so the list must stay in
    // this order and must not be sorted.
    for (std::size_t item = 0; item < items.All().size(); ++item) ListBox_Add(list, RowText(items, item));
    UpdateButtons(dialog, items);
}

// False: nothing was changed.
bool Edit(Window dialog, ItemMap& items, std::size_t item, int button) {
    if (button == ExcludeButton) return items.SetTarget(item, FIELDCODE_NONE), true;
    FieldChoice choice{items, item, items.All()[item].target};
    if (button == NewFactButton) {
        std::u16string name = items.NameOf(item);
        if (!VkwDlg_Box("VKWDLGCREATEFACT", dialog, NewFactProc, AsParam(&name))) return false;
        // Only proposed here; the target is set further down, once it is known which fields are
        // free.
        choice.proposed = items.FactNamed(item, name);
    }
    // Another item may have the fact already; then it isn't among them.
    const std::vector<FIELDCODE> targets = items.FreeTargets(item);
    // With a single field there is nothing to ask. For ChangeButton the list can't be empty, as
    // UpdateButtons enables it only where a field is free.
    if (targets.size() > 1) return VkwDlg_Box("VKWDLGCHANGEFIELDS", dialog, FieldProc, AsParam(&choice)) != 0;
    items.SetTarget(item, targets.front());
    return true;
}

// A double click on an item that has only one place to go.
void TellWhyNot(Window dialog, const ItemMap& items, std::size_t item) {
    if (items.IsFixed(item))
        MsgBox_Warning(dialog, Text::Fixed);
    else if (items.All()[item].target)
        MsgBox_Warning(dialog, Text::NoOther);
}

void Press(Window dialog, ItemMap& items, int button) {
    const Window list = Dialog_Item(dialog, ItemList);
    const int row = ListBox_GetSel(list);
    const auto item = static_cast<std::size_t>(row);
    // A double click arrives here as ChangeButton even when that is disabled, so the state of the
    // button decides.
    if (!Window_IsEnabled(Dialog_Item(dialog, button))) return TellWhyNot(dialog, items, item);
    if (!Edit(dialog, items, item, button)) return;
    // The row is taken out and put in again at the same place, so that it shows the new target.
    ListBox_Delete(list, row);
    ListBox_Insert(list, row, RowText(items, item));
    // Goes on to the next row, so that pressing the button again treats the next item. On the last
    // of 5 rows, min(5, 4) stays at 4.
    ListBox_SetSel(list, std::min(row + 1, ListBox_Count(list) - 1));
    // The list reports no LBN_SELCHANGE when the program itself moves the selection, so the
    // buttons are updated by hand.
    UpdateButtons(dialog, items);
}

LResult ItemsProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        Window_SetLong(dialog, SLOT_USER, lParam);
        Open(dialog, *FromParam<ItemMap>(lParam));
    }
    // The pointer is still null for messages that come before WM_INITDIALOG; those rows are left
    // to the default procedure.
    if (const auto* items = FromParam<ItemMap>(Window_GetLong(dialog, SLOT_USER));
        items && message == WM_DRAWITEM)
        return DrawRow(*items, *FromParam<const DrawItem>(lParam)), 1;
    if (message != WM_COMMAND) return VkwDlg_DefWndProc(dialog, message, wParam, lParam);

    auto& items = *FromParam<ItemMap>(Window_GetLong(dialog, SLOT_USER));
    const int id = LoWord(wParam);
    const int what = HiWord(wParam);
    if (id == ItemList && what == LBN_SELCHANGE) UpdateButtons(dialog, items);
    if (id == ItemList && what == LBN_DBLCLK) Press(dialog, items, ChangeButton);
    if (what == BN_CLICKED) switch (id) {
            case ChangeButton:
            case ExcludeButton:
            case NewFactButton: Press(dialog, items, id); return 0;
            case IDOK:
            case IDCANCEL: Dialog_End(dialog, id == IDOK); return 0;
            case ID_HELP: DlgBoxPostHelpMsg(dialog); return 0;
        }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

}  // namespace

bool ImpMap_RunItemsDialog(Window owner, ItemMap& items) {
    // Only targets change in the dialog, so the copy still matches the items by index when it is
    // put back.
    const std::vector<ItemMap::Item> before = items.All();
    if (VkwDlg_Box("VKWDLGIMPORT", owner, ItemsProc, AsParam(&items))) return true;
    for (std::size_t item = 0; item < before.size(); ++item) items.SetTarget(item, before[item].target);
    return false;
}

bool ImpMap_AskOldFormat(Window owner, FamilyFile& file) {
    OldFormatItems items(file);
    if (!ImpMap_RunItemsDialog(owner, items)) return false;
    // An action begins before and after the store, which keeps it apart from what went before and
    // what follows. Cancel returns earlier and stores nothing.
    Undo_BeginAction(file, 0);
    items.Store(file);
    Undo_BeginAction(file, 0);
    return true;
}
