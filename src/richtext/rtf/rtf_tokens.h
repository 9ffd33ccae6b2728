#pragma once
// Cuts RTF into braces, control words and bytes of text. Any input will do.

#include <optional>
#include <string>
#include <string_view>

struct RtfToken {
    enum Kind { End, Open, Close, Word, Byte } kind = End;
    std::string_view word;      // letters, or one other character as in \~
    std::optional<int> number;  // behind the word
    char byte = 0;              // also from \'hh, \\, \{ and \}
};

// Takes the next token off the input. The data of \bin goes with its word.
RtfToken Rtf_TakeToken(std::string_view& input);

// Bytes of a Windows code page; of the Western one when the page isn't known.
std::u16string Rtf_Decode(std::string_view bytes, int code_page);
int Rtf_CodePageOf(int char_set);  // of a font's \fcharset; 0: the document's
