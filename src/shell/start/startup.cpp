/*
 * Runs the program from its arguments to its exit code. App_Main readies the error texts, App_Init
 * starts the parts in the table and creates the window, App_RunLoop handles messages, and
 * App_Shutdown ends the parts that were started. The first error is kept in the main state, where
 * it stops the work that follows a message and decides the exit code. What can't be done in the
 * midst of a message is posted or noted in that state, and the loop takes it up later.
 */
#include "shell/start/startup.h"

#include <algorithm>
#include <filesystem>
#include <iterator>
#include <utility>

#include "books/books_startup.h"
#include "boxes/boxes_startup.h"
#include "cdviewer/archive_page.h"
#include "charts/charts_startup.h"
#include "editors/editors_startup.h"
#include "maps/maps_startup.h"
#include "model/model_startup.h"
#include "namesearch/namesearch_commands.h"
#include "online/menu/internet_menu.h"
#include "online/online_startup.h"
#include "online/service/online_offer_dialog.h"
#include "pictures/objects/open_objects.h"
#include "pictures/pictures_startup.h"
#include "platform/base/errors/error.h"
#include "platform/base/errors/kept_error.h"
#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "platform/base/text/locale.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/menus/menu.h"
#include "platform/ui/services/online.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "reports/reports_startup.h"
#include "scrapbook/scrapbook_startup.h"
#include "search/search_commands.h"
#include "shell/files/backup_copy.h"
#include "shell/files/file_watch.h"
#include "shell/help/help_pages.h"
#include "shell/start/splash.h"
#include "shell/start/startup_file.h"
#include "shell/window/main_frame.h"
#include "shell/window/main_services.h"
#include "shell/window/main_window.h"
#include "shell/window/uncaught_error.h"
#include "storage/file/lifecycle.h"
#include "storage/pages/undo.h"
#include "storage/styles/view_type.h"
#include "tables/tables_startup.h"
#include "texts/labels.h"
#include "texts/shell.h"
#include "treeviews/treeviews_startup.h"
#include "viewkit/frame/key_state.h"
#include "viewkit/viewkit_startup.h"

namespace {

void StartTexts() {
    if (!String_Initialize()) Error(ErrorNoResources);
}

// The edition's name stands in the settings, and the edition decides which settings hold from here on.
void StartSettings() {
    Ini_Initialize();
    Vkw_RegisterVersion(Vkw_VersionMap(ToUtf8(Ini_GetString(Label(Name::ProgramSection), "VKWVERSION", {}))));
}

// Started in this order, ended in reverse.
struct Part {
    void (*start)();
    // Null for a part with nothing to end; App_Shutdown then merely counts it off.
    void (*stop)() = nullptr;
};
constexpr Part kParts[] = {
    {StartTexts},
    {StartSettings},
    {Key_InstallHook, Key_RemoveHook},
    {Db_Startup},
    {Model_Startup},
    {Viewkit_Startup},
    {Search_Startup},
    {Obj_Startup},
    {Boxes_Startup},
    {Tables_Startup},
    {Reports_Startup},
    {Charts_Startup},
    {Editors_Startup},
    {NameSearch_Startup},
    {CdView_Startup, CdView_Stop},
    {Treeviews_Startup},
    {Maps_Startup},
    {Scrapbook_Startup},
    {Books_Startup},
    {Online_Startup, Online_Close},
    {Main_StartServices},
};
// How many parts have been started, and so the index of the next. A part whose start throws isn't
// counted, and its stop isn't called.
std::size_t started = 0;

// A text that whoever installed the program left for the user, once.
void ShowGreeting(Window main_window) {
    const std::u16string greeting = Ini_GetString(Label(Name::OptionsSection), "Greeting", {});
    if (greeting.empty()) return;
    // Emptied before the text is shown, so it doesn't come again even if the program ends while
    // the box is open.
    Ini_PutString(Label(Name::OptionsSection), "Greeting", {});
    MsgBox_String(main_window, greeting, MB_OK | MB_SYSTEMMODAL);
}

// The archive viewer has keys of its own, the text editor none.
Accelerators KeysOf(int view_kind) {
    // Loaded at the first message that asks for them, when the resources are ready, and kept from
    // then on.
    static const Accelerators usual = LoadAccelerators(Label(Name::UsualKeys)),
                              in_archive = LoadAccelerators(Label(Name::ArchiveKeys));
    return view_kind == TextItemView ? nullptr : view_kind == ArchiveView ? in_archive : usual;
}

void Handle(MainState& main, const Message& message) {
    // Cleared before the message is handled, so its own handling already finds the flag off.
    if (message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN ||
        message.message == WM_LBUTTONDOWN)
        main.recovering = false;
    if (!TranslateAccelerator(main.app.main_window, KeysOf(main.app.view_kind), message))
        Message_Process(message);
}

// What the user did last is saved when he pauses.
// Only between two messages of this loop: while a dialog asks about an action, its records may be incomplete.
class SaveInPauses {
  public:
    SaveInPauses() = default;
    ~SaveInPauses() { Stop(); }
    SaveInPauses(const SaveInPauses&) = delete;
    SaveInPauses& operator=(const SaveInPauses&) = delete;

