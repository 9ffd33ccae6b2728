/*
 * Gathers who stands on which page while a book is paginated, and turns that into the rows of its
 * index. BookIndex_Begin empties the cache kept with the open file, and BookIndex_AddItem then
 * fills it item by item. Pages are kept as counted inside their item, together with the item's
 * slot. BookIndex_Build can thus give them the numbers that hold at the time of the call, even
 * after items were renumbered.
 */
#include "books/index/index_data.h"

#include <algorithm>
#include <map>

#include "books/contents/running_heads.h"
#include "platform/base/resources/texts.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "texts/books.h"

namespace {

struct Occurrence {
    RecordNo person;
    std::uint16_t slot;
    int page;  // of the item
    bool operator==(const Occurrence&) const = default;
};

struct BookPageCache {
    RecordNo book = 0;
    std::vector<Occurrence> occurrences;  // in the book's order
};

// The name index does the sorting: the persons are marked, and its list of the marked ones is read
// out in order. A person who is no longer in use isn't marked and so gets no row. The work marks
// are shared, hence cleared before and after.
std::vector<IndEntry> NamesOf(FamilyFile& file, const std::vector<Occurrence>& occurrences) {
    Cache_ClearMarks(file);
    for (const Occurrence& each : occurrences) file.marks.Set(each.person, Ind_IsInUse(file, each.person));
    std::vector<IndEntry> names(NameNdx_BuildMarkedList(file));
    for (std::uint32_t i = 0; i < names.size(); ++i) names[i] = NameNdx_GetAt(file, i, IndList::Marked);
    NameNdx_FreeMarkedList(file);
    Cache_ClearMarks(file);
    return names;
}

}  // namespace

void BookIndex_Begin(const FamilyFile& file, RecordNo book) { File_State<BookPageCache>(file) = {book, {}}; }

void BookIndex_AddItem(const FamilyFile& file, const BookItem& item, const BookPages& pages) {
    std::vector<Occurrence>& occurrences = File_State<BookPageCache>(file).occurrences;
    for (std::size_t page = 0; page < pages.people.size(); ++page)
        for (const RecordNo person : pages.people[page])
            occurrences.push_back({person, item.slot, static_cast<int>(page) + 1});
}

std::vector<IndexRow> BookIndex_Build(FamilyFile& file, RecordNo book) {
    const BookPageCache& cache = File_State<BookPageCache>(file);
    if (cache.book != book) return {};
    // A copy, because sorting would destroy the book's order in the cache, which a later call
    // needs again.
    std::vector<Occurrence> occurrences = cache.occurrences;
    // Stable, so each person's pages stay in the book's order. Someone named twice on one page
    // then has equal neighbours, which the next step makes one.
    std::ranges::stable_sort(occurrences, {}, &Occurrence::person);
    occurrences.erase(std::ranges::unique(occurrences).begin(), occurrences.end());

    // The number of each item's first page by slot. An item that starts at 12 puts its own page 3
    // at 12 + 3 - 1 = 14. Occurrences whose slot has left the book find nothing here and are
    // passed over.
    std::map<std::uint16_t, PageNumber> first_pages;
    const BookNumbering numbering = Book_GetNumbering(file, book);
    for (std::size_t position = 0; const BookItem& item : Book_GetItems(file, book))
        first_pages[item.slot] = numbering.NumberOf({position++, 1});

    std::vector<IndexRow> rows;
    for (const IndEntry& name : NamesOf(file, occurrences)) {
        IndexRow& row = rows.emplace_back(name);
        for (const Occurrence& each :
             std::ranges::equal_range(occurrences, name.individual, {}, &Occurrence::person))
            if (const auto first = first_pages.find(each.slot); first != first_pages.end())
                row.pages.push_back({first->second.value + each.page - 1, first->second.roman});
    }
    return rows;
}

std::u16string BookIndex_FormatPages(const std::vector<PageNumber>& pages) {
    const std::u16string between = String_Load(Text::BetweenPages);
    std::u16string text;
    // Each round takes one run of consecutive numbers of the same kind; roman and arabic ones
    // never join. For 4, 5, 6, 9, 10 the first run goes from index 0 to 2 and is joined by
    // Through, while the second has just two pages and is written as two single ones.
    for (std::size_t first = 0, last = 0; first < pages.size(); first = ++last) {
        while (last + 1 < pages.size() &&
               pages[last + 1] == PageNumber{pages[last].value + 1, pages[last].roman})
            ++last;
        text += (first ? between : u"") + Book_FormatPageNumber(pages[first]);
        if (last > first)
            text += (last == first + 1 ? between : String_Load(Text::Through)) +
                    Book_FormatPageNumber(pages[last]);
    }
    return text;
}
