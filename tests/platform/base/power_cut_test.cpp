// What a container holds after the power was cut, a flush failed or the disk was full.
#include <gtest/gtest.h>

#include "platform/base/container_content.h"
#include "platform/base/fake_disk.h"

namespace {

std::unique_ptr<CompoundStorage> Open(FakeDisk& disk, int mode = StgReadWrite) {
    std::unique_ptr<CompoundStorage> root;
    // EXPECT is used because ASSERT cannot stand in a function that returns a value.
    EXPECT_EQ(StgOpenStorageOnILockBytes(std::make_unique<FakeDiskSource>(disk), mode, root), S_OK);
    return root;
}

// Some changes of every kind; the same for the same seed.
void ChangeSomething(CompoundStorage& root, Content& content, unsigned seed) {
    std::mt19937 random(seed);
    for (int i = 0; i < 4; ++i) {
        // Only twelve names exist, s0 to s11, so later rounds often overwrite or delete earlier
        // streams.
        std::u16string name = u"s" + ToUtf16(std::to_string(random() % 12));
        if (random() % 4 == 0) {
            // The expected content follows only what the storage reported as done.
            if (root.DestroyElement(name) == S_OK) content.erase(name);
            continue;
        }
        // About two in three streams stay below 5000 bytes; the others may reach almost 150000.
        std::size_t size = random() % 3 ? random() % 5000 : random() % 150000;
        std::string bytes = Pattern(size, random());
        std::unique_ptr<CompoundStream> stream;
        std::size_t done = 0;
        // Results other than 0 are failures: a stream is created only if it cannot be opened, and
        // the round ends if that fails too.
        if (root.OpenStream(name, stream) && root.CreateStream(name, false, stream)) return;
        if (stream->SetSize(size) || stream->WriteAt(0, bytes.data(), size, done)) return;
        content[name] = bytes;
    }
}

}  // namespace

TEST(PowerCut, ShowsTheOldOrTheNewStateWhateverReachedTheDisk) {
    int cuts = 0;
    for (unsigned seed = 1; seed <= 6; ++seed) {
        bool dead = true;
        // The cut comes one step later each time, until a run ends with the disk still alive; then
        // every cut for this seed has been tried.
        for (int cut = 0; dead; ++cut) {
            for (unsigned variant = 0; variant < 4 && dead; ++variant) {
                FakeDisk disk;
                std::unique_ptr<CompoundStorage> root;
                ASSERT_EQ(StgCreateDocfileOnILockBytes(std::make_unique<FakeDiskSource>(disk), root), S_OK);
                Content old_state, new_state;
                ChangeSomething(*root, old_state, seed);
                ASSERT_EQ(root->Commit(), S_OK);
                // The limit is set only after the first commit, so there is an old state to fall
                // back on at every cut.
                disk.power_for = cut;
                new_state = old_state;
                for (unsigned commit = 0; commit < 6 && !disk.dead; ++commit) {
                    ChangeSomething(*root, new_state, seed * 100 + commit);
                    if (commit == 3) {
                        // Closes without a commit, which drops the changes just made, so the
                        // expected state goes back to the last committed one.
                        root.reset();
                        if (disk.dead) break;
                        root = Open(disk);
                        new_state = old_state;
                        continue;
                    }
                    // When a commit fails, the two states stay apart, since either may be what the
                    // disk holds.
                    if (disk.dead || root->Commit()) break;
                    old_state = new_state;
                }
                root.reset();
                // Read after the storage is closed, so that a cut during closing counts as well.
                dead = disk.dead;
                if (!dead) break;
                ++cuts;
                std::mt19937 random(cut * 10 + variant);
                // Variant 0 passes no random numbers. The others have a seed of their own, such as
                // 123 for cut 12 and variant 3, so a failure can be repeated.
                disk.Restart(variant ? &random : nullptr);

                // Kept to prove that opening for shared reading writes nothing, even right after a
                // cut.
                std::vector<std::uint8_t> bytes = disk.bytes;
                Content seen = ReadTree(*Open(disk, StgReadShared));
                std::string where = "seed " + std::to_string(seed) + " cut " + std::to_string(cut) + " variant " +
                                    std::to_string(variant);
                ASSERT_TRUE(disk.bytes == bytes) << where << ": reading changed the file";
                // Anything between the two states, such as one changed stream beside an old one,
                // fails here.
                ASSERT_TRUE(seen == old_state || seen == new_state)
                    << where << "\nold: " << Difference(seen, old_state) << "\nnew: " << Difference(seen, new_state);

                // The power may fail again while the journal is brought in.
                disk.power_for = static_cast<int>(random() % 6);
                {
                    std::unique_ptr<CompoundStorage> again;
                    // The result is not checked, because the opening may itself fail when the
                    // power goes.
                    StgOpenStorageOnILockBytes(std::make_unique<FakeDiskSource>(disk), StgReadWrite, again);
                }
                disk.Restart(&random);
                root = Open(disk);
                // Whichever state the first reading showed must still be there after the second
                // cut.
                ASSERT_EQ(Difference(ReadTree(*root), seen), "") << where << ", second cut";
                // The container must also remain usable: it is changed, committed and opened once
                // more.
                ChangeSomething(*root, seen, 7);
                ASSERT_EQ(root->Commit(), S_OK);
                root.reset();
                ASSERT_EQ(Difference(ReadTree(*Open(disk)), seen), "") << where << ", afterwards";
            }
        }
    }
    // Guards against a test that passes because the power hardly ever failed.
    EXPECT_GT(cuts, 300);
}
