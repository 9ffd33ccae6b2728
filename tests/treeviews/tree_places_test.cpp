// Where both trees put each box and line of a family that has everything, compared with tests/looks.

#include "Tree/knotted_family.h"
#include "Tree/layout/tree_sheets.h"
#include "support/kept_text.h"
#include "treeviews/ancestor/pedigree.h"
#include "treeviews/ancestor/pedigree_book.h"
#include "treeviews/descendant/progeny.h"
#include "treeviews/descendant/progeny_lines.h"
#include "treeviews/tree/tree_breaks.h"
#include "treeviews/tree/tree_moves.h"

namespace {

// Widths of 2600, 1900 and 1200 for wordings 0 to 2, independent of fonts, so the kept places
// change only with the layout.
Extent LabelSize(int, int wording) { return {2600 - 700 * wording, 500}; }
void DescendantLines(ChartSheet& sheet, const TreeNode& node) { DescLay_AddLines(sheet, node, 24); }

// Each test lays out trees of the same family, writes the boxes, lines and labels of each variant
// into one text, and compares the whole text with the kept one at the end. A difference therefore
// shows under the heading of its variant. The indexing by name looks up a person's record.
struct TreePlacesTest : KnottedFamily {
    LaidTree Ancestors(const PedigreeScope& scope = {99}) {
        LaidTree tree;
        EXPECT_TRUE(AncLayout_BuildSlots(*file, (*this)["Anton"], scope, *tree.lineage));
        return Measured(std::move(tree));
    }
    LaidTree Descendants(const ProgenyScope& scope = {99, true, {}}) {
        LaidTree tree;
        EXPECT_TRUE(DescLay_Build(*file, (*this)["Adam"], scope, *tree.lineage));
        return Measured(std::move(tree));
    }
    // Sizes come from the test measurer. Nodes that are added later need another call, and it has
    // to precede LaidTree_MakeAlike, as it sets all sizes anew.
    static LaidTree Measured(LaidTree tree) {
        for (TreeNode& node : tree.lineage->nodes) node.size = TestMeasurer().Box(node.who);
        tree.pages = {{&tree.lineage->root()}};
        return tree;
    }

    // Reads the places as they are at the time of the call. A tree that is changed afterwards can
    // be noted again under another heading.
    void Note(const std::string& heading, const LaidTree& tree, const AddBoxLines& lines) {
        text += heading + "\n";
        std::vector<TreeNode*> roots;
        for (const TreePage& page : tree.pages) roots.push_back(page.root);
        const std::vector<ChartSheet> sheets = Tree_MakeSheets(roots, {}, lines);
        for (std::size_t page = 0; page < sheets.size(); ++page) {
            // Pages are numbered from 1, and only if there are several, so a chart on one sheet
            // has no page line.
            if (sheets.size() > 1) text += "  page " + std::to_string(page + 1) + "\n";
            text += Text(sheets[page]);
            // Sheets are made from the page roots in order, so the same index finds the labels of
            // that page. They are only there if the test or the layout has stored them in the
            // page.
            for (const TreeLabel& label : tree.pages[page].labels)
                text += "  label of " + Name(label.box->who) + ": " + std::to_string(label.offset) + " " +
                        std::to_string(label.width) + " wide, wording " + std::to_string(label.wording) +
                        "\n";
        }
    }

