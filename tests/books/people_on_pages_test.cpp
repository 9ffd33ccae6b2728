// Who stands on which page of a book, as the index has it and as it is printed.

#include <regex>
#include <set>

#include "books/book_test.h"
#include "books/output/book_print.h"
#include "books/output/item_loop.h"
#include "platform/base/text/locale.h"

namespace {

using Letters = std::set<char16_t>;

// Everybody has one letter for a name, which is found on paper also where texts wrap or are turned.
struct PeopleOnPagesTest : BookTest {
    // Hands out the next capital that is free and passes over U+0180 to U+1DFF. The birth month
    // follows from the letter: U+0100 is 256, 256 % 12 is 4, so it is May.
    RecordNo Letter(Sex sex = SexMale) {
        while (!(Char_Type(next) & CharIsUpper) || (next >= 0x180 && next < 0x1E00)) ++next;
        const RecordNo person = Named({&next, 1}, sex);
        Ind_SetFactDate(*file, person, IND_DATE_0, DateSet(2000, next % 12 + 1, 1, DatePlain));
        // The increment comes after the letter is stored, so no two people share one.
        names[person] = next++;
        return person;
    }
    // With five generations of ancestors and three of descendants.
    RecordNo MiddleOfAFamily() {
        const RecordNo middle = Letter();
        std::vector<RecordNo> generation{middle};
        // Five rounds add 2, 4, 8, 16 and 32 parents, 62 in all. std::exchange empties the vector
        // and the loop walks the old contents, since inserting into a vector that is being walked
        // would invalidate its iterators.
        for (int back = 0; back < 5; ++back)
            for (const RecordNo child : std::exchange(generation, {})) {
                const RecordNo father = Letter(), mother = Letter(SexFemale);
                Family(father, mother, {child});
                generation.insert(generation.end(), {father, mother});
            }
        generation = {middle};
        // 1, 3 and 9 parents each get a wife and three sons, which adds 4, 12 and 36 people. With
        // the ancestors and the middle one, 115 letters are needed.
        for (int on = 0; on < 3; ++on)
            for (const RecordNo parent : std::exchange(generation, {})) {
                const std::vector<RecordNo> children{Letter(), Letter(), Letter()};
                Family(parent, Letter(SexFemale), children);
                generation.insert(generation.end(), children.begin(), children.end());
            }
        return middle;
    }
    // One set for each page, so a person listed twice on it counts once. Somebody without a letter
    // would come out as 0, which is not among the printed letters, and so fail the comparison.
    std::vector<Letters> LettersOn(const BookPages& pages) {
        std::vector<Letters> all;
        for (const std::vector<RecordNo>& people : pages.people) {
            all.emplace_back();
            for (const RecordNo person : people) all.back().insert(names[person]);
        }
        return all;
    }
    // Prints the range to a PDF, has pdftotext write its text beside it and sorts the letters by
    // page. If no text can be read, the result has no pages, which the caller's page count then
    // catches.
    std::vector<Letters> LettersPrinted(AppState& app, const BookRange& range) const {
        const std::string pdf = File_TempFile("book.pdf");
        BookPrint_Run(app, book, {.range = range, .file = pdf});
        EXPECT_EQ(std::system(("pdftotext " + pdf).c_str()), 0);
        const std::string text = std::regex_replace(pdf, std::regex("pdf$"), "txt");
        // One page is open from the start, and each form feed opens another.
        std::vector<Letters> pages(1);
        for (const char16_t c : ToUtf16(File_ReadAll(text).value_or("")))
            if (c == u'\f')
                pages.emplace_back();
            else if (c >= 0x100 && c < 0x1F00)
                pages.back().insert(c);
        // pdftotext ends each page with a form feed, the last one too, so the set opened by that
        // one belongs to no page.
        pages.pop_back();
        for (const std::string& path : {pdf, text}) File_Delete(path);
        return pages;
    }
    std::map<RecordNo, char16_t> names;
    // Starting above Latin-1 keeps titles, dates and labels in plain letters from being taken for
    // people.
    char16_t next = 0x100;
};

TEST_F(PeopleOnPagesTest, StandInTheIndexWithThesePages) {
    const struct {
        BookItemKind kind;
        std::size_t
            beside;  // who is named on a page without standing there: by its title, and where it goes on
    } items[] = {{BookAncestorTree, 2},
                 {BookDescendantTree, 3},
                 {BookHourglass, 3},
                 {BookVerticalTree},
                 {BookAncestorFan},
                 {BookDescendantFan},
                 {BookHourglassFan},
                 {BookOutline},
                 {BookTimeline},
                 {BookGroupSheet},
                 {BookAhnentafel},
                 {BookRegister},
                 {BookNgs},
                 {BookCustomReport},
                 {BookKinship, 1},
                 {BookCalendar, 4} /* wives with their husbands' names */};
    // All items are about the same person, who has relatives both ways, so ancestor and descendant
    // charts alike have somebody to show.
    const RecordNo middle = MiddleOfAFamily();
    for (const auto& item : items) Add(item.kind, u"Item", middle);
    const int error = InWorkspace([&](AppState& app) {
        std::vector<std::vector<Letters>> indexed;
        // Collects what the index would know of each item, in the order of items[], before
        // anything is printed.
        BookLoop_Run(app, book, 1, BookMaxItems,
                     [&](const LoopItem& item) { indexed.push_back(LettersOn(item.people)); });
        const BookNumbering numbering = BookLoop_Repaginate(app, book);
        // Items are numbered from 1 here, as the title page comes before them, while both arrays
        // start at 0.
        for (std::size_t i = 0; i < std::size(items); ++i) {
            SCOPED_TRACE("kind " + std::to_string(items[i].kind));
            const std::vector<Letters> printed =
                LettersPrinted(app, BookPrint_ItemRange(numbering, i + 1, i + 1));
            // Checked first because the loop below uses one page number for both.
            ASSERT_EQ(indexed.at(i).size(), printed.size());
            for (std::size_t page = 0; page < printed.size(); ++page) {
                // Whoever the index sends to a page must be printed there. std::ranges::includes
                // needs sorted input, which sets give.
                EXPECT_TRUE(std::ranges::includes(printed[page], indexed[i][page])) << page;
                // The other direction has some slack: with 5 people indexed on a calendar page, up
                // to 9 letters may be printed there, but a tenth is somebody the index has missed.
                EXPECT_LE(printed[page].size(), indexed[i][page].size() + items[i].beside) << page;
            }
        }
    });
    EXPECT_EQ(error, 0) << messages;
}

}  // namespace
