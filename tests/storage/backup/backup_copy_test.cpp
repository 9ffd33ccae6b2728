/*
 * Tries out the copy that is kept beside a family file, above all when a new copy may overwrite
 * the last one and when the last one must first step aside under another name. The fixture adds a
 * person, closes the file, makes a backup and remembers its bytes. The tests then change the file,
 * mostly through Visit, call Make and ask TakeKept where the old backup went; an empty answer
 * means it was overwritten. The file has to be closed before its bytes are compared with those of
 * the backup.
 */
#include "storage/backup/backup_copy.h"

#include <fcntl.h>
#include <sys/stat.h>

#include <chrono>
#include <ctime>
#include <thread>

#include "storage/family_test.h"
#include "storage/records/aux_record.h"
#include "storage/records/chain.h"
#include "storage/records/ind_record.h"
#include "support/full_disk.h"

namespace {

class BackupCopyTest : public FamilyTest {
  protected:
    BackupCopyTest() {
        // The base class leaves the file open; it is closed here so that the copy is made from a
        // finished file.
        Db_Close(file);
        // The names are fixed, so files left from an earlier run would be in the way: with "test
        // 2.fbk" already there, an old backup would step aside to another name than the tests
        // expect.
        for (const std::string& old : {backup, kept, BackupCopy_Path(kept)}) std::filesystem::remove(old);
        Visit([this] { AddPerson(); });
        EXPECT_TRUE(copies.Make(path));
        sound = Content(backup);
    }
    ~BackupCopyTest() override {
        for (const std::string& old : {backup, kept, other}) std::filesystem::remove(old);
    }

    // A missing file reads as "none", so comparing it with a real one fails instead of throwing.
    static std::string Content(const std::string& of) { return File_ReadAll(of).value_or("none"); }
    void AddPerson() { Ind_TakeRecord(*file); }
    // Opens the file, does something with it and closes it.
    template <class Work>
    void Visit(Work work) {
        file = Db_Open(path);
        work();
        Db_Close(file);
    }
    void PutInPlace(const std::string& copy) {
        std::filesystem::copy_file(copy, path, std::filesystem::copy_options::overwrite_existing);
    }

    const std::string backup = BackupCopy_Path(path), kept = File_TempFile("test 2.fbk"),
                      other = File_TempFile("other.vkw");
    // What the backup held when it was last made. A case that makes another one has to set this
    // again, since it is what must be found under the name kept.
    std::string sound;
    BackupCopies copies;
};

// Removes the stream that the cases below call the lineage, so that the file looks like one
// written without it.
void Forget(const std::string& path) {
    std::unique_ptr<CompoundStorage> root;
    ASSERT_EQ(StgOpenStorage(path, StgReadWrite, root), S_OK);
    ASSERT_EQ(root->DestroyElement(u"LINEAGE.DB"), S_OK);
    ASSERT_EQ(root->Commit(), S_OK);
}

}  // namespace

