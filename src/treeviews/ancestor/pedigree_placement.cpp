/*
 * Files the boxes of an ancestor tree in a table of slots, works out their heights recursively and
 * writes the places back to the nodes. Placer's constructor fills the table generation by
 * generation; Run then starts at the root, and each call places the upper parent's branch, then
 * the box itself, then the lower parent's branch. While a box is being settled, its upper branch
 * stays put and only the box and its lower branch move. The walk must keep this order, because
 * lowest_ carries the limit from one branch to the next. Lines are made separately, from the
 * places the nodes have by then.
 */
#include "treeviews/ancestor/pedigree_placement.h"

#include <algorithm>

namespace {

// Edges that merely meet count as touching, so an Overlap couple placed with a gap of 0 gets no
// line to its child.
bool Touch(const Place& a, const Place& b) {
    return a.x <= b.right() && b.x <= a.right() && a.y <= b.bottom() && b.y <= a.bottom();
}

// The boxes stand in a table, one column after the other and each from top to bottom. Both parents of a box
// come after it; 0 is none.
struct Slot {
    // Null in slot 0 and in the copy that is made of a continuation box; Run skips both.
    TreeNode* node = nullptr;
    int child = 0;
    int first = 0;   // the upper parent
    int second = 0;  // the lower one
    int column = 0;
    // Takes the room of two parents, one above and one below the line to the child, and is drawn once.
    bool continuation = false;
    Place place{};
};

// Slots refer to each other by index, because the table grows while it is filled and its elements
// may move. Slot 0 has no parents and is no continuation, so it can be asked like any other slot.
// The columns are held by reference and must outlive the object.
class Placer {
  public:
    Placer(TreeNode& root, const std::vector<PedigreeColumn>& columns, const PedigreeSettings& settings)
        : columns_(columns),
          connection_(settings.columns.connection),
          squished_(settings.squished),
          centred_(settings.centred),
          own_heights_(settings.own_heights),
          near_(settings.columns.gap),
          far_(near_ + settings.spread) {
        slots_.resize(1);
        Add(&root, 0);
        // The table grows under this loop, which appends each generation whole before the next.
        // Above and NextOnEdge depend on that order.
        for (int a = 1; a < std::ssize(slots_); ++a) AddParents(a);
        FindMeeting();
    }

    void Run() {
        PlaceSlot(1);
        // Nothing is written back before the walk ends, since a branch may be shifted until then.
        // A continuation box takes the final y of its child, whatever it had while room was kept
        // for it.
        for (const Slot& slot : slots_) {
            if (!slot.node) continue;
            slot.node->place = slot.place;
            if (slot.continuation) slot.node->place.y = slots_[slot.child].place.y;
        }
    }

  private:
    // ---- the table ----

    int Add(TreeNode* node, int child) {
        const bool continuation = node->kind == BoxKind::ContinuedOn;
        const int column = child ? slots_[child].column + 1 : 0;
        Place place{columns_[column].x, 0, columns_[column].width, node->size.height};
        if (continuation) {
            place.x = slots_[child].place.right() + PedigreeContinuationGap;
            place.width = node->size.width;
        }
        slots_.push_back(
            {.node = node, .child = child, .column = column, .continuation = continuation, .place = place});
        return static_cast<int>(slots_.size()) - 1;
    }
    void AddParents(int a) {
        const TreeNode* node = slots_[a].node;
        if (!node || slots_[a].continuation) return;
        if (node->father) {
            const int first = Add(node->father, a);
            slots_[a].first = first;
        }
        // The copy lets the gap rules find an upper and a lower parent, although only the first is
        // drawn. Without a father, slot 0 is asked here and the mother gets her turn.
        if (slots_[slots_[a].first].continuation) {
            slots_.push_back(slots_.back());
            slots_.back().node = nullptr;
            slots_[a].second = static_cast<int>(slots_.size()) - 1;
        } else if (node->mother) {
            const int second = Add(node->mother, a);
            slots_[a].second = second;
        }
    }

