#pragma once
// The places that a map shows, each with its facts; which of their labels find room; and the words that lead
// from a place without a label to the one that covers it.

#include <string>
#include <unordered_map>
#include <vector>

#include "maps/map_frame.h"
#include "platform/base/dates/date.h"
#include "search/location/location_check.h"

struct MapFact : PlacedFact {
    DateValue date;
};

struct MapPlace {
    LocNode node = 0;
    LocKind kind = LocNone;
    std::vector<MapFact> facts;  // by date
    Point point;                 // units from the map's corner
    int label_room = 0;          // the widest that its label may be, at the right of the point
    Size label;
    bool label_left = false;  // it has no room at the right

    // Positions among the places. A covered place has neither label nor symbol.
    std::optional<std::size_t> covered_by;
    std::vector<std::size_t> covers;
};
using MapPlaces = std::vector<MapPlace>;

class PlaceGatherer {
  public:
    PlaceGatherer(const FamilyFile& file, const PicMap& map) : file_(file), map_(map) {}
    void Clear();
    void Add(PlacedFact fact, LocNode node);  // what lies outside the crop is dropped
    // In the order in which labels claim their room: wide places first, of one kind those with most facts.
    MapPlaces Take();

  private:
    const FamilyFile& file_;
    const PicMap& map_;
    std::unordered_map<LocNode, std::optional<MapPlace>> places_;  // none: off the map
};

inline constexpr int kMapSymbol = 240;  // wide and high

// With the labels measured: each that would touch an earlier one is covered by that.
void MapPlaces_CoverOverlaps(MapPlaces& places);

// Positions, in the order of the places' names.
std::vector<std::size_t> MapPlaces_LegendOrder(const MapPlaces& places);
// "Cambridge, Middlesex Co., MA (3 miles northwest of Boston)"
std::u16string MapPlace_Heading(const MapPlaces& places, const MapPlace& place, bool metric);
// "See also Cambridge and Newton."; empty when it covers none worth naming. One label may cover hundreds,
// which no page would hold as one line: the list comes in pieces, empty from beyond the last.
std::u16string MapPlace_SeeAlso(const MapPlaces& places, const MapPlace& place, std::size_t piece = 0);
