/*
 * Plays a user's keys and clicks into the dialogs for pictures, and checks both what comes back
 * and what is stored. The steps go to Drive_Play first, then a call opens the dialog and returns
 * once it is closed, and Drive_Finish ends the script. OK has to hand over or store the new
 * values; Cancel gives back the old ones or 0. Uploads go through replaceable functions in
 * Pic_Services, which one test fills and empties again.
 */
#include "pictures/edit/picture_dialogs.h"

#include "driver/drive.h"
#include "pictures/edit/compression_dialog.h"
#include "pictures/edit/more_about_dialog.h"
#include "pictures/edit/object_verbs.h"
#include "pictures/input/scrapbook_picker.h"
#include "pictures/picture_services.h"
#include "pictures/picture_test.h"
#include "pictures/store/embedded_file.h"
#include "viewkit/controls/small_controls.h"
#include "viewkit/fastfields/completion_edit.h"

// Zoom is in percent: 600 of 1000 pixels gives 60. The very wide picture would get 0.3 and is
// raised to 1; one pixel in 700 would get 70000 and is held at 10000. The list takes in a zoom of
// 60 between its fixed steps, but doesn't repeat 50, which is one of them.
TEST(PictureView, TheZoomThatFitsIsNeverZeroNorWraps) {
    EXPECT_EQ(ImgView_FitZoom({1000, 500}, {600, 600}, 0), 60);
    EXPECT_EQ(ImgView_FitZoom({1000, 500}, {600, 600}, IVS_FIT_HEIGHT), 120);
    EXPECT_EQ(ImgView_FitZoom({200000, 5}, {600, 600}, 0), 1);
    EXPECT_EQ(ImgView_FitZoom({1, 1}, {700, 700}, 0), 10000);
    EXPECT_EQ(ImgView_ZoomList(60), (std::vector{25, 50, 60, 75, 100, 200}));
    EXPECT_EQ(ImgView_ZoomList(50).size(), 5u);
}

struct PictureDialogs : PictureTest {
    PictureDialogs() { ViewControls_Register(); }
};

TEST_F(PictureDialogs, EachToolDoesWhatItsButtonSays) {
    constexpr int left = 1103, right = 1104, over = 1105, mirror = 1106, flip = 1108;
    const PictureFile photo = PictureFile::FromPixels(Speckled({60, 40}));
    // Quarter turns go clockwise, so left is three of them, and an odd number swaps width and
    // height. Flip is stored as mirroring plus a half turn.
    const struct {
        int tool;
        bool mirrored;
        int quarter_turns;
        const char* size;
    } cases[] = {{left, false, 3, "40 x 60 pixels"},
                 {right, false, 1, "40 x 60 pixels"},
                 {over, false, 2, "60 x 40 pixels"},
                 {mirror, true, 0, "60 x 40 pixels"},
                 {flip, true, 2, "60 x 40 pixels"}};
    for (const auto& [tool, mirrored, quarter_turns, size] : cases)
        for (const bool keeps : {true, false}) {
            // A new picture for each round, or the edits of earlier rounds would still be in it.
            StoredPicture picture = Pic_New(photo);
            Drive_Play("click #" + std::to_string(tool) + "\nexpect #1109 = " + size + "\nanswer " +
                       (keeps ? "OK" : "Cancel"));
            EXPECT_EQ(PicEdit_Edit(nullptr, picture), keeps);
            Drive_Finish();
            EXPECT_EQ(picture.edit, keeps
                                        ? (PictureEdit{.mirrored = mirrored, .quarter_turns = quarter_turns})
                                        : PictureEdit{})
                << tool;
        }
}

TEST_F(PictureDialogs, TheContrastIsWhatTheBarShowsUnlessTheUserCancels) {
    const auto play = [&](const std::string& steps) {
        Drive_Play(steps);
        // The bar moves by 1 with each key: 30 to the right of -10 is 20. After five to the left,
        // Cancel still gives back the -10 that was passed in.
        const int contrast = PicContrast_Run(nullptr, Plain({20, 20}, kGrey), -10);
        Drive_Finish();
        return contrast;
    };
    EXPECT_EQ(play("expect #1000 = -10\nkey Right 30\nexpect #1000 = 20\nclick OK"), 20);
    EXPECT_EQ(play("key Left 5\nclick Cancel"), -10);
}

