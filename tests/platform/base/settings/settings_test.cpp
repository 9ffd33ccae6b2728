/*
 * Tests settings from the bottom up: the ini file that holds them, the typed readers and writers
 * above it, the registry calls, the values derived from the user's locale, and the entries that
 * make the program known to the desktop. Configuration and desktop data go to temporary folders
 * through the XDG variables. Several tests read a file back through a new IniFile or as raw bytes,
 * because an IniFile also remembers values that it could not write.
 */
#include "platform/base/settings/settings.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <filesystem>
#include <regex>
#include <thread>

#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/settings/ini_file.h"
#include "support/full_disk.h"
#include "support/kept_text.h"

namespace {

// Never the settings of the one who runs the tests.
const bool own_folder = setenv("XDG_CONFIG_HOME", File_TempFile("config").c_str(), 1) == 0;

std::string Write(std::string_view text) {
    const std::string path = File_TempFile("test.ini");
    SafeFile file(path);
    file.Write(text);
    file.Commit();
    return path;
}

}  // namespace

TEST(IniFile, ChangesOneLineAndKeepsTheRest) {
    const std::string path = Write("; mine\r\n[Fonts]\r\nFace = Times\r\n\r\n[other]\r\nkept\r\n");
    IniFile ini(path);
    // Section and key are found whatever their case.
    EXPECT_EQ(ini.Get("fonts", "FACE"), "Times");
    // A missing key gives no value at all, which differs from an empty one.
    EXPECT_EQ(ini.Get("Fonts", "Size"), std::nullopt);
    EXPECT_TRUE(ini.Put("FONTS", "face", "Arial"));
    EXPECT_TRUE(ini.Put("Fonts", "Size", "8"));
    // Blanks at the ends would be lost on reading, so such a value is written in quotes. A value
    // that has quotes of its own gets a second pair, so that only the outer one is taken off.
    EXPECT_TRUE(ini.Put("New", "Key", " two  blanks "));
    EXPECT_TRUE(ini.Put("New", "Quote", "\"x\""));
    // The changed line takes the spelling of the key from Put, the section header keeps its own.
    // Size joins its section before the blank line, and the new lines end in CR LF like the old
    // ones.
    EXPECT_EQ(File_ReadAll(path),
              "; mine\r\n[Fonts]\r\nface=Arial\r\nSize=8\r\n\r\n[other]\r\nkept\r\n\r\n[New]\r\n"
              "Key=\" two  blanks \"\r\nQuote=\"\"x\"\"\r\n");
    EXPECT_EQ(ini.Get("new", "key"), " two  blanks ");
    EXPECT_EQ(ini.Get("new", "quote"), "\"x\"");
    for (const char* value : {"'x'", "'t Hooft", "\"", " ", "a=b", "; no comment", "[x]", "\\"}) {
        EXPECT_TRUE(ini.Put("New", "Odd", value));
        // A new IniFile has to read the value from disk, so the written form is tested and not the
        // memory of ini.
        EXPECT_EQ(IniFile(path).Get("New", "Odd"), value);
    }
    // A line break inside a value must not start a new line in the file, or the value could add
    // sections and keys.
    EXPECT_TRUE(ini.Put("New", "Key", "one\n[Evil]\nline"));
    EXPECT_EQ(ini.Get("Evil", "line"), std::nullopt);
    // A bracket in the section or an equals sign in the key would be read back as a different
    // name, so both are refused.
    EXPECT_FALSE(ini.Put("a]b", "key", ""));
    EXPECT_FALSE(ini.Put("a", "k=y", ""));
}

TEST(IniFile, SeesWhatOthersWriteAndLosesNothing) {
    // Without a line end here, a careless append would run into key=1.
    const std::string path = Write("[Last line without its end]\nkey=1");
    std::vector<std::thread> runs;
    for (int run = 0; run < 4; ++run) {
        // Each thread has its own IniFile on the same path. A Put that wrote back an earlier
        // reading would wipe out what the other threads had added since.
        runs.emplace_back([=] {
            IniFile ini(path);
            for (int i = 0; i < 20; ++i)
                ini.Put("Run " + std::to_string(run), std::to_string(i), std::to_string(i));
        });
    }
    for (std::thread& run : runs) run.join();
    IniFile ini(path);
    EXPECT_EQ(ini.Get("last line without its end", "key"), "1");
    for (int run = 0; run < 4; ++run) {
        for (int i = 0; i < 20; ++i) {
            EXPECT_EQ(ini.Get("Run " + std::to_string(run), std::to_string(i)), std::to_string(i));
        }
    }
}

