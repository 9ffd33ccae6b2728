/*
 * Walks through the people who meet a criterion one hit at a time, and works out where a hit is
 * shown. The list of hits grows only when a step goes past its end, so going over earlier hits
 * costs no search. A deletion has to be passed on here, or the list would keep a record that is
 * gone.
 */
#include "search/find/find_state.h"

#include <algorithm>

#include "model/people/attachment_list.h"
#include "search/find/record_match.h"
#include "storage/styles/view_type.h"

bool Find_Next(const FamilyFile& file, FindState& state) {
    if (state.position == state.found.size()) {
        const RecordNo next = state.complete ? 0 : Crit_FindNextInd(file, *state.criterion, state.searched);
        state.complete = !next;
        if (!next) return false;
        state.found.push_back(state.searched = next);
    }
    ++state.position;
    return true;
}

void Find_OnIndDeleted(FindState& state, RecordNo individual) {
    const auto at = std::ranges::lower_bound(state.found, individual);
    if (at == state.found.end() || *at != individual) return;
    // The current hit counts as well: with 3, 7 and 9 found and position 2, deleting 7 leaves
    // position 1, so the next step gives 9 and skips nobody.
    if (static_cast<std::size_t>(at - state.found.begin()) < state.position) --state.position;
    state.found.erase(at);
    if (state.found.empty()) state.Reset();
}

int Find_ViewOfResult(const FamilyFile& file, const SearchCriterion& criterion, RecordNo individual) {
    const FIELDCODE field = criterion.field;
    if (field == IND_AKA || field == IND_REF_NUM || field == IND_IN_CALENDAR || field == SRCH_PARENTAGE)
        return LineagePage;
    if (field >= IND_DEATH_CAUSE && field <= IND_WEIGHT) return MedicalPage;
    if (field >= IND_STREET_1 && field <= IND_PHONE) return AddressPage;
    if (!Field_IsFactField(field) || Fact_IsOfMarriage(Fact_Number(field))) return FamilyPage;
    const bool is_birth_or_death = Fact_Number(field) <= 1;
    return is_birth_or_death && Crit_FirstMatchingOccurrence(file, criterion, individual) == 0 ? FamilyPage
                                                                                               : FactsPage;
}

std::optional<int> Find_NextSlot(const FamilyFile& file, const SearchCriterion& criterion, RecordRef record,
                                 int shown, int direction, const std::function<bool()>& go_round) {
    const int first = AttchFixedPositions + 1, last = Rec_GetAttchCount(file, record);
    // Starts one step outside when the shown slot isn't in the scrapbook. With slots 10 to 12 and
    // 11 shown, forward tries 12, asks, then tries 10 and 11; an empty scrapbook gives 0 without
    // asking.
    int slot = shown >= first && shown <= last ? shown : direction > 0 ? first - 1 : last + 1;
    for (int left = last - first + 1; left > 0; --left) {
        slot += direction;
        if (slot < first || slot > last) {
            if (!go_round()) return {};
            slot = direction > 0 ? first : last;
        }
        if (Crit_TestAttchSlot(file, criterion, record, slot)) return slot;
    }
    return 0;
}
