/*
 * Runs the system's file dialog for every purpose, fitted to each by a row of kPurposes, and
 * carries out the choice. A FileChooser holds the state of one round: Run puts up the dialog, its
 * hook passes the chosen path to Accepts, and that opens or saves at once, keeping the dialog up
 * when it fails. The results wait in the chooser until Show takes them over after the dialog is
 * gone. Main_OpenPath goes the same way without a dialog, and Main_ChooseName runs a second
 * chooser and moves its result into the first.
 */
#include "shell/files/file_chooser_dialog.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/common_dialogs.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/dialogs/find_file_dialog.h"
#include "platform/ui/windows/application.h"
#include "shell/commands/commands.h"
#include "shell/files/append_commands.h"
#include "shell/files/import_file.h"
#include "shell/files/open_file.h"
#include "shell/files/save_file.h"
#include "shell/start/edition.h"
#include "shell/start/startup_file.h"
#include "shell/views/view_switch.h"
#include "storage/backup/backup.h"
#include "storage/file/preferences.h"
#include "texts/labels.h"
#include "texts/shell.h"
#include "viewkit/dialogs/file_dialogs.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/view/view_items.h"

namespace {

// kAppendIsOver is a command that the page posts to itself, so no control on a page may have its
// number.
constexpr int kNewButton = 100, kAppendButton = 102, kAppendIsOver = 103, kQuestion = 1092,
              kLivingIncluded = 1093;

// How a purpose shapes the dialog. The field opens decides most: which system dialog appears,
// whether it begins with a folder or a full path, and whether Main_OpenChosen or Main_SaveChosen
// gets the result. An ok_text of 0 leaves the button as the system labels it.
struct PurposeRow {
    FilePurpose purpose;
    bool opens;
    int title;
    int filter;
    int sleuth_filter;
    const char* page;  // what stands above and below the dialog's own part
    int ok_text = 0;
};
constexpr PurposeRow kPurposes[] = {
    {FilePurpose::Open, true, Text::OpenFileTitle, Text::OpenTypes, Text::SleuthOpenTypes, "VKWDLGOPEN95"},
    {FilePurpose::Welcome, true, Text::OpenFileTitle, Text::OpenTypes, Text::SleuthOpenTypes,
     "VKWDLGOPENNEW95"},
    {FilePurpose::Import, true, Text::OpenFileTitle, Text::OpenTypes, Text::SleuthImportTypes,
     "VKWDLGOPEN95"},
    {FilePurpose::Append, true, Text::AppendFileTitle, Text::OpenTypes, Text::SleuthOpenTypes, "VKWDLGOPEN95",
     Text::AppendButton},
    {FilePurpose::Restore, true, Text::RestoreFileTitle, Text::BackupTypes, Text::SleuthBackupTypes,
     "VKWDlgRestore95", Text::RestoreButton},
    {FilePurpose::New, false, Text::NewFileTitle, Text::NewFileTypes, Text::SleuthNewFileTypes, "VKWDLGNEW95",
     Text::CreateButton},
    {FilePurpose::NameBackup, false, Text::RestoreFileTitle, Text::FamilyFileTypes,
     Text::SleuthFamilyFileTypes, "VKWDLGBACKUPNAME95"},
    {FilePurpose::NameRestored, false, Text::NameRestoredTitle, Text::FamilyFileTypes,
     Text::SleuthFamilyFileTypes, "VKWDLGCOMPBKUPNAME"},
    {FilePurpose::NameCopy, false, Text::CopyFileTitle, Text::NewFileTypes, Text::SleuthNewFileTypes,
     "VKWDLGNEW95"},
    {FilePurpose::NameGedcom, false, Text::NameGedcomTitle, Text::FamilyFileTypes,
     Text::SleuthFamilyFileTypes, "VKWDLGGEDCOMNAME"},
    {FilePurpose::NameOlder, false, Text::NameOlderTitle, Text::FamilyFileTypes, Text::SleuthFamilyFileTypes,
     "VKWDLGOLDFILENAME"},
    {FilePurpose::Export, false, Text::CopyFileTitle, Text::ExportTypes, Text::SleuthExportTypes,
     "VKWDLGCOPY95"},
    {FilePurpose::ExportView, false, Text::ExportPeopleTitle, Text::ExportPeopleTypes,
     Text::SleuthExportTypes, "VKWDLGCOPY95"},
};
// Rows are found by value, so their order is free, but each FilePurpose needs one: the result is
// dereferenced without a test for the end.
const PurposeRow& RowOf(FilePurpose purpose) {
    return *std::ranges::find(kPurposes, purpose, &PurposeRow::purpose);
}

bool IsSleuth() { return Vkw_Edition() == EditionSleuth; }

// In the order of Text::ExportTypes and Text::ExportPeopleTypes.
constexpr ExportType kFileTypes[] = {{},
                                     {.version = 28},
                                     {.version = 29},
                                     {.version = 30},
                                     {.version = 31},
                                     {.version = 32},
                                     {.kind = ExportKind::Gedcom, .for_any_program = true},
                                     {ExportKind::Gedcom}};
constexpr ExportType kViewTypes[] = {
    {}, {.kind = ExportKind::Gedcom, .for_any_program = true}, {ExportKind::Gedcom}, {ExportKind::Backup}};

std::u16string ViewName(const FileChooser& chooser) { return ViewKind_GetName(chooser.main.app.view_kind); }

// ---- the name to begin with ----

bool CanWriteTo(const std::string& folder) {
    // Tried out rather than looked up: the folder counts only when a temporary file can be made
    // there and deleted again.
    const std::string probe = File_GetTempFileNameIn(folder, "TMP");
    return !probe.empty() && File_Delete(probe);
}

std::string FirstFolder(const MainState& main, const std::string& source, bool opens) {
    std::string folder = File_Split(source.empty() ? main.path : source).folder;
    // What comes from a stick, as a backup does, shouldn't make its family file there.
    if (!opens && !source.empty() && File_IsInRemovableMedia(folder)) folder = File_Split(main.path).folder;
    if (folder.empty()) folder = Main_LastFolder();
    const bool fits = !folder.empty() && (opens ? File_Exists(folder) : CanWriteTo(folder));
    return fits ? folder : Desktop_DocumentsFolder();
}

std::string FirstPath(const FileChooser& chooser) {
    const MainState& main = chooser.main;
    const std::string folder = FirstFolder(main, chooser.source, false);
    if (chooser.purpose == FilePurpose::New)
        return BackupCopy_FreeName(folder +
                                   File_SetExt(Label(Name::FirstFileName), Edition_Traits().extension));
    const std::string source = chooser.source.empty() ? main.path : Main_SuggestName(chooser.source);
    // Joined without a separator, so each folder that FirstFolder returns has to end in one.
    const std::string path = folder + File_Split(source).name + "." + Main_ExtensionOf(chooser);
    return chooser.type.kind == ExportKind::FamilyFile ? BackupCopy_FreeName(path) : File_FreeName(path);
}

// ---- the dialog ----

void OnTypeChange(FileChooser& chooser, FileDialog& dialog) {
    if (!chooser.IsExport() || IsSleuth()) return;
    // Called twice, with different results: before chooser.type changes it gives the name proposed
    // for the old type, afterwards the one for the new type.
    const auto proposed = [&chooser] {
        const FileName name = File_Split(FirstPath(chooser));
        return name.name + "." + name.extension;
    };
    std::string name = ToUtf8(Dialog_GetItemText(chooser.window, FILEDLG_NAME));
    // A name that still equals the old proposal is replaced by the new one. One that the user
    // typed is kept, and only its extension follows: if the old one was ged, aunts.ged gets the
    // new extension, while aunts.txt and plain aunts stay.
    const bool is_users_own = name != proposed();
    const std::string old_extension = dialog.default_extension;
    // filter_index counts from 1: the second type of an Export is entry 1, version 28, and the
    // fourth of an ExportView is entry 3, a backup. Tables and filter texts must change together.
    chooser.type =
        (chooser.purpose == FilePurpose::ExportView ? kViewTypes : kFileTypes)[dialog.filter_index - 1];
    dialog.default_extension = Main_ExtensionOf(chooser);
    if (!is_users_own)
        name = proposed();
    else if (File_CheckExt(name, old_extension))
        name = File_SetExt(name, dialog.default_extension);
    Dialog_SetItemText(chooser.window, FILEDLG_NAME, ToUtf16(name));
}

bool Accepts(FileChooser& chooser, const std::string& path) {
    const FilePurpose purpose = chooser.purpose;
    // The Append button counts for one attempt only. When that fails, the old purpose is put back
    // below, so that the next OK opens the file as usual.
    if (std::exchange(chooser.appends, false)) chooser.purpose = FilePurpose::Append;
    if (RowOf(chooser.purpose).opens ? Main_OpenChosen(chooser, path) : Main_SaveChosen(chooser, path))
        return true;
    chooser.purpose = purpose;
    // Puts the user back into the name field; the 1 says that a window handle is passed and not a
    // direction. It is posted, so that it takes effect after the dialog has finished with the
    // refused OK.
    Window_PostMessage(chooser.window, WM_NEXTDLGCTL,
                       reinterpret_cast<WParam>(Window_Item(chooser.window, FILEDLG_NAME)), 1);
    return false;
}

LResult FileChooser_WndProc(Window page, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) Window_SetLong(page, SLOT_USER, lParam);
    auto* dialog = FromParam<FileDialog>(Window_GetLong(page, SLOT_USER));
    if (!dialog) return VkwDlg_DefWndProc(page, message, wParam, lParam);
    FileChooser& chooser = *FromParam<FileChooser>(dialog->data);
    switch (message) {
        case WM_INITDIALOG:
            // The page is only a child inside the system's dialog. Messages, the name field and
            // the OK button belong to its parent.
            chooser.window = Window_Parent(page);
            if (chooser.purpose == FilePurpose::ExportView)
                Dialog_SetItemText(page, kQuestion,
                                   Text_Format(String_Load(Text::AskNameForView), {ViewName(chooser)}));
            if (chooser.IsExport() && DBPrefsIsPrivatized(chooser.main.app.file.get()))
                Window_Hide(Dialog_Item(page, kLivingIncluded));
            if (const int text = RowOf(chooser.purpose).ok_text)
                Dialog_SetItemText(chooser.window, FILEDLG_OK, String_Load(text));
            if (IsSleuth()) Window_Hide(Dialog_Item(page, FILEDLG_FIND));
            if (const Window append = Dialog_Item(page, kAppendButton)) {
                // Open, Import and Append share one page, so the button has to be hidden for the
                // other two.
                Window_Show(append, chooser.purpose == FilePurpose::Open && !IsSleuth() ? SW_SHOW : SW_HIDE);
                Window_Enable(append, Main_CanRun(chooser.main, CommandAppend));
            }
            return 1;
        case WM_COMMAND:
            if (LoWord(wParam) == ID_HELP) break;
            if (LoWord(wParam) == FILEDLG_FIND && HiWord(wParam) == BN_CLICKED &&
                FindFile_RunForDialog(chooser.window, String_Load(Text::FindFilter)))
                Window_PostMessage(chooser.window, WM_COMMAND, FILEDLG_OK);
            if (LoWord(wParam) == FILEDLG_TYPES) OnTypeChange(chooser, *dialog);
            if (LoWord(wParam) == kAppendButton && HiWord(wParam) == BN_CLICKED) {
                // The two messages are handled in the order in which they are posted. If OK
                // accepts a file, Accepts has taken the flag before kAppendIsOver comes. If OK
                // only went into a folder, kAppendIsOver clears it, and a later plain OK doesn't
                // append.
                chooser.appends = true;
                Window_PostMessage(chooser.window, WM_COMMAND, FILEDLG_OK);
                Window_PostMessage(page, WM_COMMAND, kAppendIsOver);  // OK may only have opened a folder
            }
            if (LoWord(wParam) == kAppendIsOver) chooser.appends = false;
            // The new file is already in chooser.opened when Cancel closes this dialog. Nothing is
            // lost, because Show goes by the chooser and not by how the dialog ended.
            if (LoWord(wParam) == kNewButton && HiWord(wParam) == BN_CLICKED &&
                Main_ChooseName(chooser, FilePurpose::New, {}))
                Window_PostMessage(chooser.window, WM_COMMAND, FILEDLG_CANCEL);
            return 0;
        // Nonzero keeps the dialog open, hence the negation.
        case FILEDLG_ACCEPT: return !Accepts(chooser, dialog->path);
    }
    return VkwDlg_DefWndProc(page, message, wParam, lParam);
}

