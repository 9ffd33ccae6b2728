// One wrong bit in the table of sectors leads from one stream into another, or nowhere.

#include <gtest/gtest.h>

#include "platform/base/container/container.h"
#include "platform/base/container/container_content.h"
#include "platform/base/container/fake_disk.h"
#include "platform/base/container/table_check.h"

namespace {

std::unique_ptr<CompoundStorage> Open(FakeDisk& disk) {
    std::unique_ptr<CompoundStorage> root;
    EXPECT_EQ(StgOpenStorageOnILockBytes(std::make_unique<FakeDiskSource>(disk), StgReadWrite, root), S_OK);
    return root;
}

StgTableFaults FaultsOf(const CompoundStorage& root) {
    StgTableFaults faults;
    EXPECT_EQ(StgCheckTable(root, faults), S_OK);
    return faults;
}

// A small family file: large streams, two of the same length, and so many small ones that the directory takes
// several sectors.
std::vector<std::uint8_t> MakeSound(FakeDisk& disk, Content& content) {
    {
        FakeDiskSource source(disk);
        Container::Format(source);
        const std::unique_ptr<CompoundStorage> root = Open(disk);
        for (const auto& [name, size] :
             {std::pair(u"PEOPLE", 30000), {u"NOTE", 9000}, {u"LETTER", 9000}, {u"PICTURE", 11000}}) {
            content[name] = Pattern(static_cast<std::size_t>(size), name[0]);
            Put(*root, name, content[name]);
        }
        for (char16_t c = u'a'; c < u'z'; ++c) {
            content[{c}] = Pattern(300, c);
            Put(*root, std::u16string{c}, content[{c}]);
        }
        EXPECT_EQ(root->Commit(), S_OK);
        const StgTableFaults none = FaultsOf(*root);
        EXPECT_EQ(none.crossed + none.longer + none.stray, 0);
    }
    disk.Save();
    return disk.bytes;
}

// So large that its table takes several sectors.
void MakeWithFilm(FakeDisk& disk, Content& content) {
    MakeSound(disk, content);
    const std::unique_ptr<CompoundStorage> root = Open(disk);
    Put(*root, u"FILM", content[u"FILM"] = Pattern(200000, 3));
    EXPECT_EQ(root->Commit(), S_OK);
}

// Opens it, changes, deletes or mends, adds and closes it. Answers what else is different then.
std::string UseDamaged(FakeDisk& disk, Content expected, int what) {
    {
        const std::unique_ptr<CompoundStorage> root = Open(disk);
        if (!root) return "can't be opened";
        switch (what % 4) {
            case 0:
                expected[u"NOTE"] = Pattern(9500, 1);
                Put(*root, u"NOTE", expected[u"NOTE"]);
                break;
            case 1:
                EXPECT_EQ(root->DestroyElement(u"NOTE"), S_OK);
                expected.erase(u"NOTE");
                break;
            case 2: EXPECT_EQ(StgMendTable(*root), S_OK); break;
            case 3: EXPECT_EQ(root->DestroyElement(u"LETTER"), S_OK); expected.erase(u"LETTER");
        }
        Put(*root, u"NEW", expected[u"NEW"] = Pattern(30000, 2));
        EXPECT_EQ(root->Commit(), S_OK);
    }
    return Difference(ReadTree(*Open(disk)), expected);
}

}  // namespace

// Whoever changes or deletes one stream, or mends the file, costs no other a byte.
TEST(DamagedTable, OneWrongBitCostsNobodyAnything) {
    FakeDisk disk;
    Content content;
    const std::vector<std::uint8_t> sound = MakeSound(disk, content);
    const auto* header = reinterpret_cast<const Header*>(sound.data());
    const std::uint32_t last = static_cast<std::uint32_t>(sound.size() / kSectorSize) - 2;
    std::string lost;
    int bits = 0;
    for (std::uint32_t i = 0; i < 256; ++i) {
        const std::uint32_t table = i < 128 ? 0 : header->first_unit_table;
        const std::uint64_t entry = SectorTable::OffsetOf(table) + i % 128 * 4;
        std::uint32_t next;
        std::memcpy(&next, &sound[entry], 4);
        if (next == kFreePlace) continue;
        for (int bit = 0; bit < 32; bit += bit < 9 ? 1 : 7, ++bits) {
            if (i == last && bit == 0) continue;  // the file seems to end before it
            disk.bytes = sound;
            disk.bytes[entry + bit / 8] ^= 1 << bit % 8;
            disk.Save();
            if (const std::string difference = UseDamaged(disk, content, bits); !difference.empty())
                lost +=
                    "entry " + std::to_string(i) + ", bit " + std::to_string(bit) + ": " + difference + "\n";
        }
    }
    EXPECT_EQ(lost, "");
}

// The header lists the sectors of the table.
TEST(DamagedTable, WrongBitsInTheListOfItsSectorsArePutRight) {
    FakeDisk disk;
    Content content;
    MakeWithFilm(disk, content);
    const std::vector<std::uint8_t> sound = disk.bytes;
    const std::size_t first = offsetof(Header, fat), end = first + 4 * 4;
    std::string lost;
    for (std::size_t bit = first * 8; bit < end * 8; ++bit) {
        disk.bytes = sound;
        disk.bytes[bit / 8] ^= 1 << bit % 8;
        if (bit % 2)
            disk.bytes[first + (bit / 8 - first + 4) % (end - first)] ^= 1;  // in the next number, too
        disk.Save();
        const std::string difference = UseDamaged(disk, content, static_cast<int>(bit));
        if (!difference.empty() || !std::equal(&sound[first], &sound[end], &disk.bytes[first]))
            lost += "bit " + std::to_string(bit) + ": " + difference + "\n";
    }
    EXPECT_EQ(lost, "");
}

