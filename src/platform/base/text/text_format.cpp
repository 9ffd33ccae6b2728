/*
 * Fills placeholders in the manner of printf from a list of typed arguments. Text_Format copies
 * the plain text, has TakePlaceholder read each placeholder, and passes the argument through
 * ArgumentText, which makes the characters, and AppendPadded, which brings them to their width.
 * The argument's own type decides first and the placeholder's letter second, so a wrong letter
 * can't misread memory as it could with printf.
 */
#include <algorithm>
#include <charconv>
#include <cmath>

#include "platform/base/resources/texts.h"

namespace {

// Formats are ours, but a slip of the pen in one must not fill the memory.
constexpr int MostDigits = 1024;

struct Placeholder {
    bool left = false, zeros = false, plus = false;
    int width = 0;
    // -1: none was given. A point without digits gives 0.
    int precision = -1;
    char16_t kind = 0;
    std::size_t argument = 0;  // 1-9 for %s1..%s9, 0 for the next in turn
};

int TakeNumber(std::u16string_view& text) {
    int number = 0;
    for (; !text.empty() && text[0] >= '0' && text[0] <= '9'; text.remove_prefix(1)) {
        // Held at the limit in each step, so that a long row of digits can't overflow the int.
        number = std::min(MostDigits, number * 10 + (text[0] - '0'));
    }
    return number;
}

// Reads what follows a percent sign; kind 0 when it is no placeholder.
Placeholder TakePlaceholder(std::u16string_view& text) {
    // Zeros in front are taken as a flag before the width is read: "%08d" is zeros and width 8.
    Placeholder found;
    for (; !text.empty(); text.remove_prefix(1)) {
        if (text[0] == '-')
            found.left = true;
        else if (text[0] == '0')
            found.zeros = true;
        else if (text[0] == '+')
            found.plus = true;
        else
            break;
    }
    found.width = TakeNumber(text);
    if (!text.empty() && text[0] == '.') {
        text.remove_prefix(1);
        found.precision = TakeNumber(text);
    }
    while (!text.empty() && text[0] == 'l') text.remove_prefix(1);
    // Some of the text may be used up by now, so the caller passes a copy of its view and keeps
    // its own place.
    if (text.empty() || std::u16string_view(u"sdiucf").find(text[0]) == std::u16string_view::npos) return {};
    found.kind = text[0];
    text.remove_prefix(1);
    // A digit directly behind %s is always a position, not text: "%s2" is the second argument.
    if (found.kind == 's' && !text.empty() && text[0] >= '1' && text[0] <= '9') {
        found.argument = text[0] - '0';
        text.remove_prefix(1);
    }
    return found;
}

std::u16string Digits(std::string_view ascii) { return {ascii.begin(), ascii.end()}; }

std::u16string RealText(double value, const Placeholder& how) {
    // Room for the longest: a double has up to 309 digits before the point, and at most MostDigits
    // are asked for behind it.
    char digits[400 + MostDigits];
    char* end = digits + sizeof digits;
    if (how.kind == 'f') {
        const int decimals = how.precision < 0 ? 6 : how.precision;
        return Digits({digits, std::to_chars(digits, end, value, std::chars_format::fixed, decimals).ptr});
    }
    // 2.5 is "2.5" for %s, but "3" for %d: halves are rounded away from zero.
    if (how.kind != 's') value = std::round(value);
    return Digits({digits, std::to_chars(digits, end, value, std::chars_format::fixed).ptr});
}

std::u16string ArgumentText(const TextArg& argument, const Placeholder& how) {
    if (auto* text = std::get_if<std::u16string>(&argument)) {
        // A text goes in whatever the letter is, and only %s with a precision cuts it.
        return how.kind == 's' && how.precision >= 0 ? text->substr(0, how.precision) : *text;
    }
    if (auto* real = std::get_if<double>(&argument)) return RealText(*real, how);
    const long long number = std::get<long long>(argument);
    if (how.kind == 'c') return {static_cast<char16_t>(number)};
    if (how.kind == 'f') return RealText(static_cast<double>(number), how);
    std::u16string digits = Digits(std::to_string(number));
    const std::size_t sign = number < 0;
    // The sign doesn't count as a digit: -12 with "%.4d" becomes "-0012".
    if (how.kind != 's' && how.precision > static_cast<int>(digits.size() - sign)) {
        digits.insert(sign, how.precision - (digits.size() - sign), u'0');
    }
    return digits;
}

void AppendPadded(std::u16string& result, std::u16string text, const Placeholder& how, bool number) {
    // `number` comes first, as a text may be empty and have no text[0]; numbers have at least one
    // character.
    if (number && how.plus && text[0] != '-') text.insert(0, 1, u'+');
    // The max keeps the difference from wrapping round when the text is wider than asked.
    const std::size_t missing = std::max<std::size_t>(how.width, text.size()) - text.size();
    // Left wins over zeros. Zeros go behind the sign: -42 with "%06d" becomes "-00042".
    if (how.left)
        text.append(missing, u' ');
    else if (how.zeros && number)
        text.insert(text[0] == '-' || text[0] == '+', missing, u'0');
    else
        text.insert(0, missing, u' ');
    result += text;
}

}  // namespace

std::u16string Text_Format(std::u16string_view format, const std::vector<TextArg>& arguments) {
    std::u16string result;
    std::size_t next = 0;
    while (!format.empty()) {
        const std::size_t plain = std::min(format.find(u'%'), format.size());
        result += format.substr(0, plain);
        format.remove_prefix(plain);
        if (format.empty()) break;
        std::u16string_view rest = format.substr(1);
        const Placeholder how = TakePlaceholder(rest);
        if (how.kind == 0) {  // "%%", or a percent sign of the text itself
            result += u'%';
            // For "%%" both signs are used up, otherwise only the one; what follows it is then
            // read as plain text.
            format.remove_prefix(format.size() > 1 && format[1] == '%' ? 2 : 1);
            continue;
        }
        format = rest;
        // Placeholders with a position don't move `next`, so both kinds can stand in one format.
        const std::size_t which = how.argument ? how.argument - 1 : next++;
        // Without an argument the placeholder vanishes from the result.
        if (which >= arguments.size()) continue;
        const TextArg& argument = arguments[which];
        // A character gets no plus and no zeros, and is padded with blanks.
        const bool number = !std::holds_alternative<std::u16string>(argument) && how.kind != 'c';
        AppendPadded(result, ArgumentText(argument, how), how, number);
        // "... the wife of John Smith, Jr." needs no second point.
        const bool ends_sentence = format == u"." || format.starts_with(u". ") || format.starts_with(u".\n");
        if (ends_sentence && result.ends_with(u'.')) format.remove_prefix(1);
    }
    return result;
}
