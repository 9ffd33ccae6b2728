#pragma once
// Citations: what a fact's occurrence is proved by. Each may name a master source (sources.h) and counts as
// one use of it; the rest is its own. The code may be any of the fact; death cause and medical notes have
// citations too.

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "model/facts/fact_codes.h"
#include "model/people/record_ref.h"
#include "storage/family_file.h"

struct Citation {
    RecordNo source = 0;
    std::u16string text;      // at most 2,000 characters
    std::u16string page;      // 256
    std::u16string footnote;  // 3,200; empty: made from the source (footnote.h)
    bool shows_text = false;  // the footnote includes the text
    bool operator==(const Citation&) const = default;
};

// Positions count from 0. Citations of a deleted source are passed over, and go with the list's next change.
std::vector<Citation> Cite_Read(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence = 0);
inline int Cite_Count(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence = 0) {
    return static_cast<int>(Cite_Read(file, record, code, occurrence).size());
}
bool Cite_HasAny(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence = 0);

// False, and nothing changed, when an occurrence's citations would take more than 32,767 characters.
bool Cite_Add(FamilyFile& file, RecordRef record, FIELDCODE code, const Citation& citation,
              int occurrence = 0);
bool Cite_Replace(FamilyFile& file, RecordRef record, FIELDCODE code, int position, const Citation& citation,
                  int occurrence = 0);
// The last citation of a name, birth, death or marriage that says nothing else takes the occurrence with it.
void Cite_Delete(FamilyFile& file, RecordRef record, FIELDCODE code, int position, int occurrence = 0);

// Gives `to` the citations of `from` that it lacks, those that would read alike, or that `alike` takes for
// the same, counting as one. False when some didn't fit.
using CitationTest = bool (*)(const Citation&, const Citation&);
bool Cite_Merge(FamilyFile& file, RecordRef from, RecordRef to, FIELDCODE code, int from_occurrence,
                int to_occurrence, CitationTest alike = nullptr);
// Whether all would fit.
bool Cite_CanMerge(const FamilyFile& file, RecordRef from, RecordRef to, FIELDCODE code, int from_occurrence,
                   int to_occurrence, CitationTest alike = nullptr);
// The first occurrence's citations replace those of `to`; the alternates' are added to its alternates.
// False when some didn't fit.
bool Cite_Copy(FamilyFile& file, RecordRef from, FIELDCODE code, RecordRef to, FIELDCODE to_code);
// Of the first occurrences.
void Cite_Swap(FamilyFile& file, RecordRef a, FIELDCODE code_a, RecordRef b, FIELDCODE code_b);
// Frees a citation list and releases its master sources.
void Cite_FreeChain(FamilyFile& file, RecordNo list);
// The head of an occurrence's list, 0 for none.
RecordNo Cite_GetChain(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence = 0);

// Master sources and what takes their place, such as their numbers in another file.
using SourceMap = std::unordered_map<RecordNo, RecordNo>;
// Gives each citation the new number of its source, once. The new source gains a use; `release`: the old one
// loses it.
void Cite_RemapSources(FamilyFile& file, RecordRef record, FIELDCODE code, const SourceMap& sources,
                       int occurrence = 0, bool release = false);
// The same with `release`, for all citations of a record.
void Cite_ReplaceSources(FamilyFile& file, RecordRef record, const SourceMap& sources);
// Takes out every citation of a source, wherever it is, and the custom facts that said nothing else.
void Cite_RemoveSourceEverywhere(FamilyFile& file, RecordNo source);
