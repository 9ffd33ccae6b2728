/*
 * Checks which people share an address label, and what the label view then draws, reports and
 * copies. The tests of rows go through one helper, which stores a mode in the label style and
 * collects from that same style, so they need no window. Tests that show the view run both startup
 * calls before they register and create it, and change records or style before they call Lend. The
 * last test works on page measures alone, without a database.
 */
#include "model/kin/family_links.h"
#include "model/names/record_names.h"
#include "reports/labels/label_layout.h"
#include "reports/reports_startup.h"
#include "support/kept_text.h"
#include "tables/table_test.h"
#include "viewkit/paper_of_variants.h"
#include "viewkit/view/view_registry.h"

namespace {

using Labels = std::vector<LabelRow>;

struct LabelsTest : TableTest {
    // Only John is given a street, so Mary and Tim have to borrow his. The members are initialised
    // before this body runs, so john is already a record here.
    LabelsTest() { Ind_SetFactLine(db(), john, IND_STREET_1, u"Main St."); }
    Labels Collect(NameItemMode mode) {
        Set(PermLabels, Opt::LabelsPer, mode);
        return LabelRows_Collect(db(), StyleOf(PermLabels));
    }
    const RecordNo john = Person(u"John Berg"), mary = Person(u"Mary Ash", SexFemale),
                   tim = Person(u"Tim Berg"), marriage = Couple(john, mary, {tim});
};

TEST_F(LabelsTest, WhoLivesTogetherSharesALabel) {
    EXPECT_EQ(Collect(NameOfFamily), (Labels{{john, marriage}}));
    EXPECT_EQ(Collect(NameOfPartners), (Labels{{mary, marriage}}));
    // A row holds a person, the marriage it is shared through or 0, and whether the address is
    // borrowed. Rows go by surname, so Mary Ash comes before the Bergs.
    EXPECT_EQ(Collect(NameOfIndividual), (Labels{{mary, 0, true}, {john}, {tim, 0, true}}));

    Ind_SetFactLine(db(), tim, IND_STREET_1, u"High St.");
    EXPECT_EQ(Collect(NameOfFamily), (Labels{{john, marriage}, {tim}}));
    // With a street of her own, Mary no longer shares a row with John, and neither row names the
    // marriage.
    Ind_SetFactLine(db(), mary, IND_STREET_1, u"Low St.");
    EXPECT_EQ(Collect(NameOfFamily), (Labels{{mary}, {john}, {tim}}));
    // It is the divorce that empties this list, not the separate streets: Tor and Vera in a later
    // test live apart and still get rows as partners.
    Mrg_SetStatus(db(), marriage, StatusDivorced);
    EXPECT_EQ(Collect(NameOfPartners), Labels());
}

TEST_F(LabelsTest, NobodyIsLeftOutForHavingDied) {
    // John now has a death date, and the rows expected are the same as for the living John.
    Ind_SetFactDate(db(), john, IND_DATE_1, DateSet(1999, 0, 0, DatePlain));
    EXPECT_EQ(Collect(NameOfFamily), (Labels{{john, marriage}}));
    EXPECT_EQ(Collect(NameOfPartners), (Labels{{mary, marriage}}));
    EXPECT_EQ(Collect(NameOfIndividual), (Labels{{mary, 0, true}, {john}, {tim, 0, true}}));
}

TEST_F(LabelsTest, WhoGoesByAnAlternateNameGetsOneLabelInAnyGroup) {
    Ind_SetName(db(), mary, IND_AKA, Name_SetText(u"Molly Zed"));
    ItemFormat format = ItemFmt_Default();
    format.use_aka = true;
    Style_SetItemOptions(db(), StyleOf(PermLabels), Opt::NameOptions | 1, format);
    // Mary goes by Molly Zed here and so moves from first place to last. She still has one row,
    // not one for each name.
    EXPECT_EQ(Collect(NameOfIndividual), (Labels{{john}, {tim, 0, true}, {mary, 0, true}}));
    Group_AddMember(db(), GroupCommon, mary);
    Set(PermLabels, Opt::Group, GroupCommon);
    // Only Mary is in the group, yet her address still counts as borrowed from John, who is
    // outside it.
    EXPECT_EQ(Collect(NameOfIndividual), (Labels{{mary, 0, true}}));
}

TEST_F(LabelsTest, EveryHouseholdIsReachedOnce) {
    // The last letter decides the sex: a name that ends in a is a woman's. Without a street
    // nothing is written, so that person has to borrow an address.
    const auto person = [&](std::u16string_view name, std::u16string_view street = {}) {
        const RecordNo n = Person(name, name.ends_with(u'a') ? SexFemale : SexMale);
        if (!street.empty()) Ind_SetFactLine(db(), n, IND_STREET_1, street);
        return n;
    };
    // One son lives with his parents. The other has moved, and married twice.
    const RecordNo ole = person(u"Ole", u"A St."), una = person(u"Una"), per = person(u"Per"),
                   ove = person(u"Ove", u"B St."), ida = person(u"Ida"), eva = person(u"Eva", u"C St.");
    Couple(ole, una, {per, ove});
    Mrg_SetStatus(db(), Couple(ove, eva, {person(u"Leo")}), StatusDivorced);
    Couple(ove, ida, {person(u"Siv", u"D St.")});
    // A single mother, a widow with a son, and a couple whose partners live apart.
    Couple(0, person(u"Rita", u"E St."), {person(u"Sam")});
    const RecordNo max = person(u"Max", u"F St.");
    Ind_SetFactDate(db(), max, IND_DATE_1, Date(u"1999"));
    Couple(max, person(u"Lea"), {person(u"Ulf")});
    Couple(person(u"Tor", u"G St."), person(u"Vera", u"H St."));

    // Writes a row as the name, + and the spouse if it is for a marriage, and * if the address is
    // borrowed. Rita's marriage has no husband, so her spouse reads (no name).
    const auto labels = [&](NameItemMode mode) {
        std::string text;
        for (const LabelRow& row : Collect(mode)) {
            text += ToUtf8(Rec_IndName(db(), row.individual, NameFull));
            if (row.marriage)
                text += "+" + ToUtf8(Rec_IndName(db(), Rec_GetSpouse(db(), row.individual, row.marriage),
                                                 NameFull));
            text += row.borrowed ? "* " : " ";
        }
        return text;
    };
    // Eva is divorced, and Leo lives with her.
    EXPECT_EQ(labels(NameOfFamily),
              "John Berg+Mary Ash Eva+Ove Max+Lea Ole+Una Ove+Ida Rita+(no name) Siv Tor Vera ");
    // Eva's divorce and Rita's missing partner keep both women out. Tor and Vera live apart, so
    // each heads a row for the same marriage.
    EXPECT_EQ(labels(NameOfPartners), "Mary Ash+John Berg Ida+Ove Lea+Max Ole+Una Tor+Vera Vera+Tor ");
    EXPECT_EQ(labels(NameOfIndividual),
              "Mary Ash* John Berg Tim Berg* Eva Ida* Lea* Leo* Max Ole Ove Per* Rita Sam* Siv Tor Ulf* Una* "
              "Vera ");
}

TEST_F(LabelsTest, EachSettingIsSeenOnPaper) {
    Boxes_Startup();
    Reports_Startup();
    Ind_SetFactLine(db(), john, IND_CITY, u"Springfield");
    Ind_SetFactLine(db(), tim, IND_STREET_1, u"High St.");
    const RecordNo own = StyleOf(PermLabels);
    const std::string paper =
        PaperOf({{"as in a new file", {}},
                 {"for each couple", {{Opt::LabelsPer, NameOfPartners}}},
                 {"for each person", {{Opt::LabelsPer, NameOfIndividual}}},
                 {"with blank rows", {{Opt::BlankRows, 1}}},
                 {"on sheets that lie on their sides", {{Opt::Orientation, 2}}},
                 {"on other sheets", {{Opt::LabelStock, 100}}}},
                [&](const VariantSettings& settings) -> ViewState& {
                    Close();
                    // The variant is built on own, which was read before the first variant became
                    // permanent, so settings do not pile up from one sheet to the next.
                    Style_SetPermanent(db(), PermLabels, VariantStyle(db(), own, settings));
                    Lend();
                    Main_SetCurrent(main.owner, john, marriage);
                    view = ViewKind_Register(LabelsView, main.owner, false);
                    ViewKind_Create(*view);
                    return *view;
                });
    ExpectAsKept("label_settings", paper);
}

// A label has room for four rows, and the fifth is the country's.
TEST_F(LabelsTest, OnlyTextThatIsCutIsTold) {
    Boxes_Startup();
    Reports_Startup();
    Set(PermLabels, Opt::BlankRows, 1);
    // The country stays in the file once it is set, so the pass without it has to come first. It
    // expects 0 messages, and the pass with Norway expects 1.
    for (const bool abroad : {false, true}) {
        if (abroad) Ind_SetFactLine(db(), john, IND_COUNTRY, u"Norway");
        Lend();
        view = ViewKind_Register(LabelsView, main.owner, false);
        ViewKind_Create(*view);
        EXPECT_EQ(messages.size(), std::size_t{abroad});
        Close();
    }
}

TEST_F(LabelsTest, ACopyHasTheWholeAddress) {
    Boxes_Startup();
    Reports_Startup();
    Ind_SetFactLine(db(), john, IND_STREET_2, u"Apartment 5");
    Ind_SetFactLine(db(), john, IND_CITY, u"Springfield");
    Lend();
    view = ViewKind_Register(LabelsView, main.owner, false);
    ViewKind_Create(*view);
    std::u16string text;
    Window_SendMessage(view->window, VIEW_GET_TEXT, 0, AsParam(&text));
    // The tabs at both ends make sure that each line is matched whole, from the street to the
    // city.
    EXPECT_NE(text.find(u"\tMain St.\tApartment 5\tSpringfield\t"), text.npos) << ToUtf8(text);
}

TEST(LabelStockOnPage, TextsKeepOutOfThePrintersRimAndTheLabelsStay) {
    const LabelStock& sheet = LabelStock_ByCode(425);  // 3 x 10, from 0.188 and 0.5 inch
    const PageMetrics page{.margins = {900, 600, 600, 600}, .unprintable = {900, 600, 600, 600}};
    const LabelStock upright = LabelStock_OnPage(sheet, false, page);
    // Measures are in 2400ths of an inch, counted from the margin: 0.188 inch is 451, which lies
    // 449 to the left of the margin at 900, and 0.5 inch is 1200, which lies 600 below the top
    // one.
    EXPECT_EQ(upright.first, (Point{451 - 900, 1200 - 600}));
    // The label begins 449 inside the strip that cannot be printed, so its text is moved in by
    // just that much. At the top the label begins below the strip.
    EXPECT_EQ(upright.insets.left, 900 - 451);
    EXPECT_EQ(upright.insets.top, 192);
    const LabelStock turned = LabelStock_OnPage(sheet, true, page);
    // Turned, the sheet of 3 by 10 has 10 labels across, and each is 1 inch wide and 2.625 inches
    // high.
    EXPECT_EQ(turned.across, 10);
    EXPECT_EQ(turned.label, (Size{2400, 6300}));
}

}  // namespace
