/*
 * Reads the world's outlines, fits them to one map and draws them. The parsed lines, in degrees,
 * are kept once for the whole program; each MapPicture projects them into its own drawing units
 * and stores only the pieces near its rectangle. Outline_Reduce does the thinning and cutting
 * twice: when a picture is made, and again in Draw for the part that is wanted. The bitmap
 * overview takes the same path with a coarser picture. Layers are passed around as indices into
 * one table of looks, which also decides what is closed.
 */
#include "maps/outlines.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <utility>

#include "platform/base/errors/error.h"
#include "platform/base/errors/error_codes.h"
#include "platform/base/process.h"
#include "platform/base/resources/resource_file.h"
#include "viewkit/view/view_state.h"

namespace {

constexpr ColorRef kWater = Color_FromRGB(216, 232, 244), kLand = Color_FromRGB(252, 249, 236),
                   kCoast = Color_FromRGB(122, 154, 180), kFrame = Color_FromRGB(90, 90, 90);
struct LayerLook {
    std::string_view name;
    ColorRef fill, line;
    int width;
    int grey;  // of the line where there are no colours
};
// The rows must stand in the order of OutlineLayer: LookOf indexes them by the enum's value, and
// ReadOutlines turns the index of a found row back into a layer.
constexpr LayerLook kLayers[] = {
    {"land", kLand, kCoast, 8, 70},
    {"lake", kWater, kCoast, 6, 110},
    {"island", kLand, kCoast, 6, 110},
    {"county", NO_COLOR, Color_FromRGB(226, 222, 208), 5, 215},
    {"state", NO_COLOR, Color_FromRGB(184, 178, 166), 8, 170},
    {"border", NO_COLOR, Color_FromRGB(150, 128, 118), 11, 100},
};
const LayerLook& LookOf(OutlineLayer layer) { return kLayers[static_cast<int>(layer)]; }
// The fill colour alone decides this, so a fill given to a border layer would also make the
// cutting and drawing treat its lines as rings.
bool IsClosed(OutlineLayer layer) { return LookOf(layer).fill != NO_COLOR; }

constexpr double kLongestStep = 0.5;                   // degrees
constexpr double kFinestOnPaper = 5;                   // units: a 480th of an inch
constexpr double kCountiesFrom = ViewInch / 3.0;       // units to the degree
constexpr double kFaintStatesBelow = ViewInch / 20.0;  // or they would turn the world grey
constexpr int kUnitsPerScreenPixel = ViewInch / 96;    // for bitmaps
constexpr int kCutMargin = 60;                         // keeps the line along a cut out of sight

// ---- reading ----

// The points are longitude and latitude.
std::vector<Outline> ReadOutlines() {
    const ProcessResult unpacked =
        Process_Run({.arguments = {"xz", "-dc", "--", Resource_Folder() + "/places/outlines.tsv.xz"}});
    if (!unpacked.succeeded()) Error(ErrorNoOutlines);

    std::vector<Outline> outlines;
    // All views point into `unpacked.output`, which must outlive the loop. A last line without a
    // newline is taken whole, and the std::min keeps the prefix from running past the end.
    for (std::string_view rest = unpacked.output; !rest.empty();) {
        const std::string_view line = rest.substr(0, rest.find('\n')), name = line.substr(0, line.find('\t'));
        rest.remove_prefix(std::min(line.size() + 1, rest.size()));
        const auto look = std::ranges::find(kLayers, name, &LayerLook::name);
        // Names that aren't in the table are skipped.
        if (look == std::end(kLayers)) continue;

        Outline& outline = outlines.emplace_back(static_cast<OutlineLayer>(look - kLayers));
        const char *at = line.data() + name.size(), *const end = line.data() + line.size();
        // `at` stands on the separator before the next number, so reading starts one character
        // later: 12500 gives 12.5. A missing or unreadable number counts as 0, and as `at` still
        // moves on, the loop below ends on any input.
        const auto step = [&] {
            int thousandths = 0;
            if (at < end) at = std::from_chars(at + 1, end, thousandths).ptr;
            return thousandths / 1000.0;
        };
        for (MapPoint point; at < end;) {
            // Braces evaluate from left to right, which is what reads the longitude before the
            // latitude.
            const MapPoint by{step(), step()};
            // A long border along a parallel is a curve on most maps.
            const int parts =
                outline.points.empty() ? 1 : 1 + static_cast<int>(std::hypot(by.x, by.y) / kLongestStep);
            // Each pair is an offset from the point before; the first one counts from 0, 0 and
            // isn't divided. An offset of 1.2 degrees gives 1 + 2 = 3 parts of 0.4 degrees.
            for (int part = 0; part < parts; ++part)
                outline.points.push_back(point = {point.x + by.x / parts, point.y + by.y / parts});
        }
    }
    return outlines;
}

const std::vector<Outline>& WorldOutlines() {
    // Unpacked at the first call and kept until the program ends, so references to it stay valid.
    static const std::vector<Outline> outlines = ReadOutlines();
    return outlines;
}

// ---- cutting ----

enum Side { Left = 1, Above = 2, Right = 4, Below = 8 };
// Gives 0 for a point inside or exactly on an edge, and two bits beyond a corner: left and above
// is 1 | 2 = 3.
int SidesBeyond(const Rect& rect, MapPoint p) {
    return (p.x < rect.left    ? Left
            : p.x > rect.right ? Right
                               : 0) |
           (p.y < rect.top      ? Above
            : p.y > rect.bottom ? Below
                                : 0);
}

// Where the line from a to b crosses that side.
MapPoint Crossing(const Rect& rect, int side, MapPoint a, MapPoint b) {
    // The ends must lie on different sides of this edge, or the division could be by zero. With
    // the left edge at 0, a line from (-10, 0) to (30, 20) crosses at y = 0 + 20 * 10 / 40 = 5.
    if (side & (Left | Right)) {
        const double x = side == Left ? rect.left : rect.right;
        return {x, a.y + (b.y - a.y) * (x - a.x) / (b.x - a.x)};
    }
    const double y = side == Above ? rect.top : rect.bottom;
    return {a.x + (b.x - a.x) * (y - a.y) / (b.y - a.y), y};
}

// Adds what is left of an outline when all beyond one side is cut off.
void CutAtSide(const Outline& outline, const Rect& rect, int side, std::vector<Outline>& left) {
    const bool closed = IsClosed(outline.layer);
    Outline piece{outline.layer};
    // A ring starts from its last point, so that its closing edge is cut like the others. An open
    // line starts from its own first point, which can't give a crossing. Either way the outline
    // must have points.
    MapPoint before = closed ? outline.points.back() : outline.points.front();
    bool was_in = !(SidesBeyond(rect, before) & side);
    for (const MapPoint& point : outline.points) {
        const bool in = !(SidesBeyond(rect, point) & side);
        if (in != was_in) piece.points.push_back(Crossing(rect, side, before, point));
        if (in) piece.points.push_back(point);
        // An open line ends a piece whenever it leaves. A ring goes on collecting, which joins its
        // exit and its next entry by a straight line along the edge.
        if (was_in && !in && !closed) left.push_back(std::exchange(piece, {outline.layer}));
        before = point;
        was_in = in;
    }
    if (!piece.points.empty()) left.push_back(std::move(piece));
}

// Distance is measured from the last point kept, not from the last one seen, so many tiny steps
// add up until they count. With a `finest` of 0 every point stays. The outline mustn't be empty.
Outline Thinned(const Outline& outline, double finest) {
    Outline thin{outline.layer, {outline.points.front()}};
    MapPoint kept = outline.points.front();
    for (const MapPoint& point : outline.points)
        if (std::abs(point.x - kept.x) >= finest || std::abs(point.y - kept.y) >= finest)
            thin.points.push_back(kept = point);
    if (!IsClosed(outline.layer)) thin.points.push_back(outline.points.back());  // where the next line joins
    return thin;
}

void DrawOutline(Device device, const Outline& outline, Point corner, bool use_color) {
    const LayerLook& look = LookOf(outline.layer);
    std::vector<Point> points;
    for (const MapPoint& point : outline.points)
        points.push_back({corner.x + static_cast<int>(std::lround(point.x)),
                          corner.y + static_cast<int>(std::lround(point.y))});
    DC_SelectPen(device,
                 Pen32_Create(PS_SOLID, look.width,
                              use_color ? look.line : Color_FromRGB(look.grey, look.grey, look.grey)));
    DC_SelectBrush(device, Brush_Create(use_color ? look.fill : NO_COLOR));
    IsClosed(outline.layer) ? G32_Polygon(device, points) : G32_Polyline(device, points);
}

}  // namespace

