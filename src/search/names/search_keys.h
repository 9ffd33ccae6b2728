#pragma once
// Keys that find a name in spite of its spelling: Soundex, the keys of the archives' name indexes, and lists
// of single words.

#include <string>
#include <string_view>

#include "search/words/word_table.h"

// What lets two equal codes in a row both count.
enum class SoundexRule {
    Plain = 1,           // nothing between them does
    VowelsSeparate = 2,  // vowels, H and W do
    AllSeparate = 3,     // blanks, hyphens and punctuation too
};
// Four characters: the first letter as it is, then digits. Four blanks for an empty name.
std::u16string Match_Soundex(std::u16string_view name, SoundexRule rule);
// As the calculator shows it: from the first letter on, without accents, with a capital.
std::u16string Soundex_OfTypedName(std::u16string_view typed);

// The surname and, behind the character 1, the given names; the character 31 stands before what follows a
// comma and before "III". The layout follows the table's version (2 to 5); another version gives an error
// text, as stored keys have it.
std::u16string Match_MakeFastFindKey(const WordTable& words, std::u16string_view surname,
                                     std::u16string_view given);

struct SearchKeys {
    std::u16string surname, given, other;
};
// Each text by itself, folded as in the keys of versions 4 and 5.
SearchKeys Match_MakeSearchKeys(const WordTable& words, std::u16string_view surname,
                                std::u16string_view given, std::u16string_view other);
// The texts with upper and lower case exchanged; the given names have the same marks.
SearchKeys Match_MakeCaseKeys(std::u16string_view surname, std::u16string_view given,
                              std::u16string_view other);

struct GivenNameParts {
    std::u16string titles, first, middle, suffix;
};
// "Dr. John Paul Henry III": the suffix begins at a comma or a Roman numeral.
GivenNameParts Match_SplitGivenNames(const WordTable& words, std::u16string given);

// Lists of folded words, separated by commas.
struct NameWordLists {
    std::u16string surnames;
    std::u16string first_names;  // titles, then the parts of the first given name
    std::u16string other_names;
};
// `extra`: characters that are kept though they are no letters.
NameWordLists Match_MakeNameWordLists(const WordTable& words, std::u16string_view surname,
                                      std::u16string given, std::u16string_view extra);

// A hyphen that joins nothing becomes "?".
std::u16string Match_MarkStrayHyphens(std::u16string text);
