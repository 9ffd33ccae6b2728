#pragma once
// Compares a long text with one that lies among the tests. With VINEKEEP_LOOKS=keep in the environment the
// test writes what it found there instead: read the difference in git, and commit it when it is what users
// should get.

#include <gtest/gtest.h>

#include <cstdlib>
#include <fstream>
#include <sstream>
#include <string>

#include "support/paths.h"

inline void ExpectAsKept(const std::string& name, const std::string& text) {
    const std::string path = SourceFolder() + "/tests/" + name;
    if (std::getenv("VINEKEEP_LOOKS")) {
        std::ofstream(path, std::ios::binary) << text;
        return;
    }
    std::ifstream file(path, std::ios::binary);
    std::istringstream found(text);
    std::string kept_line, line;
    for (int number = 1;; ++number) {
        const bool has_kept = !!std::getline(file, kept_line), has = !!std::getline(found, line);
        if (!has_kept && !has) return;
        if (has_kept && has && kept_line == line) continue;
        ADD_FAILURE() << name << ", line " << number << " is\n  " << (has ? line : "(missing)")
                      << "\nand not\n  " << (has_kept ? kept_line : "(missing)");
        return;
    }
}
