/*
 * Lays out and draws frames with a title around some content, and also ruled sections and single
 * or double lines. One BoxFrame_Place works inwards from a given outer box, the other outwards
 * from the content's size; both take their margins from MarginsOf and draw through DrawFrame. The
 * hit tests use the same margins and measures, so they look for the parts where the drawing puts
 * them. The functions with a draw flag give the same sizes when it is false.
 */
#include "viewkit/drawing/box_frame.h"

#include <algorithm>
#include <initializer_list>

namespace {

constexpr int kHitReach = 200;  // so far beside a line still counts as on it

// MarginsOf adds inset and line to the frame's own margin. least_width is set aside for the
// ornaments beside the title and comes on top of the width of its text.
struct FrameMeasures {
    int inset;         // from the outer line to the inner one
    int line;          // width of the pen
    int title_offset;  // from the frame's top to the title's
    int least_width;   // of the content, beside the title
};
constexpr FrameMeasures kFrames[TitleFrameStyles] = {
    {0, 0, 0, 0},      {0, 72, 336, 0},      {480, 144, 372, 0},
    {240, 72, 576, 0}, {480, 72, 192, 2064}, {240, 72, 192, 1584},
};
// An unknown style counts as no frame, so MeasuresOf stays inside kFrames for any number.
bool HasFrame(int style) { return style > FrameNone && style < TitleFrameStyles; }
const FrameMeasures& MeasuresOf(int style) { return kFrames[HasFrame(style) ? style : FrameNone]; }

// The box that holds the title in the two richest styles.
constexpr int kTitleBoxMargin = 624, kTitleBoxLine = 71;
// A text 300 high gives 300 + 384 - 71 = 613; one of 100 would give 413 and gets 480. The floor
// keeps the box at least as deep as the ornaments beside it, which reach down to 480, and keeps
// TitleHeight from going negative.
int TitleBoxHeight(int text_height) { return std::max(text_height + 384 - kTitleBoxLine, 480); }

// How far the title pushes the content down.
int TitleHeight(int style, int text_height) {
    switch (style) {
        // The first 480 of the title's height cost the content no room: a height of 300 gives 0,
        // one of 600 gives 120.
        case FrameNotched: return std::max(text_height - 480, 0);
        case FrameNotchedDouble: return TitleBoxHeight(text_height) - 480;
        case FrameBanner: return TitleBoxHeight(text_height) - 240;
        default: return text_height;
    }
}

// Centred in the width; a title wider than `limit` is cut at its end.
void DrawTitle(const RenderContext& context, const TextItem& title, Point corner, int width, int limit) {
    const Size size = TextBlock_MeasureItem(context, title);
    if (size.cx == 0) return;
    Gfx_SelectFont(context, title.font, title.color);
    // In a width of 5000, a limit of 3000 starts the clip 1000 in. The text must then be aligned
    // left: centred on the same clip it would lose its beginning as well as its end.
    if (limit < size.cx) {
        const int left = corner.x + (width - limit) / 2;
        const Rect clip{left, corner.y, left + limit, corner.y + size.cy};
        DC_SetTextAlign(context.drawing, TA_LEFT);
        DC_ExtTextOut(context.drawing, left, corner.y, ETO_CLIPPED, &clip, title.text);
    } else {
        DC_SetTextAlign(context.drawing, TA_CENTER);
        DC_ExtTextOut(context.drawing, corner.x + width / 2, corner.y, 0, nullptr, title.text);
    }
}

void Lines(const RenderContext& context, std::initializer_list<Point> points) {
    G32_Polyline(context.drawing, {points.begin(), points.size()});
}

void DrawNotched(const RenderContext& context, const Rect& f) {
    constexpr int n = FrameNotch;
    // A rectangle's right and bottom edges lie just outside it, hence the - 1. The outline runs
    // clockwise and comes back to its first point, since a polyline doesn't close itself.
    const int r = f.right - 1, b = f.bottom - 1, x = f.left, y = f.top;
    Lines(context, {{x + n, y},
                    {r - n, y},
                    {r - n, y + n},
                    {r, y + n},
                    {r, b - n},
                    {r - n, b - n},
                    {r - n, b},
                    {x + n, b},
                    {x + n, b - n},
                    {x, b - n},
                    {x, y + n},
                    {x + n, y + n},
                    {x + n, y}});
}

void DrawNotchedDouble(const RenderContext& context, const Rect& f, int title_width, int text_height) {
    const int x = f.left, y = f.top, r = f.right - 1, b = f.bottom - 1;
    int box = title_width + kTitleBoxMargin;
    // The opening for the title runs from left to right + 960, which is 480 more than the box on
    // either side. In a width of 10000 a title of 2000 makes a box of 2624; left is then 3208 and
    // right + 960 is 6792, so 3208 remain at both ends.
    const int left = x + (f.width() - box) / 2 - 480, right = left + box;
    // One closed path draws both lines. It follows the outer edge with its notches of 480 round to
    // the other side of the title, turns down there and comes back as the inner line, 240 from the
    // edge. The inner corners lie within the notches, so the two lines cross there.
    Lines(context, {{left, y},
                    {x + 480, y},
                    {x + 480, y + 480},
                    {x, y + 480},
                    {x, b - 480},
                    {x + 480, b - 480},
                    {x + 480, b},
                    {r - 480, b},
                    {r - 480, b - 480},
                    {r, b - 480},
                    {r, y + 480},
                    {r - 480, y + 480},
                    {r - 480, y},
                    {right + 960, y},
                    {right + 960, y + 480},
                    {right + 720, y + 480},
                    {right + 720, y + 240},
                    {r - 240, y + 240},
                    {r - 240, b - 240},
                    {x + 240, b - 240},
                    {x + 240, y + 240},
                    {left + 240, y + 240},
                    {left + 240, y + 480},
                    {left, y + 480},
                    {left, y}});
    box -= kTitleBoxLine;
    // The title's own box is centred afresh after losing the line's width: 2553 in the example
    // above starts at 3723, clear of the opening's edge at 3208.
    const int title = x + (f.width() - box) / 2, bottom = y + TitleBoxHeight(text_height);
    Lines(context, {{title, y}, {title, bottom}, {title + box, bottom}, {title + box, y}, {title, y}});
}

void DrawBanner(const RenderContext& context, const Rect& f, int title_width, int text_height) {
    const int x = f.left, y = f.top, r = f.right - 1, b = f.bottom - 1;
    const Rect in = f.grown(-240, -240);
    const int box = title_width + kTitleBoxMargin - kTitleBoxLine;
    const int m = x + (f.width() - box) / 2, end = m + box, bottom = y + TitleBoxHeight(text_height);
    Lines(context, {{x, y}, {r, y}, {r, b}, {x, b}, {x, y}});
    // Three sides are enough, as the frame's top line closes the box.
    Lines(context, {{m, y}, {m, bottom}, {end, bottom}, {end, y}});
    // The inner lines run on to the outer edge, so that they cross in the corners. The top one is
    // drawn in two pieces, here and from the right, to leave out the title's box.
    Lines(context, {{m, in.top}, {x, in.top}});
    Lines(context, {{in.left, y}, {in.left, b}});
    Lines(context, {{x, in.bottom - 1}, {r, in.bottom - 1}});
    Lines(context, {{in.right - 1, b}, {in.right - 1, y}});
    Lines(context, {{r, in.top}, {end, in.top}});
    Lines(context, {{m - 240, y}, {m - 240, y + 480}, {m, y + 480}});
    Lines(context, {{end, y + 480}, {end + 240, y + 480}, {end + 240, y}});
    // Short bars across the space between the two lines, 480 from the top and from the bottom on
    // both sides.
    for (const int corner : {y + 480, b - 480}) {
        Lines(context, {{x, corner}, {in.left, corner}});
        Lines(context, {{r, corner}, {in.right - 1, corner}});
    }
}

void DrawFrame(const RenderContext& context, const TitleFrame& frame, const Rect& outer, int title_limit,
               bool draw_title) {
    const FrameMeasures& measures = MeasuresOf(frame.style);
    const int text_height = TextBlock_MeasureItem(context, frame.title).cy;
    // For FrameDouble this is the outer line, twice as thick as the inner one, for which the pen
    // is selected again below. A style without a case gets no lines, but its title is still drawn.
    Gfx_SelectPen(context, PS_SOLID, frame.style == FrameDouble ? 2 * measures.line : measures.line,
                  frame.color);
    Gfx_SelectBrush(context, NO_COLOR);
    switch (frame.style) {
        case FrameSingle: G32_Rectangle(context.drawing, outer); break;
        case FrameNotched: DrawNotched(context, outer); break;
        case FrameDouble:
            G32_Rectangle(context.drawing, outer);
            Gfx_SelectPen(context, PS_SOLID, measures.line, frame.color);
            G32_Rectangle(context.drawing, outer.grown(-measures.inset, -measures.inset));
            break;
        case FrameNotchedDouble: DrawNotchedDouble(context, outer, title_limit, text_height); break;
        case FrameBanner: DrawBanner(context, outer, title_limit, text_height); break;
    }
    // Without draw_title the opening or box for the title keeps its size, as that follows from
    // title_limit; just the text is left out.
    if (draw_title)
        DrawTitle(context, frame.title, {outer.left, outer.top + measures.title_offset}, outer.width(),
                  title_limit);
}

struct FrameMargins {
    int around;
    int title;  // more at the top
};
FrameMargins MarginsOf(const RenderContext& context, const TitleFrame& frame) {
    const FrameMeasures& measures = MeasuresOf(frame.style);
    const int title = TitleHeight(frame.style, TextBlock_MeasureItem(context, frame.title).cy);
    if (!HasFrame(frame.style)) return {0, title + frame.margin};
    return {measures.inset + measures.line + frame.margin, title};
}

// The pen's ends lie flush with the span.
void DrawRule(const RenderContext& context, Point start, int width, int pen) {
    // The path runs along the middle of the pen, so start is the upper left corner of the rule. A
    // pen of 10 over a width of 100 goes from 5 to 96; the + 1 makes up for the end point, which
    // LineTo leaves out.
    G32_MoveToEx(context.drawing, start.x + pen / 2, start.y + pen / 2);
    G32_LineTo(context.drawing, start.x + pen / 2 + width - pen + 1, start.y + pen / 2);
}

struct RuleCounts {
    int above;  // 0, 1 or 2 rules
    int below;
};
// The rules above stand under the title, not over it: {1, 2} puts one between title and content
// and two at the section's bottom.
constexpr RuleCounts kSections[SectionKinds] = {{0, 0}, {1, 1}, {2, 2}, {1, 2}, {1, 0}, {0, 1}};

}  // namespace

