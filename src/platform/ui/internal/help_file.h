#pragma once
// The topics of a help file (resources/help/README.md).

#include <string>
#include <string_view>
#include <vector>

struct HelpTopic {
    std::vector<int> contexts;
    std::u16string title;
    std::u16string keys;  // words that find it beside those of its title
    std::u16string text;

    // Does a word of its title or keys begin so? Case and accents don't count.
    bool Matches(std::u16string_view key) const;
};
using HelpTopics = std::vector<HelpTopic>;

HelpTopics HelpFile_Read(std::string_view text);
HelpTopics HelpFile_Load(const std::string& path);  // with those that it includes; none when it can't be read
int HelpFile_Find(const HelpTopics& topics, int context);  // the topic's place, -1 for none
// What is shown for the context: its own topic, else that of its view, else the first one.
int HelpFile_FindNearest(const HelpTopics& topics, int context);