std::vector<Outline> Outline_Reduce(const Outline& outline, const Rect& visible, double finest) {
    // A bit left in `all_beyond` means that every point lies beyond that same side, so nothing can
    // show. Points beyond different sides don't suffice, as a line may pass across the corner. An
    // empty outline leaves all bits set and returns here, before Thinned asks for its first point.
    int all_beyond = ~0, some_beyond = 0;
    for (const MapPoint& point : outline.points) {
        const int sides = SidesBeyond(visible, point);
        all_beyond &= sides;
        some_beyond |= sides;
    }
    if (all_beyond) return {};

    // Thinned before it is cut, neighbouring strips of a window get the same points.
    std::vector<Outline> pieces{Thinned(outline, finest)};
    // Each side cuts what the sides before it left. The exchange hands the loop the old pieces
    // while CutAtSide fills the emptied vector; without it the loop would walk over a vector that
    // is growing.
    for (const int side : {Left, Above, Right, Below})
        if (some_beyond & side)
            for (const Outline& piece : std::exchange(pieces, {})) CutAtSide(piece, visible, side, pieces);
    // Fewer than three points enclose nothing, and fewer than two make no line.
    std::erase_if(
        pieces, [](const Outline& piece) { return piece.points.size() < (IsClosed(piece.layer) ? 3u : 2u); });
    return pieces;
}

