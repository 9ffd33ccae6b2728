#pragma once
// A document as plain text: a line for each paragraph, an empty line where there is space before one, endnote
// marks as [1]. Objects are left out.

#include <string>

#include "richtext/document.h"

void PlainText_Write(const RichTextDoc& doc, const ByteSink& sink,
                     const RichProgress& progress = {});  // UTF-8
std::u16string PlainText_Of(const RichTextDoc& doc);      // without a line end behind the last paragraph
