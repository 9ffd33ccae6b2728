#pragma once

#include "platform/ui/windows/window.h"

// Switches tips and cue cards on or off in all views (viewkit/help_aids.h). False for Cancel.
bool HelpTools_Run(Window owner);
