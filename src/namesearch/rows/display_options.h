#pragma once
// What the journal and the report list, and in which order, as their styles say.

#include <optional>
#include <set>
#include <string>
#include <vector>

#include "storage/styles/style.h"

// A sort value holds these in 6 bits each, the first lowest.
enum NsSortCode {
    SortByIndividual = 1,
    SortBySource,
    SortByCategory,
    SortByDate,
    SortByText,
    SortByStars,
    SortByNothing
};
constexpr std::uint32_t NsSort_Pack(int first, int then) {
    return static_cast<std::uint32_t>(then << 6 | first);
}
inline constexpr std::uint32_t NsUsualReportSort = NsSort_Pack(SortByCategory, SortByStars);
inline constexpr std::uint32_t NsUsualJournalSort = NsSort_Pack(SortByStars, SortByNothing);
std::vector<int> NsSort_Codes(std::uint32_t value);  // each once

struct NsOptions {
    bool show_done = true, show_not_done = true;
    bool Shows(bool done) const { return done ? show_done : show_not_done; }

    // The journal's
    std::uint32_t journal_sort = 0;
    std::optional<std::vector<std::u16string>> categories = {};  // none: all

    // The report's
    std::uint32_t report_sort = NsUsualReportSort;
    bool all_stars = false;                        // else only four and five
    std::optional<GroupNo> people = {};            // none: all
    std::optional<std::set<int>> source_ids = {};  // likewise
    RecordNo one_individual = 0;                   // all of his hits, whatever the others say
};
NsOptions NsOptions_Load(const FamilyFile& file, RecordNo style);  // without one_individual

// The user's choices, which the style keeps also while they aren't in force.
std::vector<std::u16string> NsOptions_GetCategories(const FamilyFile& file, RecordNo style);
void NsOptions_SetCategories(FamilyFile& file, RecordNo style, const std::vector<std::u16string>& categories);
std::set<int> NsOptions_GetSourceIds(const FamilyFile& file, RecordNo style);
void NsOptions_SetSourceIds(FamilyFile& file, RecordNo style, const std::set<int>& ids);

// Whose hits the report is to show when it is opened next. Taking him clears it.
void NsView_SetSubject(FamilyFile& file, RecordNo individual);
RecordNo NsView_TakeSubject(FamilyFile& file);

// What stands above a part of a list. The groups from five stars to all others have rows of hits.
enum NsGroup {
    GroupJournalIntro,
    GroupReportIntro,
    GroupFiveStars,
    GroupExtended,
    GroupDiscs,
    GroupOnline,
    GroupAllOthers
};
std::vector<std::u16string> Ns_CaptionLines(NsGroup group);