TEST_F(BackupCopyTest, OnlyAFileThatHasAllOfItTakesItsPlace) {
    // replaces says whether the new copy may overwrite the old one. It may not as soon as the old
    // one could hold something that the file no longer has.
    const struct {
        const char* what;
        bool replaces;
        std::function<void()> happens;
    } cases[] = {
        {"work went on", true, [&] { Visit([this] { AddPerson(); }); }},
        {"it was only looked at", true, [&] { Visit([] {}); }},
        {"another family has the name now", false,
         [&] {
             File_Delete(path);
             file = Db_Create(path);
             Db_Close(file);
         }},
        {"an older copy was put back", false,
         [&] {
             // The old copy is taken before another person is added, and the backup after it. Once
             // the old copy is back in place, the backup has a person that the file lacks.
             std::filesystem::copy_file(path, other);
             Visit([this] { AddPerson(); });
             EXPECT_TRUE(copies.Make(path));
             sound = Content(backup);
             PutInPlace(other);
             Visit([] {});
         }},
        {"a copy that another program made while the file was open was put back", false,
         [&] {
             // The foreign copy is taken between two additions, after the first was saved. The
             // backup gets both people, the copy only one.
             Visit([this] {
                 AddPerson();
                 Undo_Save(*file);
                 std::filesystem::copy_file(path, other);
                 AddPerson();
             });
             EXPECT_TRUE(copies.Make(path));
             sound = Content(backup);
             PutInPlace(other);
             Visit([] {});
         }},
        {"a copy made by the program went its own way", false,
         [&] {
             // The storage is let go only while the file is copied. Afterwards the original and
             // the copy get one person each, so they hold equally many people and still neither
             // comes from the other.
             file = Db_Open(path);
             Db_CloseStorage(*file);
             std::filesystem::copy_file(path, other);
             Db_ReopenStorage(*file);
             AddPerson();
             Db_Close(file);
             EXPECT_TRUE(copies.Make(path));
             sound = Content(backup);
             PutInPlace(other);
             Visit([this] { AddPerson(); });
         }},
        {"a record was missing", false,
         [&] { Visit([this] { EXPECT_EQ(ErrorOf([this] { Ind_Get(*file, 4000); }), ErrorBadRecord); }); }},
        {"the file was let go of for the damage", false,
         [&] {
             // Dropped without Db_Close, so the damage has to be known by the next Make even
             // though the file wasn't closed in the usual way.
             file = Db_Open(path);
             EXPECT_EQ(ErrorOf([this] { Ind_Get(*file, 4000); }), ErrorBadRecord);
             file.reset();
         }},
        {"the damage was committed with more work", false,
         [&] {
             // The bad read lies between two additions: good work after it must not make the file
             // count as sound again.
             Visit([this] {
                 AddPerson();
                 EXPECT_EQ(ErrorOf([this] { Aux_Get(*file, 999999); }), ErrorBadRecord);
                 AddPerson();
                 Undo_BeginAction(*file, 1);
             });
         }},
        {"the check found damage", false,
         [&] {
             Visit([this] {
                 file->header.Set32(HdrExtension + 100, 7);  // nothing stands there
                 EXPECT_FALSE(Check_Run(*file).IsClean());
             });
         }},
        {"it was repaired", false,
         [&] {
             // Unlike the case before, the damage is repaired here, and yet the old backup has to
             // be kept.
             Visit([this] {
                 file->header.Set32(HdrExtension + 100, 7);  // nothing stands there
                 EXPECT_FALSE(Check_RunFix(*file).found.IsClean());
             });
         }},
        {"its end was missing", false,
         [&] {
             // Opening it normally is refused, so it is opened with the damage expressly allowed
             // and then closed like any other file.
             std::filesystem::resize_file(path, std::filesystem::file_size(path) - 5000);
             EXPECT_EQ(ErrorOf([this] { Db_Open(path); }), ErrorCutShort);
             file = Db_OpenWith(path, {.cut_short = true});
             Db_Close(file);
         }},
        {"a stream of it leads into another, and nobody has looked there yet", false,
         [&] {
             Visit([this] { AddPerson(); });
             std::string bytes = Content(path);
             // The file is a compound file: the table at byte 512 has four bytes for each sector,
             // which give the number of the next one. Byte 48 holds the first sector of the
             // directory.
             constexpr std::size_t table = 512, first_directory_at = 48;
             const auto entry = [&](std::size_t n) {
                 return reinterpret_cast<std::uint8_t*>(&bytes[table + 4 * n]);
             };
             std::set<std::size_t> of_directory;
             // Collects the sectors of the directory, so that the damage falls on a stream
             // instead. The loop ends at the mark for the end of a chain, which is far above 128,
             // the number of entries in one sector of the table.
             for (std::size_t n = Load32(reinterpret_cast<std::uint8_t*>(&bytes[first_directory_at]));
                  n < 128; n = Load32(entry(n)))
                 of_directory.insert(n);
             std::size_t n = 20;
             while (Load32(entry(n)) != n + 1 || of_directory.contains(n)) ++n;
             // The first entry from 20 on that leads to its direct neighbour now leads five
             // sectors ahead. If that is entry 20, at byte 592, its 21 becomes 25. The file isn't
             // opened afterwards, so Make itself has to notice.
             Store32(entry(n), static_cast<std::uint32_t>(n + 5));
             std::ofstream(path, std::ios::binary) << bytes;
         }},
        {"both were last written by a version that keeps no lineage", true,
         [&] {
             // Both files lose the stream and begin with the same bytes; then only the file goes
             // on. The backup must still be recognized as its forerunner.
             Forget(path);
             std::filesystem::copy_file(path, backup, std::filesystem::copy_options::overwrite_existing);
             Visit([this] { AddPerson(); });
         }},
        {"the backup is of another family, and neither has a lineage", false,
         [&] {
             Forget(path);
             Visit([this] { AddPerson(); });
             // Removed once more, in case the visit has written it again. The file and the backup
             // now differ by a person, and neither has a lineage to explain it.
             Forget(path);
             Forget(backup);
             sound = Content(backup);
             Visit([] {});
         }},
    };
    const std::string first = Content(path);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        // Every case starts from the same bytes in both places. TakeKept is called as well,
        // because copies lives through the whole loop and might still hold a name from the case
        // before.
        std::ofstream(path, std::ios::binary) << first;
        std::ofstream(backup, std::ios::binary) << first;
        sound = first;
        std::filesystem::remove(other);
        copies.TakeKept();
        c.happens();
        const std::string closed = Content(path);
        EXPECT_TRUE(copies.Make(path));
        // Whatever became of the old backup, the new one is an exact copy of the file, damage
        // included.
        EXPECT_TRUE(Content(backup) == closed);
        EXPECT_EQ(copies.TakeKept(), c.replaces ? "" : kept);
        EXPECT_TRUE(c.replaces || Content(kept) == sound);
        // Frees the name, or the next backup that steps aside would have to take another one.
        std::filesystem::remove(kept);

        // What stepped aside does so once.
        Visit([] {});
        EXPECT_TRUE(copies.Make(path));
        EXPECT_EQ(copies.TakeKept(), "");
    }
}