void Run(FileChooser& chooser, Window owner) {
    const PurposeRow& row = RowOf(chooser.purpose);
    // Has to be set before the dialog is filled in: the default extension and the proposed path
    // both depend on the type.
    if (chooser.IsExport() && IsSleuth()) chooser.type = {ExportKind::Gedcom};  // its only one
    FileDialog dialog{
        .owner = owner,
        .filter = String_Load(IsSleuth() ? row.sleuth_filter : row.filter),
        .title = Text_Format(String_Load(row.title), {ViewName(chooser)}),
        .flags = OFN_EXPLORER | OFN_PATHMUSTEXIST | OFN_HIDEREADONLY | (row.opens ? OFN_FILEMUSTEXIST : 0u),
        .default_extension = Main_ExtensionOf(chooser),
        .data = AsParam(&chooser),
        .hook = FileChooser_WndProc,
        .template_name = row.page};
    if (row.opens)
        dialog.folder = FirstFolder(chooser.main, {}, true);
    else
        dialog.path = FirstPath(chooser);
    // The result is ignored; whatever was achieved stands in the chooser.
    row.opens ? CommDlg_GetOpenFileName(dialog) : CommDlg_GetSaveFileName(dialog);
    // The dialog's window is gone now and must not be used as an owner any more.
    chooser.window = owner;
}

