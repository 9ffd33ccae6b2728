/*
 * Checks a family file, lists the findings in a dialog and, if asked to, repairs them. Both entry
 * points use the same Procedure and hand it a CheckPage; Run goes on to the repair only when that
 * page has a file to fix. From there the way leads over the backup copy and the repair to a new
 * file with the people who can still be read, and each step is taken only when the user agrees.
 */
#include "shell/files/check_dialog.h"

#include <algorithm>
#include <vector>

#include "model/copy/repair_copy.h"
#include "model/sources/notes.h"
#include "platform/base/dates/time_text.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/message.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/common_dialogs.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/windows/input.h"
#include "shell/start/edition.h"
#include "storage/backup/backup_copy.h"
#include "storage/check/check.h"
#include "storage/pages/undo.h"
#include "texts/shell.h"

namespace {

enum : int { Findings = 100, Start = 101, Total = 102 };
constexpr std::size_t most_rows = 5000;

// Lives on the stack of the function that opens the dialog. In the fixer, to_fix points to the
// same object as file, so what is read through file after a repair is the repaired state. Null
// means that Run only reports.
struct CheckPage {
    const FamilyFile& file;
    FamilyFile* to_fix = nullptr;
    bool wants_backup = false;
};

void Show(Window dialog, const CheckReport& report) {
    const Window list = Dialog_Item(dialog, Findings);
    ListBox_Clear(list);
    // Above most_rows the line about the rest is taken to be the last one. The rotation below
    // brings it to the front and keeps the order of the others: a, b, rest becomes rest, a, b.
    std::vector<std::u16string> lines = Check_ListFindings(report, most_rows);
    // How many aren't shown is seen without scrolling.
    if (report.count > most_rows) std::ranges::rotate(lines, lines.end() - 1);
    for (const std::u16string& line : lines) ListBox_Add(list, line);
    ListBox_Add(list, String_Load(report.IsClean() ? Text::NoErrorsInFile : Text::CheckDone));
    Dialog_SetItemText(dialog, Total,
                       Text_Format(String_Load(Text::TotalOfErrors), {static_cast<long long>(report.count)}));
}

MessageAnswer Say(int text, int style = MessageOk | MessageNotice, MessageAnswer unattended = AnswerOk) {
    return Message_Show(String_Load(static_cast<std::uint32_t>(text)), style, unattended,
                        String_Load(Text::FileFixerCaption));
}

std::string AskForFile(Window owner, const FamilyFile& file, int text, const std::string& extension,
                       unsigned flags = 0) {
    FileDialog choice{.owner = owner,
                      .folder = File_Split(file.path).folder,
                      .title = String_Load(static_cast<std::uint32_t>(text)),
                      .flags = OFN_EXPLORER | OFN_PATHMUSTEXIST | OFN_HIDEREADONLY | flags,
                      .default_extension = extension};
    return GetSaveFileName(choice) ? choice.path : std::string();
}

void RefuseLog(const std::string& log) {
    Message_Show(Text_Format(String_Load(Text::BadLog), {ToUtf16(log)}), MessageOk | MessageStop, AnswerOk,
                 String_Load(Text::FileFixerCaption));
}

// Both names are asked for before anything is written, so the user can cancel at either without a
// trace. The log comes first, but it is written only when somebody had to be left out.
void CopyAround(Window owner, FamilyFile& file) {
    Say(Text::AskShowCheckLog);
    const std::string log = AskForFile(owner, file, Text::TitleLog, "txt", OFN_OVERWRITEPROMPT);
    if (log.empty()) return;
    // The log replaces what stands at its path, which must not be the family file itself.
    if (File_Same(log, file.path)) return RefuseLog(log);
    Say(Text::NewFile);
    const std::string chosen = AskForFile(owner, file, Text::TitleNewFile, Edition_Traits().extension);
    if (chosen.empty()) return;
    // Another extension is kept and the edition's own is put behind it, so a name like people.old
    // doesn't lose its second half.
    const std::string target = File_CheckExt(chosen, Edition_Traits().extension)
                                   ? chosen
                                   : chosen + "." + Edition_Traits().extension;
    const std::vector<PersonLeftOut> left_out = Check_CopyRepaired(file, target);
    if (left_out.empty()) {
        Say(Text::NoLogOfCopy);
        return;
    }
    const auto write = [&] {
        SafeFile to(log);
        to.Write(Check_DescribeLeftOut(left_out));
        to.Commit();
    };
    // The copy is already complete here. A log with the same name would destroy it, so only the
    // log is refused and the copy stays.
    if (File_Same(log, target) || !Error_Try(write)) RefuseLog(log);
}

// Whose notes and pictures the repair couldn't save.
void TellGaps(const FamilyFile& file, const CheckReport& found) {
    std::vector<RecordRef> owners;
    for (const CheckFinding& finding : found.findings) {
        // Other subjects are passed over. The second value of the RecordRef tells the two kinds
        // apart: false for a person, true for a marriage.
        const bool person = finding.subject == CheckSubject::Individual;
        if ((finding.test == CheckObjectGone || finding.test == CheckNoteGap) &&
            (person || finding.subject == CheckSubject::Marriage))
            owners.push_back({static_cast<RecordNo>(finding.number), !person});
    }
    Note_TellGaps(file, owners);
}

void ShowBusy(Window dialog) {
    const Window list = Dialog_Item(dialog, Findings);
    ListBox_Clear(list);
    ListBox_Add(list, String_Load(Text::CheckingStatus));
}

// A repair only clears what can't be right. What stood there may still be in the backup copy.
bool PrefersBackup(const FamilyFile& file) {
    // Zero gives false without a question, and Run goes on as if the user had declined.
    const std::time_t made = BackupCopy_SoundSince(file.path);
    return made && Message_Show(Text_Format(String_Load(Text::Backup), {TimeText_FormatDate(made, &file)}),
                                MessageYesNo | MessageQuestion, AnswerNo,
                                String_Load(Text::FileFixerCaption)) == AnswerYes;
}

void Run(Window dialog, CheckPage& page) {
    ShowBusy(dialog);
    const CheckReport report = Check_Run(page.file);
    Show(dialog, report);
    // The order matters: a clean file, or a dialog that only reports, returns before the question
    // is put.
    if (report.IsClean() || !page.to_fix ||
        Say(Text::AskFixErrors, MessageYesNo | MessageQuestion, AnswerNo) != AnswerYes)
        return;
    page.wants_backup = PrefersBackup(page.file);
    if (page.wants_backup) return Dialog_End(dialog, IDOK);
    ShowBusy(dialog);
    // When the repair wouldn't hold, the first report takes the place of the busy line again. The
    // backup copy is offered a second time, because the choice is now between it and a new file,
    // no longer between it and a repair.
    if (!Check_RepairHolds(*page.to_fix)) {
        Show(dialog, report);
        page.wants_backup = PrefersBackup(page.file);
        if (page.wants_backup) return Dialog_End(dialog, IDOK);
        if (Say(Text::AskCopyEverybody, MessageYesNo | MessageQuestion, AnswerNo) == AnswerYes)
            CopyAround(dialog, *page.to_fix);
        return;
    }
    ShowBusy(dialog);
    const CheckRepair repair = Check_RunFix(*page.to_fix);
    Show(dialog, repair.left);
    if (repair.left.IsClean()) {
        // Needs the findings from before the repair: repair.left is clean here and names nobody.
        TellGaps(page.file, repair.found);
        Say(Text::ErrorsAreRepaired);
    } else if (Say(Text::AskCopyEverybody, MessageYesNo | MessageQuestion, AnswerNo) == AnswerYes) {
        // Has to come before CopyAround, which reads the same object and would otherwise copy from
        // the half repaired state.
        UndoAction(*page.to_fix).TakeBack();  // the file itself stays as it was
        CopyAround(dialog, *page.to_fix);
    }
}

LResult Procedure(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        Window_SetLong(dialog, SLOT_DIALOG_RECORD, lParam);
        constexpr int columns[] = {24, 60};
        // The 2 is the number of entries in columns and has to change with them.
        Dialog_SendItem(dialog, Findings, LB_SETTABSTOPS, 2, AsParam(columns));
        return 1;
    }
    // Null for messages that arrive before WM_INITDIALOG has stored the page; those go to the
    // default procedure.
    auto* page = FromParam<CheckPage>(Window_GetLong(dialog, SLOT_DIALOG_RECORD));
    const int id = LoWord(wParam);
    if (!page || message != WM_COMMAND || HiWord(wParam) != BN_CLICKED || id == ID_HELP)
        return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
    if (id == Start) {
        Run(dialog, *page);
        Focus_Set(Dialog_Item(dialog, IDOK));
    } else if (id == IDOK || id == IDCANCEL) {
        Dialog_End(dialog, id == IDOK);
    }
    return 0;
}

}  // namespace

void Check_RunDialog(Window owner, const FamilyFile& file) {
    CheckPage page{file};
    VkwDlg_Box("VKWDlgCheck", owner, Procedure, AsParam(&page));
}

// The answer comes from the page and not from the dialog's result, since OK also ends the dialog
// with a nonzero value when no backup copy was chosen.
bool Check_RunFixerDialog(Window owner, FamilyFile& file) {
    CheckPage page{file, &file};
    VkwDlg_Box("VKWDlgCheckAFF", owner, Procedure, AsParam(&page));
    return page.wants_backup;
}
