/*
 * Reads the settings of an ancestor chart, applies them to its boxes, and gives up one thing after
 * another when the chart is too large. The two Shrink functions only note the next remedy in the
 * options and answer whether there was one. AncestorOptions_LoadFormats has to run again before a
 * remedy to the boxes shows, and the chart can then be laid out anew. AncestorOptions_Store
 * finally writes the difference between the wanted and the used options into the style.
 */
#include "treeviews/ancestor/ancestor_options.h"

#include <algorithm>

#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "storage/styles/style.h"
#include "texts/labels.h"
#include "treeviews/tree/tree_building.h"

namespace {

constexpr int kMostOnOnePage = 6;  // generations
constexpr int kThinnestLine = 24;
enum Spacing { Perfect, Collapsed, Squished };  // Opt::AncestorSpacing

// The last ones go first, but names only when nothing else is left. From the highest number down.
std::vector<int> LinesToDrop(const TreeView& view, int count) {
    const std::vector<std::uint32_t> codes = Style_EnumValues(view.file(), view.style);
    std::vector<int> lines;
    for (const bool names : {false, true})
        for (int line = std::min<int>(codes.size(), BoxMostLines); line > 0; --line)
            if ((codes[line - 1] == IND_NAME) == names && std::ssize(lines) < count) lines.push_back(line);
    // Highest first, so that removing a line cannot shift the number of one still to be removed.
    std::ranges::sort(lines, std::greater());
    return lines;
}

bool HasFancyBoxes(const ChartLook& look) {
    // Relies on the order of the box styles: whatever comes after BoxSingle counts as fancy.
    return std::max({look.male.style, look.female.style, look.unknown.style}) > BoxSingle;
}

// Each of these is true when it has changed something.
bool Set(bool& remedy, bool helps) { return helps && !std::exchange(remedy, true); }
bool DropLine(const TreeView& view, AncestorOptions& options) {
    // At least one line stays. The count comes from the look as last loaded, so the formats must
    // be loaded again between two calls.
    if (Box_Look(view).line_count() < 2) return false;
    ++options.dropped_lines;
    return true;
}
// Goes by the number passed in, not by the one in the options: with 10 wanted and 5 passed, 4
// remain. At one generation the siblings go instead, and after that the answer is false, as
// nothing is left to give up.
bool DropPeople(AncestorOptions& options, int generations) {
    if (generations <= 1) return std::exchange(options.siblings, false);
    options.generations = generations - 1;
    return true;
}

}  // namespace

AncestorOptions AncestorOptions_Read(const TreeView& view, AncestorFormat format) {
    const bool fitted = format == AncestorFormat::FitToPage, book = format == AncestorFormat::Book;
    const std::uint32_t spacing = view.Setting(Opt::AncestorSpacing),
                        connection = view.Setting(Opt::Connections);
    const bool empty_boxes = view.Setting(Opt::EmptyBranches) && !book;
    const std::string& section = Label(Name::ProgramSection);
    // A book has boxes of their own sizes, a fitted page does not. For other formats the program's
    // settings decide, with the view's option as the default.
    const auto own = [&](const char* key) {
        return book || (!fitted && Ini_GetBool(section, key, view.Setting(Opt::VariableBoxes) != 0));
    };
    const int generations = Chart_Generations(view.Setting(Opt::Generations));
    // In formats other than book and fitted page, Perfect spacing keeps room for missing
    // ancestors, and Collapsed leaves them out but still centres. Squished does not centre, and
    // packs tightly only if empty boxes are not shown. An unknown connection number is taken as
    // Detached.
    return {.format = format,
            .generations = fitted ? std::min(generations, kMostOnOnePage) : generations,
            .connection = connection <= 2 ? static_cast<Connection>(connection) : Connection::Detached,
            .centred = fitted || (!book && spacing != Squished),
            .squished = book || (!fitted && spacing == Squished && !empty_boxes),
            .missing = empty_boxes                               ? MissingAncestors::Shown
                       : fitted || (!book && spacing == Perfect) ? MissingAncestors::TakeRoom
                                                                 : MissingAncestors::Omitted,
            .own_widths = own("ATVarBoxWidth"),
            .own_heights = own("ATVarBoxHeight"),
            .siblings = view.Setting(Opt::RootSiblings) != 0,
            .duplicates = view.Setting(Opt::Duplicates) != 0,
            .mother_above = Ini_GetBool(section, Label(Name::MotherFirstKey), false),
            .gap = std::clamp(Ini_GetInt(section, "ATBoxMinGap", fitted ? 65 : 240), 1, ViewInch)};
}

