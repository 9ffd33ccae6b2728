#pragma once

// Enters the commands and dialogs of this folder, and starts the spelling checker.
void Search_Startup();