    const Slot& At(int a) const { return slots_[a]; }
    const Place& Of(int a) const { return slots_[a].place; }
    Length Bottom(int a) const { return Of(a).bottom(); }
    Length Height(int a) const { return Of(a).height; }
    void SetY(int a, Length y) { slots_[a].place.y = y; }

    bool HasParents(int a) const { return At(a).first || At(a).second; }
    // The box above it in its column.
    int Above(int a) const {
        int above = a - 1;
        if (At(above).continuation) --above;
        return above > 0 && At(above).column == At(a).column ? above : 0;
    }

    // ---- gaps ----

    // It touches its child.
    bool IsLeafCouple(int a) const {
        if (connection_ != Connection::Overlap || At(a).continuation || !At(a).child) return false;
        if (!centred_ && !HasParents(a)) return true;
        // When centring, neither parent may have parents of its own, or one would touch the child
        // and the other not. A missing parent is slot 0 and passes.
        const Slot& child = At(At(a).child);
        return !HasParents(child.first) && !HasParents(child.second);
    }
    bool IsFishtail(int a) const {
        return connection_ == Connection::Fishtail && !At(a).continuation &&
               At(a).column + 1 == std::ssize(columns_);
    }
    bool IsLeaf(int a) const { return IsLeafCouple(a) || IsFishtail(a); }
    bool StandsBeside(int a) const { return At(a).continuation || IsFishtail(a); }

    // Does a box two columns on reach back over this one?
    bool IsNear(int box, int over) const { return Of(box).x < Of(over).right() + near_; }
    // With heights of their own, boxes need near_ between them from left to right as well: one at
    // x 1200 overlaps one that ends at 1000 if near_ is 240, but not by the plain test.
    bool Overlaps(int box, int over) const {
        return own_heights_ ? IsNear(box, over) : Of(box).x < Of(over).right();
    }

    // A first guess at the room below the child, made before the lower parent's branch is placed.
    // With near_ and far_ at 240 and a grandparent 600 high that is no leaf, it is 240 + 240 + 300
    // = 780, or 1080 if that box reaches back over the child.
    Length SecondGap(int second) const {
        const int first = At(second).first, child = At(second).child;
        if (IsLeafCouple(second)) return 0;
        if (!first) return far_;
        const Length gap = IsLeaf(first) ? near_ : near_ + far_ + Height(first) / 2;
        if (!Overlaps(first, child)) return gap;
        return IsLeaf(first) ? gap + Height(first) : near_ + far_ + Height(first);
    }

    // Between a parent and its child; `inner` is the parent's parent on the child's side.
    Length ChildGap(int parent, int inner) const {
        if (IsLeafCouple(parent)) return 0;
        if (!inner) return far_;
        const Length height = Height(inner);
        const bool overlaps = Overlaps(inner, At(parent).child);
        if (IsLeaf(inner)) return far_ + (overlaps ? height : 0);
        // Keeps the child near_ away from the grandparent's middle, or from its edge if they
        // overlap. A parent at 1000, 500 high, with inner at 2000, 600 high, gives 1000 + 240 +
        // 300 - 500 = 1040: the child begins at 2540, 240 below the middle at 2300. The way is
        // negative when inner stands above the parent.
        const Length way = Of(inner).y - Of(parent).y;
        if (way < 0) return near_ - way - (overlaps ? 0 : height / 2);
        return way + near_ + (overlaps ? height : height / 2) - Height(parent);
    }

    // A Fishtail couple stands around its child's middle. With all heights 500 and near_ 240, a
    // child at 1000 puts the upper parent at 630 and SecondParentY the lower one at 1370, which
    // leaves 240 between them.
    Length FirstParentY(int a) const {
        const int first = At(a).first;
        if (IsFishtail(first)) return Of(a).y - (Height(first) + near_) / 2;
        return Of(a).y - Height(first) - (IsLeafCouple(first) ? 0 : far_);
    }
    Length SecondParentY(int a) const {
        const int second = At(a).second;
        if (IsFishtail(second)) return Bottom(a) - (Height(second) - near_) / 2;
        return Bottom(a) + SecondGap(second);
    }
    // The child's y is taken anew from the parent, because placing the parent's own branch may
    // have moved it from the guess.
    Length ChildYFromFirst(int first) const {
        if (StandsBeside(first)) return Of(first).y + (Height(first) + near_) / 2;
        return Bottom(first) + ChildGap(first, At(first).second);
    }
    Length ChildYFromSecond(int second) const {
        const Length height = Height(At(second).child);
        if (StandsBeside(second)) return Of(second).y + (Height(second) - near_) / 2 - height;
        return Of(second).y - height - ChildGap(second, At(second).first);
    }

