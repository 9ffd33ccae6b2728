/*
 * Turns the text of help files into topics and finds a topic by its context. HelpFile_Load puts
 * the included files behind the file's own text, and HelpFile_Read cuts the whole into topics.
 * ContextInView makes the numbers both for what the file lists and for what TranslateHelpMessage
 * asks, so the two meet in HelpFile_Find.
 */
#include "viewkit/help/help_file.h"

#include <algorithm>
#include <charconv>
#include <set>
#include <sstream>

#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "viewkit/help/help.h"

namespace {

// Contexts: ids of commands and controls, then numbers of topics, then the ids again for each kind of view.
constexpr int kIds = 10'000;
constexpr int kFirstOfViews = 1'000'000'000;
constexpr int kViewKinds = 1000;

constexpr std::string_view kTitleMark = "= ", kContextsMark = "@contexts ", kKeysMark = "@keys ",
                           kIncludeMark = "@include ";

// Kind 2 and id 120 give 1'000'020'120. As kFirstOfViews is a multiple of kIds, `% kIds` gets the
// id back. The largest, 1'009'999'999, still fits an int.
int ContextInView(int view_kind, int id) { return kFirstOfViews + view_kind * kIds + id; }

// "120" or, for the view of kind 2 alone, "2:120". -1 for anything else.
int ReadContext(std::string_view word) {
    const auto number = [](std::string_view digits, int below) {
        int value = -1;
        const char* const end = digits.data() + digits.size();
        // The digits must fill the whole word: "12a" gives -1. So do an empty word and a number
        // too large for an int, because `value` then stays as it was.
        return std::from_chars(digits.data(), end, value).ptr == end && value < below ? value : -1;
    };
    const std::size_t colon = word.find(':');
    if (colon == word.npos) return number(word, kFirstOfViews);
    const int kind = number(word.substr(0, colon), kViewKinds), id = number(word.substr(colon + 1), kIds);
    return kind < 0 || id < 0 ? -1 : ContextInView(kind, id);
}

// Lines that follow each other are one paragraph, but for the items of a list.
void AddLine(std::u16string& text, const std::string& line, bool after_empty_line) {
    if (!text.empty()) text += after_empty_line ? u"\r\n\r\n" : line.starts_with("- ") ? u"\r\n" : u" ";
    text += Text_ReplaceTokens(String_Trim(ToUtf16(line)));
}

}  // namespace

int TranslateHelpMessage(LParam asked, int view_kind) {
    const int number = static_cast<int>(asked);
    return number >= 0 && number < kIds ? ContextInView(view_kind, number) : number;
}

HelpTopics HelpFile_Read(std::string_view text) {
    HelpTopics topics;
    std::istringstream lines{std::string(text)};
    bool after_empty_line = false;
    for (std::string line; std::getline(lines, line); after_empty_line = line.empty()) {
        // A line of nothing but blanks becomes empty and so ends a paragraph.
        line.erase(line.find_last_not_of(" \t\r") + 1);
        if (line.starts_with(kTitleMark)) {
            topics.push_back({.title = Text_ReplaceTokens(ToUtf16(line.substr(kTitleMark.size())))});
        } else if (topics.empty() || line.empty() || line.starts_with(kIncludeMark)) {
            // Lines before the first title belong to no topic and are dropped. Includes have been
            // dealt with by HelpFile_Load.
            continue;
        } else if (line.starts_with(kKeysMark)) {
            // A second line of keys replaces the first, while contexts add up.
            topics.back().keys = ToUtf16(line.substr(kKeysMark.size()));
        } else if (line.starts_with(kContextsMark)) {
            std::istringstream words(line.substr(kContextsMark.size()));
            for (std::string word; words >> word;)
                if (const int context = ReadContext(word); context >= 0)
                    topics.back().contexts.push_back(context);
        } else {
            AddLine(topics.back().text, line, after_empty_line);
        }
    }
    return topics;
}

HelpTopics HelpFile_Load(const std::string& path) {
    std::string text = File_ReadAll(path).value_or("");
    // The stream has its own copy, so `text` may grow in the loop. Includes within included files
    // are therefore not followed.
    std::istringstream lines(text);
    for (std::string line; std::getline(lines, line);) {
        if (!line.starts_with(kIncludeMark)) continue;
        // Sorts the files, so their topics don't depend on the order in which the folder is
        // walked.
        std::set<std::string> parts;
        File_Walk(File_Split(path).folder + line.substr(kIncludeMark.size()), "*.hlp",
                  [&](const std::string& part) { return parts.insert(part).second; });
        // The line break keeps a part's first line from joining a last line that has none.
        for (const std::string& part : parts) text += '\n' + File_ReadAll(part).value_or("");
    }
    return HelpFile_Read(text);
}

int HelpFile_Find(const HelpTopics& topics, int context) {
    const auto found = std::ranges::find_if(
        topics, [&](const HelpTopic& topic) { return std::ranges::count(topic.contexts, context) > 0; });
    if (found != topics.end()) return static_cast<int>(found - topics.begin());
    // Tries the id that all views share. It is below kFirstOfViews, so this goes only one step
    // deep.
    return context >= kFirstOfViews ? HelpFile_Find(topics, context % kIds) : -1;
}

int HelpFile_FindNearest(const HelpTopics& topics, int context) {
    int place = HelpFile_Find(topics, context);
    // Id 0 of the same kind is the view itself: 1'000'020'120 becomes 1'000'020'000.
    if (place < 0 && context >= kFirstOfViews) place = HelpFile_Find(topics, context - context % kIds);
    // Gives 0 even without topics, so a caller must have at least one before using it as a place.
    return std::max(place, 0);
}
