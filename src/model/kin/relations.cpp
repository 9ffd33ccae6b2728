#include "model/kin/relations.h"

#include <algorithm>
#include <deque>
#include <optional>
#include <set>
#include <tuple>

#include "model/kin/family_graph.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "storage/pages/undo.h"
#include "texts/model.h"

namespace {

constexpr int many_generations = 254;  // from there on, lines may be endless

// The end of an ancestor line. Without partners of the marriage nobody stands there, only the marriage.
struct Ascent {
    RecordNo person = 0;
    RecordNo marriage = 0;   // only without a person
    RecordNo via = 0;        // the child through whom the line came up
    std::uint32_t line = 0;  // from that child down, see Search::lines_
    bool natural = true;
};

// A relation as it is found. Marriages of the same class are worded alike.
struct Found {
    Relation relation;
    int marriage_class = 0;
    std::uint32_t line = 0;  // up to the common ancestor, see Search::lines_
    std::uint32_t next = 0;  // of the same person; 0 at the end
};

int Distance(const Relation& relation) { return relation.up + relation.down; }
bool IsSpouse(const Relation& relation) {
    return relation.kind == RelationKind::RelativeOfSpouse && Distance(relation) == 0;
}

bool IsChild(const Relation& relation) { return relation.up == 0 && relation.down == 1; }

// What comes first for a person, and is the closest.
auto Rank(const Relation& relation) {
    const int kind = relation.kind == RelationKind::Blood ? 0
                     : IsSpouse(relation)                 ? 1
                                                          : 1 + static_cast<int>(relation.kind);
    return std::tuple(kind, Distance(relation), relation.not_natural, relation.half);
}

class Search {
  public:
    Search(const FamilyFile& file, RecordNo root, const RelationOptions& options)
        : file_(file),
          root_(root),
          options_(options),
          graph_(file),
          first_(Ind_GetTableSize(file)),
          in_line_(first_.size()),
          found_(1),
          lines_(1) {}

    std::vector<Relation> Run() {
        AddBloodRelatives(root_, RelationKind::Blood, 0, 0);
        const std::size_t end_of_blood = found_.size();
        for (std::size_t i = 1; i < end_of_blood; ++i)
            if (found_[i].relation.down == 0) in_line_[found_[i].relation.individual] = true;
        for (std::size_t i = 1; i < end_of_blood; ++i) AddSpousesOf(found_[i].relation);
        const std::span<const RecordNo> marriages = graph_.MarriagesOf(root_);
        for (auto marriage = marriages.rbegin(); marriage != marriages.rend(); ++marriage) {
            const RecordNo spouse = PartnerOf(root_, *marriage);
            if (!spouse) continue;
            AddBloodRelatives(spouse, RelationKind::RelativeOfSpouse, *marriage, ClassOf(*marriage, spouse));
        }
        return Collect();
    }

  private:
    RecordNo PartnerOf(RecordNo person, RecordNo marriage) {
        const FamilyGraph::Family family = graph_.FamilyOf(marriage);
        return family.husband == person ? family.wife : family.husband;
    }

    int ClassOf(RecordNo marriage, RecordNo partner) const {
        if (options_.closest_only) return 0;
        const int kind = Mrg_GetKind(file_, marriage);
        const int kind_class = kind == MarriagePartners ? 1 : kind == MarriageFriends ? 2 : 0;
        return kind_class | Kin_StatusClass(file_, marriage) << 2 | Ind_GetSex(file_, partner) << 3;
    }

    bool Counts(const ParentSide& side) const {
        return !side.left_out && (!options_.natural_only || side.parentage == ParentageNatural);
    }

    const ParentLink* LinkOf(RecordNo child, RecordNo marriage) {
        for (const ParentLink& link : graph_.ParentsOf(child)) {
            if (link.marriage == marriage) return &link;
        }
        return nullptr;
    }

    // Whom both lines pass.
    std::uint32_t InCommon(std::uint32_t a, std::uint32_t b) const {
        while (a != b) (a > b ? a : b) = lines_[std::max(a, b)].below;
        return a;
    }
    bool IsOnLine(RecordNo person, std::uint32_t line) const {
        if (!first_[person]) return false;  // all who are on it are known
        while (line && lines_[line].person != person) line = lines_[line].below;
        return line != 0;
    }

