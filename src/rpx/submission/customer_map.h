#pragma once
// The customer map: for each customer number a key of last name and postal code, by which IN tells whether a
// number belongs to the submitter. scripts/batch-setup writes it.

#include <string>

#include "rpx/base/work_files.h"
#include "rpx/submission/submit_data.h"

inline constexpr std::string_view RpxNoCustomerKey = "00000000";

class RpxCustomerMap {
  public:
    explicit RpxCustomerMap(const std::string& path);  // raises FILE_READ or FILE_BAD

    const std::string& path() const { return path_; }
    std::int32_t Mailing() const { return mailing_; }  // that it was made for
    std::string KeyOf(std::int32_t customer) const;    // 8 bytes in the Western Windows page

  private:
    std::string path_;
    RpxDescriptor file_;
    std::int32_t mailing_ = 0;
    std::int64_t first_ = 0, count_ = 0;
};

std::string RpxCustomer_MakeKey(const RpxSubmitData& record, bool north_american);
