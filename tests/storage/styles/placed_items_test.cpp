/*
 * Tests the lists of moved boxes and placed pictures that a style keeps as bytes among its values.
 * The fixture takes the ancestor tree's permanent style of a new file, and each test stores lists
 * there and reads them back, or looks at the raw bytes. Covered are the stored form, the greatest
 * length, damage with its repair, and the ownership of the pictures.
 */
#include "storage/styles/placed_items.h"

#include "storage/family_test.h"
#include "storage/objects/attachment.h"
#include "storage/styles/style.h"

namespace {

struct PlacedItemsTest : FamilyTest {
    static constexpr PlacedKind kind = PlacedKind::Ancestors;
    RecordNo style = Style_GetPermanent(*file, PermAncestorTree);
};

TEST_F(PlacedItemsTest, MovesAddUpAndHaveTheirStoredForm) {
    BoxDelta_MoveBox(*file, style, kind, {7, 2, 3, {1, -1}, {}});
    // The same box again, so there is still one record: the moves add up to 1 + 1 = 2 and -1 + 0 =
    // -1, stored as four bytes of 255, and the last pair is the one given here.
    BoxDelta_MoveBox(*file, style, kind, {7, 2, 3, {1, 0}, {5, 6}});
    // clang-format off
    EXPECT_EQ(Style_GetBytes(*file, style, Opt::MovedBoxes),
              (Bytes{'D', 'L', 2, 0, 0x49, 1, 0, 0, 1, 0,
                     7, 0, 0, 0,  2, 0, 0, 0,  3, 0,  2, 0, 0, 0,  255, 255, 255, 255,  5, 0, 0, 0,  6, 0, 0, 0}));
    // clang-format on
    EXPECT_TRUE(BoxDelta_LoadBoxes(*file, style, PlacedKind::Descendants).empty());
    EXPECT_EQ(BoxDelta_GetLayout(*file, style), kind);
    BoxDelta_Clear(*file, style);
    EXPECT_EQ(BoxDelta_GetLayout(*file, style), std::nullopt);
}

TEST_F(PlacedItemsTest, AFullListRefusesOneMoreAndStaysWhole) {
    std::vector<MovedBox> boxes;
    // Goes from the last box to the first, with 20 boxes to each first number: n = 21 gives {2, 1,
    // 20} and n = 20 gives {1, 20, 20}.
    for (std::uint32_t n = PlacedMostRecords; n > 0; --n)
        boxes.push_back({(n + 19) / 20, (n - 1) % 20 + 1, 20});
    BoxDelta_StoreBoxes(*file, style, kind, boxes);
    EXPECT_THROW(BoxDelta_MoveBox(*file, style, kind, {999}), ProgramError);
    boxes = BoxDelta_LoadBoxes(*file, style, kind);
    EXPECT_EQ(boxes.size(), PlacedMostRecords);
    // Asking for 0 finds occurrence 1, though it was pushed after the other 19.
    EXPECT_EQ(BoxDelta_FindBox(boxes, 63, 0)->occurrence, 1u);
    EXPECT_FALSE(BoxDelta_FindBox(boxes, 63, 21));
}

TEST_F(PlacedItemsTest, ADamagedListReadsAsNoneAndTheRepairDropsIt) {
    BoxDelta_MoveBox(*file, style, kind, {7});
    const Bytes whole = Style_GetBytes(*file, style, Opt::MovedBoxes);
    for (const std::size_t at : {std::size_t{0}, std::size_t{4}, PlacedCountAt}) {
        // Starts from the sound bytes again, because the repair of the round before has left the
        // style without a list.
        Bytes bytes = whole;
        ++bytes[at];
        Style_SetBytes(*file, style, Opt::MovedBoxes, bytes);
        EXPECT_TRUE(BoxDelta_LoadBoxes(*file, style, kind).empty());
        EXPECT_FALSE(Check_Run(*file).findings.empty());
        Check_RunFix(*file);
        EXPECT_EQ(Style_GetValue(*file, style, Opt::MovedBoxes), 0u);
    }
}

TEST_F(PlacedItemsTest, ThePicturesGoWithTheirList) {
    const RecordNo caption = Attch_Create(*file, 0);
    BoxDelta_StorePictures(*file, style, {{caption, 1}});
    const RecordNo copy = Style_CopyToFile(*file, style, *file);
    const RecordNo copied = BoxDelta_LoadPictures(*file, copy).at(0).attachment;
    EXPECT_TRUE(Style_Equal(*file, style, copy)) << "each has a picture of its own";
    std::vector<PlacedPicture> moved = BoxDelta_LoadPictures(*file, copy);
    moved[0].x = 5;
    BoxDelta_StorePictures(*file, copy, moved);
    EXPECT_FALSE(Style_Equal(*file, style, copy));
    // Clearing the list frees its attachment too, while the copy's lasts until the copy itself is
    // freed.
    BoxDelta_Clear(*file, style);
    EXPECT_FALSE(Attch_IsAttch(*file, caption));
    EXPECT_TRUE(Attch_IsAttch(*file, copied));
    Style_Free(*file, copy);
    EXPECT_FALSE(Attch_IsAttch(*file, copied));
}

}  // namespace
