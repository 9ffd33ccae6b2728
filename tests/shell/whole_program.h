#pragma once
// The program with all its parts, as it starts on the family file of a man and his son. What message boxes
// say is noted.

#include "platform/base/progress.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "shell/shell_test.h"
#include "storage/file/preferences.h"

class WholeProgram : public testing::Test {
  protected:
    WholeProgram() {
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned style) {
            told += ToUtf8(text) + "\n";
            return (style & 7) >= MB_YESNOCANCEL ? IDYES : IDOK;
        });
        main.first_file = path;
        std::unique_ptr<FamilyFile> file = Db_Create(path);
        const RecordNo john = Rec_NewInd(*file, SexMale), tom = Rec_NewInd(*file, SexMale),
                       marriage = Rec_NewMrg(*file);
        Rec_AddMarriage(*file, john, marriage, true);
        Rec_AddChild(*file, tom, {marriage});
        for (const RecordNo person : {john, tom})
            Ind_SetFactDate(*file, person, IND_DATE_0, DateSet(1850 + 30 * (person == tom), 0, 0, DatePlain));
        DBPrefsSetCurrentInd(*file, john);
        DBPrefsSetCutoffYear(*file, 1);  // a file without any preferences would get those of this desktop
        Db_Close(file);
    }
    void SetUp() override {
        if (Ui_IsRunning()) GTEST_SKIP() << "One process is one run of the program, as ctest has it.";
        ASSERT_TRUE(App_Init(main)) << main.error;
        Timer_Set(main.app.main_window, 1, 1, [this](Window window, int) {
            if (const Window dialog = Window_LastActivePopup(window); dialog != window) OnDialog(dialog);
        });
        Run();
    }
    ~WholeProgram() override {
        if (main.app.main_window) {
            Window_SendMessage(main.app.main_window, WM_ENDSESSION, 1);
            App_Shutdown();
        }
        MsgBox_SetAnswer(nullptr);
        File_Delete(path);
    }

    // A dialog waits for its user.
    virtual void OnDialog(Window dialog) {
        Window_SendCommand(dialog, IDCANCEL, BN_CLICKED, Dialog_Item(dialog, IDCANCEL));
    }

    // Until nothing is left to do.
    void Run() {
        Message_PostQuit(0);
        App_RunLoop(main);
    }

    const WaitBoxHold finishes_each_job;  // on a slow machine, too, OnDialog would press its Stop
    const std::string path = File_TempFile("whole.vkw");
    MainState main;
    std::string told;
};
