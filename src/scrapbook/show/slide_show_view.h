#pragma once
// Play Scrapbook: its items one after the other on the whole screen. Sounds and films play to their end.
// After the last one, or on Esc, the scrapbook is back.

#include "viewkit/view/view_registry.h"

void ScrapPlay_Run(AppState& app);  // asks how long each stays, and begins
ViewMaker SlideShow_Maker();
