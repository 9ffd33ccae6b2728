// The widths of a report's columns: four rows of fields that scroll over any number of columns.

#include "model/fields/field_questions_dialog.h"
#include "model/fields/field_values.h"
#include "model/fields/fields.h"
#include "platform/base/resources/texts.h"
#include "platform/base/units.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/windows/input.h"
#include "storage/file/preferences.h"
#include "storage/styles/style.h"
#include "tables/dialogs/max_width_dialog.h"
#include "texts/tables.h"
#include "texts/undo.h"
#include "viewkit/controls/spin_edit.h"
#include "viewkit/dialogs/option_dialog.h"
#include "viewkit/view/view_geometry.h"

namespace {

// Each First... is the field in the top row, and the other three rows take the next numbers:
// widths 1012 to 1015, gaps 1016 to 1019. OnChange relies on the gaps following the widths
// directly, and kRows can't grow without new numbers.
enum Controls {
    Automatic = 1005,
    Manual = 1006,
    FirstNumber = 1007,
    Scroller = 1011,
    FirstWidth = 1012,
    FirstGap = 1016,
    FirstCaption = 1020,
    Total = 1024,
};
constexpr int kRows = 4, kDigits = 6;
constexpr float kLeast = 0.1f, kMost = 99.99f;  // inches
constexpr double kRounding = 0.005;             // fields show hundredths

// Page Up and Page Down scroll the rows, whichever field has the focus.
int HookPageKeys(Window dialog) {
    // Turns the keys into the WM_VSCROLL that a scroll bar sends, so OnMessage has one path for
    // both. Keys for windows outside this dialog are left alone.
    return Hook_Set(Hook::Keyboard, [dialog](const Message& key) {
        if (key.message != WM_KEYDOWN || (key.wParam != VK_PRIOR && key.wParam != VK_NEXT) ||
            !Window_IsChild(dialog, key.window))
            return false;
        Window_SendMessage(dialog, WM_VSCROLL, key.wParam == VK_PRIOR ? SB_PAGEUP : SB_PAGEDOWN);
        return true;
    });
}

// columns_ holds the lengths of all columns, while the fields show only the four from first_ on.
// OnChange copies each edit into columns_ at once, so scrolling loses nothing, and Accept and
// Store work on columns_ without reading the fields.
class ColumnWidths {
  public:
    explicit ColumnWidths(ViewState& view)
        : view_(view), file_(*view.owner->file), metric_(DBPrefsIsMetric(&file_)) {
        // Columns count from 1 in the style's keys, so the first one reads ColumnWidth | 1. Store
        // adds 1 to its index to reach the same keys.
        StyleKey line = 0;
        for (const FIELDCODE code : Style_EnumValues(file_, view.style)) {
            ++line;
            columns_.push_back({Field_GetCaption(&file_, code, Caption::Heading),
                                {Shown(Style_GetFloat(file_, view.style, Opt::ColumnWidth | line))},
                                {Shown(Style_GetFloat(file_, view.style, Opt::ColumnGap | line))}});
        }
    }

    bool Run() {
        // Long texts and several lines in a cell need a width to wrap in.
        const int kind = view_.style_index;
        const bool may_choose = kind != PermMedical && kind != PermAddress && kind != PermParent;
        return OptionDlg_Run(
            view_, {.dialog = "VKWDLGMAXWIDTHKINSHIP",
                    .action = Undo::ColumnWidths,
                    .options = {Option_Choice(Automatic, 2, Opt::FixedColumns)
                                    .Otherwise(1)
                                    .When([=](const OptionDialog&) { return may_choose; })},
                    .changed = [this](OptionDialog& dialog, int control) { OnChange(dialog, control); },
                    .accept = [this](OptionDialog& dialog) { return Accept(dialog); },
                    .stored = [this](OptionDialog& dialog) { Store(dialog); },
                    .message = [this](OptionDialog& dialog, unsigned message, WParam wParam,
                                      LParam) { return OnMessage(dialog, message, wParam); }});
    }

  private:
    struct Length {
        double shown = 0;  // in the file's unit; below 0 for what is no number
        // Set by OnChange alone. Store skips the rest, so a length nobody touched isn't rewritten
        // by way of centimetres and back.
        bool typed = false;
    };
    struct Column {
        std::u16string caption;
        Length width, gap;
    };

