#include "exchange/gedcom/lines/charset.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <optional>
#include <utility>

#include "exchange/gedcom/lines/ansi_pages.h"
#include "exchange/gedcom/own_files.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "platform/base/text/named_pages.h"

using namespace std::string_view_literals;

namespace {

// ANSEL's single characters from 0xA1 on. Its two letters that look like quotation marks stand for these:
// people type O’Brien.
constexpr std::u16string_view kAnsel = u"ŁØĐÞÆŒʹ·♭®±ƠƯ’\0‘łøđþæœʺı£ð\0ơư\0\0°ℓ℗©♯¿¡ß€\0\0\0\0\0\0ß"sv;
constexpr std::uint8_t kAnselFirst = 0xA1, kAnselMarks = 0xE0;
static_assert(kAnsel.size() == 0xD0 - 0xA1);

// Its marks from 0xE0 on. They stand before their letter, ours after it.
constexpr std::array<char16_t, 32> kMarks = {0x0309, 0x0300, 0x0301, 0x0302, 0x0303, 0x0304, 0x0306, 0x0307,
                                             0x0308, 0x030C, 0x030A, 0xFE20, 0xFE21, 0x0315, 0x030B, 0x0310,
                                             0x0327, 0x0328, 0x0323, 0x0324, 0x0325, 0x0333, 0x0332, 0x0326,
                                             0x031C, 0x032E, 0xFE22, 0xFE23, 0,      0,      0x0313, 0};

// The nearest plain characters of what a set may lack.
struct Nearest {
    char16_t c;
    std::string_view plain;
};
constexpr Nearest kNearest[] = {
    {u'‘', "'"},   {u'’', "'"},      {u'‚', ","},      {u'“', "\""}, {u'”', "\""},  {u'„', "\""},
    {u'‹', "<"},   {u'›', ">"},      {u'–', "-"},      {u'—', "-"},  {u'…', "..."}, {u'•', "*"},
    {u'™', "TM"},  {u'\u00A0', " "}, {u'\u00AD', "-"}, {u'²', "2"},  {u'³', "3"},   {u'¹', "1"},
    {u'½', "1/2"}, {u'¼', "1/4"},    {u'¾', "3/4"},    {u'×', "x"},  {u'¦', "|"},   {u'´', "'"},
    {u'‰', "%"},   {u'†', "+"},      {u'«', "\""},     {u'»', "\""}, {u'Ł', "L"},   {u'ł', "l"},
    {u'Đ', "D"},   {u'đ', "d"},      {u'ı', "i"},      {u'Œ', "OE"}, {u'œ', "oe"},  {u'Ð', "D"},
    {u'ð', "d"},   {u'Þ', "Th"},     {u'þ', "th"},     {u'Æ', "AE"}, {u'æ', "ae"},  {u'Ø', "O"},
    {u'ø', "o"},   {u'ß', "ss"},     {u'€', "EUR"},    {u'ʼ', "'"},  {u'ʻ', "'"},   {u'⁰', "0"},
    {u'⁴', "4"},   {u'⁵', "5"},      {u'⁶', "6"},      {u'⁷', "7"},  {u'⁸', "8"},   {u'⁹', "9"}};

bool IsSinglePage(GedCharset set) {
    return set != GedCharset::Ansel && set != GedCharset::Utf8 && set != GedCharset::Utf16;
}

CodePage PageOf(GedCharset set) {
    switch (set) {
        case GedCharset::IbmPc:
        case GedCharset::IbmDos: return CodePage::Dos;
        case GedCharset::Macintosh: return CodePage::Macintosh;
        default: return CodePage::Windows;
    }
}

// Where the first page of the PC has money, its western and Nordic ones have a letter, which families need.
char16_t Swapped(GedCharset set, char16_t c) {
    constexpr std::u16string_view letters = u"øØ¢¥", money = u"¢¥øØ";
    const std::size_t at = PageOf(set) == CodePage::Dos ? letters.find(c) : letters.npos;
    return at == letters.npos ? c : money[at];
}

// Control characters mean nothing in a line, but for the tabs of a table.
bool TakeControl(char16_t c, std::u16string& text) {
    if (c >= 32) return false;
    if (c == u'\t') text += c;
    if (c == u'\r' || c == 0) text += u' ';
    return true;
}

std::u16string DecodeAnsel(std::string_view bytes, bool& lossy) {
    std::u16string text, marks;
    for (const char byte : bytes) {
        const auto value = static_cast<std::uint8_t>(byte);
        if (value >= kAnselMarks) {
            const char16_t mark = kMarks[value - kAnselMarks];
            lossy |= mark == 0;
            if (mark) marks += mark;
            continue;
        }
        // From 0x80 to its first letter ANSEL has nothing: there are quotes and dashes of Windows.
        const char16_t c = value < kAnselFirst ? CodePage_Decode(CodePage::Windows, value)
                           : value < 0xD0      ? kAnsel[value - kAnselFirst]
                                               : u'\0';
        if (value >= 0x80 && c < 0xA0) {
            lossy = true;
            continue;
        }
        if (TakeControl(c, text)) continue;
        // Some programs put accents on an i that has lost its dot.
        text += c == u'ı' && !marks.empty() ? u'i' : c;
        text += marks;
        marks.clear();
    }
    lossy |= !marks.empty();  // marks without a letter
    return Text_Compose(text);
}

// UTF-8 with single letters of Windows between, as when somebody has joined two files.
std::u16string DecodeMixed(std::string_view bytes) {
    constexpr char16_t unknown = 0xFFFD;
    constexpr std::size_t longest = 4;
    std::u16string text;
    for (std::size_t at = 0, length; at < bytes.size(); at += length) {
        std::u16string character(1, unknown);
        for (length = 0; length < longest && character.find(unknown) != character.npos;)
            character = ToUtf16(bytes.substr(at, ++length));
        const bool is_written = bytes.substr(at).starts_with("\xEF\xBF\xBD");  // another program's loss
        if (is_written) {
            length = 3;
            character = unknown;
        } else if (character.find(unknown) != character.npos) {
            length = 1;
            const char16_t c = CodePage_Decode(CodePage::Windows, static_cast<std::uint8_t>(bytes[at]));
            character = std::u16string(1, c < 0xA0 ? unknown : c);
        }
        text += character;
    }
    return text;
}

void EncodeAnsel(char16_t c, std::string& bytes, bool& found) {
    const auto single = [&](char16_t letter) {
        if (letter < 0x80) return bytes += static_cast<char>(letter), true;
        // "ß" stands twice; GEDCOM means the second. Icelandic has its capital in common with "Đ".
        const std::size_t at = kAnsel.rfind(letter == u'Ð' ? u'Đ' : letter);
        if (at == kAnsel.npos) return false;
        return bytes += static_cast<char>(kAnselFirst + at), true;
    };
    if (single(c)) return;
    std::u16string parts = Text_Decompose({&c, 1});
    // The letters with a hook have no mark for it: "Ớ" is an "Ơ" with an accent.
    if (const std::u16string hooked = Text_Compose(std::u16string_view(parts).substr(0, 2));
        parts.size() > 2 && hooked.size() == 1 && kAnsel.find(hooked[0]) != kAnsel.npos)
        parts.replace(0, 2, hooked);
    std::string marked;
    for (std::size_t i = 1; i < parts.size(); ++i) {
        const auto mark = std::find(kMarks.begin(), kMarks.end(), parts[i]);
        if (mark == kMarks.end()) {
            found = false;
            return;
        }
        marked += static_cast<char>(kAnselMarks + (mark - kMarks.begin()));
    }
    const std::size_t before = bytes.size();
    bytes += marked;
    if (parts.size() < 2 || !single(parts[0])) {
        bytes.resize(before);
        found = false;
    }
}

void WriteNearest(char16_t c, std::string& bytes) {
    const auto nearest =
        std::find_if(std::begin(kNearest), std::end(kNearest), [c](const Nearest& n) { return n.c == c; });
    if (nearest != std::end(kNearest)) {
        bytes += nearest->plain;
        return;
    }
    const std::u16string parts = Text_Decompose({&c, 1});
    const char16_t base = parts.empty() ? u'?' : parts[0];
    bytes += base < 0x80 ? static_cast<char>(base) : '?';
}

// Are most characters beyond the plain ones UTF-8 sequences? Texts of the other sets have next to none. One
// that is broken isn't rare: some programs cut long lines inside a character.
bool LooksLikeUtf8(std::string_view bytes) {
    std::size_t good = 0, bad = 0;
    for (std::size_t i = 0; i < bytes.size();) {
        std::uint64_t eight;
        if (i + 8 <= bytes.size() &&
            (std::memcpy(&eight, bytes.data() + i, 8), !(eight & 0x8080808080808080u))) {
            i += 8;
            continue;
        }
        const auto lead = static_cast<std::uint8_t>(bytes[i++]);
        if (lead < 0x80) continue;
        int more = lead >= 0xC2 && lead < 0xE0   ? 1
                   : lead >= 0xE0 && lead < 0xF0 ? 2
                   : lead >= 0xF0 && lead < 0xF5 ? 3
                                                 : -1;
        while (more > 0 && i < bytes.size() && (static_cast<std::uint8_t>(bytes[i]) & 0xC0) == 0x80)
            --more, ++i;
        ++(more ? bad : good);
    }
    return good && good >= bad;
}

bool IsPlain(std::string_view bytes) {
    return std::none_of(bytes.begin(), bytes.end(),
                        [](char c) { return static_cast<std::uint8_t>(c) >= 0x80; });
}

std::string FromUtf16Bytes(std::string_view bytes, bool big_endian) {
    std::u16string text(bytes.size() / 2, 0);
    for (std::size_t i = 0; i < text.size(); ++i) {
        const auto a = static_cast<std::uint8_t>(bytes[2 * i]),
                   b = static_cast<std::uint8_t>(bytes[2 * i + 1]);
        text[i] = static_cast<char16_t>(big_endian ? a << 8 | b : b << 8 | a);
    }
    return ToUtf8(text);
}

// What the header says of the file's letters; empty where it doesn't.
struct Header {
    std::string_view charset, version, language, producer;
};
Header ReadHeader(std::string_view bytes) {
    Header header;
    bool in_header = false, in_charset = false;
    for (std::size_t at = 0; at < bytes.size();) {
        const std::size_t end = std::min(bytes.find_first_of("\r\n", at), bytes.size());
        std::string_view line = bytes.substr(at, end - at);
        at = end + 1;
        line.remove_prefix(std::min(line.find_first_not_of(" \t"), line.size()));
        const auto take = [&](std::string_view tag, std::string_view& value) {
            if (!line.starts_with(tag) || !value.empty()) return false;
            line.remove_prefix(tag.size());
            value = line.substr(0, line.find_last_not_of(" \t") + 1);
            return true;
        };
        if (line.starts_with("0") && std::exchange(in_header, true)) break;
        if (in_charset) take("2 VERS ", header.version);
        if (line.starts_with("1"))
            in_charset = take("1 CHAR ", header.charset) || take("1 CHARACTER ", header.charset);
        for (const std::string_view tag : {"1 LANG ", "1 LANGUAGE "}) take(tag, header.language);
        for (const std::string_view tag : {"1 SOUR ", "1 SOURCE "}) take(tag, header.producer);
    }
    return header;
}

// The standard that defines ANSEL. Who names it knows what he writes.
bool NamesAnselStandard(std::string_view bytes) {
    const std::string_view header = bytes.substr(0, std::min(bytes.find("\n0", 1), bytes.find("\r0", 1)));
    return header.find("Z39.47") != header.npos;
}

// "1 CHAR ANSI", "2 VERS 1250". Other sets have other versions, which say nothing of their letters.
std::string PageOfVersion(GedCharset set, std::string_view version) {
    const bool has_pages =
        PageOf(set) != CodePage::Macintosh && IsSinglePage(set) && set != GedCharset::Ascii;
    const std::string page = "cp" + std::string(version);
    const bool is_number = version.size() > 2 && version.find_first_not_of("0123456789") == version.npos;
    return has_pages && is_number && Text_FromPage(page, {}) ? page : "";
}

// "CP1252" does, "ANSI" doesn't.
bool NamesOnePage(std::string_view word) { return word.find_first_of("0123456789") != word.npos; }

// The first word by which people see whether the letters are right.
std::u16string FindExample(const GedContent& content) {
    constexpr std::string_view between = " \t\r\n/,;";
    constexpr std::size_t longest = 40;
    const std::string_view bytes = content.bytes;
    const auto is_other = [](char16_t c) { return !(Char_Type(c) & CharIsLetter); };
    for (std::size_t at = 0, end; at < bytes.size(); at = end) {
        end = std::min(bytes.find_first_of(between, at + 1), bytes.size());
        if (IsPlain(bytes.substr(at, end - at))) continue;
        std::u16string word = Ged_Decode(content.charset, bytes.substr(at, end - at));
        word.erase(word.begin(), std::ranges::find_if_not(word, is_other));
        while (!word.empty() && is_other(word.back())) word.pop_back();
        if (word.size() <= longest &&
            std::ranges::any_of(word, [&](char16_t c) { return c >= 0x80 && !is_other(c); }))
            return word;
    }
    return {};
}

// What a header's CHAR line means; none for a word that nobody knows.
std::optional<GedCharset> CharsetByName(std::string_view word) {
    struct Name {
        std::string_view word;
        GedCharset set;
    };
    static constexpr Name names[] = {{"ANSEL", GedCharset::Ansel},         {"ANSI", GedCharset::Ansi},
                                     {"WINDOWS-1252", GedCharset::Ansi},   {"IBMPC", GedCharset::IbmPc},
                                     {"IBM WINDOWS", GedCharset::Ansi},    {"WINDOWS", GedCharset::Ansi},
                                     {"CP1252", GedCharset::Ansi},         {"ISO-8859-1", GedCharset::Ansi},
                                     {"ISO8859-1", GedCharset::Ansi},      {"LATIN1", GedCharset::Ansi},
                                     {"IBM PC", GedCharset::IbmPc},        {"OEM", GedCharset::IbmPc},
                                     {"MACINTOSH", GedCharset::Macintosh}, {"MAC", GedCharset::Macintosh},
                                     {"ASCII", GedCharset::Ascii},         {"IBM DOS", GedCharset::IbmDos},
                                     {"MSDOS", GedCharset::IbmDos},        {"IBM", GedCharset::IbmPc},
                                     {"UTF-8", GedCharset::Utf8},          {"UTF8", GedCharset::Utf8},
                                     {"UNICODE", GedCharset::Utf16},       {"UTF-16", GedCharset::Utf16},
                                     {"UTF16", GedCharset::Utf16}};
    std::string upper(word);
    std::transform(upper.begin(), upper.end(), upper.begin(),
                   [](char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c; });
    const auto name =
        std::find_if(std::begin(names), std::end(names), [&](const Name& n) { return n.word == upper; });
    if (name == std::end(names)) return std::nullopt;
    return name->set;
}

}  // namespace

