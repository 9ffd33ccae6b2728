/*
 * Checks the file layer against a real file system: locking, replacing files as a whole, copying
 * in the background, access rights, names, searches, temporary files and removable volumes. The
 * fixture makes a folder before each test and removes it with all its contents afterwards, so the
 * tests can count what is left in it. Failures are mostly read from return values, and in some
 * tests also from the DOS error number that the failed call leaves behind. The volume test puts a
 * made-up system tree into the same folder and points the drive functions at it.
 */
#include "platform/base/files/files.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "platform/base/errors/error.h"
#include "platform/base/files/quiet_copy.h"
#include "support/full_disk.h"

namespace {

void Put(const std::string& path, std::string_view text) { std::ofstream(path, std::ios::binary) << text; }

// A folder of its own for each test.
struct Files : testing::Test {
    // Ends in a slash, so the tests append bare file names to it.
    std::string folder = File_TempFile("files-test/");
    Files() { std::filesystem::create_directory(folder); }
    ~Files() { std::filesystem::remove_all(folder); }
    int Count() { return static_cast<int>(std::distance(std::filesystem::directory_iterator(folder), {})); }
};

}  // namespace

TEST_F(Files, AnExclusiveOpenKeepsOutEveryOther) {
    std::string path = folder + "family.vkw";
    int first = File_Open(path, FileCreateReadWrite);
    ASSERT_GE(first, 0);
    EXPECT_EQ(File_WriteBytes(first, "abc", 3), 3);
    // Even this same process is refused while the first handle is open, in every one of these
    // modes. The number is cleared before each try so that 32 cannot be left over from the last
    // one.
    for (int mode : {FileRead, FileReadExclusive, FileWriteExclusive, FileCreateWrite}) {
        DBErrorDosClear();
        EXPECT_EQ(File_Open(path, mode), -1) << mode;
        EXPECT_EQ(DBErrorDosCode(), 32) << mode;
    }
    EXPECT_TRUE(File_InUse(path));
    EXPECT_FALSE(File_Delete(path));
    Put(folder + "other", "x");
    // Renaming onto a file in use must fail too, since it would replace the file under its owner.
    EXPECT_FALSE(File_Rename(folder + "other", path));
    // Another process.
    pid_t child = fork();
    if (child == 0) {
        int handle = open(path.c_str(), O_RDWR);
        // The child asks the system for the lock directly and reports 1 if it gets it. It leaves
        // with _exit so that the exit handlers and buffered output inherited from the parent are
        // not run a second time.
        _exit(flock(handle, LOCK_EX | LOCK_NB) == 0 ? 1 : 0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_EQ(status, 0);
    File_Close(first);

    EXPECT_FALSE(File_InUse(path));
    // Plain readers share the file, but they keep out a writer who wants it alone.
    int a = File_Open(path, FileRead), b = File_Open(path, FileRead);
    EXPECT_TRUE(a >= 0 && b >= 0);
    EXPECT_EQ(File_Open(path, FileWriteExclusive), -1) << "someone reads it";
    File_Close(a);
    File_Close(b);
    EXPECT_EQ(File_ReadAll(path), "abc");
}

TEST_F(Files, ASafeFileChangesItsTargetOnlyWhenComplete) {
    std::string path = folder + "tree.ged";
    Put(path, "old");
    std::filesystem::create_symlink(path, folder + "link.ged");
    {
        // This one goes out of scope without a Commit, so the old text has to survive although
        // 200000 bytes were written.
        SafeFile unfinished(path);
        unfinished.Write(std::string(200000, 'n'));
    }
    EXPECT_EQ(File_ReadAll(path), "old");
    // Opened through the link: the commit must change the file behind it and leave the link a
    // link, or the path would still read as old.
    SafeFile file(folder + "link.ged");
    file.Write("new");
    EXPECT_EQ(File_ReadAll(path), "old");
    file.Commit();
    EXPECT_EQ(File_ReadAll(path), "new");
    EXPECT_EQ(File_ReadAll(path, 2), "ne");
    EXPECT_EQ(Count(), 2) << "the file and its link, nothing left over";
    try {
        SafeFile nowhere(folder + "missing/tree.ged");
        FAIL();
    } catch (const ProgramError& error) {
        EXPECT_EQ(error.code(), 129);
    }
}

TEST_F(Files, ACopyMadeInTheBackgroundIsTheFileAsItWasAtOneMoment) {
    // Each half has 8 MiB, so the copy takes long enough for the file to be changed meanwhile.
    constexpr std::size_t kHalf = 8 << 20;
    const std::string path = folder + "family", copy = folder + "copy";
    const std::string before(kHalf, 'a'), after(kHalf, 'b');
    // Sets the access and modification times to a fixed moment in 1970. The second call uses
    // another moment than the first, so the rewritten file, whose size is unchanged, still differs
    // in its time.
    const auto end_long_ago = [&](int seconds) {
        const timespec times[] = {{seconds, 0}, {seconds, 0}};
        ASSERT_EQ(utimensat(AT_FDCWD, path.c_str(), times, 0), 0);
    };
    Put(path, before + before);
    end_long_ago(1'000'000);
    Put(copy, "");
    // Declared before the copy object, which is therefore destroyed first; its callback writes
    // here.
    std::string made;
    const QuietCopy quiet(FilePlace(path), copy,
                          [&](const std::string& done) { made = File_ReadAll(done).value_or(""); });
    // Waits until the first bytes have arrived, so that the change below falls into the copying.
    // If the copy has already been moved away, file_size gives its error value, which is not 0,
    // and the loop ends as well.
    for (std::error_code gone; std::filesystem::file_size(copy, gone) == 0;) std::this_thread::yield();
    {
        std::fstream file(path, std::ios::in | std::ios::out | std::ios::binary);
        // The back half is changed first. A copy that had read the front before and the back after
        // this would hold a's followed by b's, which is the mixture the test rules out.
        file.seekp(kHalf) << after;
        file.seekp(0) << after;
    }
    end_long_ago(2'000'000);
    while (quiet.IsRunning()) std::this_thread::sleep_for(std::chrono::milliseconds(5));
    // Either state will do, as the timing decides which one is caught.
    EXPECT_TRUE(made == after + after || made == before + before) << made.size();
    EXPECT_FALSE(File_Exists(copy)) << "what was finished is where it belongs";
}

TEST_F(Files, ReadOnlyHoldsForTheAdministratorToo) {
    Put(folder + "a", "a");
    EXPECT_EQ(File_WriteAccess(folder + "a"), FileAccess::Ok);
    File_SetReadOnly(folder + "a", true);
    EXPECT_EQ(File_WriteAccess(folder + "a"), FileAccess::Denied);
    // Unix lets the rights of the folder decide about deleting, so the refusal has to come from
    // the file layer itself.
    EXPECT_FALSE(File_Delete(folder + "a"));
    Put(folder + "b", "b");
    EXPECT_FALSE(File_Rename(folder + "b", folder + "a"));
    EXPECT_EQ(DBErrorDosCode(), 5);
    File_SetReadOnly(folder + "a", false);
    EXPECT_EQ(File_WriteAccess(folder + "a"), FileAccess::Ok);
    // A missing file is told apart from one that refuses writing.
    EXPECT_EQ(File_WriteAccess(folder + "missing"), FileAccess::Other);
}

// Else the program would wait for whoever writes to it, or put a file in its place. Devices are none either.
TEST_F(Files, APipeIsNoFile) {
    const std::string pipe = File_TempFile("pipe.vkw");
    ASSERT_EQ(mkfifo(pipe.c_str(), 0600), 0);
    EXPECT_EQ(File_Open(pipe, FileRead), -1);
    Put(folder + "tree.ged", "new");
    EXPECT_FALSE(File_Rename(folder + "tree.ged", pipe));
    EXPECT_FALSE(File_Delete(pipe));
    std::filesystem::create_symlink(pipe, folder + "link");
    // Deleting the link is allowed because it removes only the link and not the pipe it leads to.
    EXPECT_TRUE(File_Delete(folder + "link"));
    // File_Delete refuses pipes, so the pipe is removed with the system call.
    unlink(pipe.c_str());
}

TEST_F(Files, NamesComeApartAndTogether) {
    struct Case {
        const char *path, *folder, *name, *extension;
    };
    // The extension begins after the last dot of the name. Dots in folders do not count, a leading
    // dot belongs to the name, and a dot at the end stays with it, so that building the parts
    // again gives the same path.
    for (const Case& c : {Case{"/home/ann.b/Smith.VKW", "/home/ann.b/", "Smith", "VKW"},
                          Case{"/home/ann.b/Smith", "/home/ann.b/", "Smith", ""},
                          Case{"Smith.old.vkw", "", "Smith.old", "vkw"}, Case{"/.config", "/", ".config", ""},
                          Case{"/a/Smith.", "/a/", "Smith.", ""}}) {
        FileName parts = File_Split(c.path);
        EXPECT_EQ(parts.folder, c.folder) << c.path;
        EXPECT_EQ(parts.name, c.name) << c.path;
        EXPECT_EQ(parts.extension, c.extension) << c.path;
        EXPECT_EQ(File_Build(parts), c.path);
    }
    EXPECT_EQ(File_SetExt("/home/ann.b/Smith", ".ged"), "/home/ann.b/Smith.ged");
    EXPECT_TRUE(File_CheckExt("x/Smith.VkW", "vkw"));
    EXPECT_FALSE(File_CheckExt("x.vkw/Smith", "vkw"));
}

TEST_F(Files, AFreeNameIsThatOfNoFileOrFolder) {
    EXPECT_EQ(File_FreeName(folder + "Smith.old.pdf"), folder + "Smith.old.pdf");
    Put(folder + "Smith.old.pdf", "");
    // A folder takes the name with 2, so the next free one has 3. The number goes before the last
    // extension only.
    std::filesystem::create_directory(folder + "Smith.old 2.pdf");
    EXPECT_EQ(File_FreeName(folder + "Smith.old.pdf"), folder + "Smith.old 3.pdf");
}

TEST_F(Files, PatternsKnowNoCaseAndWalksFollowNoLinks) {
    for (const char* name : {"Müller.VKW", "smith.vkw", "notes", "vkw.txt"}) Put(folder + name, "");
    std::filesystem::create_directory(folder + "below");
    Put(folder + "below/deep.Vkw", "");
    // This link leads back to the top; a walk that followed it would count files again or never
    // end.
    std::filesystem::create_directory_symlink(folder, folder + "below/round");
    auto count = [&](std::string_view pattern) {
        int found = 0;
        File_Walk(folder, pattern, [&](const std::string&) { return ++found, true; });
        return found;
    };
    // Two files at the top and one in the folder below.
    EXPECT_EQ(count("*.vkw"), 3);
    EXPECT_EQ(count("MÜLL?R*"), 1);
    // As in DOS, this also finds a name without a dot, here notes.
    EXPECT_EQ(count("*.*"), 5);
    // Only vkw.txt has two t's; the star may stand for a single letter or none.
    EXPECT_EQ(count("*t*t*"), 1);
    std::string found;
    EXPECT_EQ(File_FindFirst(folder, "*.vkw", found), FindResult::Found);
    EXPECT_EQ(found, folder + "Müller.VKW");
    EXPECT_EQ(File_FindFirst(folder, "*.ged", found), FindResult::NotFound);
    // Searching in something that is a file and not a folder is a failure, not an empty result.
    EXPECT_EQ(File_FindFirst(folder + "notes", "*", found), FindResult::Failed);
    EXPECT_EQ(File_RemoveFiles(folder, ""), 0);
    // Only the top level is cleared: the file below stays, and so do notes, vkw.txt and the folder
    // itself, which makes three.
    EXPECT_EQ(File_RemoveFiles(folder, "*.VKW"), 2);
    EXPECT_EQ(Count(), 3);
}

TEST_F(Files, TheTempFolderIsPrivate) {
    auto rights = std::filesystem::status(File_TempDirPath()).permissions();
    EXPECT_EQ(static_cast<int>(rights), 0700);
    std::string one = File_GetTempFileName("VKW"), two = File_GetTempFileName("VKW");
    EXPECT_NE(one, two);
    // The file exists as soon as its name is given out.
    EXPECT_TRUE(File_Exists(one));
    File_RemoveTempFile(one);
    File_RemoveTempFile(two);
    EXPECT_FALSE(File_Exists(one));
    EXPECT_EQ(File_GetTempFileNameIn(folder + "missing", "TMP"), "");
}

TEST_F(Files, RemovableVolumesHaveLetters) {
    std::filesystem::create_directories(folder + "proc/self");
    std::filesystem::create_directories(folder + "sys/dev/block/8:17");
    // Marks device 8:17 as removable. The system disk 8:1 has no such entry and gets no letter.
    Put(folder + "sys/dev/block/8:17/removable", "1\n");
    auto mount = [&](const std::string& lines) {
        Put(folder + "proc/self/mountinfo", "21 1 8:1 / / rw - ext4 /dev/sda1 rw\n" + lines);
    };
    std::filesystem::create_directory(folder + "my stick");
    // The mount table writes a space as the octal escape 040, which must be turned back for the
    // folder name.
    std::string stick = "40 21 8:17 / " + folder + "my\\040stick rw,nosuid shared:3 - vfat /dev/sdb1 rw\n";
    mount(stick + "41 21 11:0 / /media/disc ro - iso9660 /dev/sr0 ro\n");
    Drive_SetSystemFolder(folder);
    EXPECT_EQ(Drive_NumInSystem(), 2);
    EXPECT_EQ(Drive_GetType('A'), 2);
    EXPECT_EQ(Drive_Folder('a'), folder + "my stick/");
    EXPECT_EQ(Drive_GetType('B'), 5);
    mount(stick + "41 21 11:0 / /media/disc ro - udf /dev/sr0 ro\n");
    // The file system changed from iso9660 to udf, yet it stays an optical drive under the same
    // letter.
    EXPECT_EQ(Drive_GetType('B'), 5);
    EXPECT_EQ(Drive_GetType('C'), 0);
    EXPECT_TRUE(File_IsInRemovableMedia(folder + "my stick/backup.vkb"));
    // The path begins with the same letters as the mount folder but lies beside it, so comparing
    // without the slash would go wrong.
    EXPECT_FALSE(File_IsInRemovableMedia(folder + "my stickbackup.vkb"));
    std::filesystem::create_directories(folder + "dev/disk/by-label");
    // Labels are link names that point to the device, with a space written as a hexadecimal
    // escape.
    std::filesystem::create_symlink("../../sdb1", folder + "dev/disk/by-label/MY\\x20STICK");
    std::filesystem::create_symlink("../../sda1", folder + "dev/disk/by-label/System");
    EXPECT_EQ(Drive_GetLabel('A'), "MY STICK");
    EXPECT_EQ(Drive_GetLabel('B'), "");
    mount("");
    EXPECT_EQ(Drive_GetLabel('A'), "");
    EXPECT_EQ(Drive_GetType('A'), 0);
    mount(stick);
    EXPECT_EQ(Drive_GetType('A'), 2) << "the same volume has its letter again";
    // The system folder outlasts this test, so it is set back before the real disk is asked.
    Drive_SetSystemFolder("/");
    EXPECT_GT(File_FreeSpace(folder + "x"), 0u);
}
