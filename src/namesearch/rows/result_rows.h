#pragma once
// The rows of a report, as a tree: what a row stands for is its children, which show while it is expanded.

#include <memory>

#include "namesearch/report/report_file.h"
#include "namesearch/rows/display_options.h"

enum class NsRowKind {
    Caption,
    Group,       // of matches
    More,        // the group's last row, for those behind its first ten
    Single,      // a result: one hit
    SameRecord,  // a result: hits of one record, with the same stars
    Couple,      // a result: hits of spouses, with the same stars
    ListHead,    // below a result: its source
    Member,      // below a result: one of its hits
    Detail,      // below a member: what the archive has
};

struct NsRow {
    NsRowKind kind = NsRowKind::Caption;
    NsGroup group = GroupReportIntro;
    std::size_t number = 0;   // of a caption's line or a detail; how many results a group or More stands for
    NsHitNo hit = NoHit;      // of a result: the one that stands for it
    RecordNo individual = 0;  // of a result: who is named for it
    std::shared_ptr<const std::vector<NsHitNo>> merged = {};  // of a result: all its hits
    bool expanded = false;
    std::vector<NsRow> children = {};

    bool IsResult() const { return merged != nullptr; }
};

struct NsResults {
    std::vector<NsRow> rows;
    bool one_row_per_hit = false;  // in the order of the people, a result stands with each of its own
    // Of the results that are listed.
    int hits = 0, new_hits = 0;
    int top_level = 0;  // of the new ones
};

// Groups come expanded. Results have no children yet. While discs are still to be searched there are no rows.
NsResults NsResults_Build(const FamilyFile& file, const NsFile& report, const NsOptions& options);
// Of results and their members; a result is done when all its hits are.
bool NsRow_IsDone(const NsFile& report, const NsRow& row);
bool NsRow_IsMarked(const NsFile& report, const NsRow& row);
