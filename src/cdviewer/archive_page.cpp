/*
 * Registers the maker of the archive view and opens the disc session, which CdView_Stop ends. The
 * page is a notice put together when the view is made, so it names the disc that was there at that
 * moment.
 */
#include "cdviewer/archive_page.h"

#include "cddb/cd_db.h"
#include "cddb/cd_disc.h"
#include "platform/base/resources/texts.h"
#include "storage/styles/view_type.h"
#include "texts/cdviewer.h"
#include "texts/labels.h"
#include "viewkit/frame/notice_page.h"

namespace {

ViewPage CdView_Create(int, AppState& app) {
    const std::optional<std::u16string> disc = CdDisc_CurrentId();
    Notice notice{
        String_Load(Text::ArchiveDiscsTitle),
        (disc ? Text_Format(String_Load(Text::DiscInDrive), {*disc}) : String_Load(Text::NoDiscInDrive)) +
            u"\n\n" + String_Load(Text::CantBeRead)};
    // The way back to the family page needs an open file.
    if (app.file) notice.choices.push_back({CommandFamilyPage, Name::FamilyPagePicture, Text::BackToFamily});
    return NoticePage_Create(app, notice);
}

}  // namespace

void CdView_Startup() {
    CdDisc_StartEngine();
    ViewKind_SetMaker({ArchiveView}, {.page = CdView_Create});
}

void CdView_Stop() { CdDisc_StopEngine(); }
