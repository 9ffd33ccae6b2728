/*
 * Decides which buttons a view gets: Toolbar_GetSet for the upper bar, Toolbar_GetFormatSet for
 * the one with the tools. Tables describe the buttons with picture, tip, menu, width level and
 * event, while the sets are mostly bare lists of commands. Pick turns such a list into copies of
 * the table's entries, so a picture or tip can be changed for one view without touching the table.
 * The edition, archive mode, the width and the user's own choice decide between the lists.
 */
#include "shell/toolbar/toolbar_sets.h"

#include <algorithm>
#include <initializer_list>
#include <iterator>
#include <span>

#include "platform/base/system.h"
#include "storage/styles/view_type.h"
#include "texts/help.h"
#include "texts/labels.h"
#include "texts/shell.h"
#include "viewkit/command_ids.h"

namespace {

// clang-format off
// Those that the user can choose from, in the order in which they are offered.
constexpr ToolbarButton kButtons[] = {
    {CommandIndex,            Name::IndexPicture,            Tip::IndexButton,            0, 0, "Index"},
    {CommandBack,             Name::BackPicture,             Tip::BackButton,             0, 0, "Backward Button"},
    {CommandForward,          Name::ForwardPicture,          Tip::ForwardButton,          0, 0, "Forward Button"},
    {CommandFamilyPage,       Name::FamilyPagePicture,       Tip::FamilyPageButton,       0, 0, "Fam Pg"},
    {CommandSearchResults,    Name::ResultsPicture,          Tip::KinseekerReportButton,  0, 1, "Kinseeker Report"},
    {CommandScrapbookView,    Name::ScrapbookPicture,        Tip::ScrapbookButton,        0, 1, "Scrapbk"},
    {CommandAncestorTree,     Name::AncestorTreePicture,     Tip::AncestorTreeButton,     1},
    {CommandDescendantTree,   Name::DescendantTreePicture,   Tip::DescendantTreeButton,   2},
    {CommandHourglassTree,    Name::HourglassTreePicture,    Tip::HourglassTreeButton,    3},
    {CommandAllInOneTree,     Name::AllInOneTreePicture,     Tip::AllInOneTreeButton},
    {CommandOutlineTree,      Name::OutlineTreePicture,      Tip::OutlineButton,          0, 1, "Outline"},
    {CommandGenealogyReport,  Name::GenealogyReportPicture,  Tip::GenealogyReportButton,  0, 0, "GenRpt"},
    {CommandGroupSheet,       Name::GroupSheetPicture,       Tip::GroupSheetButton,       0, 0, "FamGrp"},
    {CommandLastReport,       Name::ReportsPicture,          Tip::ReportsButton,          0, 0, "Report"},
    {CommandBooks,            Name::BooksPicture,            Tip::BooksButton,            0, 0, "Books"},
    {CommandTimeline,         Name::TimelinePicture,         Tip::TimelineButton,         0, 1, "Timeline"},
    {CommandCalendar,         Name::CalendarPicture,         Tip::CalendarButton,         0, 1, "Calendar"},
    {CommandOnline,           Name::OnlinePicture,           Tip::OnlineButton,           0, 0, "Online"},
    {CommandArchive,          Name::SearchPicture,           Tip::ArchiveButton,          0, 0, "Search"},
    {CommandMap,              Name::MapPicture,              Tip::MapButton},
    {CommandSearchCenter,     Name::SearchCenterPicture,     Tip::KinseekerCenterButton,  0, 0, "Kinseeker Center"},
    {CommandJournal,          Name::JournalPicture,          Tip::ResearchJournalButton,  0, 0, "Research Journal"},
    {CommandBeginnersGuide,   Name::GuidePicture,            Tip::BeginnersGuideButton},
    {CommandPublishingCenter, Name::PublishingCenterPicture, Tip::PublishingCenterButton, 0, 0, "Publishing Center"},
};
// Those that views bring along.
constexpr ToolbarButton kTools[] = {
    {CommandLeaveScrapbookTable, Name::ScrapbookPicture,     Tip::LeaveScrapbookTableButton},
    {CommandPrint,               Name::PrintPicture,         Tip::PrintButton},
    {CommandPageSetup,           Name::PrintSetupPicture,    Tip::PageSetupButton},
    {CommandFormat,              Name::ReportFormatPicture,  Tip::FormatButton},
    {CommandItems,               Name::ItemsPicture,         Tip::ItemsButton},
    {CommandGenerations,         Name::GenerationsPicture,   Tip::GenerationsButton},
    {CommandOptions,             Name::OptionsPicture,       Tip::OptionsButton},
    {CommandPeopleToInclude,     Name::PeoplePicture,        Tip::PeopleToIncludeButton},
    {CommandBoxStyles,           Name::BoxStylesPicture,     Tip::BoxStylesButton},
    {CommandTextStyles,          Name::TextStylesPicture,    Tip::TextStylesButton},
    {CommandMaximumWidths,       Name::MaximumWidthsPicture, Tip::MaximumWidthsButton},
    {CommandChangeMap,           Name::MapSymbolsPicture,    Tip::ChangeMapButton},
    {CommandCheckPlaces,         Name::CheckPlacesPicture,   Tip::CheckPlacesButton},
    {CommandSaveView,            Name::SaveViewPicture,      Tip::SaveViewButton},
    {CommandZoomIn,              Name::ZoomInPicture,        Tip::ZoomInButton},
    {CommandZoomOut,             Name::ZoomOutPicture,       Tip::ZoomOutButton},
    {CommandArchivePages,        Name::ArchivePagesPicture,  Tip::ArchivePagesButton},
};
// Vinesleuth has pictures and tools of its own, and room for all of them.
constexpr ToolbarButton kSleuthButtons[] = {
    {CommandIndex,         Name::IndexPicture,          Tip::IndexButton},
    {CommandFamilyPage,    Name::FamilyPageWidePicture, Tip::FamilyPageButton},
    {CommandSearchWizard,  Name::SearchWizardPicture,   Tip::SearchWizardButton},
    {CommandSearchResults, Name::ResultsPicture,        Tip::KinseekerReportButton},
    {CommandHourglassTree, Name::HourglassTreePicture,  Tip::HourglassTreeButton},
    {CommandJournal,       Name::JournalPicture,        Tip::ResearchJournalButton},
    {CommandWebSite,       Name::WebSitePicture,        Tip::WebSiteButton},
    {CommandMessageBoards, Name::MessageBoardsPicture,  Tip::MessageBoardsButton},
    {CommandWriteToAgency, Name::LettersPicture,        Tip::LettersButton},
    {CommandArticles,      Name::ArticlesPicture,       Tip::ArticlesButton},
    {CommandLinks,         Name::LinksPicture,          Tip::LinksButton},
    {CommandHowToGuide,    Name::HowToGuidePicture,     Tip::HowToGuideButton},
    {CommandArchive,       Name::FindPicture,           Tip::SleuthArchiveButton},
};
// clang-format on
constexpr ToolbarButton kBackToArchive{CommandArchive, Name::ArchiveSearchPicture, Tip::SearchArchiveButton},
    kMapFormat{CommandFormat, Name::MapFormatPicture, Tip::MapFormatButton};

// Copies the entries of the commands, in the order of the list and not of the table. Each command
// but ToolbarGap must have an entry in buttons, because the result of the search is dereferenced
// as it is; so a new command goes into the table before a set names it. The default type lets a
// call pass a list in braces, from which no type can be deduced, while the user's own set comes as
// a vector.
template <class Commands = std::initializer_list<int>>
std::vector<ToolbarButton> Pick(std::span<const ToolbarButton> buttons, const Commands& commands) {
    std::vector<ToolbarButton> set;
    // A gap is in no table, so its entry is made here and holds just the command.
    for (const int command : commands)
        set.push_back(command == ToolbarGap ? ToolbarButton{ToolbarGap}
                                            : *std::ranges::find(buttons, command, &ToolbarButton::command));
    return set;
}

void Append(std::vector<ToolbarButton>& set, const std::vector<ToolbarButton>& more) {
    set.insert(set.end(), more.begin(), more.end());
}

// The three lists of an edition and the table that they are picked from; each command in them must
// be in that table. An initializer_list doesn't own its elements. Those of the constants below
// live as long as the constants do, but a record put together inside a function and returned would
// refer to elements that are gone.
struct EditionSets {
    std::span<const ToolbarButton> buttons;
    // Outside archive mode, unless the user has chosen buttons of his own.
    std::initializer_list<int> usual;
    // Must end with CommandArchive, as the next one must: Toolbar_GetSet overwrites the last entry
    // with kBackToArchive.
    std::initializer_list<int> archive;
    std::initializer_list<int> archive_chart;  // beside the tools of charts
};
// For every edition that has no sets of its own. The width thins them out: below 800 pixels the
// usual set loses CommandScrapbookView and CommandOutlineTree, and 15 of its 17 buttons are left.
// The archive set loses CommandTimeline and CommandCalendar as well.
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
// Here the archive sets are the long ones; outside archive mode there are only four buttons.
// CommandBack is in the set beside the tools of charts but not in the other archive set.
const EditionSets kViewerSets{
    kButtons,
    {CommandIndex, CommandBack, CommandFamilyPage, CommandArchive},
    {CommandIndex, CommandFamilyPage, CommandScrapbookView, CommandAncestorTree, CommandDescendantTree,
     CommandHourglassTree, CommandAllInOneTree, CommandOutlineTree, CommandGenealogyReport, CommandGroupSheet,
     CommandLastReport, CommandTimeline, CommandCalendar, ToolbarGap, CommandArchive},
    {CommandIndex, CommandBack, CommandFamilyPage, CommandScrapbookView, CommandAncestorTree,
     CommandDescendantTree, CommandHourglassTree, CommandAllInOneTree, CommandOutlineTree,
     CommandGenealogyReport, CommandGroupSheet, CommandLastReport, ToolbarGap, CommandArchive}};
// Picked from kSleuthButtons, as kButtons has no entry for CommandWebSite, CommandLinks and others
// named here. No entry of that table names a width level. The two archive lists are alike, so a
// change to one usually belongs in the other too.
const EditionSets kSleuthSets{
    kSleuthButtons,
    {CommandIndex, CommandFamilyPage, CommandSearchWizard, CommandSearchResults, CommandHourglassTree,
     CommandJournal, CommandWebSite, CommandMessageBoards, CommandWriteToAgency, CommandArticles,
     CommandLinks, CommandHowToGuide},
    {CommandIndex, CommandFamilyPage, CommandHourglassTree, CommandWebSite, CommandMessageBoards,
     CommandWriteToAgency, CommandArticles, CommandLinks, CommandHowToGuide, ToolbarGap, CommandArchive},
    {CommandIndex, CommandFamilyPage, CommandHourglassTree, CommandWebSite, CommandMessageBoards,
     CommandWriteToAgency, CommandArticles, CommandLinks, CommandHowToGuide, ToolbarGap, CommandArchive}};

// The tools for some kinds of view, in the order in which the bar shows them. The commands are
// looked up in kTools.
struct FormatSet {
    // A kind belongs in one row only, since the search stops at the first that has it.
    std::initializer_list<int> kinds;
    std::initializer_list<int> commands;
};
// A row here does two things. It gives its views the vertical bar, which Toolbar_SetButtons hides
// when there are no tools, and it makes Toolbar_GetSet treat them as charts. In archive mode a new
// row thus also changes the upper bar, from the archive set to archive_chart.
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
// OutlineTree isn't among them and keeps the picture of reports. AllInOneTree has no CommandFormat
// in its row, so it would make no difference here.
constexpr int kTrees[] = {
    AncestorTree, DescendantTree, AncestorFan,  DescendantFan,
    HourglassFan, HourglassTree,  TimelineView, VerticalTree};  // their format has a picture of its own

}  // namespace

