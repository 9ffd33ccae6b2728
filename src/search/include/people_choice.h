#pragma once
// A set of people while the user is choosing them. It lives in memory; the file's groups change only by
// Group_SetMembers.

#include <span>
#include <vector>

#include "storage/indexes/groups.h"

class PeopleChoice {
  public:
    PeopleChoice(const FamilyFile& file, std::span<const RecordNo> members, GroupOrder order);

    // Rows, from 0, in the order that was set.
    int Count() const { return static_cast<int>(rows_.size()); }
    RecordNo At(int row) const {
        return row >= 0 && row < Count() ? rows_[static_cast<std::size_t>(row)] : 0;
    }
    int RowOf(RecordNo individual) const;  // -1: not chosen
    void SetOrder(GroupOrder order);
    const std::vector<RecordNo>& Members() const { return members_; }  // as they were added

    // Both answer those for whom it changed something.
    std::vector<RecordNo> Add(std::span<const RecordNo> people);
    std::vector<RecordNo> Remove(std::span<const RecordNo> people);

  private:
    void ListRows();

    const FamilyFile& file_;
    GroupOrder order_ = GroupOrder::Stored;
    std::vector<RecordNo> everybody_;  // in that order
    std::vector<RecordNo> members_, rows_;
    MarkSet has_;
};

// Each person once, however many lines lead there. The root comes first.
std::vector<RecordNo> People_Ancestors(const FamilyFile& file, RecordNo root);
std::vector<RecordNo> People_Descendants(const FamilyFile& file, RecordNo root, bool with_spouses);
std::vector<RecordNo> People_Everybody(const FamilyFile& file, IndOrder order = IndOrder::ByName);

// As they were added. The group is left in that order.
std::vector<RecordNo> Group_ListMembers(FamilyFile& file, GroupNo group);
void Group_SetMembers(FamilyFile& file, GroupNo group, std::span<const RecordNo> members);
