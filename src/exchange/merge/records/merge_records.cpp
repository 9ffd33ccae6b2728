/*
 * Merges one individual into another, with the tests kept apart from the changes. The const
 * functions find shared marriages, conflicting ties and limits that would be exceeded, and leave
 * the file as it is. Merge_Individuals clears the ties that give way, merges shared marriages,
 * joins the contents, moves the other marriages and the parent families, folds half families into
 * fuller ones and then deletes the individual. Two members outlast a call: survivors_ maps merged
 * numbers to their successors, and dropped_ holds the refused ties by birth from which
 * ListDroppedTies makes its list.
 */
#include "exchange/merge/records/merge_records.h"

#include <algorithm>
#include <array>
#include <functional>
#include <set>

#include "exchange/merge/records/hand_over.h"
#include "exchange/merge/records/merge_contents.h"
#include "model/facts/facts.h"
#include "model/kin/family_ops.h"
#include "model/names/record_names.h"
#include "model/people/attachment_list.h"
#include "model/people/individual_ids.h"
#include "model/people/marriage.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/direction.h"
#include "storage/file/switches.h"
#include "storage/records/ind_record.h"
#include "texts/exchange.h"

namespace {

constexpr std::size_t kMostLinks = 99;
constexpr int kMostObjects = 16009;

ParentSide& SideOf(ParentLink& link, bool father) { return father ? link.father : link.mother; }
RecordNo ParentOf(const FamilyFile& file, RecordNo marriage, bool father) {
    return (father ? Rec_GetHusband : Rec_GetWife)(file, marriage);
}
RecordNo NaturalParentOf(const FamilyFile& file, RecordNo child, bool father) {
    return (father ? Rec_GetNaturalFather : Rec_GetNaturalMother)(file, child);
}
ParentLink LinkOf(const FamilyFile& file, RecordNo child, RecordNo marriage) {
    // Positions count from 1, and 0 means that the child isn't in the family; the answer is then a
    // link that tells nothing.
    const int position = Rec_FindParents(file, marriage, child);
    return position ? Rec_GetParentLink(file, child, position) : ParentLink{marriage, {}, {}};
}

std::size_t CountDistinct(const std::vector<RecordNo>& a, const std::vector<RecordNo>& b) {
    std::set<RecordNo> all(a.begin(), a.end());
    all.insert(b.begin(), b.end());
    return all.size();
}
std::vector<RecordNo> ParentFamilies(const FamilyFile& file, RecordNo child) {
    std::vector<RecordNo> families;
    for (const ParentLink& link : Rec_GetParentLinks(file, child)) families.push_back(link.marriage);
    return families;
}

// Gives a child of the family a tie that it brings along, where its own is unknown. False when that would
// make a second parent by birth: the tie stays unknown then.
bool OfferTie(FamilyFile& file, RecordNo child, RecordNo marriage, bool father, const ParentSide& tie) {
    ParentLink link = LinkOf(file, child, marriage);
    if (SideOf(link, father).parentage != ParentageNone) return true;
    const RecordNo natural = NaturalParentOf(file, child, father);
    // The same natural parent in another family is no conflict: a child can be 5's by birth in two
    // marriages of 5, but not 5's and 6's on the same side.
    if (tie.parentage == ParentageNatural && natural && natural != ParentOf(file, marriage, father))
        return false;
    SideOf(link, father) = tie;
    const int position = Rec_FindParents(file, marriage, child);
    Rec_SetParentLink(file, child, position, link);
    Rec_SyncParentLinks(file, child, position, father);
    return true;
}

// Makes room for the tie that is offered next.
void ForgetTie(FamilyFile& file, RecordNo child, RecordNo parent) {
    int position = 0;
    // Clears the tie in each family of the child where the parent stands, since OfferTie would
    // leave a known one as it is.
    for (ParentLink link : Rec_GetParentLinks(file, child)) {
        for (const bool father : {true, false})
            if (ParentOf(file, link.marriage, father) == parent)
                SideOf(link, father).parentage = ParentageNone;
        Rec_SetParentLink(file, child, ++position, link);
    }
}

// The child joins the family unless it belongs to it. A tie that it has to one of the parents already holds.
// Answers the parents to whom it couldn't stay a child by birth.
std::vector<RecordNo> JoinFamily(FamilyFile& file, RecordNo child, ParentLink link, int place) {
    if (!Rec_FindParents(file, link.marriage, child)) {
        ParentLink known = link;
        for (const bool father : {true, false}) {
            const RecordNo parent = ParentOf(file, link.marriage, father);
            // The child enters with the ties that it has to these parents elsewhere; those of
            // `link` are offered below and fill only what is unknown.
            SideOf(known, father).parentage =
                static_cast<std::uint8_t>(parent ? Rec_ParentageTo(file, child, parent) : 0);
        }
        Rec_AddChild(file, child, known, place);
    }
    // This can contain 0: a tie by birth to a missing parent is refused, too, when the child has a
    // natural one on that side.
    std::vector<RecordNo> refused;
    for (const bool father : {true, false})
        if (!OfferTie(file, child, link.marriage, father, SideOf(link, father)))
            refused.push_back(ParentOf(file, link.marriage, father));
    return refused;
}

void MoveMarriages(FamilyFile& file, RecordNo gone, RecordNo survivor) {
    // Read before anything moves, and as a record number: the survivor's own choice if it has
    // marriages, else the other's. Its position is looked up at the end, when the list is
    // complete.
    const RecordNo preferred =
        Rec_GetPrefMarriage(file, Rec_GetMarriageCount(file, survivor) ? survivor : gone);
    for (const RecordNo marriage : Rec_GetMarriages(file, gone)) {
        const bool as_husband = Rec_GetHusband(file, marriage) == gone;
        std::vector<std::pair<RecordNo, ParentLink>> ties;
        for (const RecordNo child : Rec_GetChildren(file, marriage))
            ties.emplace_back(child, LinkOf(file, child, marriage));
        Rec_RemoveMarriage(file, gone, marriage);
        // This gives the children the tie that they have to the survivor elsewhere, be it an unknown one.
        Rec_AddMarriage(file, survivor, marriage, as_husband);
        for (auto& [child, link] : ties)
            OfferTie(file, child, marriage, as_husband, SideOf(link, as_husband));
    }
    if (preferred) Ind_SetNumber(file, survivor, IND_PREF_MRG, Rec_FindMarriage(file, preferred, survivor));
}

bool SaysNothing(const FamilyFile& file, RecordNo marriage) {
    return !Mrg_HasData(file, marriage) && !Fact_Count(file, MrgRef(marriage), MRG_DATE_0) &&
           !Rec_HasNote(file, MrgRef(marriage)) && !Rec_GetScrapbookCount(file, MrgRef(marriage));
}

bool NeedsChoice(const FamilyFile& file, RecordNo gone, RecordNo survivor) {
    return std::ranges::any_of(Merge_Differences(file, MrgRef(gone), MrgRef(survivor)).list,
                               &Difference::IsChoice);
}

// Is each child's missing parent here the one by birth? Whose stepmother isn't known has another mother.
bool LacksOnlyNaturalParents(const FamilyFile& file, RecordNo family) {
    return std::ranges::all_of(Rec_GetChildren(file, family), [&](RecordNo child) {
        ParentLink link = LinkOf(file, child, family);
        // The comparison relies on the numeric order of the parentages: where a parent is missing,
        // a tie beyond ParentageNatural rules the family out.
        return std::ranges::all_of(std::array{true, false}, [&](bool father) {
            return ParentOf(file, family, father) || SideOf(link, father).parentage <= ParentageNatural;
        });
    });
}

}  // namespace

