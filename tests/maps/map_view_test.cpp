/*
 * Builds the sheet of a map view from a small family file and checks its legend, its page index
 * and its look on paper. A test first enters people and style settings, then calls Build, which
 * hands the file to the view's owner and lays out the sheet, and then reads places and legend
 * lines from that sheet. The last test needs no file and tries overlapping labels on places made
 * by hand.
 */
#include "maps/map_view.h"

#include "boxes/box_formats.h"
#include "boxes/boxes_startup.h"
#include "maps/maps_startup.h"
#include "model/fields/field_text.h"
#include "model/kin/family_ops.h"
#include "model/model_test.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/styles/style.h"
#include "support/kept_text.h"
#include "viewkit/box_view.h"
#include "viewkit/paper_of_variants.h"
#include "viewkit/printing/book_pages.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/viewkit_startup.h"

namespace {

struct MapViewTest : ModelTest {
    MapViewTest() {
        Viewkit_Startup();
        Boxes_Startup();
        Maps_Startup();
    }
    // The window goes first, while the file is still with its owner. Build may have moved the file
    // to main.owner, and the base class gets it back before it cleans up.
    void TearDown() override {
        if (view) Window_Destroy(view->window);
        if (main.owner.file) file = std::move(main.owner.file);
        ModelTest::TearDown();
    }

    RecordNo Style() { return Style_GetPermanent(*file, PermMap); }
    // Returns the record number. In the fresh file these count up from 1, so a test can tell a
    // person by the order of entry.
    RecordNo Born(std::u16string place, std::u16string date = {}) {
        const RecordNo person = Rec_NewInd(*file, SexMale);
        Rec_SetFieldText(*file, IndRef(person), IND_LINE_0, 0, place, nullptr);
        if (!date.empty()) Rec_SetFieldText(*file, IndRef(person), IND_DATE_0, 0, date, nullptr);
        return person;
    }
    // As a book builds it: nobody is asked anything.
    const MapSheet& Build() {
        // From here on file is empty until TearDown or the test itself takes it back, so entries
        // and settings have to be made before.
        main.owner.file = std::move(file);
        view = ViewKind_Register(MapView, main.owner, true);
        view->book_pages = &index;
        ViewKind_Create(*view);
        return static_cast<MapViewState&>(*view).sheet;
    }

