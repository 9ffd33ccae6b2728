// Family files that are opened, made and closed: nothing that is there may suffer, whatever goes wrong.

#include "platform/base/files/files.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "driver/drive.h"
#include "model/kin/family_ops.h"
#include "model/model_startup.h"
#include "model/people/individual.h"
#include "model/people/record_layout.h"
#include "model/sources/notes.h"
#include "platform/base/errors/error.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "search/search_commands.h"
#include "shell/files/append_commands.h"
#include "shell/files/archive_file.h"
#include "shell/files/backup_copy.h"
#include "shell/files/check_dialog.h"
#include "shell/files/file_chooser_dialog.h"
#include "shell/files/file_commands.h"
#include "shell/files/privatize.h"
#include "shell/views/view_switch.h"
#include "shell/window/main_window.h"
#include "storage/backup/backup.h"
#include "storage/books/books.h"
#include "storage/check/check.h"
#include "storage/file/lifecycle.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "storage/styles/view_type.h"
#include "support/full_disk.h"
#include "support/kept_text.h"
#include "texts/labels.h"
#include "viewkit/viewkit_startup.h"

namespace {

// A file that can't be read gives "(none)", so a file that is missing before and after a step
// compares as unchanged and needs no case of its own.
std::string ContentOf(const std::string& path) { return File_ReadAll(path).value_or("(none)"); }

// Each test starts with a fresh folder and shown.vkw, a family file of three people, open in a
// real main window. Message boxes don't wait for anybody: they are recorded in told and get the
// current answer. Dialogs are worked by a script that is handed to Drive_Play before the call that
// opens them and ended by Drive_Finish after it.
class FamilyFiles : public testing::Test {
  protected:
    // The answer to message boxes is set before any window or file is opened, so that nothing can
    // stop and wait for a user. The members declared further down, folder among them, are already
    // initialised when this body runs.
    FamilyFiles() {
        Db_Startup();
        Model_Startup();
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
        MsgBox_SetAnswer([this](const std::u16string& text, unsigned style) {
            // The low four bits of the style tell which buttons a box has; the mask drops the icon
            // and other flags, which would spoil the comparison.
            if ((style & 0xF) == MB_RETRYCANCEL) ++retries_offered;
            told.push_back(ToUtf8(text));
            return answer;
        });
        Main_CreateWindow(main);
        Main_ShowWindows(main);
        MakeFile("shown.vkw", 3);
        EXPECT_TRUE(Main_OpenPath(main, folder + "shown.vkw"));
    }
    // The file is closed while its window still exists, and the folder goes last because the files
    // lie in it.
    ~FamilyFiles() override {
        Main_CloseAll(main);
        Window_Destroy(main.app.main_window);
        Message message;
        // Takes out whatever is still queued, so that no message meant for this window is left for
        // the next test.
        while (Message_Peek(message)) {
        }
        // The answering function holds a pointer to this fixture and must not outlive it.
        MsgBox_SetAnswer(nullptr);
        std::filesystem::remove_all(folder);
    }

    // The file is closed again on return, so a test can rename, cut or open it. The people get
    // numbers only, no names; with 0 people the file is just created.
    void MakeFile(const std::string& name, int people) {
        std::unique_ptr<FamilyFile> file = Db_Create(folder + name);
        Undo_BeginAction(*file, 0);
        while (people-- > 0) Rec_NewInd(*file, SexMale);
        Db_Close(file);
    }
    // The family file on the screen, by name and number of people.
    std::string Shown() const {
        // After a failed step there may be no file at all; the word makes the comparison fail
        // instead of reading through a null pointer.
        if (!main.app.file) return "nothing";
        return std::filesystem::path(main.app.file->path).filename().string() + " " +
               std::to_string(Ind_GetCount(*main.app.file));
    }
    // The script must be set going first, because Main_ChooseFile comes back only when its dialog
    // is closed. Steps are separated by line breaks, and the result is that of Main_ChooseFile,
    // not of the script.
    bool Choose(FilePurpose purpose, const char* steps) {
        Drive_Play(steps);
        const bool opened = Main_ChooseFile(main, purpose);
        Drive_Finish();
        return opened;
    }

