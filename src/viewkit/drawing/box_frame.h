#pragma once
// The frames round charts with their titles, the rules between the sections of reports, and separator lines.
//
// Every style can be measured without drawing it: the same code tells the places and draws.

#include "viewkit/drawing/text_block.h"

// ---- the frame round a chart ----

// As styles keep them (Opt::PageBorder). Any other number counts as none.
enum TitleFrameStyle {
    FrameNone,
    FrameSingle,
    FrameNotched,  // at its corners
    FrameDouble,
    FrameNotchedDouble,  // with a box for the title
    FrameBanner,
    TitleFrameStyles
};
inline constexpr int FrameNotch = 480;  // the sides of the notches, in both styles that have them
struct TitleFrame {
    int style = FrameNone;
    ColorRef color = 0;
    int margin = 0;  // between frame and content; without a frame below the title. Charts and reports take
                     // 600; below 264 the title reaches into the content
    TextItem title;
};

enum class FramePlace { Placed = 0, TooNarrow = 1, TooLow = 2, TitleCut = 3 };
struct PlacedFrame {
    FramePlace result = FramePlace::Placed;
    Rect content;  // what the frame and its title leave
    Size outer;    // of the whole frame
};
// Puts the frame into a given rectangle.
PlacedFrame BoxFrame_Place(const RenderContext& context, const TitleFrame& frame, const Rect& outer,
                           bool draw, bool draw_title = true);
// Puts it round content of a given size; `corner` is the frame's. A title wider than `title_limit` doesn't
// widen the frame; without a limit the content is centred below it.
PlacedFrame BoxFrame_Place(const RenderContext& context, const TitleFrame& frame, Point corner, Size content,
                           bool draw, std::optional<int> title_limit = {}, bool draw_title = true);

// How wide a title may be in a frame of that size.
int BoxFrame_TitleRoom(const RenderContext& context, const TitleFrame& frame, const Rect& outer);

// The part of the frame, or the title's place, that a point lies on or close to.
std::optional<Rect> BoxFrame_HitBorder(const RenderContext& context, const TitleFrame& frame,
                                       const Rect& outer, Point point);
std::optional<Rect> BoxFrame_HitTitle(const RenderContext& context, const TitleFrame& frame,
                                      const Rect& outer, Point point);

// ---- rules of a section, and separator lines ----

struct LineStyle {
    int width = 0;
    ColorRef color = 0;
};
enum SectionKind {
    SectionTitleOnly,
    SectionRules,  // above and below the content
    SectionDoubleRules,
    SectionRuleDoubleRule,  // one above, two below
    SectionTopRule,
    SectionBottomRule,
    SectionKinds
};
// Answers the room for the content; it may be too low for any (empty).
Rect BoxFrame_DrawSection(const RenderContext& context, int kind, const LineStyle& line,
                          const TextItem& title, const Rect& section, int gap, bool draw);
// One rule or, `doubled`, two. Answers the y below.
int BoxFrame_DrawLine(const RenderContext& context, bool doubled, const LineStyle& line, Point start,
                      int width, bool draw);
