/*
 * Lays out volumes as folders ending in .sub, runs the batch loader over them with Load(), and
 * checks both what lies on the disk afterwards and what the operator was told. A volume that is
 * taken gets a numbered folder name; its files go to originals, the family files made from them to
 * loaded, and a data file for each accepted or failed submission to incoming, where Enter() later
 * fetches it. What could not be loaded is looked for in held. The fixture makes the family files
 * and backup pieces, and many tests end by comparing the whole run with a kept text, so a change
 * in wording shows there too.
 */
#include <sys/stat.h>

#include <random>

#include "../../exchange/oldformats/old_samples.h"
#include "../backup_pieces.h"
#include "../kept_run.h"
#include "model/fields/fields.h"
#include "model/user_info.h"
#include "platform/base/errors/error.h"
#include "rpx/intake/pieces.h"
#include "rpx/submission/data_file.h"
#include "rpx/submission/submit_stream.h"
#include "storage/check/check_context.h"
#include "storage/file/old_formats.h"
#include "storage/records/ind_record.h"

namespace {

struct Loading : KeptRun {
    // Good for the numbers 1 to 9 only, because seven zeros are fixed in the name; a test with
    // more submissions has to use Rpx_NumberedPath. Call it before Enter(), which empties
    // incoming.
    RpxSubmitData Data(int n) const {
        return RpxSubmitData_Load(root + "incoming/0000000" + std::to_string(n) + ".dat");
    }
    // A volume that was taken shows here under its new name with a $ at the end, and one that was
    // refused or not reached under the name it came with.
    std::string Folders() const { return Rpx_Join(Rpx_ListFolders(post), " "); }

    // Anna Berg's family file, as bytes.
    std::string Family(const std::function<void(FamilyFile&)>& change = {},
                       int version = CurrentFormatVersion) const {
        // Each call makes the same scratch file anew and leaves it there, so its path can be used
        // until the next call; the backup of the package test is made from it.
        const std::string path = home + "made.vkw";
        File_Delete(path);
        auto file = Db_CreateVersion(path, true, version);
        AddFamily(*file, AddPerson(*file, u"Carl Berg"), AddPerson(*file, u"Eva Lind", SexFemale));
        UserInfo_Store(*file, {.first = u"Anna", .last = u"Berg"});
        // The change comes after the people, the family and the user are stored, so it can damage
        // or overwrite any of them before the file is closed.
        if (change) change(*file);
        Db_CloseAsVersion(file, version);
        return Get(path);
    }

