#pragma once
// A list of words with small codes ("Dr." is a title, "Jr." ends a name), found without regard to case and
// punctuation. Every name rule and search key is given one. After loading it never changes.

#include <cstddef>
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "search/names/match_text.h"
#include "search/words/spelling_words.h"

// Codes of the title list.
enum WordCode { WordEndsName = 1, WordBeginsName = 2 };

struct WordEntry {
    std::u16string word;  // empty: a free slot
    std::u16string replacement;
    std::uint16_t code = 0;
    bool extra = false;
};

// How a text is compared with a word of the list.
enum class WordCompare {
    Prefix,   // the word begins with the text
    Letters,  // only letters count
    LettersAndBlanks,
};

class WordTable {
  public:
    WordTable() = default;
    explicit WordTable(const std::vector<WordEntry>& entries);  // a list of the caller's own

    const WordEntry* Find(std::u16string_view text, WordCompare compare) const;  // none: null

    FoldTable Folding() const { return version_ < 5 ? FoldTable::Old : FoldTable::Current; }
    int Version() const { return version_; }  // of the keys made with it

    // Optional; without it no word counts as spelled right.
    SpellingWords spelling;

  private:
    friend std::unique_ptr<WordTable> Match_NewWordTable(std::uint32_t, std::string_view);
    std::size_t Hash(std::u16string_view text) const;
    void Insert(WordEntry entry);

    int version_ = 5;
    std::vector<WordEntry> slots_;  // a prime number of them, more than twice the words
};

// The high half of the type code is the version of the search keys, 5 for the program's own. The text: a line
// for each word, "word",code,replacement; # begins a comment. Null when it isn't the list that the program
// was built with.
std::unique_ptr<WordTable> Match_NewWordTable(std::uint32_t type_code, std::string_view text);
std::unique_ptr<WordTable> Match_LoadWordTable(std::uint32_t type_code, const std::string& path);
// The program's list of titles and degrees; raises ErrorNoResources when it doesn't load.
std::unique_ptr<WordTable> Match_TitleTable();

// Moves the title words (WordBeginsName) at the start, or the suffixes at the end, out of the text.
std::u16string Match_ExtractTitleWords(const WordTable& words, std::u16string& text, WordCode kind);