PairList Merge_FindSharedSpouses(const FamilyFile& file, RecordNo gone, RecordNo survivor) {
    PairList pairs;
    std::vector<RecordNo> others = Rec_GetMarriages(file, gone), own = Rec_GetMarriages(file, survivor);
    // The first pass pairs marriages without differences, the second pairs the rest by spouse
    // alone. Take one couple with own marriages 1 and 2 and others 3 and 4, where only 3 is like
    // 2: 3 goes with 2, then 4 with 1. The second pass alone would pair 3 with 1.
    for (const bool only_alike : {true, false}) {
        if (only_alike && others.size() + own.size() <= 2) continue;  // nothing to choose from
        std::erase_if(others, [&](RecordNo other) {
            const auto twin = std::ranges::find_if(own, [&](RecordNo one) {
                return Rec_GetSpouse(file, survivor, one) == Rec_GetSpouse(file, gone, other) &&
                       (!only_alike || Merge_Differences(file, MrgRef(other), MrgRef(one)).list.empty());
            });
            if (twin == own.end()) return false;
            pairs.push_back({*twin, other});
            own.erase(twin);
            return true;
        });
    }
    return pairs;
}

std::vector<TieConflict> Merge_FindTieConflicts(const FamilyFile& file, RecordNo gone, RecordNo survivor) {
    std::vector<TieConflict> conflicts;
    const auto compare = [&](RecordNo relative, bool is_parent) {
        // A relative can turn up in several families, but is listed once.
        if (!relative || std::ranges::count(conflicts, relative, &TieConflict::relative)) return;
        const auto tie_of = [&](RecordNo n) {
            return is_parent ? Rec_ParentageTo(file, n, relative) : Rec_ParentageTo(file, relative, n);
        };
        const TieConflict ties{relative, is_parent, tie_of(gone), tie_of(survivor)};
        // An unknown tie on either side is no conflict, as the known one can fill it.
        if (ties.of_gone && ties.of_survivor && ties.of_gone != ties.of_survivor) conflicts.push_back(ties);
    };
    // Going through the relatives of the one who goes is enough: a conflict needs ties to both.
    for (const RecordNo family : ParentFamilies(file, gone))
        for (const bool father : {true, false}) compare(ParentOf(file, family, father), true);
    for (const RecordNo marriage : Rec_GetMarriages(file, gone))
        for (const RecordNo child : Rec_GetChildren(file, marriage)) compare(child, false);
    return conflicts;
}

