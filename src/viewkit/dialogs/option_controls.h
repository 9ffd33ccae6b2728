#pragma once
// Between a row of an option dialog and its controls. Only option_dialog.cpp needs this.

#include "viewkit/dialogs/option_dialog.h"

void OptionControl_Prepare(Window dialog, const Option& option);  // fills lists, sets limits
void OptionControl_Show(Window dialog, const Option& option, const OptionValue& value, bool metric);
std::optional<OptionValue> OptionControl_Read(Window dialog, const Option& option, bool metric);
void OptionControl_Enable(Window dialog, const Option& option, bool on);
// Tells the user what range the field takes, and puts him there.
void OptionControl_Refuse(Window dialog, const Option& option);
