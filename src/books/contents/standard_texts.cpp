/*
 * Creates text items with ready-made wording and fills in a book's title page. StandardText_Add
 * first puts an item into the book, then builds a document for it and saves that under the item it
 * got back. An entry without a body is left as the new item came.
 */
#include "books/contents/standard_texts.h"

#include "books/contents/book_list.h"
#include "books/text/text_item.h"
#include "platform/base/resources/texts.h"
#include "richtext/builder.h"
#include "texts/books.h"

namespace {

constexpr StandardText kTexts[] = {
    {Text::TextItem, 0, true},                                // new text
    {Text::IntroductionTitle, Text::IntroductionText, true},  // introduction
    {Text::PrefaceTitle, Text::PrefaceText, true},            // preface
    {Text::ForewordTitle, Text::ForewordText, true},          // foreword
    {Text::DedicationTitle, Text::DedicationText, false},     // dedication
    {Text::CopyrightTitle, Text::CopyrightText, false},  // copyright notice: takes the year and the author
};

// CharFormat counts in half points, so 16 points are stored as 32.
CharFormat Letters(int points, bool bold = false) { return {.half_points = 2 * points, .bold = bold}; }

ParaFormat Centred(int inches_above) {
    return {.align = ParaAlign::Center, .space_before = inches_above * kRichUnitsPerInch};
}

}  // namespace

std::span<const StandardText> StandardText_List() { return kTexts; }

BookItem StandardText_Add(FamilyFile& file, RecordNo book, std::size_t position, const StandardText& text) {
    const BookItem item = BookList_Add(file, book, position, {BookTextItem, String_Load(text.title)}, {});
    // Both flags are set either way, so the entry decides about header and footer whatever the new
    // item began with.
    for (const BookItemFlag flag : {ItemHasHeader, ItemHasFooter})
        Book_SetItemFlag(file, item, flag, text.running_heads);
    if (!text.body) return item;

    BookText written;
    RichBuilder out(written.doc);
    // A text with running heads opens with its title in bold and a plain body below; one without
    // them shows no title, and its body begins centred, three inches down.
    if (text.running_heads) {
        out.BeginParagraph({.align = ParaAlign::Center, .space_after = kRichUnitsPerInch / 4},
                           Letters(16, true));
        out.Add(String_Load(text.title));
    }
    out.BeginParagraph(text.running_heads ? ParaFormat() : Centred(3), CharFormat());
    out.Add(Text_Format(String_Load(text.body), {DateGetYear(DateSystem()), Book_GetAuthor(file, book)}));
    BookText_Save(file, item, written);
    return item;
}

void StandardText_WriteTitlePage(FamilyFile& file, const BookItem& page) {
    BookText written;
    RichBuilder out(written.doc);
    out.BeginParagraph(Centred(2), Letters(28, true));
    out.Add(Book_GetTitle(file, page.book));
    // Without an author the second paragraph is left out, so no "by" stands alone.
    if (const std::u16string author = Book_GetAuthor(file, page.book); !author.empty()) {
        out.BeginParagraph(Centred(1), Letters(16));
        out.Add(Text_Format(String_Load(Text::ByAuthor), {author}));
    }
    BookText_Save(file, page, written);
}
