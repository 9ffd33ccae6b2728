#pragma once
// Cue cards: "Did you know that you can ...", shown with a view until the user has had enough of it.

#include "shell/main_state.h"

// A view asks for its card. It comes when the program waits for its user, so never over a dialog or a job,
// and only if that view is still there.
//
// Without a desktop nobody reads it, and it would be in the way of scripts: there it comes only when the
// environment has VINEKEEP_CUE_CARDS.
void CueCard_Request(MainState& main, int card);

// At once, unless it is switched off.
void CueCard_Show(Window owner, int card);
