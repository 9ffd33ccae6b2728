// What can be chosen in each kind of view, and what is grey.

#include "platform/base/resources/texts.h"
#include "platform/ui/menus/menu.h"
#include "shell/whole_program.h"
#include "storage/styles/view_type.h"
#include "viewkit/command_ids.h"

namespace {

// The order is the key to kOffered: character n of a string there stands for entry n here, 19 in
// all with the two gaps. Adding or moving an entry means changing each string as well.
constexpr struct {
    // Shown when the item can be chosen. S stands for two commands, told apart only by their
    // place, at index 7 and 18.
    char letter;
    int command;
} kItems[] = {{'I', CommandItems},
              {'P', CommandPeopleToInclude},
              {'G', CommandGenerations},
              {'T', CommandTitle},
              {'O', CommandOptions},
              {' ', 0},
              {'F', CommandFormat},
              {'S', CommandSort},
              {'W', CommandMaximumWidths},
              {'M', CommandChangeMap},
              {'B', CommandBoxStyles},
              {'L', CommandTextStyles},
              {' ', 0},
              {'K', CommandBackgroundPicture},
              {'E', CommandExportView},
              {'D', CommandPrint},
              {'N', CommandBatchPrint},
              {'Z', CommandZoom},
              {'S', CommandDeleteSelected}};

// In the order of the items above; a dot is grey. Scrapbook and its table are empty here.
// clang-format off
const std::map<int, std::string> kOffered{
    {FamilyPage,             "..... ...... ..DN.."},
    {AncestorTree,           "I.GTO F.W.BL KED.ZS"},
    {DescendantTree,         "IPGTO F.W.BL KED.ZS"},
    {OutlineTree,            "IPGTO F...BL .ED.ZS"},
    {KinshipReport,          "..GT. F...BL .ED.Z."},
    {CalendarView,           "IP.T. ....BL ..D.Z."},
    {GroupSheet,             "I..T. F....L ..DNZ."},
    {CustomReport,           "IP.T. FSW.BL .ED.ZS"},
    {LabelsView,             "IP..O FSW.BL ..D.Z."},
    {ScrapbookView,          "..... ...... ...N.."},
    {ScrapbookTable,         "I..TO FS..BL ...NZ."},
    {FactsPage,              "..... ...... ..DN.."},
    {NotesPage,              "..... ...... ..DN.."},
    {AddressPage,            "..... ...... ..DN.."},
    {MedicalPage,            "..... ...... ..DN.."},
    {LineagePage,            "..... ...... ..DN.."},
    {MarriageFactsPage,      "..... ...... ..DN.."},
    {MarriageNotesPage,      "..... ...... ..DN.."},
    {ArchiveView,            "..... ...... ......"},
    {RelationshipReport,     "..GT. F...BL .ED.Z."},
    {DataErrorsReport,       ".P.TO FS..BL ..D.Z."},
    {MedicalReport,          ".P.T. FSW.BL ..D.Z."},
    {AddressReport,          ".P.T. FSW.BL ..D.Z."},
    {BirthdayReport,         ".P.T. FSW.BL ..D.Z."},
    {MarriageReport,         "...T. FSW.BL ..D.Z."},
    {ParentageReport,        ".P.T. FSW.BL ..D.Z."},
    {LdsOrdinancesReport,    "...T. FSW.BL ..D.Z."},
    {LdsSealingReport,       "...T. FSW.BL ..D.Z."},
    {DocumentedEventsReport, ".P.TO F....L ..D.Z."},
    {BibliographyReport,     ".P.TO F....L ..D.Z."},
    {AlternateFactsReport,   ".P.T. FS..BL ..D.Z."},
    {BooksView,              "..... ...... ......"},
    {RegisterReport,         "..GTO F....L ..D.Z."},
    {NgsReport,              "..GTO F....L ..D.Z."},
    {AhnentafelReport,       "..GTO F....L ..D.Z."},
    {AncestorFan,            "I.GTO F.W.BL KED.ZS"},
    {DescendantFan,          "IPGTO F.W.BL KED.ZS"},
    {HourglassFan,           "IPGTO F.W.BL KED.ZS"},
    {HourglassTree,          "IPGTO F.W.BL KED.ZS"},
    {KinseekerReport,        "I.GT. .S...L ..D.Z."},
    {TimelineView,           "IP.T. FS..BL .ED.ZS"},
    {VerticalTree,           "IPGTO F.W.BL KED.ZS"},
    {AllInOneTree,           "I.GTO ..W.BL KED.ZS"},
    {MapView,                "IP.TO F.WM.L ..D.Z."},
    {KinseekerCenter,        "..... ...... ......"},
    {ResearchJournal,        "I..T. .S..BL ..D.Z."},
    {PublishingCenter,       "..... ...... ......"},
};
// clang-format on

class GreyItems : public WholeProgram {
  protected:
    // Reads the state of the menus as one string in the shape of kOffered. For the calendar,
    // "IP.T. ....BL ..D.Z." has items, people and title open to choice, generations and options
    // grey.
    std::string Offered() {
        const Menu bar = GetMenu(main.app.main_window);
        // Items are greyed when a menu is about to drop down, and none does here, so each popup on
        // the bar is told that it opens. Sent, not posted, the message is dealt with before the
        // states below are read; without it they could still be those of an earlier view.
        for (int i = 0; i < GetMenuItemCount(bar); ++i)
            Window_SendMessage(main.app.main_window, WM_INITMENUPOPUP,
                               reinterpret_cast<WParam>(GetSubMenu(bar, i)), i);
        std::string offered;
        for (const auto& [letter, command] : kItems) {
            // A gap is never looked up: its 0 ends the expression, and the space goes into the
            // string.
            const bool grey = command && GetMenuState(bar, command, MF_BYCOMMAND) & MF_GRAYED;
            offered += grey ? '.' : letter;
        }
        return offered;
    }
};

TEST_F(GreyItems, OfEachKindOfView) {
    // The map goes by the number of the kind, not by the order of the table, and all kinds pass
    // through one window. What one leaves in the menus must be put right for the next.
    for (const auto& [kind, offered] : kOffered) {
        Main_ShowView(main, kind);
        Run();
        // A kind that fell back to another would have the wrong items compared below.
        EXPECT_EQ(main.app.view_kind, kind);
        // A failure is labelled with text 1184 + kind, as 1193 for kind 9.
        EXPECT_EQ(Offered(), offered) << ToUtf8(String_Load(1184 + kind));
    }
}

}  // namespace
