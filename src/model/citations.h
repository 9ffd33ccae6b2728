#pragma once
// Citations: what a fact's occurrence is proved by. Each names a master source and counts as one use of it.

#include <string>
#include <string_view>
#include <unordered_map>

#include "model/fact_codes.h"
#include "model/record_ref.h"
#include "storage/family_file.h"

// Frees a citation list and releases its master sources.
void Cite_FreeChain(FamilyFile& file, RecordNo list);

// The head of an occurrence's list, 0 for none. The code may be any of the fact.
RecordNo Cite_GetChain(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence = 0);

// Master sources and what takes their place, such as their numbers in another file.
using SourceMap = std::unordered_map<RecordNo, RecordNo>;
// Gives each citation the new number of its source, once. The new source gains a use; `release`: the old one
// loses it.
void Cite_RemapSources(FamilyFile& file, RecordRef record, FIELDCODE code, const SourceMap& sources,
                       int occurrence = 0, bool release = false);
