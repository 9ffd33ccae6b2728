/*
 * Builds a small family record by record and turns a report about it into plain text that a test
 * can compare or search. Person, Marry, Fact and Cite write to the file that ModelTest provides,
 * and Set changes the one style chosen in the constructor. Document runs a report maker on that
 * file and style; Report goes through it and flattens the result, while RunsThat takes a finished
 * document and picks words by their format.
 */
#pragma once
// Small families, and what a report in running text says about them.

#include "model/facts/facts.h"
#include "model/model_test.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "reports/document/report_doc.h"
#include "richtext/text_writer.h"
#include "storage/styles/style.h"

class RichReportTest : public ModelTest {
  protected:
    using Maker = std::unique_ptr<ReportDoc> (*)(const ReportInput&);

    // ModelTest is constructed first, so `file` must already hold a file when the style is looked
    // up in it.
    explicit RichReportTest(PermanentStyle index) : style(Style_GetPermanent(*file, index)) {}

    RecordNo Person(Sex sex, std::u16string_view name, RecordNo parents = 0) {
        const RecordNo person = Rec_NewInd(*file, sex);
        Ind_SetName(*file, person, IND_NAME, Name_SetText(name));
        // `parents` is the record of a marriage, such as Marry returns; 0 leaves the person
        // without parents.
        if (parents) Rec_AddChild(*file, person, {parents});
        return person;
    }
    RecordNo Man(std::u16string_view name, RecordNo parents = 0) { return Person(SexMale, name, parents); }
    RecordNo Woman(std::u16string_view name, RecordNo parents = 0) {
        return Person(SexFemale, name, parents);
    }
    RecordNo Marry(RecordNo husband, RecordNo wife) {
        const RecordNo marriage = Rec_NewMrg(*file);
        // Either partner may be 0, which gives a marriage with one known partner.
        if (husband) Rec_AddMarriage(*file, husband, marriage, true);
        if (wife) Rec_AddMarriage(*file, wife, marriage, false);
        return marriage;
    }
    void Fact(RecordRef record, FIELDCODE code, std::u16string_view date, std::u16string_view place = {},
              int occurrence = 0) {
        Fact_SetDate(*file, record, code, occurrence, DateFromString(file.get(), date).date);
        Fact_SetLineText(*file, record, code, occurrence, place);
    }
    void Cite(RecordRef record, FIELDCODE code, const Citation& citation) {
        Cite_Add(*file, record, code, citation);
    }
    void Set(StyleKey key, std::uint32_t value) { Style_SetValue(*file, style, key, value); }

    RichTextDoc Document(Maker make, RecordNo root = 0) {
        const auto report = make({*file, style, root, u"Title", 18000, [](int) { return CharFormat(); }});
        RichTextDoc doc = report->Write();
        // Read after Write and from the same report, so `warning` belongs to the latest report a
        // test has run.
        warning = report->Warning();
        return doc;
    }
    // Without the title and without empty lines. Blanks that hold a line together are plain ones.
    std::string Report(Maker make, RecordNo root = 0) {
        // The added break ends the last line like the others and makes sure that the search below
        // finds one: "Title\n\nBanns." becomes "\nBanns.\n".
        std::u16string words = PlainText_Of(Document(make, root)) + u"\n";
        std::ranges::replace(words, u'\u00A0', u' ');
        std::string text = ToUtf8(words);
        text.erase(std::unique(text.begin(), text.end(), [](char a, char b) { return a == '\n' && b == a; }),
                   text.end());
        return text.substr(text.find('\n'));
    }
    // The runs whose format passes the test, with | between them.
    template <typename Test>
    static std::string RunsThat(const RichTextDoc& doc, Test test) {
        std::string found;
        for (const RichParagraph& paragraph : doc.paragraphs)
            Rich_Walk(
                paragraph.text, paragraph.runs, {},
                [&](std::u16string_view text, std::uint32_t format) {
                    // A run names its format by its index in char_formats.
                    if (test(doc.char_formats[format])) found += (found.empty() ? "" : "|") + ToUtf8(text);
                },
                [](const RichMark&) {});
        return found;
    }

    const RecordNo style;
    int warning = 0;
};

inline testing::AssertionResult Says(const std::string& report, const std::string& words) {
    if (report.find(words) != report.npos) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "no \"" << words << "\" in" << report.substr(0, 4000);
}
