// The repair of the links between individuals and marriages, from what both sides tell.
#include <algorithm>
#include <map>
#include <set>

#include "model/check/check_model.h"
#include "model/kin/link_lists.h"
#include "model/kin/raw_links.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "model/people/record_layout.h"
#include "platform/base/errors/error.h"
#include "platform/base/progress.h"

namespace {

// What individuals and marriages say of one another. A link that both name is settled; the others are mended.
class FamilyLinks {
  public:
    // `hurt`: whose own data are damaged.
    FamilyLinks(FamilyFile& of, std::set<RecordNo> hurt_people) : file(of), hurt(std::move(hurt_people)) {
        // Families come first: IsWronglyFree looks in `named`, which ReadFamily fills. The other
        // way round, no person with a wrong mark would be found.
        for (RecordNo n = 1; n < Aux_GetCount(file); ++n) {
            if (n % 64 == 0) WaitBox_CheckAbort();
            if (Mrg_IsMrg(file, n)) ReadFamily(n);
        }
        for (RecordNo n = 1; n < Ind_GetTableSize(file); ++n) {
            if (n % 64 == 0) WaitBox_CheckAbort();
            if (Ind_IsInUse(file, n) || IsWronglyFree(n)) ReadPerson(n);
        }
    }

    // Both calls of MendSide work on the lists in memory; only afterwards are the changed people
    // and families written. Each one is written in an Error_Try of its own, so that trouble with
    // one doesn't keep the others from being stored.
    void Mend() {
        MendSide(false);
        MendSide(true);
        for (const auto& [n, person] : people) {
            if (!person.changed) continue;
            Error_Try([&] {
                Links_SetMarriages(file, n, person.marriages);
                Links_SetParents(file, n, person.parents);
            });
        }
        for (const auto& [n, family] : families) {
            if (!family.changed) continue;
            Error_Try([&] {
                Links_SetHusband(file, n, family.partners[0]);
                Links_SetWife(file, n, family.partners[1]);
                Links_SetChildren(file, n, family.children);
            });
        }
    }

  private:
    struct Person {
        std::vector<RecordNo> marriages;
        std::vector<ParentLink> parents;
        bool changed = false;
    };
    // `partners` has two fixed places, husband and then wife, with 0 for nobody. It must never be
    // shortened, as `children` is, or a wife would slide into the husband's place.
    struct Family {
        std::vector<RecordNo> partners, children;
        std::set<RecordNo> doubtful;
        bool changed = false;
    };
    // A link that only one of its two sides names.
    struct Edge {
        RecordNo person, family;
    };

    // Twice the same, or nothing: once is enough.
    template <class T, class Key>
    static bool Tidy(std::vector<T>& list, Key key) {
        // The first of equal entries stays and the order is kept: 5, 0, 7, 5 becomes 5, 7. True
        // tells the caller that something was dropped and the list has to be written.
        const std::size_t before = list.size();
        std::set<RecordNo> seen;
        std::erase_if(list, [&](const T& entry) { return !key(entry) || !seen.insert(key(entry)).second; });
        return list.size() != before;
    }

    // The mark of a free record, on somebody whose data and families are all there.
    bool IsWronglyFree(RecordNo n) {
        // A record with no flag but the mark is taken as really free. Otherwise a family must name
        // the person and the person must name that same family: if family 20 lists him, 20 has to
        // be among his marriages or his parents' families.
        const std::uint16_t flags = Load16(Ind_Get(file, n) + IndFlagsOffset);
        if (flags == IndDeletedFlag || !named.contains(n)) return false;
        bool named_back = false;
        Error_Try([&] {
            std::vector<ParentLink> parents;
            std::vector<RecordNo> marriages;
            Links_Read(file, n, parents, marriages);
            for (const ParentLink& link : parents) marriages.push_back(link.marriage);
            named_back =
                std::ranges::any_of(marriages, [&](RecordNo family) { return named[n].contains(family); });
        });
        // Written to the file at once and not with the other repairs.
        if (named_back)
            Store16(Ind_GetForWrite(file, n) + IndFlagsOffset,
                    static_cast<std::uint16_t>(flags & ~IndDeletedFlag));
        return named_back;
    }

