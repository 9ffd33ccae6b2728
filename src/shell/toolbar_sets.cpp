/*
 * Builds the rows of buttons for the toolbars from constant tables of command numbers. One table
 * holds the picture, tip and menu of each command, shorter lists name the commands of a set, and
 * Pick joins the two. Toolbar_GetSet chooses a list by edition, archive and view, then drops what
 * has no room in a narrow window. Toolbar_GetFormatSet looks for the row of a view kind; whether
 * it finds one also decides which archive list Toolbar_GetSet takes.
 */
#include "shell/toolbar_sets.h"

#include <algorithm>
#include <initializer_list>
#include <iterator>
#include <span>

#include "storage/view_type.h"

namespace {

// Every button there is, in the order in which they are offered.
// clang-format off
constexpr ToolbarButton kButtons[] = {
    {200, 103, 1200},       {437, 123, 1229},       {436, 122, 1230},       {201, 104, 1201},       {238, 131, 1218, 0, 1},
    {218, 105, 1202, 0, 1}, {202, 106, 1203, 1},    {203, 107, 1204, 2},    {247, 108, 1219, 3},    {419, 109, 1231},
    {204, 111, 1205, 0, 1}, {211, 110, 1216},       {207, 114, 1208},       {208, 115, 1209},       {210, 116, 1217},
    {246, 117, 1220, 0, 1}, {206, 113, 1207, 0, 1}, {229, 136, 1213},       {219, 119, 1211},       {420, 132, 1236},
    {421, 133, 1237},       {422, 134, 1238},       {361, 168, 1253},       {423, 135, 1239},       {432, 105, 1232},
    {106, 124, 1233},       {108, 125, 1234},
    // tools of charts and reports
    {309, 138, 1222},       {290, 139, 1223},       {293, 140, 1224},       {294, 143, 1227},       {295, 144, 1228},
    {310, 141, 1225},       {311, 142, 1226},       {312, 164, 1241},       {315, 165, 1242},       {139, 166, 1243},
    {233, 167, 1252},       {611, 120, 1214},       {610, 121, 1215},
};
// clang-format on

// The second edition has pictures and tools of its own, and room for all of them.
constexpr ToolbarButton kSleuthButtons[] = {
    {200, 103, 1200}, {201, 148, 1201}, {60, 149, 1244},  {238, 131, 1218}, {247, 108, 1219},
    {422, 134, 1238}, {463, 150, 1245}, {460, 151, 1246}, {457, 152, 1247}, {459, 153, 1248},
    {461, 154, 1249}, {357, 155, 1250}, {219, 147, 1251},
};

// Keeps the order of `commands`. The search result is used unchecked, so a command other than
// ToolbarGap must have a row in `buttons`: add the button before you name it in a list.
std::vector<ToolbarButton> Pick(std::span<const ToolbarButton> buttons, std::initializer_list<int> commands) {
    std::vector<ToolbarButton> set;
    for (const int command : commands)
        set.push_back(command == ToolbarGap ? ToolbarButton{ToolbarGap}
                                            : *std::ranges::find(buttons, command, &ToolbarButton::command));
    return set;
}

// The lists don't own their numbers: an initializer_list only points to an array, which here lives
// as long as the constant that it initializes. Keep such sets at namespace scope.
struct EditionSets {
    std::span<const ToolbarButton> buttons;
    std::initializer_list<int> usual;
    // For views without a format set. Both archive lists have to end with 219, because
    // Toolbar_GetSet overwrites the last button.
    std::initializer_list<int> archive;
    std::initializer_list<int> archive_chart;  // beside the tools of charts
};
const EditionSets kUsualSets{
    kButtons,
    {200, 437, 201, 218, 202, 203, 247, 419, 204, 211, 207, 208, 420, 421, 423, 229, 219, 361},
    {200, 201, 218, 202, 203, 247, 419, 204, 211, 207, 208, 420, 246, 206, ToolbarGap, 219},
    {200, 201, 218, 202, 203, 247, 419, 204, 211, 207, 208, 420, ToolbarGap, 219}};
const EditionSets kViewerSets{
    kButtons,
    {200, 437, 201, 219},
    {200, 201, 218, 202, 203, 247, 419, 204, 211, 207, 208, 246, 206, ToolbarGap, 219},
    {200, 437, 201, 218, 202, 203, 247, 419, 204, 211, 207, 208, ToolbarGap, 219}};
// The numbers must be in kSleuthButtons. Its buttons have no width level, so this edition keeps
// its full row at 700 pixels too.
const EditionSets kSleuthSets{kSleuthButtons,
                              {200, 201, 60, 238, 247, 422, 463, 460, 457, 459, 461, 357, 219},
                              {200, 201, 247, 463, 460, 457, 459, 461, 357, ToolbarGap, 219},
                              {200, 201, 247, 463, 460, 457, 459, 461, 357, ToolbarGap, 219}};

// The first row that holds a view kind wins, so a kind belongs in one row only.
struct FormatSet {
    std::initializer_list<int> kinds;
    std::initializer_list<int> commands;
};
const FormatSet kFormatSets[] = {
    {{AncestorTree, DescendantTree, AncestorFan, DescendantFan, HourglassFan, HourglassTree, VerticalTree},
     {309, 290, 293, 310, 311, 294, 233, 611, 610}},
    {{OutlineTree}, {309, 290, 295, 293, 311, 294, 233, 611, 610}},
    {{KinshipReport, RelationshipReport, MarriageReport, LdsOrdinancesReport, LdsSealingReport},
     {309, 311, 233, 611, 610}},
    {{CalendarView}, {290, 295, 310, 311, 233, 611, 610}},
    {{GroupSheet}, {290, 311, 233, 611, 610}},
    {{CustomReport}, {309, 290, 295, 311, 233, 611, 610}},
    {{LabelsView}, {290, 295, 310, 311, 294, 233, 611, 610}},
    {{ScrapbookTable}, {611, 610}},
    {{DataErrorsReport, DocumentedEventsReport, BibliographyReport}, {309, 295, 311, 294, 233, 611, 610}},
    {{MedicalReport, AddressReport, BirthdayReport, ParentageReport, AlternateFactsReport},
     {309, 295, 311, 233, 611, 610}},
    {{RegisterReport, NgsReport, AhnentafelReport}, {309, 293, 311, 294, 233, 611, 610}},
    {{BookIndexView}, {294, 311, 611, 610}},
    {{BookContentsView}, {311, 611, 610}},
    {{KinseekerReport, ResearchJournal}, {290, 311, 611, 610}},
    {{TimelineView}, {290, 295, 309, 310, 311, 233, 611, 610}},
    {{AllInOneTree}, {290, 293, 310, 311, 294, 611, 610}},
    {{MapView}, {309, 312, 315, 290, 295, 311, 139, 233, 611, 610}},
};
constexpr int kTrees[] = {
    AncestorTree, DescendantTree, AncestorFan,  DescendantFan,
    HourglassFan, HourglassTree,  TimelineView, VerticalTree};  // their format has a picture of its own

}  // namespace

