/*
 * Reads historical events from lines of text, and keeps the list from the data file for the whole
 * run. A name line opens a new event, and the lines after it fill that event until the next name.
 * Incomplete events are dropped only at the end, so the order of the other keys doesn't matter.
 */
#include "treeviews/timeline/history_events.h"

#include <optional>
#include <sstream>

#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "texts/labels.h"

namespace {

std::optional<std::string_view> ValueOf(std::string_view line, std::string_view key) {
    constexpr std::string_view blanks = " \t\n\r\v\f";
    if (!line.starts_with(key)) return {};
    // With nothing but blanks after the key the search finds no position, and the minimum turns
    // that into an empty value. Trimming also removes the \r of Windows line ends.
    line.remove_prefix(std::min(line.size(), line.find_first_not_of(blanks, key.size())));
    return line.substr(0, line.find_last_not_of(blanks) + 1);
}

// No character is refused: files that were written for this reader count on what comes out.
std::uint32_t HistEvent_ParseCategories(std::string_view text) {
    if (text.starts_with("0x")) text.remove_prefix(2);
    std::uint32_t bits = 0;
    for (const unsigned char letter : text) {
        const int upper = std::toupper(letter);
        // Each character moves the bits up by four: "0x1F" gives 1 * 16 + 15 = 31. Beyond eight
        // digits the first ones drop out.
        bits = bits << 4 | static_cast<std::uint32_t>(upper <= '9' ? upper - '0' : upper - 'A' + 10);
    }
    return bits;
}

}  // namespace

std::vector<HistEvent> HistEvent_Parse(const FamilyFile* file, std::string_view text) {
    // The nameless first event catches lines that come before any name, and is erased below.
    std::vector<HistEvent> events(1);
    std::istringstream lines{std::string(text)};
    for (std::string line; std::getline(lines, line);) {
        // Fetched anew for each line, because push_back may move the events.
        HistEvent& event = events.back();
        if (const auto name = ValueOf(line, "EVENT_NAME="))
            events.push_back({ToUtf16(*name)});
        else if (const auto start = ValueOf(line, "EVENT_STARTDATE="))
            event.start = DateFromString(file, ToUtf16(*start)).date;
        else if (const auto end = ValueOf(line, "EVENT_ENDDATE="))
            event.end = DateFromString(file, ToUtf16(*end)).date;
        else if (const auto standard = ValueOf(line, "EVENT_STANDARDCATEGORIES="))
            event.categories |= HistEvent_ParseCategories(*standard);
        else if (const auto own = ValueOf(line, "EVENT_USERCATEGORIES="))
            event.user_categories |= HistEvent_ParseCategories(*own);
    }
    std::erase_if(events,
                  [](const HistEvent& e) { return e.name.empty() || !(e.categories | e.user_categories); });
    return events;
}

const std::vector<HistEvent>& HistEvent_All(const FamilyFile* file) {
    // The list stays in place until the program ends, so timeline entries can point into it.
    static const std::vector<HistEvent> events =
        HistEvent_Parse(file, Resource_ReadFile("data/" + Label(Name::FileName)).value_or(""));
    return events;
}
