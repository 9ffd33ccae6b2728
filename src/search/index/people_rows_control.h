#pragma once
// The list in the index of people: rows of a PeopleList with name, birth and death. It draws what is seen and
// nothing else, so a hundred thousand people are as quick as ten.

#include "platform/ui/windows/window.h"
#include "search/index/people_list.h"

// Tells its parent with WM_COMMAND: another row is selected, or a row was double-clicked.
enum : int { PEOPLE_SELECTED = 1, PEOPLE_CHOSEN = 2 };

void IndIndex_RegisterClass();  // the class Label(13); harmless when repeated
// The list must live as long as it is shown. A row is selected when there is one.
void PeopleRows_SetList(Window window, const FamilyFile& file, const PeopleList& list, int selected);
int PeopleRows_GetSel(Window window);            // -1 none
void PeopleRows_SetSel(Window window, int row);  // -1: nobody
// Up, Down, Page Up, Page Down, Home and End, for a field that has the focus meanwhile. False for
// other keys.
bool PeopleRows_OnKey(Window window, int key);

// For any window over a list: reads names while the user thinks, so that no key waits for them.
void People_ReadAhead(Window window, const PeopleList& list);
