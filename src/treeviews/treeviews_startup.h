#pragma once

// Enters the standard trees, the outline, the timeline and the format dialogs of all charts.
void Treeviews_Startup();
