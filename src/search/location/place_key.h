#pragma once
// The words of a place text, and the key under which a name is found. The program and the compiler of the
// table of places (tools/places) both use this file, so it needs nothing else of ours.

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

// A run of letters of any script. An apostrophe doesn't end it.
struct PlaceWord {
    std::u16string_view text;  // within the text that was split
    std::u16string key;        // in lower case, without accents and apostrophes
    bool ends_part = false;    // it is the last, or a comma or a round bracket follows
};
std::vector<PlaceWord> PlaceWords_Split(std::u16string_view text, std::size_t most_words);

// The key, "saint" for "St", "mount" for "Mt" and their like.
std::u16string_view PlaceWord_SpelledOut(const PlaceWord& word);

// The key of the name that these words make. Among several, each counts as spelled out.
std::uint64_t PlaceKey_Of(std::span<const PlaceWord> words);

// How a name is written. A text finds a name only if it has at least the name's capitals: "in" is no state.
enum class PlaceCapitals : std::uint8_t { None, First, All };
PlaceCapitals PlaceKey_Capitals(std::span<const PlaceWord> words);