int BoxFrame_TitleRoom(const RenderContext& context, const TitleFrame& frame, const Rect& outer) {
    // An outer width of 5000 with 312 around and a least_width of 1584 leaves 5000 - 624 - 1584 =
    // 2792. The result is negative when the ornaments alone don't fit, and callers have to allow
    // for that.
    return outer.width() - 2 * MarginsOf(context, frame).around - MeasuresOf(frame.style).least_width;
}

PlacedFrame BoxFrame_Place(const RenderContext& context, const TitleFrame& frame, const Rect& outer,
                           bool draw, bool draw_title) {
    const FrameMargins margins = MarginsOf(context, frame);
    PlacedFrame placed{
        FramePlace::Placed, outer.grown(-margins.around, -margins.around), {outer.width(), outer.height()}};
    placed.content.top += margins.title;
    const int room = BoxFrame_TitleRoom(context, frame, outer);
    // The room is the content's width less least_width, so a room of 0 or more also means that the
    // content's width isn't negative. If the box is both too narrow and too low, TooNarrow is
    // reported.
    if (room < 0)
        placed.result = FramePlace::TooNarrow;
    else if (placed.content.height() <= 0)
        placed.result = FramePlace::TooLow;
    // A title that doesn't fit is noticed below this line, so a call that merely measures gets
    // Placed for it. TooNarrow and TooLow are reported either way, and then nothing is drawn.
    if (!draw || placed.result != FramePlace::Placed) return placed;

    const int title_width = TextBlock_MeasureItem(context, frame.title).cx;
    if (title_width > room) placed.result = FramePlace::TitleCut;
    DrawFrame(context, frame, outer, std::min(title_width, room), draw_title);
    return placed;
}

