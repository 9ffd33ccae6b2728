// Files, logs and errors: what every stage stands on.

#include <sys/stat.h>

#include <cerrno>

#include "../batch_test.h"
#include "rpx/base/append_file.h"
#include "support/full_disk.h"
#include "texts/batch.h"

namespace {

struct WorkFiles : BatchTest {
    WorkFiles() { std::filesystem::create_directories(home); }
    const std::string a = home + "a", b = home + "b";
};

TEST_F(WorkFiles, PartsOfPaths) {
    const struct {
        std::string path, name, extension, as_dat;
    } cases[] = {{"/x/Smith.GED", "Smith.GED", "ged", "/x/Smith.dat"},
                 {"/x.y/smith", "smith", "", "/x.y/smith.dat"},
                 {"a.b.fbc", "a.b.fbc", "fbc", "a.b.dat"}};
    for (const auto& c : cases) {
        EXPECT_EQ(Rpx_FileName(c.path), c.name);
        EXPECT_EQ(Rpx_Extension(c.path), c.extension);
        EXPECT_EQ(Rpx_WithExtension(c.path, "dat"), c.as_dat);
    }
    EXPECT_EQ(Rpx_WithSlash("/x") + Rpx_WithSlash("/x/") + Rpx_WithSlash(""), "/x//x/");
}

TEST_F(WorkFiles, AMissingFileIsNoEmptyOne) {
    Put(b, "");
    EXPECT_EQ(Rpx_FileSize(a), -1);
    EXPECT_EQ(Rpx_FileSize(b), 0);
    EXPECT_FALSE(Rpx_ReadStart(a, 9));
    EXPECT_EQ(Rpx_ReadStart(b, 9), "");
    EXPECT_EQ(CodeOf([&] { Rpx_CompareFiles(a, b); }), RPX_FILE_NOT_FOUND);
    EXPECT_EQ(CodeOf([&] { Rpx_MoveFile(home + "c", a); }), RPX_FILE_RENAME);
    EXPECT_EQ(CodeOf([&] { Rpx_DeleteFile(a); }), 0);
    EXPECT_EQ(CodeOf([&] { Rpx_DeleteFile(home); }), RPX_FILE_DELETE);
}

TEST_F(WorkFiles, ComparedToTheLastByte) {
    std::string bytes(2'500'000, 'x');  // some blocks
    Put(a, bytes);
    Put(b, bytes);
    EXPECT_TRUE(Rpx_CompareFiles(a, b));
    for (const std::size_t at : {std::size_t{0}, std::size_t{1'500'000}, bytes.size() - 1}) {
        bytes[at] = 'y';
        Put(b, bytes);
        EXPECT_FALSE(Rpx_CompareFiles(a, b)) << at;
        bytes[at] = 'x';
    }
    Put(b, bytes + "x");
    EXPECT_FALSE(Rpx_CompareFiles(a, b));
}

TEST_F(WorkFiles, AMoveToAnotherDiskIsACopy) {
    const std::string other = "/dev/shm/vinekeep-test-" + std::to_string(getpid());
    std::string bytes(2'500'000, 'x');
    bytes += "the end";
    Put(a, bytes);
    const std::filesystem::file_time_type old(std::chrono::hours(24));
    std::filesystem::last_write_time(a, old);
    Rpx_MoveFile(other, a);
    EXPECT_FALSE(File_Exists(a));
    EXPECT_TRUE(Get(other) == bytes);
    EXPECT_EQ(std::filesystem::last_write_time(other), old);
    Put(a, "mine");
    EXPECT_EQ(CodeOf([&] { Rpx_MoveFile(a, other); }), RPX_FILE_RENAME) << "it would replace a file";
    EXPECT_EQ(Get(a), "mine");
    File_Delete(other);
}

TEST_F(WorkFiles, ListsAreInOrderAndWithoutWhatSystemsAdd) {
    for (const char* name :
         {"d/b.ged", "d/a.ged", "d/.hidden", "d/z/c.ged", "d/$RECYCLE.BIN/x.ged", "d/lost+found/x",
          "d/System Volume Information/x", "d/00000012.ged", "d/00000012.inf", "d/000000123.ged"})
        Put(home + name, "x");
    EXPECT_EQ(Names(home + "d"), "00000012.ged 00000012.inf 000000123.ged a.ged b.ged c.ged");
    EXPECT_EQ(Rpx_ListFolders(home + "d"), std::vector<std::string>{"z"});
    EXPECT_EQ(Rpx_FilesOfNumber(home + "d/", 12).size(), 2u);
    EXPECT_TRUE(Rpx_FilesOfNumber(home + "d/", 0).empty());
}

TEST_F(WorkFiles, WhatTheSystemRefusesHasItsReason) {
    const std::pair<int, int> cases[] = {{ENOENT, RPX_FILE_NOT_FOUND},      {ENOTDIR, RPX_FILE_NOT_FOUND},
                                         {ENOSPC, RPX_OUT_OF_SPACE},        {EDQUOT, RPX_OUT_OF_SPACE},
                                         {EROFS, RPX_DISK_WRITE_PROTECTED}, {ENOMEDIUM, RPX_DRIVE_EMPTY},
                                         {EACCES, RPX_FILE_WRITE}};
    for (const auto& [system_error, code] : cases) {
        const RpxError error = Rpx_Try(-1, "", [&] {
            errno = system_error;
            Rpx_RaiseSystemError(RPX_FILE_WRITE, "~/x");
        });
        EXPECT_EQ(error.code, code);
        EXPECT_EQ(error.system_error, system_error);
        EXPECT_HAS(error.Text(), "(~/x)");
    }
    EXPECT_EQ(CodeOf([] { throw std::bad_alloc(); }), RPX_OUT_OF_MEMORY);
}

TEST_F(WorkFiles, AReportOnAFullDiskKeepsItsWholeLines) {
    RpxAppendFile report(a, RPX_BOGON_WRITE, RPX_TREE_DB_CORRUPT);
    report.Append("one\r\n");
    {
        const FullDisk full(8);
        EXPECT_NE(CodeOf([&] { report.Append("two and more\r\n"); }), 0);
    }
    EXPECT_EQ(Get(a), "one\r\n");
    report.Add("three\r\n");
    EXPECT_EQ(Get(a), "one\r\n") << "it waits for the others";
    report.Append("four\r\n");
    EXPECT_EQ(Get(a), "one\r\nthree\r\nfour\r\n");
    const std::string line(99, 'x');
    for (int i = 0; i < 1000; ++i) report.Add(line + "\n");
    report.Flush();
    EXPECT_EQ(Rpx_FileSize(a), 18 + 100 * 1000);
    report.CutBack(5);
    report.DeleteIfEmpty();
    EXPECT_EQ(Get(a), "one\r\n");
    report.CutBack(0);
    report.DeleteIfEmpty();
    EXPECT_FALSE(File_Exists(a));
}

// Enter, pressed without reading, must not delete a list.
TEST_F(WorkFiles, AListThatIsThereIsAskedFor) {
    const auto settle = [&](int answer, bool keep) {
        Put(a, "old");
        op.answers = {answer};
        RpxAppendFile list(a, RPX_TREE_DB_WRITE);
        const int code = CodeOf([&] {
            keep ? list.CreateOrKeep(op, RpxName::KeepDatabase) : list.CreateAnew(op, RpxName::AnewList);
        });
        return Get(a) + (code ? " " + std::string(Rpx_ErrorName(code)) : "");
    };
    EXPECT_EQ(settle(AnswerYes, true) + settle(AnswerOk, false), "");
    EXPECT_EQ(settle(AnswerNo, true), "old");
    for (const bool keep : {true, false}) EXPECT_EQ(settle(AnswerCancel, keep), "old TREE_DB_WRITE");
    EXPECT_HAS(op.seen, "a exists. Delete it and begin a new one? [" +
                            std::to_string(MessageYesNoCancel | MessageSecondIsDefault | MessageQuestion) +
                            " -> 6]");
}

}  // namespace
