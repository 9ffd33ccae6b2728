#pragma once
// For dialogs that change a style step by step while they are open: Cancel, or an error, brings back the
// style as it was. That holds in a read-only file too, which knows no undo.

#include "storage/pages/undo.h"

class StyleTrial {
  public:
    StyleTrial(FamilyFile& file, RecordNo style, int action);  // begins the undoable action
    ~StyleTrial();                                             // without Keep, takes all changes back
    StyleTrial(const StyleTrial&) = delete;
    StyleTrial& operator=(const StyleTrial&) = delete;

    bool Keep();  // false when nothing has changed

  private:
    FamilyFile& file_;
    const RecordNo style_;
    UndoAction action_;
    RecordNo before_ = 0;  // a copy, where undo can't serve
    bool kept_ = false;
};
