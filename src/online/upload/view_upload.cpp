/*
 * Sends the people of a chart, or of a chosen group, as a GEDCOM file. Both ways clear the marks
 * in the cache first, have the people marked and let the export go by IND_TEMP_1, except that
 * everybody goes without marks. ViewUpload_SendChosenPeople asks for consent itself;
 * ViewUpload_SendChart doesn't, so its caller has to ask before, for instance through
 * ViewUpload_Confirm.
 */
#include "online/upload/view_upload.h"

#include "exchange/gedcom/export/export.h"
#include "online/upload/consent.h"
#include "online/upload/upload.h"
#include "search/include/scope_dialogs.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "texts/labels.h"
#include "viewkit/view/view_registry.h"

namespace {

bool GoesAsGedcom(int view_kind) {
    constexpr int charts[] = {AncestorTree, DescendantTree, AncestorFan,  DescendantFan,
                              HourglassFan, HourglassTree,  VerticalTree, AllInOneTree};
    return std::ranges::count(charts, view_kind) > 0;
}

bool SendGedcom(const FamilyFile& file, FIELDCODE mark, const std::optional<std::u16string>& title) {
    // Stands when the export never reaches its callback, so that counts as not sent.
    UploadResult result = UploadFailed;
    Ged_ExportAndUpload(file, mark,
                        [&](const std::string& path) { result = Upload_Post(path, UploadGedcom, title); });
    return result == UploadDone;
}

}  // namespace

HiddenView::HiddenView(int kind, AppState& app) : view_(ViewKind_Register(kind, app, true)) {
    if (view_) window_ = ViewKind_Create(*view_);
}
// Runs before view_ is destroyed, so the window goes while its state still lives.
HiddenView::~HiddenView() { Window_Destroy(window_); }

std::u16string ViewUpload_ConsentText(const FamilyFile& file, int view_kind) {
    return Consent_Text(GoesAsGedcom(view_kind) ? Sent::Chart : Sent::Report, DBPrefsIsPrivatized(&file));
}

bool ViewUpload_Confirm(ViewState& view) {
    return Consent_Ask(view.window, Name::PublishViewTemplate,
                       ViewUpload_ConsentText(*view.owner->file, view.type));
}

bool ViewUpload_SendChart(ViewState& view, const std::u16string& title) {
    FamilyFile& file = *view.owner->file;
    Cache_ClearMarks(file);
    Window_SendMessage(view.window, VIEW_MARK_SELECTED, IND_TEMP_1);
    // Without a marked person nothing is exported.
    return Cache_GetMarkCount(file) > 0 && SendGedcom(file, IND_TEMP_1, title);
}

bool ViewUpload_SendChosenPeople(AppState& app) {
    FamilyFile& file = *app.file;
    Window_SendMessage(app.view, VIEW_MAKE_CURRENT);
    GroupNo group = GroupNone;
    // The hidden sheet lives only as long as this if, so only the group's number is carried out of
    // it.
    if (const HiddenView sheet(GroupSheet, app); sheet.get() && IndInc_RunScopeDialog(*sheet.get()))
        group = Style_GetValue(file, sheet.get()->style, Opt::Group);
    if (group == GroupNone) return false;

    const bool everybody = group == GroupEveryone;
    const std::uint32_t people = everybody ? Ind_GetCount(file) : Group_GetSize(file, group);
    if (!Consent_Ask(app.main_window, Name::ContributeTemplate,
                     Consent_Text(Sent::People, DBPrefsIsPrivatized(&file), people)))
        return false;
    // Only after the consent, so that a refusal leaves the marks as they were.
    Cache_ClearMarks(file);
    if (!everybody) Group_MarkMembers(file, group);
    return SendGedcom(file, everybody ? FIELDCODE_NONE : IND_TEMP_1, {});
}
