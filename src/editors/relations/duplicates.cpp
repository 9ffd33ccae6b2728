/*
 * Asks the user whether two records are the same person and has them merged by the MergePair
 * passed in. Rel_CheckDuplicates works through the candidates found for one person,
 * Rel_MergeSpecific takes somebody the user picks, and both put the question through OfferMerge.
 * There the first record goes into the second, so both return the number of the one that is left,
 * or 0 without a merge.
 */
#include "editors/relations/duplicates.h"

#include "model/kin/family_ops.h"
#include "storage/pages/undo.h"
#include "texts/editors.h"
#include "texts/undo.h"

namespace {

constexpr int MergeHelp = 16025000;

// Two of the same name are told apart by a relative. `shown` is the family to look at first.
std::u16string Describe(const FamilyFile& file, RecordNo person, RecordNo shown) {
    const auto with = [&](int text, RecordNo relative) {
        return Rel_Text(text, {Rel_Name(file, person), Rel_Name(file, relative)});
    };
    // Tries a spouse, then a parent, then a child, and falls back on the bare name. The shown
    // family goes first only if the person is a partner in it.
    std::vector<RecordNo> marriages = Rec_GetMarriages(file, person);
    if (shown && std::erase(marriages, shown)) marriages.insert(marriages.begin(), shown);
    for (const RecordNo marriage : marriages)
        if (const RecordNo spouse = Rec_GetSpouse(file, person, marriage))
            return with(Text::SpouseOf, spouse);
    for (const RecordNo parent : {Rec_GetFather(file, person, false), Rec_GetMother(file, person, false)})
        if (parent) return with(Text::ChildOf, parent);
    for (const RecordNo marriage : marriages)
        if (const RecordNo child = Rec_GetChild(file, marriage, 1)) return with(Text::ParentOf, child);
    return Rel_Name(file, person);
}

void SetDifferent(FamilyFile& file, RecordNo a, RecordNo b) {
    for (const RecordNo person : {a, b}) Ind_SetFlag(file, person, IND_DONT_MAKE_SAME, true);
}

// True when the first has become part of the second.
bool OfferMerge(FamilyFile& file, RecordNo shown, RecordNo first, RecordNo second, RelationQuestions& ask,
                const MergePair& merge, int action) {
    if (ask.Confirm(Rel_Text(Text::AskSamePerson, {Describe(file, first, shown), Describe(file, second, 0)}),
                    RelationQuestions::Question)) {
        merge(first, second, action);
        // The merge may not have come about: if the first record is still in use, the two are
        // marked as different, just as after a no.
        if (!Ind_IsInUse(file, first)) return true;
    }
    Undo_StoreSettings(file, [&] { SetDifferent(file, first, second); });
    return false;
}

}  // namespace

RecordNo Rel_CheckDuplicates(FamilyFile& file, const ShownFamily& family, RecordNo person,
                             RelationQuestions& ask, const MergePair& merge) {
    RecordNo other = Rec_FindMergeCandidate(file, person);
    if (!other) {
        if (!Rec_ListLookAlikes(file, person).empty())
            ask.Tell(Rel_Text(Text::LooksAlike, {Rel_Name(file, person)}));
        return 0;
    }
    RecordNo merged = 0;
    // With person 7 and candidate 3, a yes makes 3 the person for the next search; a no keeps 7.
    // Finding the one just asked about ends the loop, so the same question isn't put twice in a
    // row.
    for (RecordNo asked = 0; other && other != asked; other = Rec_FindMergeCandidate(file, person)) {
        asked = other;
        if (OfferMerge(file, family.marriage, person, other, ask, merge, Undo::Merge))
            merged = person = other;
    }
    return merged;
}

RecordNo Rel_MergeSpecific(FamilyFile& file, const ShownFamily& family, RecordNo person,
                           RelationQuestions& ask, const MergePair& merge) {
    if (!person)
        return ask.Tell(
                   Rel_Text(Rel_CountMembers(file, family) ? Text::ChooseWhomToMerge : Text::NobodyThere)),
               0;
    const PersonWanted wanted{Rel_Text(Text::MergeTitle, {Rel_Name(file, person)}), MergeHelp, person};
    while (const RecordNo other = ask.Choose(wanted)) {
        if (Rec_CanMerge(file, other, person)) {
            // The picked one goes into `person`, the other way round than above, so the caller's
            // number stays valid. A no ends the command without another choice.
            if (!OfferMerge(file, family.marriage, other, person, ask, merge, Undo::MergePeople)) return 0;
            // That he was once said to be somebody else counts no more.
            Ind_SetFlag(file, person, IND_DONT_MAKE_SAME, false);
            return person;
        }
        if (!ask.Reject(Rel_Text(Text::CantMerge), "illegal individual")) break;
    }
    return 0;
}
