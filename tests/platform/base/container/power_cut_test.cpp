// What a container holds after the power was cut, a flush failed or the disk was full.
#include <gtest/gtest.h>

#include "platform/base/container/container_content.h"
#include "platform/base/container/fake_disk.h"
#include "platform/base/container/overwriting.h"

namespace {

// The disk is handed over by reference, so the test can cut the power, restart it or look at its
// bytes while the storage is open on it. A failed open is reported here, but doesn't stop the
// caller.
std::unique_ptr<CompoundStorage> Open(FakeDisk& disk, int mode = StgReadWrite) {
    std::unique_ptr<CompoundStorage> root;
    EXPECT_EQ(StgOpenStorageOnILockBytes(std::make_unique<FakeDiskSource>(disk), mode, root), S_OK);
    return root;
}

// Some changes of every kind; the same for the same seed.
void ChangeSomething(CompoundStorage& root, Content& content, unsigned seed) {
    std::mt19937 random(seed);
    for (int i = 0; i < 4; ++i) {
        // With twelve names, s0 to s11, later rounds often meet streams that exist, and so replace
        // and destroy as well as create.
        std::u16string name = u"s" + ToUtf16(std::to_string(random() % 12));
        if (random() % 4 == 0) {
            if (root.DestroyElement(name) == S_OK) content.erase(name);
            continue;
        }
        // Two sizes in three are below 5000 and the rest below 150000, so short and long streams
        // are mixed. A size of 0 can occur too.
        std::size_t size = random() % 3 ? random() % 5000 : random() % 150000;
        std::string bytes = Pattern(size, random());
        std::unique_ptr<CompoundStream> stream;
        std::size_t done = 0;
        // Results are 0 on success: CreateStream is tried only if OpenStream failed, and the round
        // ends if both did.
        if (root.OpenStream(name, stream) && root.CreateStream(name, false, stream)) return;
        // The size is set first because the stream may exist already and be longer; writing from 0
        // alone would leave its old tail.
        if (stream->SetSize(size) || stream->WriteAt(0, bytes.data(), size, done)) return;
        content[name] = bytes;
    }
}

}  // namespace

