#pragma once
// Find as you type, for every list in the order of the file's index of names.

#include <string>
#include <string_view>

#include "storage/indexes/name_index.h"

// As NameNdx_FindPrefix, but people also type names in their usual order: "John Smith" for "Smith, John".
std::uint32_t TypedName_Find(const FamilyFile& file, std::u16string_view typed,
                             std::u16string_view previous = {}, IndList list = IndList::All);
std::u16string TypedName_SurnameFirst(std::u16string_view typed);
