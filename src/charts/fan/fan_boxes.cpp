/*
 * Measures a person's box as upright text, keeps its lines, and later paints them turned along the
 * radius of a ring segment or level in a disc. LoadFormats comes first, since it changes the
 * formats that measuring uses and drops what was measured with the old ones. Measure then fills
 * texts_, and Draw finds the lines there under the same person and marriage. Measuring leaves its
 * result in a text block that is shared, so the lines are copied out of it at once.
 */
#include "charts/fan/fan_boxes.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "boxes/box_text.h"
#include "storage/styles/style_keys.h"
#include "viewkit/drawing/font_cache.h"

namespace {

using std::numbers::pi;

// Tenths of a degree from 0 to 3599. The second remainder is for negative angles: -pi / 2 gives
// -900, then 2700. An angle beyond a whole turn comes back too: 4500 becomes 900.
Font Turned(Font font, double angle) {
    LogFont description = FontCache_GetLogFont(font);
    constexpr long tenths = 3600;  // of a degree in a whole turn
    description.escapement = description.orientation =
        static_cast<int>((std::lround(angle / (2 * pi) * tenths) % tenths + tenths) % tenths);
    return Font32_Create(description);
}

ArcLook LookOf(const ChartView& view, const RenderContext& context, const FanSegment& segment, bool dotted) {
    BoxDesign design = ChartView_DesignOf(view, context, segment.who.individual, segment.generation);
    ArcFrame frame = design.style >= ArcFrameNone && design.style <= ArcFrameShadow
                         ? static_cast<ArcFrame>(design.style)
                         : ArcFrameLine;
    // A shadow would show through a box without a fill.
    if (design.fill == NO_COLOR && (frame == ArcFrameShadow || frame == ArcFrameNotchedShadow)) {
        // An opaque background hides the shadow as well as a fill would. Over a backdrop that
        // would cover the picture, so there the frame gives up its shadow and keeps its other
        // form.
        design.fill = view.Setting(Opt::BackdropShown) ? NO_COLOR : Box_Look(view).background;
        if (design.fill == NO_COLOR) frame = frame == ArcFrameShadow ? ArcFrameLine : ArcFrameNotched;
    }
    // A dotted pen is 1 wide because Windows draws wider dotted pens as solid lines. A box without
    // a frame gets one when dotted, or the mark would have nothing to show on.
    const int line = Box_GetLinePen(view).width;
    return {
        .frame = dotted && frame == ArcFrameNone ? ArcFrameLine : frame,
        .pen = dotted ? Pen32_Create(PS_DOT, 1, design.frame) : Pen32_Create(PS_SOLID, line, design.frame),
        .fill = Brush_Create(design.fill),
        .shadow = Brush_Create(design.shadow),
        .shadow_offset = 2 * line + 48};
}

}  // namespace

void FanBoxes::LoadFormats(ChartView& view) {
    texts_.clear();
    Box_LoadFormats(view);
    ChartLook& look = Box_Look(view);
    for (int line = look.line_count(); line > 0; --line) {
        const FIELDCODE code = look.lines[line].code;
        if (!Box_IsPictureLine(code) && code != RPT_LINE) continue;
        look.lines.erase(look.lines.begin() + line);
        if (look.number_line > line) --look.number_line;
    }
}

