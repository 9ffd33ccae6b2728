/*
 * Turns a source's record of zero-ended texts into an NsSource. The record is first cut into an
 * array of texts, then small converters read them by field number. Each converter falls back to
 * zero or to an empty list on text it can't use, so a damaged field doesn't stop the others from
 * being read.
 */
#include "namesearch/sources/source_record.h"

#include <algorithm>
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <ranges>

namespace {

std::uint16_t Number(const std::string& text) {
    // Only the low 16 bits stay: "70000" gives 4464.
    return static_cast<std::uint16_t>(std::strtol(text.c_str(), nullptr, 10));
}

// Always with a point, whatever the desktop writes.
float Fraction(const std::string& text) {
    float value = 0;
    // from_chars takes neither spaces nor a plus sign, so they are skipped. If there is nothing
    // else, npos is cut to the size, the range is empty and the 0 stays.
    std::from_chars(text.data() + std::min(text.find_first_not_of(" +"), text.size()),
                    text.data() + text.size(), value);
    return value;
}

std::vector<std::string> Split(const std::string& text, char separator) {
    std::vector<std::string> parts;
    for (const auto part : std::views::split(text, separator)) parts.emplace_back(part.begin(), part.end());
    // A closing separator doesn't begin another part: "3:5:" gives 3 and 5.
    if (text.ends_with(separator)) parts.pop_back();
    return parts;
}

std::vector<std::uint16_t> Numbers(const std::string& text) {
    std::vector<std::uint16_t> numbers;
    for (const std::string& part : Split(text, ':')) numbers.push_back(Number(part));
    return numbers;
}

// Two hexadecimal digits, the lower one first.
std::uint16_t Flags(const std::string& text) {
    const auto digit = [&](std::size_t i) {
        // "12" gives 1 + 2 * 16 = 33. Letters move down by 7 to follow the digits: 'A' goes from
        // 65 to 58, whose low four bits are 10. A missing digit is 0.
        return i >= text.size() ? 0 : (text[i] - (text[i] >= 'A' ? 7 : 0)) & 15;
    };
    return static_cast<std::uint16_t>(digit(0) | digit(1) << 4);
}

void ReadNumberAndDate(const std::string& text, NsSource& source) {
    unsigned long number = 0, month = 0, day = 0, year = 0;
    // The number is kept even when no full date follows it. The month comes before the day.
    if (std::sscanf(text.c_str(), "%10lu:%2lu/%2lu/%4lu", &number, &month, &day, &year) == 4)
        source.date147 =
            DateSet(static_cast<int>(year), static_cast<int>(month), static_cast<int>(day), DatePlain);
    source.number147 = static_cast<std::uint32_t>(number);
}

NsLayout Layout(const std::string& text) {
    NsLayout layout{.record_length = 2};
    std::size_t count = 0;
    for (const std::uint16_t code : Numbers(text)) {
        if (code == 0) break;
        if (count < layout.codes.size()) layout.codes[count++] = code;
        // "1:2:8" gives 2 + 2 + 4 + 1 = 9, with a short length of 8. Codes past the thirtieth
        // aren't kept but still count here.
        layout.record_length += NsLayout::WidthOf(code);
        layout.has_code_8 |= code == 8;
    }
    layout.short_length = layout.record_length - layout.has_code_8;
    return layout;
}

}  // namespace

NsSource NsSource_Parse(ByteSpan record, std::uint32_t list_version) {
    std::array<std::string, 2 + NsLayoutField - NsFirstField> texts;
    std::size_t at = 2;
    for (std::string& text : texts) at += (text = Bytes_TextAt(record, at)).size() + 1;
    const auto field = [&](int number) -> const std::string& { return texts[1 + number - NsFirstField]; };

    NsSource source;
    source.id = Number(texts[0]);
    source.flags = Flags(field(141));
    source.text142 = field(142);
    source.text143 = field(143);
    source.text144 = field(144);
    source.number145 = Fraction(field(145));
    source.number146 = Fraction(field(146));
    ReadNumberAndDate(field(147), source);
    source.text148 = field(148);
    // On an empty text [0] is the closing zero, so the source has no code_char and Merge leaves it
    // out.
    source.code_char = static_cast<unsigned char>(field(149)[0]);
    source.range_first = Number(field(150));
    source.range_last = Number(field(151));
    source.list152 = Numbers(field(152));
    source.count153 = Number(field(153));
    source.list154 = Numbers(field(154));
    source.number155 = Number(field(155));
    source.number156 = Number(field(156));
    std::ranges::copy(Numbers(field(157)) | std::views::take(source.list157.size()), source.list157.begin());
    std::ranges::copy(Split(field(158), '|') | std::views::take(source.names.size()), source.names.begin());
    if (list_version >= NsFirstOnlineList) source.layout = Layout(field(NsLayoutField));
    return source;
}
