/*
 * Shows charts of small made-up families in a real view and checks what a user would notice: who
 * is on them, what is drawn, what a click selects, where the view stands after a rebuild and which
 * questions are asked. A test sets styles and answers first and then calls Show(), because layout
 * and questions happen while the view is created. From then on the file belongs to the main
 * window, so tests reach it through chart.file() until Close() or Set() brings it back. Show()
 * also empties the list of messages, which therefore tells about the latest chart.
 */
#include "charts/chart_view_test.h"

#include <thread>

#include "boxes/box_border.h"
#include "charts/all_in_one/all_in_one_view.h"
#include "charts/fan/fan_view.h"
#include "support/kept_text.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"

namespace {

// Tests of what must hold for every kind loop over this list, so a kind that is missing here isn't
// covered by them.
constexpr int kAllKinds[] = {AncestorFan,   DescendantFan, HourglassFan,
                             HourglassTree, VerticalTree,  AllInOneTree};

TEST_F(ChartViewTest, EveryKindMarksAndIndexesWhomItShowsAndItsRootCanBeClicked) {
    const Cousins c = MarriedCousins();
    Person();  // a stranger
    // He and the three above him are in five of the six charts below. The descendant fan is the
    // exception and gets a list of its own.
    const std::set above{c.he, c.his_father, c.grandfather, c.grandmother};
    const auto with = [&](std::initializer_list<RecordNo> more) {
        std::set all = above;
        all.insert(more);
        return all;
    };
    // Wives and husbands count too: the vertical tree has his wife but not their child, and only
    // the all-in-one tree goes on to her father.
    const std::map<int, std::set<RecordNo>> shown{{AncestorFan, above},
                                                  {DescendantFan, {c.he, c.she, c.child}},
                                                  {HourglassFan, with({c.she, c.child})},
                                                  {HourglassTree, with({c.she, c.child})},
                                                  {VerticalTree, with({c.she})},
                                                  {AllInOneTree, with({c.she, c.child, c.her_father})}};
    for (const auto& [type, people] : shown) {
        SCOPED_TRACE(type);
        BookPages index;
        const ChartView& chart = Show(type, c.he, &index);
        // Comparing sets ignores how often somebody is indexed; it matters only that nobody is
        // missing or too many.
        EXPECT_EQ(std::set(index.people.at(0).begin(), index.people.at(0).end()), people);
        // The ancestor fan marks four people and the descendant fan three, in the same file, so
        // marks that piled up from chart to chart would spoil the count.
        Window_SendMessage(chart.window, VIEW_MARK_SELECTED, IND_TEMP_1);
        EXPECT_EQ(Cache_GetMarkCount(chart.file()), people.size());

        // The middle of the root's rectangle must hit the root himself. The corner of the same
        // page hits nobody, and that click has to take the selection away again.
        const ViewPlace root = chart.PlaceOf(ViewHome);
        Click({(root.rect.left + root.rect.right) / 2, (root.rect.top + root.rect.bottom) / 2, root.page});
        EXPECT_EQ(Selected(), c.he);
        Click({1, 1, root.page});
        EXPECT_EQ(Selected(), 0);
        EXPECT_TRUE(messages.empty());
    }
}

// Compares the computed layout with the painted picture: whatever the layout lists must leave ink
// where the layout says it is.
TEST_F(ChartViewTest, EveryLineAndFrameIsOnPaper) {
    const Cousins c = MarriedCousins();
    for (const int type : kAllKinds) {
        SCOPED_TRACE(type);
        Show(type, c.he);
        const DrawnChart drawn(*view);
        // Fans keep their strokes as radius and angle around a centre, the other charts as
        // straight lines and boxes on sheets, so each needs its own way to find the points to look
        // at.
        if (const auto* fan = dynamic_cast<const FanView*>(view.get())) {
            // Fan_PointAt counts from the middle of the fan, while Ink() wants places of the
            // chart, hence the centre is added.
            const auto ink = [&](Point at) {
                return drawn.Ink({at.x + fan->centre.x, at.y + fan->centre.y});
            };
            EXPECT_FALSE(fan->fan.lines.empty());
            for (const FanStroke& line : fan->fan.lines) {
                // A stroke with two equal radii is an arc, and its middle lies on the circle at
                // the mean angle. The middle between its ends would miss it: for a half circle of
                // radius 3000 that is the centre, 3000 away from the line. Strokes with different
                // radii are checked halfway between their ends.
                const Point from = Fan_PointAt(line.radius1, line.angle1),
                            to = Fan_PointAt(line.radius2, line.angle2);
                EXPECT_GT(ink(line.radius1 == line.radius2
                                  ? Fan_PointAt(line.radius1, (line.angle1 + line.angle2) / 2)
                                  : Point{(from.x + to.x) / 2, (from.y + to.y) / 2}),
                          99);
            }
            // Of each frame the outer edge is checked, at the middle of its angle.
            for (const auto& [who, shape, generation, inwards, reach, bounds] : fan->fan.segments)
                EXPECT_GT(ink(Fan_PointAt(shape.outer, (shape.start + shape.end) / 2)), 99) << who.individual;
            continue;
        }
        const ChartSheet& sheet = static_cast<const SheetView&>(*view).sheets.at(0);
        EXPECT_FALSE(sheet.lines.empty());
        for (const ChartLine& line : sheet.lines)
            EXPECT_GT(
                drawn.Ink({static_cast<int>(line.x1 + line.x2) / 2, static_cast<int>(line.y1 + line.y2) / 2}),
                99);
        // The frame is checked at half its height on the left and on the right, where a text in
        // the box can't be taken for it as long as it keeps off the edges.
        for (const ChartBox& box : sheet.boxes)
            for (const Length x : {box.place.x, box.place.right()})
                EXPECT_GT(drawn.Ink({static_cast<int>(x), static_cast<int>(box.place.middle())}), 99)
                    << box.who.individual;
    }
}

TEST_F(ChartViewTest, ADoubleClickOnAContinuationBoxLeadsToItsTwin) {
    const RecordNo root = Person();
    // Sixty children are too many for one page, so the tree is divided and gets boxes that lead
    // from one page to another.
    Family(root, Person(SexFemale), People(60));
    const auto& chart = static_cast<SheetView&>(Show(HourglassTree, root));
    const ChartBox& box = *std::ranges::find(chart.sheets[0].boxes, BoxKind::ContinuedOn, &ChartBox::kind);
    Click({static_cast<int>(box.place.x), static_cast<int>(box.place.y), 1});
    // The double click is sent without a place. It acts on the box that the click before it
    // selected.
    Window_SendMessage(chart.window, WM_LBUTTONDBLCLK);
    // Sheets count from 0 and pages from 1: the twin is on sheet 1, which is page 2, and the click
    // above went to page 1 for sheet 0.
    EXPECT_EQ(chart.selection.sheet, 1);
    EXPECT_EQ(chart.sheets[1].boxes.at(chart.selection.box).kind, BoxKind::ContinuedFrom);
    EXPECT_EQ(View_TopPage(chart), 2);
}

TEST_F(ChartViewTest, AChartOfAnotherShapeIsShownFromItsRoot) {
    const RecordNo root = Person();
    Family(root, Person(SexFemale), People(60));
    ChartView& chart = Show(HourglassTree, root);
    // From the last page the view is far from the root. If it kept that position in the new shape,
    // the root would be out of sight.
    View_ShowEnd(chart, ViewLast);
    Style_SetValue(chart.file(), chart.style, Opt::TreeFormat, 0);
    View_Rebuild(chart);
    // It is enough that the upper left corner of the root is in the window; a large box may reach
    // beyond it.
    const Rect place = View_RectToDevice(chart, chart.PlaceOf(ViewHome));
    EXPECT_TRUE(Window_ClientRect(chart.window).contains({place.left, place.top}));
}

TEST_F(ChartViewTest, AChartThatGrowsStaysWhereTheUserLooked) {
    // Nine generations are 511 people, so that the chart at eight or nine is much larger than the
    // window and at three is small.
    const RecordNo root = WithAncestors(9);
    Set(VerticalTree, Opt::TreeFormat, 0);
    Set(VerticalTree, Opt::AncestorGenerations, 3);
    auto& chart = static_cast<SheetView&>(Show(VerticalTree, root));
    // Somebody who isn't in the chart counts as not seen. The boxes are looked up anew at each
    // call, since a rebuild may replace them.
    const auto sees = [&](RecordNo person) {
        const auto& boxes = chart.sheets[0].boxes;
        const auto box = std::ranges::find(boxes, person, [](const ChartBox& b) { return b.who.individual; });
        return box != boxes.end() &&
               Box_RectsIntersect(View_RectToDevice(chart, {.rect = ToRect(box->place)}),
                                  Window_ClientRect(chart.window));
    };
    const auto rebuild = [&](int generations) {
        Style_SetValue(chart.file(), chart.style, Opt::AncestorGenerations, generations);
        View_Rebuild(chart);
    };
    EXPECT_TRUE(sees(root));
    // Growing, shrinking and growing again must each leave the root in view, as nothing else has
    // been looked at yet.
    for (const int generations : {8, 3, 8}) {
        rebuild(generations);
        EXPECT_TRUE(sees(root)) << generations;
    }
    // Somebody else, whom the user looks at.
    const RecordNo ancestor = chart.PersonNear({1, 1, 0});
    // The one nearest to the corner is far from the root, so scrolling to him takes the root out
    // of the window. Only then can the next rebuilds show that the view follows him and not the
    // root.
    View_ScrollIntoView(chart, *chart.PlaceOfPerson(ancestor));
    EXPECT_FALSE(sees(root));
    for (const int generations : {9, 8}) {
        rebuild(generations);
        EXPECT_TRUE(sees(ancestor)) << generations;
    }
    // With three generations his box no longer exists, and the view has to fall back on the root.
    rebuild(3);
    EXPECT_TRUE(sees(root)) << "the ancestor is gone";
}

TEST_F(ChartViewTest, FitToPageAsksOnceAndOnlyKeepsWhatMadeItFit) {
    const RecordNo root = WithAncestors(8);
    // The question comes while Show() creates the view, so the answer must be set before. No turns
    // the format from 0 to 1 and leaves all eight generations.
    answer = IDNO;
    Set(AncestorFan, Opt::TreeFormat, 0);
    const ChartView* chart = &Show(AncestorFan, root);
    EXPECT_EQ(chart->Setting(Opt::TreeFormat), 1);
    EXPECT_EQ(chart->item_count, 8);

    // Where a single box is too large, nothing is given up.
    answer = IDYES;
    // The first answer has switched fitting off, so it has to be switched on again for the next
    // try.
    Set(AncestorFan, Opt::TreeFormat, 0);
    const RecordNo style = Style_GetPermanent(*file, PermFanAncestor);
    for (const StyleKey margin : {Opt::MarginTop, Opt::MarginLeft}) Style_SetFloat(*file, style, margin, 10);
    // The copy is taken before the chart is shown, to prove afterwards that the failed attempt
    // left no trace in the style.
    const RecordNo before = Style_CopyToFile(*file, style, *file);
    chart = &Show(AncestorFan, root);
    EXPECT_EQ(messages, (std::vector{String_Load(16513), String_Load(16514)}));
    EXPECT_EQ(chart->item_count, 8);
    // Set() closes the view, which brings the file back for the comparison, and gives the format
    // the value it has in the copy. Whatever else had changed would still make the two differ.
    Set(AncestorFan, Opt::TreeFormat, 0);
    EXPECT_TRUE(Style_Equal(*file, style, before));
    Style_Free(*file, before);

    // With room enough, Yes leads to a single page with fewer generations and one message, the
    // question itself.
    for (const StyleKey margin : {Opt::MarginTop, Opt::MarginLeft}) Style_SetFloat(*file, style, margin, 0);
    chart = &Show(AncestorFan, root);
    EXPECT_EQ(messages.size(), 1);
    EXPECT_EQ(chart->pages_across * chart->pages_down, 1);
    const int generations = chart->item_count;
    EXPECT_GT(generations, 3);
    // The same chart is opened again without a new Set(): what was given up is now in the style,
    // so it fits at once and nobody is asked.
    chart = &Show(AncestorFan, root);
    EXPECT_TRUE(messages.empty());
    EXPECT_EQ(chart->item_count, generations);
}

// On the same page, with as little given up as will do.
TEST_F(ChartViewTest, TheSmallerThePageTheMoreAFanGivesUpToFitIt) {
    // Six generations above and four below. Only the middle one of each three children has
    // children again, so each generation below has three people and the fan grows deep rather than
    // wide.
    const RecordNo root = WithAncestors(6), wife = Person(SexFemale);
    RecordNo parent = root;
    for (int generation = 0; generation < 4; ++generation) {
        const std::vector<RecordNo> children = People(3);
        Family(parent, parent == root ? wife : 0, children);
        parent = children[1];
    }
    const std::pair<const char*, StyleKey> settings[] = {
        {"generations", Opt::Generations},    {"up", Opt::AncestorGenerations},
        {"down", Opt::DescendantGenerations}, {"density", Opt::FanDensity},
        {"below", Opt::FanDensityDown},       {"own depths", Opt::VariableBoxes},
        {"degrees", Opt::FanDegrees},         {"shape", Opt::FanShape},
        {"rotated", Opt::FanRotate},          {"orientation", Opt::Orientation}};
    answer = IDYES;
    std::string all;
    for (const int type : {AncestorFan, DescendantFan, HourglassFan}) {
        Close();
        const int index = View_StyleIndexOfType(type);
        const RecordNo chosen = Style_GetPermanent(*file, index);
        // The fan starts with the roomiest settings, a full circle for instance, so that there is
        // something to give up.
        for (const auto& [key, value] : {std::pair(Opt::TreeFormat, 0u),
                                         {Opt::FanDegrees, 360u},
                                         {Opt::FanDensity, 1u},
                                         {Opt::FanDensityDown, 1u},
                                         {Opt::FanShape, 0u},
                                         {Opt::VariableBoxes, 0u},
                                         {Opt::FanRotate, 1u}})
            Style_SetValue(*file, chosen, key, value);
        // The page stays the same and the margins grow, which leaves less and less room for the
        // fan.
        for (const double margin : {0.5, 1.5, 2.0, 2.5, 3.0, 3.5}) {
            Close();
            // Each margin starts from a fresh copy of the chosen style. Otherwise what was given
            // up at 0.5 would already be missing at 1.5.
            const RecordNo style = Style_CopyToFile(*file, chosen, *file);
            Style_SetPermanent(*file, index, style);
            for (const StyleKey side : {Opt::MarginTop, Opt::MarginBottom, Opt::MarginLeft, Opt::MarginRight})
                Style_SetFloat(*file, style, side, margin);
            const ChartView& chart = Show(type, root);
            // std::to_string writes six decimals, so 0.5 becomes "0.500000" and its first three
            // characters are "0.5".
            all += "fan " + std::to_string(type) + ", margins " + std::to_string(margin).substr(0, 3) + ":";
            // Settings that are 0 are left out, so a name missing in the kept text means 0.
            for (const auto& [name, key] : settings)
                if (chart.Setting(key))
                    all += std::string(" ") + name + " " + std::to_string(chart.Setting(key)) + ",";
            all += " lines " + std::to_string(Style_EnumValues(chart.file(), chart.style).size()) + "; " +
                   std::to_string(chart.pages_across * chart.pages_down) + " pages" +
                   (messages.empty() ? "\n" : " after a question\n");
        }
    }
    ExpectAsKept("fans_fit_to_page", all);
}

TEST_F(ChartViewTest, InTheMiddleOfAnHourglassALongNameGoesOnInMoreLines) {
    const RecordNo root = Person();
    double radius = 0;
    for (const char16_t* surname : {u"\\Wolkenstein zu Hohenlangenberg\\",
                                    u"\\Wolkenstein zu Hohenlangenberg und Niederlangenberg\\"}) {
        Close();
        Ind_SetName(*file, root, IND_NAME, Name_SetText(surname));
        const auto& chart = static_cast<FanView&>(Show(HourglassFan, root));
        // std::exchange hands out the radius of the round before and stores the new one. The first
        // round compares with 0, the second with the shorter name, so the circle must have grown.
        EXPECT_GT(chart.fan.segments[0].shape.outer,
                  std::exchange(radius, chart.fan.segments[0].shape.outer));
    }
}

TEST_F(ChartViewTest, APerfectTreeOfTooManyGenerationsIsCutOrCollapsed) {
    // Two generations of people are enough, because the limit applies to the generations asked for
    // and not to those in the file.
    const RecordNo root = WithAncestors(2);
    Set(VerticalTree, Opt::TreeFormat, 0);
    for (const int button : {IDOK, IDCANCEL}) {
        answer = button;
        Set(VerticalTree, Opt::AncestorSpacing, 0);
        Set(VerticalTree, Opt::AncestorGenerations, 13);
        const ChartView& chart = Show(VerticalTree, root);
        // OK cuts 13 generations to 12 and keeps the perfect spacing. Cancel keeps the 13 and
        // gives up the spacing instead. Both are set anew in each round, since the first round
        // changes them.
        EXPECT_EQ(chart.Setting(Opt::AncestorGenerations), button == IDOK ? 12 : 13);
        EXPECT_EQ(chart.Setting(Opt::AncestorSpacing), button == IDOK ? 0 : 1);
    }
}

TEST_F(ChartViewTest, CancelAtTheQuestionGivesASmallChartOrNoneAndNeverEndlessQuestions) {
    const auto [first, last] = MarriedSiblings(20);
    int questions = 0;
    // The function counts before it answers, through the comma operator. With a real window a loop
    // of questions would hang, here it shows as a number above 1.
    Message_SetWindow([&](auto&&...) { return ++questions, AnswerCancel; });
    for (const int type : {AncestorFan, DescendantFan, HourglassFan, HourglassTree, VerticalTree}) {
        Set(type, Opt::AncestorGenerations, 99);
        questions = 0;
        // A fan of descendants has to start at the other end of the chain of marriages than charts
        // that go upwards.
        const bool up = type != DescendantFan;
        EXPECT_FALSE(Show(type, up ? last : first).empty) << type;
        EXPECT_EQ(questions, 1);
    }
    // A direct line knows no limit of generations.
    Set(DescendantFan, Opt::LineEnd, last);
    Set(DescendantFan, Opt::AllDescendants, 0);
    EXPECT_TRUE(Show(DescendantFan, first).empty);
}

// Each one's sister married the next.
TEST_F(ChartViewTest, AnAllInOneTreeThatFewerGenerationsDontMakeSmallerIsShownInPart) {
    const RecordNo first = Person();
    // The chain has 1 + 2 * 5001 = 10003 people, yet hardly any depth: it goes on sideways through
    // marriages, so fewer generations leave out nobody.
    RecordNo he = first;
    for (int i = 0; i < 5001; ++i) {
        const RecordNo she = Person(SexFemale), brother = Person();
        Family(he, she);
        // The assignment inside the list makes the brother both her sibling and the husband of the
        // next round. The parents are unknown, hence the zeros.
        Family(0, 0, {she, he = brother});
    }
    Set(AllInOneTree, Opt::AncestorGenerations, 7);
    int questions = 0;
    Message_SetWindow([&](auto&&...) { return ++questions, AnswerCancel; });
    const ChartView& chart = Show(AllInOneTree, first);
    EXPECT_FALSE(chart.empty);
    EXPECT_EQ(questions, 1);
    EXPECT_EQ(messages.size(), 1);  // that it is a part
    // Since fewer generations wouldn't help, the setting isn't touched.
    EXPECT_EQ(chart.Setting(Opt::AncestorGenerations), 7);
}

TEST_F(ChartViewTest, AnAllInOneTreeThatIsTooLargeAsksForFewerGenerationsUntilItIsNot) {
    const RecordNo root = Person();
    std::vector<RecordNo> generation{root};
    // This gives 1 + 30 + 600 + 10200 = 10831 people. Without the last generation it would be 631,
    // so here fewer generations do help, unlike in the chain above.
    for (const int children : {30, 20, 17}) {
        std::vector<RecordNo> next;
        for (const RecordNo parent : generation) {
            const std::vector<RecordNo> theirs = People(children);
            Family(parent, 0, theirs);
            next.insert(next.end(), theirs.begin(), theirs.end());
        }
        generation = next;
    }
    Message_SetWindow([&](auto&&...) { return AnswerCancel; });
    const ChartView& chart = Show(AllInOneTree, root);
    EXPECT_EQ(chart.Setting(Opt::DescendantGenerations), 3u);
    EXPECT_FALSE(chart.empty);
    // No message that only a part is shown, because the chart is complete for the generations that
    // are left.
    EXPECT_TRUE(messages.empty());
}

TEST_F(ChartViewTest, StopLeavesAnEmptyViewAndTreesTellHowToGetThemBack) {
    const RecordNo root = WithAncestors(3);
    WaitBox_SetTimes(0);
    for (const int type : kAllKinds) {
        // Set again for each kind, as the end of the round takes the window away. Its show
        // function returns true, which stops the work.
        WaitBox_SetWindow({.show = [](int, int) { return true; }});
        // The box only gets its turn after a while.
        WaitBox_Begin();
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        ChartView& chart = Show(type, root);
        WaitBox_End();
        EXPECT_TRUE(chart.empty) << type;
        const bool is_tree = type == HourglassTree || type == VerticalTree || type == AllInOneTree;
        EXPECT_EQ(messages.size(), is_tree ? 1 : 0) << type;
        // A chart that is stopped halfway must still have ended each range it began; a leftover
        // would show here as a number above 0.
        EXPECT_EQ(WaitBox_ActiveRanges(), 0);

        WaitBox_SetWindow({});
        // Without a box there is nobody to stop it, and the same view must fill itself again.
        View_Rebuild(chart);
        EXPECT_FALSE(chart.empty);
    }
}

}  // namespace
