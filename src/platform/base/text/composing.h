#pragma once
// Composed texts: a letter and its accent are one character (Unicode's NFC), so that the same word is always
// the same characters. Texts are composed where they come in: typed, pasted or imported. What family files
// have held from before may not be; searches compose it. Older forms of Chinese characters stay as they are.
// Text_Compose is in locale.h.

#include <string>
#include <string_view>

bool Text_IsComposed(std::u16string_view text);
// Adds to a composed text, which stays composed: an accent that comes first joins the letter before it.
// Answers where the new text begins, with such a letter.
std::size_t Text_AppendComposed(std::u16string& text, std::u16string_view more);

// As people look for a text, who leave out accents, and which the order of names takes for the same:
// "zielinski" for "Zieliński", "grossmann" for "Großmann".
std::u16string Text_PlainLetters(std::u16string_view text);
