#pragma once
// What books and saved views can hold: one number for each kind of item, stored in the family file.

#include <cstdint>

#include "storage/styles/style.h"

using BookItemKind = std::uint16_t;
// Those that somebody names; book_kinds.cpp has all.
enum : BookItemKind {
    BookTitlePage = 1,
    BookTextItem = 2,
    BookBlankPage = 3,
    BookAncestorTree = 4,
    BookDescendantTree = 5,
    BookKinship = 6,
    BookOutline = 16,
    BookGroupSheet = 17,
    BookNewText = 18,        // only offered: it becomes a text
    BookGeneralReport = 19,  // only offered: it becomes one of the three genealogy reports
    BookCalendar = 21,
    BookCustomReport = 22,
    BookAhnentafel = 23,
    BookRegister = 24,
    BookNgs = 25,
    BookContents = 26,
    BookIndex = 27,
    BookSeparator = 28,  // a line in the list of what is offered
    BookAncestorFan = 31,
    BookDescendantFan = 32,
    BookHourglassFan = 33,
    BookTimeline = 36,
    BookHourglass = 37,
    BookVerticalTree = 39,
    BookPlaceholder = 40,  // pages that the user adds himself
    BookMap = 41,
    BookLastKind = BookMap,
};

// The kind of view that shows the item; 1 for kinds without one.
int BookKind_GetViewKind(BookItemKind kind);
// The settings that a new item begins with, and whose place its own take while it is shown.
PermanentStyle BookKind_GetStyleIndex(BookItemKind kind);
bool BookKind_IsText(BookItemKind kind);
// The cell of its picture in the strip VKWBmpBooksListItems.
int BookKind_GetIcon(BookItemKind kind);
// Does it show somebody? Texts, contents and indexes don't.
bool BookKind_HasView(BookItemKind kind);
// Are the book's header and footer printed on its pages, unless the user says otherwise?
bool BookKind_DefaultHeader(BookItemKind kind);
bool BookKind_DefaultFooter(BookItemKind kind);
// The kind that a view is saved as; 0 when it can't be.
BookItemKind BookKind_FromView(int view_kind, int style_index);
