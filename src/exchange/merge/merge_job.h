#pragma once
// One search for duplicates with the merges that follow: after an append, within one file, or of a single
// pair. The questions, the rows of the dialogs and the report all work on it.

#include <memory>
#include <set>
#include <string>
#include <unordered_map>

#include "exchange/merge/match/match_score.h"
#include "exchange/merge/records/merge_records.h"

struct MergeJob {
    explicit MergeJob(FamilyFile& target) : file(target), merger(target) {}

    FamilyFile& file;
    RecordMerger merger;
    std::unique_ptr<Matcher> matcher;  // none for a single pair
    int action = 0;                    // in which a single pair is merged
    PeoplePairs people;
    SourcePairs sources;

    // ---- of an append ----
    bool appends = false;
    std::u16string source_title;  // what the other file is called
    RecordNo first_appended = 0;  // beyond the last individual when nobody was chosen
    RecordNo people_before = 0;
    std::vector<RecordNo> old_sources;  // ascending

    std::size_t sure_done = 0;  // pairs of people.sure that have had their turn
    // Where a person's last pair stands in people.candidates.
    std::unordered_map<RecordNo, std::size_t> candidate_of;
    std::set<std::pair<RecordNo, RecordNo>> asked;  // all that ever were in people.candidates
    MarkSet sure_people;                            // the members of people.sure when it was found
};

// Fills the lists. Shows the progress box.
void Append_FindDuplicates(MergeJob& job);
bool Append_HasMatches(const MergeJob& job);
// Whether any pair became one; the user may have kept all of them apart.
bool Merge_HasMerged(const MergeJob& job);

// The sure pairs that haven't had their turn. One that needs a choice after all becomes a candidate. One
// that can't be merged without loss is kept apart, and the user is told. Shows the progress box.
void Merge_AutoMergeSure(MergeJob& job);
// Merges a pair of people.candidates, scores the pairs of their relatives anew and merges those that have
// become sure. False when there is an obstacle, of which the user was told.
bool Merge_Candidate(MergeJob& job, std::size_t index, const std::vector<TakenField>& taken);

// The user says that the pair of people.candidates are two people. A brother or sister whom that leaves
// without a double is asked about next.
void Merge_KeepApart(MergeJob& job, std::size_t index);

// The identical sources, and the differing ones that have PairMerged, become one: citations name the
// survivor. Called again, it does those that were decided since. Shows the progress box.
void MergeSrc_ApplyMerges(MergeJob& job);
