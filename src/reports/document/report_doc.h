#pragma once
// A report that is running text. A kind tells how many items it has and writes each; the view
// (rich_report_view.h) does the rest. Nothing here needs a window.

#include <functional>
#include <string>
#include <vector>

#include "richtext/builder.h"
#include "storage/family_file.h"
#include "storage/styles/style_keys.h"

// The style's slots for the fonts of these reports, beside SlotTitle.
enum ReportFont : int { FontEndnotes = 2041, FontChildren = 2042, FontBody = 2043, FontHeadings = 2044 };

struct ReportInput {
    FamilyFile& file;
    RecordNo style = 0;
    RecordNo root = 0;  // whose report it is
    std::u16string title;
    int width = 0;  // of the page's text, in 1/2400 inch
    std::function<CharFormat(int slot)> font;
};

// Lengths are in twips for a font of 9 points, and grow with the font.
struct ParagraphKind {
    int font = FontBody;
    ParaAlign align = ParaAlign::Left;
    int left = 0;
    int first = 0;
    int before = 0;
    int after = 0;
    bool heading = false;  // keeps with what follows
    std::vector<TabStop> tabs = {};
};
inline constexpr int kReportIndent = 360;
inline constexpr int kReportLine = 200;

// Serves for one Write.
class ReportDoc {
  public:
    explicit ReportDoc(ReportInput input) : input_(std::move(input)) {}
    virtual ~ReportDoc() = default;
    ReportDoc(const ReportDoc&) = delete;
    ReportDoc& operator=(const ReportDoc&) = delete;

    // Title, items and end. Advances the progress box.
    RichTextDoc Write();

    // Not 0: it runs in so many columns. Its title stands above them all, so it is no part of the document.
    virtual int Columns() const { return 0; }
    virtual int Warning() const { return 0; }  // a text for the user, once it is written

  protected:
    virtual std::size_t ItemCount() const = 0;
    virtual void WriteItem(std::size_t item) = 0;
    virtual void WriteEnd() {}

    void Begin(const ParagraphKind& kind);
    void Paragraph(const ParagraphKind& kind, const RichPiece& text);
    RichBuilder& out() { return out_; }
    const CharFormat& font() const { return font_; }  // of the paragraph begun last
    const ReportInput& input() const { return input_; }
    FamilyFile& file() const { return input_.file; }
    std::uint32_t Setting(StyleKey key) const;

  private:
    const ReportInput input_;
    RichTextDoc doc_;
    RichBuilder out_{doc_};
    CharFormat font_;
};

// Puts the title before the first paragraph: for the copy of a report in columns.
void ReportDoc_InsertTitle(RichTextDoc& doc, const ReportInput& input);

// A numbered text with pieces for its arguments.
RichPiece Report_Text(int text, std::initializer_list<RichPiece> arguments = {});
