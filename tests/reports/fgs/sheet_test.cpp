/*
 * Builds family group sheets of small families and checks their cells, their pages and the places
 * of their columns. Build makes a Sheet from the people and the permanent style, so Choose has to
 * come before it. TextOf writes the cells of a Sheet as lines to compare or search. Paginate lays
 * the Sheet out on paper of a given size and checks the pages as it goes, so calling it is a test
 * in itself. The columns are tested without a file.
 */
#include "model/facts/fact_labels.h"
#include "model/facts/own_labels.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "reports/fgs/sheet_columns.h"
#include "reports/fgs/sheet_pages.h"
#include "reports/lds_facts.h"
#include "tables/table_test.h"
#include "viewkit/drawing/font_cache.h"

namespace {

struct SheetTest : TableTest {
    void Choose(StyleKey key, std::uint32_t value = 1) { Set(PermFamilyGroupSheet, key, value); }
    Sheet Build(RecordNo individual, SheetMode mode = SheetOfStyle) {
        // Each request for a picture is answered with one that is missing, so the tests need no
        // image files.
        return Fgs_BuildItems({db(), StyleOf(PermFamilyGroupSheet), mode, individual, 0,
                               [](auto...) { return PictureLine{.missing = MissingPicture::Symbol}; }});
    }

    // A line for each row that has cells.
    static std::string TextOf(const Sheet& sheet) {
        std::u16string text;
        for (const SheetBlock& block : sheet.blocks)
            for (const SheetRow& row : block.rows) {
                // The last cell is recognized by its address and not by its text, so an equal cell
                // earlier in the row still gets its bar.
                for (const SheetCell& cell : row.cells)
                    text += cell.text + (&cell == &row.cells.back() ? u"\n" : u"|");
            }
        return ToUtf8(text);
    }
    static int Count(const std::string& text, std::string_view part) {
        int count = 0;
        // Moves on by a single character, so finds that overlap are counted: "aa" is in "aaa"
        // twice.
        for (std::size_t at = 0; (at = text.find(part, at)) != text.npos; ++at) ++count;
        return count;
    }

