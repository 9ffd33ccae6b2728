/*
 * Redirects what refers to a record that goes: the people named in books, the current individual
 * or marriage in the preferences and, for an individual, the group memberships.
 */
#include "exchange/merge/records/hand_over.h"

#include "storage/books/book_care.h"
#include "storage/file/preferences.h"
#include "storage/indexes/groups.h"

namespace {

void InGroups(FamilyFile& file, RecordNo gone, RecordNo survivor) {
    if (Group_IsMember(file, gone, GroupCommon)) Group_AddMember(file, GroupCommon, survivor);
    // A group that has the survivor already is left alone, since the mapping would list the
    // survivor twice.
    for (GroupNo group = Group_NextList(file); group; group = Group_NextList(file, group))
        if (Group_IsMember(file, gone, group) && !Group_IsMember(file, survivor, group))
            Group_RemapMembers(file, group,
                               [&](RecordNo member) { return member == gone ? survivor : member; });
}

}  // namespace

void Merge_HandOver(FamilyFile& file, RecordRef gone, RecordNo survivor) {
    // Individuals and marriages are mapped by separate functions, so a record of the other kind
    // with the same number stays as it is.
    const auto stays = [](RecordNo n) { return n; };
    const auto moves = [&](RecordNo n) { return n == gone.number ? survivor : n; };
    if (gone.marriage) {
        Book_MapPeople(file, {stays, moves});
        if (DBPrefsGetCurrentMrg(file) == gone.number) DBPrefsSetCurrentMrg(file, survivor);
    } else {
        Book_MapPeople(file, {moves, stays});
        if (DBPrefsGetCurrentInd(file) == gone.number) DBPrefsSetCurrentInd(file, survivor);
        InGroups(file, gone.number, survivor);
    }
}
