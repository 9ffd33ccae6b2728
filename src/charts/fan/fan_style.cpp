/*
 * Turns the stored numbers of a style into the settings and the scope of a fan, and plans how to
 * give them up when the chart is too large for a page. Fan_FitSteps lists changes and writes
 * nothing; Fan_TakeStep writes one of them into a style. The steps have to be taken in their order
 * from the first on, since a line's number counts just the lines that are left by then.
 */
#include "charts/fan/fan_style.h"

#include <algorithm>

#include "storage/records/field_code.h"
#include "storage/styles/style.h"

namespace {

using Steps = std::vector<FanFitStep>;

FanDensity DensityOf(std::uint32_t stored) {
    return stored == 2 || stored == 3 ? static_cast<FanDensity>(stored) : FanDensity::Generous;
}

void AddDensitySteps(Steps& steps, StyleKey key, FanDensity density) {
    for (auto next = static_cast<std::uint32_t>(density) + 1;
         next <= static_cast<std::uint32_t>(FanDensity::Squished); ++next)
        steps.push_back({{{key, next}}});
}

void AddLineSteps(Steps& steps, std::vector<std::uint32_t> lines) {
    while (lines.size() > 1) {
        const auto other =
            std::find_if(lines.rbegin(), lines.rend(), [](std::uint32_t code) { return code != IND_NAME; });
        const auto dropped = other == lines.rend() ? lines.end() - 1 : other.base() - 1;
        steps.push_back({.dropped_line = static_cast<unsigned>(dropped - lines.begin()) + 1});
        lines.erase(dropped);
    }
}

// Counts down to one generation each way, a step for each. With 6 above and 4 below: below 3,
// above 5, below 2, above 4, below 1, then above 3, 2 and 1. When one side is down to 1 the other
// takes the rest.
void AddGenerationSteps(Steps& steps, FanKind kind, int above, int below) {
    while (above > 1 || below > 1) {
        // Descendants spread faster: they go first, until they are well behind.
        const bool descendants = below > 1 && below + 2 >= above;
        const StyleKey key = kind != FanKind::Hourglass ? Opt::Generations
                             : descendants              ? Opt::DescendantGenerations
                                                        : Opt::AncestorGenerations;
        steps.push_back({.values = {{key, descendants ? --below : --above}}, .fewer_generations = true});
    }
}

}  // namespace

FanSettings Fan_ReadSettings(const FamilyFile& file, RecordNo style, FanKind kind) {
    const auto value = [&](StyleKey key) { return Style_GetValue(file, style, key); };
    const std::uint32_t degrees = value(Opt::FanDegrees);
    return {.kind = kind,
            .degrees = degrees == 90 || degrees == 360 ? static_cast<int>(degrees) : 180,
            .shape = static_cast<int>(std::min<std::uint32_t>(value(Opt::FanShape), 2)),
            .density = DensityOf(value(Opt::FanDensity)),
            .density_below = DensityOf(value(Opt::FanDensityDown)),
            .same_depth = !value(Opt::VariableBoxes),
            .centred = value(Opt::FanRotate) != 0,
            .flip_text = (value(Opt::FanFlipText) & 1) != 0};
}

std::vector<StyleKey> Fan_GenerationKeys(FanKind kind) {
    if (kind == FanKind::Hourglass) return {Opt::AncestorGenerations, Opt::DescendantGenerations};
    return {Opt::Generations};
}

LineageScope Fan_ReadScope(const FamilyFile& file, RecordNo style, FanKind kind) {
    // Where there is one key, front and back are the same; an hourglass has the ancestors' key in
    // front.
    const std::vector<StyleKey> keys = Fan_GenerationKeys(kind);
    const auto generations = [&](StyleKey key) {
        return Chart_Generations(Style_GetValue(file, style, key));
    };
    return {.ancestors = kind == FanKind::Descendants ? 1 : generations(keys.front()),
            .descendants = kind == FanKind::Ancestors ? 0 : generations(keys.back()),
            .duplicates = Style_GetValue(file, style, Opt::Duplicates) != 0,
            .in_depth = true,
            .blank_spouses = kind == FanKind::Hourglass};
}

std::vector<FanFitStep> Fan_FitSteps(const FamilyFile& file, RecordNo style, FanKind kind,
                                     const Lineage& lineage) {
    const FanSettings settings = Fan_ReadSettings(file, style, kind);
    const std::vector<std::uint32_t> lines = Style_EnumValues(file, style);

    // This first step is there whatever the style says. It also switches off wrapping for each
    // line, numbered from 1 while all of them are still in place.
    Steps steps{{{{Opt::FanRotate, 0}}}};
    for (unsigned line = 1; line <= lines.size(); ++line)
        steps.back().values.emplace_back(Opt::WordWrap | line, 0);
    if (kind == FanKind::Hourglass) AddDensitySteps(steps, Opt::FanDensityDown, settings.density_below);
    AddDensitySteps(steps, Opt::FanDensity, settings.density);
    if (settings.same_depth) steps.push_back({{{Opt::VariableBoxes, 1}}});
    if (kind == FanKind::Hourglass) {
        // From shape 0 this adds 1 and then 2; from 2 it adds nothing.
        for (int shape = settings.shape + 1; shape <= 2; ++shape) steps.push_back({{{Opt::FanShape, shape}}});
    } else if (settings.degrees != 180) {
        steps.push_back({{{Opt::FanDegrees, 180}}});
    }
    AddLineSteps(steps, lines);
    AddGenerationSteps(steps, kind, lineage.ancestors, lineage.descendants);
    return steps;
}

void Fan_TakeStep(FamilyFile& file, RecordNo style, const FanFitStep& step) {
    for (const auto& [key, value] : step.values) Style_SetValue(file, style, key, value);
    if (step.dropped_line) Style_RemoveSubIndex(file, style, step.dropped_line);
}