    void After(MainState& main, const Message& message) {
        // The file shown and the user's own are looked after alike; either may be missing.
        FamilyFile* const files[] = {main.app.file.get(), main.own.file.get()};
        // This timer belongs to no window. A timer message for a window is passed over, even if
        // its number is the same.
        if (timer_ && message.message == WM_TIMER && !message.window &&
            message.wParam == static_cast<WParam>(timer_)) {
            // Stopped before saving: if a save throws, no timer is left behind, and a later
            // message can set a new one.
            Stop();
            for (FamilyFile* file : files)
                if (file) Undo_Save(*file);
            Main_CopyDaily(main);
        } else if (!timer_ && std::ranges::any_of(files, [](const FamilyFile* file) {
                       return file && !Undo_IsSaved(*file);
                   })) {
            // Milliseconds, counted from the first message that leaves something unsaved. Messages
            // that come while the timer runs don't prolong it.
            constexpr int pause = 200;
            timer_ = Timer_Set(nullptr, 0, pause);
        }
    }

  private:
    void Stop() {
        // The number is set to 0 as the timer is killed, so a second call, as from the destructor,
        // does nothing.
        if (timer_) Timer_Kill(nullptr, std::exchange(timer_, 0));
    }

    int timer_ = 0;
};

// What a message brought with it. Here no dialog is open, and no job runs.
void AfterMessage(MainState& main, const Message& message, SaveInPauses& saving, FileWatch& watch) {
    saving.After(main, message);
    // Undo takes people away, too, and tells nobody.
    if (main.app.file && !main.app.archive_mode) main.history.ForgetDeleted(*main.app.file);
    watch.After(message);
    Main_ApplySettings(main);
    // Comes last, since it may replace the file that the steps before it work on.
    if (!main.asked_file.empty()) Main_OpenAskedFile(main);
}

void OnError(MainState& main, int code) {
    if (main.error) return;  // the program is ending because of the first one
    main.error = code;
    if (!main.app.main_window) return;
    // Stays true when the call below throws, so an error in handling the first one ends the
    // program without asking again.
    bool ends = true;
    try {
        ends = Main_OnUncaughtError(main);
    } catch (const ProgramError& next) {
        main.error = next.code();  // one that arises from handling another ends the program, too
    }
    // Posted, so that the window closes through the loop like any other and not from within the
    // error's handling.
    if (ends) Window_PostMessage(main.app.main_window, WM_CLOSE);
}

// The program that is running may have another current folder.
std::string FullPath(const std::string& path) {
    // With an error code the call doesn't throw when the current folder is gone; the path is then
    // used as it was given. Otherwise "b.vkw" started from /home/a becomes "/home/a/b.vkw".
    std::error_code no_current_folder;
    const std::string full = std::filesystem::absolute(path, no_current_folder).string();
    return no_current_folder ? path : full;
}

}  // namespace

