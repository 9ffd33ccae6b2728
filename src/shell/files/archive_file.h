#pragma once
// The family file of an archive disc, shown while the user's own one is set aside (MainState::own).

#include "shell/main_state.h"
#include "viewkit/view/view_messages.h"

// When it can't be opened, the user reads so and everything stays as it is.
void Main_OpenArchiveFile(MainState& main, const ArchiveFile& archive);
// Back to the user's own, if an archive's file is shown. Its view must be gone; the caller shows another.
void Main_LeaveArchiveFile(MainState& main);
