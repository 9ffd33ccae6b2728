#pragma once
// The citations of a fact, one at a time, as the Sources dialog edits them. No windows.
//
// A footnote that the user leaves alone is kept empty, and follows the source, page and text.

#include "editors/sources/source_action.h"
#include "model/sources/citations.h"
#include "model/sources/sources.h"

struct CitedFact {
    RecordRef record;
    FIELDCODE code = 0;  // any of the fact
    int occurrence = 0;  // the count of occurrences: a new one, which the first citation makes
};

class CitationEdit {
  public:
    CitationEdit(FamilyFile& file, const CitedFact& fact, bool in_callers_action = false);

    // Positions count from 1; behind the last one stands a new citation. What isn't stored is dropped.
    void Show(int position);
    int Position() const { return position_; }
    int Count() const { return count_; }

    const Citation& Shown() const { return citation_; }
    const MasterSource& Source() const { return source_; }
    std::u16string Footnote() const;  // as it is printed

    void SetPage(std::u16string_view page);
    void SetText(std::u16string_view text);
    void SetShowsText(bool on) { citation_.shows_text = on; }
    void SetFootnote(std::u16string_view footnote);  // empty: the automatic one
    // The source's other fields: written with the citation.
    void SetSourceFields(const MasterSource& fields);

    void TakeSource(RecordNo source);  // 0: none
    // These two write at once. The first makes the source if there is none of that title.
    void TakeSourceByTitle(const std::u16string& title);
    bool RenameSource(const std::u16string& title);  // false: another source has it

    enum Result { Stored, Emptied /* only Delete takes a citation away */, TooLong };
    Result Store();
    // False: the occurrence consisted of this citation, and is gone with it.
    bool Delete();
    // At the end: tidies the fact's occurrences. True when the file has changed.
    bool Finish();

  private:
    std::u16string AutomaticFootnote() const;

    const FamilyFile& file_;
    SourceAction action_;
    CitedFact fact_;
    int position_ = 1, count_ = 0;
    Citation citation_, stored_;
    MasterSource source_;
    bool source_changed_ = false;
    bool fact_gone_ = false;
};