PlacedFrame BoxFrame_Place(const RenderContext& context, const TitleFrame& frame, Point corner, Size content,
                           bool draw, std::optional<int> title_limit, bool draw_title) {
    const FrameMargins margins = MarginsOf(context, frame);
    const int title_width = TextBlock_MeasureItem(context, frame.title).cx;
    // An empty optional compares less than any number, so no limit, 0 and a negative limit all end
    // up as no limit.
    if (title_limit <= 0) title_limit.reset();
    // Without a limit the title can widen the frame: content of 1000, a title of 3000 and a
    // least_width of 1584 make a width of 4584, with the content 1792 further in to stay centred.
    // With a limit the title's width doesn't count, and the caller answers for its fitting.
    const int needed = MeasuresOf(frame.style).least_width + (title_limit ? 0 : title_width);
    const int width = std::max(content.cx, needed);
    const int left = corner.x + margins.around + (width - content.cx) / 2,
              top = corner.y + margins.around + margins.title;
    const PlacedFrame placed{FramePlace::Placed,
                             {left, top, left + content.cx, top + content.cy},
                             {width + 2 * margins.around, content.cy + 2 * margins.around + margins.title}};
    if (draw) {
        const Rect outer{corner.x, corner.y, corner.x + placed.outer.cx, corner.y + placed.outer.cy};
        DrawFrame(context, frame, outer, title_limit ? std::min(*title_limit, title_width) : title_width,
                  draw_title);
    }
    return placed;
}

