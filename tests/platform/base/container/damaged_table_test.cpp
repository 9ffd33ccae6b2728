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

}  // namespace

// Whoever changes or deletes one stream, or mends the file, costs no other a byte.
TEST(DamagedTable, OneWrongBitCostsNobodyAnything) {
    FakeDisk disk;
    Content content;
    {
        FakeDiskSource source(disk);
        Container::Format(source);
        const std::unique_ptr<CompoundStorage> root = Open(disk);
        for (const auto& [name, size] : {std::pair(u"PEOPLE", 60000), {u"NOTE", 9000}, {u"PICTURE", 21000}}) {
            content[name] = Pattern(static_cast<std::size_t>(size), static_cast<unsigned>(size));
            Put(*root, name, content[name]);
        }
        for (char16_t c = u'a'; c < u'z'; ++c) {
            content[{c}] = Pattern(300, c);
            Put(*root, std::u16string{c}, content[{c}]);
        }
        ASSERT_EQ(root->Commit(), S_OK);
        const StgTableFaults none = FaultsOf(*root);
        EXPECT_EQ(none.crossed + none.longer + none.stray, 0);
    }
    disk.Save();
    const auto sound = disk.bytes;
    const auto* header = reinterpret_cast<const Header*>(sound.data());
    // The directory's own chain is left out: nothing tells how long it should be.
    std::set<std::uint64_t> of_directory;
    const auto entry_at = [](std::uint32_t table, std::uint32_t n) {
        return SectorTable::OffsetOf(table) + 4 * n;
    };
    for (std::uint32_t n = header->first_directory; n < kLastPlace;
         std::memcpy(&n, &sound[entry_at(0, n)], 4))
        of_directory.insert(entry_at(0, n));
    std::string lost;
    int bits = 0;
    for (std::uint32_t i = 0; i < 256; ++i) {
        const std::uint64_t entry = entry_at(i < 128 ? 0 : header->first_unit_table, i % 128);
        std::uint32_t next;
        std::memcpy(&next, &sound[entry], 4);
        if (next == kFreePlace || next == kFatPlace || of_directory.contains(entry)) continue;
        // A last place that looks free is given to somebody else before anybody can tell.
        for (int bit = next == kChainEnd; bit < 9; ++bit, ++bits) {
            disk.bytes = sound;
            disk.bytes[entry + bit / 8] ^= 1 << bit % 8;
            disk.Save();
            const std::string what = "entry " + std::to_string(i) + ", bit " + std::to_string(bit);
            Content expected = content;
            {
                const std::unique_ptr<CompoundStorage> root = Open(disk);
                ASSERT_TRUE(root) << what;
                switch (bits % 3) {
                    case 0:
                        expected[u"NOTE"] = Pattern(9500, 1);
                        Put(*root, u"NOTE", expected[u"NOTE"]);
                        break;
                    case 1:
                        ASSERT_EQ(root->DestroyElement(u"NOTE"), S_OK) << what;
                        expected.erase(u"NOTE");
                        break;
                    case 2: EXPECT_EQ(StgMendTable(*root), S_OK) << what;
                }
                Put(*root, u"NEW", expected[u"NEW"] = Pattern(30000, 2));
                ASSERT_EQ(root->Commit(), S_OK);
            }
            const std::unique_ptr<CompoundStorage> root = Open(disk);
            if (const std::string difference = Difference(ReadTree(*root), expected); !difference.empty())
                lost += (lost.empty() ? "" : "\n") + what + ": " + difference;
        }
    }
    EXPECT_EQ(lost, "");
}