TEST_F(BackupCopyTest, ANameIsTakenWhileABackupHasIt) {
    EXPECT_EQ(BackupCopy_FreeName(path), File_TempFile("test 2.vkw"));
    File_Delete(path);
    // The file is gone but its backup isn't. A new family with that name would get the backup of
    // the old one.
    EXPECT_EQ(BackupCopy_FreeName(path), File_TempFile("test 2.vkw"));
    File_Delete(backup);
    EXPECT_EQ(BackupCopy_FreeName(path), path);
}

TEST_F(BackupCopyTest, ALinkLeadsToWhereTheUserKeepsHis) {
    const std::string elsewhere = File_TempFile("elsewhere/"), real = elsewhere + "kept.fbk";
    std::filesystem::create_directories(elsewhere);
    std::filesystem::rename(backup, real);
    // The real backup lies in another folder and under another name; only a link to it stands
    // where the program looks.
    std::filesystem::create_symlink(real, backup);
    Visit([this] { AddPerson(); });
    EXPECT_TRUE(copies.Make(path));
    EXPECT_TRUE(std::filesystem::is_symlink(backup));
    EXPECT_TRUE(Content(real) == Content(path));
    // Another family's steps aside where it lies.
    File_Delete(path);
    file = Db_Create(path);
    Db_Close(file);
    EXPECT_TRUE(copies.Make(path));
    // The free name is sought beside the real file, not beside the link, and follows the real
    // name: "kept" becomes "kept 2".
    EXPECT_EQ(copies.TakeKept(), elsewhere + "kept 2.fbk");
    EXPECT_TRUE(std::filesystem::is_symlink(backup));
    EXPECT_TRUE(Content(real) == Content(path));
    std::filesystem::remove_all(elsewhere);
}

