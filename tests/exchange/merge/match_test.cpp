/*
 * Builds small families in a scratch file and checks which people and sources the duplicate search
 * pairs, how strongly, and what it says of their relatives. Most tests add records, let Verdict
 * make a new Matcher and run Dup_FindPeople, and compare the sizes of the resulting lists as a row
 * of letters. A Matcher is made only after the records it has to judge. Tests that go through
 * several cases call Cache_Rollback between them, so that the people of one case can't pair with
 * those of the next. Others ask the Matcher about single pairs, or look at the differences and
 * texts the user is shown.
 */
#include <set>

#include "exchange/merge/dialogs/merge_sheet.h"
#include "exchange/merge/match/duplicates.h"
#include "merge_test.h"
#include "model/kept_family.h"
#include "model/sources/sources.h"
#include "support/kept_text.h"

namespace {

// One letter stands for one pair, in the fixed order S sure, C candidates, O overlaps, W weak, R
// conflicts. "COO" is thus one candidate and two overlaps, and an empty string means that no list
// holds a pair.
struct MatchTest : KeptFamily<MergeTest> {
    // What the search makes of a file with one pair.
    std::string Verdict(RecordNo first_appended = 0) {
        // The matcher is made anew on each call, so it sees the people added since the last one.
        // The same first_appended goes to the matcher and to the search. With 0 everybody is
        // compared with everybody, otherwise the records from that number on are the newcomers.
        Matcher matcher(*file, first_appended);
        const PeoplePairs pairs = Dup_FindPeople(*file, matcher, first_appended);
        return std::string(pairs.sure.size(), 'S') + std::string(pairs.candidates.size(), 'C') +
               std::string(pairs.overlaps.size(), 'O') + std::string(pairs.weak.size(), 'W') +
               std::string(pairs.conflicts.size(), 'R');
    }
};

TEST_F(MatchTest, NamesAndBirthsDecide) {
    // Dates count by whether they can mean the same time. "Jan 1900" has room for 2 Jan 1900, so
    // the pair is asked about, while "Feb 1900" hasn't and the pair is dropped. Likewise "Abt
    // 1900" reaches 1905, but "Bef 1900" doesn't reach 1901. Spelling gets some room too: Smyth is
    // near enough to Smith, Smythe isn't.
    const struct {
        const char16_t *name_a, *born_a, *name_b, *born_b;
        const char* verdict;
    } cases[] = {
        {u"John Smith", u"1 Jan 1900", u"John Smith", u"1 Jan 1900", "S"},
        {u"John Smith", u"1 Jan 1900", u"John Smith", u"2 Jan 1900", ""},
        {u"John Smith", u"Jan 1900", u"John Smith", u"2 Jan 1900", "C"},
        {u"John Smith", u"Feb 1900", u"John Smith", u"2 Jan 1900", ""},
        {u"John Smith", u"Abt 1900", u"John Smith", u"1905", "C"},
        {u"John Smith", u"Bef 1900", u"John Smith", u"1901", ""},
        {u"John Smith", u"1870", u"John Smith", u"Bet 1850 and 1880", "C"},
        {u"John Smith", u"", u"John Smith", u"", "C"},
        {u"John Smith", u"1900", u"John Smith", u"", "W"},
        {u"J. Smith", u"1900", u"John Smith", u"1900", "C"},
        {u"J. Smith", u"Abt 1900", u"John Smith", u"1900", "W"},
        {u"William Smith", u"1900", u"Bill Smith", u"1900", "C"},
        {u"John Paul Smith", u"1900", u"Paul John SMITH", u"1900", "C"},
        {u"John Paul Smith", u"1900", u"John Henry Smith", u"1900", ""},
        {u"John Smith Jr.", u"1900", u"John Smith Sr.", u"1900", ""},
        {u"John Smith", u"1900", u"John Smyth", u"1900", "C"},
        {u"John Smith", u"1900", u"John Smythe", u"1900", ""},
        {u"John Carlson", u"1900", u"John Karlson", u"1900", ""},
    };
    for (const auto& one : cases) {
        Person(*file, one.name_a, one.born_a);
        Person(*file, one.name_b, one.born_b);
        EXPECT_EQ(Verdict(), one.verdict)
            << ToUtf8(std::u16string(one.name_a) + one.born_a + one.name_b + one.born_b);
        // Takes both people out again. Left in, they would pair with the next case's people, many
        // of whom are called John Smith too.
        Cache_Rollback(*file);
    }
}

// Some programs make "1 January 1850" of a year.
TEST_F(MatchTest, ADayOnWhichManyAreBornTellsNothing) {
    // Two John Smiths born on 1 Jan 1900 are a sure pair when they are alone, as the first case of
    // NamesAndBirthsDecide shows. Here six people share the day, so it no longer proves anything
    // and the two are only a candidate. The other four names are there to make the day common and
    // pair with nobody.
    for (const char16_t* name :
         {u"John Smith", u"John Smith", u"Ole Dahl", u"Per Vik", u"Al Moe", u"Bo Lund"})
        Person(*file, name, u"1 Jan 1900");
    EXPECT_EQ(Verdict(), "C");
}

TEST_F(MatchTest, WhateverDiffersIsAskedAbout) {
    // The last number is the occurrence. Where it is 1, the first birth or name stays equal on
    // both sides and a second one is added to one of them. Even such an addition must keep the
    // pair among the candidates.
    const std::tuple<FIELDCODE, const char16_t*, int> cases[] = {
        {IND_LINE_0, u"York", 0}, {IND_LINE_1, u"York", 0}, {IND_DATE_1, u"1950", 0},
        {IND_DATE_0, u"1901", 1}, {IND_NAME, u"Jack", 1},   {IND_DEATH_CAUSE, u"Age", 0},
        {IND_CITY, u"York", 0},   {IND_LINE_5, u"Smith", 0}};
    for (const auto& [code, text, occurrence] : cases) {
        Person(*file, u"John Smith", u"1900");
        Set(Person(*file, u"John Smith", u"1900"), code, text, occurrence);
        // The code is printed because the verdict is the same for each row and wouldn't tell which
        // field failed.
        EXPECT_EQ(Verdict(), "C") << code;
        Cache_Rollback(*file);
    }
}

// In a small file both Muller and Mullen, and Smith and Smyth, are found. In a large one only
// surnames with the same first three letters meet: "Mul" is shared, but "Smi" and "Smy" differ, so
// the second pair is no longer found.
TEST_F(MatchTest, ALargeFileWantsThreeLettersOfTheSurname) {
    Person(*file, u"John Muller", u"1900");
    // Shares the first letters with the others but neither given name nor time, so he must not add
    // a pair to either verdict.
    Person(*file, u"Zeno Müller", u"1700");
    Person(*file, u"John Mullen", u"1900");
    Person(*file, u"John Smith", u"1900");
    Person(*file, u"John Smyth", u"1900");
    EXPECT_EQ(Verdict(), "CC");
    // Fills the file up to 1000 people. Each of them has a year of his own, because equal years
    // would make pairs among the fillers and spoil the count.
    for (int year = 1000; Ind_GetCount(*file) < 1000; ++year)
        Person(*file, u"Al Other", ToUtf16(std::to_string(year)));
    EXPECT_EQ(Verdict(), "C");
}

// The search needn't look at each pair, so it could miss some. This test scores all 8385 pairs of
// 130 people one by one and demands that the search finds the same set, no more and no fewer.
TEST_F(MatchTest, FindsWhatComparingAllWithAllFinds) {
    // The lists hold initials, nicknames, other spellings, a suffix, inexact dates and empty
    // values, so that people meet under names that don't begin alike or aren't there at all.
    const char16_t* given[] = {u"John", u"J.", u"Jack", u"Paul", u"John Paul", u"Paul J.", u"Ann", u""};
    const char16_t* surnames[] = {u"Smith", u"SMITH", u"Smyth", u"Smithe", u"Hill", u"Smith Jr.", u""};
    const char16_t* births[] = {u"",        u"", u"1850", u"Abt 1853", u"3 Mar 1850", u"Bet 1800 and 1860",
                                u"Bef 1820"};
    constexpr int people = 130;  // few enough that nobody gets more pairs than are kept
    for (int i = 0; i < people; ++i)
        Person(*file, std::u16string(given[i % 8]) + u' ' + surnames[i / 8 % 7], births[i % 37 % 7]);
    // Parents and children lie 0, 3, 5 and 9 behind n, and n moves by 7. These leave different
    // remainders when divided by 7, so nobody belongs to two families. The first family is 1 and 4
    // with the children 6 and 10, the next 8 and 11 with 13 and 17.
    for (RecordNo n = 1; n + 9 <= people; n += 7) Family(*file, n, n + 3, {n + 5, n + 9});

    Matcher matcher(*file);
    // Both sets hold the pair with the lower number first, since b starts at a + 1. A pair the
    // search returned the other way round would count as different. Pairs excluded only through
    // their relatives belong to the expected ones, because the search lists them as conflicts.
    std::set<std::pair<RecordNo, RecordNo>> expected, found;
    for (RecordNo a = 1; a <= people; ++a)
        for (RecordNo b = a + 1; b <= people; ++b)
            if (const Matcher::Result pair = matcher.Dup_ScorePair(a, b);
                (!pair.score.excluded || pair.relatives_conflict) && Merge_MayMerge(*file, a, b))
                expected.emplace(a, b);
    // The lists are thrown together: here it only matters that a pair is found, not how it is
    // judged.
    const PeoplePairs pairs = Dup_FindPeople(*file, matcher, 0);
    for (const PairList* list :
         {&pairs.sure, &pairs.candidates, &pairs.overlaps, &pairs.weak, &pairs.conflicts})
        for (const PairEntry& pair : *list) found.emplace(pair.first, pair.second);
    // Two empty sets would be equal as well. This makes sure that the comparison had something to
    // compare.
    EXPECT_GT(expected.size(), 300u);
    EXPECT_EQ(found, expected);
}

TEST_F(MatchTest, RelativesCount) {
    // By name and date alone these two could be one, for "Abt 1900" and "Abt 1905" overlap. Only
    // the family made below keeps them apart.
    const RecordNo father = Person(*file, u"John Smith", u"Abt 1900"),
                   son = Person(*file, u"John Smith", u"Abt 1905");
    Family(*file, father, 0, {son});
    EXPECT_EQ(Verdict(), "") << "father and son";
    Cache_Rollback(*file);

    // One John Smith has a known father and the other has no parents at all. Unknown parents don't
    // contradict known ones, so the pair isn't excluded, but it isn't sure either.
    Person(*file, u"John Smith", u"1900");
    Family(*file, Person(*file, u"Al Smith"), 0, {Person(*file, u"John Smith", u"1900")});
    EXPECT_EQ(Verdict(), "C") << "parents are known of one of them";
    Cache_Rollback(*file);

    // Siblings of one name and without dates may be one child entered twice or two children, so
    // the user has to decide.
    const RecordNo mother = Person(*file, u"Ann Smith", u"1850", SexFemale);
    Family(*file, 0, mother, {Person(*file, u"Infant Smith"), Person(*file, u"Infant Smith")});
    EXPECT_EQ(Verdict(), "C") << "two children of one name";
    Cache_Rollback(*file);

    // The two agree in name and year, and only their families speak against them: a has two wives,
    // b has no known wife but two children. That puts the pair among the conflicts instead of
    // dropping it.
    const RecordNo a = Person(*file, u"John Smith", u"1900"), b = Person(*file, u"John Smith", u"1900");
    Family(*file, a, Person(*file, u"Ann Hill"));
    Family(*file, a, Person(*file, u"Eve Ross"));
    // Tom is made before Zoe, so Zoe gets the number child + 1, though she stands first in the
    // family.
    const RecordNo child = Person(*file, u"Tom Smith");
    Family(*file, b, 0, {Person(*file, u"Zoe Smith"), child});
    EXPECT_EQ(Verdict(), "R");
    Matcher matcher(*file);
    EXPECT_EQ(matcher.Merge_ExplainPair(a, b),
              (std::vector{MarriagesExclude, MarriageCountsDiffer, ChildCountsDiffer}));
    // Of a there is no child to show, hence 0. Of b it is Zoe, the first in the family's order and
    // not the one with the lowest number.
    EXPECT_EQ(matcher.Merge_FindRelativeForCode(a, b, ChildCountsDiffer), std::pair(RecordNo{0}, child + 1));
}

// Twenty families of a few names, alike and unlike: how near each two of their fathers and children are, and
// what the report says of their relatives.
TEST_F(MatchTest, FamiliesAreComparedOneByOne) {
    const char16_t *wives[] = {u"Ann Hill", u"A. Hill", u"Ann Hull", u"Eve Ross", u""},
                   *children[] = {u"Tom Smith", u"T. Smith", u"Zoe Smith", u"Tom Smyth"};
    const char16_t* births[] = {u"1850", u"1850", u"", u"Abt 1852"};
    std::vector<RecordNo> compared;
    // The remainders differ from line to line so that the traits mix. Every seventh father is a J.
    // Smith, every fifth family has no wife, every third has a second child. Changing one of them
    // shifts many lines of the kept text.
    for (int i = 0; i < 20; ++i) {
        const RecordNo father = Person(*file, i % 7 ? u"John Smith" : u"J. Smith", births[i % 4]);
        const std::u16string_view wife = wives[i % 5];
        const RecordNo child = Person(*file, children[i % 3], i % 2 ? u"1880" : u"");
        std::vector<RecordNo> all{child};
        if (i % 3 == 0) all.push_back(Person(*file, children[(i + 1) % 4]));
        const RecordNo family =
            Family(*file, father, wife.empty() ? 0 : Person(*file, wife, u"1855", SexFemale), all);
        if (i % 4 == 1) Set(*file, MrgRef(family), MRG_DATE_0, u"1875");
        if (i % 6 == 5) Family(*file, father, Person(*file, u"Eve Ross", {}, SexFemale));
        // The links of a child are counted from 1. The family is followed by the tie to the
        // father, here adopted, and the tie to the mother, here natural.
        if (i % 5 == 2) Rec_SetParentLink(*file, child, 1, {family, {ParentageAdopted}, {ParentageNatural}});
        // The year grows with i / 8, so the families 3 and 7 share 1900, 11 and 15 share 1901, and
        // 19 has 1902. Some of these dates therefore agree and some don't.
        if (i % 4 == 3) Ind_SetFactDate(*file, father, IND_DATE_1, DateSet(1900 + i / 8, 0, 0, DatePlain));
        // Fathers land on even places and children on odd ones. The steps of two below rely on
        // this to compare fathers with fathers and children with children.
        compared.insert(compared.end(), {father, child});
    }
    Matcher matcher(*file);
    std::string all;
    for (std::size_t i = 0; i < compared.size(); ++i)
        for (std::size_t k = i + 2; k < compared.size(); k += 2) {
            const RecordNo a = compared[i], b = compared[k];
            const Matcher::Result result = matcher.Dup_ScorePair(a, b);
            const MatchScore& score = result.score;
            // Pairs that are excluded on their own account would only fill the text. Those
            // excluded through relatives stay and are written as "no".
            if (score.excluded && !result.relatives_conflict) continue;
            all += std::to_string(a) + " " + std::to_string(b) + ": " +
                   (score.excluded ? "no" : std::to_string(score.points)) +
                   (score.asked ? ", deaths differ" : "") + (score.certain ? " certain" : "");
            for (const CheckCode code : matcher.Merge_ExplainPair(a, b)) {
                auto [of_a, of_b] = matcher.Merge_FindRelativeForCode(a, b, code);
                // For these codes the matcher names families, not people. They are turned into the
                // husbands' numbers, and 0, which means none, stays 0.
                if (code == ParentCountsDiffer || code == ParentsExclude || code == ParentagesDiffer ||
                    code == ParentsNotExact)  // families, by their fathers
                    of_a = of_a ? Rec_GetHusband(*file, of_a) : 0,
                    of_b = of_b ? Rec_GetHusband(*file, of_b) : 0;
                all += ", " + std::to_string(code) + " " + std::to_string(of_a) + "/" + std::to_string(of_b);
            }
            all += "\n";
        }
    ExpectAsKept("match_families", all);
}

TEST_F(MatchTest, OfSeveralWhoAreAlikeOneIsAskedAbout) {
    // Three equal people make three pairs. One is asked about, and the other two share a person
    // with it and become overlaps.
    const RecordNo first = Person(*file, u"John Smith", u"1900");
    for (int i = 0; i < 2; ++i) Person(*file, u"John Smith", u"1900");
    EXPECT_EQ(Verdict(), "COO");
    // With the second and third as newcomers only their pairs with the first remain, one candidate
    // and one overlap.
    EXPECT_EQ(Verdict(first + 1), "CO") << "newcomers aren't compared with each other";
    for (int i = 0; i < 100; ++i) Person(*file, u"John Smith", u"1900");
    // Now 102 newcomers match the first, but no more than 63 of those pairs come back, one
    // candidate and 62 overlaps.
    EXPECT_EQ(Verdict(first + 1), "C" + std::string(62, 'O'));
}

// Rasmus Bakken, his wife and their children, in two files. S is merged without a question, C is asked about.
TEST_F(MatchTest, WhatRelativesSayDecidesWhoIsOne) {
    struct Child {
        const char16_t *name, *born, *died = u"";
    };
    // The verdict covers the children, the father and the mother together, so "CCC" is one pair of
    // each. In "CC" the two sons are no pair, and in "SSSO" the second Jens of the other file is
    // left as an overlap.
    const struct {
        const char *what, *verdict;
        const char16_t* father_born;
        std::vector<Child> own, others;
    } cases[] = {
        {"names and years are shared by strangers",
         "CCC",
         u"1670",
         {{u"Jens Bakken", u"1704"}},
         {{u"Jens Bakken", u"1704"}}},
        {"a day isn't", "SSS", u"1670", {{u"Jens Bakken", u"3 May 1704"}}, {{u"Jens Bakken", u"3 May 1704"}}},
        {"a son of another time is somebody else's",
         "CC",
         u"",
         {{u"Jens Bakken", u"3 May 1704", u"1773"}},
         {{u"Jens Bakken", u"4 Apr 1716", u"1795"}}},
        {"a birth that was corrected is asked about",
         "CCC",
         u"1 Jan 1670",
         {{u"Jens Bakken", u"3 May 1704"}},
         {{u"Jens Bakken", u"4 Apr 1705"}}},
        {"so is a name",
         "CCC",
         u"1 Jan 1670",
         {{u"Jens Bakken", u"3 May 1704"}},
         {{u"Johan Hansen", u"3 May 1704"}}},
        {"a sure pair counts before a weaker one",
         "SSSO",
         u"1 Jan 1670",
         {{u"Jens Bakken", u"3 May 1704"}},
         {{u"Jens Bakken", u"3 May 1704"}, {u"Jens Bakken", u""}}},
    };
    for (const auto& one : cases) {
        // The children are entered before their parents, so the first child has the lowest number
        // of the family. That number is returned as the start of the newcomers. With the father
        // entered first, he would count as one of the old people. The list of children must not be
        // empty.
        const auto add = [&](const std::vector<Child>& family) {
            std::vector<RecordNo> children;
            for (const Child& child : family) {
                children.push_back(Person(*file, child.name, child.born));
                Set(children.back(), IND_DATE_1, child.died);
            }
            const RecordNo father = Person(*file, u"Rasmus Bakken", one.father_born);
            Family(*file, father, Person(*file, u"Mari Lien", u"1672", SexFemale), children);
            return children.front();
        };
        add(one.own);
        // The own family is in the file already when the other is added, so only pairs across the
        // two families are counted.
        EXPECT_EQ(Verdict(add(one.others)), one.verdict) << one.what;
        Cache_Rollback(*file);
    }
}

// Hans married Maria Wilk, and Maria Lis, with whom he had Nils. The other file has Nils, Hans and Maria.
TEST_F(MatchTest, OfTwoWivesTheMotherOfTheSameChildIsAskedAbout) {
    const auto add = [&](const char16_t* mother) {
        // The son comes first for the sake of others[0], which serves as the first newcomer's
        // number below.
        const RecordNo son = Person(*file, u"Nils Berg", u"7 Jul 1830"),
                       father = Person(*file, u"Hans Berg", u"3 Mar 1800"),
                       wife = Person(*file, mother, u"", SexFemale);
        Family(*file, father, wife, {son});
        return std::array{son, father, wife};
    };
    // The wrong wife is entered before the mother and has the lower number. Just taking the first
    // Maria would pick her.
    const RecordNo second = Person(*file, u"Maria Wilk", u"", SexFemale);
    const auto own = add(u"Maria Lis"), others = add(u"Maria");
    Family(*file, own[1], second);
    Matcher matcher(*file, others[0]);
    const PeoplePairs pairs = Dup_FindPeople(*file, matcher, others[0]);
    // The newcomer is the second of a pair, so the new Maria is looked up there, and the first
    // tells whom she was matched with.
    const auto asked = std::ranges::find(pairs.candidates, others[2], &PairEntry::second);
    ASSERT_NE(asked, pairs.candidates.end());
    EXPECT_EQ(asked->first, own[2]);
    Cache_Rollback(*file);
}

TEST_F(MatchTest, SourcesPairByTitle) {
    // Title A comes twice with nothing else, B with two authors, C with three and D alone. That
    // gives one identical pair, one differing pair, and for the three of C a head and one more
    // pair of the group. D must not turn up anywhere.
    for (const auto& [title, author] : {std::pair(u"A", u""),
                                        {u"A", u""},
                                        {u"B", u"x"},
                                        {u"B", u"y"},
                                        {u"C", u"x"},
                                        {u"C", u"y"},
                                        {u"C", u"z"},
                                        {u"D", u""}}) {
        MasterSource fields;
        fields.title = title, fields.author = author;
        Cite_WriteSource(*file, Cite_NewSource(*file), fields);
    }
    const SourcePairs pairs = Dup_FindSources(*file);
    for (const auto& [list, title] : {std::pair(pairs.identical, u"A"),
                                      {pairs.differing, u"B"},
                                      {pairs.group_heads, u"C"},
                                      {pairs.group_rest, u"C"}}) {
        ASSERT_EQ(list.size(), 1u);
        EXPECT_EQ(Cite_GetSourceTitle(*file, list[0].second), title);
    }
}

TEST_F(MatchTest, BehindADifferingOccurrenceAllAreListed) {
    const RecordNo a = Person(*file, u"John Smith", u"1900"), b = Person(*file, u"John Smith", u"1900");
    for (const RecordNo n : {a, b}) {
        // The first occurrence is equal, the second differs as B and Bb, the third is C on both
        // sides. Once the second differs, the third is listed too and doesn't count as equal. The
        // list names the fact by its date field, though only its text was set.
        Set(n, IND_LINE_5, u"A");
        Set(n, IND_LINE_5, n == a ? u"B" : u"Bb", 1);
        Set(n, IND_LINE_5, u"C", 2);
    }
    const Differences found = Merge_Differences(*file, IndRef(a), IndRef(b));
    EXPECT_EQ(found.list, (std::vector<Difference>{{IND_DATE_5, 1}, {IND_DATE_5, 2}}));
    EXPECT_EQ(found.equal, 4u);  // name, birth, the first occurrence, sex
}

TEST_F(MatchTest, LongValuesAreShownFromWhereTheyPart) {
    // The 500 letters are cut to 117 and a trailing " ...", 121 characters together.
    EXPECT_EQ(MergeDlg_Shorten(std::u16string(500, u'a'), 0), std::u16string(117, u'a') + u" ...");
    MergeJob job(*file);
    const RecordNo a = Person(*file, u"John Smith", u"1900"), b = Person(*file, u"John Smith", u"1900");
    Ind_SetFactLine(*file, a, IND_MEDICAL, std::u16string(300, u'x') + u"Gout" + std::u16string(200, u'y'));
    Ind_SetFactLine(*file, b, IND_MEDICAL, std::u16string(300, u'x'));
    // The second person of the pair stands on the left, so a gives the left text and b the right
    // one.
    const MergeRow row = MergeSheet_OfPeople(job, {b, a}).differences.at(0);
    // The texts part at character 300. The left one is shown from 16 characters before that, and
    // 16 + 4 + 93 with both marks makes 121 again. The right one ends where they part, so its last
    // 116 characters are shown.
    EXPECT_EQ(row.left, u"... " + std::u16string(16, u'x') + u"Gout" + std::u16string(93, u'y') + u" ...");
    EXPECT_EQ(row.right, u"... " + std::u16string(116, u'x'));
}

}  // namespace
