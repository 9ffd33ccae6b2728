#pragma once
// Compares a long text, such as all menus, with what it was when somebody last found it right: see "Looks" in
// tools/README.md. VINEKEEP_LOOKS=keep writes it anew.

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <sstream>
#include <string>

#include "platform/base/files/files.h"
#include "support/paths.h"

inline void ExpectAsBefore(const std::string& name, const std::string& text) {
    const std::string path = SourceFolder() + "/tests/looks/" + name + ".txt";
    if (const char* looks = std::getenv("VINEKEEP_LOOKS"); looks && std::string(looks) == "keep")
        std::ofstream(path) << text;
    std::istringstream now(text), kept(File_ReadAll(path).value_or(""));
    std::string above;  // the heading of indented lines
    for (std::string line, expected; std::getline(now, line);) {
        if (!line.starts_with(' ')) above = line;
        std::getline(kept, expected);
        EXPECT_EQ(line, expected) << above;
    }
    EXPECT_TRUE(kept.peek() == EOF) << "there was more in " << path;
}
