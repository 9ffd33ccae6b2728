// Real disks: a stick that is fed by hand, and the disk loader, played on a pseudo-terminal.

#include <fcntl.h>
#include <poll.h>

#include <atomic>
#include <thread>

#include "../kept_run.h"
#include "texts/batch.h"
#include "texts/labels.h"

namespace {

// Builds a small copy of the system's /sys and /proc files below the test's home folder, so that
// the drive code finds two removable partitions, 8:17 and 8:33, without any real disk. The stick
// holds a file that can be loaded, the other disk an archive that gets rejected.
struct Drives : KeptRun {
    Drives() {
        for (const char* device : {"8:17", "8:33"})
            Put(home + "sys/dev/block/" + device + "/removable", "1\n");
        Put(stick + "smith.ged", Gedcom("John /Smith/"));
        Put(other + "all.zip", "PK");
        Mount("");
        Drive_SetSystemFolder(home);
    }
    // The system folder is a setting outside the fixture, so it has to be put back for whatever
    // runs next in the process.
    ~Drives() override { Drive_SetSystemFolder("/"); }

    // Rewrites the mount table with the root disk and at most one of the two others. The folder
    // must be passed with its final slash: anything that is neither empty nor exactly equal to
    // `stick` mounts the other disk.
    void Mount(const std::string& folder) const {
        const std::string line = folder.empty() ? ""
                                 : folder == stick
                                     ? "40 21 8:17 / " + home + "stick rw - vfat /dev/sdb1 rw\n"
                                     : "41 21 8:33 / " + home + "other rw - vfat /dev/sdc1 rw\n";
        // The table is written under another name and then renamed over the old one, because the
        // played loader changes it from its own thread. A reader thus finds the old table or the
        // new one, never half of one.
        Put(home + "proc/self/next", "21 1 8:1 / / rw - ext4 /dev/sda1 rw\n" + line);
        std::filesystem::rename(home + "proc/self/next", home + "proc/self/mountinfo");
    }

    const std::string stick = home + "stick/", other = home + "other/";
};

// The disk loader at the other end of a serial line.
class PlayedLoader {
  public:
    using Mounting = std::function<void(const std::string& folder)>;  // empty: the disk has left the drive

    // `status` is what it says before it is cleared, `at_end` when no disk is left in the hopper.
    PlayedLoader(std::deque<std::string> hopper, Mounting mount, std::string status = "0",
                 std::string at_end = "10")
        : hopper_(std::move(hopper)),
          mount_(std::move(mount)),
          status_(std::move(status)),
          at_end_(std::move(at_end)) {
        // The other end of a pseudo-terminal can't be opened before these two calls succeed. If
        // they fail, no port is set and no thread starts.
        if (grantpt(line_.get()) != 0 || unlockpt(line_.get()) != 0) return;
        // Keeps the far end open for the loader's whole life. Otherwise Linux would report a
        // hang-up on this end whenever the program closes the port. O_NOCTTY stops the line from
        // becoming the test's controlling terminal.
        held_open_ = RpxDescriptor(open(ptsname(line_.get()), O_RDWR | O_NOCTTY));
        // The first port in the list gives no answer, so the search has to go on to the second to
        // find the loader.
        Ini_PutString(Label(Name::ProgramSection), "LoaderPorts",
                      u"/dev/null, " + ToUtf16(ptsname(line_.get())));
        // Waits at most 20 ms for each byte, so that a request to stop is noticed. A plain
        // blocking read could hold up the join for ever when no more commands come.
        device_ = std::jthread([this](const std::stop_token& end) {
            for (char command; !end.stop_requested();) {
                pollfd wanted{line_.get(), POLLIN, 0};
                if (poll(&wanted, 1, 20) > 0 && read(line_.get(), &command, 1) == 1) Obey(command);
            }
        });
    }
    // One letter for each movement and signal. It does nothing more.
    std::string Moves() {
        // Assigning an empty thread stops the old one and waits for it, after which `moves_` can
        // be read without a lock. The loader answers nothing from then on, so call this after the
        // stage has ended.
        device_ = {};
        return moves_;
    }

