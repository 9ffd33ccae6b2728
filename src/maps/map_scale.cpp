/*
 * Translates between a position on the size bar and a map's level and scale, and keeps the
 * position in a range whose upper end depends on the chosen region.
 */
#include "maps/map_scale.h"

#include <algorithm>

#include "platform/base/resources/texts.h"
#include "platform/base/units.h"
#include "viewkit/view/view_state.h"

MapScale::MapScale(const PicMap& map) : map_(map), region_(map.CropToView()) {
    const double smallest = map.MinScaleFor(ViewInch);
    const int whole = static_cast<int>(smallest);
    // A scale of 0.5 or less comes out at 0 or below, and is raised to 1.
    minimum_ = std::clamp(PositionOf(whole, smallest - whole), 1, PicMap::kLevels * kSteps);
    // Without the nudge 0.6 would come back as 0.55.
    SetPosition(PositionOf(map.crop().level, map.crop().scale + 0.00001));
}

int MapScale::maximum() const {
    // Never below the minimum, as std::clamp needs its bounds in order.
    return std::max((map_.MaxLevelForArea(RegionSize()) + 1) * kSteps, minimum_);
}

void MapScale::SetRegion(const Rect& region) {
    region_ = region.empty() ? Rect{} : region;
    // The new region may have a lower maximum.
    SetPosition(position_);
}

void MapScale::SetPosition(int position) { position_ = std::clamp(position, minimum_, maximum()); }

void MapScale::FitTo(Size box) {
    for (int level = 0; level < PicMap::kLevels; ++level) {
        const Size size = map_.RegionSize(level, 1, RegionSize());
        const double ratio =
            std::min(static_cast<double>(box.cx) / size.cx, static_cast<double>(box.cy) / size.cy);
        // The first level that is too large at full scale is shrunk. The position is rounded down,
        // so the result still fits: a ratio of 0.78 at level 3 gives position 35, a scale of 0.75.
        if (ratio < 1) return SetPosition(PositionOf(level, ratio));
    }
    SetPosition(maximum());
}

std::u16string MapScale::SizeText(bool metric) const {
    const Size size = map_.RegionSize(Level(), Scale(), RegionSize());
    const auto shown = [metric](int units) {
        const float inches = static_cast<float>(units) / ViewInch;
        return (metric ? Units_InchesToCm(inches) : inches) + 0.005;
    };
    const std::u16string unit = metric ? u" cm" : u"\"";
    return Text_Format(u"%.2f%s x %.2f%s", {shown(size.cx), unit, shown(size.cy), unit});
}

MapCrop MapScale::Crop() const { return {map_.CropToFull(region_), Level(), static_cast<float>(Scale())}; }
