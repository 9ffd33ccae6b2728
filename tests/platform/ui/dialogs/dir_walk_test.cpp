/*
 * Checks a search through folders on a real tree in a temporary place. Matching files and visited
 * folders come back through callbacks that write into one list, with the root cut off, so the
 * order can be compared. The walk also handles waiting messages, by which a dialog or the end of
 * the program can stop it; it then returns true.
 */
#include "platform/ui/dialogs/dir_walk.h"

#include <filesystem>
#include <fstream>

#include "platform/base/files/files.h"
#include "platform/ui/control_fixture.h"

namespace {

namespace fs = std::filesystem;

class DirWalkTest : public ControlTest {
  protected:
    // Two nested names of 200 letters make a path of over 400. The link at the bottom points back
    // to the root, so following it would find top.vkw again.
    DirWalkTest() {
        fs::create_directories(root + deep);
        for (const std::string& name : {root + "/top.vkw", root + "/notes.txt", root + deep + "/Deep.VKW"})
            std::ofstream{name};
        fs::create_directory_symlink(root, root + deep + "/loop");
        walk.found = [this](const std::string& path) { steps.push_back(path.substr(root.size())); };
    }
    ~DirWalkTest() override { fs::remove_all(root); }

    // Members are initialised in the order of declaration, so upper has to come before deep.
    const std::string root = File_TempFile("walk"), upper = "/" + std::string(200, 'a');
    const std::string deep = upper + "/" + std::string(200, 'b');
    DirWalk walk;
    std::vector<std::string> steps;
};

TEST_F(DirWalkTest, GoesDownLongPathsAndNotAlongLinks) {
    walk.in_folder = [this](const std::string& path) { steps.push_back("in " + path.substr(root.size())); };
    EXPECT_FALSE(DirWalk_Run(walk, root + "/*.vkw"));
    // Deep.VKW matches in spite of its capitals, notes.txt does not.
    EXPECT_EQ(steps, (std::vector<std::string>{"in ", "/top.vkw", deep + "/Deep.VKW", "in " + upper, "in "}));
    steps.clear();
    EXPECT_FALSE(DirWalk_Run(walk, root + "/missing/*.*"));
    EXPECT_TRUE(steps.empty());
}

TEST_F(DirWalkTest, StopsForTheDialogAndForTheEndOfTheProgram) {
    walk.dialog = owner;
    react = [this](int, int) { DirWalk_Abort(walk); };
    // Posted beforehand, so the walk meets it at its first look at the queue.
    Window_PostMessage(owner, WM_COMMAND, 3);
    EXPECT_TRUE(DirWalk_Run(walk, root + "/*.vkw"));
    EXPECT_TRUE(steps.empty());
    // The earlier stop does not stick to the same walk.
    EXPECT_FALSE(DirWalk_Run(walk, root + "/*.vkw"));
    EXPECT_EQ(steps.size(), 2u);

    Message_PostQuit(0);
    EXPECT_TRUE(DirWalk_Run(walk, root + "/*.vkw"));
    Message message;
    EXPECT_FALSE(Message_Get(message));  // the outer loop still hears of it
}

}  // namespace
