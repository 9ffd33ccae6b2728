#pragma once
// Formatted text: paragraphs of UTF-16 text with runs of shared formats. A document is a plain value. Lengths
// are in 1/2400 inch.

#include <compare>
#include <cstdint>
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "platform/base/text/font.h"

inline constexpr int kRichUnitsPerInch = 2400;
inline constexpr char16_t kRichLineBreak = 0x2028;  // ends a line, not the paragraph
inline constexpr char16_t kRichObject = 0xFFFC;     // stands for the object that its run's format names

constexpr int Rich_FromTwips(int twips) { return (twips * 5 + (twips < 0 ? -1 : 1)) / 3; }
constexpr int Rich_ToTwips(int length) { return (length * 3 + (length < 0 ? -2 : 2)) / 5; }

// Something that stands in the line like one large letter. Its owner knows it by the number, and draws it.
struct RichObject {
    int number = -1;  // below 0: none
    int width = 0;
    int height = 0;
    auto operator<=>(const RichObject&) const = default;
};

enum class RichScript : std::uint8_t { Normal, Raised, Lowered };

struct CharFormat {
    std::u16string face = u"Times New Roman";
    std::uint8_t pitch_and_family = 0;  // as in LogFont: chooses the stand-in for a face that is missing
    int half_points = 24;
    bool bold = false;
    bool italic = false;
    bool underline = false;
    bool strike_out = false;
    bool small_caps = false;  // the text keeps its case
    RichScript script = RichScript::Normal;
    std::uint32_t color = 0;  // 0x00BBGGRR
    RichObject object;
    auto operator<=>(const CharFormat&) const = default;

    int size() const { return (half_points * kRichUnitsPerInch + 72) / 144; }
};
// From a font whose height is in 1/2400 inch, as charts and reports have them.
CharFormat Rich_CharFormat(const LogFont& font, std::uint32_t color = 0);

enum class ParaAlign : std::uint8_t { Left, Center, Right, Justified };
enum class TabAlign : std::uint8_t { Left, Right, Center };

struct TabStop {
    int position = 0;  // from the column's left edge
    TabAlign align = TabAlign::Left;
    bool dots = false;
    auto operator<=>(const TabStop&) const = default;
};
inline constexpr int kRichDefaultTab = 1200;  // behind a paragraph's own stops there is one at each multiple

struct ParaFormat {
    ParaAlign align = ParaAlign::Left;
    int left_indent = 0;
    int right_indent = 0;
    int first_indent = 0;  // added to the left one; below 0 it hangs
    int space_before = 0;  // dropped where the paragraph happens to begin a page or column
    int space_after = 0;
    int line_spacing = 100;     // per cent
    std::vector<TabStop> tabs;  // ascending
    bool page_break_before = false;
    bool keep_with_next = false;
    auto operator<=>(const ParaFormat&) const = default;
};

// Marks have no width. They tell whom a text names, and what refers to what.
enum class MarkKind : std::uint8_t {
    Person,  // value: the individual
    Name,
    NameEnd,
    FirstName,
    FirstNameEnd,
    MiddleName,
    MiddleNameEnd,
    Surname,
    SurnameEnd,
    Suffix,
    SuffixEnd,
    Anchor,  // target and value name it
    Link,    // to that anchor; reaches to LinkEnd, or to the end of the paragraph
    LinkEnd,
    Piece,  // words that keep their own order (platform/base/text/direction.h), as names do; not in files
    PieceEnd,
};
enum class LinkTarget : std::uint8_t { Entry, Endnote, EndnoteMark };

struct RichMark {
    MarkKind kind = MarkKind::Person;
    std::uint32_t value = 0;
    LinkTarget target = LinkTarget::Entry;
    std::uint32_t at = 0;  // stands before this character
    bool operator==(const RichMark&) const = default;
};

struct RichRun {
    std::uint32_t end = 0;  // it begins where the run before ends
    std::uint32_t format = 0;
    bool operator==(const RichRun&) const = default;
};

struct RichParagraph {
    std::u16string text;  // without line ends
    // They cover the text and are never empty, but for the one run that gives an empty paragraph its font.
    std::vector<RichRun> runs;
    std::vector<RichMark> marks;  // in the text's order
    std::uint32_t format = 0;
    bool operator==(const RichParagraph&) const = default;

    void Append(std::u16string_view more, std::uint32_t char_format);
    // The run of that character; the last one for the end of the text.
    std::size_t RunAt(std::size_t offset) const;
};

// Goes through a paragraph, or anything with text, runs and marks: on_text(text, format) and on_mark(mark)
// are called in the text's order.
template <typename OnText, typename OnMark>
void Rich_Walk(std::u16string_view text, const std::vector<RichRun>& runs, const std::vector<RichMark>& marks,
               OnText on_text, OnMark on_mark) {
    auto mark = marks.begin();
    std::uint32_t at = 0;
    for (const RichRun& run : runs) {
        while (at < run.end) {
            for (; mark != marks.end() && mark->at <= at; ++mark) on_mark(*mark);
            const std::uint32_t end = mark != marks.end() && mark->at < run.end ? mark->at : run.end;
            on_text(text.substr(at, end - at), run.format);
            at = end;
        }
    }
    for (; mark != marks.end(); ++mark) on_mark(*mark);
}

// Each format once. Numbers stay good as long as the table lives.
template <typename Format>
class FormatTable {
  public:
    std::uint32_t Add(const Format& format) {
        const auto [place, is_new] = numbers_.try_emplace(format, static_cast<std::uint32_t>(size()));
        if (is_new) formats_.push_back(format);
        return place->second;
    }
    const Format& operator[](std::size_t number) const { return formats_[number]; }
    std::size_t size() const { return formats_.size(); }

  private:
    std::vector<Format> formats_;
    std::map<Format, std::uint32_t> numbers_;
};

struct RichTextDoc {
    std::vector<RichParagraph> paragraphs;
    FormatTable<CharFormat> char_formats;
    FormatTable<ParaFormat> para_formats;
};

// A place between two characters.
struct RichPosition {
    std::size_t paragraph = 0;
    std::size_t offset = 0;
    auto operator<=>(const RichPosition&) const = default;
};

// Long jobs call it now and then; it may throw to stop them. `WaitBox` fits.
using RichProgress = std::function<void(long long done, long long total)>;
// Takes what a writer writes, piece by piece.
using ByteSink = std::function<void(std::string_view bytes)>;
