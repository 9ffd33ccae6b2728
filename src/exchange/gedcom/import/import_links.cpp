// Who belongs to whom. People and families both tell it, in any order; what they leave open is settled at the
// end.
#include <algorithm>

#include "exchange/gedcom/import/import_state.h"
#include "exchange/gedcom/own_files.h"
#include "exchange/import_common.h"
#include "model/facts/facts.h"
#include "model/fields/field_values.h"
#include "model/kin/family_ops.h"
#include "model/kin/link_lists.h"
#include "model/kin/relations.h"
#include "model/names/name_format.h"
#include "model/names/record_names.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

// GEDCOM's words, else our own.
std::optional<int> ParsePedigree(std::u16string word) {
    static const std::map<std::u16string_view, int> ties = {{u"BIRTH", ParentageNatural},
                                                            {u"ADOPTED", ParentageAdopted},
                                                            {u"FOSTER", ParentageFoster},
                                                            {u"STEPCHILD", ParentageStep},
                                                            {u"SEALING", ParentageMember}};
    const auto tie = ties.find(String_Convert(word, CharUpper));
    return tie == ties.end() ? FldValue_Parse(ValueTable::Parentage, word) : tie->second;
}

}  // namespace

RecordNo GedImport::Pointer(GedXrefKind kind) {
    const std::string_view id = line_.Pointer();
    const RecordNo record = xrefs_.Record(id, kind);
    if (!record && id != GedVoid) Warn(id.empty() ? GedWarnNoPointer : GedWarnNoRecord);
    return record;
}

void GedImport::LinkChild(RecordNo child, RecordNo family) {
    const LinkResult result = Import_LinkChild(file_, child, {family, {}, {}});
    if (result == LinkResult::TooManyParents) Warn(GedWarnParents);
    if (result == LinkResult::TooManyChildren) Warn(GedWarnChildren);
    if (result == LinkResult::Linked && Rec_GetParentsCount(file_, child) > 1)
        with_more_parents_.insert(child);
}

void GedImport::LinkSpouse(RecordNo individual, RecordNo family, bool as_husband) {
    const LinkResult result = Import_LinkSpouse(file_, individual, family, as_husband);
    if (result == LinkResult::FamilyFull) Warn(GedWarnFullFamily);
    if (result == LinkResult::TooManyMarriages) Warn(GedWarnMarriages);
    if (result == LinkResult::WasThere && as_husband != (Rec_GetHusband(file_, family) == individual))
        Warn(GedWarnOneSpouse);
}

void GedImport::TellTie(RecordNo child, RecordNo family, std::optional<int> to_father,
                        std::optional<int> to_mother) {
    Told& told = told_ties_[{child, family}];
    told.line = line_;
    if (to_father) told.to_father = to_father;
    if (to_mother) told.to_mother = to_mother;
}

// A word that isn't understood still says that the child isn't simply theirs.
int GedImport::ReadTie(RecordNo child) {
    const std::u16string word = Value();
    if (word.empty()) return ParentageNatural;
    const std::optional<int> tie = ParsePedigree(word);
    if (!tie) AddNote(IndRef(child), ReadRemark());
    return tie.value_or(ParentageNone);
}

void GedImport::ImportParentage(RecordNo child, RecordNo family, bool father_side) {
    if (!family) return LeaveOut();
    const std::optional<int> tie = ReadTie(child);
    TellTie(child, family, father_side ? tie : std::nullopt, father_side ? std::nullopt : tie);
}

// Below a child of a family it means that family; else the one that it names, or the first.
void GedImport::ImportAdoption(RecordNo child, RecordNo family, GedTag tag) {
    const int tie = tag == GedADOP ? ParentageAdopted : ParentageFoster;
    const FamilyLine adoption{line_, child, 0, tie, tie};
    const std::size_t lines = parent_lines_.size();
    if (family) TellTie(child, family, tie, tie);
    if (IsLeftOut(tag))
        Skip();
    else
        ImportEvent(IndRef(child), tag);
    if (!family && parent_lines_.size() == lines) adoptions_.push_back(adoption);
}

