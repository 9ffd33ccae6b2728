#pragma once
// A root with all its folders, an operator who says what he was told to, and families to send in.

#include <gtest/gtest.h>
#include <unistd.h>

#include <deque>
#include <filesystem>
#include <fstream>

#include "model/kin/family_ops.h"
#include "model/kin/link_lists.h"
#include "model/people/individual.h"
#include "model/people/marriage.h"
#include "platform/base/files/files.h"
#include "platform/base/settings/settings.h"
#include "rpx/base/work_files.h"
#include "rpx/entry.h"
#include "rpx/intake/entry_checks.h"
#include "rpx/munge/cd_options.h"
#include "storage/file/lifecycle.h"
#include "texts/labels.h"

struct ScriptedOperator : RpxOperator {
    bool IsPresent() const override { return true; }
    int Ask(const std::string& text, int style, const std::string& title) override {
        read += text + "\n";
        if (on_message) on_message(text);
        const int answer =
            (style & 7) == MessageOk ? AnswerOk : Next(answers).value_or(static_cast<int>(AnswerCancel));
        Note((title.empty() ? "" : title + ": ") + text + " [" + std::to_string(style) + " -> " +
             std::to_string(answer) + "]");
        return answer;
    }
    bool ShowFile(const std::string& path) override { return Note("shows " + path), shows_files; }
    void Beep() override { Note("beep"); }
    void Pause(int) override {}
    bool WantsStop() override { return stops && stops(); }
    bool MainProgramRuns() override { return main_program_runs && main_program_runs(); }
    void OpenStatus(RpxStatusWindow which) override {
        Note("window " + std::to_string(static_cast<int>(which)));
    }
    void ShowStatus(int field, const std::vector<std::string>& texts) override {
        Note("  #" + std::to_string(field) + " " + Rpx_Join(texts, " | "));
    }
    void DisableStatus(int field) override { Note("  #" + std::to_string(field) + " is grey"); }
    void ShowVolumeLine(const std::string& line, bool is_new) override {
        if (is_new) lines.emplace_back();
        lines.back() = line;
        Note((is_new ? "  + " : "  = ") + line);
    }
    void AwaitStatusRead() override { Note("waits until it is read"); }
    void CloseStatus() override { Note("window closed"); }
    std::optional<std::int32_t> AskMailing(int instructions) override {
        Note("which mailing? " + (instructions ? Rpx_Text(instructions) : ""));
        return Next(mailings);
    }
    void ShowRejects(const std::vector<RpxReject>& list, bool by_name) override {
        rejects = list;
        for (const RpxReject& reject : list)
            Note("rejected " + (by_name ? reject.name : "") + ": " + RpxError{reject.code}.Text());
    }
    RpxDiskAnswer AskForDisk() override {
        Note("next disk?");
        if (on_disk) on_disk();
        return Next(disks).value_or(RpxDiskAnswer::Exit);
    }
    RpxDailyAnswer AskDailyFile(const std::string& name, bool may_overwrite) override {
        Note("append to " + name + (may_overwrite ? ", or overwrite it?" : "?"));
        return Next(daily).value_or(RpxDailyAnswer::Append);
    }
    bool EditSubmission(RpxEntry& entry) override { return entry.record.entered = !edit || edit(entry); }
    std::optional<int> AskCdNumber(int title) override { return Note(Rpx_Text(title)), 7; }
    bool AskOptions(RpxCdOptions& chosen) override { return chosen = options, true; }
    std::optional<std::string> ChooseFile(int title, int filter) override {
        return Note("choose " + Rpx_Text(title) + " " + Rpx_Text(filter)), list;
    }
    void Note(const std::string& event) { seen += event + "\n"; }

    template <class T>
    static std::optional<T> Next(std::deque<T>& queue) {
        if (queue.empty()) return {};
        const T next = queue.front();
        queue.pop_front();
        return next;
    }

    std::deque<int> answers;
    std::deque<std::int32_t> mailings;
    std::deque<RpxDiskAnswer> disks;
    std::deque<RpxDailyAnswer> daily;
    std::function<bool(RpxEntry&)> edit;
    std::function<bool()> stops, main_program_runs;
    std::function<void()> on_disk;  // he looks for the next one
    std::function<void(const std::string&)> on_message;
    RpxCdOptions options;
    std::string list;

    bool shows_files = false;