// 799 gives 0, 800 and 1023 give 1, 1024 gives 2. A button stays when its own level isn't above
// this one. As no entry in the tables names a level above 1, levels 1 and 2 show the same buttons.
int Toolbar_WidthLevel(int width) { return width < 800 ? 0 : width < 1024 ? 1 : 2; }

// Refers to the constant table, so it stays valid for the whole run.
std::span<const ToolbarButton> Toolbar_GetChoice() { return kButtons; }

// Gaps and the tools that views bring along aren't in kButtons and so fail. Toolbar_LoadCustomSet
// drops what fails here, and that is what lets Toolbar_GetSet hand the loaded commands to Pick,
// which needs an entry for each.
bool Toolbar_CanBeChosen(int command) {
    return std::ranges::find(kButtons, command, &ToolbarButton::command) != std::end(kButtons);
}

// The first rule that fits decides: the scrapbook's table, then the user's own set, then the lists
// of the edition. Only the last are changed for the archive and thinned out by width. What the
// main window can't do is still in the result; Toolbar_SetButtons takes it out.
std::vector<ToolbarButton> Toolbar_GetSet(int view_kind, bool archive, int width_level,
                                          const std::vector<int>& custom) {
    // This view has the same four buttons in each edition and mode and at each width, whatever the
    // user has chosen.
    if (view_kind == ScrapbookTable) {
        std::vector<ToolbarButton> set = Pick(kButtons, {CommandBack});
        Append(set, Pick(kTools, {CommandLeaveScrapbookTable, CommandPrint, CommandPageSetup}));
        return set;
    }
    // Returned as it is, so a button that the user chose stays in a narrow window too, where a
    // standard set would lose it. The entries come from kButtons in each edition.
    if (!archive && !custom.empty()) return Pick(kButtons, custom);
    const int edition = Vkw_Edition();
    const EditionSets& sets = edition == EditionSmallViewer ? kViewerSets
                              : edition == EditionSleuth    ? kSleuthSets
                                                            : kUsualSets;
    // A view counts as a chart if it has tools of its own, so reports and the calendar do as well.
    const bool is_chart = !Toolbar_GetFormatSet(view_kind).empty();
    std::vector<ToolbarButton> set = Pick(sets.buttons, !archive   ? sets.usual
                                                        : is_chart ? sets.archive_chart
                                                                   : sets.archive);
    // The command stays the same; only the picture and the tip change. This has to come before the
    // pages are added below, or it would overwrite their button instead of the one for the
    // archive.
    if (archive) set.back() = kBackToArchive;
    // Depends on the view and the edition, not on archive mode.
    if (view_kind == ArchiveView && (edition == EditionDisc || edition == EditionArchive))
        Append(set, Pick(kTools, {ToolbarGap, CommandArchivePages}));
    // At 700 pixels the level is 0 and the entries with level 1 go; from 800 on they stay. The
    // order of the others is kept.
    std::erase_if(set,
                  [width_level](const ToolbarButton& button) { return button.width_level > width_level; });
    return set;
}

