/*
 * Reads a tab-separated resource once, on the first call, into a list of letters and upper-cased
 * names that later calls share.
 */
#include "model/facts/states.h"

#include <algorithm>
#include <sstream>
#include <vector>

#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

std::span<const State> States() {
    static const std::vector<State> states = [] {
        std::vector<State> all;
        std::istringstream lines(Resource_ReadFile("data/states.tsv").value_or(""));
        for (std::string line; std::getline(lines, line);) {
            if (line.starts_with('#')) continue;
            // Without a tab the whole line is letters: for "GU", tab is 2 and the name is empty.
            const std::size_t tab = std::min(line.find('\t'), line.size());
            all.push_back({ToUtf16(line.substr(0, tab)),
                           String_Convert(ToUtf16(line.substr(std::min(tab + 1, line.size()))), CharUpper)});
        }
        return all;
    }();
    return states;
}
