/*
 * Runs the dialogs that change a map's options, its format, and its area and size. The first two
 * hand a form of options to the option dialog, which ties controls to settings of the style. Area
 * and size go through ChooseArea, where a MapScale holds the state that picture, bar and size text
 * share. It serves both a map in a view, which is then saved to the style under one undo action,
 * and a new map, which is left to the caller.
 */
#include "maps/map_dialogs.h"

#include "maps/map_scale.h"
#include "pictures/edit/picture_view_control.h"
#include "platform/base/files/files.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "texts/maps.h"
#include "texts/undo.h"
#include "viewkit/controls/spin_edit.h"
#include "viewkit/controls/value_bar.h"
#include "viewkit/dialogs/option_controls.h"
#include "viewkit/dialogs/option_dialog.h"

namespace {

// `page` is 0 x 0 for a wall map.
bool ChooseArea(Window owner, const FamilyFile& file, PicMap& map, Size page, bool fit_at_once) {
    enum { Picture = 1107, SizeText = 1109, Bar = 1111, FitToPage = 1112 };
    MapScale scale(map);
    // Only a new map starts at the size of the page; one from a view opens with the crop it has.
    if (fit_at_once && page != Size{}) scale.FitTo(page);

    // Works both ways: the bar is filled from the scale, may move in answer to the message, and
    // gives its position back. Called without a message, it sets the bar anew after the scale was
    // changed elsewhere.
    const auto show = [&](OptionDialog& dialog, unsigned message = WM_INITDIALOG, WParam wParam = 0) {
        ValueBar bar{.control = Bar,
                     .minimum = scale.minimum(),
                     .maximum = scale.maximum(),
                     .value = scale.position()};
        bar.Follow(dialog.window(), message, wParam);
        scale.SetPosition(bar.value);
        Window_SetText(dialog.Item(SizeText), scale.SizeText(DBPrefsIsMetric(&file)));
    };
    const auto prepare = [&](OptionDialog& dialog) {
        ImgView_SetPicture(dialog.Item(Picture), {map.OverviewSize(), [&](int longest) {
                                                      return MapPicture::Overview(map, longest);
                                                  }});
        ImgView_SetSelection(dialog.Item(Picture), scale.region());
        // Picture and bar are no options of the form, so the change is marked by hand.
        dialog.MarkChanged();
    };
    const auto changed = [&](OptionDialog& dialog, int control) {
        // A wall map has no page, so the button can only explain itself.
        if (control == FitToPage)
            page == Size{} ? MsgBox_Warning(dialog.window(), Text::WallMapNeedsNoFit) : scale.FitTo(page);
        show(dialog);
    };
    const auto message = [&](OptionDialog& dialog, unsigned what, WParam wParam,
                             LParam) -> std::optional<LResult> {
        if (what == WM_HSCROLL) {
            show(dialog, what, wParam);
        } else if (what == WM_COMMAND && LoWord(wParam) == Picture && HiWord(wParam) == IVN_SELECTION) {
            // A new selection can move the limits of the bar, which show reads from the scale
            // again.
            scale.SetRegion(ImgView_GetSelection(dialog.Item(Picture)));
            show(dialog);
        } else {
            // Leaves the message to the dialog's own handling.
            return std::nullopt;
        }
        return 0;
    };
    if (!OptionDlg_Run(
            owner, nullptr, 0,
            {.dialog = "VKWDlgMapCrop", .prepare = prepare, .changed = changed, .message = message}))
        return false;
    // Reached only when the dialog was accepted; after a cancel the crop isn't set.
    map.SetCrop(scale.Crop());
    return true;
}

}  // namespace

bool MapOptions_Run(ViewState& view) {
    constexpr int overlap = 1000;
    return OptionDlg_Run(view, {.dialog = "VKWDLGMAPOPTIONS",
                                .action = Undo::Options,
                                .options = {Option_Check(overlap, Opt::LabelsOverlap)}});
}

