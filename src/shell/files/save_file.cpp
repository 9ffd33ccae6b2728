/*
 * Writes family files, exports and copies under a chosen name. Save checks the disk, the extension
 * and whether the name may be replaced; then it either exports the open file or makes a new one
 * and opens it. New files are built by a FileMaker that knows just a work path, and
 * Main_PutInPlace moves the result to its name when it is complete. Main_Attempt turns errors the
 * program can live with into false, and Main_LendFile lets work close or exchange the open file
 * without leaving a view behind.
 */
#include "shell/files/save_file.h"

#include "exchange/gedcom/export/export.h"
#include "exchange/gedcom/export/export_dialog.h"
#include "exchange/items/items_dialog.h"
#include "model/copy/copy_people.h"
#include "model/sources/citations.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/files/permissions.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/message.h"
#include "shell/files/copy_marked.h"
#include "shell/files/import_file.h"
#include "shell/files/open_file.h"
#include "shell/views/view_switch.h"
#include "storage/backup/backup.h"
#include "storage/file/file_services.h"
#include "storage/file/lifecycle.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "texts/shell.h"
#include "viewkit/view/view_messages.h"

namespace {

constexpr int kLastWithFixedFacts = 29;  // of the formats

// By ExportKind. A family file's extension is added to any name.
constexpr struct {
    // Raised when the name has another extension. With 0 nothing is raised, and Save adds the
    // right one.
    int extension;
    // Raised when the name is taken and files may not be replaced.
    int taken;
} kNameErrors[] = {{0, ErrorFileExists},
                   {ErrorGedcomExtension, ErrorGedcomExists},
                   {ErrorBackupExtension, ErrorBackupExists}};

// True for a file that is open, that a privatized copy was made from, or that is the source of
// this very operation. Replacing one of these would destroy what is being read.
bool IsNeeded(const FileChooser& chooser, const std::string& path) {
    const MainState& main = chooser.main;
    for (const FamilyFile* file : {main.app.file.get(), main.own.file.get()})
        if (file && File_Same(file->path, path)) return true;
    if (main.app.file && File_Same(main.path, path)) return true;  // behind a privatized copy
    return !chooser.source.empty() && File_Same(chooser.source, path);
}

bool MayReplace(const FileChooser& chooser, const std::string& path) {
    if (!File_Exists(path)) return true;
    // Comes before the setting and the question: even a user who may replace files can't replace
    // these.
    if (IsNeeded(chooser, path)) Error(ErrorFileExists);
    if (!chooser.main.may_replace_files) Error(kNameErrors[static_cast<int>(chooser.type.kind)].taken);
    if (Main_CheckFileInUse(chooser.window, path)) return false;
    return MsgBox_StringId(chooser.window, Text::AskReplaceFile,
                           MB_YESNO | MB_ICONEXCLAMATION | MB_DEFBUTTON2, {}, {File_Title(path)}) == IDYES;
}

Workspace MakeFamilyFile(Window owner, const std::string& path, const FileMaker& make) {
    Main_PutInPlace(path, make);
    return Main_OpenFamilyFile(owner, path);
}

void MakeFromCopy(Window owner, const std::string& path, const std::string& source) {
    try {
        Main_CopyFamilyFile(path, source);
    } catch (const ProgramError& error) {
        // Just a cut-short file gets a second try, and only after a yes. The copy is then made
        // again from the start, with the flag that accepts the missing end.
        if (error.code() != ErrorCutShort || !Main_AskOpenRest(owner)) throw;
        Main_CopyFamilyFile(path, source, true);
    }
}

void MakeFromBackup(const std::string& path, const std::string& source) {
    // A restore that returns false becomes a cancellation, so Main_PutInPlace doesn't move an
    // unfinished file into place.
    if (!Backup_Restore(path, source)) ErrorLongJmp(ErrorCancelled);
}

// False: the user would rather keep what the format can't hold.
bool AgreesToLoss(const FileChooser& chooser, const FamilyFile& file) {
    // Counts of zero get no line: 3 names with sources, 0 dates, 1 view and 0 journal items make a
    // list of two lines. With four zeros the list stays empty, and the answer is yes without a
    // question.
    const OldFormatLosses losses = Db_FindLosses(file, chooser.type.version);
    std::u16string list;
    for (const auto& [text, count] : {std::pair(Text::LostNameSources, losses.names_with_sources),
                                      {Text::LostDates, losses.dates},
                                      {Text::LostViews, losses.views},
                                      {Text::LostJournalItems, losses.journal_items}})
        if (count) list += (list.empty() ? u"" : u"\n") + Text_Format(String_Load(text), {count});
    return list.empty() || MsgBox_StringId(chooser.window, Text::OldFormatLosses,
                                           MB_YESNO | MB_ICONEXCLAMATION, {}, {list}) == IDYES;
}

bool Export(FileChooser& chooser, const std::string& path) {
    MainState& main = chooser.main;
    FamilyFile& file = *main.app.file;
    const bool view_only = chooser.purpose == FilePurpose::ExportView;
    if (view_only) {
        // Old marks go first, or people from an earlier run would be exported along with those
        // selected now.
        Cache_ClearMarks(file);
        // Sent, so the marks are set before the export below reads them.
        Window_SendMessage(main.app.view, VIEW_MARK_SELECTED, IND_TEMP_1);
    }
    switch (chooser.type.kind) {
        case ExportKind::Gedcom: {
            std::optional<MasterSource> origin;
            if (main.app.archive_mode) origin = Ged_SourceOfDescription(Main_GetFileTitle(main));
            // For a view the export is limited to the people with the temporary mark;
            // FIELDCODE_NONE sets no such limit.
            return Ged_ExportWithUser(
                chooser.window, file, path,
                chooser.type.for_any_program ? GedReaders::AnyProgram : GedReaders::AsLastTime,
                view_only ? IND_TEMP_1 : FIELDCODE_NONE, origin);
        }
        case ExportKind::Backup: return Main_BackupMarked(file, path);
        default: break;
    }
    // A view saved as a family file ends here, without the questions about older formats.
    if (view_only) return Main_CopyMarked(file, path), true;
    // Which dates are lost depends on where the user lets his facts go.
    if (chooser.type.version <= kLastWithFixedFacts && !ImpMap_AskOldFormat(chooser.window, file))
        return false;
    if (!AgreesToLoss(chooser, file)) return false;
    Main_PutInPlace(path, [&](const std::string& work_path) {
        Main_CopyEverybody(file, work_path, chooser.type.version);
    });
    return true;
}

// Takes the path by value because it may add the extension. Apart from refusals that return false,
// problems are raised as errors, which Main_SaveChosen catches.
bool Save(FileChooser& chooser, std::string path) {
    const bool exports = chooser.IsExport();
    if (!exports && !chooser.main.may_use_removable && File_IsInRemovableMedia(path)) {
        MsgBox_Warning(chooser.window, Text::NotOnRemovableDisks);
        return false;
    }
    const std::string extension = Main_ExtensionOf(chooser);
    // A family file named "tree.old" keeps that name and gets the extension after it. The other
    // kinds raise their error instead.
    if (!File_CheckExt(path, extension)) {
        if (const int error = kNameErrors[static_cast<int>(chooser.type.kind)].extension) Error(error);
        path += "." + extension;
    }
    // Follows the extension, because the complete name is the one that may be taken.
    if (!MayReplace(chooser, path)) return false;
    if (exports) {
        // Set after a successful export only, so an empty `exported` means that nothing was
        // written.
        if (Export(chooser, path)) chooser.exported = path;
        return !chooser.exported.empty();
    }

    // `opened` is set once the new file has been made, put in place and opened; an error on the
    // way leaves it as it was.
    const auto make = [&](const FileMaker& how) {
        chooser.opened = MakeFamilyFile(chooser.window, path, how);
    };
    const std::string& source = chooser.source;
    switch (chooser.purpose) {
        case FilePurpose::NameBackup:
        case FilePurpose::NameCopy:
            make([&](const std::string& work_path) { MakeFromCopy(chooser.window, work_path, source); });
            break;
        case FilePurpose::NameRestored:
            make([&](const std::string& work_path) { MakeFromBackup(work_path, source); });
            break;
        case FilePurpose::NameGedcom:
        case FilePurpose::NameOlder:
            make([&](const std::string& work_path) {
                // Gets both paths: the data goes to the work file, while the report names the
                // place where it will stand.
                chooser.report = Main_ImportNewFile(chooser.window, work_path, path, source);
            });
            break;
        // A purpose without a source starts with an empty family file.
        default: make(Main_MakeEmptyFile);
    }
    return true;
}

}  // namespace

