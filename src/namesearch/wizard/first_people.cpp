/*
 * Keeps the wizard's pedigree and the records of the family file in step. Adding or removing a
 * person goes through SetSlot, which then links all three families again; LinkFamily adds only
 * what is missing, so repeating it does no harm.
 */
#include "namesearch/wizard/first_people.h"

#include "model/kin/family_ops.h"
#include "storage/styles/style.h"

namespace {

// Each of them has at most one marriage and one pair of parents, as the wizard begins with nobody.
void LinkFamily(FamilyFile& file, RecordNo child, RecordNo father, RecordNo mother) {
    if ((child != 0) + (father != 0) + (mother != 0) < 2) return;
    // The child's parents are looked for first, then the father's marriage, then the mother's. A
    // mother typed later thus joins the family that father and child already share.
    RecordNo family = child ? Rec_GetFirstParents(file, child) : 0;
    for (const RecordNo parent : {father, mother})
        if (!family && parent) family = Rec_GetPrefMarriage(file, parent);
    if (!family) family = Rec_NewMrg(file);
    if (father && !Rec_GetHusband(file, family)) Rec_AddMarriage(file, father, family, true);
    if (mother && !Rec_GetWife(file, family)) Rec_AddMarriage(file, mother, family, false);
    if (child && !Rec_FindChild(file, family, child)) Rec_AddChild(file, child, {family, {}, {}});
}

void SetSlot(FamilyFile& file, NsWizardBlock& block, int slot, RecordNo person) {
    auto& people = block.people;
    people[slot] = person;
    if (slot == 0) Style_SetValue(file, Style_GetPermanent(file, PermSubmitter), Opt::Individual, person);
    // k runs from 0 to 2, giving the slots 0, 1, 2, then 1, 3, 4, then 2, 5, 6.
    for (int k = 0; 2 * k + 2 < NsWizardBlock::kSlots; ++k)
        LinkFamily(file, people[k], people[2 * k + 1], people[2 * k + 2]);
}

}  // namespace

void NsWizard_AddPerson(FamilyFile& file, NsWizardBlock& block, int slot, Sex sex) {
    if (!block.people.at(slot)) SetSlot(file, block, slot, Rec_NewInd(file, sex));
}

void NsWizard_RemovePerson(FamilyFile& file, NsWizardBlock& block, int slot) {
    if (!block.people.at(slot)) return;
    Rec_DeleteWithLinks(file, block.people[slot]);
    SetSlot(file, block, slot, 0);
}
