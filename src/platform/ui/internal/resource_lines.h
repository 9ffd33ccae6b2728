#pragma once
// Readable resource files: lines of words and "texts in quotes"; what follows "#" at a line's begin is a
// comment.

#include <functional>
#include <string>
#include <string_view>
#include <vector>

struct ResourceWord {
    std::string text;
    bool quoted = false;
};
struct ResourceLine {
    int number = 0;
    int indent = 0;  // blanks before the first word
    std::vector<ResourceWord> words;
    std::string_view whole;  // without the indent
};

void Resource_ForEachLine(std::string_view text, const std::function<void(const ResourceLine& line)>& each);
