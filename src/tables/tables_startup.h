#pragma once
// Gives the views their dialogs Items to Include, Maximum Widths and Sort.

void Tables_Startup();
