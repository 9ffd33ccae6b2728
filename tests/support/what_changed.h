#pragma once
// The differences between two long texts, such as everything in a file before and after a step.

#include <algorithm>
#include <sstream>
#include <string>
#include <vector>

// "- " the lines that are gone and "+ " the new ones, below the heading ("== ...") and the line that they
// stand under.
inline std::string WhatChanged(const std::string& before, const std::string& after) {
    const auto lines_of = [](const std::string& text) {
        std::vector<std::string> lines;
        std::istringstream stream(text);
        for (std::string line; std::getline(stream, line);) lines.push_back(line);
        return lines;
    };
    std::vector<std::string> old = lines_of(before), now = lines_of(after);
    while (!old.empty() && !now.empty() && old.back() == now.back()) old.pop_back(), now.pop_back();

    // alike[i][j]: the most lines that the rest of the old text from i on shares with the new one from j on.
    std::vector<std::vector<int>> alike(old.size() + 1, std::vector<int>(now.size() + 1));
    std::size_t same = 0;
    while (same < old.size() && same < now.size() && old[same] == now[same]) ++same;
    for (std::size_t i = old.size(); i-- > same;)
        for (std::size_t j = now.size(); j-- > same;)
            alike[i][j] =
                old[i] == now[j] ? alike[i + 1][j + 1] + 1 : std::max(alike[i + 1][j], alike[i][j + 1]);

    std::string changes, heading, above, told;  // the last is the heading that the changes stand under
    const auto tell = [&](char sign, const std::string& line) {
        if (line.starts_with("== ")) heading.clear();
        if (!heading.empty() && heading != told) changes += "  " + heading + "\n";
        if (!above.empty()) changes += "    " + above + "\n";
        above.clear();
        told = heading;
        changes += std::string("  ") + sign + " " + line + "\n";
    };
    for (std::size_t i = 0, j = 0; i < old.size() || j < now.size();) {
        if (i < old.size() && j < now.size() && old[i] == now[j]) {
            const bool is_heading = old[i].starts_with("== ");
            if (is_heading) heading = old[i];
            above = is_heading ? "" : old[i];
            ++i, ++j;
        } else if (i < old.size() && (j == now.size() || alike[i + 1][j] >= alike[i][j + 1])) {
            tell('-', old[i++]);
        } else {
            tell('+', now[j++]);
        }
    }
    return changes;
}
