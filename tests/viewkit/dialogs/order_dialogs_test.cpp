// Small dialogs of charts and reports: the order of people, the zoom, and what to do with a chart that is too
// large.

#include "driver/drive.h"
#include "platform/base/errors/error.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "viewkit/dialogs/sort_order_dialog.h"
#include "viewkit/dialogs/too_big_dialog.h"
#include "viewkit/dialogs/zoom_dialog.h"
#include "viewkit/family_view.h"
#include "viewkit/viewkit_startup.h"

namespace {

class OrderDialogs : public FamilyView {
  protected:
    // The dialogs belong to the view library, so it is started before a test body opens a view.
    OrderDialogs() { Viewkit_Startup(); }
};

// The cases share one file, so an order stored by one is what the next finds: the second expects
// button 201, which the first clicked. A case runs the dialog three times: with its own steps and
// OK, with OK alone, and with a further click followed by Cancel.
TEST_F(OrderDialogs, EachButtonIsAnOrder) {
    Open(CustomReport);
    const struct {
        int style;
        bool people_to_include;
        const char* steps;
        FIELDCODE field;
        bool ascending;
    } cases[] = {
        {PermList, false, "expect \"Sort the people by\"\nclick #201", IND_NAME, false},
        {PermList, false, "expect #201\nclick #200", IND_NAME, true},
        {PermList, false, "click \"Birth date (oldest first)\"", IND_DATE_0, true},
        {PermList, false, "click \"Birth date (youngest first)\"", IND_DATE_0, false},
        {PermList, false, "click \"Don't sort individuals\"", FIELDCODE_NONE, false},
        {PermMarriage, false, "expect not Birth date\nclick #203", IND_DATE_0, false},
        {PermTimeline, false, "expect not \"Sort the people by\"\nclick #202", IND_DATE_0, true},
        {PermScrapbook, false, "click #102", ATTCH_CAPTION, false},
        {PermScrapbook, false, "click #103", ATTCH_CATEGORY, true},
        {PermScrapbook, false, "click #106", ATTCH_DATE_ORIGIN, false},
        {PermScrapbook, false, "", ATTCH_DATE_ORIGIN, false},  // it sorts again what came since
        {PermScrapbook, true, "click #201", IND_NAME, false},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.steps);
        const RecordNo style = Style_GetPermanent(File(), each.style);
        // One style record holds two orders under different keys, its own and that of the people
        // to include. Reading the wrong pair would make the last case see the ATTCH_DATE_ORIGIN of
        // the case before instead of IND_NAME.
        const StyleKey field = each.people_to_include ? Opt::IncludeSortField : Opt::SortField,
                       ascending = each.people_to_include ? Opt::IncludeAscending : Opt::SortAscending;
        const auto sort = [&] {
            return SortDlg_Run(main.owner.main_window, File(), style, each.style, each.people_to_include);
        };
        // Empty steps leave just the click on OK, as in the scrapbook case that repeats the order
        // already stored and still expects true.
        EXPECT_TRUE(Drive_Played(each.steps + std::string("\nclick OK"), sort));
        EXPECT_EQ(Style_GetValue(File(), style, field), static_cast<std::uint32_t>(each.field));
        EXPECT_EQ(Style_GetValue(File(), style, ascending) != 0, each.ascending);
        // OK without a change gives false, except for the scrapbook's own order, which gives true
        // even then and is left out here.
        if (each.style != PermScrapbook || each.people_to_include) {
            EXPECT_FALSE(Drive_Played("click OK", sort)) << "the order is the same";
        }
        // The two forms of the dialog have different buttons, so a number is picked that the form
        // has. After Cancel the stored field must still be the one written above.
        EXPECT_FALSE(Drive_Played(
            "click #" + std::string(each.style == PermScrapbook && !each.people_to_include ? "101" : "204") +
                "\nclick Cancel",
            sort));
        EXPECT_EQ(Style_GetValue(File(), style, field), static_cast<std::uint32_t>(each.field));
    }
}

// The results are not compared: the expect step in the script is the check, and Cancel closes the
// dialog. Kinds can share a title, as the two kinship reports do, while the scrapbook has two,
// chosen by people_to_include.
TEST_F(OrderDialogs, TheTitleTellsWhatIsSorted) {
    Open(CustomReport);
    const std::tuple<int, bool, const char*> cases[] = {{PermList, false, "Sort Report"},
                                                        {PermKinship, false, "Sort Kinship Report"},
                                                        {PermKinshipOnly, false, "Sort Kinship Report"},
                                                        {PermLabels, false, "Sort Labels and Cards"},
                                                        {PermScrapbook, false, "Sort Scrapbook"},
                                                        {PermTimeline, false, "Sort Timeline"},
                                                        {PermScrapbook, true, "Sort Individuals to Include"}};
    for (const auto& [style, people_to_include, title] : cases)
        Drive_Played(std::string("expect \"") + title + "\"\nclick Cancel", [&] {
            return SortDlg_Run(main.owner.main_window, File(), Style_GetPermanent(File(), style), style,
                               people_to_include);
        });
}

// The rows build on each other. Cancel in the second row must leave the 50 of the first, and the
// third clicks nothing but OK, so it ends at 50 because the dialog opens with the current zoom.
// Size to window is kept as 0.
TEST_F(OrderDialogs, TheZoomBeginsWithWhatIsShown) {
    Open(DescendantTree);
    const std::pair<const char*, int> cases[] = {{"click 50%\nclick OK", 50},
                                                 {"click 200%\nclick Cancel", 50},
                                                 {"click OK", 50},
                                                 {"click 200%\nclick OK", 200},
                                                 {"click Size to window\nclick OK", 0},
                                                 {"click Actual size\nclick OK", 100}};
    for (const auto& [steps, zoom] : cases) {
        Drive_Play(steps);
        ZoomDlg_Run(view);
        Drive_Finish();
        // The view and the stored setting must agree, after Cancel too.
        EXPECT_EQ(view.zoom_level, zoom) << steps;
        EXPECT_EQ(View_StoredZoom(view), zoom) << steps;
    }
}

TEST_F(OrderDialogs, AChartThatIsTooLargeOffersWhatCanBeDone) {
    Open(AncestorTree);
    const struct {
        // A set of bits, of which the answer is one. Where the script is empty, TooBigGoOn or
        // TooBigAccept comes back without a click, though Undo was offered as well.
        unsigned offered;
        const char* steps;
        unsigned answer;  // 0: cancelled
    } cases[] = {
        {TooBigGoOn | TooBigUndo, "", TooBigGoOn},
        {TooBigAccept | TooBigUndo, "", TooBigAccept},
        {TooBigAccept, "expect \"was truncated\"\nclick OK", TooBigAccept},
        {TooBigUndo | TooBigItems, "expect \"fit on one page\"\ngrey Custom tree\nclick Undo", TooBigUndo},
        {TooBigCustom | TooBigItems, "grey Undo\nclick Custom tree", TooBigCustom},
        {TooBigFont | TooBigItems, "expect \"not even one family\"\nclick Change font", TooBigFont},
        {TooBigFont | TooBigItems, "click Reduce items", TooBigItems},
        {TooBigFont | TooBigItems, "key Esc", 0},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.steps);
        EXPECT_EQ(Drive_Played(each.steps,
                               [&] {
                                   // Cancelling is expected as 0: if ViewTooBig_Ask leaves by an
                                   // error, the assignment is skipped and this starting value is
                                   // returned.
                                   unsigned answer = 0;
                                   Error_Try([&] { answer = ViewTooBig_Ask(view, each.offered); });
                                   return answer;
                               }),
                  each.answer);
    }
}

}  // namespace
