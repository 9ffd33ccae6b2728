/*
 * Turns the descendants of one person into a flat list of rows, depth first, with spouses among
 * them. Descend calls itself for the children, while Add appends the rows and remembers in people_
 * who has appeared. Whether somebody appears twice is known only at the end, so Collect fills in
 * those numbers afterwards. The state serves a single walk, hence a new Collector for each call.
 * Too many rows give no result at all, not a shortened one.
 */
#include "treeviews/outline/outline_rows.h"

#include <unordered_map>
#include <unordered_set>
#include <utility>

#include "model/kin/family_links.h"
#include "model/people/marriage.h"
#include "platform/base/progress.h"

namespace {

constexpr int Friends = 3, Partners = 4;  // kinds of marriages that aren't counted

class Collector {
  public:
    Collector(const FamilyFile& file, const OutlineOptions& options) : file_(file), options_(options) {}

    std::optional<std::vector<OutlineRow>> Collect(RecordNo root) {
        Descend(root, 1);
        if (IsFull()) return {};
        // Somebody in rows 2 and 9 got a number at row 9; this pass gives it to row 2 as well. A 0
        // means no duplicate.
        for (OutlineRow& row : rows_) row.duplicate = people_[row.individual].number;
        return std::move(rows_);
    }

  private:
    struct Seen {
        int number = 0;
        bool as_descendant = false;
    };

    bool IsFull() const { return rows_.size() > options_.most_rows; }

    bool IsShown(RecordNo person) const { return options_.line.siblings || options_.line.Has(person); }

    // False means that the person is hidden, and Descend then leaves out the whole branch.
    bool Add(const OutlineRow& row) {
        if (!IsShown(row.individual)) return false;
        const auto [seen, first] = people_.try_emplace(row.individual);
        // The number is given at the second appearance and kept at later ones. A row that merely
        // repeats a person before another spouse counts only with mark_spouses.
        if (!first && !seen->second.number && (row.kind != OutlineRow::Repeated || options_.mark_spouses))
            seen->second.number = ++duplicates_;
        seen->second.as_descendant |= row.kind == OutlineRow::Descendant;
        rows_.push_back(row);
        if (rows_.size() % 1024 == 0) WaitBox(rows_.size(), options_.most_rows);
        return true;
    }

    // A child that is left out of trees on either side is hidden, unless this parent is its own by birth and
    // the only place is here.
    bool Outline_ChildListed(RecordNo marriage, RecordNo child, RecordNo parent) const {
        const ParentLink link = Rec_GetParentLink(file_, child, Rec_FindParents(file_, marriage, child));
        if (!link.father.left_out && !link.mother.left_out) return true;
        const auto other = people_.find(Rec_GetSpouse(file_, parent, marriage));
        const ParentSide& side = Rec_GetHusband(file_, marriage) == parent ? link.father : link.mother;
        return !options_.duplicates && other != people_.end() && other->second.as_descendant &&
               side.parentage == ParentageNatural;
    }

    void Descend(RecordNo person, int depth) {
        if (IsFull() || !Add({.individual = person, .depth = depth}) || !options_.line.GoesOnFrom(person))
            return;
        // By mistake somebody may be his own ancestor.
        if (above_.Has(person)) return;
        above_.Set(person, true);
        int ordinal = 1;
        bool has_spouse = false;
        for (const RecordNo marriage : Rec_GetMarriages(file_, person)) {
            const RecordNo spouse = Rec_GetSpouse(file_, person, marriage);
            if (spouse && options_.spouses) {
                const int kind = Mrg_GetKind(file_, marriage);
                // Friends and partners get 0 and don't use up a number: marriage, partners,
                // marriage become 1, 0, 2.
                const int counted = kind == Friends || kind == Partners ? 0 : ordinal++;
                if (has_spouse && !options_.line.on)
                    Add({OutlineRow::Repeated, person, marriage, depth, counted});
                has_spouse |= Add({OutlineRow::Spouse, spouse, marriage, depth, counted});
            }
            // Comes after the spouse, so the last generation still shows spouses but no children.
            if (depth >= options_.generations) continue;
            // Without duplicates, a child of a couple is listed under the first parent reached.
            // With no spouse there is no second place, so the check is skipped.
            const bool repeat = options_.duplicates || !spouse;
            bool may_mislead = has_spouse && !spouse;  // they would seem to be the children of the one above
            for (const RecordNo child : Rec_GetChildren(file_, marriage)) {
                if (!Outline_ChildListed(marriage, child, person) ||
                    !(repeat || listed_.insert(Key(marriage, child)).second))
                    continue;
                // The exchange clears the flag, so the parent is repeated once, ahead of the first
                // child that is shown.
                if (IsShown(child) && std::exchange(may_mislead, false))
                    Add({OutlineRow::Repeated, person, marriage, depth});
                Descend(child, depth + 1);
            }
        }
        // The mark covers just the path from the root to here, so the same person can be followed
        // again in another branch.
        above_.Set(person, false);
    }

    // The marriage fills the upper 32 bits and the child the lower: 2 and 5 give 8589934597. Pairs
    // stay distinct as long as a child's number fits 32 bits.
    static std::uint64_t Key(RecordNo marriage, RecordNo child) {
        return std::uint64_t{marriage} << 32 | child;
    }

    const FamilyFile& file_;
    const OutlineOptions& options_;
    std::vector<OutlineRow> rows_;
    std::unordered_map<RecordNo, Seen> people_;
    MarkSet above_;                             // those whose descendants are being listed
    std::unordered_set<std::uint64_t> listed_;  // children of couples, each under one marriage
    int duplicates_ = 0;
};

}  // namespace

std::optional<std::vector<OutlineRow>> Outline_CollectRows(const FamilyFile& file, RecordNo root,
                                                           const OutlineOptions& options) {
    return Collector(file, options).Collect(root);
}