TEST(PowerCut, ShowsTheOldOrTheNewStateWhateverReachedTheDisk) {
    int cuts = 0;
    for (unsigned seed = 1; seed <= 3; ++seed) {
        bool dead = true;
        // The cut moves on until a whole run ends with the power still on, so no earlier moment is
        // passed over. The flag dead carries the outcome of the last run to both loops.
        for (int cut = 0; dead; ++cut) {
            for (unsigned variant = 0; variant < 4 && dead; ++variant) {
                FakeDisk disk;
                std::unique_ptr<CompoundStorage> root;
                ASSERT_EQ(StgCreateDocfileOnILockBytes(std::make_unique<FakeDiskSource>(disk), root), S_OK);
                Content old_state, new_state;
                ChangeSomething(*root, old_state, seed);
                ASSERT_EQ(root->Commit(), S_OK);
                // The power is limited only after the first commit. Even with cut 0 there is then
                // a known state to fall back to.
                disk.power_for = cut;
                new_state = old_state;
                for (unsigned commit = 0; commit < 6 && !disk.dead; ++commit) {
                    ChangeSomething(*root, new_state, seed * 100 + commit);
                    // In the fourth round the storage is closed without a commit and opened again.
                    // Its changes are dropped, so new_state goes back to old_state.
                    if (commit == 3) {
                        root.reset();
                        if (disk.dead) break;
                        root = Open(disk);
                        new_state = old_state;
                        continue;
                    }
                    // A commit that fails may still be whole on the disk. old_state therefore
                    // stays at the last confirmed commit while new_state holds the attempted one,
                    // and both are accepted below.
                    if (disk.dead || root->Commit()) break;
                    old_state = new_state;
                }
                root.reset();
                dead = disk.dead;
                if (!dead) break;
                ++cuts;
                // The generator is seeded from the cut and the variant, so a failure comes back in
                // the next run. Variant 0 restarts without a generator.
                std::mt19937 random(cut * 10 + variant);
                disk.Restart(variant ? &random : nullptr);

                // Copied after the restart and before the first opening, to show that a shared
                // reader writes nothing, even when a commit was interrupted.
                std::vector<std::uint8_t> bytes = disk.bytes;
                Content seen = ReadTree(*Open(disk, StgReadShared));
                std::string where = "seed " + std::to_string(seed) + " cut " + std::to_string(cut) +
                                    " variant " + std::to_string(variant);
                ASSERT_TRUE(disk.bytes == bytes) << where << ": reading changed the file";
                // A mixture of the two states matches neither and fails.
                ASSERT_TRUE(seen == old_state || seen == new_state)
                    << where << "\nold: " << Difference(seen, old_state)
                    << "\nnew: " << Difference(seen, new_state);

                // The power may fail again while the journal is brought in.
                disk.power_for = static_cast<int>(random() % 6);
                {
                    // The result isn't looked at, as the opening may fail when the power goes. The
                    // block closes the storage before the disk is restarted.
                    std::unique_ptr<CompoundStorage> again;
                    StgOpenStorageOnILockBytes(std::make_unique<FakeDiskSource>(disk), StgReadWrite, again);
                }
                disk.Restart(&random);
                root = Open(disk);
                // Either state was allowed at first, but what a reader has seen once must stay:
                // the second cut may not turn new into old.
                ASSERT_EQ(Difference(ReadTree(*root), seen), "") << where << ", second cut";
                // The container must also be fit for further work, so one more round is committed
                // on top and read back.
                ChangeSomething(*root, seen, 7);
                ASSERT_EQ(root->Commit(), S_OK);
                root.reset();
                ASSERT_EQ(Difference(ReadTree(*Open(disk)), seen), "") << where << ", afterwards";
            }
        }
    }
    // If the cuts never struck, each seed would end at cut 0 and the test would pass having tested
    // nothing. Four variants for three seeds make 12 per cut, so over 200 needs more than 16 cuts
    // a seed on average.
    EXPECT_GT(cuts, 200);
}

// More than what is kept in memory: new content goes to its place early, changed content to a scratch file.
TEST(PowerCut, LargeTransactionsAreNoLessSafe) {
    constexpr std::size_t kMegabyte = 1 << 20;
    // Built once and copied for each cut, so that the 12 megabytes needn't be written anew every
    // time.
    FakeDisk fresh;
    Content old_state;
    {
        std::unique_ptr<CompoundStorage> root;
        ASSERT_EQ(StgCreateDocfileOnILockBytes(std::make_unique<FakeDiskSource>(fresh), root), S_OK);
        // The assignment inside the call gives the stream and the expected content the same bytes.
        Put(*root, u"index", old_state[u"index"] = Pattern(12 * kMegabyte, 1));
        Put(*root, u"note", old_state[u"note"] = "old");
        ASSERT_EQ(root->Commit(), S_OK);
    }
    bool dead = true;
    // Cuts run 0, 3, 6 up to 21 and then 46, 71 and so on: close together at the start, further
    // apart in the long stretch of page writes.
    for (int cut = 0; dead; cut += cut < 20 ? 3 : 25) {
        FakeDisk disk = fresh;
        std::unique_ptr<CompoundStorage> root = Open(disk);
        Put(*root, u"note", old_state[u"note"] = "newer");
        ASSERT_EQ(root->Commit(), S_OK);
        disk.power_for = cut;
        Content new_state = old_state;
        std::string& index = new_state[u"index"];
        std::unique_ptr<CompoundStream> stream;
        std::size_t done = 0;
        ASSERT_EQ(root->OpenStream(u"index", stream), S_OK);
        // Overwrites all 3072 pages of a stream that is already committed. The old pages must
        // survive until the commit, or a cut would leave neither state whole.
        for (std::size_t page = 0; page < index.size(); page += 4096) {
            std::fill_n(index.begin() + page, 4096, static_cast<char>(page / 4096));
            if (stream->WriteAt(page, &index[page], 4096, done)) break;
        }
        stream.reset();
        if (!disk.dead && !root->CreateStream(u"picture", false, stream)) {
            std::string picture = Pattern(10 * kMegabyte, 2);
            for (std::size_t at = 0; at < picture.size(); at += 100000)
                if (stream->WriteAt(at, &picture[at], std::min<std::size_t>(100000, picture.size() - at),
                                    done))
                    break;
            new_state[u"picture"] = picture;
        }
        stream.reset();
        // Kept for the check after the restart: once Commit has reported success, the old state is
        // no longer accepted.
        bool committed = root->Commit() == S_OK;
        if (!disk.dead) {
            EXPECT_EQ(Difference(ReadTree(*root), new_state), "");
        }
        root.reset();
        dead = disk.dead;
        std::mt19937 random(cut);
        disk.Restart(cut % 2 ? &random : nullptr);
        // Cuts divisible by three are opened for reading only, the others for writing as well.
        // Both ways must show the same complete state.
        Content seen = ReadTree(*Open(disk, cut % 3 ? StgReadWrite : StgRead));
        ASSERT_TRUE(seen == new_state || (!committed && seen == old_state))
            << "cut " << cut << "\nold: " << Difference(seen, old_state)
            << "\nnew: " << Difference(seen, new_state);
    }
}

