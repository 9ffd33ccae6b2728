#pragma once
// The first thing in a family file without people: the user types himself, his parents and his grandparents.

#include "viewkit/app_state.h"

void NsWizard_Offer(bool on);  // until then it is never due
// Once for each time that the file is opened.
bool NsWizard_IsDue(const AppState& app);
// Whoever was typed stays, however it ends; the first person is the current one then.
void NsWizard_Run(AppState& app);
