#pragma once
// A file of words known as given names or surnames, looked up without loading it whole.

#include <cstdint>
#include <fstream>
#include <string>
#include <string_view>
#include <vector>

class SpellingWords {
  public:
    // The file: blocks of sorted words, each followed by a flag byte (1 given name, 2 surname); then an index
    // of the blocks' offsets and first words; then the index's size and its number of entries. False when it
    // can't be read or contradicts itself.
    bool Open(const std::string& path);
    void Close();
    // Is every part of the text (split at blanks and hyphens) known with a wanted flag? A part with "?"
    // counts as known.
    bool HasWords(std::u16string_view text, bool given_name, bool surname);

  private:
    struct Block {
        std::uint32_t offset;
        std::string first_word;
    };
    bool HasWord(const std::string& word, int wanted);

    std::ifstream file_;
    std::uint32_t data_end_ = 0;
    std::vector<Block> blocks_;
};
