#pragma once
// The differences between two long texts, such as everything in a file before and after a step.

#include <functional>

#include "support/line_differences.h"

// "- " the lines that are gone and "+ " the new ones, below the heading ("== ...") and the line that they
// stand under.
inline std::string WhatChanged(const std::string& before, const std::string& after) {
    TextLines old = SplitLines(before), now = SplitLines(after);
    while (!old.empty() && !now.empty() && old.back() == now.back()) old.pop_back(), now.pop_back();

    std::string changes, heading, above, told;  // the last is the heading that the changes stand under
    CompareLines(old, now, std::equal_to<>(), [&](char sign, const std::string& line) {
        const bool is_heading = line.starts_with("== ");
        if (sign == ' ') {
            if (is_heading) heading = line;
            above = is_heading ? "" : line;
            return;
        }
        if (is_heading) heading.clear();
        if (!heading.empty() && heading != told) changes += "  " + heading + "\n";
        if (!above.empty()) changes += "    " + above + "\n";
        above.clear();
        told = heading;
        changes += std::string("  ") + sign + " " + line + "\n";
    });
    return changes;
}