MapPicture::MapPicture(const PicMap& map)
    : MapPicture(map.definition(), map.ToUnits({}), map.UnitsPerFullPixel(), map.SizeInUnits(),
                 kFinestOnPaper) {}

MapPicture::MapPicture(const MapDefinition& definition, MapPoint origin, double units_per_pixel, Size size,
                       double finest)
    : size_(size) {
    // Units to the degree on this map. The definition shown in projection.h has 16384 / 360, about
    // 45.5 pixels to the degree; at 10 units a pixel that is 455.
    const double degree = definition.PixelsPerDegree() * units_per_pixel;
    const Rect visible = Rect{0, 0, size.cx, size.cy}.grown(kCutMargin, kCutMargin);
    Outline projected;
    for (const Outline& outline : WorldOutlines()) {
        if (outline.points.empty() || (outline.layer == OutlineLayer::County && degree < kCountiesFrom))
            continue;
        // An outline is turned as a whole, by the middle of its longitudes. Turned point by point,
        // it would be torn apart where the turn changes.
        const auto [west, east] = std::ranges::minmax(outline.points, {}, &MapPoint::x);
        const double turn = definition.TurnFor((west.x + east.x) / 2);
        const bool faint = outline.layer == OutlineLayer::State && degree < kFaintStatesBelow;
        // Faint states are stored as counties and so get the lighter, thinner county line in every
        // later drawing.
        projected.layer = faint ? OutlineLayer::County : outline.layer;
        projected.points.clear();
        // `origin` is where the map's pixel 0, 0 lies in units. Points that can't be projected are
        // left out, which joins their neighbours directly; if none remain, Outline_Reduce returns
        // nothing.
        for (const MapPoint& point : outline.points)
            if (const std::optional<MapPoint> pixel = definition.Project({point.y, point.x + turn}))
                projected.points.push_back(
                    {origin.x + pixel->x * units_per_pixel, origin.y + pixel->y * units_per_pixel});
        for (Outline& piece : Outline_Reduce(projected, visible, finest))
            outlines_.push_back(std::move(piece));
    }
}

void MapPicture::Draw(Device device, Point corner, const Rect& wanted, bool use_color) const {
    const Rect place = Rect{0, 0, size_.cx, size_.cy}.moved(corner.x, corner.y);
    // On a screen, half a pixel is as fine as anybody sees.
    const int pixel = DC_Capabilities(device, TECHNOLOGY) == TechnologyScreen ? G32_LogicalWid(device, 1) : 0;
    // Grown so that the edge lines which cutting gives to rings fall outside `wanted`.
    const Rect shown = Rect_Intersect(place, wanted.grown(kCutMargin + 3 * pixel, kCutMargin + 3 * pixel));
    if (shown.empty()) return;
    {
        const SavedDevice saved(device);
        DC_IntersectClipRect(device, place);
        if (use_color) G32_FillRect(device, shown, Brush_Create(kWater));
        // The stored points count from the picture's corner, so the rectangle is moved back by it.
        // Where `shown` reaches the picture's edge, this margin equals the one the constructor cut
        // with, and the clipping to `place` hides it.
        const Rect visible = shown.moved(-corner.x, -corner.y).grown(kCutMargin, kCutMargin);
        for (const Outline& outline : outlines_)
            for (const Outline& piece : Outline_Reduce(outline, visible, pixel / 2.0))
                DrawOutline(device, piece, corner, use_color);
    }
    // The block above has ended, and its clipping with it, because the frame's line is centred on
    // the edge of `place` and would lose its outer half.
    const SavedDevice saved(device);
    DC_SelectPen(device, Pen32_Create(PS_SOLID, LookOf(OutlineLayer::Border).width, use_color ? kFrame : 0));
    DC_SelectBrush(device, Brush(NULL_BRUSH));
    G32_Rectangle(device, place);
}

PicImage MapPicture::Overview(const PicMap& map, int longest) {
    const Size full = map.LevelSize(PicMap::kTopLevel);
    const int full_longest = std::max(full.cx, full.cy);
    // The longer side gets `longest` pixels and the other its share: 16384 by 6463 with 200 gives
    // 200 by 79. The minimum of 1 keeps a very narrow map from losing a side.
    const Size pixels{std::max(MulDiv(full.cx, longest, full_longest), 1),
                      std::max(MulDiv(full.cy, longest, full_longest), 1)};
    const Size size{pixels.cx * kUnitsPerScreenPixel, pixels.cy * kUnitsPerScreenPixel};
    // One scale, taken from the width, serves both directions. Points nearer than half a bitmap
    // pixel are dropped.
    const MapPicture picture(map.definition(), {}, static_cast<double>(size.cx) / full.cx, size,
                             kUnitsPerScreenPixel / 2.0);
    return Image_Draw(pixels, [&](Device device) {
        // Makes kUnitsPerScreenPixel units one pixel of the bitmap, so that Draw can work in its
        // usual units.
        DC_SetMapping(device, {.window_extent = {kUnitsPerScreenPixel, kUnitsPerScreenPixel}});
        picture.Draw(device, {}, {0, 0, size.cx, size.cy}, true);
    });
}
