#pragma once
// The spellings that a name stands for when it is written with alternatives and optional letters:
// "Smith/Smyth(e)" is Smith, Smyth and Smythe.

#include <array>
#include <cstddef>
#include <optional>
#include <string>
#include <vector>

enum class VariantFinding {
    None = 0,
    Malformed = 2,           // nothing is left of it, or its brackets are nested or don't match
    Blanks = 6,              // more stood before the word than one between two; they are gone now
    BracketInBrackets = 19,  // in the third text, where a whole word may stand in round brackets
};

struct NameVariant {
    std::u16string word;
    VariantFinding finding = VariantFinding::None;
    bool of_first_text = false;
};

// Goes through the texts in turn, word by word.
struct NameVariants {
    std::array<std::u16string, 3> texts;  // as corrected so far

    std::size_t text = 0, begin = 0, end = 0;  // where the current word stands
    std::vector<NameVariant> of_word;
    std::size_t given_out = 0;
};

NameVariants Match_StartVariants(std::u16string first, std::u16string second = {}, std::u16string third = {});
std::optional<NameVariant> Match_NextVariant(NameVariants& variants);  // none: that was all
// Puts a correction in the place of the current word. False for a word that has several spellings: it stays.
bool Match_ReplaceVariantWord(NameVariants& variants, std::u16string_view word);