bool MapFormat_Run(ViewState& view) {
    // The numbers must match the dialog's controls. Choices take consecutive ones: Book and Wall
    // are 1310 and 1311, and the column buttons follow OneColumn at 1315, which is why
    // StartWithMap skips to 1319.
    enum {
        Book = 1310,
        Wall,
        Legend,
        ColumnsCaption,
        SymbolKey,
        OneColumn,
        StartWithMap = 1319,
        WidthCaption = 1321,
        Width,
        Inches,
        Centimetres,
        Abbreviate
    };
    FamilyFile& file = *view.owner->file;
    const bool metric = DBPrefsIsMetric(&file);
    const auto with_legend = [](int layout) {
        // The layout is captured by value, since the condition outlives this call.
        return [layout](const OptionDialog& dialog) { return dialog.IsOn(Legend) && dialog.IsOn(layout); };
    };
    // A book has only pages, whatever the style that its item began with.
    const OptionPlace layout(
        [&] { return view.book_item ? 0 : Style_GetValue(file, view.style, Opt::MapLayout); },
        [&](std::uint32_t value) { Style_SetValue(file, view.style, Opt::MapLayout, value); });
    // In hundredths, so that what is typed as the limit is the limit.
    const auto shown = [metric](double inches) { return inches * (metric ? 254 : 100) / 100; };
    // The style keeps inches whatever the field shows: a width of 2 inches appears as 5.08 in a
    // metric file. The limits are converted in the same way.
    const Option width = Option_Length(Width, Opt::LegendWidth, shown(kNarrowestLegend), shown(kWidestLegend))
                             .With(WidthCaption)
                             .With(Inches)
                             .With(Centimetres)
                             .When(with_legend(Wall));

    OptionForm form{.dialog = "VKWDlgMapFormat", .action = Undo::MapFormat};
    form.options = {
        Option_Choice(Book, 2, layout),
        Option_Plain(Wall).When([&](const OptionDialog&) { return !view.book_item; }),
        Option_Check(Legend, Opt::MapLegend),
        Option_Check(SymbolKey, Opt::MapSymbolKey).When(Option_IsOn(Legend)),
        Option_Check(Abbreviate, Opt::ShortStates),
        Option_Choice(OneColumn, kMostLegendColumns, Opt::LegendColumns, 1)
            .With(ColumnsCaption)
            .When(with_legend(Book)),
        Option_Check(StartWithMap, Opt::LegendOnMapPage).When(with_legend(Book)),
        width,
    };
    form.prepare = [&](OptionDialog& dialog) {
        // Hides the unit that is not in use.
        dialog.Hide({metric ? Inches : Centimetres});
        dialog.MarkChanged();
    };
    form.changed = [&](OptionDialog& dialog, int control) {
        constexpr double step = 0.01;
        constexpr int characters = 5;
        // Fills the field only in the call that names no control. Doing so after each change would
        // overwrite what the user is typing.
        if (const std::optional<OptionValue> inches = control == 0 ? dialog.Value(Width) : std::nullopt)
            SpinEdit_SetReal(dialog.Item(Width), shown(std::get<double>(*inches)), step, width.minimum,
                             width.maximum, characters);
    };
    form.accept = [&](OptionDialog& dialog) {  // also while the field is grey
        // A width that can't be read or is out of range gives no value; the form is then refused
        // instead of saved.
        if (!dialog.Value(Width)) OptionControl_Refuse(dialog.window(), width);
        return dialog.Value(Width).has_value();
    };
    return OptionDlg_Run(view, form);
}

bool MapArea_Run(ViewState& state) {
    // The cast is unchecked, so the command must come from a map view.
    auto& view = static_cast<MapViewState&>(state);
    // The file may have gone since the view was built, and the overview is drawn from it.
    if (!view.map || !File_Exists(view.map->path())) {
        MsgBox_Warning(view.window, Text::NoMap);
        return false;
    }
    // A copy, so that cancelling leaves the view's map as it is.
    PicMap map = *view.map;
    if (!ChooseArea(view.window, view.file(), map, view.map_room, false)) return false;
    // Begun after the dialog, so a cancel leaves nothing to undo. It must stay in scope until the
    // style is saved. The view's own map changes when Map_Build next opens it from the style.
    const UndoAction action(view.file(), Undo::CropMap);
    map.SaveToStyle(view.file(), view.style);
    return true;
}

bool MapArea_RunForNew(Window owner, const FamilyFile& file, PicMap& map, Size page) {
    return ChooseArea(owner, file, map, page, true);
}
