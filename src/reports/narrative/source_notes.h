#pragma once
// What stands behind a fact for its citations: raised numbers of endnotes, the citations in brackets, or
// nothing.

#include <vector>

#include "reports/document/footnotes.h"

// The values of Opt::ReportSources.
enum SourcesShown : std::uint32_t { SourcesLeftOut, SourcesAsEndnotes, SourcesInline };

class SourceNotes {
  public:
    SourceNotes(const FamilyFile& file, std::uint32_t shown);

    // Endnotes are numbered as they are asked for, so ask in the order of the text. A citation that reads
    // exactly as the one before shares its endnote.
    RichPiece For(const std::vector<Citation>& citations);
    RichPiece For(RecordRef record, FIELDCODE fact);                     // its first occurrence
    std::vector<Citation> Read(RecordRef record, FIELDCODE fact) const;  // none when sources are left out

    const std::vector<RichPiece>& endnotes() const { return endnotes_; }

  private:
    RichPiece Marks(const std::vector<RichPiece>& footnotes);

    const FamilyFile& file_;
    const std::uint32_t shown_;
    Footnotes footnotes_;
    std::vector<RichPiece> endnotes_;
};
