#pragma once
// A combo box with what a child can be to a parent.

#include <cstdint>

#include "platform/ui/windows/window.h"

// By birth somebody has one father and one mother: `with_natural` is false for a second one.
void Parentage_Fill(Window combo, bool with_natural);
void Parentage_Select(Window combo, int parentage);         // nothing, when it isn't offered
std::uint8_t Parentage_Get(Window combo, int without_one);  // the selected one