// What our own files say of a person's link to a family. Where the note doesn't stand below the link, it has
// its number.
bool GedImport::TellsOfLink(RecordNo person, const std::u16string& note, FamilyLine* below) {
    struct Words {
        std::u16string words;
        std::deque<FamilyLine>& links;
        bool FamilyLine::*what;
    };
    for (const auto& [words, links, what] :
         {Words{Ged_PreferredWords(), spouse_lines_, &FamilyLine::is_preferred},
          {Ged_LeftOutWords(true), parent_lines_, &FamilyLine::leaves_father_out},
          {Ged_LeftOutWords(false), parent_lines_, &FamilyLine::leaves_mother_out}}) {
        if (!note.starts_with(words)) continue;
        // Below its link the number says nothing: other programs sort the links.
        if (below && note.find_first_not_of(u": 0123456789", words.size()) == note.npos)
            return below->*what = true;
        auto link = links.end();  // the person's are the last
        while (link != links.begin() && std::prev(link)->person == person) --link;
        std::size_t number = 1;
        for (; link != links.end(); ++link)
            if (link->orders && note == Ged_LinkWords(words, number++)) return (*link).*what = true;
    }
    return false;
}

// "1 FAMC @F1@", "2 PEDI adopted". Families may come later, and they know the order of their children.
void GedImport::ImportParentLine(RecordNo child) {
    FamilyLine parents{line_, child, Pointer(GedXrefKind::Family), {}, {}};
    parents.orders = true;
    std::optional<int> to_both;
    Inside([&](GedTag tag) {
        switch (tag) {
            case GedPEDI: to_both = ReadTie(child); break;
            case GedToFather: parents.to_father = ReadTie(child); break;
            case GedToMother: parents.to_mother = ReadTie(child); break;
            case GedNOTE: ImportNote(IndRef(child), &parents); break;
            default: LeaveOut();
        }
    });
    if (!parents.to_father) parents.to_father = to_both;
    if (!parents.to_mother) parents.to_mother = to_both;
    if (parents.family) parent_lines_.push_back(parents);
}

// The family in which a person was born, or that adopted the person: then "3 ADOP HUSB" may name one of them.
void GedImport::ImportEventParents(RecordNo child, GedTag event) {
    FamilyLine parents{line_, child, Pointer(GedXrefKind::Family), {}, {}};
    if (event == GedCHR && parents.family) christenings_.push_back(parents);
    if (event != GedBIRT && event != GedCHR && event != GedADOP) {
        if (parents.family) mentions_.push_back(parents);
        return;
    }
    if (event == GedADOP) parents.to_father = parents.to_mother = ParentageAdopted;
    Inside([&](GedTag tag) {
        if (tag != GedADOP || event != GedADOP) return LeaveOut();
        if (line_.value == "HUSB") parents.to_mother.reset();
        if (line_.value == "WIFE") parents.to_father.reset();
    });
    if (parents.family) parent_lines_.push_back(parents);
}

void GedImport::ImportSpouseLine(RecordNo individual) {
    FamilyLine marriage{line_, individual, Pointer(GedXrefKind::Family), {}, {}};
    marriage.orders = true;
    Inside([&](GedTag tag) { tag == GedNOTE ? ImportNote(IndRef(individual), &marriage) : LeaveOut(); });
    if (marriage.family) spouse_lines_.push_back(marriage);
}