std::u16string Ged_Decode(GedCharset set, std::string_view bytes, bool* lossy) {
    bool lost = false;
    std::u16string text;
    if (IsPlain(bytes) && std::none_of(bytes.begin(), bytes.end(), [](char c) { return c >= 0 && c < 32; })) {
        text.assign(bytes.begin(), bytes.end());
    } else if (set == GedCharset::Ansel) {
        text = DecodeAnsel(bytes, lost);
    } else if (IsSinglePage(set)) {
        for (const char byte : bytes) {
            const char16_t c = Swapped(set, CodePage_Decode(PageOf(set), static_cast<std::uint8_t>(byte)));
            if (!TakeControl(c, text)) text += c;
        }
    } else {
        std::u16string decoded = ToUtf16(bytes);
        lost = decoded.find(u'\xFFFD') != decoded.npos;
        if (lost) decoded = DecodeMixed(bytes);
        for (const char16_t c : decoded)
            if (!TakeControl(c, text)) text += c;
        text = Text_Compose(text);
    }
    if (lossy) *lossy = lost;
    return text;
}

std::string Ged_Encode(GedCharset set, std::u16string_view text, char16_t* lost) {
    if (set == GedCharset::Utf8 || set == GedCharset::Utf16) return ToUtf8(text);
    std::string bytes;
    bytes.reserve(text.size() + 8);
    const std::u16string composed = Text_Compose(text);
    for (const char16_t c : composed) {
        bool found = true;
        if (c < 0x80) {
            bytes += static_cast<char>(c);
        } else if (set == GedCharset::Ansel) {
            EncodeAnsel(c, bytes, found);
        } else {
            const int byte = CodePage_Encode(PageOf(set), Swapped(set, c));
            found = byte >= 0 && !(set == GedCharset::Ascii && byte >= 0x80);
            if (found) bytes += static_cast<char>(byte);
        }
        if (found) continue;
        WriteNearest(c, bytes);
        if (lost && !*lost) *lost = c;
    }
    return bytes;
}

