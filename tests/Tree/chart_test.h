/*
 * Builds families in a test file and checks the chart sheets laid out from them. ChartTest enters
 * the people, in fixed patterns or at random, TestMeasurer supplies box sizes that follow from the
 * record number alone, and IsTidy judges the finished sheet. No fonts or windows are needed for
 * the sizes, and a random family is governed by its seed.
 */
#pragma once
// Families to make charts of, and what must hold of every sheet.

#include <map>
#include <random>

#include "Tree/chart_sheet.h"
#include "model/model_test.h"

struct ChartTest : ModelTest {
    ChartTest() { Cache_SetPageLimit(4096); }

    RecordNo Person(Sex sex = SexMale) { return Rec_NewInd(*file, sex); }
    // A 0 for husband or wife leaves that side of the family without a partner.
    RecordNo Family(RecordNo husband, RecordNo wife, const std::vector<RecordNo>& children = {}) {
        const RecordNo family = Rec_NewMrg(*file);
        if (husband) Rec_AddMarriage(*file, husband, family, true);
        if (wife) Rec_AddMarriage(*file, wife, family, false);
        for (const RecordNo child : children) Rec_AddChild(*file, child, {family});
        return family;
    }
    std::vector<RecordNo> People(int count) {
        std::vector<RecordNo> people(count);
        for (RecordNo& person : people) person = Person();
        return people;
    }

    // Two cousins who married, their child, and their fathers' parents.
    struct Cousins {
        RecordNo child, he, she, his_father, her_father, grandfather, grandmother;
    };
    Cousins MarriedCousins() {
        // Braced initialisers run from left to right, so the values must follow the order of the
        // fields: only she and grandmother are female.
        const Cousins c{Person(), Person(), Person(SexFemale), Person(),
                        Person(), Person(), Person(SexFemale)};
        Family(c.grandfather, c.grandmother, {c.his_father, c.her_father});
        Family(c.his_father, 0, {c.he});
        Family(c.her_father, 0, {c.she});
        Family(c.he, c.she, {c.child});
        return c;
    }

    // In each generation brother and sister have the next two children, so that trees double with each. The
    // first man and the last.
    std::pair<RecordNo, RecordNo> MarriedSiblings(int generations) {
        const RecordNo first = Person();
        RecordNo he = first, she = Person(SexFemale);
        // The first couple counts as a generation: 3 makes two rounds and six people, 1 makes no
        // round and returns the first man twice. The argument must be at least 1.
        while (--generations) {
            const RecordNo son = Person(), daughter = Person(SexFemale);
            Family(he, she, {son, daughter});
            he = son, she = daughter;
        }
        return {first, he};
    }

