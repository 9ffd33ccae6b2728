#include "search/rules/error_dialogs.h"

#include "model/facts/fact_order.h"
#include "model/fields/field_questions_dialog.h"
#include "model/fields/fields.h"
#include "model/kin/family_links.h"
#include "model/names/record_names.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "search/rules/error_scan.h"
#include "search/stoppable.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "texts/search.h"
#include "texts/undo.h"
#include "viewkit/dialogs/dialog_object.h"
#include "viewkit/dialogs/option_dialog.h"
#include "viewkit/view/view_messages.h"
#include "viewkit/view/view_services.h"

namespace {

constexpr int TitleText = 1000, FixButton = 1050, IgnoreBox = 1051;
// Four rows, each a label, a field to type in and a text to read; consecutive ids.
constexpr int FirstRow = 1010, RowIds = 3, RowCount = 4;

std::u16string LabelOf(const FamilyFile& file, FIELDCODE field) {
    switch (field) {
        case IND_NAME: return String_Load(Text::NameLabel);
        case IND_TITLE: return String_Load(Text::TitleLabel);
        case IND_AKA: return String_Load(Text::AkaLabel);
        case IND_DATE_0: return String_Load(Text::BirthLabel);
        case IND_DATE_1: return String_Load(Text::DeathLabel);
        case MRG_DATE_0: return String_Load(Text::MarriageLabel);
    }
    // Its second letter is the key: "Burial date" begins as "Birth date" does.
    return Field_GetCaption(&file, field, Caption::Heading, 0, {.colon = true}).insert(1, u"&");
}

class ErrorDialog : public DialogObject {
  public:
    enum Result { Closed = 1, NoMore };

    // `app`: its view follows the errors. None after an entry.
    ErrorDialog(FamilyFile& file, DataErrScan& scan, DataError error, AppState* app)
        : file_(file), scan_(scan), error_(std::move(error)), app_(app) {}

  private:
    void OnOpen() override {
        constexpr int entry_topic = 17150000;
        if (!app_) {
            Window_SetText(window(), String_Load(Text::EntryTitle));
            SetText(IDOK, String_Load(Text::EntryOk));
            SetText(IDCANCEL, String_Load(Text::EntryClose));
            SetHelpTopic(entry_topic);
        }
        ShowError();
    }

    // -> the id of its field or text
    int AddRow(std::u16string_view label, bool to_type) {
        const int id = FirstRow + RowIds * rows_++, shown = id + (to_type ? 1 : 2);
        SetText(id, label);
        Show({id, shown}, true);
        return shown;
    }

    int AddField(const DoubtfulField& field) {
        constexpr int date_length = 80;
        const int id = AddRow(LabelOf(file_, field.code), true);
        Edit_SetLimit(Item(id), field.code == IND_TITLE ? int{TitleMaxLength}
                                : error_.IsOfName()     ? int{NameMaxLength}
                                                        : date_length);
        return id;
    }

    void AddPerson(int label, RecordNo individual) {
        SetText(AddRow(String_Load(static_cast<std::uint32_t>(label)), false),
                Rec_IndName(file_, individual, NameFull));
    }

    void ShowError() {
        ShowInView();
        for (int id = FirstRow; id < FirstRow + RowIds * RowCount; ++id) Show({id}, false);
        rows_ = 0;
        SetText(TitleText, String_Load(static_cast<std::uint32_t>(error_.title)));
        if (!error_.IsOfName())
            AddPerson(error_.parent ? Text::ChildLabel : Text::PersonLabel, error_.individual);
        first_ = AddField(error_.first);
        if (error_.parent)
            AddPerson(error_.parent == Rec_GetNaturalMother(file_, error_.individual) ? Text::MotherLabel
                                                                                      : Text::FatherLabel,
                      error_.parent);
        second_ = error_.second.code ? AddField(error_.second) : 0;
        SetOn(IgnoreBox, false);
        shown_.reset();
        ShowTexts(false);
        const bool can_fix = !error_.suggested.empty() && error_.suggested != Text(first_);
        Enable({FixButton}, can_fix);
        Focus(error_.IsOfName() && second_ ? second_ : first_);
    }

    // What the user has typed meanwhile stays.
    void ShowTexts(bool fixed) {
        fixed_ = fixed;
        const DataErrEdits texts =
            fixed ? DataErrEdits{error_.suggested, error_.suggested_second} : DataErr_GetTexts(file_, error_);
        if (!shown_ || Text(first_) == shown_->first) SetText(first_, texts.first);
        if (second_ && (!shown_ || Text(second_) == shown_->second)) SetText(second_, texts.second);
        shown_ = texts;
        SetText(FixButton, String_Load(fixed ? Text::Unfix : Text::Fix));
    }

    void ShowInView() const {
        if (!app_) return;
        for (const ParentLink& link : Rec_GetParentLinks(file_, error_.individual)) {
            const bool is_father = Rec_GetHusband(file_, link.marriage) == error_.parent;
            if (!error_.parent || (!is_father && Rec_GetWife(file_, link.marriage) != error_.parent))
                continue;
            Window_SendMessage(app_->view, is_father ? VIEW_GO_TO_HUSBAND : VIEW_GO_TO_WIFE, IND_NAME,
                               link.marriage);
            return;
        }
        Window_SendMessage(app_->view, VIEW_GO_TO_INDIVIDUAL, IND_NAME, error_.individual);
    }