GedContent Ged_OpenContent(std::string file) {
    const std::string_view bytes = file;
    const bool little = bytes.starts_with("\xFF\xFE"sv), big = bytes.starts_with("\xFE\xFF"sv);
    if (little || big) return {FromUtf16Bytes(bytes.substr(2), big), GedCharset::Utf8, false};
    // Without its mark: the first character of a file is a plain "0".
    if (bytes.starts_with("0\0"sv)) return {FromUtf16Bytes(bytes, false), GedCharset::Utf8, false};
    if (bytes.starts_with("\0"
                          "0"sv))
        return {FromUtf16Bytes(bytes, true), GedCharset::Utf8, false};
    constexpr std::string_view mark = "\xEF\xBB\xBF";  // some files have it twice
    if (const std::size_t start = bytes.find_first_not_of(mark); start && bytes.starts_with(mark)) {
        file.erase(0, start);
        return {std::move(file), GedCharset::Utf8, false};
    }

    const Header header = ReadHeader(bytes);
    const std::string_view word = header.charset;
    const std::optional<GedCharset> known = word.empty() ? GedCharset::Ansel : CharsetByName(word);
    const GedCharset named = known.value_or(GedCharset::Ansi);
    const bool names_unicode = named == GedCharset::Utf8 || named == GedCharset::Utf16;
    const bool is_own = header.producer == ToUtf8(Ged_OwnProducer());
    GedCharset charset = named;
    if (LooksLikeUtf8(bytes))
        charset = GedCharset::Utf8;  // no text of the other sets happens to be that
    else if (names_unicode)
        charset = IsPlain(bytes) ? GedCharset::Utf8 : GedCharset::Ansi;
    else if (!IsPlain(bytes) &&
             (named == GedCharset::Ascii || (named == GedCharset::Ansel && !is_own &&
                                             !NamesAnselStandard(bytes) && !Ged_LooksLikeAnsel(bytes))))
        charset = GedCharset::Ansi;
    // Many other sets have names: "windows-1250", "ISO-8859-2".
    if (!known && charset != GedCharset::Utf8)
        if (const auto text = Text_FromPage(word, bytes)) return {ToUtf8(*text), GedCharset::Utf8};
    GedContent content{{}, charset};
    content.other_than_named =
        !known || (!word.empty() && charset != named && !(names_unicode && charset == GedCharset::Utf8));
    std::optional<std::u16string> text;  // of another page than ours
    if (!IsPlain(bytes)) {
        const bool is_as_named = charset == named;
        std::string page = is_as_named ? PageOfVersion(named, header.version) : "";
        const bool is_known = is_as_named && (NamesOnePage(word) || is_own);
        if (charset == GedCharset::Ansi && page.empty() && !is_known) {
            page = Ged_PageOfLanguage(ToUtf16(header.language));
            if (page.empty()) page = Ged_LikelyPage(bytes);
            content.read_as = page;
        } else if (content.other_than_named || word.empty()) {
            content.read_as = charset == GedCharset::Ansel ? "ANSEL" : "UTF-8";
        }
        if (!page.empty() && page != GedWesternPage) text = Text_FromPage(page, bytes);
    }
    if (text) content.charset = GedCharset::Utf8;
    content.bytes = text ? ToUtf8(*text) : std::move(file);
    const bool is_expected = !word.empty() && !content.other_than_named && content.read_as == GedWesternPage;
    if (!content.read_as.empty() && !is_expected) content.example = FindExample(content);
    return content;
}
