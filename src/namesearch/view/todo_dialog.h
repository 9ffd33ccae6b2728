#pragma once
// Writing a to-do item.

#include "namesearch/rows/journal_list.h"
#include "platform/ui/windows/window.h"

// One of the journal, or a new one: the user is told when there is no room for that. -> its slot; 0 when
// nothing was stored. A file without a journal gets its first items with it, if that is asked for.
int NsDlg_EditTodo(Window owner, FamilyFile& file, const TodoItem& item, bool makes_journal = false);