    // ---- from the upper parent's branch to the lower one's ----

    // Where the next branch may begin.
    Length EndOf(int a) const { return Bottom(a) + (At(At(a).child).first == a ? near_ : far_); }
    // As lowest_ is an index and not a height, the limit follows its box when that is shifted
    // later.
    Length Lowest() const { return lowest_ ? EndOf(lowest_) : 0; }

    // Expects a guess in the y of `a`. In a Detached tree with heights of 500 and gaps of 240, a
    // root with two parents gives the upper one -740, which the limit raises to 0; the root
    // follows at 740 and the lower parent at 1480.
    void PlaceSlot(int a) {
        const int first = At(a).first, second = At(a).second;
        if (first) {
            SetY(first, FirstParentY(a));
            PlaceSlot(first);
            SetY(a, ChildYFromFirst(first));
        } else {
            // A box without an upper parent is where its branch meets what was placed before, so
            // the limit is applied here.
            SetY(a, std::max(Of(a).y, Lowest()));
        }
        if (second) {
            SetY(second, SecondParentY(a));
            PlaceSlot(second);
            if (first)
                Centre(a);
            else
                SetY(a, ChildYFromSecond(second));
        }
        KeepClear(a);
        if (EndOf(a) > Lowest()) lowest_ = a;
    }

    void Centre(int a) {
        const int first = At(a).first, second = At(a).second;
        if (squished_) Squeeze(a);
        // A parent that touches the child decides where the child stands, the upper one before the
        // lower; averaging would pull them apart.
        if (!centred_) {
            if (IsLeafCouple(first)) return;
            if (IsLeafCouple(second)) return SetY(a, ChildYFromSecond(second));
        }
        const Length least = Of(a).y, most = ChildYFromSecond(second),
                     middle = (Bottom(first) + Of(second).y - Height(a)) / 2;
        if (middle >= least && middle <= most) return SetY(a, middle);
        if (!centred_) return SetY(a, (least + most) / 2);
        // Both gaps become equal.
        const Length above = Of(a).y - Bottom(first), below = Of(second).y - Bottom(a);
        // The child is already further from the upper parent than from the lower one, so moving
        // the lower branch is enough.
        if (above > below) return Shift(second, above - below);
        const Length way = most - least;
        // Child and lower branch go down together, the child starting from `most`. With 240 above,
        // 1000 below and a way of 100, both move by 560, which leaves 900 on either side.
        Shift(second, below - above - 2 * way);
        SetY(a, most + below - above - 2 * way);
    }

    // Columns of very different widths may reach over more than their neighbours, which the gaps don't
    // foresee.
    void KeepClear(int a) {
        if (!HasParents(a)) return;
        const Edges above = EdgesOf(At(a).first), below = EdgesOf(At(a).second);
        const std::size_t own = 2 * At(a).column;
        Length by = 0;
        for (const auto& [i, j] : meeting_) {
            if (i == own) by = std::max({by, above[j].bottom - Of(a).y, Bottom(a) - below[j].top});
            // Half is enough between the two branches, since the lower one moves twice as far as
            // the child. It is rounded up so that no unit of overlap remains.
            if (std::min(i, j) > own + 1) by = std::max(by, (above[i].bottom - below[j].top + 1) / 2);
        }
        if (!by) return;
        SetY(a, Of(a).y + by + near_);
        Shift(At(a).second, 2 * (by + near_));
    }

