#pragma once
// The words that the user typed in fields of one kind, the latest first. Fields are completed from them.

#include <cstddef>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "storage/types.h"

class WordList {
  public:
    static constexpr std::size_t Capacity = 50;

    std::size_t Count() const { return recent_.size(); }
    const std::u16string& Word(std::size_t i) const { return words_[recent_[i]]; }  // 0 is the latest

    // The word that begins with the text and comes first in the alphabet; -1 when none does. Case doesn't
    // count. One that adds only a question mark is passed over: it would make what is sure doubtful.
    int FindBeginning(std::u16string_view text) const;
    int Find(std::u16string_view word) const;
    // Becomes the latest, spelt as it is now. A full list forgets the word that wasn't used for longest.
    // Texts of less than two characters aren't worth it.
    void Add(std::u16string_view word);
    void Remove(std::size_t i);

    // As it lies in the family file. What isn't a list reads as an empty one, with `changed` set.
    Bytes Save() const;
    static WordList Load(std::span<const std::uint8_t> bytes);

    bool changed = false;  // since it was loaded or saved
    bool typed = false;    // something was typed in a field of this kind, which has yet to be learnt

  private:
    std::size_t Size() const;  // bytes that it takes

    std::vector<std::u16string> words_;  // as they were added
    std::vector<std::size_t> recent_;    // into words_
    std::size_t capacity_ = Capacity;
};
