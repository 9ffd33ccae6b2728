/*
 * Keeps registry values as text in registry.ini. Root and key together make the section and the
 * value's name makes the entry, so every call goes through Section and Name to reach the one file.
 * Numbers travel through the text functions as decimal digits.
 */
#include <charconv>
#include <set>

#include "platform/base/settings/ini_file.h"
#include "platform/base/settings/settings.h"

namespace {

IniFile& File() {
    // Made at the first use and never destroyed, so calls during the program's exit still find it.
    static IniFile& file = *new IniFile(Config_Folder() + "registry.ini");
    return file;
}

std::string Section(RegistryRoot root, std::string_view key) {
    // In the order of RegistryRoot, whose value is the index: CurrentUser is 2.
    constexpr const char* roots[] = {"Classes", "LocalMachine", "CurrentUser"};
    return std::string(roots[static_cast<int>(root)]) + '\\' + std::string(key);
}

std::string Name(const char* name) { return name && *name ? name : "@"; }

}  // namespace

bool Registry_SetText(RegistryRoot root, std::string_view key, const char* name, std::string_view value) {
    return File().Put(Section(root, key), Name(name), value);
}

std::optional<std::string> Registry_GetText(RegistryRoot root, std::string_view key, const char* name) {
    return File().Get(Section(root, key), Name(name));
}

bool Registry_SetNumber(RegistryRoot root, std::string_view key, const char* name, std::uint32_t value) {
    return Registry_SetText(root, key, name, std::to_string(value));
}

std::optional<std::uint32_t> Registry_GetNumber(RegistryRoot root, std::string_view key, const char* name) {
    const std::optional<std::string> text = Registry_GetText(root, key, name);
    std::uint32_t number = 0;
    // Empty text, a minus sign or a number above 4294967295 gives nothing.
    if (!text || std::from_chars(text->data(), text->data() + text->size(), number).ec != std::errc())
        return {};
    return number;
}

bool Registry_DeleteKey(RegistryRoot root, std::string_view key) {
    return File().RemoveSection(Section(root, key));
}
