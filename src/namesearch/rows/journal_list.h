#pragma once
// The to-do items as the journal lists them.

#include "model/journal/journal.h"
#include "namesearch/rows/display_options.h"
#include "texts/namesearch.h"
#include "texts/shared.h"

struct TodoItem {
    int index = 0;  // its slot; 0 for one that isn't in the journal yet
    std::u16string text = {}, category = {};
    DateValue date = {};
    int priority = ToDoMostStars;
    bool done = false;
};

// Filtered and sorted. A text that is damaged reads as none.
std::vector<TodoItem> NsJournal_List(const FamilyFile& file, const NsOptions& options);

// Each is an undoable action of its own.
int NsJournal_Store(FamilyFile& file,
                    const TodoItem& item);  // all but `done` -> its slot; 0 when there is no room
void NsJournal_SetDone(FamilyFile& file, int index, bool done);
void NsJournal_Delete(FamilyFile& file, int index);
