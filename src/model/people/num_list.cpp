/*
 * Keeps elements in a multimap whose key decides their order: the record number in a set, the
 * negated count in a queue. The functions for counts, values and single flags look up by record
 * number, so they fit only sets, while NumList_Last and NumList_Pop take the element with the
 * highest key.
 */
#include "model/people/num_list.h"

#include <iterator>
#include <utility>

#include "model/people/individual.h"

bool NumList_Add(NumList& list, RecordNo n) {
    // The multimap would take a second element with the same key, so this test is what keeps a set
    // free of duplicates.
    if (list.elements.contains(n)) return false;
    list.elements.emplace(n, NumList::Element{.number = n});
    return true;
}

bool NumList_Remove(NumList& list, RecordNo n) { return list.elements.erase(n) > 0; }

void NumList_Clear(NumList& list) { list.elements.clear(); }

const NumList::Element* NumList_Find(const NumList& list, RecordNo n) {
    const auto found = list.elements.find(n);
    return found == list.elements.end() ? nullptr : &found->second;
}

NumList::Element* NumList_Find(NumList& list, RecordNo n) {
    return const_cast<NumList::Element*>(NumList_Find(std::as_const(list), n));
}

int NumList_GetCount(const NumList& list, RecordNo n) {
    const NumList::Element* element = NumList_Find(list, n);
    return element ? element->count : 0;
}

int NumList_AddCount(NumList& list, RecordNo n, int more) {
    NumList::Element* element = NumList_Find(list, n);
    return element ? element->count += more : 0;
}

std::uint32_t NumList_GetValue(const NumList& list, RecordNo n) {
    const NumList::Element* element = NumList_Find(list, n);
    return element ? element->value : 0;
}

bool NumList_SetValue(NumList& list, RecordNo n, std::uint32_t value) {
    NumList::Element* element = NumList_Find(list, n);
    if (element) element->value = value;
    return element;
}

std::uint8_t NumList_GetFlag(const NumList& list, RecordNo n, int flag) {
    const NumList::Element* element = NumList_Find(list, n);
    // at() throws for a flag outside 0 to 5, but only when the list has the number.
    return element ? element->flags.at(flag) : 0;
}

bool NumList_SetFlag(NumList& list, RecordNo n, int flag, std::uint8_t value) {
    NumList::Element* element = NumList_Find(list, n);
    if (element) element->flags.at(flag) = value;
    return element;
}

void NumList_SetFlagAll(NumList& list, int flag, std::uint8_t value) {
    for (auto& [place, element] : list.elements) element.flags.at(flag) = value;
}

void NumList_SetFlagAll(const NumList& list, FamilyFile& file, FIELDCODE flag, bool on) {
    for (const auto& [place, element] : list.elements) Ind_SetFlag(file, element.number, flag, on);
}

void NumList_PushByCount(NumList& list, RecordNo n, int count) {
    const std::int64_t place = -std::int64_t{count};
    // lower_bound gives the first element of an equal count, and the hint puts the new one just
    // before it. Since NumList_Pop takes from the end, the older one leaves first. Counts 3, 1, 3
    // lie at -3, -3, -1, so 1 comes out, then the 3 that went in first.
    list.elements.emplace_hint(list.elements.lower_bound(place), place,
                               NumList::Element{.number = n, .count = count});
}

RecordNo NumList_Last(const NumList& list) {
    return list.elements.empty() ? 0 : list.elements.rbegin()->second.number;
}

RecordNo NumList_Pop(NumList& list) {
    const RecordNo last = NumList_Last(list);
    if (!list.elements.empty()) list.elements.erase(std::prev(list.elements.end()));
    return last;
}
