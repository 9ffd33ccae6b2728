#pragma once
// Where a place lies on a map, and how far and in which direction from another.
//
// A map is defined by one line of text, such as
//
//     TYPE=BASIC MAP_WIDTH=16384 MAP_HEIGHT=6463 LAT_A=84 LONG_A=-180 LONG_B=180 LAT_C=-58
//
// docs/map-files.md tells the keys.

#include <optional>
#include <string_view>

#include "search/location/locdb.h"

struct MapPoint {
    double x = 0, y = 0;
};

class MapDefinition {
  public:
    // Never fails: a text that defines nothing gives a map on which nothing lies.
    static MapDefinition Parse(std::string_view text);

    double width() const { return values_.width; }  // pixels
    double height() const { return values_.height; }
    double PixelsPerDegree() const;  // about

    // In pixels, also beyond the map's edges. None where the projection has no finite answer.
    std::optional<MapPoint> Project(GeoPoint place) const;
    // 0 or a whole turn: what brings a longitude nearest to the map's middle, for maps across longitude 180.
    double TurnFor(double longitude) const;

  private:
    enum class Type { None, Basic, Mercator, Albers };
    struct Values {  // angles in radians
        double width = 0, height = 0;
        double lat_a = 0, long_a = 0, lat_b = 0, long_b = 0, lat_c = 0;
        double lat_focus = 0, long_focus = 0, lat_stand1 = 0, lat_stand2 = 0;
    };
    void SetPair(std::string_view key, std::string_view value);
    void Prepare();
    MapPoint OnPlane(double latitude, double longitude) const;

    Type type_ = Type::None;
    Values values_;
    double cone_ = 0, cone_base_ = 0;  // of Albers
    MapPoint corner_, scale_;          // the plane's point at the top left; pixels for one of its units
};

int Geo_Distance(GeoPoint a, GeoPoint b, bool metric);  // whole miles or kilometres
// Of a, seen from b: 0 north, 1 northwest, ... 7 northeast. North, west, south and east are very narrow.
int Geo_Direction(GeoPoint a, GeoPoint b);