std::optional<Rect> BoxFrame_HitBorder(const RenderContext& context, const TitleFrame& frame,
                                       const Rect& outer, Point point) {
    const int around = MarginsOf(context, frame).around;
    const Rect in = outer.grown(-around, -around);
    // The bands overlap in the corners, where the first that matches wins, so the left one goes
    // before the top one. Without a frame they have no thickness, yet the reach still makes the
    // edges hittable. What is returned is the band with its reach.
    for (const Rect& band : {Rect{outer.left, outer.top, in.left, outer.bottom},
                             Rect{outer.left, outer.top, outer.right, in.top},
                             Rect{in.right, outer.top, outer.right, outer.bottom},
                             Rect{outer.left, in.bottom, outer.right, outer.bottom}})
        if (const Rect reach = band.grown(kHitReach, kHitReach); reach.contains(point)) return reach;
    return std::nullopt;
}

std::optional<Rect> BoxFrame_HitTitle(const RenderContext& context, const TitleFrame& frame,
                                      const Rect& outer, Point point) {
    const FrameMeasures& measures = MeasuresOf(frame.style);
    const Size title = TextBlock_MeasureItem(context, frame.title);
    const int room = BoxFrame_TitleRoom(context, frame, outer);
    // The same cut as in drawing, so the part of a long title that isn't shown can't be hit. A
    // negative room is taken as 0, which leaves a strip as wide as the reach on both sides, 400.
    const int width = std::max(std::min(title.cx, room), 0);
    const int left = outer.left + (outer.width() - width) / 2, top = outer.top + measures.title_offset;
    const Rect reach = Rect{left, top, left + width, top + title.cy}.grown(kHitReach, kHitReach);
    return reach.contains(point) ? std::optional(reach) : std::nullopt;
}

Rect BoxFrame_DrawSection(const RenderContext& context, int kind, const LineStyle& line,
                          const TextItem& title, const Rect& section, int gap, bool draw) {
    // A kind out of range is drawn as SectionTitleOnly instead of reading past the table.
    const RuleCounts& rules = kSections[kind >= 0 && kind < SectionKinds ? kind : SectionTitleOnly];
    // Rules stand one line's width apart. With a width of 20 and a gap of 50, one rule takes 70
    // and two take 3 * 20 + 50 = 110; without rules the gap goes too.
    const auto height_of = [&](int count) { return count > 0 ? (2 * count - 1) * line.width + gap : 0; };
    const int title_height = TextBlock_MeasureItem(context, title).cy;
    Rect room = section;
    // An empty title takes no height and no distance. Before a rule 5 is enough, because the gap
    // follows after the rules.
    if (title_height > 0) room.top += title_height + (rules.above > 0 ? 5 : gap);
    if (draw) {
        DrawTitle(context, title, {section.left, section.top}, section.width(), section.width());
        Gfx_SelectPen(context, PS_SOLID, line.width, line.color);
        for (int i = 0; i < rules.above; ++i)
            DrawRule(context, {section.left, room.top + 2 * i * line.width}, section.width(), line.width);
        // Counted from the bottom upwards: with a width of 20 the first rule starts 20 above the
        // bottom, the second 60 above it.
        for (int i = 0; i < rules.below; ++i)
            DrawRule(context, {section.left, section.bottom - (2 * i + 1) * line.width}, section.width(),
                     line.width);
    }
    // Has to come after the drawing, which takes room.top as the place of the first rule.
    room.top += height_of(rules.above);
    room.bottom -= height_of(rules.below);
    return room;
}

int BoxFrame_DrawLine(const RenderContext& context, bool doubled, const LineStyle& line, Point start,
                      int width, bool draw) {
    if (draw) {
        Gfx_SelectPen(context, PS_SOLID, line.width, line.color);
        DrawRule(context, start, width, line.width);
        if (doubled) DrawRule(context, {start.x, start.y + 2 * line.width}, width, line.width);
    }
    // The y just below the line. Doubled, it is rule, space and rule: from 100 with a width of 20
    // that gives 160, otherwise 120.
    return start.y + (doubled ? 3 : 1) * line.width;
}