bool Merge_LinksNeedChoice(const FamilyFile& file, RecordNo gone, RecordNo survivor) {
    const auto needs_choice = [&](const PairEntry& marriages) {
        return NeedsChoice(file, marriages.second, marriages.first);
    };
    return std::ranges::any_of(Merge_FindSharedSpouses(file, gone, survivor), needs_choice) ||
           !Merge_FindTieConflicts(file, gone, survivor).empty();
}

// The setting can lower the limit, not raise it: 500 gives 500, but 20000 gives 16009.
RecordMerger::RecordMerger(FamilyFile& file)
    : file_(file),
      most_objects_(
          std::min(Ini_GetInt(Db_IniSection(), "ScrapbookMaxObjects", kMostObjects), kMostObjects)) {}

// A text, or 0.
int RecordMerger::FindObstacleOfContents(RecordRef gone, RecordRef survivor) const {
    const int own = Rec_GetScrapbookCount(file_, survivor), others = Rec_GetScrapbookCount(file_, gone);
    // The sum is the most that can result, so objects are compared only when it reaches the limit.
    // With a limit of 100, 60 and 30 pass at once; 60 and 50 with 20 twins make 90 and pass, too.
    // A survivor that is full already passes if nothing is added.
    if (others && own + others >= most_objects_)
        if (const int joined = Merge_CountJoinedScrapbook(file_, gone, survivor);
            joined > own && joined >= most_objects_)
            return Text::MergedScrapbookFull;
    return Merge_CitationsFit(file_, gone, survivor) ? 0 : Text::TooManyCitations;
}

// Merge_Individuals doesn't ask this itself, so it is up to the caller to do so before.
std::u16string RecordMerger::FindObstacle(RecordNo gone, RecordNo survivor) const {
    const auto says = [&](int text) {
        return Text_Sentence(String_Load(text), {Rec_IndName(file_, survivor, NameFull)});
    };
    const PairList shared = Merge_FindSharedSpouses(file_, gone, survivor);
    // Each shared pair becomes one marriage: 60 and 50 distinct ones with 20 pairs make 110 - 20 =
    // 90.
    if (CountDistinct(Rec_GetMarriages(file_, gone), Rec_GetMarriages(file_, survivor)) - shared.size() >
        kMostLinks)
        return says(Text::MergedMarriagesTooMany);
    if (CountDistinct(ParentFamilies(file_, gone), ParentFamilies(file_, survivor)) > kMostLinks)
        return says(Text::MergedParentsTooMany);
    for (const PairEntry& pair : shared) {
        if (CountDistinct(Rec_GetChildren(file_, pair.first), Rec_GetChildren(file_, pair.second)) >
            kMostLinks)
            return says(Text::MergedFamilyTooLarge);
        if (const int text = FindObstacleOfContents(MrgRef(pair.second), MrgRef(pair.first)))
            return says(text);
    }
    const int text = FindObstacleOfContents(IndRef(gone), IndRef(survivor));
    return text ? says(text) : u"";
}

