#pragma once
// Contents > # of Generations to Show of the kinship reports: how far the relatives are followed.

#include "viewkit/view/view_state.h"

bool KinGenDlg_Run(ViewState& view);  // true when something changed