    // Of each loop at least one.
    bool IsOwnAncestor(RecordNo person) {
        if (!own_ancestors_) {
            std::vector<RecordNo> people;
            for (RecordNo n = 1; n < first_.size(); ++n)
                if (Ind_IsInUse(file_, n)) people.push_back(n);
            own_ancestors_ = Kin_FindOwnAncestors(file_, people);
        }
        return own_ancestors_->contains(person);
    }

    // The lines above somebody, one list for each generation. Somebody whom several lines reach in one
    // generation is followed once, so married cousins don't double the work.
    std::vector<std::vector<Ascent>> Ascend(RecordNo start) {
        std::vector<std::vector<Ascent>> generations{{{start}}};
        std::vector<std::uint32_t> place(Ind_GetTableSize(file_));  // in `people`, from 1
        std::vector<Ascent> people;
        while (true) {
            people.clear();
            for (const Ascent& ascent : generations.back()) {
                if (!ascent.person) continue;
                std::uint32_t& known = place[ascent.person];
                if (known) {
                    Ascent& same = people[known - 1];
                    same.natural |= ascent.natural;
                    same.line = InCommon(same.line, ascent.line);
                } else {
                    people.push_back(ascent);
                    known = static_cast<std::uint32_t>(people.size());
                }
            }
            std::vector<Ascent> above;
            for (Ascent& person : people) {
                if (generations.size() >= many_generations && IsOwnAncestor(person.person))
                    Error(ErrorAncestorLoop);
                place[person.person] = 0;
                lines_.push_back({person.person, person.line});
                person.line = static_cast<std::uint32_t>(lines_.size() - 1);
                for (const ParentLink& link : graph_.ParentsOf(person.person))
                    AddParents(person, link, above);
            }
            if (above.empty()) return generations;
            generations.push_back(std::move(above));
        }
    }

    void AddParents(const Ascent& child, const ParentLink& link, std::vector<Ascent>& above) {
        const FamilyGraph::Family family = graph_.FamilyOf(link.marriage);
        const auto add = [&](RecordNo parent, const ParentSide& side) {
            if (!parent || !Counts(side)) return;
            above.push_back(
                {parent, 0, child.person, child.line, child.natural && side.parentage == ParentageNatural});
        };
        add(family.husband, link.father);
        add(family.wife, link.mother);
        if (!family.husband && !family.wife && family.children.size() > 1) {
            above.push_back({0, link.marriage, child.person, child.line, child.natural});
        }
    }

    // Blood relatives of the root or of its spouse, the nearest first, so that what is found first is the
    // closest.
    void AddBloodRelatives(RecordNo start, RelationKind kind, RecordNo marriage, int marriage_class) {
        const std::vector<std::vector<Ascent>> generations = Ascend(start);
        std::vector<std::uint32_t> now, next;
        for (std::size_t distance = 0; distance < generations.size() || !now.empty(); ++distance) {
            if (distance < generations.size()) {
                Found found{{0, kind, static_cast<int>(distance), 0, false, false, marriage, 0},
                            marriage_class};
                for (const Ascent& ascent : generations[distance]) {
                    found.relation.individual = found.relation.ancestor = ascent.person;
                    found.relation.not_natural = !ascent.natural;
                    found.line = ascent.line;
                    if (ascent.person) Add(found);
                    Descend(found, ascent, next);
                }
            }
            for (const std::uint32_t i : now) {
                const Found found = found_[i];
                Descend(found, {found.relation.individual}, next);
            }
            now.swap(next);
            next.clear();
        }
    }

    void Descend(const Found& from, const Ascent& top, std::vector<std::uint32_t>& next) {
        if (!top.person) {
            for (const RecordNo child : graph_.FamilyOf(top.marriage).children) {
                if (LinkOf(child, top.marriage)) DescendTo(child, from, top, true, next);
            }
            return;
        }
        for (const RecordNo marriage : graph_.MarriagesOf(top.person)) {
            const FamilyGraph::Family family = graph_.FamilyOf(marriage);
            const bool is_husband = family.husband == top.person;
            if (!is_husband && family.wife != top.person) continue;
            for (const RecordNo child : family.children) {
                if (IsKnown(child, from)) continue;
                const ParentLink* link = LinkOf(child, marriage);
                if (!link) continue;
                const ParentSide& side = is_husband ? link->father : link->mother;
                if (!Counts(side)) continue;
                DescendTo(child, from, top, side.parentage == ParentageNatural, next);
            }
        }
    }

