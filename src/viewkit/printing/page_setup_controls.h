#pragma once
// Our own controls in the Print Setup dialog: margins and overlap, or the list of label stocks; brightness.

#include "viewkit/printing/print_settings.h"

void PageSetup_Show(Window dialog, const ViewState& view, const PageSettings& settings);
// False when a margin is no number, or none that paper has: the user was told, and nothing is taken.
bool PageSetup_Take(Window dialog, const ViewState& view, PageSettings& settings);

inline constexpr int PageSetupBrightness = 301;  // the button
// Of pictures on paper, -100 to 100. False: cancelled.
bool PicBrightness_Run(Window owner, int& brightness);
