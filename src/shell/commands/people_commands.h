#pragma once
// Commands about the people of the file, whatever view is shown.

#include "shell/commands/commands.h"

// The index of people: the chosen one becomes the current person.
void Main_ShowIndex(const CommandCall& call);
void Main_DeleteSelected(const CommandCall& call);  // whoever is selected in the chart or report
// Back and Forward through the views looked at last; the argument is the step.
void Main_GoHistory(const CommandCall& call);
