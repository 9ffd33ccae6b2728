#pragma once
// The family that each test of a fixture leaves is compared with tests/looks/families, together with what the
// fixture has `told` on the way, such as logs and files that were written (support/kept_text.h):
//
//     using MergeRecordsTest = KeptFamily<MergeTest>;

#include <regex>
#include <sstream>

#include "model/whole_file.h"
#include "platform/base/dates/date.h"
#include "platform/base/files/files.h"
#include "support/kept_text.h"

template <class Fixture>
struct KeptFamily : Fixture {
    ~KeptFamily() override {
        if (!keeps || !this->file || this->HasFailure()) return;
        std::string all;
        if constexpr (requires { this->told; }) all = this->told;
        if (const std::string family = WholeFile(*this->file); !family.empty())
            all += "======== the family\n" + family;
        constexpr std::size_t most = 50000;  // nobody would read more
        const auto* test = testing::UnitTest::GetInstance()->current_test_info();
        if (all = Tidy(all); !all.empty() && all.size() < most)
            ExpectAsKept(std::string("families/") + test->test_suite_name() + "." + test->name(), all);
    }

    bool keeps = true;  // a family too large to read needn't be compared

  private:
    // Without what is another on each day and machine, and without the rest of long lines.
    static std::string Tidy(const std::string& text) {
        constexpr std::size_t longest = 300;
        constexpr int exchange_date = 0x800;  // as a format
        const std::regex changing(ToUtf8(DateToStringFormat(nullptr, DateSystem(), exchange_date)) +
                                  "|[A-Z][a-z]{2} \\d+, 20[2-9]\\d|VKW[0-9a-f]+\\.TMP");
        const std::string folder = File_TempDirPath();
        std::istringstream lines(text);
        std::string tidy;
        for (std::string line; std::getline(lines, line); tidy += line + "\n") {
            if (line.size() > longest)
                line = line.substr(0, longest) + "... " + std::to_string(line.size()) + " bytes";
            for (std::size_t at = 0; (at = line.find(folder, at)) != line.npos;)
                line.replace(at, folder.size(), "/tmp/");
            line = std::regex_replace(line, changing, "<...>");
        }
        return tidy;
    }
};