    // The name tells one backup from another: a piece made under moe.vkw is refused among those of
    // berg.vkw.
    std::vector<std::string> Pieces(std::size_t count,
                                    const std::string& name = "/home/anna/berg.vkw") const {
        return BackupPieces(Family(), count, name);
    }
    // Each digit of the order is the number of a piece, counted from 1, and each piece gets a
    // volume of its own. With "231", d0.sub holds piece 2, d1.sub piece 3 and d2.sub piece 1, all
    // under the same file name. A digit beyond the number of pieces would read past the vector.
    void Send(const std::vector<std::string>& pieces, const std::string& order) const {
        for (std::size_t i = 0; i < order.size(); ++i)
            Put(post + "d" + std::to_string(i) + ".sub/BERG.FBC", pieces[order[i] - '1']);
    }
};

// One run over each way a submission can come: GEDCOM with a copy of itself, a family file of
// format 29, a package on one volume, a package on three, a volume that must be rejected and a
// folder that is no volume.
TEST_F(Loading, EveryKindOfFileBecomesAFamilyFileOfVersion31) {
    Put(post + "a.sub/Smith.GED", Gedcom("John /Smith/"));
    Put(post + "a.sub/old/copy.ged", Gedcom("John /Smith/"));
    Put(post + "a.sub/SUBMITTER.INF", "||||Smith|Sue");
    Put(post + "b.sub/old.fbk", Family({}, 29));
    std::string package = Pieces(1, "C:\\CMV1.VKW")[0];
    const std::string earlier = "Othernam";  // what the program was called when it was written
    // Overwrites the first eight bytes with a name of equal length, so that nothing behind them
    // moves. The package must still be known for what it is.
    Put(post + "c.sub/berg.fbc", package.replace(0, earlier.size(), earlier));
    // The first piece has to come last, so "231" and "321" are good orders of three.
    Send(Pieces(3), "231");
    Put(post + "e.sub/all.zip", "PK");
    Put(post + "f.other/x.ged", Gedcom("Not /Sent/"));
    ASSERT_EQ(Load(), 0) << op.read;

    // The set became submission 4 and its volumes share that number, counted 01 to 03. The
    // character before the $ is the sum of both numbers, as in 00000402.M6$ with 4 + 2. The zipped
    // volume and the folder without .sub keep their names.
    EXPECT_EQ(Folders(),
              "00000101.L2$ 00000201.L3$ 00000301.L4$ 00000401.L5$ 00000402.M6$ 00000403.M7$ e.sub f.other");
    EXPECT_EQ(Names(root + "loaded/00000000"), "00000001.vkw 00000002.vkw 00000003.vkw 00000004.vkw");
    EXPECT_EQ(Names(root + "held"), "") << "nothing is left over";
    // The information file is kept beside its GEDCOM under the same number, while the copy in the
    // subfolder is only named in the warnings.
    EXPECT_EQ(Names(root + "originals"),
              "00000001.ged 00000001.inf 00000002.fbk 00000003.fbc 00000004.f02 00000004.f03 00000004.fbc");
    ASSERT_EQ(op.rejects.size(), 1u);
    EXPECT_EQ(op.rejects[0].code, RPX_FILE_ZIPPED);
    const RpxSubmitData first = Data(1);
    EXPECT_EQ(Rpx_Join({first.first, first.original_id, first.original_file, first.warnings}, "|"),
              "Sue|a.sub|Smith.GED|Duplicate: old/copy.ged");
    EXPECT_EQ(first.mailing, 12);
    EXPECT_EQ(Data(3).original_format, "CMV Backup 2.0 (format 33) FBC");
    // The size of a set is that of all its pieces together.
    EXPECT_EQ(Data(4).original_size, Rpx_FileSize(root + "originals/00000000/00000004.fbc") +
                                         Rpx_FileSize(root + "originals/00000000/00000004.f02") +
                                         Rpx_FileSize(root + "originals/00000000/00000004.f03"));
    EXPECT_EQ(Data(4).last, "Berg");
    // Submission 1 is left out, since it came as GEDCOM and had no earlier family file to compare
    // with.
    for (const int n : {2, 3, 4}) {
        const std::string path = root + "loaded/00000000/0000000" + std::to_string(n) + ".vkw";
        EXPECT_EQ(RpxSubmit_ReadFile(path).sequence, n);
        const auto file = Db_Open(path);
        EXPECT_EQ(Db_GetOpenVersion(*file), 31);
        EXPECT_EQ(Ind_GetCount(*file), 2u);
        // Only submission 2 was made in an older format, and the fact with this label marks it.
        EXPECT_EQ(Field_IndFactByLabel(*file, u"PRE50VKWFILE", FactDate) != 0, n == 2);
        EXPECT_EQ(UserInfo_IsEmpty(*file), n != 3) << "only a package keeps its user";
    }
    // The seven volumes are a, b, c, the three of the set and e. The folder f.other isn't counted.
    EXPECT_HAS(Get(root + "loaded/Load.sum"), "1 stacks, 7 volumes, 4 submissions, 1 rejected");
    ExpectSeen("kinds", root);
}

TEST_F(Loading, AFileOfTheDosProgramAndAPackageAsWeWriteIt) {
    // The two records put into the sample are read as the first and last name of the sender, which
    // is checked below.
    Put(post + "a.sub/MUELLER.VKN", DosSample(DosRecord(21, 0, 0, "Anna") + DosRecord(21, 2, 0, "Berg")));
    // Called for the file it leaves at made.vkw, not for the bytes it returns.
    Family();
    std::filesystem::create_directories(post + "b.sub");
    ASSERT_TRUE(Backup_RunTo({"berg.vkw"}, home + "made.vkw", post + "b.sub/CMV.FBC"));
    ASSERT_EQ(Load(), 0) << op.read;
    EXPECT_EQ(Data(1).individuals, 3);
    EXPECT_HAS(Data(1).original_format, "DOS family file");
    EXPECT_EQ(Data(1).first + " " + Data(1).last, "Anna Berg");
    EXPECT_TRUE(Data(2).original_format.starts_with("CMV "));
    // Joined with | the two are zero only if neither submission has a status bit.
    EXPECT_EQ(Data(1).status | Data(2).status, 0u);

    // Nothing is made from a file that would have to become itself.
    Put(post + "c.sub/backup.vkw", Pieces(1)[0]);
    // Both names end in .vkw while the bytes are a package and a GEDCOM text. The second run goes
    // on counting, so these two are 3 and 4.
    Put(post + "d.sub/people.vkw", Gedcom("John /Smith/"));
    ASSERT_EQ(Load(), 0) << op.read;
    for (const int n : {3, 4}) EXPECT_EQ(RpxStatus_ToLetters(Data(n).status), "R");
}

// The numbers run on over all volumes: a is 1, b is 2, the three files of c are 3 to 5, the set is
// 6 and e is 7. One bad file fails its whole volume, so the two good GEDCOM files beside it aren't
// loaded either, and the volume has a single data file under its first number.
TEST_F(Loading, WhatCantBeLoadedIsSetAsideAndStillEntered) {
    std::string newer = Family([](FamilyFile& file) { file.header.Set16(HdrProgramMajor, 99); });
    {
        // The format version is changed in the container itself, after the family file was closed.
        // The braces end the life of stream and container, the stream first, before the file is
        // read again below.
        Put(home + "newer", newer);
        std::unique_ptr<CompoundStorage> container;
        std::unique_ptr<CompoundStream> header;
        std::size_t done;
        StgOpenStorage(home + "newer", StgReadWrite, container);
        container->OpenStream(u"GENERAL.DB", header);
        header->WriteAt(HdrFormatVersion, "\x50", 1, done);
        container->Commit();
    }
    std::vector<std::string> flipped = Pieces(2);
    // One bit in the last byte leaves the length and the header of the piece as they were, so only
    // its content can give the damage away.
    flipped[0].back() ^= 1;
    Put(post + "a.sub/bad.vkw", "no family file");
    Put(post + "b.sub/new.vkw", Get(home + "newer"));
    Put(post + "c.sub/1.ged", Gedcom("A /One/"));
    Put(post + "c.sub/2.vkw", "nor this");
    Put(post + "c.sub/3.ged", Gedcom("A /Three/"));
    // The order is a good one, with piece 1 last, so that nothing but the flipped bit can be the
    // reason for the M.
    Send(flipped, "21");
    Put(post + "e.sub/submitter.inf", "||||Forgetful");
    ASSERT_EQ(Load(), 0) << op.read;

    EXPECT_EQ(Names(root + "loaded/00000000"), "");
    EXPECT_EQ(Names(root + "extra"), "00000002.dat 00000002.vkw");
    // Of volume c only file 4, the one at fault, is held. The broken set is held with both its
    // pieces.
    EXPECT_EQ(Names(root + "held"),
              "00000001.dat 00000001.vkw 00000004.dat 00000004.vkw 00000006.dat 00000006.f02 00000006.fbc");
    EXPECT_EQ(Names(root + "incoming"), "00000001.dat 00000002.dat 00000003.dat 00000006.dat 00000007.dat");
    std::string letters;
    for (const int n : {1, 2, 3, 6, 7}) letters += RpxStatus_ToLetters(Data(n).status);
    EXPECT_EQ(letters, "FNFMZ");
    EXPECT_HAS(Data(2).original_creator, "99.");
    EXPECT_EQ(Data(3).warnings, "One of 3 files has this error");
    ExpectSeen("set_aside", root);

    // Failed submissions are entered like others, and their data files leave incoming.
    EXPECT_EQ(Enter(), 0) << op.read;
    EXPECT_EQ(Names(root + "incoming"), "");
}

// One that breaks off between two records has no other fault.
TEST_F(Loading, WhatAFileLacksIsInItsWarnings) {
    const std::string family = Gedcom("John /Smith/");
    const char* cut = "OG The end of the file is missing; 1 GEDCOM problems";
    // The first text ends just before the closing record, the second in the middle of a date. Both
    // must give the same status and warning.
    const std::pair<std::string, const char*> files[] = {
        {family.substr(0, family.rfind("0 TRLR")), cut},
        {family.substr(0, family.rfind("1850")), cut},
        {"", "F The file is empty"},
        {"0 HEAD\n0 TRLR\n", "F There are no people in the file"}};
    // The folders are taken in the order of their names, so file n becomes submission n + 1.
    for (int n = 0; n < 4; ++n) Put(post + std::to_string(n) + ".sub/a.ged", files[n].first);
    ASSERT_EQ(Load(), 0) << op.read;
    for (int n = 0; n < 4; ++n)
        EXPECT_EQ(RpxStatus_ToLetters(Data(n + 1).status) + " " + Data(n + 1).warnings, files[n].second);
}

TEST_F(Loading, DamageThatCanBeRepairedIs) {
    // Takes the marriage from person 1 while the family still names him. The repair can restore
    // the link from the family, so nothing is lost and the status stays 0.
    Put(post + "a.sub/a.vkw", Family([](FamilyFile& file) { Links_SetMarriages(file, 1, {}); }));
    // A file already lying where the repair works must not get in its way.
    Put(root + "loaded/00000000/omnifixed/00000001.vkw", "left by a run that was killed");
    ASSERT_EQ(Load(), 0);
    EXPECT_EQ(Data(1).status, 0u);
    EXPECT_HAS(op.read, "Submissions 00000001 to 00000001 were taken in.");
    EXPECT_EQ(Names(root + "held"), "00000001.chk");
    EXPECT_EQ(Rec_GetMarriageCount(*Db_Open(root + "loaded/00000000/00000001.vkw"), 1), 1);
}

TEST_F(Loading, WhatARepairLosesIsTold) {
    // The shift is done before the |, so the first number is 0x6000C602. The repair can't keep
    // such a date and counts it as one loss.
    constexpr DateValue illegal = {0x60000002 | 99 << 9, 0};
    Put(post + "a.sub/a.vkw",
        Family([](FamilyFile& file) { Ind_SetFactDate(file, 1, IND_DATE_1, illegal); }));
    // His family still knows him, and his record seems to be that of somebody without name and dates.
    Put(post + "b.sub/b.vkw",
        Family([](FamilyFile& file) { std::fill_n(Ind_GetForWrite(file, 1), IndRecordSize, 0); }));
    ASSERT_EQ(Load(), 0) << op.read;
    for (const int n : {1, 2})
        EXPECT_EQ(RpxStatus_ToLetters(Data(n).status) + " " + Data(n).warnings, "O Data lost by damage: 1");
    EXPECT_HAS(op.lines.at(0), "Damaged");
    ASSERT_EQ(Enter(), 0) << op.read;
    // Entering must not wipe out the status: the record inside the family file still tells of the
    // loss.
    EXPECT_EQ(RpxSubmit_ReadFile(root + "loaded/00000000/00000001.vkw").status, RpxCheckFailed);
}

// Carl is in the file, but nobody can read him.
TEST_F(Loading, WhoIsLostInARepairIsNamed) {
    // Puts a pass into the check that fails for everybody whose name begins with Carl, which makes
    // the repair remove him though his record is sound.
    Check_SetPass(CheckPass::NameSearch, [](CheckContext& context) {
        for (RecordNo n = 1; n <= Ind_GetCount(context.file); ++n)
            if (Ind_GetName(context.file, n).text.starts_with(u"Carl"))
                Check_Subject(context, CheckSubject::Individual, n, [] { Error(ErrorFileMissing); });
    });
    Put(post + "a.sub/a.vkw", Family());
    // Expected and not asserted, because an assertion would leave the test before the next line
    // takes the pass out again, and later tests would run with it.
    EXPECT_EQ(Load(), 0) << op.read;
    Check_SetPass(CheckPass::NameSearch, nullptr);
    EXPECT_EQ(RpxStatus_ToLetters(Data(1).status), "OX");
    EXPECT_EQ(Data(1).last, "Berg") << "the sender is read from what is left";
    EXPECT_EQ(Names(root + "loaded/00000000"), "00000001.rem 00000001.vkw");
    EXPECT_EQ(Ind_GetCount(*Db_Open(root + "loaded/00000000/ind_rem/00000001.vkw")), 1u)
        << "for the supervisor";
    EXPECT_HAS(Names(root + "held"), "00000001.vkw");
    EXPECT_HAS(Get(root + "Load.log"), "The repair had to remove individuals");
    ASSERT_EQ(Enter(), 0) << op.read;
    EXPECT_HAS(Get(RpxFolders().DailyRows()), "|Carl Berg\n\"\r\n");
    ExpectSeen("lost_people", root);
}

// Whatever the damage, the submission is at fault, and neither the disk nor the program.
TEST_F(Loading, ChangedBytesAreADamagedFile) {
    const std::string family = Family();
    constexpr int files = 12, changes = 300;
    // With a fixed seed the standard engine gives the same numbers everywhere, so a failure can be
    // repeated.
    std::mt19937 random(1);
    for (int i = 0; i < files; ++i) {
        std::string bytes = family;
        // The first 512 bytes, the header block of a compound file, are spared, and the file must
        // be longer than that or the remainder would divide by zero. The new value is drawn before
        // its place, as the right side of an assignment is evaluated first. A place may be hit
        // twice, so up to 300 bytes differ.
        for (int k = 0; k < changes; ++k)
            bytes[512 + random() % (bytes.size() - 512)] = static_cast<char>(random());
        Put(post + Rpx_Padded(i, 2) + ".sub/a.vkw", bytes);
    }
    ASSERT_EQ(Load(), 0) << op.read;
    for (int n = 1; n <= files; ++n) {
        const RpxSubmitData data = RpxSubmitData_Load(Rpx_NumberedPath(root + "incoming/", n, "dat"));
        // Masks out the three bits that damage may set. Whatever remains would blame something
        // other than the file.
        EXPECT_EQ(data.status & ~(RpxBadFile | RpxCheckFailed | RpxIndividualsRemoved), 0u)
            << RpxStatus_ToLetters(data.status);
    }
    EXPECT_FALSE(Has(Get(root + "Load.log"), ".chk"));
}

TEST_F(Loading, AFullDriveIsNoFaultOfTheSubmission) {
    int count = 0;
    // Finds the codes by their text, so a new code for a full drive is covered without being
    // listed here.
    for (int code = 1; code < 1000; ++code) {
        if (!ErrorText(code).starts_with(u"The drive is full")) continue;
        EXPECT_EQ(Rpx_MapErrorCode(code, RPX_LOADING), RPX_OUT_OF_SPACE) << code;
        ++count;
    }
    // Without this the loop would pass with nothing checked once the wording changes.
    EXPECT_GT(count, 1);
}

TEST_F(Loading, ASetInTheWrongOrderStopsTheRunAndLeavesNothing) {
    std::vector<std::string> pieces = Pieces(3);
    // Piece 4 is the third of another backup and piece 5 no piece at all; the digits in the cases
    // below mean these.
    pieces.push_back(Pieces(3, "/home/anna/moe.vkw")[2]);
    pieces.push_back("no piece at all");
    // The good order has to stand last: its files stay in originals and loaded, and the cases
    // before it expect both to be empty.
    const struct {
        const char *order, *reason;
        int accepted;  // that the operator has to fetch again; the others wait for LOAD as before
    } cases[] = {{"123", "must come last", 0},
                 {"213", "must come last", 0},
                 {"22", "came twice", 1},
                 {"23", "are missing", 0},
                 {"24", "another backup", 0},
                 {"25", "are missing", 0},
                 {"321", "", 0}};
    for (const auto& each : cases) {
        SCOPED_TRACE(each.order);
        std::filesystem::remove_all(post);
        // A mark left by an earlier run would make the next Load() ask or refuse.
        File_Delete(root + "load.running");
        Send(pieces, each.order);
        op.read.clear();
        op.seen.clear();
        if (!*each.reason) {
            EXPECT_EQ(Load(), 0);
            EXPECT_FALSE(Has(op.seen, "beep"));
            Tell(each.order);
            continue;
        }
        EXPECT_EQ(Load(), RPX_MFBC_STOPPED);
        EXPECT_HAS(op.read, each.reason);
        EXPECT_HAS(op.seen, "beep\nbeep\nbeep\nbeep\nbeep\n");
        const std::string fetch = "Take its " + std::to_string(each.accepted) + " other disks";
        // With nothing to fetch again the sentence must be missing altogether, and not speak of 0
        // disks.
        EXPECT_EQ(Has(op.read, "Take its"), each.accepted > 0);
        EXPECT_EQ(Has(op.read, fetch), each.accepted > 0) << op.read;
        // A $ in a folder name shows a volume that was already taken when the run stopped. Only
        // "22" gets that far.
        EXPECT_EQ(Has(Folders(), "$"), each.accepted > 0) << Folders();
        EXPECT_EQ(Names(root + "originals") + Names(root + "loaded/00000000"), "");
        Tell(each.order);
    }
    ExpectSeen("sets", root);
}

TEST_F(Loading, TenRejectsEndTheStackWithoutASetting) {
    // Twelve volumes, a to l, so two are left when the limit is reached.
    for (char volume = 'a'; volume < 'm'; ++volume) Put(post + std::string(1, volume) + ".sub/all.zip", "PK");
    Load();
    EXPECT_EQ(op.rejects.size(), 10u);
}

TEST_F(Loading, TooManyRejectsEndTheStack) {
    Set("RejectLimit", 2);
    for (const char* volume : {"a", "b", "c"}) Put(post + volume + ".sub/all.zip", "PK");
    Load();
    EXPECT_EQ(op.rejects.size(), 2u);
    // The third volume is not even tried, and rejected ones keep their names.
    EXPECT_EQ(Folders(), "a.sub b.sub c.sub");
}

TEST_F(Loading, AStrangersVolumeLeadsNowhereElse) {
    Put(home + "secret/key.ged", Gedcom("Top /Secret/"));
    // The name holds a format directive, quotes and a line break followed by what looks like a
    // status line. It sorts before LOADER.GED and so becomes submission 1.
    const std::string volume = post + "a.sub/", odd = "100%n \"x\"\nSTATUS: C.ged";
    Put(volume + "LOADER.GED", Gedcom("John /Smith/"));
    Put(volume + odd, Gedcom("Jim /Smith/"));
    Put(volume + "x.dat", "STATUS: C");
    std::filesystem::create_symlink(home + "secret/key.ged", volume + "link.ged");
    std::filesystem::create_symlink(home + "secret/key.ged", volume + "submitter.inf");
    std::filesystem::create_symlink(home + "secret", volume + "more");
    std::filesystem::create_symlink(home + "secret", post + "b.sub");
    // Opening a pipe for reading waits until somebody writes, so a loader that opened it would
    // hang here.
    mkfifo((volume + "pipe.ged").c_str(), 0600);
    Set("AllowOtherFiles", 1);
    ASSERT_EQ(Load(), 0) << op.read;

    EXPECT_EQ(Names(root + "originals"), "00000001.ged 00000002.ged");
    EXPECT_EQ(Names(post + "00000102.L3$"), odd + " LOADER.GED x.dat");
    // The line break has become a space, so the name can't begin a line of its own in the data
    // file.
    EXPECT_EQ(Data(1).original_file, "100%n \"x\" STATUS: C.ged");
    EXPECT_EQ(Data(1).status, RpxExtraFiles);
    EXPECT_EQ(Names(home + "secret"), "key.ged");
}

TEST_F(Loading, TheLimitCountsSubmissionsNotCopies) {
    // Files 000 and 001 both hold "1", which makes 251 submissions and one copy. The rejected
    // volume uses up no number.
    for (int i = 0; i < 252; ++i)
        Put(post + "a.sub/" + Rpx_Padded(i, 3) + ".ged", std::to_string(std::max(i, 1)));
    ASSERT_EQ(Load(), 0);
    EXPECT_EQ(op.rejects.at(0).code, RPX_DISK_TOO_MANY);
    EXPECT_EQ(Get(root + "SEQUENCE.DAT"), "00000001");
}

TEST_F(Loading, ACounterThatWasSetBackHarmsNoEarlierSubmission) {
    Put(post + "a.sub/a.ged", Gedcom("John /Smith/"));
    ASSERT_EQ(Load(), 0);
    const std::string before =
        Names(root + "originals") + Names(root + "loaded/00000000") + Names(root + "incoming");
    // The next number would be 1 again, which is taken. The run must stop before it touches volume
    // b or writes over anything.
    Put(root + "SEQUENCE.DAT", "00000001");
    Put(post + "b.sub/b.ged", Gedcom("Jim /Jones/"));
    EXPECT_EQ(Load(), RPX_SEQ_SYNC);
    EXPECT_HAS(op.read, "The stack was stopped before volume 2.");
    ExpectSeen("counter_set_back", root);
    EXPECT_EQ(Names(root + "originals") + Names(root + "loaded/00000000") + Names(root + "incoming"), before);
    EXPECT_EQ(Folders(), "00000101.L2$ b.sub");
}

TEST_F(Loading, StoppingTakesTheVolumeBack) {
    Put(post + "a.sub/1.ged", Gedcom("A /One/"));
    Put(post + "a.sub/2.ged", Gedcom("A /Two/"));
    // Asks for the stop as soon as the first data file is there, so there is something to take
    // back.
    op.stops = [&] { return File_Exists(root + "incoming/00000001.dat"); };
    EXPECT_EQ(Load(), RPX_KILLED);
    EXPECT_EQ(Names(root + "originals") + Names(root + "loaded/00000000") + Names(root + "incoming"), "");
    EXPECT_EQ(Folders(), "a.sub");
    EXPECT_FALSE(Has(op.read, "taken in"));
    ExpectSeen("load_stopped", root);
}

TEST_F(Loading, AfterAKillTheLastVolumesFilesAreSetAside) {
    std::filesystem::create_directories(post);
    Put(root + "SEQUENCE.DAT", "00000120");
    Put(root + "originals/00000000/00000118.vkw", "as it came");
    Put(root + "loaded/00000000/00000118.vkw", "half done");
    Put(root + "load.running", "00000117");
    EXPECT_EQ(Load(), RpxRefused);
    EXPECT_HAS(op.read, "too big");
    // The mark now names the number whose files are lying about. Without a yes from the operator
    // nothing is moved; with it both files go to held.
    Put(root + "load.running", "00000118");
    EXPECT_EQ(Load(), RpxRefused) << "he wants to look first";
    EXPECT_EQ(Names(root + "held"), "");
    op.answers = {AnswerOk};
    EXPECT_EQ(Load(), 0);
    // Both are called 00000118.vkw, so one has to get another name there; the original keeps its
    // own.
    EXPECT_EQ(Rpx_ListFiles(root + "held").size(), 2u);
    EXPECT_EQ(Get(root + "held/00000118.vkw"), "as it came");
    ExpectSeen("load_killed", root);
}

TEST_F(Loading, APieceUnpacksToNoMoreThanItsHeaderSays) {
    std::string piece = Pieces(1)[0];
    // Clears the middle bytes of the size in the header, so that it states far less than the piece
    // unpacks to. The join must fail and leave no half-written file.
    piece[VolumeHeader::FileSize + 1] = piece[VolumeHeader::FileSize + 2] = 0;
    Put(home + "a.fbc", piece);
    EXPECT_EQ(CodeOf([&] { RpxMfbc_Join({home + "a.fbc"}, home + "a.vkw"); }), RPX_LOADING);
    EXPECT_FALSE(File_Exists(home + "a.vkw"));
}

}  // namespace
