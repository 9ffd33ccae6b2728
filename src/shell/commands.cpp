/*
 * Carries out the main window's commands by number. The table pairs a number with a function and a
 * usage event; Main_OnCommand looks the number up, reports the event and runs the function, while
 * a number without a row goes on to the active view.
 */
#include "shell/commands.h"

#include <algorithm>

#include "platform/base/progress.h"
#include "platform/base/system.h"
#include "platform/ui/message.h"
#include "platform/ui/msgbox.h"
#include "shell/file_commands.h"

namespace {

void Exit(const CommandCall& call) { Window_SendMessage(call.main.app.main_window, WM_CLOSE); }

struct Command {
    int id;
    void (*run)(const CommandCall&);  // none: not there yet
    std::string_view category = {};  // usage event
    std::string_view name = {};
};

constexpr Command kCommands[] = {
    {100, Main_NewFile, "Menu->File", "New"},
    {101, Main_OpenFile, "Menu->File", "Open"},
    {109, Exit, "Menu->File", "Exit"},
    {110, Main_OpenStartupFile, "Menu->File", "Open(Default)"},
};

const Command* Find(int id) {
    const auto found = std::ranges::find(kCommands, id, &Command::id);
    return found == std::end(kCommands) ? nullptr : found;
}

}  // namespace

bool Main_HasCommand(int command) {
    const Command* known = Find(command);
    return known && known->run;
}

void Main_ForwardCommand(const CommandCall& call) {
    Window_SendMessage(call.main.app.view, WM_COMMAND, MakeLong(call.command, call.notification), reinterpret_cast<LParam>(call.control));
}

void Main_OnCommand(const CommandCall& call) {
    // While a progress range is active the command is dropped with a beep, neither queued nor
    // forwarded.
    if (WaitBox_ActiveRanges() > 0) return MessageBeep(0);
    const Command* command = Find(call.command);
    if (!command) return Main_ForwardCommand(call);
    if (!command->run) return;
    // Reported before the run, so that Exit is counted before the window is asked to close.
    if (!command->name.empty()) Telemetry(command->category, command->name);
    command->run(call);
}

void Main_SendCommand(MainState& main, int command) { Main_OnCommand({.main = main, .command = command}); }
