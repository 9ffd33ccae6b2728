/*
 * Moves page settings into the controls of Print Setup and back, and runs the small dialog for
 * brightness. PageSetup_Show fills either the list of label stocks or the margins and check boxes,
 * by the type of the view. PageSetup_Take reads the same controls when the user agrees, and
 * changes the caller's settings only when every margin is good. Margins are kept in inches and
 * converted only for display and input.
 */
#include "viewkit/printing/page_setup_controls.h"

#include <algorithm>

#include "model/fields/field_questions_dialog.h"
#include "model/fields/field_values.h"
#include "platform/base/resources/texts.h"
#include "platform/base/units.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "storage/file/preferences.h"
#include "storage/styles/view_type.h"
#include "texts/viewkit.h"
#include "viewkit/controls/spin_edit.h"
#include "viewkit/controls/value_bar.h"
#include "viewkit/dialogs/option_dialog.h"
#include "viewkit/printing/label_stocks.h"

namespace {

enum { InchesBox = 100, CmBox = 101, Overlap = 102, Continuous = 103, Stocks = 302 };

// Pairs each margin's edit control with its field, so that showing and taking go through the same
// list and can't mix up the sides.
constexpr struct {
    int control;
    float PageSettings::*inches;
} kMargins[] = {{111, &PageSettings::top},
                {113, &PageSettings::bottom},
                {115, &PageSettings::left},
                {117, &PageSettings::right}};

// The same length in both units: 50 inches are 127 cm.
double WidestMargin(bool metric) { return metric ? 127 : 50; }

// Tabs part the row into three columns: name, size and layout. A round label has only its
// diameter, as its width says it all.
std::u16string StockRow(const LabelStock& stock, bool metric) {
    const auto length = [&](int thousandths) {
        const float inches = static_cast<float>(thousandths) / 1000;
        return metric ? FldValue_FormatFloat(Units_InchesToCm(inches), 2)
                      : FldValue_FormatFloat(inches, 2) + u"\"";
    };
    std::u16string row =
        stock.product + (stock.product.empty() ? u"" : u" ") + String_Load(stock.description);
    row += u"\t" + length(stock.label.cx);
    if (!stock.IsRound()) row += u" x " + length(stock.label.cy);
    if (metric) row += u" " + String_Load(Text::Cm);
    if (stock.IsRound()) row += u" " + String_Load(Text::Diameter);
    return row + Text_Format(u"\t%d %s x %d %s",
                             {stock.across, String_Load(Text::Across), stock.down, String_Load(Text::Down)});
}

void ShowStocks(Window list, int code, bool metric) {
    ListBox_SetTabStops(list, {106, 190});
    // A code that isn't in the list becomes the usual one here, so that a row is still selected.
    const int chosen = LabelStock_ByCode(code).code;
    // The code goes along as the row's data, which PageSetup_Take reads back; the place in the
    // list says nothing about the stock.
    for (const LabelStock& stock : LabelStock_All())
        if (const int row = ListBox_Add(list, StockRow(stock, metric), stock.code); stock.code == chosen)
            ListBox_SetSel(list, row);
}

}  // namespace

void PageSetup_Show(Window dialog, const ViewState& view, const PageSettings& settings) {
    const bool metric = DBPrefsIsMetric(view.owner->file.get());
    Window_Enable(Dialog_Item(dialog, PageSetupBrightness),
                  view.type != KinshipReport && view.type != CalendarView);
    // The dialog for labels has the list in place of margins, so nothing below applies to it.
    if (view.type == LabelsView) return ShowStocks(Dialog_Item(dialog, Stocks), settings.label_stock, metric);
    // The dialog has a box for each unit; the one that doesn't apply is hidden.
    Window_Show(Dialog_Item(dialog, metric ? InchesBox : CmBox), SW_HIDE);
    for (const auto& [control, inches] : kMargins)
        SpinEdit_SetReal(Dialog_Item(dialog, control),
                         metric ? Units_InchesToCm(settings.*inches) : settings.*inches, metric ? 0.1 : 0.05,
                         0, WidestMargin(metric), 5);
    Dialog_Check(dialog, Overlap, settings.overlap);
    Dialog_Check(dialog, Continuous, settings.continuous);
    // A scrapbook never gets these two choices; other views get them as their printing traits
    // allow.
    const bool joins = view.type != ScrapbookView;
    Window_Enable(Dialog_Item(dialog, Overlap), joins && view.printing.may_overlap);
    Window_Enable(Dialog_Item(dialog, Continuous), joins && view.printing.may_join);
}

bool PageSetup_Take(Window dialog, const ViewState& view, PageSettings& settings) {
    // The list itself tells which of the two dialogs this is.
    if (const Window list = Dialog_Item(dialog, Stocks)) {
        settings.label_stock = static_cast<int>(ListBox_GetData(list, ListBox_GetSel(list)));
        return true;
    }
    const bool metric = DBPrefsIsMetric(view.owner->file.get());
    // Margins are gathered in a copy: when the third one is bad, the first two must not have been
    // stored.
    PageSettings taken = settings;
    for (const auto& [control, inches] : kMargins) {
        // Text that is no number becomes -1 and so fails the same range check as a negative
        // margin.
        const double typed = FldValue_ParseFloat(Dialog_GetItemText(dialog, control)).value_or(-1);
        if (typed < 0 || typed > WidestMargin(metric)) {
            FldValue_FloatRangeMessage(dialog, Text::LengthRange, 0, WidestMargin(metric));
            // Takes the user to the margin that has to be corrected.
            Window_SendMessage(dialog, WM_NEXTDLGCTL, reinterpret_cast<WParam>(Dialog_Item(dialog, control)),
                               1);
            return false;
        }
        // The control rounds what it shows: that is no change.
        const double before = metric ? Units_InchesToCm(settings.*inches) : settings.*inches;
        // In centimetres, a margin of 0.3 inch is 0.762. If the field shows 0.76, converting that
        // back would give 0.2992 inch, and StoreSetup would see a change that nobody made.
        if (typed == FldValue_ParseFloat(FldValue_FormatFloat(before, 2))) continue;
        taken.*inches = metric ? Units_CmToInches(static_cast<float>(typed)) : static_cast<float>(typed);
    }
    settings = taken;
    settings.overlap = Dialog_IsChecked(dialog, Overlap);
    settings.continuous = Dialog_IsChecked(dialog, Continuous);
    return true;
}

bool PicBrightness_Run(Window owner, int& brightness) {
    constexpr int number = 101, bar = 102, most = 100;
    // The dialog works on a value of its own; the caller's brightness is written only by the
    // stored callback.
    ValueBar shown{.control = bar, .number = number, .minimum = -most, .maximum = most, .value = brightness};
    const auto follow = [&](OptionDialog& dialog, unsigned message, WParam wParam, LParam) {
        if (shown.Follow(dialog.window(), message, wParam)) dialog.MarkChanged();
        return std::optional<LResult>();
    };
    return OptionDlg_Run(owner, nullptr, 0,
                         {.dialog = "VKWDLGIMAGEBRIGHTNESS",
                          .stored = [&](OptionDialog&) { brightness = shown.value; },
                          .message = follow});
}