TEST(IniFile, DamageHurtsNobody) {
    const std::string huge(3000000, 'x');
    // The lengths are given because these texts contain zero bytes, where a plain literal would
    // end.
    const std::string damaged[] = {std::string("\0\0[\0a]\0=\0=", 10),
                                   "[open\nkey=1",
                                   "=\n[]\n==\n]",
                                   "[a]\n" + huge,
                                   "\xEF\xBB\xBF[a]\nkey=1",
                                   "\xFF\xFE[",
                                   std::string("[a]\nkey=\0", 9)};
    for (const std::string& text : damaged) {
        IniFile ini(Write(text));
        // What is read from the damage doesn't matter, only that reading survives it and that Put
        // and Get work afterwards.
        ini.Get("a", "key");
        EXPECT_TRUE(ini.Put("a", "key", "2"));
        EXPECT_EQ(ini.Get("a", "key"), "2");
    }
    // No folder can be created under /proc, so this write is bound to fail.
    IniFile nowhere("/proc/none/VKW.INI");
    EXPECT_FALSE(nowhere.Put("a", "key", "2"));
    EXPECT_EQ(nowhere.Get("a", "key"), "2") << "it holds for this run";
}

TEST(IniFile, WhatCouldNotBeWrittenHoldsAndIsWrittenWithTheNext) {
    const std::string path = Write("[a]\nkey=1\nother=1");
    IniFile ini(path);
    {
        // Writes fail only as long as this object lives, hence the block.
        const FullDisk full(4);
        EXPECT_FALSE(ini.Put("A", "Key", " 2"));
        EXPECT_EQ(ini.Get("a", "key"), " 2");
        EXPECT_FALSE(IniFile::AreWritten());
    }
    // Another IniFile sees the old value: the failed write left the file whole, and the new value
    // is held by ini alone.
    EXPECT_EQ(IniFile(path).Get("a", "key"), "1");
    EXPECT_TRUE(ini.Put("a", "other", "2"));
    // The second Put also wrote the value held back by the first, in quotes because of its leading
    // blank.
    EXPECT_EQ(File_ReadAll(path), "[a]\nKey=\" 2\"\nother=2\n");
}

TEST(Settings, AreReadAsTheyAreMeant) {
    // A number other than zero switches on, an empty text switches off, and an unknown word leaves
    // the fallback. As numbers, words give the fallback 5, while 99999999999 is cut to the largest
    // int. The last row doesn't even fit 64 bits and counts as no number.
    struct {
        const char16_t* text;
        bool on, off;  // as a switch with the fallbacks true and false
        int number;    // with the fallback 5
    } cases[] = {{u"1", true, true, 1},
                 {u"TRUE", true, true, 5},
                 {u"yes", true, true, 5},
                 {u"On", true, true, 5},
                 {u"0", false, false, 0},
                 {u"False", false, false, 5},
                 {u"no", false, false, 5},
                 {u"off", false, false, 5},
                 {u"", false, false, 0},
                 {u"maybe", true, false, 5},
                 {u"-3", true, true, -3},
                 {u"99999999999", true, true, 2147483647},
                 {u"99999999999999999999999", true, false, 5}};
    for (const auto& row : cases) {
        Ini_PutString("Test", "Key", row.text);
        EXPECT_EQ(Ini_GetString("Test", "KEY", u"?"), row.text);
        EXPECT_EQ(Ini_GetBool("Test", "Key", true), row.on) << row.number;
        EXPECT_EQ(Ini_GetBool("Test", "Key", false), row.off) << row.number;
        EXPECT_EQ(Ini_GetInt("Test", "Key", 5), row.number);
    }
    EXPECT_EQ(Ini_GetString("Test", "Missing", u"fallback"), u"fallback");
    Ini_PutBool("Test", "Key", false);
    EXPECT_EQ(Ini_GetString("Test", "Key", u""), u"FALSE");
    // The byte FC alone is not valid UTF-8. Passing through a conversion would replace it, and the
    // path would no longer name the file.
    Ini_PutPath("Test", "Key", "/home/M\xFCller.vkw");  // written by an older system
    EXPECT_EQ(Ini_GetPath("Test", "Key"), "/home/M\xFCller.vkw");
}