    void ReadFamily(RecordNo n) {
        Family family;
        // A family that can't be read stays out of `families`. MendSide then treats it as one that
        // doesn't exist and takes it from the people who name it.
        if (!Error_Try([&] {
                family.partners = {Rec_GetHusband(file, n), Rec_GetWife(file, n)};
                family.children = Raw_Children(file, n);
            }))
            return;
        // What stands behind a gap counts only when the child says so too.
        const auto gap = std::ranges::find(family.children, RecordNo{0});
        // Must come before Tidy, which closes the gaps. With children 3, 0, 8 the 8 is doubtful,
        // while the list itself becomes 3, 8.
        family.doubtful.insert(gap, family.children.end());
        family.changed = Tidy(family.children, [](RecordNo child) { return child; });
        // Nobody is married to himself: the second place is emptied, so he stays as the husband.
        if (family.partners[0] && family.partners[0] == family.partners[1]) {
            family.partners[1] = 0;
            family.changed = true;
        }
        for (const auto* list : {&family.partners, &family.children})
            for (const RecordNo who : *list) named[who].insert(n);
        families.emplace(n, std::move(family));
    }

    void ReadPerson(RecordNo n) {
        Person person;
        if (!Error_Try([&] {
                person.marriages = Raw_Marriages(file, n);
                person.parents = Rec_GetParentLinks(file, n);
            }))
            return;
        person.changed = Tidy(person.marriages, [](RecordNo marriage) { return marriage; });
        // The |= makes sure that the parents are tidied even when the marriages have already
        // changed.
        person.changed |= Tidy(person.parents, [](const ParentLink& link) { return link.marriage; });
        for (ParentLink& link : person.parents) {
            for (ParentSide* side : {&link.father, &link.mother}) {
                // The same upper limit as in the test of the links. The link to the family stays;
                // only what it says of the parent is given up.
                if (side->parentage <= 6) continue;
                side->parentage = ParentageNone;
                person.changed = true;
            }
        }
        people.emplace(n, std::move(person));
    }

    static bool Has(const std::vector<RecordNo>& list, RecordNo n) {
        return std::ranges::find(list, n) != list.end();
    }
    std::vector<RecordNo>& Members(Family& family, bool children) const {
        return children ? family.children : family.partners;
    }
    static bool Names(const Person& person, RecordNo family, bool as_child) {
        return as_child
                   ? std::ranges::find(person.parents, family, &ParentLink::marriage) != person.parents.end()
                   : Has(person.marriages, family);
    }
    // `to` 0 takes the family out.
    static void Replace(Person& person, RecordNo from, RecordNo to, bool as_child) {
        // As a child, only the family's number in the link is exchanged, so the parentages stay
        // with it. With `to` 0 the entry disappears from the list.
        person.changed = true;
        if (as_child) {
            for (ParentLink& link : person.parents)
                if (link.marriage == from) link.marriage = to;
            std::erase_if(person.parents, [](const ParentLink& link) { return !link.marriage; });
        } else {
            std::ranges::replace(person.marriages, from, to);
            std::erase(person.marriages, RecordNo{0});
        }
    }
    // A partner who is taken out leaves a 0 in his place, and a replacement gets the same place.
    // Only the children close up.
    void Replace(Family& family, RecordNo from, RecordNo to, bool children) const {
        family.changed = true;
        std::ranges::replace(Members(family, children), from, to);
        std::erase(family.children, RecordNo{0});
    }

