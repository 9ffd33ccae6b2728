/*
 * Writes a book's table of contents and its index of names as report documents. Each report
 * gathers its rows when it is constructed and then writes one per WriteItem call. The contents
 * take their rows from the book's entries and their page numbers from its numbering. The index
 * takes finished rows from BookIndex_Build and compares each with the one before, to see whether a
 * new letter or surname heading is due.
 */
#include "books/index/book_reports.h"

#include <algorithm>

#include "books/contents/running_heads.h"
#include "books/index/index_data.h"
#include "model/names/record_names.h"
#include "model/people/individual.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/direction.h"
#include "platform/base/text/locale.h"
#include "texts/books.h"

namespace {

class BookContentsReport : public ReportDoc {
  public:
    BookContentsReport(const ReportInput& input, RecordNo book)
        : ReportDoc(input),
          entries_(Book_GetEntries(input.file, book)),
          numbering_(Book_GetNumbering(input.file, book)) {
        // Rows begin behind the contents item itself: if it is entry 1 of 6, first_ becomes 2 and
        // four rows remain. A book without one lists all entries.
        const auto own = std::ranges::find(entries_, BookContents, &BookEntry::kind);
        if (own != entries_.end()) first_ = static_cast<std::size_t>(own - entries_.begin()) + 1;
    }

  private:
    enum { FontChapter = 2043, FontSubItem = 2042 };

    std::size_t ItemCount() const override { return entries_.size() - first_; }

    void WriteItem(std::size_t row) override {
        const BookEntry& entry = entries_[first_ + row];
        const int step = Rich_FromTwips(kReportIndent), line = Rich_FromTwips(kReportLine);
        const bool is_chapter = entry.depth == 0;
        const std::u16string own_title = Book_GetItemTitle(file(), entry.item),
                             title = own_title.empty() ? String_Load(Text::BookWithoutTitle) : own_title;
        // Behind "I" or "One" the indent of a second line would be the next stop of the tab.
        constexpr std::size_t one_line = 20;
        const int hanging = title.size() > one_line ? step : 0;
        // A long title hangs: the left indent grows by one step and the first line is pulled back
        // by the same amount. A chapter then starts at 0 and wraps to one step, an item below it
        // starts at one step and wraps to two.
        out().BeginParagraph({.left_indent = (is_chapter ? 0 : step) + hanging,
                              .first_indent = -hanging,
                              .space_before = row == 0     ? 2 * line
                                              : is_chapter ? line * 2 / 3
                                                           : line / 4,
                              .tabs = {{input().width, TabAlign::Right, true}}},
                             input().font(is_chapter ? FontChapter : FontSubItem));
        // The position counts from the start of the book, hence first_ + row; the 1 asks for the
        // item's first page.
        out().Add(title + u'\t' + Book_FormatPageNumber(numbering_.NumberOf({first_ + row, 1})));
    }

    const std::vector<BookEntry> entries_;
    const BookNumbering numbering_;
    std::size_t first_ = 0;
};

// Joins with one blank, and an empty word adds nothing: "Anna" and "Maria" give "Anna Maria", but
// "John" and ", Jr." give "John, Jr.".
void AddWord(std::u16string& text, std::u16string_view word) {
    // A suffix that was typed behind a comma brings it along.
    if (!text.empty() && !word.empty() && !word.starts_with(u',')) text += u' ';
    text += word;
}

class BookIndexReport : public ReportDoc {
  public:
    BookIndexReport(const ReportInput& input, RecordNo book)
        : ReportDoc(input), rows_(BookIndex_Build(input.file, book)) {}

    int Columns() const override {
        const std::uint32_t columns = Setting(Opt::IndexColumns);
        // Any stored value outside 1 to 3, such as 0, falls back to two columns.
        return columns >= 1 && columns <= 3 ? static_cast<int>(columns) : 2;
    }

  private:
    std::size_t ItemCount() const override { return rows_.size(); }

