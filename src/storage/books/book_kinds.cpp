#include "storage/books/book_kinds.h"

#include <algorithm>
#include <initializer_list>
#include <iterator>

#include "storage/styles/view_type.h"

namespace {

struct Kind {
    int view;
    PermanentStyle style;
};

// By number. The text editor shows texts and whatever isn't an item.
constexpr Kind kinds[] = {
    {TextItemView, PermTextEditor},
    {TextItemView, PermTextEditor},
    {TextItemView, PermTextEditor},
    {TextItemView, PermTextEditor},
    {AncestorTree, PermAncestorTree},  // 4
    {DescendantTree, PermDescendantTree},
    {KinshipReport, PermKinship},
    {RelationshipReport, PermKinshipOnly},
    {MedicalReport, PermMedical},
    {AddressReport, PermAddress},
    {BirthdayReport, PermBirthday},  // 10
    {MarriageReport, PermMarriage},
    {ParentageReport, PermParent},
    {DocumentedEventsReport, PermDocumentedEvents},
    {BibliographyReport, PermBibliography},
    {LabelsView, PermLabels},
    {OutlineTree, PermOutline},
    {GroupSheet, PermFamilyGroupSheet},
    {EmptyView, PermGlobal},         // a text that the user is about to write
    {EmptyView, PermGlobal},         // one of the genealogy reports, not chosen yet
    {TextItemView, PermTextEditor},  // 20
    {CalendarView, PermCalendar},
    {CustomReport, PermList},
    {AhnentafelReport, PermAhnentafel},
    {RegisterReport, PermRegister},
    {NgsReport, PermNgs},
    {BookContentsView, PermBookContents},
    {BookIndexView, PermBookIndex},
    {EmptyView, PermGlobal},
    {EmptyView, PermGlobal},
    {DataErrorsReport, PermDataErrors},  // 30
    {AncestorFan, PermFanAncestor},
    {DescendantFan, PermFanDescendant},
    {HourglassFan, PermFanBoth},
    {LdsOrdinancesReport, PermLdsIndividual},
    {LdsSealingReport, PermLdsMarriage},
    {TimelineView, PermTimeline},
    {HourglassTree, PermHourglass},
    {AlternateFactsReport, PermAlternateFacts},
    {VerticalTree, PermVerticalTree},
    {EmptyView, PermVkwExport},  // 40, a place kept free
    {MapView, PermMap},
};

bool IsOneOf(BookItemKind kind, std::initializer_list<BookItemKind> some) {
    return std::ranges::find(some, kind) != some.end();
}

}  // namespace

int BookKind_GetViewKind(BookItemKind kind) { return kind < std::size(kinds) ? kinds[kind].view : EmptyView; }
PermanentStyle BookKind_GetStyleIndex(BookItemKind kind) {
    return kind < std::size(kinds) ? kinds[kind].style : PermGlobal;
}

bool BookKind_HasView(BookItemKind kind) {
    return !IsOneOf(kind, {BookTitlePage, BookTextItem, BookBlankPage, BookNewText, BookContents, BookIndex});
}

bool BookKind_DefaultHeader(BookItemKind kind) {
    return kind < std::size(kinds) && !IsOneOf(kind, {5, 21, BookContents, BookIndex, 40});
}
bool BookKind_DefaultFooter(BookItemKind kind) { return kind < std::size(kinds) && kind != 40; }

BookItemKind BookKind_FromView(int view_kind, int style_index) {
    const auto found = std::ranges::find_if(
        kinds, [&](const Kind& kind) { return kind.view == view_kind && kind.style == style_index; });
    return found == std::end(kinds) ? BookItemKind{0} : static_cast<BookItemKind>(found - kinds);
}
