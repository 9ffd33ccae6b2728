#pragma once
// Finds which lines of a long text are gone and which are new.

#include <algorithm>
#include <sstream>
#include <string>
#include <vector>

using TextLines = std::vector<std::string>;

inline TextLines SplitLines(const std::string& text) {
    std::istringstream in(text);
    TextLines lines;
    for (std::string line; std::getline(in, line);) lines.push_back(line);
    return lines;
}

// Calls tell(sign, line) for each line in order: ' ' both have it, '-' it is gone, '+' it is new.
template <class Same, class Tell>
void CompareLines(const TextLines& before, const TextLines& now, const Same& same, const Tell& tell) {
    std::size_t start = 0;
    while (start < before.size() && start < now.size() && same(before[start], now[start])) ++start;
    // common[i][j]: the most lines that the rest of the old text from i on shares with the new one from j on.
    std::vector<std::vector<int>> common(before.size() + 1, std::vector<int>(now.size() + 1));
    for (std::size_t i = before.size(); i-- > start;)
        for (std::size_t j = now.size(); j-- > start;)
            common[i][j] = same(before[i], now[j]) ? common[i + 1][j + 1] + 1
                                                   : std::max(common[i + 1][j], common[i][j + 1]);
    for (std::size_t i = 0, j = 0; i < before.size() || j < now.size();) {
        if (i < before.size() && j < now.size() && same(before[i], now[j]))
            tell(' ', before[i]), ++i, ++j;
        else if (i < before.size() && (j == now.size() || common[i + 1][j] >= common[i][j + 1]))
            tell('-', before[i++]);
        else
            tell('+', now[j++]);
    }
}
