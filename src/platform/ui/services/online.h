#pragma once
// The way to the web, which leads through the desktop's browsers.

#include <string>
#include <vector>

// Begins a session. False when the desktop has no default browser.
bool Online_Initialize();
// Ends the session; the browser is the user's and stays open.
void Online_Close();

// Has the web service taken the family file in this session?
void Online_SetSubmittedOnline(bool submitted);
bool Online_SubmittedOnline();

struct Browser {
    std::string id;  // the desktop's
    std::u16string name;
};
std::vector<Browser> Browser_List();  // what is installed for https

// Only http, https and mailto: other addresses open files or start programs.
bool Browser_MayOpen(const std::string& address);
// With the desktop's default when the id is empty or that browser is gone, and for mail. False when nothing
// was started.
bool Browser_Open(const std::string& id, const std::string& address);