  private:
    // Runs on the loader's thread, one byte at a time. Inserting takes the next disk from the
    // hopper and mounts it; with the hopper empty it mounts nothing and answers E. Bytes without a
    // case of their own, such as A, R and C, empty the drive, reset the status to "0" and answer
    // X. B is noted but gets no answer.
    void Obey(char command) {
        // Questions such as V and S are left out, so the tests don't depend on how often the
        // program asks them.
        if (std::string_view("IARCB").find(command) != std::string_view::npos) moves_ += command;
        switch (command) {
            case 27: line_.Write(Rpx_Text(RpxName::Banner)); break;
            case 'V': line_.Write(Rpx_Text(RpxName::Version)); break;
            case 'S': line_.Write(status_); break;
            case 'B': break;
            case 'I':
                // Must be settled before the next line takes a disk out. Otherwise the last disk
                // would be reported as an empty hopper.
                status_ = hopper_.empty() ? at_end_ : "8";
                mount_(ScriptedOperator::Next(hopper_).value_or(""));
                line_.Write(status_ == "8" ? "X" : "E");
                break;
            default:
                status_ = "0";
                mount_("");
                line_.Write("X");
        }
    }

    std::deque<std::string> hopper_;
    const Mounting mount_;
    std::string status_;
    const std::string at_end_;
    std::string moves_;
    const RpxDescriptor line_{posix_openpt(O_RDWR | O_NOCTTY)};
    RpxDescriptor held_open_;
    // Declared last, so it is destroyed first: the thread has ended before the line, the hopper
    // and the mounting function that it uses are gone.
    std::jthread device_;
};

TEST_F(Drives, AStickThatGotItsIdWhenLoadWasKilledIsLoadedAgain) {
    Mount(stick);
    op.answers = {AnswerOk, AnswerCancel};
    ASSERT_EQ(Load({.source = stick}), 0) << op.read;
    // Imitates what a killed run leaves behind. It names the id that the stick has just got, so
    // the stick isn't turned away as already processed. The second run gives it submission 2, and
    // nothing of submission 1 is left waiting.
    Put(root + "load.running", "00000001\n1\n00000101L2$\t\t");
    op.answers = {AnswerOk, AnswerOk, AnswerCancel};
    ASSERT_EQ(Load({.source = stick}), 0) << op.read;
    EXPECT_EQ(Get(stick + ".vinekeep-volume"), "00000201L3$");
    EXPECT_EQ(Names(root + "incoming"), "00000002.dat");
}

TEST_F(Drives, AStickIsLoadedOnceAndKeepsItsId) {
    EXPECT_EQ(Load({.source = stick}), RPX_STACK_SUB_ILLEGAL) << "it isn't mounted";
    Mount(stick);
    Put(home + "precious", "mine");
    // A link stands where the id is to be written. The id has to replace the link rather than be
    // written through it, so the linked file still says "mine" at the end.
    std::filesystem::create_symlink(home + "precious", stick + ".vinekeep-volume");
    Put(stick + "Load1/jim.ged", Gedcom("Jim /Smith/"));  // the name that the writing test would take
    // The same stick stays in the drive for both OKs. The first loads its two files, the second
    // meets the new id and is rejected, and Cancel ends the run.
    op.answers = {AnswerOk, AnswerOk, AnswerCancel};
    ASSERT_EQ(Load({.source = stick}), 0) << op.read;
    EXPECT_HAS(op.read, "no more disks\nLoad Next Disk") << "the first was accepted";
    EXPECT_HAS(op.read, "no more disks\nThis disk has been rejected!");
    EXPECT_EQ(op.rejects.at(0).code, RPX_PROCESSED_ALREADY);
    EXPECT_EQ(Get(stick + ".vinekeep-volume"), "00000102L3$");
    EXPECT_EQ(Names(stick), "smith.ged jim.ged");
    EXPECT_EQ(Get(home + "precious"), "mine");

    op.disks = {RpxDiskAnswer::Inserted};
    EXPECT_EQ(Stage(RpxMode::In, {.source = stick, .inspect = true}), 0);
    EXPECT_HAS(op.read, "It holds submissions 00000001 to 00000002.");
    ExpectSeen("stick", root);
}

TEST_F(Drives, AnEmptyDriveIsTold) {
    Mount(stick);
    // Takes the stick away while the request for the next disk is on the screen, so that the OK is
    // given with nothing in the drive.
    op.on_message = [&](const std::string& text) {
        if (Has(text, "no more disks")) Mount("");
    };
    op.answers = {AnswerOk};
    Load({.source = stick});
    EXPECT_HAS(op.read, "Disk drive is empty");
    // IN asks until he gives up.
    Put(root + "incoming/00000009.dat", "");
    Mount(stick);
    op.read.clear();
    op.on_disk = [&] { Mount(""); };
    op.disks = {RpxDiskAnswer::Inserted, RpxDiskAnswer::Inserted, RpxDiskAnswer::Exit};
    EXPECT_EQ(Stage(RpxMode::In, {.source = stick}), 0);
    // All three answers were used up: the stage asked again after each empty drive and stopped at
    // Exit.
    EXPECT_TRUE(op.disks.empty());
    EXPECT_HAS(op.read, "Disk drive is empty");
    ExpectSeen("empty_drive", root);
}

TEST_F(Drives, AnInspectionTellsWhatEachDiskIs) {
    Mount(stick);
    // In the ids with L or I, six digits give the first submission and two more the count:
    // 00000103 is 1 to 3, and a count of 00 marks one that couldn't be loaded. With M the two
    // digits are the disk. Labels with F carry year, month, day and disk: F9902280012 is
    // 02/28/1999, disk 12. F9902290002 is taken as a plain name because 1999 had no February 29,
    // and so are disks 0 and 1.
    const std::pair<const char*, const char*> disks[] = {
        {"00000103L4$", "was processed by the stage Load. It holds submissions 00000001 to 00000003."},
        {"00000103I4$", "was processed by the stage In. It holds"},
        {"00000500L5$", "stands for submission 00000005 alone, which could not be loaded."},
        {"00000402M6$", "belongs to submission 00000004: it is disk 2 of a backup"},
        {"F2612310002", "is disk 2 of a backup on several disks, made on 12/31/2026."},
        {"F9902280012", "is disk 12 of a backup on several disks, made on 02/28/1999."},
        {"F2612310001", "\"F2612310001\" has not been loaded."},
        {"F9902290002", "\"F9902290002\" has not been loaded."},
        {"F2612310000", "\"F2612310000\" has not been loaded."},
        {"F9912317", "is a backup (disk: Unknown) made on 12/31/1999."},
        {"HOLIDAYS", "\"HOLIDAYS\" has not been loaded."}};
    for (const auto& [label, told] : disks) {
        Put(stick + ".vinekeep-volume", label);
        op.read.clear();
        op.disks = {RpxDiskAnswer::Inserted};
        EXPECT_EQ(Stage(RpxMode::In, {.source = stick, .inspect = true}), 0);
        EXPECT_HAS(op.read, told);
        Tell(label);
    }
    ExpectSeen("inspection");
    EXPECT_EQ(Stage(RpxMode::In, {.inspect = true}), RpxRefused) << "no drive is named";
}

// What the operator reads on the envelope, and what the drive says.
TEST_F(Drives, AnEnvelopeThatIsWrongIsAskedAbout) {
    // Something has to be waiting, or the stage wouldn't ask for a disk. The messages below speak
    // of this submission 9.
    Put(root + "incoming/00000009.dat", "");
    Mount(stick);
    op.edit = [](RpxEntry&) { return true; };
    // The id on the disk decides, not the envelope alone. A disk marked bad that carries the id of
    // submission 9 is entered normally, and one without an id is sent back to be loaded. The last
    // case holds disk 2 of the backup, so disk 1 is asked for.
    const struct {
        RpxDiskAnswer marked;
        int answer;
        const char *label, *told;
    } cases[] = {
        {RpxDiskAnswer::MarkedBad, AnswerYes, "00000901LA$", "was loaded. It is entered like any other"},
        {RpxDiskAnswer::MarkedBad, AnswerYes, "", "wasn't loaded. Have it loaded again"},
        {RpxDiskAnswer::MarkedBad, AnswerNo, "", "The volume has not been loaded yet"},
        {RpxDiskAnswer::Inserted, AnswerNo, "", "The volume has not been loaded yet"},
        {RpxDiskAnswer::Inserted, AnswerNo, "00000902MB$", "Enter submission 00000009 with disk 1"}};
    for (const auto& c : cases) {
        Put(stick + ".vinekeep-volume", c.label);
        op.read.clear();
        op.disks = {c.marked};
        op.answers = {c.answer};
        Stage(RpxMode::In, {.source = stick});
        EXPECT_HAS(op.read, c.told);
        // The question whether the disk was really checked comes for every disk marked bad and for
        // no other.
        EXPECT_EQ(Has(op.read, "really checked"), c.marked == RpxDiskAnswer::MarkedBad);
        Tell(std::string("Labelled ") + c.label, root);
    }
    ExpectSeen("envelopes");
}

TEST_F(Drives, AnEnvelopeWronglyMarkedBadLeavesNoSubmissionBehind) {
    Mount(stick);
    op.answers = {AnswerOk};
    ASSERT_EQ(Load({.source = stick}), 0);
    op.disks = {RpxDiskAnswer::MarkedBad};
    op.answers = {AnswerYes};
    op.edit = [](RpxEntry&) { return true; };
    EXPECT_EQ(Stage(RpxMode::In, {.source = stick}), 0);
    EXPECT_EQ(Get(stick + ".vinekeep-volume"), "00000101I2$");
    EXPECT_EQ(Names(root + "incoming"), "");
}

TEST_F(Drives, OnlyTheDiskThatWasEnteredGetsTheNewId) {
    Mount(stick);
    op.answers = {AnswerOk};
    ASSERT_EQ(Load({.source = stick}), 0);
    op.disks = {RpxDiskAnswer::Inserted};
    // The drive is emptied while the entry dialog is open, so the stage can't put the new id on
    // the disk when the dialog closes.
    op.edit = [&](RpxEntry&) { return Mount(""), true; };
    // He puts one after the other into the drive, and the right one last.
    op.on_message = [&](const std::string& text) {
        // Each message brings the next wrong disk. The empty drive is followed by a disk with a
        // backup id, that by the same disk without an id, and that by the right stick. The texts
        // are thus tied to this order.
        if (Has(text, "can't be read. Put the disk back")) {
            Put(other + ".vinekeep-volume", "00000102M3$");
            Mount(other);
        }
        if (Has(text, "This is a later disk")) {
            File_Delete(other + ".vinekeep-volume");
            Mount(other);
        }
        if (Has(text, "This is another disk")) Mount(stick);
    };
    EXPECT_EQ(Stage(RpxMode::In, {.source = stick}), 0);
    EXPECT_EQ(Get(stick + ".vinekeep-volume"), "00000101I2$");
    EXPECT_FALSE(Has(op.read, "has been rejected"));
    // The wrong disk was in the drive twice while an id was due, and none was written to it.
    EXPECT_FALSE(File_Exists(other + ".vinekeep-volume"));
    for (const char* told :
         {"can't be read. Put the disk back", "This is a later disk", "This is another disk"})
        EXPECT_HAS(op.read, told);
    ExpectSeen("exchanged_disk", root);
}

TEST_F(Drives, TheSubmitterOfABadDiskIsEnteredByHand) {
    Put(root + "incoming/00000009.dat", "");
    Mount(stick);
    // The folder goes but the mount table still lists the stick: a disk is in the drive and can't
    // be read. Each round has to make the folder again.
    op.on_disk = [&] { std::filesystem::remove_all(stick); };  // nothing on it can be read
    const struct {
        RpxDiskAnswer marked;
        const char* name;
        bool is_told;
    } cases[] = {{RpxDiskAnswer::MarkedBad, "Berg", false}, {RpxDiskAnswer::Inserted, "Tal", true}};
    // Both disks are rejected and their submitters typed in by hand. Only the one whose envelope
    // wasn't marked as bad brings the remark about the missing mark.
    for (const auto& c : cases) {
        std::filesystem::create_directory(stick);
        op.read.clear();
        op.disks = {c.marked};
        op.answers = {AnswerNo};
        op.edit = [&](RpxEntry& entry) { return entry.record.last = c.name, true; };
        EXPECT_EQ(Stage(RpxMode::In, {.source = stick}), 0);
        EXPECT_HAS(op.read, "has been rejected");
        EXPECT_EQ(Has(op.read, "isn't marked as bad"), c.is_told);
    }
    for (const char* column : {"\"Berg\"", "\"Tal\"", "\"Bad disk\""})
        EXPECT_HAS(Get(RpxFolders().DailyRows()), column);
    ExpectSeen("entered_by_hand", root);
}

// What it says when the stage begins, and whether the work goes on.
TEST_F(Drives, TheLoaderBeginsOnlyWhenItIsInOrder) {
    // Code 0 means that the stage got as far as asking for the mailing. Status "8" is what the
    // played loader reports with a disk in the drive: there the operator's answer decides between
    // going on and RPX_STACK_INTERNAL.
    const struct {
        const char* status;
        std::deque<int> answers;
        int code;
        const char* told;
    } cases[] = {{"0", {}, 0, "which mailing?"},
                 {"20", {}, 0, "which mailing?"},
                 {"40", {}, 0, "which mailing?"},
                 {"63", {}, RPX_STACK_OFFLINE, ""},
                 {"80", {}, RPX_STACK_INTERNAL, ""},
                 {"8", {4}, 0, "already be a disk in the hopper"},
                 {"8", {AnswerCancel}, RPX_STACK_INTERNAL, "already be a disk in the hopper"},
                 {"10", {AnswerCancel}, RPX_STACK_JAMMED, "Diskette is jammed"}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.status);
        // Made anew in each round, so that every status gets its own line and port setting. The
        // hopper is empty, as no disk is wanted here.
        const PlayedLoader loader(
            {}, [&](const std::string& folder) { Mount(folder); }, c.status);
        op.seen.clear();
        op.answers = c.answers;
        EXPECT_EQ(Stage(RpxMode::Load), c.code) << op.seen;  // he gives no mailing, which ends it
        EXPECT_HAS(op.seen, c.told);
        EXPECT_EQ(Has(op.seen, "which mailing?"), c.code == 0);
        Tell(std::string("Status ") + c.status);
    }
    ExpectSeen("loader_begins");
}

