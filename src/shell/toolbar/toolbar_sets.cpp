#include "shell/toolbar/toolbar_sets.h"

#include <algorithm>
#include <initializer_list>
#include <iterator>
#include <span>

#include "platform/base/system.h"
#include "storage/styles/view_type.h"
#include "texts/help.h"
#include "viewkit/command_ids.h"

namespace {

// clang-format off
// Those that the user can choose from, in the order in which they are offered.
constexpr ToolbarButton kButtons[] = {
    {CommandIndex,                103, 1200, 0, 0, "Index"},
    {CommandBack,                 123, 1229, 0, 0, "Backward Button"},
    {CommandForward,              122, 1230, 0, 0, "Forward Button"},
    {CommandFamilyPage,           104, 1201, 0, 0, "Fam Pg"},
    {CommandSearchResults,        131, 1218, 0, 1, "Kinseeker Report"},
    {CommandScrapbookView,        105, 1202, 0, 1, "Scrapbk"},
    {CommandAncestorTree,         106, 1203, 1},
    {CommandDescendantTree,       107, 1204, 2},
    {CommandHourglassTree,        108, 1219, 3},
    {CommandAllInOneTree,         109, 1231},
    {CommandOutlineTree,          111, 1205, 0, 1, "Outline"},
    {CommandGenealogyReport,      110, 1216, 0, 0, "GenRpt"},
    {CommandGroupSheet,           114, 1208, 0, 0, "FamGrp"},
    {CommandLastReport,           115, 1209, 0, 0, "Report"},
    {CommandBooks,                116, 1217, 0, 0, "Books"},
    {CommandTimeline,             117, 1220, 0, 1, "Timeline"},
    {CommandCalendar,             113, 1207, 0, 1, "Calendar"},
    {CommandOnline,               136, 1213, 0, 0, "Online"},
    {CommandArchive,              119, 1211, 0, 0, "Search"},
    {CommandMap,                  132, 1236},
    {CommandSearchCenter,         133, 1237, 0, 0, "Kinseeker Center"},
    {CommandJournal,              134, 1238, 0, 0, "Research Journal"},
    {CommandBeginnersGuide,       168, 1253},
    {CommandPublishingCenter,     135, 1239, 0, 0, "Publishing Center"},
};
// Those that views bring along.
constexpr ToolbarButton kTools[] = {
    {CommandLeaveScrapbookTable,  105, 1232},
    {CommandPrint,                124, 1233},
    {CommandPageSetup,            125, 1234},
    {CommandFormat,               138, 1222},
    {CommandItems,                139, 1223},
    {CommandGenerations,          140, 1224},
    {CommandOptions,              143, 1227},
    {CommandPeopleToInclude,      144, 1228},
    {CommandBoxStyles,            141, 1225},
    {CommandTextStyles,           142, 1226},
    {CommandMaximumWidths,        164, 1241},
    {CommandChangeMap,            165, 1242},
    {CommandCheckPlaces,          166, 1243},
    {CommandSaveView,             167, 1252},
    {CommandZoomIn,               120, 1214},
    {CommandZoomOut,              121, 1215},
    {CommandArchivePages,         183, 1221},
};
// Vinesleuth has pictures and tools of its own, and room for all of them.
constexpr ToolbarButton kSleuthButtons[] = {
    {CommandIndex,                103, 1200},
    {CommandFamilyPage,           148, 1201},
    {CommandSearchWizard,         149, 1244},
    {CommandSearchResults,        131, 1218},
    {CommandHourglassTree,        108, 1219},
    {CommandJournal,              134, 1238},
    {CommandWebSite,              150, 1245},
    {CommandMessageBoards,        151, 1246},
    {CommandWriteToAgency,        152, 1247},
    {CommandArticles,             153, 1248},
    {CommandLinks,                154, 1249},
    {CommandHowToGuide,           155, 1250},
    {CommandArchive,              147, 1251},
};
// clang-format on
constexpr ToolbarButton kBackToArchive{CommandArchive, 182, 1212}, kMapFormat{CommandFormat, 163, 1240};
constexpr int TreeFormatPicture = 137;

template <class Commands = std::initializer_list<int>>
std::vector<ToolbarButton> Pick(std::span<const ToolbarButton> buttons, const Commands& commands) {
    std::vector<ToolbarButton> set;
    for (const int command : commands)
        set.push_back(command == ToolbarGap ? ToolbarButton{ToolbarGap}
                                            : *std::ranges::find(buttons, command, &ToolbarButton::command));
    return set;
}

void Append(std::vector<ToolbarButton>& set, const std::vector<ToolbarButton>& more) {
    set.insert(set.end(), more.begin(), more.end());
}

struct EditionSets {
    std::span<const ToolbarButton> buttons;
    std::initializer_list<int> usual;
    std::initializer_list<int> archive;
    std::initializer_list<int> archive_chart;  // beside the tools of charts
};
const EditionSets kUsualSets{
    kButtons,
    {CommandIndex, CommandBack, CommandFamilyPage, CommandScrapbookView, CommandAncestorTree,
     CommandDescendantTree, CommandHourglassTree, CommandAllInOneTree, CommandOutlineTree,
     CommandGenealogyReport, CommandGroupSheet, CommandLastReport, CommandMap, CommandSearchCenter,
     CommandPublishingCenter, CommandOnline, CommandBeginnersGuide},
    {CommandIndex, CommandFamilyPage, CommandScrapbookView, CommandAncestorTree, CommandDescendantTree,
     CommandHourglassTree, CommandAllInOneTree, CommandOutlineTree, CommandGenealogyReport, CommandGroupSheet,
     CommandLastReport, CommandMap, CommandTimeline, CommandCalendar, ToolbarGap, CommandArchive},
    {CommandIndex, CommandFamilyPage, CommandScrapbookView, CommandAncestorTree, CommandDescendantTree,
     CommandHourglassTree, CommandAllInOneTree, CommandOutlineTree, CommandGenealogyReport, CommandGroupSheet,
     CommandLastReport, CommandMap, ToolbarGap, CommandArchive}};
const EditionSets kViewerSets{
    kButtons,
    {CommandIndex, CommandBack, CommandFamilyPage, CommandArchive},
    {CommandIndex, CommandFamilyPage, CommandScrapbookView, CommandAncestorTree, CommandDescendantTree,
     CommandHourglassTree, CommandAllInOneTree, CommandOutlineTree, CommandGenealogyReport, CommandGroupSheet,
     CommandLastReport, CommandTimeline, CommandCalendar, ToolbarGap, CommandArchive},
    {CommandIndex, CommandBack, CommandFamilyPage, CommandScrapbookView, CommandAncestorTree,
     CommandDescendantTree, CommandHourglassTree, CommandAllInOneTree, CommandOutlineTree,
     CommandGenealogyReport, CommandGroupSheet, CommandLastReport, ToolbarGap, CommandArchive}};
const EditionSets kSleuthSets{
    kSleuthButtons,
    {CommandIndex, CommandFamilyPage, CommandSearchWizard, CommandSearchResults, CommandHourglassTree,
     CommandJournal, CommandWebSite, CommandMessageBoards, CommandWriteToAgency, CommandArticles,
     CommandLinks, CommandHowToGuide},
    {CommandIndex, CommandFamilyPage, CommandHourglassTree, CommandWebSite, CommandMessageBoards,
     CommandWriteToAgency, CommandArticles, CommandLinks, CommandHowToGuide, ToolbarGap, CommandArchive},
    {CommandIndex, CommandFamilyPage, CommandHourglassTree, CommandWebSite, CommandMessageBoards,
     CommandWriteToAgency, CommandArticles, CommandLinks, CommandHowToGuide, ToolbarGap, CommandArchive}};

struct FormatSet {
    std::initializer_list<int> kinds;
    std::initializer_list<int> commands;
};
const FormatSet kFormatSets[] = {
    {{AncestorTree, DescendantTree, AncestorFan, DescendantFan, HourglassFan, HourglassTree, VerticalTree},
     {CommandFormat, CommandItems, CommandGenerations, CommandBoxStyles, CommandTextStyles, CommandOptions,
      CommandSaveView, CommandZoomIn, CommandZoomOut}},
    {{OutlineTree},
     {CommandFormat, CommandItems, CommandPeopleToInclude, CommandGenerations, CommandTextStyles,
      CommandOptions, CommandSaveView, CommandZoomIn, CommandZoomOut}},
    {{KinshipReport, RelationshipReport, MarriageReport, LdsOrdinancesReport, LdsSealingReport},
     {CommandFormat, CommandTextStyles, CommandSaveView, CommandZoomIn, CommandZoomOut}},
    {{CalendarView},
     {CommandItems, CommandPeopleToInclude, CommandBoxStyles, CommandTextStyles, CommandSaveView,
      CommandZoomIn, CommandZoomOut}},
    {{GroupSheet}, {CommandItems, CommandTextStyles, CommandSaveView, CommandZoomIn, CommandZoomOut}},
    {{CustomReport},
     {CommandFormat, CommandItems, CommandPeopleToInclude, CommandTextStyles, CommandSaveView, CommandZoomIn,
      CommandZoomOut}},
    {{LabelsView},
     {CommandItems, CommandPeopleToInclude, CommandBoxStyles, CommandTextStyles, CommandOptions,
      CommandSaveView, CommandZoomIn, CommandZoomOut}},
    {{ScrapbookTable}, {CommandZoomIn, CommandZoomOut}},
    {{DataErrorsReport, DocumentedEventsReport, BibliographyReport},
     {CommandFormat, CommandPeopleToInclude, CommandTextStyles, CommandOptions, CommandSaveView,
      CommandZoomIn, CommandZoomOut}},
    {{MedicalReport, AddressReport, BirthdayReport, ParentageReport, AlternateFactsReport},
     {CommandFormat, CommandPeopleToInclude, CommandTextStyles, CommandSaveView, CommandZoomIn,
      CommandZoomOut}},
    {{RegisterReport, NgsReport, AhnentafelReport},
     {CommandFormat, CommandGenerations, CommandTextStyles, CommandOptions, CommandSaveView, CommandZoomIn,
      CommandZoomOut}},
    {{BookIndexView}, {CommandOptions, CommandTextStyles, CommandZoomIn, CommandZoomOut}},
    {{BookContentsView}, {CommandTextStyles, CommandZoomIn, CommandZoomOut}},
    {{KinseekerReport, ResearchJournal}, {CommandItems, CommandTextStyles, CommandZoomIn, CommandZoomOut}},
    {{TimelineView},
     {CommandItems, CommandPeopleToInclude, CommandFormat, CommandBoxStyles, CommandTextStyles,
      CommandSaveView, CommandZoomIn, CommandZoomOut}},
    {{AllInOneTree},
     {CommandItems, CommandGenerations, CommandBoxStyles, CommandTextStyles, CommandOptions, CommandZoomIn,
      CommandZoomOut}},
    {{MapView},
     {CommandFormat, CommandMaximumWidths, CommandChangeMap, CommandItems, CommandPeopleToInclude,
      CommandTextStyles, CommandCheckPlaces, CommandSaveView, CommandZoomIn, CommandZoomOut}},
};
constexpr int kTrees[] = {
    AncestorTree, DescendantTree, AncestorFan,  DescendantFan,
    HourglassFan, HourglassTree,  TimelineView, VerticalTree};  // their format has a picture of its own

}  // namespace

