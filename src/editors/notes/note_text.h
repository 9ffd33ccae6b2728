#pragma once
// The text of a note: finding words in it, and its forms in text files. No windows.

#include <optional>
#include <string>
#include <string_view>

struct NoteSearch {
    std::u16string text;
    bool whole_word = false;  // no letter of any script stands before or behind it
    bool match_case = false;
};
// Where it stands first, from that place on.
std::optional<std::size_t> NoteFind_Next(std::u16string_view note, const NoteSearch& search,
                                         std::size_t from);

// In the order of the file dialogs' types.
enum class NoteFileType { Unicode = 1, Dos };
// Lines end in CR LF. A file that is no Unicode is read as Western Windows text; Ctrl+Z ends it.
std::u16string NoteFile_Decode(std::string_view bytes, NoteFileType type);
std::string NoteFile_Encode(std::u16string_view note, NoteFileType type);  // UTF-8 with LF, or DOS with CR LF
