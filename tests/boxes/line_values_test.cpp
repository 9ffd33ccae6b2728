#include "boxes/boxes_test.h"
#include "boxes/label_boxes.h"
#include "model/every_field.h"
#include "model/fields/fields.h"
#include "model/people/attachment_list.h"
#include "model/sources/citations.h"
#include "support/kept_text.h"

namespace {

struct LineValuesTest : BoxesTest {
    // All sub-lines of line 1.
    std::string Text(const BoxContent& content, int level = 0) {
        std::string text;
        // Asks for one sub-line after another until a value says that no more follow. The bar is
        // added only between them, so a result that ends with a bar has an empty last sub-line, as
        // "Born: September 12, 1850|Salem|" has.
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
    // Short places, so that the expected strings stay free of shortening. mary gets a place but no
    // date, which gives "b. in Boston".
    Ind_SetFactLine(family(), john, IND_LINE_0, u"Salem");
    Ind_SetFactLine(family(), mary, IND_LINE_0, u"Boston");
    // john is the view's primary individual and mary isn't, which the two cases of IND_SPOUSE
    // depend on.
    const BoxContent he{john, marriage}, she{mary, marriage};
    const StyleKey dates = Opt::DateFlags | 1, names = Opt::NameFormat | 1;
    // A case has only its own settings, since SetLines clears those of the case before. Where the
    // third member of a content is true, the marriage and the father come out empty, even with
    // labels asked for. For the ancestor number, 13 is 1101 in binary: the digits after the first
    // lead from 5 to 11, 22 and 45. The last number is 2 to the power of 70 plus 1, too large for
    // a 64-bit integer, and must come through with every digit.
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
        // The distance from the start of the array is the index of the case that failed.
        EXPECT_EQ(Text(test.content), test.text) << "case " << &test - cases;
    }
}

// Each line in full, and then in ever shorter forms.
TEST_F(LineValuesTest, EveryOptionAndEveryShorterForm) {
    // Places of one, three and four parts, so that each person's line has a different amount to
    // lose when it is shortened.
    Ind_SetFactLine(family(), john, IND_LINE_1, u"Boston");
    Ind_SetFactLine(family(), mary, IND_LINE_0, u"Voss, Hordaland, Norway");
    Mrg_SetFactLine(family(), marriage, MRG_LINE_0, u"Salem, Marion County, Oregon");
    Ind_SetName(family(), john, IND_AKA, Name_SetText(u"Jack Hill"));
    Ind_SetTitle(family(), john, u"Dr.");
    // Without a citation the options for sources would have nothing to show.
    for (const FIELDCODE code : {IND_NAME, IND_DATE_0})
        Cite_Add(family(), IndRef(john), code, {.footnote = u"the register"});

    std::string all;
    // Writes a heading and below it the forms for him, for her and for the child. A level is
    // listed only when its text differs from that of the level before, and as before starts out
    // empty for each person, somebody without any text leaves no line.
    const auto note = [&](const std::string& heading) {
        all += heading + "\n";
        for (const BoxContent& who : {BoxContent{john, marriage}, {mary, marriage}, {child}}) {
            std::string before;
            // The longest birth line reaches its last form at level 5, so seven levels go one past
            // the end and would show a text that still changes there.
            for (int level = 0; level < 7; ++level) {
                const std::string text = Text(who, level);
                if (text != before) all += "  " + std::to_string(level) + " " + text + "\n";
                before = text;
            }
        }
    };
    const std::pair<const char*, unsigned> forms[] = {{"date", DateLineDate},
                                                      {"date and place", DateLineDateAndPlace},
                                                      {"place below", DateLinePlaceBelow},
                                                      {"place", DateLinePlace},
                                                      {"life span", DateLineLifeSpan}};
    const std::pair<const char*, unsigned> captions[] = {
        {"", 0},
        {", caption", DateLineCaption},
        {", short captions and sources", DateLineShortCaption | DateLinePlaceCaption | DateLineSources}};
    // Three facts, five forms and three kinds of caption give 45 headings. Form and caption are
    // flags of one and the same option, so they are joined into one value.
    for (const FIELDCODE code : {IND_DATE_0, IND_DATE_1, MRG_DATE_0})
        for (const auto& [form, form_flag] : forms)
            for (const auto& [caption, caption_flags] : captions) {
                SetLines({code}, {{Opt::DateFlags | 1, form_flag | caption_flags}});
                note(FieldName(family(), code) + ": " + form + caption);
            }
    // Style 34 is the one that puts the surname on a sub-line of its own in the test above.
    for (std::uint32_t style = 0; style < 40; ++style) {
        SetLines({IND_NAME}, {{Opt::NameFormat | 1, style}});
        note("name style " + std::to_string(style));
    }
    const std::pair<const char*, StyleKey> name_options[] = {{"title", Opt::NameTitle},
                                                             {"married names", Opt::MarriedNames},
                                                             {"nickname", Opt::UseAka},
                                                             {"sources", Opt::Sources},
                                                             {"caption", Opt::Label}};
    // One option at a time: SetLines removes the one from the round before.
    for (const auto& [name, key] : name_options) {
        SetLines({IND_NAME}, {{key | 1, 1}});
        note(std::string("name with ") + name);
    }
    // Added only after the dates and names are noted. john alone gets them, so for the other two
    // the labelled rounds show what a line without a value looks like.
    Ind_SetFactLine(family(), john, IND_STREET_1, u"1 Main St.");
    Ind_SetFactLine(family(), john, IND_CITY, u"Salem");
    Ind_SetFactLine(family(), john, IND_STATE, u"Oregon");
    Ind_SetFactLine(family(), john, IND_DEATH_CAUSE, u"Fever");
    Cite_Add(family(), IndRef(john), IND_DEATH_CAUSE, {.footnote = u"the register"});
    const std::pair<const char*, Settings> labels[] = {
        {"", {}},
        {", labelled", {{Opt::Label | 1, 1}, {Opt::EmptyLabels | 1, 1}}},
        {", short label", {{Opt::Label | 1, 1}, {Opt::ShortLabel | 1, 1}}}};
    for (const FIELDCODE code : {IND_STREET_1, IND_CITYSTZIP, IND_ZIPCITY, IND_STATE, IND_DEATH_CAUSE,
                                 IND_SEX, MRG_KIND, IND_FATHER, IND_SPOUSE, IND_PARENTAGES_1})
        for (const auto& [label, settings] : labels) {
            SetLines({code}, settings);
            note(FieldName(family(), code) + label);
        }
    // The loop above asks for labels only; this uses the citation that was added to the cause of
    // death.
    SetLines({IND_DEATH_CAUSE}, {{Opt::Sources | 1, 1}});
    note("Cause of death, sources");
    ExpectAsKept("line_values", all);
}

// The full place is "Springfield, Sangamon County, Illinois, United States". Level 1 shortens its
// parts, by level 3 the month is short and county and country are gone, and level 5 leaves the
// town alone. last_form must be true there and not yet at level 4, or shortening would stop too
// early.
TEST_F(LineValuesTest, PlaceAndDateGetShorterByTurnsAndComeToAnEnd) {
    SetLines({IND_DATE_0}, {{Opt::DateFlags | 1, 0x302}});
    EXPECT_EQ(Text({john}, 1), "b. September 12, 1850 in Springfield, Sangamon Co., IL, USA");
    EXPECT_FALSE(Box_LineText(view, 1, {john}, {.level = 4}).last_form);
    EXPECT_TRUE(Box_LineText(view, 1, {john}, {.level = 5}).last_form);
    EXPECT_EQ(Text({john}, 3), "b. Sep 12, 1850 in Springfield, IL");
    EXPECT_EQ(Text({john}, 5), "b. Sep 12, 1850 in Springfield");
}

TEST_F(LineValuesTest, ALabelStandsBeforeWordsToo) {
    // A date can also be words without any number. They are shown with a capital behind the label,
    // so "dead" becomes "d. Dead".
    Ind_SetFactDate(family(), mary, IND_DATE_1, DateFromString(nullptr, u"dead").date);
    Mrg_SetFactDate(family(), marriage, MRG_DATE_0, DateFromString(nullptr, u"married").date);
    SetLines({IND_DATE_1}, {{Opt::DateFlags | 1, 0x302}});
    EXPECT_EQ(Text({mary}), "d. Dead");
    SetLines({MRG_DATE_0}, {{Opt::DateFlags | 1, 0x302}});
    EXPECT_EQ(Text({john, marriage}), "m. Married");
}

TEST_F(LineValuesTest, APictureIsChosenByPlaceOrCategoryOrStandsIn) {
    const RecordNo preferred = Picture({}), wedding = Picture({}), stand_in = Picture({});
    Attch_SetText(family(), wedding, ATTCH_CATEGORY, u"Wedding");
    // The list is counted from position 1: the preferred picture stands at position 4, where an
    // AncestorTree looks for it, and again at 10, before the wedding at 11.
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

TEST_F(LineValuesTest, AFamilysPictureIsItsOwn) {
    const RecordNo his = Picture({}), theirs = Picture({});
    // He has pictures at the same positions as the family, so taking them from the wrong record
    // would show. With true as the third member of the content there is no picture at all, and his
    // doesn't take its place.
    Rec_SetAttchs(family(), IndRef(john), {0, 0, 0, his, his, his});
    Rec_SetAttchs(family(), MrgRef(marriage), {0, 0, 0, theirs, theirs, theirs});
    SetLines({MRG_PHOTO_OBJ}, {});
    EXPECT_EQ(Box_GetPicture(view, 1, {john, marriage}), theirs);
    EXPECT_EQ(Box_GetPicture(view, 1, {john, marriage, true}), 0U);
}

TEST_F(LineValuesTest, EachKindOfViewHasItsPreferredPicture) {
    std::vector<RecordNo> pictures;
    constexpr int letter = 5;  // a type
    // Behind the leading 0, pictures[0] stands at position 2 and pictures[9] at position 11. The
    // type is given to the last one only, outside the positions in the table, so the final check
    // can find it by nothing but its type.
    for (int i = 0; i < 10; ++i) pictures.push_back(Picture({}));
    Attch_SetObjType(family(), pictures[9], letter);
    std::vector<RecordNo> places{0};
    places.insert(places.end(), pictures.begin(), pictures.end());
    Rec_SetAttchs(family(), IndRef(john), places);
    // With choice 0 the position depends on the kind of view: 2, 3 or 4. Choices 1 and 2 lead to
    // positions 5 and 6 in each view that is tried.
    const struct {
        int view, choice, place;
    } cases[] = {{GroupSheet, 0, 2},   {LabelsView, 0, 3}, {AncestorTree, 0, 4}, {AncestorTree, 1, 5},
                 {AncestorTree, 2, 6}, {GroupSheet, 1, 5}, {LabelsView, 2, 6}};
    for (const auto& [type, choice, place] : cases) {
        // Sets the view up again with the style that belongs to it, so the line has to be set
        // after it in each round.
        Use(type);
        SetLines({IND_PHOTO_OBJ}, {{Opt::PictureChoice | 1, choice}});
        EXPECT_EQ(Box_GetPicture(view, 1, {john}), places[place - 1]) << type << ' ' << choice;
    }
    Set({{Opt::PictureChoice | 1, 3}, {Opt::PictureType | 1, letter}});
    EXPECT_EQ(Box_GetPicture(view, 1, {john}), pictures[9]);
}

TEST_F(LineValuesTest, AMapLabelNamesTheCoupleBeforeTheFact) {
    Mrg_SetFactLine(family(), marriage, MRG_LINE_0, u"Salem, Oregon");
    SetLines({MRG_DATE_0, IND_NAME}, {{Opt::DateFlags | 1, 0x302}});
    BoxShape shape = Box_InitMapShape(view);
    // Keeps what stands before the first comma, "Salem" of "Salem, Oregon". Without a comma find
    // returns npos, and the whole place stays.
    const auto town = [](std::u16string_view place) {
        return std::u16string(place.substr(0, place.find(u',')));
    };
    // The 20000 is a limit: the label must end up narrower, as wide as its text needs. The names
    // come first although IND_NAME is only the second line.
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
