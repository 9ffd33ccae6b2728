// Somebody mends families at random, and takes it back.

#include <functional>
#include <random>
#include <set>

#include "editors/relations/people_commands_test.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "texts/editors.h"

namespace {

constexpr int DetachingLosesData = Text::DetachingLosesData, DeletingLosesData = Text::DeletingLosesData;

// Runs random commands on a small file, one walk for each seed. After every change it checks
// weddings, parents by birth, and that undo and redo restore the links exactly.
class RandomFamilies : public PeopleCommandsTest, public testing::WithParamInterface<int> {
  protected:
    // n must not be 0. The remainder is used because the numbers of mt19937 are fixed by the
    // standard while those of the library's distributions are not, so a seed repeats its walk.
    int Below(std::size_t n) { return static_cast<int>(random_() % n); }
    RecordNo OneOf(const People& people) { return people[static_cast<std::size_t>(Below(people.size()))]; }

    People Everybody() {
        People all;
        // Record 0 stands for nobody, so counting starts at 1.
        for (RecordNo n = 1; n < Ind_GetTableSize(*file); ++n)
            if (Ind_IsInUse(*file, n)) all.push_back(n);
        return all;
    }
    // The marriages that carry a date, which is what a command could lose unnoticed.
    std::set<RecordNo> Weddings() {
        std::set<RecordNo> all;
        for (RecordNo n = 1; n < Aux_GetCount(*file); ++n)
            if (Mrg_IsMrg(*file, n) && Mrg_GetFactDate(*file, n, MRG_DATE_0) != DateEmpty) all.insert(n);
        return all;
    }
    // Everybody with his parents, ties, marriages and their members.
    std::string Links() {
        std::string text;
        // Writes each number with a blank after it. As text, two states are compared at once,
        // order included, and can be printed when they differ.
        const auto add = [&](auto... numbers) { ((text += std::to_string(numbers) + ' '), ...); };
        for (const RecordNo n : Everybody()) {
            add(n);
            for (const ParentLink& link : Rec_GetParentLinks(*file, n))
                add(link.marriage, link.father.parentage, link.mother.parentage);
            for (const RecordNo m : Rec_GetMarriages(*file, n)) {
                add(m, Rec_GetHusband(*file, m), Rec_GetWife(*file, m));
                for (const RecordNo child : Rec_GetChildren(*file, m)) add(child);
            }
            text += '\n';
        }
        return text;
    }

    // With parents on record there is an even chance of their family; otherwise one of the
    // person's own marriages is taken. Somebody with neither is shown by himself or, as often, as
    // a child without parents.
    ShownFamily FamilyAround(RecordNo person) {
        const RecordNo parents = Rec_GetFirstParents(*file, person);
        const People marriages = Rec_GetMarriages(*file, person);
        if (parents && Below(2)) return Family_OfMarriage(*file, parents);
        if (!marriages.empty()) return Family_OfMarriage(*file, OneOf(marriages));
        return parents || Below(2) ? Family_OfPerson(*file, person) : ShownFamily{.lone_child = person};
    }

    bool RunAnyCommand() {
        const People all = Everybody();
        const RecordNo person = OneOf(all);
        ShownFamily family = FamilyAround(person);
        ask = {};
        // Picked blindly: the three may be the same, or be the person himself, so senseless
        // requests are tried too.
        ask.choices = {OneOf(all), OneOf(all), OneOf(all)};
        ask.siblings = Below(2);
        // Attaching is listed twice to come up twice as often, or the families would fall apart
        // faster than they grow. Deleting is skipped with eight people or fewer, so OneOf does not
        // run out of them.
        const std::function<bool()> commands[] = {
            [&] { return Rel_AttachChild(*file, family, ask); },
            [&] { return Rel_AttachChild(*file, family, ask); },
            [&] { return Rel_AttachSpouse(*file, family, ask); },
            [&] { return Rel_AttachSpouse(*file, family, ask); },
            [&] { return Rel_DetachChild(*file, family, person, ask); },
            [&] { return Rel_DetachSpouse(*file, family, person, ask); },
            [&] { return all.size() > 8 && Rel_DeleteFocused(*file, family, person, ask); },
            [&] { return Rel_InsertChild(*file, family, 1, ask); },
            [&] { return Rel_SortChildren(*file, family, ask); },
        };
        const bool changed = commands[Below(std::size(commands))]();
        // A command may change "family" through the reference, and what it then shows must still
        // have a member.
        EXPECT_TRUE(!changed || Rel_CountMembers(*file, Family_AsStored(*file, family)) > 0)
            << "an empty page";
        return changed;
    }

