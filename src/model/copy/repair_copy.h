#pragma once
// The way round damage that a repair can't mend: everybody who can be read goes into a new family file.

#include <string>
#include <vector>

#include "storage/family_file.h"

struct PersonLeftOut {
    RecordNo individual = 0;
    std::u16string name;  // empty when that can't be read either
};
// Repairs, copies what is sound into a new file, and gives back `file` as it was. A file that is there
// already raises ErrorFileExists. After an error there is no new file.
std::vector<PersonLeftOut> Check_CopyRepaired(FamilyFile& file, const std::string& target);
// "57|Anna Berg" for each, with "Unidentified" in place of a missing name.
std::string Check_DescribeLeftOut(const std::vector<PersonLeftOut>& people);
