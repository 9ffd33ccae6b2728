/*
 * Compares the bibliography and the report of documented events with the whole text expected of
 * them. The constructor makes a couple with cited, uncited and undocumented parts, and each test
 * then changes settings and runs a report again. Both reports get the same style, that of the
 * bibliography. A setting stays until it is set again, so later checks in a test build on earlier
 * ones.
 */
#include "reports/document/source_reports.h"

#include "reports/document/report_test.h"

namespace {

class SourceReports : public RichReportTest {
  protected:
    SourceReports() : RichReportTest(PermBibliography) {
        Set(Opt::Group, GroupEveryone);
        const RecordNo wills = Cite_NewSourceWithFields(*file, {.title = u"Wills",
                                                                .author = u"Abel",
                                                                .call_number = u"7/b",
                                                                .quality = u"Good.",
                                                                .comments = u"Torn",
                                                                .medium = u"Book"});
        const RecordNo banns = Cite_NewSourceWithFields(*file, {.title = u"Banns", .location = u"Rye"});
        // No citation uses this one, so it must stay out of both reports.
        Cite_NewSourceWithFields(*file, {.title = u"Never cited"});
        al = Man(u"Al Day");
        // A second name, which none of the expected texts contains.
        Ind_SetName(*file, al, IND_AKA, Name_SetText(u"Bert Zorn"));
        const RecordNo marriage = Marry(al, Woman(u"Jo Fox"));
        Fact(IndRef(al), IND_DATE_0, u"1800", u"Rye");
        // Wills is cited twice, here with a page and below without. The bibliography must still
        // list it once, while the events show "Abel, Wills, 3." at the birth and "Abel, Wills." at
        // the name.
        Cite(IndRef(al), IND_DATE_0, {.source = wills, .text = u"the boy", .page = u"3"});
        Cite(IndRef(al), IND_NAME, {.source = wills});
        // Has a place but no date and no citation, which makes it the one undocumented event of a
        // documented person.
        Fact(IndRef(al), IND_DATE_1, u"", u"Hull");
        Cite(MrgRef(marriage), MRG_DATE_0, {.source = banns});
        // A footnote without a source; the bibliography shows it only when UnlinkedFootnotes is
        // on.
        Cite(MrgRef(marriage), MRG_DATE_0, {.footnote = u"Told by Jo."});
    }
    RecordNo al = 0;
};

TEST_F(SourceReports, BibliographyListsEachOnce) {
    EXPECT_EQ(Report(BiblioRpt_Create), "\nAbel, Wills.\nBanns.\n");
    Set(Opt::Annotated, 1);
    Set(Opt::UnlinkedFootnotes, 1);
    EXPECT_EQ(Report(BiblioRpt_Create),
              "\nAbel, Wills.\nMedium: Book. Call number: 7/b. Comments: Torn. Quality: Good.\n"
              "Banns.\nLocation: Rye.\nTold by Jo.\n");
}

TEST_F(SourceReports, DocumentedEventsFollowWhomAndWhat) {
    const std::string cited = "\nAl Day\nName: Al Day\nAbel, Wills.\nBirth: 1800, Rye\nAbel, Wills, 3.\n";
    const std::string death = "Death: Hull\nNo documentation.\n", jo = "Jo Fox\nNo documentation.\n";
    const std::string wedding = "Marriage of Al Day and Jo Fox\nMarriage:\nBanns.\nTold by Jo.\n";
    // The first value chooses the people and the second what is told of them. Al has citations and
    // Jo has none, so DocumentedOnly for whom drops Jo, and UndocumentedOnly leaves her alone in
    // the report.
    const std::tuple<Documented, Documented, std::string> cases[] = {
        {DocumentedOnly, DocumentedOnly, cited + wedding},
        {DocumentedOnly, UndocumentedOnly, "\nAl Day\n" + death},
        {DocumentedOnly, DocumentedOrNot, cited + death + wedding},
        {UndocumentedOnly, DocumentedOnly, "\n" + jo},
        {DocumentedOrNot, UndocumentedOnly, "\nAl Day\n" + death + jo},
        {DocumentedOrNot, DocumentedOrNot, cited + death + jo + wedding}};
    for (const auto& [whom, what, text] : cases) {
        Set(Opt::DocumentedWhom, whom);
        Set(Opt::DocumentedWhat, what);
        EXPECT_EQ(Report(DocEvtRpt_Create), text) << whom << what;
    }
    // The last case has left both choices at DocumentedOrNot, so the birth is in the report and
    // its citation now gains the quoted text.
    Set(Opt::DocumentedFull, 1);
    EXPECT_TRUE(Says(Report(DocEvtRpt_Create), "Abel, Wills, 3, the boy."));
    EXPECT_EQ(warning, 0);
}

TEST_F(SourceReports, MarriagesStandOnceAndInTheOrderOfTheirNames) {
    // He is listed with all his marriages; of hers only those to men who aren't in the report.
    const RecordNo max = Man(u"Max Fox"), eve = Woman(u"Eve Ash");
    // Max marries Roe, Ash, nobody and Orr in this order, and the report has to sort them by
    // surname: nobody, Ash, Orr, Roe.
    Marry(max, Woman(u"Zoe Roe"));
    Marry(max, eve);
    Marry(max, 0);
    Marry(max, Woman(u"Ann Orr"));
    Marry(Man(u"Tim Yew"), eve);
    Marry(0, eve);
    Marry(Man(u"Kai Elm"), eve);
    // Only these two are in the group, so the marriage between them must appear once, among his.
    for (const RecordNo person : {max, eve}) Group_AddMember(*file, GroupCommon, person);
    Set(Opt::Group, GroupCommon);
    Set(Opt::DocumentedWhom, UndocumentedOnly);
    std::string headings = Report(DocEvtRpt_Create);
    // Takes out the break and the 17 characters after it, 18 in all; the break that follows stays
    // and ends the heading.
    for (std::size_t at; (at = headings.find("\nNo documentation.")) != headings.npos;)
        headings.erase(at, 18);
    EXPECT_EQ(headings,
              "\nEve Ash\nMax Fox\nMarriage of Eve Ash\nMarriage of Kai Elm and Eve Ash\n"
              "Marriage of Tim Yew and Eve Ash\nMarriage of Max Fox\nMarriage of Max Fox and Eve Ash\n"
              "Marriage of Max Fox and Ann Orr\nMarriage of Max Fox and Zoe Roe\n");
}

}  // namespace
