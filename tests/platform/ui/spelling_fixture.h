/*
 * Writes a dictionary, an affix file and a list of names to a folder of its own, and points the
 * checker at them before each test. The constructor sets the environment and the ini file before
 * it initializes the checker, and names the dictionaries last. The destructor removes settings and
 * folder again.
 */
#pragma once
// Spelling with a small dictionary of the test's own, in an 8-bit character set as many real ones are.

#include <filesystem>
#include <fstream>

#include "platform/base/settings/settings.h"
#include "platform/ui/control_fixture.h"
#include "platform/ui/services/spelling.h"

class Spelling : public ControlTest {
  protected:
    Spelling() {
        std::filesystem::create_directories(folder);
        setenv("XDG_CONFIG_HOME", folder.c_str(), 1);
        std::ofstream(folder + "small.aff") << "SET ISO8859-1\nTRY abehinorst\n";
        // The first line is the number of words. The literal is split after \xE9 because the
        // following e would otherwise be read as another hexadecimal digit.
        std::ofstream(folder + "small.dic") << "8\nshe\nwas\nborn\nin\nhere\nwasn't\nn\xE9"
                                               "e\nbaptised\n";
        std::ofstream(folder + "names.txt") << "Møller\r\n";
        SpellEng_SetIniFile(folder + "program.ini");
        SpellEng_Initialize();
        SpellEng_SetRegTreeName(key);
        SpellEng_SetMainLexFiles(folder + "small, " + folder + "names.txt");
    }
    ~Spelling() override {
        Registry_DeleteKey(RegistryRoot::CurrentUser, key);
        std::filesystem::remove_all(folder);
    }
    static std::string Doubtful(std::u16string_view text) {
        const std::optional<TextRange> word = SpellEng_CheckBlock(text);
        return word ? ToUtf8(text.substr(word->start, word->end - word->start)) : "";
    }

    // Must stay before folder, whose initializer uses it.
    const std::string key = "Spelling" + std::to_string(getpid());
    const std::string folder = testing::TempDir() + key + "/";
};
