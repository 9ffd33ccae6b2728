// Inside a container: the trees of names that other programs rely on, and files that are no sound containers.
#include "platform/base/container/container.h"

#include <gtest/gtest.h>

#include <cstring>

#include "platform/base/container/container_content.h"
#include "platform/base/container/fake_disk.h"

namespace {

// Checks order and colours; answers the number of black entries on each way down.
int CheckTree(Directory& directory, std::uint32_t id, std::vector<std::u16string>& names) {
    // A missing side counts as one black entry. A black entry without sides thus answers 2, a red
    // one 1.
    if (id == kNoEntry) return 1;
    DirectoryEntry entry = directory.Get(id);
    // Left side, entry, right side: the names come in ascending order, and the last one in the
    // list is the direct predecessor.
    int before = CheckTree(directory, entry.sides[0], names);
    std::u16string name(entry.Name());
    if (!names.empty()) {
        // The shorter name comes first, and only equal lengths are compared by their characters:
        // "9" stands before "10", though a plain comparison of strings says otherwise. Equal names
        // fail as well.
        EXPECT_TRUE(names.back().size() < name.size() ||
                    (names.back().size() == name.size() && names.back() < name));
    }
    names.push_back(name);
    // Both ways down must pass equally many black entries. With the rule below, that no red entry
    // has a red one under it, this keeps the longest way at most about twice the shortest.
    EXPECT_EQ(CheckTree(directory, entry.sides[1], names), before);
    for (std::uint32_t side : entry.sides)
        if (!entry.black && side != kNoEntry) {
            EXPECT_TRUE(directory.Get(side).black);
        }
    return before + entry.black;
}

}  // namespace

// Runs random insertions and removals against a plain map from name to entry number, and compares
// each lookup with it. New names get in with a chance that falls from nearly one at step 0 to one
// half at step 3000 and to none at step 5999, while names already there are removed whenever they
// are drawn.
TEST(Container, NamesFormRedBlackTrees) {
    FakeDisk disk;
    FakeDiskSource source(disk);
    Container::Format(source);
    Container container(std::make_unique<FakeDiskSource>(disk), false);
    Directory& directory = container.directory;
    std::mt19937 random(1);
    std::map<std::u16string, std::uint32_t> there;
    for (int step = 0; step < 6000; ++step) {
        std::u16string name = ToUtf16(std::to_string(random() % 700));
        auto found = there.find(name);
        ASSERT_EQ(directory.Find(Directory::kRoot, name), found == there.end() ? kNoEntry : found->second);
        // Grows first, shrinks then.
        if (found == there.end() && random() % 6000 > static_cast<unsigned>(step)) {
            DirectoryEntry entry;
            std::copy(name.begin(), name.end(), entry.name);
            // Counted in bytes with the closing zero: "42" gives 2 * 2 + 2 = 6.
            entry.name_size = static_cast<std::uint16_t>(name.size() * 2 + 2);
            entry.kind = EntryKind::Stream;
            container.sectors.Reserve(1);
            there[name] = directory.Add(entry);
            directory.Insert(Directory::kRoot, there[name]);
        } else if (found != there.end()) {
            // Unlinked from the tree first, while the entry still holds its sides, and erased
            // after that.
            directory.Remove(Directory::kRoot, found->second);
            directory.Erase(found->second);
            there.erase(found);
        }
        if (step % 50) continue;
        std::vector<std::u16string> names;
        CheckTree(directory, directory.Get(Directory::kRoot).child, names);
        // An entry that fell out of the tree or hangs in it twice would show here, even if order
        // and colours are right.
        ASSERT_EQ(names.size(), there.size());
    }
    container.Close();
}

// Other programs fill the table to its last entry, whose sector is the first of a block.
TEST(Container, SpaceIsNotGivenOutBeyondTheTable) {
    constexpr std::uint32_t kLastKnown = 127;
    FakeDisk disk;
    FakeDiskSource source(disk);
    Container::Format(source);
    // The file ends right behind sector 127, the last one that a first table sector with entries 0
    // to 127 can describe.
    disk.bytes.resize(SectorTable::OffsetOf(kLastKnown + 1));
    std::memcpy(&disk.bytes[SectorTable::OffsetOf(0) + kLastKnown * 4], &kChainEnd, 4);
    disk.Save();

    Container container(std::make_unique<FakeDiskSource>(disk), false);
    // Frees the chain of one sector made above, so the very last entry of the table is a free
    // place when space is asked for.
    Chain(container.sectors, kLastKnown).Resize(0);
    const std::string written = Pattern(200 * kSectorSize, 1);
    Chain chain(container.sectors, kChainEnd);
    // 200 sectors are more than the 128 entries of one table sector, so the table has to grow on
    // the way.
    container.sectors.Reserve(200);
    chain.Resize(200);
    chain.Write(0, written.data(), written.size());

    std::string read(written.size(), '\0');
    // A new chain that knows only the first sector has to find the others through the table.
    Chain(container.sectors, chain.First()).Read(0, read.data(), read.size());
    EXPECT_TRUE(read == written);
    container.Close();
}

