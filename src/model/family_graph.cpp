/*
 * Answers questions about parents, marriages and children from two tables indexed by record
 * number, whose entries are filled when first asked for. Entries and their lists stay in one
 * memory resource until the graph goes, so later changes to the file don't show in an entry
 * already made.
 */
#include "model/family_graph.h"

#include <algorithm>

#include "storage/aux_record.h"
#include "storage/ind_record.h"
#include "storage/streams.h"

FamilyGraph::FamilyGraph(const FamilyFile& file)
    : file_(file), people_(Ind_GetTableSize(file)), families_(Aux_GetCount(file)) {}

// No destructor is ever run on the copies, so T must not need one.
template <class T>
std::span<const T> FamilyGraph::Keep(const std::vector<T>& list) {
    if (list.empty()) return {};
    T* kept = std::pmr::polymorphic_allocator<T>(&memory_).allocate(list.size());
    std::uninitialized_copy(list.begin(), list.end(), kept);
    return {kept, list.size()};
}

const FamilyGraph::Person& FamilyGraph::PersonOf(RecordNo individual) {
    // The size was taken in the constructor; records added since then are refused.
    if (individual >= people_.size()) Db_RaiseBadRecord();
    const Person*& person = people_[individual];
    if (!person) {
        person = std::pmr::polymorphic_allocator<>(&memory_).new_object<Person>(
            Person{Keep(Rec_GetParentLinks(file_, individual)), Keep(Rec_GetMarriages(file_, individual))});
    }
    return *person;
}

const FamilyGraph::Family& FamilyGraph::FamilyOf(RecordNo marriage) {
    if (marriage >= families_.size()) Db_RaiseBadRecord();
    const Family*& family = families_[marriage];
    if (!family) {
        family = std::pmr::polymorphic_allocator<>(&memory_).new_object<Family>(
            Family{Rec_GetHusband(file_, marriage), Rec_GetWife(file_, marriage),
                   Keep(Rec_GetChildren(file_, marriage))});
    }
    return *family;
}
