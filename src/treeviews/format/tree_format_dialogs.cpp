// Tree Format of the trees that are made of boxes: ancestors, descendants, hourglass, vertical.

#include "boxes/placed_pictures.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "texts/treeviews.h"
#include "texts/undo.h"
#include "treeviews/format/format_common.h"
#include "treeviews/format/format_dialogs.h"
#include "viewkit/view/view_base.h"

namespace {

// Tells whether there is anything that a change of format could lose: boxes that were moved, or
// pictures and captions.
bool HasPlacedItems(const ViewState& view) {
    return view.Setting(Opt::MovedBoxes) || view.Setting(Opt::PlacedPictures);
}

// Anything but OK counts as a refusal, including closing the message.
bool Agrees(const OptionDialog& dialog, int question) {
    return MsgBox_StringId(dialog.window(), question, MB_OKCANCEL | MB_ICONEXCLAMATION) == IDOK;
}

// Only a custom tree has a place for them.
void DropPictures(ViewState& view) {
    FamilyFile& file = *view.owner->file;
    // The list is the way to the attachments, so they are deleted before it is emptied below.
    for (const PlacedPicture& picture : BoxDelta_LoadPictures(file, view.style))
        Style_DeletePicture(file, picture.attachment);
    BoxDelta_StorePictures(file, view.style, {});
    // The selection is a position in the list that was just emptied; -1 stands for none.
    view.selected_picture = -1;
    // The view has pictures of its own in memory. They are loaded again after the store, so that
    // they agree with the file, and the flag is brought up to date last.
    Box_LoadPictures(view);
    View_UpdateMovedFlag(view);
}

// In a book the choice shows as the one that books need, whatever is stored.
OptionPlace TypeOf(ViewState& view, StyleKey key, std::uint32_t in_books, bool only_on_or_off) {
    return {[&view, key, in_books, only_on_or_off] {
                const std::uint32_t stored = view.Setting(key);
                return ViewFmt_IsBookItem(view) ? in_books : only_on_or_off ? stored != 0 : stored;
            },
            [&view, key](std::uint32_t type) { Style_SetValue(*view.owner->file, view.style, key, type); }};
}

// Takes the ids as parameters because the dialogs number these three check boxes differently.
void RecordChecks(std::string_view group, const OptionDialog& dialog, int center, int same_size,
                  int overlap) {
    ViewFmt_RecordCheck(group, "Center Tree", dialog, center);
    ViewFmt_RecordCheck(group, "Same Box Size", dialog, same_size);
    ViewFmt_RecordCheck(group, "Boxes Overlap Pages", dialog, overlap);
}

}  // namespace

bool AncFmtDlg_Run(ViewState& view) {
    // Type is also the id of its first button, fit to page. The stored numbers 0, 1 and 2
    // therefore stand for 1000, 1001 and 1002.
    enum { Type = 1000, Custom = 1001, Book = 1002, Detached = 1005, Spacing = 1010 };
    enum { Center = 1015, SameSize = 1016, Overlap = 1017 };
    // Only detached generations can be pushed off the page breaks, and a tree that was can't be centred.
    const auto may_overlap = [](const OptionDialog& d) { return d.IsOn(Custom) && d.IsOn(Detached); };
    // A book layout can be centred. A custom tree can be when its generations are connected, or
    // when detached ones may overlap the page breaks. Fit to page never can, nor can a tree with
    // moved boxes.
    const auto may_center = [&](const OptionDialog& d) {
        return !view.boxes_moved &&
               (d.IsOn(Book) || (d.IsOn(Custom) && (!d.IsOn(Detached) || d.IsOn(Overlap))));
    };
    return OptionDlg_Run(
        view, {.dialog = Label(Name::AncestorFormatTemplate),
               .action = Undo::TreeFormat,
               .options = {Option_Choice(Type, 3, TypeOf(view, Opt::TreeFormat, 2, false))
                               .When(ViewFmt_OutsideBooks(view)),
                           Option_Choice(Detached, 3, Opt::Connections),
                           Option_Choice(Spacing, 3, Opt::AncestorSpacing).When(Option_IsOn(Custom)),
                           Option_Check(Center, Opt::CenterOnPage).When(may_center),
                           Option_Check(SameSize, Opt::VariableBoxes).Inverted().When(Option_IsOn(Custom)),
                           Option_Check(Overlap, Opt::OverlapPageBreaks).When(may_overlap)},
               .accept =
                   [&](OptionDialog& d) {
                       // Asks only when the tree leaves the custom type and has something placed
                       // on it. A refusal gives false, and nothing is stored or dropped.
                       return d.IsOn(Custom) || !HasPlacedItems(view) || Agrees(d, Text::LosesPictures);
                   },
               .stored =
                   [&](OptionDialog& d) {
                       // Goes by the type that was accepted, whether or not it is new, so no
                       // pictures remain with a type that has no place for them.
                       if (!d.IsOn(Custom)) DropPictures(view);
                       constexpr std::string_view group = "Anc Tree(TFormat)";
                       ViewFmt_RecordChoice(group, "Treestyle", d.Number(Type),
                                            {"Fit to page", "Custom", "Book layout"});
                       ViewFmt_RecordChoice(group, "Connection", d.Number(Detached),
                                            {"Detached", "Overlap", "Fishtail"});
                       ViewFmt_RecordChoice(group, "Layout", d.Number(Spacing),
                                            {"Perfect", "Collapsed", "Squished"});
                       RecordChecks(group, d, Center, SameSize, Overlap);
                   }});
}