int Toolbar_WidthLevel(int width) { return width < 800 ? 0 : width < 1024 ? 1 : 2; }

std::span<const ToolbarButton> Toolbar_GetChoice() { return kButtons; }

bool Toolbar_CanBeChosen(int command) {
    return std::ranges::find(kButtons, command, &ToolbarButton::command) != std::end(kButtons);
}

std::vector<ToolbarButton> Toolbar_GetSet(int view_kind, bool archive, int width_level,
                                          const std::vector<int>& custom) {
    if (view_kind == ScrapbookTable) {
        std::vector<ToolbarButton> set = Pick(kButtons, {CommandBack});
        Append(set, Pick(kTools, {CommandLeaveScrapbookTable, CommandPrint, CommandPageSetup}));
        return set;
    }
    if (!archive && !custom.empty()) return Pick(kButtons, custom);
    const int edition = Vkw_Edition();
    const EditionSets& sets = edition == EditionSmallViewer ? kViewerSets
                              : edition == EditionSleuth    ? kSleuthSets
                                                            : kUsualSets;
    const bool is_chart = !Toolbar_GetFormatSet(view_kind).empty();
    std::vector<ToolbarButton> set = Pick(sets.buttons, !archive   ? sets.usual
                                                        : is_chart ? sets.archive_chart
                                                                   : sets.archive);
    if (archive) set.back() = kBackToArchive;
    if (view_kind == ArchiveView && (edition == EditionDisc || edition == EditionArchive))
        Append(set, Pick(kTools, {ToolbarGap, CommandArchivePages}));
    std::erase_if(set,
                  [width_level](const ToolbarButton& button) { return button.width_level > width_level; });
    return set;
}

