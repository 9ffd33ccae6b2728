// Each report in running text about one large family, with all its formats: once in full, and then what each
// of its settings changes.

#include "reports/document/source_reports.h"
#include "reports/known_family.h"
#include "reports/narrative/genealogy_reports.h"
#include "reports/narrative/source_notes.h"
#include "richtext/whole_document.h"
#include "support/changed_lines.h"

namespace {

using Settings = std::vector<std::pair<StyleKey, std::uint32_t>>;
using Variants = std::vector<std::pair<std::string, Settings>>;

// Extends the known family until each setting has something to act on. NoteReport gathers the
// lines of a report and of its variants in `all`, and each test ends by comparing that text with a
// kept one.
struct WholeReports : KnownFamily {
    // With the wife's parents and sister, grandchildren of both sexes whose children marry each other, and
    // sources that have all their parts.
    WholeReports() {
        const RecordNo karl = Person(u"Karl Dahl, Jr.", SexMale, u"1820"),
                       anna = Person(u"Anna Maria Holm", SexFemale);
        Couple(karl, anna, {Person(u"Rut Dahl", SexFemale, u"1849"), mary});
        // The second of Ida's marriages, idas[1], becomes the parents of Nils and Liv, so the
        // known family has to give her at least two.
        const std::vector<RecordNo> idas = Rec_GetMarriages(db(), ida);
        nils = Person(u"Nils Roe", SexMale, u"1900");
        liv = Person(u"Liv Roe", SexFemale, u"12 Dec 1902");
        for (const RecordNo child : {nils, liv}) Rec_AddChild(db(), child, {idas[1]});
        const RecordNo per = Person(u"Per Roe", SexMale, u"1930"),
                       siv = Person(u"Siv Lie", SexFemale, u"1931"), leo = Person(u"Leo Roe");
        // Per is the son of Nils and Siv the daughter of Liv. Their child Leo therefore descends
        // from Ida along two lines, and a report of descendants can reach him by either.
        Couple(nils, Person(u"Kaja Moe", SexFemale), {per});
        Couple(Person(u"Ulf Lie"), liv, {siv});
        Couple(per, siv, {leo});  // cousins
        // A child with only one known parent, in the youngest generation.
        Couple(leo, 0, {Person(u"Pia Roe", SexFemale)});
        // One title in the oldest generation of the reports and one among the grandchildren, for
        // the variant that leaves titles out.
        Ind_SetTitle(db(), john, u"Dr.");
        Ind_SetTitle(db(), liv, u"Prof.");
        Tell(IndRef(liv), IND_DATE_1, u"2000");
        Fact(IndRef(liv), u"Occupation", u"1925", u"Chemist");
        // Two paragraphs, so that the break inside a note is part of the kept text too.
        Note_Set(db(), IndRef(liv), u"She found a new colour.\r\nNobody else did.");
        Tell(MrgRef(idas[1]), Field_MrgKindField(db(), idas[1], MRG_DATE_0), u"1901", 1);
        // Wills has a value in each field given here, while Banns has just a title and a medium.
        // The annotated bibliography thus shows both a full entry and one with gaps.
        const RecordNo wills = Cite_NewSourceWithFields(db(), {.title = u"Wills of Kent",
                                                               .author = u"Abel, Eve",
                                                               .publication = u"Rye, 1950",
                                                               .call_number = u"7/b",
                                                               .location = u"Archive",
                                                               .quality = u"Good.",
                                                               .comments = u"Torn",
                                                               .medium = u"Book"}),
                       banns = Cite_NewSourceWithFields(db(), {.title = u"Banns", .medium = u"Film"});
        // The same source serves for two facts of one person, with different pages and with a
        // quoted text only here, so the notes have to deal with a source that comes back.
        Cite_Add(db(), IndRef(liv), IND_DATE_0, {.source = wills, .text = u"a girl", .page = u"3"});
        Cite_Add(db(), IndRef(liv), IND_DATE_1, {.source = wills, .page = u"4"});
        Cite_Add(db(), MrgRef(idas[1]), MRG_DATE_0, {.source = banns, .text = u"both of Voss"});
    }

