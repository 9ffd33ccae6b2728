/*
 * Tests single styles, from their values in an open file down to the bytes of a StyleTable. The
 * fixture makes a chain of style, parent and GLOBAL, so that a lookup can fall through to the
 * parents. The longest test makes random changes, undoes and reopenings on a style and on a plain
 * map side by side, and compares what both answer. The StyleTable tests need no file: they store a
 * table, spoil its bytes, and see which faults are found and whether it still loads.
 */
#include "storage/styles/style.h"

#include <algorithm>
#include <map>
#include <random>

#include "storage/family_test.h"
#include "storage/indexes/groups.h"
#include "storage/pages/undo.h"
#include "storage/records/chain.h"
#include "storage/records/ind_record.h"
#include "storage/styles/style_table.h"
#include "storage/styles/style_trial.h"

namespace {

struct StyleTest : FamilyTest {
    RecordNo parent = Style_Create(*file, Style_GetGlobal(*file));
    // Must stay below `parent`: members are initialised in the order of their declaration, and
    // this one needs the parent's number.
    RecordNo style = Style_Create(*file, parent);
};

// What a style should hold, told as simply as possible.
struct Model {
    using Key = std::tuple<StyleKey, std::uint32_t, std::uint32_t>;
    std::map<Key, std::uint32_t> values;

