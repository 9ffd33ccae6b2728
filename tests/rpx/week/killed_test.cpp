// Each stage is killed at a write to the disk and started again, with Enter at every question. The CD must be
// the one that a quiet week gives. VINEKEEP_EVERY_KILL=1 tries all writes, which takes half an hour.

#include <sys/syscall.h>
#include <sys/wait.h>

#include <csignal>

#include "../backup_pieces.h"
#include "../kept_run.h"

namespace {

int writes_left = 0;    // until the program is killed; 0 for never
std::string last_name;  // it is killed when something has got this name

bool IsLastWrite() { return writes_left > 0 && --writes_left == 0; }

void Write() {
    if (IsLastWrite()) raise(SIGKILL);
}

}  // namespace

// In place of the system's. What the tests' own files need goes through them, too. A write that is cut short
// has written something.
extern "C" {
ssize_t write(int file, const void* bytes, std::size_t count) {
    if (!IsLastWrite()) return syscall(SYS_write, file, bytes, count);
    syscall(SYS_write, file, bytes, count / 2);
    return raise(SIGKILL);
}
ssize_t pwrite(int file, const void* bytes, std::size_t count, off_t at) {
    if (!IsLastWrite()) return syscall(SYS_pwrite64, file, bytes, count, at);
    syscall(SYS_pwrite64, file, bytes, count / 2, at);
    return raise(SIGKILL);
}
int rename(const char* from, const char* to) noexcept {
    Write();
    const auto result = static_cast<int>(syscall(SYS_rename, from, to));
    if (!last_name.empty() && std::string_view(to).ends_with(last_name)) raise(SIGKILL);
    return result;
}
int unlink(const char* path) noexcept { return Write(), static_cast<int>(syscall(SYS_unlink, path)); }
int ftruncate(int file, off_t length) noexcept {
    return Write(), static_cast<int>(syscall(SYS_ftruncate, file, length));
}
}

namespace {

// Presses Enter at each question.
struct Hurried : ScriptedOperator {
    int Ask(const std::string& text, int style, const std::string&) override {
        const int buttons = style & 7;
        const bool second = style & MessageSecondIsDefault;
        read += text + "\n";
        return buttons == MessageYesNo || buttons == MessageYesNoCancel ? (second ? AnswerNo : AnswerYes)
               : second                                                 ? AnswerCancel
                                                                        : AnswerOk;
    }
};

struct Killed : KeptRun {
    static constexpr RpxMode Stages[] = {RpxMode::Load, RpxMode::In, RpxMode::Munge, RpxMode::Index};

    Killed() {
        Put(post + "a.sub/1.ged", Gedcom("Anna /Berg/"));
        Put(post + "a.sub/2.ged", Gedcom("Otto /Lind/"));
        Put(post + "b.sub/mine.vkw", "damaged");
        for (const char* name : {"Ida /Holm/", "Max /Holm/", "Ann /Holm/"})
            Put(post + "c.sub/" + name[0] + ".ged", Gedcom(name));
        const std::string family = home + "made.vkw";
        std::unique_ptr<FamilyFile> file = Db_Create(family);
        AddPerson(*file, u"Jim Zorn", SexMale, 1850);
        Db_Close(file);
        const std::vector<std::string> disks = BackupPieces(Get(family), 2, family);
        Put(post + "d first.sub/zorn.fbc", disks[1]);
        Put(post + "d second.sub/zorn.fbc", disks[0]);
    }

    static constexpr int WasKilled = -1;
    // In a process of its own. -> its exit code
    int Run(RpxMode stage, int kill_at = 0) { return Run(stage, kill_at, post); }
    int Run(RpxMode stage, int kill_at, const std::string& source) {
        const pid_t child = fork();
        if (child == 0) {
            Hurried hurried;
            hurried.mailings = {12};
            hurried.list = home + "trees.lst";
            if (stage == RpxMode::Munge) {
                std::string list;
                for (const std::string& path : Rpx_ListFiles(root + "loaded"))
                    if (path.ends_with(".vkw")) list += path + "\n";
                Put(hurried.list, list);
            }
            RpxRun run(hurried,
                       stage <= RpxMode::In ? RpxSwitches{.source = source, .folders = true} : RpxSwitches());
            writes_left = kill_at;
            const RpxError error = Rpx_RunStage(stage, run);
            writes_left = 0;
            Put(home + "said", hurried.read + error.Text());
            _exit(error.code % 256);
        }
        int status = 0;
        waitpid(child, &status, 0);
        return WIFEXITED(status) ? WEXITSTATUS(status) : WasKilled;
    }

