#pragma once
// How word lists are written: a line for each word, its fields parted by commas. Blanks around a field don't
// count, and a quoted one may hold commas.

#include <optional>
#include <string_view>

class WordLine {
  public:
    explicit WordLine(std::string_view line) : rest_(line) {}
    std::string_view Text();  // the next field
    unsigned Number();        // the same as a number: 12, 0x1F or octal 017; 0 when it is none

  private:
    void SkipBlanks();
    std::string_view Take(std::size_t end);
    std::string_view rest_;
};
// Cuts the next line that isn't empty off the text, whichever way lines end.
std::optional<std::string_view> WordLine_Next(std::string_view& text);
