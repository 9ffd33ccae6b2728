/*
 * Asks, when a family file has been opened, whether the user wants to see new matches. The report
 * is loaded and judged inside Error_Try, and is stamped before the question appears, so either
 * answer counts as the reminder for that search. Only then does the dialog come, and a refusal is
 * followed by a message on where to look later.
 */
#include "namesearch/view/results_notice_dialog.h"

#include "namesearch/report/file_report.h"
#include "namesearch/report/report_file.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/records/ind_record.h"
#include "texts/labels.h"
#include "texts/namesearch.h"
#include "viewkit/dialogs/picture_message_dialog.h"

namespace {

bool HasNewMatches(const NsFile& report) {
    // NoHit both starts the walk and ends it.
    for (NsHitNo n = report.NextHit(NoHit); n != NoHit; n = report.NextHit(n))
        if (const NsHit hit = report.Hit(n);
            hit.IsNew() && !hit.IsChecked() && Ns_HitLevel(hit) >= NsFile_LeastStars())
            return true;
    return false;
}

}  // namespace

bool NsDlg_PickResult(Window owner, FamilyFile& file) {
    if (file.IsReadOnly()) return false;  // such a file has no view of them
    bool is_news = false;
    Error_Try([&] {
        NsFile report = NsFile::Load(file);
        const NsFileHeader& header = report.header();
        // A reminder at or after the time of building belongs to this very report: built at 1000
        // and stamped at 1000 is already told.
        if (report.State() != NsReportState::Finished || header.reminder_time >= header.built_time ||
            !HasNewMatches(report))
            return;
        if (Ind_GetCount(file) < header.ind_count_at_build) report.ResetIndCountAtBuild(file);
        report.StampReminder(file);
        // Set last, so an error at an earlier step leaves it false and no question comes.
        is_news = true;
    });
    if (!is_news) return false;
    if (MsgBox_StringId(owner, Text::Question, MB_YESNO | MB_ICONQUESTION) == IDYES) return true;
    PicMsgBox_Show(
        owner, String_Load(Text::WhereLater), Vkw_GetAppName(),
        ToUtf16(Label(Vkw_Edition() == EditionSleuth ? Name::SleuthMatchesNotice : Name::MatchesNotice)));
    return false;
}
