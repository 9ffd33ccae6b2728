/*
 * Keeps one table with a row for each command: what must be given before it can run, the function
 * that runs it and that function's argument. Main_FindCommand finds the row by id, and the other
 * functions build on it. Main_HasCommand tells whether there is something to run, Main_CanRun adds
 * the needs that IsMet tests against the present state, and Main_ShowKind and Main_GetViewCommand
 * translate between commands and kinds of view. The searches take the first row that fits, so the
 * order of rows matters where two of them share a value.
 */
#include <algorithm>
#include <iterator>

#include "platform/base/system.h"
#include "platform/ui/message.h"
#include "shell/commands.h"
#include "shell/file_chooser_dialog.h"
#include "shell/file_commands.h"
#include "shell/maintenance.h"
#include "shell/people_commands.h"
#include "shell/startup_file.h"
#include "shell/view_manager.h"
#include "shell/view_switch.h"
#include "storage/ind_record.h"
#include "storage/preferences.h"
#include "storage/view_type.h"
#include "viewkit/view_registry.h"

namespace {

// Sends the main window the same message that its close box leads to, so whatever the window does
// on WM_CLOSE also happens for this command.
void Exit(const CommandCall& call) { Window_SendMessage(call.main.app.main_window, WM_CLOSE); }

constexpr auto Forward = Main_ForwardCommand;
// More than a short name: Main_HasCommand and Main_GetViewCommand compare a row's function with
// Show to learn whether its argument is a kind of view. A row that showed a view through some
// other function would be passed over by both.
constexpr auto Show = Main_ShowKind;
constexpr auto Choose = Main_ChooseFamilyFile;
// The argument of a row is a plain number whose meaning depends on the function beside it: a
// FilePurpose with Choose, a kind of view with Show, 1 or -1 with Main_GoHistory, false or true
// with Main_SaveView. The plus sign turns a purpose into such a number, and has to be constexpr
// because the table is.
constexpr int operator+(FilePurpose purpose) { return static_cast<int>(purpose); }

// All bits of a row must be met at once. NeedsPeople asks for an open file with at least one
// person in it, so a new, empty file leaves these commands off.
constexpr unsigned kPeople = NeedsView | NeedsPeople;
// NeedsWritable is unmet without a file, with a read-only file and in archive mode. Rows with
// kChange therefore don't have to name NeedsOwnFile to be off in archive mode.
constexpr unsigned kChange = NeedsView | NeedsWritable;
// NotOnMap and NeedsMap exclude each other, so a row with both could not run at all. That is why
// CommandCheckPlaces, which needs the map, is built from kChange and not from this.
constexpr unsigned kChangePeople = kChange | NeedsPeople | NotOnMap;
// Asks for neither a file nor a view by name, as New, Open and Restore don't work on the open
// file. Rows that do, such as Backup, Export and Append, add kPeople or kChange.
constexpr unsigned kSwitchFile = NeedsOwnFile | NeedsPlainView | NotAnArchiveEdition;
// NeedsCurrent is met by a current individual or by a current marriage; one of them is enough. It
// doesn't look at the number of people, as kPeople does.
constexpr unsigned kTree = NeedsView | NeedsCurrent;

// What the numbers are called: resources/menus/VKWMENUMAIN.menu.
// clang-format off
constexpr Command kCommands[] = {
    // File
    {CommandNew, kSwitchFile,                               Choose, +FilePurpose::New, "Menu->File", "New"},
    {CommandOpen, kSwitchFile,                               Choose, +FilePurpose::Open, "Menu->File", "Open"},
    {CommandBackup, kSwitchFile | kPeople | NeedsWritable,     Main_BackupFile, 0, "Menu->File", "Backup"},
    {CommandExport, kSwitchFile | kPeople,                     Choose, +FilePurpose::Export, "Menu->File", "Cpy/Exp Family File"},
    {CommandExportView, kPeople | NeedsPlainView | NeedsPeopleView, Choose, +FilePurpose::ExportView, "Menu->File", "Cpy/Exp Ind. in Tree"},
    {CommandPreview, NeedsView | NeedsOwnFile,                  Forward},
    {CommandPrint, NeedsView,                                 Forward},
    {CommandBatchPrint, NeedsView | NeedsOwnFile,                  Forward},
    {CommandPageSetup, NeedsView,                                 Forward},
    {CommandExit, NeedsNothing,                              Exit, 0, "Menu->File", "Exit"},
    {CommandOpenFirstFile, NeedsNothing,                              Main_OpenStartupFile, 0, "Menu->File", "Open(Default)"},
    {CommandContribute, kSwitchFile | kPeople,                     nullptr, 0, "Menu->File", "Contribute to CMV"},
    {CommandPublish, NeedsView | NeedsOwnFile,                  Forward},
    {CommandAppend, kSwitchFile | kChange | NeedsFamilyPage,   nullptr, 0, "Menu->File", "Append"},
    {CommandRestore, kSwitchFile,                               Choose, +FilePurpose::Restore, "Menu->File", "Restore"},
    {CommandSaveView, kChange | NeedsPeople | NeedsSavableView,  Main_SaveView, false},
    {CommandSaveViewAs, kChange | NeedsPeople | NeedsSavableView,  Main_SaveView, true},
    {CommandImport, kSwitchFile,                               nullptr, 0, "Menu->File", "Import"},

    // File > Preferences
    {CommandStartupPrefs, kChange, nullptr, 0, "File->Preferences", "Startup"},
    {CommandLabelPrefs, kChange, nullptr, 0, "File->Preferences", "Labels"},
    {CommandDatePrefs, kChange, nullptr, 0, "File->Preferences", "Dates & Measures"},
    {CommandTitlePrefs, kChange, nullptr, 0, "File->Preferences", "Titles"},
    {CommandPicturePrefs, kChange, nullptr, 0, "File->Preferences", "Pics/Obj"},
    {CommandFastfieldPrefs, kChange, Main_SetFastfields, 0, "File->Preferences", "Fastfields"},
    {CommandNameSearchPrefs, kChange, nullptr, 0, "File->Preferences", "Kinseeker"},
    {CommandToolbarPrefs, kChange, nullptr, 0, "File->Preferences", "Toolbar"},
    {CommandErrorCheckPrefs, kChange, nullptr, 0, "File->Preferences", "Error Checking"},
    {CommandHelpToolPrefs, kChange, nullptr, 0, "File->Preferences", "Help Tools"},
    {CommandRefNumberPrefs, kChange, nullptr, 0, "File->Preferences", "Ref Numbers"},
    {CommandSpellingPrefs, kChange, nullptr, 0, "File->Preferences", "Spellchk"},
    {CommandPrivatize, kPeople | NeedsOwnFile | NeedsPlainView, nullptr, 0, "File->Preferences", "Privatized Info"},
    {CommandFactsPagePrefs, kChange, nullptr, 0, "File->Preferences", "Facts Page"},

    // Edit
    {CommandFind, kPeople,                   nullptr},
    {CommandFindErrors, kPeople,                   nullptr},
    {CommandMasterSources, kPeople,                   nullptr},
    {CommandSpellCheck, kChange | NeedsPeople,     nullptr},
    {CommandNewToDo, kChange | NeedsPeople,     nullptr},
    {CommandCheckPlaces, kChange | NeedsMap,        Forward},
    {CommandReplace, kChange | NeedsPeople,     nullptr},

    // View
    {CommandForward, NeedsView,                 Main_GoHistory, 1},
    {CommandBack, NeedsView,                 Main_GoHistory, -1},
    {CommandIndex, kPeople,                   Main_ShowIndex},
    {CommandFamilyPage, NeedsFile,                 Show, FamilyPage},
    {CommandAncestorTree, kTree,                     Show, AncestorTree},
    {CommandDescendantTree, kTree,                     Show, DescendantTree},
    {CommandOutlineTree, kTree,                     Show, OutlineTree},
    {CommandKinshipReport, kTree,                     Show, KinshipReport},
    {CommandCalendar, kPeople,                   Show, CalendarView},
    {CommandGroupSheet, kTree,                     Show, GroupSheet},
    {CommandLastReport, kPeople,                   Show, CustomReport},
    {CommandLabels, kPeople,                   Show, LabelsView},
    {CommandBooks, NeedsView | NeedsOwnFile,  Show, BooksView},
    {CommandGenealogyReport, kTree,                     Show, RegisterReport},
    {CommandScrapbookView, kTree,                     Show, ScrapbookView},
    {CommandArchive, NeedsView,                 Show, ArchiveView},
    {CommandDataErrorsReport, kPeople,                   Show, DataErrorsReport},
    {CommandMedicalReport, kPeople,                   Show, MedicalReport},
    {CommandAddressReport, kPeople,                   Show, AddressReport},
    {CommandBirthdayReport, kPeople,                   Show, BirthdayReport},
    {CommandMarriageReport, kPeople,                   Show, MarriageReport},
    {CommandParentageReport, kPeople,                   Show, ParentageReport},
    {CommandLdsOrdinancesReport, kPeople,                   Show, LdsOrdinancesReport},
    {CommandLdsSealingReport, kPeople,                   Show, LdsSealingReport},
    {CommandDocumentedEvents, kPeople,                   Show, DocumentedEventsReport},
    {CommandBibliography, kPeople,                   Show, BibliographyReport},
    {CommandSearchResults, kChange,                   Show, KinseekerReport},
    {CommandTimeline, kPeople,                   Show, TimelineView},
    {CommandHourglassTree, kTree,                     Show, HourglassTree},
    {CommandCustomReport, kPeople,                   Show, CustomReport},
    {CommandAlternateFacts, kPeople,                   Show, AlternateFactsReport},
    {CommandFactsPage, kTree,                     Show, FactsPage},
    {CommandNotesPage, kTree,                     Show, NotesPage},
    {CommandAddressPage, kTree,                     Show, AddressPage},
    {CommandMedicalPage, kTree,                     Show, MedicalPage},
    {CommandLineagePage, kTree,                     Show, LineagePage},
    {CommandMarriageFactsPage, kTree,                     Show, MarriageFactsPage},
    {CommandMarriageNotesPage, kTree,                     Show, MarriageNotesPage},
    {CommandAncestorFan, kTree,                     Show, AncestorFan},
    {CommandDescendantFan, kTree,                     Show, DescendantFan},
    {CommandHourglassFan, kTree,                     Show, HourglassFan},
    {CommandVerticalTree, kTree,                     Show, VerticalTree},
    {CommandAllInOneTree, kTree,                     Show, AllInOneTree},
    {CommandMap, kChange,                   Show, MapView},
    {CommandSearchCenter, kChange,                   Show, KinseekerCenter},
    {CommandJournal, kChange,                   Show, ResearchJournal},
    {CommandPublishingCenter, NeedsView | NeedsOwnFile,  Show, PublishingCenter},

    // People
    {CommandAddUnrelated, kChange | NotOnMap,                Forward},
    {CommandInsertChild, kChangePeople,                     Forward},
    {CommandMoveChild, kChangePeople,                     Forward},
    {CommandDeletePerson, kChangePeople,                     Forward},
    {CommandDeleteSelected, kChangePeople | NeedsPeopleView,   Main_DeleteSelected},
    {CommandSortChildren, kChangePeople,                     Forward},
    {CommandOtherSpouses, kPeople | NotOnMap,                Forward},  // the page asks, and lets the user only look where nothing can be changed
    {CommandOtherParents, kPeople | NotOnMap,                Forward},
    {CommandMergeDuplicates, kChangePeople | NeedsFamilyPage,   nullptr},
    {CommandDetachChild, kChangePeople,                     Forward},
    {CommandDetachSpouse, kChangePeople,                     Forward},
    {CommandAttachChild, kChangePeople,                     Forward},
    {CommandAttachSpouse, kChangePeople,                     Forward},
    {CommandMergeTwo, kChangePeople,                     Forward},
    {CommandRelationshipCalculator, kPeople,                           nullptr},
    {CommandSoundexCalculator, NeedsView,                         nullptr},

    // Books
    {CommandSavedViews, NeedsView | NeedsOwnFile | NeedsSavedViews, Main_ChooseSavedView},
    {CommandCloseItem, NeedsView | NeedsShownItem, Main_CloseItem},
    {CommandNewBook, kChange | NeedsPeople,     nullptr},
    {CommandOpenBook, kPeople,                   nullptr},
    {CommandDeleteBook, kChange | NeedsPeople,     nullptr},
    {CommandPublishBook, kPeople,                   nullptr},

    // Keys only: for whoever looks after a damaged file
    {CommandSortByLocale, kChange,   Main_SortByLocale, true},
    {CommandCheckIndexes, NeedsView, Main_CheckIndexes},
    {CommandShowVersion, NeedsView, Main_ShowFileInfo},
    {CommandCheckFile, NeedsView, Main_CheckFile, false},
    {CommandClearCommonGroup, kChange,   Main_ClearCommonGroup},
    {CommandSortPlainly, kChange,   Main_SortByLocale, false},
    {CommandRepairFile, kChange,   Main_CheckFile, true},
    {CommandCompact, NeedsView | NeedsOwnFile | NeedsPlainView, Main_CompactFile},

    // Internet
    {CommandGoOnline, NeedsNothing, nullptr},
    {CommandWriteToAgency, NeedsNothing, nullptr},
    {CommandArticles, NeedsNothing, nullptr},
    {CommandMessageBoards, NeedsNothing, nullptr},
    {CommandLinks, NeedsNothing, nullptr},
    {CommandWebSite, NeedsNothing, nullptr},

    // Help
    {CommandHelpContents, NeedsNothing, nullptr, 0, "Menu->Help", "Contents"},
    {CommandHelpSearch, NeedsNothing, nullptr, 0, "Menu->Help", "Search"},
    {CommandFileStatus, NeedsNothing, nullptr, 0, "Menu->Help", "Fam. File Status"},
    {CommandSystemInfo, NeedsNothing, nullptr, 0, "Menu->Help", "System Info"},
    {CommandAbout, NeedsNothing, nullptr, 0, "Menu->Help", "About VKN"},
    {CommandHowToGuide, NeedsNothing, nullptr, 0, "Menu->Help", "Genealogy How To Guide"},
    {CommandUserInfo, NeedsNothing, nullptr, 0, "Menu->Help", "User Info"},
};
// clang-format on

bool ShowsChosenPeople(int kind) {
    // Decides NeedsPeopleView, on which CommandExportView and CommandDeleteSelected depend. A kind
    // of view that isn't listed here leaves both of them off while it is shown, so a new chart of
    // chosen people has to be added. RelationshipReport needs its own place although it shares a
    // command with KinshipReport, because the kind on screen is compared and not the command.
    constexpr int kinds[] = {AncestorTree,       DescendantTree, OutlineTree,   KinshipReport, CustomReport,
                             RelationshipReport, AncestorFan,    DescendantFan, HourglassFan,  HourglassTree,
                             TimelineView,       VerticalTree,   AllInOneTree};
    return std::ranges::find(kinds, kind) != std::end(kinds);
}

// Tells whether nothing that the mask asks for is missing. On a read-only file with people in it,
// CommandInsertChild fails at NeedsWritable, while CommandIndex, which has just kPeople, stays
// available.
bool IsMet(const MainState& main, unsigned needs) {
    const FamilyFile* file = main.app.file.get();
    // The condition is worked out before this looks at the mask, so it is evaluated even for a
    // command that doesn't ask for it. CommandExit, for one, goes through the whole chain with no
    // file open. Each condition below must therefore bear a missing file or view by itself, as
    // "file &&" does before the count of people, and a new one has to do the same.
    const auto unmet = [&](CommandNeed need, bool given) { return (needs & need) && !given; };
    return !(unmet(NeedsFile, file) || unmet(NeedsView, main.app.view) ||
             unmet(NeedsPeople, file && Ind_GetCount(*file) > 0) ||
             unmet(NeedsCurrent, main.app.individual || main.app.marriage) ||
             unmet(NeedsOwnFile, !main.app.archive_mode) ||
             unmet(NeedsWritable, file && !file->IsReadOnly() && !main.app.archive_mode) ||
             unmet(NeedsFamilyPage, main.view_kind == FamilyPage) ||
             unmet(NeedsPeopleView, ShowsChosenPeople(main.view_kind)) ||
             unmet(NeedsPlainView, ViewMgr_IsPlainView(main)) || unmet(NotOnMap, main.view_kind != MapView) ||
             unmet(NeedsMap, main.view_kind == MapView) || unmet(NotAnArchiveEdition, Vkw_Edition() != 4) ||
             unmet(NeedsSavableView, ViewMgr_CanSaveView(main)) ||
             unmet(NeedsSavedViews, ViewMgr_HasSavedViews(main)) ||
             unmet(NeedsShownItem, static_cast<bool>(ViewMgr_GetShownItem(main))));
}

// Some commands show the kind that was chosen last.
int KindOf(const MainState& main, const Command& command) {
    // Main_CanRun gets here through Main_HasCommand before any need is tested, so there may be no
    // file yet; the getters are then given null.
    const FamilyFile* file = main.app.file.get();
    // For these three commands the kind comes from the file's preferences and not from the row.
    // The arguments of the kinship and genealogy rows still count in Main_GetViewCommand, which
    // goes the other way, from kind to command.
    switch (command.id) {
        case CommandKinshipReport: return DBPrefsGetKinshipKind(file);
        case CommandLastReport: return DBPrefsGetReportKind(file);
        case CommandGenealogyReport: return DBPrefsGetGenRptKind(file);
        default: return command.argument;
    }
}

}  // namespace

