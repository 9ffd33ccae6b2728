#pragma once
// The map: where the facts of the included people took place, with a legend that lists them. On pages, or as
// one wall map.

#include <optional>

#include "maps/legend_flow.h"
#include "maps/map_places.h"
#include "maps/outlines.h"
#include "viewkit/view/view_state.h"

inline constexpr std::uint32_t kMostLegendColumns = 4;            // on a page
inline constexpr float kNarrowestLegend = 1, kWidestLegend = 12;  // inches: a column on a wall

// All that a build makes.
struct MapSheet {
    MapPicture picture;
    Point map_corner;
    MapPlaces places;
    std::vector<LegendLine> legend;
    int column_width = 0;
    std::optional<Rect> footnote;  // on the first page, like the map
    bool abbreviate_states = false;
    bool metric = false;
};

struct MapViewState : ViewState {
    FamilyFile& file() const { return *owner->file; }

    std::optional<PicMap> map;  // none: its file is missing, or is no map
    Size map_room;              // for it on a page; 0 x 0 on a wall
    MapSheet sheet;
    PlaceMemory place_memory;
    bool building = false;
};

void MapView_Enter();  // as a kind of view