bool DscFmtDlg_Run(ViewState& view) {
    enum { Custom = 1002, Book = 1003, Layout = 1005, Center = 1009, SameSize = 1010, Overlap = 1011 };
    // Here the overlap of page breaks is enough by itself, as there are no detached generations to
    // consider.
    const auto may_center = [&](const OptionDialog& d) {
        return !view.boxes_moved && (d.IsOn(Book) || d.IsOn(Overlap));
    };
    // Moves belong to one layout.
    const auto loses_moves = [&](const OptionDialog& d) {
        // Choosing another layout is enough to lose the moves, even if the tree stays custom.
        // Without anything placed this is false, and the user isn't asked.
        return HasPlacedItems(view) && (d.IsOn(Book) || d.HasChanged(Layout));
    };
    return OptionDlg_Run(
        view,
        {.dialog = Label(Name::DescendantFormatTemplate),
         .action = Undo::TreeFormat,
         .options = {Option_Choice(Custom, 2, TypeOf(view, Opt::DescendantBook, 1, true))
                         .When(ViewFmt_OutsideBooks(view)),
                     Option_Choice(Layout, 3, Opt::DescendantLayout).When(Option_IsOn(Custom)),
                     Option_Check(Center, Opt::CenterOnPage).When(may_center),
                     Option_Check(SameSize, Opt::VariableBoxes).Inverted().When(Option_IsOn(Custom)),
                     Option_Check(Overlap, Opt::OverlapPageBreaks).When(Option_IsOn(Custom))},
         .accept =
             [&](OptionDialog& d) {
                 // A book loses the pictures as well as the moves, while another layout only
                 // resets the boxes; the question says which it is.
                 return !loses_moves(d) || Agrees(d, d.IsOn(Book) ? Text::LosesPictures : Text::ResetsBoxes);
             },
         .stored =
             [&](OptionDialog& d) {
                 // Has to come before DropPictures. That empties the list which loses_moves looks
                 // at, so with pictures alone on the tree the answer would already be false.
                 if (loses_moves(d)) Style_SetBytes(*view.owner->file, view.style, Opt::MovedBoxes, {});
                 if (d.IsOn(Book)) DropPictures(view);
                 // DropPictures updates the flag too, but it runs for books alone; a mere change
                 // of layout needs this call.
                 View_UpdateMovedFlag(view);
                 constexpr std::string_view group = "Dsc Tree(TFormat)";
                 ViewFmt_RecordChoice(group, "Treestyle", d.Number(Custom), {"Custom layout", "Book layout"});
                 // A book has no layout of its own to report, so -1 is passed and not the number
                 // of a button that has no effect.
                 ViewFmt_RecordChoice(group, "Layout", d.IsOn(Book) ? -1 : d.Number(Layout),
                                      {"Automatic", "Horizontal", "One column"});
                 RecordChecks(group, d, Center, SameSize, Overlap);
             }});
}

// Serves the hourglass and the vertical tree with one template. The rows store all that changes
// here, so there are no steps for accepting or storing.
bool HrgFmtDlg_Run(ViewState& view) {
    enum {
        Custom = 1002,
        Book = 1003,
        Layout = 1005,
        Spacing = 1010,
        Center = 1015,
        SameSize = 1016,
        Overlap = 1017
    };
    constexpr int layout_box = 1004;
    // The vertical tree gets its own title and loses the part of the template from the layout box
    // down to Center; the hourglass passes an empty title.
    const bool vertical = view.style_index == PermVerticalTree;
    const auto may_center = [](const OptionDialog& d) { return d.IsOn(Book) || d.IsOn(Overlap); };
    return OptionDlg_Run(
        view, {.dialog = "VKWDlgHourglassFormat",
               .title = vertical ? String_Load(Text::VerticalTitle) : u"",
               .action = Undo::TreeFormat,
               .options = {Option_Choice(Custom, 2, TypeOf(view, Opt::TreeFormat, 1, true))
                               .When(ViewFmt_OutsideBooks(view)),
                           Option_Choice(Spacing, 3, Opt::AncestorSpacing).When(Option_IsOn(Custom)),
                           Option_Choice(Layout, 3, Opt::DescendantLayout).When(Option_IsOn(Custom)),
                           Option_Check(Center, Opt::CenterOnPage).When(may_center),
                           Option_Check(SameSize, Opt::VariableBoxes).Inverted().When(Option_IsOn(Custom)),
                           Option_Check(Overlap, Opt::OverlapPageBreaks).When(Option_IsOn(Custom))},
               .prepare = [&](OptionDialog& d) {
                   if (vertical) d.Collapse(layout_box, Center);
               }});
}
