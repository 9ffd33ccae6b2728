/*
 * Holds the small modal dialogs of the stages, each with a function that fills its members, runs
 * it and translates the button that ended it. StageDialog ends on any click with that control's
 * id; the dialogs that must check input or ask again override OnClick. Results are left in the
 * dialog object, and the functions hand them on only after IDOK.
 */
#include "rpx/windows/stage_dialogs.h"

#include <ranges>

#include "platform/ui/controls/controls.h"
#include "rpx/intake/entry_checks.h"
#include "rpx/munge/cd_options.h"
#include "rpx/submission/data_file.h"
#include "rpx/windows/mailing_control.h"
#include "texts/batch.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

class StageDialog : public DialogObject {
  protected:
    void OnClick(int id) override { End(id); }
    // Appends to the text that the control already has, so a second call would add the version
    // twice.
    void AddVersion(int id, int number = RpxName::ToolVersion, int part = RpxName::Intake) {
        SetText(id, Text(id) + ToUtf16(Rpx_Text(RpxName::VersionFormat, Rpx_Text(number), Rpx_Text(part))));
    }
    // The dialog stays open, with the focus on the field to correct.
    void Refuse(int id, const std::string& why) {
        MsgBox_String(window(), ToUtf16(why), MB_ICONSTOP);
        Focus(id);
    }
};

struct StackDialog : StageDialog {
    static constexpr int Instructions = 201, Version = 206;
    static constexpr RpxMailingControls Mailing{203, 204, 205};

    void OnOpen() override {
        // Zero keeps the template's own instructions.
        if (instructions) SetText(Instructions, ToUtf16(Rpx_Text(instructions)));
        AddVersion(Version);
        Mailing.Show(window(), RpxNoMailing);
        Focus(Mailing.number);
    }
    void OnNotice(int id, int notification) override { Mailing.OnNotice(window(), id, notification); }
    void OnClick(int id) override {
        Mailing.OnClick(window(), id);
        if (id == IDCANCEL) End(id);
        if (id != IDOK) return;
        const std::optional<std::string> typed = Mailing.Typed(window());
        // No typed text means unsolicited, which is a valid answer. If RpxEntry_ParseMailing gives
        // none, mailing stays empty and the next line refuses it.
        mailing = typed ? RpxEntry_ParseMailing(*typed) : RpxUnsolicited;
        mailing ? End(id) : Refuse(Mailing.number, Rpx_Text(RpxName::BadMailingTyped));
    }

    int instructions{};
    std::optional<std::int32_t> mailing;
};

// The newest first: so the disks lie in the bin. The template's hidden texts are the formats of the lines.
struct RejectsDialog : StageDialog {
    static constexpr int List = 201;

    void OnOpen() override {
        static constexpr int stops[] = {90, 190};
        // The two stops line up the columns that the formats separate with tabs.
        Dialog_SendItem(window(), List, LB_SETTABSTOPS, std::size(stops), AsParam(stops));
        int place = 0;
        for (const RpxReject& reject : std::views::reverse(rejects)) {
            const std::u16string line =
                Text_Format(Text(RpxStatus_RejectLine(reject.code)),
                            {by_name ? ToUtf16(reject.name) : Text_Format(u"%2d.", {++place})});
            // The message carries the address of the string object, which therefore has to live
            // until the call returns.
            Dialog_SendItem(window(), List, LB_ADDSTRING, 0, AsParam(&line));
        }
    }

    std::vector<RpxReject> rejects;
    bool by_name = false;
};

// The inherited OnClick suffices: the BadDisk button ends the dialog with its own id, which
// RpxDiskRequest_Run compares.
struct DiskDialog : StageDialog {
    static constexpr int BadDisk = 102, Version = 150;
    void OnOpen() override { AddVersion(Version); }
};

struct DailyDialog : StageDialog {
    static constexpr int Append = 100, Overwrite = 101, Question = 102;

    void OnOpen() override {
        // The control's text is the format for the name, so it is filled once.
        SetText(Question, Text_Format(Text(Question), {ToUtf16(name)}));
        Enable({Overwrite}, may_overwrite);
    }
    void OnClick(int id) override {
        // Only Overwrite asks for confirmation. Declining closes the dialog as a cancel, which
        // RpxQaExists_Run reports as Exit, rather than returning to the choice.
        const bool regrets = id == Overwrite && MsgBox_String(window(), ToUtf16(Rpx_Text(RpxName::Overwrite)),
                                                              MB_OKCANCEL | MB_ICONEXCLAMATION) != IDOK;
        End(regrets ? IDCANCEL : id);
    }

