// What a commit promises: killed at any moment, or with the disk full, a file holds the state before or
// after.

#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include "storage/family_test.h"
#include "storage/records/chain.h"
#include "support/full_disk.h"

namespace {

// Counts down with each write while positive. With 2, two writes go through and the third is cut
// in half.
int writes_left = -1;  // the process ends in the middle of the write after them; -1: never
int flushes = 0;

}  // namespace

// Stand in for the system's calls in this whole program.
extern "C" ssize_t pwrite(int file, const void* bytes, std::size_t count, off_t offset) {
    if (writes_left == 0) {
        // Writes the first half only, to leave a torn write, and ends at once without destructors
        // that could still tidy up the file. The call goes to the kernel directly, because pwrite
        // here would call itself.
        syscall(SYS_pwrite64, file, bytes, count / 2, offset);
        _exit(0);
    }
    if (writes_left > 0) --writes_left;
    return syscall(SYS_pwrite64, file, bytes, count, offset);
}
extern "C" int fdatasync(int file) { return ++flushes, static_cast<int>(syscall(SYS_fdatasync, file)); }
extern "C" int fsync(int file) { return ++flushes, static_cast<int>(syscall(SYS_fsync, file)); }
extern "C" int msync(void* from, std::size_t count, int flags) {
    return ++flushes, static_cast<int>(syscall(SYS_msync, from, count, flags));
}

namespace {

class CommitTest : public FamilyTest {
  protected:
    static constexpr int chains = 40;

    // Every chain holds the same byte, and changes its length with it.
    void Fill(FamilyFile& into, std::uint8_t byte) {
        // The value 9 gives 900 bytes in each chain and 8 gives 800. A head of 0 starts a new
        // chain.
        for (RecordNo& head : heads) head = Chain_Write(into, head, Bytes(100u * byte, byte), IND_GROUP_G, 1);
        into.header.Set32(HdrCitationCounter, byte);
    }
    // Returns the value only if the counter and all the chains agree, and -1 for a mixture of two
    // states.
    int Content(const FamilyFile& of) {
        const int byte = static_cast<int>(of.header.Get32(HdrCitationCounter));
        for (const RecordNo head : heads) {
            if (Chain_Read(of, head) !=
                Bytes(100u * static_cast<unsigned>(byte), static_cast<std::uint8_t>(byte)))
                return -1;
        }
        return byte;
    }

    RecordNo heads[chains] = {};
};

}  // namespace

TEST_F(CommitTest, KilledAtAnyWriteItHoldsTheOldOrTheNewState) {
    Fill(*file, 9);
    Db_Close(file);
    const std::string sound = *File_ReadAll(path);
    int old_states = 0, new_states = 0;
    // Each round starts from the same bytes and lets one more write through, until the child gets
    // to its end.
    for (int n = 0;; ++n) {
        std::ofstream(path, std::ios::binary) << sound;
        const pid_t child = fork();
        if (child == 0) {
            // Set in the child only, so the parent's own writes are never cut.
            writes_left = n;
            std::unique_ptr<FamilyFile> opened = Db_Open(path);
            Undo_BeginAction(*opened, 12);
            Fill(*opened, 8);
            // Undo and redo are saved on the way as well, so the kill can fall into any of these
            // steps. The last state is 8.
            Undo_Save(*opened);
            Undo_Toggle(*opened);
            Undo_Save(*opened);
            Undo_Toggle(*opened);
            Db_Close(opened);
            _exit(1);  // the end was reached
        }
        int status = 0;
        waitpid(child, &status, 0);
        ASSERT_TRUE(WIFEXITED(status));
        file = Db_Open(path);
        // The parent still uses the heads from its own Fill, so this relies on a chain keeping its
        // head when it is rewritten.
        const int content = Content(*file);
        ASSERT_TRUE(content == 8 || content == 9) << "killed at write " << n << ": " << content;
        ++(content == 8 ? new_states : old_states);
        Db_Close(file);
        // Exit status 0 means killed at a write and 1 means that nothing was left to interrupt.
        if (WEXITSTATUS(status) == 1) break;
    }
    // Makes sure that kills fell on both sides of the commit, since otherwise the loop would prove
    // little.
    EXPECT_GT(old_states, 5);
    EXPECT_GT(new_states, 1);
}

