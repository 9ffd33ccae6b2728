/*
 * Searches note text and converts it from and to the bytes of text files. Reading takes two steps:
 * Characters settles the encoding, then NoteFile_Decode makes the line ends alike and drops null
 * characters. NoteFind_Next compares folded copies but tests whole words in the note itself.
 */
#include "editors/notes/note_text.h"

#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"

namespace {

constexpr char16_t EndOfFile = 26;

bool NoteFind_IsWholeWord(std::u16string_view note, std::size_t start, std::size_t end) {
    const auto is_letter = [&](std::size_t at) {
        return at < note.size() && (Char_Type(note[at]) & CharIsLetter);
    };
    return !(start > 0 && is_letter(start - 1)) && !is_letter(end) && Text_CharacterStart(note, end) == end;
}

std::u16string FromUtf16(std::string_view bytes, bool high_first) {
    std::u16string text;
    // An odd last byte is dropped: 5 bytes give two characters.
    for (std::size_t i = 0; i + 1 < bytes.size(); i += 2) {
        const auto first = static_cast<unsigned char>(bytes[i]),
                   second = static_cast<unsigned char>(bytes[i + 1]);
        text += static_cast<char16_t>(high_first ? first << 8 | second : second << 8 | first);
    }
    return text;
}

std::u16string Characters(std::string_view bytes, NoteFileType type) {
    // A byte order mark outweighs the file type chosen by the user.
    if (bytes.starts_with("\xEF\xBB\xBF")) return ToUtf16(bytes.substr(3));
    if (bytes.starts_with("\xFF\xFE") || bytes.starts_with("\xFE\xFF"))
        return FromUtf16(bytes.substr(2), bytes[0] == '\xFE');
    // This must follow the UTF-16 test, where a byte 26 can be half of a character. Cutting before
    // decoding keeps what stands behind the mark out of the UTF-8 test.
    bytes = bytes.substr(0, bytes.find(char{EndOfFile}));
    std::u16string text;
    if (type == NoteFileType::Dos) {
        for (const char byte : bytes) text += CodePage_Decode(CodePage::Dos, static_cast<std::uint8_t>(byte));
        return text;
    }
    text = ToUtf16(bytes);
    // The last character of a long file may be cut in two.
    const std::u16string_view whole(text.data(), text.find_last_not_of(u'\uFFFD') + 1);
    const std::string again = ToUtf8(whole);
    // Real UTF-8 encodes back to the same bytes, or to their beginning if the end was cut. That
    // beginning must hold a character of several bytes. "caf" and a byte E9 leave "caf", 3 bytes
    // for 3 characters, so the file is read as Windows text.
    const bool is_utf8 = again == bytes || (again.size() > whole.size() && bytes.starts_with(again));
    return is_utf8 ? text : FromWindows(bytes);
}

}  // namespace

std::optional<std::size_t> NoteFind_Next(std::u16string_view note, const NoteSearch& search,
                                         std::size_t from) {
    if (search.text.empty()) return {};
    // Capitals, because some scripts have two small forms of one letter.
    const auto folded = [&](std::u16string_view text) {
        return search.match_case ? std::u16string(text) : String_Convert(text, CharUpper);
    };
    const std::u16string text = folded(note), wanted = folded(search.text);
    // Places in the folded copy serve as places in the note, so folding must keep the length.
    for (std::size_t at = text.find(wanted, from); at != text.npos; at = text.find(wanted, at + 1))
        if (!search.whole_word || NoteFind_IsWholeWord(note, at, at + wanted.size())) return at;
    return {};
}

std::u16string NoteFile_Decode(std::string_view bytes, NoteFileType type) {
    const std::u16string read = Characters(bytes, type);
    std::u16string text;
    for (std::size_t i = 0; i < read.size() && read[i] != EndOfFile; ++i) {
        // The CR of a pair is skipped and its LF writes both; a lone CR or LF becomes a pair too.
        if (read[i] == u'\r' && i + 1 < read.size() && read[i + 1] == u'\n') continue;
        if (read[i] == u'\r' || read[i] == u'\n')
            text += u"\r\n";
        else if (read[i])
            text += read[i];
    }
    return text;
}

std::string NoteFile_Encode(std::u16string_view note, NoteFileType type) {
    if (type == NoteFileType::Unicode) {
        std::string bytes = ToUtf8(note);
        std::erase(bytes, '\r');
        return bytes;
    }
    std::string bytes;
    for (const char16_t c : note) {
        const int byte = CodePage_Encode(CodePage::Dos, c);
        bytes += byte < 0 ? '?' : static_cast<char>(byte);
    }
    return bytes;
}
