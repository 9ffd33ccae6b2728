/*
 * Ties each command number in one table to its needs, the function that carries it out, an
 * argument and a usage event. Main_FindCommand gets the row, Main_HasCommand tells whether
 * something stands behind it, and Main_CanRun then tests the row's needs bit by bit, through
 * AreMet and IsMet, against the present MainState. Rows with Show switch to the kind of view that
 * KindOf works out, rows with Owner go to a handler found by number, and rows with Forward go to
 * the active view. Show, Prefer and Owner rely on those checks having been made before they run.
 */
#include <algorithm>
#include <iterator>

#include "online/contribution/contribution.h"
#include "online/menu/internet_menu.h"
#include "online/service/service_settings.h"
#include "platform/base/system.h"
#include "platform/ui/windows/message.h"
#include "search/find/find_dialog.h"
#include "shell/commands/commands.h"
#include "shell/commands/online_commands.h"
#include "shell/commands/people_commands.h"
#include "shell/commands/show_commands.h"
#include "shell/files/append_commands.h"
#include "shell/files/file_chooser_dialog.h"
#include "shell/files/file_commands.h"
#include "shell/files/maintenance.h"
#include "shell/files/privatize.h"
#include "shell/help/about.h"
#include "shell/help/help_mode.h"
#include "shell/help/help_pages.h"
#include "shell/help/help_tools_dialog.h"
#include "shell/preferences/preferences.h"
#include "shell/preferences/user_info_dialog.h"
#include "shell/start/startup_file.h"
#include "shell/toolbar/toolbar_custom.h"
#include "shell/views/view_manager.h"
#include "shell/views/view_switch.h"
#include "storage/file/preferences.h"
#include "storage/records/ind_record.h"
#include "storage/styles/view_type.h"
#include "viewkit/command_handlers.h"
#include "viewkit/help/help.h"
#include "viewkit/view/view_registry.h"