TEST_F(BackupCopyTest, OneThatFailsLeavesTheLastAndNothingElse) {
    // Counts what lies in the folder, so that a half-written copy left behind shows even if its
    // name isn't known.
    const auto files = [this] {
        return std::ranges::distance(std::filesystem::directory_iterator(File_Split(path).folder));
    };
    const auto before = files();
    {
        // The disk is full only until the end of this block; the checks after it run under normal
        // conditions.
        const FullDisk full(4096);
        EXPECT_FALSE(copies.Make(path));
    }
    EXPECT_EQ(files(), before);
    EXPECT_TRUE(Content(backup) == sound);
}

// What the user reads when his file is damaged.
TEST_F(BackupCopyTest, TellsSinceWhenThereIsASoundOne) {
    const auto date = [](const std::string& of, std::time_t time) {
        const timespec times[] = {{time, 0}, {time, 0}};
        ASSERT_EQ(utimensat(AT_FDCWD, of.c_str(), times, 0), 0);
    };
    // The two dates differ, so the answer shows that it comes from the backup and not from the
    // file.
    date(backup, 1234567890);
    date(path, 1300000000);
    EXPECT_EQ(BackupCopy_SoundSince(path), 1234567890);
    Visit([this] { EXPECT_EQ(ErrorOf([this] { Ind_Get(*file, 4000); }), ErrorBadRecord); });
    EXPECT_TRUE(copies.Make(path));
    EXPECT_EQ(BackupCopy_SoundSince(path), 0) << "the file was damaged already";
    File_Delete(backup);
    EXPECT_EQ(BackupCopy_SoundSince(path), 0) << "there is none";
}

TEST_F(BackupCopyTest, OnceADayAnOpenFileIsCopiedInTheBackground) {
    // Midnight of this morning, and so many seconds later.
    const auto date = [](const std::string& of, int seconds) {
        std::time_t now = std::time(nullptr);
        std::tm day = *std::localtime(&now);
        day.tm_hour = day.tm_min = 0;
        // mktime accepts seconds outside of 0 to 59 and carries them over: -1 becomes 23:59:59 of
        // yesterday. With tm_isdst at -1 it finds out by itself whether summer time applies.
        day.tm_sec = seconds;
        day.tm_isdst = -1;
        const timespec times[] = {{std::mktime(&day), 0}, {std::mktime(&day), 0}};
        ASSERT_EQ(utimensat(AT_FDCWD, of.c_str(), times, 0), 0);
    };
    // The copy grows in a new file beside the old one.
    const auto begins = [this] {
        const auto files = [this] {
            return std::ranges::distance(std::filesystem::directory_iterator(File_Split(path).folder));
        };
        const auto before = files();
        copies.MakeDaily(*file);
        return files() > before;
    };
    file = Db_Open(path);
    AddPerson();
    // 300 equal bytes that are read back from the copy at the end, to show that more than the
    // count of people has arrived.
    const RecordNo line = Chain_Write(*file, 0, Bytes(300, 9), IND_GROUP_G, 1);
    // The copy is made while the file stays open, so the changes have to be in the file by now.
    Undo_Save(*file);
    date(path, -1);  // nobody writes to it at the moment
    date(backup, 0);
    EXPECT_FALSE(begins()) << "there is one of today";
    date(backup, -1);
    EXPECT_TRUE(begins()) << "there is one of yesterday";
    // The copy is made in the background, so the test looks every 50 milliseconds until the backup
    // has changed, and gives up after 200 tries, about ten seconds.
    for (int i = 0; i < 200 && Content(backup) == sound; ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_EQ(copies.TakeKept(), "");
    // The backup looks like yesterday's again, so only what copies remembers of its own work can
    // hold a second one back.
    date(backup, -1);
    EXPECT_FALSE(begins()) << "it was copied today";
    Db_Close(file);
    Message_SetWindow([](const std::u16string& text, int, const std::u16string&) {
        ADD_FAILURE() << "it counts as closed: " << ToUtf8(text);
        return AnswerOk;
    });
    file = Db_Open(backup);
    // One person is from the fixture and one from this test.
    EXPECT_EQ(Ind_GetCount(*file), 2u);
    EXPECT_EQ(Chain_Read(*file, line), Bytes(300, 9));
    Db_Close(file);
}