// Finds the row of the view kind, picks its tools and then adapts single buttons. The result also
// tells Toolbar_GetSet whether the view is a chart, so an empty one matters there too.
std::vector<ToolbarButton> Toolbar_GetFormatSet(int view_kind) {
    for (const FormatSet& row : kFormatSets) {
        if (std::ranges::find(row.kinds, view_kind) == row.kinds.end()) continue;
        std::vector<ToolbarButton> set = Pick(kTools, row.commands);
        // These are copies, so what is changed here doesn't reach kTools or the next view.
        for (ToolbarButton& button : set) {
            // The whole entry is replaced, picture and tip together. The conditions below change
            // one field each.
            if (button.command == CommandFormat && view_kind == MapView) button = kMapFormat;
            if (button.command == CommandMaximumWidths && view_kind == MapView) button.tip = Tip::MapArea;
            // MapView isn't in kTrees, so the picture set for maps above stays.
            if (button.command == CommandFormat && std::ranges::find(kTrees, view_kind) != std::end(kTrees))
                button.bitmap = Name::TreeFormatPicture;
            // Both search for people, so the tip differs while the picture and the command stay.
            if (button.command == CommandItems &&
                (view_kind == KinseekerReport || view_kind == ResearchJournal))
                button.tip = Tip::SearchItems;
        }
        return set;
    }
    // No row: the vertical bar is hidden for this view.
    return {};
}

// The number is the one in ToolbarButton::menu and must be from 0 to 3. Menu 0 is empty and
// belongs to the buttons that carry out their command at once. A new menu goes at the end, since
// the entries of kButtons refer to the others by their place. Each text needs its archive form at
// the next number, because OfferMenu adds the mode to it.
const std::vector<ToolbarMenuItem>& Toolbar_GetMenu(int menu) {
    static const std::vector<ToolbarMenuItem> menus[] = {
        {},
        {{CommandAncestorFan, Text::MenuFan},
         {CommandAncestorTree, Text::MenuStandard},
         {CommandVerticalTree, Text::MenuVertical}},
        {{CommandDescendantFan, Text::MenuFan}, {CommandDescendantTree, Text::MenuStandard}},
        {{CommandHourglassFan, Text::MenuFan}, {CommandHourglassTree, Text::MenuStandard}}};
    // The lists are made at the first call and kept, so the reference stays valid.
    return menus[menu];
}