unsigned RecordMerger::MergeContents(RecordRef gone, RecordRef survivor,
                                     const std::vector<TakenField>& taken) {
    std::vector<FIELDCODE> fields;
    for (const auto& [from, field] : taken)
        if (from == gone) fields.push_back(field);
    Merge_Fields(file_, gone, survivor, fields);
    // The scrapbooks come first: they leave the note in its position, where Merge_Notes still
    // finds it.
    const unsigned flags = Merge_Scrapbooks(file_, gone, survivor) ? unsigned{PairScrapbooksDiffered} : 0;
    return Merge_Notes(file_, gone, survivor, note_head) ? flags | PairNotesJoined : flags;
}

// `individual` is the one who goes, and whose marriage this may be.
void RecordMerger::Replace(RecordRef gone, RecordNo survivor, RecordNo individual) {
    if (!first_appended || individual < first_appended) Merge_HandOver(file_, gone, survivor);
    if (on_replace) on_replace(gone, survivor);
}

void RecordMerger::MergeMarriages(const PairEntry& marriages, const PairEntry& people,
                                  const std::vector<TakenField>& taken) {
    const RecordNo gone = marriages.second, survivor = marriages.first;
    MergeContents(MrgRef(gone), MrgRef(survivor), taken);
    // True when the person is husband in one of the marriages and not in the other, so that the
    // sides have to be swapped.
    const bool places_changed =
        (Rec_GetHusband(file_, gone) == people.second) != (Rec_GetHusband(file_, survivor) == people.first);
    for (const RecordNo child : Rec_GetChildren(file_, gone)) {
        // Read while the child still belongs to the family; after Rec_RemoveChild LinkOf would
        // find nothing.
        ParentLink link = LinkOf(file_, child, gone);
        link.marriage = survivor;
        // `father` means the side in the marriage that goes. With changed places, father !=
        // places_changed turns it into the opposite side of the survivor, where that role ends up.
        // The swap has to follow this test.
        for (const bool father : {true, false})  // of somebody who wasn't known there, the tie tells nothing
            if (!ParentOf(file_, gone, father) && ParentOf(file_, survivor, father != places_changed))
                SideOf(link, father) = {ParentageNone};
        if (places_changed) std::swap(link.father, link.mother);
        // Kept from before the removal, so that the surviving family can take first place among
        // the child's parents.
        const bool was_preferred = Rec_GetFirstParents(file_, child) == gone;
        Rec_RemoveChild(file_, gone, child);
        JoinFamily(file_, child, link, 0);
        if (was_preferred) Rec_MakeParentsFirst(file_, child, Rec_FindParents(file_, survivor, child));
    }
    for (const bool husband : {true, false}) Rec_RemoveMarriage(file_, ParentOf(file_, gone, husband), gone);
    Replace(MrgRef(gone), survivor, people.second);
    Mrg_Delete(file_, gone);
    Rec_ResortMarriage(file_, survivor);
}

void RecordMerger::MoveParentFamilies(RecordNo gone, RecordNo survivor) {
    for (const ParentLink& link : Rec_GetParentLinks(file_, gone)) {
        // Taken before the removal, so that the survivor gets the same place among the siblings.
        const int place = Rec_FindChild(file_, link.marriage, gone);
        Rec_RemoveChild(file_, link.marriage, gone);
        for (const RecordNo parent : JoinFamily(file_, survivor, link, place))
            if (parent) dropped_.emplace_back(parent, survivor);
        // A family with data, a first date, a note or objects isn't considered for dissolving.
        if (SaysNothing(file_, link.marriage))
            Rec_DissolveIfAlone(file_, link.marriage);  // of two siblings without parents one is left
    }
}

