/*
 * Keeps the address of the web service and the values that belong to it. The user's settings take
 * precedence over the table delivered with the program. The host passes the same parser when it is
 * typed and whenever it is read, so callers get either a well-formed address or an empty string.
 */
#include "online/service/service_settings.h"

#include <algorithm>
#include <random>

#include "platform/base/resources/resource_file.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/ini_file.h"
#include "platform/base/settings/settings.h"
#include "texts/shared.h"

namespace {

std::string Setting(std::string_view key, const std::string& fallback = {}) {
    return ToUtf8(Ini_GetString(OnlineSection, key, ToUtf16(fallback)));
}

}  // namespace

std::optional<std::string> Online_ParseHost(std::string_view typed) {
    const std::size_t first = typed.find_first_not_of(' ');
    if (first == typed.npos) return "";
    std::string rest(typed.substr(first, typed.find_last_not_of(' ') + 1 - first)), scheme = "https";
    if (const std::size_t end = rest.find("://"); end != rest.npos) {
        scheme = rest.substr(0, end);
        for (char& c : scheme) c = static_cast<char>(std::tolower(static_cast<unsigned char>(c)));
        rest.erase(0, end + 3);
    }
    // Online_Resolve appends addresses that start with a slash, so none may stay at the end. Input
    // of slashes alone becomes empty and is refused below.
    rest.erase(rest.find_last_not_of('/') + 1);
    // Behind "@" another host would stand than the one that the user reads first.
    const auto is_foreign = [](unsigned char c) {
        return c <= ' ' || std::string_view("@?#\\\"").find(c) != std::string_view::npos;
    };
    if ((scheme != "http" && scheme != "https") || rest.empty() || rest[0] == '/' || rest[0] == ':' ||
        std::ranges::any_of(rest, is_foreign))
        return std::nullopt;
    const std::string server = rest.substr(0, rest.find('/'));
    // The last colon starts the port, except within a bracketed IPv6 address: "[::1]" has no port,
    // "[::1]:8080" has one.
    const std::size_t colon = server.rfind(':');
    const bool has_port = colon != server.npos && !server.ends_with(']');
    if (has_port &&
        (server.ends_with(':') || server.find_first_not_of("0123456789", colon + 1) != server.npos))
        return std::nullopt;
    // Bytes from 0x80 up belong to UTF-8 letters, so names outside ASCII pass.
    const auto is_letter = [](unsigned char c) { return std::isalnum(c) || c >= 0x80; };
    const auto is_of_name = [&](unsigned char c) { return is_letter(c) || c == '.' || c == '-' || c == '_'; };
    const std::string name = server.substr(0, has_port ? colon : server.npos);
    // name[0] exists, because a leading slash or colon was refused above.
    if (name[0] != '[' && !(std::ranges::all_of(name, is_of_name) && std::ranges::any_of(name, is_letter)))
        return std::nullopt;
    return scheme + "://" + rest;
}

// Parsed again, so a setting edited by hand into something unusable counts as no host.
std::string Online_HostName() { return Online_ParseHost(Setting("Host")).value_or(""); }
void Online_SetHostName(const std::string& host) { Ini_PutString(OnlineSection, "Host", ToUtf16(host)); }

// Any digit from 1 to 9 in that text switches the services off; "0" doesn't.
bool Online_HasServices() {
    return String_Load(Text::WithoutServices).find_first_of(u"123456789") == std::u16string::npos;
}

std::string Online_Value(std::string_view key) {
    // Constructed once, at the first call, while the user's settings are asked each time.
    static IniFile table(Resource_Folder() + "data/online.ini");
    return Setting(key, table.Get(OnlineSection, key).value_or(""));
}

// Only addresses with a leading slash belong to the web service; without a host they become empty.
// Others pass unchanged.
std::string Online_Resolve(const std::string& address) {
    if (!address.starts_with('/')) return address;
    return Online_IsInstalled() ? Online_HostName() + address : "";
}

std::string Online_UniqueID() {
    std::string id = Setting("UniqueID");
    if (!id.empty()) return id;
    // 32 hexadecimal digits make 128 random bits. They are stored at once, so later calls return
    // the same id.
    for (std::random_device chance; id.size() < 32;) id += "0123456789abcdef"[chance() % 16];
    Ini_PutString(OnlineSection, "UniqueID", ToUtf16(id));
    return id;
}

std::string Online_Version() { return Online_Value("Version"); }
