#pragma once
// Titles and degrees that were typed into a name: "Dr. John", "Smith Jr.".

#include <string>

#include "search/rules/rule_codes.h"
#include "search/words/word_table.h"

// Codes of a word list beyond WordCode, which only the last two rules read.
enum TitleWordCode {
    WordIsNoName = 4,
    WordReplacedSuffix = 5,  // written as its replacement
    WordReplacedTitle = 6,
    WordDoubtfulSuffix = 7,  // one only behind a comma
    WordGeneration = 8,      // its replacement comes before all other suffixes
};

// RuleSuffixes: degrees go to the end of the given names, behind a comma.
// RuleTitles: titles leave the beginning of the given names, and are added to `moved_out`.
// RuleSuffixPlaces, RuleTitlePlaces: the same for words anywhere in the name.
// The texts change whether or not the rule `corrects`. Answers 0 or a RuleOutcome.
int Match_ApplyTitleRule(const WordTable& words, int rule, bool corrects, std::u16string& given,
                         std::u16string& surname, std::u16string& moved_out);