int Toolbar_WidthLevel(int width) { return width < 800 ? 0 : width < 1024 ? 1 : 2; }

std::vector<ToolbarButton> Toolbar_GetSet(int view_kind, int edition, bool archive, int width_level) {
    if (view_kind == ScrapbookTable) return Pick(kButtons, {437, 432, 106, 108});
    const EditionSets& sets = edition == 3 ? kViewerSets : edition == 11 ? kSleuthSets : kUsualSets;
    // Reports count as charts here: a kind with a row in kFormatSets gets the list
    // `archive_chart`.
    const bool is_chart = !Toolbar_GetFormatSet(view_kind).empty();
    std::vector<ToolbarButton> set = Pick(sets.buttons, !archive   ? sets.usual
                                                        : is_chart ? sets.archive_chart
                                                                   : sets.archive);
    // The same command with another picture and tip. This works only while 219 is last in the
    // list.
    if (archive) set.back() = {219, 182, 1212};
    // At 700 pixels the level is 0, so the usual set loses 218 and 204 and keeps 16 of its 18
    // buttons. A gap has level 0 and stays.
    std::erase_if(set,
                  [width_level](const ToolbarButton& button) { return button.width_level > width_level; });
    return set;
}

// Takes its buttons from kButtons whatever the edition, and alters single ones in the copy, not in
// the table.
std::vector<ToolbarButton> Toolbar_GetFormatSet(int view_kind) {
    for (const FormatSet& row : kFormatSets) {
        if (std::ranges::find(row.kinds, view_kind) == row.kinds.end()) continue;
        std::vector<ToolbarButton> set = Pick(kButtons, row.commands);
        for (ToolbarButton& button : set) {
            // The map isn't in kTrees, so the next test doesn't overwrite this picture.
            if (button.command == 309 && view_kind == MapView) button = {309, 163, 1240};
            if (button.command == 309 && std::ranges::find(kTrees, view_kind) != std::end(kTrees))
                button.bitmap = 137;
            if (button.command == 290 && (view_kind == KinseekerReport || view_kind == ResearchJournal))
                button.tip = 1235;
        }
        return set;
    }
    return {};
}

// `menu` comes from ToolbarButton::menu and is used as an index without a check: 0 is the empty
// menu, 1 to 3 belong to 202, 203 and 247. The reference stays valid because the table is static.
const std::vector<ToolbarMenuItem>& Toolbar_GetMenu(int menu) {
    static const std::vector<ToolbarMenuItem> menus[] = {
        {}, {{412, 1751}, {202, 1753}, {418, 1761}}, {{413, 1751}, {203, 1753}}, {{414, 1751}, {247, 1753}}};
    return menus[menu];
}
