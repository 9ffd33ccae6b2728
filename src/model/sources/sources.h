#pragma once
// Master sources: each describes one document once; citations name it. They are listed by title
// (source_index.h).

#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "storage/family_file.h"
#include "storage/indexes/source_index.h"
#include "storage/records/field_code.h"

struct MasterSource {
    std::u16string title;                                                // at most 150 characters
    std::u16string author, publication, call_number, location, quality;  // 256 each
    std::u16string comments;                                             // 2,000
    std::u16string medium;                                               // 50
    auto operator<=>(const MasterSource&) const = default;
};

RecordNo Cite_NewSource(FamilyFile& file);  // without a title
// 0 when the title is empty or taken.
RecordNo Cite_NewSourceWithFields(FamilyFile& file, const MasterSource& fields);
MasterSource Cite_ReadSource(const FamilyFile& file, RecordNo source);  // all empty for 0
void Cite_WriteSource(FamilyFile& file, RecordNo source, const MasterSource& fields);
std::u16string Cite_GetSourceTitle(const FamilyFile& file, RecordNo source);
RecordNo Cite_FindSourceByTitle(const FamilyFile& file, std::u16string_view title);
std::vector<RecordNo> Cite_ListSources(const FamilyFile& file);  // by their titles
// One field, SRC_TITLE to SRC_MEDIUM.
std::u16string Cite_GetSourceField(const FamilyFile& file, RecordNo source, FIELDCODE code);
void Cite_CopySourceField(FamilyFile& file, RecordNo from, RecordNo to, FIELDCODE code);
// Where the two begin to differ; none when they don't.
std::optional<std::size_t> Cite_CompareSourceField(const FamilyFile& file, RecordNo a, RecordNo b,
                                                   FIELDCODE code);
// With every citation of it. Raises no question.
void Cite_DeleteSource(FamilyFile& file, RecordNo source);
// Those that nobody cites. Strangers don't get them: they may tell of people who were left out.
void Cite_DeleteUncitedSources(FamilyFile& file);

// Uses: the citations that name the source. Whoever makes or drops a citation keeps the count.
void Source_AddUse(FamilyFile& file, RecordNo source);
void Source_Release(FamilyFile& file, RecordNo source);
std::uint32_t Source_GetUseCount(const FamilyFile& file, RecordNo source);
// Deleted while it still counted uses, as older files have them: it goes with the last one, and its citations
// aren't shown.
bool Source_IsDeleted(const FamilyFile& file, RecordNo source);