void GedImport::SettleParents() {
    for (const FamilyLine& entry : parent_lines_) {
        line_ = entry.line;
        LinkChild(entry.person, entry.family);
        if (entry.to_father || entry.to_mother)
            TellTie(entry.person, entry.family, entry.to_father, entry.to_mother);
    }
    std::set<RecordNo> with_ties = with_more_parents_;
    // The order in the person's record counts: the first family is the preferred one.
    std::map<RecordNo, std::vector<RecordNo>> orders;
    for (const FamilyLine& entry : parent_lines_)
        if (entry.orders && with_more_parents_.contains(entry.person))
            orders[entry.person].push_back(entry.family);
    for (const auto& [child, order] : orders) {
        std::vector<ParentLink> links = Rec_GetParentLinks(file_, child);
        std::ranges::stable_sort(
            links, {}, [&](const ParentLink& link) { return std::ranges::find(order, link.marriage); });
        Links_SetParents(file_, child, links);
    }
    GuessAdoptions();
    for (const auto& [tie, told] : told_ties_) with_ties.insert(tie.first);
    for (const RecordNo child : with_ties) SettleTies(child);
    KeepAdoptions();
    LeaveOutOfTrees();
    for (const FamilyLine& entry : mentions_) {
        line_ = entry.line;
        if (!Rec_FindParents(file_, entry.family, entry.person)) Warn(GedWarnUnexpected);
    }
    for (const FamilyLine& entry : christenings_)
        AddNote(IndRef(entry.person),
                Ged_TagFactName(GedCHR) + u": " + Ged_TagFactName(GedFAMC) + u" " +
                    Rec_CoupleName(file_, entry.family, 0, {}),
                entry.line);
}

void GedImport::LeaveOutOfTrees() {
    for (const FamilyLine& entry : parent_lines_) {
        if (!entry.leaves_father_out && !entry.leaves_mother_out) continue;
        const int position = Rec_FindParents(file_, entry.family, entry.person);
        if (!position) continue;
        ParentLink link = Rec_GetParentLink(file_, entry.person, position);
        link.father.left_out |= entry.leaves_father_out;
        link.mother.left_out |= entry.leaves_mother_out;
        Rec_SetParentLink(file_, entry.person, position, link);
    }
}

// That the first parents adopted the child is a guess: it gives way to whatever the file says of the child's
// ties.
void GedImport::GuessAdoptions() {
    for (const FamilyLine& entry : adoptions_) {
        const RecordNo child = entry.person;
        const auto told = told_ties_.lower_bound({child, 0});
        const bool is_told = told != told_ties_.end() && told->first.first == child;
        line_ = entry.line;
        if (const RecordNo first = is_told ? 0 : Rec_GetFirstParents(file_, child))
            TellTie(child, first, entry.to_father, entry.to_mother);
    }
}

// Where no tie tells of the adoption, a fact does.
void GedImport::KeepAdoptions() {
    for (const FamilyLine& entry : adoptions_) {
        const RecordNo child = entry.person;
        const auto tells = [&](const ParentLink& link) {
            return link.father.parentage == entry.to_father || link.mother.parentage == entry.to_mother;
        };
        const GedTag tag = entry.to_father == ParentageAdopted ? GedADOP : GedFostering;
        if (std::ranges::any_of(Rec_GetParentLinks(file_, child), tells) || IsLeftOut(tag)) continue;
        if (const FIELDCODE code = FactOf(IndRef(child), tag); !Fact_Count(file_, IndRef(child), code))
            Ind_SetFactDate(file_, child, code, DateOfWord(u"Unknown"));
    }
}

// Marriages without a date have no other order than that of the person's record.
void GedImport::OrderMarriages() {
    std::map<RecordNo, std::vector<RecordNo>> orders;
    for (const FamilyLine& entry : spouse_lines_) orders[entry.person].push_back(entry.family);
    for (const auto& [person, order] : orders)
        if (order.size() > 1) Rec_OrderMarriages(file_, person, order);
}

// Some programs write a woman as HUSB and a man as WIFE. What is known of the sex counts.
void GedImport::PlacePartners() {
    const auto is = [&](RecordNo person, Sex sex) { return person && Ind_GetSex(file_, person) == sex; };
    for (const RecordNo family : families_)
        if (is(Rec_GetHusband(file_, family), SexFemale) || is(Rec_GetWife(file_, family), SexMale))
            Rec_FixSpouseSexes(file_, family);
}

