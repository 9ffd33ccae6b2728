#pragma once
// A text that is to be replaced in others. Capitals count only when asked for, in any script; accents always
// do, however they are written.

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>

struct TextSpan {
    std::size_t start = 0, length = 0;
    std::size_t End() const { return start + length; }
    bool operator==(const TextSpan&) const = default;
};

struct PatternOptions {
    bool match_case = false;
    bool whole_words = false;  // no letter or digit before it, and none behind it
};

class TextPattern {
  public:
    TextPattern() = default;
    explicit TextPattern(std::u16string_view sought, PatternOptions options = {});

    // The first occurrence from that place on, in a composed text (composing.h). An empty pattern has none.
    std::optional<TextSpan> Find(std::u16string_view text, std::size_t from = 0) const;
    bool IsIn(std::u16string_view text) const;  // in any text

  private:
    std::u16string folded_;
    PatternOptions options_;
};

// Letters, digits, and the accents that belong to them.
bool Text_IsWordCharacter(char16_t c);
