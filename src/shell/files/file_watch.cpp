#include "shell/files/file_watch.h"

#include "platform/base/container/overwriting.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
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

void FileWatch::Look() {
    bool copies = false;
    for (FamilyFile* file : {main_.app.file.get(), main_.own.file.get()}) {
        if (!file || !file->storage) continue;
        copies |= Stg_ContinueCopy(*file->storage);
        const std::string before = file->path;
        Db_Rescue(*file);  // what fails now, on a full disk, is told when the user saves again
        if (file->path == before) continue;
        Main_FollowFile(main_);
        Window_PostMessage(main_.app.main_window, WM_NULL);  // the main loop tells the user
    }
    WaitFor(copies ? BetweenPieces : BetweenLooks);
}
