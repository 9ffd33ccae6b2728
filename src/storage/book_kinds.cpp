/*
 * Keeps a table, indexed by a book item's kind, with the number of the view that shows it and the
 * permanent style that goes with it. Functions read one row by its number, or search the rows for
 * a view and style to get back the kind. A number past the end is answered with view 1 and
 * PermGlobal, and gets neither header nor footer. Since a row's place is its number, a row put in
 * or taken out in the middle would renumber those behind it.
 */
#include "storage/book_kinds.h"

#include <algorithm>
#include <initializer_list>
#include <iterator>

namespace {

struct Kind {
    int view;
    PermanentStyle style;
};

constexpr int text = 46, none = 1;

// By number. The text editor shows texts and whatever isn't an item.
constexpr Kind kinds[] = {
    {text, PermTextEditor}, {text, PermTextEditor}, {text, PermTextEditor}, {text, PermTextEditor},
    {3, PermAncestorTree},  // 4
    {4, PermDescendantTree},
    {6, PermKinship},
    {24, PermKinshipOnly},
    {26, PermMedical},
    {27, PermAddress},
    {28, PermBirthday},  // 10
    {29, PermMarriage},
    {30, PermParent},
    {33, PermDocumentedEvents},
    {34, PermBibliography},
    {10, PermLabels},
    {5, PermOutline},
    {8, PermFamilyGroupSheet},
    {none, PermGlobal},  // a text that the user is about to write
    {none, PermGlobal},  // one of the genealogy reports, not chosen yet
    {text, PermTextEditor},  // 20
    {7, PermCalendar},
    {9, PermList},
    {43, PermAhnentafel},
    {41, PermRegister},
    {42, PermNgs},
    {45, PermBookContents},
    {44, PermBookIndex},
    {none, PermGlobal},
    {none, PermGlobal},
    {25, PermDataErrors},  // 30
    {47, PermFanAncestor},
    {48, PermFanDescendant},
    {49, PermFanBoth},
    {31, PermLdsIndividual},
    {32, PermLdsMarriage},
    {53, PermTimeline},
    {51, PermHourglass},
    {35, PermAlternateFacts},
    {54, PermDefaultBook},
    {none, PermVkwExport},  // 40, a place kept free
    {56, PermMap},
};

bool IsOneOf(BookItemKind kind, std::initializer_list<BookItemKind> some) { return std::ranges::find(some, kind) != some.end(); }

}  // namespace

int BookKind_GetViewKind(BookItemKind kind) { return kind < std::size(kinds) ? kinds[kind].view : none; }
PermanentStyle BookKind_GetStyleIndex(BookItemKind kind) { return kind < std::size(kinds) ? kinds[kind].style : PermGlobal; }

// Lists the exceptions only, so a number that isn't named here, even one past the table, gives
// true.
bool BookKind_HasView(BookItemKind kind) {
    return !IsOneOf(kind, {BookTitlePage, BookTextItem, BookBlankPage, BookNewText, BookContents, BookIndex});
}

bool BookKind_DefaultHeader(BookItemKind kind) { return kind < std::size(kinds) && !IsOneOf(kind, {5, 21, BookContents, BookIndex, 40}); }
bool BookKind_DefaultFooter(BookItemKind kind) { return kind < std::size(kinds) && kind != 40; }

// The first row in which both match wins: view 7 with PermCalendar gives 21, view 46 with
// PermTextEditor gives 0. A pair without a row gives 0 as well.
BookItemKind BookKind_FromView(int view_kind, int style_index) {
    const auto found = std::ranges::find_if(kinds, [&](const Kind& kind) { return kind.view == view_kind && kind.style == style_index; });
    return found == std::end(kinds) ? BookItemKind{0} : static_cast<BookItemKind>(found - kinds);
}
