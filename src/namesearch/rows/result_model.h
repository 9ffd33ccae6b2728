#pragma once
// A report's rows as the user goes through them: the lines that show, one below the other and counted from 0;
// opening and closing rows; his marks.

#include <set>

#include "namesearch/rows/result_rows.h"

// Names a group or a result in a way that outlasts a rebuild, as long as the hits keep their positions.
struct NsPosition {
    NsRowKind kind = NsRowKind::Single;  // for all results
    NsGroup group = GroupReportIntro;
    NsHitNo hit = NoHit;
    auto operator<=>(const NsPosition&) const = default;
};

class NsModel {
  public:
    // Both must outlive it. `turned`: what SaveExpanded said of an earlier one.
    NsModel(const FamilyFile& file, NsFile& report, NsOptions options,
            const std::set<NsPosition>& turned = {});
    NsModel(const NsModel&) = delete;
    NsModel& operator=(const NsModel&) = delete;

    const NsResults& results() const { return results_; }
    const NsOptions& options() const { return options_; }
    std::size_t LineTotal() const { return lines_.size(); }
    const NsRow& Row(std::size_t line) const { return *lines_.at(line).row; }

    void Expand(std::size_t line);  // a result's members come expanded. ErrorDamagedBuffer when their details
                                    // are damaged
    // What isn't open closes the result or member that it belongs to. -> the line of what was closed.
    std::size_t Collapse(std::size_t line);

    // Of a result, with all its hits, or of a member. The report has the marks then, and is to be saved. Rows
    // that the options don't show any more are gone.
    void SetDone(std::size_t line, bool done);
    void SetMarked(std::size_t line, bool marked);  // a member marks its whole result

    // None for a caption; below a result, the result.
    std::optional<NsPosition> Describe(std::size_t line) const;
    std::optional<std::size_t> Locate(const NsPosition& position) const;
    std::set<NsPosition> SaveExpanded() const;  // the rows that the user has opened or closed

  private:
    struct Line {
        NsRow* row;
        std::size_t parent;  // its own number at the top
    };
    void Build(const std::set<NsPosition>& turned);
    void Open(NsRow& row);
    void ListLines();
    void ListLines(std::vector<NsRow>& rows, std::optional<std::size_t> parent);
    std::size_t ResultLine(std::size_t line) const;  // itself, unless it lies below a result
    NsPosition PositionOf(const NsRow& row) const;
    std::vector<NsHitNo> HitsOf(const NsRow& result) const;
    std::vector<NsHitNo> HitsToMark(const NsRow& row) const;

    const FamilyFile& file_;
    NsFile& report_;
    const NsOptions options_;
    NsResults results_;
    std::vector<Line> lines_;
};
