/*
 * Cuts RTF into tokens from the front of a view, which shrinks with each call, so the caller's
 * view is the whole state. Words point into the input or to constants, so the input has to outlive
 * them. Decoding is apart, because the code page depends on fonts that the tokens don't know.
 */
#include "richtext/rtf/rtf_tokens.h"

#include <algorithm>
#include <charconv>
#include <utility>

#include "platform/base/text/locale.h"
#include "platform/base/text/named_pages.h"

namespace {

bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// substr cuts the count down to what is left, so a count past the end takes the rest.
std::string_view Take(std::string_view& input, std::size_t count) {
    const std::string_view taken = input.substr(0, count);
    input.remove_prefix(taken.size());
    return taken;
}

std::optional<int> TakeNumber(std::string_view& input) {
    constexpr long long kMost = 1'000'000'000;
    // Without a digit behind it, the minus sign is text and stays in the input.
    const bool negative = input.size() > 1 && input[0] == '-' && IsDigit(input[1]);
    if (negative) input.remove_prefix(1);
    if (input.empty() || !IsDigit(input[0])) return {};
    long long number = 0;
    // Reads on after the cap is reached, so surplus digits don't turn up as text, and the result
    // always fits an int.
    for (; !input.empty() && IsDigit(input[0]); input.remove_prefix(1))
        number = std::min(kMost, number * 10 + (input[0] - '0'));
    return static_cast<int>(negative ? -number : number);
}

// Behind a backslash.
RtfToken TakeControl(std::string_view& input) {
    if (input.empty()) return {};
    if (IsLetter(input[0])) {
        RtfToken token{RtfToken::Word,
                       Take(input, std::ranges::find_if_not(input, IsLetter) - input.begin())};
        token.number = TakeNumber(input);
        // One blank belongs to the word, and a second is text.
        if (input.starts_with(' ')) input.remove_prefix(1);
        // The data may hold braces and backslashes, so it is passed over before they can be read
        // as tokens.
        if (token.word == "bin") Take(input, std::max(token.number.value_or(0), 0));
        return token;
    }
    const std::string_view symbol = Take(input, 1);
    if (symbol == "\\" || symbol == "{" || symbol == "}") return {.kind = RtfToken::Byte, .byte = symbol[0]};
    if (symbol == "\n" || symbol == "\r") return {RtfToken::Word, "par"};
    if (symbol != "'") return {RtfToken::Word, symbol};
    // "e4" gives 0xE4. If no hex digit follows, nothing more is taken and the question mark
    // stands.
    unsigned char byte = '?';
    const char* end = input.data() + std::min<std::size_t>(input.size(), 2);
    Take(input, std::from_chars(input.data(), end, byte, 16).ptr - input.data());
    return {.kind = RtfToken::Byte, .byte = static_cast<char>(byte)};
}

}  // namespace

RtfToken Rtf_TakeToken(std::string_view& input) {
    while (!input.empty()) {
        switch (const char c = Take(input, 1)[0]) {
            case '\r':
            case '\n': break;
            case '{': return {RtfToken::Open};
            case '}': return {RtfToken::Close};
            case '\\': return TakeControl(input);
            default: return {.kind = RtfToken::Byte, .byte = c};
        }
    }
    return {};
}

std::u16string Rtf_Decode(std::string_view bytes, int code_page) {
    constexpr int kWestern = 1252;
    // In the double-byte pages a character starts with a byte from 0x80 up, so text without one is
    // plain ASCII.
    if (code_page == kWestern || std::ranges::all_of(bytes, [](unsigned char c) { return c < 0x80; }))
        return FromWindows(bytes);
    return Text_FromPage("windows-" + std::to_string(code_page), bytes).value_or(FromWindows(bytes));
}

int Rtf_CodePageOf(int char_set) {
    static constexpr std::pair<int, int> kPages[] = {
        {77, 10000}, {128, 932},  {129, 949},  {134, 936},  {136, 950}, {161, 1253}, {162, 1254}, {163, 1258},
        {177, 1255}, {178, 1256}, {186, 1257}, {204, 1251}, {222, 874}, {238, 1250}, {254, 437},  {255, 850}};
    const auto found = std::ranges::find(kPages, char_set, &std::pair<int, int>::first);
    return found == std::end(kPages) ? 0 : found->second;
}
