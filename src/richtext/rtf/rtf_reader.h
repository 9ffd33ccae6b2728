#pragma once
// RTF from anywhere as a document. See docs/rich-text.md.

#include <climits>
#include <string_view>

#include "richtext/document.h"

// Never fails, and opens nothing that the text names: of damaged input it gives what can be read, and of what
// isn't RTF at all the plain text. One paragraph at least. Footnotes stand in brackets within the text.
// Objects come without a size: their owner sets it (Rich_ChangeCharacters).
inline constexpr int kRtfForeignPicture = INT_MAX;  // the number of all objects that the text brings itself
RichTextDoc Rtf_Read(std::string_view rtf);
// As family files keep it.
RichTextDoc Rtf_ReadStored(std::u16string_view rtf);
