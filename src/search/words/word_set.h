#pragma once
// Words and phrases of two words, each with a number, found without regard to case, accents and punctuation:
// "O'Brien" is "OBRIEN", "Müller" is "muller". For names of places, and for words that don't belong into
// names.

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

class WordSet {
  public:
    struct Entry {
        std::u16string word;
        std::uint32_t number = 0;
    };
    struct Match {  // where an entry stands in a text
        const Entry* entry;
        std::size_t start, length;
    };

    WordSet() = default;
    // A list as word_lines.h tells (word, number), in the Western Windows code page. Of equal words the first
    // counts.
    explicit WordSet(std::string_view list);

    std::size_t Count() const { return entries_.size(); }
    // The whole text as one entry; blanks don't count either. None: null.
    const Entry* Find(std::u16string_view text) const;
    // Every entry that is one word of the text or two beside each other, the last first; of two that end with
    // the same word, the longer one first.
    std::vector<Match> Scan(std::u16string_view text) const;

  private:
    std::vector<Entry> entries_;
    std::unordered_map<std::u16string, std::size_t> by_letters_;  // blanks left out
    std::unordered_map<std::u16string, std::size_t> by_words_;    // one blank between words
};
