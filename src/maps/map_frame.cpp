/*
 * Opens a map from its definition file, keeps its crop, level and scale, and converts between the
 * pixels of the map and the units of the view. Level kTopLevel is the full size, and each level
 * below it halves the sides. The crop's rectangle is always in full-size pixels, and an empty one
 * stands for the whole map; the dialog sees it in pixels of the overview instead. OpenFromStyle
 * and SaveToStyle carry these values to and from the style, and SetCrop brings them into range.
 */
#include "maps/map_frame.h"

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "platform/base/errors/error.h"
#include "platform/base/errors/error_codes.h"
#include "platform/base/files/files.h"
#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "storage/styles/style.h"
#include "texts/labels.h"
#include "texts/maps.h"
#include "viewkit/view/view_state.h"

namespace {

constexpr std::size_t kLongestDefinition = 2048;
constexpr int kShortestSide = 256, kLongestSide = 32768, kOverviewWidth = 1024;
constexpr int kDefaultDpi = 72;
constexpr long kDefaultMemory = 6'290'000;  // at one byte a pixel
// A little above 1, so that a full scale with a rounding error still passes.
constexpr float kLargestScale = 1.0001f;

// Loading and saving both go through this table, so an edge can't be read from one key and written
// to another.
constexpr std::pair<StyleKey, int Rect::*> kCropKeys[] = {{Opt::MapLeft, &Rect::left},
                                                          {Opt::MapTop, &Rect::top},
                                                          {Opt::MapRight, &Rect::right},
                                                          {Opt::MapBottom, &Rect::bottom}};

Rect Whole(Size size) { return {0, 0, size.cx, size.cy}; }
// In 64 bits, because MaxLevelForArea multiplies two areas.
std::int64_t Area(Size size) { return std::int64_t{size.cx} * size.cy; }

// Note the order: first the size to go to, then the one to come from. An edge at 1000 of 4096
// comes to 250 of 1024. Each edge is rounded by itself, so a width can differ by one with its
// position.
Rect Rescaled(const Rect& rect, Size to, Size from) {
    return {MulDiv(rect.left, to.cx, from.cx), MulDiv(rect.top, to.cy, from.cy),
            MulDiv(rect.right, to.cx, from.cx), MulDiv(rect.bottom, to.cy, from.cy)};
}

bool Fits(Size size, Size box) { return size.cx <= box.cx && size.cy <= box.cy; }

}  // namespace

std::string Map_Folder() {
    // The empty last part adds a separator, so a file name can simply be appended.
    return (std::filesystem::path(Resource_Folder()) / ToUtf8(String_Load(Text::MapFolder)) / "").string();
}

PicMap PicMap::Open(const std::string& path) {
    // The name may come from somebody else's family file: a pipe or a device would never end.
    std::error_code ignored;
    // With the error code, a path that can't be examined raises nothing here and ends as a missing
    // map.
    const std::optional<std::string> text = std::filesystem::is_regular_file(path, ignored)
                                                ? File_ReadAll(path, kLongestDefinition)
                                                : std::nullopt;
    if (!text) Error(ErrorMapMissing);

    PicMap map;
    map.path_ = path;
    map.definition_ = MapDefinition::Parse(*text);
    // Negated as a whole, so that a side that is no number is refused as well. The conversion to
    // int below relies on this range.
    for (const double side : {map.definition_.width(), map.definition_.height()})
        if (!(side >= kShortestSide && side <= kLongestSide)) Error(ErrorNoMap);
    map.full_ = {static_cast<int>(map.definition_.width()), static_cast<int>(map.definition_.height())};

    // The value becomes a divisor: 0, a negative one or one above ViewInch is replaced by the
    // default.
    const long dpi = Ini_GetLong(Label(Name::ProgramSection), "MAPDPI", kDefaultDpi);
    map.units_per_pixel_ = ViewInch / static_cast<int>(dpi > 0 && dpi <= ViewInch ? dpi : kDefaultDpi);
    map.most_pixels_ = Ini_GetLong(Label(Name::ProgramSection), "MAPMEMORY", kDefaultMemory);
    // Begins with the largest level that stays below the memory limit. A map of 4096 x 3072 has
    // 12,582,912 pixels, too many for 6,290,000; the next level has 3,145,728 and is taken. Level
    // 0 is accepted whatever its size.
    int& level = map.crop_.level = kTopLevel;
    while (level > 0 && Area(map.LevelSize(level)) >= map.most_pixels_) --level;
    return map;
}

PicMap PicMap::OpenFromStyle(const FamilyFile& file, RecordNo style) {
    const std::string name = ToUtf8(Style_GetString(file, style, Opt::MapFile));
    if (name.empty()) return Open(Map_Folder() + ToUtf8(String_Load(Text::DefaultMap)));

    // A name without a slash is one of our own maps; SaveToStyle writes it that way.
    PicMap map = Open(name.find('/') == name.npos ? Map_Folder() + name : name);
    MapCrop crop{.level = static_cast<int>(Style_GetValue(file, style, Opt::MapLevel)),
                 .scale = Style_GetFloat(file, style, Opt::MapScale)};
    for (const auto& [key, edge] : kCropKeys)
        crop.rect.*edge = static_cast<int>(Style_GetValue(file, style, key));
    // Goes through SetCrop, because the style may hold edges, a level or a scale that don't suit
    // this map.
    map.SetCrop(crop);
    return map;
}

void PicMap::SaveToStyle(FamilyFile& file, RecordNo style) const {
    // By its name alone, one of our own maps is found on any machine.
    const std::string name = std::filesystem::path(path_).filename().string();
    Style_SetString(file, style, Opt::MapFile, ToUtf16(File_Same(path_, Map_Folder() + name) ? name : path_));
    for (const auto& [key, edge] : kCropKeys) Style_SetValue(file, style, key, crop_.rect.*edge);
    Style_SetValue(file, style, Opt::MapLevel, crop_.level);
    Style_SetFloat(file, style, Opt::MapScale, crop_.scale);
}

