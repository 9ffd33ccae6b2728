#pragma once
// What the view area shows while no view is open: how to begin.

#include "shell/main_state.h"

void EmptyView_Paint(const MainState& main);
