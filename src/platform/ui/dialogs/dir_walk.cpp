/*
 * Walks a folder tree and, after each file or folder reported, lets the dialog handle its waiting
 * messages, which is how its Stop button gets through; the aborted flag then ends the walk.
 */
#include "platform/ui/dialogs/dir_walk.h"

#include "platform/base/files/files.h"
#include "platform/ui/windows/message.h"

namespace {

void ServeDialog(DirWalk& walk) {
    if (!walk.dialog) return;
    for (Message message; !walk.aborted && Message_Peek(message, walk.dialog);) {
        if (message.message == WM_QUIT) {
            // Posted again, because the loops outside this walk have to see the end of the
            // program, too.
            Message_PostQuit(static_cast<int>(message.wParam));
            return DirWalk_Abort(walk);
        }
        Message_Process(message);
    }
    if (!Window_Is(walk.dialog)) DirWalk_Abort(walk);
}

}  // namespace

bool DirWalk_Run(DirWalk& walk, const std::string& path) {
    walk.aborted = false;
    const auto telling = [&walk](const std::function<void(const std::string&)>& call_back) {
        return [&walk, &call_back](const std::string& place) {
            if (call_back) call_back(place);
            ServeDialog(walk);
            return !walk.aborted;
        };
    };
    // Without a slash, npos + 1 is 0, and the whole path is taken as patterns.
    const std::size_t slash = path.rfind('/');
    const std::string folder = slash == path.npos ? "." : slash == 0 ? "/" : path.substr(0, slash);
    File_Walk(folder, path.substr(slash + 1), telling(walk.found), telling(walk.in_folder));
    return walk.aborted;
}

void DirWalk_Abort(DirWalk& walk) { walk.aborted = true; }
