#pragma once
// A set of texts, each with a number: 0 for the first, 1 for the next. A text keeps its number, and is found
// whatever its capitals.

#include <map>
#include <string>
#include <string_view>
#include <vector>

class StrHash {
  public:
    static constexpr int None = -1;

    int Add(std::u16string_view text);  // its number, also when it was there
    int Find(std::u16string_view text) const;
    int Count() const { return static_cast<int>(texts_.size()); }
    const std::u16string& StringAt(int entry) const { return texts_.at(entry); }  // as it was first written
    void Free() { *this = {}; }

  private:
    struct WithoutCase {
        using is_transparent = void;
        bool operator()(std::u16string_view a, std::u16string_view b) const;
    };
    std::vector<std::u16string> texts_;
    std::map<std::u16string, int, WithoutCase> entries_;
};
