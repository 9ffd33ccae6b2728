#pragma once
// What a map shows under its places: coasts, lakes and borders (resources/places/outlines.tsv.xz), drawn as
// lines, so that they are sharp at any size.

#include <vector>

#include "maps/map_frame.h"
#include "platform/ui/images/image.h"

// In the order in which they are drawn. The first three are closed and filled.
enum class OutlineLayer { Land, Lake, Island, County, State, Border };

struct Outline {
    OutlineLayer layer = OutlineLayer::Land;
    std::vector<MapPoint> points;
};

// What of an outline shows within a rectangle, without points nearer than `finest` to the one before. A line
// may fall into several; a closed one follows the rectangle's edges where it was cut.
std::vector<Outline> Outline_Reduce(const Outline& outline, const Rect& visible, double finest);

// The outlines of a map's crop, made once and drawn often.
class MapPicture {
  public:
    MapPicture() = default;
    explicit MapPicture(const PicMap& map);
    // Draws what lies in `wanted`, in units of 1/2400 inch. Without colours nothing is filled.
    void Draw(Device device, Point corner, const Rect& wanted, bool use_color) const;

    // All of the map as a bitmap whose longer side has that many pixels.
    static PicImage Overview(const PicMap& map, int longest);

  private:
    MapPicture(const MapDefinition& definition, MapPoint origin, double units_per_pixel, Size size,
               double finest);

    Size size_;
    std::vector<Outline> outlines_;
};