RecordNo RecordMerger::FindFullerFamily(RecordNo family) const {
    const std::vector<RecordNo> children = Rec_GetChildren(file_, family);
    const RecordNo husband = Rec_GetHusband(file_, family), wife = Rec_GetWife(file_, family);
    if (children.empty() || (husband && wife) || !LacksOnlyNaturalParents(file_, family)) return 0;
    // The parent families of the first child are enough to search, since a fuller family has all
    // the children.
    for (const RecordNo other : ParentFamilies(file_, children.front())) {
        const std::array partners{Rec_GetHusband(file_, other), Rec_GetWife(file_, other)};
        const std::vector<RecordNo> siblings = Rec_GetChildren(file_, other);
        // The union is as large as the siblings only when all children are among them: 1, 3 and 1,
        // 2, 3 make 3 of 3, but 1, 3 and 1, 2 make 3, not 2.
        if (other != family &&
            (!(husband || wife) || std::ranges::count(partners, husband ? husband : wife)) &&
            CountDistinct(siblings, children) == siblings.size() && !NeedsChoice(file_, family, other) &&
            !FindObstacleOfContents(MrgRef(family), MrgRef(other)))
            return other;
    }
    return 0;
}

void RecordMerger::MergeLesserFamilies(std::vector<RecordNo> families) {
    std::ranges::sort(families, std::greater());  // of two equal ones the older stays
    for (const RecordNo family : families) {
        const RecordNo fuller = FindFullerFamily(family), partner = Rec_GetSpouse(file_, 0, family);
        // The same person stands for both sides of the merge. A child is husband in neither
        // family, so no places are swapped then.
        const RecordNo member = partner ? partner : Rec_GetChild(file_, family, 1);
        if (fuller) MergeMarriages({fuller, family}, {member, member}, {});
    }
}

unsigned RecordMerger::Merge_Individuals(RecordNo gone, RecordNo survivor,
                                         const std::vector<TakenField>& taken) {
    // Has to come first: a cleared tie is unknown, and the other's tie can fill it when families
    // are merged or moved below.
    for (const TieConflict& ties : Merge_FindTieConflicts(file_, gone, survivor))
        if (std::ranges::count(taken, TakenField{IndRef(ties.relative), TieField}))
            ties.is_parent ? ForgetTie(file_, survivor, ties.relative)
                           : ForgetTie(file_, ties.relative, survivor);
    // Goes before MoveMarriages, which then meets only the marriages that weren't paired.
    for (const PairEntry& marriages : Merge_FindSharedSpouses(file_, gone, survivor))
        MergeMarriages(marriages, {survivor, gone}, taken);
    const unsigned flags = MergeContents(IndRef(gone), IndRef(survivor), taken);
    MoveMarriages(file_, gone, survivor);
    MoveParentFamilies(gone, survivor);
    // By now the survivor has the families of both, so half a family of one can meet the fuller
    // one of the other.
    MergeLesserFamilies(Rec_GetMarriages(file_, survivor));
    MergeLesserFamilies(ParentFamilies(file_, survivor));
    IndId_Merge(file_, survivor, gone);
    Rec_FixMarriagesSexes(file_, survivor);
    Replace(IndRef(gone), survivor, gone);
    Rec_DeleteWithLinks(file_, gone);
    Ind_SetImportStatus(file_, survivor, ImportMerged);
    survivors_[gone] = survivor;
    return flags | PairMerged;
}

RecordNo RecordMerger::SurvivorOf(RecordNo individual) const {
    // Follows chains of merges: after 7 went into 5 and 5 into 2, 7 leads to 2.
    for (auto next = survivors_.find(individual); next != survivors_.end();
         next = survivors_.find(individual))
        individual = next->second;
    return individual;
}

std::vector<RecordMerger::DroppedTie> RecordMerger::ListDroppedTies() const {
    std::vector<DroppedTie> ties;
    std::set<std::pair<RecordNo, RecordNo>> listed;
    for (const auto& [named, former_child] : dropped_) {
        const RecordNo parent = SurvivorOf(named), child = SurvivorOf(former_child);
        for (ParentLink& link : Rec_GetParentLinks(file_, child)) {
            const bool father = Rec_GetHusband(file_, link.marriage) == parent;
            // A parent who isn't the husband has to be the wife, else the family is passed over.
            // So is a tie that has become known since.
            if (ParentOf(file_, link.marriage, father) != parent ||
                SideOf(link, father).parentage != ParentageNone)
                continue;
            // After further merges two dropped ties can lead to the same child and family; the set
            // lets only the first through.
            if (listed.emplace(child, link.marriage).second) ties.push_back({child, link.marriage});
            break;
        }
    }
    return ties;
}
