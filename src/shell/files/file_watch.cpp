#include "shell/files/file_watch.h"

#include <algorithm>
#include <array>

#include "platform/base/progress.h"
#include "platform/base/settings/ini_file.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "storage/file/rescue.h"
#include "storage/pages/undo.h"
#include "texts/shell.h"

namespace {

constexpr int BetweenLooks = 2000, BetweenPieces = 50;  // of the copy of a large family

// A message may stand there for hours, and nothing is saved meanwhile.
bool IsSaved(const MainState& main) {
    return std::ranges::all_of(std::array{main.app.file.get(), main.own.file.get()},
                               [](const FamilyFile* file) { return !file || Undo_IsSaved(*file); });
}

}  // namespace

FileWatch::FileWatch(MainState& main) : main_(main) {
    main.guard.folder = Desktop_DocumentsFolder();
    WaitFor(BetweenLooks);
}

FileWatch::~FileWatch() { Timer_Kill(nullptr, timer_); }

void FileWatch::WaitFor(int milliseconds) {
    waits_ = milliseconds;
    if (timer_) Timer_Kill(nullptr, timer_);
    timer_ = Timer_Set(nullptr, 0, milliseconds, [this](Window, int) { Look(); });
}

void FileWatch::After(const Message& message) {
    constexpr std::chrono::milliseconds pause(800);
    if (main_.guard.is_copying && waits_ != BetweenPieces) WaitFor(BetweenPieces);
    const auto now = std::chrono::steady_clock::now();
    if (message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN)
        last_key_ = now;
    else if (now - last_key_ > pause && !Edit_IsModified(Focus_Get()) && IsSaved(main_))
        TellAtLeisure();
}

void FileWatch::TellAtLeisure() {
    Main_TellMoves(main_);
    // Most troubles pass: a disk that was full for a moment isn't worth a message.
    constexpr std::chrono::minutes passing(1);
    if (told_of_settings_ || !settings_wait_since_ ||
        std::chrono::steady_clock::now() - *settings_wait_since_ < passing)
        return;
    told_of_settings_ = true;
    MsgBox_StringId(main_.app.main_window, Text::SettingsUnwritten, MB_OK | MB_ICONEXCLAMATION, {},
                    {ToUtf16(Config_Folder())});
}

void FileWatch::Look() {
    main_.guard.is_copying = false;  // the file may be gone
    for (FamilyFile* file : {main_.app.file.get(), main_.own.file.get()}) {
        if (!file || !file->storage) continue;
        Db_ContinueCopy(*file);
        Db_Rescue(*file);  // what fails now, on a full disk, is told when the user saves again
        // A dialog may stay open for hours after the user has changed something in it.
        if (!Undo_IsUnderWay(*file) && WaitBox_ActiveRanges() == 0) Undo_Save(*file);
    }
    if (IniFile::AreWritten())
        settings_wait_since_.reset();
    else if (!settings_wait_since_)
        settings_wait_since_ = std::chrono::steady_clock::now();
    Main_FollowFiles(main_);
    Window_PostMessage(main_.app.main_window, WM_NULL);  // for the main loop to call After
    WaitFor(main_.guard.is_copying ? BetweenPieces : BetweenLooks);
}
