/*
 * Shows a form filled from the family file's stored user and hands back what was typed once it
 * passes the checks. One table ties the edit fields to the members of UserInfo, and both filling
 * and reading walk it. OK trims the texts and looks for the first fault, which keeps the dialog
 * open with the focus on the field to mend. Without a fault, a package that stays off the network
 * gets its folder settled before the dialog ends. Only then is the user stored in the family file,
 * if that can be changed.
 */
#include "online/contribution/contributor_dialog.h"

#include "online/upload/consent.h"
#include "platform/base/dates/date.h"
#include "platform/base/files/files.h"
#include "platform/ui/controls/controls.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "texts/online.h"
#include "texts/shared.h"
#include "viewkit/dialogs/dialog_object.h"

namespace {

constexpr int kLongestText = 511;

enum Control {
    FirstDrive = 201,
    SecondDrive = 202,
    OwnFolder = 203,
    FirstName = 1012,
    Address = 1014,
    SecondLine = 1015,
    Phone = 1018,
    Date = 1020,
    MiddleName = 1022,
    LastName = 1024,
    City = 1026,
    State = 1028,
    Zip = 1030,
    Country = 1032,
    Email = 1034,
};

// A field added here is filled, limited and read without more code, but a check on it must still
// be written into FirstFault.
constexpr std::pair<Control, std::u16string UserInfo::*> kFields[] = {
    {FirstName, &UserInfo::first},     {MiddleName, &UserInfo::middle},
    {LastName, &UserInfo::last},       {Address, &UserInfo::address1},
    {SecondLine, &UserInfo::address2}, {City, &UserInfo::city},
    {State, &UserInfo::state},         {Zip, &UserInfo::zip},
    {Country, &UserInfo::country},     {Phone, &UserInfo::phone},
    {Date, &UserInfo::date},           {Email, &UserInfo::email}};

struct Fault {
    Control field;
    int text;
};

// Stricter than for the user's own use: the collection's keepers write to this address.
bool IsWholeZip(std::u16string zip) {
    // "12345-6789" has ten characters with the hyphen at index 5, and loses it before the digits
    // are checked. Nine digits without the hyphen are refused by their length, as is a
    // ten-character text with anything else at index 5.
    if (zip.size() == 10 && zip[5] == u'-')
        zip.erase(5, 1);
    else if (zip.size() != 5)
        return false;
    return zip.find_first_not_of(u"0123456789") == zip.npos;
}

// Returns one fault at a time, in a fixed order, so the user is led from field to field. State and
// zip are demanded only when the country equals the default one.
std::optional<Fault> FirstFault(UserInfo& user) {
    if (user.first.empty()) return Fault{FirstName, Text::ContributorNameMissing};
    if (user.last.empty()) return Fault{LastName, Text::ContributorNameMissing};
    if (user.address1.empty()) return Fault{Address, Text::ContributorAddressMissing};
    if (user.city.empty()) return Fault{City, Text::ContributorAddressMissing};
    const bool is_at_home = user.country == UserInfo_DefaultCountry();
    if (is_at_home && user.state.empty()) return Fault{State, Text::ContributorAddressMissing};
    // Checked once but used in two places: a fault in the state is told before any in the zip, one
    // in the phone or email after it. The value of the fault doubles as the number of its message.
    const UserInfoFault fault = UserInfo_Check(user);
    const int text = static_cast<int>(fault);
    if (fault == UserInfoFault::State) return Fault{State, text};
    if (is_at_home && user.zip.empty()) return Fault{Zip, Text::ContributorAddressMissing};
    if (is_at_home && !IsWholeZip(user.zip)) return Fault{Zip, static_cast<int>(UserInfoFault::Zip)};
    if (fault == UserInfoFault::None) return {};
    return Fault{fault == UserInfoFault::Email ? Email : Phone, text};
}

std::u16string Trimmed(std::u16string text) {
    // For an empty text or one of blanks only, the search gives npos, and npos + 1 wraps to 0, so
    // everything is erased. Only spaces are cut, not tabs.
    text.erase(text.find_last_not_of(u' ') + 1);
    return text.erase(0, text.find_first_not_of(u' '));
}

class ContributorDialog : public DialogObject {
  public:
    ContributorDialog(const FamilyFile& file, const std::string& path, bool online)
        : file_(file), own_folder_(File_Split(path).folder), online_(online) {}

