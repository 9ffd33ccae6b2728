/*
 * Answers the stages' questions with windows. WindowOperator forwards each request to a message
 * box, a dialog function or the status window, which it owns between OpenStatus and CloseStatus.
 * While that window exists it is the owner of the message boxes, the text viewer and the list of
 * rejects. It has no message loop of its own running, so WantsStop and Pause also keep it alive by
 * handling its messages.
 */
#include "rpx/windows/operator_dialogs.h"

#include <algorithm>

#include "platform/base/dates/date.h"
#include "platform/ui/dialogs/common_dialogs.h"
#include "platform/ui/windows/application.h"
#include "rpx/base/tool_texts.h"
#include "rpx/windows/entry_dialog.h"
#include "rpx/windows/stage_dialogs.h"
#include "rpx/windows/status_dialog.h"
#include "texts/batch.h"
#include "viewkit/dialogs/text_viewer.h"

namespace {

class WindowOperator : public RpxOperator {
  public:
    WindowOperator() {
        Ui_Initialize();
        Dialog_OfferHelp(false);
    }
    ~WindowOperator() override {
        // Members are destroyed after this body, which would be too late: the status window must
        // go before the window system ends.
        status_.reset();
        Ui_Uninitialize();
    }

    bool IsPresent() const override { return true; }
    int Ask(const std::string& text, int style, const std::string& title) override {
        return MsgBox_String(Owner(), ToUtf16(text), static_cast<unsigned>(style), ToUtf16(title));
    }
    bool ShowFile(const std::string& path) override {
        return TextView_ShowFile(Owner(), ToUtf16(Rpx_Text(RpxName::LogTitle)), path);
    }
    void Beep() override { MessageBeep(); }
    // Without a status window there is nothing to press, so the answer is false and no messages
    // are handled.
    bool WantsStop() override { return status_ && status_->WantsStop(); }
    bool MainProgramRuns() override { return Ui_IsRunning(); }

    // Waits in steps of at most 50 ms and handles messages before each: 120 becomes 50, 50 and 20.
    // A stop requested meanwhile doesn't shorten the wait; the status dialog remembers it for the
    // next WantsStop. Zero or less returns at once.
    void Pause(int milliseconds) override {
        constexpr int step = 50;
        for (; milliseconds > 0; milliseconds -= step) {
            WantsStop();
            RpxOperator::Pause(std::min(milliseconds, step));
        }
    }

    void OpenStatus(RpxStatusWindow which) override { status_ = std::make_unique<RpxStatusDialog>(which); }
    // This and the other calls that pass through to status_ need OpenStatus first, as they don't
    // test the pointer.
    void ShowStatus(int field, const std::vector<std::string>& texts) override {
        status_->ShowField(field, texts);
    }
    void DisableStatus(int field) override { status_->DisableField(field); }
    void ShowVolumeLine(const std::string& line, bool is_new) override { status_->ShowLine(line, is_new); }
    void AwaitStatusRead() override { status_->AwaitOk(); }
    void CloseStatus() override { status_.reset(); }

    std::optional<std::int32_t> AskMailing(int instructions) override {
        return RpxStack_LoadDialog(instructions);
    }
    void ShowRejects(const std::vector<RpxReject>& rejects, bool by_name) override {
        RpxStack_ShowRejects(Owner(), rejects, by_name);
    }
    RpxDiskAnswer AskForDisk() override { return RpxDiskRequest_Run(); }
    RpxDailyAnswer AskDailyFile(const std::string& name, bool may_overwrite) override {
        return RpxQaExists_Run(name, may_overwrite);
    }
    bool EditSubmission(RpxEntry& entry) override { return RpxEntryDlg_Run(entry); }

    std::optional<int> AskCdNumber(int title) override { return RpxCdNumber_Run(title); }
    bool AskOptions(RpxCdOptions& options) override { return RpxCdOptions_Run(options); }
    std::optional<std::string> ChooseFile(int title, int filter) override {
        FileDialog dialog{.filter = ToUtf16(Rpx_Text(filter)),
                          .title = ToUtf16(Rpx_Text(title)),
                          .flags = OFN_EXPLORER | OFN_HIDEREADONLY | OFN_FILEMUSTEXIST};
        // Cancelling gives none, not an empty path.
        return GetOpenFileName(dialog) ? std::optional(dialog.path) : std::nullopt;
    }

  private:
    // Null when no status window is open, which leaves the boxes without an owner.
    Window Owner() const { return status_ ? status_->window() : nullptr; }

    std::unique_ptr<RpxStatusDialog> status_;
};

}  // namespace

std::unique_ptr<RpxOperator> RpxOperator_WithWindows() { return std::make_unique<WindowOperator>(); }
