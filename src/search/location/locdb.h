#pragma once
// The location database: a quarter of a million places as a tree, with their coordinates and other names
// (resources/places). It is part of the program, and costs nothing until it is asked. To find the place that
// a typed text means, see place_search.h.

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "search/location/place_block.h"
#include "search/location/place_key.h"

using LocNode = std::uint32_t;  // a place; 0 is none

// From general to specific; a place's parent is always of a lower kind.
enum LocKind { LocNone = 1, LocCountry, LocState, LocCounty, LocMajorCity, LocTown };

struct GeoPoint {
    double latitude = 0, longitude = 0;  // degrees; north and east are positive
};

enum LocWeakness {
    LocOwnName,
    LocOldName,      // a former or foreign one, good only when nothing else fits
    LocFormerState,  // of a country: who held its regions and large cities, but not each village of a name
};
struct LocCandidate {
    LocNode node = 0;
    int words = 0;  // how many its name takes up
    int weak = LocOwnName;
};

enum class LocName {
    Alone,   // Springfield
    Placed,  // Springfield, Sangamon Co., IL; Glasgow, Scotland
    Whole,   // Springfield, Sangamon Co., IL, United States
};

class LocDb {
  public:
    static constexpr std::size_t kLongestName = 8;  // words
    static const LocDb& Instance();

    LocNode GetParent(LocNode node) const { return NodeAt(node).parent; }
    LocKind GetNodeKind(LocNode node) const { return static_cast<LocKind>(NodeAt(node).kind); }
    GeoPoint GetCoordinates(LocNode node) const;
    std::u16string NameOf(LocNode node) const;
    // Counties of the United States get "Co."; its states are abbreviated behind another place, and on
    // request also where they stand first.
    std::u16string FormatPlace(LocNode node, LocName form, bool abbreviate = false) const;

    // Every place whose name is the first word, or the first words. A county takes up "County" behind it.
    std::vector<LocCandidate> Lookup(std::span<const PlaceWord> words) const;

    // +n: b lies n levels above a. -n: a lies n levels above b. Else 0, also for a place and itself.
    int Relation(LocNode a, LocNode b) const;
    LocNode CommonAncestor(LocNode a, LocNode b) const;  // the nearest that is or holds both
    bool IsInUnitedStates(LocNode node) const { return Relation(node, united_states_) > 0; }

    // Place codes are the 16-bit numbers of the archives' name indexes. Towns have none (0).
    LocNode NodeFromCode(std::uint16_t code) const { return CodeOfNode(code); }
    std::uint16_t CodeOfNode(LocNode node) const;
    // Regions: see place_regions.h. With `inherit`, that of the nearest place around it which has one.
    int RegionOfNode(LocNode node, bool inherit) const;
    int RegionOfCode(std::uint16_t code) const { return RegionOfNode(NodeFromCode(code), true); }

  private:
    LocDb();
    const PlaceBlock::Node& NodeAt(LocNode node) const;
    std::span<const PlaceBlock::Key> Named(std::span<const PlaceWord> words) const;
    int LevelsUpTo(LocNode node, LocNode ancestor) const;

    const PlaceBlock& block_;
    std::u16string county_short_, county_long_;
    LocNode united_states_ = 0;
};
