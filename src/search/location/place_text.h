#pragma once
// The words of a typed place: which part between commas or brackets each belongs to, and which of them only
// stand beside a name.

#include <cstddef>
#include <string_view>
#include <utility>
#include <vector>

#include "search/location/place_key.h"

class PlaceText {
  public:
    static constexpr std::size_t kMostWords = 32;

    // `case_tells`: the text has small and capital letters, so a name begins with a capital.
    PlaceText(std::u16string_view text, bool case_tells);

    const std::vector<PlaceWord>& Words() const { return words_; }
    unsigned PartOf(std::size_t word) const { return roles_[word].part; }
    // Its first word, and that of the next part.
    std::pair<std::size_t, std::size_t> PartAround(std::size_t word) const;

    // They change nothing about a name beside them: "Near Leeds", "the City of York".
    bool AreSmall(std::size_t from, std::size_t to) const;
    // Behind a name, a word that leaves the place near it: "Red Deer North".
    bool StaysNear(std::size_t word) const { return roles_[word].small || roles_[word].direction; }
    // Behind a name, what makes it the name of another place: "Niendorf an der Rögnitz". "Frankfurt a. M."
    // stays.
    bool MakesAnother(std::size_t word) const;
    // "SS Bremen", "U.S.S. Boston", "on board the Hamburg".
    bool IsShip(std::size_t from, std::size_t to) const;

  private:
    struct Role {
        unsigned part = 0;
        bool lower = false, small = false, joins = false, direction = false;
    };
    std::vector<PlaceWord> words_;
    std::vector<Role> roles_;
};
