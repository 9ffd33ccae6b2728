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
    {201, NeedsFile,                 Show, 2},
    {202, kTree,                     Show, 3},
    {203, kTree,                     Show, 4},
    {204, kTree,                     Show, 5},
    {205, kTree,                     Show, 6},
    {206, kPeople,                   Show, 7},
    {207, kTree,                     Show, 8},
    {208, kPeople,                   Show, 9},
    {209, kPeople,                   Show, 10},
    {210, NeedsView | NeedsOwnFile,  Show, 40},
    {211, kTree,                     Show, 41},
    {218, kTree,                     Show, 11},
    {219, NeedsView,                 Show, 22},
    {221, kPeople,                   Show, 25},
    {222, kPeople,                   Show, 26},
    {223, kPeople,                   Show, 27},
    {224, kPeople,                   Show, 28},
    {225, kPeople,                   Show, 29},
    {226, kPeople,                   Show, 30},
    {227, kPeople,                   Show, 31},
    {228, kPeople,                   Show, 32},
    {236, kPeople,                   Show, 33},
    {237, kPeople,                   Show, 34},
    {238, kChange,                   Show, 52},
    {246, kPeople,                   Show, 53},
    {247, kTree,                     Show, 51},
    {248, kPeople,                   Show, 9},
    {249, kPeople,                   Show, 35},
    {390, kTree,                     Show, 13},
    {391, kTree,                     Show, 14},
    {392, kTree,                     Show, 15},
    {393, kTree,                     Show, 16},
    {394, kTree,                     Show, 17},
    {395, kTree,                     Show, 18},
    {396, kTree,                     Show, 19},
    {412, kTree,                     Show, 47},
    {413, kTree,                     Show, 48},
    {414, kTree,                     Show, 49},
    {418, kTree,                     Show, 54},
    {419, kTree,                     Show, 55},
    {420, kChange,                   Show, 56},
    {421, kChange,                   Show, 57},
    {422, kChange,                   Show, 58},
    {423, NeedsView | NeedsOwnFile,  Show, 59},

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
    constexpr int kinds[] = {3, 4, 5, 6, 9, 24, 47, 48, 49, 51, 53, 54, 55};
    return std::ranges::find(kinds, kind) != std::end(kinds);
}

bool IsMet(const MainState& main, unsigned needs) {
    const FamilyFile* file = main.app.file.get();
    const auto unmet = [&](CommandNeed need, bool given) { return (needs & need) && !given; };
    return !(unmet(NeedsFile, file) || unmet(NeedsView, main.app.view) || unmet(NeedsPeople, file && Ind_GetCount(*file) > 0) ||
             unmet(NeedsCurrent, main.app.individual || main.app.marriage) || unmet(NeedsOwnFile, !main.app.archive_mode) ||
             unmet(NeedsWritable, file && !file->IsReadOnly() && !main.app.archive_mode) ||
             unmet(NeedsFamilyPage, main.view_kind == FamilyPage) || unmet(NeedsPeopleView, ShowsChosenPeople(main.view_kind)) ||
             unmet(NeedsPlainView, ViewMgr_IsPlainView(main)) || unmet(NotOnMap, main.view_kind != 56) || unmet(NeedsMap, main.view_kind == 56) ||
             unmet(NotAnArchiveEdition, Vkw_Edition() != 4) || unmet(NeedsSavableView, ViewMgr_CanSaveView(main)) ||
             unmet(NeedsSavedViews, ViewMgr_HasSavedViews(main)) || unmet(NeedsShownItem, static_cast<bool>(ViewMgr_GetShownItem(main))));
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

void Main_ShowKind(const CommandCall& call) { Main_ShowView(call.main, KindOf(call.main, *Main_FindCommand(call.command))); }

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
    if (kind == 24) kind = 6;                // kinship, by degree or by name
    if (kind == 42 || kind == 43) kind = 41; // genealogy reports
    const auto found = std::ranges::find_if(kCommands, [&](const Command& command) { return command.run == Show && command.argument == kind && command.id != 208; });
    return found == std::end(kCommands) ? 0 : found->id;
}
