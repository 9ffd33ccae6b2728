#include "pictures/objects/object_clipboard.h"
#include "pictures/objects/work_copy.h"
#include "pictures/picture_test.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/services/file_types.h"

TEST(Objects, OnlyWhatCanRunNothingOpensWithoutAQuestion) {
    const struct {
        const char *name, *begins;
        bool harmless;
    } cases[] = {{"letter.txt", "Dear Anna", true},
                 {"will.pdf", "%PDF-1.4", true},
                 {"Photo.JPG", "\xFF\xD8\xFF\xE0", true},
                 {"song.mp3", "ID3\3", true},
                 {"letter.docx", "PK\3\4", true},
                 {"letter.txt", "#!/bin/sh", false},
                 {"letter.txt", "<html><script>", false},
                 {"photo.jpg", "\177ELF\2\1\1", false},
                 {"tree", "[Desktop Entry]\nExec=x", false},
                 {"letter.docm", "PK\3\4", false},
                 {"list.xlsm", "PK\3\4", false},
                 {"Setup.EXE", "", false},
                 {"tree.desktop", "", false},
                 {"tool.jar", "PK\3\4", false},
                 {"page.html", "", false},
                 {"drawing.svg", "", false},
                 {"link.url", "", false},
                 {"page.hta", "", false},
                 {"job.wsf", "", false},
                 {"keys.reg", "", false},
                 {"book.chm", "", false},
                 {"no type at all", "\1\2\3", false}};
    for (const auto& c : cases)
        EXPECT_EQ(FileType_IsHarmless(c.name, c.begins), c.harmless) << c.name << c.begins;
}

TEST(Objects, AWorkCopyGoesOnlyWhenNothingIsLostWithIt) {
    WorkCopy_CleanUp();
    const auto leave = [](const std::string& saved, bool taken) {
        WorkCopy copy("letter.txt");
        copy.Write("Dear Anna");
        std::ofstream(copy.path()) << saved;
        if (taken) copy.MarkTaken(saved);
        return copy.path();
    };
    EXPECT_FALSE(File_Exists(leave("Dear Anna", false)));
    EXPECT_FALSE(File_Exists(leave("Dear Otto", true)));
    const std::string changed = leave("Dear Otto", false);
    EXPECT_EQ(WorkCopy_CleanUp(), std::vector{changed});
    EXPECT_TRUE(WorkCopy_CleanUp().empty());
    EXPECT_EQ(File_ReadAll(changed), "Dear Otto");
    std::filesystem::remove_all(File_Split(changed).folder);
}

TEST_F(PictureTest, OtherProgramsNeverGetWhatWasCroppedAway) {
    StoredPicture picture = Pic_New(PictureFile::FromPixels(Speckled({40, 30})));
    ASSERT_TRUE(Ole_CopyToClipboard(*file, Add(*Pic_MakeContent(picture))));
    EXPECT_EQ(Clipboard_GetTransfer().Bytes("image/png"), *picture.file.bytes());
    picture.edit.Crop({5, 5, 25, 15}, picture.size());
    ASSERT_TRUE(Ole_CopyToClipboard(*file, Add(*Pic_MakeContent(picture))));
    EXPECT_EQ(Clipboard_GetTransfer().Bytes("image/png"), "");
    EXPECT_EQ(PixelsOf(Clipboard_GetTransfer().Pixels()), PixelsOf(picture.Render()));
}

TEST_F(PictureTest, PasteSharesWithinTheFileAndRespectsTheRoom) {
    const RecordNo photo = Add(kRed);
    Ole_CopyToClipboard(*file, photo);
    std::vector<RecordNo> pasted;
    const auto paste = [&](int room) {
        Ole_Paste(*file, Clipboard_GetTransfer(),
                  {.room = room, .place = [&](const auto& made) { pasted.push_back(Own(made.at(0))); }});
    };
    MsgBox_SetAnswer([](const std::u16string&, unsigned) { return IDOK; });
    paste(0);
    MsgBox_SetAnswer(nullptr);
    EXPECT_TRUE(pasted.empty());
    paste(1);
    Reopen();
    paste(1);
    ASSERT_EQ(pasted.size(), 2u);
    EXPECT_EQ(Attch_GetObj(*file, pasted[0]), Attch_GetObj(*file, photo));
    EXPECT_NE(Attch_GetObj(*file, pasted[1]), Attch_GetObj(*file, photo));
    EXPECT_EQ(Shown(pasted[1]), kRed);
}