TEST(Settings, TheRegistryForgetsAKeyWithAllBelowIt) {
    // A null name stands for the value of the key itself.
    EXPECT_TRUE(Registry_SetText(RegistryRoot::Classes, "A\\B", nullptr, "text"));
    // Larger than a signed 32-bit number can be, so it would come back negative if one were used
    // on the way.
    EXPECT_TRUE(Registry_SetNumber(RegistryRoot::Classes, "A", "Number", 4000000000u));
    // AB begins with the name of A but doesn't lie below it, so deleting A by a bare prefix would
    // wrongly take it along.
    EXPECT_TRUE(Registry_SetNumber(RegistryRoot::Classes, "AB", "Number", 1));
    EXPECT_EQ(Registry_GetText(RegistryRoot::Classes, "a\\b", nullptr), "text");
    EXPECT_EQ(Registry_GetNumber(RegistryRoot::Classes, "A", "number"), 4000000000u);
    EXPECT_EQ(Registry_GetNumber(RegistryRoot::CurrentUser, "A", "number"), std::nullopt);
    EXPECT_TRUE(Registry_DeleteKey(RegistryRoot::Classes, "A"));
    EXPECT_EQ(Registry_GetText(RegistryRoot::Classes, "A\\B", nullptr), std::nullopt);
    EXPECT_EQ(Registry_GetNumber(RegistryRoot::Classes, "AB", "Number"), 1u);
    // Deleting what is already gone reports false.
    EXPECT_FALSE(Registry_DeleteKey(RegistryRoot::Classes, "A"));
}

TEST(Settings, TheProfileFollowsTheUsersCountry) {
    // Measure, paper and date are separate choices: Canada has metric units but Letter paper, and
    // the C locale has English units without Letter.
    struct {
        const char* locale;
        const char16_t* decimal;
        const char16_t* date;
        int english, letter, code_first;
    } cases[] = {{"en_US.UTF-8", u".", u"dddd, MMMM d, yyyy", 1, 1, 0},
                 {"en_GB.UTF-8", u".", u"dddd, d MMMM yyyy", 0, 0, 0},
                 {"en_CA.UTF-8", u".", u"dddd, MMMM d, yyyy", 0, 1, 0},
                 {"de_DE", u",", u"dddd, d. MMMM yyyy", 0, 0, 1},
                 {"C", u".", u"dddd, MMMM d, yyyy", 1, 0, 0}};
    for (const auto& row : cases) {
        // LC_ALL outranks the other locale variables. It changes with each row, so an answer
        // remembered from the row before would fail.
        setenv("LC_ALL", row.locale, 1);
        EXPECT_EQ(Profile_GetString("intl", "sDecimal", u"?"), row.decimal) << row.locale;
        EXPECT_EQ(Profile_GetString("intl", "sLongDate", u""), row.date) << row.locale;
        EXPECT_EQ(Profile_GetInt("intl", "iMeasure", 1), row.english) << row.locale;
        EXPECT_EQ(Profile_GetInt("intl", "iPaper", 0), row.letter) << row.locale;
        EXPECT_EQ(Profile_GetInt("intl", "iPostalCodeFirst", 0), row.code_first) << row.locale;
    }
    unsetenv("LC_ALL");
}

TEST(Settings, TheDesktopLearnsFileKindsOnce) {
    const std::string data = File_TempFile("data");
    setenv("XDG_DATA_HOME", data.c_str(), 1);
    AppReg_Setup();
    const std::string entry = data + "/applications/vinekeep.desktop";
    const std::string text = File_ReadAll(entry).value_or("");
    // The folders before the icon and the program differ from one machine to the next, so they are
    // replaced by dots before the comparison.
    ExpectAsKept("desktop_entry", std::regex_replace(text, std::regex("(Icon=|Exec=\")/.*/"), "$1...") +
                                      File_ReadAll(data + "/mime/packages/vinekeep.xml").value_or(""));
    const std::size_t icon = text.find("Icon=") + 5;
    // The desktop entry must name an icon file that exists; the path runs from behind "Icon=" to
    // the end of the line.
    EXPECT_TRUE(File_Exists(text.substr(icon, text.find('\n', icon) - icon))) << text;
    const auto written = std::filesystem::last_write_time(entry);
    AppReg_Setup();
    // The second setup finds nothing to change and must leave the file alone, which its unchanged
    // time shows.
    EXPECT_EQ(std::filesystem::last_write_time(entry), written);
}
