#pragma once
// For dialogs that change a style step by step while they are open: Cancel, or an error, brings back the
// style as it was. That holds in a read-only file too, which knows no undo.

#include <optional>

#include "storage/pages/undo.h"

class StyleTrial {
  public:
    StyleTrial(FamilyFile& file, RecordNo style, int action);
    ~StyleTrial();  // without Keep, takes all changes back
    StyleTrial(const StyleTrial&) = delete;
    StyleTrial& operator=(const StyleTrial&) = delete;

    // Before each change. The first one begins the undoable action: who only looks can still undo his last.
    void Begin();
    bool Keep();  // false when nothing has changed

  private:
    FamilyFile& file_;
    const RecordNo style_;
    const int code_;
    std::optional<UndoAction> action_;
    RecordNo before_ = 0;  // a copy, where undo can't serve
    bool kept_ = false;
};
