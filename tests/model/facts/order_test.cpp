// The orders by name and by birth date follow every change of a person.

#include <random>

#include "model/facts/fact_order.h"
#include "model/facts/facts.h"
#include "model/fields/field_text.h"
#include "model/fields/fields.h"
#include "model/model_test.h"
#include "storage/indexes/name_index.h"

namespace {

struct OrderTest : ModelTest {
    // Puts the order by name and the order by birth date into one list, so that a single
    // comparison covers both.
    std::vector<IndEntry> Entries() const {
        std::vector<IndEntry> entries;
        for (const IndOrder order : {IndOrder::ByName, IndOrder::ByBirth}) {
            for (std::uint32_t i = 0; i < NameNdx_GetCount(*file, IndList::All, order); ++i)
                entries.push_back(NameNdx_GetAt(*file, i, IndList::All, order));
        }
        return entries;
    }
};

TEST_F(OrderTest, FollowsRenamesDatesAndDeletions) {
    // A fixed seed, so that a failure comes back in the same round on the next run.
    std::mt19937 random(5);
    // The surname stands between backslashes and is a run of up to 19 equal letters from a to d,
    // or empty. So few choices give many equal names and many that are the beginning of another.
    const auto name = [&] {
        return Name_SetText(u"Anna \\" + std::u16string(random() % 20, u'a' + random() % 4) + u"\\");
    };
    std::vector<RecordNo> people;
    for (int round = 0; round < 20; ++round) {
        // The action begins before people are added, so undoing it has to take the new ones out
        // again as well as revert the changes.
        Undo_BeginAction(*file, 1);
        const std::vector<IndEntry> before = Entries();
        while (people.size() < 60) people.push_back(Ind_New(*file));
        // Sixty people and at most one deletion in each of sixty steps: the last step still finds
        // somebody, so the remainder below never divides by zero.
        for (int i = 0; i < 60; ++i) {
            const std::size_t which = random() % people.size();
            const RecordNo n = people[which];
            switch (random() % 5) {
                case 0: Ind_SetName(*file, n, IND_NAME, name()); break;
                case 1: Ind_SetName(*file, n, IND_AKA, name()); break;
                case 2: Ind_SetName(*file, n, IND_AKA, {}); break;
                case 3:
                    // Nine years for sixty people, so many share a birth date and the order among
                    // equals is tested too.
                    Ind_SetFactDate(*file, n, IND_DATE_0, DateSet(1800 + random() % 9, 0, 0, DatePlain));
                    break;
                case 4:
                    Ind_Delete(*file, n);
                    // The list must lose the number with the record, or a later step would change
                    // a deleted person.
                    people.erase(people.begin() + static_cast<std::ptrdiff_t>(which));
            }
        }
        const std::vector<IndEntry> after = Entries();
        // The first toggle undoes the round and the second does it again, so the next round goes
        // on from the state that the list of people describes.
        Undo_Toggle(*file);
        EXPECT_EQ(Entries(), before);
        Undo_Toggle(*file);
        EXPECT_EQ(Entries(), after);
        // Sorting from nothing must agree with the orders kept up step by step, even among equal
        // keys.
        NameNdx_Rebuild(*file);
        ASSERT_EQ(Entries(), after) << "sorted anew, nothing changes";
    }
}

TEST_F(OrderTest, AlternateNamesStandByTheirSurnames) {
    const RecordNo n = Rec_NewInd(*file, SexFemale);
    const FIELDCODE job = Field_IndFactByName(*file, u"Sexton");
    int occurrence = 0;
    for (const char16_t* text : {u"Anna Young", u"Berta Voss", u"Carla Adams"}) {
        Ind_SetName(*file, n, IND_NAME, Name_SetText(text), occurrence);
        // The occurrence moves on only here, after the name has used it, so name and job of one
        // round share a number.
        Fact_SetLineText(*file, IndRef(n), job, occurrence++, text);
    }
    Fact_Sort(*file, IndRef(n));
    std::u16string names, jobs;
    for (int i = 0; i < 3; ++i) {
        names += Ind_GetName(*file, n, IND_NAME, i).text + u";";
        jobs += Rec_GetFieldText(*file, IndRef(n), Field_FactPart(job, FactText), i) + u";";
    }
    // The first name stays in front as the main one. The alternates go by surname, Adams before
    // Voss, although Berta would come before Carla.
    EXPECT_EQ(names, u"Anna Young;Carla Adams;Berta Voss;");
    // The same texts as undated facts keep the order in which they were entered.
    EXPECT_EQ(jobs, u"Anna Young;Berta Voss;Carla Adams;");
}

TEST_F(OrderTest, FindsWhoMayBeTheSamePerson) {
    const auto person = [&](std::u16string_view name, int year) {
        const RecordNo n = Rec_NewInd(*file, SexMale);
        Ind_SetName(*file, n, IND_NAME, Name_SetText(name));
        // Year 0 stands for a person without a birth date.
        if (year) Ind_SetFactDate(*file, n, IND_DATE_0, DateSet(year, 0, 0, DatePlain));
        return n;
    };
    const RecordNo john = person(u"John Smith", 1850), same = person(u"John Smith", 1850);
    // Two near misses, one with another year and one with another given name; neither may be
    // offered for John.
    person(u"John Smith", 1851);
    person(u"Jim Smith", 1850);
    EXPECT_EQ(Rec_FindMergeCandidate(*file, john), same);
    EXPECT_EQ(Rec_FindMergeCandidate(*file, same), john);
    for (const RecordNo n : {john, same}) Ind_SetFlag(*file, n, IND_DONT_MAKE_SAME, true);
    EXPECT_EQ(Rec_FindMergeCandidate(*file, john), 0u) << "the user knows better";

    // The child has John's name and year, so nothing but the kinship can forbid that merge.
    const RecordNo wife = Rec_NewInd(*file, SexFemale), marriage = Rec_NewMrg(*file),
                   child = person(u"John Smith", 1850);
    Rec_AddMarriage(*file, john, marriage, true);
    Rec_AddMarriage(*file, wife, marriage, false);
    Rec_AddChild(*file, child, {marriage});
    EXPECT_FALSE(Rec_CanMerge(*file, john, wife));
    EXPECT_FALSE(Rec_CanMerge(*file, john, child));
    // The flag set above keeps a person out of the suggestions, but it does not forbid the merge
    // itself.
    EXPECT_TRUE(Rec_CanMerge(*file, same, child));
    // Without a birth date the name alone suggests nobody, though the file has several people
    // called John Smith.
    EXPECT_EQ(Rec_FindMergeCandidate(*file, person(u"John Smith", 0)), 0u);
}

}  // namespace
