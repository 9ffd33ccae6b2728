#pragma once
// What a new text item says before the user has written anything.

#include <span>

#include "storage/books/books.h"

struct StandardText {
    int title;
    int body;            // a user text; 0: it begins empty
    bool running_heads;  // else it stands alone in the middle of its page
};
std::span<const StandardText> StandardText_List();  // as Add Text Item offers them

BookItem StandardText_Add(FamilyFile& file, RecordNo book, std::size_t position, const StandardText& text);
void StandardText_WriteTitlePage(FamilyFile& file, const BookItem& page);  // with its book's title and author
