#pragma once
// Compares a long text, such as all menus or a file that was written, with tests/looks/NAME.txt: what it was
// when somebody last found it right. VINEKEEP_LOOKS=keep writes it anew: see "Looks" in tools/README.md. Numbers
// behind an "@" may differ by one, because letters are measured differently from one release of Qt to the next.

#include <gtest/gtest.h>

#include <cctype>
#include <cmath>
#include <cstdlib>
#include <fstream>
#include <sstream>
#include <string>

#include "support/paths.h"

inline bool IsSameLine(const std::string& kept, const std::string& found) {
    const std::size_t at = kept.find("  @");
    if (at == kept.npos || found.find("  @") != at || kept.compare(0, at, found, 0, at) != 0) return kept == found;
    const char *was = kept.c_str() + at, *is = found.c_str() + at;
    while (*was && *is) {
        if (std::isdigit(static_cast<unsigned char>(*was)) && std::isdigit(static_cast<unsigned char>(*is))) {
            char *after_was, *after_is;
            if (std::abs(std::strtod(was, &after_was) - std::strtod(is, &after_is)) > 1) return false;
            was = after_was, is = after_is;
        } else if (*was++ != *is++) {
            return false;
        }
    }
    return *was == *is;
}

inline void ExpectAsKept(const std::string& name, const std::string& text) {
    const std::string path = SourceFolder() + "/tests/looks/" + name + ".txt";
    if (const char* looks = std::getenv("VINEKEEP_LOOKS"); looks && std::string(looks) == "keep") {
        std::ofstream(path, std::ios::binary) << text;
        return;
    }
    std::ifstream file(path, std::ios::binary);
    std::istringstream found(text);
    std::string kept_line, line, above;  // the last is the heading of indented lines
    for (int number = 1;; ++number) {
        const bool has_kept = !!std::getline(file, kept_line), has = !!std::getline(found, line);
        if (!has_kept && !has) return;
        if (has_kept && has && IsSameLine(kept_line, line)) {
            if (!line.starts_with(' ')) above = line;
            continue;
        }
        ADD_FAILURE() << name << ".txt, line " << number << ", below \"" << above << "\", is\n  "
                      << (has ? line : "(missing)") << "\nand not\n  "
                      << (has_kept ? kept_line : "(missing)");
        return;
    }
}