    // What a branch takes of each column with its boxes, and then with the lines between them.
    struct Edge {
        // An untouched edge loses every comparison, and a quarter of the range keeps the
        // difference of two such values from overflowing.
        Length top = INT64_MAX / 4, bottom = -top;
        void Add(Length from, Length to) { top = std::min(top, from), bottom = std::max(bottom, to); }
    };
    using Edges = std::vector<Edge>;
    Edges EdgesOf(int a) const {
        Edges edges(2 * columns_.size());
        AddEdges(edges, a);
        return edges;
    }
    void AddEdges(Edges& edges, int a) const {
        if (!a) return;
        edges[2 * At(a).column].Add(Of(a).y, Bottom(a));
        // The continuation box will be drawn level with its person, so it is entered at the y of
        // `a`, in each later column it reaches into.
        if (const Slot& on = At(At(a).first); on.continuation) {
            for (std::size_t n = At(a).column + 1; n < columns_.size() && columns_[n].x < on.place.right();
                 ++n)
                edges[2 * n].Add(Of(a).y, Of(a).y + on.place.height);
            return;
        }
        for (const int parent : {At(a).first, At(a).second}) {
            if (parent && !IsLeafCouple(parent))
                edges[2 * At(a).column + 1].Add(Of(parent).middle(), Of(parent).middle());
            AddEdges(edges, parent);
        }
    }
    // Which of them, of any two columns, share a stretch from left to right.
    void FindMeeting() {
        // Even numbers are the boxes of a column, odd ones the upright line at its middle, taken
        // as one unit wide. Columns don't change during placing, so the pairs are found once.
        const auto from = [&](std::size_t k) {
            return columns_[k / 2].x + (k % 2 ? columns_[k / 2].width / 2 : 0);
        };
        const auto to = [&](std::size_t k) { return k % 2 ? from(k) + 1 : columns_[k / 2].right(); };
        for (std::size_t i = 0; i < 2 * columns_.size(); ++i)
            for (std::size_t j = 0; j < 2 * columns_.size(); ++j)
                if (from(i) < to(j) && from(j) < to(i)) meeting_.emplace_back(i, j);
    }

    void Shift(int a, Length dy) {
        if (!a || !dy) return;
        Shift(At(a).first, dy);
        if (!At(At(a).second).continuation) Shift(At(a).second, dy);
        slots_[a].place.y += dy;
    }

    // ---- squished: the lower parent's branch rises ----

    void Squeeze(int a) {
        const int second = At(a).second;
        // The branch moves as a whole, so the box with the least room decides. A negative rise
        // moves it down.
        Length rise = ChildYFromSecond(second) - Of(a).y;
        // Along the upper edge of the branch.
        bool beside_child = true;
        // The walk goes outward by the upper parent, or by the lower if there is no other, and
        // from a box without parents jumps to the next branch. After that jump the boxes above
        // child and grandchild no longer count.
        for (int c = second; c;) {
            rise = std::min(rise, Of(c).y - HighestY(c, beside_child));
            if (HasParents(c)) {
                c = At(c).first ? At(c).first : At(c).second;
                continue;
            }
            c = NextOnEdge(c, second);
            beside_child = false;
        }
        Shift(second, -rise);
    }

    // Further on in the branch of `of`, from a box without parents.
    int NextOnEdge(int c, int of) const {
        const int column = At(c).column;
        int next = c + 1;
        while (next < std::ssize(slots_) && At(next).column == column && !At(next).first) ++next;
        if (next == std::ssize(slots_) || At(next).column != column) return 0;
        // The way back through the children tells whether this box still belongs to the branch; 0
        // ends the walk.
        const int parent = At(next).first;
        int descendant = parent;
        while (At(descendant).column > At(of).column) descendant = At(descendant).child;
        return descendant == of && !At(parent).continuation ? parent : 0;
    }

