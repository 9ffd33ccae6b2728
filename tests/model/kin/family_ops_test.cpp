/*
 * Runs the operations that link people with marriages, and reads the links back from both ends. A
 * person lists the marriages in which he is a partner and the families in which he is a child,
 * while a marriage names its husband, wife and children, so a change of a link has to reach two
 * records. The tests build couples and children through the fixture, call an operation and compare
 * the lists, whose order counts as much as their content. Some write one side alone through the
 * Links_ calls, to get an order or a contradiction that the Rec_ calls wouldn't leave behind.
 */
#include "model/kin/family_ops.h"

#include <algorithm>
#include <random>
#include <set>

#include "model/fields/field_text.h"
#include "model/kin/link_lists.h"
#include "model/model_test.h"
#include "model/names/record_names.h"
#include "model/people/attachment_list.h"

namespace {

// A record number of 0 stands for nobody, as an argument and as a result, so a couple may lack one
// partner or both.
struct FamilyOpsTest : ModelTest {
    RecordNo Person(Sex sex) { return Rec_NewInd(*file, sex); }
    // The date is written before the partners are linked, because Rec_AddMarriage places a
    // marriage among the partner's others by the date it finds. Linked first, a marriage of 1900
    // would be placed as an undated one, behind that of 1910.
    RecordNo Couple(RecordNo husband, RecordNo wife, DateValue date = DateEmpty) {
        const RecordNo marriage = Rec_NewMrg(*file);
        Mrg_SetFactDate(*file, marriage, MRG_DATE_0, date);
        if (husband) Rec_AddMarriage(*file, husband, marriage, true);
        if (wife) Rec_AddMarriage(*file, wife, marriage, false);
        return marriage;
    }
    static DateValue Year(int year) { return DateSet(year, 0, 0, DatePlain); }

