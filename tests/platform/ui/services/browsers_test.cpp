// Pages go to the browser that the user has chosen, letters to the program for letters. Small scripts stand
// for them.

#include <gtest/gtest.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>

#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/services/online.h"

namespace {

class Browsers : public testing::Test {
  protected:
    // The desktop's libraries look for programs only once.
    static void SetUpTestSuite() {
        // The process number keeps test programs that run side by side out of each other's folder.
        folder = testing::TempDir() + "browsers" + std::to_string(getpid());
        const std::string programs = folder + "/applications";
        std::filesystem::create_directories(programs);
        setenv("XDG_DATA_HOME", folder.c_str(), 1);
        // Points to a folder that isn't there, so that programs installed on the machine don't
        // turn up among the browsers.
        setenv("XDG_DATA_DIRS", (folder + "/none").c_str(), 1);
        for (const std::string name : {"First", "Second", "Letters"}) {
            const std::string script = folder + "/" + name, type = name == "Letters" ? "mailto" : "https";
            // The script writes to "part" and then renames it, so "opened" appears only when it is
            // complete and Opened can't read half a line.
            std::ofstream(script) << "#!/bin/sh\necho " << name << " \"$1\" > " << folder << "/part\nmv "
                                  << folder << "/part " << folder << "/opened\n";
            std::filesystem::permissions(script, std::filesystem::perms::owner_all);
            // The program that opens the page puts the address in place of %u, and the script
            // finds it as its first argument.
            std::ofstream(programs + "/" + name + ".desktop")
                << "[Desktop Entry]\nType=Application\nName=" << name << "\nExec=" << script
                << " %u\nMimeType=x-scheme-handler/" << type << ";\n";
        }
        // The order counts: First stands before Second and is therefore the one taken when no
        // browser is named.
        std::ofstream(programs + "/mimeinfo.cache")
            << "[MIME Cache]\n"
               "x-scheme-handler/https=First.desktop;Second.desktop;\n"
               "x-scheme-handler/mailto=Letters.desktop;\n";
    }
    static void TearDownTestSuite() {
        for (const char* name : {"XDG_DATA_HOME", "XDG_DATA_DIRS"}) unsetenv(name);
        std::filesystem::remove_all(folder);
    }

    // Which program got what.
    static std::string Opened(const std::string& browser, const std::string& address) {
        const std::string result = folder + "/opened";
        // A result left by an earlier case would otherwise be taken for this one.
        std::filesystem::remove(result);
        if (!Browser_Open(browser, address)) return "refused";
        // The browser runs as a process of its own, so its result is waited for, at most 3000
        // times 10 ms, that is 30 seconds.
        for (int i = 0; i < 3000 && !std::filesystem::exists(result); ++i)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        return File_ReadAll(result).value_or("nothing came");
    }
    static inline std::string folder;
};

TEST_F(Browsers, AreOfferedAndOpenWhatTheyCan) {
    EXPECT_TRUE(Online_Initialize());
    std::string offered;
    for (const Browser& browser : Browser_List()) offered += browser.id + "=" + ToUtf8(browser.name) + " ";
    // Letters is missing because it is registered for mailto only.
    EXPECT_EQ(offered, "First.desktop=First Second.desktop=Second ");
    // An empty or unknown browser falls back to First, and a mailto address goes to Letters
    // whatever browser is named. Addresses arrive unchanged, even with the scheme in capitals.
    // Other schemes, or none, are refused.
    const struct {
        const char *browser, *address, *result;
    } cases[] = {
        {"", "https://example.org/a?b=1&c", "First https://example.org/a?b=1&c\n"},
        {"Second.desktop", "HTTPS://example.org/", "Second HTTPS://example.org/\n"},
        {"Second.desktop", "http://example.org/", "Second http://example.org/\n"},
        {"Gone.desktop", "http://example.org/", "First http://example.org/\n"},
        {"Second.desktop", "mailto:anna@example.org", "Letters mailto:anna@example.org\n"},
        {"First.desktop", "file:///etc/passwd", "refused"},
        {"First.desktop", "javascript:alert(1)", "refused"},
        {"First.desktop", "example.org", "refused"},
        {"First.desktop", "", "refused"},
    };
    for (const auto& c : cases) EXPECT_EQ(Opened(c.browser, c.address), c.result);
    // Only the scripts go; their desktop entries remain. The refusal thus depends on looking for
    // the program itself at the time of opening.
    for (const char* name : {"/First", "/Second"}) std::filesystem::remove(folder + name);
    EXPECT_EQ(Opened("Second.desktop", "https://example.org/"), "refused") << "all were removed meanwhile";
}

}  // namespace
