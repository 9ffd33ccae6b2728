#include "reports/document/report_doc.h"

#include <algorithm>

#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "storage/styles/style.h"

namespace {

const ParagraphKind kTitle{
    .font = SlotTitle, .align = ParaAlign::Center, .after = kReportLine / 2, .heading = true};

ParaFormat FormatOf(const ParagraphKind& kind, const CharFormat& font) {
    constexpr int kNinePoints = 18;
    const auto scaled = [&](int twips) { return Rich_FromTwips(twips * font.half_points / kNinePoints); };
    ParaFormat format{.align = kind.align,
                      .left_indent = scaled(kind.left),
                      .first_indent = scaled(kind.first),
                      .space_before = scaled(kind.before),
                      .space_after = scaled(kind.after),
                      .tabs = kind.tabs,
                      .keep_with_next = kind.heading};
    for (TabStop& tab : format.tabs) tab.position = scaled(tab.position);
    return format;
}

}  // namespace

RichTextDoc ReportDoc::Write() {
    const std::size_t count = ItemCount();
    for (std::size_t item = 0; item < count; ++item) {
        WaitBox(item, count);
        WriteItem(item);
    }
    WriteEnd();
    if (Columns() == 0) ReportDoc_InsertTitle(doc_, input_);
    return std::move(doc_);
}

void ReportDoc::Begin(const ParagraphKind& kind) {
    font_ = input_.font(kind.font);
    out_.BeginParagraph(FormatOf(kind, font_), font_);
}

void ReportDoc::Paragraph(const ParagraphKind& kind, const RichPiece& text) {
    Begin(kind);
    out_.Add(text);
}

std::uint32_t ReportDoc::Setting(StyleKey key) const {
    return Style_GetValue(input_.file, input_.style, key);
}

void ReportDoc_InsertTitle(RichTextDoc& doc, const ReportInput& input) {
    const std::size_t count = doc.paragraphs.size();
    const CharFormat font = input.font(kTitle.font);
    RichBuilder out(doc);
    out.BeginParagraph(FormatOf(kTitle, font), font);
    out.Add(input.title);
    std::ranges::rotate(doc.paragraphs, doc.paragraphs.begin() + count);
}

RichPiece Report_Text(int text, std::initializer_list<RichPiece> arguments) {
    return Rich_Format(String_Load(text), arguments);
}
