/*
 * Lets the user switch bubbles and cue cards for all views at once, with one check box for each.
 * The boxes start with the present state, and only OK stores what they show.
 */
#include "shell/help/help_tools_dialog.h"

#include "viewkit/dialogs/dialog_object.h"
#include "viewkit/help_aids.h"

namespace {

constexpr struct {
    int box;
    HelpAid aid;
} kBoxes[] = {{215, HelpAid::Bubbles}, {216, HelpAid::CueCards}};

class HelpToolsDialog : public DialogObject {
    void OnOpen() override {
        // The state is used as the check mark here and read back in OnClick, so the values of
        // HelpAidState must match those of a three-state box.
        for (const auto& [box, aid] : kBoxes)
            Dialog_Check(window(), box, static_cast<int>(HelpTools_GetState(aid)));
    }

    void OnClick(int id) override {
        for (const auto& [box, aid] : kBoxes) {
            const auto state = static_cast<HelpAidState>(Dialog_IsChecked(window(), box));
            if (id == box) SetOn(box, state == HelpAidState::Off);  // no click leads back to "some"
            // A box still mixed at OK is left out, which keeps the different settings of the
            // single views.
            if (id == IDOK && state != HelpAidState::Mixed) HelpTools_SetAll(aid, state == HelpAidState::On);
        }
        if (id == IDOK || id == IDCANCEL) End(id == IDOK);
    }
};

}  // namespace

bool HelpTools_Run(Window owner) { return HelpToolsDialog().Run("VKWDlgHelpTools", owner) == 1; }
