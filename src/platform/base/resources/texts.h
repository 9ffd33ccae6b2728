#pragma once
// Texts by name. The files are resources/texts/*.tsv and user/*.tsv: number Name<TAB>text, UTF-8, with \n \r
// \t \\ and \xNN. The build makes "texts/books.h" from user/books.tsv: there the name is a number,
// Text::BadRange. A text that is formatted names its arguments in a third column. The build checks them all
// (tools/check_texts.py).

#include <cstdint>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

// Configuration texts (names, keys, extensions): never shown. Works from the first line of main on.
const std::string& Label(int number);
// User texts, looked up by number modulo 65,536. A missing one is empty.
std::u16string String_Load(std::uint32_t number);
bool String_Initialize();  // false when their file is missing
// Texts of the help library (tips, cue cards). A missing one is empty.
std::u16string String_InstLoad(int number);
// Wording of relationships.
std::u16string KinResString(int number);

// An argument of a format: text or number.
using TextArg = std::variant<std::u16string, long long, double>;
// %s1..%s9 take that argument; %s %d %i %u %lu %ld %c take arguments in turn, with width, zero fill and
// precision; %% is a percent sign. Inserted arguments are never scanned again. A missing argument is empty.
std::u16string Text_Format(std::u16string_view format, const std::vector<TextArg>& arguments);

// UTF-8 <-> UTF-16. Malformed input becomes U+FFFD, never an error.
std::u16string ToUtf16(std::string_view utf8);
std::string ToUtf8(std::u16string_view text);

// "#A" in a text becomes the program's name.
std::u16string Vkw_GetAppName();
std::u16string Text_ReplaceTokens(std::u16string_view text);