namespace {

// Asks by WM_CLOSE, so that the main window's own procedure handles the closing and can still
// refuse it.
void Exit(const CommandCall& call) { Window_SendMessage(call.main.app.main_window, WM_CLOSE); }

int KindOf(const MainState& main, const Command& command);
// Looks the row up again by call.command and uses it at once, so it may only run for a command
// that has a row. The kind comes from KindOf and not from the argument column, because some
// commands show whichever kind was chosen last.
void Show(const CommandCall& call) {
    const int kind = KindOf(call.main, *Main_FindCommand(call.command));
    // The preparation can say no; then nothing is switched and the present view stays.
    if (kind == ScrapbookView && !Main_PrepareScrapbook(call)) return;
    // The question goes to the view that is still on the screen, so it has to be asked before
    // Main_ShowView brings up the table. The answer is kept in the app state, where it doesn't
    // depend on that view any more.
    if (kind == ScrapbookTable)
        call.main.app.scrapbook_of_marriage = Window_SendMessage(call.main.app.view, VIEW_SHOWS_FAMILY);
    if (kind == BooksView && !Main_PrepareBooks(call)) return;
    // Text items and slide shows are shown with history off, other kinds with history on.
    Main_ShowView(call.main, kind, {.history = kind != TextItemView && kind != SlideShow});
}
void BeginHelpMode(const CommandCall& call) { Help_Begin(call.main); }
void ShowUserInfo(const CommandCall& call) { UserInfo_ShowStatic(call.main.app.main_window, call.main.app); }

// A dialog of preferences; the view shows what the user changed in it.
template <bool (*Run)(Window, FamilyFile&)>
void Prefer(const CommandCall& call) {
    // Run gets the file by reference, so one must be open. The rows see to that through kPrefer:
    // its NeedsWritable isn't met without a file.
    AppState& app = call.main.app;
    // Posted, not sent: the view rebuilds from the message queue, after this command has returned.
    // When Run returns false no message goes out and the view keeps what it shows.
    if (Run(app.main_window, *app.file)) Window_PostMessage(app.view, VIEW_REBUILD);
}
// Can't be made from Prefer, since Pref_RunFactsPage takes the window alone and no file. The
// rebuild is asked for in the same way.
void PreferFactOrder(const CommandCall& call) {
    if (Pref_RunFactsPage(call.main.app.main_window)) Window_PostMessage(call.main.app.view, VIEW_REBUILD);
}
// A change is taken over by reading the settings into MainState again; unlike the other pages,
// this one posts no VIEW_REBUILD.
void PreferStartup(const CommandCall& call) {
    if (Pref_RunStartup(call.main.app.main_window)) Main_ReadSettings(call.main);
}
void PreferHelpTools(const CommandCall& call) { HelpTools_Run(call.main.app.main_window); }

// Carried out by the folder that owns it (viewkit/command_handlers.h).
void Owner(const CommandCall& call) { (*Command_FindHandler(call.command))(call.main.app); }

// Short names that keep the rows of the table narrow.
constexpr auto Forward = Main_ForwardCommand;
constexpr auto Choose = Main_ChooseFamilyFile;
// Unary plus turns the enumerator into the plain int that the argument column holds, so that a row
// can say +FilePurpose::Open instead of a whole cast.
constexpr int operator+(FilePurpose purpose) { return static_cast<int>(purpose); }
constexpr int operator+(ContribWay way) { return static_cast<int>(way); }

// Sums of needs that rows share. Every bit in a sum must be met, so adding a need to one of these
// constants tightens all rows that use it, and the constants built from it as well.
constexpr unsigned kPeople = NeedsView | NeedsPeople;
constexpr unsigned kChange = NeedsView | NeedsWritable;
// kChange brings the view and the writable file. NeedsPeople rules out an empty file, and NotOnMap
// turns these commands off while the map is shown.
constexpr unsigned kChangePeople = kChange | NeedsPeople | NotOnMap;
// Doesn't name NeedsView, since New, Open and Import don't ask for one. Append and Restore do, and
// add it in their own rows.
constexpr unsigned kSwitchFile = NeedsOwnFile | NeedsPlainView | NotAnArchiveEdition;
// Shared by all of File > Preferences except CommandPrivatize. That row asks for
// NeedsWritableOrPrivate instead, so that a file which is privatized already still passes when it
// can't be changed.
constexpr unsigned kPrefer = kChange | NotOnScrapbookTable | NotAnArchiveEdition;
constexpr unsigned kChangeBook = kChange | NeedsBooksWindow;
// NeedsHost ties these rows to the online part being installed. CommandContribute has its own sum
// without that need, so a missing online part doesn't turn it off.
constexpr unsigned kContributeOnline = kPeople | NeedsOwnFile | NotAnArchiveEdition | NeedsHost;
// For views built around somebody. A current person or a current marriage will do, so a function
// behind such a row can't count on having a person.
constexpr unsigned kTree = NeedsView | NeedsCurrent;

// Categories of usage events that several rows repeat. Rows may share a function and differ in the
// argument: CommandCheckFile and CommandRepairFile both run Main_CheckFile, the first with false
// and the second with true, and only the second needs a writable file.
constexpr std::string_view kFile = "Menu->File", kPrefs = "File->Preferences";

// clang-format off
constexpr Command kCommands[] = {
    // File
    {CommandNew,                    kSwitchFile,               Choose, +FilePurpose::New, kFile, "New"},
    {CommandOpen,                   kSwitchFile,               Choose, +FilePurpose::Open, kFile, "Open"},
    {CommandBackup,                 kSwitchFile | kPeople | NeedsWritable,
                                    Main_BackupFile, 0, kFile, "Backup"},
    {CommandExport,                 kPeople | NeedsPlainView | NotAnArchiveEdition,
                                    Choose, +FilePurpose::Export, kFile, "Cpy/Exp Family File"},
    {CommandExportView,             kPeople | NeedsPlainView | NeedsPeopleView | NeedsFreeData,
                                    Choose, +FilePurpose::ExportView, kFile, "Cpy/Exp Ind. in Tree"},
    {CommandPrint,                  NeedsView,                 Forward},
    {CommandBatchPrint,             NeedsView | NeedsOwnFile,  Forward},
    {CommandPageSetup,              NeedsView,                 Forward},
    {CommandExit,                   NeedsNothing,              Exit, 0, kFile, "Exit"},
    {CommandOpenFirstFile,          NeedsNothing,
                                    Main_OpenStartupFile, 0, kFile, "Open(Default)"},
    {CommandContribute,             kSwitchFile | kPeople | NeedsWritableOrPrivate,
                                    Main_Contribute, +ContribWay::Ask, kFile, "Contribute to CMV"},
    {CommandContributeOnline,       kContributeOnline,
                                    Main_Contribute, +ContribWay::Online, kFile, "Contribute to CMV"},
    {CommandOfferContribution,      kContributeOnline | NeedsPlainView, Main_OfferContribution},
    {CommandPublishPeople,          kContributeOnline | NeedsFamilyPage | NeedsWritable, Main_PublishPeople},
    {CommandPublish,                NeedsView | NeedsOwnFile | NeedsHost, Forward},
    {CommandAppend,                 kSwitchFile | kChange | NeedsFamilyPage,
                                    Choose, +FilePurpose::Append, kFile, "Append"},
    {CommandRestore,                kSwitchFile | NeedsView,
                                    Choose, +FilePurpose::Restore, kFile, "Restore"},
    {CommandSaveView,               kChange | NeedsPeople | NeedsSavableView, Main_SaveView, false},
    {CommandSaveViewAs,             kChange | NeedsPeople | NeedsSavableView, Main_SaveView, true},
    {CommandImport,                 kSwitchFile,               Choose, +FilePurpose::Import, kFile, "Import"},

    // File > Preferences
    {CommandStartupPrefs,            kPrefer,
                                    PreferStartup, 0, kPrefs, "Startup"},
    {CommandLabelPrefs,              kPrefer,
                                    Prefer<Pref_RunLabels>, 0, kPrefs, "Labels"},
    {CommandDatePrefs,               kPrefer,
                                    Prefer<Pref_RunDates>, 0, kPrefs, "Dates & Measures"},
    {CommandTitlePrefs,              kPrefer,
                                    Prefer<Pref_RunTitles>, 0, kPrefs, "Titles"},
    {CommandPicturePrefs,            kPrefer,
                                    Prefer<Pref_RunPictures>, 0, kPrefs, "Pics/Obj"},
    {CommandFastfieldPrefs,         kPrefer,                   Owner, 0, kPrefs, "Fastfields"},
    {CommandNameSearchPrefs,         kPrefer,
                                    Prefer<Pref_RunKinseeker>, 0, kPrefs, "Kinseeker"},
    {CommandToolbarPrefs,            kPrefer,
                                    Toolbar_Customize, 0, kPrefs, "Toolbar"},
    {CommandErrorCheckPrefs,         kPrefer,
                                    Prefer<Pref_RunErrorChecking>, 0, kPrefs, "Error Checking"},
    {CommandHelpToolPrefs,           kPrefer,
                                    PreferHelpTools, 0, kPrefs, "Help Tools"},
    {CommandRefNumberPrefs,          kPrefer,
                                    Prefer<Pref_RunRefNumbers>, 0, kPrefs, "Ref Numbers"},
    {CommandSpellingPrefs,          kPrefer,                   Owner, 0, kPrefs, "Spellchk"},
    {CommandPrivatize,              kPeople | NeedsOwnFile | NeedsPlainView | NeedsWritableOrPrivate,
                                    Pref_RunPrivatize, 0, kPrefs, "Privatized Info"},
    {CommandFactsPagePrefs,          kPrefer,
                                    PreferFactOrder, 0, kPrefs, "Facts Page"},

    // Edit
    {CommandUndoAppend,             kChange | NeedsSafetyCopy, Main_UndoAppend},
    {CommandFind,                   kPeople | NeedsFindPage,   Owner},
    {CommandFindErrors,             kChange | NeedsPeople | NeedsErrorView, Owner},
    {CommandMasterSources,          kPeople,                   Owner},
    {CommandSpellCheck,             kChange | NeedsPeople,     Owner},
    {CommandNewToDo,                kChange | NeedsPeople,     Owner},
    {CommandCheckPlaces,            kChange | NeedsMap,        Forward},
    {CommandReplace,                kPeople,                   Owner},

    // View
    {CommandForward,                NeedsView | NeedsOwnFile | NeedsWayForward, Main_GoHistory, 1},
    {CommandBack,                   NeedsView | NeedsOwnFile | NeedsWayBack, Main_GoHistory, -1},
    {CommandIndex,                  kPeople,                   Main_ShowIndex},
    {CommandFamilyPage,             NeedsFile,                 Show, FamilyPage},
    {CommandAncestorTree,           kTree,                     Show, AncestorTree},
    {CommandDescendantTree,         kTree,                     Show, DescendantTree},
    {CommandOutlineTree,            kTree,                     Show, OutlineTree},
    {CommandKinshipReport,          kTree,                     Show, KinshipReport},
    {CommandCalendar,               kPeople,                   Show, CalendarView},
    {CommandGroupSheet,             NeedsView,                 Show, GroupSheet},  // or a blank form
    {CommandLastReport,             kPeople,                   Show, CustomReport},
    {CommandLabels,                 kPeople,                   Show, LabelsView},
    {CommandBooks,                  kPeople | NeedsOwnFile,    Show, BooksView},
    {CommandGenealogyReport,        kTree,                     Show, RegisterReport},
    {CommandScrapbookView,          kTree,                     Show, ScrapbookView},
    {CommandArchive,                NeedsView,                 Show, ArchiveView},
    {CommandRelationshipReport,     kTree,                     Show, RelationshipReport},
    {CommandDataErrorsReport,       kPeople,                   Show, DataErrorsReport},
    {CommandMedicalReport,          kPeople,                   Show, MedicalReport},
    {CommandAddressReport,          kPeople,                   Show, AddressReport},
    {CommandBirthdayReport,         kPeople,                   Show, BirthdayReport},
    {CommandMarriageReport,         kPeople,                   Show, MarriageReport},
    {CommandParentageReport,        kPeople,                   Show, ParentageReport},
    {CommandLdsOrdinancesReport,    kPeople,                   Show, LdsOrdinancesReport},
    {CommandLdsSealingReport,       kPeople,                   Show, LdsSealingReport},
    {CommandDocumentedEvents,       kPeople,                   Show, DocumentedEventsReport},
    {CommandBibliography,           kPeople,                   Show, BibliographyReport},
    {CommandSearchResults,          kChange | NeedsPeople,     Show, KinseekerReport},
    {CommandBookIndex,              kTree | NeedsOwnFile,      Show, BookIndexView},
    {CommandBookContents,           kTree | NeedsOwnFile,      Show, BookContentsView},
    {CommandRegisterReport,         kTree,                     Show, RegisterReport},
    {CommandNgsReport,              kTree,                     Show, NgsReport},
    {CommandAhnentafelReport,       kTree,                     Show, AhnentafelReport},
    {CommandTextItem,               kTree | NeedsOwnFile,      Show, TextItemView},
    {CommandTimeline,               kPeople,                   Show, TimelineView},
    {CommandHourglassTree,          kTree,                     Show, HourglassTree},
    {CommandCustomReport,           kPeople,                   Show, CustomReport},
    {CommandAlternateFacts,         kPeople,                   Show, AlternateFactsReport},
    {CommandFactsPage,              kTree,                     Show, FactsPage},
    {CommandNotesPage,              kTree,                     Show, NotesPage},
    {CommandAddressPage,            kTree,                     Show, AddressPage},
    {CommandMedicalPage,            kTree,                     Show, MedicalPage},
    {CommandLineagePage,            kTree,                     Show, LineagePage},
    {CommandMarriageFactsPage,      kTree,                     Show, MarriageFactsPage},
    {CommandMarriageNotesPage,      kTree,                     Show, MarriageNotesPage},
    {CommandMoreIndividual,         kTree,                     Show, FactsPage},
    {CommandMoreMarriage,           kTree,                     Show, MarriageFactsPage},
    {CommandAncestorFan,            kTree,                     Show, AncestorFan},
    {CommandDescendantFan,          kTree,                     Show, DescendantFan},
    {CommandHourglassFan,           kTree,                     Show, HourglassFan},
    {CommandVerticalTree,           kTree,                     Show, VerticalTree},
    {CommandAllInOneTree,           kTree,                     Show, AllInOneTree},
    {CommandMap,                    kChange,                   Show, MapView},
    {CommandSearchCenter,           kChange | NeedsPeople,     Show, KinseekerCenter},
    {CommandJournal,                kChange | NeedsPeople,     Show, ResearchJournal},
    {CommandPublishingCenter,       NeedsView | NeedsOwnFile,  Show, PublishingCenter},
    {CommandLeaveScrapbookTable,    NeedsView,                 Forward},
    {CommandArchivePages,           NeedsView,                 Forward},
    {CommandScrapbookTable,         kTree,                     Show, ScrapbookTable},
    {CommandScrapbook,              kTree,                     Show, ScrapbookView},
    {CommandMarriageScrapbook,      kTree,                     Show, ScrapbookView},
    {CommandSlideShow,              kTree,                     Owner},
    {CommandSearchWizard,           kChange,                   Owner},

    // Picture
    {CommandPictureFromFile,        NeedsView,                 Main_InsertPicture},
    {CommandPictureFromCd,          NeedsView,                 Main_InsertPicture},
    {CommandPictureFromScanner,     NeedsView,                 Main_InsertPicture},
    {CommandInsertObject,           NeedsView,                 Main_InsertPicture},

    // People
    {CommandAddUnrelated,           kChange | NotOnMap,        Forward},
    {CommandInsertChild,            kChangePeople,             Forward},
    {CommandMoveChild,              kChangePeople,             Forward},
    {CommandDeletePerson,           kChangePeople,             Forward},
    {CommandDeleteSelected,         kChangePeople | NeedsPeopleView | NotOnKinship, Main_DeleteSelected},
    {CommandSortChildren,           kChangePeople,             Forward},
    // The page lets the user only look where nothing can be changed.
    {CommandOtherSpouses,           kPeople | NotOnMap,        Forward},
    {CommandOtherParents,           kPeople | NotOnMap,        Forward},
    {CommandMergeDuplicates,        kPeople | NeedsFamilyPage | NeedsOwnWritable, Main_MergeDuplicates},
    {CommandDetachChild,            kChangePeople,             Forward},
    {CommandDetachSpouse,           kChangePeople,             Forward},
    {CommandAttachChild,            kChangePeople,             Forward},
    {CommandAttachSpouse,           kChangePeople,             Forward},
    {CommandMergeTwo,               kChangePeople,             Forward},
    {CommandRelationshipCalculator, kPeople,                   Owner},
    {CommandSoundexCalculator,      kPeople,                   Owner},

    // Books
    {CommandSavedViews,             NeedsView | NeedsOwnFile | NeedsSavedViews, Main_ChooseSavedView},
    {CommandCloseItem,              NeedsView | NeedsShownItem, Main_CloseItem},
    {CommandNewBook,                kChange | NeedsPeople,     Owner},
    {CommandOpenBook,               kPeople | NeedsBook,       Owner},
    {CommandDeleteBook,             kChange | NeedsPeople | NeedsBook, Owner},
    {CommandPublishBook,            kPeople | NeedsHost,       Owner},
    {CommandBookProperties,         kChangeBook,               Forward},
    {CommandHeaderAndFooter,        kChangeBook,               Forward},
    {CommandAddBookItem,            kChangeBook,               Forward},
    {CommandEditBookItem,           kChangeBook,               Forward},
    {CommandItemProperties,         kChangeBook,               Forward},
    {CommandRemoveItem,             kChangeBook,               Forward},

    // Keys only: for whoever looks after a damaged file
    {CommandSortByLocale,           kChange,                   Main_SortByLocale, true},
    {CommandCheckIndexes,           NeedsView,                 Main_CheckIndexes},
    {CommandCheckCache,             NeedsNothing,              Main_CheckCache},
    {CommandExportReport,           NeedsView,                 Main_ExportReport},
    {CommandShowVersion,            NeedsView,                 Main_ShowFileInfo},
    {CommandCheckFile,              NeedsView,                 Main_CheckFile, false},
    {CommandClearCommonGroup,       kChange,                   Main_ClearCommonGroup},
    {CommandSortPlainly,            kChange,                   Main_SortByLocale, false},
    {CommandCountRelated,           NeedsView,                 Stats_ShowRelated},
    {CommandResetSearchReport,      kChange,                   Owner},
    {CommandDeleteSearchReport,     kChange,                   Owner},
    {CommandRepairFile,             kChange,                   Main_CheckFile, true},
    {CommandCompact,                NeedsView | NeedsOwnFile | NeedsPlainView, Main_CompactFile},

    // Internet: one row for all, since that menu greys its items by itself
    {CommandGoOnline,               NeedsNothing,              Main_RunInternetCommand},

    // Help
    {CommandHelpContents,            NeedsNothing,
                                    Help_ShowPages, HELP_CONTENTS, HelpCategory, "Contents"},
    {CommandHelpSearch,              NeedsNothing,
                                    Help_ShowPages, HELP_PARTIALKEY, HelpCategory, "Search"},
    {CommandHelpOnHelp,              NeedsNothing,
                                    Help_ShowPages, HELP_HELPONHELP, HelpCategory, "How to Use Help"},
    {CommandFileStatus,              NeedsNothing,
                                    FileStatus_Run, 0, HelpCategory, "Fam. File Status"},
    {CommandSystemInfo,              NeedsNothing,
                                    SysInfo_Run, 0, HelpCategory, "System Info"},
    {CommandAbout,                   NeedsNothing,
                                    About_Run, 0, HelpCategory, "About VKN"},
    {CommandHelpMode,               NeedsHelp,
                                    BeginHelpMode, 0, HelpCategory, "Help via Shift F1"},
    {CommandHowToGuide,              NeedsNothing,
                                    Help_ShowGuide, 0, HelpCategory, "Genealogy How To Guide"},
    {CommandUserInfo,                NotOnSearchReport,
                                    ShowUserInfo, 0, HelpCategory, "User Info"},
    {CommandBeginnersGuide,         kPeople | NeedsFamilyPage | NeedsOwnFile, Forward},
    {CommandHelpOnline,             NeedsHelp,                 Help_ShowOnlineTopic, 0, HelpCategory},
};
// clang-format on

bool ShowsChosenPeople(int kind) {
    // These kinds are what NeedsPeopleView means. A kind missing from the list can't offer
    // CommandExportView or CommandDeleteSelected, so a new chart or report that should have them
    // must be added here.
    constexpr int kinds[] = {AncestorTree,       DescendantTree, OutlineTree,   KinshipReport, CustomReport,
                             RelationshipReport, AncestorFan,    DescendantFan, HourglassFan,  HourglassTree,
                             TimelineView,       VerticalTree,   AllInOneTree};
    return std::ranges::find(kinds, kind) != std::end(kinds);
}

// Tests one single need. A sum of several flags matches no case and would count as not met, which
// is why AreMet takes the sums apart first.
bool IsMet(const MainState& main, CommandNeed need) {
    const AppState& app = main.app;
    const FamilyFile* file = app.file.get();
    switch (need) {
        case NeedsNothing: return true;
        case NeedsFile: return file;
        case NeedsView: return app.view;
        // An open file with nobody in it fails as well as no file at all.
        case NeedsPeople: return file && Ind_GetCount(*file) > 0;
        // One of the two is enough.
        case NeedsCurrent: return app.individual || app.marriage;
        case NeedsOwnFile: return !app.archive_mode;
        // Archive mode rules this out whatever the file itself says about being read-only.
        case NeedsWritable: return file && !file->IsReadOnly() && !app.archive_mode;
        // The privatized mark is asked for only when the file isn't writable, and then decides
        // alone. A read-only file thus passes if it is privatized.
        case NeedsWritableOrPrivate: return IsMet(main, NeedsWritable) || DBPrefsIsPrivatized(file);
        // In archive mode the file that counts is the one in main.own, not the one in app.file.
        // CommandMergeDuplicates can therefore pass there, while NeedsWritable is never met in
        // archive mode.
        case NeedsOwnWritable: {
            const FamilyFile* own = app.archive_mode ? main.own.file.get() : file;
            return own && !own->IsReadOnly();
        }
        case NeedsHost: return Online_IsInstalled();
        case NeedsSafetyCopy: return !main.safety_copy.empty();
        case NeedsFamilyPage: return app.view_kind == FamilyPage;
        case NeedsErrorView: return app.view_kind == FamilyPage || app.view_kind == KinseekerReport;
        case NeedsBooksWindow: return app.view_kind == BooksView;
        case NeedsPeopleView: return ShowsChosenPeople(app.view_kind);
        case NeedsPlainView: return ViewMgr_IsPlainView(main);
        case NeedsSavableView: return ViewMgr_CanSaveView(main);
        case NeedsSavedViews: return ViewMgr_HasSavedViews(main);
        // A count of 1 is not enough, a count of 2 is.
        case NeedsBook: return file && Book_Count(*file) > 1;  // the first holds the saved views
        case NeedsShownItem: return static_cast<bool>(ViewMgr_GetShownItem(app));
        case NeedsMap: return app.view_kind == MapView;
        case NotOnMap: return app.view_kind != MapView;
        // Takes back two kinds that ShowsChosenPeople lets through. CommandDeleteSelected names
        // both needs and so stays off on these reports, while CommandExportView names only
        // NeedsPeopleView and isn't held back by them.
        case NotOnKinship: return app.view_kind != KinshipReport && app.view_kind != RelationshipReport;
        // Looks at the edition alone: in the archive edition this isn't met, whichever file is
        // open.
        case NotAnArchiveEdition: return Vkw_Edition() != EditionArchive;
        // Fails for one combination only, the archive edition in archive mode. The same edition
        // outside archive mode passes here, though it fails NotAnArchiveEdition.
        case NeedsFreeData: return Vkw_Edition() != EditionArchive || !app.archive_mode;
        case NeedsWayBack: return main.history.CanGoBack();
        case NeedsWayForward: return main.history.CanGoForward();
        case NeedsFindPage:  // notes are searched by their own page
            return Find_CanOpen(app) || app.view_kind == NotesPage || app.view_kind == MarriageNotesPage;
        case NotOnSearchReport: return app.view_kind != KinseekerReport;
        case NotOnScrapbookTable: return app.view_kind != ScrapbookTable;
        case NeedsHelp: return static_cast<bool>(main.show_help);
    }
    // Reached only by a value without a case. The switch has no default, so that compilers can
    // warn about a need that was added to the enum but not here; until it gets a case, commands
    // that name it stay off.
    return false;
}

// Only those that are named are looked at: some read the file.
bool AreMet(const MainState& main, unsigned needs) {
    // Walks the bits from the lowest up and stops at the first need that isn't met. With needs 5,
    // need becomes 1, 2 and 4: 1 and 4 are tested, 2 is skipped, and 8 ends the loop. The flags
    // must stay below the highest bit of unsigned, as shifting past that one gives 0 and the loop
    // would not end.
    for (unsigned need = 1; need <= needs; need <<= 1)
        if ((needs & need) && !IsMet(main, static_cast<CommandNeed>(need))) return false;
    // Also the answer for 0, where the loop isn't entered: rows with NeedsNothing pass here
    // without a look at the state.
    return true;
}

// Some commands show the kind that was chosen last.
int KindOf(const MainState& main, const Command& command) {
    // Three of the remembered kinds are preferences of the file, so they can differ from file to
    // file. The two pages are kept in MainState instead.
    const FamilyFile* file = main.app.file.get();
    switch (command.id) {
        case CommandKinshipReport: return DBPrefsGetKinshipKind(file);
        case CommandLastReport: return DBPrefsGetReportKind(file);
        case CommandGenealogyReport: return DBPrefsGetGenRptKind(file);
        case CommandMoreIndividual: return main.individual_page;
        case CommandMoreMarriage: return main.marriage_page;
        // The commands named above ignore their argument column here, but it still has to be
        // right: Main_GetViewCommand compares with it when it looks for the command of a kind.
        default: return command.argument;
    }
}

}  // namespace

