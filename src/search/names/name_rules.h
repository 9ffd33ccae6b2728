#pragma once
// Checks of the text of a name, one rule at a time, with a correction where there is one.

#include <string>

#include "search/words/word_table.h"

enum class NameRule {
    Blanks,
    Hyphens,
    Underscores,
    Asterisks,
    Periods,
    TrailingCommas,
    InvalidCharacters,
    QuestionMarks,
    Empty,
    Capitals,
    CapitalsAfterParticle,
    Spelling,
};

enum class NameRuleMode {
    Check = 0,
    CorrectOrGiveUp = 1,  // a finding that can't be corrected is NameFinding::NotCorrectable
    CheckSurnameCapitals = 2,
    Correct = 3,
};

enum class NameFinding {
    None = 0,
    Capitals = 3,
    Hyphen = 5,
    Blanks = 6,
    Underscore = 7,
    Asterisk = 8,
    QuestionMarks = 9,
    Periods = 10,
    InvalidCharacters = 11,
    Empty = 12,
    NotCorrectable = 15,
    Bracketed = 16,
    Unknown = 17,
};

// Some rules change the text in every mode: whoever only checks passes a copy. Text in brackets or quotes
// moves to `moved_out` (InvalidCharacters only). Names may grow: one asterisk becomes "???".
NameFinding Match_ApplyNameRule(WordTable& words, NameRule rule, NameRuleMode mode, std::u16string& surname,
                                std::u16string& moved_out);
NameFinding Match_ApplyGivenRule(WordTable& words, NameRule rule, NameRuleMode mode, std::u16string& given,
                                 std::u16string& moved_out);
