/*
 * Builds small families and checks the wording, numbering, formatting and links of three genealogy
 * reports: the register and the NGS report, which go down from a forefather, and the Ahnentafel,
 * which goes up from a descendant. Most tests make records, render a report to plain text and look
 * for sentences in it, while a few inspect the runs, indents and marks of the formatted document.
 * Options stay set for the later reports of the same test, so the order of the checks matters.
 */
#include "reports/narrative/genealogy_reports.h"

#include "model/facts/fact_labels.h"
#include "reports/document/report_test.h"
#include "reports/narrative/source_notes.h"

namespace {

class Genealogy : public RichReportTest {
  protected:
    Genealogy() : RichReportTest(PermRegister) {}

    // John marries twice; his grandchildren Tim and Eve, who are cousins, marry each other.
    void MakeSmiths() {
        john = Man(u"John Henry Smith");
        Fact(IndRef(john), IND_DATE_0, u"5 Mar 1800", u"Kent");
        Fact(IndRef(john), IND_DATE_1, u"abt 1870");
        // Ann gets parents of her own, so that a spouse's sentence can name them: "daughter of Bob
        // Lee and Sue Roe".
        const RecordNo ann = Woman(u"Ann Lee", Marry(Man(u"Bob Lee"), Woman(u"Sue Roe")));
        // A place without a date has to give "She died in Hull."
        Fact(IndRef(ann), IND_DATE_1, u"", u"Hull");
        // The marriages are made in this order, and the reports number the wives (1) and (2)
        // accordingly.
        const RecordNo first = Marry(john, ann), second = Marry(john, Woman(u"Jo Fox"));
        Fact(MrgRef(first), MRG_DATE_0, u"1825", u"York");
        const RecordNo tom = Man(u"Tom Smith", first), mary = Woman(u"Mary Smith", first),
                       sam = Man(u"Sam Smith", second);
        Fact(IndRef(mary), IND_DATE_0, u"1830", u"Kent");
        const RecordNo al = Man(u"Al Day"), marys = Marry(al, mary);
        Fact(MrgRef(marys), MRG_DATE_0, u"1850", u"Rye");
        Fact(IndRef(al), IND_DATE_0, u"1828");
        Mrg_SetKind(*file, Marry(Man(u"Ed Poe"), mary), MarriagePartners);
        // Tim and Eve each have one known parent, Tom and Sam, who are half-brothers. Kit
        // therefore descends from John on both sides, which makes the Ahnentafel meet John twice.
        kit = Man(u"Kit Smith", Marry(Man(u"Tim Smith", Marry(tom, 0)), Woman(u"Eve Smith", Marry(sam, 0))));
    }
    // Descents begin at john and ancestries at kit. Both are 0 until MakeSmiths has run.
    RecordNo john = 0, kit = 0;
};

TEST_F(Genealogy, Register) {
    MakeSmiths();
    // Only children with an entry of their own get a number, so Mary has none and Sam is 3. The
    // small numerals run on across John's marriages, which makes Sam iii. Kit is listed once,
    // under his father's 4, and Eve's entry 5 points there.
    EXPECT_EQ(Report(RegisterRpt_Create, john), R"(
Generation 1
1.  John Henry1 Smith was born on March 5, 1800 in Kent, and died about 1870. He married (1) Ann Lee, daughter of Bob Lee and Sue Roe, in 1825 in York. She died in Hull. He married (2) Jo Fox.
Children of John Smith and Ann Lee:
2.	i.	Tom2 Smith.
	ii.	Mary Smith, b. 1830, Kent; m. (1) Al Day, 1850, Rye (Al, b. 1828); relationship with (2) Ed Poe.
Child of John Smith and Jo Fox:
3.	iii.	Sam2 Smith.
Generation 2
2.  Tom2 Smith (John Henry1).
Child of Tom Smith:
4.	i.	Tim3 Smith.
3.  Sam2 Smith (John Henry1).
Child of Sam Smith:
5.	i.	Eve3 Smith.
Generation 3
4.  Tim3 Smith (Tom2, John Henry1). He married Eve Smith, daughter of Sam Smith.
Child of Tim Smith and Eve Smith:
	i.	Kit4 Smith.
5.  Eve3 Smith (Sam2, John Henry1). She married Tim Smith, son of Tom Smith.
The child with Tim Smith is listed under number 4.
)");
    // One generation is enough to see the formatting, and it leaves Tom and Sam without entries,
    // so no "2." may appear further down.
    Set(Opt::Generations, 1);
    const RichTextDoc doc = Document(RegisterRpt_Create, john);
    // The raised runs are the generation numbers behind the names of John, Tom and Sam.
    EXPECT_EQ(RunsThat(doc, [](const CharFormat& f) { return f.script == RichScript::Raised; }), "1|2|2");
    // The raised 1 stands between John Henry and Smith, so his name comes out as two runs.
    EXPECT_TRUE(RunsThat(doc, [](const CharFormat& f) {
                    return f.small_caps;
                }).starts_with("John Henry| Smith|Ann Lee|"));
    EXPECT_FALSE(Says(Report(RegisterRpt_Create, john), "2."));
    // No line ends behind such a word.
    EXPECT_TRUE(Says(ToUtf8(PlainText_Of(doc)), "m.\u00A0(1) Al Day"));
}

// Here every child is numbered, and a plus marks those who have an entry later. The numerals start
// again for each marriage, so Sam is i and not iii. Counting Mary as 3 also moves Sam to 4 and Tim
// to 5.
TEST_F(Genealogy, NgsNumbersEveryChild) {
    MakeSmiths();
    const std::string report = Report(NgsRpt_Create, john);
    EXPECT_TRUE(Says(report, R"(
+	2	i.	Tom2 Smith.
	3	ii.	Mary Smith, born in 1830 in Kent. She married (1) Al Day in 1850 in Rye. He was born in 1828. She had a relationship with (2) Ed Poe.
Child of John Smith and Jo Fox:
+	4	i.	Sam2 Smith.
)"));
    EXPECT_TRUE(Says(report, "\n4.  Sam2 Smith"));
    EXPECT_TRUE(Says(report, "is listed under number 5."));
}

// A father has twice the number of his child and a mother one more. John is 8 as the father of
// Tom, who is 4, and would be 12 as the father of Sam, who is 6. He keeps 8, while Jo Fox still
// gets 13 as Sam's mother.
TEST_F(Genealogy, AhnentafelKeepsTheNumberOfWhoIsReachedTwice) {
    MakeSmiths();
    const std::string report = Report(AhnentafelRpt_Create, kit);
    for (const char* words :
         {"\n1.  Kit Smith. He was the son of 2. Tim Smith and 3. Eve Smith.\nGeneration 2\n",
          "He was the son of 4. Tom Smith. He married 3. Eve Smith.\n3.  Eve Smith. She was",
          "\n6.  Sam Smith. He was the son of 8. John Henry Smith and 13. Jo Fox.",
          "\n\t4\ti.\tTom Smith.\n\t\tii.\tMary Smith, born in 1830 in Kent; married (1) Al Day in 1850",
          "Tom Smith.\n\t\tii.",
          "He married 13. Jo Fox.\n13.  Jo Fox.\nChild of John Smith and Jo Fox:\n\t6\ti."})
        EXPECT_TRUE(Says(report, words));
    EXPECT_FALSE(Says(report, "12."));
    // The first and the last find agree, so the list of John's children with Ann is printed once.
    // The list with Jo begins with "Child" and does not match.
    EXPECT_EQ(report.find("Children of John"), report.rfind("Children of John"));
}

TEST_F(Genealogy, ALoneMotherHasHerNotes) {
    const RecordNo mother = Woman(u"Ann Lee"), family = Marry(0, mother);
    // The line end that closes the note must not leave an empty line before the next heading.
    Note_Set(*file, IndRef(mother), u"She wove.\nAnd sang.\r\n");
    // With no husband in the family, the marriage notes have to appear in the wife's entry. She is
    // number 3 although there is no 2.
    Note_Set(*file, MrgRef(family), u"No father is named.");
    EXPECT_TRUE(Says(Report(AhnentafelRpt_Create, Man(u"Tom Lee", family)),
                     "Generation 2\n3.  Ann Lee.\nNotes for Ann Lee:\nShe wove.\nAnd sang.\nMarriage notes "
                     "for Ann Lee:\nNo father"));
}

TEST_F(Genealogy, ForefathersShiftTheGenerationsOrGetLetters) {
    // Cy has two forefathers on file, so he counts as generation 3. The name Eames is printed
    // because it differs from that of the line, while Bo's surname is left out.
    const RecordNo root = Man(u"Cy Ames", Marry(Man(u"Bo Ames", Marry(Man(u"Al Eames"), 0)), 0));
    EXPECT_TRUE(Says(Report(RegisterRpt_Create, root), "1.  Cy3 Ames (Bo2, Al1 Eames)."));
    // With this option the root is generation 1, and the forefathers get letters going back from
    // him: A for Bo, B for Al.
    Set(Opt::Immigrant, 1);
    EXPECT_TRUE(Says(Report(RegisterRpt_Create, root), "1.  Cy1 Ames (BoA, AlB Eames)."));
}

TEST_F(Genealogy, SeventyGenerationsAndACycleEnd) {
    const RecordNo first = Man(u"Old Ames");
    RecordNo last = first;
    // The first man and 69 sons make 70 generations.
    for (int i = 1; i < 70; ++i) last = Man(u"Son Ames", Marry(last, 0));
    // The oldest man becomes a child of the youngest, which closes the line into a ring. Each
    // report has to stop once it has been round.
    Rec_AddChild(*file, first, {Marry(last, 0)});
    damaged = true;
    // The limit lies well above 70, so it is not what ends the reports.
    Set(Opt::Generations, 200);
    // The number doubles with each father, so generation 70 has 2 to the power of 69, which is
    // more than 64 bits can hold.
    EXPECT_TRUE(Says(Report(AhnentafelRpt_Create, last), "Generation 70\n590295810358705651712.  Old Ames."));
    // Going back round the ring, the first man has 69 forefathers and is himself generation 70.
    // His last descendant is 69 further on, at 139.
    EXPECT_TRUE(Says(Report(RegisterRpt_Create, first), "Generation 70\n70.  Son139 Ames (Son138, "));
    Set(Opt::Immigrant, 1);
    // The 26th forefather back has the letter Z, and the one before him goes on with AA.
    EXPECT_TRUE(Says(Report(NgsRpt_Create, first), "SonZ, SonAA, "));
}

TEST_F(Genealogy, DatesThatAreWordsOrRough) {
    const RecordNo person = Person(SexUnknown, u"Pat Roe, Jr.");
    // The name ends in a full stop already, so the sentence must not add a second one.
    EXPECT_TRUE(Says(Report(RegisterRpt_Create, person), "Pat1 Roe, Jr.\n"));
    const std::pair<const char16_t*, const char*> cases[] = {
        {u"bef 1900", "died before 1900."},
        {u"May 1900", "died in May 1900."},
        {u"bet 1900 and 1910", "died between 1900 and 1910."},
        {u"from 1900 to 1910", "died between 1900 and 1910."},
        {u"dead", "died (date unknown)."},
        {u"deceased", "died (date unknown)."},
        {u"stillborn", "died at birth."},
        {u"infant", "died in infancy."},
        {u"private", "died (private)."}};
    for (const auto& [date, words] : cases) {
        // Each case overwrites the same death date, so the cases do not add up.
        Fact(IndRef(person), IND_DATE_1, date);
        EXPECT_TRUE(Says(Report(RegisterRpt_Create, person), words));
    }
    // The date says nothing here, so the place alone makes the sentence. A place that brings its
    // own preposition gets no second "in" and loses its capital, and the place "Unknown" counts as
    // none.
    for (const auto& [place, words] : {std::pair(u"Rome", "died in Rome."),
                                       {u"At sea", "died at sea."},
                                       {u"In the woods", "died in the woods."},
                                       {u"Unknown", "died (date unknown)."}}) {
        Fact(IndRef(person), IND_DATE_1, u"unknown", place);
        EXPECT_TRUE(Says(Report(RegisterRpt_Create, person), words));
    }
}

TEST_F(Genealogy, WhoWasDivorcedHadMarried) {
    const RecordNo al = Man(u"Al Day");
    Mrg_SetStatus(*file, Marry(al, Woman(u"Jo Fox")), StatusDivorced);
    // A divorce must not change the wording to that of a relationship.
    EXPECT_TRUE(Says(Report(RegisterRpt_Create, al), "He married Jo Fox.\n"));
}

TEST_F(Genealogy, MarksOfSpouseAndWeddingDoNotRunTogether) {
    const RecordNo al = Man(u"Al Day"), jo = Woman(u"Jo Fox"), eve = Woman(u"Eve Roe");
    const RecordNo parents = Marry(al, jo), sons = Marry(Man(u"Ed Day", parents), eve);
    // Spouse and wedding are cited at the same spot in the sentence. Jo's two sources differ and
    // need a comma between their marks, while Eve's and her wedding's are the same and share one
    // mark.
    Cite(IndRef(jo), IND_NAME, {.page = u"p. 1"});
    Cite(MrgRef(parents), MRG_DATE_0, {.page = u"p. 2"});
    Cite(IndRef(eve), IND_NAME, {.page = u"p. 3"});
    Cite(MrgRef(sons), MRG_DATE_0, {.page = u"p. 3"});
    const std::string report = Report(RegisterRpt_Create, al);
    EXPECT_TRUE(Says(report, "He married Jo Fox[1],[2].\n"));
    EXPECT_TRUE(Says(report, "m. Eve Roe[3].\n"));
    Set(Opt::ReportSources, SourcesInline);
    EXPECT_TRUE(Says(Report(RegisterRpt_Create, al), "m. Eve Roe (Source: p. 3.).\n"));
}

TEST_F(Genealogy, PeopleWithoutSurnameOrName) {
    // The literal holds two backslashes behind the first name, and neither may be printed. The
    // space before the mark in "Adam1 [1]." is expected as well.
    const RecordNo adam = Man(u"Adam \\\\"), wife = Woman(u"");
    Cite(IndRef(adam), IND_NAME, {.page = u"p. 1"});
    const RecordNo wedding = Marry(Man(u"Seth Day", Marry(adam, 0)), wife);
    Fact(IndRef(wife), IND_DATE_0, u"1800");
    const std::string report = Report(RegisterRpt_Create, adam);
    EXPECT_TRUE(Says(report, "Adam1 [1]."));
    EXPECT_TRUE(Says(report, "m. (no name) (b. 1800)."));
    // Without a wedding date the wife's birth stands right behind her name. Once the date takes
    // that place, her life goes into brackets that must say whose it is, and "partner" stands in
    // for the missing name.
    Fact(MrgRef(wedding), MRG_DATE_0, u"1820");
    EXPECT_TRUE(Says(Report(RegisterRpt_Create, adam), "m. (no name), 1820 (partner, b. 1800)."));
    Ind_SetName(*file, wife, IND_NAME, Name_SetText(u"Rev. Joan Lee"));
    // Here the brackets repeat the whole name, since its first word alone would be only "Rev.",
    // unlike the "Al" of Al Day.
    EXPECT_TRUE(Says(Report(RegisterRpt_Create, adam), "m. Rev. Joan Lee, 1820 (Rev. Joan Lee, b. 1800)."));
}

TEST_F(Genealogy, APartnerWhoIsNotKnown) {
    const RecordNo adam = Man(u"Adam Day"), affair = Marry(Man(u"Seth Day", Marry(adam, 0)), 0);
    Mrg_SetKind(*file, affair, MarriagePartners);
    Fact(MrgRef(affair), MRG_DATE_0, u"1820", u"Rye");
    EXPECT_TRUE(Says(Report(RegisterRpt_Create, adam), "Day, had a relationship, 1820, Rye."));
    // Seth was not kept in a variable, so he is found again as the first child of Adam's first
    // marriage.
    EXPECT_TRUE(
        Says(Report(AhnentafelRpt_Create, Rec_GetChildren(*file, Rec_GetMarriages(*file, adam)[0])[0]),
             "Day, had a relationship in 1820 in Rye."));
}

TEST_F(Genealogy, NotesFactsAndTitlesFollowTheirOptions) {
    const RecordNo root = Man(u"Al Day"), marriage = Marry(root, Woman(u"Jo Fox"));
    Ind_SetTitle(*file, root, u"Dr.");
    // The braces and the backslash look like RTF codes, but they have to come out as plain text.
    Note_Set(*file, IndRef(root), u"{\\b x}");
    Note_Set(*file, MrgRef(marriage), u"It rained.");
    Fact(IndRef(root), IND_DATE_0, u"1800");
    Fact(IndRef(root), IND_DATE_0, u"1801", u"Rye", 1);
    Ind_SetFactLine(*file, root, IND_DEATH_CAUSE, u"Fever");
    Fact(MrgRef(marriage), MRG_DATE_0, u"1830");
    const std::pair<StyleKey, const char*> options[] = {
        {Opt::ReportTitles, "Dr. Al"},
        {Opt::IndividualNotes, "Notes for Dr. Al Day:\n{\\b x}\n"},
        {Opt::MarriageNotes, "Marriage notes for Al Day and Jo Fox:\nIt rained.\n"},
        {Opt::MoreFacts, "More about Dr. Al Day:\nCause of death: Fever\n"},
        {Opt::AllOccurrences, "\nBirth 2: 1801, Rye\n"},
        {Opt::MarriageFacts, "More about Al Day and Jo Fox:\nMarriage: 1830\n"}};
    // Each option is tried off and then left on for the next ones. The order of the table counts:
    // "Notes for Dr. Al Day" needs the titles that the first row switched on.
    for (const auto& [key, words] : options) {
        Set(key, 0);
        EXPECT_FALSE(Says(Report(RegisterRpt_Create, root), words));
        Set(key, 1);
        EXPECT_TRUE(Says(Report(RegisterRpt_Create, root), words));
    }
    EXPECT_FALSE(Says(Report(RegisterRpt_Create, root), "More about Jo"));
    const RichTextDoc report = Document(RegisterRpt_Create, root);
    for (const RichParagraph& paragraph : report.paragraphs) {
        const ParaFormat& format = report.para_formats[paragraph.format];
        // A hanging first line has a negative first_indent, so both the first line and the rest
        // must stay at or right of the margin.
        EXPECT_GE(std::min(format.left_indent, format.left_indent + format.first_indent), 0)
            << ToUtf8(paragraph.text) << " begins beyond the margin";
    }

    // As GEDCOM files bring it along: when another program last changed the record.
    const FIELDCODE change = Fact_FieldCode(FactLabel_FindOrAdd(*file, false, u"Change"), FactDate);
    // A change date by itself is only housekeeping and is left out. With a text beside it, the
    // same label is told as a fact.
    Fact(IndRef(root), change, u"2007");
    EXPECT_FALSE(Says(Report(RegisterRpt_Create, root), "2007"));
    Fact(IndRef(root), change, u"2007", u"Took his wife's name");
    EXPECT_TRUE(Says(Report(RegisterRpt_Create, root), "Change: 2007, Took his wife's name\n"));
}

// An entry's number from wherever it is named, an endnote from its marks, and back from there.
TEST_F(Genealogy, EveryLinkLeadsSomewhere) {
    MakeSmiths();
    // The code in each footnote makes the three texts differ, so there are three endnotes to link
    // to and from.
    for (const FIELDCODE code : {IND_NAME, IND_DATE_0, IND_DATE_1})
        Cite(IndRef(john), code, {.footnote = u"p. " + ToUtf16(std::to_string(code))});
    for (const auto& [make, root] : {std::pair<Maker, RecordNo>(RegisterRpt_Create, john),
                                     {NgsRpt_Create, john},
                                     {AhnentafelRpt_Create, kit}}) {
        // Anchors are gathered from the whole document before any link is looked up, because links
        // lead both forward and back.
        std::set<std::pair<LinkTarget, std::uint32_t>> anchors;
        std::vector<std::pair<LinkTarget, std::uint32_t>> links;
        for (const RichParagraph& paragraph : Document(make, root).paragraphs)
            for (const RichMark& mark : paragraph.marks) {
                if (mark.kind == MarkKind::Anchor) anchors.emplace(mark.target, mark.value);
                if (mark.kind == MarkKind::Link) links.emplace_back(mark.target, mark.value);
            }
        // Without this, a report that had lost its links would pass the loop below.
        EXPECT_GT(links.size(), 10u);
        for (const auto& link : links)
            EXPECT_TRUE(anchors.contains(link)) << int(link.first) << ' ' << link.second;
    }
}

TEST_F(Genealogy, EndnotesAreSharedOnlyByTheSameWholeText) {
    const RecordNo root = Man(u"Al Day"), marriage = Marry(root, Woman(u"Jo Fox"));
    // U+FDEF is a Unicode noncharacter. The title has to be printed without it, as "Kent Wills".
    const RecordNo book = Cite_NewSourceWithFields(*file, {.title = u"Kent\uFDEF Wills", .medium = u"Book"});
    Fact(IndRef(root), IND_DATE_1, u"1870");
    Cite(IndRef(root), IND_NAME, {.footnote = u"p. 1"});
    Cite(IndRef(root), IND_DATE_0, {.footnote = u"p. 12"});
    Cite(IndRef(root), IND_DATE_1, {.footnote = u"p. 12"});
    Cite(IndRef(root), IND_DATE_1, {.source = book, .page = u"7"});
    // This source has nothing filled in, so it gets neither a mark nor an endnote.
    Cite(MrgRef(marriage), MRG_DATE_0, {.source = Cite_NewSource(*file)});
    Cite(MrgRef(marriage), MRG_DATE_0, {.footnote = u"p. 1"});
    // Birth and death share note 2 because their whole texts agree. Nothing is known of the birth
    // but its source, yet "was born" is printed so that the mark has words to follow.
    EXPECT_EQ(Report(RegisterRpt_Create, root), R"(
Generation 1
1.  Al1 Day[1] was born[2], and died in 1870[2],[3]. He married Jo Fox[4].
Endnotes
1.	p. 1
2.	p. 12
3.	Kent Wills, 7.
4.	p. 1
)");
    EXPECT_EQ(RunsThat(Document(RegisterRpt_Create, root), [](const CharFormat& f) { return f.italic; }),
              "Kent Wills");
    Set(Opt::ReportSources, SourcesInline);
    // Several sources in one bracket are numbered, and a single one is not.
    EXPECT_TRUE(Says(Report(RegisterRpt_Create, root),
                     "1870 (Sources: (1) p. 12 (2) Kent Wills, 7.). He married Jo Fox (Source: p. 1).\n"));
    Cite(IndRef(root), IND_NAME, {.footnote = u"one\r\ntwo\nthree"});
    Set(Opt::ReportSources, SourcesAsEndnotes);
    EXPECT_TRUE(Says(Report(RegisterRpt_Create, root), "one\ntwo\nthree\n"));
    Set(Opt::ReportSources, SourcesLeftOut);
    // Without sources the birth has nothing left to say, so its words disappear along with the
    // marks.
    EXPECT_EQ(Report(RegisterRpt_Create, root),
              "\nGeneration 1\n1.  Al1 Day died in 1870. He married Jo Fox.\n");
}

}  // namespace
