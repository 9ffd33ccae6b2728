#pragma once
// Whether two names may be those of one person: "J. Smith" and "John Smith", "Peggy Schmitt" and "Margaret
// Schmidt". Each distinct word is looked at once, so that millions of names can be compared.

#include <array>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "model/people/individual.h"

// Whether the shorter text is found in the longer one with few mistakes: a third of its length, less the
// difference of the lengths.
bool Dup_ApproxContains(std::u16string_view a, std::u16string_view b);

class SimilarNames {
  public:
    using Word = std::uint32_t;  // 0 is the empty one
    struct Key {
        std::array<Word, NamePartCount> parts{};  // in capitals
        Word exact = 0;                           // the same for names that are written alike
    };
    SimilarNames();
    Key KeyOf(const NameValue& name);

    // `sex` is that of the first; it chooses the other forms of its given names.
    bool AreSimilar(const Key& a, const Key& b, Sex sex);
    bool IsSameGivenName(Word a, Word b, Sex sex);
    // Both are true whenever the whole names are similar or alike: for a search by single words.
    bool AreSurnamesNear(Word a, Word b);
    bool MayBeGivenName(const Key& a, Word given_of_b, Sex sex);
    // The first letters of the surname, in capitals.
    std::u16string_view SurnameStart(const Key& key, std::size_t letters) const;

  private:
    struct WordInfo {
        std::u16string text;
        std::array<std::optional<std::vector<Word>>, 3> equivalents = {};  // by Sex, when first needed
    };
    Word WordOf(std::u16string text);

    std::vector<WordInfo> words_;
    std::unordered_map<std::u16string, Word> numbers_;
    std::unordered_map<std::uint64_t, bool> near_surnames_;
};
