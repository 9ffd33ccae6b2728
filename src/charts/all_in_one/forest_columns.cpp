#include "charts/all_in_one/forest_columns.h"

#include <algorithm>

#include "platform/base/progress.h"

namespace {

// A box, the first child below it, that one's first child and so on are a column: they move together. Each
// column stands as far left as all that is left of it lets it. Since no lines cross, columns don't wait for
// each other in a circle, and each has to be placed only once.
class Columns {
  public:
    explicit Columns(Forest& forest) : forest_(forest), boxes_(forest.boxes), heads_(boxes_.size(), NoBox) {}

    void Place(int top) {
        for (int row = top; row != NoBox; row = forest_.rows[row].below)
            for (int box = forest_.rows[row].first; box != NoBox; box = boxes_[box].right) Join(box);
        for (int row = top; row != NoBox; row = forest_.rows[row].below) {
            WaitBox_CheckAbort();
            for (int box = forest_.rows[row].first; box != NoBox; box = boxes_[box].right)
                if (heads_[box] != kPlaced) PlaceColumn(heads_[box]);
        }
    }

  private:
    static constexpr int kPlaced = -2;

    // Whom the first child stands below: the father, when he stands next to the mother and has the room.
    int AboveFirstChild(int parent) const {
        const int partner = boxes_[parent].partner;
        return partner != NoBox && boxes_[parent].left == partner && boxes_[partner].first_child == NoBox
                   ? partner
                   : parent;
    }
    int NextInColumn(int box) const {
        const ForestBox& own = boxes_[box];
        if (own.first_child != NoBox) return AboveFirstChild(box) == box ? own.first_child : NoBox;
        return own.right != NoBox && boxes_[own.right].first_child != NoBox &&
                       AboveFirstChild(own.right) == box
                   ? boxes_[own.right].first_child
                   : NoBox;
    }

    // Until a column is placed, x is counted from its head. A line runs to the middle of a box.
    void Join(int box) {
        ForestBox& own = boxes_[box];
        heads_[box] = box;
        own.x = 0;
        if (own.parent == NoBox || boxes_[own.parent].first_child != box) return;
        const int above = AboveFirstChild(own.parent);
        heads_[box] = heads_[above];
        own.x = boxes_[above].x;
        if (forest_.IsConnector(box) != forest_.IsConnector(above))
            own.x += forest_.IsConnector(box) ? boxes_[own.leads_to].width / 2 : -own.width / 2;
    }

    // Where a box or the bar above it begins: the bar reaches to the middle of the parent.
    int StartOf(int box) const {
        const ForestBox& own = boxes_[box];
        if (!forest_.IsConnector(box) || own.parent == NoBox || boxes_[own.parent].first_child != box ||
            AboveFirstChild(own.parent) != own.parent)
            return own.x;
        return std::min(own.x, boxes_[own.parent].x + boxes_[own.parent].width / 2);
    }

    // After those that it waits for.
    void PlaceColumn(int first) {
        struct Column {
            int head, next;  // `next`: the box whose left neighbour is looked at
            int x = 0;
        };
        std::vector<Column> open{{first, first}};
        while (!open.empty()) {
            Column& column = open.back();
            if (column.next == NoBox) {
                for (int box = column.head; box != NoBox; box = NextInColumn(box)) {
                    boxes_[box].x += column.x;
                    heads_[box] = kPlaced;
                }
                open.pop_back();
                continue;
            }
            const ForestBox& own = boxes_[column.next];
            int earliest = 0;
            if (own.left != NoBox) {
                if (const int head = heads_[own.left]; head != kPlaced) {
                    open.push_back({head, head});
                    continue;
                }
                earliest = boxes_[own.left].x + boxes_[own.left].width + ChartBoxGap;
            }
            column.x = std::max(column.x, earliest - StartOf(column.next));
            column.next = NextInColumn(column.next);
        }
    }

    Forest& forest_;
    std::vector<ForestBox>& boxes_;
    std::vector<int> heads_;  // of the column that each box is in
};

}  // namespace

void Forest_PlaceAcross(Forest& forest) {
    Columns columns(forest);
    for (int tree = 0; tree < std::ssize(forest.trees); ++tree) columns.Place(forest.TopRow(tree));
}
