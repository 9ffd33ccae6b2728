#pragma once
// A family file in the run's temporary folder, for tests of everything that works on one.

#include <gtest/gtest.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <memory>
#include <set>
#include <string>
#include <utility>

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/message.h"
#include "platform/base/resources/texts.h"
#include "storage/check/check.h"
#include "storage/file/lifecycle.h"
#include "storage/pages/page_cache.h"
#include "storage/pages/undo.h"

class FamilyTest : public testing::Test {
  protected:
    FamilyTest() {
        Db_Startup();
        Cache_SetPageLimit(64);  // the least, so that pages come and go
        file = Db_Create(path);
    }
    ~FamilyTest() override {
        Db_Close(file);
        File_Delete(path);
        Message_SetWindow(nullptr);
    }

    // Whatever a test did, the file must be sound in the end.
    void TearDown() override {
        if (!file || damaged || HasFailure()) return;
        CheckReport report = Check_Run(*file);
        // Two fathers by birth are the user's contradiction, not the file's; and tests make objects that
        // nobody shows.
        std::erase_if(report.findings, [](const CheckFinding& f) {
            return std::set{10078, 10079, 41010, 41030}.contains(f.test);
        });
        EXPECT_TRUE(report.findings.empty()) << Text(report);
    }

    static std::string Text(const CheckReport& report) {
        std::string text = std::to_string(report.count) + " findings\n";
        for (std::size_t i = 0; i < std::min<std::size_t>(report.findings.size(), 20); ++i)
            text += std::to_string(report.findings[i].test) + " " +
                    ToUtf8(Check_Describe(report.findings[i])) + "\n";
        return text;
    }

    void Reopen() {
        Db_Close(file);
        file = Db_Open(path);
    }

    // Looks at `file` as it would be found if the program were killed now.
    template <class Look>
    void AfterAKill(Look look) {
        const std::string copy = File_TempFile("killed.vkw");
        std::filesystem::copy_file(path, copy, std::filesystem::copy_options::overwrite_existing);
        std::unique_ptr<FamilyFile> running = std::exchange(file, nullptr);
        file = Db_Open(copy);
        look();
        TearDown();
        Db_Close(file);
        File_Delete(copy);
        file = std::move(running);
    }

    const std::string path = File_TempFile("test.vkw");
    std::unique_ptr<FamilyFile> file;
    bool damaged = false;  // the test leaves it so
};

// The code of the error that the call raises, 0 for none.
template <class Call>
int ErrorOf(Call call) {
    try {
        call();
    } catch (const ProgramError& error) {
        return error.code();
    }
    return 0;
}
