/*
 * Measures and draws a map's labels, symbols and legend lines along one path: without a corner the
 * text is only laid out, with one it is drawn, and both return the size. Each kind of line ends in
 * the same writing step, so what is drawn takes the room that was measured. A place has to be
 * measured before it is drawn, because drawing relies on the side and size that measuring stored
 * in it.
 */
#include "maps/map_texts.h"

#include "platform/base/resources/texts.h"
#include "texts/maps.h"

namespace {

// Indexed by kind, so the order must follow LocKind's, and a place of a kind before LocCountry
// must not get here.
constexpr FIELDCODE kLabelFormats[] = {MAP_NATION, MAP_STATE, MAP_COUNTY, MAP_CITY,
                                       MAP_TOWN};  // from LocCountry
constexpr std::pair<LocKind, int> kKeyTexts[] = {
    {LocMajorCity, Text::MajorCityKey}, {LocTown, Text::TownKey}, {LocCounty, Text::CountyKey}};
constexpr Point kSymbolFromPoint{1 - kMapSymbol / 2, 1 - kMapSymbol / 2},
    kLabelFromPoint{kMapSymbol / 2 - 1, -79};
constexpr int kSymbolLine = 12;

}  // namespace

MapTexts::MapTexts(MapViewState& view, const RenderContext& context)
    : view_(view),
      sheet_(view.sheet),
      context_(context),
      label_shape_(Box_InitMapTextShape(view)),
      line_shape_(Box_InitMapShape(view)) {}

void MapTexts::MeasureLabel(MapPlace& place) const {
    // So wide that the first layout shows the label's natural width.
    constexpr int any_width = 100 * ViewInch;
    place.label = WriteLabel(place, any_width, std::nullopt);
    if (place.label.cx <= place.label_room) return;
    // The left side is taken only if the whole label fits between the map's edge and the point;
    // otherwise it stays at the right, laid out within its room. With a width of 1500 and a room
    // of 1000, a point at 2000 puts it at the left, one at 1200 keeps it at the right. A label
    // that fits at once leaves label_left as it was, so the place should come with it false.
    place.label_left = place.label.cx <= place.point.x;
    if (!place.label_left) place.label = WriteLabel(place, place.label_room, std::nullopt);
}

int MapTexts::Measure(const LegendLine& line) { return WriteLine(line, std::nullopt); }
void MapTexts::Draw(const LegendLine& line) { WriteLine(line, line.corner); }

void MapTexts::Draw(const MapPlace& place) {
    const Point at{sheet_.map_corner.x + place.point.x, sheet_.map_corner.y + place.point.y};
    const int label_x = place.label_left ? -kLabelFromPoint.x - place.label.cx : kLabelFromPoint.x;
    // Grown by a symbol's width because the rectangle holds only the label: the symbol begins 238
    // units before a label at the right, and would otherwise be missed when it alone lies in the
    // part to be drawn.
    const Rect reach =
        Rect{0, 0, place.label.cx, place.label.cy}.moved(at.x + label_x, at.y).grown(kMapSymbol, kMapSymbol);
    if (!Box_RectsIntersect(reach, view_.drawing_rect)) return;
    DrawSymbol(place.kind, {at.x + kSymbolFromPoint.x, at.y + kSymbolFromPoint.y});
    // The same line breaks as when measured: a label at the left may be wider than the room at the
    // right, and one that was squeezed was laid out in just that room.
    WriteLabel(place, std::max(place.label.cx, place.label_room),
               Point{at.x + label_x, at.y + kLabelFromPoint.y});
}

// The shape comes by value, so the layout fills in a copy and the member shapes stay as they were
// for the next label.
Size MapTexts::Write(BoxShape shape, int width, const MapLabel& label, std::optional<Point> corner) const {
    if (corner)
        Box_DrawLabel(view_, context_, shape, width, *corner, label);
    else
        Box_LayoutLabel(view_, context_, shape, width, label);
    return {shape.width, shape.height};
}

