#pragma once
// The settings of a fan chart in its style: reading them, and giving them up one by one until the chart fits
// on a page.

#include <utility>
#include <vector>

#include "charts/fan/fan_layout.h"
#include "storage/styles/style_keys.h"

FanSettings Fan_ReadSettings(const FamilyFile& file, RecordNo style, FanKind kind);
// The keys that hold its generations.
std::vector<StyleKey> Fan_GenerationKeys(FanKind kind);
LineageScope Fan_ReadScope(const FamilyFile& file, RecordNo style, FanKind kind);  // without the direct line

struct FanFitStep {
    std::vector<std::pair<StyleKey, std::uint32_t>> values;
    unsigned dropped_line = 0;  // of the boxes, as they are numbered when its turn comes
    bool fewer_generations = false;
};
// What is missed least comes first: wrapped lines, gaps, the shape; then lines of the boxes from the last
// on, names last; then generations, from those that the lineage has. Each step builds on those before.
std::vector<FanFitStep> Fan_FitSteps(const FamilyFile& file, RecordNo style, FanKind kind,
                                     const Lineage& lineage);
void Fan_TakeStep(FamilyFile& file, RecordNo style, const FanFitStep& step);
