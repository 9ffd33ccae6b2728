/*
 * Keeps the choices for the home page in a style of the family file, sends the chosen people as a
 * package, and publishes single charts and reports. People go through Package_Send, while a view
 * is built in a hidden window that is told to publish itself. Callers check the count before
 * sending, since sending doesn't check it again. Publishing a view switches the application's
 * current item and person for a while and puts them back afterwards.
 */
#include "online/home_page/home_page.h"

#include "online/contribution/package.h"
#include "online/service/web_pages.h"
#include "online/upload/upload_kinds.h"
#include "online/upload/view_upload.h"
#include "platform/base/errors/error.h"
#include "platform/ui/dialogs/msgbox.h"
#include "search/include/people_choice.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "texts/online.h"
#include "texts/shared.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_items.h"
#include "viewkit/view/view_services.h"

namespace {

RecordNo StyleOf(const FamilyFile& file) { return Style_GetPermanent(file, PermPublishingCenter); }

std::u16string HomePage_ViewKindName(const AppState& app, int kind) {
    const int slot = View_StyleIndexOfType(kind);
    // The title is cut before a suffix is added, so the suffix that tells the two kinship views
    // apart is not lost.
    std::u16string name = ViewMgr_GetViewName(*app.file, app.individual, slot).substr(0, BookMaxTitle);
    // These two would be called alike.
    if (slot == PermKinship) name += String_Load(Text::WithAllColumns);
    if (slot == PermKinshipOnly) name += String_Load(Text::RelationshipsOnly);
    return name;
}

// True: it was sent.
bool BuildAndSend(Window owner, AppState& app, int kind) {
    // The hidden view lives until the function returns. The message is sent, not posted, so its
    // window still exists while it publishes and its answer can be used.
    const HiddenView hidden(kind, app);
    if (hidden.get() && !hidden.get()->empty)
        return Window_SendMessage(hidden.get()->window, VIEW_PUBLISH) != 0;
    MsgBox_Warning(owner, Text::NothingToSend);
    return false;
}

}  // namespace

HomePageOptions HomePage_LoadOptions(FamilyFile& file) {
    const auto value = [&](StyleKey key) { return Style_GetValue(file, StyleOf(file), key); };
    // Before the first store the style holds no list group, and the chosen people are then empty.
    const bool stored = Group_IsList(value(Opt::ChosenGroup));
    return {.everybody = value(Opt::Group) == GroupEveryone,
            .chosen = stored ? Group_ListMembers(file, value(Opt::ChosenGroup)) : std::vector<RecordNo>(),
            .hide_living = value(Opt::Privatize) != 0,
            .open_page = value(Opt::HomePageOption) != 0};
}

void HomePage_StoreOptions(FamilyFile& file, const HomePageOptions& options) {
    if (file.IsReadOnly()) return;
    const UndoAction action(file, 0);
    const RecordNo style = StyleOf(file);
    GroupNo group = Style_GetValue(file, style, Opt::ChosenGroup);
    // The list is created once and used again by later stores. The new number is also assigned to
    // group, which the lines below need.
    if (!Group_IsList(group)) Style_SetValue(file, style, Opt::ChosenGroup, group = Group_CreateList(file));
    // Stored even when everybody is to be on the page, so the user's selection is still there when
    // he goes back to it.
    Group_SetMembers(file, group, options.chosen);
    Style_SetValue(file, style, Opt::Group, options.everybody ? GroupEveryone : group);
    Style_SetValue(file, style, Opt::Privatize, options.hide_living);
    Style_SetValue(file, style, Opt::HomePageOption, options.open_page);
}

std::uint32_t HomePage_Count(const FamilyFile& file, const HomePageOptions& options) {
    return options.everybody ? Ind_GetCount(file) : static_cast<std::uint32_t>(options.chosen.size());
}

bool HomePage_CheckCount(Window owner, std::uint32_t people) {
    if (people == 0) MsgBox_Warning(owner, Text::NobodyIsSelected);
    if (people > HomePageMostPeople)
        MsgBox_StringId(owner, Text::HomePageIsFull, MB_ICONEXCLAMATION, {},
                        {static_cast<long long>(HomePageMostPeople)});
    // From 1 to 2000 people pass; 0 and 2001 are both refused, each with its own message above.
    return people > 0 && people <= HomePageMostPeople;
}

bool HomePage_Send(Window owner, FamilyFile& file, const HomePageOptions& options) {
    HomePagePeople people{.hide_living = options.hide_living};
    // Left unset, chosen means everybody. An empty list would mean nobody, which is why
    // HomePage_CheckCount has to come first.
    if (!options.everybody) people.chosen = options.chosen;
    return Package_Send(owner, file, {.home_page = people}, UploadHomePage);
}

void HomePage_OpenPage(Window owner) { Online_ShowPage(owner, "Page_OwnHomePage"); }

std::vector<HomePageView> HomePage_ListViews(const AppState& app) {
    const FamilyFile& file = *app.file;
    std::vector<HomePageView> views;
    if (const RecordNo saved = Book_GetSavedViews(file))
        for (const BookItem& item : Book_GetItems(file, saved))
            views.push_back({Book_GetItemTitle(file, item) + u'*',
                             BookKind_GetViewKind(Book_GetItemKind(file, item)), item});
    // Relies on the publishable kinds lying between these two values. The two LDS reports are
    // listed only when the file uses the LDS layout.
    for (int kind = FamilyPage; kind <= PublishingCenter; ++kind) {
        const bool is_lds = kind == LdsOrdinancesReport || kind == LdsSealingReport;
        if (View_IsPublishable(kind) && (!is_lds || DBPrefsIsLdsLayout(&file)))
            views.push_back({HomePage_ViewKindName(app, kind), kind});
    }
    // This is for the saved views, which were added without a check; the kinds from the loop have
    // passed it already.
    std::erase_if(views, [](const HomePageView& view) { return !View_IsPublishable(view.kind); });
    return views;
}

bool HomePage_PublishView(Window owner, AppState& app, const HomePageView& view) {
    const auto& check_person = View_Services().check_item_person;
    // The check is optional and may be unset. A refusal returns before the current item or person
    // has been touched.
    if (view.item && check_person && !check_person(app, view.item)) return false;
    // Loading and activating a saved item can change the current person and marriage, so both are
    // remembered first.
    const BookPeople current{app.individual, app.marriage};
    bool sent = false;
    int failure = 0;
    try {
        if (view.item) {
            ViewMgr_LoadItem(*app.file, view.item);
            ViewMgr_ActivateItem(app, view.item);
        }
        sent = BuildAndSend(owner, app, view.kind);
    } catch (const ProgramError& error) {
        // Only the code is kept, so that the clean-up below runs after success and failure alike.
        // A lesser error ends as false, because sent was not yet set.
        failure = error.code();
    }
    // An error that closes the file leaves the item alone, since closing it would work on that
    // file. The error is raised again only after the current person has been restored.
    const bool is_grave = failure && ErrorLevel(failure) >= LevelClosesFile;
    if (view.item && !is_grave) ViewMgr_CloseItem(app);
    Main_SetCurrent(app, current.individual, current.marriage);
    if (is_grave) ErrorLongJmp(failure);
    return sent;
}
