#pragma once
// What the control words of RTF do to formats. Each function tells whether the word was one of its own.
// Numbers are kept within what a page can show.

#include "richtext/document.h"
#include "richtext/rtf/rtf_tokens.h"

// Not the font and the colour: they are numbers into the document's tables.
bool Rtf_ApplyToCharacters(const RtfToken& token, CharFormat& format);

// Some settings take several words.
struct RtfParagraphState {
    ParaFormat format;
    TabStop next_tab;
    int spacing = 0;  // the last \sl
};
bool Rtf_ApplyToParagraph(const RtfToken& token, RtfParagraphState& state);

char16_t Rtf_CharacterOf(std::string_view word);  // \tab, \emdash and their like; 0 for any other word
char16_t Rtf_SymbolOf(char16_t c);             // what a letter of a symbol font looks like, if it is a bullet
bool Rtf_IsHiddenPart(std::string_view word);  // begins a group that is no part of the text
