#include "pictures/edit/picture_dialogs.h"

#include "driver/drive.h"
#include "pictures/edit/more_about_dialog.h"
#include "pictures/input/scrapbook_picker.h"
#include "pictures/picture_services.h"
#include "pictures/picture_test.h"
#include "viewkit/controls/small_controls.h"
#include "viewkit/fastfields/completion_edit.h"

TEST(PictureView, TheZoomThatFitsIsNeverZeroNorWraps) {
    EXPECT_EQ(ImgView_FitZoom({1000, 500}, {600, 600}, 0), 60);
    EXPECT_EQ(ImgView_FitZoom({1000, 500}, {600, 600}, IVS_FIT_HEIGHT), 120);
    EXPECT_EQ(ImgView_FitZoom({200000, 5}, {600, 600}, 0), 1);
    EXPECT_EQ(ImgView_FitZoom({1, 1}, {700, 700}, 0), 10000);
    EXPECT_EQ(ImgView_ZoomList(60), (std::vector{25, 50, 60, 75, 100, 200}));
    EXPECT_EQ(ImgView_ZoomList(50).size(), 5u);
}

struct MoreAboutTest : PictureTest {
    MoreAboutTest() { ViewControls_Register(), FastField_RegisterClasses(); }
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
    Attch_SetText(*file, photo, ATTCH_DESCRIPTION, u"Two\nlines ");
    EXPECT_EQ(Attch_GetText(*file, photo, ATTCH_DESCRIPTION), u"Two lines ");
    constexpr int first_for_trees = 4;
    Rec_SetAttch(*file, IndRef(anna), first_for_trees, other);
    EXPECT_EQ(Play(photo, "click OK"), 0u);
    EXPECT_EQ(Play(0, "click #203\nclick OK"), 0u);
    EXPECT_EQ(Play(photo, "click #203\nclick OK"), photo);
    EXPECT_EQ(Rec_GetAttch(*file, IndRef(anna), first_for_trees), photo);
    EXPECT_EQ(Caption(on_chart), u"The chart's own");
    Play(photo, "type Mølle 水車\nclick OK\nanswer Yes");
    EXPECT_EQ(Caption(on_chart), u"Mølle 水車");
    Play(photo, "type Mill\nclick OK\nanswer No");
    EXPECT_EQ((std::vector{Caption(photo), Caption(on_chart)}),
              (std::vector<std::u16string>{u"Mill", u"Mølle 水車"}));
    Attch_Delete(*file, on_chart);
}

TEST_F(PictureTest, AnUploadIsSmallAndLeavesNoFile) {
    std::string sent;
    Pic_Services().can_upload = [] { return true; };
    Pic_Services().describe_upload = [](Window, PictureUpload&) { return true; };
    Pic_Services().post_upload = [&](Window, const std::string& jpeg, const PictureUpload& upload) {
        sent = jpeg;
        EXPECT_EQ(PictureFile::FromPath(jpeg).info().size, (Size{600, 800}));
        EXPECT_EQ(upload.title, u"Untitled");
    };
    Pic_UploadScrapbookPicture(nullptr, *file, anna, Add(ContentOf(Plain({900, 1200}, kRed))));
    Pic_Services() = {};
    EXPECT_FALSE(sent.empty() || File_Exists(sent));
}