void Main_ShowKind(const CommandCall& call) {
    // The row is found again from the id in the call, and its kind is worked out at this moment,
    // so a changed preference takes effect with the next call. The id must have a row, since the
    // result is used without a test for null; that holds for a call that came from a row with
    // Show.
    Main_ShowView(call.main, KindOf(call.main, *Main_FindCommand(call.command)));
}

// Goes through the table from the top and gives null for an id without a row. The table is a
// constant of the program, so the pointer stays valid as long as the program runs. Of two rows
// with the same id the second would never be found.
const Command* Main_FindCommand(int id) {
    const auto found = std::ranges::find(kCommands, id, &Command::id);
    return found == std::end(kCommands) ? nullptr : found;
}

bool Main_HasCommand(const MainState& main, int id) {
    const Command* command = Main_FindCommand(id);
    // An id without a row isn't refused outright: it counts as present as long as there is a view.
    // This differs from a row with a null function, which counts as absent whatever is shown.
    if (!command) return main.app.view;
    // CommandImport has a row but no function, so the answer is false. CommandMap has Show, so a
    // maker for MapView must be registered too. KindOf is asked for rows with Show alone, because
    // elsewhere the argument is no kind of view: for CommandBack it is -1.
    return command->run && (command->run != Show || ViewKind_GetMaker(KindOf(main, *command)));
}

