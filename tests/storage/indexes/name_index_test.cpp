/*
 * Keeps a plain map of people beside the family file and requires the name and birth indexes to
 * list exactly what sorting that map gives. Random people are added, changed and removed through
 * helpers that update file and map together, with undo and reopening in between. Other tests look
 * up typed names, list marked people, and damage or outdate the indexes to see them report errors
 * and be rebuilt from the records. Whoever changes people in the file must change the map as well,
 * or the comparison fails.
 */
#include "storage/indexes/name_index.h"

#include <map>
#include <random>

#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "storage/check/index_check.h"
#include "storage/people_test.h"

namespace {

using Entries = std::vector<IndEntry>;

struct NameIndexTest : PeopleTest {
    std::map<RecordNo, TestPerson> people;  // as they should be

    // What a plain sort gives.
    Entries Sorted(IndOrder order) const {
        Entries entries;
        for (const auto& [n, person] : people) {
            // Variant 0 is the person's name and variant 1 the alternate one, so somebody with
            // both is listed twice.
            entries.push_back({n, 0});
            if (!person.aka.empty()) entries.push_back({n, 1});
        }
        std::ranges::sort(entries, [&](IndEntry a, IndEntry b) {
            const TestPerson &left = people.at(a.individual), &right = people.at(b.individual);
            const int names = Locale_StringCompare(a.variant ? left.aka : left.name,
                                                   b.variant ? right.aka : right.name, IgnoreCase);
            // An unknown year is 0 and therefore comes before all known ones.
            const int births = left.year - right.year;
            const auto first =
                order == IndOrder::ByName ? std::pair(names, births) : std::pair(births, names);
            // Comparing with (0, 0) lets the first part that isn't zero decide: (0, -3) comes
            // before, (1, -3) after. "berg" and "Berg" are equal here, so the year decides between
            // them, and after that the record number and variant, which leaves no ties.
            if (first != std::pair(0, 0)) return first < std::pair(0, 0);
            return std::pair(a.individual, a.variant) < std::pair(b.individual, b.variant);
        });
        return entries;
    }
    Entries Read(IndOrder order, IndList list = IndList::All) const {
        Entries entries;
        for (std::uint32_t i = 0; i < NameNdx_GetCount(*file, list, order); ++i) {
            entries.push_back(NameNdx_GetAt(*file, i, list, order));
        }
        return entries;
    }
    // A failed ASSERT leaves only this function; the test that called it goes on.
    void ExpectInOrder() const {
        for (const IndOrder order : {IndOrder::ByName, IndOrder::ByBirth}) {
            const Entries entries = Sorted(order);
            ASSERT_EQ(Read(order), entries);
            // Every seventh entry is also looked up the other way, from the entry to its position.
            for (std::uint32_t i = 0; i < entries.size(); i += 7) {
                ASSERT_EQ(NameNdx_Find(*file, entries[i], IndList::All, order), i);
            }
        }
        ASSERT_TRUE(NameNdx_Check(*file, false));
    }