bool Main_SaveChosen(FileChooser& chooser, std::string path) {
    return Main_Attempt([&] { return Save(chooser, std::move(path)); });
}

// Errors up to LevelClosesFile become false, the same as work that returned false itself. Graver
// ones pass through, so callers must not count on getting an answer.
bool Main_Attempt(const std::function<bool()>& work) {
    try {
        return work();
    } catch (const ProgramError& error) {
        if (ErrorLevel(error.code()) > LevelClosesFile) throw;
        return false;
    }
}

void Main_MakeEmptyFile(const std::string& path) {
    std::unique_ptr<FamilyFile> file = Db_Create(path);
    // Closed at once, as whoever makes a file through Main_PutInPlace must leave it free to be
    // renamed.
    Db_Close(file);
}

// Opening the copy once brings an older format up to date and shows whether its end is missing.
// The source itself is just read.
void Main_CopyFamilyFile(const std::string& path, const std::string& source, bool cut_short) {
    if (!Db_CopyFile(path, source)) ErrorLongJmp(ErrorCancelled);
    std::unique_ptr<FamilyFile> file = Db_OpenWith(path, {.cut_short = cut_short});
    Db_Close(file);
}

// Until the rename at the end, whatever lies at `path` is untouched by this function. The work
// file differs in its extension alone, so it lies in the same folder and the rename needn't move
// data to another drive.
void Main_PutInPlace(const std::string& path, const FileMaker& make) {
    const std::string work_path = File_SetExt(path, Label(Name::WorkExtension));
    File_Delete(work_path);
    try {
        make(work_path);
        // Must come before the rename, while the file to be replaced can still be asked for its
        // permissions.
        File_KeepPermissions(path, work_path);
        // The maker has closed the file, so it is opened again just to be flushed. Renaming before
        // the data is on the disk could leave an incomplete file under the real name after a power
        // failure.
        const int made = File_Open(work_path, FileRead);
        const bool is_on_disk = made >= 0 && File_Flush(made);
        File_Close(made);
        if (!is_on_disk || !File_Rename(work_path, path)) Error(ErrorCantCreate);
    } catch (const ProgramError&) {
        // Removes what was begun, then lets the caller learn of the error.
        File_Delete(work_path);
        throw;
    }
}

// The work gets the owning pointer itself and may close the file or put another in its place. If
// the pointer is empty afterwards, the empty view is shown, after success and after an error
// alike, so that no view goes on showing a closed file.
bool Main_LendFile(MainState& main, const std::function<bool(std::unique_ptr<FamilyFile>&)>& work) {
    const auto put_away_if_lost = [&] {
        if (!main.app.file)
            Main_ShowView(main, EmptyView, {.check = false, .commit = false, .history = false});
    };
    Main_SecureFiles(main);
    bool done = false;
    try {
        // Ends with this block, so painting is no longer held when the view is changed, also after
        // an exception.
        const PaintHold hold;
        done = work(main.app.file);
    } catch (const ProgramError&) {
        // Done before the error goes on, since the callers above don't know that the file is gone.
        put_away_if_lost();
        throw;
    }
    put_away_if_lost();
    return done;
}
