/*
 * Turns geographic places into pixels, crops and scales maps to a page, and judges drawn outlines
 * by their colours. Projection is tried on written definitions with known answers, then on the map
 * files themselves. Later tests open a map by name, give it a crop through Fit, SetCrop or
 * MapScale and then ask for its size, because size and drawing follow from the crop. The drawing
 * tests render MapPicture into an image and read its pixels.
 */
#include <gtest/gtest.h>
#include <sys/stat.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "maps/map_scale.h"
#include "maps/outlines.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "support/kept_text.h"
#include "viewkit/box_view.h"

namespace {

PicMap Map(const std::string& name) { return PicMap::Open(Map_Folder() + name + ".map"); }

// In the first case 800 pixels span 40 degrees and 400 span 20, so 10 degrees east is column 200
// and 5 degrees below the top is row 100. The Mercator map has 10 pixels to a degree: longitude 90
// is 270 degrees from the left edge, and latitude -45 is stretched to 50.5 degrees, hence 2700 and
// 505.
TEST(Projection, PutsPlacesWhereTheDefinitionSays) {
    constexpr const char* albers =
        "TYPE=ALBERS MAP_WIDTH=1000 LAT_A=50 LONG_A=-20 LAT_B=50 LONG_B=20 LAT_FOCUS=40 LAT_STAND1=30 "
        "LAT_STAND2=50";
    const struct {
        const char* definition;
        GeoPoint place;
        // Empty where the definition can't place anything: without LONG_B, with a latitude that is
        // no number, or with a blank before the equals sign.
        std::optional<Point> pixel;
    } cases[] = {
        {"type=basic,map_width=800 MAP_HEIGHT==+400 LAT_A=50 LONG_A=0 LONG_B=40 LAT_C=30",
         {45, 10},
         Point{200, 100}},
        {"TYPE=MERCATOR MAP_WIDTH=3600 LAT_A=0 LONG_A=-180 LONG_B=180", {-45, 90}, Point{2700, 505}},
        {albers, {50, -20}, Point{0, 0}},
        {albers, {50, 20}, Point{1000, 0}},
        {albers, {40, 0}, Point{500, 452}},
        {"MAP_WIDTH=800 TYPE=BASIC MAP_HEIGHT=400 LAT_A=50 LONG_B=40 LAT_C=30", {45, 10}, Point{0, 100}},
        {"TYPE=BASIC MAP_WIDTH=800 MAP_HEIGHT=400 LAT_A=50 LAT_C=30", {45, 10}, {}},
        {"TYPE=MERCATOR MAP_WIDTH=800 LONG_B=40 LAT_A=nan", {45, 10}, {}},
        {"TYPE =BASIC MAP_WIDTH=800 MAP_HEIGHT=400 LAT_A=50 LONG_B=40 LAT_C=30", {45, 10}, {}},
    };
    for (const auto& [definition, place, pixel] : cases) {
        const std::optional<MapPoint> point = MapDefinition::Parse(definition).Project(place);
        ASSERT_EQ(point.has_value(), pixel.has_value()) << definition;
        if (!point) continue;
        EXPECT_NEAR(point->x, pixel->x, 1) << definition;
        EXPECT_NEAR(point->y, pixel->y, 1) << definition;
    }
}

// Where cities on all sides of the earth lie on each map that comes with the program, in parts of a thousand
// of its sides.
TEST(PicMap, EachMapHasItsCities) {
    constexpr std::pair<const char*, GeoPoint> cities[] = {{"Anchorage", {61.2, -149.9}},
                                                           {"Honolulu", {21.3, -157.9}},
                                                           {"Chicago", {41.9, -87.6}},
                                                           {"New York", {40.7, -74.0}},
                                                           {"San Francisco", {37.8, -122.4}},
                                                           {"Dallas", {32.8, -96.8}},
                                                           {"Toronto", {43.7, -79.4}},
                                                           {"Havana", {23.1, -82.4}},
                                                           {"Lima", {-12.0, -77.0}},
                                                           {"Dublin", {53.3, -6.3}},
                                                           {"London", {51.5, -0.1}},
                                                           {"Madrid", {40.4, -3.7}},
                                                           {"Paris", {48.9, 2.4}},
                                                           {"Rome", {41.9, 12.5}},
                                                           {"Oslo", {59.9, 10.8}},
                                                           {"Berlin", {52.5, 13.4}},
                                                           {"Moscow", {55.8, 37.6}},
                                                           {"Cairo", {30.0, 31.2}},
                                                           {"Nairobi", {-1.3, 36.8}},
                                                           {"Delhi", {28.6, 77.2}},
                                                           {"Sydney", {-33.9, 151.2}},
                                                           {"Auckland", {-36.9, 174.8}},
                                                           {"Apia", {-13.8, -171.8}},
                                                           {"Attu", {52.9, 172.9}}};
    // The set sorts the paths, so the text doesn't depend on the order in which the folder is
    // walked.
    std::set<std::string> paths;
    File_Walk(Map_Folder(), "*.map", [&](const std::string& path) { return paths.insert(path).second; });
    std::string text;
    for (const std::string& path : paths) {
        const PicMap map = PicMap::Open(path);
        text += File_Split(path).name + "\n";
        // A city that Locate can't place on this map leaves no line. For the others, x 200 on a
        // map 800 wide gives 250.
        for (const auto& [name, place] : cities)
            if (const std::optional<MapPoint> at = map.Locate(place))
                text += std::string("  ") + name + " " +
                        std::to_string(std::lround(1000 * at->x / map.definition().width())) + "," +
                        std::to_string(std::lround(1000 * at->y / map.definition().height())) + "\n";
    }
    ExpectAsKept("cities_on_maps", text);
}

TEST(Projection, TellsDistanceAndDirection) {
    const GeoPoint steps[] = {{1, 0.01}, {1, -0.03}, {0, -1},   {-1, -1},
                              {-1, 0},   {-0.03, 1}, {0.01, 1}, {1, 1}};
    // The answer is where the first place lies as seen from the second, counted from 0 for north
    // by way of west: 2 is west, 4 south, 6 east. A slope of 0.01 still passes for a main
    // direction, while 0.03 already counts as diagonal.
    for (int octant = 0; octant < 8; ++octant) EXPECT_EQ(Geo_Direction(steps[octant], {}), octant);
    // The short way across the 180th meridian counts: longitude -179 is 2 degrees east of 179, not
    // 358 degrees west.
    EXPECT_EQ(Geo_Direction({0, -179}, {0, 179}), 6);
    EXPECT_EQ(Geo_Direction({0, 179}, {0, -179}), 2);
    // Two degrees of longitude at latitude 60 are about as long as one degree of latitude, which
    // is 111 km with true and 69 miles with false.
    EXPECT_EQ(Geo_Distance({60, -179}, {60, 179}, true), 111);
    EXPECT_EQ(Geo_Distance({51, 10}, {50, 10}, false), 69);
}

TEST(PicMap, RefusesWhatIsNoMap) {
    const std::string path = File_TempFile("odd.map");
    const auto error = [&] {
        const ErrorQuiet quiet;
        try {
            PicMap::Open(path);
        } catch (const ProgramError& raised) {
            return raised.code();
        }
        return 0;
    };
    EXPECT_EQ(error(), ErrorMapMissing);
    // Opening a pipe for reading normally waits for a writer, so Open has to turn it down without
    // waiting, or the test would hang here.
    mkfifo(path.c_str(), 0600);
    EXPECT_EQ(error(), ErrorMapMissing);
    // The pipe must go first, since opening it for writing would wait for a reader.
    std::filesystem::remove(path);
    for (const char* text :
         {"", "TYPE=BASIC MAP_WIDTH=255 MAP_HEIGHT=300", "TYPE=BASIC MAP_WIDTH=300 MAP_HEIGHT=1e30"}) {
        // The temporary stream is closed at the end of the statement, so the text is in the file
        // before Open reads it.
        std::ofstream(path) << text;
        EXPECT_EQ(error(), ErrorNoMap) << text;
    }
    File_Delete(path);
}

TEST(PicMap, FitsAPageAndMendsWhatAFileStored) {
    PicMap map = Map("World");
    EXPECT_TRUE(map.Fit({24000, 18000}));
    EXPECT_NEAR(map.SizeInUnits().cx, 24000, 1);
    EXPECT_EQ(map.crop().level, 4);
    // Fit answers false for a change of about 4 percent, yet the map takes the new width.
    EXPECT_FALSE(map.Fit({23000, 18000})) << "too little to tell";
    EXPECT_NEAR(map.SizeInUnits().cx, 23000, 1);

    // Stored values may be anything. The left edge comes up to 0 and the right one down to 16384,
    // while 60000 and NAN don't reach the size, which comes out at 33 units a pixel: 100 rows make
    // 3300.
    map.SetCrop({{-5, 100, 1 << 30, 200}, 60000, NAN});
    EXPECT_EQ(map.crop().rect, (Rect{0, 100, 16384, 200}));
    EXPECT_EQ(map.SizeInUnits(), (Size{16384 * 33, 3300}));
}

TEST(MapScale, KeepsItsStepsAndFitsARegion) {
    PicMap map = Map("United States");
    // Each position goes through the crop and back, for a fresh MapScale has just the map to read
    // it from. The limits are asked anew in each turn, so they must not drift with the crop.
    for (int position = MapScale(map).minimum(); position <= MapScale(map).maximum(); ++position) {
        MapScale scale(map);
        scale.SetPosition(position);
        map.SetCrop(scale.Crop());
        EXPECT_EQ(MapScale(map).position(), position);
        EXPECT_TRUE(MapScale(map).region().empty());
    }
    MapScale scale(map);
    const int whole = scale.maximum();
    // The region is 80 pixels square, and a part may be enlarged further than the whole map.
    scale.SetRegion({660, 200, 740, 280});
    EXPECT_GT(scale.maximum(), whole);
    scale.FitTo({24000, 16000});
    map.SetCrop(scale.Crop());
    // MapScale has already fitted the region to this page, so Fit has nothing to tell. A square is
    // bound by the page's height, which is why the height must come near 16000.
    EXPECT_FALSE(map.Fit({24000, 16000}));
    EXPECT_GT(map.SizeInUnits().cy, 14500);

    scale.FitTo({2000000, 2000000});
    EXPECT_EQ(scale.position(), scale.maximum());

    // A region without width isn't taken as one: the text still gives a width, here in inches.
    scale.SetRegion({10, 10, 10, 90});
    scale.SetPosition(40);
    EXPECT_EQ(scale.SizeText(false), u"7.04\" x 4.10\"");
}

TEST(Outlines, ALineFallsIntoPiecesAndAShapeFollowsTheEdge) {
    // The line leaves the rectangle at the top, runs along y -50 and comes back. As a border it
    // falls into two pieces, the first from (10,50) to (10,0). As land it stays one shape that
    // follows the edge from (10,0) to (90,0); the last point, 0.1 from its neighbour, drops out at
    // a tolerance of 1, which leaves four.
    const std::vector<MapPoint> arch{{10, 50}, {10, -50}, {90, -50}, {90, 50}, {90.1, 50}};
    const auto lines = Outline_Reduce({OutlineLayer::Border, arch}, {0, 0, 100, 100}, 1);
    ASSERT_EQ(lines.size(), 2u);
    EXPECT_EQ(lines[0].points.back().y, 0);
    const auto shapes = Outline_Reduce({OutlineLayer::Land, arch}, {0, 0, 100, 100}, 1);
    ASSERT_EQ(shapes.size(), 1u);
    EXPECT_EQ(shapes[0].points.size(), 4u);
    EXPECT_TRUE(Outline_Reduce({OutlineLayer::Land, arch}, {200, 0, 300, 100}, 1).empty());
}

TEST(Outlines, WithoutColoursTheMapIsGreyLinesOnWhite) {
    const MainWindow main;
    PicMap map = Map("British Isles");
    map.Fit({9600, 9600});
    const Size size = map.SizeInUnits();
    for (const bool use_color : {true, false}) {
        const Size pixels{size.cx / 25, size.cy / 25};
        const PicImage image = Image_Draw(pixels, [&](Device device) {
            // The fill is given in pixels and so has to come before the mapping, after which one
            // pixel stands for 25 units.
            G32_FillRect(device, {0, 0, pixels.cx, pixels.cy}, Brush(WHITE_BRUSH));
            DC_SetMapping(device, {.window_extent = {25, 25}});
            MapPicture(map).Draw(device, {}, {0, 0, size.cx, size.cy}, use_color);
        });
        int colored = 0;
        for (int y = 0; y < pixels.cy; y += 2)
            for (int x = 0; x < pixels.cx; x += 2) {
                const ColorRef at = Image_GetPixel(image, {x, y});
                // Grey has equal red and blue, so a single sampled pixel in which they differ
                // shows colour.
                colored += Color_Red(at) != Color_Blue(at);
            }
        EXPECT_EQ(colored > 0, use_color);
    }
}

TEST(Outlines, StatesAndCountiesShowWhereThereIsRoomForThem) {
    const MainWindow main;
    constexpr ColorRef county = Color_FromRGB(226, 222, 208), state = Color_FromRGB(184, 178, 166),
                       border = Color_FromRGB(150, 128, 118);
    // In the colour of counties the states of a small map are drawn, too.
    const struct {
        const char* map;
        bool states, counties;
    } cases[] = {
        {"World", false, true}, {"United States", true, false}, {"United States Midwest", true, true}};
    for (const auto& [name, states, counties] : cases) {
        PicMap map = Map(name);
        map.Fit({24000, 24000});
        const Size size = map.SizeInUnits(), pixels{size.cx / 8, size.cy / 8};
        const PicImage image = Image_Draw(pixels, [&](Device device) {
            DC_SetMapping(device, {.window_extent = {8, 8}});
            MapPicture(map).Draw(device, {}, {0, 0, size.cx, size.cy}, true);
        });
        std::map<ColorRef, int> counts;
        for (int y = 0; y < pixels.cy; ++y)
            for (int x = 0; x < pixels.cx; ++x) ++counts[Image_GetPixel(image, {x, y})];
        // A colour that doesn't occur gets a count of 0 from the index operator, so it can be
        // compared like the others.
        EXPECT_GT(counts[border], 100) << name;
        EXPECT_EQ(counts[state] > 100, states) << name;
        EXPECT_EQ(counts[county] > 100, counties) << name;
    }
}

TEST(Outlines, PlacesLieOnLandAndSeasInWater) {
    const MainWindow main;
    const struct {
        const char* map;
        GeoPoint place;
        bool land;
    } cases[] = {{"Hawaii", {21.45, -157.98}, true},      {"Hawaii", {21.2, -157.5}, false},
                 {"British Isles", {52.11, 0.8}, true},   {"British Isles", {53.7, -5.2}, false},
                 {"United States", {43.5, -87.1}, false}, {"Alaska", {66.5, 178}, true}};
    for (const auto& [name, place, land] : cases) {
        // A crop around the place, so that its corner and scale count, too.
        PicMap map = Map(name);
        const MapPoint pixel = map.Locate(place).value();
        map.SetCrop({Rect{-300, -200, 200, 300}.moved(static_cast<int>(pixel.x), static_cast<int>(pixel.y)),
                     7, 0.8f});
        // ToUnits has to follow SetCrop, since its answer depends on the corner and scale of the
        // crop. The place lies 300 pixels from the left and 200 from the top of a crop 500 pixels
        // square.
        const MapPoint at = map.ToUnits(pixel);
        const Size size = map.SizeInUnits();
        const PicImage image = Image_Draw({size.cx / 25, size.cy / 25}, [&](Device device) {
            DC_SetMapping(device, {.window_extent = {25, 25}});
            MapPicture(map).Draw(device, {}, {0, 0, size.cx, size.cy}, true);
        });
        const ColorRef color =
            Image_GetPixel(image, {static_cast<int>(at.x / 25), static_cast<int>(at.y / 25)});
        // Land shows more red than blue; in water blue is at least as strong.
        EXPECT_EQ(Color_Red(color) > Color_Blue(color), land) << name << " " << place.longitude;
    }
}

}  // namespace