    // The fixed seed makes the draws repeat from run to run.
    std::mt19937 random{5};
    unsigned Dice(unsigned sides) { return random() % sides; }
    // There are only 45 combinations of names, one of them empty, so equal names are frequent and
    // the later sort keys get used. One person in ten has an alternate name and one in three no
    // year.
    TestPerson Somebody() {
        const char16_t* surnames[] = {u"",      u"1st",  u"berg",   u"Berg", u"Östlund",
                                      u"Smith", u"Zola", u"Иванов", u"王"};
        const char16_t* given[] = {u"", u", Ann", u", Émile", u", Emile", u", John"};
        return {surnames[Dice(9)] + std::u16string(given[Dice(5)]),
                Dice(10) ? u"" : u"Known As " + std::u16string(1, u'A' + Dice(26)),
                Dice(3) ? 1700 + static_cast<int>(Dice(60)) : 0};
    }
    RecordNo AddOne() {
        const TestPerson person = Somebody();
        const RecordNo n = Add(person);
        people[n] = person;
        return n;
    }
    // Needs at least one person, since Dice(0) would divide by zero.
    RecordNo AnyOf() { return std::next(people.begin(), Dice(static_cast<unsigned>(people.size())))->first; }
};

TEST_F(NameIndexTest, KeepsTheOrderOfAPlainSortWhateverHappens) {
    for (const int growth : {75, 20}) {  // many more people first, then fewer and fewer until nobody is left
        // The test for growth keeps the first round from ending at once, while there is nobody
        // yet.
        for (int step = 0; step < 40 && (growth > 50 || !people.empty()); ++step) {
            // The map has no undo of its own, so both states are kept and swapped in along with
            // the file's.
            const auto before = people;
            Undo_BeginAction(*file, 20);
            for (int i = 0; i < 100; ++i) {
                if (people.empty() || static_cast<int>(Dice(100)) < growth) {
                    AddOne();
                } else if (const RecordNo n = AnyOf(); Dice(3) == 0) {
                    Change(n, people[n] = Somebody());
                } else {
                    Remove(n);
                    people.erase(n);
                }
            }
            const auto after = people;
            if (step % 4 == 0) {
                Undo_Toggle(*file);
                people = before;
                ExpectInOrder();
                Undo_Toggle(*file);
                people = after;
            }
            // The order isn't checked right after reopening. After step 20, for example, a hundred
            // more changes go into the reopened index before step 21 looks at it.
            if (step % 10 == 0) Reopen();
            if (step % 4 == 1) ExpectInOrder();
        }
        ExpectInOrder();
    }
}

TEST_F(NameIndexTest, ManyNewcomersAreSortedInTogether) {
    for (const int newcomers : {900, 20, 300}) {
        Undo_BeginAction(*file, 20);
        for (int i = 0; i < newcomers; ++i) {
            AddOne();
            const RecordNo n = AnyOf();
            // The person changed may be a newcomer whose place in the order nobody has asked for
            // yet.
            Change(n, people[n] = Somebody());
        }
        const auto after = std::exchange(people, {});
        Undo_Toggle(*file);  // before anybody has read the order
        Undo_Toggle(*file);
        people = after;
        // The last 300 go unread into the reopening, which must not lose them.
        if (newcomers != 300) ExpectInOrder();
    }
    Reopen();
    ExpectInOrder();
}

// A list that shows its end is drawn anew when people come.
TEST_F(NameIndexTest, TheEndOfTheListIsReadAnewAfterNewcomers) {
    for (const int newcomers : {900, 20, 500}) {
        const std::uint32_t before = NameNdx_GetCount(*file);
        for (int i = 0; i < newcomers; ++i) AddOne();
        for (const IndOrder order : {IndOrder::ByName, IndOrder::ByBirth}) {
            if (before) {
                // The former last position is read first. It usually holds somebody else by now,
                // so an entry remembered from before would show up here.
                EXPECT_EQ(NameNdx_GetAt(*file, before - 1, IndList::All, order), Sorted(order)[before - 1]);
            }
            // Reads the new end as well, so that the next newcomers arrive after the end has been
            // read.
            NameNdx_GetAt(*file, NameNdx_GetCount(*file) - 1, IndList::All, order);
        }
    }
}

TEST_F(NameIndexTest, FindsTypedNames) {
    for (const char16_t* name :
         {u"", u"1st, Ann", u"Abel, Carl", u"Åberg, Ann", u"García, Ana", u"Müller, Hans", u"Smith, Ann",
          u"Smith, John", u"Smithson, Al", u"Strauß, Jo", u"Иванов, Пётр", u"王, 小明"}) {
        people[Add({name, u"", 0})] = {name, u"", 0};
    }
    // previous is the text before the last keystrokes, and found is null where the search should
    // lead nowhere. "smithers" typed at once settles for "Smith, Ann", but "smithe" after "smith"
    // finds nothing better than what "smith" had already found.
    struct {
        const char16_t *typed, *previous, *found;
    } const cases[] = {
        {u"s", u"", u"Smith, Ann"},
        {u"SMITH, J", u"smith, ", u"Smith, John"},
        {u"Smith, Ann", u"smith, an", u"Smith, Ann"},  // the whole name
        {u"smithso", u"smith", u"Smithson, Al"},
        {u"smithers", u"", u"Smith, Ann"},      // as much as fits
        {u"smithe", u"smith", nullptr},         // the user is there already
        {u"garcia", u"garci", u"García, Ana"},  // accents needn't be typed,
        {u"å", u"", u"Åberg, Ann"},             // but count when they are
        {u"ab", u"a", u"Abel, Carl"},
        {u"strauss", u"", u"Strauß, Jo"},
        {u"müx", u"", u"Müller, Hans"},
        {u"1", u"", u"1st, Ann"},
        {u"иван", u"ива", u"Иванов, Пётр"},
        {u"王", u"", u"王, 小明"},
        {u"x", u"", nullptr},
        {u"", u"", nullptr},
    };
    for (const IndOrder order : {IndOrder::ByName, IndOrder::ByBirth}) ASSERT_EQ(Read(order), Sorted(order));
    // With everybody marked, both lists hold the same entries and one table serves for both.
    for (const auto& person : people) file->marks.Set(person.first, true);
    NameNdx_BuildMarkedList(*file);
    for (const IndList list : {IndList::All, IndList::Marked}) {
        for (const auto& [typed, previous, found] : cases) {
            const std::uint32_t position = NameNdx_FindPrefix(*file, typed, previous, list);
            // Nobody here has an alternate name, so the number of people is also the number of
            // entries, and that position means not found.
            EXPECT_EQ(position == people.size(), found == nullptr) << ToUtf8(typed);
            if (!found) continue;
            EXPECT_EQ(ToUtf8(people[NameNdx_GetAt(*file, position, list).individual].name), ToUtf8(found));
        }
    }
}

TEST_F(NameIndexTest, ListsMarkedPeopleInBothOrders) {
    for (int i = 0; i < 500; ++i) AddOne();
    // The same person may be drawn twice, so the expected size is taken from the marks and not
    // from the 40.
    for (int i = 0; i < 40; ++i) file->marks.Set(AnyOf(), true);
    for (const IndOrder order : {IndOrder::ByName, IndOrder::ByBirth}) {
        Entries expected = Sorted(order);
        std::erase_if(expected, [&](IndEntry entry) { return !file->marks.Has(entry.individual); });
        EXPECT_EQ(NameNdx_BuildMarkedList(*file, order), expected.size());
        file->marks.Clear();
        EXPECT_EQ(Read(order, IndList::Marked), expected) << "the list stays when the marks go";
        EXPECT_EQ(NameNdx_Find(*file, expected.back(), IndList::Marked, order), expected.size() - 1);
        // The marks are needed again for the other order, both for the expected list and for
        // building the real one.
        for (const IndEntry entry : expected) file->marks.Set(entry.individual, true);
        NameNdx_FreeMarkedList(*file, order);
        EXPECT_EQ(NameNdx_GetCount(*file, IndList::Marked, order), 0u);
    }
}

TEST_F(NameIndexTest, DamageGivesAnErrorAndIsMendedFromTheRecords) {
    for (int i = 0; i < 1500; ++i) AddOne();
    int noticed = 0;
    for (int round = 0; round < 100; ++round) {
        Undo_BeginAction(*file, 20);
        const FileStream stream = Dice(2) ? StreamNameIndex : StreamBirthIndex;
        for (unsigned left = 1 + Dice(4); left; --left) {
            // Three times in four the byte lies in one of the first five pages of the stream,
            // otherwise among 56 bytes of the header. It becomes random, 0 or 0xFF.
            std::uint8_t* place = Dice(4) ? Cache_PageForWrite(*file, stream, Dice(5)) + Dice(PageSize)
                                          : file->header.At(HdrNameIndex + static_cast<int>(Dice(56)));
            *place = static_cast<std::uint8_t>(Dice(3) ? random() : 0xFF * Dice(2));
        }
        noticed += !NameNdx_Check(*file, false);
        const int error = ErrorOf([&] {
            for (const IndOrder order : {IndOrder::ByName, IndOrder::ByBirth}) {
                // The count may itself be damaged, so the limit keeps the loop short.
                for (std::uint32_t i = 0; i < std::min(NameNdx_GetCount(*file), 2000u); i += 13) {
                    NameNdx_GetAt(*file, i, IndList::All, order);
                }
            }
            NameNdx_FindPrefix(*file, u"Smith, John");
            for (int i = 0; i < 20; ++i) {
                const RecordNo n = AnyOf();
                NameNdx_Delete(*file, n);
                NameNdx_Insert(*file, n);
            }
        });
        // Damage may go unnoticed or end in error 523, but in no other error.
        EXPECT_TRUE(error == 0 || error == 523) << error;
        if (round % 10 == 0) {
            // The damage touched only the indexes, so the records still suffice to restore both
            // orders.
            NameNdx_Rebuild(*file);
            ExpectInOrder();
        }
        // Throws away the damage and any deletion that was cut short, so each round starts from a
        // sound index.
        Cache_Rollback(*file);
    }
    // Not every round can count, as a byte may get the value it had or lie where nothing is
    // stored.
    EXPECT_GT(noticed, 30);
    ExpectInOrder();
}

TEST_F(NameIndexTest, OpeningMendsWhatNoLongerFits) {
    damaged = true;
    for (int i = 0; i < 300; ++i) AddOne();
    const auto spoil = [&] {
        for (int i = 0; i < 5; ++i) {
            const RecordNo n = AnyOf();
            // Unlike Change, Write alters the record and leaves the indexes as they were.
            Write(n, people[n] = Somebody());
        }
    };
    // Another order of names, as of a newer program.
    spoil();
    file->GetPrefs()[104] ^= 1;
    Reopen();
    ExpectInOrder();
    // A file that wasn't closed.
    spoil();
    Cache_Commit(*file);
    AfterAKill([&] { ExpectInOrder(); });
}

TEST_F(NameIndexTest, ACheckThatRepairsLeavesThemSound) {
    for (int i = 0; i < 300; ++i) AddOne();
    EXPECT_TRUE(NameNdx_CheckAndRepair(*file, false));
    // Somebody else's date of birth leaves the order of names as it was.
    auto& [first, changed] = *people.begin();
    // Other years end at 1759, so 1999 sends this person to the end of the order by birth.
    changed.year = changed.year == 1999 ? 1500 : 1999;
    Write(first, changed);
    EXPECT_FALSE(NameNdx_Check(*file, false));
    for (auto& [n, person] : people) Write(n, person = Somebody());
    ASSERT_FALSE(NameNdx_Check(*file, false));
    // True here and for the sound index above: the result tells that the index is in order
    // afterwards, not that nothing had to be done.
    EXPECT_TRUE(NameNdx_CheckAndRepair(*file, false));
    AfterAKill([&] { ExpectInOrder(); });
}

}  // namespace
