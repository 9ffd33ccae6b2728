/*
 * Hands a family file over as a contribution, either sent online or written as a package to a
 * folder. Contrib_Submit closes the shown item and chooses between the open file and, for a
 * privatized copy, the original at the given path. Submit then settles the way, has the terms
 * accepted and the contributor entered, and calls Package_Send or LeaveOnDisk. Its result is true
 * only for a contribution that was sent; a package on disk answers false.
 */
#include "online/contribution/contribution.h"

#include "online/contribution/package.h"
#include "online/service/service_settings.h"
#include "online/service/web_pages.h"
#include "online/upload/upload_kinds.h"
#include "pictures/objects/open_objects.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/resource_file.h"
#include "platform/base/settings/settings.h"
#include "storage/file/lifecycle.h"
#include "storage/file/preferences.h"
#include "texts/labels.h"
#include "texts/online.h"
#include "texts/shared.h"
#include "viewkit/dialogs/dialog_object.h"
#include "viewkit/dialogs/text_viewer.h"
#include "viewkit/view/view_items.h"
#include "viewkit/view/view_services.h"

namespace {

constexpr const char* kHintSetting = "CMVSubmitHint";
// In resources/data
constexpr const char *kTerms = "contribution_terms.txt", *kDoneOnDisk = "contribution_on_disk.txt",
                     *kDoneInFolder = "contribution_in_folder.txt";

class MethodDialog : public DialogObject {
  public:
    static constexpr int DisketteButton = 2101, OnlineButton = 2102;

  private:
    void OnOpen() override { Focus(OnlineButton); }
    // Each button ends the dialog with its own id, so Cancel returns something that is neither
    // method.
    void OnClick(int id) override { End(id); }
};

class HintDialog : public DialogObject {
  public:
    static constexpr int YesButton = 2111;
    explicit HintDialog(std::uint32_t people) : people_(people) {}

  private:
    static constexpr int CountText = 2113, NoMoreBox = 2118;

    void OnOpen() override {
        SetText(CountText, Text_Format(String_Load(Text::Hint), {static_cast<long long>(people_)}));
        Focus(YesButton);
    }

    void OnClick(int id) override {
        // Ticking the box is a click too, but must not close the dialog.
        if (id == NoMoreBox) return;
        // The box counts with whichever button closes the dialog, yes or no. Only false is written
        // here; an empty box leaves the setting as it is.
        if (IsOn(NoMoreBox)) Ini_PutBool(Label(Name::ProgramSection), kHintSetting, false);
        End(id);
    }

