#pragma once
// The buttons that the user chose for the toolbar, kept with the settings.

#include <vector>

// Their commands, in order; empty for the standard sets. One that isn't known any more is dropped for good,
// and the user reads so.
std::vector<int> Toolbar_LoadCustomSet();
void Toolbar_SaveCustomSet(const std::vector<int>& commands);
