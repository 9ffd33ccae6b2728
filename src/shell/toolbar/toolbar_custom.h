#pragma once
// The buttons that the user chose for the toolbar, kept with the settings.

#include <vector>

#include "shell/commands/commands.h"

// Lets him choose them.
void Toolbar_Customize(const CommandCall& call);

// Their commands, in order; empty for the standard sets. One that isn't known any more is dropped for good,
// and the user reads so.
std::vector<int> Toolbar_LoadCustomSet();
void Toolbar_SaveCustomSet(const std::vector<int>& commands);
