#include "reports/document/footnotes.h"

#include "model/sources/footnote.h"

namespace {

// Noncharacters. They are taken out of the data first, so that only the footnote's builder can set them.
constexpr char16_t kItalicOn = 0xFDEE, kItalicOff = 0xFDEF;

void DropMarkers(std::initializer_list<std::u16string*> texts) {
    for (std::u16string* text : texts)
        std::erase_if(*text, [](char16_t c) { return c == kItalicOn || c == kItalicOff; });
}

}  // namespace

const MasterSource& Footnotes::Source(RecordNo number) {
    const auto [place, is_new] = sources_.try_emplace(number);
    MasterSource& source = place->second;
    if (is_new) {
        source = Cite_ReadSource(file_, number);
        DropMarkers({&source.author, &source.title, &source.publication});
    }
    return source;
}

RichPiece Footnotes::Of(Citation citation) {
    DropMarkers({&citation.text, &citation.page, &citation.footnote});
    const MasterSource& source = Source(citation.source);
    const std::u16string text =
        SrcFmt_BuildCitation(source, citation, FootnoteEmphasis, {{kItalicOn}, {kItalicOff}});
    if (citation.footnote.empty() && text.size() > FootnoteMaxLength / 2 && !SrcFmt_Fits(source, citation))
        some_were_cut_ = true;

    constexpr char16_t kSpecial[] = {kItalicOn, kItalicOff, u'\r', u'\n', 0};
    RichPiece footnote;
    std::uint32_t emphasis = 0;
    for (std::u16string_view rest = text; !rest.empty();) {
        const std::size_t plain = std::min(rest.find_first_of(kSpecial), rest.size());
        footnote.Add(rest.substr(0, plain), emphasis);
        rest.remove_prefix(plain);
        if (rest.empty()) break;
        if (rest[0] == kItalicOn || rest[0] == kItalicOff)
            emphasis = rest[0] == kItalicOn ? std::uint32_t{RichItalic} : 0;
        else if (!rest.starts_with(u"\r\n"))
            footnote.Add({&line_end_, 1}, emphasis);
        rest.remove_prefix(1);
    }
    return footnote;
}
