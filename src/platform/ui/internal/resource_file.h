#pragma once
// Readable resource files: lines of words and "texts in quotes"; what follows "#" at a line's begin is a
// comment.

#include <functional>
#include <optional>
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

// The file's text, or nothing.
std::optional<std::string> Resource_ReadFile(const std::string& path_below_resources);
void Resource_ForEachLine(std::string_view text, const std::function<void(const ResourceLine& line)>& each);
