// Whom views and books show, when people get other numbers or are deleted.

#include <algorithm>
#include <utility>

#include "platform/base/errors/error.h"
#include "storage/books/book_care.h"
#include "storage/books/book_record.h"
#include "storage/records/ind_record.h"

namespace {

// What the last run deleted, and saved without committing it, is forgotten with the first commit.
struct Deletions {
    bool noted = true;
};

}  // namespace

// A map without functions changes nothing. A marriage is kept only together with its individual:
// if 12 becomes 40 but marriage 7 maps to 0, the result is {40, 0}; if 12 maps to 0, both are 0.
BookPeople Book_MapPerson(const BookPeople& people, const PeopleMap& map) {
    if (!map.individuals) return people;
    const RecordNo individual = people.individual ? map.individuals(people.individual) : 0;
    return {individual, individual && people.marriage ? map.marriages(people.marriage) : 0};
}

std::vector<RecordNo> Book_ListStyles(const FamilyFile& file) {
    // While a style is lent out, its parked contents and the snapshot are records of their own,
    // and people named there must be mapped too.
    const LentSlot lent = Style_GetLentSlot(file);
    std::vector<RecordNo> styles{lent.parked, lent.snapshot};
    for (int i = 0; i < PermanentStyleCount; ++i) styles.push_back(Style_GetPermanent(file, i));
    for (std::size_t i = 0, count = Book_Count(file); i < count; ++i) {
        const RecordNo book = Book_GetAt(file, i);
        styles.push_back(Book_GetStyle(file, book));
        for (const BookEntry& entry : Book_GetEntries(file, book)) styles.push_back(entry.style);
    }
    // Sorting comes first because unique only drops equal neighbours. Numbers of 0 stand for no
    // style and are taken out last.
    std::ranges::sort(styles);
    styles.erase(std::ranges::unique(styles).begin(), styles.end());
    std::erase(styles, 0);
    return styles;
}

void Book_MapPeople(FamilyFile& file, const PeopleMap& map) {
    // Each style must be mapped just once. With 3 becoming 5 and 5 becoming 8, a second pass would
    // turn 3 into 8.
    for (const RecordNo style : Book_ListStyles(file)) Style_MapPeople(file, style, map);
    for (std::size_t i = 0, count = Book_Count(file); i < count; ++i)
        for (const BookItem& item : Book_GetItems(file, Book_GetAt(file, i)))
            Book_SetItemPerson(file, item, Book_MapPerson(Book_GetItemPerson(file, item), map));
}

void Book_NoteDeletion(FamilyFile& file) { File_State<Deletions>(file).noted = true; }

void Book_ForgetDeleted(FamilyFile& file) {
    // Clears the note before the work, so a failure below isn't repeated with each later commit.
    if (!std::exchange(File_State<Deletions>(file).noted, false)) return;
    // Whoever still exists keeps his number; the others become 0. The record count is checked
    // before the type is read.
    const PeopleMap still_there{
        [&](RecordNo n) { return Ind_IsInUse(file, n) ? n : 0; },
        [&](RecordNo n) { return n < Aux_GetCount(file) && Aux_GetType(file, n) == AUX_MRG ? n : 0; }};
    // Damaged books mustn't keep anybody's work from being saved.
    Error_Try([&] { Book_MapPeople(file, still_there); });
}