TEST_F(PictureDialogs, ContrastIsForAllWhoShareAPictureAndUndoTakesItBack) {
    // Two attachments of one picture: the contrast belongs to the picture, so both show 7, and one
    // undo takes both back to 0.
    const RecordNo first = Add(kGrey), second = Own(Attch_Duplicate(*file, first, 0));
    Drive_Play("key Right 7\nclick OK");
    EXPECT_TRUE(Obj_DoVerb(*file, first, nullptr, VerbContrast));
    Drive_Finish();
    EXPECT_EQ(std::pair(Obj_GetContrast(*file, first), Obj_GetContrast(*file, second)), std::pair(7, 7));
    Undo_Toggle(*file);
    EXPECT_EQ(std::pair(Obj_GetContrast(*file, first), Obj_GetContrast(*file, second)), std::pair(0, 0));
}

// Those without a caption are named by the marriage that they belong to, and by their place there.
TEST_F(PictureDialogs, APictureIsChosenFromTheScrapbooksOfAPersonAndHerMarriages) {
    FastField_RegisterClasses();
    Ind_SetName(*file, anna, IND_NAME, Name_SetText(u"Anna Berg"));
    const auto marry = [&](int kind) {
        const RecordNo marriage = Rec_NewMrg(*file),
                       picture = Obj_StoreContent(*file, 0, ContentOf(Plain({60, 40}, kRed)));
        Rec_AddMarriage(*file, Rec_NewInd(*file, SexMale), marriage, true);
        Rec_AddMarriage(*file, anna, marriage, false);
        Mrg_SetKind(*file, marriage, kind);
        Attch_SetMrgOwner(*file, picture, marriage);
        // Placed just after the fixed positions, the picture becomes number 1 of its marriage, as
        // the list will name it.
        Rec_SetAttch(*file, MrgRef(marriage), AttchFixedPositions + 1, picture);
        return picture;
    };
    Own(Obj_NewCaptionedAttch(*file, u"Only a caption"));
    Add(kGrey);
    Attch_SetText(*file, Add(kBlue), ATTCH_CAPTION, u"At sea");
    const auto choose = [&](const std::string& steps) {
        // The first OK answers a dialog that comes before the picker; the steps are for the
        // picker.
        Drive_Play("click OK\n" + steps);
        const ScrapbookChoice choice = Pic_InsertScrapbookPicture(*file, nullptr, {.individual = anna});
        Drive_Finish();
        return choice.attachment;
    };
    const RecordNo first = marry(MarriageMarried);
    EXPECT_EQ(choose("looks scrapbook_picker\nchoose #206 \"Marriage, picture 1\"\nclick OK"), first);
    const RecordNo second = marry(MarriagePartners);
    // The list has grown by the second marriage, whose picture is now the last row, so End finds
    // it.
    EXPECT_EQ(choose("looks scrapbook_picker_marriages\nkey End\nclick OK"), second);
    EXPECT_EQ(choose("key End\nanswer Cancel"), 0u);
}

TEST_F(PictureDialogs, CompressionTellsWhatAPictureWillTake) {
    const auto play = [&](const std::string& steps, CompressionChoice choice, auto run) {
        Drive_Play(steps);
        run(choice);
        Drive_Finish();
        return std::pair(choice.setting, choice.resolution);
    };
    const auto for_file = [&](CompressionChoice& choice) {
        PicCompress_RunForFile(nullptr, *file, choice, {600, 400}, 500'000);
    };
    // At three bytes a pixel, 600 x 400 takes 720,000 bytes: setting 1 divides that by 4, and 28 :
    // 1 gives 25,714, which is 25.1 KB and shown as 26. The choice that keeps the original shows
    // the 500,000 passed in.
    EXPECT_EQ(play(R"steps(
expect "about 180,000 bytes (176 KB)"
click "28 : 1"
expect "about 25,714 bytes (26 KB)"
click "1 : 1, keeps the original"
expect "about 500,000 bytes"
click "10 : 1"
click OK)steps",
                   {.setting = 1, .resolution = 2}, for_file),
              std::pair(3, 2));
    const auto for_disc = [&](CompressionChoice& choice) {
        PicCompress_RunForPhotoCd(nullptr, *file, choice, 3);
    };
    // 256 x 384 at three bytes a pixel, divided by 8, is 36,864; 128 x 192 is a quarter of that.
    // The 3 passed above is the highest resolution to be had, so the one after it is grey.
    EXPECT_EQ(play(R"steps(
expect "about 36,864 bytes"
grey "1024 x 1536"
click "128 x 192"
expect "about 9,216 bytes"
click "512 x 768"
click OK)steps",
                   {.setting = 2, .resolution = 2}, for_disc),
              std::pair(2, 3));
    EXPECT_EQ(play("click \"24 : 1\"\nclick Cancel", {.setting = 4, .resolution = 5}, for_file),
              std::pair(4, 5));
}

