/*
 * Turns the text of styles/defaults.txt into a list of StyleDefaults, once, at the first call of
 * StyleDefaults_Get. Read goes line by line: a line in brackets opens a list or a named set, and
 * the lines below it go into whatever is open. Sets exist only while reading, and `use` copies
 * their values into the open list. A line that cannot be parsed ends in Senseless instead of being
 * skipped.
 */
#include "storage/styles/default_table.h"

#include <charconv>
#include <map>
#include <sstream>

#include "platform/base/errors/error.h"
#include "platform/base/resources/resource_file.h"
#include "storage/styles/style_defaults.h"

namespace {

// The \r is among them since getline splits at \n alone and leaves it on lines that end in \r\n.
constexpr std::string_view blanks = " \t\r";

[[noreturn]] void Senseless() { Error(ErrorNoResources); }

std::string_view Trim(std::string_view text) {
    const std::size_t first = text.find_first_not_of(blanks);
    if (first == std::string_view::npos) return {};
    return text.substr(first, text.find_last_not_of(blanks) - first + 1);
}

// The number must fill the whole text: an empty text, "26 " or a value too large for int raises
// the error.
int ParseNumber(std::string_view text) {
    int number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || end != text.data() + text.size()) Senseless();
    return number;
}

// "CALENDAR: <26"
StyleDefaults ParseHead(std::string_view head) {
    const std::size_t colon = head.find(": ");
    if (colon == std::string_view::npos) Senseless();
    StyleDefaults list;
    while (list.style < PermanentStyleCount && Style_PermanentName(list.style) != head.substr(0, colon))
        ++list.style;
    if (list.style == PermanentStyleCount) Senseless();
    const std::string_view when = head.substr(colon + 2);
    if (when == "new") return list;
    if (when == "always") {
        list.when = StyleDefaults::Always;
    } else if (when == "moved") {
        list.when = StyleDefaults::Unmoved;
    } else if (when == "outline") {
        list.when = StyleDefaults::BeforeOutline;
    } else {
        const bool existing = when.starts_with("old<");
        if (!existing && !when.starts_with("<")) Senseless();
        list.when = existing ? StyleDefaults::OlderExisting : StyleDefaults::Older;
        // "old<26" drops four characters and "<26" one, so both give version 26.
        list.version = ParseNumber(when.substr(existing ? 4 : 1));
    }
    return list;
}

// "Font+2047   14 bold italic"
StyleDefault ParseValue(std::string_view line) {
    const std::size_t end = line.find_first_of(blanks);
    if (end == std::string_view::npos) Senseless();
    // Without a plus the property is the whole name and the index 0. "Font+2047" gives "Font" here
    // and 2047 below, which is added to the key.
    const std::string_view name = line.substr(0, end), property = name.substr(0, name.find('+'));
    const std::optional<StyleKey> key = Style_KeyByName(property);
    if (!key) Senseless();
    const int sub_index = property.size() < name.size() ? ParseNumber(name.substr(property.size() + 1)) : 0;
    return {*key + static_cast<StyleKey>(sub_index), std::string(Trim(line.substr(end)))};
}

std::vector<StyleDefaults> Read() {
    const std::optional<std::string> text = Resource_ReadFile("styles/defaults.txt");
    if (!text) Senseless();
    std::vector<StyleDefaults> lists;
    std::map<std::string, std::vector<StyleDefault>, std::less<>> sets;
    std::vector<StyleDefault>* values = nullptr;
    std::istringstream input(*text);
    for (std::string whole; std::getline(input, whole);) {
        const std::string_view line = Trim(whole);
        if (line.empty() || line[0] == '#') continue;
        if (line[0] == '[' && line.back() == ']') {
            const std::string_view head = line.substr(1, line.size() - 2);
            const bool is_set = head.starts_with("set ");
            if (!is_set) lists.push_back(ParseHead(head));
            // The address is taken after push_back, which may move the earlier lists. A pointer to
            // a set stays good, as a map does not move its elements.
            values = is_set ? &sets[std::string(head.substr(4))] : &lists.back().values;
        } else if (!values) {
            Senseless();
        } else if (line.starts_with("use ")) {
            const auto set = sets.find(Trim(line.substr(4)));
            // A set must stand above its use, and cannot use itself: insert may not take its range
            // from the vector it fills.
            if (set == sets.end() || &set->second == values) Senseless();
            values->insert(values->end(), set->second.begin(), set->second.end());
        } else {
            values->push_back(ParseValue(line));
        }
    }
    return lists;
}

}  // namespace

const std::vector<StyleDefaults>& StyleDefaults_Get() {
    static const std::vector<StyleDefaults> lists = Read();
    return lists;
}
