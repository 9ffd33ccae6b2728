#pragma once
// Browser Setup: the address of the web service, and the browser that shows pages.

#include "platform/ui/windows/window.h"

// True when a browser was chosen. The address is kept from the first Continue on: sending needs no browser.
bool BrowserSetup_Run(Window owner);
