#pragma once
// The settings of an ancestor tree, and what is given up, step by step, of a tree that is too large.

#include "treeviews/ancestor/pedigree_placement.h"
#include "treeviews/tree/tree_view.h"

enum class AncestorFormat { FitToPage, Custom, Book };  // Opt::TreeFormat

struct AncestorOptions {
    AncestorFormat format = AncestorFormat::Custom;
    int generations = 1;
    Connection connection = Connection::Detached;
    bool centred = true;  // both as in PedigreeSettings
    bool squished = false;
    MissingAncestors missing = MissingAncestors::Omitted;
    bool own_widths = false;  // of the columns
    bool own_heights = false;
    bool siblings = false;  // in the root's box
    bool duplicates = true;
    bool mother_above = false;
    Length gap = 0;

    // Remedies for the look. They take effect by AncestorOptions_LoadFormats.
    bool no_border = false;
    bool plain_boxes = false;
    bool thin_lines = false;
    int font_step = 0;  // of a tree that is fitted to its page; never stored
    int dropped_lines = 0;
};
inline constexpr int AncestorFontSteps = 2;

AncestorOptions AncestorOptions_Read(const TreeView& view, AncestorFormat format);
// For a tree that has that many generations.
void AncestorOptions_LoadFormats(TreeView& view, const AncestorOptions& options, int generations);

// The next remedy, for a tree that has that many generations now. False when none is left.
bool AncestorOptions_ShrinkForPage(const TreeView& view, AncestorOptions& options, int generations);
bool AncestorOptions_ShrinkChart(const TreeView& view, AncestorOptions& options, int generations,
                                 bool drop_lines);
// Makes the remedies that led from `wanted` to `used` the view's settings.
void AncestorOptions_Store(TreeView& view, const AncestorOptions& wanted, const AncestorOptions& used);
