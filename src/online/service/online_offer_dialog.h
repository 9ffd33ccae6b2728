#pragma once
// Every 25th start offers to go online, once the user has set a web service and until he says no more.

#include "platform/ui/windows/window.h"

void OnlineAds_CountLaunch();
// At the start, when the family file is open. True: he wants to go online now.
bool OnlineAds_RunIfDue(Window owner);
