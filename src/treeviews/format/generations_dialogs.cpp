// Contents > # of Generations to Show.

#include <algorithm>

#include "model/kin/kin_words.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/dialogs/msgbox.h"
#include "texts/labels.h"
#include "texts/treeviews.h"
#include "texts/undo.h"
#include "treeviews/format/format_common.h"
#include "treeviews/format/format_dialogs.h"

namespace {

// The 6 holds just for an ancestor tree whose TreeFormat is 0; the two-way dialog uses 99 for both
// of its fields.
constexpr int MostGenerations = 99, MostInOutline = 250, MostOnOnePage = 6;

// Beside each field, the farthest generation in words. It is grey while the field holds no usable number.
void ShowTerm(OptionDialog& dialog, int field, bool ancestors) {
    // The 0 is what an unusable entry counts as. The old word then stays in place, greyed, until
    // there is a number to put into words.
    const int generations = static_cast<int>(dialog.Number(field, 0));
    // The word's control is numbered one above its field: 1002 beside 1001, 1012 beside 1011.
    const Window term = dialog.Item(field + 1);
    Window_Enable(term, generations > 0 && Window_IsEnabled(dialog.Item(field)));
    if (generations > 0)
        Window_SetText(term,
                       ancestors ? KinText_AncestorTerm(generations) : KinText_DescendantTerm(generations));
}

// What is stored may be more than the tree can show now. It stays until the user types another number.
OptionPlace Limited(ViewState& view, StyleKey key, int most) {
    // With a limit of 6, a stored 40 reads as 6 and a stored 0 as 1. The key and the limit are
    // copied because the place outlives this call; the view is held by reference.
    return {[&view, key, most] { return std::clamp<std::uint32_t>(view.Setting(key), 1, most); },
            [&view, key](std::uint32_t count) { Style_SetValue(*view.owner->file, view.style, key, count); }};
}

// Empty for the template's own.
std::u16string TitleFor(int style_index) {
    // The range below counts on the style indexes from PermRegister to PermAhnentafel standing
    // together, with nothing but reports among them.
    if (style_index == PermOutline) return String_Load(Text::OfOutline);
    return style_index >= PermRegister && style_index <= PermAhnentafel ? String_Load(Text::OfReport) : u"";
}

}  // namespace

bool ViewFmt_RunGenerations(ViewState& view) {
    constexpr int field = 1001;
    const int index = view.style_index;
    const bool ancestors = index == PermAncestorTree || index == PermAhnentafel || index == PermFanAncestor;
    // The same limit goes to Limited and to the field's range, so the number first shown is one
    // that the field accepts.
    const int most = index == PermOutline                                          ? MostInOutline
                     : index == PermAncestorTree && !view.Setting(Opt::TreeFormat) ? MostOnOnePage
                                                                                   : MostGenerations;
    // Records the text as typed, and answers true in every case.
    const auto record_use = [](OptionDialog& d) {
        Telemetry("# of Gen to Show", ToUtf8(Window_GetText(d.Item(field))));
        return true;
    };
    return OptionDlg_Run(view,
                         {.dialog = Label(Name::GenerationsTemplate),
                          .title = TitleFor(index),
                          .action = Undo::Generations,
                          .options = {Option_Number(field, Limited(view, Opt::Generations, most), 1, most)},
                          .changed = [&](OptionDialog& d, int) { ShowTerm(d, field, ancestors); },
                          .accept = record_use});
}

bool ViewFmt_RunTwoWayGenerations(ViewState& view) {
    enum { UpCaption = 1000, Up = 1001, DownCaption = 1010, Down = 1011, All = 1020, Unrelated = 1021 };
    // Serves both as the rule of the two number fields and as the test in `changed`, so they agree
    // on when the numbers count.
    const auto limited = [](const OptionDialog& d) { return !d.IsOn(All); };
    const auto prepare = [&](OptionDialog& d) {
        // The vertical tree passes both tests: it loses the check boxes from All on, and then the
        // field for descendants as well.
        if (view.style_index != PermAllInOneTree) d.Collapse(All, IDOK);
        if (view.style_index == PermVerticalTree) d.Collapse(Down, IDOK);
    };
    const auto changed = [&](OptionDialog& d, int control) {
        // Unrelated people have no generation to count, so their box is cleared when All is
        // switched off. The test for All keeps other changes from touching it.
        if (control == All && limited(d)) d.Show(Unrelated, std::int64_t{0});
        for (const int field : {Up, Down}) {
            // This comes before ShowTerm, which looks at whether the field is enabled to decide if
            // its word is grey.
            Window_Enable(d.Item(field), limited(d));
            ShowTerm(d, field, field == Up);
        }
    };
    return OptionDlg_Run(
        view, {.dialog = "VKWDlgTwoWayGenerations",
               .action = Undo::Generations,
               .options = {Option_Number(Up, Limited(view, Opt::AncestorGenerations, MostGenerations), 1,
                                         MostGenerations)
                               .With(UpCaption)
                               .When(limited),
                           Option_Number(Down, Limited(view, Opt::DescendantGenerations, MostGenerations), 1,
                                         MostGenerations)
                               .With(DownCaption)
                               .When(limited),
                           Option_Check(All, Opt::EveryTree),
                           Option_Check(Unrelated, Opt::UnrelatedTrees).When(Option_IsOn(All))},
               .prepare = prepare,
               .changed = changed});
}