    std::string name;
    bool may_overwrite = false;
};

struct NumberDialog : StageDialog {
    static constexpr int Number = 200, Version = 201, Highest = 9999;

    void OnOpen() override {
        AddVersion(Version, RpxName::CdVersion, RpxName::Cd);
        Window_SetText(window(), ToUtf16(Rpx_Text(title)));
        Focus(Number);
    }
    void OnClick(int id) override {
        // Text that RpxEntry_ParseMailing doesn't accept becomes 0 and so fails the range below,
        // like 10000; 9999 passes. Buttons other than OK end the dialog whatever the field holds.
        number = RpxEntry_ParseMailing(ToUtf8(Text(Number))).value_or(0);
        id != IDOK || (number >= 1 && number <= Highest)
            ? End(id)
            : Refuse(Number, Rpx_Text(RpxName::BadNumber, Highest));
    }

    int title{}, number{};
};

struct OptionsDialog : StageDialog {
    static constexpr int FirstBox = 200, Standardize = 203, Collect = 204, Changes = 208, Places = 209;
    static constexpr int Preliminary = 300, Production = 301;

    void OnOpen() override { ShowOptions({}); }
    void ShowOptions(const RpxCdOptions& shown) {
        // Box ids follow the order of RpxCdSwitches from 200 on, here and when reading back.
        // Standardize at 203 thus belongs to the fourth switch, and reordering the switches would
        // tie boxes to the wrong options.
        for (int id = FirstBox; const auto option : RpxCdSwitches) SetOn(id++, shown.*option);
    }
    void OnClick(int id) override {
        if (id == Preliminary || id == Production)
            ShowOptions(id == Preliminary ? RpxPreliminaryRun : RpxProductionRun);
        // Comes after the presets, so that the dependent boxes follow the ticks just set.
        Enable({Changes}, IsOn(Standardize));
        Enable({Places}, IsOn(Collect));
        if (id != IDOK && id != IDCANCEL) return;
        for (int box = FirstBox; const auto option : RpxCdSwitches) options.*option = IsOn(box++);
        // A disabled box keeps its tick. If Changes is ticked and Standardize is then cleared, the
        // mask turns the report off again; the next line does the same for places.
        options.changes_report &= options.standardize;
        options.place_report &= options.collect;
        End(id);
    }

    RpxCdOptions options;
};

}  // namespace

std::optional<std::int32_t> RpxStack_LoadDialog(int instructions) {
    StackDialog dialog;
    dialog.instructions = instructions;
    return dialog.Run("RPXDLGSTACKLOAD", nullptr) == IDOK ? dialog.mailing : std::nullopt;
}

void RpxStack_ShowRejects(Window owner, const std::vector<RpxReject>& rejects, bool by_name) {
    RejectsDialog dialog;
    dialog.rejects = rejects;
    dialog.by_name = by_name;
    dialog.Run("RPXDLGSTACKREJECTS", owner);
}

RpxDiskAnswer RpxDiskRequest_Run() {
    const int button = DiskDialog().Run("RPXDLGENTRYREQUESTDISK", nullptr);
    // Any other way of closing counts as Exit.
    return button == IDOK                  ? RpxDiskAnswer::Inserted
           : button == DiskDialog::BadDisk ? RpxDiskAnswer::MarkedBad
                                           : RpxDiskAnswer::Exit;
}

RpxDailyAnswer RpxQaExists_Run(const std::string& name, bool may_overwrite) {
    DailyDialog dialog;
    dialog.name = name;
    dialog.may_overwrite = may_overwrite;
    const int button = dialog.Run("RPXDLGDBEXISTS", nullptr);
    return button == DailyDialog::Append      ? RpxDailyAnswer::Append
           : button == DailyDialog::Overwrite ? RpxDailyAnswer::Overwrite
                                              : RpxDailyAnswer::Exit;
}

std::optional<int> RpxCdNumber_Run(int title) {
    NumberDialog dialog;
    dialog.title = title;
    return dialog.Run("RPXDLGCDNUM", nullptr) == IDOK ? std::optional(dialog.number) : std::nullopt;
}

bool RpxCdOptions_Run(RpxCdOptions& options) {
    OptionsDialog dialog;
    // The caller's options stay untouched unless OK was pressed, although the dialog collects them
    // on cancel as well.
    if (dialog.Run("RPXDLGCDOPTIONS", nullptr) != IDOK) return false;
    options = dialog.options;
    return true;
}
