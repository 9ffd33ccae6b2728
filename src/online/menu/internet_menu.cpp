/*
 * Builds the Internet menu and carries out its commands. Opening the popup and running a command
 * each load the items afresh from the settings, so the two are linked by nothing but the command
 * ids. While building, one test decides whether an item appears at all and another whether it is
 * grey; the second is repeated before an item is run. A command without an item is looked up in
 * the table of pages, then among the setup and information commands. Pages, programs and uploads
 * are reached through the online services, and a success may be followed by a query for a new
 * menu.
 */
#include "online/menu/internet_menu.h"

#include <utility>

#include "exchange/gedcom/export/export.h"
#include "online/menu/menu_items.h"
#include "online/service/browser_setup_dialog.h"
#include "online/service/service_settings.h"
#include "online/upload/upload.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/services/online.h"
#include "storage/file/preferences.h"
#include "storage/records/ind_record.h"
#include "texts/labels.h"
#include "texts/online.h"
#include "viewkit/command_ids.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/view/view_items.h"

namespace {

constexpr std::string_view kCategory = "Menu->Internet";
// Limits the heads of submenus that one opening of the menu adds.
constexpr int kMostSubmenus = 5;

// Commands that show a page: the one of their item, or the one with this key among the service's values.
constexpr struct Page {
    int command;
    const char* event;
    // Null only for commands that InetMenu_Load always supplies as fixed items; those never get as
    // far as the lookup by key in InetMenu_Execute.
    const char* key = nullptr;
} kPages[] = {
    {CommandGoOnline, "Go Online"},
    {CommandOnlineLibrary, "Online Library", "Page_Library"},
    {CommandContactContributor, "CMV Contact"},
    {CommandFindOnline, "Find Individual"},
    {CommandOrderDiscs, "Order CD"},
    {CommandWriteToRelative, "Letters Relative/Agency"},
    {CommandWriteToAgency, "Letters Relative/Agency"},
    {CommandPortal, "Genealogy Portal", "Page_Portal"},
    {CommandArticles, "Genealogy Articles", "Page_Articles"},
    {CommandMessageBoards, "Genealogy Message Boards", "Page_MessageBoards"},
    {CommandLinks, "Linkscout", "Page_Links"},
    {CommandHomePages, "Home pages", "Page_HomePages"},
    {CommandWebSite, "Vinesleuth Web Site", "Page_Vinesleuth"},
    {CommandSupport, "Technical Support", "Page_Support"},
};

// Null for a command outside the table. RunItem and AppendPage use the result unchecked, so a new
// fixed item that shows a page needs an entry here too.
const Page* FindPage(int command) {
    const auto page = std::ranges::find(kPages, command, &Page::command);
    return page == std::end(kPages) ? nullptr : page;
}

bool IsCustom(int command) { return command >= CommandFirstAddress && command <= CommandLastAddress; }

// ---- building ----

bool IsEnabled(const AppState& app, const InetMenuItem& item) {
    const FamilyFile* file = app.file.get();
    const bool has_people = file && !app.archive_mode && Ind_GetCount(*file) > 0,
               installed = Online_IsInstalled();
    // These commands are decided by the state of the program alone; the InetGreyed flag of the
    // settings doesn't reach them.
    switch (item.command) {
        // Stays enabled without a web service, because ShowPage then leads to Browser Setup.
        case CommandGoOnline: return true;
        case CommandInetContribute:
            // A read-only file can be contributed only if it is privatized.
            return installed && has_people && !ViewMgr_GetShownItem(app) &&
                   (!file->IsReadOnly() || DBPrefsIsPrivatized(file));
        case CommandInetPublish:
            // Command 0 marks a kind of view that has nothing to publish.
            return installed && has_people && InetMenu_PublishingOf(app.view_kind).command;
    }
    if (item.Is(InetGreyed)) return false;
    if (!IsCustom(item.command)) return installed || item.Is(InetRunsProgram);
    // No family file, or an archive's, is nothing to hand to a program.
    return installed &&
           !(item.Is(InetRunsProgram) && item.Is(InetWantsGedcom) && (!file || app.archive_mode));
}

// An item normally needs an address to appear. Separators, submenu heads and the commands listed
// in without_address do without: a custom entry with only a text vanishes, while Publish stays,
// since it leads to another command of the main window.
bool IsLeftOut(const InetMenuItem& item) {
    constexpr int services[] = {CommandInetContribute, CommandContactContributor, CommandInetPublish,
                                CommandWriteToRelative, CommandWriteToAgency};
    constexpr int without_address[] = {CommandGoOnline, CommandInetContribute, CommandInetPublish};
    if (!Online_HasServices() && std::ranges::count(services, item.command)) return true;
    if (IsCustom(item.command) && Vkw_Edition() == EditionViewer) return true;
    if (item.Is(InetSeparator) || item.Is(InetOpensSubmenu) ||
        std::ranges::count(without_address, item.command))
        return false;
    return item.address.empty();
}

// A separator has the id 0, so none is added straight after another. Callers needn't check whether
// the items between two separators were left out.
void AppendSeparator(Menu popup) {
    if (GetMenuItemId(popup, GetMenuItemCount(popup) - 1) != 0) AppendMenu(popup, MF_SEPARATOR, 0);
}

void AppendItems(const AppState& app, Menu popup) {
    Menu submenu = nullptr;
    int submenus = 0;
    bool in_custom = false;
    for (const InetMenuItem& item : InetMenu_Load(app.view_kind)) {
        if (IsLeftOut(item)) continue;
        const unsigned state = IsEnabled(app, item) ? MF_ENABLED : MF_GRAYED;
        if (!IsCustom(item.command)) {
            AppendMenu(popup, state, item.command, item.text);
            continue;
        }
        // Happens once, before the first custom item that is really shown, to divide the user's
        // items from the fixed ones.
        if (!std::exchange(in_custom, true)) AppendSeparator(popup);
        if (item.Is(InetOpensSubmenu)) {
            // From the sixth head on nothing is created and `submenu` keeps its value, so the
            // items that follow such a head join the fifth submenu. An item marked InetInSubmenu
            // before any head finds a null menu and is dropped.
            if (++submenus <= kMostSubmenus)
                AppendMenu(popup, MF_POPUP | state, submenu = CreatePopupMenu(), item.text);
        } else if (const Menu to = item.Is(InetInSubmenu) ? submenu : popup) {
            item.Is(InetSeparator) ? AppendSeparator(to)
                                   : void(AppendMenu(to, state, item.command, item.text));
        }
    }
}

// Takes only commands whose entry in kPages has a key. Without a value for that key the item is
// left out, not greyed.
void AppendPage(Menu popup, int command, int text) {
    if (Online_Value(FindPage(command)->key).empty()) return;
    // Only the library is greyed without a web service; Support stays enabled.
    const bool grey = command == CommandOnlineLibrary && !Online_IsInstalled();
    AppendMenu(popup, grey ? MF_GRAYED : MF_ENABLED, command, String_Load(text));
}

// ---- carrying out ----

void InetMenu_RunProgram(const AppState& app, const InetMenuItem& item) {
    // For a program the address is a path on this computer. It is tested before any export is
    // made.
    if (!File_Exists(item.address)) {
        MsgBox_StringId(app.main_window, Text::NoProgram, MB_ICONEXCLAMATION, {}, {ToUtf16(item.address)});
        return;
    }
    // The path stays empty for a program that wants no family data.
    const std::string gedcom = item.Is(InetWantsGedcom) ? File_GetTempFileName("VKW") : "";
    try {
        if (item.Is(InetWantsGedcom))
            Ged_ExportToPath(*app.file, gedcom, FIELDCODE_NONE, GedDestination::Vinekeep, false);
        // A true result returns before the removal below, so the exported file remains for the
        // program. A false result or a swallowed error goes on to remove it.
        if (Upload_RunSubmitter(app.main_window, item.address, gedcom, gedcom)) return;
    } catch (const ProgramError& error) {
        // The family file was only read.
        if (ErrorLevel(error.code()) > LevelClosesFile) throw;
    }
    File_RemoveTempFile(gedcom);
}

// Does nothing unless the setting is on. The upload carries no file: its path is empty and its
// kind says what is wanted.
void AskForNewMenu() {
    if (Ini_GetBool(Label(Name::OptionsSection), "InternetMenuQuery", false))
        Upload_File({}, UploadMenuQuery);
}

// A missing host leads to Browser Setup only for Go Online, and a missing browser only in
// EditionSleuth; other failures are reported. After the setup the page isn't tried again, so the
// user has to repeat the command.
void ShowPage(Window owner, int command, const std::string& address) {
    const OnlineStatus status = Online_Execute(address);
    if (status == OnlineDone) return AskForNewMenu();
    if ((status == OnlineNoHost && command == CommandGoOnline) ||
        (status == OnlineNoBrowser && Vkw_Edition() == EditionSleuth))
        BrowserSetup_Run(owner);
    else
        Online_ReportError(owner, status);
}

void RunItem(AppState& app, const InetMenuItem& item) {
    const Window main = app.main_window;
    // The command may come from a toolbar or another menu, where nothing was greyed, so the state
    // is tested again.
    if (!IsEnabled(app, item)) return void(Online_RequireHost(main));
    if (item.command == CommandInetContribute) {
        Telemetry(kCategory, "Contribute CMV");
        // Cleared first, or an earlier contribution would count as this one. Window_SendMessage
        // comes back when the command has been handled, and the flag then tells whether anything
        // was submitted.
        Online_SetSubmittedOnline(false);
        Window_SendMessage(main, WM_COMMAND, CommandContributeOnline);
        if (Online_SubmittedOnline()) AskForNewMenu();
    } else if (item.command == CommandInetPublish) {
        const InetPublishing publishing = InetMenu_PublishingOf(app.view_kind);
        Telemetry(kCategory, publishing.event);
        // IsEnabled has ruled out command 0 for this kind of view.
        Window_SendMessage(main, WM_COMMAND, publishing.command);
        AskForNewMenu();
    } else if (IsCustom(item.command)) {
        Telemetry(kCategory, ToUtf8(item.text));
        item.Is(InetRunsProgram) ? InetMenu_RunProgram(app, item)
                                 : ShowPage(main, item.command, item.address);
    } else {
        Telemetry(kCategory, FindPage(item.command)->event);
        // In this edition the search page comes from the service's values and replaces the address
        // of the item, even one from the settings.
        const bool has_own_search = item.command == CommandFindOnline && Vkw_Edition() == EditionSleuth;
        ShowPage(main, item.command, has_own_search ? Online_Value("Page_VinesleuthFind") : item.address);
    }
}

}  // namespace

