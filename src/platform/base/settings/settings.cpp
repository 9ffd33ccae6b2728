/*
 * Finds the user's configuration folder and keeps typed settings as text in the edition's ini
 * file. Getters and putters all reach the file through Ini(), which asks for the edition at each
 * call, so the edition must be registered before the first of them. Ini_GetInt, Ini_GetFontSize
 * and the numeric case of Ini_GetBool rest on Ini_GetLong.
 */
#include "platform/base/settings/settings.h"

#include <algorithm>
#include <charconv>
#include <climits>
#include <cstdlib>
#include <filesystem>
#include <map>

#include "platform/base/resources/texts.h"
#include "platform/base/settings/ini_file.h"
#include "platform/base/system.h"
#include "texts/labels.h"

namespace {

IniFile& Ini() {
    static std::map<std::string, IniFile>& files = *new std::map<std::string, IniFile>;
    const std::string path = Config_Folder() + Ini_GetIniName();
    // The object is made only when its path is new. A map doesn't move its entries, so references
    // given out earlier stay good when another edition's file joins.
    return files.try_emplace(path, path).first->second;
}

bool Says(const std::string& value, std::initializer_list<std::string_view> words) {
    return std::any_of(words.begin(), words.end(), [&](std::string_view word) {
        // Only the value's letters are raised, so the words must be given in capitals. Lengths
        // count too: "yes" matches "YES", but "yes" with a blank behind it doesn't.
        return std::equal(word.begin(), word.end(), value.begin(), value.end(),
                          [](char a, char b) { return a == (b >= 'a' && b <= 'z' ? b - 32 : b); });
    });
}

}  // namespace

const std::string& Config_Folder() {
    // The environment is read once; later changes to it have no effect.
    static const std::string& folder = *new std::string([] {
        const char* config = std::getenv("XDG_CONFIG_HOME");
        const char* home = std::getenv("HOME");
        // A relative XDG_CONFIG_HOME is passed over, as the XDG rules ask.
        const std::string base =
            config && *config == '/' ? config : std::string(home ? home : "/tmp") + "/.config";
        std::error_code failed;
        // With an error code this doesn't throw. The path is returned even when the folder
        // couldn't be made.
        std::filesystem::create_directories(base + "/vinekeep", failed);
        return base + "/vinekeep/";
    }());
    return folder;
}

void Ini_Initialize() { Ini().Get("", ""); }

std::string Ini_GetIniName() {
    return Vkw_Edition() == EditionSleuth ? "VKX.INI" : Vkw_Edition() == EditionBatch ? "RPX.INI" : "VKW.INI";
}

long Ini_GetLong(std::string_view section, std::string_view key, long fallback) {
    const std::optional<std::string> text = Ini().Get(section, key);
    if (!text) return fallback;
    long number = 0;
    // Must come before the reading, which would fail on empty text and give the fallback instead
    // of 0.
    if (text->empty()) return number;
    const char* start = text->c_str() + text->starts_with('+');
    // from_chars takes a minus but no plus, so a plus is stepped over: "+12" gives 12.
    const auto read = std::from_chars(start, text->c_str() + text->size(), number);
    return read.ec == std::errc() ? number : fallback;
}

int Ini_GetInt(std::string_view section, std::string_view key, int fallback) {
    // A long may be wider than an int: 3000000000 becomes 2147483647 instead of wrapping round to
    // a negative number.
    return static_cast<int>(std::clamp<long>(Ini_GetLong(section, key, fallback), INT_MIN, INT_MAX));
}

int Ini_GetFontSize(std::string_view section, std::string_view key, int fallback) {
    constexpr int least = 6, most = 36;
    // With 0 as the fallback here, a missing, empty or unreadable size fails the same test as a
    // negative one. Otherwise 4 becomes 6 and 100 becomes 36; the caller's fallback is not
    // clamped.
    const int size = Ini_GetInt(section, key, 0);
    return size > 0 ? std::clamp(size, least, most) : fallback;
}

bool Ini_GetBool(std::string_view section, std::string_view key, bool fallback) {
    const std::optional<std::string> text = Ini().Get(section, key);
    if (!text) return fallback;
    if (Says(*text, {"TRUE", "ON", "YES"})) return true;
    if (Says(*text, {"FALSE", "OFF", "NO"})) return false;
    // Any other word isn't a number, so the fallback comes back as 1 or 0. "2" is on.
    return Ini_GetLong(section, key, fallback) != 0;
}

std::u16string Ini_GetString(std::string_view section, std::string_view key, std::u16string_view fallback) {
    const std::optional<std::string> text = Ini().Get(section, key);
    return text ? ToUtf16(*text) : std::u16string(fallback);
}

void Ini_PutBool(std::string_view section, std::string_view key, bool value) {
    Ini().Put(section, key, Label(value ? Name::True : Name::False));
}

void Ini_PutInt(std::string_view section, std::string_view key, long value) {
    Ini().Put(section, key, std::to_string(value));
}

void Ini_PutString(std::string_view section, std::string_view key, std::u16string_view value) {
    Ini().Put(section, key, ToUtf8(value));
}

std::string Ini_GetPath(std::string_view section, std::string_view key) {
    return Ini().Get(section, key).value_or("");
}

void Ini_PutPath(std::string_view section, std::string_view key, std::string_view path) {
    Ini().Put(section, key, path);
}