// True only when another family file is shown or people were added. A successful export is told in
// the status bar and still gives false, as chooser.opened is empty then.
bool Show(FileChooser& chooser) {
    MainState& main = chooser.main;
    if (!chooser.exported.empty()) StatusBar_TellSaved(main.app.status_bar, chooser.exported);
    if (!chooser.to_append.empty()) return Main_AppendFile(main, chooser.to_append);
    if (!chooser.opened.file) return false;
    // When the swap is refused, neither the last file is stored nor the report shown, as both
    // belong to the new file.
    if (!Main_SwapFile(main, std::move(chooser.opened))) return false;
    Main_StoreLastFile(main);
    if (chooser.report) chooser.report(main.app.main_window);
    return true;
}

}  // namespace

bool Main_ChooseFile(MainState& main, FilePurpose purpose) {
    FileChooser chooser{main, purpose};
    Run(chooser, main.app.main_window);
    return Show(chooser);
}

bool Main_OpenPath(MainState& main, const std::string& path) {
    FileChooser chooser{main};
    chooser.window = main.app.main_window;
    Main_OpenChosen(chooser, path);
    // Without a name there is no file to show, but it counts as success, so the caller doesn't
    // take it for a failure.
    return Show(chooser) || chooser.unnamed;
}

bool Main_ChooseName(FileChooser& outer, FilePurpose purpose, const std::string& source) {
    FileChooser chooser{outer.main, purpose, source};
    Run(chooser, outer.window);
    // Set on each call, so a name given at the second try clears the mark of the first.
    outer.unnamed = !chooser.opened.file;
    if (outer.unnamed) return false;
    outer.opened = std::move(chooser.opened);
    outer.report = std::move(chooser.report);
    return true;
}

std::string Main_ExtensionOf(const FileChooser& chooser) {
    switch (chooser.type.kind) {
        case ExportKind::Gedcom: return Label(Name::GedcomExtension);
        case ExportKind::Backup: return Backup_Extension();
        default: return Edition_Traits().extension;
    }
}
