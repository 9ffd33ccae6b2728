#pragma once
// Compares a long text, such as all menus or a file that was written, with tests/looks/NAME.txt: what it was
// when somebody last found it right. VINEKEEP_LOOKS=keep writes it anew: see "Looks" in tools/README.md.
// Places behind an "@" may differ by one.

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <sstream>
#include <string>

#include "support/paths.h"
#include "support/same_line.h"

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
        if (has_kept && has && IsSameLine(kept_line, line, 1)) {
            if (!line.starts_with(' ')) above = line;
            continue;
        }
        const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
        ADD_FAILURE() << "tests/looks/" << name << ".txt, line " << number << ", below \"" << above
                      << "\", is\n  " << (has ? line : "(missing)") << "\nand not\n  "
                      << (has_kept ? kept_line : "(missing)")
                      << "\nIf that is right, write the text anew and read git diff:\n"
                      << "  VINEKEEP_LOOKS=keep ctest --test-dir build -R " << test.test_suite_name() << '.'
                      << test.name();
        return;
    }
}