// The commit that names the picture is a few sectors long, and may reach the disk before the picture does.
TEST(PowerCut, NoCommitIsThereWithoutTheLargePictureItNames) {
    FakeDisk fresh;
    Content old_state;
    {
        std::unique_ptr<CompoundStorage> root;
        ASSERT_EQ(StgCreateDocfileOnILockBytes(std::make_unique<FakeDiskSource>(fresh), root), S_OK);
        Put(*root, u"note", old_state[u"note"] = "old");
        ASSERT_EQ(root->Commit(), S_OK);
    }
    Content new_state = old_state;
    new_state[u"picture"] = Pattern(1552 * 4096, 1);  // a little more than is kept in memory
    // The count is taken before root is destroyed, so writes made while closing aren't in it. The
    // cut runs ignore the result.
    const auto add_picture = [&](FakeDisk& disk) {
        const std::unique_ptr<CompoundStorage> root = Open(disk);
        std::unique_ptr<CompoundStream> stream;
        if (root->CreateStream(u"picture", false, stream)) return 0;
        const std::string& picture = new_state[u"picture"];
        std::size_t done = 0;
        for (std::size_t at = 0; at < picture.size(); at += 4096)
            if (stream->WriteAt(at, &picture[at], 4096, done)) return 0;
        stream.reset();
        root->Commit();
        return disk.writes;
    };
    FakeDisk whole = fresh;
    // The copy carries on the counter of fresh, so the earlier writes are taken off. Only the last
    // twelve writes are cut, and the point just after them, because the commit comes at the end.
    const int writes = add_picture(whole) - fresh.writes;
    for (int cut = std::max(writes - 12, 0); cut <= writes; ++cut) {
        FakeDisk disk = fresh;
        disk.power_for = cut;
        add_picture(disk);
        disk.RestartWithTheLatest();
        const Content seen = ReadTree(*Open(disk));
        ASSERT_TRUE(seen == old_state || seen == new_state)
            << "cut " << cut << " of " << writes << ": " << Difference(seen, new_state);
    }
}

