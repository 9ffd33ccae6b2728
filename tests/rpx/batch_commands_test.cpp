// The program as it is called: vinekeep --batch STAGE.

#include "rpx/batch_commands.h"

#include <sys/stat.h>

#include "batch_test.h"
#include "driver/drive.h"
#include "platform/base/settings/ini_file.h"

namespace {

struct BatchProgram : BatchTest {
    ~BatchProgram() override { umask(mask); }

    // Its exit code, and what it prints.
    std::string Ends(const std::vector<std::string>& arguments, std::string_view steps = {}) {
        testing::internal::CaptureStderr();
        if (!steps.empty()) Drive_Play(steps);
        const int code = Rpx_Main(arguments);
        if (!steps.empty()) Drive_Finish();
        std::string said = testing::internal::GetCapturedStderr();
        return std::to_string(code) + ": " + said;
    }

    const mode_t mask = umask(022);
};

TEST_F(BatchProgram, TellsHowItIsCalled) {
    EXPECT_HAS(Ends({}), "90: ");
    for (const char* stage : {"LOAD", "IN", "MUNGE", "INDEX", "RPXALL", "CMVCONV"})
        EXPECT_HAS(Ends({}), "  " + std::string(stage) + " ");
    EXPECT_HAS(Ends({"SKELTREEOUT"}), "SKELTREEOUT");
    EXPECT_HAS(Ends({"CMVCONV", home + "gone.CMV", "more"}), "Ignored: more\n");
    const char* const display = "QT_QPA_PLATFORM";
    const std::string platform = std::getenv(display) ? std::getenv(display) : "";
    for (const char* name : {display, "DISPLAY", "WAYLAND_DISPLAY"}) unsetenv(name);
    EXPECT_HAS(Ends({"MUNGE"}), "90: ");
    setenv(display, platform.c_str(), 1);
}

TEST_F(BatchProgram, AsksForTheOneFile) {
    Put(home + "one/a.ged", Gedcom("Otto /Berg/"));
    EXPECT_TRUE(Ends({"RPXALL"}, "key Esc").starts_with("0: "));
    EXPECT_TRUE(
        Ends({"RPXALL", "-INFILE:" + home + "gone"}, "file " + home + "one/a.ged").starts_with("0: "));
    EXPECT_EQ(IniFile(home + "one/OUT.INI").Get("ERROR", "ID"), "0");
    // Addresses and the living are nobody else's business.
    EXPECT_EQ(std::filesystem::status(home + "one/50.CMV").permissions(), std::filesystem::perms(0600));
}

}  // namespace