    // Grows from one person in all directions, with second marriages, single parents, foster parents and
    // marriages within the family. -> everyone, that person first
    std::vector<RecordNo> RandomFamily(unsigned seed, std::size_t size) {
        std::mt19937 random(seed);
        const auto one_in = [&](unsigned n) { return random() % n == 0; };
        std::vector<RecordNo> people;
        // Parents stand one generation before their children and spouses share theirs, so nobody
        // can become his own ancestor.
        std::map<RecordNo, int> generation;
        const auto add = [&](Sex sex, int of) {
            generation[people.emplace_back(Person(sex))] = of;
            return people.back();
        };
        const auto children = [&](int most, int of) {
            std::vector<RecordNo> all(random() % (most + 1));
            for (RecordNo& child : all) child = add(one_in(2) ? SexMale : SexFemale, of);
            return all;
        };
        add(SexMale, 0);
        // The size is tested between rounds only, and a round adds up to six people, so the result
        // can exceed it by five. Of ten people the first is picked in 19 percent of the draws, the
        // last in 1 percent.
        while (people.size() < size) {
            // The first people are chosen most, so that the first one gets ancestors and descendants.
            const RecordNo person = people[std::min(random() % people.size(), random() % people.size())];
            const int own = generation[person];
            const int parents = Rec_GetParentsCount(*file, person);
            // Two in three of those without parents get some; one in twenty of those with one set
            // gets a second, as foster parents. The rest go on to the marriage branch.
            if (!parents ? !one_in(3) : parents == 1 && one_in(20)) {
                const RecordNo family = Family(one_in(6) ? 0 : add(SexMale, own - 1),
                                               one_in(6) ? 0 : add(SexFemale, own - 1), children(2, own));
                const ParentSide side{parents ? ParentageFoster : ParentageNatural};
                // Both partners can be missing and the list of children empty; this brother then
                // keeps person from being the family's only member.
                if (!Rec_GetSpouse(*file, 0, family) && !Rec_GetChildCount(*file, family))
                    Rec_AddChild(*file, add(SexMale, own), {family});
                Rec_AddChild(*file, person, {family, side, side}, 0);
                for (const RecordNo younger : children(1, own)) Rec_AddChild(*file, younger, {family});
            } else if (Rec_GetMarriageCount(*file, person) < 1 + 3 * one_in(4)) {
                const bool man = Ind_GetSex(*file, person) == SexMale;
                RecordNo spouse = people[random() % people.size()];
                // Somebody already there is taken only if of the same generation and the other
                // sex, and then half the time; this rules out person as well. Otherwise one in
                // eight marries nobody and the rest get a newcomer.
                if (generation[spouse] != own || Ind_GetSex(*file, spouse) == Ind_GetSex(*file, person) ||
                    !one_in(2))
                    spouse = one_in(8) ? 0 : add(man ? SexFemale : SexMale, own);
                std::vector<RecordNo> theirs = children(5, own + 1);
                if (!spouse) theirs.push_back(add(SexMale, own + 1));
                Family(man ? person : spouse, man ? spouse : person, theirs);
            }
        }
        return people;
    }
};

// Boxes of quite different sizes.
struct TestMeasurer : ChartMeasurer {
    // Widths run from 900 to 3399, heights from 600 to 1499. Person 1 gets 900 + 419 = 1319 by 600
    // + 329 = 929.
    Extent Box(const ChartPerson& who) override {
        return {900 + who.individual * 7919 % 2500, 600 + who.individual * 104729 % 900};
    }
    Extent ContinuationBox() override { return {1700, 600}; }
    Length LabelWidth(int) override { return 2000; }
};

inline bool Overlap(const Place& a, const Place& b) {
    // Strict comparisons let places touch: one that ends at 10 and one that begins at 10 don't
    // overlap.
    return a.x < b.right() && b.x < a.right() && a.y < b.bottom() && b.y < a.bottom();
}

// No box lies on another, no line runs through a box, and no line crosses another.
inline testing::AssertionResult IsTidy(const ChartSheet& sheet) {
    for (const ChartBox& box : sheet.boxes) {
        for (const ChartBox& other : sheet.boxes)
            if (&box < &other && Overlap(box.place, other.place))
                return testing::AssertionFailure()
                       << box.who.individual << " lies on " << other.who.individual;
        // A line becomes a place without width or height, which overlaps only where it enters the
        // inside, so it may end at a box's edge. This expects x1 <= x2 and y1 <= y2.
        for (const ChartLine& line : sheet.lines)
            if (Overlap(box.place, {line.x1, line.y1, line.x2 - line.x1, line.y2 - line.y1}))
                return testing::AssertionFailure() << "a line runs through " << box.who.individual;
    }
    // The strict tests find a level and an upright line that cut through each other. Lines that
    // merely meet, as at a corner or a branch, are allowed.
    for (const ChartLine& level : sheet.lines)
        for (const ChartLine& upright : sheet.lines)
            if (level.x1 < upright.x1 && upright.x2 < level.x2 && upright.y1 < level.y1 &&
                level.y2 < upright.y2)
                return testing::AssertionFailure() << "lines cross at " << upright.x1 << ", " << level.y1;
    return testing::AssertionSuccess();
}