    // Overwritten at each press of OK, even when a fault is found, so it counts only after Run has
    // returned IDOK.
    Contributor answer;

  private:
    void OnOpen() override {
        UserInfo user = UserInfo_Load(file_);
        // Today's date replaces whatever date was stored with the user.
        user.date = DateToString(&file_, DateSystem());
        if (user.country.empty()) user.country = UserInfo_DefaultCountry();
        for (const auto& [id, text] : kFields) {
            Edit_SetLimit(Item(id), kLongestText);
            if (!UserInfo_IsNone(user.*text)) SetText(id, user.*text);
        }
        if (online_)
            SetText(ConsentControl, Consent_Text(Sent::FamilyFile, DBPrefsIsPrivatized(&file_)));
        else
            OfferDestinations();
    }

    void OfferDestinations() {
        // Stops at the second removable drive. The position in drives_ matches the control: index
        // 0 belongs to FirstDrive (201), index 1 to SecondDrive (202).
        for (char letter = 'A'; letter < 'A' + Drive_NumInSystem() && drives_.size() < 2; ++letter) {
            if (Drive_GetType(letter) != DriveRemovable) continue;
            SetText(FirstDrive + static_cast<int>(drives_.size()),
                    Text_Format(String_Load(Text::RemovableDrive), {std::u16string(1, letter)}));
            drives_.push_back(Drive_Folder(letter));
        }
        constexpr std::size_t room = 48;  // the folder's end says most
        const std::u16string folder = ToUtf16(own_folder_);
        // A folder of 60 characters shows as an ellipsis and its last 48. Each "&" is doubled,
        // since a control would take a single one as the mark of a shortcut key. The doubling
        // comes after the cut and doesn't count against the room.
        std::u16string shown = folder.size() > room ? u"\u2026" : u"";
        for (const char16_t c : folder.substr(folder.size() - std::min(folder.size(), room)))
            shown.append(c == u'&' ? 2 : 1, c);
        // The control's own text is the pattern, and it is overwritten here, so this works only
        // once for each dialog.
        SetText(OwnFolder, Text_Format(Text(OwnFolder), {shown}));
        Enable({FirstDrive}, drives_.size() > 0);
        Enable({SecondDrive}, drives_.size() > 1);
        SetOn(drives_.empty() ? OwnFolder : FirstDrive, true);
    }

    void OnClick(int id) override {
        if (id == IDCANCEL) End(id);
        if (id != IDOK) return;
        for (const auto& [field, text] : kFields) answer.user.*text = Trimmed(Text(field));
        const std::optional<Fault> fault = FirstFault(answer.user);
        // The check was given the user to change, so the field is set again to agree with the
        // answer.
        SetText(State, answer.user.state);
        if (fault) {
            MsgBox_StringId(window(), fault->text, MB_ICONSTOP);
            return Focus(fault->field);
        }
        if (!online_) TakeDestination();
        End(id);
    }

    void TakeDestination() {
        answer.on_removable = !IsOn(OwnFolder);
        // The bool serves as the index: false takes the first drive's folder, true the second's.
        answer.folder = answer.on_removable ? drives_.at(IsOn(SecondDrive)) : own_folder_;
        if (!answer.on_removable) MsgBox_Warning(window(), Text::GoesToFolder);
    }

    const FamilyFile& file_;
    const std::string own_folder_;
    const bool online_;
    std::vector<std::string> drives_;  // their folders
};

}  // namespace

std::optional<Contributor> ContribDlg_Run(Window owner, FamilyFile& file, const std::string& path,
                                          bool online) {
    ContributorDialog dialog(file, path, online);
    if (dialog.Run(online ? "VkwDlgSubmitOnline" : ToUtf8(String_Load(Text::DisketteTemplate)), owner) !=
        IDOK)
        return {};
    // A read-only file keeps its old user. The caller still gets the typed one in the answer and
    // must pass that on.
    if (!file.IsReadOnly()) {
        Undo_BeginAction(file, 0);
        UserInfo_Store(file, dialog.answer.user);
    }
    return dialog.answer;
}