bool App_Init(MainState& main) {
    try {
        for (; started < std::size(kParts); ++started) kParts[started].start();
        // Called when the program is started once more while this one runs. It only notes the
        // path, as a dialog may be open just then, and posts an empty message so that the loop
        // wakes and AfterMessage opens the file. A second request before that replaces the first.
        const auto ask_for = [&main](const std::string& file) {
            main.asked_file = file;
            Window_PostMessage(main.app.main_window, WM_NULL);  // the loop sees to it
        };
        const RunBefore before = Ui_ActivateRunning(main.first_file, ask_for);
        if (before == RunBefore::Silent)
            MsgBox_StringId(nullptr, Text::RunsAlready, MB_OK | MB_ICONEXCLAMATION);
        // The error code is still 0 here, by which App_Main tells this end from a failed start.
        if (before != RunBefore::None) return false;
        if (Ui_IsOnDesktop()) AppReg_Setup();
        Help_Offer(main);
        SetGlobalWnd(Main_CreateWindow(main));
        Splash_Show(main);
        Main_ShowWindows(main);
        // Posted, so the file is opened from the loop, after the rest of the start is done and
        // where errors are caught.
        Window_PostMessage(main.app.main_window, WM_COMMAND, CommandOpenFirstFile);
        OnlineAds_CountLaunch();
        InetMenu_NotifyNew(main.app.main_window);
        ShowGreeting(main.app.main_window);
        Ole_TellLeftCopies(main.app.main_window);
        return true;
    } catch (const ProgramError& error) {
        // The parts stay as they are; App_Main calls App_Shutdown for a failed start, too.
        main.error = error.code();
        Window_Destroy(main.app.main_window);
        return false;
    }
}

void App_Shutdown() {
    SetGlobalWnd(nullptr);
    // Counted down before the stop is called, so no part is ended twice. If Model_Startup throws,
    // four parts are counted, and of these only the key hook has something to end.
    while (started > 0)
        if (const Part& part = kParts[--started]; part.stop) part.stop();
}

void App_RunLoop(MainState& main) {
    SaveInPauses saving;
    FileWatch watch(main);
    for (;;) {
        // Inside the loop, so an error ends the handling of one message and not the loop.
        try {
            Message message;
            if (!Message_Get(message)) return;
            Handle(main, message);
            // Brings up an error that was kept while the message was handled, so that it takes the
            // same way as one thrown directly.
            Exception_RaiseKept();
            // While an error stands, nothing is saved, copied or opened after a message.
            if (!main.error) AfterMessage(main, message, saving, watch);
        } catch (const ProgramError& error) {
            OnError(main, error.code());
        }
        // From here on the steps run after failed messages, too. The records are let go only now,
        // when no handler of this message can be using them.
        main.old_records.clear();
        Cursor_FlushStack();
        // Painting that was refused in the meantime is made up for by painting these windows anew.
        if (Paint_WasDisallowed())
            for (const Window window :
                 {main.app.main_window, main.app.view, main.app.toolbar, main.app.format_bar})
                Window_Invalidate(window);
    }
}

int App_Main(int count, char** arguments) {
    // Without the error texts no error can be reported in the usual way, so the message comes from
    // elsewhere. No part has been started yet, and none needs ending.
    if (!Error_Initialize()) {
        MsgBox_String(nullptr, ToUtf16(Resource_TellMissing()), MB_OK | MB_ICONSTOP);
        return Error_ExitCode(ErrorNoErrorTexts);
    }
    MainState main;
    if (count > 1 && *arguments[1]) main.first_file = FullPath(arguments[1]);
    if (!App_Init(main)) {
        App_Shutdown();
        // Without an error the program that is running has taken over.
        return main.error ? Error_ExitCode(ErrorNoMainWindow) : 0;
    }
    App_RunLoop(main);
    App_Shutdown();
    Ui_Uninitialize();  // what was copied stays on the clipboard only if the desktop is told
    return Error_ExitCode(main.error);
}
