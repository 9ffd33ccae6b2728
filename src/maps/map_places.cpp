/*
 * Gathers facts into places on a map, settles which labels stand, and words the references between
 * a covered place and the one that covers it. Facts go into a table by node; taking them out
 * yields a sorted vector, and once its labels are measured, the overlap pass links its places by
 * their positions. From then on the vector must keep its order, which is why the legend's order is
 * a separate list of positions. Headings and "see also" lines rest on the same choice of bearing,
 * so a place without a bearing gets no words at either end.
 */
#include "maps/map_places.h"

#include <algorithm>
#include <numeric>
#include <ranges>

#include "model/facts/facts.h"
#include "model/fields/fields.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "texts/maps.h"

namespace {

constexpr std::size_t kNamesInPiece = 30;
// A quarter of an inch.
constexpr int kLabelOverhang = 600;  // beyond the map's right edge

// How a covered place is told from the one that covers it.
enum class Bearing { Untold, Within, Direction, Distance, SameSpot };

// Relies on LocKind running from wide to narrow. A nation, state or county is told only from an
// owner of its own kind; a town or city is told from a county, a city or a town, but not from a
// state or nation, whose label says nothing about where it lies.
Bearing BearingOf(const MapPlace& owner, const MapPlace& covered) {
    const LocDb& db = LocDb::Instance();
    if (covered.kind <= LocCounty) {
        if (covered.kind != owner.kind) return Bearing::Untold;
        return covered.kind == LocCounty ? Bearing::Distance : Bearing::Direction;
    }
    if (owner.kind < LocCounty) return Bearing::Untold;
    // Within needs the database to relate the two; a town whose label merely runs into the
    // neighbouring county's gets a distance.
    if (owner.kind == LocCounty)
        return db.Relation(owner.node, covered.node) ? Bearing::Within : Bearing::Distance;
    const GeoPoint a = db.GetCoordinates(owner.node), b = db.GetCoordinates(covered.node);
    return a.latitude == b.latitude && a.longitude == b.longitude ? Bearing::SameSpot : Bearing::Distance;
}

std::u16string BearingText(const MapPlace& owner, const MapPlace& covered, bool metric) {
    const LocDb& db = LocDb::Instance();
    const std::u16string name = db.FormatPlace(owner.node, LocName::Alone);
    const GeoPoint from = db.GetCoordinates(owner.node), to = db.GetCoordinates(covered.node);
    // The direction texts are found by offset, so they have to stay consecutive and in the order
    // of Geo_Direction's results. The direction leads from the owner to the covered place.
    const std::u16string direction = String_Load(Text::FirstDirection + Geo_Direction(to, from));
    const int distance = Geo_Distance(to, from, metric);
    switch (BearingOf(owner, covered)) {
        case Bearing::Untold: break;
        case Bearing::Within: return Text_Format(String_Load(Text::Within), {name});
        case Bearing::SameSpot: return Text_Format(String_Load(Text::SameSpot), {name});
        case Bearing::Direction: return Text_Format(String_Load(Text::Direction), {direction, name});
        case Bearing::Distance:
            return Text_Format(String_Load(metric          ? Text::Kilometres
                                           : distance == 1 ? Text::OneMile
                                                           : Text::Miles),
                               {distance, direction, name});
    }
    return {};
}

// Symbol and label, with some air.
Rect ClaimOf(const MapPlace& place) {
    constexpr int half = kMapSymbol / 2;
    const Rect claim{1 - half, 1 - half, place.label.cx + half, place.label.cy + half};
    // A label at the left moves the whole rectangle by its width, and the symbol stays inside.
    // With the point at 5000 and a label 1000 wide, the claim runs from 4881 to 6120 at the right,
    // and from 3881 to 5120 at the left.
    return claim.moved(place.point.x - (place.label_left ? place.label.cx : 0), place.point.y);
}

// The labels that stand, by the squares of two inches that they reach into.
class LabelGrid {
  public:
    // The pointers stay valid while labels are added, because the outer vector keeps its size and
    // only the inner ones grow. A claim from 4700 to 6000 reaches into columns 0 and 1.
    std::vector<std::vector<std::size_t>*> CellsOf(const MapPlace& place) {
        const Rect claim = ClaimOf(place);
        const int bottom = place.point.y + std::max(place.label.cy, kMapSymbol / 2 - 1);
        std::vector<std::vector<std::size_t>*> cells;
        for (int row = Cell(claim.top); row <= Cell(bottom); ++row)
            for (int column = Cell(claim.left); column <= Cell(claim.right - 1); ++column)
                cells.push_back(&cells_[row * kSide + column]);
        return cells;
    }

  private:
    static constexpr int kSide = 100, kCell = 4800;
    // What lies beyond the grid falls into its edge cells, so that labels out there are still
    // compared with each other.
    static int Cell(int at) { return std::clamp(at / kCell, 0, kSide - 1); }
    // The number is a size, not an element: an int doesn't convert implicitly to an inner vector.
    std::vector<std::vector<std::size_t>> cells_{kSide * kSide};
};

}  // namespace

void PlaceGatherer::Clear() { places_.clear(); }

