#pragma once
// Master sources: each describes one document once; citations name it. They are listed by title
// (source_index.h).

#include <string>
#include <string_view>

#include "storage/family_file.h"
#include "storage/source_index.h"

struct MasterSource {
    std::u16string title;                                                // at most 150 characters
    std::u16string author, publication, call_number, location, quality;  // 256 each
    std::u16string comments;                                             // 2,000
    std::u16string medium;                                               // 50
};

RecordNo Cite_NewSource(FamilyFile& file);  // without a title
// 0 when the title is empty or taken.
RecordNo Cite_NewSourceWithFields(FamilyFile& file, const MasterSource& fields);
MasterSource Cite_ReadSource(const FamilyFile& file, RecordNo source);  // all empty for 0
void Cite_WriteSource(FamilyFile& file, RecordNo source, const MasterSource& fields);
std::u16string Cite_GetSourceTitle(const FamilyFile& file, RecordNo source);
RecordNo Cite_FindSourceByTitle(const FamilyFile& file, std::u16string_view title);
// With every citation of it. Raises no question.
void Cite_DeleteSource(FamilyFile& file, RecordNo source);

// Uses: the citations that name the source. Whoever makes or drops a citation keeps the count.
void Source_AddUse(FamilyFile& file, RecordNo source);
void Source_Release(FamilyFile& file, RecordNo source);
std::uint32_t Source_GetUseCount(const FamilyFile& file, RecordNo source);