TEST_F(Drives, TheLoaderAcceptsRejectsAndJams) {
    EXPECT_EQ(Load({}), RPX_STACK_INTERNAL) << "no port is named";
    EXPECT_HAS(op.read, "Auto loader is not responding");
    // Made after the first Load, which therefore finds no port. When the hopper runs out this
    // loader reports "10", which the stage takes for a jam; that is what the Retry answers.
    PlayedLoader loader({stick, other}, [&](const std::string& folder) { Mount(folder); });
    op.answers = {4};  // Retry
    EXPECT_EQ(Load({}), 0);
    EXPECT_EQ(loader.Moves(), "CIAIRICBBBC");  // three signals at the end; the last one opens the next stack
    EXPECT_HAS(op.read, "Diskette is jammed");
    EXPECT_EQ(op.rejects.at(0).code, RPX_FILE_ZIPPED);
    EXPECT_EQ(Get(stick + ".vinekeep-volume"), "00000101L2$");
    ExpectSeen("loader_loads", root);
}

TEST_F(Drives, TheLoaderGivesItsDisksToTheEntryToo) {
    Mount(stick);
    op.answers = {AnswerOk};
    ASSERT_EQ(Load({.source = stick}), 0);
    Put(root + "incoming/00000009.dat", "");  // something still waits
    PlayedLoader loader(
        {stick, other}, [&](const std::string& folder) { Mount(folder); }, "0", "20");
    op.disks = {RpxDiskAnswer::Inserted};
    op.edit = [](RpxEntry&) { return true; };
    Stage(RpxMode::In);
    EXPECT_EQ(loader.Moves(), "CIAIRI");
    EXPECT_EQ(Get(stick + ".vinekeep-volume"), "00000101I2$");
    ExpectSeen("loader_enters", root);
}

}  // namespace
