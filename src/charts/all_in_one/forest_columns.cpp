#include "charts/all_in_one/forest_columns.h"

#include <algorithm>

#include "platform/base/progress.h"

namespace {

// What a row moves in the one above it is carried on to the top at once. A tree whose size makes that take
// too long carries it on when all rows are placed: that costs far less, and leaves somewhat larger gaps.
constexpr int kMostMoves = 20000000;

class Columns {
  public:
    explicit Columns(Forest& forest)
        : forest_(forest), boxes_(forest.boxes), last_parent_(forest.rows.size()) {}

    void Place(int top) {
        int bottom = top;
        for (int row = top; row != NoBox; row = forest_.rows[row].below) {
            WaitBox_CheckAbort();
            bottom = row;
            int number = 0;
            last_parent_[row] = NoBox;
            for (int box = forest_.rows[row].first; box != NoBox; box = boxes_[box].right) {
                boxes_[box].number = number++;
                if (boxes_[box].first_child != NoBox) last_parent_[row] = boxes_[box].number;
            }
            for (int box = forest_.rows[row].first; box != NoBox; box = boxes_[box].right) {
                ForestBox& own = boxes_[box];
                own.x = own.left == NoBox ? 0 : EarliestX(box);
                const Length ahead = AheadOfParent(box);
                if (ahead < 0)
                    own.x -= ahead;
                else if (ahead > 0)
                    MoveRight(AboveFirstChild(own.parent), ahead);
            }
        }
        if (!IsTooLarge()) return;
        for (int row = bottom; row != NoBox; row = forest_.rows[row].above) {
            WaitBox_CheckAbort();
            for (int box = forest_.rows[row].first; box != NoBox; box = boxes_[box].right)
                if (const Length ahead = AheadOfParent(box); ahead > 0)
                    MoveRight(AboveFirstChild(boxes_[box].parent), ahead);
        }
    }

  private:
    bool IsTooLarge() const { return moves_ >= kMostMoves; }

    Length EarliestX(int box) const {
        const ForestBox& left = boxes_[boxes_[box].left];
        return left.x + left.width + ChartBoxGap;
    }

    // Whom the first child stands below: the father, when he stands next to the mother and has the room.
    int AboveFirstChild(int parent) const {
        const int partner = boxes_[parent].partner;
        return partner != NoBox && boxes_[parent].left == partner && boxes_[partner].first_child == NoBox
                   ? partner
                   : parent;
    }

    // How far a first child stands right of where it should. A line runs to the middle of a box.
    Length AheadOfParent(int box) const {
        const ForestBox& own = boxes_[box];
        if (own.parent == NoBox || boxes_[own.parent].first_child != box) return 0;
        const int parent = AboveFirstChild(own.parent);
        Length wanted = boxes_[parent].x;
        if (forest_.IsConnector(box) != forest_.IsConnector(parent))
            wanted += forest_.IsConnector(box) ? boxes_[own.leads_to].width / 2 : -own.width / 2;
        return own.x - wanted;
    }

    // With what stands right of it, and with parents whose first child it moves.
    void MoveRight(int first, Length by) {
        struct Move {
            int box;
            Length by;
        };
        std::vector<Move> open{{first, by}};
        while (!open.empty()) {
            const auto [box, distance] = open.back();
            open.pop_back();
            moves_ += !IsTooLarge();
            ForestBox& own = boxes_[box];
            own.x += distance;
            if (own.right != NoBox) {
                if (const Length missing = EarliestX(own.right) - boxes_[own.right].x; missing > 0) {
                    const bool has_parents = last_parent_[own.row] > own.number;
                    open.push_back({own.right, has_parents ? std::max(distance, missing) : missing});
                }
            }
            if (IsTooLarge()) continue;
            if (const Length ahead = AheadOfParent(box); ahead > 0)
                open.push_back({AboveFirstChild(own.parent), ahead});
        }
    }

    Forest& forest_;
    std::vector<ForestBox>& boxes_;
    int moves_ = 0;
    std::vector<int> last_parent_;  // the number of the last box with children in each row
};

}  // namespace

void Forest_PlaceAcross(Forest& forest, int tree) { Columns(forest).Place(forest.TopRow(tree)); }
