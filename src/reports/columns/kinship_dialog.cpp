/*
 * Lets the user limit how many generations and degrees of cousins a kinship report follows, and
 * choose which relations count. The table kLimits drives it: each entry yields a number field, the
 * words beside it and a usage record. KinGenDlg_Run builds the options and hands them to
 * OptionDlg_Run together with two callbacks, ShowTerms for changes and a check on accepting.
 */
#include "reports/columns/kinship_dialog.h"

#include "model/kin/kin_words.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "texts/undo.h"
#include "viewkit/dialogs/option_controls.h"
#include "viewkit/dialogs/option_dialog.h"

namespace {

enum Controls { Limited = 1003, ClosestOnly = 1014, NaturalOnly = 1015 };
constexpr int kMost = 99;

// The first three are controls of the dialog; `key` is where the style keeps the number, and
// `words` puts it into a term of kinship.
struct Limit {
    int caption, field, term;
    StyleKey key;
    std::u16string (*words)(int);
    const char* usage;
};
constexpr Limit kLimits[] = {
    {1004, 1005, 1010, Opt::AncestorGenerations, KinText_AncestorTerm, "Gen of Anc"},
    {1006, 1007, 1011, Opt::DescendantGenerations, KinText_DescendantTerm, "Gen of Dsc"},
    {1008, 1009, 1012, Opt::CousinDegree, KinText_CousinTerm, "Deg of Cousins"},
};

void ShowTerms(OptionDialog& dialog, int) {
    for (const Limit& limit : kLimits) {
        // An empty field counts as 0 here. The old words then stay but are greyed, as they are
        // while the limits are off.
        const auto number = static_cast<int>(dialog.Number(limit.field, 0));
        if (number) Window_SetText(dialog.Item(limit.term), limit.words(number));
        Window_Enable(dialog.Item(limit.term), number && dialog.IsOn(Limited));
    }
}

// Runs only after accept has found a value in each number field, since it reads them without a
// fallback. The numbers are recorded even when the limits are off; the state of that box goes
// along.
void RecordUse(const OptionDialog& dialog) {
    constexpr char group[] = "# of Gen for Kinship";
    for (const Limit& limit : kLimits)
        Telemetry(group, limit.usage, std::to_string(dialog.Number(limit.field)));
    for (const auto& [box, name] : {std::pair{Limited, "Limit Size"},
                                    {ClosestOnly, "Display closest"},
                                    {NaturalOnly, "Display nat parents"}})
        Telemetry(group, name, dialog.IsOn(box) ? "On" : "Off");
}

}  // namespace

bool KinGenDlg_Run(ViewState& view) {
    std::vector<Option> options = {Option_Check(Limited, Opt::LimitKinship),
                                   Option_Check(ClosestOnly, Opt::ClosestOnly),
                                   Option_Check(NaturalOnly, Opt::NaturalOnly)};
    // Each number runs from 1 to 99 and can be edited only while Limited is on.
    for (const Limit& limit : kLimits)
        options.push_back(
            Option_Number(limit.field, limit.key, 1, kMost).With(limit.caption).When(Option_IsOn(Limited)));
    // Also while they are grey: the numbers are those of the next report that is limited.
    const auto accept = [&options](OptionDialog& dialog) {
        for (const Option& option : options)
            if (option.kind == Option::Number && !dialog.Value(option.control)) {
                // Stops at the first field without a value, so one refusal is shown at a time and
                // no use is recorded.
                OptionControl_Refuse(dialog.window(), option);
                return false;
            }
        RecordUse(dialog);
        return true;
    };
    return OptionDlg_Run(view, {.dialog = "VKWDLGGENERATIONSKIN",
                                .action = Undo::Generations,
                                .options = options,
                                .changed = ShowTerms,
                                .accept = accept});
}