// Gives the row for a number, or null when the table has none and the view is left to decide.
const Command* Main_FindCommand(int id) {
    // All internet commands share the row of CommandGoOnline, so the row that comes back can bear
    // another id than the one asked for. Whoever needs the real number has to keep it, as
    // Main_HasCommand does.
    if (InetMenu_HasCommand(id)) id = CommandGoOnline;
    // Stops at the first row with this id, so ids must be unique: a second row would never be
    // found.
    const auto found = std::ranges::find(kCommands, id, &Command::id);
    return found == std::end(kCommands) ? nullptr : found;
}

// Asks only whether something stands behind the command, not whether its needs are met.
// Main_CanRun builds on this answer.
bool Main_HasCommand(const MainState& main, int id) {
    // Compared with the number as it came in, before internet commands are folded into one row. A
    // single one of them can thus be left out while the others stay.
    if (std::ranges::find(main.left_out, id) != main.left_out.end()) return false;
    const Command* command = Main_FindCommand(id);
    // A number without a row is for the view, so without a view there is nobody to take it.
    if (!command) return main.app.view;
    // Owner calls through the handler it looks up without asking again whether there is one. A
    // command without a handler has to be turned down here, before it can be run.
    if (command->run == Owner) return Command_FindHandler(id);
    // A function other than Show counts as there. A Show row also needs a maker for the kind that
    // would appear now: CommandLastReport is judged by the report that the file remembers, not by
    // the CustomReport in its row.
    return command->run != Show || ViewKind_GetMaker(KindOf(main, *command));
}

