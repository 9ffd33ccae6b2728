/*
 * Asks the user how a file is to be imported, in dialogs that open one another. Ged_AskImport runs
 * OptionsProc, from which the list of items opens, and from that the choice of another field or
 * the name of a new fact. The opener passes a pointer to its data, which the procedure keeps in
 * SLOT_USER from WM_INITDIALOG on and works on in place, so the data must live until the box
 * closes. A box that ends with 0 tells its opener to change nothing. Options and facts are stored
 * only after OK in the first dialog.
 */
#include "exchange/gedcom/import_dialog.h"

#include <optional>

#include "exchange/gedcom/import_items.h"
#include "model/fact_labels.h"
#include "platform/base/locale.h"
#include "platform/base/texts.h"
#include "platform/ui/controls.h"
#include "platform/ui/dialog.h"

namespace {

std::u16string Format(int text, std::u16string argument) {
    return Text_Format(String_Load(text), {std::move(argument)});
}

// ---- the name of a new fact ----

constexpr int NameEdit = 1035;

LResult NewFactProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    // The slot isn't filled yet when WM_INITDIALOG comes, so that branch takes the string from
    // lParam and not from `name`.
    auto* name = FromParam<std::u16string>(Window_GetLong(dialog, SLOT_USER));
    if (message == WM_INITDIALOG) {
        Window_SetLong(dialog, SLOT_USER, lParam);
        Edit_SetLimit(Dialog_Item(dialog, NameEdit), FactLabelMaxLength);
        Dialog_SetItemText(dialog, NameEdit, *FromParam<std::u16string>(lParam));
        Edit_SelectAll(Dialog_Item(dialog, NameEdit));
    }
    // Cancel empties the string, and so does OK when only blanks were typed. Both end the box with
    // 0, so the caller doesn't ask for a fact without a name.
    if (message == WM_COMMAND && HiWord(wParam) == BN_CLICKED &&
        (LoWord(wParam) == IDOK || LoWord(wParam) == IDCANCEL)) {
        *name = LoWord(wParam) == IDOK ? String_Trim(Dialog_GetItemText(dialog, NameEdit)) : std::u16string();
        Dialog_End(dialog, !name->empty());
        return 0;
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

// ---- another field for an item ----

constexpr int FieldPrompt = 1025, FieldItem = 1026, FieldList = 1027;
constexpr int TextChoose = 2747, TextPutInto = 2748;

// Change makes one for the time of the box. FieldProc sets the target in `items` itself and
// returns only whether it did.
struct FieldChoice {
    GedItems& items;
    std::size_t item;
};

LResult FieldProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    const Window list = Dialog_Item(dialog, FieldList);
    if (message == WM_INITDIALOG) {
        Window_SetLong(dialog, SLOT_USER, lParam);
        const auto& choice = *FromParam<FieldChoice>(lParam);
        Dialog_SetItemText(dialog, FieldPrompt, String_Load(TextChoose));
        Dialog_SetItemText(dialog, FieldItem, Format(TextPutInto, choice.items.NameOf(choice.item)));
        // Each row carries its target as data, so the choice is read from the row and doesn't
        // depend on its position.
        for (const FIELDCODE target : choice.items.FreeTargets(choice.item)) {
            const int row = ListBox_Add(list, choice.items.TargetName(choice.item, target), target);
            if (target == choice.items.All()[choice.item].target) ListBox_SetSel(list, row);
        }
    }
    if (message == WM_COMMAND) {
        const int id = LoWord(wParam);
        const int what = HiWord(wParam);
        if ((id == FieldList && what == LBN_DBLCLK) || (id == IDOK && what == BN_CLICKED)) {
            const auto& choice = *FromParam<FieldChoice>(Window_GetLong(dialog, SLOT_USER));
            // A double click counts as OK. When no row is selected, OK ends the box with 0, as
            // Cancel does, and the item keeps its target.
            const int row = ListBox_GetSel(list);
            if (row >= 0)
                choice.items.SetTarget(choice.item, static_cast<FIELDCODE>(ListBox_GetData(list, row)));
            Dialog_End(dialog, row >= 0);
            return 0;
        }
        if (id == IDCANCEL && what == BN_CLICKED) return Dialog_End(dialog, 0), 0;
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

// ---- all items ----

constexpr int ItemList = 1000, ChangeButton = 1022, ExcludeButton = 1028, NewFactButton = 1033;
constexpr int TextExclude = 2780, TextChange = 2781, TextInclude = 2782;

// A row has the number of its item, so it is taken out and put back at the same place, and must
// exist beforehand. Whoever changes an item selects a row again afterwards.
void ShowItem(Window list, const GedItems& items, std::size_t item) {
    const GedItems::Item& shown = items.All()[item];
    const std::u16string target = items.TargetName(item, shown.target);
    // The tabs lead to the stops that ItemsProc sets. An item whose target has no name gets
    // neither the arrow nor the last column.
    const std::u16string text = ToUtf16(Ged_TagText(shown.tag)) + u"\t" + items.NameOf(item) +
                                (target.empty() ? u"" : u"\t→\t" + target);
    ListBox_Delete(list, static_cast<int>(item));
    ListBox_Insert(list, static_cast<int>(item), text);
}

void UpdateButtons(Window dialog, const GedItems& items) {
    const int row = ListBox_GetSel(Dialog_Item(dialog, ItemList));
    // Without a selected row this is a huge number. Each use of `item` below stands behind a
    // condition that is false in that case; keep it so when adding one.
    const auto item = static_cast<std::size_t>(row);
    const bool included = row >= 0 && items.All()[item].target;
    // An excluded item can be included even if a single target is free, while an included one
    // needs more than one to have something to change to.
    const bool can_change =
        row >= 0 && !items.IsFixed(item) && (!included || items.FreeTargets(item).size() > 1);
    Dialog_SetItemText(dialog, ChangeButton, String_Load(row < 0 || included ? TextChange : TextInclude));
    Window_Enable(Dialog_Item(dialog, ChangeButton), can_change);
    Window_Enable(Dialog_Item(dialog, NewFactButton), can_change && items.CanBeFact(item));
    Window_Enable(Dialog_Item(dialog, ExcludeButton), included && !items.IsFixed(item));
}

void Change(Window dialog, GedItems& items, std::size_t item) {
    // A single free target is set without asking. Otherwise FieldProc has already set the chosen
    // one when the box returns, and only the row has to follow. After Cancel both stay as they
    // were.
    const std::vector<FIELDCODE> targets = items.FreeTargets(item);
    if (targets.size() == 1)
        items.SetTarget(item, targets.front());
    else if (FieldChoice choice{items, item}; !VkwDlg_Box(Label(821), dialog, FieldProc, AsParam(&choice)))
        return;
    const Window list = Dialog_Item(dialog, ItemList);
    ShowItem(list, items, item);
    ListBox_SetSel(list, static_cast<int>(item));
    UpdateButtons(dialog, items);
}

LResult ItemsProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    const Window list = Dialog_Item(dialog, ItemList);
    if (message == WM_INITDIALOG) {
        Window_SetLong(dialog, SLOT_USER, lParam);
        const auto& items = *FromParam<GedItems>(lParam);
        ListBox_SetTabStops(list, {36, 146, 158});
        for (std::size_t i = 0; i < items.All().size(); ++i) {
            // ShowItem replaces a row, so there has to be an empty one first.
            ListBox_Add(list, {});
            ShowItem(list, items, i);
        }
        Dialog_SetItemText(dialog, ExcludeButton, String_Load(TextExclude));
        // While no row is selected, this turns all three buttons off.
        UpdateButtons(dialog, items);
    }
    if (message != WM_COMMAND) return VkwDlg_DefWndProc(dialog, message, wParam, lParam);

    auto& items = *FromParam<GedItems>(Window_GetLong(dialog, SLOT_USER));
    const int id = LoWord(wParam);
    const int what = HiWord(wParam);
    const int row = ListBox_GetSel(list);
    const auto item = static_cast<std::size_t>(row);
    if (id == ItemList && what == LBN_SELCHANGE) UpdateButtons(dialog, items);
    // A double click does what the button does. Asking whether that is enabled applies the rules
    // of UpdateButtons, and also makes sure that a row is selected.
    if (id == ItemList && what == LBN_DBLCLK && Window_IsEnabled(Dialog_Item(dialog, ChangeButton)))
        Change(dialog, items, item);
    if (what != BN_CLICKED) return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
    switch (id) {
        case ChangeButton:
            if (row >= 0) Change(dialog, items, item);
            return 0;
        case ExcludeButton:
            if (row < 0) return 0;
            items.SetTarget(item, FIELDCODE_NONE);
            ShowItem(list, items, item);
            // Moves on to the next row, so that pressing the button again excludes the next item.
            // On the last of 10 rows, min(10, 9) stays at row 9.
            ListBox_SetSel(list, std::min(row + 1, ListBox_Count(list) - 1));
            UpdateButtons(dialog, items);
            return 0;
        case NewFactButton: {
            // The item's name is what NewFactProc proposes; the same string then brings back what
            // the user made of it.
            std::u16string name = row >= 0 ? items.NameOf(item) : std::u16string();
            if (row < 0 || !VkwDlg_Box(Label(822), dialog, NewFactProc, AsParam(&name))) return 0;
            items.SetTarget(item, items.FactNamed(item, name));
            ShowItem(list, items, item);
            ListBox_SetSel(list, row);
            UpdateButtons(dialog, items);
            return 0;
        }
        case IDOK:
        case IDCANCEL: Dialog_End(dialog, id == IDOK); return 0;
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

// ---- how to import ----

constexpr int DropUnderscores = 1001, SpacePlaces = 1002, KeepStart = 1003, KeepEnd = 1004,
              ItemsButton = 1005;

struct ImportQuestion {
    FamilyFile& file;
    const GedImporter& import;
    GedImportOptions& options;
    GedFactMap& facts;
    // Empty until the list of items is closed with OK. From then on it holds the choices for the
    // next time the list is opened, and tells Ged_AskImport that there is a new map to store.
    std::optional<GedItems> items;
};

LResult OptionsProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        Window_SetLong(dialog, SLOT_USER, lParam);
        const GedImportOptions& options = FromParam<ImportQuestion>(lParam)->options;
        Dialog_Check(dialog, DropUnderscores, options.drop_underscores);
        Dialog_Check(dialog, SpacePlaces, options.space_places);
        Dialog_Check(dialog, options.keep_place_start ? KeepStart : KeepEnd, 1);
    }
    if (message == WM_COMMAND && HiWord(wParam) == BN_CLICKED) {
        auto& question = *FromParam<ImportQuestion>(Window_GetLong(dialog, SLOT_USER));
        switch (LoWord(wParam)) {
            case ItemsButton: {
                // The list works on a copy, so Cancel there drops its changes but not those that
                // an earlier OK confirmed.
                GedItems items = question.items ? *question.items : GedItems(question.file, question.import);
                if (VkwDlg_Box(Label(819), dialog, ItemsProc, AsParam(&items))) question.items.emplace(items);
                return 0;
            }
            case IDOK:
                // The options are written only on OK. KeepStart and KeepEnd are the two sides of
                // one choice, so reading the first is enough.
                question.options.drop_underscores = Dialog_IsChecked(dialog, DropUnderscores) != 0;
                question.options.space_places = Dialog_IsChecked(dialog, SpacePlaces) != 0;
                question.options.keep_place_start = Dialog_IsChecked(dialog, KeepStart) != 0;
                Dialog_End(dialog, 1);
                return 0;
            case IDCANCEL: Dialog_End(dialog, 0); return 0;
            case ID_HELP: DlgBoxPostHelpMsg(dialog); return 0;
        }
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

}  // namespace

bool Ged_AskImport(Window owner, FamilyFile& file, const GedImporter& import, GedImportOptions& options,
                   GedFactMap& facts) {
    // Replaces what the caller had in `options`, even if the user then cancels.
    options = Ged_LoadImportOptions(file);
    ImportQuestion question{file, import, options, facts, std::nullopt};
    // Cancel here also drops items that were confirmed in the list: nothing is stored, and `facts`
    // is left alone.
    if (!VkwDlg_Box("VKWDlgGEDImpOptions", owner, OptionsProc, AsParam(&question))) return false;
    Ged_StoreImportOptions(file, options);
    if (question.items) {
        facts = question.items->Finish();
        facts.Store(file, GedDirection::Import);
        // `options` now points to the caller's map, so `facts` must live for as long as these
        // options are used. If the list was never confirmed, the pointer stays as it was loaded.
        options.facts = &facts;
    }
    return true;
}
