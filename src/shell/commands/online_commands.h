#pragma once
// What the main window does for the online services (src/online), which don't know its state.

#include <optional>

#include "shell/commands/commands.h"

void Main_Contribute(const CommandCall& call);  // argument: ContribWay
void Main_OfferContribution(const CommandCall& call);
void Main_PublishPeople(const CommandCall& call);
void Main_RunInternetCommand(const CommandCall& call);

// From and to the online partner window; wParam is the sender's window, lParam a code.
enum PartnerMessage : unsigned {
    PARTNER_QUERY = 0x3000,       // 0: can the user work? 1: answer with PARTNER_DONE, wParam 1
    PARTNER_CONTRIBUTE = 0x3001,  // 0: prepare a contribution. PARTNER_DONE tells its request's number, or 0
    PARTNER_DONE = 0x3002,        // to the main window, with wParam 0: the partner has finished
};
// Nothing for other messages.
std::optional<LResult> Main_OnPartnerMessage(MainState& main, unsigned message, WParam wParam, LParam lParam);
