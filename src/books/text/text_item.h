#pragma once
// The text of a title page or text item, with its pictures: out of the family file and back. No window.

#include <span>

#include "richtext/editing.h"
#include "search/texts/text_pattern.h"
#include "storage/books/book_objects.h"

struct BookText {
    RichTextDoc doc;
    // By RichObject::number. The size that counts is the object's in the document; one without a width hasn't
    // been sized yet.
    std::vector<BookObjEntry> pictures;
};

// Writes nothing. Pictures that are no longer in the scrapbook are left out, and `lost` tells so.
BookText BookText_Load(const FamilyFile& file, const BookItem& item, bool* lost = nullptr);
// Part of the pending action.
void BookText_Save(FamilyFile& file, const BookItem& item, const BookText& text);
// With only the pictures that stand in the range.
BookText BookText_Copy(const BookText& text, RichRange range);

// ---- pictures ----

struct TextPicture {
    RichPosition at;
    RichObject object;
    RichRange range() const { return {at, {at.paragraph, at.offset + 1}}; }
};
std::vector<TextPicture> BookText_FindPictures(const RichTextDoc& doc);  // in the text's order
std::optional<TextPicture> BookText_PictureAt(const RichTextDoc& doc, RichPosition at);
void BookText_SetPicture(RichTextDoc& doc, const TextPicture& picture);  // of one that stands there
// Takes out those that `goes` names. False when there are none.
bool BookText_DropPictures(RichTextDoc& doc, const std::function<bool(const RichObject&)>& goes);
// A text of nothing but this picture, in the letters of its surroundings.
RichTextDoc BookText_OfPicture(const RichObject& object, const CharFormat& letters);

// ---- as one string, for spelling and for Find and Replace ----

std::u16string BookText_Flat(const RichTextDoc& doc);  // LF between paragraphs
RichRange BookText_RangeOf(const RichTextDoc& doc, TextSpan span);
// Each replacement looks like the first letter that it replaces. The spans ascend.
void BookText_Replace(RichTextDoc& doc, std::span<const TextSpan> spans, std::u16string_view replacement);
