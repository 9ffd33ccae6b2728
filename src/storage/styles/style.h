#pragma once
// Styles: the settings of every view, report, book, book item and saved view, kept in the family file.
//
// A style is a small table of 32-bit values under option keys (style_keys.h). It may have a parent: what the
// style itself doesn't hold is looked up there, up to GLOBAL, the root of every chain. A style is named by
// its record number. For style 0 every reading gives 0 (or an empty value) and every change is ignored; the
// same holds for a style that is too damaged to load.

#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/base/text/font.h"
#include "storage/family_file.h"
#include "storage/indexes/groups.h"
#include "storage/styles/style_keys.h"

// Lets one key hold separate values for separate objects: the notes window keeps each note's font under the
// note's attachment. A value without a qualifier serves every qualifier that has none of its own.
struct StyleQualifier {
    std::uint32_t a = 0;
    std::uint32_t b = 0;
    bool operator==(const StyleQualifier&) const = default;
};

// The value that counts for a key: the nearest along the parents; within a style first the exact key, then
// the property's own value (sub-index 0). A stored 0 counts as a value and hides the parent's. 0 when there
// is none.
std::uint32_t Style_GetValue(const FamilyFile& file, RecordNo style, StyleKey key,
                             StyleQualifier qualifier = {});
float Style_GetFloat(const FamilyFile& file, RecordNo style, StyleKey key, StyleQualifier qualifier = {});
std::u16string Style_GetString(const FamilyFile& file, RecordNo style, StyleKey key,
                               StyleQualifier qualifier = {});
// The height is in points. Times New Roman 10 when no font is set.
LogFont Style_GetFont(const FamilyFile& file, RecordNo style, StyleKey key, StyleQualifier qualifier = {});
// Arrays, records and lists: the bytes as they were set. Empty when there are none.
Bytes Style_GetBytes(const FamilyFile& file, RecordNo style, StyleKey key, StyleQualifier qualifier = {});
// A list such as the fields of a view: the values of `first`, of the next sub-index and so on, up to the
// first 0.
std::vector<std::uint32_t> Style_EnumValues(const FamilyFile& file, RecordNo style,
                                            StyleKey first = Opt::Field | 1, StyleQualifier qualifier = {});

// Each change belongs to the pending action. Strings, fonts and bytes belong to the style: setting one frees
// the one before, freeing the style frees them, and a copy gets its own. Style_SetValue frees nothing.
// An empty text, LogFont{} or no bytes: the value becomes 0.
void Style_SetValue(FamilyFile& file, RecordNo style, StyleKey key, std::uint32_t value,
                    StyleQualifier qualifier = {});
void Style_SetFloat(FamilyFile& file, RecordNo style, StyleKey key, float value,
                    StyleQualifier qualifier = {});
void Style_SetString(FamilyFile& file, RecordNo style, StyleKey key, std::u16string_view text,
                     StyleQualifier qualifier = {});
void Style_SetFont(FamilyFile& file, RecordNo style, StyleKey key, const LogFont& font,
                   StyleQualifier qualifier = {});
void Style_SetBytes(FamilyFile& file, RecordNo style, StyleKey key, std::span<const std::uint8_t> bytes,
                    StyleQualifier qualifier = {});

// Removes the values of one sub-index, of every property, under exactly this qualifier.
void Style_RemoveValues(FamilyFile& file, RecordNo style, unsigned sub_index, StyleQualifier qualifier = {});
// Takes line `sub_index` out of the style's lists: removes its values and moves the lines behind it, up to
// 2030, down by one, whatever their qualifiers.
void Style_RemoveSubIndex(FamilyFile& file, RecordNo style, unsigned sub_index,
                          StyleQualifier qualifier = {});
// Lines x and y change places in every list of the style. Above 2030 nothing happens.
void Style_SwapSubIndexes(FamilyFile& file, RecordNo style, unsigned x, unsigned y);

// A new, empty style. Views and books copy one instead.
RecordNo Style_Create(FamilyFile& file, RecordNo parent);
// Frees the style with all it owns: strings, fonts, bytes and its list groups.
void Style_Free(FamilyFile& file, RecordNo style);

// What becomes of the people whom a style names: their new numbers, 0 for who is gone.
struct PeopleMap {
    IndividualMap individuals, marriages;
};
// Names them by their new numbers wherever it names somebody: under keys of these kinds, in its moved boxes,
// and as those whose pictures it shows. With somebody who is gone goes what the style kept for him: a title
// of its own, the moved boxes and placed pictures of his tree.
void Style_MapPeople(FamilyFile& file, RecordNo style, const PeopleMap& map);

// An independent copy with its own strings, pictures and groups; 0 when the style can't be loaded. Its parent
// is the source's parent, in another file the target's GLOBAL. `map` gives the people's numbers in another
// file.
RecordNo Style_CopyToFile(const FamilyFile& source, RecordNo style, FamilyFile& target,
                          const PeopleMap& map = {});
// Do both hold the same settings? Strings, pictures and groups are compared by content.
bool Style_Equal(const FamilyFile& file, RecordNo a, RecordNo b);

// The permanent styles: one for each kind of view, report and service. A view without a style of its own uses
// its permanent one. New books begin with that of the vertical tree.
enum PermanentStyle {
    PermGlobal,
    PermAncestorTree,
    PermDescendantTree,
    PermCalendar,
    PermFamilyGroupSheet,
    PermKinship,
    PermExtendedInfo,
    PermNotes,
    PermList,
    PermOutline,
    PermGedcomImport,
    PermGedcomExport,
    PermLabels,
    PermScrapbook,
    PermBatchPrint,
    PermSubmitter,
    PermAllInOneTree,
    PermArchiveIndex,
    PermKinshipOnly,
    PermDataErrors,
    PermMedical,
    PermAddress,
    PermBirthday,
    PermMarriage,
    PermParent,
    PermLdsIndividual,
    PermLdsMarriage,
    PermMergeReport,
    PermKinseekCopy,
    PermVknImport,
    PermPafImport,
    PermVkwImport,
    PermRegister,
    PermNgs,
    PermAhnentafel,
    PermBooks,
    PermBookIndex,
    PermBookContents,
    PermDocumentedEvents,
    PermBibliography,
    PermTextEditor,
    PermKinseekerReport,
    PermVerticalTree,
    PermFanAncestor,
    PermFanDescendant,
    PermFanBoth,
    PermHourglass,
    PermTimeline,
    PermVkwExport,
    PermAlternateFacts,
    PermMap,
    PermResearchCenter,
    PermResearchJournal,
    PermPublishingCenter,
    PermanentStyleCount
};
RecordNo Style_GetPermanent(const FamilyFile& file, int number);
void Style_SetPermanent(FamilyFile& file, int number, RecordNo style);
inline RecordNo Style_GetGlobal(const FamilyFile& file) { return Style_GetPermanent(file, PermGlobal); }

// While a book item or saved view is shown, its style stands in the permanent slot of its kind of view. The
// slot's own style is parked, and a snapshot tells whether the user changed the item.
struct LentSlot {
    int number = 0;  // the permanent style's; 0 when nothing is lent
    RecordNo parked = 0;
    RecordNo snapshot = 0;
};
LentSlot Style_GetLentSlot(const FamilyFile& file);
// Undo doesn't take this back: commit before and after.
void Style_SetLentSlot(FamilyFile& file, const LentSlot& lent);
// Gives the slot its own style back, frees the snapshot and commits. With a number only when that slot is
// lent. False when nothing was.
bool Style_RestoreLentSlot(FamilyFile& file, int number = 0);

void Style_Startup();  // Db_Startup calls it
