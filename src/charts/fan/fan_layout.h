#pragma once
// A fan chart when it is laid out: all that its view needs to paint it and to answer clicks. The centre is
// (0, 0); angles are radians against the clock from the right (platform/ui/drawing/arcs.h).

#include <functional>
#include <vector>

#include "charts/fan/fan_rings.h"
#include "platform/ui/drawing/arcs.h"

enum class FanKind { Ancestors, Descendants, Hourglass };

struct FanSettings {
    FanKind kind = FanKind::Ancestors;
    int degrees = 180;  // of a single fan
    int shape = 2;  // of an hourglass: 0 two quarters, 1 two halves, else three quarters for the larger side
    FanDensity density = FanDensity::Condensed;
    FanDensity density_below = FanDensity::Condensed;  // of an hourglass
    bool same_depth = false;                           // of all rings
    bool centred = false;                              // a single fan that isn't full
    bool flip_text = false;                            // so that it isn't upside down in the left half
    double line_width = 24;
};

struct FanSegment {
    ChartPerson who;
    RingSegment shape;     // from 0 to below a whole turn, and its end behind that
    int generation = 0;    // from the root
    bool inwards = false;  // its text runs towards the centre
    double reach = 0;      // clicks count up to this radius
    Place bounds = {};

    bool IsDisc() const { return shape.inner == 0; }
};

// An arc where the two radii are the same, else a straight line.
struct FanStroke {
    double radius1 = 0, angle1 = 0, radius2 = 0, angle2 = 0;
    Place bounds = {};
};

struct FanChart {
    std::vector<FanSegment> segments;  // the root's first
    std::vector<FanStroke> lines;
    std::vector<FanStroke> path;  // of the highlighted relationship: drawn over the others
    // With the gap that rings have between them, also outside the last one; and without it: all that a page
    // has to hold, since pages have margins of their own.
    Place bounds, drawn;

    int HitTest(double x, double y) const;  // a segment; -1 for none
};

// Serves the progress box.
FanChart Fan_Layout(const Lineage& lineage, const FanSettings& settings,
                    const std::function<FanBoxSize(const ChartPerson&)>& measure);

Point Fan_PointAt(double radius, double angle);
