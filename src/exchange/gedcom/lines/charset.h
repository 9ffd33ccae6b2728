#pragma once
// The character sets of GEDCOM files. Nothing is lost in UTF-8; the older sets lack letters.

#include <string>
#include <string_view>

// Stored as numbers in the export's settings. Text::Charset is the header's word for the first.
enum class GedCharset { Ansel, Ansi, IbmPc, Macintosh, Ascii, IbmDos, Utf8 = 7, Utf16 = 8 };

// One line of a file as text. Control characters other than tabs are dropped, line ends become blanks.
// `lossy` is set when a character had no meaning in the set.
std::u16string Ged_Decode(GedCharset set, std::string_view bytes, bool* lossy = nullptr);

// A text as the file's bytes. What the set lacks is written as the plain characters that come nearest, or
// "?"; `lost` then gets the first such character. (Utf16 is written as UTF-8: the writer converts whole
// files.)
std::string Ged_Encode(GedCharset set, std::u16string_view text, char16_t* lost = nullptr);

// A file's content, ready for reading line by line.
struct GedContent {
    std::string bytes;  // without a byte order mark; UTF-16 has become UTF-8
    GedCharset charset = GedCharset::Ansel;
    bool other_than_named = false;  // the bytes contradict the header's word
    std::string read_as = {};       // "windows-1250", when the header leaves that to guess
    std::u16string example = {};    // a word with such letters, when they aren't those of the header's set
};
GedContent Ged_OpenContent(std::string file);
