#pragma once
// A map file as it is shown: which part of it, and how large.
//
// A map has nine levels, each twice as wide as the one before; the last has the pixels of its definition
// ("full pixels"). Its size on paper is that of a level at 72 pixels to the inch, times a scale up to 1. The
// overview is the level in which the user draws the crop.

#include <string>

#include "maps/projection.h"
#include "platform/ui/drawing/geometry.h"
#include "storage/family_file.h"

struct MapCrop {
    Rect rect;  // full pixels; empty: the whole map
    int level = 0;
    float scale = 1;
};

class PicMap {
  public:
    static constexpr int kLevels = 9, kTopLevel = kLevels - 1;

    // The whole map, as large as it may be. Raises ErrorMapMissing or ErrorNoMap.
    static PicMap Open(const std::string& path);
    // As the style has it; with the default map's name when it names none.
    static PicMap OpenFromStyle(const FamilyFile& file, RecordNo style);
    void SaveToStyle(FamilyFile& file, RecordNo style) const;

    const std::string& path() const { return path_; }
    const MapDefinition& definition() const { return definition_; }
    const MapCrop& crop() const { return crop_; }
    void SetCrop(MapCrop crop);  // what is out of range is brought into it
    // Makes it smaller where it doesn't fit. True: so much that the user would notice.
    bool Fit(Size box);

    Size LevelSize(int level) const {
        return {full_.cx >> (kTopLevel - level), full_.cy >> (kTopLevel - level)};
    }
    Rect LevelRect(int level) const;  // the crop in that level's pixels
    Size SizeInUnits() const;         // 1/2400 inch
    double UnitsPerFullPixel() const;
    // The one way from full pixels to the paper, for outlines and symbols alike: units from the crop's
    // corner.
    MapPoint ToUnits(MapPoint pixel) const;
    // In full pixels. None: it doesn't lie within the crop.
    std::optional<MapPoint> Locate(GeoPoint place) const;

    // ---- for choosing a crop: a `region` is a size in the overview, 0 x 0 for all of it ----
    Size OverviewSize() const;
    Rect CropToView() const;  // empty for the whole map
    Rect CropToFull(const Rect& in_overview) const;
    Size RegionSize(int level, double scale, Size region) const;  // in units
    int MaxLevelForArea(Size region) const;
    double MinScaleFor(int length) const;  // at which the longer side of level 0 is that long

  private:
    Size InUnits(const Rect& pixels, float scale) const;

    std::string path_;
    MapDefinition definition_;
    Size full_;
    MapCrop crop_;
    int units_per_pixel_ = 0;
    std::int64_t most_pixels_ = 0;  // limits how large a map may be made
};

std::string Map_Folder();  // of the maps that come with the program; with a slash
