// The disk loader: a hopper with a bin for accepted disks and one for rejects, which obeys single characters
// on a serial line. docs/batch.md tells the protocol.

#include <fcntl.h>
#include <poll.h>
#include <sys/file.h>
#include <termios.h>
#include <unistd.h>

#include <ranges>

#include "platform/base/files/files.h"
#include "platform/base/settings/settings.h"
#include "rpx/base/work_files.h"
#include "rpx/intake/feeder.h"
#include "texts/batch.h"
#include "texts/labels.h"

namespace {

// Each command is one byte on the line, without an end mark; 27 is the escape character.
enum Command : char {
    Identify = 27,
    Version = 'V',
    Status = 'S',
    Clear = 'C',
    Insert = 'I',
    Accept = 'A',
    Reject = 'R',
    Signal = 'B',
};
// Troubles is the whole upper half of the byte: the three named faults and 0x80, which has no name
// of its own and ends as an internal error in ReadStatus.
enum StatusBit { DiskInDrive = 0x08, Jammed = 0x10, NoMoreDisks = 0x20, OutOfOrder = 0x40, Troubles = 0xF0 };
// Compared as a whole value before any bit is tested, because 0x63 also has the bits 0x20 and 0x40
// and would otherwise pass for an empty hopper.
constexpr unsigned long NotReady = 0x63;

// Milliseconds: for the first byte of an answer, and between two of its bytes.
constexpr int AnswerTime = 10000, ByteTime = 60;
constexpr int MountPause = 100, MountPauses = 100;

// One letter for each removable drive, in the order of the alphabet, such as "BD". AwaitVolume
// compares two such lists to find the new disk.
std::string MountedDrives() {
    std::string letters;
    for (int i = 0; i < Drive_NumInSystem(); ++i)
        if (const char letter = static_cast<char>('A' + i); Drive_GetType(letter) == DriveRemovable)
            letters += letter;
    return letters;
}

// O_NONBLOCK keeps the open from waiting for a carrier, and O_NOCTTY keeps the line from becoming
// our terminal. The lock is tried without waiting, so a port that another process has locked is
// passed over like one that doesn't open.
RpxDescriptor OpenPort(const std::string& path) {
    RpxDescriptor port(open(path.c_str(), O_RDWR | O_NOCTTY | O_NONBLOCK | O_CLOEXEC));
    termios line;
    if (!port || flock(port.get(), LOCK_EX | LOCK_NB) != 0 || tcgetattr(port.get(), &line) != 0)
        return RpxDescriptor();
    cfmakeraw(&line);  // 8 bits without parity
    // One stop bit, no hardware handshake, modem lines ignored, and the receiver switched on.
    line.c_cflag = (line.c_cflag & ~(CSTOPB | CRTSCTS)) | CLOCAL | CREAD;
    cfsetspeed(&line, B9600);
    return tcsetattr(port.get(), TCSANOW, &line) == 0 ? std::move(port) : RpxDescriptor();
}

class LoaderFeeder : public RpxDriveFeeder {
  public:
    // Leaves the loader with an empty drive, or raises. A disk left from before must be taken out
    // first, and each retry clears the fault and reads the status again.
    explicit LoaderFeeder(RpxOperator& op) : op_(op) {
        if (!FindPort()) {
            Say(RpxName::NoAnswer, MessageStop);
            Rpx_RaiseError(RPX_STACK_INTERNAL);
        }
        int code = ReadStatus(false);
        while (code == RPX_NONE && has_disk_) {
            if (Say(RpxName::DiskLeft, RpxRetryCancel | MessageWarning) == AnswerCancel)
                Rpx_RaiseError(RPX_STACK_INTERNAL);
            code = ClearFault();
            if (code == RPX_NONE) code = ReadStatus(false);
        }
        // An empty hopper or a step out of order is no reason to refuse the loader at the start;
        // it is cleared like the normal state. A jam or a loader that is offline is raised.
        if (code == RPX_NONE || code == RPX_STACK_EMPTY || code == RPX_STACK_SEQUENCE) code = ClearFault();
        if (code != RPX_NONE) Rpx_RaiseError(code);
    }

    int InsertNext(char) override {
        if (const int code = CheckEnd()) return code;
        // CheckEnd has just refreshed has_disk_, so it must come before this test.
        if (has_disk_) return RPX_STACK_SEQUENCE;
        // Listed before the disk moves, or the new drive would already be in the list and never
        // stand out.
        const std::string before = MountedDrives();
        if (const int code = Move(Insert)) return code;
        drive_ = AwaitVolume(before);
        return RPX_NONE;
    }

    int Release(bool accepted) override {
        if (const int code = CheckEnd()) return code;
        if (!has_disk_) return RPX_STACK_SEQUENCE;
        // What is still in memory must reach the disk before the loader takes it out of the drive.
        Flush();
        return Move(accepted ? Accept : Reject);
    }