    void DescendTo(RecordNo child, const Found& from, const Ascent& top, bool natural,
                   std::vector<std::uint32_t>& next) {
        // Who comes up through his father and down through him again would be his own father's cousin.
        if (IsOnLine(child, from.line)) return;
        Found found = from;
        found.next = 0;
        found.relation.individual = child;
        if (++found.relation.down >= many_generations && IsOwnAncestor(child)) Error(ErrorDescendantLoop);
        if (top.via) found.relation.half = IsHalf(child, top.via);
        found.relation.not_natural |= !natural;
        if (const std::uint32_t added = Add(found)) next.push_back(added);
    }

    // With one relation for each person, most children are known already by a closer one.
    bool IsKnown(RecordNo child, const Found& parent) const {
        if (!options_.closest_only) return false;
        for (std::uint32_t i = first_[child]; i; i = found_[i].next) {
            const Relation& known = found_[i].relation;
            if (known.kind == RelationKind::Blood && parent.relation.kind != RelationKind::Blood) return true;
            if (known.kind == parent.relation.kind && Distance(known) <= Distance(parent.relation))
                return true;
        }
        return false;
    }

    // Siblings, or half-siblings? Whole ones have two parents in common, or the only one that is known.
    bool IsHalf(RecordNo a, RecordNo b) {
        RecordNo shared = 0;
        for (const ParentLink& of_a : graph_.ParentsOf(a)) {
            const FamilyGraph::Family family_a = graph_.FamilyOf(of_a.marriage);
            const bool father_a = Counts(of_a.father), mother_a = Counts(of_a.mother);
            for (const ParentLink& of_b : graph_.ParentsOf(b)) {
                const FamilyGraph::Family family_b = graph_.FamilyOf(of_b.marriage);
                const bool father_b = Counts(of_b.father), mother_b = Counts(of_b.mother);
                if (of_a.marriage == of_b.marriage) {
                    if (!family_a.husband && !family_a.wife) return false;
                    if (!family_a.husband && mother_a && mother_b) return false;
                    if (!family_a.wife && father_a && father_b) return false;
                }
                for (const RecordNo parent :
                     {father_a ? family_a.husband : 0, mother_a ? family_a.wife : 0}) {
                    const bool is_shared = parent && ((father_b && parent == family_b.husband) ||
                                                      (mother_b && parent == family_b.wife));
                    if (!is_shared) continue;
                    if (shared && shared != parent) return false;
                    shared = parent;
                }
            }
        }
        return true;
    }

    void AddSpousesOf(const Relation& relative) {
        const Relation relation = relative;  // the list may move
        if (relation.individual == root_) return;
        for (const RecordNo marriage : graph_.MarriagesOf(relation.individual)) {
            const RecordNo spouse = PartnerOf(relation.individual, marriage);
            if (!spouse || AreParentsInLine(relation.individual, spouse)) continue;
            Found found{relation, ClassOf(marriage, relation.individual)};
            found.relation.individual = spouse;
            found.relation.kind = RelationKind::SpouseOfRelative;
            found.relation.marriage = marriage;
            Add(found);
        }
    }

    // The grandfather's wife is the grandmother, unless they married when each had grandchildren.
    bool AreParentsInLine(RecordNo relative, RecordNo spouse) const {
        if (!in_line_[relative] || !in_line_[spouse]) return false;
        const auto is_child_of_both = [&](RecordNo child) {
            return in_line_[child] &&
                   std::ranges::any_of(graph_.ParentsOf(child), [&](const ParentLink& link) {
                       const FamilyGraph::Family family = graph_.FamilyOf(link.marriage);
                       return (family.husband == spouse && Counts(link.father)) ||
                              (family.wife == spouse && Counts(link.mother));
                   });
        };
        return std::ranges::any_of(graph_.MarriagesOf(relative), [&](RecordNo marriage) {
            return std::ranges::any_of(graph_.FamilyOf(marriage).children, is_child_of_both);
        });
    }

