/*
 * Fills and empties the slots of the wizard's block at random, and checks after each step that the
 * spouse, marriage and parent links in the file fit the slots that are filled.
 */
#include "namesearch/wizard/first_people.h"

#include <random>

#include "model/kept_family.h"
#include "model/model_test.h"

using FirstPeople = KeptFamily<ModelTest>;

TEST_F(FirstPeople, AreLinkedInWhateverOrderTheyComeAndGo) {
    NsWizardBlock block;
    const auto& people = block.people;
    std::mt19937 random(1);
    for (int step = 0; step < 300; ++step) {
        const int slot = static_cast<int>(random() % NsWizardBlock::kSlots);
        if (people[slot])
            NsWizard_RemovePerson(*file, block, slot);
        else
            NsWizard_AddPerson(*file, block, slot, NsWizardBlock::SexOfAncestor(slot));
        // The father of slot k is in 2k + 1 and the mother in 2k + 2, so slot 2 has 5 and 6; an
        // empty slot holds 0.
        for (int k = 0; k < 3; ++k) {
            const RecordNo child = people[k], father = people[2 * k + 1], mother = people[2 * k + 2];
            if (father) {
                ASSERT_EQ(Ind_GetPrefSpouse(*file, father), mother);
            }
            if (mother) {
                // The bool counts as 1 if there is a child or a husband, and as 0 if she stands
                // alone.
                ASSERT_EQ(Rec_GetMarriageCount(*file, mother), child || father);
            }
            if (child) {
                ASSERT_EQ(std::pair(Rec_GetFather(*file, child, true), Rec_GetMother(*file, child, true)),
                          std::pair(father, mother));
            }
        }
    }
}