// Overwrites one number in a copy of a sound file for each case and expects a certain error,
// either from opening or from reading. Then it cuts the file at many lengths. A loop without end
// would show as a test that never finishes.
TEST(Container, DamageIsAnAnswerNotAHang) {
    FakeDisk sound;
    std::unique_ptr<CompoundStorage> root;
    ASSERT_EQ(StgCreateDocfileOnILockBytes(std::make_unique<FakeDiskSource>(sound), root), S_OK);
    Put(*root, u"small", "small");
    Put(*root, u"large", Pattern(300000, 1));
    ASSERT_EQ(root->Commit(), S_OK);
    root.reset();

    // Entries take 128 bytes each: the root lies at 4096, "small" at 4224 and "large" at 4352.
    // This holds only as long as the streams are put in this order.
    const std::size_t kDirectory = 4096, kSmall = kDirectory + 128, kLarge = kDirectory + 256;
    auto word = [](FakeDisk& disk, std::size_t at) -> std::uint32_t& {
        return *reinterpret_cast<std::uint32_t*>(&disk.bytes[at]);
    };
    std::uint32_t first = word(sound, kLarge + offsetof(DirectoryEntry, first));
    struct Damage {
        const char* what;
        std::size_t place;
        std::uint32_t value;
        StgResult opened, read;
    };
    // The ring and the cut both change the link of the sixth sector of "large", which leads back
    // to the first or ends the chain far short of 300000 bytes. In the ring of names, entry 1,
    // "small", becomes its own left side; "large" sorts before it, so the search comes back to it
    // again and again.
    for (const Damage& damage : {
             Damage{"no magic", 0, 0, STG_E_INVALIDHEADER, S_OK},
             Damage{"more table than file", offsetof(Header, fat_sectors), 0x7FFFFFFF, STG_E_INVALIDHEADER,
                    S_OK},
             Damage{"table outside", offsetof(Header, fat_sectors), 6, STG_E_INVALIDHEADER, S_OK},
             Damage{"directory outside", offsetof(Header, first_directory), 0x00FFFFFF, STG_E_READFAULT,
                    S_OK},
             Damage{"chain in a ring", 512 + (first + 5) * 4, first, S_OK, STG_E_READFAULT},
             Damage{"chain cut", 512 + (first + 5) * 4, kChainEnd, S_OK, STG_E_READFAULT},
             Damage{"size beyond the file", kLarge + offsetof(DirectoryEntry, size), 0xF0000000, S_OK,
                    STG_E_READFAULT},
             Damage{"names in a ring", kSmall + offsetof(DirectoryEntry, sides), 1, S_OK, STG_E_READFAULT},
         }) {
        FakeDisk disk = sound;
        word(disk, damage.place) = damage.value;
        ASSERT_EQ(StgOpenStorageOnILockBytes(std::make_unique<FakeDiskSource>(disk), StgRead, root),
                  damage.opened)
            << damage.what;
        // S_OK is zero, so this skips the cases where opening had to fail and there is nothing to
        // read.
        if (damage.opened) continue;
        std::unique_ptr<CompoundStream> stream;
        std::vector<std::uint8_t> bytes(300000);
        std::size_t done = 0;
        // Damaged names show when the stream is opened, damaged chains may show only when it is
        // read; either error counts.
        StgResult read = root->OpenStream(u"large", stream);
        if (!read) read = stream->ReadAt(0, bytes.data(), bytes.size(), done);
        EXPECT_EQ(read, damage.read) << damage.what;
        stream.reset();
        FakeDisk other;
        std::unique_ptr<CompoundStorage> copy;
        ASSERT_EQ(StgCreateDocfileOnILockBytes(std::make_unique<FakeDiskSource>(other), copy), S_OK);
        EXPECT_EQ(root->CopyTo(*copy), damage.read) << damage.what;
    }
    // A cut file may be refused or opened, but a stream that opens must not pass for whole.
    for (std::size_t length = 0; length < sound.bytes.size(); length += 3000) {
        FakeDisk disk = sound;
        disk.bytes.resize(length);
        if (StgOpenStorageOnILockBytes(std::make_unique<FakeDiskSource>(disk), StgRead, root)) continue;
        std::unique_ptr<CompoundStream> stream;
        std::vector<std::uint8_t> bytes(300000);
        std::size_t done = 0;
        if (root->OpenStream(u"large", stream) == S_OK) {
            EXPECT_EQ(stream->ReadAt(0, bytes.data(), bytes.size(), done), STG_E_READFAULT) << length;
        }
    }
}
