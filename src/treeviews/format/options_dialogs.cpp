// Contents > Options of the trees and fans.

#include <map>

#include "platform/base/resources/texts.h"
#include "storage/styles/view_type.h"
#include "texts/labels.h"
#include "texts/treeviews.h"
#include "texts/undo.h"
#include "treeviews/format/format_common.h"
#include "treeviews/format/format_dialogs.h"

namespace {

// The numbers are common to the templates of RunBoxOptions; the outline's dialog uses Duplicates
// too.
enum { Labels = 1000, EmptyBranches = 1001, Siblings = 1002, Duplicates = 1003 };

// Each template has those of the four that its trees know. Pages with continuation boxes have no empty
// branches.
bool RunBoxOptions(ViewState& view, const std::string& dialog, bool in_pages, std::u16string title = {}) {
    // The answer is settled before the dialog opens and depends on none of its controls.
    const auto in_one_piece = [in_pages](const OptionDialog&) { return !in_pages; };
    return OptionDlg_Run(
        view,
        {.dialog = dialog,
         .title = std::move(title),
         .action = Undo::Options,
         .options = {Option_Check(Labels, Opt::LabelGenerations),
                     Option_Check(EmptyBranches, Opt::EmptyBranches).When(in_one_piece),
                     Option_Check(Siblings, Opt::RootSiblings), Option_Check(Duplicates, Opt::Duplicates)}});
}

}  // namespace

// A TreeFormat of 2 is what locks the empty branches. The fan's format dialog stores a yes or no
// under that key, so its choice doesn't lead to 2.
bool AncOptDlg_Run(ViewState& view) {
    return RunBoxOptions(view,
                         Label(view.style_index == PermAncestorTree ? Name::AncestorOptionsTemplate
                                                                    : Name::AncestorFanOptionsTemplate),
                         view.Setting(Opt::TreeFormat) == 2);
}

// The false leaves the empty branches open to choice whatever TreeFormat holds.
bool DscOptDlg_Run(ViewState& view) {
    return RunBoxOptions(view,
                         Label(view.style_index == PermDescendantTree ? Name::DescendantOptionsTemplate
                                                                      : Name::DescendantFanOptionsTemplate),
                         false);
}

// Several kinds of chart share these templates, so the title is made from the name of the view's
// type. The value that locks the empty branches is 1 here, not 2 as for ancestors.
bool HrgOptDlg_Run(ViewState& view) {
    const std::u16string title =
        Text_Format(String_Load(Text::OptionsFor), {String_Load(ViewType_Name(view.type))});
    return RunBoxOptions(
        view, view.style_index == PermFanBoth ? "VKWDlgHourglassFanOptions" : "VKWDlgHourglassOptions",
        view.Setting(Opt::TreeFormat) == 1, title);
}

bool OdtOptDlg_Run(ViewState& view) {
    return OptionDlg_Run(
        view, {.dialog = Label(Name::OutlineOptionsTemplate),
               .action = Undo::Options,
               .options = {Option_Check(1004, Opt::Spouses), Option_Check(Duplicates, Opt::Duplicates),
                           Option_Check(1007, Opt::MarkSpouses)}});
}

// Solitary is tied to no key, so the form neither loads nor stores it. The callbacks do that
// instead: `changed` fills the box, `accept` compares it with the style, and `stored` writes it.
bool AioOptDlg_Run(ViewState& view) {
    // These numbers belong to another template: 1001 is Unrelated here but EmptyBranches in
    // RunBoxOptions.
    enum { StepFamilies = 1000, Unrelated = 1001, Solitary = 1002, FamilyOrder = 1003, ThickRoot = 1004 };
    // They have no generation, so they come only with all generations. Without them, single boxes keep what
    // was chosen for the next time.
    const auto with_unrelated = [](const OptionDialog& d) {
        // `accept` and `stored` both use this, so what is compared is what gets written. EveryTree
        // is set to 1 whatever it was.
        return std::map<StyleKey, std::uint32_t>{{Opt::SolitaryBoxes, d.IsOn(Solitary)}, {Opt::EveryTree, 1}};
    };
    return OptionDlg_Run(
        view,
        {.dialog = Label(Name::AllInOneOptionsTemplate),
         .action = Undo::Options,
         .options = {Option_Check(StepFamilies, Opt::StepFamilies),
                     Option_Check(Unrelated, Opt::UnrelatedTrees),
                     Option_Check(Solitary, Option_Nowhere).When(Option_IsOn(Unrelated)),
                     Option_Check(FamilyOrder, Opt::FamilyOrder), Option_Check(ThickRoot, Opt::ThickRoot)},
         .changed =
             [&](OptionDialog& d, int control) {
                 // Only control 0 and Unrelated refill the box. Otherwise a click on any other
                 // control would undo the user's choice in Solitary.
                 if (control != 0 && control != Unrelated) return;
                 // With Unrelated off the box is shown empty, though the style may still hold a 1,
                 // which comes back when Unrelated is switched on again.
                 const bool on = d.IsOn(Unrelated) && view.Setting(Opt::SolitaryBoxes);
                 d.Show(Solitary, std::int64_t{on});
             },
         .accept =
             [&](OptionDialog& d) {
                 if (!d.IsOn(Unrelated)) return true;
                 // Both keys lie outside the form's options, so a difference has to be reported.
                 // If the style holds 1 for SolitaryBoxes and the box was cleared, 0 against 1
                 // marks a change.
                 for (const auto& [key, value] : with_unrelated(d))
                     if (view.Setting(key) != value) d.MarkChanged();
                 return true;
             },
         .stored =
             [&](OptionDialog& d) {
                 // Without this test, the box that was emptied along with Unrelated would be
                 // written as 0 over the choice kept for next time.
                 if (!d.IsOn(Unrelated)) return;
                 for (const auto& [key, value] : with_unrelated(d))
                     Style_SetValue(*view.owner->file, view.style, key, value);
             }});
}
