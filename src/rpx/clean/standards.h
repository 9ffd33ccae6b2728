#pragma once
// Brings a tree to the collection's standards: the usual preferences, tidy names with titles and nicknames in
// their own fields, and no dates that can't be.

#include <optional>
#include <string>

#include "rpx/base/append_file.h"
#include "rpx/base/tool_texts.h"
#include "search/rules/data_rules.h"

class RpxStandards {
  public:
    // Resets the file's preferences and styles. What the rules can't correct goes to `findings`, what they
    // change to `changes`.
    RpxStandards(FamilyFile& file, RpxNumber number, RpxAppendFile& findings, RpxAppendFile& changes);

    // False: a tidy name would be too long, so it stays as it is.
    bool CheckIndividual(RecordNo individual);
    void CheckMarriage(RecordNo marriage);
    std::size_t FindingCount() const { return count_; }  // none are counted without their report

  private:
    struct Correction;
    void MoveNicknames(RecordNo individual);
    bool ApplyRules(RecordNo individual, std::span<const int> rules, NameRuleMode mode);
    bool CorrectName(RecordNo individual, bool without_stars, bool all_rules);
    bool OnRuleResult(RecordNo individual, const DataRuleResult& result, Correction& correction) const;
    std::vector<std::string> NameColumns(RecordNo individual) const;
    bool IsImpossible(DateValue date) const;

    FamilyFile& file_;
    const RpxNumber number_;
    RpxAppendFile &findings_, &changes_;
    const DataRules rules_;
    bool clears_early_years_;
    std::size_t count_ = 0;
};
