/*
 * Turns the citations of a fact into what the text shows behind it: raised links to endnotes, or
 * the citations themselves in brackets. For gets a footnote text for each citation, drops the
 * empty ones and hands the rest to Marks or InBrackets. Marks adds to a list of endnotes that
 * lasts from call to call, so the order of calls decides the numbers.
 */
#include "reports/narrative/source_notes.h"

#include <algorithm>

#include "reports/document/report_doc.h"
#include "texts/reports.h"

namespace {

// Each once: a name and a wedding side by side often have the same source.
RichPiece InBrackets(std::vector<RichPiece> footnotes) {
    // The first of equal texts stays: A, B, A leaves A, B. Erasing begins behind `one`, so `one`
    // remains valid.
    for (auto one = footnotes.begin(); one != footnotes.end(); ++one)
        footnotes.erase(std::remove_if(one + 1, footnotes.end(),
                                       [&](const RichPiece& other) { return other.text() == one->text(); }),
                        footnotes.end());
    if (footnotes.size() == 1) return Report_Text(Text::OneInline, {footnotes[0]});
    RichPiece all;
    // These numbers start at 1 in each pair of brackets and have nothing to do with endnotes_.
    for (std::size_t i = 0; i < footnotes.size(); ++i)
        all += Report_Text(Text::NumberedInline, {Rich_Number(i + 1), footnotes[i]});
    return Report_Text(Text::SeveralInline, {all});
}

}  // namespace

SourceNotes::SourceNotes(const FamilyFile& file, std::uint32_t shown)
    : file_(file),
      shown_(shown > SourcesInline ? SourcesLeftOut : shown),
      footnotes_(file, shown == SourcesInline ? u' ' : kRichLineBreak) {}

RichPiece SourceNotes::For(const std::vector<Citation>& citations) {
    if (shown_ == SourcesLeftOut) return {};
    std::vector<RichPiece> footnotes;
    for (const Citation& citation : citations)
        if (RichPiece footnote = footnotes_.Of(citation); !footnote.empty())
            footnotes.push_back(std::move(footnote));
    if (footnotes.empty()) return {};
    return shown_ == SourcesInline ? InBrackets(std::move(footnotes)) : Marks(footnotes);
}

RichPiece SourceNotes::For(RecordRef record, FIELDCODE fact) { return For(Read(record, fact)); }

std::vector<Citation> SourceNotes::Read(RecordRef record, FIELDCODE fact) const {
    return shown_ == SourcesLeftOut ? std::vector<Citation>() : Cite_Read(file_, record, fact);
}

RichPiece SourceNotes::Marks(const std::vector<RichPiece>& footnotes) {
    RichPiece marks;
    for (const RichPiece& footnote : footnotes) {
        // Only the last endnote is compared. A, A, B at the start gives the marks 1 and 2; a later
        // fact with B shows 2 again, but one with A gets endnote 3.
        const bool is_new = endnotes_.empty() || endnotes_.back().text() != footnote.text();
        if (!is_new && !marks.empty()) continue;
        if (is_new) endnotes_.push_back(footnote);
        const auto number = static_cast<std::uint32_t>(endnotes_.size());
        if (!marks.empty()) marks.AddPiece(Report_Text(Text::BetweenMarks), RichRaised);
        // A repeated mark is no anchor, so that each anchor number occurs only once.
        if (is_new) marks.Mark(MarkKind::Anchor, number, LinkTarget::EndnoteMark);
        marks += Rich_Link(Rich_Number(number, RichRaised), LinkTarget::Endnote, number);
    }
    return marks;
}
