#pragma once
// Pages in the user's browser.

#include <string>
#include <string_view>

#include "platform/ui/windows/window.h"

enum OnlineStatus : int {
    OnlineDone = 0,
    OnlineNoHost = 1,
    OnlineNoBrowser = 2,
    OnlineBadAddress = 3,  // only http, https and mailto are opened
};

// The desktop's id of the browser that the user chose; empty for the desktop's default.
std::string Online_GetBrowser();
void Online_SetBrowser(const std::string& id);

// An address as Online_Resolve takes it.
OnlineStatus Online_Execute(const std::string& address);
void Online_ReportError(Window owner, OnlineStatus status);  // nothing for OnlineDone
// The page that has this key among the service's values. What goes wrong is told.
void Online_ShowPage(Window owner, std::string_view key);
// False: there is none, and the user has read where to set it.
bool Online_RequireHost(Window owner);
