#pragma once
// Gives the places of a tree their regions, and writes each verdict into the report of approximate locations.

#include <string>
#include <unordered_map>

#include "model/people/record_ref.h"
#include "rpx/base/append_file.h"
#include "rpx/base/work_folders.h"
#include "storage/family_file.h"
#include "storage/records/field_code.h"

class RpxPlaceCoder {
  public:
    RpxPlaceCoder(const FamilyFile& file, RpxNumber number, RpxAppendFile& report)
        : file_(file), number_(number), report_(report) {}

    // 0 for no place and for an unknown one. The line tells which file the code is for, and names the person.
    int Code(RecordRef record, FIELDCODE field, RecordNo person, RpxCdFile purpose);

  private:
    const FamilyFile& file_;
    const RpxNumber number_;
    RpxAppendFile& report_;
    std::unordered_map<std::u16string, int> known_;  // a family keeps to few places
};
