#pragma once
// The choices of Map Size and Area: a region of the overview, and a position on the bar from smaller to
// larger. Positions 10k + 1 to 10k + 10 are level k at the scales 0.55 to 1.

#include <string>

#include "maps/map_frame.h"

class MapScale {
  public:
    explicit MapScale(const PicMap& map);

    const Rect& region() const { return region_; }  // overview pixels; empty: the whole map
    int position() const { return position_; }
    int minimum() const { return minimum_; }
    int maximum() const;  // a smaller region may be shown larger

    // Each leaves the position within its range.
    void SetRegion(const Rect& region);
    void SetPosition(int position);
    void FitTo(Size box);

    std::u16string SizeText(bool metric) const;  // 9.50" x 3.75"
    MapCrop Crop() const;

  private:
    int Level() const { return (position_ - 1) / kSteps; }
    double Scale() const { return (position_ - Level() * kSteps) / (2.0 * kSteps) + 0.5; }
    Size RegionSize() const { return {region_.width(), region_.height()}; }
    static int PositionOf(int level, double scale) {
        return level * kSteps + static_cast<int>((scale * 2 - 1) * kSteps);
    }

    static constexpr int kSteps = 10;
    const PicMap& map_;
    Rect region_;
    int minimum_ = 1, position_ = 1;
};
