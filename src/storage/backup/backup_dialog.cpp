/*
 * Runs the dialog in which the user picks where a backup goes: one of up to two removable drives,
 * the family file's own folder, or a folder found in the system's save dialog.
 * Backup_AskDestination fills a BackupPage on its stack and hands its address to Procedure, which
 * keeps it in the window and passes clicks on to it. Each choice goes through Choose, which marks
 * the button and builds the full path. That path is returned only when the dialog ends with OK.
 */
#include "storage/backup/backup_dialog.h"

#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/common_dialogs.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/dialogs/find_file_dialog.h"
#include "platform/ui/drawing/device.h"
#include "storage/backup/backup.h"
#include "texts/shared.h"
#include "texts/storage.h"

namespace {

// The ids of the four radio buttons must stay consecutive and in this order: Choose loops from the
// first to the last, and Procedure tests for the same range.
enum : int {
    Destination = 101,
    FirstDrive = 201,
    SecondDrive = 202,
    FamilyFolder = 203,
    OtherFolder = 204,
    Change = 301
};
constexpr int button_room = 24;  // pixels that a radio button takes beside its text

// Cut in the middle, after the first character and before a slash, so that it is no wider than the item.
std::u16string FitPath(Window item, int room, const std::u16string& path) {
    const ScreenDevice device(item);
    if (const LResult font = Window_SendMessage(item, WM_GETFONT))
        DC32_SelectFont(device, reinterpret_cast<Font>(font));
    std::u16string text = path;
    std::size_t slash = 1;
    // Each round drops one more folder: "/home/tree/family/" becomes "/…/tree/family/", then
    // "/…/family/". The slash at the end is no place to cut, so the last folder stays even when
    // the text is still too wide.
    while (G32_GetTextExtentPoint(device, text).cx > room) {
        slash = path.find(u'/', slash + 1);
        if (slash == std::u16string::npos || slash + 1 == path.size()) break;
        text = path.substr(0, 1) + u"\u2026" + path.substr(slash);
    }
    return text;
}

struct BackupPage {
    std::string name;                       // of the backup, without a folder
    std::string first_drive, second_drive;  // folders
    std::string family_folder, other_folder;
    std::string chosen;

    // Folder and name are joined as they are, so each folder must end with its slash. A place that
    // isn't one of the three tested here gives the family folder.
    std::string PathOf(int place) const {
        const std::string& folder = place == FirstDrive    ? first_drive
                                    : place == SecondDrive ? second_drive
                                    : place == OtherFolder ? other_folder
                                                           : family_folder;
        return folder + name;
    }

    // `chosen` is set only here, so whoever changes a folder or the name must call this again.
    void Choose(Window dialog, int place) {
        for (int id = FirstDrive; id <= OtherFolder; ++id) Dialog_Check(dialog, id, id == place);
        chosen = PathOf(place);
        const Window item = Dialog_Item(dialog, Destination);
        Window_SetText(item, FitPath(item, Window_ClientRect(item).width(), ToUtf16(chosen)));
    }

    void ShowFolder(Window dialog, int place, int text, const std::string& folder) const {
        const Window item = Dialog_Item(dialog, place);
        const std::u16string form = String_Load(static_cast<std::uint32_t>(text));
        const int room = Window_ClientRect(item).width() - button_room -
                         G32_GetTextExtentPoint(ScreenDevice(item), form).cx;
        // An "&" in a name is no marked letter.
        std::u16string shown = FitPath(item, room, ToUtf16(folder));
        // Doubled only after fitting, since the second "&" takes no room on the screen. Going on
        // by 2 skips the pair: "A&B" becomes "A&&B", and the search goes on at the B.
        for (std::size_t at = 0; (at = shown.find(u'&', at)) != std::u16string::npos; at += 2)
            shown.insert(at, 1, u'&');
        Window_SetText(item, Text_Format(form, {shown}));
    }