void PlaceGatherer::Add(PlacedFact fact, LocNode node) {
    // An entry without a place is kept for a node off the map, so that Locate is asked only once
    // for each node.
    const auto [entry, is_new] = places_.try_emplace(node);
    std::optional<MapPlace>& place = entry->second;
    if (is_new) {
        const LocDb& db = LocDb::Instance();
        if (const std::optional<MapPoint> pixel = map_.Locate(db.GetCoordinates(node))) {
            const MapPoint at = map_.ToUnits(*pixel);
            place = MapPlace{.node = node,
                             .kind = db.GetNodeKind(node),
                             .point = {static_cast<int>(at.x), static_cast<int>(at.y)}};
            // With a map 12000 wide and the point at 11000, the label may be 1600 wide.
            place->label_room = kLabelOverhang + std::max(map_.SizeInUnits().cx - place->point.x, 0);
        }
    }
    if (!place) return;

    // Read before the code may be replaced below, so that the date belongs to the item as it was
    // handed in.
    const DateValue date = Fact_GetDate(file_, fact.record, fact.code, fact.occurrence);
    // A view's items name the marriage's beginning and end, whatever their kind.
    if (const FIELDCODE base = Field_BaseField(fact.code);
        fact.record.marriage && Field_MrgKindField(file_, fact.record.number, base) == fact.code)
        fact.code = base;
    place->facts.push_back({fact, date});
}

// Moves the places out and leaves the gatherer empty for the next round. Facts of equal date keep
// the order in which they were added.
MapPlaces PlaceGatherer::Take() {
    MapPlaces places;
    for (auto& [node, place] : places_) {
        if (!place) continue;
        std::ranges::stable_sort(
            place->facts, [](DateValue a, DateValue b) { return DateCompare(a, b) < 0; }, &MapFact::date);
        places.push_back(std::move(*place));
    }
    Clear();
    std::ranges::sort(places, {}, [](const MapPlace& place) {
        // The negated count puts 5 facts before 2. The node breaks ties, without which the order
        // would hang on the hash table's and labels could change from build to build.
        return std::tuple(place.kind, -std::ssize(place.facts), place.node);
    });
    return places;
}

// Expects places fresh from Take, with their labels measured and no links yet. Whoever comes first
// keeps its room. Only labels that stand enter the grid, so an owner is itself never covered, and
// a covered label takes no room from later ones.
void MapPlaces_CoverOverlaps(MapPlaces& places) {
    LabelGrid grid;
    for (std::size_t n = 0; n < places.size(); ++n) {
        MapPlace& place = places[n];
        const auto cells = grid.CellsOf(place);
        for (const std::vector<std::size_t>* cell : cells)
            for (const std::size_t other : std::views::reverse(*cell))
                if (!place.covered_by && !Rect_Intersect(ClaimOf(place), ClaimOf(places[other])).empty())
                    place.covered_by = other;
        if (place.covered_by)
            places[*place.covered_by].covers.push_back(n);
        else
            for (std::vector<std::size_t>* cell : cells) cell->push_back(n);
    }
}

std::vector<std::size_t> MapPlaces_LegendOrder(const MapPlaces& places) {
    // Part by part, so that the town comes before the county of its name.
    std::vector<std::vector<std::u16string>> names;
    for (const MapPlace& place : places) {
        const std::u16string name = LocDb::Instance().FormatPlace(place.node, LocName::Placed);
        names.emplace_back();
        for (const auto part : std::views::split(name, u','))
            names.back().emplace_back(part.begin(), part.end());
    }
    std::vector<std::size_t> order(places.size());
    std::iota(order.begin(), order.end(), 0);
    // The names are split beforehand, so that comparing needn't format them again. Places with
    // equal names keep their order.
    std::ranges::stable_sort(order, [&](std::size_t a, std::size_t b) {
        return std::lexicographical_compare_three_way(names[a].begin(), names[a].end(), names[b].begin(),
                                                      names[b].end(), [](const auto& x, const auto& y) {
                                                          return Locale_StringCompare(x, y, IgnoreCase) <=> 0;
                                                      }) < 0;
    });
    return order;
}

std::u16string MapPlace_Heading(const MapPlaces& places, const MapPlace& place, bool metric) {
    const std::u16string name = LocDb::Instance().FormatPlace(place.node, LocName::Placed);
    // Nothing is put between the two, so the texts have to bring their own space and brackets.
    return place.covered_by ? name + BearingText(places[*place.covered_by], place, metric) : name;
}

std::u16string MapPlace_SeeAlso(const MapPlaces& places, const MapPlace& place, std::size_t piece) {
    std::vector<std::size_t> told = place.covers;
    // Filtered before counting, so that pieces and separators go by the names really shown.
    std::erase_if(told, [&](std::size_t n) { return BearingOf(place, places[n]) == Bearing::Untold; });
    std::u16string text;
    // Of 45 names, piece 0 has 0 to 29 and piece 1 has 30 to 44; for piece 2 the loop doesn't run
    // and the text stays empty.
    for (std::size_t n = piece * kNamesInPiece; n < std::min((piece + 1) * kNamesInPiece, told.size()); ++n) {
        if (n == 0) text = String_Load(Text::SeeAlso);
        text += LocDb::Instance().FormatPlace(places[told[n]].node, LocName::Alone);
        if (n + 1 < told.size())
            text += n + 2 < told.size() ? u", " : String_Load(Text::LastOfList);
        else if (!text.ends_with(u'.'))
            text += u'.';
    }
    return String_Trim(text);
}