std::vector<ToolbarButton> Toolbar_GetFormatSet(int view_kind) {
    for (const FormatSet& row : kFormatSets) {
        if (std::ranges::find(row.kinds, view_kind) == row.kinds.end()) continue;
        std::vector<ToolbarButton> set = Pick(kTools, row.commands);
        for (ToolbarButton& button : set) {
            if (button.command == CommandFormat && view_kind == MapView) button = kMapFormat;
            if (button.command == CommandMaximumWidths && view_kind == MapView) button.tip = Tip::MapArea;
            if (button.command == CommandFormat && std::ranges::find(kTrees, view_kind) != std::end(kTrees))
                button.bitmap = TreeFormatPicture;
            if (button.command == CommandItems &&
                (view_kind == KinseekerReport || view_kind == ResearchJournal))
                button.tip = Tip::SearchItems;
        }
        return set;
    }
    return {};
}

const std::vector<ToolbarMenuItem>& Toolbar_GetMenu(int menu) {
    static const std::vector<ToolbarMenuItem> menus[] = {
        {},
        {{CommandAncestorFan, 1751}, {CommandAncestorTree, 1753}, {CommandVerticalTree, 1761}},
        {{CommandDescendantFan, 1751}, {CommandDescendantTree, 1753}},
        {{CommandHourglassFan, 1751}, {CommandHourglassTree, 1753}}};
    return menus[menu];
}
