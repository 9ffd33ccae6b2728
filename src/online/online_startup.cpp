/*
 * Connects the online functions with the views, books, editors and pictures, which reach them
 * through tables of callbacks. Nothing is sent during startup: the entries are only filled in, and
 * run later when the user asks for something. It has to run before those parts use their tables.
 */
#include "online/online_startup.h"

#include "books/output/publish.h"
#include "editors/editor_services.h"
#include "online/contribution/contribution.h"
#include "online/contribution/package.h"
#include "online/home_page/publishing_center_view.h"
#include "online/menu/internet_menu.h"
#include "online/service/service_settings.h"
#include "online/upload/consent.h"
#include "online/upload/picture_title_dialog.h"
#include "online/upload/upload.h"
#include "online/upload/view_upload.h"
#include "storage/file/preferences.h"
#include "storage/styles/view_type.h"

namespace {

void SendBook(AppState& app, bool contribute) {
    FamilyFile& file = *app.file;
    PackageContents contents;
    if (contribute)
        if (const auto contributor = Contrib_AskContributor(app.main_window, file, file.path, true))
            contents.contributor = contributor->user;
    // The kind follows the contributor and not `contribute`: if none was given, the book goes out
    // as a plain UploadBook.
    Package_Send(app.main_window, file, contents, contents.contributor ? UploadContributedBook : UploadBook);
}

std::u16string DescribeBook(const AppState& app) {
    return Consent_Text(Sent::FamilyFile, DBPrefsIsPrivatized(app.file.get()));
}

}  // namespace

void Online_Startup() {
    ViewKind_SetMaker({PublishingCenter}, {.page = PubCenter_Create});

    ViewServices& views = View_Services();
    views.confirm_upload = ViewUpload_Confirm;
    views.upload = [](ViewState&, const std::string& path, int kind) {
        return Upload_File(path, kind) == UploadDone;
    };
    views.upload_people = ViewUpload_SendChart;
    views.order_disc = [](Window owner, std::uint32_t disc) {
        Online_ReportError(owner, InetMenu_OpenCdPage(disc));
    };

    Books_SetPublisher({.describe = DescribeBook, .send = SendBook});
    // Asked once, at the start; without services this entry isn't set.
    if (Online_HasServices()) Editor_Services().offer_contribution = ContribHintDlg_Run;

    PictureServices& pictures = Pic_Services();
    // The function itself is handed over, so a web service set up later counts without a restart.
    pictures.can_upload = Online_IsInstalled;
    pictures.describe_upload = UpPicDlg_Run;
    pictures.post_upload = [](Window, const std::string& path, const PictureUpload& upload) {
        Upload_Post(path, UploadPicture, upload.title, upload.description);
    };
}
