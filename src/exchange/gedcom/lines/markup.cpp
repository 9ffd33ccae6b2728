/*
 * Turns a note written as a web page into plain text. Ged_WithoutMarkup first decides whether the
 * text is a page at all, undoing up to two rounds of escaping to find out, and then walks through
 * it once: ReadCharacter resolves entities, ReadMark recognises elements, and PlainText collects
 * the result. PlainText remembers things between marks, such as the open link and the start of the
 * table row, so it must get characters and marks in the order of the text. Without elements, only
 * the entities are replaced.
 */
#include "exchange/gedcom/lines/markup.h"

#include <algorithm>
#include <charconv>

#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

constexpr std::u16string_view line_break = u"\r\n", blanks = u" \r\n\t";
constexpr std::size_t longest_name = 10;  // of an element, "blockquote"

// The elements of texts. "<unknown>" is none.
constexpr std::u16string_view paragraphs[] = {u"p",          u"div", u"br", u"hr", u"li", u"tr",
                                              u"h1",         u"h2",  u"h3", u"h4", u"h5", u"h6",
                                              u"blockquote", u"pre", u"dt", u"dd"};
constexpr std::u16string_view others[] = {
    u"a",     u"b",   u"i",     u"u",     u"s",      u"em",    u"tt",     u"ul",   u"ol",   u"dl",
    u"td",    u"th",  u"sup",   u"sub",   u"big",    u"small", u"strong", u"span", u"font", u"center",
    u"table", u"img", u"tbody", u"thead", u"strike", u"code",  u"cite",   u"del",  u"ins",  u"tfoot"};

// ReadMark fills it. The name is a copy in lower case, but the attributes are a view into the
// text, which must outlive the mark.
struct Mark {
    std::size_t end = 0;  // behind its bracket; 0 when this is none
    std::u16string name;
    std::u16string_view attributes;
    bool closes = false;

    bool BreaksLine() const { return std::ranges::find(paragraphs, name) != std::end(paragraphs); }
    bool IsCell() const { return name == u"td" || name == u"th"; }
    bool StrikesOut() const { return name == u"s" || name == u"strike" || name == u"del"; }
};

Mark ReadMark(std::u16string_view text, std::size_t at) {
    Mark mark;
    mark.closes = text.substr(++at).starts_with(u'/');
    at += mark.closes;
    // One character more than the longest name, so that the one that ends "blockquote" is still
    // found.
    const std::size_t name_end = text.substr(at, longest_name + 1).find_first_of(u" />\r\n\t");
    if (name_end == text.npos) return {};
    mark.name = String_Convert(text.substr(at, name_end), CharLower);
    const auto is_name = [&](std::u16string_view name) { return name == mark.name; };
    if (std::ranges::none_of(paragraphs, is_name) && std::ranges::none_of(others, is_name)) return {};
    // Up to the next mark: whoever writes a hundred thousand of them and closes none mustn't be read for
    // long.
    const std::size_t end = text.find_first_of(u"<>", at + name_end);
    if (end == text.npos || text[end] == u'<') return {};
    // Begins with the character that ended the name, so that the first attribute has a blank
    // before it like the others; ValueOf searches for that blank.
    mark.attributes = text.substr(at + name_end, end - at - name_end);
    mark.end = end + 1;
    return mark;
}

// A lone "<b>" may be anything, but whoever closes an element or breaks a line by one writes for a page.
bool HasElements(std::u16string_view text) {
    for (std::size_t at = text.find(u'<'); at != text.npos; at = text.find(u'<', at + 1))
        if (const Mark mark = ReadMark(text, at); mark.end && (mark.closes || mark.BreaksLine())) return true;
    return false;
}

// Of ` href="x" SRC=y`; empty for one that isn't there.
std::u16string ValueOf(std::u16string_view name, std::u16string_view attributes) {
    // The copy only serves the search; the value is cut from the original and keeps its case. For
    // src in ` href="x" SRC=y` the blank is at 9, and 9 + 3 + 2 = 14 is where y stands.
    std::u16string lower = String_Convert(attributes, CharLower);
    std::ranges::replace_if(
        lower, [](char16_t c) { return blanks.find(c) != blanks.npos; }, u' ');
    const std::size_t at = lower.find(u' ' + std::u16string(name) + u'=');
    if (at == lower.npos) return {};
    const std::u16string_view value = attributes.substr(at + name.size() + 2);
    if (!value.starts_with(u'"') && !value.starts_with(u'\''))
        return std::u16string(value.substr(0, value.find_first_of(blanks)));
    // Without a closing quote the length becomes huge, and the value is all that is left.
    return std::u16string(value.substr(1, value.find(value[0], 1) - 1));
}