    // The process number keeps test programs that run at the same time out of each other's
    // folders. The empty last part gives the path a closing slash, so a file name can simply be
    // added to it.
    const std::string folder =
        std::filesystem::temp_directory_path() / ("vinekeep-family-" + std::to_string(getpid())) / "";
    // The texts pile up in the order they were shown; a test that counts them for one step clears
    // the list first or adds up.
    std::vector<std::string> told;
    int retries_offered = 0;
    // Read anew at each message box, so a test can change it between two steps. Unless it does,
    // every question is refused.
    int answer = IDNO;
    MainState main;
};

TEST_F(FamilyFiles, OneThatCantBeOpenedIsToldAndTheOldOneStays) {
    MakeFile("held.vkw", 1);
    // Stays open until the test ends, so held.vkw is in use during the whole loop.
    std::unique_ptr<FamilyFile> holder = Db_Open(folder + "held.vkw");
    std::ofstream(folder + "text.vkw") << "Dear diary";
    // The unnamed stream closes at the end of the statement, which leaves a file of no bytes.
    std::ofstream(folder + "empty.vkw");
    std::ofstream(folder + "letter.odt") << "Dear aunt";
    MakeFile("cut.vkw", 1);
    std::filesystem::resize_file(folder + "cut.vkw", 5000);
    for (const char* name : {"gone.vkw", "held.vkw", "text.vkw", "empty.vkw", "letter.odt", "cut.vkw"}) {
        told.clear();
        const std::string before = ContentOf(folder + name);
        EXPECT_FALSE(Main_OpenPath(main, folder + name)) << name;
        EXPECT_EQ(told.size(), 1u) << name;
        EXPECT_EQ(ContentOf(folder + name), before) << name;
        EXPECT_EQ(Shown(), "shown.vkw 3") << name;
        // Reads the count and sets it back to 0 in one go, so an offer made for one name isn't
        // counted against the next.
        EXPECT_EQ(std::exchange(retries_offered, 0), 0) << name << ": trying again can't help";
    }
}

// What is told when it is chosen in Open and in Append/Merge Family File. Nobody agrees to anything.
TEST_F(FamilyFiles, EachKindOfFileIsToldOfAsBefore) {
    MakeFile("berg.vkw", 2);
    MakeFile("held.vkw", 2);
    const std::string packed = "packed." + Backup_Extension();
    ASSERT_TRUE(Backup_Run(main.app.file, folder + packed, true));
    std::filesystem::copy_file(folder + "berg.vkw", folder + "berg.fbk");
    std::ofstream(folder + "jones.ged") << "0 HEAD\n1 CHAR UTF-8\n0 @I1@ INDI\n1 NAME Ben /Jones/\n0 TRLR\n";
    std::ofstream(folder + "letter.odt") << "Dear aunt";
    const std::unique_ptr<FamilyFile> holder = Db_Open(folder + "held.vkw");
    std::string all;
    // The first pair fixes the type of the list, which is why the second can be written in bare
    // braces.
    for (const auto& [purpose, name] : {std::pair(FilePurpose::Open, "Open"), {FilePurpose::Append, "Add"}}) {
        for (const std::string& file :
             {std::string("shown.vkw"), std::string("held.vkw"), std::string("gone.vkw"),
              std::string("berg.fbk"), packed, std::string("jones.ged"), std::string("letter.odt")}) {
            told.clear();
            EXPECT_EQ(Choose(purpose, ("file " + file + "\nkey Esc\nkey Esc").c_str()), false) << file;
            all += std::string(name) + " " + file + "\n";
            for (std::string line : told) {
                // The folder's name contains the process number and would make the text differ in
                // each run. The loop ends because "~/" never contains the folder.
                for (std::size_t at; (at = line.find(folder)) != line.npos;)
                    line.replace(at, folder.size(), "~/");
                all += "  " + line + "\n";
            }
            EXPECT_EQ(Shown(), "shown.vkw 3");
        }
    }
    ExpectAsKept("chosen_files", all);
}

// Title, texts in reading order, "(grey)", the name that is proposed and the types of files.
TEST_F(FamilyFiles, EachFileDialogAsksAsBefore) {
    // The control with the types is read as a list and the one with the name as the proposed name.
    // The scripts of other tests address the same two as #1136 and #1152.
    constexpr int name = 1152, types = 1136;
    std::string all;
    // It calls itself for the children of each control, which a lambda held by auto couldn't do by
    // its own name.
    const std::function<void(Window)> describe = [&](Window window) {
        for (const Window control : Window_Children(window)) {
            std::string text = ToUtf8(Window_GetText(control));
            for (std::size_t at; (at = text.find(folder)) != text.npos;)
                text.replace(at, folder.size(), "~/");
            // Leaves out what a hidden control contains as well, as its children are visited only
            // further down.
            if (!Window_IsVisible(control)) continue;
            if (Window_Id(control) == types) {
                for (int i = 0; i < Combo_Count(control); ++i)
                    all += "  - " + ToUtf8(Combo_GetText(control, i)) + "\n";
            } else if (Window_Id(control) == name) {
                // Written even when it is empty, so that a dialog that proposes no name shows up
                // as such; other controls without text are passed over.
                all += "  = " + text + "\n";
            } else if (!text.empty()) {
                all += "  " + (Window_IsEnabled(control) ? text : "(" + text + ")") + "\n";
            }
            describe(control);
        }
    };
    main.app.view_kind = AncestorTree;  // whose people can be exported
    // Relies on the order of the enumeration: ExportView has to stay the last purpose, or those
    // after it are not looked at.
    for (int purpose = 0; purpose <= static_cast<int>(FilePurpose::ExportView); ++purpose) {
        Window seen = nullptr;
        // The calls below don't return while their dialog is open, so a timer that runs meanwhile
        // has to describe the dialog and close it.
        const int look = Timer_Set(nullptr, 0, 5, [&](Window, int) {
            const Window dialog = Window_LastActivePopup(main.app.main_window);
            // Without a dialog the main window itself is returned. The timer can also fire again
            // before the dialog has gone, and seen keeps it from being described twice.
            if (dialog == main.app.main_window || dialog == seen) return;
            seen = dialog;
            all += ToUtf8(Window_GetText(dialog)) + "\n";
            describe(dialog);
            // Posted, not sent: the dialog closes only after this function has finished with it.
            Window_PostMessage(dialog, WM_COMMAND, IDCANCEL);
        });
        const auto wanted = static_cast<FilePurpose>(purpose);
        // The purposes from NameBackup up to, but without, Export ask for a name on behalf of
        // another dialog, so they need an outer chooser and a file that the name is for.
        if (wanted < FilePurpose::NameBackup || wanted >= FilePurpose::Export) {
            Main_ChooseFile(main, wanted);
        } else {
            FileChooser outer{main};
            outer.window = main.app.main_window;
            Main_ChooseName(outer, wanted, folder + "jones.ged");
        }
        // Must go before the round ends, because its function refers to seen, which lives only
        // that long.
        Timer_Kill(nullptr, look);
    }
    main.app.view_kind = FamilyPage;
    ExpectAsKept("file_dialogs", all);
}

// At the start another dialog would follow if this were a failure.
TEST_F(FamilyFiles, WhoeverGivesNoNameWantsNoFile) {
    std::ofstream(folder + "jones.ged") << "0 HEAD\n1 CHAR UTF-8\n0 @I1@ INDI\n1 NAME Ben /Jones/\n0 TRLR\n";
    Drive_Play("click Cancel");
    // True although no family file was made: the result tells that nothing failed, not that a file
    // was opened.
    EXPECT_TRUE(Main_OpenPath(main, folder + "jones.ged"));
    Drive_Finish();
    EXPECT_EQ(Shown(), "shown.vkw 3");
    EXPECT_TRUE(told.empty());
}

TEST_F(FamilyFiles, WhatComesFromAStickIsKeptOnTheComputer) {
    // Makes the folders first, since a stream can't create a file in a folder that doesn't exist.
    const auto put = [this](const std::string& name, const std::string& text) {
        std::filesystem::create_directories(File_Split(folder + name).folder);
        std::ofstream(folder + name) << text;
    };
    put("stick/jones.ged", "0 HEAD\n1 CHAR UTF-8\n0 @I1@ INDI\n1 NAME Ben /Jones/\n0 TRLR\n");
    // A small imitation of Linux's system folders. Device 8:17 is marked as removable here, and
    // the second line of mountinfo says that the stick folder lies on 8:17, while everything else
    // is on 8:1.
    put("sys/dev/block/8:17/removable", "1\n");
    put("proc/self/mountinfo",
        "21 1 8:1 / / rw - ext4 /dev/sda1 rw\n40 21 8:17 / " + folder + "stick rw - vfat /dev/sdb1 rw\n");
    Drive_SetSystemFolder(folder);
    Drive_Play("expect jones.vkw\nkey Enter\nanswer OK");
    Main_OpenPath(main, folder + "stick/jones.ged");
    Drive_Finish();
    EXPECT_TRUE(File_Exists(folder + "jones.vkw"));
    EXPECT_FALSE(File_Exists(folder + "stick/jones.vkw"));

    MakeFile("stick/berg.vkw", 4);
    // Opening from the stick proposes a name on the computer, and what is then on the screen is
    // the copy there, with all four people.
    EXPECT_TRUE(Choose(FilePurpose::Open, "file stick/berg\nexpect berg.vkw\nkey Enter"));
    EXPECT_EQ(main.app.file->path, folder + "berg.vkw");
    EXPECT_EQ(Shown(), "berg.vkw 4");
    told.clear();
    // Typing a path on the stick for a new file doesn't get round the rule: one message, and no
    // file is made.
    EXPECT_FALSE(Choose(FilePurpose::New, "file stick/new\nkey Esc"));
    EXPECT_EQ(told.size(), 1u);
    EXPECT_FALSE(File_Exists(folder + "stick/new.vkw"));
    // The setting isn't part of the fixture and would stay in force for later tests.
    Drive_SetSystemFolder("/");
}

TEST_F(FamilyFiles, WhatIsLeftOfABackupCopyIsOpenedIfTheUserLikes) {
    MakeFile("smith.vkw", 5);
    std::unique_ptr<FamilyFile> smiths = Db_Open(folder + "smith.vkw");
    // The long note makes the file big enough to lose 5000 bytes at its end while all five people
    // can still be counted.
    Note_Set(*smiths, IndRef(1), std::u16string(50000, u'x'));
    Db_Close(smiths);
    File_Rename(folder + "smith.vkw", folder + "smith.fbk");
    std::filesystem::resize_file(folder + "smith.fbk",
                                 std::filesystem::file_size(folder + "smith.fbk") - 5000);
    // Here the question is answered with No, so nothing is opened; the same choice with Yes
    // succeeds below.
    EXPECT_FALSE(Choose(FilePurpose::Open, "file smith.fbk\nclick Save\nkey Esc\nkey Esc"));
    answer = IDYES;
    EXPECT_TRUE(Choose(FilePurpose::Open, "file smith.fbk\nclick Save"));
    EXPECT_EQ(Shown(), "smith 2.vkw 5");
}

TEST_F(FamilyFiles, WithoutASafetyCopyNothingIsTakenBack) {
    // No such file exists. Taking back must fail without touching the family file, and the useless
    // name is cleared.
    main.safety_copy = folder + "deleted.sav";
    EXPECT_THROW(Main_UndoAppend({main}), ProgramError);
    EXPECT_EQ(Shown(), "shown.vkw 3");
    EXPECT_TRUE(main.safety_copy.empty()) << "offered again and again";

    // It can't be put back: that is all that the user reads, and he may try again.
    main.safety_copy = folder + "shown.sav";
    // Something of that name exists this time, but a folder can't take the family file's place. So
    // the attempt fails, and unlike above the name is kept.
    std::filesystem::create_directory(main.safety_copy);
    answer = IDYES;
    EXPECT_THROW(Main_UndoAppend({main}), ProgramError);
    EXPECT_EQ(Shown(), "shown.vkw 3");
    EXPECT_EQ(main.safety_copy, folder + "shown.sav");
}

// What was added before can still be taken back.
TEST_F(FamilyFiles, AMergeThatIsGivenUpLeavesTheSafetyCopyBeforeIt) {
    Viewkit_Startup();
    // This takes the place of the fixture's function, because the merge needs OK in some boxes and
    // Yes in others. Nothing is added to told in this test.
    MsgBox_SetAnswer([](auto&, unsigned style) { return (style & 0xF) == MB_OKCANCEL ? IDOK : IDYES; });
    MakeFile("older.vkw", 2);
    main.safety_copy = folder + "shown.sav";
    // Stands for the safety copy of an earlier step. Its two people tell it apart from the file on
    // the screen.
    File_Rename(folder + "older.vkw", main.safety_copy);
    // Two pairs of equal names give the search something to find, and bring the file from 3 to 7
    // people.
    for (const char16_t* name : {u"John Ray", u"John Ray", u"Eve Ray", u"Eve Ray"})
        Ind_SetName(*main.app.file, Rec_NewInd(*main.app.file, SexMale), IND_NAME, Name_SetText(name));

    Drive_Play("click #1003\nkey Esc\nclick #1003\nanswer Merge\nanswer Cancel");
    Main_MergeDuplicates({main});
    Drive_Finish();
    EXPECT_EQ(Shown(), "shown.vkw 7");
    // Two people, not seven or three, show that the merge which was given up didn't put a copy of
    // its own in place of the earlier one.
    Main_UndoAppend({main});
    EXPECT_EQ(Shown(), "shown.vkw 2");
}

TEST_F(FamilyFiles, ADamagedOneCanBeReplacedByItsBackupCopy) {
    MakeFile("smith.vkw", 5);
    std::filesystem::copy_file(folder + "smith.vkw", folder + "smith.fbk");
    std::ofstream(folder + "smith.vkw") << "damaged";
    const std::string backup = ContentOf(folder + "smith.fbk");
    answer = IDOK;
    // smith.vkw is still taken by the damaged file, so the proposed name is the next free one.
    Drive_Play("expect #1152 = smith 2.vkw\nclick Save");
    EXPECT_TRUE(Main_OpenPath(main, folder + "smith.vkw"));
    Drive_Finish();
    EXPECT_EQ(Shown(), "smith 2.vkw 5");
    EXPECT_EQ(ContentOf(folder + "smith.vkw"), "damaged");
    EXPECT_EQ(ContentOf(folder + "smith.fbk"), backup);
}

TEST_F(FamilyFiles, AReadOnlyOneIsShownAndGetsNoBackupCopy) {
    MakeFile("disc.vkw", 2);
    File_SetReadOnly(folder + "disc.vkw", true);
    EXPECT_TRUE(Main_OpenPath(main, folder + "disc.vkw"));
    EXPECT_EQ(Shown(), "disc.vkw 2");
    EXPECT_EQ(told.size(), 1u);
    // Takes disc.vkw off the screen, the moment at which a backup copy could appear beside it.
    // That shown.fbk exists proves that backup copies are being made at all.
    EXPECT_TRUE(Main_OpenPath(main, folder + "shown.vkw"));
    EXPECT_FALSE(File_Exists(folder + "disc.fbk"));
    EXPECT_TRUE(File_Exists(folder + "shown.fbk"));
}

TEST_F(FamilyFiles, NothingThatExistsIsReplacedUnasked) {
    MakeFile("other.vkw", 1);
    std::ofstream(folder + "other.ged") << "0 HEAD";
    // A second name for the file on the screen: replacing the link would mean replacing that file.
    std::filesystem::create_symlink(folder + "shown.vkw", folder + "link.vkw");
    const std::string other = ContentOf(folder + "other.vkw");
    EXPECT_FALSE(Choose(FilePurpose::New, "file other\nfile shown\nfile link\nkey Esc"));
    EXPECT_EQ(told.size(), 3u);
    // Three more refusals, and told was not cleared, hence 6. The third is for other.ged, because
    // the type was changed before it.
    EXPECT_FALSE(Choose(FilePurpose::Export,
                        "file other\nfile link\nchoose #1136 \"GEDCOM Files (*.ged)\"\nfile other\nkey Esc"));
    EXPECT_EQ(told.size(), 6u);
    EXPECT_EQ(ContentOf(folder + "other.vkw"), other);
    EXPECT_EQ(ContentOf(folder + "other.ged"), "0 HEAD");
    EXPECT_EQ(Shown(), "shown.vkw 3");

    // Allowed by the settings, and asked: never the file shown itself.
    main.may_replace_files = true;
    EXPECT_FALSE(Choose(FilePurpose::New, "file other\nkey Esc"));
    EXPECT_EQ(ContentOf(folder + "other.vkw"), other);
    answer = IDYES;
    // Even Yes doesn't help here, as the link leads to the file that is open.
    EXPECT_FALSE(Choose(FilePurpose::New, "file link\nkey Esc"));
    EXPECT_EQ(Shown(), "shown.vkw 3");
    // The same answer does replace a file that isn't open: other.vkw had one person and now has
    // none.
    EXPECT_TRUE(Choose(FilePurpose::New, "file other"));
    EXPECT_EQ(Shown(), "other.vkw 0");
}

// A name of the user's own keeps his words, and gets the ending of the type.
TEST_F(FamilyFiles, TheNameFollowsTheTypeOfFile) {
    const std::string gedcom = "choose #1136 \"GEDCOM Files (*.ged)\"\n",
                      own = "choose #1136 \"Family Files (*.vkw)\"\n";
    // The proposal avoids names that are taken: shown.vkw exists, so it is "shown 2.vkw", while
    // shown.ged is free. Once the user has typed mine.vkw, a change of type swaps only the ending.
    Choose(FilePurpose::Export,
           ("expect #1152 = shown 2.vkw\n" + gedcom + "expect #1152 = shown.ged\n" + own +
            "expect #1152 = shown 2.vkw\nclick #1152\nkey Ctrl+A\ntype mine.vkw\n" + gedcom +
            "expect #1152 = mine.ged\nkey Esc")
               .c_str());
}

TEST_F(FamilyFiles, PeopleOfAnArchiveCiteItInGedcomFiles) {
    constexpr const char* steps = "choose #1136 \"GEDCOM Files (*.ged)\"\nfile people\nanswer OK";
    Choose(FilePurpose::Export, steps);
    EXPECT_EQ(ContentOf(folder + "people.ged").find("1 TITL"), std::string::npos);
    // Without this the second export would meet an existing file and be refused.
    std::filesystem::remove(folder + "people.ged");
    MakeFile("archive.vkw", 2);
    Main_OpenArchiveFile(main, {.path = folder + "archive.vkw", .number = 7, .individual = 1});
    Choose(FilePurpose::Export, steps);
    EXPECT_NE(ContentOf(folder + "people.ged").find("1 TITL Archive 7"), std::string::npos);
}

// From a disc's file into the user's own, which can be taken back as any other.
TEST_F(FamilyFiles, PeopleOfAnArchiveAreTakenOver) {
    Viewkit_Startup();
    Search_Startup();
    MakeFile("archive.vkw", 2);
    Main_OpenArchiveFile(main, {.path = folder + "archive.vkw", .number = 7, .individual = 1});
    const auto merge = [&](const char* steps) {
        Drive_Play(steps);
        Main_MergeDuplicates({main});
        Drive_Finish();
        // While an archive is on the screen the user's file waits in main.own, otherwise it is the
        // one shown. Either way the people of the user's own file are counted.
        return Ind_GetCount(main.own.file ? *main.own.file : *main.app.file);
    };
    answer = IDCANCEL;
    EXPECT_EQ(merge(""), 3u);
    answer = IDOK;
    // Both people of the archive are taken over: 3 + 2 = 5.
    EXPECT_EQ(merge("click #105\nanswer OK\nexpect #1006 = 2\nexpect #1005 = Archive 7\nclick #1004"), 5u);
    answer = IDYES;
    Main_UndoAppend({main});
    EXPECT_EQ(Shown(), "shown.vkw 3");
}

TEST_F(FamilyFiles, AnInnerDialogDecidesAlsoWhenTheOuterOneIsCancelled) {
    // The first Esc leaves only the inner dialog and returns to the outer one; the second try
    // makes the file. The result has to be that of the inner dialog, whatever the outer one
    // returns.
    EXPECT_TRUE(
        Choose(FilePurpose::Welcome, "click New Family File\nkey Esc\nclick New Family File\nfile fresh"));
    EXPECT_EQ(Shown(), "fresh.vkw 0");
    std::unique_ptr<FamilyFile> closed = Db_Open(folder + "shown.vkw");
    EXPECT_EQ(Ind_GetCount(*closed), 3u);
}

TEST_F(FamilyFiles, WritingItAnewKeepsEverybodyAndDropsWhatWasDeleted) {
    FamilyFile& file = *main.app.file;
    Undo_BeginAction(file, 0);
    for (int i = 0; i < 2000; ++i) Rec_NewInd(file, SexFemale);
    // 3 + 2000 people less the first 1990 leaves 13, numbers 1991 to 2003. Number 2000, who gets
    // the name, is among them.
    for (RecordNo n = 1; n <= 1990; ++n) Ind_Delete(file, n);
    Ind_SetName(file, 2000, IND_NAME, Name_SetText(u"Anna Smith"));
    Main_SetCurrent(main.app, 2000, 0);
    Undo_BeginAction(file, 0);
    const auto size = std::filesystem::file_size(folder + "shown.vkw");
    // Rights that the file is given on purpose, to see that the newly written one takes them over.
    constexpr auto mine = std::filesystem::perms::owner_read | std::filesystem::perms::owner_write;
    std::filesystem::permissions(folder + "shown.vkw", mine);
    Main_CompactFile({main});
    EXPECT_EQ(std::filesystem::status(folder + "shown.vkw").permissions(), mine);
    EXPECT_EQ(Shown(), "shown.vkw 13");
    // Writing anew may give people other numbers, so she is looked up by the current person and
    // not by 2000.
    EXPECT_EQ(Ind_GetName(*main.app.file, main.app.individual).text, u"Anna Smith");
    EXPECT_LT(std::filesystem::file_size(folder + "shown.vkw"), size);
    EXPECT_FALSE(File_Exists(folder + "shown.vk~"));
}

// Of a file full of errors the first thousands are listed, and above them how many there are besides.
TEST_F(FamilyFiles, TheCheckTellsHowMuchItDoesNotList) {
    FamilyFile& file = *main.app.file;
    Undo_BeginAction(file, 0);
    for (int more = 5100; more > 0; --more) Rec_NewInd(file, SexFemale);
    for (RecordNo n = 4; n < Ind_GetTableSize(file); ++n)
        Store32(Ind_GetForWrite(file, n) + IndMarriages, 999999);
    Drive_Play("click Start\nexpect \"100 Errors not shown\"\nexpect \"Errors: 5100\"\nclick OK");
    Check_RunDialog(main.app.main_window, file);
    Drive_Finish();
}

// What the check can't mend is left behind: everybody goes into a new file.
TEST_F(FamilyFiles, OneThatCannotBeMendedIsCopied) {
    FamilyFile& file = *main.app.file;
    const RecordNo book = Book_New(file, u"Us");
    // The first item of a book at depth 2 has nothing above it to belong to; this is the error
    // that the check finds but can't mend.
    Book_SetItemDepth(file, Book_InsertItem(file, book, BookTextItem), 2);
    Cache_Commit(file);
    answer = IDYES;
    // Gives back the last message, or an empty text if there was none. The dialog returns false in
    // all these cases, even when a copy was written, so only the messages and files tell them
    // apart.
    const auto repair = [&](const char* steps) {
        told.clear();
        Drive_Play(steps);
        EXPECT_FALSE(Check_RunFixerDialog(main.app.main_window, file));
        Drive_Finish();
        return told.empty() ? std::string() : told.back();
    };
    EXPECT_NE(repair("click Start\nfile shown.vkw\nclick OK").find("can't be created"), std::string::npos)
        << "the log would take the family's place";
    // Whoever names no log or no new file wants no copy.
    const std::string asked_for_file = repair("click Start\nfile log\nkey Esc\nclick OK");
    // Without a log it must end before a new file is asked for, so the last message differs from
    // that of giving up at the second question.
    EXPECT_NE(repair("click Start\nkey Esc\nclick OK"), asked_for_file);
    // ".vkw" is what an empty name with the ending added would have made in the working folder.
    EXPECT_FALSE(File_Exists(".vkw") || File_Exists(folder + "log.txt"));
    EXPECT_EQ(repair("click Start\nfile log\nfile saved\nclick OK"),
              "Everybody could be taken over, so there is no log.");
    EXPECT_EQ(Ind_GetCount(*Db_Open(folder + "saved.vkw")), 3u);
    EXPECT_EQ(Shown(), "shown.vkw 3");
}

TEST_F(FamilyFiles, APrivatizedCopyComesAndGoesAndTheFileStays) {
    const std::string path = folder + "shown.vkw", copy = folder + "shown.vkp";
    ASSERT_TRUE(Main_PrivatizeFile(main));
    EXPECT_EQ(Shown(), "shown.vkp 3");
    EXPECT_TRUE(DateIsPrivate(Ind_GetFactDate(*main.app.file, 1, IND_DATE_0)));
    EXPECT_TRUE(main.app.file->IsReadOnly());
    // The title goes on naming the user's own file, though the copy is what is open.
    EXPECT_TRUE(Window_GetText(main.app.main_window).starts_with(u"shown.vkw ("));

    // Not even who may replace files can put the copy in its place.
    const std::string content = ContentOf(path);
    main.may_replace_files = true;
    answer = IDYES;
    EXPECT_FALSE(Choose(FilePurpose::Export, "file shown\nkey Esc"));
    EXPECT_EQ(ContentOf(path), content);

    answer = IDNO;
    {
        // While somebody else has the original open, it can't be returned to, and the copy has to
        // stay on the screen. The braces release the original before the next try.
        const std::unique_ptr<FamilyFile> holder = Db_Open(path);
        EXPECT_FALSE(Main_UnprivatizeFile(main));
        EXPECT_EQ(Shown(), "shown.vkp 3");
    }
    answer = IDOK;  // the holder didn't close it properly
    EXPECT_TRUE(Main_UnprivatizeFile(main));
    EXPECT_EQ(Shown(), "shown.vkw 3");
    EXPECT_FALSE(File_Exists(copy));

    ASSERT_TRUE(Main_PrivatizeFile(main));
    Window_SendMessage(main.app.main_window, WM_CLOSE);
    EXPECT_FALSE(File_Exists(copy));
    // The original is remembered for the next start, as the copy has just been deleted.
    EXPECT_EQ(Ini_GetString(Label(Name::LastFileSection), Label(Name::LastFileKey), {}), ToUtf16(path));
    EXPECT_EQ(Ind_GetCount(*Db_Open(path)), 3u);
}

// Wherever the disk is full, from the first byte of the work copy to the backup copy.
TEST_F(FamilyFiles, WritingAnewAndPrivatizingLoseNobodyOnAFullDisk) {
    const std::string path = folder + "shown.vkw";
    const auto size = std::filesystem::file_size(path);
    int privatized = 0;
    for (const bool privatize : {false, true}) {
        // Room from nothing up to twice the size of the file in 17 steps; for a file of 80000
        // bytes that would be 0, 10000, 20000 and so on to 160000.
        for (std::uintmax_t eighths = 0; eighths <= 16; ++eighths) {
            answer = IDNO;
            {
                // The disk is full only within these braces, so what follows has room to put
                // things right.
                const FullDisk disk(size * eighths / 8);
                if (privatize)
                    privatized += Main_PrivatizeFile(main);
                else
                    Main_CompactFile({main});
            }
            answer = IDOK;
            if (!main.app.file) Main_OpenPath(main, path);
            // Expected to be true in each round, also when no privatized copy is open.
            EXPECT_TRUE(Main_UnprivatizeFile(main));
            ASSERT_EQ(Shown(), "shown.vkw 3") << eighths;
            EXPECT_TRUE(Check_Run(*main.app.file).IsClean()) << eighths;
            EXPECT_FALSE(File_Exists(folder + "shown.vk~") || File_Exists(folder + "shown.vkp")) << eighths;
        }
    }
    // Some rounds must have succeeded and some failed; otherwise the steps missed the sizes that
    // matter and the test would prove nothing.
    EXPECT_GT(privatized, 0);
    EXPECT_LT(privatized, 17);
}

TEST_F(FamilyFiles, WhatAnotherProgramPutInItsPlaceIsAFileOfItsOwn) {
    MakeFile("other.vkw", 7);
    std::ofstream(folder + "shown.fbk") << "the last backup";
    // The file on the screen stays open, but its path now leads to another one with 7 people.
    // Opening by that path must not be taken for opening what is already there.
    std::filesystem::rename(folder + "other.vkw", folder + "shown.vkw");
    EXPECT_TRUE(Main_OpenPath(main, folder + "shown.vkw"));
    EXPECT_EQ(Shown(), "shown.vkw 7") << "the one on the screen was another";
    // Neither the old file nor the new one may be written over the last backup.
    EXPECT_EQ(ContentOf(folder + "shown.fbk"), "the last backup");
    EXPECT_EQ(told, std::vector<std::string>{});
}

TEST_F(FamilyFiles, WhatWasEnteredIsKeptBesideWhatAnotherProgramPutThere) {
    // A fourth person is entered and not yet saved, which is what sets this case apart from the
    // one before: now there is something to lose.
    Undo_BeginAction(*main.app.file, 1);
    Rec_NewInd(*main.app.file, SexMale);
    MakeFile("other.vkw", 7);
    std::filesystem::rename(folder + "other.vkw", folder + "shown.vkw");
    EXPECT_TRUE(Main_OpenPath(main, folder + "shown.vkw"));
    EXPECT_EQ(Shown(), "shown.vkw 7");
    ASSERT_EQ(told.size(), 1u);
    EXPECT_NE(told[0].find(folder + "shown 2.vkw"), std::string::npos) << told[0];
    EXPECT_EQ(Ind_GetCount(*Db_Open(folder + "shown 2.vkw")), 4u);
}

TEST_F(FamilyFiles, ADeletedOneStaysOpenUntilThereIsRoomForIt) {
    Undo_BeginAction(*main.app.file, 1);
    Rec_NewInd(*main.app.file, SexMale);
    Cache_Commit(*main.app.file);
    Main_ShowView(main, EmptyView, {});
    // On Linux an open file can be removed from its folder and still be used, so the family is
    // complete only as long as it isn't closed.
    std::filesystem::remove(folder + "shown.vkw");
    {
        const FullDisk disk(20000);
        // With too little room to write it back, closing is refused, as this would lose the last
        // copy. The second try, with room, puts all four people back at the old path.
        EXPECT_FALSE(Main_TryCloseFile(main));
    }
    EXPECT_NE(told.back().find("all that you did here is lost"), std::string::npos) << told.back();
    EXPECT_EQ(Shown(), "shown.vkw 4");
    EXPECT_TRUE(Main_TryCloseFile(main));
    EXPECT_TRUE(Main_OpenPath(main, folder + "shown.vkw"));
    EXPECT_EQ(Shown(), "shown.vkw 4");
}

TEST_F(FamilyFiles, AnOlderFormatOpensAgain) {
    // False although old.vkw is written: an export leaves the file on the screen as it is.
    EXPECT_FALSE(Choose(FilePurpose::Export, "choose #1136 \"Family Files, Format 30 (*.vkw)\"\nfile old"));
    EXPECT_EQ(Shown(), "shown.vkw 3");
    const std::string original = ContentOf(folder + "old.vkw");
    EXPECT_TRUE(Main_OpenPath(main, folder + "old.vkw"));
    EXPECT_EQ(Shown(), "old.vkw 3");
    // Opening brings the file to the present format, so its former bytes must be found in the
    // backup copy. Compared inside EXPECT_TRUE, so that a failure doesn't print two whole files.
    EXPECT_TRUE(ContentOf(folder + "old 2.fbk") == original) << "it stays as it was";
    EXPECT_NE(told.back().find("old 2.fbk"), std::string::npos) << told.back();
}

TEST_F(FamilyFiles, AFullDiskLeavesWhatIsThere) {
    // Marks both backup copies with a text that no real one would have, so any writing over them
    // is noticed.
    for (const char* backup : {"shown.fbk", "other.fbk"}) std::ofstream(folder + backup) << "the last backup";
    MakeFile("other.vkw", 7);
    const std::string other = ContentOf(folder + "other.vkw");
    // Replacing is allowed and agreed to, so only the full disk stands between the old files and
    // their loss.
    main.may_replace_files = true;
    answer = IDYES;
    {
        const FullDisk disk(60000);
        Main_CopyBackup(main, folder + "shown.vkw");
        EXPECT_EQ(told.size(), 1u);
        EXPECT_FALSE(Main_OpenPath(main, folder + "other.vkw"));  // nobody offers its older copy
        EXPECT_FALSE(Choose(FilePurpose::New, "file other\nkey Esc"));
        Main_CompactFile({main});
        EXPECT_EQ(Shown(), "shown.vkw 3");
        EXPECT_FALSE(Choose(FilePurpose::Export, "file copy\nkey Esc"));
        EXPECT_EQ(Shown(), "shown.vkw 3");
    }
    EXPECT_EQ(ContentOf(folder + "shown.fbk"), "the last backup");
    EXPECT_EQ(ContentOf(folder + "other.vkw"), other);
    // An export that fails halfway must not leave a piece that looks like a family file.
    EXPECT_FALSE(File_Exists(folder + "copy.vkw"));
}

}  // namespace
