/*
 * Checks how people are related to a root person: by blood, as the spouse of a relative, or as a
 * relative of the spouse. Most tests build a family by name, let Kin_BuildRelations work out the
 * relations of one root, and look up single people in the result with Kin_FindRelation. Others
 * tangle families at random and compare the answers with slower searches written here. Relations
 * are worked out from the file as it stands, so the families have to be complete before they are
 * built.
 */
#include "model/kin/relations.h"

#include <map>
#include <random>
#include <set>

#include "model/kin/ancestry.h"
#include "model/model_test.h"

namespace {

constexpr auto Blood = RelationKind::Blood, InLaw = RelationKind::SpouseOfRelative,
               BySpouse = RelationKind::RelativeOfSpouse;

// People are named by words; capitals are women.
struct RelationsTest : ModelTest {
    // The first mention of a name makes the person, later ones find the same record. "-" gives 0,
    // nobody.
    RecordNo Of(const std::string& name) {
        RecordNo& n = people[name];
        if (!n && name != "-")
            n = Rec_NewInd(*file, std::isupper(static_cast<unsigned char>(name[0])) ? SexFemale : SexMale);
        return n;
    }
    // Each call makes a new marriage, even for a couple that has one already, and a child named in
    // several calls gets several pairs of parents. The two ParentSide values say how the children
    // belong to the father and to the mother.
    RecordNo Family(const std::string& husband, const std::string& wife,
                    std::initializer_list<const char*> children, ParentSide father = {},
                    ParentSide mother = {}) {
        const RecordNo marriage = Rec_NewMrg(*file);
        if (husband != "-") Rec_AddMarriage(*file, Of(husband), marriage, true);
        if (wife != "-") Rec_AddMarriage(*file, Of(wife), marriage, false);
        for (const char* child : children) Rec_AddChild(*file, Of(child), {marriage, father, mother});
        return marriage;
    }
    std::string NameOf(RecordNo n) const {
        for (const auto& [name, number] : people)
            if (number == n) return name;
        return "-";
    }

    // The root's parents are cousins; their common grandparents are `gg` and `GG`. The mother was married
    // before.
    void MakePedigree() {
        Family("gg", "GG", {"g1", "g2"});
        Family("gg", "GG2", {"Half"});
        Family("g1", "G1", {"father", "Aunt"});
        Family("g2", "G2", {"Mother", "uncle"});
        Family("father", "Mother", {"root", "Sister"});
        Family("first", "Mother", {"halfbrother"});
        Family("father", "Second", {});
        Family("uncle", "UncleWife", {"cousin"});
        Family("cousin", "-", {"cousinson"});
        Family("sisman", "Sister", {"niece"});
        Family("fl", "Ml", {"Wife", "brotherinlaw"});
        Family("root", "Wife", {"son"});
        Family("ex", "Wife", {"stepson"});
        // The same couple once more, in a marriage of its own, because the tie to the parents
        // given here is meant for this child and not for `son`.
        Family("root", "Wife", {"adopted"}, {2}, {2});
    }