// The caller can waive needs by passing their bits in not_needed; with 0 the row counts as it
// stands, apart from the exception for CommandExport.
bool Main_CanRun(const MainState& main, int id, unsigned not_needed) {
    const Command* command = Main_FindCommand(id);
    // Has to come before the next line, since it also turns away a number without a row when there
    // is no view.
    if (!Main_HasCommand(main, id)) return false;
    // No row means no needs to test: the view is there, and the rest is up to it.
    if (!command) return true;
    // A report that takes Export saves itself, not the family file: it can do so as a book's item too.
    if (id == CommandExport && main.app.view && Window_SendMessage(main.app.view, VIEW_TAKES_COMMAND, id, 0))
        not_needed |= NeedsPlainView;
    // Waived bits are taken out before the test. Needs 7 with not_needed 2 leaves 5, so the needs
    // 1 and 4 still have to be met. A waived bit that the row doesn't name changes nothing.
    return AreMet(main, command->needs & ~not_needed);
}

// Goes through the table the other way, from a kind of view to the command that shows it. Kinds
// that share one command are first brought to a common kind.
int Main_GetViewCommand(int kind) {
    // RelationshipReport has a row of its own, but both kinds are answered with
    // CommandKinshipReport, whose kind is read from the file's preferences when it runs.
    if (kind == RelationshipReport) kind = KinshipReport;
    // All three kinds end at CommandGenealogyReport: its row has the argument RegisterReport and
    // stands above that of CommandRegisterReport. The commands for the single kinds are never
    // returned.
    if (kind == NgsReport || kind == AhnentafelReport) kind = RegisterReport;
    // The first match wins, so the order of the rows counts. FactsPage gives CommandFactsPage
    // because that row stands above CommandMoreIndividual, which has the same argument; swapping
    // the two would change the answer.
    const auto found = std::ranges::find_if(kCommands, [&](const Command& command) {
        // CommandLastReport has CustomReport in its row and stands above CommandCustomReport, yet
        // KindOf may make another report of it. Skipping it leaves CommandCustomReport, which does
        // show that kind.
        return command.run == Show && command.argument == kind && command.id != CommandLastReport;
    });
    // A kind without a Show row gives 0. SlideShow is one, since its command is carried out by
    // Owner.
    return found == std::end(kCommands) ? 0 : found->id;
}
