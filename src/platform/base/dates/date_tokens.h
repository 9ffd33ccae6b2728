#pragma once
// The words, numbers and signs of a typed date. For date_parse.cpp only.

#include <string_view>
#include <vector>

enum class DateMeaning {
    Unknown,
    Filler,   // says nothing: "A.D."; never handed out, and neither are the next two
    Leading,  // only says that something follows: "in the"
    Weekday,
    Number,
    Decade,  // 1850s
    Month,
    Dash,
    Slash,
    Question,
    About,
    Estimated,
    Before,
    After,
    Between,
    From,
    To,
    And,
    Or,
    Interpreted,
    BeforeChrist,
};

struct DateToken {
    DateMeaning meaning = DateMeaning::Unknown;
    int value = 0;            // of a number or month; at most 99,999
    int digits = 0;           // of a number
    int place = 0;            // in the text, counted in tokens
    bool spaced = false;      // a blank stands before it
    bool comma = false;       // a comma does
    bool apostrophe = false;  // one does: '12
    bool led = false;         // a word does that says nothing: "of"
    bool ordinal = false;     // of a number: 5th

    bool IsNumber() const { return meaning == DateMeaning::Number; }
    bool IsSign() const { return meaning == DateMeaning::Dash || meaning == DateMeaning::Slash; }
    // Can't be a day or month.
    bool IsYear() const { return digits > 2 || value > 31 || apostrophe; }
};

// Takes a text in lower case. An Unknown token anywhere makes the whole text no date.
std::vector<DateToken> DateTokens(std::u16string_view text);