TEST(PowerCut, AFullDiskOrAFailedFlushMayBeTriedAgain) {
    FakeDisk disk;
    Content content;
    std::unique_ptr<CompoundStorage> root;
    ASSERT_EQ(StgCreateDocfileOnILockBytes(std::make_unique<FakeDiskSource>(disk), root), S_OK);
    Put(*root, u"reserve", content[u"reserve"] = std::string(300000, '\0'));
    Put(*root, u"note", content[u"note"] = "first");
    ASSERT_EQ(root->Commit(), S_OK);

    // The file can't grow from here on; new content has to fit into what it already occupies.
    disk.room = disk.bytes.size();
    std::unique_ptr<CompoundStream> stream;
    ASSERT_EQ(root->CreateStream(u"picture", false, stream), S_OK);
    // The lack of room is reported when the size is set, not at the commit, and the stream keeps
    // its size of 0.
    ASSERT_EQ(stream->SetSize(5000000), STG_E_MEDIUMFULL);
    EXPECT_EQ(stream->Size(), 0u);
    stream.reset();
    // What is given up makes room at once.
    ASSERT_EQ(root->OpenStream(u"reserve", stream), S_OK);
    ASSERT_EQ(stream->SetSize(0), S_OK);
    content[u"reserve"].clear();
    Put(*root, u"picture", content[u"picture"] = Pattern(100000, 1));
    stream.reset();
    // The commit may need room of its own. If it is refused, the changes must still be there, so
    // that a second Commit succeeds without repeating them.
    StgResult result = root->Commit();
    if (result) {
        EXPECT_EQ(result, STG_E_MEDIUMFULL);
        disk.room = ~std::uint64_t{0};
        ASSERT_EQ(root->Commit(), S_OK);
    }
    disk.room = ~std::uint64_t{0};

    Put(*root, u"note", content[u"note"] = "second");
    disk.failing_flushes = 1;
    EXPECT_EQ(root->Commit(), STG_E_WRITEFAULT);
    EXPECT_EQ(Difference(ReadTree(*root), content), "");
    ASSERT_EQ(root->Commit(), S_OK);
    // The power goes before the storage is closed, so closing can't complete anything: the content
    // has to be on the disk since the commit.
    disk.dead = true;
    root.reset();
    disk.Restart(nullptr);
    EXPECT_EQ(Difference(ReadTree(*Open(disk)), content), "");
}

// Made read-only by the system, or unplugged and plugged in again: whatever the disk refused goes there
// later.
TEST(PowerCut, ADiskThatTakesNothingForAWhileLosesNothing) {
    for (unsigned seed = 1; seed <= 100; ++seed) {
        std::mt19937 random(seed);
        FakeDisk disk;
        Content content;
        std::vector<Content>
            possible;  // the last commit, and those tried since: one may be whole though its flush failed
        std::unique_ptr<CompoundStorage> root;
        ASSERT_EQ(StgCreateDocfileOnILockBytes(std::make_unique<FakeDiskSource>(disk), root), S_OK);
        Put(*root, u"note", content[u"note"] = Pattern(6000, seed));
        ASSERT_EQ(root->Commit(), S_OK);
        possible = {content};
        for (int step = 0; step < 12; ++step) {
            if (random() % 4 == 0) Stg_ContinueCopy(*root);
            disk.read_only = random() % 3 == 0;
            if (disk.read_only && random() % 2) disk.Forget();
            if (!disk.read_only)
                ChangeSomething(*root, content, random());  // what needs more room is refused
            Put(*root, u"note", content[u"note"] = Pattern(6000, random()));
            if (random() % 8 == 0) disk.failing_flushes = 1;
            // After a success only the new content is possible; after a failure it joins the
            // candidates. Commit A, fail B gives A and B; a later success C leaves C alone.
            if (root->Commit() == S_OK) possible.clear();
            possible.push_back(content);
            ASSERT_EQ(Difference(ReadTree(*root), content), "") << "seed " << seed << " step " << step;
        }
        // It ends by itself, or by a power cut; sometimes while nothing can be written.
        if (random() % 2) disk.dead = true;
        root.reset();
        // The limits are lifted before the restart, so that the opening that follows can bring in
        // what is pending.
        disk.read_only = false;
        disk.failing_flushes = 0;
        disk.Restart(&random);
        const Content seen = ReadTree(*Open(disk));
        ASSERT_TRUE(std::find(possible.begin(), possible.end(), seen) != possible.end())
            << "seed " << seed << ": " << Difference(seen, possible.front());
    }
}
