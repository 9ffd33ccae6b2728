// RTF from anywhere: it is read and laid out, and what we write of it reads the same.
#include <algorithm>
#include <cstdint>
#include <cstdlib>

#include "../tests/richtext/even_measurer.h"
#include "richtext/layout/caret.h"
#include "richtext/rtf/rtf_reader.h"
#include "richtext/rtf/rtf_writer.h"
#include "richtext/text_writer.h"

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const RichTextDoc doc = Rtf_Read("{\\rtf1" + std::string(reinterpret_cast<const char*>(data), size));
    const RichTextDoc again = Rtf_Read(Rtf_Text(doc));
    if (!std::ranges::equal(doc.paragraphs, again.paragraphs, {}, &RichParagraph::text, &RichParagraph::text))
        abort();
    PlainText_Of(doc);
    EvenMeasurer measurer;
    RichLayout layout(doc, measurer);
    layout.LayOut({12000, 6000, 2});
    for (std::size_t page = 0; page < layout.page_count(); ++page)
        Rich_CaretAt(layout, Rich_PositionAt(layout, page, 3000, 3000));
    return 0;
}
