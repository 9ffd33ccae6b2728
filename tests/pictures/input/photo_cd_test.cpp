// The slides of a Photo CD, by keys, clicks and the scroll bar.

#include "pictures/input/photo_cd.h"

#include "pictures/input/photo_cd_slides_control.h"
#include "pictures/picture_test.h"
#include "platform/ui/controls/controls.h"
#include "texts/labels.h"
#include "viewkit/box_view.h"

namespace {

class PhotoCdSlides : public testing::Test {
  protected:
    // kSlides is the control's number, which comes back in main.commands.
    static constexpr int kSlides = 1, kSide = 100;

    PhotoCdSlides() {
        PhotoCd_RegisterClass();
        slides = Window_CreateEx(0, Label(Name::Class), u"", WS_CHILD | WS_VISIBLE | WS_VSCROLL, 0, 0,
                                 4 * kSide, 2 * kSide, main.owner.main_window, kSlides);
        PhotoCd disc;
        // The gap makes number and place differ: the second row is 5, 6, 8, 9.
        for (int number = 1; number <= 21; ++number)
            if (number != 7) disc.pictures[number] = "";  // 20 of them, in 5 rows
        PhotoCdSlides_Show(slides, disc, 1);
    }
    int Number() const { return PhotoCdSlides_GetNumber(slides); }
    int Press(int key) {
        Window_SendMessage(slides, WM_KEYDOWN, key);
        return Number();
    }
    int Scroll(int code, int thumb = 0) {
        Window_SendMessage(slides, WM_VSCROLL, MakeLong(code, thumb));
        return Number();
    }
    int Click(int column, int row, unsigned message = WM_LBUTTONDOWN) {
        const Rect client = Window_ClientRect(slides);
        // Aims at the middle of a cell: column 2, counted from 0, is five eighths across. The
        // client area is used because the scroll bar takes some width.
        Window_SendMessage(slides, message, 0,
                           MakeLong(client.right * (2 * column + 1) / 8, client.bottom * (2 * row + 1) / 4));
        return Number();
    }

    MainWindow main;
    Window slides;
};

TEST_F(PhotoCdSlides, AreWalkedThroughByKeys) {
    // Home and End go to the first and last slide in sight, not on the disc: End from 3 gives 9. A
    // page is two rows, and eight places on from 17 is held at 21.
    const struct {
        int key, number;
    } steps[] = {{VK_LEFT, 1},   {VK_RIGHT, 2}, {VK_DOWN, 6},   {VK_RIGHT, 8},  {VK_UP, 3},   {VK_UP, 3},
                 {VK_END, 9},    {VK_HOME, 1},  {VK_NEXT, 10},  {VK_RIGHT, 11}, {VK_END, 17}, {VK_NEXT, 21},
                 {VK_RIGHT, 21}, {VK_DOWN, 21}, {VK_PRIOR, 13}, {VK_HOME, 5},   {VK_PRIOR, 1}};
    for (int step = 0; const auto& [key, number] : steps) EXPECT_EQ(Press(key), number) << "step " << ++step;
}

TEST_F(PhotoCdSlides, AreClickedWhereTheyAreSeen) {
    EXPECT_EQ(Click(2, 1), 8);
    EXPECT_EQ(Scroll(SB_LINEDOWN), 8);
    EXPECT_EQ(Scroll(SB_LINEDOWN), 12) << "the selection stays in sight";
    EXPECT_EQ(Click(0, 0), 10);
    // Rows count from 0, so row 3 puts 14 to 17 at the top, and the selection keeps its column.
    EXPECT_EQ(Scroll(SB_THUMBPOSITION, 3), 14);
    // A page up moves the selection by two rows, from 14 to 5.
    EXPECT_EQ(Scroll(SB_PAGEUP), 5);
    PhotoCdSlides_Select(slides, 7);  // which there isn't
    EXPECT_EQ(Number(), 8);
    PhotoCdSlides_Select(slides, 21);
    EXPECT_EQ(Number(), 21);
    // Selecting 21 has scrolled the last two rows into view.
    EXPECT_EQ(Click(0, 0), 14);
    // Cleared so that only what the double click sends is compared.
    main.commands.clear();
    EXPECT_EQ(Click(1, 1, WM_LBUTTONDBLCLK), 19);
    EXPECT_EQ(main.commands, std::vector{kSlides});
}

}  // namespace
