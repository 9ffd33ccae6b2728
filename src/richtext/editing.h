#pragma once
// Changes to a document with one paragraph at least. RichLayout::LayOutAgain follows them.

#include <functional>

#include "richtext/document.h"

struct RichRange {
    RichPosition begin;
    RichPosition end;
};
RichRange Rich_WholeRange(const RichTextDoc& doc);

// A document of its own, for the clipboard or for undo.
RichTextDoc Rich_Copy(const RichTextDoc& doc, RichRange range);
// The first paragraph of `text` continues the one where the range begins, and what stood behind the range
// continues its last. Replacing the result by the copy of what stood there gives the old document back.
// -> where the new text stands
RichRange Rich_Replace(RichTextDoc& doc, RichRange range, const RichTextDoc& text);
// Plain text, in the formats that it would get if it were typed there.
RichRange Rich_ReplaceText(RichTextDoc& doc, RichRange range, std::u16string_view text);
CharFormat Rich_TypingFormat(const RichTextDoc& doc, RichPosition position);  // of the character before

void Rich_ChangeCharacters(RichTextDoc& doc, RichRange range, const std::function<void(CharFormat&)>& change);
void Rich_ChangeParagraphs(RichTextDoc& doc, RichRange range, const std::function<void(ParaFormat&)>& change);
