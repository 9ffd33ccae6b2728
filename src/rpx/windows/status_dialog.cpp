/*
 * Shows a stage's progress in a modeless window while the stage itself keeps the thread. No loop
 * serves the window in between, so ShowField, ShowLine and WantsStop handle the waiting messages,
 * and the stage has to call them regularly. A confirmed cancel is remembered in stopped_, which
 * WantsStop returns. At the end AwaitOk waits until the operator has clicked.
 */
#include "rpx/windows/status_dialog.h"

#include "platform/ui/controls/controls.h"
#include "rpx/base/tool_texts.h"
#include "texts/batch.h"

namespace {

// Id 100 is the list in the Load window and an ordinary field in the others, hence the tests of
// which_.
constexpr int FirstField = 100, LastField = 118, VolumeList = 100;
constexpr int kTabStops[] = {30, 90, 150, 190, 230, 270};

}  // namespace

// The initializer sets which_ before Create, as OnOpen reads it.
RpxStatusDialog::RpxStatusDialog(RpxStatusWindow which) : which_(which) {
    Create(which == RpxStatusWindow::Load    ? "RPXDLGAUTOENTRY"
           : which == RpxStatusWindow::Munge ? "RPXDLGCDSTATUS"
                                             : "RPXDLGOUTPROGRESS",
           nullptr);
    Window_Show(window());
}

RpxStatusDialog::~RpxStatusDialog() { Window_Destroy(window()); }

void RpxStatusDialog::OnOpen() {
    if (which_ == RpxStatusWindow::Load)
        Dialog_SendItem(window(), VolumeList, LB_SETTABSTOPS, std::size(kTabStops), AsParam(kTabStops));
    for (int field = FirstField; field <= LastField; ++field) {
        // The templates don't have all ids of the range.
        if (!Item(field)) continue;
        const std::u16string text = Text(field);
        const bool is_format = text.find(u"%s") != text.npos;
        // Kept because the control is cleared next and ShowField needs the format for each update.
        if (is_format) formats_[field] = text;
        if (is_format || (which_ == RpxStatusWindow::Load && field != VolumeList)) SetText(field, {});
    }
}

void RpxStatusDialog::OnClick(int id) {
    // After AwaitOk has begun, a click means that the result was read and no longer asks about
    // stopping.
    if (is_done_) {
        is_read_ = true;
    } else if (id == IDCANCEL && !stopped_) {
        const std::string question =
            Rpx_Text(which_ == RpxStatusWindow::Load ? RpxName::StopLoad : RpxName::Stop);
        // Any answer but No stops the stage, and once stopped it isn't asked again.
        stopped_ = MsgBox_String(window(), ToUtf16(question), MB_YESNO | MB_ICONEXCLAMATION) != IDNO;
    }
}

void RpxStatusDialog::ShowField(int field, const std::vector<std::string>& texts) {
    std::vector<TextArg> arguments;
    for (const std::string& text : texts) arguments.push_back(ToUtf16(text));
    const auto format = formats_.find(field);
    // No texts blank the field; a field without a stored format shows its first text plainly.
    SetText(field,
            texts.empty() ? u"" : Text_Format(format == formats_.end() ? u"%s" : format->second, arguments));
    WantsStop();
}

void RpxStatusDialog::ShowLine(const std::string& line, bool is_new) {
    const std::u16string text = ToUtf16(line);
    // An update replaces the last row: with 5 rows, row 4 is deleted and the new text added.
    if (!is_new)
        Dialog_SendItem(window(), VolumeList, LB_DELETESTRING,
                        static_cast<WParam>(Dialog_SendItem(window(), VolumeList, LB_GETCOUNT) - 1));
    const LResult row = Dialog_SendItem(window(), VolumeList, LB_ADDSTRING, 0, AsParam(&text));
    Dialog_SendItem(window(), VolumeList, LB_SETCURSEL, static_cast<WParam>(row));  // scrolls to it
    Dialog_SendItem(window(), VolumeList, LB_SETCURSEL, static_cast<WParam>(-1));
    WantsStop();
}

// The end of the session stops the stage, too.
bool RpxStatusDialog::WantsStop() {
    for (Message message; Message_Peek(message);) {
        if (message.message == WM_QUIT) {
            // Peeking has taken the quit message from the queue, so it is posted again for the
            // loops further out.
            Message_PostQuit(static_cast<int>(message.wParam));
            return stopped_ = true;
        }
        // A click on Cancel runs OnClick in here, so its answer already counts in this call's
        // result.
        Message_Process(message);
    }
    return stopped_;
}

void RpxStatusDialog::AwaitOk() {
    is_done_ = true;
    // OK must be enabled before it can take the focus, and the focus must move before Cancel is
    // disabled, or the keyboard could be left on a dead button.
    Enable({IDOK}, true);
    Window_SendMessage(window(), DM_SETDEFID, IDOK);
    Focus(IDOK);
    Enable({IDCANCEL}, false);
    for (Message message; !is_read_ && Message_Get(message);) Message_Process(message);
}
