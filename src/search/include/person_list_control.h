#pragma once
// A list box of people, each row a name and the birth date. The rows stay with the owner (virtual_list.h).

#include <functional>

#include "platform/ui/windows/window.h"
#include "search/index/people_list.h"

struct PersonListRows {
    std::function<int()> count;
    std::function<IndEntry(int row)> at;
    bool with_aka = false;  // behind the name
};
// The file and what the functions use must live as long as the list.
void IndCtrl_Setup(Window list, const FamilyFile& file, const PersonListRows& rows);
// Everybody: typing a name in the list finds its row. The people must live as long as the list.
void IndCtrl_Setup(Window list, const FamilyFile& file, const PeopleList& people);
// After the rows changed. Past the end the last one is selected.
void IndCtrl_Refresh(Window list, int selected_row);
