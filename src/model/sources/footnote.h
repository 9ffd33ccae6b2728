#pragma once
// A citation as one sentence, as reports, books and exports print it. How it is punctuated follows from the
// source's medium.

#include <string>
#include <string_view>

#include "model/sources/citations.h"
#include "model/sources/sources.h"

enum FootnoteForm { FootnotePlain, FootnoteTitleOnly, FootnoteEmphasis };

// What stands before and after an emphasised title, such as the codes of a rich text.
struct FootnoteMarkers {
    std::u16string start, end;
};
inline constexpr std::size_t FootnoteMaxLength = 3200;

// The citation's own footnote if it has one. A longer one is cut.
std::u16string SrcFmt_BuildCitation(const FamilyFile& file, const Citation& citation, FootnoteForm form,
                                    const FootnoteMarkers& markers = {});
std::u16string SrcFmt_BuildCitation(const MasterSource& source, const Citation& citation, FootnoteForm form,
                                    const FootnoteMarkers& markers = {});
// Whether the plain footnote that is made from the source would be whole.
bool SrcFmt_Fits(const MasterSource& source, const Citation& citation);
