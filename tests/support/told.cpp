// What the program tells its user in each test, message by message, is compared with
// tests/looks/told/PROGRAM.txt: what it told when somebody last found it right. So a test needn't ask about a
// message to notice that it has changed, is missing or comes twice. VINEKEEP_LOOKS=keep writes it anew: see
// "Looks" in tools/README.md.

#include <gtest/gtest.h>
#include <sys/file.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <regex>
#include <string>
#include <vector>

#include "platform/base/message.h"
#include "platform/base/message_witness.h"
#include "platform/base/resources/texts.h"
#include "support/paths.h"
#include "texts/reports.h"

namespace {

constexpr std::size_t kLongest = 2000;

// Name of a test -> what was told in it, indented.
using Told = std::map<std::string, std::string>;

std::string Picture(int style) {
    switch (style & 0xF0) {
        case MessageStop: return "stop";
        case MessageQuestion: return "question";
        case MessageWarning: return "warning";
        case MessageNotice: return "notice";
        default: return "no picture";
    }
}

// "Yes <No>": Enter presses the one in brackets.
std::string Buttons(int style) {
    static const std::map<int, std::vector<std::string>> all = {{MessageOk, {"OK"}},
                                                                {MessageOkCancel, {"OK", "Cancel"}},
                                                                {MessageYesNo, {"Yes", "No"}},
                                                                {MessageYesNoCancel, {"Yes", "No", "Cancel"}},
                                                                {MessageRetryCancel, {"Retry", "Cancel"}}};
    const std::size_t entered = style & 0x200 ? 2 : style & MessageSecondIsDefault ? 1 : 0;
    const std::vector<std::string>& buttons = all.at(style & 0xF);
    std::string text;
    for (std::size_t i = 0; i < buttons.size(); ++i)
        text += (i ? " " : "") + (i == entered ? '<' + buttons[i] + '>' : buttons[i]);
    return text;
}

// Nothing that depends on the machine or the run.
std::string Masked(std::string text) {
    static const std::string temporary = std::filesystem::temp_directory_path().string();
    static const std::pair<std::regex, const char*> masks[] = {
        {std::regex(temporary + "/*[^/\\s\"]*"), "TEMPORARY"},
        {std::regex("no wider than [0-9.]+"), "no wider than N"},  // by how letters are measured
    };
    for (const auto& [what, mask] : masks) text = std::regex_replace(text, what, mask);
    return text;
}

// Picture, buttons, title unless it is the program's name, and the text.
std::string Described(const std::u16string& text, int style, const std::u16string& title) {
    std::string shown = Masked(ToUtf8(text));
    if (shown.size() > kLongest) shown = shown.substr(0, kLongest) + "... and so on";
    return Picture(style) + ' ' + Buttons(style) + (title.empty() ? "" : ' ' + Masked(ToUtf8(title))) + ": " +
           std::regex_replace(shown, std::regex("\n"), " / ");
}

std::string KeptPath() {
    return SourceFolder() + "/tests/looks/told/" +
           std::filesystem::read_symlink("/proc/self/exe").filename().string() + ".txt";
}

Told Kept() {
    Told kept;
    std::ifstream file(KeptPath());
    std::string* test = nullptr;
    for (std::string line; std::getline(file, line);) {
        if (line.starts_with(' ')) {
            if (test) *test += line + '\n';
        } else {
            test = &kept[line];
        }
    }
    return kept;
}

// Tests may run side by side.
void Keep(const std::string& test, const std::string& told) {
    const int lock = open((SourceFolder() + "/tests/looks/told").c_str(), O_RDONLY);
    flock(lock, LOCK_EX);
    Told kept = Kept();
    kept[test] = told;
    std::erase_if(kept, [](const auto& entry) { return entry.second.empty(); });
    std::filesystem::remove(KeptPath());
    if (!kept.empty()) {
        std::ofstream file(KeptPath());
        for (const auto& [name, messages] : kept) file << name << '\n' << messages;
    }
    close(lock);
}

std::vector<std::string> messages;  // of the test that runs

void Hear(const std::u16string& text, int style, const std::u16string& title) {
    if (text == String_Load(Text::CalendarDaysTooSmall))
        return;  // or just large enough, by how letters are measured
    messages.push_back(Described(text, style, title));
}

// Each message with the number of times that it comes in a row. Of very many, as when the disk fails at each
// place in turn, only which there are.
std::string Heard() {
    const bool many = messages.size() > 60;
    if (many) std::ranges::sort(messages);
    std::string all;
    for (auto at = messages.begin(); at != messages.end();) {
        const auto next =
            std::find_if(at, messages.end(), [&](const std::string& one) { return one != *at; });
        all += "  " + (next - at > 1 && !many ? std::to_string(next - at) + " times " : "") + *at + '\n';
        at = next;
    }
    return all;
}

class Listener : public testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override { messages.clear(); }
    void OnTestEnd(const testing::TestInfo& info) override {
        if (info.result()->Skipped()) return;
        const std::string test = std::string(info.test_suite_name()) + '.' + info.name(), told = Heard();
        const char* looks = std::getenv("VINEKEEP_LOOKS");
        if (looks && std::string(looks) == "keep") return Keep(test, told);
        EXPECT_EQ(Kept()[test], told)
            << "The user is told something else than in " << KeptPath()
            << ". If it is right, run this test with VINEKEEP_LOOKS=keep, and read git diff.";
    }
};

const bool is_listening = [] {
    testing::UnitTest::GetInstance()->listeners().Append(new Listener);
    Message_SetWitness(Hear);
    return true;
}();

}  // namespace