void PicMap::SetCrop(MapCrop crop) {
    // A scale of 0, above the limit or not a number becomes 1.
    crop_ = {Rect_Intersect(crop.rect, Whole(full_)), std::clamp(crop.level, 0, kTopLevel),
             crop.scale > 0 && crop.scale <= kLargestScale ? crop.scale : 1};
}

bool PicMap::Fit(Size box) {
    // Fit only ever makes a map smaller, and leaves level 0 alone.
    if (crop_.level == 0 || Fits(InUnits(LevelRect(crop_.level), crop_.scale), box)) return false;
    const MapCrop before = crop_;
    // The smallest level that is too large, scaled down.
    while (crop_.level > 1 && !Fits(InUnits(LevelRect(crop_.level - 1), 1), box)) --crop_.level;
    const Size size = InUnits(LevelRect(crop_.level), 1);
    // The level chosen is too large at scale 1, so the scale comes out below 1. With levels 6000
    // and 3000 wide and a box of 4000, the larger is kept at 0.67. The smaller ratio counts, so
    // that both sides fit.
    crop_.scale = std::min(static_cast<float>(std::max(box.cx, 1)) / size.cx,
                           static_cast<float>(std::max(box.cy, 1)) / size.cy);
    // Tells whether the change is worth a message; a smaller one is made all the same.
    return crop_.level != before.level || std::abs(crop_.scale - before.scale) >= 0.1f;
}

Rect PicMap::LevelRect(int level) const {
    return crop_.rect.empty() ? Whole(LevelSize(level)) : Rescaled(crop_.rect, LevelSize(level), full_);
}

Size PicMap::InUnits(const Rect& pixels, float scale) const {
    const auto units = [&](int length) {
        // At least 1, so that sizes can be divided by, as Fit does.
        return std::max(static_cast<int>(length * units_per_pixel_ * scale), 1);
    };
    return {units(pixels.width()), units(pixels.height())};
}

Size PicMap::SizeInUnits() const {
    // Rescales the crop's size rather than its edges, so the result doesn't depend on where the
    // crop lies. At half size, a crop 3 wide gives 2, while edges at 1 and 4 would round to 1 and
    // 2.
    const Rect crop = LevelRect(kTopLevel);
    return InUnits(Rescaled(Whole({crop.width(), crop.height()}), LevelSize(crop_.level), full_),
                   crop_.scale);
}

double PicMap::UnitsPerFullPixel() const {
    // Two levels below the top, one pixel covers four of the full map in each direction: 32 units
    // a pixel at scale 0.5 make 4 units.
    return double{crop_.scale} * units_per_pixel_ / (1 << (kTopLevel - crop_.level));
}

MapPoint PicMap::ToUnits(MapPoint pixel) const {
    const double units = UnitsPerFullPixel();
    return {(pixel.x - crop_.rect.left) * units, (pixel.y - crop_.rect.top) * units};
}

std::optional<MapPoint> PicMap::Locate(GeoPoint place) const {
    place.longitude += definition_.TurnFor(place.longitude);
    const std::optional<MapPoint> point = definition_.Project(place);
    if (!point) return std::nullopt;
    const Rect crop = LevelRect(kTopLevel);
    const double x = std::trunc(point->x), y = std::trunc(point->y);
    // The right and bottom edges lie outside: in a crop from 100 to 200, 199.9 is found and 200 is
    // not. The point is returned with its fraction, in full-size pixels.
    return x >= crop.left && x < crop.right && y >= crop.top && y < crop.bottom ? point : std::nullopt;
}

// ---- choosing a crop ----

Size PicMap::OverviewSize() const {
    // Takes the smallest level that is at least kOverviewWidth wide, or the top one if none is.
    int level = 0;
    while (level < kTopLevel && LevelSize(level).cx < kOverviewWidth) ++level;
    return LevelSize(level);
}

Rect PicMap::CropToView() const {
    // The whole map is shown as no selection, and CropToFull turns no selection back into the
    // whole map. Between the two, edges are rounded to overview pixels.
    return crop_.rect == Whole(full_) ? Rect{} : Rescaled(crop_.rect, OverviewSize(), full_);
}

Rect PicMap::CropToFull(const Rect& in_overview) const {
    return in_overview.empty() ? Whole(full_) : Rescaled(in_overview, full_, OverviewSize());
}

Size PicMap::RegionSize(int level, double scale, Size region) const {
    // The region is in overview pixels; an empty one means the whole map.
    const Size size = LevelSize(level),
               scaled{static_cast<int>(size.cx * scale), static_cast<int>(size.cy * scale)};
    return InUnits(Area(region) ? Rescaled(Whole(region), scaled, OverviewSize()) : Whole(scaled), 1);
}

int PicMap::MaxLevelForArea(Size region) const {
    // Only the region's share of a level counts against the memory limit: a quarter of 12,582,912
    // pixels is 3,145,728, so a small region may use a level that is too large as a whole. Adding
    // half of the divisor rounds the share.
    const std::int64_t all = Area(OverviewSize()), part = Area(region) ? Area(region) : all;
    int level = kTopLevel;
    while (level > 0 && (Area(LevelSize(level)) * part + all / 2) / all > most_pixels_) --level;
    return level;
}

double PicMap::MinScaleFor(int length) const {
    // The scale at which the longer side of level 0 measures this length: 256 pixels of 32 units
    // make 8192, so a length of 2048 gives 0.25.
    return static_cast<double>(length) / units_per_pixel_ / std::max(LevelSize(0).cx, LevelSize(0).cy);
}
