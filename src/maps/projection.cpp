/*
 * Turns the text that defines a map into a projection, and measures distance and direction between
 * places. Parse feeds the pairs to SetPair and then calls Prepare once, which works out the corner
 * and scale that Project needs. Project takes degrees and converts them, while OnPlane and the
 * stored angles are in radians. The two Geo functions need no map and treat the earth as flat
 * between the two places.
 */
#include "maps/projection.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <string>

namespace {

constexpr double kRadians = 3.14159 / 180;  // definitions are worked out with just these digits
constexpr double kKilometresPerDegree = 111.0, kMilesPerDegree = 68.93;

// Changes ASCII letters only, whatever the locale.
std::string Capitals(std::string_view text) {
    std::string capitals(text);
    for (char& c : capitals)
        if (c >= 'a' && c <= 'z') c += 'A' - 'a';
    return capitals;
}

// std::from_chars accepts no leading plus, hence the first line. Text that isn't a number gives 0,
// and anything after the number is ignored.
double Number(std::string_view text) {
    if (text.starts_with('+')) text.remove_prefix(1);
    double number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

// Cuts off the text up to `end`.
std::string_view Take(std::string_view& text, std::size_t end) {
    // `end` may be npos, when a search found nothing: then all the text is taken and the caller's
    // loop comes to its end.
    const std::string_view taken = text.substr(0, end);
    text.remove_prefix(taken.size());
    return taken;
}

// The eastward part ends up above -180 and at most 180, the short way round: 170 against -170 is
// 340, which becomes -20. One turn is enough for longitudes from -180 to 180.
GeoPoint Difference(GeoPoint a, GeoPoint b) {
    double east = a.longitude - b.longitude;
    if (east <= -180)
        east += 360;
    else if (east > 180)
        east -= 360;
    return {a.latitude - b.latitude, east};
}

}  // namespace

MapDefinition MapDefinition::Parse(std::string_view text) {
    constexpr std::string_view between = " ,\r\n";
    MapDefinition map;
    while (!text.empty()) {
        Take(text, text.find_first_not_of(between));
        // The key reaches to the next equals sign, so a stray word becomes part of the key after
        // it, and that pair then matches nothing.
        const std::string_view key = Take(text, text.find('='));
        Take(text, text.find_first_not_of('='));
        const std::string_view value = Take(text, text.find_first_of(between));
        if (!value.empty()) map.SetPair(Capitals(key), Capitals(value));
    }
    map.Prepare();
    return map;
}

void MapDefinition::SetPair(std::string_view key, std::string_view value) {
    static constexpr std::pair<std::string_view, Type> types[] = {
        {"BASIC", Type::Basic}, {"MERCATOR", Type::Mercator}, {"ALBERS", Type::Albers}};
    static constexpr std::pair<std::string_view, double Values::*> keys[] = {
        {"MAP_WIDTH", &Values::width},       {"MAP_HEIGHT", &Values::height},
        {"LAT_A", &Values::lat_a},           {"LONG_A", &Values::long_a},
        {"LAT_B", &Values::lat_b},           {"LONG_B", &Values::long_b},
        {"LAT_C", &Values::lat_c},           {"LAT_FOCUS", &Values::lat_focus},
        {"LONG_FOCUS", &Values::long_focus}, {"LAT_STAND1", &Values::lat_stand1},
        {"LAT_STAND2", &Values::lat_stand2}};
    // TYPE clears everything set so far, so it must come before the other keys; those before it
    // are ignored. An unknown type leaves a map without a projection.
    if (key == "TYPE") {
        *this = {};
        for (const auto& [name, type] : types)
            if (value == name) type_ = type;
    }
    if (type_ == Type::None) return;
    for (const auto& [name, member] : keys)
        if (key == name) values_.*member = Number(value) * (name.starts_with("MAP_") ? 1 : kRadians);
}

// The plane has y downwards, and about one unit to the radian.
MapPoint MapDefinition::OnPlane(double latitude, double longitude) const {
    if (type_ == Type::Basic) return {longitude, -latitude};
    const double sine = std::sin(latitude);
    if (type_ == Type::Mercator) return {longitude, -std::log((1 + sine) / (1 - sine)) / 2};
    // Beyond the projection's reach the root is of a negative number, and with a `cone_` of 0 the
    // division fails. Both give values that aren't finite, which Project turns into no answer.
    const double radius = std::sqrt(cone_base_ - 2 * cone_ * sine) / cone_;
    const double angle = (longitude - values_.long_focus) * cone_;
    return {std::sin(angle) * radius, std::cos(angle) * radius};
}

void MapDefinition::Prepare() {
    if (type_ == Type::None) return;
    const Values& v = values_;
    // The order matters: OnPlane uses `cone_` and `cone_base_` for Albers, and the scale needs the
    // corner. Standard parallels of 30 and 60 degrees give a `cone_` of (0.5 + 0.866) / 2 = 0.683.
    cone_ = (std::sin(v.lat_stand1) + std::sin(v.lat_stand2)) / 2;
    cone_base_ = std::pow(std::cos(v.lat_stand1), 2) + 2 * cone_ * std::sin(v.lat_stand1);
    corner_ = OnPlane(v.lat_a, v.long_a);
    scale_.x = v.width / (OnPlane(v.lat_b, v.long_b).x - corner_.x);
    // Only Basic has a vertical scale of its own, from LAT_A down to LAT_C; the others use the
    // horizontal one for both.
    scale_.y = type_ == Type::Basic ? v.height / (v.lat_a - v.lat_c) : scale_.x;
}

double MapDefinition::PixelsPerDegree() const { return std::abs(scale_.x) * kRadians; }

std::optional<MapPoint> MapDefinition::Project(GeoPoint place) const {
    if (type_ == Type::None) return std::nullopt;
    const MapPoint plane = OnPlane(place.latitude * kRadians, place.longitude * kRadians);
    const MapPoint point{(plane.x - corner_.x) * scale_.x, (plane.y - corner_.y) * scale_.y};
    constexpr double farthest = 1e12;  // false for what is no number, too
    if (!(std::abs(point.x) < farthest && std::abs(point.y) < farthest)) return std::nullopt;
    return point;
}

double MapDefinition::TurnFor(double longitude) const {
    // On a map from 100 to 280 the middle is 190. Longitude -170 lies 360 west of that, so it gets
    // a turn of 360 and lands on 190.
    const double east = longitude - (values_.long_a + values_.long_b) / 2 / kRadians;
    return east > 180 ? -360 : east < -180 ? 360 : 0;
}

int Geo_Distance(GeoPoint a, GeoPoint b, bool metric) {
    const auto [north, east] = Difference(a, b);
    // Meridians draw together away from the equator. At latitude 60 the factor is 0.5 * 0.5, so 2
    // degrees of longitude count as 1 degree, or 111 kilometres.
    const double narrowing = std::cos(a.latitude * kRadians) * std::cos(b.latitude * kRadians);
    const double degrees = std::sqrt(north * north + east * east * narrowing);
    return static_cast<int>(std::floor(degrees * (metric ? kKilometresPerDegree : kMilesPerDegree) + 0.5));
}

int Geo_Direction(GeoPoint a, GeoPoint b) {
    constexpr double steep = 50;
    const auto [north, east] = Difference(a, b);
    // The tests compare slopes, so no angle is computed: a main direction reaches only 1 in 50 to
    // either side. One degree north and one east fails the first test, then 1 / 50 < 1 gives 7.
    // Two equal places give 4.
    if (steep * east < north)
        return -steep * east < north ? 0 : -east / steep < north ? 1 : east / steep < north ? 2 : 3;
    return east / steep < north ? 7 : -east / steep < north ? 6 : -steep * east < north ? 5 : 4;
}
