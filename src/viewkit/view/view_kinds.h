#pragma once
// What differs between the kinds of views, as far as the view base has to know.

#include <array>
#include <cstdint>

enum class StatusPane : std::uint8_t {
    None,
    Included,        // all people or selected ones
    IncludedMarked,  // the same, standing out while some are left out
    LabelsPer,       // family or person
    Pages,
    Count,  // generations
    Size,
    MapLayout,
};

struct ViewKind {
    int type;
    int style;                        // PermanentStyle
    bool publishable;                 // on a home page
    int stopped_text;                 // the user stopped it, and how to get it back
    unsigned keys;                    // of the status bar
    std::array<StatusPane, 3> panes;  // behind the first one
};

// None for numbers that have no view of their own.
const ViewKind* View_KindOf(int type);
