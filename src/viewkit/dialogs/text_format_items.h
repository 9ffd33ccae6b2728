#pragma once
// Which texts a kind of style has, and what of them can be changed.

#include <string>
#include <vector>

#include "viewkit/dialogs/text_format_dialog.h"

struct FormattedText {
    std::u16string name;
    unsigned slot = 0;  // sub-index of its keys: the line's number, or a StyleSlot
};

// What can't be changed.
enum TextParts { PartColor = 1, PartAlignment = 2, PartSize = 0x10, PartUnderline = 0x20 };

struct TextFormatRules {
    std::vector<FormattedText> texts;
    int fixed = 0;  // TextParts
    std::uint32_t title = 0;
    int shown_size = 0;  // whatever is set; 0 what is set
};
TextFormatRules TextFmt_RulesOf(const FamilyFile& file, const TextFormat& format);
