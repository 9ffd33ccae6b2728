#pragma once
// The boxes of a fan: the text of an upright box, written along the radius in a segment of a ring.

#include <map>
#include <string>
#include <vector>

#include "charts/chart_view.h"
#include "charts/fan/fan_layout.h"

class FanBoxes {
  public:
    // Takes pictures and rules out of the view's formats, and forgets what was measured.
    void LoadFormats(ChartView& view);
    // `in_disc`: in the middle of an hourglass, where a name that would be cut goes on in further lines.
    FanBoxSize Measure(const ChartView& view, const ChartPerson& who, bool in_disc);
    // Of someone who was measured; round the device's (0, 0).
    void Draw(const ChartView& view, const RenderContext& context, const FanSegment& segment,
              bool mark_non_natural) const;

  private:
    struct Line {
        std::u16string text;
        Font font;
        ColorRef color;
        int width, height;
    };
    struct Text {
        std::vector<Line> lines;
        int height = 0;       // down to the last line that isn't empty
        int inset = 0;        // from the frame
        int second_line = 0;  // how far a double frame reaches in
        FanBoxSize size;
    };
    static void DrawText(const RenderContext& context, const FanSegment& segment, const Text& text);

    std::map<std::pair<RecordNo, RecordNo>, Text> texts_;  // by person and marriage
};