// "&amp;", "&eacute;" or "&#233;" -> its character, and where the text goes on. 0 for anything else.
char32_t ReadCharacter(std::u16string_view text, std::size_t& at) {
    constexpr std::pair<std::u16string_view, char16_t> named[] = {
        {u"amp", u'&'},    {u"lt", u'<'},    {u"gt", u'>'},     {u"quot", u'"'},   {u"apos", u'\''},
        {u"nbsp", u' '},   {u"ndash", u'–'}, {u"mdash", u'—'},  {u"lsquo", u'‘'},  {u"rsquo", u'’'},
        {u"ldquo", u'“'},  {u"rdquo", u'”'}, {u"bdquo", u'„'},  {u"hellip", u'…'}, {u"bull", u'•'},
        {u"euro", u'€'},   {u"OElig", u'Œ'}, {u"oelig", u'œ'},  {u"szlig", u'ß'},  {u"AElig", u'Æ'},
        {u"aelig", u'æ'},  {u"ETH", u'Ð'},   {u"eth", u'ð'},    {u"THORN", u'Þ'},  {u"thorn", u'þ'},
        {u"laquo", u'«'},  {u"raquo", u'»'}, {u"frac12", u'½'}, {u"frac14", u'¼'}, {u"frac34", u'¾'},
        {u"deg", u'°'},    {u"sect", u'§'},  {u"copy", u'©'},   {u"dagger", u'†'}, {u"middot", u'·'},
        {u"Oslash", u'Ø'}, {u"oslash", u'ø'}};
    // What stands behind the letter of others: "&ouml;".
    constexpr std::pair<std::u16string_view, char16_t> accents[] = {
        {u"acute", 0x301}, {u"grave", 0x300}, {u"circ", 0x302}, {u"uml", 0x308},
        {u"tilde", 0x303}, {u"cedil", 0x327}, {u"ring", 0x30A}, {u"caron", 0x30C}};
    constexpr std::size_t longest = 8;
    // At most seven characters fit between "&" and ";", so a lone "&" costs no more than a short
    // look ahead.
    const std::size_t end = text.substr(0, at + longest + 1).find(u';', at);
    if (end == text.npos) return 0;
    const std::u16string_view name = text.substr(at + 1, end - at - 1);
    char32_t character = 0;
    if (const auto found = std::ranges::find(named, name, &std::pair<std::u16string_view, char16_t>::first);
        found != std::end(named)) {
        character = found->second;
    } else if (const auto accent =
                   std::ranges::find(accents, name.substr(std::min<std::size_t>(name.size(), 1)),
                                     &std::pair<std::u16string_view, char16_t>::first);
               accent != std::end(accents)) {
        // "ouml" is "o" and 0x308, which compose to "ö". A pair that doesn't become a single unit
        // is no character here. An empty name matches no accent, so name[0] exists.
        const std::u16string letter = Text_Compose(std::u16string{name[0], accent->second});
        if (letter.size() == 1) character = letter[0];
    } else if (name.starts_with(u'#')) {
        const bool hexadecimal = name.size() > 1 && (name[1] | 32) == u'x';
        const std::string digits = ToUtf8(name.substr(1 + hexadecimal));
        std::uint32_t code = 0;
        const char* last = digits.data() + digits.size();
        // All digits must be used up. "&#;" passes that test but leaves the code at 0, which is
        // below 32. Halves of surrogate pairs aren't characters of their own.
        if (std::from_chars(digits.data(), last, code, hexadecimal ? 16 : 10).ptr != last || code < 32 ||
            code > 0x10FFFF || (code >= 0xD800 && code < 0xE000))
            return 0;
        character = code == 0xA0 ? U' ' : code;
    }
    // The position moves only on success, so that the caller can take the "&" as ordinary text.
    if (character) at = end + 1;
    return character;
}

// As UTF-16, in two units above 0xFFFF: 0x1F600 gives 0xD7C0 + 0x7D = 0xD83D and 0xDC00 + 0x200 =
// 0xDE00.
void Append(std::u16string& text, char32_t character) {
    if (character >= 0x10000) {
        text += static_cast<char16_t>(0xD7C0 + (character >> 10));
        character = 0xDC00 + (character & 0x3FF);
    }
    text += static_cast<char16_t>(character);
}

// With its characters in place of "&lt;" and the like.
std::u16string ReadCharacters(std::u16string_view text) {
    std::u16string read;
    for (std::size_t at = 0; at < text.size();)
        if (const char32_t character = text[at] == u'&' ? ReadCharacter(text, at) : 0)
            Append(read, character);
        else
            read += text[at++];
    return read;
}

// The text of a page as it grows.
class PlainText {
  public:
    // For characters that stand in the text themselves. Those read from entities come as char32_t
    // and are never raised.
    void Add(char16_t c) {
        // "5<sup>1</sup>/2" isn't 51/2.
        text_ += is_raised_ && c >= u'0' && c <= u'9' ? raised_digits[c - u'0'] : c;
    }
    void Add(char32_t character) { Append(text_, character); }

