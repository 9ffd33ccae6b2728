#pragma once
// Help: a window that shows the topics of a help file. resources/help/README.md tells the form of such files.

#include <string>
#include <string_view>

#include "platform/ui/windows/window.h"

// The context for the lParam of HelpMessage (application.h) while a view of this kind shows. A topic's number
// stays as it is. The id of a command or control leads to the view's own topic about it, or else to the one
// that all views share; 0 leads to the view itself.
int TranslateHelpMessage(LParam asked, int view_kind);

enum HelpCommand {
    HELP_CONTEXT = 1,         // the topic with this context; where there is none, the first one
    HELP_QUIT = 2,            // closes the window if it shows this file
    HELP_CONTENTS = 3,        // the first topic
    HELP_HELPONHELP = 4,      // how to use the window; takes no file
    HELP_FORCEFILE = 9,       // the window shows this file afterwards, at the same topic if it did before
    HELP_PARTIALKEY = 0x105,  // lists the topics that have to do with `key`; all for an empty one
};
// The user can go on working beside the window, also in a dialog. False when the file can't be read: he has
// been told then.
bool WinHelp(Window window, const std::string& file, HelpCommand command, int context = 0,
             std::u16string_view key = {});
