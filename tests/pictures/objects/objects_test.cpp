/*
 * Checks what embedded objects do on their way out of the family file and back: which may open
 * without a question, when a work copy on disk may go, how sharply drawings and pages are drawn,
 * and what the clipboard hands over. The first two tests need no family file; the others put their
 * objects into that of PictureTest with Add. Copying fills the clipboard's transfer, which is then
 * either looked at directly or given to Ole_Paste.
 */
#include "pictures/objects/object_clipboard.h"
#include "pictures/objects/work_copy.h"
#include "pictures/picture_test.h"
#include "pictures/store/embedded_file.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/services/file_types.h"

// Name and first bytes must both be harmless. "letter.txt" passes with "Dear Anna" but not with
// "#!/bin/sh", and letter.docx and letter.docm differ by their ending alone. What can't be
// recognized counts as not harmless.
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
    // Clears what earlier runs have left, or it would turn up in the list that is compared below.
    WorkCopy_CleanUp();
    // The work copy is destroyed on return, and only its path comes back, so the callers see what
    // the destructor has left on disk.
    const auto leave = [](const std::string& saved, bool taken) {
        WorkCopy copy("letter.txt");
        copy.Write("Dear Anna");
        // Writes past the WorkCopy, as another program would. The stream closes at the end of the
        // statement, so the text is on disk before MarkTaken.
        std::ofstream(copy.path()) << saved;
        if (taken) copy.MarkTaken(saved);
        return copy.path();
    };
    // Unchanged text may go, and so may a change that was taken. Only the change that nobody took
    // stays.
    EXPECT_FALSE(File_Exists(leave("Dear Anna", false)));
    EXPECT_FALSE(File_Exists(leave("Dear Otto", true)));
    const std::string changed = leave("Dear Otto", false);
    EXPECT_EQ(WorkCopy_CleanUp(), std::vector{changed});
    // The copy is reported once only, but its file stays, so the test has to remove the folder
    // itself.
    EXPECT_TRUE(WorkCopy_CleanUp().empty());
    EXPECT_EQ(File_ReadAll(changed), "Dear Otto");
    std::filesystem::remove_all(File_Split(changed).folder);
}

// On paper a preview would show its pixels.
TEST_F(PictureTest, DrawingsAndPagesAreSharpHoweverLargeTheyAreDrawn) {
    std::string drawing = "<svg xmlns='http://www.w3.org/2000/svg' width='640' height='640'>", marks;
    // Sixteen bars of 20 units with gaps of 20, from 20 to 640, so half of each row is black. The
    // PDF gets the same bars as filled rectangles.
    for (int x = 20; x < 640; x += 40) {
        drawing += "<rect x='" + std::to_string(x) + "' width='20' height='640'/>";
        marks += std::to_string(x) + " 0 20 640 re f\n";
    }
    const std::string page =
        "%PDF-1.4\n1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj\n2 0 obj<</Type/Pages/Kids[3 0 R]/Count "
        "1>>endobj\n"
        "3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 640 640]/Contents 4 0 R>>endobj\n4 0 obj<</Length " +
        std::to_string(marks.size()) + ">>stream\n" + marks +
        "endstream endobj\ntrailer<</Root 1 0 R>>\n%%EOF\n";
    const std::pair<std::string, std::string> files[] = {{"plan.svg", drawing + "</svg>"},
                                                         {"plan.pdf", page}};
    // 2048 / 640 is 3.2, so a bar becomes 64 pixels wide and sixteen of them 1024, which is side /
    // 2. They have 32 edges, hence the limit for grey. An enlarged preview would blur over many
    // more pixels.
    constexpr int side = 2048;
    for (const auto& [name, bytes] : files) {
        const RecordNo object = Add(Obj_MakeContent({name, Obj_Share(bytes)}));
        const PicImage drawn = Image_Draw({side, side}, [&](Device device) {
            Obj_Draw(Gfx_BeginRender(device, device, true, 0), *file, object, {0, 0, side, side}, 0);
        });
        int black = 0, grey = 0;
        for (int x = 0; x < side; ++x) {
            const unsigned red = Image_GetPixel(drawn, {x, side / 2}) & 0xFF;
            black += red < 30;
            grey += red >= 30 && red <= 225;
        }
        EXPECT_NEAR(black, side / 2, 40) << name;
        EXPECT_LE(grey, 32) << name << ": at most a pixel at each edge";
    }
}

TEST_F(PictureTest, OtherProgramsNeverGetWhatWasCroppedAway) {
    StoredPicture picture = Pic_New(PictureFile::FromPixels(Speckled({40, 30})));
    ASSERT_TRUE(Ole_CopyToClipboard(*file, Add(*Pic_MakeContent(picture))));
    // Uncropped, the stored bytes are handed on as they are.
    EXPECT_EQ(Clipboard_GetTransfer().Bytes("image/png"), *picture.file.bytes());
    picture.edit.Crop({5, 5, 25, 15}, picture.size());
    ASSERT_TRUE(Ole_CopyToClipboard(*file, Add(*Pic_MakeContent(picture))));
    // A crop is kept as an edit beside the full picture, so the stored bytes would give away the
    // rest. Only the rendered pixels are offered.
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
    // Answers any message with OK while there is no room, so that the test doesn't wait for a
    // user.
    MsgBox_SetAnswer([](const std::u16string&, unsigned) { return IDOK; });
    paste(0);
    MsgBox_SetAnswer(nullptr);
    EXPECT_TRUE(pasted.empty());
    paste(1);
    // The first paste shares the photo's object. After the file is opened anew, the same transfer
    // counts as foreign, and the second paste gets an object of its own.
    Reopen();
    paste(1);
    ASSERT_EQ(pasted.size(), 2u);
    EXPECT_EQ(Attch_GetObj(*file, pasted[0]), Attch_GetObj(*file, photo));
    EXPECT_NE(Attch_GetObj(*file, pasted[1]), Attch_GetObj(*file, photo));
    EXPECT_EQ(Shown(pasted[1]), kRed);
}