    // Tries the qualifiers from the closest to none, and for each of them the exact key before the
    // one with sub-index 0. Sub-index 3 with {5, 6} is looked for as 3 {5, 6}, 0 {5, 6}, 3 {5, 0},
    // 0 {5, 0}, 3 {0, 0} and 0 {0, 0}, so a closer qualifier outweighs a closer sub-index.
    std::optional<std::uint32_t> Find(StyleKey key, StyleQualifier q) const {
        for (const StyleQualifier by : {q, StyleQualifier{q.a, 0}, StyleQualifier{}}) {
            for (const StyleKey k : {key, Style_Property(key)}) {
                if (const auto found = values.find({k, by.a, by.b}); found != values.end())
                    return found->second;
            }
        }
        return std::nullopt;
    }
    // Builds the map anew, with the sub-index that `number_of` gives for each old key; a negative
    // one drops the entry. Entries are taken in ascending order of their keys, so where two end up
    // under one key, the one from the higher sub-index wins.
    void Renumber(auto number_of) {
        std::map<Key, std::uint32_t> old = std::exchange(values, {});
        for (const auto& [key, value] : old)
            if (const int n = number_of(key); n >= 0)
                values[{Style_Property(std::get<0>(key)) | static_cast<StyleKey>(n), std::get<1>(key),
                        std::get<2>(key)}] = value;
    }
};

// A dialog that shows each change at once: Cancel brings back what was there, in any file.
TEST_F(StyleTest, ATrialEndsAsItBeganUnlessItIsKept) {
    const RecordNo tree = Style_GetPermanent(*file, PermAncestorTree);
    const GroupNo group = Group_CreateList(*file);
    Group_AddMember(*file, group, Ind_TakeRecord(*file));
    Style_SetValue(*file, tree, Opt::Group, group);
    for (const bool read_only : {false, true}) {
        SCOPED_TRACE(read_only);
        Db_Close(file);
        // In the second round the file can't be written, yet styles must change, and a trial must
        // end, just as in the first.
        File_SetReadOnly(path, read_only);
        file = Db_Open(path);
        Style_SetValue(*file, tree, Opt::Zoom, 80);
        Style_SetString(*file, tree, Opt::Title, u"Bergs");
        {
            // Goes out of scope without Keep, so its destructor has to bring back 80 and the old
            // title.
            StyleTrial trial(*file, tree, 20);
            trial.Begin();
            Style_SetValue(*file, tree, Opt::Zoom, 90);
            Style_SetString(*file, tree, Opt::Title, u"Lunds");
        }
        EXPECT_EQ(Style_GetValue(*file, tree, Opt::Zoom), 80u);
        EXPECT_EQ(Style_GetString(*file, tree, Opt::Title), u"Bergs");
        EXPECT_FALSE(StyleTrial(*file, tree, 20).Keep()) << "nothing has changed";
        {
            StyleTrial trial(*file, tree, 20);
            trial.Begin();
            Style_SetValue(*file, tree, Opt::Zoom, 90);
            EXPECT_TRUE(trial.Keep());
        }
        EXPECT_EQ(Style_GetValue(*file, tree, Opt::Zoom), 90u);
        // Neither trial touches the group, but both handle the style that owns it, so neither
        // taking back nor keeping may free it or lose its member.
        EXPECT_EQ(Group_GetSize(*file, Style_GetValue(*file, tree, Opt::Group)), 1u);
    }
    Db_Close(file);
    File_SetReadOnly(path, false);
}

TEST_F(StyleTest, HoldsWhatAPlainMapWouldHold) {
    // A fixed seed repeats the same steps on each run, so that a step that failed can be met
    // again.
    std::mt19937 random(7);
    const auto pick = [&](auto... of) {
        const std::array all{static_cast<std::uint32_t>(of)...};
        return all[random() % all.size()];
    };
    // The sub-indexes lie on both sides of 2030, the last one that moves down when a line is
    // removed.
    const auto any_key = [&] {
        return pick(Opt::Field, Opt::Zoom, Opt::Color, Opt::Sources, Opt::Month) |
               pick(0, 1, 2, 3, 4, 2030, 2031, 2047);
    };
    // The repeated zeros make plain and half-qualified values common enough to meet the fallbacks
    // often.
    const auto any_qualifier = [&] { return StyleQualifier{pick(0, 0, 1, 2, 900), pick(0, 0, 5)}; };

    Model model, before, after;  // before and after the pending action
    bool undone = false;
    Undo_BeginAction(*file, 20);
    for (int step = 0; step < 3000; ++step) {
        const auto change = random() % 100;
        // The last action is undone, so a new change has to begin an action of its own, and the
        // state to go back to is the present one. Toggles and reopenings, from 90 on, don't need
        // this.
        if (undone && change < 90) {
            Undo_BeginAction(*file, 20);
            before = model;
            undone = false;
        }
        if (change < 70) {
            const StyleKey key = any_key();
            const StyleQualifier q = any_qualifier();
            const std::uint32_t value = random() % 4;
            Style_SetValue(*file, style, key, value, q);
            model.values[{key, q.a, q.b}] = value;
        } else if (change < 75) {
            const StyleQualifier q = any_qualifier();
            const unsigned line = pick(1, 2, 2047);
            // Takes the values of every property on this line, but only those with exactly these
            // qualifiers.
            Style_RemoveValues(*file, style, line, q);
            std::erase_if(model.values, [&](const auto& entry) {
                const auto& [key, a, b] = entry.first;
                return Style_SubIndex(key) == line && a == q.a && b == q.b;
            });
        } else if (change < 82) {
            const StyleQualifier q = any_qualifier();
            const unsigned line = pick(1, 2, 3);
            Style_RemoveSubIndex(*file, style, line, q);
            model.Renumber([&](const Model::Key& key) {
                const unsigned n = Style_SubIndex(std::get<0>(key));
                const bool own = std::get<1>(key) == q.a && std::get<2>(key) == q.b;
                if (n == line && own) return -1;
                return static_cast<int>(n > line && n <= 2030 ? n - 1
                                                              : n);  // the later entry takes the place
            });
        } else if (change < 88) {
            const unsigned x = pick(1, 2, 4), y = pick(1, 3);
            Style_SwapSubIndexes(*file, style, x, y);
            model.Renumber([&](const Model::Key& key) {
                const unsigned n = Style_SubIndex(std::get<0>(key));
                return static_cast<int>(n == x ? y : n == y ? x : n);
            });
        } else if (change < 90) {
            Undo_BeginAction(*file, 20);
            before = model;
        } else if (change < 99) {
            // Toggling goes back and forth between two states. The later one is noted only on the
            // way back, since while the action is undone `model` holds the earlier one.
            if (!undone) after = model;
            if (Cache_GetUndoState(*file) == UndoNothing) continue;
            Undo_Toggle(*file);
            undone = !undone;
            model = undone ? before : after;
        } else {
            // The model stays as it is: whatever held before the closing, done or undone, must be
            // in the file afterwards. Only the pending action starts afresh.
            Reopen();
            Undo_BeginAction(*file, 20);
            before = model;
            undone = false;
        }
        for (int i = 0; i < 10; ++i) {
            const StyleKey key = any_key();
            const StyleQualifier q = any_qualifier();
            // What the model doesn't know has to come from the parent, asked with the same key and
            // qualifiers.
            const std::uint32_t expected = model.Find(key, q).value_or(Style_GetValue(*file, parent, key, q));
            ASSERT_EQ(Style_GetValue(*file, style, key, q), expected)
                << "step " << step << " key " << std::hex << key;
        }
    }
}

TEST_F(StyleTest, LooksInTheParentsForWhatItLacks) {
    const RecordNo global = Style_GetGlobal(*file);
    Style_SetValue(*file, global, Opt::Zoom, 1);
    EXPECT_EQ(Style_GetValue(*file, style, Opt::Zoom | 3), 1u);
    Style_SetValue(*file, parent, Opt::Zoom, 2);
    // The parent has only the plain value, which answers for a sub-index and qualifiers that
    // nobody has stored.
    EXPECT_EQ(Style_GetValue(*file, style, Opt::Zoom | 3, {5, 6}), 2u);
    Style_SetValue(*file, style, Opt::Zoom, 0);
    EXPECT_EQ(Style_GetValue(*file, style, Opt::Zoom), 0u) << "a stored 0 hides the parent's value";
    EXPECT_EQ(Style_GetValue(*file, 0, Opt::Zoom), 0u);
}

TEST_F(StyleTest, OwnsItsTextsFontsAndBytes) {
    const std::u16string title = u"Дерево Müller “1850”";
    const LogFont font{.height = 14, .weight = 700, .italic = 1, .char_set = 1, .face = u"Times New Roman"};
    const Bytes bytes(3000, 7);
    // Counted before the style exists, so that in the end the style and all its texts, fonts and
    // bytes must have given their records back.
    const RecordNo records = Aux_GetInUse(*file);
    const RecordNo other = Style_Create(*file, parent);
    // The second round writes over the first, whose records must be freed and not just forgotten.
    for (int twice = 0; twice < 2; ++twice) {
        Style_SetString(*file, other, Opt::Title, title);
        Style_SetFont(*file, other, Opt::Font | 1, font);
        Style_SetBytes(*file, other, Opt::Clans, bytes);
    }
    Reopen();
    EXPECT_EQ(Style_GetString(*file, other, Opt::Title), title);
    EXPECT_EQ(Style_GetFont(*file, other, Opt::Font | 1), font);
    EXPECT_EQ(Style_GetBytes(*file, other, Opt::Clans), bytes);
    Style_SetString(*file, other, Opt::Title, u"");
    EXPECT_EQ(Style_GetValue(*file, other, Opt::Title), 0u);
    Style_Free(*file, other);
    EXPECT_EQ(Aux_GetInUse(*file), records) << "nothing is left behind";
}

TEST_F(StyleTest, EachMarkOfAFontIsKeptByItself) {
    const RecordNo style = Style_Create(*file, parent);
    // Sets one mark at a time and leaves the other two at 0, so a mark that was stored in
    // another's place would be noticed.
    for (std::uint8_t LogFont::*mark : {&LogFont::italic, &LogFont::underline, &LogFont::strike_out}) {
        LogFont font{.height = 14, .weight = 400, .face = u"Times"};
        font.*mark = 1;
        Style_SetFont(*file, style, Opt::Font | 1, font);
        EXPECT_EQ(Style_GetFont(*file, style, Opt::Font | 1), font);
    }
    Style_Free(*file, style);
}

TEST_F(StyleTest, TooManyValuesAreRefusedAndNothingIsLost) {
    StyleTable table;
    // The sub-index runs from 0 to 1999 and the first qualifier from 0 to 2, so no key comes
    // twice. The entries take 4010 x 16 = 64160 bytes after the first 348, together 64508; one
    // more would make 64524, beyond the 64512 that are stored.
    for (std::uint32_t i = 0; i < 4010; ++i) table.Set(Opt::Field | (i % 2000), {i / 2000, 0}, i);
    EXPECT_EQ(table.Store(9).size(), 64512u);
    EXPECT_EQ(ErrorOf([&] { table.Set(Opt::Zoom, {}, 1); }), 301);
    EXPECT_EQ(table.Entries().size(), 4010u);
}

// The stored form, as docs/family-file.md tells it.
TEST(StyleTableTest, IsStoredAsDocumented) {
    StyleTable table;
    table.parent = 0x11;
    table.Set(0x2fff, {1, 0},
              0x22);  // hash 0x2800, plus 1 for each of the two qualifiers: bucket 10242 mod 63 = 36
    table.Set(0x2801, {0, 0},
              0x33);  // the same bucket: neither the sub-index nor qualifiers 0 and 1 make a difference
    table.Set(0x45800, {2, 3}, 0x44);  // hash 4 + 0x5800: bucket 22532 mod 63 = 41
    const Bytes bytes = table.Store(0x55);
    Bytes expected(1024);
    const auto put = [&](std::size_t at, std::initializer_list<std::uint32_t> words) {
        for (const std::uint32_t word : words) Store32(&expected[std::exchange(at, at + 4)], word);
    };
    // The parent, the style's own record, the stored size, the bytes in use (396), the entries,
    // the buckets, and where the bits and the buckets begin. The 63 buckets take 252 bytes from 96
    // on, so the first entry is at 348.
    put(0, {0x11, 0x55, 1024, 96 + 252 + 3 * 16, 3, 63, 32, 96});
    expected[32 + 20 / 8] |= 1 << 20 % 8;  // property 5: bit 4 x 5 mod 511
    expected[32 + 45 / 8] |= 1 << 45 % 8;  // property 139: bit 556 mod 511
    put(96 + 4 * 36, {348});
    put(96 + 4 * 41, {380});
    // Each entry is two qualifiers, key and value. The top bit of the key marks the last entry of
    // a bucket: 0x2801 is followed by 0x2fff in bucket 36, while the entry at 348 + 2 x 16 = 380
    // is alone in bucket 41.
    put(348, {0, 0, 0x2801, 0x33, 1, 0, 0x80002fff, 0x22, 2, 3, 0x80045800, 0x44});
    EXPECT_EQ(bytes, expected);
}

TEST(StyleTableTest, FaultsAreNamedAsTheCheckLogsThem) {
    StyleTable table;
    table.Set(Opt::Zoom, {}, 1);
    const Bytes sound = table.Store(9);
    EXPECT_TRUE(StyleTable::FindFaults(sound, 9).empty());
    // The two halves of the property are added, plus 1 for each qualifier below 2: 8195 mod 63 =
    // 5, so this is the word at 116.
    constexpr std::size_t zoom_bucket = 96 + 4 * ((0x1 + 0x2000 + 2) % 63);
    // Each case overwrites one word. A wrong count and an emptied bucket are reported, but the
    // table still loads. With another record's number, a shifted offset, or a bucket that points
    // to 364, just past the only entry, Load must give nothing.
    const struct {
        std::size_t at;
        std::uint32_t value;
        int test;
        bool loads;
    } cases[] = {{4, 8, 50102, false}, {24, 33, 50104, false},           {28, 97, 50105, false},
                 {16, 2, 50106, true}, {zoom_bucket, 364, 50107, false}, {zoom_bucket, 0, 50108, true}};
    for (const auto& [at, value, test, loads] : cases) {
        Bytes bytes = sound;
        Store32(&bytes[at], value);
        const auto faults = StyleTable::FindFaults(bytes, 9);
        EXPECT_TRUE(std::ranges::any_of(faults, [&](const StyleFault& fault) { return fault.test == test; }))
            << test;
        EXPECT_EQ(StyleTable::Load(bytes, 9).has_value(), loads) << test;
    }
    // One byte less than the eight words at the start.
    EXPECT_EQ(StyleTable::FindFaults(std::span(sound).first(31), 9).at(0).test, 50103);
}

TEST(StyleTableTest, DamageIsFoundOrHarmless) {
    StyleTable table;
    for (StyleKey i = 0; i < 60; ++i) table.Set(Opt::Font * (i % 7) | i, {i % 3, 0}, i);
    const Bytes sound = table.Store(9);
    std::mt19937 random(3);
    for (int i = 0; i < 20000; ++i) {
        Bytes bytes = sound;
        // Spoils one to four bytes. About half of them fall into the first 400, where the header,
        // bits and buckets are, as the entries would otherwise take most of the hits.
        for (int n = random() % 4; n >= 0; --n)
            bytes[random() % (random() % 2 ? 400 : bytes.size())] = static_cast<std::uint8_t>(random());
        if (random() % 8 == 0) bytes.resize(random() % bytes.size());
        const auto loaded = StyleTable::Load(bytes, 9);
        // Damage may go unnoticed, but a table that loads must not claim more entries than its
        // bytes have room for at 16 each.
        ASSERT_TRUE(!loaded || loaded->Entries().size() <= bytes.size() / 16);
    }
}

}  // namespace
