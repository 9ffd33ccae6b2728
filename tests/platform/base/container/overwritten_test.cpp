// Another program writes over a container that is open here.
#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>

#include "platform/base/container/container_content.h"
#include "platform/base/container/fake_disk.h"
#include "platform/base/container/overwriting.h"
#include "platform/base/files/files.h"
#include "support/full_disk.h"

namespace {

// The source holds only a reference, so the disk must outlive the storage returned.
std::unique_ptr<CompoundStorage> Open(FakeDisk& disk) {
    std::unique_ptr<CompoundStorage> root;
    EXPECT_EQ(StgOpenStorageOnILockBytes(std::make_unique<FakeDiskSource>(disk), StgReadWrite, root), S_OK);
    return root;
}

}  // namespace

// Puts older bytes under an open container. Without a copy, commit and move must be refused; with
// one, reading and saving go on from the copy. In both cases the disk must keep exactly the bytes
// the other program left.
TEST(Overwritten, NothingIsLostAndNothingGetsIntoTheOther) {
    const std::string path = File_TempFile("moved");
    for (unsigned seed = 0; seed < 30; ++seed) {
        SCOPED_TRACE(seed);
        std::mt19937 random(seed);
        // Seeds 0, 4, 8 and so on up to 28 run without a copy.
        const bool has_copy = seed % 4 != 0;
        const auto put = [&](CompoundStorage& root, Content& content, std::u16string_view name) {
            Put(root, name, content[std::u16string(name)] = Pattern(random() % 20000, random()));
        };
        FakeDisk disk;
        Content content;
        std::unique_ptr<CompoundStorage> root;
        ASSERT_EQ(StgCreateDocfileOnILockBytes(std::make_unique<FakeDiskSource>(disk), root), S_OK);
        put(*root, content, u"family");
        put(*root, content, u"notes");
        root->Commit();
        root.reset();
        std::vector<std::uint8_t> yesterday = disk.bytes;
        root = Open(disk);
        for (int commits = 1 + random() % 5; commits > 0; --commits) {
            // Copying goes on between the changes, so commits also meet a copy that is only partly
            // made.
            if (has_copy && random() % 2) Stg_ContinueCopy(*root);
            put(*root, content, commits % 2 ? u"notes" : u"pictures");
            // The result isn't checked, as there may be no pictures yet; erasing a missing key
            // does nothing either.
            if (random() % 4 == 0) root->DestroyElement(u"pictures"), content.erase(u"pictures");
            ASSERT_EQ(root->Commit(), S_OK);
        }
        // Repeated until nothing is left to copy, since the file below is replaced at once.
        while (has_copy && Stg_ContinueCopy(*root)) {
        }
        EXPECT_FALSE(Stg_IsOverwritten(*root));

        // The copy may have any length, also that of today's file, and may still be being written.
        if (random() % 3 == 0) yesterday.resize(disk.bytes.size());
        // The remainder is less than the size, so this always shortens, at times to nothing.
        if (random() % 3 == 0) yesterday.resize(random() % yesterday.size());
        if (!has_copy || random() % 2) put(*root, content, u"not saved yet");
        // Set directly, not through the source, so the open container isn't told of it.
        disk.bytes = yesterday;
        const std::uint64_t read = disk.bytes_read;
        if (!has_copy) {
            EXPECT_EQ(root->Commit(), STG_E_OVERWRITTEN);
            EXPECT_EQ(Stg_MoveTo(*root, path), STG_E_OVERWRITTEN);
            EXPECT_FALSE(File_Exists(path));
        } else {
            EXPECT_EQ(Difference(ReadTree(*root), content), "");
            EXPECT_EQ(disk.bytes_read, read) << "the other's bytes were taken for ours";
            // Saving works while the file belongs to the other, but the container counts as
            // overwritten until it has moved to a path of its own.
            put(*root, content, u"family");
            ASSERT_EQ(root->Commit(), S_OK);
            EXPECT_TRUE(Stg_IsOverwritten(*root));
            put(*root, content, u"notes");
            ASSERT_EQ(Stg_MoveTo(*root, path), S_OK);
            EXPECT_FALSE(Stg_IsOverwritten(*root));
            // A change after the move must reach the new file, which is opened afresh below.
            put(*root, content, u"pictures");
            ASSERT_EQ(root->Commit(), S_OK);
        }
        root.reset();
        // Compared after closing, so that a late write on the way out would be noticed too.
        EXPECT_EQ(disk.bytes, yesterday);
        if (!has_copy) continue;
        ASSERT_EQ(StgOpenStorage(path, StgReadShared, root), S_OK);
        EXPECT_EQ(Difference(ReadTree(*root), content), "");
        root.reset();
        // All seeds share this path, and those without a copy expect no file there.
        File_Delete(path);
    }
}