    int Count() const { return static_cast<int>(columns_.size()); }
    // The style keeps inches, but columns_ and every comparison use the shown unit. Inches leads
    // back and is needed wherever a length leaves the dialog.
    double Shown(float inches) const { return metric_ ? Units_InchesToCm(inches) : inches; }
    float Inches(double shown) const {
        return metric_ ? Units_CmToInches(static_cast<float>(shown)) : static_cast<float>(shown);
    }
    // The slack of half a hundredth lets a limit pass as it is displayed: 0.1 inch is 0.254 cm and
    // shows as 0.25, which is still above 0.249. The -1 of a field without a number fails here.
    bool IsValid(const Length& length) const {
        return length.shown >= Shown(kLeast) - kRounding && length.shown <= Shown(kMost) + kRounding;
    }

    // Null stands for a field that doesn't apply, which is disabled and emptied.
    void ShowLength(Window field, const Length* length) const {
        Window_Enable(field, length != nullptr);
        if (length) SpinEdit_SetReal(field, length->shown, 0.05, Shown(kLeast), Shown(kMost), kDigits);
        // A number outside the limits is written as plain text, so that scrolling back to it shows
        // what Accept refuses.
        if (!length || length->shown < 0)
            SpinEdit_Clear(field);
        else if (!IsValid(*length))
            Window_SetText(field, FldValue_FormatFloat(length->shown, 2));
    }

    void ShowRows(const OptionDialog& dialog) {
        const bool manual = dialog.IsOn(Manual);
        // Filling a field can report a change just as typing does. Without the flag OnChange would
        // mark the lengths as typed and Store would write them.
        showing_ = true;
        for (int row = 0; row < kRows; ++row) {
            const int n = first_ + row;
            const bool exists = n < Count(), on = exists && manual;
            Window_SetText(dialog.Item(FirstNumber + row), exists ? Text_Format(u"%d.", {n + 1}) : u"");
            Window_SetText(dialog.Item(FirstCaption + row), exists ? columns_[n].caption : u"");
            Window_Enable(dialog.Item(FirstNumber + row), on);
            Window_Enable(dialog.Item(FirstCaption + row), on);
            // The last column has no gap, so its gap field is about to be disabled. The focus has
            // to leave it first, because a disabled window gets no keys. With 6 columns scrolled
            // to the end, this is the bottom row.
            if (n + 1 == Count() && Focus_Get() == dialog.Item(FirstGap + row))
                Focus_Set(dialog.Item(FirstWidth + row));
            ShowLength(dialog.Item(FirstWidth + row), on ? &columns_[n].width : nullptr);
            ShowLength(dialog.Item(FirstGap + row), on && n + 1 < Count() ? &columns_[n].gap : nullptr);
        }
        showing_ = false;
        const Window scroller = dialog.Item(Scroller);
        // With 10 columns, the range 0 to 9 and a page of 4 let the thumb reach 6, the same limit
        // that ScrollTo keeps.
        VKW_SetScrollInfo(scroller, SB_CTL, first_, 0, Count() - 1, kRows,
                          SCROLL_POSITION | SCROLL_RANGE | SCROLL_PAGE);
        Window_Show(scroller, Count() > kRows ? SW_SHOW : SW_HIDE);
        Window_Enable(scroller, manual);
    }

    // Adds the widths and the gaps between columns, not the one after the last: widths 2 and 3
    // with gaps of 0.5 make 5.5. Fields without a number count as 0, so the total can be shown
    // while the user is still typing.
    std::u16string TotalText() const {
        double total = 0;
        for (int n = 0; n < Count(); ++n)
            total += std::max(0.0, columns_[n].width.shown) +
                     (n + 1 < Count() ? std::max(0.0, columns_[n].gap.shown) : 0);
        // The pages are reckoned from inches, whatever unit the total is shown in.
        const int pages = View_PagesFor(view_, CutToInt(static_cast<std::int64_t>(Inches(total) * ViewInch)));
        const int text = pages > 1 ? (metric_ ? Text::CmOnPages : Text::InchesOnPages)
                                   : (metric_ ? Text::CmOnOne : Text::InchesOnOne);
        return Text_Format(String_Load(text), {FldValue_FormatFloat(total, 2), pages});
    }

