#pragma once
// What the user sees of a pair before he merges it, and what he chooses. On the left stands the record that
// goes, on the right the survivor.

#include <string>
#include <vector>

#include "exchange/merge/match/differences.h"
#include "exchange/merge/merge_job.h"

struct MergeRow {
    enum Kind {
        Values,     // only shown; where they differ, both are kept
        Choice,     // only one can be kept or, of a fact, shown from now on
        Message,    // the caption, across all columns
        Rule,       // across all columns
        ValueRule,  // across the values
    } kind = Values;
    std::u16string caption = {}, left = {}, right = {};
    bool highlight = false;
    // Of a choice:
    bool keep_left = false;
    TakenField field = {};  // what that takes
};

struct MergeSheet {
    std::vector<MergeRow> overview, differences;
    bool nothing_differs = false;  // `differences` holds a message at most

    std::vector<TakenField> Taken() const;
};
// A choice begins on the survivor's side, unless that is empty or the other one says more.
MergeSheet MergeSheet_OfPeople(MergeJob& job, const PairEntry& pair);
MergeSheet MergeSheet_OfSources(const MergeJob& job, const PairEntry& pair);

// Of a fact its name: the difference may lie in any of its parts.
std::u16string MergeDlg_Caption(const FamilyFile& file, FIELDCODE field, int number = 0);
// The value that a difference is about; of a fact its date, text and citations.
std::u16string MergeDlg_FieldText(const FamilyFile& file, RecordRef record, const Difference& difference);
// A text of more than 120 characters is shown from 20 before the position.
std::u16string MergeDlg_Shorten(std::u16string text, std::size_t position);
