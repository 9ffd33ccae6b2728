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

void Exit(const CommandCall& call) { Window_SendMessage(call.main.app.main_window, WM_CLOSE); }

constexpr auto Forward = Main_ForwardCommand;
constexpr auto Show = Main_ShowKind;
constexpr auto Choose = Main_ChooseFamilyFile;
constexpr int operator+(FilePurpose purpose) { return static_cast<int>(purpose); }

constexpr unsigned kPeople = NeedsView | NeedsPeople;
constexpr unsigned kChange = NeedsView | NeedsWritable;
constexpr unsigned kChangePeople = kChange | NeedsPeople | NotOnMap;
constexpr unsigned kSwitchFile = NeedsOwnFile | NeedsPlainView | NotAnArchiveEdition;
constexpr unsigned kTree = NeedsView | NeedsCurrent;

// What the numbers are called: resources/menus/VKWMENUMAIN.menu.
// clang-format off
constexpr Command kCommands[] = {
    // File
    {100, kSwitchFile,                               Choose, +FilePurpose::New, "Menu->File", "New"},
    {101, kSwitchFile,                               Choose, +FilePurpose::Open, "Menu->File", "Open"},
    {102, kSwitchFile | kPeople | NeedsWritable,     Main_BackupFile, 0, "Menu->File", "Backup"},
    {103, kSwitchFile | kPeople,                     Choose, +FilePurpose::Export, "Menu->File", "Cpy/Exp Family File"},
    {104, kPeople | NeedsPlainView | NeedsPeopleView, Choose, +FilePurpose::ExportView, "Menu->File", "Cpy/Exp Ind. in Tree"},
    {105, NeedsView | NeedsOwnFile,                  Forward},
    {106, NeedsView,                                 Forward},
    {107, NeedsView | NeedsOwnFile,                  Forward},
    {108, NeedsView,                                 Forward},
    {109, NeedsNothing,                              Exit, 0, "Menu->File", "Exit"},
    {110, NeedsNothing,                              Main_OpenStartupFile, 0, "Menu->File", "Open(Default)"},
    {111, kSwitchFile | kPeople,                     nullptr, 0, "Menu->File", "Contribute to CMV"},
    {112, NeedsView | NeedsOwnFile,                  Forward},
    {117, kSwitchFile | kChange | NeedsFamilyPage,   nullptr, 0, "Menu->File", "Append"},
    {118, kSwitchFile,                               Choose, +FilePurpose::Restore, "Menu->File", "Restore"},
    {233, kChange | NeedsPeople | NeedsSavableView,  Main_SaveView, false},
    {425, kChange | NeedsPeople | NeedsSavableView,  Main_SaveView, true},
    {653, kSwitchFile,                               nullptr, 0, "Menu->File", "Import"},

    // File > Preferences
    {330, kChange, nullptr, 0, "File->Preferences", "Startup"},
    {331, kChange, nullptr, 0, "File->Preferences", "Labels"},
    {332, kChange, nullptr, 0, "File->Preferences", "Dates & Measures"},
    {333, kChange, nullptr, 0, "File->Preferences", "Titles"},
    {334, kChange, nullptr, 0, "File->Preferences", "Pics/Obj"},
    {335, kChange, Main_SetFastfields, 0, "File->Preferences", "Fastfields"},
    {336, kChange, nullptr, 0, "File->Preferences", "Kinseeker"},
    {337, kChange, nullptr, 0, "File->Preferences", "Toolbar"},
    {338, kChange, nullptr, 0, "File->Preferences", "Error Checking"},
    {339, kChange, nullptr, 0, "File->Preferences", "Help Tools"},
    {341, kChange, nullptr, 0, "File->Preferences", "Ref Numbers"},
    {342, kChange, nullptr, 0, "File->Preferences", "Spellchk"},
    {343, kPeople | NeedsOwnFile | NeedsPlainView, nullptr, 0, "File->Preferences", "Privatized Info"},
    {344, kChange, nullptr, 0, "File->Preferences", "Facts Page"},

    // Edit
    {125, kPeople,                   nullptr},
    {126, kPeople,                   nullptr},
    {133, kPeople,                   nullptr},
    {135, kChange | NeedsPeople,     nullptr},
    {138, kChange | NeedsPeople,     nullptr},
    {139, kChange | NeedsMap,        Forward},
    {654, kChange | NeedsPeople,     nullptr},

    // View
    {436, NeedsView,                 Main_GoHistory, 1},
    {437, NeedsView,                 Main_GoHistory, -1},
    {200, kPeople,                   Main_ShowIndex},
    {201, NeedsFile,                 Show, FamilyPage},
    {202, kTree,                     Show, AncestorTree},
    {203, kTree,                     Show, DescendantTree},
    {204, kTree,                     Show, OutlineTree},
    {205, kTree,                     Show, KinshipReport},
    {206, kPeople,                   Show, CalendarView},
    {207, kTree,                     Show, GroupSheet},
    {208, kPeople,                   Show, CustomReport},
    {209, kPeople,                   Show, LabelsView},
    {210, NeedsView | NeedsOwnFile,  Show, BooksView},
    {211, kTree,                     Show, RegisterReport},
    {218, kTree,                     Show, ScrapbookView},
    {219, NeedsView,                 Show, ArchiveView},
    {221, kPeople,                   Show, DataErrorsReport},
    {222, kPeople,                   Show, MedicalReport},
    {223, kPeople,                   Show, AddressReport},
    {224, kPeople,                   Show, BirthdayReport},
    {225, kPeople,                   Show, MarriageReport},
    {226, kPeople,                   Show, ParentageReport},
    {227, kPeople,                   Show, LdsOrdinancesReport},
    {228, kPeople,                   Show, LdsSealingReport},
    {236, kPeople,                   Show, DocumentedEventsReport},
    {237, kPeople,                   Show, BibliographyReport},
    {238, kChange,                   Show, KinseekerReport},
    {246, kPeople,                   Show, TimelineView},
    {247, kTree,                     Show, HourglassTree},
    {248, kPeople,                   Show, CustomReport},
    {249, kPeople,                   Show, AlternateFactsReport},
    {390, kTree,                     Show, FactsPage},
    {391, kTree,                     Show, NotesPage},
    {392, kTree,                     Show, AddressPage},
    {393, kTree,                     Show, MedicalPage},
    {394, kTree,                     Show, LineagePage},
    {395, kTree,                     Show, MarriageFactsPage},
    {396, kTree,                     Show, MarriageNotesPage},
    {412, kTree,                     Show, AncestorFan},
    {413, kTree,                     Show, DescendantFan},
    {414, kTree,                     Show, HourglassFan},
    {418, kTree,                     Show, VerticalTree},
    {419, kTree,                     Show, AllInOneTree},
    {420, kChange,                   Show, MapView},
    {421, kChange,                   Show, KinseekerCenter},
    {422, kChange,                   Show, ResearchJournal},
    {423, NeedsView | NeedsOwnFile,  Show, PublishingCenter},

    // People
    {250, kChange | NotOnMap,                Forward},
    {251, kChangePeople,                     Forward},
    {252, kChangePeople,                     Forward},
    {253, kChangePeople,                     Forward},
    {254, kChangePeople | NeedsPeopleView,   Main_DeleteSelected},
    {255, kChangePeople,                     Forward},
    {256, kPeople | NotOnMap,                Forward},  // the page asks, and lets the user only look where nothing can be changed
    {257, kPeople | NotOnMap,                Forward},
    {258, kChangePeople | NeedsFamilyPage,   nullptr},
    {260, kChangePeople,                     Forward},
    {261, kChangePeople,                     Forward},
    {262, kChangePeople,                     Forward},
    {263, kChangePeople,                     Forward},
    {264, kChangePeople,                     Forward},
    {265, kPeople,                           nullptr},
    {266, NeedsView,                         nullptr},

    // Books
    {234, NeedsView | NeedsOwnFile | NeedsSavedViews, Main_ChooseSavedView},
    {235, NeedsView | NeedsShownItem, Main_CloseItem},
    {399, kChange | NeedsPeople,     nullptr},
    {400, kPeople,                   nullptr},
    {401, kChange | NeedsPeople,     nullptr},
    {427, kPeople,                   nullptr},

    // Keys only: for whoever looks after a damaged file
    {700, kChange,   Main_SortByLocale, true},
    {701, NeedsView, Main_CheckIndexes},
    {704, NeedsView, Main_ShowFileInfo},
    {705, NeedsView, Main_CheckFile, false},
    {707, kChange,   Main_ClearCommonGroup},
    {708, kChange,   Main_SortByLocale, false},
    {713, kChange,   Main_CheckFile, true},
    {714, NeedsView | NeedsOwnFile | NeedsPlainView, Main_CompactFile},

    // Internet
    {450, NeedsNothing, nullptr},
    {457, NeedsNothing, nullptr},
    {459, NeedsNothing, nullptr},
    {460, NeedsNothing, nullptr},
    {461, NeedsNothing, nullptr},
    {463, NeedsNothing, nullptr},

    // Help
    {350, NeedsNothing, nullptr, 0, "Menu->Help", "Contents"},
    {351, NeedsNothing, nullptr, 0, "Menu->Help", "Search"},
    {353, NeedsNothing, nullptr, 0, "Menu->Help", "Fam. File Status"},
    {354, NeedsNothing, nullptr, 0, "Menu->Help", "System Info"},
    {355, NeedsNothing, nullptr, 0, "Menu->Help", "About VKN"},
    {357, NeedsNothing, nullptr, 0, "Menu->Help", "Genealogy How To Guide"},
    {360, NeedsNothing, nullptr, 0, "Menu->Help", "User Info"},
};
// clang-format on