    const std::uint32_t people_;
};

int ShowText(Window owner, int title, const std::string& file, ViewerButtons buttons) {
    constexpr int columns = 74;
    // A resource that can't be read gives an empty text, and the viewer still opens.
    const std::u16string text = ToUtf16(Resource_ReadFile("data/" + file).value_or(""));
    return TextView_Show(owner, String_Load(title), Text_ReplaceTokens(text), columns, buttons);
}

// True when the path is free: nothing was there, or the user agreed to replace it and it could be
// deleted. No is the default button, so a hasty Enter keeps the old file.
bool Contrib_CheckPackagePath(Window owner, const std::string& path) {
    if (!File_Exists(path)) return true;
    if (MsgBox_StringId(owner, Text::AskReplaceContribution, MB_YESNO | MB_ICONEXCLAMATION | MB_DEFBUTTON2,
                        {}, {ToUtf16(path)}) != IDYES)
        return false;
    if (File_Delete(path)) return true;
    MsgBox_StringId(owner, Text::CantDelete, MB_ICONEXCLAMATION, {}, {ToUtf16(path)});
    return false;
}

void LeaveOnDisk(Window owner, FamilyFile& file, const Contributor& contributor) {
    if (!Ole_QueryCloseObjects(&file, owner)) return;
    // The two are simply joined, so the folder has to end with its separator.
    const std::string path = contributor.folder + PackageName;
    // The package is written only if the path is free. Declining to replace the old one ends in
    // the same message as a failed write.
    if (Contrib_CheckPackagePath(owner, path) && Package_Write(file, {.contributor = contributor.user}, path))
        ShowText(owner, Text::ContributionIsReady, contributor.on_removable ? kDoneOnDisk : kDoneInFolder,
                 ViewerButtons::Ok);
    else
        MsgBox_Warning(owner, Text::ContributionNotMade);
}

bool Submit(Window owner, FamilyFile& file, const std::string& path, ContribWay way) {
    // Ask starts out as not online. If the online part isn't installed there is nothing to choose,
    // and the way is the disk without a question.
    bool online = way != ContribWay::Ask;
    if (online && !Online_RequireHost(owner)) return false;
    if (!online && Online_IsInstalled()) {
        const int method = MethodDialog().Run("CMVMETHODDLG", owner);
        online = method == MethodDialog::OnlineButton;
        // Anything but the two methods, such as Cancel, ends it here.
        if (!online && method != MethodDialog::DisketteButton) return false;
    }
    Window_BringToTop(owner);
    const std::optional<Contributor> contributor = Contrib_AskContributor(owner, file, path, online);
    if (!contributor) return false;
    if (online)
        return Package_Send(owner, file, {.contributor = contributor->user},
                            way == ContribWay::ForPartner ? UploadForPartner : UploadContribution);
    LeaveOnDisk(owner, file, *contributor);
    return false;
}

// The user's own file, beside its private copy.
struct Original {
    // Covers the case that Submit throws: the file is still held then and is abandoned instead of
    // closed.
    ~Original() {
        if (file) Db_Abandon(*file);
    }
    std::unique_ptr<FamilyFile> file;
};

bool SubmitOriginal(Window owner, const std::string& path, ContribWay way) {
    // The user consents before the original is opened at all, with Cancel as the default.
    if (MsgBox_StringId(owner, Text::SendsOriginal, MB_OKCANCEL | MB_ICONEXCLAMATION | MB_DEFBUTTON2) != IDOK)
        return false;
    Original original;
    if (!Error_Try([&] { original.file = Db_Open(path); })) {
        MsgBox_Warning(owner, Text::OriginalIsGone);
        return false;
    }
    const bool sent = Submit(owner, *original.file, path, way);
    Db_Close(original.file);
    return sent;
}

}  // namespace

bool Contrib_Submit(AppState& app, const std::string& path, ContribWay way) {
    // The shown item must be closed first; if that is refused, nothing is submitted.
    if (!app.file || (ViewMgr_GetShownItem(app) && !View_Services().close_item(app))) return false;
    return DBPrefsIsPrivatized(app.file.get()) ? SubmitOriginal(app.main_window, path, way)
                                               : Submit(app.main_window, *app.file, path, way);
}

void Contrib_Offer(AppState& app, const std::string& path) {
    if (MsgBox_StringId(app.main_window, Text::ContributeToo, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) ==
        IDYES)
        Contrib_Submit(app, path, ContribWay::Online);
}

std::optional<Contributor> Contrib_AskContributor(Window owner, FamilyFile& file, const std::string& path,
                                                  bool online) {
    // Without a yes to the terms the contributor's dialog never opens, and the empty result makes
    // Submit stop.
    if (ShowText(owner, Text::TermsTitle, kTerms, ViewerButtons::YesNo) != IDYES) return {};
    return ContribDlg_Run(owner, file, path, online);
}

// Until the user says otherwise it comes where there is somebody to contribute to.
bool ContribHintDlg_Run(Window owner, std::uint32_t people) {
    // Only the value for a setting that was never written. Once the box in the dialog has stored
    // false, that counts and the hint stays away.
    const bool usual = Online_IsInstalled() && String_Load(Text::HintedByDefault) != u"0";
    return Ini_GetBool(Label(Name::ProgramSection), kHintSetting, usual) &&
           HintDialog(people).Run("CMVHINTDLG", owner) == HintDialog::YesButton;
}