// Each id from CommandGoOnline to CommandAboutInternet counts as this menu's, so no foreign
// command may be numbered between them.
bool InetMenu_HasCommand(int command) {
    return command == CommandOnline || command == CommandOnlineLibrary ||
           (command >= CommandGoOnline && command <= CommandAboutInternet);
}

// Runs for every popup that opens. One that holds custom commands but isn't the Internet popup is
// a submenu already filled by its parent: it returns true and stays as it is.
bool InetMenu_Build(const AppState& app, Menu popup, const std::function<bool(int command)>& can_run) {
    // A submenu of the user's own items was made when the menu opened.
    for (int i = 0; i < GetMenuItemCount(popup); ++i)
        if (Menu_GetPopupKey(popup) != PopupInternet && IsCustom(GetMenuItemId(popup, i))) return true;
    if (Menu_GetPopupKey(popup) != PopupInternet) return false;

    while (GetMenuItemCount(popup) > 0) DeleteMenu(popup, 0, MF_BYPOSITION);
    // The popup is empty now. DeleteMenu has also destroyed the submenus of the last opening, so
    // they don't pile up.
    AppendItems(app, popup);
    // IsEnabled knows only the kind of view; whether the main window would take the command now is
    // asked here. If Publish was left out, there is no such item and nothing changes.
    if (!can_run(InetMenu_PublishingOf(app.view_kind).command))
        EnableMenuItem(popup, CommandInetPublish, MF_BYCOMMAND | MF_GRAYED);
    AppendSeparator(popup);
    AppendPage(popup, CommandOnlineLibrary, Text::Library);
    // Without a library item the last entry is still the separator from above, and no second one
    // is added.
    AppendSeparator(popup);
    AppendMenu(popup, MF_ENABLED, CommandBrowserSetup, String_Load(Text::BrowserSetupItem));
    AppendPage(popup, CommandSupport, Text::Support);
    AppendMenu(popup, MF_ENABLED, CommandAboutInternet, String_Load(Text::AboutItem));
    return true;
}