    Length HighestY(int a, bool beside_child) const {
        // Low enough never to limit the rise if nothing is in the way, yet a y minus this doesn't
        // overflow.
        Length highest = INT64_MIN / 4;
        const auto bound = [&](Length y) { highest = std::max(highest, y); };
        if (const int above = Above(a)) {
            if (const int second = At(above).second) {
                const int inner = At(second).second;
                if (inner && IsNear(inner, a))
                    bound(Bottom(inner) + near_);
                else if (inner && !IsLeaf(inner))
                    bound(Bottom(inner) - Height(inner) / 2 + near_);
                else
                    bound(Bottom(second) + near_);
            } else {
                bound(Bottom(above) + far_);
                // The upper parent must fit in between: below a bottom at 1000, with near_ 240 and
                // a leaf 500 high, the box can rise to 1740.
                if (const int first = At(a).first)
                    bound(Bottom(above) + (IsLeaf(first) ? near_ : 2 * near_) + Height(first));
            }
        }
        if (!beside_child) return highest;
        const int child = At(a).child, grandchild = At(child).child;
        if (const int above = child ? Above(child) : 0) bound(Bottom(above) + near_);
        if (const int above = grandchild ? Above(grandchild) : 0) {
            const bool near = own_heights_ && IsNear(a, above);
            // If not near, a leaf may rise until its bottom is near_ below that box, and another
            // box until its middle is, where the line from its child arrives.
            bound(Bottom(above) + near_ +
                  (IsLeaf(a) ? (near ? 0 : -Height(a)) : (near ? Height(a) / 2 : -Height(a) / 2)));
        }
        return highest;
    }

    const std::vector<PedigreeColumn>& columns_;
    const Connection connection_;
    const bool squished_, centred_, own_heights_;
    // near_ is declared first because far_ is computed from it.
    const Length near_, far_;  // between boxes of one line and of different ones
    std::vector<Slot> slots_;
    std::vector<std::pair<std::size_t, std::size_t>> meeting_;
    int lowest_ = 0;
};

void AddLine(ChartSheet& sheet, const Place& child, const Place& parent, bool on_path) {
    if (Touch(child, parent)) return;
    const Length x = child.centre(), y = parent.middle();
    const bool right = parent.centre() > x, above = y < child.middle();
    const Length side = right ? parent.x : parent.right(), edge = above ? child.y : child.bottom();
    // One straight line will do if the parent's middle is level with the child, or the child's
    // centre within the parent's width. Otherwise the line goes up or down from the child and then
    // across.
    if (y >= child.y && y <= child.bottom())
        return sheet.AddLine({right ? child.right() : child.x, y, side, y}, on_path);
    if (x >= parent.x && x <= parent.right())
        return sheet.AddLine({x, edge, x, above ? parent.bottom() : parent.y}, on_path);
    sheet.AddLine({x, edge, x, y}, on_path);
    sheet.AddLine({x, y, side, y}, on_path);
}

// How often a tree of so many generations has the gap that spreads it, from top to bottom.
Length GapsIn(std::size_t columns, Connection connection) {
    // Four columns give 3 * 4 + 1 = 13 when Detached, and 3 * 2 + 1 = 7 otherwise.
    if (connection != Connection::Detached && columns > 1) --columns;
    return columns < 2 ? 2 : (Length{3} << (columns - 2)) + 1;
}

}  // namespace

PlacedPedigree AncLayout_Place(TreeNode& root, const PedigreeSettings& settings) {
    PedigreeColumns all = AncLayout_SetupColumns(root, settings.columns);
    Placer(root, all.columns, settings).Run();
    Place bounds = LaidTree_Bounds(root);
    // The boxes keep their coordinates; the labels take the strip above them.
    bounds.y -= all.label_height;
    bounds.height += all.label_height;
    return {bounds, std::move(all.labels)};
}

PlacedPedigree AncLayout_PlaceSpread(TreeNode& root, PedigreeSettings settings, Length height) {
    const std::size_t columns = AncLayout_SetupColumns(root, settings.columns).columns.size();
    // The first placing only measures. If 1000 is left over 13 gaps, each gets 76 and 12 stay
    // unused.
    const Length spare = height - AncLayout_Place(root, settings).bounds.height;
    settings.spread = spare / GapsIn(columns, settings.columns.connection);
    return AncLayout_Place(root, settings);
}

void AncLayout_AddLines(ChartSheet& sheet, const TreeNode& node) {
    for (const TreeNode* parent : {node.father, node.mother})
        if (parent && parent->kind != BoxKind::Unseen)
            AddLine(sheet, node.place, parent->place, node.on_path && parent->on_path);
}
