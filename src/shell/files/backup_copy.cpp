#include "shell/files/backup_copy.h"

#include <algorithm>

#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/message.h"
#include "platform/ui/windows/session.h"
#include "storage/pages/user_changes.h"
#include "texts/labels.h"
#include "texts/shell.h"

namespace {

constexpr const char* KeptKey = "KeptBackup";

// Several may step aside before the user can be told. A setting is one line.
void NoteKept(MainState& main) {
    std::u16string kept = ToUtf16(main.backups.TakeKept());
    if (kept.empty()) return;
    std::ranges::replace(kept, u'\n', u'\t');
    const std::u16string untold = Ini_GetString(Label(Name::ProgramSection), KeptKey, {});
    Ini_PutString(Label(Name::ProgramSection), KeptKey, untold.empty() ? kept : untold + u'\t' + kept);
}

}  // namespace

void Main_CopyBackup(MainState& main, const std::string& path) {
    bool done = false;
    {
        const ErrorQuiet one_message;
        done = main.backups.Make(path);
    }
    NoteKept(main);
    const PaintHold hold;
    if (!done) MsgBox_Warning(main.app.main_window, Text::BackupCopyNotMade);
    Main_TellKeptBackup(main);
}

void Main_CopyDaily(MainState& main) {
    const FamilyFile* own = main.app.archive_mode ? main.own.file.get() : main.app.file.get();
    if (own && main.makes_backup && !own->IsReadOnly() && UserChanges_Any(*own)) main.backups.MakeDaily(*own);
    NoteKept(main);  // told when the file is closed: a message now would cut off what is being typed
}

void Main_TellKeptBackup(MainState& main) {
    std::u16string kept = Ini_GetString(Label(Name::ProgramSection), KeptKey, {});
    if (kept.empty() || Session_IsEnding()) return;  // the next start tells it
    std::ranges::replace(kept, u'\t', u'\n');
    MsgBox_StringId(main.app.main_window, Text::Kept, MB_OK | MB_ICONINFORMATION, {}, {kept});
    Ini_PutString(Label(Name::ProgramSection), KeptKey, {});
}
