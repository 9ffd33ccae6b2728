#pragma once
// Lines: chains that hold the texts of a group of fields, such as the seven lines of an address. Most fields
// have a line to themselves.
//
// Texts are UTF-16 here and in the file; the file writes the characters of the Western Windows page's
// 0x80-0x9F block by those numbers, which is settled here.

#include <string>
#include <string_view>

#include "storage/records/chain.h"

// Place of the field's text within its line, from 0.
constexpr int Line_PartOf(FIELDCODE field) {
    if (field >= IND_STREET_1 && field <= IND_PHONE) return field - IND_STREET_1;
    if (field >= ATTCH_CAPTION && field <= ATTCH_DESCRIPTION) return field - ATTCH_CAPTION;
    if (field >= SRC_TITLE && field <= SRC_MEDIUM) return field - SRC_TITLE;
    if (field >= TODO_NOTE1 && field <= TODO_NOTE2) return field - TODO_NOTE1;
    return 0;
}

// Texts of several paragraphs: medical notes, sources, books and the research journal. No other line may hold
// line ends, and none may hold tabs and the like.
constexpr bool Line_HasParagraphs(FIELDCODE field) {
    return field == FIELDCODE_NONE || field == IND_MEDICAL || (field >= SRC_TITLE && field <= SRC_MEDIUM) ||
           field == TODO_NOTE1 || field == TODO_NOTE2;
}
constexpr bool Line_MayHold(FIELDCODE field, char16_t unit) {
    return unit >= u' ' || (Line_HasParagraphs(field) && (unit == u'\r' || unit == u'\n'));
}

// A blank that doesn't break, alone at an end of a fact's text, is a mark of the import that wrote it: the
// text is a place when it ends with one, and words when it begins with one. Only exports want to know that.
inline constexpr char16_t LineMark = u'\u00A0';
std::u16string Line_ReadMarked(const FamilyFile& file, RecordNo head, FIELDCODE field);
std::u16string_view Line_WithoutMark(std::u16string_view text);

// Without the mark. Empty when the line has no such text.
std::u16string Line_ReadPart(const FamilyFile& file, RecordNo head, FIELDCODE field);
std::size_t Line_GetPartLength(const FamilyFile& file, RecordNo head, FIELDCODE field);
// Replaces the field's text and returns the line's head, 0 when no text is left. A text ends at its first
// NUL; what the line may not hold, such as a pasted tab, becomes a blank. When the line would pass 65,534
// bytes, an error is raised and nothing changed.
RecordNo Line_WritePart(FamilyFile& file, RecordNo owner, RecordNo head, FIELDCODE field,
                        std::u16string_view text);
// A new line that holds this field's text alone; 0 when there is none.
inline RecordNo Db_CopyLinePart(FamilyFile& file, RecordNo head, FIELDCODE field, RecordNo owner) {
    return Line_WritePart(file, owner, 0, field, Line_ReadPart(file, head, field));
}
