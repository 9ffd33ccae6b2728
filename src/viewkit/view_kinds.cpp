/*
 * Describes kinds of view, one table row each, and finds a row by its type number. The rows are
 * constants, so the pointer that View_KindOf hands out stays valid for the whole run, and callers
 * can keep it but not write through it. Types must be unique because they are the search key,
 * whereas styles may repeat: PermScrapbook serves the types 11, 12 and 20. The status bar takes
 * its panes and keys from here, and the order of panes in a row is their order in the bar.
 */
#include "viewkit/view_kinds.h"

#include <algorithm>

#include "storage/style.h"
#include "viewkit/status_bar.h"

namespace {

using enum StatusPane;
// Goes into the fifth column, where a row has either this or 0.
constexpr unsigned num = StatusNumLock;

// clang-format off
constexpr ViewKind kKinds[] = {
    {3,  PermAncestorTree,     true,  2453, num, {Count, Size}},
    {4,  PermDescendantTree,   true,  2455, num, {Count, Size}},
    {5,  PermOutline,          true,  2461, num, {Count, Pages}},
    {6,  PermKinship,          true,  2457, 0,   {IncludedMarked, Pages}},
    {7,  PermCalendar,         false, 2462, 0,   {IncludedMarked, Pages}},
    {8,  PermFamilyGroupSheet, false, 0,    num, {Pages}},
    {9,  PermList,             true,  2459, 0,   {IncludedMarked, Pages}},
    {10, PermLabels,           false, 2463, 0,   {IncludedMarked, LabelsPer, Pages}},
    {11, PermScrapbook,        false, 0,    0,   {}},
    {12, PermScrapbook,        false, 0,    num, {Pages}},
    {14, PermNotes,            false, 0,    0,   {}},
    {19, PermNotes,            false, 0,    0,   {}},
    {20, PermScrapbook,        false, 0,    0,   {}},
    {22, PermArchiveIndex,     false, 0,    0,   {}},
    {23, PermArchiveIndex,     false, 0,    0,   {}},
    {24, PermKinshipOnly,      true,  2457, 0,   {IncludedMarked, Pages}},
    {25, PermDataErrors,       true,  2459, 0,   {IncludedMarked, Pages}},
    {26, PermMedical,          true,  2459, 0,   {IncludedMarked, Pages}},
    {27, PermAddress,          true,  2459, 0,   {IncludedMarked, Pages}},
    {28, PermBirthday,         true,  2459, 0,   {IncludedMarked, Pages}},
    {29, PermMarriage,         true,  2459, 0,   {IncludedMarked, Pages}},
    {30, PermParent,           true,  2459, 0,   {IncludedMarked, Pages}},
    {31, PermLdsIndividual,    true,  2459, 0,   {IncludedMarked, Pages}},
    {32, PermLdsMarriage,      true,  2459, 0,   {IncludedMarked, Pages}},
    {33, PermDocumentedEvents, true,  2459, 0,   {IncludedMarked, Pages}},
    {34, PermBibliography,     true,  2459, 0,   {IncludedMarked, Pages}},
    {35, PermAlternateFacts,   false, 2459, 0,   {IncludedMarked, Pages}},
    {40, PermBooks,            false, 0,    num, {}},
    {41, PermRegister,         true,  0,    0,   {Pages}},
    {42, PermNgs,              true,  0,    0,   {Pages}},
    {43, PermAhnentafel,       true,  0,    0,   {Pages}},
    {44, PermBookIndex,        false, 0,    num, {Pages}},
    {45, PermBookContents,     false, 0,    num, {Pages}},
    {46, PermTextEditor,       false, 0,    0,   {}},
    {47, PermFanAncestor,      true,  0,    num, {Count, Size}},
    {48, PermFanDescendant,    true,  0,    num, {Count, Size}},
    {49, PermFanBoth,          true,  0,    num, {Count, Size}},
    {51, PermHourglass,        true,  2471, num, {Count, Size}},
    {52, PermKinseekerReport,  false, 0,    0,   {IncludedMarked, Pages}},
    {53, PermTimeline,         false, 2469, 0,   {Included, Size}},
    {54, PermDefaultBook,      true,  2453, num, {Count, Size}},
    {55, PermUnused,           true,  2475, num, {Count, Size}},
    {56, PermMap,              false, 0,    num, {Included, MapLayout}},
    {57, PermResearchCenter,   false, 0,    0,   {}},
    {58, PermResearchJournal,  false, 0,    0,   {IncludedMarked, Pages}},
    {59, PermVineprobe,        false, 0,    0,   {}},
};
// clang-format on

}  // namespace

// Gives null for a number without a row, such as 13 or 50, so a caller has to test the result
// before using it.
const ViewKind* View_KindOf(int type) {
    // Searches from the top and stops at the first match, so a second row with the same type would
    // never be found. Otherwise the order of the rows doesn't matter.
    const auto kind = std::ranges::find(kKinds, type, &ViewKind::type);
    return kind == std::end(kKinds) ? nullptr : kind;
}
