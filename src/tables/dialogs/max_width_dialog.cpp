/*
 * Asks for the greatest width of boxes and pictures in a view and picks the form by the view's
 * style. Reports go to ColumnWidthsDlg_Run; the other views get one of three forms of WidthDialog,
 * for labels, for boxes alone or for boxes with pictures. Where a picture width is asked for, it
 * must fit into the room that the shape of a person's box leaves inside the box or label. Widths
 * are compared in inches and turned into the file's unit for display and for the limit of the
 * arrows.
 */
#include "tables/dialogs/max_width_dialog.h"

#include "boxes/box_border.h"
#include "model/fields/field_values.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/base/units.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/windows/input.h"
#include "storage/file/preferences.h"
#include "storage/styles/style.h"
#include "texts/tables.h"
#include "texts/undo.h"
#include "viewkit/controls/spin_edit.h"
#include "viewkit/dialogs/option_dialog.h"
#include "viewkit/printing/label_stocks.h"

namespace {

enum Controls {
    BoxWidth = 1000,
    PictureWidth = 1002,
    LabelWidth = 1029,
    FirstUnit = 1040,
    SecondUnit = 1041
};
// A width that was rounded for display can be up to 0.005 off and still has to pass. A room of
// 1.236 inches is shown as 1.24; typed in, that is 0.004 too much and is accepted.
constexpr double kTolerance = 0.006;  // fields show hundredths

class WidthDialog {
  public:
    explicit WidthDialog(ViewState& view)
        : view_(view), file_(*view.owner->file), metric_(DBPrefsIsMetric(&file_)) {}

    bool OfFan() {
        return Run({.dialog = "VKWDLGMAXWIDTHFAN", .action = Undo::MaximumWidth, .options = {Box()}});
    }

    bool OfBoxes() {
        // The picture follows a box that becomes narrower.
        bool reduced = false;
        // Narrows the picture to the room in the box but doesn't widen it. While either field
        // holds no value there is nothing to compare.
        const auto follow = [&](OptionDialog& dialog) {
            if (!dialog.Value(BoxWidth) || !dialog.Value(PictureWidth)) return;
            const double room = RoomInside(Inches(dialog, BoxWidth));
            if (Inches(dialog, PictureWidth) > room + kTolerance) {
                dialog.Show(PictureWidth, room);
                reduced = true;
            }
            LimitArrows(dialog, room);
        };
        // Control 0 stands for no control. A change of the box width isn't followed here but when
        // its field loses the focus: on the way to 12 the field holds 1, and the picture would be
        // cut down to fit that.
        const auto begin = [&](OptionDialog& dialog, int control) {
            if (!control && dialog.Value(BoxWidth)) LimitArrows(dialog, RoomInside(Inches(dialog, BoxWidth)));
        };
        const auto message = [&](OptionDialog& dialog, unsigned number, WParam wParam, LParam) {
            if (number == WM_COMMAND && HiWord(wParam) == EN_KILLFOCUS) {
                if (LoWord(wParam) == BoxWidth) follow(dialog);
                // Who has been in the field for pictures knows its width.
                if (LoWord(wParam) == PictureWidth) reduced = false;
            }
            return std::optional<LResult>();
        };
        const auto accept = [&](OptionDialog& dialog) {
            // Enter accepts a dialog without taking the focus from the field, so a new box width
            // may not have been followed yet. A picture width that was changed is left alone, and
            // refused below if it is too wide.
            if (!dialog.HasChanged(PictureWidth)) follow(dialog);
            const double room = RoomInside(Inches(dialog, BoxWidth));
            return Inches(dialog, PictureWidth) <= room + kTolerance || Refuse(dialog, room);
        };
        const bool changed = Run({.dialog = "VKWDLGMAXWIDTH",
                                  .action = Undo::ColumnWidths,
                                  .options = {Box(), Picture()},
                                  .changed = begin,
                                  .accept = accept,
                                  .message = message});
        if (changed && reduced) MsgBox_Warning(view_.window, Text::PictureReduced);
        return changed;
    }

    bool OfLabels() {
        const LabelStock& stock =
            LabelStock_ByCode(static_cast<int>(Style_GetValue(file_, view_.style, Opt::LabelStock)));
        // The stock is measured in thousandths of an inch: a label of 4000 with insets of 150 on
        // either side leaves 3.7 inches.
        const double label = (stock.label.cx - stock.insets.left - stock.insets.right) / 1000.0;
        const auto show = [&](OptionDialog& dialog, int) {
            Window_SetText(dialog.Item(LabelWidth), Shown(label));
            LimitArrows(dialog, RoomInside(label));
        };
        const auto accept = [&](OptionDialog& dialog) {
            return Inches(dialog, PictureWidth) <= RoomInside(label) + kTolerance ||
                   Refuse(dialog, RoomInside(label));
        };
        return Run({.dialog = "VKWDLGMAXWIDTHLABELS",
                    .action = Undo::BoxWidth,
                    .options = {Picture()},
                    .changed = show,
                    .accept = accept});
    }

    bool IsFan() const { return view_.style_index >= PermFanAncestor && view_.style_index <= PermFanBoth; }

  private:
    double Largest() const { return metric_ ? 249.99 : 99.99; }
    // OfFan also serves other views in one edition, so the least width goes by the style and not
    // by the form.
    Option Box() const { return Option_Length(BoxWidth, Opt::BoxWidth, IsFan() ? 0.5 : 0.1, Largest()); }
    Option Picture() const { return Option_Length(PictureWidth, Opt::PictureWidth, 0, Largest()); }

    static double Inches(const OptionDialog& dialog, int field) {
        return std::get<double>(*dialog.Value(field));
    }
    double InUnit(double inches) const {
        return metric_ ? Units_InchesToCm(static_cast<float>(inches)) : inches;
    }
    std::u16string Shown(double inches) const { return FldValue_FormatFloat(InUnit(inches), 2); }
    void LimitArrows(const OptionDialog& dialog, double room) const {
        // The arrows count in the unit on display: a room of 2 inches is a maximum of 5.08 for a
        // metric file.
        SpinEdit_SetMaximum(dialog.Item(PictureWidth), InUnit(room));
    }
    double RoomInside(double box) const {
        // A box narrower than the shape needs has a room of 0, not a negative one.
        return std::max(0.0, box - Box_InitPersonShape(view_).width / double{ViewInch});
    }

    bool Refuse(const OptionDialog& dialog, double room) const {
        MsgBox_StringId(dialog.window(), Text::PictureTooWide, MB_ICONSTOP, {}, {Shown(room)});
        Focus_Set(dialog.Item(PictureWidth));
        return false;
    }

    bool Run(OptionForm form) const {
        form.prepare = [this](OptionDialog& dialog) {
            for (const int unit : {FirstUnit, SecondUnit})
                Window_SetText(dialog.Item(unit), String_Load(metric_ ? Text::Centimetres : Text::Inches));
        };
        return OptionDlg_Run(view_, form);
    }

    ViewState& view_;
    FamilyFile& file_;
    // Initialised through file_, so it has to be declared after it: members are initialised in the
    // order of their declaration.
    const bool metric_;
};

}  // namespace

bool MaxWidthDlg_Run(ViewState& view) {
    const int kind = view.style_index;
    if (kind == PermList || kind == PermArchiveIndex || (kind >= PermDataErrors && kind <= PermLdsMarriage))
        return ColumnWidthsDlg_Run(view);
    WidthDialog dialog(view);
    if (kind == PermLabels) return dialog.OfLabels();
    return dialog.IsFan() || Vkw_Edition() == EditionSleuth ? dialog.OfFan() : dialog.OfBoxes();
}
