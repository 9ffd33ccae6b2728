#pragma once
// What else a long text says now: for tests that keep it once in full and then what each setting changes.

#include <algorithm>
#include <string>
#include <vector>

// "+" what is new, in its order, and then "-" what is gone.
inline std::vector<std::string> ChangedLines(std::vector<std::string> before,
                                             const std::vector<std::string>& now) {
    std::vector<std::string> changes;
    for (const std::string& line : now)
        if (const auto same = std::ranges::find(before, line); same != before.end())
            before.erase(same);
        else
            changes.push_back("+ " + line);
    for (const std::string& line : before) changes.push_back("- " + line);
    return changes;
}