    std::map<std::string, RecordNo> people;
};

// `up` counts the generations from the root to the common ancestor, `down` those from there to the
// person: a sister is 1 and 1, a cousin 2 and 2. For a relative of the spouse the count starts at
// the spouse; for the spouse of a relative it ends at the relative. Where `ancestor` is null it is
// not compared, as full siblings have two who would do.
struct Expected {
    const char* name;
    RelationKind kind;
    int up, down;
    bool half = false, not_natural = false;
    const char* ancestor = nullptr;
};

TEST_F(RelationsTest, TellsTheClosestRelation) {
    MakePedigree();
    const Expected table[] = {
        {"root", Blood, 0, 0, false, false, "root"},
        {"father", Blood, 1, 0, false, false, "father"},
        {"son", Blood, 0, 1, false, false, "root"},
        {"adopted", Blood, 0, 1, false, true, "root"},
        {"Sister", Blood, 1, 1},
        {"niece", Blood, 1, 2},
        {"halfbrother", Blood, 1, 1, true, false, "Mother"},
        {"Aunt", Blood, 2, 1},
        {"cousin", Blood, 2, 2},
        {"cousinson", Blood, 2, 3},
        {"gg", Blood, 3, 0, false, false, "gg"},
        {"Half", Blood, 3, 1, true, false, "gg"},
        {"Wife", BySpouse, 0, 0},
        {"stepson", BySpouse, 0, 1, false, false, "Wife"},
        {"fl", BySpouse, 1, 0},
        {"brotherinlaw", BySpouse, 1, 1},
        {"Second", InLaw, 1, 0},
        {"first", InLaw, 1, 0},
        {"sisman", InLaw, 1, 1},
        {"UncleWife", InLaw, 2, 1},
        {"GG2", InLaw, 3, 0},
    };
    const Relations relations = Kin_BuildRelations(*file, Of("root"), {.closest_only = true});
    for (const Expected& expected : table) {
        SCOPED_TRACE(expected.name);
        const auto found = Kin_FindRelation(relations, Of(expected.name));
        ASSERT_EQ(found.size(), 1u);
        EXPECT_EQ(found[0].kind, expected.kind);
        EXPECT_EQ(std::pair(found[0].up, found[0].down), std::pair(expected.up, expected.down));
        EXPECT_EQ(found[0].half, expected.half);
        EXPECT_EQ(found[0].not_natural, expected.not_natural);
        // A relation by marriage names the marriage it goes through; one by blood leaves it 0.
        EXPECT_EQ(found[0].marriage != 0, expected.kind != Blood);
        if (expected.ancestor) {
            EXPECT_EQ(NameOf(found[0].ancestor), expected.ancestor);
        }
        // Building the relations also leaves a mark in the file: whoever was found carries this
        // flag.
        EXPECT_TRUE(Ind_GetFlag(*file, Of(expected.name), IND_TEMP_1));
    }
    EXPECT_TRUE(Kin_FindRelation(relations, Of("ex")).empty()) << "the spouse of a spouse is nobody";
    EXPECT_FALSE(Ind_GetFlag(*file, Of("ex"), IND_TEMP_1));
}

TEST_F(RelationsTest, TellsEveryRelationOfMarriedCousins) {
    MakePedigree();
    const Relations relations = Kin_BuildRelations(*file, Of("root"));
    using Ways = std::vector<std::tuple<RelationKind, int, int>>;
    const auto ways = [&](const char* name) {
        Ways found;
        for (const Relation& relation : Kin_FindRelation(relations, Of(name)))
            found.emplace_back(relation.kind, relation.up, relation.down);
        return found;
    };
    // As the father's cousin she is related a second time.
    EXPECT_EQ(ways("Mother"), (Ways{{Blood, 1, 0}, {Blood, 3, 2}}));
    // Through the mother he is her brother, up 2 to `g2` and down 1. Through the father the way
    // goes up 3 to `gg` and then down 2 by way of `g2`.
    EXPECT_EQ(ways("uncle"), (Ways{{Blood, 2, 1}, {Blood, 3, 2}}));
    // Two lines lead to him, one through each parent, but both are 3 long and so count as one
    // relation.
    EXPECT_EQ(ways("gg"), (Ways{{Blood, 3, 0}}));
    EXPECT_EQ(ways("root"), (Ways{{Blood, 0, 0}}));

    // Limits leave people out, but not those behind them.
    const Relations near = Kin_BuildRelations(*file, Of("root"), {.ancestors = 3, .cousins = 2});
    // He is 3 up and the limit of 3 already leaves him out, as the limit of 2 does with the
    // cousin. `Half`, up 3 and down 1, is still reached through him.
    EXPECT_TRUE(Kin_FindRelation(near, Of("gg")).empty());
    EXPECT_TRUE(Kin_FindRelation(near, Of("cousin")).empty());
    EXPECT_EQ(Kin_FindRelation(near, Of("Half")).size(), 1u);
}

// In families tangled at random, nobody is nearer than the nearest common ancestor makes him.
TEST_F(RelationsTest, AChildOfBothIsNoStepchildAndInLawsMayBeGrandparents) {
    Family("gf", "Gfwife", {"father"});
    Family("gmhusband", "Gm", {"Mother"});
    Family("gf", "Gm", {});  // late in life
    Family("father", "Mother", {"root"});
    Family("root", "Wife", {"son"});
    Family("other", "Wife", {"son"});
    const Relations relations = Kin_BuildRelations(*file, Of("root"));
    // He is the child of the root and also of his wife with another man; the relation by blood
    // keeps him from being listed again as her child.
    EXPECT_EQ(Kin_FindRelation(relations, Of("son")).size(), 1u);
    EXPECT_EQ(Kin_FindRelation(relations, Of("Gfwife")).size(), 1u);
    // She is the mother's mother and also the wife of the father's father, with whom she has no
    // child. Both relations are kept, the one by blood first.
    const auto both = Kin_FindRelation(relations, Of("Gm"));
    ASSERT_EQ(both.size(), 2u);
    EXPECT_EQ(both[0].kind, Blood);
    EXPECT_EQ(both[1].kind, InLaw);
}

TEST_F(RelationsTest, NobodyIsNearerThanFound) {
    std::mt19937 random(7);
    std::vector<RecordNo> people;
    for (int i = 0; i < 80; ++i) {
        people.push_back(Rec_NewInd(*file, i % 2 ? SexFemale : SexMale));
        if (i < 12) continue;
        const RecordNo marriage = Rec_NewMrg(*file);
        // Even places are men, odd ones women, and parents are drawn from those made so far, so no
        // loop can arise. The draw can hit the newest person as her own mother: with 14 people the
        // place 13 is possible. The check on `mother + 1` then leaves the child without a mother.
        const std::size_t father = random() % (people.size() / 2) * 2,
                          mother = random() % (people.size() / 2) * 2 + 1;
        if (father + 1 < people.size()) Rec_AddMarriage(*file, people[father], marriage, true);
        if (mother + 1 < people.size()) Rec_AddMarriage(*file, people[mother], marriage, false);
        Rec_AddChild(*file, people.back(), {marriage});
    }
    // Goes up one generation after the other. An ancestor already entered is not entered again, so
    // each keeps the length of the shortest line to him. The person himself is in it with 0, which
    // lets an ancestor of the root count as the common ancestor.
    const auto generations_to = [&](RecordNo from) {
        std::map<RecordNo, int> above{{from, 0}};
        for (std::vector<RecordNo> open{from}; !open.empty(); open.erase(open.begin())) {
            for (const bool mother : {false, true}) {
                const RecordNo parent = (mother ? Rec_GetMother : Rec_GetFather)(*file, open[0], false);
                if (parent && above.emplace(parent, above[open[0]] + 1).second) open.push_back(parent);
            }
        }
        return above;
    };
    const RecordNo root = people[70];
    const auto above_root = generations_to(root);
    const Relations closest = Kin_BuildRelations(*file, root, {.closest_only = true});
    const Relations all = Kin_BuildRelations(*file, root);
    for (const RecordNo person : people) {
        // 1000 stands for having no common ancestor, more than any sum that 80 people can give.
        int nearest = 1000;
        for (const auto& [ancestor, up] : generations_to(person)) {
            if (above_root.contains(ancestor)) nearest = std::min(nearest, up + above_root.at(ancestor));
        }
        const auto found = Kin_FindRelation(closest, person);
        const bool blood = !found.empty() && found[0].kind == Blood;
        EXPECT_EQ(blood ? found[0].up + found[0].down : 1000, nearest) << person;
        // Asking for the closest relation only must shorten the lists but lose nobody.
        ASSERT_EQ(Kin_FindRelation(all, person).empty(), found.empty());
        if (blood) {
            EXPECT_EQ(Kin_FindRelation(all, person)[0].up + Kin_FindRelation(all, person)[0].down, nearest);
        }
    }
}

// All lines that lead up from somebody, each from him to the ancestor.
std::vector<std::vector<RecordNo>> LinesAbove(const FamilyFile& file, RecordNo person) {
    // The list grows while it is walked, hence the index: adding a line may move the others and
    // would invalidate an iterator. The first line is the person alone, so `up` and `down` can be
    // 0. It ends only where nobody descends from himself.
    std::vector<std::vector<RecordNo>> lines{{person}};
    for (std::size_t i = 0; i < lines.size(); ++i) {
        for (const bool mother : {false, true}) {
            const RecordNo parent = (mother ? Rec_GetMother : Rec_GetFather)(file, lines[i].back(), false);
            if (!parent) continue;
            lines.push_back(lines[i]);
            lines.back().push_back(parent);
        }
    }
    return lines;
}

// Villages where nearly everybody is everybody's cousin, in several ways.
TEST_F(RelationsTest, TheTwoLinesOfARelationMeetOnlyInTheAncestor) {
    std::mt19937 random(3);
    constexpr int size = 24, founders = 12, generation = 6;
    for (int village = 0; village < 40; ++village) {
        std::vector<RecordNo> people;
        for (int i = 0; i < size; ++i) {
            people.push_back(Rec_NewInd(*file, i % 2 ? SexFemale : SexMale));
            if (i < founders) continue;
            const RecordNo marriage = Rec_NewMrg(*file);
            const auto parent = [&](int sex) {
                // Places are paired, man and woman, and the parents come from the six pairs before
                // the child's own: for place 12 from pairs 0 to 5, for place 23 from pairs 5 to
                // 10. So few couples to choose from make cousins marry, and parents always precede
                // their children.
                return people[(i / 2 - generation + random() % generation) * 2 + sex];
            };
            Rec_AddMarriage(*file, parent(0), marriage, true);
            Rec_AddMarriage(*file, parent(1), marriage, false);
            Rec_AddChild(*file, people.back(), {marriage});
        }
        const Relations relations = Kin_BuildRelations(*file, people.back());
        const auto lines = LinesAbove(*file, people.back());
        for (const RecordNo person : people) {
            // The lengths of all pairs of lines that end in the same ancestor and share nobody
            // before him. The first person of `up` who is also in `down` must be its last. Root,
            // father, grandfather and father, grandfather meet in the father already, so they do
            // not count as meeting in the grandfather.
            std::set<std::pair<int, int>> real;
            for (const auto& up : lines)
                for (const auto& down : LinesAbove(*file, person))
                    if (up.back() == down.back() && std::ranges::find_first_of(up, down) == up.end() - 1)
                        real.emplace(up.size() - 1, down.size() - 1);
            for (const Relation& relation : Kin_FindRelation(relations, person))
                if (relation.kind == Blood) {
                    EXPECT_TRUE(real.contains({relation.up, relation.down})) << relation.up << relation.down;
                }
        }
    }
}

TEST_F(RelationsTest, LeavesOutWhomTreesLeaveOut) {
    Family("foster", "-", {"root", "fosterbrother"}, {2});
    // The `true` takes the father, and whoever is reached through him, out of the relations even
    // without `natural_only`. The foster family above stays in until that option is set.
    Family("hidden", "-", {"root", "hiddenbrother"}, {2, true});
    Family("own", "-", {"root"});
    Relations relations = Kin_BuildRelations(*file, Of("root"));
    EXPECT_EQ(Kin_FindRelation(relations, Of("fosterbrother")).size(), 1u);
    EXPECT_TRUE(Kin_FindRelation(relations, Of("hidden")).empty());
    EXPECT_TRUE(Kin_FindRelation(relations, Of("hiddenbrother")).empty());
    relations = Kin_BuildRelations(*file, Of("root"), {.natural_only = true});
    EXPECT_TRUE(Kin_FindRelation(relations, Of("foster")).empty());
    EXPECT_EQ(Kin_FindRelation(relations, Of("own")).size(), 1u);
    EXPECT_TRUE(Kin_IsAncestor(*file, Of("root"), Of("hidden"))) << "here everyone counts";
}

// Both wives come from one family: who is near to the one is far from the other.
TEST_F(RelationsTest, TheNearestOfTwoSpousesRelationsCounts) {
    Family("old", "-", {"fl", "uncle"});
    Family("fl", "-", {"First", "brother"});
    Family("brother", "-", {"nephew"});
    Family("uncle", "-", {"Second", "cousin"});
    Family("root", "First", {});
    Family("root", "Second", {});
    const Relations closest = Kin_BuildRelations(*file, Of("root"), {.closest_only = true});
    // Counted from whichever wife is nearer: `fl` is the father of `First`, up 1, but only the
    // uncle of `Second`, up 2 and down 1. `old` is 2 up from both and still is listed once.
    const std::tuple<const char*, int, int> table[] = {{"fl", 1, 0},     {"uncle", 1, 0},  {"brother", 1, 1},
                                                       {"nephew", 1, 2}, {"cousin", 1, 1}, {"old", 2, 0}};
    for (const auto& [name, up, down] : table) {
        const auto found = Kin_FindRelation(closest, Of(name));
        ASSERT_EQ(found.size(), 1u) << name;
        EXPECT_EQ(std::pair(int{found[0].up}, int{found[0].down}), std::pair(up, down)) << name;
    }
}

TEST_F(RelationsTest, SiblingsNeedNoParents) {
    // The marriage has no partners, but its children are siblings all the same.
    Family("-", "-", {"a", "B"});
    Family("-", "B", {"nephew"});
    const Relations relations = Kin_BuildRelations(*file, Of("a"));
    ASSERT_EQ(Kin_FindRelation(relations, Of("nephew")).size(), 1u);
    // One up to the parents of whom there is no record, two down by way of `B`. The members not
    // named here must have their defaults.
    EXPECT_EQ(Kin_FindRelation(relations, Of("nephew"))[0], (Relation{Of("nephew"), Blood, 1, 2}));
    EXPECT_TRUE(Kin_ShareAncestor(*file, Of("a"), Of("nephew")));
    EXPECT_FALSE(Kin_IsEitherAncestor(*file, Of("a"), Of("nephew")));
    EXPECT_TRUE(Kin_IsEitherAncestor(*file, Of("B"), Of("nephew")));
    Kin_MarkAncestors(*file, Of("nephew"));
    EXPECT_EQ(file->marks.Count(), 2u);
}

TEST_F(RelationsTest, ManyGenerationsAreNoLoop) {
    // More than 255, so a distance kept in eight bits would not pass.
    constexpr int generations = 300;
    std::vector<RecordNo> line;
    for (int i = 0; i < generations; ++i) {
        line.push_back(Rec_NewInd(*file, SexMale));
        const RecordNo family = Rec_NewMrg(*file);
        if (i == 0) continue;
        Rec_AddMarriage(*file, line[i - 1], family, true);
        Rec_AddChild(*file, line[i], {family});
    }
    for (const bool closest : {false, true}) {
        const auto distance = [&](RecordNo root, RecordNo other) {
            const Relations relations = Kin_BuildRelations(*file, root, {.closest_only = closest});
            const Relation& found = Kin_FindRelation(relations, other).front();
            // Positive for an ancestor and negative for a descendant: 299 up from the last of the
            // line, 299 down from the first.
            return found.up - found.down;
        };
        EXPECT_EQ(distance(line.back(), line.front()), generations - 1);
        EXPECT_EQ(distance(line.front(), line.back()), 1 - generations);
    }
}

TEST_F(RelationsTest, LoopsEndInAnError) {
    Family("a", "-", {"b", "brother"});
    Family("b", "-", {"c"});
    Family("c", "-", {"a"});
    for (const bool closest : {false, true}) {
        // The root is itself in the loop. Both ways of building must stop with this error instead
        // of going round for ever.
        EXPECT_EQ(ErrorOf([&] { Kin_BuildRelations(*file, Of("b"), {.closest_only = closest}); }), 427);
    }
    EXPECT_TRUE(Kin_IsAncestor(*file, Of("a"), Of("b")));
    // The person comes first, the supposed ancestor second: `a` is the father of `brother`, and
    // `brother` is no ancestor of his. The loop above `a` must not keep the search from ending.
    EXPECT_FALSE(Kin_IsAncestor(*file, Of("a"), Of("brother")));
}

// In the second half somebody also descends from himself.
TEST_F(RelationsTest, ManyPairsGetTheAnswersOfSinglePairs) {
    constexpr RecordNo most = 60;
    std::mt19937 random(1);
    // The new people are taken to have the numbers 1 to 60, in this order; everything below draws
    // numbers instead of keeping a list.
    for (RecordNo n = 1; n <= most; ++n) Rec_NewInd(*file, n % 2 ? SexMale : SexFemale);
    const auto someone = [&](RecordNo from, RecordNo to) { return from + random() % (to - from); };
    for (const bool loops : {false, true}) {
        for (int i = 0; i < 12; ++i) {
            const RecordNo oldest = someone(1, most - 12), family = Rec_NewMrg(*file);
            Rec_AddMarriage(*file, oldest, family, true);
            Rec_AddMarriage(*file, oldest + 1, family, false);
            // Without loops the child's number is higher than those of both parents, so no line
            // can return to its start. With loops it is lower, and the families of the first half
            // are still in the file.
            const RecordNo child = loops ? someone(1, oldest) : someone(oldest + 2, most + 1);
            Rec_AddChild(*file, child, {family});
        }
        // Made anew in each half, after its families are in. The question is the same in both
        // directions, so each pair is asked once, 1770 in all.
        Ancestry ancestry(*file);
        for (RecordNo a = 1; a <= most; ++a)
            for (RecordNo b = a + 1; b <= most; ++b)
                ASSERT_EQ(ancestry.IsEitherAncestor(a, b), Kin_IsEitherAncestor(*file, a, b))
                    << a << ' ' << b;
    }
}

}  // namespace
