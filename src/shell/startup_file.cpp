/*
 * Opens the file named at the start or the last one of the settings, and otherwise lets the user
 * choose. The settings hold UTF-16 and the paths here are UTF-8, so both ways need a conversion.
 * What Main_StoreLastFile writes is read by the next start, which also clears old work copies from
 * that folder.
 */
#include "shell/startup_file.h"

#include <utility>

#include "platform/base/files.h"
#include "platform/base/label_numbers.h"
#include "platform/base/settings.h"
#include "platform/base/texts.h"
#include "platform/ui/application.h"
#include "platform/ui/message.h"
#include "platform/ui/msgbox.h"
#include "shell/file_chooser_dialog.h"
#include "shell/startup.h"
#include "viewkit/view_messages.h"

namespace {

std::string LastFile() {
    if (!Ini_GetBool(Label(ProgramSection), Label(LastFileKey), true)) return {};
    return ToUtf8(Ini_GetString(Label(LastFileSection), Label(LastFileKey), {}));
}

// Somebody who has never had a family file can't open one.
bool IsNewUser() {
    std::string found;
    // Both must hold: no folder is remembered, and the documents folder shows no family file. A
    // search that fails counts as finding none.
    return ToUtf8(Ini_GetString(Label(LastFolderSection), Label(LastFolderKey), {})).empty() &&
           File_FindFirst(Desktop_DocumentsFolder(), "*." + Main_FamilyExtension(), found) !=
               FindResult::Found;
}

}  // namespace

void Main_OpenStartupFile(const CommandCall& call) {
    MainState& main = call.main;
    // Work copies of a run that was killed.
    File_RemoveFiles(ToUtf8(Ini_GetString(Label(LastFolderSection), Label(LastFolderKey), {})),
                     Label(WorkFiles));

    const std::string& named = App_GetCommandLine();
    // A named path takes the place of the last file. If it can't be opened, the last one isn't
    // tried, and the user chooses.
    const std::string path = named.empty() ? LastFile() : named;
    if (!path.empty() && Main_OpenPath(main, path)) return;
    Main_ChooseFile(main, IsNewUser() ? FilePurpose::First : FilePurpose::Welcome);
}

void Main_OpenAskedFile(MainState& main) {
    // Emptied first, so a request that is refused below isn't kept for later.
    const std::string path = std::exchange(main.asked_file, {});
    if (main.app.archive_mode) return MessageBeep(0);
    // The view is asked at once whether it can finish its input. If not, the request is dropped,
    // and the message is posted to it once more with 1, to be handled after this function has
    // returned.
    if (main.app.view && !Window_SendMessage(main.app.view, VIEW_COMMIT, 0)) {
        Window_PostMessage(main.app.view, VIEW_COMMIT, 1);
        return;
    }
    Main_OpenPath(main, path);
}

void Main_StoreLastFile(const MainState& main) {
    // Without an open file both entries stay as they were.
    if (!main.app.file) return;
    Ini_PutString(Label(LastFileSection), Label(LastFileKey), ToUtf16(main.path));
    Ini_PutString(Label(LastFolderSection), Label(LastFolderKey), ToUtf16(File_Split(main.path).folder));
}
