#pragma once
// Format > Sort: people by name or birth date; the scrapbook's objects by caption, category or date.

#include "platform/ui/windows/window.h"
#include "storage/family_file.h"

// Stores Opt::SortField and Opt::SortAscending or, for the list of the people to include,
// Opt::IncludeSortField and Opt::IncludeAscending. True when the order changed.
bool SortDlg_Run(Window owner, FamilyFile& file, RecordNo style, int style_index, bool include_list = false);
