/*
 * Finds the family file to begin with by trying one source after the other: the path named at the
 * start, the last file in the settings, a viewer's own file, and at last the user's choice. Before
 * that the start clears away old work copies and gives its notices. A file asked for later takes a
 * shorter way, which first lets the view finish its input. Path and folder of the last file are
 * separate settings that are written and forgotten together.
 */
#include "shell/start/startup_file.h"

#include <utility>

#include "online/service/online_offer_dialog.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/application.h"
#include "shell/files/backup_copy.h"
#include "shell/files/file_chooser_dialog.h"
#include "shell/files/save_file.h"
#include "shell/start/edition.h"
#include "shell/views/view_switch.h"
#include "storage/file/lifecycle.h"
#include "storage/records/ind_record.h"
#include "texts/labels.h"
#include "texts/shell.h"
#include "viewkit/view/view_registry.h"

namespace {

constexpr std::size_t LongestPath = 259;  // characters

std::string LastFile() {
    if (!Ini_GetBool(Label(Name::ProgramSection), Label(Name::LastFileKey), true)) return {};
    return Ini_GetPath(Label(Name::LastFileSection), Label(Name::LastFileKey));
}

bool HoldsNobody(const std::string& path) {
    // Stays false when anything below throws, so a file that can't be read counts as holding
    // somebody. A file that can't be written does, too, as the viewer needs one to write in.
    bool nobody = false;
    Error_Try([&] {
        // Opened for reading only, so that the test changes nothing, and closed again before the
        // caller opens the path.
        const std::unique_ptr<FamilyFile> file = Db_OpenWith(path, {.read_only = true});
        nobody = Ind_GetCount(*file) == 0 && File_WriteAccess(path) == FileAccess::Ok;
    });
    return nobody;
}

// The viewers don't ask for a file. One of that name that holds somebody, or can't be read, is left alone.
bool OpenFileOfViewer(MainState& main) {
    std::string path = Desktop_DocumentsFolder() + Label(Name::FirstFileName);
    if (!File_Exists(path) || !HoldsNobody(path)) {
        // The name that is taken stays with its file, and the new one gets a free name. If it
        // can't be made, the caller lets the user choose.
        path = BackupCopy_FreeName(path);
        if (!Error_Try([&] { Main_PutInPlace(path, Main_MakeEmptyFile); })) return false;
    }
    return Main_OpenPath(main, path);
}

void OpenFirstFile(MainState& main) {
    // Taken out of the state, so that the path is used only once.
    std::string path = std::exchange(main.first_file, {});
    // Measured in UTF-16 units and not in bytes: an "ä" counts once, though it takes two bytes in
    // UTF-8. A path that is too long is dropped, and the last file is tried in its place.
    if (ToUtf16(path).size() > LongestPath) {
        MsgBox_StringId(main.app.main_window, Text::PathTooLong, MB_OK | MB_ICONSTOP);
        path.clear();
    }
    if (path.empty()) path = LastFile();
    const bool is_viewer = Edition_Traits().is_viewer;
    // Opening can succeed without a family file being open. That is enough for the other editions,
    // but a viewer goes on to its own file.
    if (!path.empty() && Main_OpenPath(main, path) && (main.app.file || !is_viewer)) return;
    if (is_viewer && OpenFileOfViewer(main)) return;
    if (Window_Is(main.splash)) Window_Destroy(main.splash);  // one thing at a time
    Main_ChooseFile(main, FilePurpose::Welcome);
}

}  // namespace

void Main_OpenStartupFile(const CommandCall& call) {
    MainState& main = call.main;
    // Work copies of a run that was killed.
    if (const std::string folder = Main_LastFolder(); !folder.empty())
        File_RemoveFiles(folder, Label(Name::WorkFiles));
    Main_TellKeptBackup(main);
    Main_TellLastMove(main);
    OpenFirstFile(main);
    if (Edition_Traits().is_viewer && ViewKind_GetMaker(ArchiveView)) Main_ShowView(main, ArchiveView);
    // Posted, so that this command is over before the next one begins.
    if (main.app.file && OnlineAds_RunIfDue(main.app.main_window))
        Window_PostMessage(main.app.main_window, WM_COMMAND, CommandOnline);
}

void Main_OpenAskedFile(MainState& main) {
    // Emptied before anything can return. A path left here would be tried again after the next
    // message, so a refused request is dropped.
    const std::string path = std::exchange(main.asked_file, {});
    if (main.app.archive_mode) return MessageBeep();
    // If the view can't finish its input, the file shown stays open.
    if (Main_CommitView(main)) Main_OpenPath(main, path);
}

std::string Main_LastFolder() {
    return Ini_GetPath(Label(Name::LastFolderSection), Label(Name::LastFolderKey));
}

void Main_StoreLastFile(const MainState& main) {
    // Goes by the path and not by an open file, so it still works after the file was closed.
    // Without a path the earlier entries stay.
    if (main.path.empty()) return;
    Ini_PutPath(Label(Name::LastFileSection), Label(Name::LastFileKey), main.path);
    Ini_PutPath(Label(Name::LastFolderSection), Label(Name::LastFolderKey), File_Split(main.path).folder);
}

void Main_ForgetLastFile() {
    Ini_PutString(Label(Name::LastFileSection), Label(Name::LastFileKey), {});
    Ini_PutString(Label(Name::LastFolderSection), Label(Name::LastFolderKey), {});
}
