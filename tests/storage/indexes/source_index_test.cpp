/*
 * Checks the index of sources against a stable sort of their titles, through random additions,
 * removals and new titles, after reopening and after a rebuild. The index gets titles from a
 * function the fixture sets, which takes the first byte of a source's record as a position in the
 * table above the fixture. That byte must therefore be written before a source is inserted.
 * Further tests look up titles and insert 5000 sources in the least favourable order.
 */
#include "storage/indexes/source_index.h"

#include <algorithm>
#include <map>
#include <random>

#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "storage/check/index_check.h"
#include "storage/family_test.h"
#include "storage/records/aux_record.h"

namespace {

// A source's title is what a table says, under the number in its record.
const std::u16string titles[] = {u"",
                                 u"Census 1851",
                                 u"census 1851",
                                 u"Église de Tours",
                                 u"Parish register",
                                 u"Parish register, Östersund",
                                 u"Метрическая книга",
                                 u"Метрическая тетрадь",
                                 std::u16string(150, u'L'),
                                 std::u16string(150, u'L') + u"onger"};

struct SourceIndexTest : FamilyTest {
    SourceIndexTest() {
        // The third test replaces this function, and the constructor sets it again for each test.
        SourceNdx_SetTitles([](const FamilyFile& of, RecordNo n) { return titles[*Aux_Get(of, n)]; });
    }
    std::map<RecordNo, int> sources;
};

TEST_F(SourceIndexTest, KeepsTheOrderOfAPlainSort) {
    std::mt19937 random(3);
    const auto title = [&] { return static_cast<std::uint8_t>(random() % std::size(titles)); };
    for (const unsigned growth : {80u, 20u}) {
        for (int step = 0; step < 3000; ++step) {
            if (sources.empty() || random() % 100 < growth) {
                const RecordNo n = Aux_Alloc(*file, AUX_SRC, 0);
                sources[n] = *Aux_GetForWrite(*file, n) = title();
                SourceNdx_Insert(*file, n);
                continue;
            }
            const auto some = std::next(sources.begin(), static_cast<long>(random() % sources.size()));
            // The entry is removed first, while the record still exists and gives the title it was
            // entered under.
            SourceNdx_Delete(*file, some->first);
            if (random() % 3) {
                Aux_Free(*file, some->first);
                // Erasing comes last because it invalidates the iterator that the calls before it
                // use.
                sources.erase(some);
            } else {
                some->second = *Aux_GetForWrite(*file, some->first) = title();
                SourceNdx_Insert(*file, some->first);
            }
        }
        // The same comparison runs on the index as it grew, then as reopened, then as rebuilt.
        for (int pass = 0; pass < 3; ++pass) {
            std::vector<RecordNo> expected;
            for (const auto& source : sources) expected.push_back(source.first);
            // The map yields ascending record numbers and a stable sort keeps them, so equal
            // titles must stand by number.
            std::ranges::stable_sort(expected, [&](RecordNo a, RecordNo b) {
                // Only 150 characters count, which makes the last two titles of the table equal.
                return Locale_StringCompare(titles[sources[a]].substr(0, 150),
                                            titles[sources[b]].substr(0, 150), IgnoreCase) < 0;
            });
            ASSERT_EQ(SourceNdx_GetCount(*file), expected.size());
            for (std::uint32_t i = 0; i < expected.size(); ++i) {
                ASSERT_EQ(SourceNdx_GetAt(*file, i), expected[i]);
                const SourcePlace place = SourceNdx_Find(*file, expected[i]);
                ASSERT_TRUE(place.found && place.position == i);
            }
            ASSERT_TRUE(SourceNdx_Check(*file, false));
            if (pass == 0) Reopen();
            if (pass == 1) SourceNdx_Rebuild(*file);
        }
    }
}

TEST_F(SourceIndexTest, FindsTitles) {
    // They sort as 1, 1, 8, 4, 6. "census 1851" finds the first of its two at 0, "Census 1852"
    // would go in behind both at 2, and title 9 finds title 8 because they differ only after 150
    // characters. "parish" is merely a beginning, so it isn't found.
    for (const int title : {4, 1, 6, 1, 8}) {
        const RecordNo n = Aux_Alloc(*file, AUX_SRC, 0);
        *Aux_GetForWrite(*file, n) = static_cast<std::uint8_t>(title);
        SourceNdx_Insert(*file, n);
    }
    struct {
        std::u16string title;
        std::uint32_t position;
        bool found;
    } const cases[] = {
        {u"census 1851", 0, true}, {u"Census 1852", 2, false}, {titles[9], 2, true}, {u"parish", 3, false},
        {titles[6], 4, true},      {titles[7], 5, false},      {u"", 0, false},
    };
    for (const auto& [title, position, found] : cases) {
        const SourcePlace place = SourceNdx_FindTitle(*file, title);
        EXPECT_EQ(place.position, position) << ToUtf8(title);
        EXPECT_EQ(place.found, found) << ToUtf8(title);
    }
    // Five sources fill positions 0 to 4, and a position past the end gives 0.
    EXPECT_EQ(SourceNdx_GetAt(*file, 5), 0u);
}

TEST_F(SourceIndexTest, StaysLowWhenEveryTitleComesFirst) {
    // Record 1 is called "899999" and record 2 "899998". All the titles have six digits, so they
    // sort as numbers do and each new source belongs at the front.
    SourceNdx_SetTitles([](const FamilyFile&, RecordNo n) { return ToUtf16(std::to_string(900000 - n)); });
    RecordNo last = 0;
    for (int i = 0; i < 5000; ++i) SourceNdx_Insert(*file, last = Aux_Alloc(*file, AUX_SRC, 0));
    EXPECT_EQ(SourceNdx_GetCount(*file), 5000u);
    EXPECT_EQ(SourceNdx_GetAt(*file, 0), last);
    EXPECT_TRUE(SourceNdx_Check(*file, false));
}

}  // namespace