TEST_F(CommitTest, OnAFullDiskNothingIsLost) {
    Fill(*file, 9);
    Undo_BeginAction(*file, 12);
    Fill(*file, 60);
    // The chains now need 40 times 6000 bytes, far more than the 20000 allowed.
    auto disk = std::make_unique<FullDisk>(std::filesystem::file_size(path) + 20000);
    const auto act = [&] {
        const UndoAction next(*file, 37);
        Fill(*file, 70);
    };
    EXPECT_EQ(ErrorOf(act), 530);  // it can't begin, and must not throw away the one before
    EXPECT_EQ(Content(*file), 60);
    // Runs the same change within the action that is still open. That is why the undo below leads
    // to 9 and not to 60.
    Undo_StoreTyped(*file, act);
    EXPECT_EQ(Content(*file), 70);
    Undo_Toggle(*file);
    EXPECT_EQ(Content(*file), 9);
    Undo_Toggle(*file);
    EXPECT_EQ(Content(*file), 70);
    disk.reset();
    // With room again the action can begin, which commits 70. The error then leaves it early, and
    // its changes must be taken back.
    EXPECT_EQ(ErrorOf([&] {
                  const UndoAction stopped(*file, 12);
                  Fill(*file, 80);
                  Error(ErrorCancelled);
              }),
              ErrorCancelled);
    Reopen();
    EXPECT_EQ(Content(*file), 70);
}

// The user makes room and tries again.
TEST_F(CommitTest, ClosingWorksAfterTheDiskWasFull) {
    Undo_BeginAction(*file, 12);
    Fill(*file, 60);
    for (const std::uint64_t room : {0, 10000, 20000}) {
        const FullDisk disk(std::filesystem::file_size(path) + room);
        EXPECT_EQ(ErrorOf([&] { Db_Close(file); }), 530);
        // A failed close must keep the file open, or the user's changes would have nowhere to go.
        EXPECT_TRUE(file);
    }
    Reopen();
    EXPECT_EQ(Content(*file), 60);
}

TEST_F(CommitTest, AFileThatCannotBeMadeLeavesNothingBehind) {
    const std::string other = File_TempFile("other.vkw");
    const FullDisk disk(20000);
    EXPECT_EQ(ErrorOf([&] { Db_Create(other); }), 530);
    EXPECT_FALSE(File_Exists(other));
}

// The cost of an edit must not grow with the file.
TEST_F(CommitTest, OneChangedFactCostsFewWrites) {
    const auto writes_for_a_change = [&] {
        const RecordNo line = Chain_Write(*file, 0, Bytes(20, 1), IND_LINE_0, 1);
        Cache_Commit(*file);
        Chain_Write(*file, line, Bytes(20, 2), IND_LINE_0, 1);
        // Used as a counter here, too high to run out. If 999993 are left, the commit took 7
        // writes, and the exchange below sets it back to -1.
        writes_left = 1000000;
        flushes = 0;
        Cache_Commit(*file);
        EXPECT_EQ(flushes, 1);
        return 1000000 - std::exchange(writes_left, -1);
    };
    const int small = writes_for_a_change();
    // Adds eight million bytes of content, after which the same small change is measured again.
    for (int i = 0; i < 20000; ++i)
        Chain_Write(*file, 0, Bytes(400, 1), IND_GROUP_G, static_cast<RecordNo>(i));
    Cache_Commit(*file);
    const int large = writes_for_a_change();
    EXPECT_LE(large, small + 4);
    EXPECT_LT(large, 20);
}
