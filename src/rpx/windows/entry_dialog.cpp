/*
 * Runs the dialog that completes one submitter entry. OnOpen shows a tidied copy of the record,
 * and the table kFields links the address controls to the record's members for limiting, showing
 * and reading them. OK leads to Done, which collects what was typed, has RpxEntry_Check judge it
 * and stores the record only when it is accepted. The contributor's text runs beside this through
 * entry_.info, which Reload fetches again.
 */
#include "rpx/windows/entry_dialog.h"

#include "platform/ui/controls/controls.h"
#include "rpx/intake/entry_checks.h"
#include "rpx/submission/data_file.h"
#include "rpx/windows/mailing_control.h"
#include "texts/batch.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

enum Control {
    Submission = 100,
    BadDisk = 102,
    Forbidden = 103,
    Info = 140,
    InfoFrom = 141,
    Reload = 142,
    InfoBox = 143,
    // The comments take the ids from here upwards, one each. Four fit, 145 to 148, before
    // SkipChecks at 149.
    FirstComment = 145,
    SkipChecks = 149,
};
constexpr RpxMailingControls kMailing{110, 111, RpxEntryMailing};
constexpr std::pair<int, std::string RpxSubmitData::*> kFields[] = {
    {RpxEntryLast, &RpxSubmitData::last},
    {RpxEntryFirst, &RpxSubmitData::first},
    {122, &RpxSubmitData::middle},
    {RpxEntryStreet, &RpxSubmitData::address1},
    {131, &RpxSubmitData::address2},
    {RpxEntryCity, &RpxSubmitData::city},
    {RpxEntryState, &RpxSubmitData::state},
    {RpxEntryZip, &RpxSubmitData::zip},
    {135, &RpxSubmitData::country},
    {RpxEntryPhone, &RpxSubmitData::phone},
    {144, &RpxSubmitData::email}};
constexpr WParam CustomerLength = 16, CommentLength = 60;

// The checks ask through it, over the dialog.
struct DialogOperator : RpxOperator {
    int Ask(const std::string& text, int style, const std::string&) override {
        return MsgBox_String(dialog, ToUtf16(text), static_cast<unsigned>(style));
    }
    Window dialog = nullptr;
};

class EntryDialog : public DialogObject {
  public:
    explicit EntryDialog(RpxEntry& entry) : entry_(entry) {}

  private:
    void OnOpen() override {
        // A copy, so that tidying for display doesn't touch the entry.
        RpxSubmitData record = entry_.record;
        RpxEntry_Tidy(record);
        Limit(RpxEntryCustomer, CustomerLength);
        for (const auto& [id, text] : kFields) Limit(id, RpxSlotBytes);
        for (int i = 0; i < std::ssize(record.comments); ++i) Limit(FirstComment + i, CommentLength);
        kMailing.Show(window(), record.mailing);
        ShowAddress(record);
        Fill(Submission, Rpx_NumberText(record.sequence));
        if (record.customer_number)
            SetText(RpxEntryCustomer, ToUtf16(std::to_string(record.customer_number)));
        SetOn(BadDisk, record.status & RpxBadDisk);
        Show({BadDisk}, record.status & RpxBadDisk);
        SetOn(Forbidden, record.status & RpxContributorForbids);
        Fill(InfoFrom, entry_.info ? record.original_id : "");
        ShowInfo();
        Enable({InfoBox, Info, InfoFrom, Reload}, entry_.info.has_value());
        Focus(RpxEntryFirst);
    }

    void OnNotice(int id, int notification) override { kMailing.OnNotice(window(), id, notification); }

    // The mailing controls see each click first, since they share the dialog's ids. OK doesn't end
    // the dialog by itself: Done decides.
    void OnClick(int id) override {
        kMailing.OnClick(window(), id);
        if (id == IDOK) Done();
        if (id == Reload) {
            // Replaces whatever was typed into the text since it was last loaded.
            entry_.info = RpxSubmitData_LoadInfoText(entry_.info_path);
            ShowInfo();
        }
        if (id == IDCANCEL && MsgBox_String(window(), ToUtf16(Rpx_Text(RpxName::Leave)),
                                            MB_YESNO | MB_ICONEXCLAMATION) == IDYES)
            End(id);
    }

    void Limit(int id, WParam length) { Dialog_SendItem(window(), id, EM_LIMITTEXT, length); }
    // The control's own text is the format and is overwritten by the result, so this works once
    // per control.
    void Fill(int id, const std::string& text) { SetText(id, Text_Format(Text(id), {ToUtf16(text)})); }
    void ShowInfo() { SetText(Info, ToUtf16(entry_.info.value_or(""))); }
    void ShowAddress(const RpxSubmitData& record) {
        for (const auto& [id, text] : kFields) SetText(id, ToUtf16(record.*text));
    }
    std::string Typed(int id) const { return RpxSubmitData_Slot(Rpx_Trim(ToUtf8(Text(id)))); }

    void Done() {
        // Starts from the entry's record to keep the members that have no control here.
        RpxSubmitData record = entry_.record;
        for (const auto& [id, text] : kFields) record.*text = Typed(id);
        for (int id = FirstComment; std::string & comment : record.comments) comment = Typed(id++);
        record.checks_off = IsOn(SkipChecks);
        // Just the bit of the Forbidden box is replaced; the others, such as RpxBadDisk, stay as
        // they were.
        record.status =
            (record.status & ~RpxContributorForbids) | (IsOn(Forbidden) ? RpxContributorForbids : 0u);
        DialogOperator op;
        // Must be set before the check, whose questions would otherwise have no owner window.
        op.dialog = window();
        const RpxEntryField refused =
            RpxEntry_Check(op, record, {kMailing.Typed(window()), Typed(RpxEntryCustomer)}, entry_.customers);
        if (refused != RpxEntryAccepted) {
            // Shows the record as the check left it, so that the operator goes on from the same
            // values, then puts him at the refused field.
            ShowAddress(record);
            return Focus(refused);
        }
        entry_.record = record;
        // Without a text there stays none, rather than an empty one.
        if (entry_.info) entry_.info = ToUtf8(Text(Info));
        End(IDOK);
    }

    RpxEntry& entry_;
};

}  // namespace

bool RpxEntryDlg_Run(RpxEntry& entry) { return EntryDialog(entry).Run("RPXDLGENTRYDATA", nullptr) == IDOK; }