    void Begin(Window dialog) {
        for (int i = 0; i < Drive_NumInSystem() && second_drive.empty(); ++i) {
            const char letter = static_cast<char>('A' + i);
            if (Drive_GetType(letter) != DriveRemovable) continue;
            const int place = first_drive.empty() ? FirstDrive : SecondDrive;
            (place == FirstDrive ? first_drive : second_drive) = Drive_Folder(letter);
            ShowFolder(dialog, place, Text::RemovableDrive, Drive_Folder(letter));
            Window_Enable(Dialog_Item(dialog, place), true);
        }
        ShowFolder(dialog, FamilyFolder, Text::BackupFolder, family_folder);
        ShowFolder(dialog, OtherFolder, Text::OtherBackupFolder, other_folder);
        Choose(dialog, FamilyFolder);
    }

    void ChangeName(Window dialog);
};

// Hook of the save dialog. `page` is the child window made from the template, so the dialog's own
// items are reached through its parent.
LResult FilePage(Window page, unsigned message, WParam wParam, LParam lParam) {
    const Window dialog = Window_Parent(page);
    if (message == WM_INITDIALOG) {
        Window_SetText(Dialog_Item(dialog, FILEDLG_OK), String_Load(Text::Ok));
        Window_Hide(Dialog_Item(dialog, FILEDLG_TYPES));
        Window_Hide(Dialog_Item(dialog, FILEDLG_TYPES_LABEL));
        return 1;
    }
    if (message == WM_COMMAND && wParam == MakeLong(FILEDLG_FIND, BN_CLICKED))
        return FindFile_RunForDialog(dialog, String_Load(Text::Filter));
    if (message == FILEDLG_ACCEPT) {
        // 0 lets the dialog accept the path; 1 after the warning keeps it open for another name.
        if (File_CheckExt(FromParam<FileDialog>(lParam)->path, Backup_Extension())) return 0;
        MsgBox_Warning(dialog, Text::WrongExtension);
        return 1;
    }
    return VkwDlg_DefWndProc(page, message, wParam, lParam);
}

void BackupPage::ChangeName(Window dialog) {
    FileDialog choice{
        .owner = dialog,
        .path = name,
        .folder = family_folder,
        .title = String_Load(Text::ChooseBackupPlace),
        .flags = OFN_EXPLORER | OFN_PATHMUSTEXIST | OFN_HIDEREADONLY | OFN_ENABLEHOOK | OFN_ENABLETEMPLATE,
        .default_extension = Backup_Extension(),
        .hook = FilePage,
        .template_name = "VKWDLGMULTIFLOPPYBACKUPCHANGE"};
    // On cancel nothing has been changed yet, so the earlier choice stands.
    if (!GetSaveFileName(choice)) return;
    other_folder = File_Split(choice.path).folder;
    // The folder comes first in the path, so what follows it is the name. All places share that
    // name from now on, the drives as well.
    name = choice.path.substr(other_folder.size());
    ShowFolder(dialog, OtherFolder, Text::OtherBackupFolder, other_folder);
    Choose(dialog, OtherFolder);
}

LResult Procedure(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        Window_SetLong(dialog, SLOT_DIALOG_RECORD, lParam);
        FromParam<BackupPage>(lParam)->Begin(dialog);
        return 1;
    }
    // The record may still be missing for messages that come before WM_INITDIALOG; these go to the
    // default procedure.
    auto* page = FromParam<BackupPage>(Window_GetLong(dialog, SLOT_DIALOG_RECORD));
    const int id = LoWord(wParam);
    if (!page || message != WM_COMMAND || HiWord(wParam) != BN_CLICKED || id == ID_HELP)
        return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
    if (id >= FirstDrive && id <= OtherFolder) page->Choose(dialog, id);
    if (id == Change) page->ChangeName(dialog);
    if (id == IDOK || id == IDCANCEL) Dialog_End(dialog, id == IDOK);
    return 0;
}

}  // namespace

std::string Backup_AskDestination(Window owner, const std::string& family_file) {
    BackupPage page;
    page.family_folder = page.other_folder = File_Split(family_file).folder;
    page.name = File_SetExt(family_file, Backup_Extension()).substr(page.family_folder.size());
    return VkwDlg_Box("VKWDLGMULTIFLOPPYBACKUP", owner, Procedure, AsParam(&page)) == 1 ? page.chosen : "";
}
