#pragma once
// Fields as reports, charts and labels print them: in the forms that were chosen, shortened where they don't
// fit, with their captions. field_text.h has them as they are typed.

#include <string>

#include "model/facts/place_format.h"
#include "model/fields/fields.h"
#include "model/names/record_names.h"
#include "model/sources/footnote.h"

// Between the values of a field that has several. All but Lines also take the line breaks out of citations.
enum class Join { Lines, Blanks, Commas };

struct FieldFormat {
    int occurrence = 0;
    int date_format = 0;  // of DateToStringFormat; 0 is the file's
    PlaceForm place = PlaceFull;
    NameOptions name = {};  // its occurrence is the one above
    // It didn't fit: words take their short forms, and numbers, which would be wrong when cut, become
    // asterisks.
    bool shortened = false;
    bool citation_texts = false;  // also of citations that keep theirs out of the footnote
    FootnoteMarkers emphasis = {};
    Join join = Join::Lines;
};
struct FieldCaptions {
    Caption caption = Caption::None;
    Caption of_empty = Caption::None;  // where there is no value; an unknown father or mother has none
    bool colon = false;
    bool numbered = false;            // by the occurrence; several values are always numbered
    FIELDCODE code = FIELDCODE_NONE;  // of another field, whose caption it is to have
};

// All values of the field, each behind its caption. An address may be that of whom the person lives with.
std::u16string Field_FormatAll(const FamilyFile& file, const FieldRow& row, FIELDCODE code,
                               const FieldFormat& format = {}, const FieldCaptions& captions = {});
// "Natural Father, Adopted Mother": what views show for IND_PARENTAGES_1.
std::u16string Rec_ParentagesText(const FamilyFile& file, RecordNo individual);