void AncestorOptions_LoadFormats(TreeView& view, const AncestorOptions& options, int generations) {
    const bool fitted = options.format == AncestorFormat::FitToPage;
    // Loading comes first, since the steps below change what it has set up. On a fitted page each
    // font step takes another point off: six generations with two steps get 14 - 6 - 2 = 6 points.
    Box_LoadFormats(view, !fitted);
    TreeView_SetOmitEmptyLines(view, options.own_heights);
    // 11 points for three generations, 8 for six.
    if (fitted) Box_SetFontSize(view, 14 - std::clamp(generations, 3, kMostOnOnePage) - options.font_step);
    ChartLook& look = Box_Look(view);
    if (options.no_border) look.page_border = 0;
    if (options.plain_boxes) look.male.style = look.female.style = look.unknown.style = BoxSingle;
    if (options.thin_lines) look.pen.width = kThinnestLine;
    for (const int line : LinesToDrop(view, options.dropped_lines)) Box_ForgetLine(view, line);
}

bool AncestorOptions_ShrinkForPage(const TreeView& view, AncestorOptions& options, int generations) {
    const ChartLook& look = Box_Look(view);
    // Stops at the first remedy that changes something, so each call costs the chart one thing.
    // Looks go before content: border, box style and line width, then connections, font size,
    // lines of text, and people last.
    if (Set(options.no_border, look.page_border != 0) || Set(options.plain_boxes, HasFancyBoxes(look)) ||
        Set(options.thin_lines, look.pen.width > kThinnestLine))
        return true;
    // One generation has nothing to connect, so this would not help there.
    if (generations > 1 && std::exchange(options.connection, Connection::Fishtail) != Connection::Fishtail)
        return true;
    if (options.font_step < AncestorFontSteps) return ++options.font_step;
    return DropLine(view, options) || DropPeople(options, generations);
}

// Leaves the looks alone and gives up lines, if allowed, and then people.
bool AncestorOptions_ShrinkChart(const TreeView& view, AncestorOptions& options, int generations,
                                 bool drop_lines) {
    return (drop_lines && DropLine(view, options)) || DropPeople(options, generations);
}

void AncestorOptions_Store(TreeView& view, const AncestorOptions& wanted, const AncestorOptions& used) {
    if (!TreeView_MayStore(view)) return;
    const auto store = [&](bool changed, StyleKey key, std::uint32_t value) {
        if (changed) TreeView_StoreRemedy(view, key, value);
    };
    // Only what shrinking changed is stored, so the user's other settings stay as they are. The
    // font step is not stored.
    store(used.generations != wanted.generations, Opt::Generations, used.generations);
    store(used.connection != wanted.connection, Opt::Connections,
          static_cast<std::uint32_t>(used.connection));
    // Shrinking can only turn siblings off, so a difference means 0.
    store(used.siblings != wanted.siblings, Opt::RootSiblings, 0);
    store(used.no_border, Opt::PageBorder, 0);
    store(used.thin_lines, Opt::LineWidth, 0);
    for (const StyleKey key : {Opt::BoxStyle, Opt::MaleBox, Opt::FemaleBox, Opt::UnknownBox})
        store(used.plain_boxes, key, BoxSingle);
    // The list is complete before the first line is removed. Asking again in between would count
    // from a style that is already shorter.
    for (const int line : LinesToDrop(view, used.dropped_lines))
        Style_RemoveSubIndex(view.file(), view.style, line);
}