// One of the table's sectors lacks its mark, and a free one has it.
TEST(DamagedTable, WrongMarksAreNoReasonToDoubtTheList) {
    FakeDisk disk;
    Content content;
    MakeWithFilm(disk, content);
    const std::uint32_t* listed = reinterpret_cast<const Header*>(disk.bytes.data())->fat;
    std::uint32_t* table = reinterpret_cast<std::uint32_t*>(&disk.bytes[SectorTable::OffsetOf(0)]);
    const std::uint32_t free = 5;
    ASSERT_EQ(table[free], kFreePlace);
    table[listed[1]] = kChainEnd;
    table[free] = kFatPlace;
    disk.Save();
    EXPECT_EQ(UseDamaged(disk, content, 0), "");
}

// Another program moved a sector and left the old one, which still leads on into the stream.
TEST(DamagedTable, WhatNobodyUsesIsNoReasonToDoubtAStream) {
    FakeDisk disk;
    Content content;
    const std::vector<std::uint8_t> sound = MakeSound(disk, content);
    const std::uint64_t table = SectorTable::OffsetOf(0);
    std::uint32_t next[128];
    std::memcpy(next, &sound[table], sizeof next);
    const auto free = static_cast<std::uint32_t>(std::ranges::find(next, kFreePlace) - next);
    std::string changed;
    for (std::uint32_t before = 0; before < 128; ++before) {
        const std::uint32_t old = next[before];
        if (old >= 128) continue;
        disk.bytes = sound;
        std::memcpy(&disk.bytes[table + before * sizeof free], &free, sizeof free);
        std::memcpy(&disk.bytes[table + free * sizeof free], &next[old], sizeof free);
        std::copy_n(&sound[SectorTable::OffsetOf(old)], kSectorSize,
                    &disk.bytes[SectorTable::OffsetOf(free)]);
        disk.Save();
        if (const std::string difference = UseDamaged(disk, content, static_cast<int>(before));
            !difference.empty())
            changed += "sector " + std::to_string(old) + ": " + difference + "\n";
    }
    EXPECT_EQ(changed, "");
}

// Two entries that name the same places: nothing tells where the one's own are.
TEST(DamagedTable, ALossIsToldUntilItIsMended) {
    FakeDisk disk;
    Content content;
    MakeSound(disk, content);
    {
        Container container(std::make_unique<FakeDiskSource>(disk), false);
        Directory& directory = container.directory;
        const std::uint32_t note = directory.Find(Directory::kRoot, u"NOTE");
        DirectoryEntry entry = directory.Get(note);
        entry.first = directory.Get(directory.Find(Directory::kRoot, u"LETTER")).first;
        directory.Put(note, entry);
        container.Commit();
        container.Close();
    }
    const std::unique_ptr<CompoundStorage> root = Open(disk);
    Put(*root, u"NEW", Pattern(30000, 2));
    EXPECT_TRUE(StgHasLosses(*root));
    EXPECT_EQ(FaultsOf(*root).crossed, 1);
    EXPECT_EQ(StgMendTable(*root), S_OK);
    EXPECT_FALSE(StgHasLosses(*root));
    EXPECT_EQ(FaultsOf(*root).crossed, 0);
    content[u"NOTE"] = content[u"LETTER"];
    content[u"NEW"] = Pattern(30000, 2);
    EXPECT_EQ(Difference(ReadTree(*root), content), "");
}

// Each link that is mended in it changes another one, and nothing tells where the lost sector is.
TEST(DamagedTable, ASectorOfTheTableThatIsListedTwiceKeepsNobodyBusy) {
    FakeDisk disk;
    Content content;
    MakeWithFilm(disk, content);
    std::uint32_t* listed = reinterpret_cast<Header*>(disk.bytes.data())->fat;
    reinterpret_cast<std::uint32_t*>(&disk.bytes[SectorTable::OffsetOf(0)])[listed[1]] = kChainEnd;
    listed[1] = listed[0];
    disk.Save();
    EXPECT_TRUE(StgHasLosses(*Open(disk)));
}

// Then each stream has two entries, and crosses itself whatever is done.
TEST(DamagedTable, ADirectoryInARingKeepsNobodyBusy) {
    FakeDisk disk;
    Content content;
    MakeSound(disk, content);
    const auto entry = [&](std::uint32_t sector) {
        return reinterpret_cast<std::uint32_t*>(&disk.bytes[SectorTable::OffsetOf(0)]) + sector;
    };
    std::uint32_t last = reinterpret_cast<const Header*>(disk.bytes.data())->first_directory;
    const std::uint32_t second = *entry(last);
    while (*entry(last) != kChainEnd) last = *entry(last);
    *entry(last) = second;
    disk.Save();
    const std::unique_ptr<CompoundStorage> root = Open(disk);
    EXPECT_EQ(StgMendTable(*root), S_OK);
    EXPECT_EQ(Difference(ReadTree(*root), content), "");
}
