/*
 * Switches the main window between the family file and a copy with private facts removed. The copy
 * is built from the open file, put in place, made read-only and swapped in. Main.path keeps naming
 * the family file meanwhile, which is how the way back finds it. When the swap fails or is
 * refused, the copy is deleted and the earlier file stays on the screen.
 */
#include "shell/files/privatize.h"

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/files/permissions.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "search/tools/privatize.h"
#include "shell/files/open_file.h"
#include "shell/files/save_file.h"
#include "storage/file/lifecycle.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "viewkit/dialogs/option_dialog.h"

namespace {

void DeleteCopy(const std::string& path) {
    // ShowCopy makes the copy read-only, and Windows refuses to delete a file with that attribute.
    File_SetReadOnly(path, false);
    File_Delete(path);
}

bool ShowCopy(MainState& main, const std::string& path) {
    FamilyFile& file = *main.app.file;
    // The current people and pending pages are written out before Privatize_Copy reads the file,
    // so the copy starts from its latest state.
    Main_StoreCurrent(main);
    Cache_Commit(file);
    Main_PutInPlace(path, [&](const std::string& work_path) {
        std::unique_ptr<FamilyFile> copy = Db_CreateWork(work_path);
        File_ProtectCopy(file.path, work_path);
        Privatize_Copy(file, *copy);
        Db_Close(copy);
    });
    // Set once the copy stands under its final name, and before it is opened.
    File_SetReadOnly(path, true);
    std::unique_ptr<FamilyFile> copy = Db_Open(path);
    // The mark by which both switches and the dialog tell which of the two is shown.
    DBPrefsSetPrivatized(*copy, true);
    return Main_SwapFile(main, Main_WorkspaceOf(std::move(copy)));
}

}  // namespace

bool Main_PrivatizeFile(MainState& main) {
    if (DBPrefsIsPrivatized(main.app.file.get())) return true;
    const std::string path = File_SetExt(main.path, Label(Name::PrivateExtension));
    // Tested before the deletion, as a copy that somebody holds must stay.
    if (Main_CheckFileInUse(main.app.main_window, path)) return false;
    DeleteCopy(path);  // of a run that was killed
    if (!Main_Attempt([&] { return ShowCopy(main, path); })) {
        DeleteCopy(path);
        return false;
    }
    MsgBox_StringId(main.app.main_window, Text::IsPrivateNow, MB_OK);
    return true;
}

bool Main_UnprivatizeFile(MainState& main) {
    if (!DBPrefsIsPrivatized(main.app.file.get())) return true;
    // Looked for before anything is swapped, so without the original the copy stays open.
    if (!File_Exists(main.path)) {
        MsgBox_Warning(main.app.main_window, Text::OriginalIsGone);
        return false;
    }
    return Main_Attempt(
        [&] { return Main_SwapFile(main, Main_OpenFamilyFile(main.app.main_window, main.path)); });
}

void Pref_RunPrivatize(const CommandCall& call) {
    constexpr int privatize_box = 7303;
    // Holds the present state, and the dialog changes it through the pointer. Confirming without a
    // change does nothing, since both functions return at once when already there.
    bool on = DBPrefsIsPrivatized(call.main.app.file.get());
    const OptionForm form{
        .dialog = Label(Name::PrivacyPrefs), .action = -1, .options = {Option_Check(privatize_box, &on)}};
    if (OptionDlg_Run(call.main.app.main_window, nullptr, 0, form))
        on ? Main_PrivatizeFile(call.main) : Main_UnprivatizeFile(call.main);
}
