#pragma once
// Writes the lines of a GEDCOM file.

#include <string>
#include <string_view>
#include <utility>

#include "exchange/gedcom/lines/charset.h"
#include "exchange/gedcom/tags.h"
#include "platform/base/files/files.h"
#include "storage/types.h"

// An id as it stands in the file, without its marks, as long as that of the highest number: "I0042".
std::string Ged_FormatXref(std::string_view prefix, RecordNo number, RecordNo highest);

struct GedLineStyle {
    GedCharset charset = GedCharset::Utf8;
    bool indent = false;
    bool abbreviate = true;  // BIRT, not BIRTH
};

class GedWriter {
  public:
    GedWriter(SafeFile& out, const GedLineStyle& style) : out_(out), style_(style) {}

    void Record(GedTag tag, std::string_view id);  // "0 @I42@ INDI"
    void Line(int level, GedTag tag);              // "1 BIRT"
    void Pointer(int level, GedTag tag, std::string_view id);
    // Text of any length, with the lines that continue it. Nothing for an empty one.
    void Value(int level, GedTag tag, std::u16string_view text);
    void ValueOrLine(int level, GedTag tag, std::u16string_view text);  // the tag alone for an empty one
    void ValueBelow(int level, GedTag tag,
                    std::u16string_view text);  // begins in the next line: "5 CONC ..."
    void TextRecord(GedTag tag, std::string_view id,
                    std::u16string_view text);  // "0 @N1@ NOTE", "1 CONC ..."

    // The first character that the set lacked since the last call; 0 for none.
    char16_t TakeLost() { return std::exchange(lost_, 0); }

  private:
    void Begin(int level, GedTag tag, std::string_view id);
    void Text(int next_level, std::u16string_view text);
    void End();

    SafeFile& out_;
    const GedLineStyle style_;
    std::string line_;
    char16_t lost_ = 0;
};
