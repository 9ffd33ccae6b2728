/*
 * Connects the main window with the online partner's window and carries out the commands for
 * contributing and publishing. Partner messages come in through Main_OnPartnerMessage. A request
 * to contribute is answered by a posted PARTNER_DONE, so the sender doesn't get the result from
 * the call itself.
 */
#include "shell/commands/online_commands.h"

#include "online/contribution/contribution.h"
#include "online/menu/internet_menu.h"
#include "online/upload/upload.h"
#include "online/upload/view_upload.h"
#include "platform/base/progress.h"
#include "platform/ui/services/online.h"
#include "shell/files/save_file.h"

namespace {

// A modal dialog disables its owner, so a disabled view or main window means that the user is busy
// elsewhere.
bool IsIdle(const MainState& main) {
    return main.app.view && Window_IsEnabled(main.app.view) && Window_IsEnabled(main.app.main_window) &&
           WaitBox_ActiveRanges() == 0;
}

LResult OnOnlineQuery(const MainState& main, Window sender, LParam code) {
    if (code == 0) return IsIdle(main);
    if (code == 1) Window_PostMessage(sender, PARTNER_DONE, 1, 0);  // the browser's window isn't ours to know
    return code == 1;
}

void OnContribRequest(MainState& main, Window sender) {
    // Each step runs only if the one before succeeded: what is typed must be committed before the
    // contribution is made from the file. An answer is posted in either case, with 0 when a step
    // failed, so the partner isn't left waiting.
    const bool prepared =
        IsIdle(main) && Main_CanRun(main, CommandContributeOnline) && Main_CommitView(main) &&
        Main_Attempt([&] { return Contrib_Submit(main.app, main.path, ContribWay::ForPartner); });
    Window_PostMessage(sender, PARTNER_DONE, 0, prepared ? Upload_GetRequestAtom() : 0);
}

}  // namespace

void Main_Contribute(const CommandCall& call) {
    Contrib_Submit(call.main.app, call.main.path, static_cast<ContribWay>(call.argument));
}

void Main_OfferContribution(const CommandCall& call) { Contrib_Offer(call.main.app, call.main.path); }

void Main_PublishPeople(const CommandCall& call) {
    // The offer follows only if sending reports success. It goes through Main_SendCommand, so the
    // needs of that command are tested as well.
    if (ViewUpload_SendChosenPeople(call.main.app)) Main_SendCommand(call.main, CommandOfferContribution);
}

void Main_RunInternetCommand(const CommandCall& call) { InetMenu_Execute(call.main.app, call.command); }

std::optional<LResult> Main_OnPartnerMessage(MainState& main, unsigned message, WParam wParam,
                                             LParam lParam) {
    const auto sender = reinterpret_cast<Window>(wParam);
    switch (message) {
        case PARTNER_QUERY: return OnOnlineQuery(main, sender, lParam);
        case PARTNER_CONTRIBUTE:
            if (lParam == 0) OnContribRequest(main, sender);
            return 0;
        case PARTNER_DONE:
            // Another wParam changes nothing, but the message still counts as answered. Only
            // nullopt tells the caller that it wasn't one of these.
            if (wParam == 0 && Online_SubmittedOnline()) Online_Close();
            return 0;
        default: return std::nullopt;
    }
}
