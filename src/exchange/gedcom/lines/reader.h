#pragma once
// The lines of a GEDCOM file: level, id, tag, value.

#include <cstddef>
#include <string>
#include <string_view>

#include "exchange/gedcom/lines/charset.h"

inline constexpr int GedHighestLevel = 99;  // a higher one reads as this

// Views into the content; valid as long as the reader.
struct GedLine {
    int number = 0;       // from 1
    int level = 0;        // 0 also where the line begins without one
    std::string_view id;  // of "@I1@", without the marks
    std::string_view tag;
    std::string_view value;  // undecoded, blanks at its end cut

    bool has_level = true;   // else all of the line is its value
    bool blank_end = false;  // blanks were cut: a text that goes on has one there

    // The value "@F1@" is a pointer; "@@home" is a text that begins with "@", and so is "@home alone".
    bool IsPointer() const {
        if (value.size() < 2 || value[0] != '@' || value[1] == '@' || value[1] == ' ') return false;
        const std::size_t end = value.find('@', 1);
        return end == value.size() - 1 || (end == value.npos && value.find(' ') == value.npos);
    }
    std::string_view Pointer() const;
};

class GedReader {
  public:
    // The content must outlive the reader.
    explicit GedReader(const GedContent& content);

    bool Next(GedLine& line);  // false at the end; empty lines are passed over
    void Rewind();
    std::size_t Position() const { return at_; }
    std::size_t Size() const { return bytes_.size(); }

    // A value as text, "@@" read as "@".
    std::u16string Text(std::string_view value, bool* lossy = nullptr) const;

  private:
    std::string_view bytes_;
    GedCharset charset_;
    std::size_t at_ = 0;
    int number_ = 0;
};
