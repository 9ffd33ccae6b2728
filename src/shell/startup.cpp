/*
 * Starts the parts in the table, creates the main window and handles messages until the end. A
 * thrown error only breaks off what is running; its code stays pending elsewhere, and the loop
 * asks for it after each message. App_Main stores the argument before anything starts, as the
 * first file is opened much later, by a posted command. Views reach the main window through
 * functions that are entered here.
 */
#include "shell/startup.h"

#include <iterator>

#include "editors/family_page.h"
#include "model/model_startup.h"
#include "platform/base/error.h"
#include "platform/base/settings.h"
#include "platform/base/system.h"
#include "platform/base/texts.h"
#include "platform/ui/application.h"
#include "platform/ui/input.h"
#include "platform/ui/menu.h"
#include "platform/ui/message.h"
#include "shell/main_services.h"
#include "shell/main_window.h"
#include "shell/toolbar.h"
#include "shell/view_switch.h"
#include "storage/lifecycle.h"
#include "viewkit/key_state.h"
#include "viewkit/small_controls.h"
#include "viewkit/view_services.h"

namespace {

// Set by App_Main before App_Init and not changed afterwards; empty when no argument was given.
std::string command_line;

void StartTexts() {
    if (!String_Initialize()) Error(622);
}

// The edition's name stands in the settings, and the edition decides which settings hold from here on.
void StartSettings() {
    Ini_Initialize();
    Vkw_RegisterVersion(Vkw_VersionMap(ToUtf8(Ini_GetString(Label(377), "VKWVERSION", {}))));
}

// What views need of the main window.
void StartViewServices() {
    // Entered before there is a main window. The functions therefore look up its state when they
    // are called, and two of them do nothing if it has none.
    ViewServices& services = View_Services();
    services.add_to_history = [](AppState& app, int kind, RecordNo individual, RecordNo marriage) {
        MainState* main = Main_GetState(app.main_window);
        if (!main) return;
        main->history.Add({kind, individual, marriage});
        Toolbar_Update(app);
    };
    services.update_toolbar = [](AppState& app) { Toolbar_Update(app); };
    // The toolbar's update serves for this bar, too; the view's owner leads to it.
    services.update_format_bar = [](const ViewState& view) { Toolbar_Update(*view.owner); };
    services.update_title = [](Window main_window) {
        if (MainState* main = Main_GetState(main_window)) Main_UpdateTitle(*main);
    };
}

// Started in this order, ended in reverse.
struct Part {
    void (*start)();
    void (*stop)() = nullptr;
};
constexpr Part kParts[] = {
    {StartTexts},
    {StartSettings},
    {Key_InstallHook, Key_RemoveHook},
    {ViewControls_Register},
    {Db_Startup},
    {Model_Startup},
    {FamPage_Startup},
    {StartViewServices},
};
// Counts a part only after its start has returned, so it is also the index of the next one.
std::size_t started = 0;

}  // namespace

bool App_Init(MainState& main) {
    try {
        for (; started < std::size(kParts); ++started) kParts[started].start();
        if (Ui_ActivateRunning()) return false;
        SetGlobalWnd(Main_CreateWindow(main));
        Main_ShowWindows(main);
        // Posted, so the file is opened from the loop, when the windows are already shown.
        Window_PostMessage(main.app.main_window, WM_COMMAND, 110);  // opens the first family file
        return true;
    } catch (const ProgramError&) {
        // The code of the error isn't taken here, since it stays pending.
        Window_Destroy(main.app.main_window);
        return false;
    }
}

void App_Shutdown() {
    SetGlobalWnd(nullptr);
    // If FamPage_Startup throws, six parts are counted. They are gone through backwards, and the
    // key hook is the only one with a stop.
    while (started > 0)
        if (const Part& part = kParts[--started]; part.stop) part.stop();
}

const std::string& App_GetCommandLine() { return command_line; }

void App_RunLoop(MainState& main) {
    const Accelerators keys = LoadAccelerators(Label(47));
    // True once the program is to close. The error stays pending while the close message is on its
    // way, and without this flag the user would be asked again after each message.
    bool ending = false;
    for (;;) {
        try {
            Message message;
            if (!Message_Get(message)) return;
            if (!TranslateAccelerator(main.app.main_window, keys, message)) Message_Process(message);
        } catch (const ProgramError&) {
            // It is pending now.
        }
        // Tested after messages that went well, too, because an error can be pending without
        // having been thrown up to here.
        if (ErrorGet() && !ending && main.app.main_window) {
            ending = Main_OnPendingError(main);
            if (ending) Window_PostMessage(main.app.main_window, WM_CLOSE);
        }
        main.old_records.clear();
        Cursor_FlushStack();
        if (Paint_WasDisallowed())
            for (const Window window : {main.app.main_window, main.app.view, main.app.toolbar}) Window_Invalidate(window);
    }
}

int App_Main(int count, char** arguments) {
    // An exit code has eight bits, so 601 becomes 601 - 2 * 256 = 89.
    if (!Error_Initialize()) return 601 % 256;
    if (count > 1) command_line = arguments[1];
    MainState main;
    if (!App_Init(main)) {
        App_Shutdown();
        return Error_ExitCode(602);
    }
    App_RunLoop(main);
    App_Shutdown();
    return Error_ExitCode(ErrorGet());
}
