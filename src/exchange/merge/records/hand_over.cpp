#include "exchange/merge/records/hand_over.h"

#include <algorithm>

#include "storage/books/books.h"
#include "storage/file/preferences.h"
#include "storage/indexes/groups.h"
#include "storage/styles/placed_items.h"
#include "storage/styles/style.h"

namespace {

constexpr StyleKey kKeysOfPeople[] = {Opt::Individual,      Opt::TitleIndividual, Opt::LineRoot,
                                      Opt::LineEnd,         Opt::RelationFrom,    Opt::RelationTo,
                                      Opt::SearchIndividual};

void InGroups(FamilyFile& file, RecordNo gone, RecordNo survivor) {
    if (Group_IsMember(file, gone, GroupCommon)) Group_AddMember(file, GroupCommon, survivor);
    for (GroupNo group = Group_NextList(file); group; group = Group_NextList(file, group))
        if (Group_IsMember(file, gone, group) && !Group_IsMember(file, survivor, group))
            Group_RemapMembers(file, group,
                               [&](RecordNo member) { return member == gone ? survivor : member; });
}

void InStyle(FamilyFile& file, RecordNo style, RecordNo gone, RecordNo survivor) {
    for (const StyleKey key : kKeysOfPeople)
        if (Style_GetValue(file, style, key) == gone) Style_SetValue(file, style, key, survivor);
    if (!Style_GetValue(file, style, Opt::MovedBoxes)) return;
    for (const PlacedKind kind :
         {PlacedKind::Descendants, PlacedKind::DescendantColumn, PlacedKind::Ancestors}) {
        std::vector<MovedBox> boxes = BoxDelta_LoadBoxes(file, style, kind);
        if (!BoxDelta_FindBox(boxes, gone, 0)) continue;
        // Where both were moved, the survivor's own moves count.
        if (BoxDelta_FindBox(boxes, survivor, 0))
            std::erase_if(boxes, [&](const MovedBox& box) { return box.individual == gone; });
        for (MovedBox& box : boxes)
            if (box.individual == gone) box.individual = survivor;
        BoxDelta_StoreBoxes(file, style, kind, std::move(boxes));
    }
}

}  // namespace

void Merge_HandOver(FamilyFile& file, RecordRef gone, RecordNo survivor) {
    for (std::size_t book = 0; book < Book_Count(file); ++book)
        for (const BookItem& item : Book_GetItems(file, Book_GetAt(file, book))) {
            BookPeople people = Book_GetItemPerson(file, item);
            if (RecordNo& shown = gone.marriage ? people.marriage : people.individual; shown == gone.number)
                shown = survivor;
            Book_SetItemPerson(file, item, people);
            if (!gone.marriage) InStyle(file, Book_GetItemStyle(file, item), gone.number, survivor);
        }
    if (gone.marriage) {
        if (DBPrefsGetCurrentMrg(file) == gone.number) DBPrefsSetCurrentMrg(file, survivor);
        return;
    }
    if (DBPrefsGetCurrentInd(file) == gone.number) DBPrefsSetCurrentInd(file, survivor);
    InGroups(file, gone.number, survivor);
    for (int number = 0; number < PermanentStyleCount; ++number)
        InStyle(file, Style_GetPermanent(file, number), gone.number, survivor);
}
