#pragma once

void Maps_Startup();  // enters the view and its dialogs
