#pragma once
// Gathers a tree's info record from its people, and makes its title: "Smith, Jones (IL, OH) 1750-1990".

#include <set>

#include "rpx/disc/place_coder.h"
#include "rpx/disc/tree_info.h"
#include "rpx/munge/tally.h"
#include "rpx/submission/submit_data.h"

class RpxTreeSummary {
  public:
    // Raises TREE_DATA_BAD when a date is required and the submitter record has none.
    RpxTreeSummary(const FamilyFile& file, const RpxSubmitData& submitter, RpxPlaceCoder& places,
                   bool require_date);

    void AddIndividual(RecordNo individual, bool is_private);  // of a private one only the surname counts
    void AddMarriage(RecordNo marriage);
    RpxTreeInfo Finish() const;

  private:
    void AddRecord(RecordRef record);

    const FamilyFile& file_;
    RpxPlaceCoder& places_;
    const int this_year_ = DateGetYear(DateSystem());
    RpxTreeInfo info_;
    RpxTextTally surnames_;
    RpxTally<int> localities_;
    std::set<int> foreign_, years_;
};

bool TreeInfo_IsRealSurname(std::u16string_view surname);  // not "?", "Unknown" or "Smith2"
std::string TreeInfo_MakeTitle(const RpxTreeInfo& info);
