/*
 * Writes the frame of a narrative report around the paragraphs that a derived class supplies
 * through WriteEntry. WriteItem takes one entry of list_, puts a heading before it where the
 * generation changes, and hands it on. The Begin methods open the paragraphs that carry names, and
 * WriteNotesAndFacts adds sections on the people and marriages. Sentences and fact lines draw
 * their citations from the same sources_, so WriteEnd can list the endnotes only after the entries
 * that cite them.
 */
#include "reports/narrative/narrative_report.h"

#include <utility>

#include "model/fields/fields.h"
#include "model/kin/family_links.h"
#include "model/kin/kin_words.h"
#include "model/sources/notes.h"
#include "platform/base/progress.h"
#include "platform/base/text/locale.h"
#include "texts/reports.h"
#include "texts/shared.h"

namespace {

const ParagraphKind kHeading{
    .font = FontHeadings, .align = ParaAlign::Center, .before = 3 * kReportLine / 2, .heading = true};

// A second name or a further birth date has an occurrence above 0 and so remains a further fact.
bool IsInPersonsParagraph(const RecordedFact& fact) {
    return fact.occurrence == 0 &&
           (fact.code == IND_NAME || fact.code == IND_DATE_0 || fact.code == IND_DATE_1);
}

// A marriage's beginning and ending are one fact each, of whatever kinds their occurrences are.
bool IsPreferred(const FamilyFile& file, const RecordedFact& fact) {
    // A code that is its own base passes at once; another passes only if it is the kind this
    // marriage has for that base.
    const FIELDCODE base = Field_BaseField(fact.code);
    return fact.occurrence == 0 &&
           (base == fact.code || Field_MrgKindField(file, fact.record.number, base) == fact.code);
}

}  // namespace

NarrativeReport::NarrativeReport(const ReportInput& input, GenerationList list, const ChildColumns& columns,
                                 bool small_capitals)
    : ReportDoc(input),
      list_(std::move(list)),
      sources_(input.file, Setting(Opt::ReportSources)),
      sentences_(input.file, sources_, Setting(Opt::ReportTitles)),
      columns_(columns),
      small_capitals_(small_capitals),
      facts_(input.file),
      of_people_{Setting(Opt::IndividualNotes) != 0, Setting(Opt::MoreFacts) != 0,
                 Setting(Opt::AllOccurrences) != 0},
      of_marriages_{Setting(Opt::MarriageNotes) != 0, Setting(Opt::MarriageFacts) != 0,
                    Setting(Opt::AllMarriageOccurrences) != 0} {}

void NarrativeReport::WriteItem(std::size_t item) {
    const int generation = list_.entries()[item].generation;
    // Compares with the entry before only, so the list must be sorted by generation or a heading
    // would come twice. The test for item 0 also keeps the index from going below 0.
    if (item == 0 || list_.entries()[item - 1].generation != generation)
        Paragraph(kHeading, Report_Text(Text::Generation, {Rich_Number(generation)}));
    WriteEntry(item);
}

void NarrativeReport::WriteEnd() {
    const std::vector<RichPiece>& endnotes = sources_.endnotes();
    if (endnotes.empty()) return;
    ParagraphKind heading = kHeading;
    heading.after = kReportLine / 2;
    Paragraph(heading, Report_Text(Text::Endnotes));
    constexpr int kDigit = 110;
    // Room for the longest number, its full stop and a gap: 12 endnotes give (2 + 2) * 110 = 440.
    // The first line starts that far to the left again, so the texts align behind the tab.
    const int indent = (static_cast<int>(std::to_string(endnotes.size()).size()) + 2) * kDigit;
    const ParagraphKind kind{.font = FontEndnotes, .left = indent, .first = -indent};
    for (std::uint32_t number = 1; number <= endnotes.size(); ++number) {
        if (number % 256 == 0) WaitBox_CheckAbort();
        RichPiece line;
        line.Mark(MarkKind::Anchor, number, LinkTarget::Endnote);
        line += Rich_Link(Rich_Number(number), LinkTarget::EndnoteMark, number);
        line += u".\t";
        Paragraph(kind, line += endnotes[number - 1]);
    }
}

RichPiece NarrativeReport::EntryNumber(std::size_t index) const {
    RichPiece number;
    // Anchors count places in list_ from 1, not the printed numbers, which can occur twice among
    // ancestors. LinkTo has to use the same count.
    number.Mark(MarkKind::Anchor, static_cast<std::uint32_t>(index + 1));
    number.Add(BigNum_ToText(list_.entries()[index].number) + u".", RichBold);
    return number += u"  ";
}

RichPiece NarrativeReport::LinkTo(std::size_t index, const RichPiece& text) const {
    return Rich_Link(text, LinkTarget::Entry, static_cast<std::uint32_t>(index + 1));
}

