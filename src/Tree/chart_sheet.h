#pragma once
// A chart of upright boxes when it is laid out: all that a view needs to paint it and to answer clicks.
// Lengths are logical units, 1/2400 inch, in 64 bits: a chart may come out wider than anything can draw.

#include <cstdint>
#include <vector>

#include "Tree/family/census.h"

using Length = std::int64_t;

struct Extent {
    Length width = 0;
    Length height = 0;
    bool operator==(const Extent&) const = default;
};

// The right and bottom edges lie outside.
struct Place {
    Length x = 0;
    Length y = 0;
    Length width = 0;
    Length height = 0;

    Length right() const { return x + width; }
    Length bottom() const { return y + height; }
    Length centre() const { return x + width / 2; }
    Length middle() const { return y + height / 2; }
    bool operator==(const Place&) const = default;
};
Place Place_Union(const Place& a, const Place& b);

inline constexpr Length ChartBoxGap = 240;  // between neighbours in a row

enum class BoxKind : std::uint8_t {
    Person,
    Empty,          // for someone unknown
    Unseen,         // takes room and isn't drawn
    Clone,          // repeats a box of an earlier page, at the head of the page that continues it
    ContinuedOn,    // names the page where the chart goes on
    ContinuedFrom,  // and the way back
};
inline bool IsContinuation(BoxKind kind) {
    return kind == BoxKind::ContinuedOn || kind == BoxKind::ContinuedFrom;
}

struct ChartBox {
    BoxKind kind = BoxKind::Person;
    ChartPerson who;
    Place place;
    int generation = 0;  // 0 the root's, negative above it
    int twin_page = 0;   // of a continuation box: the sheet and the box that it leads to, from 0
    int twin_box = 0;
};

// Level or upright, from its left or upper end.
struct ChartLine {
    Length x1 = 0, y1 = 0, x2 = 0, y2 = 0;
    bool thin = false;
};

struct RowLabel {
    int generation = 0;
    Length x = 0, y = 0, width = 0;
    int wording = 0;  // ancestors have shorter ones
};

struct ChartSheet {
    std::vector<ChartBox> boxes;
    std::vector<ChartLine> lines;
    std::vector<ChartLine> path;  // of the highlighted relationship: drawn over the others
    std::vector<RowLabel> labels;

    // A line of the path lies on one that was added plainly, or stands for itself.
    void AddLine(ChartLine line, bool on_path = false);
    void AddDoubleLine(ChartLine line, bool on_path);  // between spouses
    void Move(Length dx, Length dy);
    // The box of a person or the continuation box at the point; -1 for none.
    int HitTest(Length x, Length y) const;
};

// What a layout has to know of fonts and frames.
class ChartMeasurer {
  public:
    virtual ~ChartMeasurer() = default;
    virtual Extent Box(const ChartPerson& who) = 0;
    virtual Extent ContinuationBox() = 0;
    virtual Length LabelWidth(int generation) = 0;
};
