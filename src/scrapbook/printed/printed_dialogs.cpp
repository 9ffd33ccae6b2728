/*
 * Runs the two dialogs that decide how the printed scrapbook is laid out and which items it takes.
 * Both describe themselves to OptionDlg_Run: plain options are tied to keys of the style, and
 * callbacks handle the rest. The size of the custom grid and the category live in local variables
 * while the dialog is open, and go into the style in the stored callback.
 */
#include "scrapbook/printed/printed_dialogs.h"

#include "pictures/store/object_records.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "scrapbook/printed/print_layout.h"
#include "storage/styles/style.h"
#include "texts/scrapbook.h"
#include "texts/undo.h"
#include "viewkit/controls/bitmap_button.h"
#include "viewkit/dialogs/option_dialog.h"
#include "viewkit/fastfields/word_lists.h"

namespace {

// Draws a small page of 54 by 70 pixels with a margin of 2 on each side. Across, 0 becomes 2, 5000
// becomes 27 and 10,000 becomes 52.
BitmapRef DrawLayout(const std::vector<Rect>& cells) {
    constexpr Rect page{0, 0, 54, 70};
    const BitmapRef picture = Bitmap_Create(page.right, page.bottom);
    const BitmapDevice device(picture);
    G32_FillRect(device, page, Brush(WHITE_BRUSH));
    G32_FrameRect(device, page, Brush(GRAY_BRUSH));
    const auto x = [&](int at) { return 2 + MulDiv(at, page.right - 4, 10000); };
    const auto y = [&](int at) { return 2 + MulDiv(at, page.bottom - 4, 10000); };
    for (const Rect& cell : cells)
        G32_FillRect(device, {x(cell.left), y(cell.top), x(cell.right), y(cell.bottom)},
                     Brush_Create(Color_FromRGB(47, 158, 116)));
    return picture;
}

// The numbers go straight into the caller's grid, each kept within what ScrapFmt_Grid accepts.
bool AskGrid(Window owner, Size& grid) {
    enum { Across = 301, Down = 302 };
    return OptionDlg_Run(owner, nullptr, 0,
                         {.dialog = "VKWDLGEDITCUSTOM",
                          .options = {Option_Number(Across, &grid.cx, 1, ScrapMostAcross),
                                      Option_Number(Down, &grid.cy, 1, ScrapMostAcross)}});
}

}  // namespace

bool ScrapFmt_Run(ViewState& view) {
    // The buttons 101 to 105 stand for the presets 0 to 4, and 106 for the custom layout 5. They
    // must stay in a row, because the layout is the distance from the first button.
    enum { FirstLayout = 101, Custom = FirstLayout + ScrapCustomLayout, EditCustom = 201 };
    FamilyFile& file = *view.owner->file;
    Size grid{static_cast<int>(Style_GetValue(file, view.style, Opt::ScrapAcross)),
              static_cast<int>(Style_GetValue(file, view.style, Opt::ScrapDown))};
    // The buttons show the very cells that would be stored, so a changed preset changes its
    // picture as well.
    const auto prepare = [](OptionDialog& dialog) {
        for (int layout = 0; layout < ScrapPresets; ++layout)
            BmButton_SetPicture(dialog.Item(FirstLayout + layout), DrawLayout(ScrapFmt_Preset(layout)));
    };
    const auto changed = [&](OptionDialog& dialog, int control) {
        if (control == EditCustom) {
            // When the custom layout is already chosen, its value stays 5 and no option of this
            // dialog differs. The dialog has to be told that the grid has changed.
            if (AskGrid(dialog.window(), grid)) dialog.MarkChanged();
            dialog.Show(Custom, std::int64_t{ScrapCustomLayout});
        }
        // Done for every change, so that the caption follows the numbers just entered, before they
        // are in the style.
        BmButton_SetCaptionBitmap(dialog.Item(Custom),
                                  Text_Format(String_Load(Text::CustomGrid), {0LL + grid.cx, 0LL + grid.cy}));
    };
    // Both numbers must be in the style before ScrapFmt_StoreLayout, which reads them from there,
    // together with Opt::ScrapLayout.
    const auto stored = [&](OptionDialog&) {
        Style_SetValue(file, view.style, Opt::ScrapAcross, static_cast<std::uint32_t>(grid.cx));
        Style_SetValue(file, view.style, Opt::ScrapDown, static_cast<std::uint32_t>(grid.cy));
        ScrapFmt_StoreLayout(file, view.style);
    };
    return OptionDlg_Run(view, {.dialog = "VKWDLGSCRAPBOOKFORMAT",
                                .action = Undo::ScrapbookFormat,
                                .options = {Option_Choice(FirstLayout, ScrapPresets + 1, Opt::ScrapLayout)},
                                .prepare = prepare,
                                .changed = changed,
                                .stored = stored});
}

bool ScrapOpt_Run(ViewState& view) {
    enum { All = 103, ByCategory = 104, Category = 105, Type = 106 };
    FamilyFile& file = *view.owner->file;
    const std::u16string all = String_Load(ObjTypeNames + ObjTypeAll);
    std::u16string category = Style_GetString(file, view.style, Opt::ScrapCategory);
    // An empty category is shown as the word for all, the same string that PassesFilter takes as a
    // match for everything.
    if (category.empty()) category = all;
    std::vector<OptionEntry> types;
    for (int type = ObjTypeAll; type <= ObjTypeOther; ++type)
        types.push_back({.value = type, .text = String_Load(ObjTypeNames + type)});
    const auto prepare = [&](OptionDialog& dialog) {
        Combo_Add(dialog.Item(Category), all);
        const auto words = FastField_GetList(file, ATTCH_CATEGORY);
        for (std::size_t i = 0; i < FastField_GetCount(words.get()); ++i)
            Combo_Add(dialog.Item(Category), FastField_GetWord(words.get(), i));
    };
    // The filter ignores category and type while Opt::ScrapFilter is 0. Touching either box
    // therefore selects the second button, whose value is 1, so that the choice takes effect.
    const auto narrowing = [](OptionDialog& dialog, unsigned message, WParam wParam, LParam) {
        const int control = LoWord(wParam), what = HiWord(wParam);
        if (message == WM_COMMAND && (control == Category || control == Type) &&
            (what == CBN_EDITCHANGE || what == CBN_DROPDOWN || what == CBN_SELCHANGE))
            dialog.Show(ByCategory, std::int64_t{1});
        // The empty answer lets the dialog go on handling the message as usual.
        return std::optional<LResult>();
    };
    return OptionDlg_Run(
        view,
        {.dialog = "VKWDLGSBOPTIONS",
         .action = Undo::ScrapbookOptions,
         .options = {Option_Choice(All, 2, Opt::ScrapFilter), Option_Text(Category, &category, 80),
                     Option_List(Type, Opt::ScrapType, types).Otherwise(ObjTypeAll)},
         .prepare = prepare,
         .stored = [&](OptionDialog&) { Style_SetString(file, view.style, Opt::ScrapCategory, category); },
         .message = narrowing});
}