    // Grows with each call of Note. GoogleTest makes a new fixture for each test, so it starts out
    // empty.
    std::string text;
};

TEST_F(TreePlacesTest, Ancestors) {
    // The position of a name must match the value that is cast to Connection below.
    static constexpr const char* connections[] = {"detached", "overlap", "fishtail"};
    enum Spacing { Perfect, Collapsed, Squished };
    static constexpr const char* spacings[] = {"perfect", "collapsed", "squished"};
    for (const int connection : {0, 1, 2})
        for (const Spacing spacing : {Perfect, Collapsed, Squished})
            for (const bool alike : {true, false}) {
                // The collapsed variants take up to 99 generations without duplicates, the others
                // six with them. The limit matters for the perfect spacing, whose filled-up slots
                // double with each generation.
                LaidTree tree = Ancestors({spacing == Collapsed ? 99 : 6, spacing != Collapsed});
                if (spacing == Perfect) {
                    // Missing ancestors get unseen boxes if all are alike and visible empty ones
                    // otherwise, so both kinds are covered. They are new nodes, which is why the
                    // tree is measured again.
                    AncLayout_FillUp(*tree.lineage, 6, alike ? BoxKind::Unseen : BoxKind::Empty);
                    tree = Measured(std::move(tree));
                }
                if (alike) LaidTree_MakeAlike(*tree.lineage, true, true);
                // Placing returns the labels without storing them in the page, so without this
                // assignment Note would write none.
                tree.pages[0].labels =
                    AncLayout_Place(tree.lineage->root(), {{.connection = static_cast<Connection>(connection),
                                                            .widest = 3000,
                                                            .own_widths = !alike,
                                                            .label = alike ? LabelSize : LabelMeasurer()},
                                                           spacing != Squished,
                                                           spacing == Squished,
                                                           !alike})
                        .labels;
                Note(std::string(connections[connection]) + ", " + spacings[spacing] +
                         (alike ? ", boxes alike" : ""),
                     tree, AncLayout_AddLines);
            }
    ExpectAsKept("places_of_ancestors", text);
}

TEST_F(TreePlacesTest, AncestorsOnPages) {
    for (const int connection : {0, 1, 2}) {
        // The number of the connection also varies the other settings, to cover more of them in
        // three rounds: connection 1 goes without duplicates, and only connection 0 makes the
        // widths alike.
        LaidTree tree = Ancestors({99, connection != 1, connection == 2});
        LaidTree_MakeAlike(*tree.lineage, connection == 0, true);
        // Numbers are given while the tree is still whole, before it is divided among pages.
        AncLayout_Number(tree);
        // The pages get lower with each round: 10000, 9000 and 8000. Other breaks are thus needed
        // even where the connections would lead to similar ones.
        const SinglePages pages{
            {1000, 1500, 12000, 10000 - 1000 * connection}, 1200, connection != 1, {1700, 600}};
        ASSERT_TRUE(AncLayout_LayoutBook(
            *file, tree,
            {{.connection = static_cast<Connection>(connection), .label = LabelSize}, false, true, true},
            pages));
        Note("connection " + std::to_string(connection), tree, AncLayout_AddLines);
    }
    {
        // Wide pages, on which it is the height that ends a branch.
        LaidTree tree = Ancestors();
        LaidTree_MakeAlike(*tree.lineage, true, true);
        ASSERT_TRUE(AncLayout_LayoutBook(*file, tree, {{}, false, true, true},
                                         {{0, 0, 24000, 9000}, 0, true, {1700, 600}}));
        Note("wide pages", tree, AncLayout_AddLines);
    }
    // Three generations that share out what a page leaves free.
    for (const int connection : {0, 1, 2}) {
        LaidTree tree = Ancestors({4});
        LaidTree_MakeAlike(*tree.lineage, true, true);
        AncLayout_FillUp(*tree.lineage, 4, BoxKind::Unseen);
        tree.pages[0].labels = AncLayout_PlaceSpread(tree.lineage->root(),
                                                     {{.connection = static_cast<Connection>(connection),
                                                       .gap = 65,
                                                       .page_width = 17000,
                                                       .label = LabelSize}},
                                                     24000)
                                   .labels;
        Note("spread, connection " + std::to_string(connection), tree, AncLayout_AddLines);
    }
    ExpectAsKept("places_of_ancestors_on_pages", text);
}

TEST_F(TreePlacesTest, Descendants) {
    for (const ProgenyStyle style : {ProgenyStyle::Rows, ProgenyStyle::Columns})
        for (const bool alike : {true, false}) {
            // Boxes alike go with all generations and duplicates, boxes of their own size with
            // three generations and no duplicates.
            LaidTree tree = Descendants({alike ? 99 : 3, alike, {}});
            if (alike) LaidTree_MakeAlike(*tree.lineage, true, true);
            DescLay_Place(tree, style, !alike, LabelSize);
            const std::string heading = std::string(style == ProgenyStyle::Rows ? "rows" : "columns") +
                                        (alike ? ", boxes alike" : "");
            Note(heading, tree, DescendantLines);
            // Moves the boxes of this same tree, so the first Note has to come before it. The
            // second one then shows just what the page breaks have shifted.
            EXPECT_TRUE(LaidTree_AvoidPageBreaks(tree.lineage->root(), {{9000, 7000}, {600, 600}, 24}));
            Note(heading + ", off the page breaks", tree, DescendantLines);
        }
    for (const bool siblings : {false, true}) {
        // Through a marriage whose other partner is unknown.
        DirectLine line{.on = true, .siblings = siblings, .end = (*this)["Ole"]};
        for (const char* name : {"Adam", "Berta", "Carl", "Klara", "Olga", "Ole"})
            line.people.Set((*this)[name], true);
        // The line is moved into the scope and can't be used again, so each round builds its own.
        LaidTree tree = Descendants({99, true, std::move(line)});
        DescLay_Place(tree, ProgenyStyle::Rows, true, {});
        Note(std::string("the line to Ole") + (siblings ? ", with siblings" : ""), tree, DescendantLines);
    }
    ExpectAsKept("places_of_descendants", text);
}

// The lines go round what was moved: up, down, to the side, with a branch and without.
TEST_F(TreePlacesTest, MovedBoxes) {
    // Takes the first box of the person, who must have one in the tree, since the result of the
    // search is used without a check.
    const auto move = [&](LaidTree& tree, const char* name, BoxMove by, bool with_branch) {
        TreeNode& box = *std::ranges::find(tree.lineage->nodes, (*this)[name],
                                           [](const TreeNode& node) { return node.who.individual; });
        TreeMoves_Shift(box, by, with_branch);
    };
    for (const ProgenyStyle style : {ProgenyStyle::Rows, ProgenyStyle::Columns}) {
        // Without duplicates each person stands once, so a name means one particular box.
        LaidTree tree = Descendants({4, false, {}});
        DescLay_Place(tree, style, true, {});
        // The moves add up. Whoever belongs to Carl's branch has already gone 9000 down when a
        // later move shifts them on their own.
        move(tree, "Carl", {0, 9000}, true);
        move(tree, "Dora", {-3000, -9000}, false);
        move(tree, "Hans", {20000, 300}, true);
        move(tree, "Berta", {500, 6000}, false);
        move(tree, "Max", {-8000, -100}, false);
        Note(style == ProgenyStyle::Rows ? "rows" : "columns", tree, DescendantLines);
    }
    LaidTree tree = Ancestors();
    AncLayout_Place(tree.lineage->root(), {});
    move(tree, "Hans", {-9000, 0}, true);
    move(tree, "Viola", {3000, -9000}, false);
    move(tree, "Dora", {0, 9000}, false);
    Note("ancestors", tree, AncLayout_AddLines);
    ExpectAsKept("places_of_moved_boxes", text);
}

TEST_F(TreePlacesTest, DescendantsOnPages) {
    // Width and height add up to 24000: one page is square with 12000 each, the other is 18000
    // wide and only 6000 high. The first runs out of width sooner, the second out of height.
    for (const Length width : {12000, 18000}) {
        LaidTree tree = Descendants();
        const SinglePages pages{{1000, 1500, width, 24000 - width}, 1200, width == 12000, {1700, 600}};
        // The tree hasn't been placed before, so the split has to find the places by itself. The
        // square pages use measured labels, the wide ones fixed sizes.
        ASSERT_TRUE(DescLay_SplitIntoPages(tree, pages, width == 12000 ? LabelMeasurer() : LabelSize));
        Note(std::to_string(width) + " wide", tree, DescendantLines);
    }
    ExpectAsKept("places_of_descendants_on_pages", text);
}

}  // namespace