TEST(Overwritten, WithoutRoomForTemporaryFilesTheCopyLiesBesideTheFile) {
    const std::string folder = File_TempFile("family");
    std::filesystem::create_directory(folder);
    FakeDisk disk;
    std::unique_ptr<CompoundStorage> root;
    ASSERT_EQ(StgCreateDocfileOnILockBytes(std::make_unique<FakeDiskSource>(disk), root), S_OK);
    const std::vector<std::uint8_t> yesterday = disk.bytes;
    Content content{{u"family", Pattern(20000, 1)}};
    Put(*root, u"family", content[u"family"]);
    ASSERT_EQ(root->Commit(), S_OK);

    // Asked for before the variable changes, as the answer depends on it. The setting holds for
    // the whole process and is put back right after the one call that needs it.
    const std::string temp = std::filesystem::temp_directory_path();
    setenv("TMPDIR", "/nowhere", 1);
    // False means that nothing is left to do, but doesn't tell a finished copy from a failed one;
    // the comparison at the end does.
    EXPECT_FALSE(Stg_ContinueCopy(*root, folder));
    setenv("TMPDIR", temp.c_str(), 1);
    EXPECT_TRUE(std::filesystem::is_empty(folder)) << "nobody sees it, and a crash leaves nothing";
    disk.bytes = yesterday;
    // The older bytes hold no family stream, so it can come only from the copy.
    EXPECT_EQ(Difference(ReadTree(*root), content), "");
}

TEST(Overwritten, ACopyWhoseDiskGetsFullIsMadeAnewBesideTheFile) {
    FakeDisk disk;
    std::unique_ptr<CompoundStorage> root;
    ASSERT_EQ(StgCreateDocfileOnILockBytes(std::make_unique<FakeDiskSource>(disk), root), S_OK);
    const std::vector<std::uint8_t> yesterday = disk.bytes;
    Content content{{u"family", Pattern(20000, 1)}, {u"notes", Pattern(50000, 2)}};
    Put(*root, u"family", content[u"family"]);
    ASSERT_EQ(root->Commit(), S_OK);
    // The copy is complete before its disk gets full, so the next commit has to bring an existing
    // copy up to date.
    while (Stg_ContinueCopy(*root)) {
    }
    {
        const FullDisk full(1000);
        Put(*root, u"notes", content[u"notes"]);
        // The commit must succeed all the same: the container itself lies in the fake disk, whose
        // room has no limit here.
        ASSERT_EQ(root->Commit(), S_OK);
    }
    while (Stg_ContinueCopy(*root, File_TempDirPath())) {
    }
    // From here on only the new copy has both streams, so the move shows whether it is whole.
    disk.bytes = yesterday;
    const std::string path = File_TempFile("moved");
    ASSERT_EQ(Stg_MoveTo(*root, path), S_OK);
    root.reset();
    ASSERT_EQ(StgOpenStorage(path, StgReadShared, root), S_OK);
    EXPECT_EQ(Difference(ReadTree(*root), content), "");
    root.reset();
    File_Delete(path);
}