bool ShowsChosenPeople(int kind) {
    constexpr int kinds[] = {AncestorTree,       DescendantTree, OutlineTree,   KinshipReport, CustomReport,
                             RelationshipReport, AncestorFan,    DescendantFan, HourglassFan,  HourglassTree,
                             TimelineView,       VerticalTree,   AllInOneTree};
    return std::ranges::find(kinds, kind) != std::end(kinds);
}

bool IsMet(const MainState& main, unsigned needs) {
    const FamilyFile* file = main.app.file.get();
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
    const FamilyFile* file = main.app.file.get();
    switch (command.id) {
        case 205: return DBPrefsGetKinshipKind(file);
        case 208: return DBPrefsGetReportKind(file);
        case 211: return DBPrefsGetGenRptKind(file);
        default: return command.argument;
    }
}

}  // namespace

void Main_ShowKind(const CommandCall& call) {
    Main_ShowView(call.main, KindOf(call.main, *Main_FindCommand(call.command)));
}

const Command* Main_FindCommand(int id) {
    const auto found = std::ranges::find(kCommands, id, &Command::id);
    return found == std::end(kCommands) ? nullptr : found;
}

bool Main_HasCommand(const MainState& main, int id) {
    const Command* command = Main_FindCommand(id);
    if (!command) return main.app.view;
    return command->run && (command->run != Show || ViewKind_GetMaker(KindOf(main, *command)));
}

bool Main_CanRun(const MainState& main, int id) {
    const Command* command = Main_FindCommand(id);
    return Main_HasCommand(main, id) && (!command || IsMet(main, command->needs));
}

int Main_GetViewCommand(int kind) {
    if (kind == RelationshipReport) kind = KinshipReport;
    if (kind == NgsReport || kind == AhnentafelReport) kind = RegisterReport;
    const auto found = std::ranges::find_if(kCommands, [&](const Command& command) {
        return command.run == Show && command.argument == kind && command.id != 208;
    });
    return found == std::end(kCommands) ? 0 : found->id;
}
