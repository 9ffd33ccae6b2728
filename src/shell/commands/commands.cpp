/*
 * Decides what becomes of each WM_COMMAND: toolbar clicks, the toolbar's text field, the active
 * view, the help mode or a function from the command table. Main_OnCommand asks in a fixed order,
 * and the first that takes the command ends the search. The order turns on the text being typed:
 * the view is asked once before it is committed and once after, and if the commit fails only help
 * commands go on. Main_SendCommand enters by the same way, so a command from the program meets the
 * same tests as one from the user.
 */
#include "shell/commands/commands.h"

#include "pictures/objects/open_objects.h"
#include "platform/base/progress.h"
#include "platform/base/system.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/menus/menu.h"
#include "platform/ui/windows/message.h"
#include "shell/help/help_mode.h"
#include "shell/views/view_switch.h"
#include "storage/pages/undo.h"
#include "viewkit/view/view_messages.h"

namespace {

// Clicks with a notification other than 0 are dropped. The control names the button's command,
// which is then sent anew without a control, so Main_OnCommand doesn't take it for a click again.
void OnToolbarClick(const CommandCall& click) {
    MainState& main = click.main;
    if (click.notification != 0) return;
    if (main.app.help_mode) return Help_Ask(main, HelpOnToolbar);
    const int command = static_cast<int>(Window_SendMessage(click.control, TOOLBAR_GET_COMMAND));
    if (Main_IsCommandEnabled(main, command)) Main_SendCommand(main, command);
}

// While something is typed into the toolbar's field, these are about its text.
bool IsForToolbar(const MainState& main, int command) {
    if (!main.app.toolbar || main.focus_pane != main.app.toolbar) return false;
    return Command_IsAboutText(command);
}

// The view couldn't store what is being typed. It isn't asked again until this is over.
class FailedCommit {
  public:
    // The destructor ends the suspension on every way out of the scope. Copying is ruled out
    // because a second object would send CommitResume too early.
    explicit FailedCommit(Window view) : view_(view) {
        Window_SendMessage(view_, VIEW_COMMIT, CommitSuspend);
    }
    ~FailedCommit() { Window_SendMessage(view_, VIEW_COMMIT, CommitResume); }
    FailedCommit(const FailedCommit&) = delete;
    FailedCommit& operator=(const FailedCommit&) = delete;

  private:
    Window view_;
};

// They copy, measure or replace the file, so what is open in other programs must be back in it.
bool NeedsObjectsClosed(int command) {
    constexpr int commands[] = {CommandNew,        CommandOpen,       CommandBackup,  CommandRestore,
                                CommandExport,     CommandExportView, CommandImport,  CommandAppend,
                                CommandContribute, CommandPrivatize,  CommandCompact, CommandFileStatus};
    return std::ranges::count(commands, command) > 0;
}

// Takes the call by value, since the table's argument is written into it. Refusing to close the
// objects ends it before the usage event, so a command that didn't run isn't counted.
void Run(const Command& command, CommandCall call) {
    const AppState& app = call.main.app;
    if (NeedsObjectsClosed(command.id) && !Ole_QueryCloseObjects(app.file.get(), app.main_window)) return;
    if (!command.name.empty()) Telemetry(command.category, command.name);
    call.argument = command.argument;
    command.run(call);
}

void RecordPrint(const MainState& main, int command) {
    if (!main.app.view || (command != CommandPrint && command != CommandBatchPrint)) return;
    Telemetry(command == CommandPrint ? "Print" : "Batch Print", Main_GetUsageName(main.app.view_kind));
}

}  // namespace

void Main_ForwardCommand(const CommandCall& call) {
    RecordPrint(call.main, call.command);
    Window_SendMessage(call.main.app.view, WM_COMMAND, MakeLong(call.command, call.notification),
                       reinterpret_cast<LParam>(call.control));
}

void Main_SendCommand(MainState& main, int command) { Main_OnCommand({.main = main, .command = command}); }

void Main_OnCommand(const CommandCall& call) {
    MainState& main = call.main;
    // While a wait box is active no command runs at all, whatever its source.
    if (WaitBox_ActiveRanges() > 0) return MessageBeep();
    // The test for a control comes first because menus and keys send none: a missing toolbar would
    // otherwise equal the missing control, and the command would pass for a click.
    if (call.control && (call.control == main.app.toolbar || call.control == main.app.format_bar))
        return OnToolbarClick(call);
    if (IsForToolbar(main, call.command)) {
        Window_SendMessage(main.app.toolbar, WM_COMMAND, call.command);
        return;
    }
    const Command* command = Main_FindCommand(call.command);
    // A missing book is let through here, though it greys the menu item: the command itself deals
    // with that case.
    if (!Main_CanRun(main, call.command, NeedsBook)) return;

    const Window view = main.app.view;
    if (view && call.command == CommandUndo) View_Services().close_find(main.app);
    // The 0 asks whether the view wants the command before its text is committed. The same
    // question with 1 follows after the commit.
    if (view && !main.app.help_mode && Window_SendMessage(view, VIEW_TAKES_COMMAND, call.command, 0))
        return Main_ForwardCommand(call);

    const bool is_help = command && command->category == HelpCategory;
    if (view && !Window_SendMessage(view, VIEW_COMMIT, CommitNow)) {
        {
            const FailedCommit failed(view);
            // is_help is true only if the table has the command, so the pointer can be followed
            // here.
            if (is_help) main.app.help_mode ? Help_Ask(main, call.command) : Run(*command, call);
        }
        // The inner block has ended by now, so the view gets CommitResume before this message.
        // Posting also lets the current command finish first.
        if (!is_help) Window_PostMessage(view, VIEW_COMMIT, CommitAgain);  // the user lands on what is wrong
        return;
    }
    if (main.app.help_mode) return Help_Ask(main, call.command);
    // The command may open a dialog, and the main loop doesn't save while one is open.
    if (main.app.file) Undo_Save(*main.app.file);
    // Help commands skip this question and go straight to the table.
    if (!is_help && view && Window_SendMessage(view, VIEW_TAKES_COMMAND, call.command, 1))
        return Main_ForwardCommand(call);
    if (command)
        Run(*command, call);
    else
        Main_ForwardCommand(call);
}

// Asks the menu itself: WM_INITMENUPOPUP lets the main window set the states of the popup that
// holds the command, and only then is the grey flag read. A command found in no popup counts as
// enabled once its needs are met.
bool Main_IsCommandEnabled(MainState& main, int command) {
    if (!Main_CanRun(main, command)) return false;
    const Menu bar = GetMenu(main.app.main_window);
    for (int i = 0; i < GetMenuItemCount(bar); ++i) {
        const Menu popup = GetSubMenu(bar, i);
        if (GetMenuState(popup, command, MF_BYCOMMAND) < 0) continue;
        Window_SendMessage(main.app.main_window, WM_INITMENUPOPUP, reinterpret_cast<WParam>(popup), i);
        return !(GetMenuState(popup, command, MF_BYCOMMAND) & MF_GRAYED);
    }
    return true;
}