    std::unique_ptr<ViewState> view;
    MainWindow main;
    BookPages index;
};

TEST_F(MapViewTest, TheLegendListsPlacesByNameAndFactsByDate) {
    Born(u"Cambridge, Massachusetts");
    Born(u"Boston, MA", u"1900");
    Born(u"Boston, Massachusetts", u"1850");
    Born(u"Boston, Mass.", u"1900");
    Born(u"Zoar, Tuscarawas, Ohio");
    Born(u"Örebro, Sweden");
    Born(u"Antarctica");
    Born(u"Nowhere");
    const MapSheet& sheet = Build();

    std::string legend;
    for (const LegendLine& line : sheet.legend) {
        const MapPlace& place = sheet.places[line.place];
        legend += line.kind == LegendLine::Fact      ? std::to_string(place.facts[line.part].record.number)
                  : line.kind == LegendLine::Heading ? ToUtf8(MapPlace_Heading(sheet.places, place, true))
                                                     : ToUtf8(MapPlace_SeeAlso(sheet.places, place));
        legend += '|';
    }
    // The three spellings of Boston share one heading, with the person of 1850 before the two of
    // 1900, who stay in order of entry. Örebro is sorted as if written with O, before Zoar.
    // Persons 7 and 8, of Antarctica and Nowhere, get no line.
    EXPECT_EQ(legend,
              "Boston, Suffolk Co., MA|3|2|4|See also Cambridge.|"
              "Cambridge, Middlesex Co., MA (5 km northwest of Boston)|1|"
              "Örebro, Sweden|6|Zoar, Tuscarawas Co., OH|5|");
}

TEST_F(MapViewTest, ABooksIndexGetsThePeopleOfEachPageButNoCouples) {
    for (int n = 0; n < 300; ++n) Born(u"Oslo, Norway");
    std::u16string place = u"Bergen, Norway";
    const RecordNo marriage = Rec_NewMrg(*file);
    Rec_AddMarriage(*file, 1, marriage, true);
    Rec_SetFieldText(*file, MrgRef(marriage), MRG_LINE_0, 0, place, nullptr);
    // Brings marriages onto the map as a further field. With the legend on pages of its own, set
    // next, the page of the map names nobody.
    Style_SetValue(*file, Style(), Opt::Field | 3, MRG_DATE_0);
    Style_SetValue(*file, Style(), Opt::LegendOnMapPage, 0);
    const MapSheet& sheet = Build();

    EXPECT_EQ(sheet.places.size(), 2u);
    ASSERT_EQ(std::ssize(index.people), view->pages_down);
    EXPECT_TRUE(index.people[0].empty());
    std::size_t entered = 0;
    for (const std::vector<RecordNo>& page : index.people) entered += page.size();
    // Bergen is one of the two places, but its couple adds nothing to the 300 people of Oslo.
    EXPECT_EQ(entered, 300u);
}

TEST_F(MapViewTest, ALegendEndsBeforeALineThatIsHigherThanAPage) {
    std::vector<std::u16string> told;
    // Notes each message and answers OK in place of a user. The function refers to told, so it is
    // taken away again before the first ASSERT can leave the test.
    MsgBox_SetAnswer([&](const std::u16string& text, unsigned) { return told.push_back(text), IDOK; });
    const RecordNo short_name = Born(u"Bergen, Norway"), long_name = Born(u"Oslo, Norway");
    Ind_SetName(*file, short_name, IND_NAME, Name_SetText(u"Otto Berg"));
    std::u16string name;
    // Twenty long words in a large font and one of four columns make a line that no page can hold.
    // What remains is Bergen, its person and the heading of Oslo.
    for (int word = 0; word < 20; ++word) name += u"Maximilian ";
    Ind_SetName(*file, long_name, IND_NAME, Name_SetText(name));
    Style_SetValue(*file, Style(), Opt::LegendColumns, 4);
    Style_SetValue(*file, Style(), Opt::MapSymbolKey, 0);
    LogFont large = Style_GetFont(*file, Style(), Opt::Font | SlotSmallText);
    large.height = 60;
    Style_SetFont(*file, Style(), Opt::Font | SlotSmallText, large);
    const MapSheet& sheet = Build();
    MsgBox_SetAnswer(nullptr);
    EXPECT_FALSE(view->empty);
    ASSERT_EQ(sheet.legend.size(), 3u);
    EXPECT_EQ(sheet.legend.back().kind, LegendLine::Heading);
    ASSERT_EQ(told.size(), 1u);
    EXPECT_TRUE(told[0].starts_with(u"A line of the legend is higher than a page.")) << ToUtf8(told[0]);
}

TEST_F(MapViewTest, EachSettingIsSeenOnPaper) {
    Ind_SetName(*file, Born(u"Boston, MA", u"1850"), IND_NAME, Name_SetText(u"Anna Berg"));
    Ind_SetName(*file, Born(u"Cambridge, Massachusetts", u"1860"), IND_NAME, Name_SetText(u"Bert Lund"));
    Ind_SetName(*file, Born(u"Zoar, Tuscarawas, Ohio"), IND_NAME, Name_SetText(u"Carl Dahl"));
    Ind_SetName(*file, Born(u"Ohio"), IND_NAME, Name_SetText(u"Dora Dahl"));
    // Every variant starts from this style, so no setting carries over from the one before.
    const RecordNo own = Style();
    const std::string paper =
        PaperOf({{"as in a new file", {}},
                 {"two columns", {{Opt::LegendColumns, 2}}},
                 {"the legend begins on a page of its own", {{Opt::LegendOnMapPage, 0}}},
                 {"without a legend", {{Opt::MapLegend, 0}}},
                 {"with a key", {{Opt::MapSymbolKey, 1}}},
                 {"with short states", {{Opt::ShortStates, 1}}},
                 {"labels may overlap", {{Opt::LabelsOverlap, 1}}},
                 {"on a wall", {{Opt::MapLayout, 1}}}},
                [&](const VariantSettings& settings) -> ViewState& {
                    // From the second variant on the file is with the view's owner, and it has to
                    // come back before its style can be set.
                    if (view) Window_Destroy(view->window);
                    if (main.owner.file) file = std::move(main.owner.file);
                    Style_SetPermanent(*file, PermMap, VariantStyle(*file, own, settings));
                    Build();
                    return *view;
                });
    ExpectAsKept("map_settings", paper);
}

TEST_F(MapViewTest, ALabelThatCoversHundredsOfPlacesStillFitsThePages) {
    const LocDb& db = LocDb::Instance();
    const LocNode first = PlaceSearch::Find(u"Buttenheim, Bavaria").One();
    // The 600 numbers from Buttenheim on give places so close together that one label covers
    // hundreds.
    for (LocNode node = first; node < first + 600; ++node)
        Born(u"x/" + db.FormatPlace(node, LocName::Placed));
    const MapSheet& sheet = Build();

    ASSERT_FALSE(view->empty);
    std::u16string named;
    // A long list is spread over several lines, told apart by part. Joined again, they must name
    // each covered place.
    for (const LegendLine& line : sheet.legend)
        if (line.kind == LegendLine::SeeAlso)
            named += MapPlace_SeeAlso(sheet.places, sheet.places[line.place], line.part);
    for (const MapPlace& place : sheet.places)
        EXPECT_TRUE(!place.covered_by || named.find(db.NameOf(place.node)) != named.npos);
}

TEST(MapPlaces, ALabelThatTouchesAnEarlierOneIsToldFromThat) {
    const auto at = [](const char16_t* text, Point point) {
        const LocNode node = PlaceSearch::Find(text).One();
        return MapPlace{
            .node = node, .kind = LocDb::Instance().GetNodeKind(node), .point = point, .label = {3000, 200}};
    };
    MapPlaces places{at(u"Ohio", {0, 9000}),
                     at(u"Indiana", {100, 9000}),
                     at(u"Cook County, IL", {4000, 4700}),
                     at(u"Chicago", {5000, 4900}),
                     at(u"Gary, Indiana", {6000, 4700}),
                     at(u"Peoria, IL", {4000 + 3239, 4700}),
                     at(u"Dayton, Ohio", {200, 9000})};
    // Places are taken in order, and a covered one covers nobody: Chicago and Gary go under Cook
    // County, so Gary's label doesn't count against Peoria, though it is just 1239 away. Dayton
    // touches Indiana, too, but is told from Ohio, place 0, because Indiana is covered itself.
    MapPlaces_CoverOverlaps(places);
    EXPECT_EQ(MapPlace_Heading(places, places[1], false), u"Indiana (southwest of Ohio)");
    EXPECT_EQ(MapPlace_Heading(places, places[3], false), u"Chicago, Cook Co., IL (in Cook Co.)");
    EXPECT_EQ(MapPlace_SeeAlso(places, places[2]), u"See also Chicago and Gary.");
    EXPECT_FALSE(places[5].covered_by) << "only their edges meet";
    EXPECT_EQ(places[6].covered_by, 0u);
    // Dayton is covered by Ohio as well, yet Ohio's line doesn't name it.
    EXPECT_EQ(MapPlace_SeeAlso(places, places[0]), u"See also Indiana.");
}

}  // namespace