    // The warning stands at the end of a longer question. RunAnyCommand empties "ask" first, so
    // this speaks of the last command only.
    bool WasWarned() const {
        return std::ranges::any_of(ask.asked, [](const std::u16string& question) {
            return question.ends_with(Rel_Text(DetachingLosesData)) ||
                   question.ends_with(Rel_Text(DeletingLosesData));
        });
    }

    void Step() {
        const std::string before = Links();
        const std::set<RecordNo> weddings = Weddings();
        const bool changed = RunAnyCommand();
        const std::string after = Links();
        // A command that reports no change must have left the links alone.
        EXPECT_TRUE(changed || after == before);
        // A toggle now would take back an earlier step instead.
        if (!changed) return;
        // Every wedding from before must still be there unless a warning was given. Both sides are
        // sets and so in the order that includes needs.
        EXPECT_TRUE(std::ranges::includes(Weddings(), weddings) || WasWarned()) << before + "->\n" + after;
        for (const RecordNo n : Everybody()) {
            // The 0 is put in from the start, so an unknown parent adds nothing. The limit of 3
            // thus means two different people at most, as in {0, 4, 7}.
            std::set<RecordNo> by_birth{0};
            for (const ParentLink& link : Rec_GetParentLinks(*file, n)) {
                if (link.father.parentage == ParentageNatural)
                    by_birth.insert(Rec_GetHusband(*file, link.marriage));
                if (link.mother.parentage == ParentageNatural)
                    by_birth.insert(Rec_GetWife(*file, link.marriage));
            }
            EXPECT_LE(by_birth.size(), 3u) << n << " in\n" << before + "->\n" + after;
        }
        Undo_Toggle(*file);
        EXPECT_EQ(Links(), before);
        EXPECT_EQ(Weddings(), weddings);
        // One time in three the change stays undone, so the next command also gets to start from
        // such a state.
        if (Below(3) == 0) return;
        Undo_Toggle(*file);
        EXPECT_EQ(Links(), after);
    }

    void EnterAWedding() {
        const People marriages = Rec_GetMarriages(*file, OneOf(Everybody()));
        if (marriages.empty()) return;
        // Done without a command, so it needs an action of its own to stay apart from the step
        // before.
        Undo_BeginAction(*file, 0);
        Mrg_SetFactDate(*file, marriages[0], MRG_DATE_0, DateSet(1850 + Below(40), 0, 0, DatePlain));
        // The date has just changed, so the marriage may have to move to another place in the
        // order.
        Rec_ResortMarriage(*file, marriages[0]);
    }

    std::mt19937 random_{static_cast<unsigned>(GetParam())};
};

TEST_P(RandomFamilies, WeddingsGoWithAWarningOnlyAndUndoBringsAllBack) {
    // Five women and five men by turns, with years from 1800 to 1845.
    for (int i = 0; i < 10; ++i) Person(u"Somebody", i % 2 ? SexMale : SexFemale, 1800 + i * 5);
    // Stops at the first failure, as later steps would only report the same broken file again.
    for (int step = 0; step < 150 && !HasFailure(); ++step) {
        Step();
        if (Below(4) == 0) EnterAWedding();
    }
}
// Ten walks, with the seeds 0 to 9.
INSTANTIATE_TEST_SUITE_P(Seeds, RandomFamilies, testing::Range(0, 10));

}  // namespace
