#pragma once
// What books and saved views can hold: one number for each kind of item, stored in the family file.

#include <cstdint>

#include "storage/styles/style.h"

using BookItemKind = std::uint16_t;
inline constexpr BookItemKind BookTitlePage = 1, BookTextItem = 2, BookBlankPage = 3, BookNewText = 18,
                              BookContents = 26, BookIndex = 27;

// The kind of view that shows the item; 1 for kinds without one.
int BookKind_GetViewKind(BookItemKind kind);
// The settings that a new item begins with, and whose place its own take while it is shown.
PermanentStyle BookKind_GetStyleIndex(BookItemKind kind);
// Does it show somebody? Texts, contents and indexes don't.
bool BookKind_HasView(BookItemKind kind);
// Are the book's header and footer printed on its pages, unless the user says otherwise?
bool BookKind_DefaultHeader(BookItemKind kind);
bool BookKind_DefaultFooter(BookItemKind kind);
// The kind that a view is saved as; 0 when it can't be.
BookItemKind BookKind_FromView(int view_kind, int style_index);