    std::string read;  // all messages
    std::string seen;  // and all else that happened on the screen, in order
    std::vector<std::string> lines;
    std::vector<RpxReject> rejects;
};

inline void Put(const std::string& path, std::string_view bytes) {
    std::filesystem::create_directories(std::filesystem::path(path).parent_path());
    std::ofstream(path, std::ios::binary).write(bytes.data(), std::ssize(bytes));
}
inline std::string Get(const std::string& path) { return File_ReadAll(path).value_or("(missing)"); }
inline bool Has(const std::string& text, const std::string& part) { return text.find(part) != text.npos; }
#define EXPECT_HAS(text, part) EXPECT_PRED2(Has, text, part)

// The names of the files in a folder and below: "a.ged b.ged".
inline std::string Names(const std::string& folder) {
    std::vector<std::string> names;
    for (const std::string& path : Rpx_ListFiles(folder)) names.push_back(Rpx_FileName(path));
    return Rpx_Join(names, " ");
}

inline int CodeOf(const std::function<void()>& work) { return Rpx_Try(-1, "", work).code; }

inline std::string Gedcom(const std::string& name) {
    return "0 HEAD\n1 CHAR UTF-8\n0 @I1@ INDI\n1 NAME " + name + "\n1 SEX M\n1 BIRT\n2 DATE 1850\n0 TRLR\n";
}

inline RecordNo AddPerson(FamilyFile& file, std::u16string_view name, Sex sex = SexMale, int born = 0) {
    const RecordNo n = Ind_New(file);
    Ind_SetName(file, n, IND_NAME, Name_SetText(name));
    Ind_SetSex(file, n, sex);
    if (born) Ind_SetFactDate(file, n, IND_DATE_0, DateSet(born, 0, 0, DatePlain));
    return n;
}

inline RecordNo AddFamily(FamilyFile& file, RecordNo husband, RecordNo wife,
                          std::vector<RecordNo> children = {}) {
    const RecordNo marriage = Mrg_New(file, husband);
    Mrg_SetKind(file, marriage, MarriageMarried);
    Links_SetHusband(file, marriage, husband);
    Links_SetWife(file, marriage, wife);
    Links_SetChildren(file, marriage, children);
    for (const RecordNo partner : {husband, wife}) {
        if (!partner) continue;
        std::vector<RecordNo> marriages = Rec_GetMarriages(file, partner);
        marriages.push_back(marriage);
        Links_SetMarriages(file, partner, marriages);
    }
    for (const RecordNo child : children) Links_SetParents(file, child, std::vector{ParentLink{marriage}});
    return marriage;
}

class BatchTest : public testing::Test {
  protected:
    BatchTest() {
        // Settings of its own: tests run side by side.
        static const bool started =
            setenv("XDG_CONFIG_HOME", File_TempFile("settings").c_str(), 1) == 0 && Rpx_Startup();
        EXPECT_TRUE(started);
        std::filesystem::remove_all(home);
        File_Delete(Config_Folder() + Ini_GetIniName());
        for (const char* folder : {"incoming", "loaded", "originals", "held", "extra"})
            std::filesystem::create_directories(root + folder);
        Ini_PutString(Label(Name::LastFolderSection), "Root", ToUtf16(root));
        for (const std::string key : {"CdWork", "Working", "Books", "Version29", "Version30", "BookList"}) {
            std::filesystem::create_directories(root + key);
            Ini_PutString(Label(Name::LastFolderSection), key, ToUtf16(root + key));
        }
        Put(root + "SEQUENCE.DAT", "00000001");
        // Made for mailing 12; customer 1000000 is Berg of 62701.
        Put(root + "customer.map", std::string("F\0C\0\0\0\1\0\x0C\0\0\0\x40\x42\x0F\0\1\0\0\0BER62701", 28));
    }

    static void Set(const char* key, int value) { Ini_PutInt(Label(Name::ProgramSection), key, value); }

    int Stage(RpxMode mode, RpxSwitches switches = {}) {
        RpxRun run(op, std::move(switches));
        return Rpx_RunStage(mode, run).code;
    }
    int Load(RpxSwitches switches) { return op.mailings = {12}, Stage(RpxMode::Load, std::move(switches)); }
    int Load() { return Load({.source = post, .folders = true}); }
    int Enter() { return Stage(RpxMode::In, {.source = post, .folders = true}); }

    const std::string home = File_TempFile("batch") + "/", root = home + "root/", post = home + "post/";
    ScriptedOperator op;
};
