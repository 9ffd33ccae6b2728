#pragma once
// The wizards of the Publishing Center.

#include "viewkit/app_state.h"

enum class HomePageWizard { Create, Update, AddReport };

// True when something was sent.
bool HomePage_RunWizard(AppState& app, HomePageWizard wizard);