    // Either the links to partners or those to children.
    void MendSide(bool children) {
        // First the one-sided links are collected, then those that explain one another are paired
        // off, and what is left is completed or dropped.
        std::vector<Edge> up, down;  // named only by the person, only by the family
        for (const auto& [n, person] : people) {
            const auto look = [&](RecordNo family) {
                const auto found = families.find(family);
                if (found == families.end() || !Has(Members(found->second, children), n))
                    up.push_back({n, family});
            };
            if (children)
                for (const ParentLink& link : person.parents) look(link.marriage);
            else
                for (const RecordNo family : person.marriages) look(family);
        }
        for (auto& [n, family] : families) {
            // Drops doubtful children who don't confirm the family, before `down` is filled, or
            // they would be offered to the people as links to complete. `changed` is already set:
            // there are doubtful ones only after a 0, and Tidy has removed that.
            if (children) {
                std::erase_if(family.children, [&, at = n](RecordNo who) {
                    const auto found = people.find(who);
                    return family.doubtful.contains(who) &&
                           (found == people.end() || !Names(found->second, at, true));
                });
            }
            for (const RecordNo who : Members(family, children)) {
                const auto found = people.find(who);
                if (who && (found == people.end() || !Names(found->second, n, children)))
                    down.push_back({who, n});
            }
        }
        // A family that names a wrong person while another one names it: the family's link is the damaged
        // one. A person who names a wrong family while another one names him: his is. In this order, since a
        // damaged number hits a person far more often than a family.
        const auto pair = [&](RecordNo Edge::*same, auto mend) {
            // Each link in `up` uses up at most one in `down`, and both are then settled. Say that
            // 13 names family 20, which names 31 instead, and 31 doesn't name 20: the first call
            // puts 13 in the place of 31. Say that 13 names family 20, but only family 26 names
            // him: the second call turns his 20 into 26.
            std::erase_if(up, [&](const Edge& a) {
                const auto b = std::ranges::find(down, a.*same, same);
                if (b == down.end()) return false;
                mend(a, *b);
                down.erase(b);
                return true;
            });
        };
        pair(&Edge::family, [&](const Edge& a, const Edge& b) {
            if (families.contains(a.family)) Replace(families[a.family], b.person, a.person, children);
        });
        pair(&Edge::person,
             [&](const Edge& a, const Edge& b) { Replace(people[a.person], a.family, b.family, children); });
        // Only the person tells of these. The family takes him in if it exists and has room;
        // otherwise he loses the link.
        for (const Edge& edge : up) {
            const auto family = families.find(edge.family);
            if (family != families.end() && Join(family->second, edge.person, children)) continue;
            Replace(people[edge.person], edge.family, 0, children);
        }
        for (const Edge& edge : down) {
            const auto person = people.find(edge.person);
            if (person == people.end()) {
                Replace(families[edge.family], edge.person, 0, children);
                continue;
            }
            // Looked up anew for each link, as this loop adds parents itself. If two families
            // claim a child without parents, the first becomes the natural one. The second loses
            // the child, unless the child's own data are damaged: then it is added with
            // ParentageNone.
            const bool has_parents = !person->second.parents.empty();
            if (children && has_parents && !hurt.contains(edge.person)) {
                // He and his parents know of one another: that he is a child here too, is the damage.
                Replace(families[edge.family], edge.person, 0, children);
                continue;
            }
            person->second.changed = true;
            if (children) {
                // Nobody is born twice: what a further family is to him, isn't known any more.
                const ParentSide side{has_parents ? ParentageNone : ParentageNatural};
                person->second.parents.push_back({edge.family, side, side});
            } else {
                person->second.marriages.push_back(edge.family);
            }
        }
    }

    bool Join(Family& family, RecordNo who, bool as_child) const {
        if (as_child) {
            family.children.push_back(who);
        } else {
            // A woman is tried in the wife's place first, anybody else in the husband's. If that
            // is taken, the other one will do; with both taken the answer is false and the family
            // stays as it is.
            const int own_place = Ind_GetSex(file, who) == SexFemale;
            const int place = family.partners[own_place] ? 1 - own_place : own_place;
            if (family.partners[place]) return false;
            family.partners[place] = who;
        }
        return family.changed = true;
    }

    FamilyFile& file;
    const std::set<RecordNo> hurt;
    // Both maps run in ascending order of number, so the same damage is mended in the same way
    // each time.
    std::map<RecordNo, Person> people;
    std::map<RecordNo, Family> families;
    std::map<RecordNo, std::set<RecordNo>> named;  // individuals, and the families that name them
};

}  // namespace

void Check_MendLinks(CheckContext& context) {
    if (!context.fix) return;
    // First of all, marriages and attachments are recognised by those who name them.
    for (RecordNo n = 1; n < Ind_GetTableSize(context.file); ++n) {
        if (!Ind_IsInUse(context.file, n)) continue;
        // The results aren't used. The calls must precede FamilyLinks, whose constructor takes in
        // only records that Mrg_IsMrg accepts.
        Check_Subject(context, CheckSubject::Individual, n, [&] {
            for (const RecordNo marriage : Raw_Marriages(context.file, n))
                Aux_CheckRef(context, marriage, AUX_MRG, 10100);
            for (const ParentLink& link : Rec_GetParentLinks(context.file, n))
                Aux_CheckRef(context, link.marriage, AUX_MRG, 10070);
            for (const RecordNo attachment : Raw_Attchs(context.file, IndRef(n)))
                Aux_CheckRef(context, attachment, AUX_ATTCH, 10090);
        });
    }
    // Collected after the loop above, so that its findings count as well. Any finding about an
    // individual marks him as hurt, whatever was wrong.
    std::set<RecordNo> hurt;
    for (const CheckFinding& finding : context.report.findings)
        if (finding.subject == CheckSubject::Individual) hurt.insert(static_cast<RecordNo>(finding.number));
    FamilyLinks(*context.fix, std::move(hurt)).Mend();
    // Comes after the links, since mending those can bring a wrongly freed person back into use,
    // and only the lists of people in use are read there.
    Check_MendAttachments(*context.fix);
}