Size MapTexts::WriteLabel(const MapPlace& place, int width, std::optional<Point> corner) const {
    const std::u16string name =
        LocDb::Instance().FormatPlace(place.node, LocName::Alone, sheet_.abbreviate_states);
    return Write(label_shape_, width, {kLabelFormats[place.kind - LocCountry], name}, corner);
}

// The key is dealt with first, as it uses no place. For a "see also" line `part` is the piece of
// the list, for a fact its position in the place's facts.
int MapTexts::WriteLine(const LegendLine& line, std::optional<Point> corner) {
    if (line.kind == LegendLine::Key) return WriteKey(corner);
    const auto write = [&](const MapLabel& label) {
        return Write(line_shape_, sheet_.column_width, label, corner).cy;
    };
    const MapPlace& place = sheet_.places[line.place];
    if (line.kind == LegendLine::Heading)
        return write({MAP_HEADING, MapPlace_Heading(sheet_.places, place, sheet_.metric)});
    if (line.kind == LegendLine::SeeAlso)
        return write({MAP_SEEALSO, MapPlace_SeeAlso(sheet_.places, place, line.part)});

    const MapFact& fact = place.facts[line.part];
    return write({.code = fact.code,
                  .individual = fact.record.marriage ? 0 : fact.record.number,
                  .marriage = fact.record.marriage ? fact.record.number : 0,
                  .occurrence = fact.occurrence,
                  .trim_place = [this](std::u16string_view text) {
                      return view_.place_memory.Trim(std::u16string(text));
                  }});
}

int MapTexts::WriteKey(std::optional<Point> corner) {
    int y = 0;
    for (const auto& [kind, text] : kKeyTexts) {
        std::optional<Point> at;
        if (corner) at = {corner->x + 2 * kMapSymbol, corner->y + y};
        const int height = Write(line_shape_, sheet_.column_width, {MAP_FACT, String_Load(text)}, at).cy;
        if (at) DrawSymbol(kind, {at->x - kMapSymbol, at->y + (height - kMapSymbol) / 2});
        y += height;
    }
    return y;
}

// Countries and states have none.
void MapTexts::DrawSymbol(LocKind kind, Point corner) {
    const Device device = context_.drawing;
    int size = kMapSymbol, ninth = kMapSymbol / 9;
    if (context_.kind == DeviceKind::Display) {  // in whole pixels, or the dot is off its ring's middle
        const int pixels = G32_DeviceWid(device, kMapSymbol);
        // There and back again, which puts the corner on a whole pixel.
        corner = G32_DPtoLP(device, G32_LPtoDP(device, corner));
        size = G32_LogicalWid(device, pixels);
        ninth = G32_LogicalWid(device, pixels / 9);
    }
    const auto inset = [&](int ninths) {
        return Rect{0, 0, size, size}.moved(corner.x, corner.y).grown(-ninths * ninth, -ninths * ninth);
    };

    const SavedDevice saved(device);
    DC_SelectPen(device, Pen32_Create(PS_SOLID, kSymbolLine, 0));
    if (kind == LocCounty) {
        const Rect cross = inset(2);
        G32_Polyline(device, std::array<Point, 2>{{{cross.left, cross.top}, {cross.right, cross.bottom}}});
        G32_Polyline(device, std::array<Point, 2>{{{cross.right, cross.top}, {cross.left, cross.bottom}}});
    } else if (kind > LocCounty) {
        // In ninths of 26 units, a major city has a ring 240 wide and a dot of 136, a town a ring
        // of 188 and a dot of 84.
        const int smaller = kind == LocTown ? 1 : 0;
        // An ellipse is filled with the current brush; without this one the ring would hide the
        // map inside it.
        DC_SelectBrush(device, Brush(NULL_BRUSH));
        G32_Ellipse(device, inset(smaller));
        DC_SelectBrush(device, Brush(BLACK_BRUSH));
        G32_Ellipse(device, inset(smaller + 2));
    }
}
