/*
 * Gives a test a real main window in which view kinds 2 to 59 are made as one stub page that logs
 * messages and returns preset answers. The fixture also answers message boxes itself and keeps
 * their texts. A test makes family files, opens them and posts commands, which a message loop
 * works off until it meets a quit message. The page's settings are static, so every window made
 * from it shares them, and the constructor clears them before the next test. The destructor ends
 * the window, drains the queue and deletes the files.
 */
#pragma once
// The main window with its family file, and views that only note what they are told.

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <vector>

#include "model/kin/family_ops.h"
#include "model/model_startup.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/message.h"
#include "shell/commands/commands.h"
#include "shell/main_state.h"
#include "shell/start/startup.h"
#include "shell/views/view_switch.h"
#include "shell/window/main_window.h"
#include "shell/window/uncaught_error.h"
#include "storage/file/lifecycle.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "viewkit/frame/generic_window.h"
#include "viewkit/view/view_messages.h"
#include "viewkit/view/view_registry.h"

// A page of controls without controls. What it answers can be set; every message of views is noted.
struct TestPage {
    // An entry also takes the place of Window_DefProc for its message, since it is looked up
    // first.
    static inline std::map<unsigned, LResult> answers;
    static inline std::vector<std::pair<unsigned, WParam>> log;
    // An error number of 0 raises nothing.
    static inline int error_on_create = 0;
    static inline int error_on_command = 0;
    static inline std::function<void(unsigned message)> on_message;  // before all else

    static LResult WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
        // VIEW_RELAYOUT is left to Window_DefProc and kept out of the log, though the others in
        // this range are noted.
        const bool is_view_message =
            message >= VIEW_COMMIT && message <= VIEW_FORGET_OBJECT && message != VIEW_RELAYOUT;
        // Runs before the log, the errors and the answers are used, so it can still change them
        // for this same message.
        if (on_message) on_message(message);
        if (is_view_message || message == WM_COMMAND) log.emplace_back(message, wParam);
        if (message == WM_CREATE && error_on_create) Error(error_on_create);
        if (message == WM_COMMAND && error_on_command) Error(error_on_command);
        if (const auto answer = answers.find(message); answer != answers.end()) return answer->second;
        if (message == VIEW_COMMIT) return 1;
        return is_view_message ? 0 : Window_DefProc(window, message, wParam, lParam);
    }
    static ViewPage Make(int, AppState& workspace) {
        return {
            GenWnd_Create(0, {}, WS_CHILD | WS_VISIBLE, {0, 0, 100, 100}, workspace.main_window, 0, WndProc)};
    }
    static void Reset() {
        answers.clear();
        log.clear();
        error_on_create = error_on_command = 0;
        on_message = nullptr;
    }
};

class ShellTest : public testing::Test {
  protected:
    ShellTest() {
        Db_Startup();
        Model_Startup();
        TestPage::Reset();
        for (int kind = 2; kind < 60; ++kind) ViewKind_SetMaker({kind}, {.page = TestPage::Make});
        // The answer is read at each box, so a test may change it midway. The function points into
        // this fixture and must be taken away before the fixture goes.
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned) {
            boxes.push_back(ToUtf8(text));
            return answer;
        });
        Main_CreateWindow(main);
        Main_ShowWindows(main);
    }
    ~ShellTest() override {
        Vkw_RegisterVersion(0);
        if (main.app.main_window) Window_SendMessage(main.app.main_window, WM_ENDSESSION, 1);
        Message message;
        // Takes out what is still queued, such as a quit message, which would end the next test's
        // loop at once.
        while (Message_Peek(message)) {
        }
        MsgBox_SetAnswer(nullptr);
        for (int kind = 2; kind < 60; ++kind) ViewKind_SetMaker({kind}, {});
        for (const std::string& path : paths) {
            File_SetReadOnly(path, false);
            File_Delete(path);
            File_Delete(BackupCopy_Path(path));  // the next test's file is of another family
        }
    }

    enum class With { Nobody, OnePerson };
    std::string MakeFile(With with = With::OnePerson) {
        // The count keeps names apart within a test: shell0.vkw, then shell1.vkw. The path is
        // noted before the file is made, so that the destructor deletes it in any case.
        paths.push_back(File_TempFile("shell" + std::to_string(paths.size()) + ".vkw"));
        std::unique_ptr<FamilyFile> file = Db_Create(paths.back());
        if (with == With::OnePerson) {
            Rec_NewInd(*file, SexFemale);
        }
        Db_Close(file);
        return paths.back();
    }
    void Open(const std::string& path) {
        std::unique_ptr<FamilyFile> file = Db_Open(path);
        // People are numbered from 1, and 0 stands for nobody in an empty file.
        const RecordNo first = Ind_GetCount(*file) > 0 ? 1 : 0;
        ASSERT_TRUE(Main_SwapFile(main, {std::move(file), first}));
    }
    // As the user does it; the message loop handles errors, until nothing is left to do.
    void Command(int command) {
        Window_PostMessage(main.app.main_window, WM_COMMAND, command);
        Run();
    }
    void Run() {
        Message_PostQuit(0);  // comes after all that was posted
        App_RunLoop(main);
    }

    MainState main;
    int answer = IDNO;  // to message boxes
    std::vector<std::string> boxes;
    std::vector<std::string> paths;
};
