#pragma once
// "Direct descendants only": a chart of descendants that shows just the line down to one of them.

#include "storage/family_file.h"

struct DirectLine {
    bool on = false;
    bool siblings = false;  // of those on the line are shown too, without their families
    RecordNo end = 0;
    MarkSet people;  // the end and all of his ancestors

    bool Has(RecordNo person) const { return !on || people.Has(person); }
    // Are the person's marriages and children shown?
    bool GoesOnFrom(RecordNo person) const { return !on || (people.Has(person) && person != end); }
};

// What the style says for this root. Settings that were made for another root, or whose line no longer leads
// to him, go back to "all descendants" in the style; not right after Undo or Redo, which would be lost by it.
// The file's work marks stay as they are.
DirectLine DirectLine_Read(FamilyFile& file, RecordNo style, RecordNo root);
