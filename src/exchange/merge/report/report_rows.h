#pragma once
// The report of a merge: the pairs that were found or, afterwards, what became of them.

#include <array>
#include <string>
#include <vector>

#include "exchange/merge/match/differences.h"
#include "exchange/merge/merge_job.h"

class MergeReport {
  public:
    // Changes nothing of the job's lists. Moves the progress box, if one is open.
    MergeReport(MergeJob& job, bool after_merge);

    enum Column { Name, Birth, Remark, ColumnCount };
    std::size_t Count() const { return rows_.size(); }
    bool IsHeading(std::size_t row) const { return !rows_[row].first; }  // or blank; the text is its Name
    bool IsSource(std::size_t row) const;
    std::u16string Cell(std::size_t row, int column) const;
    // What the second and the first of the row's pair hold of the field or the relatives that it is about.
    std::array<std::u16string, 2> Details(std::size_t row) const;
    bool HasPairWithoutDifferences() const { return has_equal_pair_; }

    struct Section;

  private:
    struct Row {
        const Section* section = nullptr;  // none for a blank row
        RecordNo first = 0, second = 0;
        int text = 0;  // a heading, or a remark in place of the section's
        Difference difference = {};
    };
    void AddHeading(const Section& section);
    void AddSection(const Section& section, const PairList& pairs);
    void AddPair(const Section& section, const PairEntry& pair);
    void AddSources();
    void AddPeople();
    std::u16string ValueOf(const Row& row, bool of_second) const;

    MergeJob& job_;
    const bool after_merge_;
    const bool detailed_;  // with the pairs that are only reported
    std::vector<Row> rows_;
    bool has_equal_pair_ = false;
};