    // Returns where the relation stands now, 0 when it was known, or another one tells the same.
    std::uint32_t Add(const Found& found) {
        const Relation& relation = found.relation;
        if (relation.individual == root_ && (relation.kind != RelationKind::Blood || Distance(relation) != 0))
            return 0;
        // Relatives are found kind by kind and by their distance, give or take one, and the last one found
        // comes first: what could say the same is met at once. Only the relatives of a second spouse begin
        // again with the nearest.
        const bool nearest_first =
            relation.kind != RelationKind::RelativeOfSpouse || graph_.MarriagesOf(root_).size() == 1;
        for (std::uint32_t i = first_[relation.individual]; i; i = found_[i].next) {
            Found& known = found_[i];
            if (known.relation.kind != relation.kind) {
                // The root's own child isn't its spouse's as well.
                const bool step_child = IsChild(relation) && relation.kind == RelationKind::RelativeOfSpouse;
                if (!options_.closest_only && !step_child) break;
                if (known.relation.kind == RelationKind::Blood &&
                    (options_.closest_only || (step_child && IsChild(known.relation))))
                    return 0;
                continue;
            }
            if (options_.closest_only) {
                if (Rank(relation) >= Rank(known.relation)) return 0;
                const bool nearer = Distance(relation) < Distance(known.relation);
                known = {relation, found.marriage_class, found.line, known.next};
                return nearer ? i : 0;
            }
            if (nearest_first && Distance(known.relation) < Distance(relation) - 1) break;
            if (known.marriage_class == found.marriage_class && SaysTheSame(known.relation, relation)) {
                known.relation.not_natural &= relation.not_natural;
                if (known.relation.up == relation.up) known.line = InCommon(known.line, found.line);
                return 0;
            }
        }
        found_.push_back(found);
        const auto added = static_cast<std::uint32_t>(found_.size() - 1);
        found_.back().next = first_[relation.individual];
        first_[relation.individual] = added;
        if (added % 4096 == 0) WaitBox(added, std::max(added, Ind_GetCount(file_)));
        return added;
    }

    // A cousin once removed is one in both directions.
    static bool SaysTheSame(const Relation& a, const Relation& b) {
        if (a.half != b.half) return false;
        return (a.up == b.up && a.down == b.down) ||
               (a.up == b.down && a.down == b.up && std::min(a.up, a.down) >= 2);
    }

    bool IsWithinLimits(const Relation& relation) const {
        const auto within = [](int limit, int value) { return !limit || value < limit; };
        return within(options_.ancestors, relation.up - relation.down) &&
               within(options_.descendants, relation.down - relation.up) &&
               within(options_.cousins, std::min(relation.up, relation.down));
    }

    std::vector<Relation> Collect() const {
        std::vector<Relation> all;
        all.reserve(found_.size());
        std::vector<Relation> of_one;
        for (const std::uint32_t first : first_) {
            of_one.clear();
            for (std::uint32_t i = first; i; i = found_[i].next) of_one.push_back(found_[i].relation);
            // The last one found comes first: from its end the list is nearly in order.
            const std::size_t begin = all.size();
            for (auto relation = of_one.rbegin(); relation != of_one.rend(); ++relation) {
                std::size_t place = all.size();
                while (place > begin && Rank(all[place - 1]) >= Rank(*relation)) --place;
                all.insert(all.begin() + static_cast<std::ptrdiff_t>(place), *relation);
            }
            if (options_.closest_only && all.size() > begin) all.resize(begin + 1);
        }
        std::erase_if(all, [&](const Relation& relation) { return !IsWithinLimits(relation); });
        return all;
    }

    const FamilyFile& file_;
    const RecordNo root_;
    const RelationOptions options_;
    const FamilyGraph graph_;
    std::vector<std::uint32_t> first_;  // of each individual's relations
    std::vector<bool> in_line_;         // the root and its ancestors
    std::deque<Found> found_;           // from 1; millions where cousins marry
    // Lines up as trees: who is passed last, and the number of the line below, which is always a lower one.
    // Where several lines of one length lead to somebody, those whom all of them pass. 0 is the empty line.
    struct Line {
        RecordNo person = 0;
        std::uint32_t below = 0;
    };
    std::vector<Line> lines_;
    std::optional<std::set<RecordNo>> own_ancestors_;  // once somebody asked
};

}  // namespace

std::span<const Relation> Kin_FindRelation(const Relations& relations, RecordNo individual) {
    return std::ranges::equal_range(relations.all, individual, {}, &Relation::individual);
}

bool Kin_StatusClass(const FamilyFile& file, RecordNo marriage) {
    const int status = Mrg_GetStatus(file, marriage);
    return status == StatusAnnulled || status == StatusDivorced;
}

Relations Kin_BuildRelations(FamilyFile& file, RecordNo root, const RelationOptions& options) {
    Cache_ClearMarks(file);
    if (!Ind_IsInUse(file, root)) return {};
    const WaitBoxScope progress(Text::Relating);
    WaitBox_SetRange(0, 100);
    std::vector<Relation> all = Search(file, root, options).Run();
    for (const Relation& relation : all) file.marks.Set(relation.individual, true);
    return {std::move(all)};
}