bool Main_CanRun(const MainState& main, int id) {
    const Command* command = Main_FindCommand(id);
    // The order guards the last step: an id without a row stops at !command, so the null pointer
    // isn't followed and no needs are tested. CommandBack without a view passes Main_HasCommand,
    // as it has a function, and then fails at NeedsView.
    return Main_HasCommand(main, id) && (!command || IsMet(main, command->needs));
}

// Finds the command that stands for a kind of view, the reverse of KindOf. Several kinds can lead
// to the same command, so the way back through KindOf needn't end at the kind that was given.
int Main_GetViewCommand(int kind) {
    // RelationshipReport, NgsReport and AhnentafelReport are no row's argument, so without these
    // two lines the search would end at 0 for them. They are replaced by the kind that stands in
    // the row of their command: AhnentafelReport becomes RegisterReport and gives
    // CommandGenealogyReport.
    if (kind == RelationshipReport) kind = KinshipReport;
    if (kind == NgsReport || kind == AhnentafelReport) kind = RegisterReport;
    const auto found = std::ranges::find_if(kCommands, [&](const Command& command) {
        // The function is compared as well, because the arguments of other rows are numbers of
        // another sort and could equal a kind by chance. CommandLastReport and CommandCustomReport
        // both carry CustomReport, and the first stands higher in the table; leaving it out makes
        // CustomReport lead to CommandCustomReport.
        return command.run == Show && command.argument == kind && command.id != CommandLastReport;
    });
    // 0 means that no command shows this kind, so callers have to tell it apart from an id, and no
    // command with a view may have the id 0.
    return found == std::end(kCommands) ? 0 : found->id;
}