    // What is published, and what the stages keep of the submissions. A volume that is loaded again gets new
    // numbers, so they are told by their order.
    std::string Outcome() {
        std::string text;
        for (const char* folder : {"CdWork", "Version29", "Version30", "BookList", "loaded"})
            for (const std::string& path : Rpx_ListFiles(root + folder)) {
                const std::string name = Rpx_FileName(path);
                if (name.ends_with(".CMV")) text += "==== " + path + "\n" + Tree(path);
                if (std::regex_match(name, std::regex("(cont|indx|file|data|book)0007.txt|qa.*txt")))
                    text += "==== " + path + "\n" + Get(path);
            }
        text += Names(root + "incoming");
        // In the rows, and in the list of trees before the date.
        const std::regex number("(?:\n\"|\t)(\\d+)(?=\",\"|\t\\d+/)");
        std::map<int, std::string> ranks;
        const auto each = [&](const std::function<void(const std::smatch&)>& work) {
            for (std::sregex_iterator at(text.begin(), text.end(), number), end; at != end; ++at) work(*at);
        };
        each([&](const std::smatch& found) { ranks[std::stoi(found[1])]; });
        for (int place = 0; auto& [known, rank] : ranks) rank = "#" + std::to_string(++place);
        std::string ranked;
        long done = 0;
        each([&](const std::smatch& found) {
            ranked += text.substr(done, found.position(1) - done) + ranks[std::stoi(found[1])];
            done = found.position(1) + found.length(1);
        });
        return ranked + text.substr(done);
    }

    const std::string kept = File_TempFile("before");
    std::string KeptBefore(RpxMode stage) const { return kept + std::to_string(static_cast<int>(stage)); }
    void Keep(RpxMode stage) const {
        std::filesystem::remove_all(KeptBefore(stage));
        std::filesystem::copy(home, KeptBefore(stage), std::filesystem::copy_options::recursive);
    }
    void GoBack(RpxMode stage) const {
        std::filesystem::remove_all(home);
        std::filesystem::copy(KeptBefore(stage), home, std::filesystem::copy_options::recursive);
    }
};

TEST_F(Killed, EnterLeadsToTheSameCd) {
    const char* every = std::getenv("VINEKEEP_EVERY_KILL");
    const int step = every ? std::max(std::atoi(every), 1) : 151;
    const int first = std::min(step, 22);  // IN and INDEX have few writes
    for (const RpxMode stage : Stages) {
        Keep(stage);
        ASSERT_EQ(Run(stage), 0) << Get(home + "said");
    }
    const std::string quiet = Outcome();
    for (const RpxMode stage : Stages)
        for (int write = first;; write += step) {
            GoBack(stage);
            if (Run(stage, write) != WasKilled) break;
            SCOPED_TRACE("killed in stage " + std::to_string(static_cast<int>(stage)) + " at write " +
                         std::to_string(write));
            std::string said;
            for (const RpxMode next : Stages) {
                if (next < stage) continue;
                Run(next);
                said += Get(home + "said") + "\n";
            }
            EXPECT_EQ(Outcome(), quiet) << said;
        }
}

TEST_F(Killed, AFolderIsTakenBackWhateverIsLoadedNext) {
    last_name = "00000102.L3$";
    EXPECT_EQ(Run(RpxMode::Load), WasKilled);
    last_name.clear();
    Run(RpxMode::Load, 0, root);
    EXPECT_EQ(Names(post + "a.sub"), "1.ged 2.ged") << Get(home + "said");
}

// The volume was whole, and IN ran before LOAD.
TEST_F(Killed, WhatWasEnteredIsInDoubtNoLonger) {
    last_name = "00000102.L3$";
    EXPECT_EQ(Run(RpxMode::Load), WasKilled);
    last_name.clear();
    EXPECT_EQ(Run(RpxMode::In), 0);
    EXPECT_EQ(Run(RpxMode::Load), 0);
    EXPECT_TRUE(File_Exists(root + "loaded/00000000/00000001.vkw")) << Get(home + "said");
}

}  // namespace
