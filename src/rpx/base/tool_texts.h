#pragma once
// Texts of the batch processor (resources/texts/batch.tsv), its switches in RPX.INI, and how it writes
// numbers, dates and what strangers typed. Its texts are UTF-8, like its files.

#include <concepts>
#include <cstdint>
#include <ctime>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/resources/texts.h"

// Submissions have numbers from 1.
using RpxNumber = std::int32_t;
inline constexpr RpxNumber RpxNoNumber = -2;

const std::string& Rpx_LoadString(int number);  // as it stands in the table; empty for none

inline TextArg Rpx_Argument(std::string_view text) { return ToUtf16(text); }
inline TextArg Rpx_Argument(std::u16string_view text) { return std::u16string(text); }
template <std::integral Number>
TextArg Rpx_Argument(Number number) {
    return static_cast<long long>(number);
}
std::string Rpx_FormatText(int number, const std::vector<TextArg>& arguments);
// A tool text with its arguments, which are never taken for a format themselves.
template <class... Arguments>
std::string Rpx_Text(int number, const Arguments&... arguments) {
    return Rpx_FormatText(number, {Rpx_Argument(arguments)...});
}

// Settings in the program's section, by the label that names the key.
bool Rpx_SwitchIsOn(int key);
long Rpx_Setting(int key, long usual);

std::string Rpx_NumberText(RpxNumber number);  // 8 digits; empty for 0, -1 and -2
std::string Rpx_Padded(long long number, int digits);
long long Rpx_LeadingNumber(std::string_view text);  // 0 when it begins with none
std::tm Rpx_LocalTime(std::time_t time = std::time(nullptr));
std::string Rpx_DateText(const std::tm& time = Rpx_LocalTime());
std::string Rpx_TimeText(const std::tm& time = Rpx_LocalTime());

// ---- texts from outside ----

// Blanks in place of tabs, line ends and all other control characters: it can't shift a column or begin a
// row.
std::string Rpx_OneLine(std::string text);
inline std::string Rpx_OneLine(std::u16string_view text) { return Rpx_OneLine(ToUtf8(text)); }
std::string Rpx_Quoted(std::string_view text);             // between quotes, with its own doubled
std::string Rpx_Cut(std::string text, std::size_t bytes);  // between two characters
// Bytes that are no UTF-8 are taken for the Western Windows page.
std::string Rpx_Decode(std::string_view bytes);

std::string Rpx_Upper(std::string_view text);
std::string Rpx_Lower(std::string_view text);
std::string Rpx_Trim(std::string_view text);
inline bool Rpx_SameText(std::string_view a, std::string_view b) { return Rpx_Upper(a) == Rpx_Upper(b); }
// Whether the word is an entry of a tool text such as ",AL,AK,", in any case.
bool Rpx_IsListed(int list, std::string_view word);

// ---- lines ----

std::string Rpx_Join(const std::vector<std::string>& texts, std::string_view separator);
std::string Rpx_JoinList(const std::vector<std::string>& texts);  // "Smith, Jones"
std::string Rpx_FieldLine(std::vector<std::string> fields);   // each Rpx_OneLine, with tabs and a line end
std::string Rpx_QuotedLine(std::vector<std::string> fields);  // each Rpx_Quoted, with commas and a line end
