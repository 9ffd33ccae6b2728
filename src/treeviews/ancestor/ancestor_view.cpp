/*
 * Builds the standard ancestor tree in one of three ways, chosen by the stored format: shrunk to
 * one page, drawn as one chart, or cut into a book. LayOut reads the options and hands them to
 * FitToPage, LayOutChart or LayOutBook. A try runs in a fixed order: ReadAncestors fills
 * view.tree, Prepare adds missing parents and loads the formats, Measure sizes the boxes, and the
 * placement gives them positions and pages. A failed try has already changed view.tree, so the
 * next one reads the ancestors again. Remedies are stored as settings only after the tree has been
 * shown with them.
 */
#include "treeviews/ancestor/ancestor_view.h"

#include <algorithm>

#include "Tree/layout/placement.h"
#include "boxes/box_text.h"
#include "model/kin/family_links.h"
#include "platform/base/progress.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/styles/style.h"
#include "texts/shared.h"
#include "texts/treeviews.h"
#include "treeviews/ancestor/ancestor_options.h"
#include "treeviews/ancestor/pedigree.h"
#include "treeviews/ancestor/pedigree_book.h"
#include "treeviews/tree/tree_building.h"

namespace {

using Outcome = TreeView::Outcome;

// What FitToPage and LayOutBook turn to when the tree does not suit their paper.
constexpr auto kCustom = static_cast<std::uint32_t>(AncestorFormat::Custom);

// ---- who is shown ----

// Of those who are known, so far.
bool ReadAncestors(AncestorView& view, const AncestorOptions& options) {
    // Starts from an empty tree, since filling up, numbering and measuring alter it in place and a
    // repeated try must not inherit that.
    view.tree = {};
    // 0 means that the root's box holds one person; Measure, ContentOf and PeopleByPage test for
    // it.
    view.siblings = options.siblings ? Rec_GetFirstParents(view.file(), view.primary_individual) : 0;
    return AncLayout_BuildSlots(view.file(), view.primary_individual,
                                {options.generations, options.duplicates, options.mother_above},
                                *view.tree.lineage);
}

// Counts the root as generation one. Empty boxes reach as high as was asked for; otherwise the
// highest known ancestor decides, so 8 asked for and 5 known gives 5.
int FullGenerations(const AncestorView& view, const AncestorOptions& options) {
    return options.missing == MissingAncestors::Shown ? options.generations : view.tree.lineage->ancestors;
}

void FillUp(AncestorView& view, const AncestorOptions& options) {
    if (options.missing == MissingAncestors::Omitted) return;
    AncLayout_FillUp(*view.tree.lineage, FullGenerations(view, options),
                     options.missing == MissingAncestors::Shown ? BoxKind::Empty : BoxKind::Unseen);
}

// Lowers the generations of a tree that is too large. False when none are left.
bool ReadWithinLimits(AncestorView& view, AncestorOptions& options) {
    // A round that doesn't return has to lower options.generations, or the loop would never end:
    // the limit below sets the field, and TreeView_AcceptsSize is handed it for its refusals.
    while (options.generations > 0) {
        const bool complete = ReadAncestors(view, options);
        std::int64_t boxes = std::ssize(view.tree.lineage->nodes);
        if (options.missing != MissingAncestors::Omitted) {
            const int generations = FullGenerations(view, options);
            if (generations > PedigreeMostFullGenerations) {
                options.generations = PedigreeMostFullGenerations;
                const WaitBoxHold hold;
                if (!view.print_only)
                    MsgBox_StringId(view.owner->main_window, Text::FullTreeLimit, MB_OK | MB_ICONEXCLAMATION,
                                    {}, {PedigreeMostFullGenerations});
                // With the limit in force, FullGenerations gives at most 16 in either case, so the
                // message comes once.
                continue;
            }
            // Counted before FillUp makes the boxes: with two parents for everybody, 3 generations
            // take 1 + 2 + 4 = 7 boxes, and 16 take 65535.
            boxes = (std::int64_t{1} << generations) - 1;
        }
        // The length of an incomplete list says nothing about the real size, so the largest number
        // there is stands in for it.
        if (TreeView_AcceptsSize(view, complete ? boxes : INT64_MAX, options.generations)) return true;
    }
    return false;
}

// ---- their boxes ----

bool ShowsNumbers(const AncestorView& view) {
    return std::ranges::any_of(Box_Look(view).lines, [](const BoxFormat& line) {
        return line.code == RPT_STANDARDNUM || line.name.ancestor_number;
    });
}

// -> the generations shown
int Prepare(AncestorView& view, const AncestorOptions& options) {
    // The order matters: filling up can raise lineage->ancestors, the formats are loaded for that
    // final count, and ShowsNumbers looks at the lines of the formats just loaded.
    FillUp(view, options);
    view.item_count = view.tree.lineage->ancestors;
    AncestorOptions_LoadFormats(view, options, view.item_count);
    if (ShowsNumbers(view)) AncLayout_Number(view.tree);
    return view.item_count;
}

PedigreeSettings Measure(AncestorView& view, const AncestorOptions& options) {
    TreeView_MeasureBoxes(view);
    // The box of siblings is as high as it needs to be, and no measure for the others.
    TreeNode& root = view.tree.lineage->root();
    // The root's height is set to 0 while the boxes are made alike, then the larger value wins.
    // With siblings 300 high and other boxes 80, the others stay at 80 and the root returns to
    // 300.
    const Length root_height = view.siblings ? std::exchange(root.size.height, 0) : 0;
    LaidTree_MakeAlike(*view.tree.lineage, !options.own_widths, !options.own_heights);
    root.size.height = std::max(root.size.height, root_height);

    const LabelMeasurer label = TreeView_LabelMeasurer(view);
    // The label of the parents' generation, in its first wording, gives the height reserved for
    // labels.
    view.label_room = label ? label(-1, 0).height + TreeLabelGap : 0;
    return {.columns = {.connection = options.connection,
                        .gap = options.gap,
                        .widest = Box_Look(view).box_width,
                        .own_widths = options.own_widths,
                        .label = label},
            .centred = options.centred,
            .squished = options.squished,
            .own_heights = options.own_heights};
}

// ---- the three formats ----

bool TryOnePage(AncestorView& view, const AncestorOptions& options) {
    ReadAncestors(view, options);
    const int generations = Prepare(view, options);
    const SinglePages page = TreeView_MeasurePage(view);
    const Place& room = page.room;
    if (room.width <= 0) return false;
    // The width follows from the page here, and has to be set before Measure, which copies it as
    // the widest a column may be.
    Box_Look(view).box_width =
        static_cast<int>(AncLayout_ColumnWidthFor(generations, options.connection, room.width));
    PedigreeSettings settings = Measure(view, options);
    settings.columns.page_width = room.width;

    TreeNode& root = view.tree.lineage->root();
    const Length height = room.height - page.footnote;
    // The first placement only tells whether the tree fits at all; the second gets the height to
    // spread over.
    if (AncLayout_Place(root, settings).bounds.height > height) return false;
    PlacedPedigree placed = AncLayout_PlaceSpread(root, settings, height);
    // Centres the tree in the height without the footnote: 1000 of height and a tree of 800 leave
    // 100 on either side. Subtracting the origin of the bounds makes the shift right wherever the
    // placement began.
    Tree_Move(root, room.x - placed.bounds.x, room.y + (height - placed.bounds.height) / 2 - placed.bounds.y);
    view.tree.pages = {{&root, std::move(placed.labels)}};
    TreeView_ShowPages(view, page);
    return true;
}

// Expects boxes that ReadAncestors has just read. False sends LayOutChart to its next remedy.
bool TryChart(AncestorView& view, const AncestorOptions& options) {
    Prepare(view, options);
    TreeNode& root = view.tree.lineage->root();
    view.tree.pages = {{&root, AncLayout_Place(root, Measure(view, options)).labels}};
    return TreeView_ShowChart(view, PlacedKind::Ancestors, options.connection == Connection::Detached);
}

// The user has answered the same about this tree before the Undo; a print run has nobody to ask.
bool Agrees(const AncestorView& view, int question) {
    return !TreeView_MayStore(view) || ChartView_Ask(view, question, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

Outcome GiveUp(const AncestorView& view) {
    if (!view.print_only) ChartView_Ask(view, Text::CannotFitToPage, MB_OK | MB_ICONEXCLAMATION);
    return Outcome::Nothing;
}

// Starts at full size, so the largest letters that fit win. The options are a copy, which keeps
// the step out of what the caller stores.
bool TryFonts(AncestorView& view, AncestorOptions options) {
    for (options.font_step = 0; options.font_step <= AncestorFontSteps; ++options.font_step)
        if (TryOnePage(view, options)) return true;
    return false;
}

// Once the look can't be any plainer, only the letters shrink. No setting keeps their size, so the tree would
// bring the same question at every build.
bool ShrinksByFontAlone(const AncestorView& view, AncestorOptions options) {
    // Tries the next remedy on a copy: if it is a font step, no plainer look is left. The item
    // count comes from the try just made.
    return AncestorOptions_ShrinkForPage(view, options, view.item_count) && options.font_step > 0;
}

// The silent ways come first: the tree as wanted, then smaller letters alone. The question is put
// only when settings would have to change.
Outcome FitToPage(AncestorView& view, const AncestorOptions& wanted) {
    if (TryOnePage(view, wanted)) return Outcome::Shown;
    if (ShrinksByFontAlone(view, wanted) && TryFonts(view, wanted)) return Outcome::Shown;
    if (!Agrees(view, Text::AskFitToPage)) {
        if (view.book_item) return Outcome::Nothing;  // a book has no place for a custom tree
        // LayOut reads the format at its start, so with this value its next run draws a chart.
        Style_SetValue(view.file(), view.style, Opt::TreeFormat, kCustom);
        return Outcome::Again;
    }
    AncestorOptions options = wanted;
    do {
        // Remedies add up in options, and each is chosen for the generations that the failed try
        // really had.
        if (!AncestorOptions_ShrinkForPage(view, options, view.item_count)) return GiveUp(view);
    } while (!TryOnePage(view, options));
    TryFonts(view, options);  // what went last may have left room for a larger one
    AncestorOptions_Store(view, wanted, options);
    return Outcome::Shown;
}

// `wanted` is a copy that ReadWithinLimits may lower. `options` starts from the lowered copy, so
// that AncestorOptions_Store doesn't take the size limit for a remedy.
Outcome LayOutChart(AncestorView& view, AncestorOptions wanted) {
    if (!ReadWithinLimits(view, wanted)) return Outcome::Nothing;
    if (TryChart(view, wanted)) return Outcome::Shown;
    // Asked once, before the loop, and not at all for boxes of a single line, which have none to
    // lose.
    const bool drop_lines = Box_Look(view).line_count() > 1 && Agrees(view, Text::DropLines);
    AncestorOptions options = wanted;
    do {
        if (!AncestorOptions_ShrinkChart(view, options, view.item_count, drop_lines)) return GiveUp(view);
        ReadAncestors(view, options);
    } while (!TryChart(view, options));
    AncestorOptions_Store(view, wanted, options);
    return Outcome::Shown;
}

Outcome LayOutBook(AncestorView& view, AncestorOptions options) {
    if (!ReadWithinLimits(view, options)) return Outcome::Nothing;
    Prepare(view, options);
    // Measuring gets the first half of the progress range, cutting into pages the second.
    WaitBox_SetRange(0, 50);
    const PedigreeSettings settings = Measure(view, options);
    WaitBox_SetRange(50, 100);
    const SinglePages pages = TreeView_MeasurePage(view);
    if (!AncLayout_LayoutBook(view.file(), view.tree, settings, pages))
        return TreeView_AskTooBig(view, Opt::TreeFormat, kCustom);
    TreeView_ShowPages(view, pages);
    return Outcome::Shown;
}

}  // namespace

Outcome AncestorView::LayOut() {
    const std::uint32_t stored = Setting(Opt::TreeFormat);
    // A stored value above 2 matches no format and counts as Custom.
    const auto format = stored <= 2 ? static_cast<AncestorFormat>(stored) : AncestorFormat::Custom;
    ChartView_SetPaged(*this, format == AncestorFormat::Book);
    // The page decides how wide the boxes are.
    if (format == AncestorFormat::FitToPage)
        unsupported.insert(CommandMaximumWidths);
    else
        unsupported.erase(CommandMaximumWidths);

    const WaitBoxScope progress(Text::LayingOutAncestors);
    const AncestorOptions options = AncestorOptions_Read(*this, format);
    return format == AncestorFormat::FitToPage ? FitToPage(*this, options)
           : format == AncestorFormat::Book    ? LayOutBook(*this, options)
                                               : LayOutChart(*this, options);
}

void AncestorView::AddLines(ChartSheet& sheet, const TreeNode& box) const { AncLayout_AddLines(sheet, box); }

std::vector<BoxContent> AncestorView::ContentOf(const TreeNode& box) const {
    BoxContent content = ChartView_ContentOf(box.who);
    // A miss is normal: numbers are given only when Prepare finds a line that shows them.
    if (const auto number = tree.numbers.find(&box); number != tree.numbers.end())
        content.ancestor_number = number->second;
    // Compares boxes, not people: the root person may stand in other boxes too, and those show no
    // siblings.
    if (siblings && &box == &tree.lineage->root()) return Box_Siblings(file(), siblings, content);
    return {content};
}

std::vector<std::vector<RecordNo>> AncestorView::PeopleByPage() const {
    std::vector<std::vector<RecordNo>> pages = TreeView::PeopleByPage();
    // The siblings share the root's box, so they go to the first page. The primary individual is
    // passed over so as not to be listed twice.
    if (siblings && !pages.empty())
        for (const RecordNo child : Rec_GetChildren(file(), siblings))
            if (child != primary_individual) pages.front().push_back(child);
    return pages;
}