    void WriteItem(std::size_t n) override {
        const IndexRow& row = rows_[n];
        const NameValue name =
            Ind_GetName(file(), row.name.individual, row.name.variant ? IND_AKA : IND_NAME);
        const std::u16string surname(Name_GetPart(name, NameSurname)), rest = RestOfName(row.name, name);
        // A person without a surname is filed under the given name.
        if (letters_) WriteLetter(surname.empty() ? Name_GetPart(name, NameGiven) : surname);

        const bool under_heading = grouped_ && !surname.empty();
        // Relies on rows with the same surname following each other. Case is ignored, so "De Boer"
        // and "de Boer" share a heading.
        if (under_heading && Locale_StringCompare(surname, surname_, IgnoreCase) != 0) {
            out().BeginParagraph(Hanging(indent_, true), surname_font_);
            out().Add(Rich_Format(u"%s1 -", {surname}));
        }
        // Kept for rows without a surname too, so the next surname gets a heading again.
        surname_ = surname;
        // With a width of 1700 indent_ is 100: a heading starts at 0, a name below it at 150 - 100
        // = 50 and wraps to 150. Without a heading the name starts at 0 and wraps to 100.
        out().BeginParagraph(Hanging(under_heading ? indent_ * 3 / 2 : indent_), surname_font_);
        RichPiece first, others;
        const bool is_piece = Text_HasFromRight(surname + rest);  // one, though in two fonts
        // Opened before the surname and closed behind the rest of the name, so the mark spans the
        // change of font and leaves the page numbers outside.
        if (is_piece) first.Mark(MarkKind::Piece);
        if (!under_heading && !surname.empty()) first.Add(rest.empty() ? surname : surname + u", ");
        out().Add(first);
        // Must stand between the two pieces, since the surname is written in its own font and
        // everything after it in the name font.
        out().SetFont(name_font_);
        others.Add(rest);
        if (is_piece) others.Mark(MarkKind::PieceEnd);
        others.Add(OtherName(row.name) + String_Load(Text::BeforePages) + BookIndex_FormatPages(row.pages));
        out().Add(others);
    }

    void WriteEnd() override {
        // An index without names still gets one empty paragraph.
        if (rows_.empty()) out().BeginParagraph({}, name_font_);
    }

    // "É" stands under E, as it is sorted.
    void WriteLetter(std::u16string_view word) {
        if (word.empty()) return;
        // A character stored as two units must not be cut in half; such a pair is used as it is,
        // without stripping or capitals.
        const bool is_pair = word.size() > 1 && (word[0] & 0xFC00) == 0xD800;
        const std::u16string letter = is_pair
                                          ? std::u16string(word.substr(0, 2))
                                          : std::u16string(1, Char_To(Char_StripAccent(word[0]), CharUpper));
        // Compared without case and accents, so the heading is written once for a run of names. An
        // empty letter_ marks the first heading, which gets no space above.
        if (Locale_StringCompare(letter, letter_, IgnoreCaseAndAccents) == 0) return;
        out().BeginParagraph(
            {.space_before = letter_.empty() ? 0 : letter_font_.size(), .keep_with_next = true},
            letter_font_);
        out().Add(Rich_Format(u"%s1", {letter}));
        letter_ = letter;
    }

    // All but the surname. Title and suffix belong to the person's own name.
    std::u16string RestOfName(IndEntry entry, const NameValue& name) const {
        const bool own = entry.variant == 0;
        std::u16string text = own ? Ind_GetTitle(file(), entry.individual) : u"";
        const std::u16string_view given = Name_GetPart(name, NameGiven);
        // The words for a missing first name appear only with the person's own name; another name
        // without one just stays shorter.
        AddWord(text, own && given.empty() ? String_Load(Text::NoFirstName) : std::u16string(given));
        AddWord(text, Name_GetPart(name, NameMiddle));
        if (own) AddWord(text, Name_GetPart(name, NameSuffix));
        return text;
    }

    std::u16string OtherName(IndEntry entry) const {
        // Looks up the opposite of the row's own name: a row for the real name mentions the other
        // one, and the other way round. Without an opposite name nothing is added.
        if (Name_IsEmpty(Ind_GetName(file(), entry.individual, entry.variant ? IND_NAME : IND_AKA)))
            return {};
        return String_Load(entry.variant ? Text::RealName : Text::OtherName) +
               Rec_IndName(file(), entry.individual, NameFull, !entry.variant) + String_Load(Text::EndOfName);
    }

    ParaFormat Hanging(int left, bool heading = false) const {
        // The first line starts indent_ to the left of the rest, and a heading is kept together
        // with the name below it.
        return {.left_indent = left, .first_indent = -indent_, .keep_with_next = heading};
    }

    const std::vector<IndexRow> rows_;
    // Setting() and input() can be used here because the base class is constructed before the
    // members.
    const bool letters_ = Setting(Opt::IndexLetters), grouped_ = Setting(Opt::GroupFirstNames);
    const int indent_ = input().width / 17;
    const CharFormat letter_font_ = input().font(2042), surname_font_ = input().font(2041),
                     name_font_ = input().font(2046);
    // Rows must be written in order, starting with the first, for these to be right.
    std::u16string letter_, surname_;  // of the row before
};

}  // namespace

std::unique_ptr<ReportDoc> BookContentsReport_New(const ReportInput& input, RecordNo book) {
    return std::make_unique<BookContentsReport>(input, book);
}

std::unique_ptr<ReportDoc> BookIndexReport_New(const ReportInput& input, RecordNo book) {
    return std::make_unique<BookIndexReport>(input, book);
}
