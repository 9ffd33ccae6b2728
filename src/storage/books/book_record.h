#pragma once
// The record of a book, for those who copy, number and check it. Everybody else uses books.h.

#include "storage/books/books.h"

// 32 bits each
enum BookField {
    BookItemsAt = 0,
    BookStyleAt = 4,
    BookRootAt = 8,
    BookTitleAt = 12,
    BookAuthorAt = 16,
    BookCreatedAt = 20,
    BookEditedAt = 24,
    BookStartPageAt = 32,
    BookOptionsAt = 36,
    BookMoreOptionsAt = 40,
    BookFrontCounterAt = 44,  // the number that would follow the last Roman one
    BookFrontEndAt = 48,      // the position of the first item behind the contents
};
std::uint32_t Book_GetField(const FamilyFile& file, RecordNo record, int at);  // 0 of record 0
void Book_SetField(FamilyFile& file, RecordNo record, int at, std::uint32_t value);

RecordNo Book_GetItemTitleLine(const FamilyFile& file, const BookItem& item);
BookPeople Book_MapPerson(const BookPeople& people, const PeopleMap& map);
void Book_ForgetItemTitle(FamilyFile& file, const BookItem& item);  // its line is damaged: nothing is freed