struct MoreAboutTest : PictureTest {
    MoreAboutTest() { ViewControls_Register(), FastField_RegisterClasses(); }
    // Gives the changed attachment, or 0 when nothing was written.
    RecordNo Play(RecordNo attachment, const std::string& steps) {
        Drive_Play(steps);
        const RecordNo changed = Scrap_RunInfoDialog(*file, attachment, nullptr, IndRef(anna), false);
        Drive_Finish();
        return changed;
    }
    std::u16string Caption(RecordNo attachment) { return Attch_GetText(*file, attachment, ATTCH_CAPTION); }
};

TEST_F(MoreAboutTest, OnlyWhatTheUserChangedIsWritten) {
    const RecordNo photo = Add(kRed), on_chart = Attch_Duplicate(*file, photo, 0), other = Add(kBlue);
    Attch_SetFlag(*file, on_chart, ATTCH_STYLE_OWNER, true);
    Attch_SetText(*file, on_chart, ATTCH_CAPTION, u"The chart's own");
    // Line breaks are stored as spaces. The space at the end must not make a plain OK count as a
    // change.
    Attch_SetText(*file, photo, ATTCH_DESCRIPTION, u"Two\nlines ");
    EXPECT_EQ(Attch_GetText(*file, photo, ATTCH_DESCRIPTION), u"Two lines ");
    constexpr int first_for_trees = 4;
    Rec_SetAttch(*file, IndRef(anna), first_for_trees, other);
    EXPECT_EQ(Play(photo, "click OK"), 0u);
    // Without an attachment there is nothing to put in the place, so the box has no effect; with
    // the photo, it takes the place over from other.
    EXPECT_EQ(Play(0, "click #203\nclick OK"), 0u);
    EXPECT_EQ(Play(photo, "click #203\nclick OK"), photo);
    EXPECT_EQ(Rec_GetAttch(*file, IndRef(anna), first_for_trees), photo);
    EXPECT_EQ(Caption(on_chart), u"The chart's own");
    // The question is whether others with the same picture get the new caption too: Yes rewrites
    // the one on_chart has, No leaves it.
    Play(photo, "type Mølle 水車\nclick OK\nanswer Yes");
    EXPECT_EQ(Caption(on_chart), u"Mølle 水車");
    Play(photo, "type Mill\nclick OK\nanswer No");
    EXPECT_EQ((std::vector{Caption(photo), Caption(on_chart)}),
              (std::vector<std::u16string>{u"Mill", u"Mølle 水車"}));
    Attch_Delete(*file, on_chart);
}

TEST_F(MoreAboutTest, AllThatIsTypedIsThereTheNextTime) {
    const RecordNo photo = Add(kRed);
    // The box starts ticked, so the click leaves the picture out, and the stored flag says the
    // reverse of the box.
    EXPECT_EQ(Play(photo, R"(
type The mill
key Tab
type Places
key Tab
type 3 May 1921
key Tab
type Taken by Otto
click "Include in show"
click OK)"),
              photo);
    // The date is shown from its stored form and not as it was typed.
    EXPECT_EQ(Play(photo, R"(
expect #101 = The mill
expect #102 = Places
expect #103 = May 3, 1921
expect #104 = Taken by Otto
click Cancel)"),
              0u);
    EXPECT_EQ(Attch_GetDate(*file, photo), DateSet(1921, 5, 3, DatePlain));
    EXPECT_TRUE(Attch_GetFlag(*file, photo, ATTCH_NOT_IN_SHOW));
}

TEST_F(PictureTest, AnUploadIsSmallAndLeavesNoFile) {
    std::string sent;
    // These functions outlive the test and the last one refers to its local variable, so they have
    // to be emptied again below.
    Pic_Services().can_upload = [] { return true; };
    Pic_Services().describe_upload = [](Window, PictureUpload&) { return true; };
    Pic_Services().post_upload = [&](Window, const std::string& jpeg, const PictureUpload& upload) {
        sent = jpeg;
        // 900 x 1200 shrinks by a third to 600 x 800. The file is gone after the upload, so it has
        // to be looked at here.
        EXPECT_EQ(PictureFile::FromPath(jpeg).info().size, (Size{600, 800}));
        EXPECT_EQ(upload.title, u"Untitled");
    };
    Pic_UploadScrapbookPicture(nullptr, *file, anna, Add(ContentOf(Plain({900, 1200}, kRed))));
    Pic_Services() = {};
    EXPECT_FALSE(sent.empty() || File_Exists(sent));
}

TEST_F(PictureTest, OnlyPicturesAreUploaded) {
    // A text file makes an attachment but no picture; the script expects two boxes in this order.
    const RecordNo letter = Add(Obj_MakeContent({"letter.txt", Obj_Share("Dear Anna")}));
    Drive_Play("expect \"Only pictures\"\nanswer OK\nexpect \"Nobody\"\nanswer OK");
    Pic_UploadScrapbookPicture(nullptr, *file, anna, letter);
    Drive_Finish();
}
