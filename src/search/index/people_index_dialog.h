#pragma once
// The index of people: everybody in a long list, found by typing the name.

#include <functional>
#include <string>

#include "platform/ui/windows/window.h"
#include "search/index/people_list.h"
#include "storage/indexes/name_index.h"

struct PeopleIndexQuestion {
    std::u16string title;   // empty: the dialog's own
    RecordNo selected = 0;  // at first
    IndList list = IndList::All;
    bool can_go_to_family = true;
    bool can_change_options = true;  // order and names, kept in the family file
    int help_topic = 0;              // 0: the dialog's own
    // Asked about the person who is chosen. False keeps the index open.
    std::function<bool(Window index, RecordNo individual)> accept = {};
};
struct PeopleIndexAnswer {
    RecordNo individual = 0;  // 0: nobody was chosen
    bool go_to_family = false;
    PersonRow::Name name = PersonRow::Own;  // under which the person was chosen
};
// In a file without people nothing is shown.
PeopleIndexAnswer IndIndex_Run(Window owner, FamilyFile& file, const PeopleIndexQuestion& question);
