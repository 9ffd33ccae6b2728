/*
 * Keeps the state of the help mode, in which the cursor is a question mark, and answers the help
 * message. Every request ends the mode first, and then begins it anew, stops there or shows a
 * topic through main.show_help.
 */
#include "shell/help/help_mode.h"

#include "platform/base/resources/texts.h"
#include "platform/ui/windows/input.h"
#include "texts/labels.h"

namespace {

// What HelpMessage's wParam asks for besides a topic.
enum HelpRequest : WParam {
    HelpOnMenuItem = 2,
    HelpModeBegins = 8000,
    HelpModeIsOver = 8001,
    HelpModeEnds = 8002
};

}  // namespace

void Help_Begin(MainState& main) {
    main.app.help_mode = true;
    Cursor_Show(Cursor_Load(Label(Name::HelpCursor)));
}

// May be called at any time: outside the mode it leaves the cursor alone.
void Help_End(MainState& main) {
    if (!main.app.help_mode) return;
    main.app.help_mode = false;
    Cursor_Show(CURSOR_ARROW);
}

void Help_Ask(MainState& main, LParam topic) {
    Help_End(main);
    main.show_help(topic);
}

void Main_OnHelpMessage(MainState& main, WParam what, LParam topic) {
    Help_End(main);
    switch (what) {
        case HelpModeBegins: return Help_Begin(main);
        case HelpModeIsOver:
        case HelpModeEnds: return;
        // The topic sent along is ignored here; the menu item noted in main decides.
        case HelpOnMenuItem: return main.show_help(main.menu_item);
        default: return main.show_help(topic);
    }
}
