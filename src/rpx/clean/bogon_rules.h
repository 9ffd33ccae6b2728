#pragma once
// What makes a tree bogus: bad words, people out of fiction and myth, and animal pedigrees, which show by
// their words and by parents who are too young. The lists are bad_words.txt, fictional_names.txt and
// animals.txt in resources/data.

#include <string>

#include "search/words/word_set.h"
#include "storage/family_file.h"

enum class BogonFinding { None, Fictional, Mythical, AnimalWord, YoungParent, BadWords };

class BogonRules {
  public:
    BogonRules();  // raises BOGON_INIT or BOGON_INVALID

    // The bad words in the list's spelling, the last of the text first: "x, y". Empty when there are none.
    std::string FindWords(std::u16string_view text, bool first_only = false) const;
    // The whole name counts. Zeus and Abraham may be real when they were born in 1400 or later.
    BogonFinding CheckName(std::u16string_view name, int birth_year) const;
    bool HasAnimalWord(std::u16string_view text) const;
    bool IsTooYoungParent(const FamilyFile& file, RecordNo individual) const;

  private:
    WordSet bad_words_, names_, animals_;
    long youngest_mother_, youngest_father_;
};