void NarrativeReport::BeginWithNames(const ParagraphKind& kind) {
    constexpr int kEightPoints = 16;  // below it nothing is left to make the small capitals smaller by
    Begin(kind);
    // The size is that of the paragraph just begun, so Begin goes first. At 16 half-points names
    // stay plain; at 17 they get small capitals. The emphasis holds until the next call.
    sentences_.SetNameEmphasis(
        small_capitals_ && font().half_points > kEightPoints ? std::uint32_t{RichSmallCaps} : 0);
    after_section_ = false;
}

void NarrativeReport::BeginPerson(bool indented) {
    BeginWithNames({.first = indented ? kReportIndent : 0, .before = kReportLine});
}

void NarrativeReport::BeginChildrenHeading() { BeginWithNames({.before = kReportLine / 2}); }

void NarrativeReport::WriteChildrenHeading(RecordNo marriage, RecordNo parent, std::size_t children) {
    BeginWithNames({.before = kReportLine / 2, .after = kReportLine / 8, .heading = true});
    out().Add(Report_Text(children == 1 ? Text::OneChild : Text::ChildrenOf,
                          {sentences_.Couple(marriage, parent)}));
}

void NarrativeReport::BeginChild(const RichPiece& number, int counter) {
    // The spacing is worked out from after_section_ before BeginWithNames clears it, so just the
    // first child after a section of notes or facts gets the extra space.
    BeginWithNames({.font = FontChildren,
                    .left = columns_.names,
                    .first = -columns_.names,
                    .before = after_section_ ? kReportLine / 2 : 0,
                    .tabs = columns_.tabs});
    out().Add(number);
    out().Add(u"\t" + String_Convert(RelText_RomanNumeral(counter), CharLower) + u".\t");
}

void NarrativeReport::WriteNotesAndFacts(RecordNo individual, const std::vector<RecordNo>& marriages,
                                         bool of_child) {
    WriteAbout(IndRef(individual), 0, of_child);
    for (const RecordNo marriage : marriages) {
        WriteAbout(IndRef(Rec_GetSpouse(file(), individual, marriage)), 0, of_child);
        WriteAbout(MrgRef(marriage), individual, of_child);
    }
}

// -> the kind of the paragraphs under the heading
ParagraphKind NarrativeReport::BeginSection(int heading, RecordRef record, RecordNo first, bool of_child) {
    const ParagraphKind body{.font = of_child ? FontChildren : FontBody,
                             .left = of_child ? columns_.names : 0};
    BeginWithNames({.font = body.font, .left = body.left, .before = kReportLine / 2, .heading = true});
    out().Add(Report_Text(heading, {record.marriage ? sentences_.Couple(record.number, first)
                                                    : sentences_.Name(record.number)}));
    // Set after BeginWithNames, which clears it; it stays set through the section's paragraphs
    // until the next one with names begins.
    after_section_ = true;
    return body;
}

void NarrativeReport::WriteAbout(RecordRef record, RecordNo first, bool of_child) {
    if (!record.number) return;
    const Sections& wanted = record.marriage ? of_marriages_ : of_people_;
    std::u16string note = wanted.notes ? Note_GetReadable(file(), record).text : u"";
    // For a note of blanks alone the search gives npos, and npos + 1 is 0, so the whole text goes
    // and no heading is written.
    note.erase(note.find_last_not_of(u" \t\r\n") + 1);
    if (!note.empty())
        Paragraph(
            BeginSection(record.marriage ? Text::MarriageNotesFor : Text::NotesFor, record, first, of_child),
            note);

    const std::vector<RichPiece> lines = wanted.facts ? FurtherFacts(record) : std::vector<RichPiece>();
    if (lines.empty()) return;
    ParagraphKind kind = BeginSection(Text::MoreAbout, record, first, of_child);
    kind.left += kReportIndent;
    kind.first = -kReportIndent;
    for (const RichPiece& line : lines) Paragraph(kind, line);
}

std::vector<RichPiece> NarrativeReport::FurtherFacts(RecordRef record) {
    const bool all = (record.marriage ? of_marriages_ : of_people_).all_occurrences;
    std::vector<RichPiece> lines;
    for (const RecordedFact& fact : facts_.FactsOf(record)) {
        // Filtered before sources_ is asked, so a fact that is left out cites nothing.
        if (IsInPersonsParagraph(fact) || (!all && !IsPreferred(file(), fact))) continue;
        const std::u16string value = facts_.Value(fact);
        const RichPiece sources = sources_.For(fact.citations);
        // A source is enough to keep a fact without a value: its label then stands alone with the
        // marks.
        if (value.empty() && sources.empty()) continue;
        const RichPiece label = facts_.Label(fact, all);
        lines.push_back(value.empty() ? label : Report_Text(Text::FactLine, {label, value}));
        lines.back() += sources;
    }
    return lines;
}
