#pragma once
// The program's ini file, the desktop's profile (read-only) and the registry's values, all under the user's
// configuration folder ($XDG_CONFIG_HOME/vinekeep). Names are compared without regard to case.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

const std::string& Config_Folder();  // with a slash at the end; made when missing

void Ini_Initialize();
std::string Ini_GetIniName();  // VKW.INI, in edition 11 VKX.INI: in Config_Folder
// A missing key gives the fallback; an empty value counts as present (0, off). What is no number gives the
// fallback.
bool Ini_GetBool(std::string_view section, std::string_view key, bool fallback);
int Ini_GetInt(std::string_view section, std::string_view key, int fallback);
long Ini_GetLong(std::string_view section, std::string_view key, long fallback);
std::u16string Ini_GetString(std::string_view section, std::string_view key, std::u16string_view fallback);
// In pixels or points. A damaged setting must not fill the window with one letter, nor hold up the program.
int Ini_GetFontSize(std::string_view section, std::string_view key, int fallback);
void Ini_PutBool(std::string_view section, std::string_view key, bool value);
void Ini_PutInt(std::string_view section, std::string_view key, long value);
void Ini_PutString(std::string_view section, std::string_view key, std::u16string_view value);
// A path byte by byte: a file's name need not be UTF-8. Empty when there is none.
std::string Ini_GetPath(std::string_view section, std::string_view key);
void Ini_PutPath(std::string_view section, std::string_view key, std::string_view path);

// [intl] sDecimal, sLongDate, iMeasure (1 English, 0 metric), iPaper (1 Letter, 0 A4) and iPostalCodeFirst (1
// before the city) come from the user's locale. The rest is the fallback; the default printer is
// Printer_Default's.
std::u16string Profile_GetString(std::string_view section, std::string_view key,
                                 std::u16string_view fallback);
int Profile_GetInt(std::string_view section, std::string_view key, int fallback);

enum class RegistryRoot { Classes, LocalMachine, CurrentUser };
// Each answers false (or nothing) on failure and shows nothing. A null name is the key's default value.
bool Registry_SetText(RegistryRoot root, std::string_view key, const char* name, std::string_view value);
std::optional<std::string> Registry_GetText(RegistryRoot root, std::string_view key, const char* name);
bool Registry_SetNumber(RegistryRoot root, std::string_view key, const char* name, std::uint32_t value);
std::optional<std::uint32_t> Registry_GetNumber(RegistryRoot root, std::string_view key, const char* name);
bool Registry_DeleteKey(RegistryRoot root, std::string_view key);  // with all below it

// Enters the program in the desktop's menu, with the kinds of files that a double click opens with it: what
// resources/desktop tells, unless it was installed already. Called at every start. A failure isn't worth a
// word.
void AppReg_Setup();
