#include "charts/all_in_one/forest_columns.h"

#include <algorithm>

#include "charts/all_in_one/runs.h"
#include "platform/base/progress.h"

namespace {

// A box, the first child below it, that one's first child and so on are a column: they have the same x. Each
// column stands as far left as all that is left of it lets it. Since no lines cross, columns don't wait for
// each other in a circle, and each has to be placed only once.
class Columns {
  public:
    explicit Columns(Forest& forest)
        : forest_(forest),
          boxes_(forest.boxes),
          heads_(boxes_.size(), NoBox),
          waits_for_(boxes_.size()),
          neighbours_(boxes_.size(), kNone) {}

    void Place(int tree, bool by_x) {
        WaitBox_CheckAbort();
        parts_.clear();
        for (const int box : forest_.BoxesOf(tree)) {
            FindHead(box);
            AddParts(box, by_x);
        }
        std::ranges::sort(parts_, {}, &Part::order);
        FindNeighbours();
        PlaceColumns(tree);
    }

  private:
    static constexpr int kNone = -1;

    // Of a column: a box, or the line above it. All but `order` is counted from the column's x.
    struct Part {
        int order;  // from left to right
        int column;
        int first_row, last_row;
        int start, end;
    };
    struct Neighbour {
        int column;    // right of another one
        int distance;  // between the two at least
        int next;      // of the same one
    };

    // Whom the first child stands below: the father, when he stands next to the mother and has the room.
    int AboveFirstChild(int parent) const {
        const int partner = boxes_[parent].partner;
        return partner != NoBox && boxes_[parent].beside == partner && boxes_[partner].first_child == NoBox
                   ? partner
                   : parent;
    }
    int Above(int box) const {
        const int parent = boxes_[box].parent;
        return parent != NoBox && boxes_[parent].first_child == box ? AboveFirstChild(parent) : NoBox;
    }
    void FindHead(int box) {
        int head = box;
        while (heads_[head] == NoBox && Above(head) != NoBox) head = Above(head);
        if (heads_[head] != NoBox) head = heads_[head];
        for (; box != NoBox && heads_[box] == NoBox; box = Above(box)) heads_[box] = head;
    }

    void AddParts(int box, bool by_x) {
        const ForestBox& own = boxes_[box];
        const int column = heads_[box], middle = own.width / 2;
        parts_.push_back({by_x ? own.x : own.place, column, own.row, own.row, 0, own.width});
        if (own.parent == NoBox || boxes_[own.parent].row + 1 == own.row) return;

        const int order = by_x ? own.x + middle : own.place, first_row = boxes_[own.parent].row + 1;
        // The bar above it reaches to the middle of the parent.
        const int bar = Above(box) == own.parent ? std::min(middle, boxes_[own.parent].width / 2) : middle;
        parts_.push_back({order, column, first_row, first_row, bar, middle});
        if (first_row + 1 < own.row)
            parts_.push_back({order, column, first_row + 1, own.row - 1, middle, middle});
    }

    void FindNeighbours() {
        all_neighbours_.clear();
        Runs<int> last_parts(kNone);  // of the rows
        for (int each = 0; each < std::ssize(parts_); ++each) {
            const Part& part = parts_[each];
            last_parts.ForEach(part.first_row, part.last_row + 1, [&](int last) {
                if (last == kNone) return;
                const Part& left = parts_[last];
                all_neighbours_.push_back({part.column, left.end + static_cast<int>(ChartBoxGap) - part.start,
                                           neighbours_[left.column]});
                neighbours_[left.column] = static_cast<int>(all_neighbours_.size()) - 1;
                ++waits_for_[part.column];
            });
            last_parts.Set(part.first_row, part.last_row + 1, each);
        }
    }

    void PlaceColumns(int tree) {
        std::vector<int> ready;
        for (const int box : forest_.BoxesOf(tree)) {
            boxes_[box].x = 0;
            if (heads_[box] == box && !waits_for_[box]) ready.push_back(box);
        }
        while (!ready.empty()) {
            const int column = ready.back();
            ready.pop_back();
            for (int each = neighbours_[column]; each != kNone; each = all_neighbours_[each].next) {
                const Neighbour& right = all_neighbours_[each];
                int& x = boxes_[right.column].x;
                x = std::max(x, boxes_[column].x + right.distance);
                if (!--waits_for_[right.column]) ready.push_back(right.column);
            }
        }
        for (const int box : forest_.BoxesOf(tree)) boxes_[box].x = boxes_[heads_[box]].x;
    }

    Forest& forest_;
    std::vector<ForestBox>& boxes_;
    std::vector<int> heads_;  // the top box of the column that each box is in; it stands for the column
    std::vector<Part> parts_;
    std::vector<int> waits_for_;  // how many neighbours at its left have no place yet, for each column
    std::vector<int> neighbours_;
    std::vector<Neighbour> all_neighbours_;
};

void PlaceAll(Forest& forest, bool by_x) {
    Columns columns(forest);
    for (int tree = 0; tree < std::ssize(forest.trees); ++tree) columns.Place(tree, by_x);
}

}  // namespace

void Forest_PlaceAcross(Forest& forest) { PlaceAll(forest, false); }
void Forest_CloseGaps(Forest& forest) { PlaceAll(forest, true); }