    // Whoever names somebody is named by him.
    void ExpectBothSidesAgree() {
        // Pairs of person and marriage are gathered once from the people and once from the
        // marriages. Multisets keep repeats, so a link that stands twice on one side and once on
        // the other is a difference too. The order within a list isn't compared here.
        std::multiset<std::pair<RecordNo, RecordNo>> partners, partners_of, children, parents;
        for (RecordNo n = 1; n < Ind_GetTableSize(*file); ++n) {
            if (!Ind_IsInUse(*file, n)) continue;
            for (const RecordNo marriage : Rec_GetMarriages(*file, n)) partners.emplace(n, marriage);
            for (const ParentLink& link : Rec_GetParentLinks(*file, n)) parents.emplace(n, link.marriage);
        }
        for (RecordNo m = 1; m < Aux_GetCount(*file); ++m) {
            if (!Mrg_IsMrg(*file, m)) continue;
            for (const RecordNo partner : {Rec_GetHusband(*file, m), Rec_GetWife(*file, m)}) {
                if (partner) partners_of.emplace(partner, m);
            }
            for (const RecordNo child : Rec_GetChildren(*file, m)) children.emplace(child, m);
        }
        // A failing ASSERT_EQ leaves only this helper. A caller that goes on changing the file has
        // to ask HasFatalFailure, as the random test does.
        ASSERT_EQ(partners, partners_of);
        ASSERT_EQ(parents, children);
    }
};

// Makes 3000 random changes and compares both sides after each, so that a link forgotten by one
// operation is found at the step that forgot it and not much later.
TEST_F(FamilyOpsTest, LinksAgreeThroughRandomChanges) {
    // With a fixed seed a failure comes back at the same step on the next run. The numbers are cut
    // down with % because the results of the standard distributions may differ between libraries.
    std::mt19937 random(3);
    const auto below = [&](std::size_t end) { return random() % end; };
    std::vector<RecordNo> people, marriages;
    for (int i = 0; i < 30; ++i) people.push_back(Person(i % 2 ? SexFemale : SexMale));
    for (int i = 0; i < 12; ++i) marriages.push_back(Rec_NewMrg(*file));
    for (int step = 0; step < 3000; ++step) {
        const RecordNo person = people[below(people.size())], marriage = marriages[below(marriages.size())];
        // Read before the step and compared after it. It is 0 for a person without a preferred
        // marriage, and then nothing is expected of the one that the step may bring.
        const RecordNo preferred = Rec_GetPrefMarriage(*file, person);
        const bool as_husband = Ind_GetSex(*file, person) == SexMale;
        bool keeps_preferred = true;
        // Adding a partner and adding a child have two of the eight numbers each, and removing has
        // one. Additions are often skipped because the place is taken or the child is already
        // there.
        switch (below(8)) {
            case 0:
            case 1:
                if (!(as_husband ? Rec_GetHusband : Rec_GetWife)(*file, marriage)) {
                    Rec_AddMarriage(*file, person, marriage, as_husband, below(2));
                }
                break;
            case 2:
                // The pair is drawn at random, so the person is often no partner in this marriage
                // at all. Such a call must leave both sides in agreement as well. Only the removal
                // of the preferred marriage itself may change which one is preferred.
                Rec_RemoveMarriage(*file, person, marriage);
                keeps_preferred = marriage != preferred;
                break;
            case 3:
            case 4:
                if (!Rec_FindChild(*file, marriage, person)) {
                    // Places count from 1, and 0 means the end. A place beyond the end also means
                    // the end: a child put at place 5 of a family that then has 3 children is
                    // looked for at 0, the last.
                    const int place = static_cast<int>(below(6));
                    Rec_AddChild(*file, person, {marriage, {static_cast<std::uint8_t>(below(7))}}, place);
                    EXPECT_EQ(
                        Rec_GetChild(*file, marriage, place > Rec_GetChildCount(*file, marriage) ? 0 : place),
                        person);
                }
                break;
            case 5: Rec_RemoveChild(*file, marriage, person); break;
            case 6:
                // Twenty possible years for twelve marriages make equal dates common. The new date
                // is followed by Rec_ResortMarriage, so that the partners' lists are put in order
                // by it.
                Mrg_SetFactDate(*file, marriage, MRG_DATE_0, Year(1800 + static_cast<int>(below(20))));
                Rec_ResortMarriage(*file, marriage);
                break;
            case 7:
                Rec_SortChildrenByBirth(*file, marriage);
                // Also called for people with fewer than two families of parents, where there is
                // no second one to put first.
                Rec_MakeParentsFirst(*file, person, 2);
                break;
        }
        if (preferred && keeps_preferred) {
            EXPECT_EQ(Rec_GetPrefMarriage(*file, person), preferred);
        }
        ExpectBothSidesAgree();
        if (HasFatalFailure()) FAIL() << "step " << step;
        // Deletes after the steps 499, 999 and so on up to 2999, six times in all, so that there
        // are about 500 changes between two deletions.
        if (step % 500 != 499) continue;
        // Deleting takes every family with it of which one member is left.
        for (int i = 0; i < 8; ++i) Ind_SetFlag(*file, people[below(people.size())], IND_TEMP_1, true);
        Rec_DeleteMarked(*file, IND_TEMP_1);
        ExpectBothSidesAgree();
        for (const RecordNo m : marriages) {
            // A marriage that was deleted along with its people counts as 2, which passes the
            // check below. One that remains may have no members, as those that were made and never
            // filled, but a single member is an error.
            const int members = Mrg_IsMrg(*file, m)
                                    ? (Rec_GetHusband(*file, m) != 0) + (Rec_GetWife(*file, m) != 0) +
                                          Rec_GetChildCount(*file, m)
                                    : 2;
            EXPECT_TRUE(members >= 2 || members == 0);
        }
        // Numbers of deleted records have to leave the lists, or later steps would link people and
        // marriages that are no longer there. The lists are then filled up to their first sizes,
        // so that the steps go on with as many as before.
        std::erase_if(people, [&](RecordNo n) { return !Ind_IsInUse(*file, n); });
        std::erase_if(marriages, [&](RecordNo m) { return !Mrg_IsMrg(*file, m); });
        while (people.size() < 30) people.push_back(Person(people.size() % 2 ? SexFemale : SexMale));
        while (marriages.size() < 12) marriages.push_back(Rec_NewMrg(*file));
    }
}

// New marriages go to their places by date: behind others of the same year, and in front of
// undated ones.
TEST_F(FamilyOpsTest, MarriagesStandInOrderOfTheirDates) {
    const RecordNo man = Person(SexMale);
    const RecordNo first = Couple(man, 0, Year(1890)), last = Couple(man, 0, Year(1910)),
                   undated = Couple(man, 0);
    // The preferred marriage is kept as a place in the list, counted from 1, so 2 is the one of
    // 1910 here. The two of 1900 are then put in front of it, and the stored place has to move on
    // to 4 for it to stay preferred.
    Ind_SetNumber(*file, man, IND_PREF_MRG, 2);
    const RecordNo between = Couple(man, 0, Year(1900)), same_year = Couple(man, 0, Year(1900));
    EXPECT_EQ(Rec_GetMarriages(*file, man),
              (std::vector<RecordNo>{first, between, same_year, last, undated}));
    EXPECT_EQ(Rec_GetPrefMarriage(*file, man), last);
    // With the preferred marriage gone, the first in the list takes over.
    Rec_RemoveMarriage(*file, man, last);
    EXPECT_EQ(Rec_GetPrefMarriage(*file, man), first);
}

// Only dates that can be compared change the order. An empty date and the mere word "married" say
// nothing about time, so such marriages stay where the user put them.
TEST_F(FamilyOpsTest, MarriagesWithoutATimeKeepTheirPlaces) {
    const RecordNo man = Person(SexMale);
    const DateValue married = DateFromString(nullptr, u"married").date,
                    after = DateFromString(nullptr, u"aft 1852").date,
                    june = DateFromString(nullptr, u"Jun 1852").date;
    std::vector<RecordNo> m;
    for (const DateValue date : {DateEmpty, after, married, june}) {
        m.push_back(Rec_NewMrg(*file));
        // Only the marriage's side is written here, and the man's list is set by `sorted`.
        // Rec_AddMarriage would already place each marriage by its date and leave no wrong order
        // to mend.
        Links_SetHusband(*file, m.back(), man);
        Mrg_SetFactDate(*file, m.back(), MRG_DATE_0, date);
    }
    const auto sorted = [&](std::vector<RecordNo> marriages) {
        Links_SetMarriages(*file, man, marriages);
        Rec_SortMarriagesByDate(*file, man);
        return Rec_GetMarriages(*file, man);
    };
    // June 1852 comes before "aft 1852", so m[3] and m[1] exchange the places 2 and 4, while m[0]
    // and m[2] keep the places 1 and 3.
    EXPECT_EQ(sorted(m), (std::vector{m[0], m[3], m[2], m[1]}));
    EXPECT_EQ(sorted({m[2], m[0]}), (std::vector{m[2], m[0]}));

    // A date that is typed later moves its marriage only past those that it contradicts.
    sorted(m);
    // From the order m[0], m[3], m[2], m[1] the marriage of 1860 has to pass only m[1], which is
    // after 1852. Emptying the date again contradicts nobody, so it then stays at the end.
    Mrg_SetFactDate(*file, m[2], MRG_DATE_0, Year(1860));
    Rec_ResortMarriage(*file, m[2]);
    EXPECT_EQ(Rec_GetMarriages(*file, man), (std::vector{m[0], m[3], m[1], m[2]}));
    Mrg_SetFactDate(*file, m[2], MRG_DATE_0, DateEmpty);
    Rec_ResortMarriage(*file, m[2]);
    EXPECT_EQ(Rec_GetMarriages(*file, man).back(), m[2]);
    // The list names only two of the four. These come first in the given order, and the others
    // follow in the order they had.
    Rec_OrderMarriages(*file, man, std::vector{m[2], m[1]});
    EXPECT_EQ(Rec_GetMarriages(*file, man), (std::vector{m[2], m[1], m[0], m[3]}));
}

// The view that shows them is told later, and asks for the name as soon as the progress box is gone.
TEST_F(FamilyOpsTest, WhoWasDeletedIsNobody) {
    const RecordNo people[] = {Person(SexMale), Person(SexFemale), Person(SexMale)};
    for (const RecordNo n : people) {
        std::u16string long_name(200, u'A');
        Rec_SetFieldText(*file, IndRef(n), IND_NAME, 0, long_name, nullptr);
        Ind_SetFlag(*file, n, IND_TEMP_1, true);
    }
    Rec_DeleteMarked(*file, IND_TEMP_1);
    // The names were set before the deletion, so a text that is still found here would be a
    // remnant of the deleted record.
    for (const RecordNo n : people) EXPECT_EQ(Rec_CoupleName(*file, 0, n, {}), u"");
}

TEST_F(FamilyOpsTest, OneSidedLinksOfADamagedFileHarmNobodyElse) {
    const RecordNo husband = Person(SexMale), wife = Person(SexFemale), stranger = Person(SexMale);
    const RecordNo child = Person(SexMale), marriage = Couple(husband, wife), other = Couple(stranger, 0);
    Rec_AddChild(*file, child, {marriage});
    // The stranger names a family that doesn't name him, as partner and as child.
    Links_SetMarriages(*file, stranger, std::vector<RecordNo>{other, marriage});
    Links_SetParents(*file, stranger, std::vector<ParentLink>{{marriage}});
    // The marriage has another husband, so only the stranger's own entry may go. The link is then
    // written anew, for the deletion to meet the same contradiction.
    Rec_RemoveMarriage(*file, stranger, marriage);
    EXPECT_EQ(Rec_GetMarriages(*file, stranger), std::vector<RecordNo>{other});
    Links_SetMarriages(*file, stranger, std::vector<RecordNo>{other, marriage});
    Ind_SetFlag(*file, stranger, IND_TEMP_1, true);
    // Deleting the stranger clears up the families that he names. The husband's place and the
    // children of `marriage` must not be touched, since they aren't his.
    Rec_DeleteMarked(*file, IND_TEMP_1);
    EXPECT_FALSE(Ind_IsInUse(*file, stranger));
    EXPECT_EQ(Rec_GetHusband(*file, marriage), husband);
    EXPECT_EQ(Rec_GetChildren(*file, marriage), std::vector<RecordNo>{child});
    // The one-sided links were the stranger's alone, so with him gone both sides agree again.
    ExpectBothSidesAgree();
}

// Marks both ends of the range and leaves out the middle, which shows a loop that stops too early
// as well as one that takes too many.
TEST_F(FamilyOpsTest, WhoIsMarkedGoesFromTheFirstToTheLast) {
    const RecordNo first = Person(SexMale), second = Person(SexMale), last = Person(SexMale);
    for (const RecordNo n : {first, last}) Ind_SetFlag(*file, n, IND_TEMP_1, true);
    Rec_DeleteMarked(*file, IND_TEMP_1);
    EXPECT_TRUE(!Ind_IsInUse(*file, first) && Ind_IsInUse(*file, second) && !Ind_IsInUse(*file, last));
}

TEST_F(FamilyOpsTest, AFailedDeletionTakesNobody) {
    const RecordNo husband = Person(SexMale), wife = Person(SexFemale), marriage = Couple(husband, wife);
    // The wife's attachment is a picture that names the stranger as its owner. Deleting her runs
    // into this contradiction and fails.
    const RecordNo stranger = Person(SexMale), picture = Attch_Create(*file, stranger);
    Attch_SetIndOwner(*file, picture, stranger);
    Rec_SetAttch(*file, IndRef(wife), 1, picture);
    damaged = true;
    Undo_BeginAction(*file, 1);
    for (const RecordNo n : {husband, wife}) Ind_SetFlag(*file, n, IND_TEMP_1, true);
    EXPECT_EQ(ErrorOf([&] { Rec_DeleteMarked(*file, IND_TEMP_1); }), 523);
    // Nothing is wrong with the husband's own record, but he was marked in the same deletion, so
    // he must stay too, with the link to his wife.
    EXPECT_TRUE(Ind_IsInUse(*file, husband));
    EXPECT_EQ(Rec_GetSpouse(*file, wife, marriage), husband);
    ExpectBothSidesAgree();
}

TEST_F(FamilyOpsTest, TiesToOneParentAreTheSameInAllFamilies) {
    const RecordNo father = Person(SexMale), child = Person(SexFemale), other_child = Person(SexMale);
    const ParentSide adopted{2, true};
    const RecordNo first = Couple(father, Person(SexFemale)), second = Couple(father, Person(SexFemale));
    Rec_AddChild(*file, child, {first});
    // The father is the same man in both families, so his tie in the second is also written into
    // the first. The mothers are two women, and their ties stay apart.
    Rec_AddChild(*file, child, {second, adopted});
    EXPECT_EQ(Rec_GetParentLink(*file, child, 1), (ParentLink{first, adopted}));
    // Joining a family with children he has elsewhere, he stays to them what he was.
    const RecordNo third = Rec_NewMrg(*file);
    // Both children join while the family has no partners. When the father comes in, the one whom
    // he has adopted elsewhere gets that tie here, and the other keeps the default.
    for (const RecordNo n : {child, other_child}) Rec_AddChild(*file, n, {third});
    Rec_AddMarriage(*file, father, third, true);
    EXPECT_EQ(Rec_GetParentLink(*file, child, 3), (ParentLink{third, adopted}));
    EXPECT_EQ(Rec_GetParentLink(*file, other_child, 1), ParentLink{third});
    EXPECT_EQ(Rec_ParentageTo(*file, child, father), 2);
}

TEST_F(FamilyOpsTest, AFamilyMayComeBeforeTheOthersOfAChild) {
    const RecordNo child = Person(SexMale), first = Couple(Person(SexMale), 0),
                   second = Couple(Person(SexMale), 0), third = Couple(Person(SexMale), 0);
    const ParentSide foster{ParentageFoster, false}, adopted{ParentageAdopted, true};
    Rec_AddChild(*file, child, {first});
    // The last two arguments are the place among the family's children, where 0 is the end, and
    // the place among the child's families. The second family goes to place 1 and the third to
    // place 2, which pushes the first to place 3.
    Rec_AddChild(*file, child, {second, foster}, 0, 1);
    Rec_AddChild(*file, child, {third}, 0, 2);
    EXPECT_EQ(Rec_GetParentLinks(*file, child),
              (std::vector<ParentLink>{{second, foster}, {third}, {first}}));
    Rec_SetParentLink(*file, child, 0, {first, adopted});  // the last one
    // The child has three families, so place 4 names none and nothing may change.
    Rec_SetParentLink(*file, child, 4, {first, foster});
    EXPECT_EQ(Rec_GetParentLinks(*file, child),
              (std::vector<ParentLink>{{second, foster}, {third}, {first, adopted}}));
}

TEST_F(FamilyOpsTest, MovedChildrenKeepTheirTies) {
    const RecordNo from = Couple(Person(SexMale), 0), to = Couple(Person(SexMale), 0);
    const RecordNo both = Person(SexMale), adopted = Person(SexFemale);
    const ParentSide tie{2, false};
    // This child is in both families before the move and must not stand twice in the one that
    // takes the children.
    for (const RecordNo family : {from, to}) Rec_AddChild(*file, both, {family});
    Rec_AddChild(*file, adopted, {from, tie});
    Rec_MoveChildren(*file, from, to);
    EXPECT_EQ(Rec_GetChildCount(*file, from), 0);
    EXPECT_EQ(Rec_GetChildren(*file, to), (std::vector<RecordNo>{both, adopted}));
    EXPECT_EQ(Rec_GetParentLinks(*file, adopted), (std::vector{ParentLink{to, tie}}));
}

TEST_F(FamilyOpsTest, PartnersInTheWrongPlacesAreExchanged) {
    const RecordNo woman = Person(SexFemale), man = Person(SexMale), child = Person(SexMale);
    const RecordNo marriage = Couple(woman, man);
    // The two ties of a ParentLink belong to the places of husband and wife, in this order. When
    // the partners change places the ties have to go with them, or the woman would lose her
    // natural tie to the man.
    Rec_AddChild(*file, child, {marriage, {ParentageNatural}, {3, true}});
    Rec_FixSpouseSexes(*file, marriage);
    EXPECT_EQ(Rec_GetHusband(*file, marriage), man);
    EXPECT_EQ(Rec_GetParentLink(*file, child, 1), (ParentLink{marriage, {3, true}, {ParentageNatural}}));
    EXPECT_EQ(Rec_GetMother(*file, child, true), woman);
    // Alone, she also goes to her place, and stays the mother.
    const RecordNo alone = Couple(Person(SexFemale), 0), other = Person(SexMale);
    Rec_AddChild(*file, other, {alone});
    const RecordNo mother = Rec_GetHusband(*file, alone);
    Rec_FixSpouseSexes(*file, alone);
    EXPECT_EQ(Rec_GetWife(*file, alone), mother);
    EXPECT_EQ(Rec_GetMother(*file, other, true), mother);
    // She is still one of the two parents by birth where another woman stands in the husband's place.
    const RecordNo woman_too = Person(SexFemale), son = Person(SexMale), both = Couple(woman_too, mother),
                   without = Couple(mother, 0);
    for (const RecordNo family : {both, without}) Rec_AddChild(*file, son, {family});
    // She leaves the husband's place empty. The tie to that place becomes ParentageNone, and her
    // natural one goes with her to the mother's side.
    Rec_FixSpouseSexes(*file, without);
    EXPECT_EQ(Rec_GetParentLink(*file, son, 2), (ParentLink{without, {ParentageNone}, {ParentageNatural}}));
}

TEST_F(FamilyOpsTest, UndatedChildrenKeepTheirPlaces) {
    const RecordNo family = Couple(Person(SexMale), 0);
    std::vector<RecordNo> children;
    // A year of 0 leaves the child without a birth date. The dated ones share the places 1, 3, 4
    // and 6 among themselves as 1850, 1851, 1855 and 1860, and the undated ones hold the places 2
    // and 5.
    for (const int year : {1860, 0, 1850, 1855, 0, 1851}) {
        children.push_back(Person(SexMale));
        if (year) Ind_SetFactDate(*file, children.back(), IND_DATE_0, Year(year));
        Rec_AddChild(*file, children.back(), {family});
    }
    Rec_SortChildrenByBirth(*file, family);
    const std::vector<RecordNo>& c = children;
    EXPECT_EQ(Rec_GetChildren(*file, family), (std::vector<RecordNo>{c[2], c[1], c[5], c[3], c[4], c[0]}));
    // The last argument chooses the direction: after c[1] comes c[5], and before the first child
    // there is nobody.
    EXPECT_EQ(Rec_GetSibling(*file, c[1], 1, true), c[5]);
    EXPECT_EQ(Rec_GetSibling(*file, c[2], 1, false), 0u);
}

// Who is the father and who the mother by birth, and in whose places they stand after the sexes were mended:
// for each pair of sexes, in the order in which the two were entered.
TEST_F(FamilyOpsTest, SexTellsWhoIsFatherAndWhoIsMother) {
    std::string all;
    for (const char husband : {'-', '?', 'M', 'F'})
        for (const char wife : {'-', '?', 'M', 'F'}) {
            const auto parent = [&](char sex) {
                return sex == '-' ? 0 : Person(sex == 'M' ? SexMale : sex == 'F' ? SexFemale : SexUnknown);
            };
            const RecordNo first = parent(husband), second = parent(wife), child = Person(SexMale);
            const RecordNo marriage = Couple(first, second);
            Rec_AddChild(*file, child, {marriage});
            const auto which = [&](RecordNo n) {
                // Nobody has to be asked first, because a missing partner is 0 as well and would
                // otherwise be taken for "first" or "second".
                return !n ? "nobody" : n == first ? "first" : n == second ? "second" : "?";
            };
            all += std::string("\n") + husband + wife + " father " +
                   which(Rec_GetFather(*file, child, true)) + ", mother " +
                   which(Rec_GetMother(*file, child, true));
            // The call needs a person whose marriages it mends, so it gets whichever partner
            // exists. For the pair without partners the child stands in.
            Rec_FixMarriagesSexes(*file, first ? first : second ? second : child);
            all += std::string("; places ") + which(Rec_GetHusband(*file, marriage)) + ", " +
                   which(Rec_GetWife(*file, marriage));
        }
    // One known sex settles both roles: in "?M" the man is the father, so the other is the mother,
    // and they exchange places. Where the sexes are equal or both unknown, the order of entry
    // decides. A single partner of unknown sex is neither father nor mother, but is put in the
    // husband's place.
    EXPECT_EQ(all, R"(
-- father nobody, mother nobody; places nobody, nobody
-? father nobody, mother nobody; places second, nobody
-M father second, mother nobody; places second, nobody
-F father nobody, mother second; places nobody, second
?- father nobody, mother nobody; places first, nobody
?? father first, mother second; places first, second
?M father second, mother first; places second, first
?F father first, mother second; places first, second
M- father first, mother nobody; places first, nobody
M? father first, mother second; places first, second
MM father first, mother second; places first, second
MF father first, mother second; places first, second
F- father nobody, mother first; places nobody, first
F? father second, mother first; places second, first
FM father second, mother first; places second, first
FF father first, mother second; places first, second)");
}

TEST_F(FamilyOpsTest, TheParentsByBirthAreTheLastCoupleOfBoth) {
    const RecordNo child = Person(SexFemale);
    EXPECT_EQ(Rec_GetNaturalParents(*file, child), 0u);
    const RecordNo earlier = Couple(Person(SexMale), Person(SexFemale)),
                   later = Couple(Person(SexMale), Person(SexFemale)),
                   step = Couple(Person(SexMale), Person(SexFemale)), alone = Couple(Person(SexMale), 0);
    for (const RecordNo family : {earlier, later, alone}) Rec_AddChild(*file, child, {family});
    // This family comes last and has a natural father, but its mother is a stepmother. The one
    // before it has no mother at all. So the search has to go back to `later`, the last family in
    // which both are parents by birth.
    Rec_AddChild(*file, child, {step, {}, {ParentageStep}});
    EXPECT_EQ(Rec_GetNaturalParents(*file, child), later);
}

TEST_F(FamilyOpsTest, ParentsWhoAreLeftOutOfTreesStayWhenTheyAreParentsByBirth) {
    const RecordNo father = Person(SexMale), mother = Person(SexFemale), adoptive = Person(SexMale),
                   child = Person(SexFemale), grandfather = Person(SexMale);
    // The second value of a tie leaves that parent out of trees. It is set for both parents here,
    // but only the father is one by birth, so he is still found when left-out parents are skipped,
    // and the stepmother isn't.
    Rec_AddChild(*file, child, {Couple(father, mother), {ParentageNatural, true}, {ParentageStep, true}});
    Rec_AddChild(*file, child, {Couple(adoptive, 0), {ParentageAdopted, false}, {}});
    Rec_AddChild(*file, father, {Couple(grandfather, 0)});
    EXPECT_EQ(Rec_GetFatherIn(*file, child, true, 1), father);
    EXPECT_EQ(Rec_GetMotherIn(*file, child, true, 1), 0u);
    EXPECT_EQ(Rec_GetMotherIn(*file, child, false, 1), mother);
    EXPECT_EQ(Rec_GetFatherIn(*file, child, true, 2), adoptive);
    EXPECT_EQ(Rec_GetFatherIn(*file, child, true, 3), 0u);
    EXPECT_EQ(Rec_AncestorByNumber(*file, child, 1, false), child);
    EXPECT_EQ(Rec_AncestorByNumber(*file, child, 3, false), mother);
    // The person is 1, the father of n is 2n and the mother 2n + 1. So 4 is the father of 2, who
    // is the father of 1, and 9 would be the mother of 4, who has no parents here.
    EXPECT_EQ(Rec_AncestorByNumber(*file, child, 4, false), grandfather);
    EXPECT_EQ(Rec_AncestorByNumber(*file, child, 9, false), 0u);
    EXPECT_EQ(Rec_AncestorByNumber(*file, child, 3, true), 0u) << "no mother by birth";
}

}  // namespace
