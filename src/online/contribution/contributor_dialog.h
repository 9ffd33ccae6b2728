#pragma once
// Who contributes, and where the package goes.

#include <optional>
#include <string>

#include "model/user_info.h"
#include "platform/ui/windows/window.h"

struct Contributor {
    UserInfo user;
    std::string folder;  // for the package, with its slash; none when it goes online
    bool on_removable = false;
};

// Shows the file's user, checks what is typed, and stores it where the file can be changed. `path` is the
// family file's. Nothing on Cancel.
std::optional<Contributor> ContribDlg_Run(Window owner, FamilyFile& file, const std::string& path,
                                          bool online);
