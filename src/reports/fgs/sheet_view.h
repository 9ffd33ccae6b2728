#pragma once
// The family group sheet on the screen, and as the form in which the pages of the editors are printed.

#include "viewkit/app_state.h"

void FgsView_Startup();

// File > Print, Batch Print or Print Setup (`command`) of the family page, a More About page or notes,
// whichever the workspace shows.
void FgsView_PrintPage(AppState& app, int command);