// The first family in a person's record is the preferred one here, too, unless the record tells another.
void GedImport::SettleMarriages() {
    RecordNo before = 0;
    for (const FamilyLine& entry : spouse_lines_) {
        line_ = entry.line;
        const int position = Rec_FindMarriage(file_, entry.family, entry.person);
        if (!position) Warn(GedWarnNotSpouse);
        if (position && (entry.is_preferred || entry.person != before) &&
            Ind_GetNumber(file_, entry.person, IND_PREF_MRG) != position)
            Ind_SetNumber(file_, entry.person, IND_PREF_MRG, position);
        before = entry.person;
    }
}

void GedImport::TellOwnAncestors() {
    const std::set<RecordNo> found = Kin_FindOwnAncestors(file_, individuals_);
    if (found.empty()) return;
    for (const GedXref* entry : xrefs_.Sorted())
        if (entry->kind == GedXrefKind::Individual && found.contains(entry->record))
            log_.Warn({GedWarnOwnAncestor, entry->line, {}, ToUtf16(entry->id)});
}

// Two people are somebody's parents by birth, and each has the same tie in all families, be it as husband or
// as wife: who is born to them isn't adopted by them when another family forms. Where the file doesn't say
// who they are, they are those of the first family of which it says nothing else.
void GedImport::SettleTies(RecordNo child) {
    struct Parent {
        RecordNo person;
        bool is_husband;
        std::optional<int> told;
        GedLine line;
        ParentSide* side;
    };
    std::vector<ParentLink> links = Rec_GetParentLinks(file_, child);
    std::vector<Parent> parents;
    for (ParentLink& link : links) {
        const auto found = told_ties_.find({child, link.marriage});
        const Told told = found == told_ties_.end() ? Told() : found->second;
        parents.push_back(
            {Rec_GetHusband(file_, link.marriage), true, told.to_father, told.line, &link.father});
        parents.push_back(
            {Rec_GetWife(file_, link.marriage), false, told.to_mother, told.line, &link.mother});
    }
    std::vector<RecordNo> natural;
    const auto is_natural = [&](RecordNo person) { return std::ranges::count(natural, person) > 0; };
    const auto add = [&](const Parent& parent) {
        if (parent.person && !is_natural(parent.person) && natural.size() < 2)
            natural.push_back(parent.person);
    };
    for (const Parent& parent : parents)
        if (parent.told == ParentageNatural) add(parent);
    for (const bool is_husband : {true, false}) {
        const auto stands_there = [&](RecordNo person, bool as_husband) {
            return std::ranges::any_of(parents, [&](const Parent& parent) {
                return parent.person == person && parent.is_husband == as_husband;
            });
        };
        if (std::ranges::any_of(natural, [&](RecordNo person) {
                return stands_there(person, is_husband) && !stands_there(person, !is_husband);
            }))
            continue;
        const auto open = std::ranges::find_if(parents, [&](const Parent& parent) {
            return parent.person && parent.is_husband == is_husband && !parent.told &&
                   !is_natural(parent.person);
        });
        if (open != parents.end()) add(*open);
    }
    const auto tie_to = [&](RecordNo person) -> int {
        if (is_natural(person)) return ParentageNatural;
        const auto told = std::ranges::find_if(parents, [&](const Parent& parent) {
            return parent.person == person && parent.told && parent.told != ParentageNatural;
        });
        return told == parents.end() ? ParentageNone : *told->told;
    };
    for (const Parent& parent : parents) {
        if (parent.person && !is_natural(parent.person) && parent.told == ParentageNatural)
            Warn(GedWarnSecondBirth, parent.line, Rec_IndName(file_, parent.person, NameFull));
        parent.side->parentage = static_cast<std::uint8_t>(
            parent.person ? tie_to(parent.person) : parent.told.value_or(ParentageNatural));
    }
    Links_SetParents(file_, child, links);
}
