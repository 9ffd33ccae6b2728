/*
 * Builds the report of a merge under a box that the user can stop, then runs a dialog that shows
 * it. The table in the dialog is a MergeView; a row chosen there comes back through the callback
 * given to it, and ShowDetails writes both values into two lines of the dialog. Job and report are
 * held by reference, so they must outlive the dialog.
 */
#include "exchange/merge/report/report_dialog.h"

#include "exchange/merge/report/report_view.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "search/stoppable.h"
#include "texts/exchange.h"
#include "texts/labels.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

enum Controls { FirstDetail = 1005, SecondDetail = 1006, ReportPane = 1010, PrintButton = 1011, Grip = 1012 };
constexpr int kHelpTopics[2][2] = {{17700000, 17720000}, {17690000, 17710000}};  // by append, and after
constexpr int kShown = 1013;  // a notice to itself, once the dialog is on the screen

class ReportDialog : public DialogObject {
  public:
    ReportDialog(AppState& app, const MergeJob& job, const MergeReport& report, bool after_merge)
        : job_(job),
          report_(report),
          after_merge_(after_merge),
          view_(app, report, job.appends ? Text::TitleOfAppend : Text::TitleOfMerge,
                [this](std::size_t row) { ShowDetails(row); }) {}

  private:
    void OnOpen() override {
        if (job_.appends) Window_SetText(window(), String_Load(Text::TitleOfAppend));
        // Both flags serve as indexes: an append that has been carried out takes [1][1], which is
        // 17710000.
        SetHelpTopic(kHelpTopics[job_.appends][after_merge_]);
        // Recorded before anything moves, as OnSize measures each change against these places and
        // not against the last ones.
        designed_ = DlgItems_Allocate(window());
        view_.Create(Item(ReportPane));
        Focus(IDOK);
        // Posted rather than called, so that OnOpen returns first; it comes back to OnClick as if
        // it were the id of a control.
        if (after_merge_) Window_PostMessage(window(), WM_COMMAND, kShown);
    }

    void OnClick(int id) override {
        if (id == IDOK || id == IDCANCEL) End(IDOK);
        if (id == PrintButton) view_.Print();
        if (id != kShown) return;
        MsgBox_Warning(window(), Text::PrintItNow);
        if (report_.HasPairWithoutDifferences()) MsgBox_Warning(window(), Text::SomeHaveNoDifferences);
    }

    bool OnKey(int key) override {
        if (key == VK_ESCAPE) End(IDOK);
        return key == VK_ESCAPE || view_.OnKey(key);
    }

    // The report takes what the window gains; all else stays at the bottom, the buttons in the middle.
    void OnSize() override {
        Rect before;
        if (!DlgItems_FindRect(designed_, window(), before)) return;
        const Rect now = Window_ClientRect(window());
        // A window 100 wider and 40 higher makes the pane grow by both, stretches the detail lines
        // by 100, and moves the buttons 50 and the grip 100 to the right; all but the pane go down
        // by 40.
        const int wider = now.width() - before.width(), higher = now.height() - before.height();
        for (const auto& [control, place] : designed_) {
            const int id = Window_Id(control);
            if (control == window()) continue;
            if (id == ReportPane)
                Window_Move(control, place.left, place.top, place.width() + wider, place.height() + higher);
            else if (id == FirstDetail || id == SecondDetail)
                Window_Move(control, place.left, place.top + higher, place.width() + wider, place.height());
            else
                Window_MoveTo(control, place.left + (id == Grip ? wider : wider / 2), place.top + higher);
        }
        view_.FitToPane();
    }

    void ShowDetails(std::size_t row) const {
        // Details puts the second record of the pair first, so FirstDetail shows that one.
        const auto [first, second] = report_.Details(row);
        SetText(FirstDetail, first);
        SetText(SecondDetail, second);
    }

    const MergeJob& job_;
    const MergeReport& report_;
    const bool after_merge_;
    MergeView view_;
    DlgItems designed_;
};

}  // namespace

void MergeDlg_RegisterClass() {
    RegisterClass({.name = Label(Name::MergePaneClass),
                   .cursor = CURSOR_ARROW,
                   .background = BACKGROUND_FACE,
                   .procedure = Window_DefProc});
}

void MergeRpt_Run(Window owner, AppState& app, MergeJob& job, bool after_merge) {
    // Optional, because the report is made inside the callback and stays empty when the user
    // stops.
    std::optional<MergeReport> report;
    // Who stops here only does without the report.
    if (!WaitBox_Stoppable([&] {
            const WaitBoxScope progress(Text::Preparing);
            report.emplace(job, after_merge);
        }))
        return;
    MergeDlg_RegisterClass();
    ReportDialog(app, job, *report, after_merge).Run("VKWDLGMERGEREPORT", owner);
}
