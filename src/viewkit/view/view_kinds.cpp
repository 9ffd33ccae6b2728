/*
 * Holds, in one constant table, how the view types differ in their settings, home pages, stop
 * messages and status bar, and finds the row for a type. The table can be reached only through the
 * lookup, so a new type needs just a row here. Several types may share one slot of settings:
 * ScrapbookView, ScrapbookTable and SlideShow all have PermScrapbook, and both pages of notes have
 * PermNotes. A type therefore leads to one slot, but a slot doesn't lead back to one type.
 */
#include "viewkit/view/view_kinds.h"

#include <algorithm>

#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "texts/viewkit.h"
#include "viewkit/frame/status_bar.h"

namespace {

using enum StatusPane;
// Short, to keep the columns of the table narrow. Its rows are filled by position, in the order of
// the fields of ViewKind; type and style are both int, so the compiler wouldn't notice if they
// were swapped. Panes left out become StatusPane::None, as that is the enumerator with the value
// 0: {Count, Size} ends with one None, and {} is three of them. None must stay first in its enum
// for this. A fourth pane doesn't compile.
constexpr unsigned num = StatusNumLock;

// clang-format off
constexpr ViewKind kKinds[] = {
    {AncestorTree,           PermAncestorTree,     true,  Text::AncestorTreeStopped,   num, {Count, Size}},
    {DescendantTree,         PermDescendantTree,   true,  Text::DescendantTreeStopped, num, {Count, Size}},
    {OutlineTree,            PermOutline,          true,  Text::OutlineStopped,        num, {Count, Pages}},
    {KinshipReport,          PermKinship,          true,  Text::KinshipStopped,        0,   {IncludedMarked, Pages}},
    {CalendarView,           PermCalendar,         false, Text::CalendarStopped,       0,   {IncludedMarked, Pages}},
    {GroupSheet,             PermFamilyGroupSheet, false, 0,                           num, {Pages}},
    {CustomReport,           PermList,             true,  Text::ReportStopped,         0,   {IncludedMarked, Pages}},
    {LabelsView,             PermLabels,           false, Text::LabelsStopped,         0,   {IncludedMarked, LabelsPer, Pages}},
    {ScrapbookView,          PermScrapbook,        false, 0,                           0,   {}},
    {ScrapbookTable,         PermScrapbook,        false, 0,                           num, {Pages}},
    {NotesPage,              PermNotes,            false, 0,                           0,   {}},
    {MarriageNotesPage,      PermNotes,            false, 0,                           0,   {}},
    {SlideShow,              PermScrapbook,        false, 0,                           0,   {}},
    {ArchiveView,            PermArchiveIndex,     false, 0,                           0,   {}},
    {23,                     PermArchiveIndex,     false, 0,                           0,   {}},
    {RelationshipReport,     PermKinshipOnly,      true,  Text::KinshipStopped,        0,   {IncludedMarked, Pages}},
    {DataErrorsReport,       PermDataErrors,       true,  Text::ReportStopped,         0,   {IncludedMarked, Pages}},
    {MedicalReport,          PermMedical,          true,  Text::ReportStopped,         0,   {IncludedMarked, Pages}},
    {AddressReport,          PermAddress,          true,  Text::ReportStopped,         0,   {IncludedMarked, Pages}},
    {BirthdayReport,         PermBirthday,         true,  Text::ReportStopped,         0,   {IncludedMarked, Pages}},
    {MarriageReport,         PermMarriage,         true,  Text::ReportStopped,         0,   {IncludedMarked, Pages}},
    {ParentageReport,        PermParent,           true,  Text::ReportStopped,         0,   {IncludedMarked, Pages}},
    {LdsOrdinancesReport,    PermLdsIndividual,    true,  Text::ReportStopped,         0,   {IncludedMarked, Pages}},
    {LdsSealingReport,       PermLdsMarriage,      true,  Text::ReportStopped,         0,   {IncludedMarked, Pages}},
    {DocumentedEventsReport, PermDocumentedEvents, true,  Text::ReportStopped,         0,   {IncludedMarked, Pages}},
    {BibliographyReport,     PermBibliography,     true,  Text::ReportStopped,         0,   {IncludedMarked, Pages}},
    {AlternateFactsReport,   PermAlternateFacts,   false, Text::ReportStopped,         0,   {IncludedMarked, Pages}},
    {BooksView,              PermBooks,            false, 0,                           num, {}},
    {RegisterReport,         PermRegister,         true,  0,                           0,   {Pages}},
    {NgsReport,              PermNgs,              true,  0,                           0,   {Pages}},
    {AhnentafelReport,       PermAhnentafel,       true,  0,                           0,   {Pages}},
    {BookIndexView,          PermBookIndex,        false, 0,                           num, {Pages}},
    {BookContentsView,       PermBookContents,     false, 0,                           num, {Pages}},
    {TextItemView,           PermTextEditor,       false, 0,                           0,   {}},
    {AncestorFan,            PermFanAncestor,      true,  0,                           num, {Count, Size}},
    {DescendantFan,          PermFanDescendant,    true,  0,                           num, {Count, Size}},
    {HourglassFan,           PermFanBoth,          true,  0,                           num, {Count, Size}},
    {HourglassTree,          PermHourglass,        true,  Text::HourglassStopped,      num, {Count, Size}},
    {KinseekerReport,        PermKinseekerReport,  false, 0,                           0,   {IncludedMarked, Pages}},
    {TimelineView,           PermTimeline,         false, Text::TimelineStopped,       0,   {Included, Size}},
    {VerticalTree,           PermVerticalTree,     true,  Text::AncestorTreeStopped,   num, {Count, Size}},
    {AllInOneTree,           PermAllInOneTree,     true,  Text::AllInOneStopped,       num, {Count, Size}},
    {MapView,                PermMap,              false, 0,                           num, {Included, MapLayout}},
    {KinseekerCenter,        PermResearchCenter,   false, 0,                           0,   {}},
    {ResearchJournal,        PermResearchJournal,  false, 0,                           0,   {IncludedMarked, Pages}},
    {PublishingCenter,       PermPublishingCenter, false, 0,                           0,   {}},
};
// clang-format on

}  // namespace

// Compares the rows one after the other by their type, so their order is free and the numbers may
// have gaps. Of two rows with the same type the second would never be found.
const ViewKind* View_KindOf(int type) {
    const auto kind = std::ranges::find(kKinds, type, &ViewKind::type);
    // The row belongs to the constant table: the pointer stays valid as long as the program runs,
    // and nobody frees it. A type without a row gives a null pointer, so a caller that can't be
    // sure of its type has to test the answer before it reads a field.
    return kind == std::end(kKinds) ? nullptr : kind;
}