    void OnChange(OptionDialog& dialog, int control) {
        if (showing_) return;
        if (control >= FirstWidth && control < FirstGap + kRows) {
            // The remainder gives the row for widths and gaps alike. Control 1017 is 5 past the
            // first width, so row 1; with first_ at 2 it belongs to the column with index 3.
            const int n = first_ + (control - FirstWidth) % kRows;
            if (n >= Count()) return;
            Length& length = control < FirstGap ? columns_[n].width : columns_[n].gap;
            // What can't be read as a number becomes -1, which TotalText counts as 0 and Accept
            // refuses.
            length = {FldValue_ParseFloat(Window_GetText(dialog.Item(control))).value_or(-1), true};
            dialog.MarkChanged();
        } else {
            // Any other control may have switched between automatic and manual, which enables or
            // empties all the rows.
            ShowRows(dialog);
        }
        Window_SetText(dialog.Item(Total), dialog.IsOn(Manual) ? TotalText() : String_Load(Text::Automatic));
    }

    void ScrollTo(const OptionDialog& dialog, int first) {
        // The inner max keeps the upper bound at 0 when there are fewer than four columns. Callers
        // may therefore pass any number: with 10 columns, SB_BOTTOM asks for 10 and gets 6.
        first_ = std::clamp(first, 0, std::max(0, Count() - kRows));
        ShowRows(dialog);
    }

    std::optional<LResult> OnMessage(const OptionDialog& dialog, unsigned message, WParam wParam) {
        // The hook lives exactly as long as the dialog window. Its function holds that window, so
        // it must be gone once the window is destroyed.
        if (message == WM_INITDIALOG) page_keys_ = HookPageKeys(dialog.window());
        if (message == WM_DESTROY) Hook_Remove(page_keys_);
        if (message != WM_VSCROLL) return {};
        switch (LoWord(wParam)) {
            case SB_LINEUP: ScrollTo(dialog, first_ - 1); break;
            case SB_LINEDOWN: ScrollTo(dialog, first_ + 1); break;
            case SB_PAGEUP: ScrollTo(dialog, first_ - kRows); break;
            case SB_PAGEDOWN: ScrollTo(dialog, first_ + kRows); break;
            case SB_TOP: ScrollTo(dialog, 0); break;
            case SB_BOTTOM: ScrollTo(dialog, Count()); break;
            case SB_THUMBPOSITION:
            case SB_THUMBTRACK: ScrollTo(dialog, HiWord(wParam)); break;
        }
        return 0;
    }

    // Checks every column, also those scrolled out of sight and those nobody typed in, and stops
    // at the first bad one. With automatic widths nothing is checked.
    bool Accept(const OptionDialog& dialog) {
        for (int n = 0; dialog.IsOn(Manual) && n < Count(); ++n) {
            const bool bad_width = !IsValid(columns_[n].width);
            if (!bad_width && (n + 1 == Count() || IsValid(columns_[n].gap))) continue;
            if (n < first_ || n >= first_ + kRows) ScrollTo(dialog, n);
            FldValue_FloatRangeMessage(dialog.window(), bad_width ? Text::BadWidth : Text::BadGap,
                                       Shown(kLeast), Shown(kMost));
            // Counted from first_ after the scrolling, which may stop short of n: for index 9 of
            // 10 columns first_ is 6, so the field is in row 3.
            Focus_Set(dialog.Item((bad_width ? FirstWidth : FirstGap) + n - first_));
            return false;
        }
        return true;
    }

    // Checks nothing itself, so Accept must have passed first; otherwise the -1 of an unreadable
    // field would go into the style. With automatic widths, typed lengths are dropped.
    void Store(const OptionDialog& dialog) {
        for (int n = 0; dialog.IsOn(Manual) && n < Count(); ++n)
            for (const auto& [key, length] :
                 {std::pair{Opt::ColumnWidth, columns_[n].width}, std::pair{Opt::ColumnGap, columns_[n].gap}})
                if (length.typed) Style_SetFloat(file_, view_.style, key | (n + 1), Inches(length.shown));
    }

    ViewState& view_;
    FamilyFile& file_;
    // Fixed while the dialog is open, since columns_ is filled in this unit and never converted.
    const bool metric_;
    std::vector<Column> columns_;
    int page_keys_ = 0;
    int first_ = 0;         // the column in the top row
    bool showing_ = false;  // the fields change, but not by the user
};

}  // namespace

bool ColumnWidthsDlg_Run(ViewState& view) { return ColumnWidths(view).Run(); }