    // Every letter of the sheet is on some page, inside it, and nothing is printed over anything else.
    SheetPages Paginate(const Sheet& sheet, Size size) {
        const ScreenDevice screen;
        const TextItem font{.font = FontCache_Intern({.height = 10, .face = u"Times New Roman"})};
        SheetPages laid = Fgs_Paginate(Gfx_BeginRender(screen, screen), sheet, {size, {font}, font});
        // Counts up for each letter of the sheet and down for each one printed, so what stays
        // above zero was lost.
        std::map<char16_t, int> letters;
        for (const char16_t c : ToUtf16(TextOf(sheet))) ++letters[c];
        for (const SheetPage& page : laid.pages) {
            std::vector<Rect> taken;
            for (const SheetPage::Picture& picture : page.pictures) taken.push_back(picture.place);
            // A level line has no height and would overlap nothing, so it is taken as one unit
            // high. Other lines are left out of the check.
            for (const SheetPage::Line& line : page.lines)
                if (line.from.y == line.to.y)
                    taken.push_back({line.from.x, line.from.y, line.to.x, line.to.y + 1});
            for (const SheetPage::Text& text : page.texts) {
                taken.push_back(text.place);
                for (const char16_t c : text.text) --letters[c];
            }
            for (std::size_t i = 0; i < taken.size(); ++i) {
                // A rectangle lies inside the page if cutting it to the page leaves it as it was.
                EXPECT_EQ(Rect_Intersect(taken[i], {0, 0, size.cx, size.cy}), taken[i])
                    << size.cx << " x " << size.cy;
                for (std::size_t k = 0; k < i; ++k)
                    EXPECT_TRUE(Rect_Intersect(taken[i], taken[k]).empty()) << size.cx << " x " << size.cy;
            }
        }
        // Below zero is allowed, because pages may repeat a text: "Berg" once in the sheet and
        // twice on paper leaves -1 for each letter. Blanks and breaks can vanish where lines are
        // broken, and bars come from TextOf, so neither is checked.
        for (const auto& [letter, lost] : letters)
            if (letter > u' ' && letter != u'|') {
                EXPECT_LE(lost, 0) << char(letter);
            }
        return laid;
    }
};

TEST_F(SheetTest, NothingIsLostOrOverprintedOnAnyPaper) {
    std::vector<RecordNo> children;
    for (int i = 0; i < 14; ++i) {
        children.push_back(Person(u"Tim Berg", SexMale, u"12 September 1880"));
        Ind_SetFactLine(db(), children.back(), IND_LINE_0,
                        u"Evanger, Voss, Hordaland, Vestlandet, Kingdom of Norway");
        Cite_Add(db(), IndRef(children.back()), IND_DATE_0,
                 {.footnote =
                      u"The parish register of Evanger, volume A 7, as it was read by the vicar's nephew."});
    }
    const RecordNo john = Person(u"John Berg");
    Couple(john, Person(u"Mary Dahl", SexFemale), children);
    std::u16string notes;
    // Each 90th piece, beginning with the first, opens a new paragraph, which gives 17 paragraphs,
    // too much for one page.
    for (int i = 0; i < 1500; ++i) notes += i % 90 ? u"Some words, " : u"\r\n\r\nNext: ";
    Note_Set(db(), IndRef(john), notes);
    Style_SetString(db(), StyleOf(PermFamilyGroupSheet), Opt::UserFirstName, u"Anna Quist");
    for (const StyleKey key : {Opt::SheetSources, Opt::SheetNotes, Opt::BlankChildRows}) Choose(key);

    for (const Size size : {Size{15600, 23000}, {21600, 14000}, {9000, 9000}}) {
        // The three sizes also vary the settings: pictures only on the widest paper, and a new
        // page for each person on all but the narrowest.
        Choose(Opt::SheetPictures, size.cx > 20000);
        Choose(Opt::PersonOnNewPage, size.cx > 10000);
        EXPECT_FALSE(Paginate(Build(john), size).family_page_cramped);
    }
    // On paper this small the family page can't keep its usual form and has to say so, yet
    // Paginate still demands that no letter is lost.
    EXPECT_TRUE(Paginate(Build(john), {3000, 5000}).family_page_cramped);
    DBPrefsSetLdsLayout(db(), true);
    EXPECT_FALSE(Paginate(Build(john), {15600, 23000}).family_page_cramped);
}

// Of whom only that is known, it stands below the row of the name.
TEST_F(SheetTest, NoPageBeginsWithTheSexOfAChildOnTheOneBefore) {
    std::vector<RecordNo> children;
    for (int i = 0; i < 20; ++i) children.push_back(Person(u"Tim Berg", SexMale));
    const RecordNo john = Person(u"John Berg");
    Couple(john, 0, children);
    for (StyleKey line = 8; line > 1; --line) Style_RemoveSubIndex(db(), StyleOf(PermFamilyGroupSheet), line);
    // Sixteen heights, 50 apart, let the end of the page fall at different points within a child's
    // rows. On each page there must be as many sexes as names.
    for (int height = 5000; height < 5800; height += 50)
        for (const SheetPage& page : Paginate(Build(john), {15600, height}).pages)
            EXPECT_EQ(std::ranges::count(page.texts, u"M", &SheetPage::Text::text),
                      std::ranges::count(page.texts, u"Tim Berg", &SheetPage::Text::text))
                << height;
}

TEST_F(SheetTest, ARowForAnotherChildIsAddedWhenAskedFor) {
    const RecordNo john = Person(u"John Berg");
    // With one child there is one row of a name; the setting adds an empty one after it.
    Couple(john, Person(u"Mary Dahl", SexFemale), {Person(u"Ann Berg", SexFemale)});
    EXPECT_EQ(Count(TextOf(Build(john)), "Name:|"), 1);
    Choose(Opt::BlankChildRows);
    EXPECT_EQ(Count(TextOf(Build(john)), "Name:|"), 2);
}

TEST_F(SheetTest, OnlyAPlaceIsAPlace) {
    const RecordNo john = Person(u"John Berg");
    const auto add = [&](std::u16string_view label, DateValue date, std::u16string_view text) {
        // These labels aren't among the built-in ones, so the fact is found or added by its label,
        // and its date and text are then set through the codes made from its number.
        const FactNo fact = FactLabel_FindOrAdd(db(), false, label);
        Ind_SetFactDate(db(), john, Fact_FieldCode(fact, FactDate), date);
        Ind_SetFactLine(db(), john, Fact_FieldCode(fact, FactText), text);
    };
    Ind_SetFactLine(db(), john, IND_LINE_0, u"Voss");
    add(u"Description", DateEmpty, u"10 fingers");
    add(u"Service", DateSet(1943, 0, 0, DatePlain), u"Air Force");
    for (const StyleKey key : {Opt::SheetBasicFacts, Opt::SheetBurial}) Choose(key, 0);
    const std::string text = TextOf(Build(john));
    // The birth has "in:" before its place. The text of Service stands in the same column, but the
    // cell before it is empty, and the text of Description takes the place of the missing date.
    for (const char* line : {"|in:|Voss\n", "Description:|10 fingers\n", "Service:|1943||Air Force\n"})
        EXPECT_NE(text.find(line), text.npos) << text;
}

TEST_F(SheetTest, TheBlankFormFillsItsPageDownToThePreparer) {
    Style_SetString(db(), StyleOf(PermFamilyGroupSheet), Opt::UserFirstName, u"Anna Quist");
    const SheetPages laid = Paginate(Build(0), {15600, 23000});
    ASSERT_EQ(laid.pages.size(), 4u) << "the family page; husband, wife and a child";
    const SheetPage& first = laid.pages[0];
    const auto place_of = [&](std::u16string_view text) {
        // Gives the first match and doesn't check that there is one, so the text has to be on the
        // page.
        return std::ranges::find(first.texts, text, &SheetPage::Text::text)->place;
    };
    ASSERT_EQ(std::ranges::count(first.texts, u"5", &SheetPage::Text::text), 1);
    // The page is 23000 high, so the preparer has to end within its lowest 500 units.
    EXPECT_GT(place_of(u"Anna Quist").bottom, 22500);
    // The distance between the numbers 1 and 2 is the height of one child's rows. If that is 900,
    // the gap above the preparer must be less than 1300, which leaves no room for many more rows.
    EXPECT_LT(place_of(u"Prepared by:").top - first.lines.back().to.y,
              place_of(u"2").top - place_of(u"1").top + 400);
}

TEST_F(SheetTest, APageTooLowForOneLineStillEnds) {
    const RecordNo john = Person(u"John Berg");
    Note_Set(db(), IndRef(john), u"One\r\nTwo\r\nThree");
    const ScreenDevice screen;
    // Calls Fgs_Paginate directly, since on a page 5 units high no text could pass the checks of
    // Paginate. The limit of 30 only shows that the layout comes to an end.
    EXPECT_LT(
        Fgs_Paginate(Gfx_BeginRender(screen, screen), Build(john), {{15600, 5}, {TextItem()}}).pages.size(),
        30u);
}

TEST_F(SheetTest, NotesFromRightToLeftBeginAtTheRight) {
    const RecordNo john = Person(u"John Berg");
    Note_Set(db(), IndRef(john), u"\u05E9\u05DC\u05D5\u05DD\r\nPeace");
    Choose(Opt::SheetNotes);
    const SheetPages laid = Paginate(Build(john), {15600, 22800});
    const std::vector<SheetPage::Text>& texts = laid.pages.back().texts;
    ASSERT_GE(texts.size(), 2u);
    // The two paragraphs of the note are the last texts printed, and each is aligned by its own
    // direction.
    EXPECT_EQ(texts[texts.size() - 2].look.alignment, TextAlignment::Right);
    EXPECT_EQ(texts.back().look.alignment, TextAlignment::Left);
}

TEST_F(SheetTest, EachFactStandsOnceAndWithItsOwnPerson) {
    const RecordNo john = Person(u"John Berg", SexMale, u"1850"), tim = Person(u"Tim Berg"),
                   ada = Person(u"Ada Eng", SexFemale);
    const RecordNo marriage = Couple(john, 0, {tim});
    Couple(tim, ada);
    Mrg_SetFactDate(db(), marriage, MRG_DATE_0, Date(u"1875"));
    // A date under another kind of marriage; the expected text has 1875 and not this one.
    Mrg_SetFactDate(db(), marriage, Fact_FieldCode(FactMarriageKind + MarriageFriends, FactDate),
                    Date(u"1870"));
    // Occurrence 1 is the second birth, as counting starts at 0. With two of them the labels are
    // numbered: "Born 1:" and "Born 2:".
    Ind_SetFactDate(db(), john, IND_DATE_0, Date(u"1851"), 1);
    Note_Set(db(), IndRef(tim), u"A sailor.");
    const FIELDCODE endowment = LdsFacts(db()).endowment;
    // Both endowments are left out of the usual sheet. In the church's layout Tim's must appear,
    // and that of Ada, who is there only as his wife, must not.
    Ind_SetFactDate(db(), tim, endowment, Date(u"1901"));
    Ind_SetFactDate(db(), ada, endowment, Date(u"1902"));
    for (StyleKey line = 8; line > 1; --line) Style_RemoveSubIndex(db(), StyleOf(PermFamilyGroupSheet), line);
    for (const StyleKey key : {Opt::SheetBurial, Opt::SheetNotes}) Choose(key);
    EXPECT_EQ(TextOf(Build(john)),
              "Husband:|John Berg\nBorn 1:|1850\nBorn 2:|1851\nMarried:|1875\nChildren\nName:|Tim "
              "Berg\nSpouse:|Ada Eng\nNotes\nA sailor.\n");
    Choose(Opt::EmptyLabels);
    // Headings now stand with nothing below them: John has no note of his own, so "Marriage Notes"
    // follows "Notes" directly.
    EXPECT_NE(TextOf(Build(john)).find("Other spouses:|\nNotes\nMarriage Notes\n"), std::string::npos);
    Choose(Opt::EmptyLabels, 0);

    DBPrefsSetLdsLayout(db(), true);
    // The church's layout shows this value as the unit number.
    Style_SetString(db(), StyleOf(PermFamilyGroupSheet), Opt::UserLastName, u"4711");
    const std::string lds = TextOf(Build(john));
    EXPECT_EQ(Count(lds, "Unit number: 4711"), 1) << lds;
    EXPECT_EQ(Count(lds, "Endowed:|1901"), 1) << lds;
    EXPECT_EQ(Count(lds, "1902"), 0);
    EXPECT_EQ(Count(TextOf(Build(john, SheetFamilyPage)), "Endowed"), 0)
        << "the editors' pages never take that form";
}

TEST_F(SheetTest, TheMarriageStandsWithTheHusbandOrElseWithTheWife) {
    const RecordNo mary = Person(u"Mary Dahl", SexFemale), ada = Person(u"Ada Eng", SexFemale);
    // Mary's marriage has a husband to stand with and Ada's has none, so the two cover both halves
    // of the rule.
    for (const RecordNo marriage : {Couple(Person(u"John Berg"), mary), Couple(0, ada)})
        Note_Set(db(), MrgRef(marriage), u"In the rain.");
    for (const RecordNo wife : {mary, ada}) {
        // Exactly one, so the note is neither lost nor told again with the other partner.
        EXPECT_EQ(Count(TextOf(Build(wife)), "In the rain."), 1);
        EXPECT_EQ(Count(TextOf(Build(wife, SheetMarriageNotes)), "In the rain."), 1);
        DBPrefsSetLdsLayout(db(), true);
        EXPECT_EQ(Count(TextOf(Build(wife)), "Sealed to spouse:"), 1);
        // The next wife's first checks are meant for the ordinary layout again.
        DBPrefsSetLdsLayout(db(), false);
    }
    // The note belongs to the marriage, so a sheet of Mary's own notes has nothing to say.
    EXPECT_FALSE(Build(mary, SheetPersonNotes).has_text);
    EXPECT_EQ(TextOf(Build(mary, SheetOfPerson)).find("Mary Dahl\n"), 0u);
}

TEST_F(SheetTest, ANamelessPersonIsToldAmongOthers) {
    const RecordNo john = Person(u"John Berg", SexMale), ann = Person(u"Ann Berg");
    Couple(john, Person(u"Mary Dahl", SexFemale));
    // The nameless wife is the second one and the mother of Ann, so she appears among his other
    // spouses and as a parent on Ann's sheet.
    Couple(john, Person(u"", SexFemale), {ann});
    EXPECT_EQ(Count(TextOf(Build(john)), "Other spouses:|(no name)"), 1);
    EXPECT_EQ(Count(TextOf(Build(ann, SheetOfPerson)), "(no name) - Natural"), 1);
}

TEST_F(SheetTest, AListedFactHasItsPlaceBelowTheDateOrInItsPlace) {
    const RecordNo john = Person(u"John Berg", SexMale, u"1850");
    // Birth 1 gets a place and no date, and birth 2 gets both. So "Born 2:" has Voss where the
    // date would be, while "Born 3:" has 1851 there and Voss in a row below, behind an empty
    // label.
    for (const int birth : {1, 2}) Ind_SetFactLine(db(), john, IND_LINE_0, u"Voss", birth);
    Ind_SetFactDate(db(), john, IND_DATE_0, Date(u"1851"), 2);
    const std::string facts = TextOf(Build(john, SheetOfPerson));
    EXPECT_EQ(Count(facts, "Born 2:|Voss\nBorn 3:|1851\n|Voss\n"), 1) << facts;
}

TEST(SheetColumnsTest, KeepTheirDistances) {
    const Size page{18000, 24000};
    struct Case {
        SheetPlan plan;
        int value, place;  // how wide their texts are
        std::array<int, 4> x;
    };
    // In the first case the value ends at 1720 + 1200 = 2920 and the next column starts 2400
    // later, at 5320. In the second the place needs 13000 of 18000 and so starts at 5000; its
    // label stands 620 before it, at 4380, which leaves a distance of 1460.
    for (const auto& [plan, value, place, x] : {
             Case{SheetPlan::Spouses, 1200, 3000, {0, 1720, 5320, 5940}},     // an inch apart
             Case{SheetPlan::Spouses, 1200, 13000, {0, 1720, 4380, 5000}},    // what is left apart
             Case{SheetPlan::Spouses, 900, 30000, {0, 1720, 2740, 3360}},     // the wide one is cut
             Case{SheetPlan::Spouses, 20000, 30000, {0, 1720, 9610, 10230}},  // both are
             Case{SheetPlan::Children, 1200, 3000, {560, 1680, 5280, 5900}},
         }) {
        // When the texts are too wide, 120 remains between the columns. In the third case that is
        // 1720 + 900 + 120 = 2740, and the place gets the 14640 that are left. In the fourth both
        // are too wide and share the room equally, 7770 each.
        SheetWidths widths{};
        // Only the children's columns make room for the number: their labels start at 200 + 360 =
        // 560, those of the spouses at 0.
        widths[SlotNumber] = 200;
        // The value follows the label at 1000 + 720 = 1720 for spouses, but at 560 + 1000 + 120 =
        // 1680 for children.
        widths[SlotLabel] = 1000;
        widths[SlotPlaceLabel] = 500;
        widths[SlotValue] = value;
        widths[SlotPlace] = place;
        const SheetColumns columns = Fgs_PlaceColumns({}, plan, widths, page);
        const auto at = [&](SheetSlot slot) { return columns.slots[slot].x; };
        EXPECT_EQ((std::array{at(SlotLabel), at(SlotValue), at(SlotPlaceLabel), at(SlotPlace)}), x);
        // Holds even for the cases where a text is cut.
        EXPECT_TRUE(columns.fits);
    }
}

}  // namespace
