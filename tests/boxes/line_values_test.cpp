#include "boxes/boxes_test.h"
#include "boxes/label_boxes.h"
#include "model/people/attachment_list.h"

namespace {

struct LineValuesTest : BoxesTest {
    // All sub-lines of line 1.
    std::string Text(const BoxContent& content, int level = 0) {
        std::string text;
        for (LinePart part{.level = level};; ++part.sub_line) {
            const LineValue value = Box_LineText(view, 1, content, part);
            text += ToUtf8(value.text);
            if (!value.more) return text;
            text += "|";
        }
    }
};

TEST_F(LineValuesTest, ALineSaysWhatItsOptionsAskFor) {
    Ind_SetName(family(), john, IND_AKA, Name_SetText(u"Jack"));
    Ind_SetRefNum(family(), john, u"R7");
    Ind_SetFactLine(family(), john, IND_LINE_0, u"Salem");
    Ind_SetFactLine(family(), mary, IND_LINE_0, u"Boston");
    const BoxContent he{john, marriage}, she{mary, marriage};
    const StyleKey dates = Opt::DateFlags | 1, names = Opt::NameFormat | 1;
    const struct {
        FIELDCODE code;
        Settings settings;
        BoxContent content;
        const char* text;
    } cases[] = {
        {IND_DATE_0, {{dates, 0x01}}, he, "September 12, 1850"},
        {IND_DATE_0, {{dates, 0x302}}, he, "b. September 12, 1850 in Salem"},
        {IND_DATE_0, {{dates, 0x302}}, she, "b. in Boston"},
        {IND_DATE_0, {{dates, 0x90}}, he, "Born: Salem"},
        {IND_DATE_0, {{dates, 0xC4}}, he, "Born: September 12, 1850|Salem|"},
        {IND_DATE_0, {{dates, 0xC4}}, {child}, ""},
        {IND_DATE_0, {{dates, 0x82}, {Opt::EmptyLabels | 1, 1}}, {child}, "Born:"},
        {IND_DATE_0, {{dates, 0x3A0}}, he, "1850 - Abt 1920"},
        {IND_DATE_0, {{dates, 0x320}}, she, ""},
        {MRG_DATE_0, {{dates, 0x120}}, he, "m. 1875 -"},
        {MRG_DATE_0, {{dates, 0x302}}, he, "m. 1875"},
        {MRG_DATE_0, {{dates, 0x302}, {Opt::EmptyLabels | 1, 1}}, {john, marriage, true}, ""},
        {IND_NAME, {{names, 34}}, he, "John Paul|Smith"},
        {IND_NAME, {{Opt::UseAka | 1, 1}, {Opt::AkaPlace | 1, 1}}, he, "John Paul \"Jack\" Smith"},
        {IND_NAME, {{Opt::UseAka | 1, 1}}, she, "Mary Jones"},
        {IND_NAME,
         {{Opt::ReferenceNumber | 1, 1}},
         {.individual = john, .printed_number = 3},
         "[3] R7 John Paul Smith"},
        {IND_NAME, {}, {.unknown_name = true}, "(no name)"},
        {IND_NAME, {}, {.individual = child, .unknown_name = true}, "(no name)"},
        {IND_SPOUSE, {}, he, "Mary Jones"},
        {IND_SPOUSE, {}, she, ""},  // she isn't the root
        {IND_FATHER, {{Opt::Label | 1, 1}}, {child}, "Father: John Paul Smith"},
        {IND_FATHER, {}, {child, 0, true}, ""},
        {IND_PARENTAGES_1, {}, {child}, "Natural Father, Natural Mother"},
        // The mother's father's mother of number 5.
        {RPT_STANDARDNUM, {{Opt::FirstNumber | 1, 5}}, {.ancestor_number = BigNum{"13"}}, "45"},
        {RPT_STANDARDNUM,
         {},
         {.ancestor_number = BigNum{"1180591620717411303425"}},
         "1180591620717411303425"},
    };
    for (const auto& test : cases) {
        SetLines({test.code}, test.settings);
        EXPECT_EQ(Text(test.content), test.text) << "case " << &test - cases;
    }
}

TEST_F(LineValuesTest, PlaceAndDateGetShorterByTurnsAndComeToAnEnd) {
    SetLines({IND_DATE_0}, {{Opt::DateFlags | 1, 0x302}});
    EXPECT_EQ(Text({john}, 1), "b. September 12, 1850 in Springfield, Sangamon Co., IL, USA");
    EXPECT_FALSE(Box_LineText(view, 1, {john}, {.level = 4}).last_form);
    EXPECT_TRUE(Box_LineText(view, 1, {john}, {.level = 5}).last_form);
    EXPECT_EQ(Text({john}, 5), "b. Sep 12, 1850 in IL, USA");
}

TEST_F(LineValuesTest, DeadOrMarriedWithoutADateHasNoSecondCaption) {
    Ind_SetFactDate(family(), mary, IND_DATE_1, DateFromString(nullptr, u"dead").date);
    Mrg_SetFactDate(family(), marriage, MRG_DATE_0, DateFromString(nullptr, u"married").date);
    SetLines({IND_DATE_1}, {{Opt::DateFlags | 1, 0x302}});
    EXPECT_EQ(Text({mary}), "Dead");
    SetLines({MRG_DATE_0}, {{Opt::DateFlags | 1, 0x302}});
    EXPECT_EQ(Text({john, marriage}), "Married");
}

TEST_F(LineValuesTest, APictureIsChosenByPlaceOrCategoryOrStandsIn) {
    const RecordNo preferred = Picture({}), wedding = Picture({}), stand_in = Picture({});
    Attch_SetText(family(), wedding, ATTCH_CATEGORY, u"Wedding");
    Rec_SetAttchs(family(), IndRef(john), {0, 0, 0, preferred, 0, 0, 0, 0, 0, preferred, wedding});
    SetLines({IND_PHOTO_OBJ}, {{Opt::PictureMissing | 1, 5}, {Opt::MissingPicture | 1, stand_in}});
    EXPECT_EQ(Box_GetPicture(view, 1, {john}), preferred);
    EXPECT_EQ(Box_GetPicture(view, 1, {mary}), stand_in);
    for (const auto& [category, picture] :
         {std::pair(u"WEDDING", wedding), {u"", preferred}, {u"Army", stand_in}}) {
        Style_SetString(family(), view.style, Opt::PictureCategory | 1, category);
        Set({{Opt::PictureChoice | 1, 3}});
        EXPECT_EQ(Box_GetPicture(view, 1, {john}), picture);
    }
}

TEST_F(LineValuesTest, AMapLabelNamesTheCoupleBeforeTheFact) {
    Mrg_SetFactLine(family(), marriage, MRG_LINE_0, u"Salem, Oregon");
    SetLines({MRG_DATE_0, IND_NAME}, {{Opt::DateFlags | 1, 0x302}});
    BoxShape shape = Box_InitMapShape(view);
    const auto town = [](std::u16string_view place) {
        return std::u16string(place.substr(0, place.find(u',')));
    };
    EXPECT_TRUE(Box_LayoutLabel(view, Gfx_BeginRender(view), shape, 20000,
                                {.code = MRG_DATE_0, .marriage = marriage, .trim_place = town}));
    EXPECT_EQ(Lines(), "John Paul Smith and Mary Jones m. 1875 in Salem|");
    EXPECT_LT(shape.width, 20000);

    // A place that the heading names already still leaves the kind of fact.
    Mrg_SetFactDate(family(), marriage, MRG_DATE_0, {});
    SetLines({MRG_DATE_0, IND_NAME}, {{Opt::DateFlags | 1, 0x82}});
    const auto nothing = [](std::u16string_view) { return std::u16string(); };
    Box_LayoutLabel(view, Gfx_BeginRender(view), shape, 20000,
                    {.code = MRG_DATE_0, .marriage = marriage, .trim_place = nothing});
    EXPECT_EQ(Lines(), "John Paul Smith and Mary Jones Married|");
}

}  // namespace
