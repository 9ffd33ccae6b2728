#pragma once
// What the three genealogy reports share: generation headings, lists of children, notes and further facts,
// endnotes. The styles (genealogy_reports.h) hold only what differs.

#include "reports/document/recorded_facts.h"
#include "reports/document/report_doc.h"
#include "reports/narrative/generation_list.h"
#include "reports/narrative/sentences.h"

// The columns of a list of children: their tab stops, and where the names stand.
struct ChildColumns {
    std::vector<TabStop> tabs;
    int names = 0;
};
inline const ChildColumns kRegisterColumns{{{960, TabAlign::Right}}, 1140};      // number, counter
inline const ChildColumns kWideColumns{{{360}, {1320, TabAlign::Right}}, 1500};  // sign, number, counter

class NarrativeReport : public ReportDoc {
  protected:
    NarrativeReport(const ReportInput& input, GenerationList list, const ChildColumns& columns,
                    bool small_capitals);

    // The entry's paragraph with all that follows it.
    virtual void WriteEntry(std::size_t index) = 0;

    // "12.  " in bold, with the anchor that links lead to.
    RichPiece EntryNumber(std::size_t index) const;
    RichPiece LinkTo(std::size_t index, const RichPiece& text) const;
    void BeginPerson(bool indented);
    void BeginChildrenHeading();
    void WriteChildrenHeading(RecordNo marriage, RecordNo parent, std::size_t children);
    // Up to where the name stands.
    void BeginChild(const RichPiece& number, int counter);

    // Notes and further facts, as the options ask: the individual's, then those of the spouse in each of
    // these marriages and of the marriage itself. `individual` may be 0.
    void WriteNotesAndFacts(RecordNo individual, const std::vector<RecordNo>& marriages, bool of_child);

    GenerationList list_;
    SourceNotes sources_;
    Sentences sentences_;

  private:
    std::size_t ItemCount() const final { return list_.entries().size(); }
    void WriteItem(std::size_t item) final;
    void WriteEnd() final;

    void BeginWithNames(const ParagraphKind& kind);
    ParagraphKind BeginSection(int heading, RecordRef record, RecordNo first, bool of_child);
    void WriteAbout(RecordRef record, RecordNo first, bool of_child);
    std::vector<RichPiece> FurtherFacts(RecordRef record);

    const ChildColumns columns_;
    const bool small_capitals_;
    const FactWalk facts_;
    bool after_section_ = false;
    struct Sections {
        bool notes, facts, all_occurrences;
    };
    const Sections of_people_, of_marriages_;
};
