#pragma once
// A document as RTF, in ASCII only. See docs/rich-text.md.

#include <optional>
#include <string>

#include "richtext/document.h"

struct RtfPaper {  // 1/2400 inch
    int width = 0, height = 0;
    int left = 0, top = 0, right = 0, bottom = 0;  // margins
    int columns = 1;
};

void Rtf_Write(const RichTextDoc& doc, const ByteSink& sink, const std::optional<RtfPaper>& paper = {},
               const RichProgress& progress = {});
// For the clipboard and for texts that are stored.
std::string Rtf_Text(const RichTextDoc& doc, const std::optional<RtfPaper>& paper = {},
                     const RichProgress& progress = {});
