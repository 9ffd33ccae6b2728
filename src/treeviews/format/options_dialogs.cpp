// Contents > Options of the trees and fans.

#include "platform/base/resources/texts.h"
#include "treeviews/format/format_common.h"
#include "treeviews/format/format_dialogs.h"

namespace {

enum { Labels = 1000, EmptyBranches = 1001, Siblings = 1002, Duplicates = 1003 };

// Each template has those of the four that its trees know. Pages with continuation boxes have no empty
// branches.
bool RunBoxOptions(ViewState& view, const std::string& dialog, bool in_pages, std::u16string title = {}) {
    const auto in_one_piece = [in_pages](const OptionDialog&) { return !in_pages; };
    return OptionDlg_Run(
        view,
        {.dialog = dialog,
         .title = std::move(title),
         .action = ActionTreeOptions,
         .options = {Option_Check(Labels, Opt::LabelGenerations),
                     Option_Check(EmptyBranches, Opt::EmptyBranches).When(in_one_piece),
                     Option_Check(Siblings, Opt::RootSiblings), Option_Check(Duplicates, Opt::Duplicates)}});
}

}  // namespace

bool AncOptDlg_Run(ViewState& view) {
    return RunBoxOptions(view, Label(view.style_index == PermAncestorTree ? 696 : 697),
                         ViewFmt_Setting(view, Opt::TreeFormat) == 2);
}

bool DscOptDlg_Run(ViewState& view) {
    return RunBoxOptions(view, Label(view.style_index == PermDescendantTree ? 698 : 700), false);
}

bool HrgOptDlg_Run(ViewState& view) {
    constexpr int options_for = 54004, first_kind_name = 1184;
    const std::u16string title =
        Text_Format(String_Load(options_for), {String_Load(first_kind_name + view.type)});
    return RunBoxOptions(
        view, view.style_index == PermFanBoth ? "VKWDlgHourglassFanOptions" : "VKWDlgHourglassOptions",
        ViewFmt_Setting(view, Opt::TreeFormat) == 1, title);
}

bool OdtOptDlg_Run(ViewState& view) {
    return OptionDlg_Run(
        view, {.dialog = Label(699),
               .action = ActionTreeOptions,
               .options = {Option_Check(1004, Opt::Spouses), Option_Check(Duplicates, Opt::Duplicates),
                           Option_Check(1007, Opt::MarkSpouses)}});
}

bool AioOptDlg_Run(ViewState& view) {
    enum { StepFamilies = 1000, Unrelated = 1001, Solitary = 1002, FamilyOrder = 1003, ThickRoot = 1004 };
    // Unrelated trees have no generation, so they come only with all generations.
    const auto lacks_all = [&](const OptionDialog& d) {
        return d.IsOn(Unrelated) && !ViewFmt_Setting(view, Opt::EveryTree);
    };
    return OptionDlg_Run(
        view,
        {.dialog = Label(705),
         .action = ActionTreeOptions,
         .options = {Option_Check(StepFamilies, Opt::StepFamilies),
                     Option_Check(Unrelated, Opt::UnrelatedTrees),
                     Option_Check(Solitary, Opt::SolitaryBoxes).When(Option_IsOn(Unrelated)),
                     Option_Check(FamilyOrder, Opt::FamilyOrder), Option_Check(ThickRoot, Opt::ThickRoot)},
         .accept =
             [&](OptionDialog& d) {
                 if (lacks_all(d)) d.MarkChanged();
                 return true;
             },
         .stored =
             [&](OptionDialog& d) {
                 if (lacks_all(d)) Style_SetValue(*view.owner->file, view.style, Opt::EveryTree, 1);
             }});
}
