#include "shell/file_commands.h"

#include "platform/base/files.h"
#include "platform/base/texts.h"
#include "platform/ui/common_dialogs.h"
#include "shell/startup.h"
#include "storage/lifecycle.h"
#include "storage/preferences.h"

namespace {

FileDialog MakeDialog(const MainState& main) {
    return {.owner = main.app.main_window,
            .filter = String_Load(1508),
            .folder = File_Split(main.path).folder,
            .flags = OFN_EXPLORER | OFN_PATHMUSTEXIST | OFN_HIDEREADONLY,
            .default_extension = Label(323)};
}

void Open(MainState& main, const std::string& path) {
    std::unique_ptr<FamilyFile> file = Db_Open(path);
    const RecordNo individual = DBPrefsGetCurrentInd(*file), marriage = DBPrefsGetCurrentMrg(*file);
    Main_SwapFile(main, {std::move(file), individual, marriage});
}

}  // namespace

void Main_NewFile(const CommandCall& call) {
    FileDialog dialog = MakeDialog(call.main);
    if (GetSaveFileName(dialog)) Main_SwapFile(call.main, {Db_Create(dialog.path)});
}

void Main_OpenFile(const CommandCall& call) {
    FileDialog dialog = MakeDialog(call.main);
    dialog.flags |= OFN_FILEMUSTEXIST;
    if (GetOpenFileName(dialog)) Open(call.main, dialog.path);
}

void Main_OpenStartupFile(const CommandCall& call) {
    if (const std::string& path = App_GetCommandLine(); !path.empty()) Open(call.main, path);
}
