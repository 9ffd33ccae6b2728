/*
 * Tests the permanent styles that a family file must have: the values they start with, how those
 * of older formats are filled in, and how lost or damaged ones are made anew when the file is
 * opened. It also tests that copies of a style own their groups, pictures and texts, and that a
 * lent slot gets its own style back. Several tests do their damage first and then call Reopen,
 * since the opening does the repair.
 */
#include "storage/styles/style_defaults.h"

#include "storage/family_test.h"
#include "storage/objects/attachment.h"
#include "storage/objects/object_store.h"
#include "storage/records/chain.h"
#include "storage/records/ind_record.h"
#include "storage/styles/placed_items.h"

namespace {

struct StyleDefaultsTest : FamilyTest {
    // Answers as a reader of the style would see it, so a value that the style lacks comes from
    // its parents.
    std::uint32_t Value(int permanent, StyleKey key) const {
        return Style_GetValue(*file, Style_GetPermanent(*file, permanent), key);
    }
};

TEST_F(StyleDefaultsTest, ANewFileHasEveryPermanentStyle) {
    for (int n = 0; n < PermanentStyleCount; ++n) {
        SCOPED_TRACE(Style_PermanentName(n));
        EXPECT_NE(Style_GetPermanent(*file, n), 0u);
        EXPECT_EQ(Value(n, Opt::Group), 1u) << "GLOBAL's value is seen through it";
    }
    const RecordNo tree = Style_GetPermanent(*file, PermAncestorTree);
    EXPECT_EQ(Style_EnumValues(*file, tree),
              (std::vector<std::uint32_t>{IND_NAME, IND_DATE_0, MRG_DATE_0, IND_DATE_1}));
    EXPECT_EQ(Style_GetFloat(*file, tree, Opt::BoxWidth), 2.5f);
    EXPECT_EQ(Style_GetFont(*file, tree, Opt::Font | SlotTitle).height, 14);
    EXPECT_EQ(Style_GetFont(*file, Style_GetPermanent(*file, PermMap), Opt::Font | 2034).face, u"Arial");
    EXPECT_EQ(Value(PermCalendar, Opt::Background), 0x9FC8FFu);
    EXPECT_EQ(Value(PermRegister, Opt::Background), StyleNoColor);
    // Values are unsigned 32-bit numbers, so a negative setting is compared in its wrapped form:
    // -4 is 0xFFFFFFFC.
    EXPECT_EQ(Value(PermGlobal, Opt::PrintQuality), static_cast<std::uint32_t>(-4));
    EXPECT_EQ(Style_GetBytes(*file, Style_GetPermanent(*file, PermScrapbook), Opt::ScrapCells).size(), 48u);
}

// Whatever an older file may need is in the table and makes sense.
TEST_F(StyleDefaultsTest, FillsFilesOfEveryFormat) {
    // The file already has its styles, so this looks only for an entry in the table that fails
    // when it's applied, whichever format the filling starts from.
    for (int version = 17; version <= 33; ++version) Style_SetDefaults(*file, version, false);
    Style_SetDefaults(*file, 33, true);
    EXPECT_EQ(Value(PermOutline, Opt::IndentCharacter), 46u);
}

TEST_F(StyleDefaultsTest, ReplacesDamagedStylesAndKeepsTheOthers) {
    const RecordNo list = Style_GetPermanent(*file, PermList),
                   tree = Style_GetPermanent(*file, PermAncestorTree);
    // Both get a value that isn't the default, so that afterwards 123 shows a style that was kept
    // and 100 one that was made anew.
    Style_SetValue(*file, tree, Opt::Zoom, 123);
    Style_SetValue(*file, list, Opt::Zoom, 123);
    const RecordNo lost = Style_GetPermanent(*file, PermNotes);
    // Three kinds of damage: this style is spoilt from its third word on, so the numbers of its
    // parent and of itself stay readable; GLOBAL is spoilt from its very start; and the slot for
    // notes names a record far out of reach.
    Chain_WriteAt(*file, list, 8, Bytes(300, 0xEE), 1024, IND_DATE_0, 0);
    Chain_WriteAt(*file, Style_GetGlobal(*file), 0, Bytes(40, 0xEE), 1024, IND_DATE_0, 0);
    Style_SetPermanent(*file, PermNotes, 3999999);
    Reopen();
    EXPECT_EQ(Value(PermAncestorTree, Opt::Zoom), 123u);
    EXPECT_EQ(Value(PermAncestorTree, Opt::Group), 1u) << "with GLOBAL lost, the new one takes its place";
    EXPECT_EQ(Value(PermList, Opt::Zoom), 100u);
    EXPECT_EQ(Style_EnumValues(*file, Style_GetPermanent(*file, PermList)).size(), 3u)
        << "complete, not only its first values";
    EXPECT_NE(Style_GetPermanent(*file, PermNotes), lost);
    EXPECT_EQ(Value(PermNotes, Opt::PageNumbers), 1u);
}

TEST_F(StyleDefaultsTest, OnlyFilesFromBeforeTheOutlineTreeGetTheirTitlesCentred) {
    constexpr StyleKey title = Opt::Alignment | SlotTitle;
    for (const int style : {PermCalendar, PermKinship}) {
        Style_SetValue(*file, Style_GetPermanent(*file, style), title, 0);
        // The outline style is there, so the title keeps its 0. In the second round this holds
        // only because the last call of the first round has filled the emptied outline slot again.
        Style_SetDefaults(*file, 22, false);
        EXPECT_EQ(Value(style, title), 0u);
        Style_SetPermanent(*file, PermOutline, 0);
        Style_SetDefaults(*file, 22, false);
        EXPECT_EQ(Value(style, title), 2u);
    }
}

TEST_F(StyleDefaultsTest, AFileOfFormat30GetsItsJournalFromTheNameSearch) {
    Style_SetValue(*file, Style_GetPermanent(*file, PermKinseekerReport), Opt::ShowDone, 5);
    Style_SetValue(*file, Style_GetPermanent(*file, PermGedcomExport), Opt::GedcomIndent, 5);
    // The journal's slot is emptied to make the file look like one of format 30. The filling then
    // has to move the 5 from the report to the new journal and put the report back to 1, but leave
    // the export style alone.
    Style_SetPermanent(*file, PermResearchJournal, 0);
    Style_SetDefaults(*file, 30, false);
    EXPECT_EQ(Value(PermResearchJournal, Opt::ShowDone), 5u);
    EXPECT_EQ(Value(PermKinseekerReport, Opt::ShowDone), 1u);
    EXPECT_EQ(Value(PermGedcomExport, Opt::GedcomIndent), 5u);
}

// A copy within the file and one into another file own all they show.
TEST_F(StyleDefaultsTest, CopiesOwnTheirPicturesTextsAndGroups) {
    const std::string other_path = File_TempFile("other.vkw");
    std::unique_ptr<FamilyFile> other = Db_Create(other_path);
    const RecordNo style = Style_Create(*file, Style_GetGlobal(*file));
    for (int i = 0; i < 3; ++i) Ind_TakeRecord(*file);
    // The copy into this file turns person n into 10 - n, so person 1 becomes 9 and that many must
    // exist here.
    for (int i = 0; i < 9; ++i) Ind_TakeRecord(*other);
    const GroupNo group = Group_CreateList(*file);
    Group_AddMember(*file, group, 1);
    Group_AddMember(*file, group, 3);
    const RecordNo picture = Attch_Create(*file, 0);
    Attch_SetType(*file, picture, AttchNote);
    Attch_SetObj(*file, picture, ObjStore_NewFileId(*file, ObjKind::Stream));
    Style_SetValue(*file, style, Opt::Group, group);
    // The same group under two keys: the copy in the other file must again have one group for
    // both, not two.
    Style_SetValue(*file, style, Opt::ChosenGroup, group);
    Style_SetValue(*file, style, Opt::Backdrop, picture);
    Style_SetString(*file, style, Opt::Title, u"Smiths");
    BoxDelta_StoreBoxes(*file, style, PlacedKind::Ancestors, {{1}, {2}, {3}});

    const RecordNo copy = Style_CopyToFile(*file, style, *file);
    EXPECT_TRUE(Style_Equal(*file, style, copy));
    EXPECT_NE(Style_GetValue(*file, copy, Opt::Group), group);
    EXPECT_NE(Style_GetValue(*file, copy, Opt::Backdrop), picture);
    // One more member in the copy's group makes the styles differ, so Style_Equal goes by what
    // groups hold and not by their numbers. The original must still have its two members after the
    // copy is freed.
    Group_AddMember(*file, Style_GetValue(*file, copy, Opt::Group), 2);
    EXPECT_FALSE(Style_Equal(*file, style, copy));
    Style_Free(*file, copy);
    EXPECT_EQ(Group_GetSize(*file, group), 2u);
    EXPECT_EQ(Style_GetString(*file, style, Opt::Title), u"Smiths");

    // Person 3 is mapped to 0, which means not copied. Of the group {1, 3} only 9 is left, and the
    // boxes of 1, 2 and 3 become those of 9 and 8, which are read back in ascending order.
    const RecordNo far =
        Style_CopyToFile(*file, style, *other, {[](RecordNo n) { return n == 3 ? 0 : 10 - n; }, {}});
    // Closed before the copy is looked at, so that nothing in it can still lean on the first file.
    Db_Close(file);
    const GroupNo far_group = Style_GetValue(*other, far, Opt::Group);
    EXPECT_EQ(Group_GetSize(*other, far_group), 1u);
    EXPECT_EQ(Group_GetMember(*other, far_group, 0).individual, 9u);
    EXPECT_EQ(Style_GetValue(*other, far, Opt::ChosenGroup), far_group);
    EXPECT_EQ(Style_GetString(*other, far, Opt::Title), u"Smiths");
    EXPECT_NE(Attch_GetObj(*other, Style_GetValue(*other, far, Opt::Backdrop)), 0u);
    EXPECT_EQ(BoxDelta_LoadBoxes(*other, far, PlacedKind::Ancestors), (std::vector<MovedBox>{{8}, {9}}))
        << "person 3 wasn't copied";
    Db_Close(other);
    File_Delete(other_path);
}

TEST_F(StyleDefaultsTest, ALentSlotIsGivenBackWhenTheFileIsOpened) {
    const RecordNo own = Style_GetPermanent(*file, PermAncestorTree);
    const RecordNo item = Style_CopyToFile(*file, own, *file),
                   snapshot = Style_CopyToFile(*file, item, *file);
    // Leaves the file as if it had been closed while the slot was lent: the slot holds the item,
    // and the note about the loan names the slot, the style that belongs there and the item's
    // snapshot.
    Style_SetPermanent(*file, PermAncestorTree, item);
    Style_SetLentSlot(*file, {PermAncestorTree, own, snapshot});
    Reopen();
    EXPECT_EQ(Style_GetPermanent(*file, PermAncestorTree), own);
    EXPECT_EQ(Style_GetLentSlot(*file).parked, 0u);
    // Opening the file has already given the slot back, so there is nothing left to restore.
    EXPECT_FALSE(Style_RestoreLentSlot(*file));
}

}  // namespace