FanBoxSize FanBoxes::Measure(const ChartView& view, const ChartPerson& who, bool in_disc) {
    // A person and marriage are measured once; later calls get the kept size, whatever `in_disc`
    // says then. The reference stays good, since a map doesn't move its entries.
    const auto [entry, is_new] = texts_.try_emplace({who.individual, who.marriage});
    Text& text = entry->second;
    if (!is_new) return text.size;

    BoxContent content = ChartView_ContentOf(who);
    content.unknown_name = !who.individual;
    BoxShape shape = Box_InitPersonShape(view, who.individual);
    const auto measure = [&] {
        return Box_MeasureIndividual(view, Gfx_BeginRender(view), shape, content, {.fit = true});
    };
    bool was_cut = !measure();
    if (was_cut && in_disc) {
        // Allows 2 to 5 lines for each format until nothing is cut. The formats belong to the
        // whole view, so they are put back before the next person is measured.
        std::vector<BoxFormat>& formats = Box_Look(view).lines;
        const std::vector<BoxFormat> before = formats;
        constexpr int most_lines = 5;
        for (int lines = 2; was_cut && lines <= most_lines; ++lines) {
            for (BoxFormat& format : formats) format.line_counts.fill(lines);
            was_cut = !measure();
        }
        formats = before;
    }
    // The block still holds the last measurement. Empty lines at the end keep their place in
    // `lines` but don't count for the height, which would otherwise push the text in a disc off
    // its middle.
    int width = 0, bottom = 0;
    for (const BlockLine& line : TextBlock_Get().lines) {
        const auto* words = std::get_if<TextLine>(&line.what);
        if (!words) continue;
        text.lines.push_back({words->text, words->font, words->color, line.width, line.height});
        bottom += line.height;
        if (!words->text.empty()) text.height = bottom;
        width = std::max(width, line.width);
    }
    constexpr int air = 200;
    text.inset = (shape.width - shape.text_width) / 2;
    const auto& [outer, second] = shape.lines;
    if (second.width) text.second_line = second.width + outer.gap;
    const int both_lines = text.second_line + second.width;
    text.size = {static_cast<double>(width + 2 * text.inset + air + both_lines),
                 static_cast<double>(shape.height + text.inset + both_lines)};
    return text.size;
}

void FanBoxes::Draw(const ChartView& view, const RenderContext& context, const FanSegment& segment,
                    bool mark_non_natural) const {
    // The segment goes first, as its fill would cover the text. Unless boxes are blank, the person
    // must have been measured with the same marriage: at() throws when there is no entry.
    G32_FilledArc(context.drawing, segment.shape,
                  LookOf(view, context, segment, mark_non_natural && !segment.who.natural));
    if (!view.blank_boxes)
        DrawText(context, segment, texts_.at({segment.who.individual, segment.who.marriage}));
}

void FanBoxes::DrawText(const RenderContext& context, const FanSegment& segment, const Text& text) {
    const RingSegment& shape = segment.shape;
    DC_SetBkMode(context.drawing, TRANSPARENT);
    DC_SetTextAlign(context.drawing, TA_LEFT | TA_TOP);
    // The top of each line lies on a radius; at the inner edge the lines touch.
    const double inset = text.inset + text.second_line,
                 edge = shape.inner ? text.inset / (shape.inner + text.second_line) : 0;
    const double radius = segment.inwards ? shape.outer - inset : shape.inner + inset;
    // Lines follow each other clockwise from the direction of the text. Text that runs outwards
    // therefore begins at the segment's end and goes back, and text that runs inwards begins at
    // its start and goes on.
    double angle = segment.inwards ? shape.start + edge : shape.end - edge;
    int top = -text.height / 2;  // in a disc
    for (const Line& line : text.lines) {
        Point corner{-line.width / 2, top};
        double direction = 0;
        if (!segment.IsDisc()) {
            corner = Fan_PointAt(radius, angle);
            direction = segment.inwards ? angle + pi : angle;
            // The angle whose chord at the inner edge is as long as the line is high: 200 at a
            // radius of 1000 gives about 0.2. The limit of 1 keeps asin defined when a line is
            // higher than the circle is wide.
            const double height = 2 * std::asin(std::min(1.0, line.height / 2.0 / shape.inner));
            angle += segment.inwards ? height : -height;
        }
        DC32_SelectFont(context.drawing, Turned(line.font, direction));
        Gfx_SetTextColor(context, line.color);
        DC_ExtTextOut(context.drawing, corner.x, corner.y, 0, nullptr, line.text);
        top += line.height;
    }
}
