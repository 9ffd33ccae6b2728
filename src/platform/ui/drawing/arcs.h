#pragma once
// Arcs and parts of rings, as fan charts are made of. Their centre is the place (0, 0); G32_SetOffset moves
// it. Angles are radians against the clock from the right: (r cos a, -r sin a).

#include "platform/ui/drawing/device.h"

// With the pen. An end below the start lies one turn further.
void G32_ArcSegment(Device device, double radius, double start, double end);

// A whole turn makes a ring, and with an inner radius of 0 a disc.
struct RingSegment {
    double inner = 0;  // logical units
    double outer = 0;
    double start = 0;
    double end = 0;
};

// The styles of boxes. Notches and the gap between two lines are made for 2400 units to the inch.
enum ArcFrame {
    ArcFrameNone = 0,
    ArcFrameLine = 1,
    ArcFrameNotched = 2,
    ArcFrameDouble = 3,
    ArcFrameNotchedShadow = 4,
    ArcFrameShadow = 5,
};
struct ArcLook {
    ArcFrame frame = ArcFrameLine;
    Pen pen;  // the frame lies within the segment
    BrushRef fill;
    BrushRef shadow;  // shows through a hollow fill
    int shadow_offset = 0;
};
// The device keeps its own pen and brush.
void G32_FilledArc(Device device, const RingSegment& segment, const ArcLook& look);

// Marks the segment as selected: inverts a band just inside its frame. Twice restores.
void G32_InvertFilledArc(Device device, const RingSegment& segment);
