/*
 * Collects a person's descendants and their spouses into a lineage and prepares it for drawing, as
 * one page or as many. Builder works through a growing list of descendants, adding the families of
 * each, and takes the census once all boxes exist. The placing functions come after the boxes have
 * been measured; both reserve the same room for generation labels at the left and attach one label
 * to each row.
 */
#include "treeviews/descendant/progeny.h"

#include <algorithm>
#include <map>

#include "model/kin/family_links.h"
#include "platform/base/progress.h"
#include "treeviews/descendant/progeny_book.h"

namespace {

class Builder {
  public:
    Builder(const FamilyFile& file, const ProgenyScope& scope, Lineage& lineage)
        : file_(file), scope_(scope), lineage_(lineage) {}

    // One generation after the other, so that a couple is first met where it has most room below it.
    bool Build(RecordNo root) {
        // Boxes are linked by their addresses, so the lineage's nodes must stay where they are as
        // more are added.
        descendants_.push_back(&Add(root, 0, 0));
        // The list grows inside the loop, which is why it is walked by index.
        for (std::size_t i = 0; i < descendants_.size(); ++i) {
            WaitBox_CheckAbort();
            AddFamilies(*descendants_[i]);
            // Checked after each person's families, so the limit can be passed by one person's
            // additions. A build that stops here has neither census nor repeat numbers.
            if (std::ssize(lineage_.nodes) > ChartCensus::MostBoxes) return false;
        }
        LaidTree_TakeCensus(file_, lineage_);
        NumberRepeated();
        return true;
    }

  private:
    // From the root down, by the first box of each.
    void NumberRepeated() {
        std::map<int, int> numbers;  // by those of the census
        const auto number = [&](ChartPerson& who) {
            // Zero means not repeated and stays. Census numbers met in the order 7, 3, 7 become 1,
            // 2, 1.
            if (who.repeat)
                who.repeat =
                    numbers.try_emplace(who.repeat, static_cast<int>(numbers.size()) + 1).first->second;
        };
        for (TreeNode* person : descendants_) {
            number(person->who);
            for (TreeNode* spouse : person->spouses) number(spouse->who);
        }
    }

    TreeNode& Add(RecordNo individual, RecordNo marriage, int generation) {
        lineage_.descendants = std::max(lineage_.descendants, generation + 1);
        return lineage_.nodes.emplace_back(TreeNode{.who = {individual, marriage}, .generation = generation});
    }

    void AddFamilies(TreeNode& node) {
        const RecordNo person = node.who.individual;
        if (!scope_.line.GoesOnFrom(person) || Lineage_IsLoop(node)) return;
        const std::vector<RecordNo> marriages = Rec_GetMarriages(file_, person);
        for (auto marriage = marriages.begin(); marriage != marriages.end(); ++marriage) {
            const RecordNo spouse = Rec_GetSpouse(file_, person, *marriage);
            // A marriage listed twice counts only where it first appears.
            if (std::find(marriages.begin(), marriage, *marriage) != marriage) continue;
            if (spouse && !scope_.line.Has(spouse)) continue;
            // Children hang on the spouse's box, or on the person's own if no spouse is recorded.
            // The person is passed as well, because each child keeps the descendant it comes from.
            AddChildren(node,
                        spouse ? *node.spouses.emplace_back(&Add(spouse, *marriage, node.generation)) : node,
                        *marriage);
        }
    }

    void AddChildren(const TreeNode& from, TreeNode& parent, RecordNo marriage) {
        if (parent.generation + 1 >= scope_.generations ||
            (!scope_.duplicates && with_children_.Has(marriage)))
            return;
        // Without duplicates, a couple met again still shows the spouse, added before this call,
        // but no children.
        with_children_.Set(marriage, true);
        for (const RecordNo child : Rec_GetChildren(file_, marriage)) {
            if (!child || (!scope_.line.Has(child) && !scope_.line.siblings)) continue;
            const ParentLink link = Rec_GetParentLink(file_, child, Rec_FindParents(file_, marriage, child));
            if (link.father.left_out || link.mother.left_out) continue;
            descendants_.push_back(parent.children.emplace_back(&Add(child, 0, parent.generation + 1)));
            descendants_.back()->from = &from;
        }
    }

    const FamilyFile& file_;
    const ProgenyScope& scope_;
    Lineage& lineage_;
    std::vector<TreeNode*> descendants_;  // without the spouses
    MarkSet with_children_;               // marriages
};

// One for each row but the root's own, and none for rows that hold only continuation boxes.
std::vector<TreeLabel> LabelsOf(const TreeNode& root, Length label_room) {
    std::vector<TreeLabel> labels;
    if (!label_room) return labels;
    std::map<int, const TreeNode*> rows;
    Lineage_Walk(root, [&](const TreeNode& node) {
        if (IsContinuation(node.kind) || node.generation == 0) return;
        // The reference starts as null for a new row and is then replaced by the box with the
        // lowest column_row, so the label goes with the first box of its row.
        const TreeNode*& box = rows[node.generation];
        if (!box || node.column_row < box->column_row) box = &node;
    });
    for (const auto& [generation, box] : rows)
        labels.push_back({.box = box, .width = label_room - TreeLabelGap});
    return labels;
}

}  // namespace

bool DescLay_Build(const FamilyFile& file, RecordNo root, const ProgenyScope& scope, Lineage& lineage) {
    return Builder(file, scope, lineage).Build(root);
}

Length DescLay_LabelRoom(const Lineage& lineage, const LabelMeasurer& label) {
    Length room = 0;
    // Generation 0 has no label and is not measured. Without a measurer the room stays 0, and
    // LabelsOf then makes no labels.
    for (int generation = 1; label && generation < lineage.descendants; ++generation)
        room = std::max(room, label(generation, 0).width + TreeLabelGap);
    return room;
}

void DescLay_Place(LaidTree& tree, ProgenyStyle style, bool own_sizes, const LabelMeasurer& label) {
    TreeNode& root = tree.lineage->root();
    DescLay_PlaceBoxes(root, style, own_sizes);
    tree.pages = {{&root, LabelsOf(root, DescLay_LabelRoom(*tree.lineage, label))}};
}

bool DescLay_SplitIntoPages(LaidTree& tree, SinglePages pages, const LabelMeasurer& label) {
    const Length label_room = DescLay_LabelRoom(*tree.lineage, label);
    // `pages` is a copy, so the caller's page keeps its full room. With 10000 across and 1000 for
    // labels, a box wider than 9000 is refused.
    pages.room.x += label_room;
    pages.room.width -= label_room;
    // Without this a page for every child would be made before the verdict is known.
    if (std::ranges::any_of(tree.lineage->nodes, [&](const TreeNode& node) {
            return node.size.width > pages.room.width || node.size.height > pages.room.height;
        }))
        return false;
    // Cleared only after the check, so a refusal there leaves the former pages in place.
    tree.pages.clear();
    for (TreeNode* root : DescPage_Paginate(*tree.lineage, pages))
        tree.pages.push_back({root, LabelsOf(*root, label_room)});
    return !tree.pages.empty();
}
