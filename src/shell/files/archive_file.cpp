/*
 * Puts an archive's family file on the screen in place of the user's own, and takes it away again.
 * The new file is opened completely before anything in MainState changes; then the user's file,
 * person and marriage wait in main.own until Main_LeaveArchiveFile moves them back.
 */
#include "shell/files/archive_file.h"

#include <utility>

#include "model/kin/family_links.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "shell/views/view_switch.h"
#include "storage/file/lifecycle.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style.h"
#include "texts/shell.h"

namespace {

Workspace Open(const ArchiveFile& archive) {
    Workspace opened{Db_Open(archive.path)};
    FamilyFile& file = *opened.file;
    // A person who isn't in use leaves opened.individual unset, and Main_OpenArchiveFile then
    // shows CustomReport instead of the family page.
    if (Ind_IsInUse(file, archive.individual)) {
        opened.individual = archive.individual;
        opened.marriage = Rec_GetPrefMarriage(file, archive.individual);
    }
    const RecordNo list = Style_GetPermanent(file, PermList);
    Style_SetString(file, list, Opt::Title,
                    Text_Format(String_Load(Text::ListTitle), {static_cast<long long>(archive.number)}));
    Style_SetValue(file, list, Opt::AutomaticTitle, 0);
    Style_SetValue(file, Style_GetPermanent(file, PermKinship), Opt::NaturalOnly, 0);
    return opened;
}

}  // namespace

void Main_OpenArchiveFile(MainState& main, const ArchiveFile& archive) {
    Workspace opened;
    if (!Error_Try([&] { opened = Open(archive); }))
        return MsgBox_Warning(main.app.main_window, Text::NotOpened);
    Main_ShowView(main, EmptyView, {.toolbars = false, .check = false, .history = false});
    AppState& app = main.app;
    // Going from one archive straight to another, app.file is the first archive's; stored here, it
    // would overwrite the user's own.
    if (!app.archive_mode) main.own = {std::move(app.file), app.individual, app.marriage};
    app.file = std::move(opened.file);
    app.archive_mode = true;
    main.archive_number = archive.number;
    Main_SetCurrent(app, opened.individual, opened.marriage);
    Main_ShowView(main, opened.individual ? FamilyPage : CustomReport, {.notice = false, .check = false});
}

void Main_LeaveArchiveFile(MainState& main) {
    // A second call must do nothing: main.own has been moved from by then.
    if (!std::exchange(main.app.archive_mode, false)) return;
    main.app.file = std::move(main.own.file);  // the archive's is only a copy: nothing of it is kept
    Main_SetCurrent(main.app, main.own.individual, main.own.marriage);
}