void InetMenu_Execute(AppState& app, int command) {
    if (command == CommandOnline) command = CommandGoOnline;
    const std::vector<InetMenuItem> items = InetMenu_Load(app.view_kind);
    // Items come before kPages, because the settings may have given them another address.
    if (const auto item = std::ranges::find(items, command, &InetMenuItem::command); item != items.end()) {
        RunItem(app, *item);
    } else if (const Page* page = FindPage(command)) {
        Telemetry(kCategory, page->event);
        ShowPage(app.main_window, command, Online_Value(page->key));
    } else if (command == CommandBrowserSetup) {
        Telemetry(kCategory, "Browser Setup");
        BrowserSetup_Run(app.main_window);
    } else if (command == CommandAboutInternet) {
        MsgBox_Warning(app.main_window, Text::About);
    }
}

void InetMenu_NotifyNew(Window main_window) {
    if (!Ini_GetBool(Label(Name::InetMenuSection), "InternetMenuNew", false)) return;
    // Cleared before the message appears, so it isn't repeated even if the program ends while the
    // box is open.
    Ini_PutBool(Label(Name::InetMenuSection), "InternetMenuNew", false);
    MsgBox_StringId(main_window, Text::MenuIsNew, MB_OK | MB_SYSTEMMODAL);
}

// The number is appended to the address as it is: disc 12 adds "12" to the value of CGI_OrderCD.
OnlineStatus InetMenu_OpenCdPage(std::uint32_t disc) {
    return Online_Execute(disc ? Online_Value("CGI_OrderCD") + std::to_string(disc)
                               : Online_Value("CGI_BrowseCD"));
}
