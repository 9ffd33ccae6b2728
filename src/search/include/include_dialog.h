#pragma once
// Individuals to Include: everybody on the left, the chosen on the right, and buttons that move people
// across.

#include <optional>
#include <vector>

#include "platform/ui/windows/window.h"
#include "search/include/people_choice.h"

struct IncludeOptions {
    RecordNo style = 0;   // of the view: its sort order is that of the chosen. 0: as they were added
    int style_index = 0;  // PermanentStyle
    bool batch = false;   // for printing once for each: the order can be changed, and somebody must be chosen
};

// The people as they were added; none when cancelled. No group is changed.
std::optional<std::vector<RecordNo>> IndInc_Choose(Window owner, FamilyFile& file,
                                                   std::span<const RecordNo> chosen,
                                                   const IncludeOptions& options = {});
// The same for a group, which is written at OK, in an undoable action, and left in the order that was shown.
bool IndInc_RunDialog(Window owner, FamilyFile& file, GroupNo group, const IncludeOptions& options = {});
