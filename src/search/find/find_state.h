#pragma once
// The search of an open family file, step by step: what was entered last, and who was found so far.

#include <functional>
#include <optional>
#include <vector>

#include "model/people/record_ref.h"
#include "search/find/find_values.h"

struct FindState {
    FindValues values;
    std::optional<SearchCriterion> criterion;  // none: no search is under way
    // A list of its own: the work marks belong to whoever used them last.
    std::vector<RecordNo> found;  // ascending
    std::size_t position = 0;     // from 1
    RecordNo searched = 0;        // the records up to here
    bool complete = false;

    RecordNo Current() const { return position ? found[position - 1] : 0; }
    bool HasNext() const { return !complete || position < found.size(); }
    void Reset() { *this = {.values = std::move(values)}; }  // the values stay
};
inline FindState& Find_GetState(const FamilyFile& file) { return File_State<FindState>(file); }

// Steps on, and searches on when it has to. False at the end: the search is complete.
bool Find_Next(const FamilyFile& file, FindState& state);
void Find_OnIndDeleted(FindState& state, RecordNo individual);

// The page that shows what was found: a ViewType.
int Find_ViewOfResult(const FamilyFile& file, const SearchCriterion& criterion, RecordNo individual);

// The next slot of a scrapbook that meets the criterion, from the one that is shown, forward (1) or back
// (-1). Each is tried once, the shown one last; `go_round` is asked at the scrapbook's end. 0 for none;
// nothing when it said no.
std::optional<int> Find_NextSlot(const FamilyFile& file, const SearchCriterion& criterion, RecordRef record,
                                 int shown, int direction, const std::function<bool()>& go_round);
