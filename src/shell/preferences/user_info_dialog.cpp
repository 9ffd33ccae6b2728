/*
 * Shows and edits the user's own name and address as the family file keeps them, in a short
 * summary and in a form. Both walk one table that ties controls to members of UserInfo. The
 * summary tells by its result that Update was pressed, and the form is run after it has closed.
 * Writing to the file takes place within an UndoAction and only where CanChange has agreed.
 */
#include "shell/preferences/user_info_dialog.h"

#include "model/fields/field_questions_dialog.h"
#include "model/people/individual.h"
#include "model/user_info.h"
#include "platform/base/dates/date.h"
#include "platform/base/files/files.h"
#include "platform/base/settings/settings.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "search/index/people_index_dialog.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "storage/styles/view_type.h"
#include "texts/shell.h"
#include "viewkit/dialogs/dialog_object.h"
#include "viewkit/view/view_messages.h"

namespace {

enum Control {
    FirstName = 1012,  // in the summary the whole name
    Phone = 1018,
    Date = 1020,
    State = 1028,
    Zip = 1030,
    Email = 1034,
    UpdateButton = 1040,
};
constexpr struct {
    int control;
    std::u16string UserInfo::*text;
} kFields[] = {{FirstName, &UserInfo::first}, {1022, &UserInfo::middle},   {1024, &UserInfo::last},
               {1014, &UserInfo::address1},   {1015, &UserInfo::address2}, {1026, &UserInfo::city},
               {State, &UserInfo::state},     {Zip, &UserInfo::zip},       {1032, &UserInfo::country},
               {Phone, &UserInfo::phone},     {Email, &UserInfo::email},   {Date, &UserInfo::date}};

constexpr int kTextLimit = 511;
constexpr FIELDCODE kDateCaption{108};  // what a question about the date calls it

// False without a file as well, so code behind a true answer may use app.file without a further
// test.
bool CanChange(const AppState& app) { return app.file && !app.file->IsReadOnly() && !app.archive_mode; }

// Windows keeps the country as a number, 1 for the United States. Without an entry the 0 makes
// this false.
bool IsOnAmericanDesktop() { return Profile_GetInt("intl", "iCountry", 0) == 1; }

UserInfo ShownInfo(const FamilyFile* file) {
    if (!file) return {};
    UserInfo user = UserInfo_Load(*file);
    // The country is filled in for show only. It gets into the file when the user stores the form
    // with it.
    if (user.country.empty() && Db_IsDefaultLocale(*file) && IsOnAmericanDesktop())
        user.country = UserInfo_DefaultCountry();
    return user;
}

int FieldOf(UserInfoFault fault) {
    switch (fault) {
        case UserInfoFault::State: return State;
        case UserInfoFault::Zip: return Zip;
        case UserInfoFault::Email: return Email;
        default: return Phone;
    }
}

// The form the user types in. It ends with 1 only after the entries have been stored, and
// UserInfo_Edit relies on that.
class UserForm : public DialogObject {
  public:
    explicit UserForm(AppState& app) : app_(app) {}

  private:
    void OnOpen() override {
        UserInfo user = ShownInfo(app_.file.get());
        // Today takes the place of the stored date before the fields are filled, so an OK that
        // leaves the field alone stores the day of this edit.
        user.date = DateToString(app_.file.get(), DateSystem());
        for (const auto& [control, text] : kFields) {
            SetText(control, user.*text);
            Edit_SetLimit(Item(control), kTextLimit);
            // A file that can't be changed leaves the fields read-only but enabled, so their text
            // can still be selected and copied. Without a file they are disabled too.
            Edit_SetReadOnly(Item(control), !CanChange(app_));
            Enable({control}, app_.file != nullptr);
        }
    }

    void OnClick(int id) override {
        // Where nothing can be changed, OK works like Cancel. This also keeps a missing file away
        // from the code below, which uses app_.file unasked.
        if (id == IDCANCEL || (id == IDOK && !CanChange(app_))) return End(0);
        if (id != IDOK) return;
        UserInfo user;
        for (const auto& [control, text] : kFields) user.*text = String_Trim(Text(control));
        // AcceptsDate may write today's date into user.date, so it has to run before the user is
        // stored.
        if (!AcceptsDate(user.date)) return;
        if (const UserInfoFault fault = UserInfo_Check(user); fault != UserInfoFault::None) {
            // The values of UserInfoFault are the numbers of the messages, hence the cast.
            MsgBox_Warning(window(), static_cast<int>(fault));
            return Focus(FieldOf(fault));
        }
        // Opened after the last check, so that a refused entry leaves no action behind. Both calls
        // below belong to this one action.
        const UndoAction action(*app_.file, 0);
        UserInfo_Store(*app_.file, user);
        UserInfo_SeedGroupSheet(*app_.file, user);
        End(1);
    }

