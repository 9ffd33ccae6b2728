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
};
using HelpTopics = std::vector<HelpTopic>;

HelpTopics HelpFile_Read(std::string_view text);
HelpTopics HelpFile_Load(const std::string& path);  // with those that it includes; none when it can't be read
int HelpFile_Find(const HelpTopics& topics, int context);  // the topic's place, -1 for none
// What is shown for the context: its own topic, else that of its view, else the first one.
int HelpFile_FindNearest(const HelpTopics& topics, int context);
// The places of the topics that have to do with what the user typed, the likeliest first. Each word counts by
// itself, in any of its forms, and may be a beginning only. All topics as long as nothing is typed.
std::vector<int> HelpFile_Search(const HelpTopics& topics, std::u16string_view typed);
