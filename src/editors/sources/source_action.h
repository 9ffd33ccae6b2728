#pragma once
// All that one opening of a source dialog changes is one undoable action, begun with the first change.

#include "storage/pages/undo.h"
#include "texts/undo.h"

struct SourceEditing {
    bool read_only = false;
    bool in_callers_action = false;  // no action is begun
};

class SourceAction {
  public:
    SourceAction(FamilyFile& file, bool in_callers_action) : file_(file), own_(!in_callers_action) {}
    FamilyFile& Change() {
        if (own_ && !changed_) Undo_BeginAction(file_, Undo::Sources);
        changed_ = true;
        return file_;
    }
    bool HasChanged() const { return changed_; }

  private:
    FamilyFile& file_;
    bool own_;
    bool changed_ = false;
};