    // A date that had to be corrected is shown to the user before it counts.
    bool AcceptsDate(std::u16string& text) {
        // An empty field means today. On March 5, 2024 the form is filled with 3, 5 and 2024, in
        // that order, and through the reference the result reaches the caller.
        if (const DateValue today = DateSystem(); text.empty())
            text = Text_Format(String_Load(Text::TodayForm), {static_cast<long long>(DateGetMonth(today)),
                                                              static_cast<long long>(DateGetDay(today)),
                                                              static_cast<long long>(DateGetYear(today))});
        const FamilyFile& file = *app_.file;
        if (DateFromString(&file, text).error == DateGood) return true;
        DialogQuestions questions(file, window());
        // False either way: a settled date is put into the field, an unsettled one leaves there
        // what was typed, and the user has to press OK again.
        if (const auto date = FldValue_ResolveDateError(file, kDateCaption, text, &questions))
            SetText(Date, DateToString(&file, *date));
        Focus(Date);
        return false;
    }

    AppState& app_;
};

// The summary ends with the number of the pressed control, by which UserInfo_ShowStatic tells
// Update from closing.
class UserSummary : public DialogObject {
  public:
    explicit UserSummary(AppState& app) : app_(app) {}

  private:
    void OnOpen() override {
        const UserInfo user = ShownInfo(app_.file.get());
        for (const auto& [control, text] : kFields) SetText(control, user.*text);
        // The loop above has put only the first name into FirstName; the whole name replaces it,
        // so this must come after. Without a stored name that of the linked person is tried, and
        // then UserInfo_SetNone fills the text.
        std::u16string name = user.Name();
        if (name.empty() && app_.file) name = TakeNameOfSource(*app_.file);
        if (name.empty()) UserInfo_SetNone(name);
        SetText(FirstName, name);
    }

    std::u16string TakeNameOfSource(FamilyFile& file) const {
        const RecordNo source = UserInfo_GetSource(file);
        if (!source || !Ind_IsInUse(file, source)) return {};
        const std::u16string name = Ind_GetName(file, source).text;
        // The name found is also copied into the user's info, so merely opening the summary can
        // change the file. Where that isn't allowed, the name is only shown.
        if (!name.empty() && CanChange(app_)) {
            const UndoAction action(file, 0);
            UserInfo_CopyFromInd(file, source);
        }
        return name;
    }

    void OnClick(int id) override {
        // Asked before End, while the window is still there to own the questions. End follows
        // whatever the answers were, so Update leads to the form even when no person was chosen.
        if (id == UpdateButton && CanChange(app_)) AskForSource(*app_.file);
        if (id == UpdateButton || id == IDOK || id == IDCANCEL) End(id);
    }

    void AskForSource(FamilyFile& file) const {
        // With nobody in the file the question is left out and counts as a no.
        const bool is_in_file = Ind_GetCount(file) > 0 &&
                                MsgBox_StringId(window(), Text::AskWhoKeepsIt, MB_YESNO | MB_ICONQUESTION, {},
                                                {File_Title(file.path)}) == IDYES;
        RecordNo source = 0;
        if (is_in_file) {
            MsgBox_StringId(window(), Text::ChooseYourself, MB_OK | MB_ICONINFORMATION);
            source = IndIndex_Run(window(), file, {.selected = app_.individual, .can_go_to_family = false})
                         .individual;
            if (!source) return;
        } else if (!UserInfo_GetSource(file)) {
            // After a no, there is something to write only if a link to a person exists. It is
            // then set to 0 below, while the name and address stay as they are.
            return;
        }
        const UndoAction action(file, 0);
        if (source) UserInfo_CopyFromInd(file, source);
        UserInfo_SetSource(file, source);
    }

    AppState& app_;
};

}  // namespace

void UserInfo_ShowStatic(Window owner, AppState& app) {
    if (UserSummary(app).Run("VKWDlgUserStatic", owner) == UpdateButton) UserInfo_Edit(owner, app);
}

bool UserInfo_Edit(Window owner, AppState& app) {
    if (UserForm(app).Run("VKWDlgUserInfo", owner) != 1) return false;
    // Storing has also passed the new info to the group sheet, so one on show must be built anew.
    if (app.view_kind == GroupSheet) Window_SendMessage(app.view, VIEW_REBUILD);
    return true;
}
