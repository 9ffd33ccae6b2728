#pragma once
// Where the web service is, and what it calls things.
//
// Its address is the user's setting, and empty at first: without one nothing can be sent. All other values
// stand in resources/data/online.ini; a key of the same name in the section [Online] of the settings counts
// in their place.

#include <optional>
#include <string>
#include <string_view>

inline constexpr const char* OnlineSection = "Online";

// Scheme, host and perhaps port and folder, without a slash at the end.
std::string Online_HostName();
// What the user typed, in that form: "example.org/" is "https://example.org". Nothing when it is no address
// of the web; empty stays empty.
std::optional<std::string> Online_ParseHost(std::string_view typed);
void Online_SetHostName(const std::string& host);
inline bool Online_IsInstalled() { return !Online_HostName().empty(); }
// False in copies of the program from which contributing and publishing were left out.
bool Online_HasServices();

std::string Online_Value(std::string_view key);
// An address that begins with a slash lies on the host: empty without one. Others are as they are.
std::string Online_Resolve(const std::string& address);

// Tells this installation's uploads from others', and nothing about it. Made when it is first asked for.
std::string Online_UniqueID();
std::string Online_Version();
