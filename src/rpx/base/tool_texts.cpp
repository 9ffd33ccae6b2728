/*
 * Turns text numbers and raw values into UTF-8 strings, and brings strings from outside into a
 * form that can stand in a list or a row. A text is loaded once by its number, stays in a cache
 * and takes its arguments through Rpx_FormatText, on which the number, date and time texts rest as
 * well. Case, trimming and decoding go through UTF-16 and back. The line builders treat each field
 * before they join, so a separator within a field can't pass for one between fields.
 */
#include "rpx/base/tool_texts.h"

#include <algorithm>
#include <charconv>
#include <unordered_map>

#include "platform/base/resources/text_table.h"
#include "platform/base/settings/settings.h"
#include "platform/base/text/locale.h"
#include "texts/batch.h"
#include "texts/labels.h"

const std::string& Rpx_LoadString(int number) {
    static const TextTable table = TextTable_Load("batch.tsv");
    static std::unordered_map<int, std::string> texts;
    // The reference that is returned stays valid while more texts are added, since an
    // unordered_map never moves its elements. Tokens are replaced at the first call for a number;
    // later calls get the same result.
    const auto [text, is_new] = texts.try_emplace(number);
    if (is_new)
        text->second = ToUtf8(Text_ReplaceTokens(ToUtf16(table.Text(static_cast<std::uint32_t>(number)))));
    return text->second;
}

std::string Rpx_FormatText(int number, const std::vector<TextArg>& arguments) {
    const std::string& text = Rpx_LoadString(number);
    // Without arguments the text skips Text_Format, so format marks in it come out as they stand.
    return arguments.empty() ? text : ToUtf8(Text_Format(ToUtf16(text), arguments));
}

bool Rpx_SwitchIsOn(int key) { return Ini_GetBool(Label(Name::ProgramSection), Label(key), false); }
long Rpx_Setting(int key, long usual) { return Ini_GetLong(Label(Name::ProgramSection), Label(key), usual); }

std::string Rpx_NumberText(RpxNumber number) {
    return number > 0 ? Rpx_Text(RpxName::NumberFormat, number) : "";
}

std::string Rpx_Padded(long long number, int digits) {
    char text[32];
    std::snprintf(text, sizeof text, "%0*lld", digits, number);
    return text;
}

long long Rpx_LeadingNumber(std::string_view text) {
    // Blanks alone give npos, which min turns into the whole length. After that, from_chars leaves
    // the value at 0 if there are no digits or too many: " 42 MB" gives 42, "+5" gives 0.
    text.remove_prefix(std::min(text.size(), text.find_first_not_of(" \t")));
    long long value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
}

std::tm Rpx_LocalTime(std::time_t time) {
    std::tm parts{};
    localtime_r(&time, &parts);
    return parts;
}

std::string Rpx_DateText(const std::tm& time) {
    // tm_year counts from 1900, but a year of two digits works too: 124 and 24 both give 2024, and
    // 99 gives 1999.
    return Rpx_Text(RpxName::DateFormat, time.tm_mon + 1, time.tm_mday,
                    time.tm_year + (time.tm_year < 70 ? 2000 : 1900));
}

std::string Rpx_TimeText(const std::tm& time) {
    return Rpx_Text(RpxName::TimeFormat, time.tm_hour, time.tm_min, time.tm_sec);
}

std::string Rpx_OneLine(std::string text) {
    // Taken as unsigned, the bytes of a longer UTF-8 character are above 0x7F and stay. As signed
    // ones they would be negative and count as control characters.
    std::ranges::replace_if(
        text, [](unsigned char c) { return c < ' ' || c == 0x7F; }, ' ');
    return text;
}

std::string Rpx_Quoted(std::string_view text) {
    const char quote = Label(Name::Quote).at(0);
    std::string quoted(1, quote);
    for (const char c : text) quoted.append(c == quote ? 2 : 1, c);
    return quoted + quote;
}

std::string Rpx_Cut(std::string text, std::size_t bytes) {
    // Beyond this line text[bytes] exists. Bytes of the form 10xxxxxx continue a character, so the
    // cut moves back to where one begins: "aé" has 3 bytes, and cut to 2 it becomes "a".
    if (text.size() <= bytes) return text;
    while (bytes > 0 && (text[bytes] & 0xC0) == 0x80) --bytes;
    text.resize(bytes);
    return text;
}

std::string Rpx_Decode(std::string_view bytes) {
    // Only bytes that survive the way to UTF-16 and back unchanged count as UTF-8.
    std::string text = ToUtf8(ToUtf16(bytes));
    return text == bytes ? text : ToUtf8(FromWindows(bytes));
}

std::string Rpx_Upper(std::string_view text) { return ToUtf8(String_Convert(ToUtf16(text), CharUpper)); }
std::string Rpx_Lower(std::string_view text) { return ToUtf8(String_Convert(ToUtf16(text), CharLower)); }
std::string Rpx_Trim(std::string_view text) { return ToUtf8(String_Trim(ToUtf16(text))); }

bool Rpx_IsListed(int list, std::string_view word) {
    const std::string& delimiter = Label(Name::Separator);
    // A word with the delimiter in it is turned away first, or "AL,AK" would match across two
    // entries. The delimiters on both sides keep "A" from matching within "AL".
    return word.find(delimiter) == word.npos &&
           Rpx_Upper(Rpx_LoadString(list)).find(delimiter + Rpx_Upper(word) + delimiter) != std::string::npos;
}

std::string Rpx_Join(const std::vector<std::string>& texts, std::string_view separator) {
    std::string joined;
    for (const std::string& text : texts) {
        // Compares addresses, not contents, so a later text that equals the first one still gets
        // its separator.
        if (&text != &texts.front()) joined += separator;
        joined += text;
    }
    return joined;
}

std::string Rpx_JoinList(const std::vector<std::string>& texts) {
    return Rpx_Join(texts, Label(Name::Comma) + Label(Name::Blank));
}

std::string Rpx_FieldLine(std::vector<std::string> fields) {
    for (std::string& field : fields) field = Rpx_OneLine(std::move(field));
    return Rpx_Join(fields, Label(Name::Tab)) + Label(Name::LineEnd);
}

std::string Rpx_QuotedLine(std::vector<std::string> fields) {
    for (std::string& field : fields) field = Rpx_Quoted(field);
    return Rpx_Join(fields, Label(Name::Comma)) + Label(Name::LineEnd);
}
