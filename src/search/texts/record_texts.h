#pragma once
// All texts of an individual or a marriage, for whoever searches or changes them without caring what they
// are.

#include <string>
#include <string_view>
#include <vector>

#include "model/people/record_ref.h"
#include "storage/family_file.h"
#include "storage/records/field_code.h"

struct RecordText {
    enum Kind { Field, CitationText, CitationPage, CitationFootnote, Attachment, Note } kind = Field;
    FIELDCODE field = FIELDCODE_NONE;  // of a citation: the text that it proves
    int occurrence = 0;
    int citation = 0;
    RecordNo attachment = 0;
    std::u16string text = {};
};

// Each once, and none that is empty but a citation's footnote, which stands for the citation. A fact's
// occurrences come from the last to the first, each with its citations; then the scrapbook and the note. So
// storing one of them never moves those that follow.
std::vector<RecordText> Rec_ListTexts(const FamilyFile& file, RecordRef record);

// The most characters that it may have.
inline constexpr std::size_t NoTextLimit = std::u16string::npos;
std::size_t Rec_GetTextLimit(const RecordText& place);

// Nothing is asked: a fact of which nothing is left goes. False, and nothing changed, when the citations of a
// fact have no room for it. Call Fact_Sort when the record is done.
bool Rec_StoreText(FamilyFile& file, RecordRef record, const RecordText& place, std::u16string_view text);

// The dates' codes of the facts that the record has, and IND_NAME. A marriage's come by their places,
// MRG_DATE_0 and MRG_DATE_1, whatever kind or status they tell of.
std::vector<FIELDCODE> Rec_ListFactCodes(const FamilyFile& file, RecordRef record);
