#include "exchange/gedcom/lines/markup.h"

#include <algorithm>
#include <charconv>

#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

constexpr std::u16string_view line_break = u"\r\n", blanks = u" \r\n\t";

// The elements of texts. "<unknown>" is none.
constexpr std::u16string_view paragraphs[] = {u"p",          u"div", u"br", u"hr", u"li", u"tr",
                                              u"h1",         u"h2",  u"h3", u"h4", u"h5", u"h6",
                                              u"blockquote", u"pre", u"dt", u"dd"};
constexpr std::u16string_view others[] = {
    u"a",    u"b",      u"i",     u"u",   u"s",     u"em",    u"tt",     u"ul",     u"ol",
    u"dl",   u"td",     u"th",    u"sup", u"sub",   u"big",   u"small",  u"strong", u"span",
    u"font", u"center", u"table", u"img", u"tbody", u"thead", u"strike", u"code",   u"cite"};

struct Mark {
    std::size_t end = 0;  // behind its bracket; 0 when this is none
    std::u16string name;
    std::u16string_view attributes;
    bool closes = false;

    bool BreaksLine() const { return std::ranges::find(paragraphs, name) != std::end(paragraphs); }
};

Mark ReadMark(std::u16string_view text, std::size_t at) {
    const std::size_t end = text.find(u'>', at);
    if (end == text.npos) return {};
    std::u16string_view inside = text.substr(at + 1, end - at - 1);
    Mark mark{end + 1, {}, {}, inside.starts_with(u'/')};
    inside.remove_prefix(mark.closes);
    const std::size_t name_end = std::min(inside.find_first_of(u" /\r\n\t"), inside.size());
    mark.name = String_Convert(inside.substr(0, name_end), CharLower);
    mark.attributes = inside.substr(name_end);
    const auto is_name = [&](std::u16string_view name) { return name == mark.name; };
    return std::ranges::any_of(paragraphs, is_name) || std::ranges::any_of(others, is_name) ? mark : Mark();
}

// A lone "<b>" may be anything, but whoever closes an element or breaks a line by one writes for a page.
bool HasElements(std::u16string_view text) {
    for (std::size_t at = text.find(u'<'); at != text.npos; at = text.find(u'<', at + 1))
        if (const Mark mark = ReadMark(text, at); mark.end && (mark.closes || mark.BreaksLine())) return true;
    return false;
}

std::u16string LinkOf(std::u16string_view attributes) {
    for (const std::u16string_view begin : {u"href=\"", u"href='"})
        if (const std::size_t at = attributes.find(begin); at != attributes.npos) {
            const std::u16string_view link = attributes.substr(at + begin.size());
            return std::u16string(link.substr(0, link.find(begin.back())));
        }
    return {};
}

// "&amp;" or "&#233;" -> its character, and where the text goes on. 0 for anything else.
char32_t ReadCharacter(std::u16string_view text, std::size_t& at) {
    constexpr std::pair<std::u16string_view, char16_t> named[] = {
        {u"amp", u'&'},   {u"lt", u'<'},   {u"gt", u'>'},    {u"quot", u'"'},
        {u"apos", u'\''}, {u"nbsp", u' '}, {u"ndash", u'–'}, {u"mdash", u'—'}};
    constexpr std::size_t longest = 8;
    const std::size_t end = text.substr(0, at + longest + 1).find(u';', at);
    if (end == text.npos) return 0;
    const std::u16string_view name = text.substr(at + 1, end - at - 1);
    char32_t character = 0;
    if (const auto found = std::ranges::find(named, name, &std::pair<std::u16string_view, char16_t>::first);
        found != std::end(named)) {
        character = found->second;
    } else if (name.starts_with(u'#')) {
        const bool hexadecimal = name.size() > 1 && (name[1] | 32) == u'x';
        const std::string digits = ToUtf8(name.substr(1 + hexadecimal));
        std::uint32_t code = 0;
        const char* last = digits.data() + digits.size();
        if (std::from_chars(digits.data(), last, code, hexadecimal ? 16 : 10).ptr != last || code < 32 ||
            code > 0x10FFFF || (code >= 0xD800 && code < 0xE000))
            return 0;
        character = code == 0xA0 ? U' ' : code;
    }
    if (character) at = end + 1;
    return character;
}

void Append(std::u16string& text, char32_t character) {
    if (character >= 0x10000) {
        text += static_cast<char16_t>(0xD7C0 + (character >> 10));
        character = 0xDC00 + (character & 0x3FF);
    }
    text += static_cast<char16_t>(character);
}

// However many elements begin or end here, one line break is enough.
void BreakLine(std::u16string& text) {
    text.resize(text.find_last_not_of(blanks) + 1);
    if (!text.empty()) text += line_break;
}

}  // namespace

std::u16string Ged_WithoutMarkup(std::u16string text) {
    if (text.find_first_of(u"<&") == text.npos) return text;
    const bool is_page = HasElements(text);
    std::u16string plain, link;
    for (std::size_t at = 0; at < text.size();) {
        if (text[at] == u'&')
            if (const char32_t character = ReadCharacter(text, at)) {
                Append(plain, character);
                continue;
            }
        const Mark mark = is_page && text[at] == u'<' ? ReadMark(text, at) : Mark();
        if (!mark.end) {
            plain += text[at++];
            continue;
        }
        at = mark.end;
        if (mark.name == u"a") {
            if (!link.empty() && !plain.ends_with(link)) plain += u" (" + link + u")";
            link = mark.closes ? std::u16string() : LinkOf(mark.attributes);
        }
        if (!mark.BreaksLine()) continue;
        BreakLine(plain);
        at = std::min(text.find_first_not_of(blanks, at), text.size());
    }
    if (is_page) plain.resize(plain.find_last_not_of(blanks) + 1);
    return plain;
}
