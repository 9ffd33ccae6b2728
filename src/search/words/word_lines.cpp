/*
 * Cuts a list into lines and a line into fields by moving the front of a string_view forward.
 * Nothing is copied, so lines and fields point into the caller's text and must not outlive it.
 * Each call of Text or Number uses up one field, so fields have to be asked for in the order they
 * are written.
 */
#include "search/words/word_lines.h"

#include <algorithm>
#include <charconv>

void WordLine::SkipBlanks() { rest_.remove_prefix(std::min(rest_.find_first_not_of(" \t"), rest_.size())); }

// With npos, when the mark searched for isn't there, this takes all that is left.
std::string_view WordLine::Take(std::size_t end) {
    const std::string_view taken = rest_.substr(0, end);
    rest_.remove_prefix(taken.size());
    return taken;
}

std::string_view WordLine::Text() {
    SkipBlanks();
    std::string_view field;
    if (!rest_.empty() && rest_[0] == '"') {
        rest_.remove_prefix(1);
        field = Take(rest_.find('"'));
        // Drops the closing quote and whatever stands before the comma: "a,b" x,2 gives a,b and
        // leaves 2.
        Take(rest_.find(','));
    } else {
        field = Take(rest_.find(','));
        while (!field.empty() && (field.back() == ' ' || field.back() == '\t')) field.remove_suffix(1);
    }
    rest_.remove_prefix(std::min<std::size_t>(1, rest_.size()));
    return field;
}

unsigned WordLine::Number() {
    std::string_view digits = Text();
    int base = 10;
    if (digits.starts_with("0x") || digits.starts_with("0X")) {
        base = 16;
        digits.remove_prefix(2);
    } else if (digits.size() > 1 && digits[0] == '0') {
        base = 8;
    }
    unsigned value = 0;
    // Reading stops at the first character that is no digit of the base, so 12x gives 12 and 08
    // gives 0. A number too large for unsigned leaves value at 0.
    std::from_chars(digits.data(), digits.data() + digits.size(), value, base);
    return value;
}

std::optional<std::string_view> WordLine_Next(std::string_view& text) {
    text.remove_prefix(std::min(text.find_first_not_of("\r\n"), text.size()));
    if (text.empty()) return {};
    const std::string_view line = text.substr(0, text.find_first_of("\r\n"));
    text.remove_prefix(line.size());
    return line;
}