    using Maker = std::unique_ptr<ReportDoc> (*)(const ReportInput&);
    std::vector<std::string> Lines(Maker make, int style_index, RecordNo root) {
        // The title gets 40 half points. The others start at 20 for FontEndnotes and grow by 2
        // with each slot, so the next slot has 22, and a run set in the wrong slot's font differs
        // in size.
        const auto font = [](int slot) {  // a size for each
            return CharFormat{.half_points = slot == SlotTitle ? 40 : 20 + (slot - FontEndnotes) * 2};
        };
        return InLines(make({db(), StyleOf(style_index), root, u"The Bergs", 18000, font})->Write());
    }
    void Note(const std::string& heading, const std::vector<std::string>& lines) {
        all += heading + "\n";
        // The lines are indented and the headings are not, which keeps them apart in the kept
        // text.
        for (const std::string& line : lines) all += "  " + line + "\n";
    }
    // `common`: so that the settings of the variants have something to change.
    void NoteReport(const std::string& name, Maker make, int style_index, RecordNo root,
                    const Settings& common, const Variants& variants) {
        // These go into the permanent style itself and are still there after the call.
        for (const auto& [key, value] : common) Set(style_index, key, value);
        // The measure for all variants: of each of them only the lines that differ from these are
        // noted.
        const std::vector<std::string> usual = Lines(make, style_index, root);
        Note("== " + name, usual);
        const RecordNo own = StyleOf(style_index);
        for (const auto& [heading, settings] : variants) {
            // Each variant starts from a fresh copy of the report's own style. The copy becomes
            // the permanent one because Lines looks the style up by its index; the own style and
            // the next variant stay untouched by what is set here.
            Style_SetPermanent(db(), style_index, Style_CopyToFile(db(), own, db()));
            for (const auto& [key, value] : settings) Set(style_index, key, value);
            Note("-- " + name + ", " + heading, ChangedLines(usual, Lines(make, style_index, root)));
        }
        // Without this the next report with the same index would start from the last variant. The
        // register of the wife, for example, would have two generations, since `common` doesn't
        // set that number.
        Style_SetPermanent(db(), style_index, own);
    }

    RecordNo nils = 0, liv = 0;
    // Grows with each Note. A fixture is made anew for each test, so the two kept texts don't mix.
    std::string all;
};

TEST_F(WholeReports, OfDescendantsAndAncestors) {
    // Nearly everything is turned on here, so that most variants can show what disappears when one
    // setting is turned off.
    const Settings everything = {{Opt::IndividualNotes, 1}, {Opt::MarriageNotes, 1},
                                 {Opt::MoreFacts, 1},       {Opt::AllOccurrences, 1},
                                 {Opt::MarriageFacts, 1},   {Opt::AllMarriageOccurrences, 1},
                                 {Opt::ReportTitles, 1},    {Opt::ReportSources, SourcesAsEndnotes}};
    // The last entry is also used by itself, through variants.back(), for the quarterly of the
    // husband. A new variant therefore belongs before it.
    const Variants variants = {{"without notes of people", {{Opt::IndividualNotes, 0}}},
                               {"without notes of marriages", {{Opt::MarriageNotes, 0}}},
                               {"without more facts", {{Opt::MoreFacts, 0}}},
                               {"with each fact once", {{Opt::AllOccurrences, 0}}},
                               {"without facts of marriages", {{Opt::MarriageFacts, 0}}},
                               {"with each fact of a marriage once", {{Opt::AllMarriageOccurrences, 0}}},
                               {"without titles", {{Opt::ReportTitles, 0}}},
                               {"with sources in the text", {{Opt::ReportSources, SourcesInline}}},
                               {"without sources", {{Opt::ReportSources, SourcesLeftOut}}},
                               {"of an immigrant", {{Opt::Immigrant, 1}}},
                               {"of two generations", {{Opt::Generations, 2}}}};
    NoteReport("Register of the husband", RegisterRpt_Create, PermRegister, john, everything, variants);
    // An empty list of variants notes the report in its usual form only.
    NoteReport("Register of the wife", RegisterRpt_Create, PermRegister, mary, everything, {});
    NoteReport("Quarterly of the husband", NgsRpt_Create, PermNgs, john, everything, {variants.back()});
    NoteReport("Quarterly of the wife", NgsRpt_Create, PermNgs, mary, everything, {});
    NoteReport("Ahnentafel of a grandson", AhnentafelRpt_Create, PermAhnentafel, nils, everything, variants);
    NoteReport("Ahnentafel of a granddaughter", AhnentafelRpt_Create, PermAhnentafel, liv, everything, {});
    // The reports are compared as one text, so the order of the calls above is part of what is
    // kept.
    ExpectAsKept("whole_genealogies", all);
}

TEST_F(WholeReports, OfSources) {
    // The root is 0 because these reports take their people from the group. Each switch is tried
    // alone and then both together.
    NoteReport("Bibliography", BiblioRpt_Create, PermBibliography, 0, {{Opt::Group, GroupEveryone}},
               {{"annotated", {{Opt::Annotated, 1}}},
                {"with other footnotes", {{Opt::UnlinkedFootnotes, 1}}},
                {"annotated, with other footnotes", {{Opt::Annotated, 1}, {Opt::UnlinkedFootnotes, 1}}}});
    // Whom and what both begin with no restriction, so that the variants can narrow one of them at
    // a time.
    NoteReport("Documented Events", DocEvtRpt_Create, PermDocumentedEvents, 0,
               {{Opt::Group, GroupEveryone},
                {Opt::DocumentedWhom, DocumentedOrNot},
                {Opt::DocumentedWhat, DocumentedOrNot}},
               {{"only the documented", {{Opt::DocumentedWhom, DocumentedOnly}}},
                {"only what is documented", {{Opt::DocumentedWhat, DocumentedOnly}}},
                {"only what is not documented", {{Opt::DocumentedWhat, UndocumentedOnly}}},
                {"in full", {{Opt::DocumentedFull, 1}}}});
    ExpectAsKept("whole_source_reports", all);
}

}  // namespace