    // True when the blanks behind the mark say nothing.
    bool Take(const Mark& mark) {
        if (mark.name == u"a") TakeLink(mark);
        if (mark.name == u"img") AddPicture(mark);
        if (mark.name == u"sup") is_raised_ = !mark.closes;
        // Words struck out stay, but in brackets: "[old]".
        if (mark.StrikesOut()) mark.closes ? CloseBracket() : void(text_ += u'[');
        if (mark.IsCell() && !mark.closes) BeginCell();
        if (mark.BreaksLine()) BreakLine(mark.name == u"tr");
        return mark.BreaksLine() || mark.IsCell();
    }
    std::u16string Finish(bool trims) {
        // For a text of blanks alone, npos + 1 is 0 and nothing remains.
        if (trims) text_.resize(text_.find_last_not_of(blanks) + 1);
        return std::move(text_);
    }

  private:
    static constexpr std::u16string_view raised_digits = u"⁰¹²³⁴⁵⁶⁷⁸⁹";

    void TakeLink(const Mark& mark) {
        // An address waits for the next opening or closing "a", so that it follows the words of
        // its link: "here (x)". It is left out where the words already end with it. An opening "a"
        // also brings out the address of a link that wasn't closed.
        if (!link_.empty() && !text_.ends_with(link_)) text_ += u" (" + link_ + u")";
        link_ = mark.closes ? std::u16string() : ReadCharacters(ValueOf(u"href", mark.attributes));
    }
    // What it shows, and where it is.
    void AddPicture(const Mark& mark) {
        const std::u16string shown = ValueOf(u"alt", mark.attributes),
                             link = ValueOf(u"src", mark.attributes);
        text_ += shown;
        if (!link.empty() && !link.starts_with(u"data:"))
            text_ += (shown.empty() ? u"(" : u" (") + link + u")";
    }
    void CloseBracket() {
        // An element with nothing in it leaves no "[]" behind.
        if (text_.ends_with(u'['))
            text_.pop_back();
        else
            text_ += u']';
    }
    // A tab between the cells of a row.
    void BeginCell() {
        if (!is_first_cell_) {
            // Blanks and line breaks at the end of the last cell go but tabs stay, so an empty
            // cell between a and b still counts: a, two tabs, b. The cut stops at the start of the
            // row, or an empty first cell would pull the row up into the one before.
            text_.resize(std::max(row_at_, text_.find_last_not_of(u" \r\n") + 1));
            text_ += u'\t';
        }
        is_first_cell_ = false;
    }
    // However many elements begin or end here, one line break is enough, and none where a cell begins.
    void BreakLine(bool of_row) {
        // A row also drops the tabs of empty cells at its end. For other elements a tab at the end
        // means that a cell has just begun, and its text belongs right behind the tab.
        text_.resize(text_.find_last_not_of(of_row ? blanks : u" \r\n") + 1);
        if (!text_.empty() && text_.back() != u'\t') text_ += line_break;
        if (of_row) row_at_ = text_.size();
        is_first_cell_ = is_first_cell_ || of_row;
    }

    std::u16string text_, link_;
    std::size_t row_at_ = 0;
    bool is_raised_ = false, is_first_cell_ = true;
};

}  // namespace

std::u16string Ged_WithoutMarkup(std::u16string text) {
    if (text.find_first_of(u"<&") == text.npos) return text;
    bool is_page = HasElements(text);
    // Some programs escape the marks, too: "&lt;br&gt;", or even "&amp;lt;br&amp;gt;".
    std::u16string open = text;
    // The first round makes "&lt;br&gt;" of "&amp;lt;br&amp;gt;", the second a real mark. If no
    // elements turn up, both rounds are dropped, so that a plain "&amp;lt;" loses only one layer
    // and reads "&lt;".
    for (int times = 0; times < 2 && !is_page && open.find(u"lt;") != open.npos; ++times) {
        open = ReadCharacters(open);
        is_page = HasElements(open);
    }
    if (is_page) text = std::move(open);
    PlainText plain;
    for (std::size_t at = 0; at < text.size();) {
        if (text[at] == u'&')
            if (const char32_t character = ReadCharacter(text, at)) {
                plain.Add(character);
                continue;
            }
        const Mark mark = is_page && text[at] == u'<' ? ReadMark(text, at) : Mark();
        if (!mark.end) {
            plain.Add(text[at++]);
            continue;
        }
        at = mark.end;
        if (plain.Take(mark)) at = std::min(text.find_first_not_of(blanks, at), text.size());
    }
    return plain.Finish(is_page);
}