    int CheckEnd() override { return ReadStatus(false); }
    void Beep() override { Send(Signal); }

  private:
    char Drive() const override { return drive_; }
    int Say(int text, int style) { return op_.Ask(Rpx_Text(text), style, Rpx_Text(RpxName::LoaderTitle)); }

    // Takes the first port in the comma-separated list that answers both questions as expected.
    // Blanks around a name don't matter. A silent port holds the search up for AnswerTime, 10
    // seconds.
    bool FindPort() {
        const std::string ports = ToUtf8(Ini_GetString(Label(Name::ProgramSection), "LoaderPorts", {}));
        for (const auto name : std::views::split(ports, ',')) {
            port_ = OpenPort(Rpx_Trim(std::string_view(name.begin(), name.end())));
            if (port_ && Ask(Identify).starts_with(Rpx_Text(RpxName::Banner)) &&
                Ask(Version).starts_with(Rpx_Text(RpxName::Version)))
                return true;
        }
        return false;
    }

    bool Send(char command) {
        // Late bytes of an earlier answer are thrown away, or they would be read as the answer to
        // this command.
        tcflush(port_.get(), TCIFLUSH);
        return port_.Write({&command, 1});
    }

    // Empty when no answer comes.
    std::string Ask(char command) {
        std::string answer;
        char bytes[512];
        pollfd wanted{port_.get(), POLLIN, 0};
        if (!Send(command)) return answer;
        // An answer has no end mark that is looked for: a gap of 60 ms after the last byte ends
        // it. At 9600 baud a byte takes about 1 ms, so the gap is long against the line's own
        // pace.
        while (answer.size() < sizeof bytes && poll(&wanted, 1, answer.empty() ? AnswerTime : ByteTime) > 0) {
            const ssize_t count = read(port_.get(), bytes, sizeof bytes);
            if (count <= 0) break;
            answer.append(bytes, static_cast<std::size_t>(count));
        }
        return answer;
    }

    int ClearFault() {
        const std::string answer = Ask(Clear);
        return answer.empty() ? RPX_STACK_INTERNAL : answer.starts_with('E') ? RPX_STACK_JAMMED : RPX_NONE;
    }

    // After a command that failed, a status without any trouble is a trouble itself.
    int ReadStatus(bool after_failure) {
        const std::string answer = Ask(Status);
        char* end = nullptr;
        const unsigned long status = std::strtoul(answer.c_str(), &end, 16);
        // No number at all, which covers an empty answer too. has_disk_ then keeps its earlier
        // value.
        if (end == answer.c_str()) return RPX_STACK_INTERNAL;
        if (status == NotReady) return RPX_STACK_OFFLINE;
        // Set before the faults are looked at, so it is right also when a fault is answered.
        has_disk_ = status & DiskInDrive;
        if (status & Jammed) {
            if (Say(RpxName::DiskJammed, RpxRetryCancel | MessageWarning) != AnswerCancel) ClearFault();
            // Answered even when the jam has just been cleared, so the caller's step counts as
            // failed.
            return RPX_STACK_JAMMED;
        }
        if (status & NoMoreDisks) return RPX_STACK_EMPTY;
        if (status & OutOfOrder) return RPX_STACK_SEQUENCE;
        // With 0x08 alone the answer is RPX_NONE, or an internal error after a failed command;
        // 0x88 is an internal error in both cases.
        return status & Troubles || after_failure ? RPX_STACK_INTERNAL : RPX_NONE;
    }

    int Move(Command command) {
        const std::string answer = Ask(command);
        // Only an answer that begins with X is a success. Otherwise the status tells the reason,
        // and never comes back as RPX_NONE.
        return answer.empty() ? RPX_STACK_INTERNAL : answer.starts_with('X') ? RPX_NONE : ReadStatus(true);
    }

    // The drive that the desktop mounts the disk as; 0 for a disk that it can't read.
    char AwaitVolume(std::string before) {
        // With "AB" before and "ABC" now, the answer is C. If the old disk leaves B late, the list
        // shrinks to "A" and becomes the new measure, so a new disk that is mounted as B again is
        // still noticed.
        for (int i = 0; i < MountPauses; ++i) {
            const std::string now = MountedDrives();
            if (const std::size_t at = now.find_first_not_of(before); at != now.npos) return now[at];
            before = now;  // the last disk may have been slow to leave
            op_.Pause(MountPause);
        }
        return 0;
    }

    RpxOperator& op_;
    RpxDescriptor port_;
    bool has_disk_ = false;  // when its status was last read
    // 0 makes Root() empty, which the shared drive code treats as a volume that can't be read.
    char drive_ = 0;
};

}  // namespace

std::unique_ptr<RpxFeeder> RpxFeeder_Loader(RpxOperator& op) { return std::make_unique<LoaderFeeder>(op); }
