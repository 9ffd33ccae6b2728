#pragma once

// Enters the views of all reports, and their dialogs.
void Reports_Startup();
