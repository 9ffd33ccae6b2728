#pragma once
// Mailing labels and cards, with their dialogs Options and Format.

void LabelView_Startup();
