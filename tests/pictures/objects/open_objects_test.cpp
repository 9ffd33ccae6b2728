// Objects that another program works on: what is saved there comes back into the family file.

#include "pictures/objects/open_objects.h"

#include <chrono>
#include <thread>

#include "pictures/picture_test.h"
#include "pictures/store/embedded_file.h"
#include "platform/base/settings/settings.h"
#include "viewkit/box_view.h"

namespace {

using namespace std::chrono_literals;

class OpenObjects : public PictureTest {
  protected:
    // The desktop's program does nothing by itself.
    OpenObjects() {
        std::filesystem::create_directories(bin_);
        std::filesystem::create_symlink("/bin/true", bin_ + "/xdg-open");
        // Only put in front, so that all other programs are still found. path_ keeps the old value
        // for the destructor.
        setenv("PATH", (bin_ + ':' + path_).c_str(), 1);
        SetGlobalWnd(main_.owner.main_window);
    }
    ~OpenObjects() override {
        Db_Close(file);
        SetGlobalWnd(nullptr);
        setenv("PATH", path_.c_str(), 1);
        std::filesystem::remove_all(bin_);
    }

    void PutOpener(const std::string& script) {
        // The link must go first: writing through it would aim at /bin/true itself.
        std::filesystem::remove(bin_ + "/xdg-open");
        std::ofstream(bin_ + "/xdg-open") << "#!/bin/sh\n" + script + '\n';
        // A newly written file isn't executable, and the script couldn't be started.
        std::filesystem::permissions(bin_ + "/xdg-open", std::filesystem::perms::owner_all);
    }
    RecordNo Open(const std::string& name, bool is_blank = false) {
        const RecordNo object = Add(Obj_MakeContent({name, Obj_Share("Dear Anna")}));
        Ole_OpenObject(*file, object, main_.owner.main_window, is_blank);
        return object;
    }
    bool Close(RecordNo object) { return Ole_CloseObject(*file, object, main_.owner.main_window); }
    static void Save(const std::string& name, const std::string& text) {
        // Finds the work copy by its name alone, so objects that are open at the same time need
        // different names.
        for (const auto& entry : std::filesystem::recursive_directory_iterator(Config_Folder() + "objects"))
            if (entry.path().filename() == name) std::ofstream(entry.path()) << text;
    }
    std::string Stored(RecordNo object) {
        // Reads the family file, not the work copy.
        return *Obj_LoadEmbedded(*file, Attch_GetObj(*file, object))->bytes;
    }
    // What is in the family file after a while: as soon as it differs, or when nothing happens any more.
    std::string StoredLater(RecordNo object) {
        const std::string before = Stored(object);
        // Waits at most 1000 times 10 ms, about ten seconds, and ends early once the text differs
        // from what was stored at the call. If it was taken back before the call, the whole time
        // passes.
        for (int i = 0; i < 1000 && Stored(object) == before; ++i) {
            ServeMessages();
            std::this_thread::sleep_for(10ms);
        }
        return Stored(object);
    }

    const std::string path_ = getenv("PATH"), bin_ = File_TempFile("bin");

  private:
    MainWindow main_;
};

TEST_F(OpenObjects, AreTakenBackWhenTheOtherProgramHasWrittenAllAndNotBefore) {
    const RecordNo letter = Open("letter.txt");
    std::string text = "Dear Otto";
    // Forty saves, 20 ms apart, keep the file changing for most of a second. Messages are served
    // all along, so a save could be taken back too early, and the next check would show it.
    for (int i = 0; i < 40; ++i) {
        Save("letter.txt", text += '!');
        ServeMessages();
        std::this_thread::sleep_for(20ms);
    }
    EXPECT_EQ(Stored(letter), "Dear Anna");
    EXPECT_EQ(StoredLater(letter), text);
    EXPECT_TRUE(Ole_IsOpen(*file, letter));
    // Close tells whether it still took something back. Here the last text was already stored.
    EXPECT_FALSE(Close(letter)) << "there was nothing new";
}

TEST_F(OpenObjects, AreEachWatchedUntilTheUserIsDoneWithThem) {
    const RecordNo letter = Open("letter.txt"), will = Open("will.txt");
    Save("letter.txt", "Dear Otto");
    // Closing doesn't wait until the file is quiet: it takes what was saved just now.
    EXPECT_TRUE(Close(letter)) << "saved a moment ago";
    EXPECT_EQ(Stored(letter), "Dear Otto");
    EXPECT_FALSE(Ole_IsOpen(*file, letter));
    EXPECT_TRUE(Ole_IsOpen(*file, will));
    Save("will.txt", "My house");
    EXPECT_EQ(StoredLater(will), "My house");
    Close(will);

    const RecordNo list = Open("list.txt");  // the first one after all were closed
    Save("list.txt", "Spoons");
    EXPECT_EQ(StoredLater(list), "Spoons");
    // Undoes the taking back, while the work copy still holds "Spoons". Closing must not mistake
    // that old save for a new one.
    Undo_Toggle(*file);
    EXPECT_EQ(Stored(list), "Dear Anna");
    Close(list);
    EXPECT_EQ(Stored(list), "Dear Anna") << "what was undone doesn't come back by itself";
}

// The desktop's program answers at once, and tells by its end that it has found none.
TEST_F(OpenObjects, WhatNoProgramCanOpenIsNotOpen) {
    PutOpener("exit 3");
    const RecordNo table = Open("table.txt");
    // The end of the program is noticed only while messages are served, so this waits for the
    // object to close, again for ten seconds at most.
    for (int i = 0; i < 1000 && Ole_IsOpen(*file, table); ++i) {
        ServeMessages();
        std::this_thread::sleep_for(10ms);
    }
    EXPECT_FALSE(Ole_IsOpen(*file, table));
    EXPECT_EQ(Stored(table), "Dear Anna");
}

// Or that the one that it has found ended with an error.
TEST_F(OpenObjects, WhatWasSavedWasOpened) {
    // The opener gets the path of the work copy as $1. The echo adds the line break that is
    // expected below, and the error code comes only after the save.
    PutOpener("echo Dear Otto > \"$1\"; exit 4");
    const RecordNo letter = Open("letter.txt");
    EXPECT_EQ(StoredLater(letter), "Dear Otto\n");
    EXPECT_TRUE(Ole_IsOpen(*file, letter));
}

TEST_F(OpenObjects, ABlankDocumentStaysOnceSomethingWasSavedInIt) {
    const RecordNo blank = Open("new.txt", true);
    Save("new.txt", "Dear Otto");
    EXPECT_EQ(StoredLater(blank), "Dear Otto");
    // The save was already taken back, so nothing new is left for Close.
    EXPECT_FALSE(Close(blank)) << "it would go again";
}

}  // namespace
