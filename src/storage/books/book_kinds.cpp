/*
 * Describes each kind of book item by one table row: the view that shows it, its permanent style
 * and its icon. The kind's number is the index into the table, and since that number is stored in
 * family files, rows must keep their places and new ones go at the end. Lookups check the number
 * against the table's size first, so an unknown number from a file gets a neutral answer instead
 * of a read past the end. The way back, from a view to a kind, is a search through the same rows.
 */
#include "storage/books/book_kinds.h"

#include <algorithm>
#include <initializer_list>
#include <iterator>

#include "storage/styles/view_type.h"

namespace {

struct Kind {
    int view;
    PermanentStyle style;
    int icon;
};

// By number. The text editor shows texts and whatever isn't an item.
constexpr Kind kinds[] = {
    {TextItemView, PermTextEditor, 2},
    {TextItemView, PermTextEditor, 10},
    {TextItemView, PermTextEditor, 9},
    {TextItemView, PermTextEditor, 1},
    {AncestorTree, PermAncestorTree, 3},  // 4
    {DescendantTree, PermDescendantTree, 4},
    {KinshipReport, PermKinship, 13},
    {RelationshipReport, PermKinshipOnly, 13},
    {MedicalReport, PermMedical, 12},
    {AddressReport, PermAddress, 12},
    {BirthdayReport, PermBirthday, 12},  // 10
    {MarriageReport, PermMarriage, 12},
    {ParentageReport, PermParent, 12},
    {DocumentedEventsReport, PermDocumentedEvents, 12},
    {BibliographyReport, PermBibliography, 12},
    {LabelsView, PermLabels, 12},
    {OutlineTree, PermOutline, 5},
    {GroupSheet, PermFamilyGroupSheet, 14},
    {EmptyView, PermGlobal, 9},         // a text that the user is about to write
    {EmptyView, PermGlobal, 8},         // one of the genealogy reports, not chosen yet
    {TextItemView, PermTextEditor, 9},  // 20
    {CalendarView, PermCalendar, 11},
    {CustomReport, PermList, 12},
    {AhnentafelReport, PermAhnentafel, 8},
    {RegisterReport, PermRegister, 8},
    {NgsReport, PermNgs, 8},
    {BookContentsView, PermBookContents, 7},
    {BookIndexView, PermBookIndex, 7},
    {EmptyView, PermGlobal, 2},
    {EmptyView, PermGlobal, 2},
    {DataErrorsReport, PermDataErrors, 12},  // 30
    {AncestorFan, PermFanAncestor, 15},
    {DescendantFan, PermFanDescendant, 16},
    {HourglassFan, PermFanBoth, 17},
    {LdsOrdinancesReport, PermLdsIndividual, 12},
    {LdsSealingReport, PermLdsMarriage, 12},
    {TimelineView, PermTimeline, 18},
    {HourglassTree, PermHourglass, 19},
    {AlternateFactsReport, PermAlternateFacts, 12},
    {VerticalTree, PermVerticalTree, 20},
    {EmptyView, PermVkwExport, 21},  // 40, a place kept free
    {MapView, PermMap, 22},
};

bool IsOneOf(BookItemKind kind, std::initializer_list<BookItemKind> some) {
    return std::ranges::find(some, kind) != some.end();
}

}  // namespace

int BookKind_GetViewKind(BookItemKind kind) { return kind < std::size(kinds) ? kinds[kind].view : EmptyView; }
PermanentStyle BookKind_GetStyleIndex(BookItemKind kind) {
    return kind < std::size(kinds) ? kinds[kind].style : PermGlobal;
}

// True for 0 to 3 and for 20, the rows with TextItemView. A number past the table has EmptyView
// and so isn't a text.
bool BookKind_IsText(BookItemKind kind) { return BookKind_GetViewKind(kind) == TextItemView; }
// An unknown number, such as 42, borrows the row of BookSeparator and gets icon 2.
int BookKind_GetIcon(BookItemKind kind) {
    return kinds[kind < std::size(kinds) ? kind : BookItemKind{BookSeparator}].icon;
}

bool BookKind_HasView(BookItemKind kind) {
    return !IsOneOf(kind, {BookTitlePage, BookTextItem, BookBlankPage, BookNewText, BookContents, BookIndex});
}

// Trees of descendants, calendars, contents and indexes begin without the header but do have the
// footer, as the next function excludes only placeholders.
bool BookKind_DefaultHeader(BookItemKind kind) {
    return kind < std::size(kinds) &&
           !IsOneOf(kind, {BookDescendantTree, BookCalendar, BookContents, BookIndex, BookPlaceholder});
}
bool BookKind_DefaultFooter(BookItemKind kind) { return kind < std::size(kinds) && kind != BookPlaceholder; }

// View and style must both match, and the first row wins. That is why a text view gives 0 and not
// 1, 2, 3 or 20; EmptyView with PermGlobal would give 18, the first of several such rows.
BookItemKind BookKind_FromView(int view_kind, int style_index) {
    const auto found = std::ranges::find_if(
        kinds, [&](const Kind& kind) { return kind.view == view_kind && kind.style == style_index; });
    return found == std::end(kinds) ? BookItemKind{0} : static_cast<BookItemKind>(found - kinds);
}
