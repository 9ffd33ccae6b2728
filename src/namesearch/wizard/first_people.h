#pragma once
// The seven people of the wizard, a pedigree: slot 0 is the first person, and the father and mother of slot k
// stand in the slots 2k + 1 and 2k + 2. They are in the family file at once, linked as far as they are there.

#include <array>

#include "model/people/individual.h"

struct NsWizardBlock {
    static constexpr int kSlots = 7;
    std::array<RecordNo, kSlots> people{};

    static Sex SexOfAncestor(int slot) { return slot % 2 ? SexMale : SexFemale; }
};

// A nameless person for an empty slot.
void NsWizard_AddPerson(FamilyFile& file, NsWizardBlock& block, int slot, Sex sex);
// Those in the slots above stay, and are the parents of whoever takes the slot next.
void NsWizard_RemovePerson(FamilyFile& file, NsWizardBlock& block, int slot);
