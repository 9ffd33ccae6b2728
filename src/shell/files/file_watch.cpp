#include "shell/files/file_watch.h"

#include "platform/base/container/overwriting.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "storage/file/lifecycle.h"

namespace {

constexpr int BetweenLooks = 2000, BetweenPieces = 50;  // of the copy that is made first

}  // namespace

FileWatch::FileWatch(MainState& main) : main_(main) {
    Db_SetRescueFolder(Desktop_DocumentsFolder());
    WaitFor(BetweenPieces);
}

FileWatch::~FileWatch() { Timer_Kill(nullptr, timer_); }

void FileWatch::WaitFor(int milliseconds) {
    if (timer_) Timer_Kill(nullptr, timer_);
    timer_ = Timer_Set(nullptr, 0, milliseconds, [this](Window, int) { Look(); });
}

void FileWatch::After(const Message& message) {
    constexpr std::chrono::milliseconds pause(800);
    const auto now = std::chrono::steady_clock::now();
    if (message.message == WM_KEYDOWN || message.message == WM_SYSKEYDOWN)
        last_key_ = now;
    else if (now - last_key_ > pause)
        Main_TellMoves(main_);
}

void FileWatch::Look() {
    bool copies = false;
    for (FamilyFile* file : {main_.app.file.get(), main_.own.file.get()}) {
        if (!file || !file->storage) continue;
        copies |= Stg_ContinueCopy(*file->storage);
        Db_Rescue(*file);  // what fails now, on a full disk, is told when the user saves again
    }
    Main_FollowFiles(main_);
    Window_PostMessage(main_.app.main_window, WM_NULL);  // for the main loop to call After
    WaitFor(copies ? BetweenPieces : BetweenLooks);
}
