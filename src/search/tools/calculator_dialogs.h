#pragma once
// The two calculators of the People menu. Both begin with the current person.

#include "viewkit/app_state.h"

void RelCalc_Run(AppState& app);
void Soundex_RunCalculator(AppState& app);
