#pragma once
// A page grows with its window: first its texts, then its fields in width.

#include <algorithm>
#include <cmath>
#include <span>

inline constexpr double SmallestText = 0.5;
inline constexpr double LargestText = 1.3;  // of the desktop's own size: beyond that only the fields grow
inline constexpr double WidestForm = 2.2;   // against its texts

// Where the form gets wider, in dialog units, and which part of the width each place gets: names and places
// need it most, and what stands between them keeps its size.
struct Stretch {
    int from, to;
    double part;
};

struct PageScale {
    std::span<const Stretch> stretches;
    double unit;   // pixels of a dialog unit across, as designed
    double text;   // against the design
    double wider;  // pixels
    int left;

    // From the design's pixels to the window's.
    int X(int x) const {
        double at = text * x;
        for (const Stretch& s : stretches)
            at += wider * s.part * std::clamp((x / unit - s.from) / (s.to - s.from), 0.0, 1.0);
        return left + static_cast<int>(std::lround(at));
    }
};
