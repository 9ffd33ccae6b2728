// Tree Format of the three fans.

#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "texts/labels.h"
#include "texts/treeviews.h"
#include "texts/undo.h"
#include "treeviews/format/format_common.h"
#include "treeviews/format/format_dialogs.h"

namespace {

// The buttons of a choice are numbered on from its first: FitToPage and Custom are the two of one
// choice, and Shape runs from 1010 to 1012. A new control must stay out of these runs.
enum { FitToPage = 1000, Custom = 1001, Shape = 1010, Density = 1020, DensityDown = 1025 };
enum { Flip = 1031, SameWidth = 1032, Rotate = 1033, Defaults = 1040 };
enum : std::int64_t { Condensed = 2, Squished = 3, HalfCircle = 180 };

// The options keep references to `view`, so it has to outlive the form that they go into.
std::vector<Option> CommonOptions(ViewState& view) {
    // In a book the choice reads as FitToPage whatever the style holds, and the rule on it locks
    // it there. The options that wait for Custom are then locked with it.
    const OptionPlace type{
        [&] { return !ViewFmt_IsBookItem(view) && view.Setting(Opt::TreeFormat) != 0; },
        [&](bool custom) { Style_SetValue(*view.owner->file, view.style, Opt::TreeFormat, custom); }};
    return {Option_Choice(FitToPage, 2, type).When(ViewFmt_OutsideBooks(view)),
            Option_Choice(Density, 3, Opt::FanDensity, 1).Otherwise(Condensed).When(Option_IsOn(Custom)),
            Option_Check(SameWidth, Opt::VariableBoxes).Inverted().When(Option_IsOn(Custom)),
            Option_Check(Flip, Opt::FanFlipText)};
}

// Only sets the controls, and those that a book locks stay as they are.
void ShowDefaults(const ViewState& view, OptionDialog& dialog) {
    constexpr std::pair<int, std::int64_t> defaults[] = {
        {Custom, 1}, {Density, Squished}, {Shape, HalfCircle}, {SameWidth, 1}, {Rotate, 0}};
    // Each control in the table is Custom or waits for Custom, so a book's item skips them all.
    // Flip has no such rule and is reset in both cases.
    if (!ViewFmt_IsBookItem(view))
        for (const auto& [control, value] : defaults) dialog.Show(control, value);
    dialog.Show(Flip, std::int64_t{0});
}

void RecordUse(const ViewState& view, const OptionDialog& dialog) {
    const std::string_view group =
        view.style_index == PermFanAncestor ? "Anc Fan Tree (TFormat)" : "Dsc Fan Tree (TFormat)";
    Telemetry(group, "Shape", std::to_string(dialog.Number(Shape)));
    // Density counts from 1 and the names from 0: Condensed, which is 2, becomes 1 and so takes
    // the second name.
    ViewFmt_RecordChoice(group, "Density", dialog.Number(Density) - 1, {"Generous", "Condensed", "Squished"});
    Telemetry(group, dialog.IsOn(Custom) ? "Custom" : "Fit to Page", "On");
    ViewFmt_RecordCheck(group, "Make all boxes the same width", dialog, SameWidth);
    ViewFmt_RecordCheck(group, "Rotate tree to center", dialog, Rotate);
    ViewFmt_RecordCheck(group, "Flip text", dialog, Flip);
}

}  // namespace

bool FanFmtDlg_Run(ViewState& view) {
    OptionForm form{
        .dialog = Label(Name::FanFormatTemplate),
        .title = view.style_index == PermFanDescendant ? String_Load(Text::DescendantsTitle) : u"",
        .action = Undo::FanFormat,
        .options = CommonOptions(view),
        .changed =
            [&](OptionDialog& d, int control) {
                if (control == Defaults) ShowDefaults(view, d);
            },
        .stored = [&](OptionDialog& d) { RecordUse(view, d); }};
    // The value is the angle itself, not the button's place: 180 belongs to button 1011.
    // ShowDefaults and RecordUse therefore deal in degrees too.
    form.options.push_back(
        Option_Choice({{90, Shape}, {HalfCircle, Shape + 1}, {360, Shape + 2}}, Opt::FanDegrees)
            .Otherwise(HalfCircle)
            .When(Option_IsOn(Custom)));
    form.options.push_back(Option_Check(Rotate, Opt::FanRotate).When(Option_IsOn(Custom)));
    return OptionDlg_Run(view, form);
}

// Shares the common options with the other fans, but its shape is stored under another key and by
// button, and a second density has a key of its own. It has no callbacks, so nothing here answers
// Defaults or records use.
bool FanHrgFmtDlg_Run(ViewState& view) {
    OptionForm form{
        .dialog = "VKWDlgHourglassFanFormat", .action = Undo::FanFormat, .options = CommonOptions(view)};
    form.options.push_back(Option_Choice(Shape, 3, Opt::FanShape).When(Option_IsOn(Custom)));
    form.options.push_back(
        Option_Choice(DensityDown, 3, Opt::FanDensityDown, 1).Otherwise(Condensed).When(Option_IsOn(Custom)));
    return OptionDlg_Run(view, form);
}