    bool Apply() {
        DataErrEdits edits{Text(first_), second_ ? Text(second_) : u"", IsOn(IgnoreBox)};
        DialogQuestions ask(file_, window());
        const int commits = file_.undo.commits;
        const DataErrEdits before = DataErr_GetTexts(file_, error_);
        if (!DataErr_Apply(file_, error_, edits, ask)) return false;
        if (!edits.ignore && DataErr_GetTexts(file_, error_) != before) scan_.LookAgain();
        if (app_ && commits != file_.undo.commits) {
            View_Services().close_find(*app_);
            Window_SendMessage(app_->view, VIEW_REBUILD);
        }
        return true;
    }

    void OnClick(int id) override {
        if (id == FixButton) ShowTexts(!fixed_);
        if (id == IDCANCEL &&
            (!app_ || MsgBox_StringId(window(), Text::AskToStop, MB_YESNO | MB_ICONQUESTION) == IDYES))
            End(Closed);
        if (id != IDOK || !Apply()) return;
        std::optional<DataError> next;
        if (!WaitBox_Stoppable([&] { next = scan_.FindNext(); })) return End(Closed);
        if (!next) return End(NoMore);
        error_ = std::move(*next);
        ShowError();
    }

    FamilyFile& file_;
    DataErrScan& scan_;
    DataError error_;
    AppState* app_;
    int rows_ = 0, first_ = 0, second_ = 0;
    bool fixed_ = false;
    std::optional<DataErrEdits> shown_;  // the texts that ShowTexts put there; none for a new error
};

std::optional<DataErrChecks> AskWhatToFind(Window owner, FamilyFile& file) {
    constexpr int names_box = 1060, dates_box = 1061, reset_button = 1063;
    DataErrChecks checks{DBPrefsGetFindErrOption1(&file), DBPrefsGetFindErrOption2(&file)};
    bool accepted = false;
    const OptionForm form{
        .dialog = "VKWDLGFINDERROR",
        .action = -1,
        .options = {Option_Check(names_box, &checks.names), Option_Check(dates_box, &checks.dates),
                    Option_Plain(reset_button), Option_Plain(IDOK).When([](const OptionDialog& dialog) {
                        return dialog.IsOn(names_box) || dialog.IsOn(dates_box);
                    })},
        .changed =
            [&](OptionDialog&, int control) {
                if (control != reset_button) return;
                const CursorScope wait;
                DataErr_ResetIgnored(file);
            },
        .accept = [&](OptionDialog&) { return accepted = true; }};
    if (OptionDlg_Run(owner, nullptr, 0, form))
        Undo_StoreSettings(file, [&] {
            DBPrefsSetFindErrOption1(file, checks.names);
            DBPrefsSetFindErrOption2(file, checks.dates);
        });
    return accepted ? std::optional(checks) : std::nullopt;
}

bool CheckPerson(Window owner, FamilyFile& file, const DataErrChecks& checks) {
    if (!checks.individual) return false;
    DataErrScan scan(file, checks);
    std::optional<DataError> error = scan.FindNext();
    if (!error) return false;
    Undo_Save(file);  // what was typed is safe while the question waits
    ErrorDialog(file, scan, std::move(*error), nullptr).Run("VKWDLGDATAERROR", owner);
    // Only now: the scan knows an alternate name by its place.
    if (checks.name_occurrence) Fact_Sort(file, IndRef(checks.individual));
    return true;
}

}  // namespace

void DataErr_RunFindErrors(AppState& app) {
    FamilyFile& file = *app.file;
    const std::optional<DataErrChecks> checks = AskWhatToFind(app.main_window, file);
    if (!checks) return;
    DataErrScan scan(file, *checks);
    std::optional<DataError> error;
    if (!WaitBox_Stoppable([&] { error = scan.FindNext(); })) return;
    if (!error || ErrorDialog(file, scan, std::move(*error), &app).Run("VKWDLGDATAERROR", app.main_window) ==
                      ErrorDialog::NoMore)
        MsgBox_StringId(app.main_window, Text::NoMoreErrors, MB_OK | MB_ICONINFORMATION);
}

bool DataErr_CheckEntry(Window owner, FamilyFile& file, RecordRef record, FIELDCODE field, int occurrence) {
    if (field == IND_NAME)
        return DBPrefsChecksNames(&file) &&
               CheckPerson(owner, file, {true, false, record.number, occurrence});
    const auto check_dates = [&](RecordNo individual) {
        return CheckPerson(owner, file, {false, true, individual});
    };
    if (!field || !record.number || !DBPrefsChecksDates(&file)) return false;
    if (record.marriage) {
        if (Field_BaseField(field) != MRG_DATE_0) return false;
        const bool of_husband = check_dates(Rec_GetHusband(file, record.number));
        return check_dates(Rec_GetWife(file, record.number)) || of_husband;
    }
    return DataErr_LooksAtDate(file, field) && check_dates(record.number);
}

bool DataErrRpt_RunOptions(ViewState& view) {
    constexpr int capitals_box = 1005, empty_dates_box = 1006;
    return OptionDlg_Run(view, {.dialog = "VKWDLGDATACLEANUPOPTIONS",
                                .action = Undo::Options,
                                .options = {Option_Check(capitals_box, Opt::CheckCapitals),
                                            Option_Check(empty_dates_box, Opt::CheckEmptyDates)}});
}
