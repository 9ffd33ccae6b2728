#pragma once
// Notes in a family file where the people who were just copied into it come from: their facts cite a source,
// and their notes begin with a line in brackets. Those before `first` aren't touched; a marriage is, when one
// of its partners is new.
//
// Both run inside the pending action, show the progress box, and answer the head that the notes got. The ini
// switches CMVAddSources and CMVAddIds turn them off.

#include <string>

#include "model/sources/citations.h"
#include "storage/family_file.h"

struct Contribution {
    std::uint32_t first_number = 0, second_number = 0;
    // Fields with "~" between them: title, author, publication facts, medium, comments, page, citation text.
    // Without a source, the submitter's title is the footnote of each citation.
    std::u16string submitter, source;
};
// Everybody also gets an identifier, "0012-0003-00000045": the two numbers, and that of his record in `from`,
// whose marked people the copies are. Without one, his own.
std::u16string Contrib_AddIdsAndSources(const FamilyFile* from, FamilyFile& file, RecordNo first,
                                        const Contribution& contribution);

// The source is called `title`, such as the name of the other file, and the citations tell today's date.
std::u16string CmvSrc_AddSources(FamilyFile& file, RecordNo first, std::u16string_view title);
// Whether both are such citations of one source, maybe of different days.
bool CmvSrc_IsSameMark(const Citation& a, const Citation& b);
