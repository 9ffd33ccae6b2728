#pragma once
// A dialog that shows one of several sources or citations, with buttons that lead to the others, and a title
// that is judged when its field is left.

#include <optional>

#include "viewkit/dialogs/dialog_object.h"

class BrowsingDialog : public DialogObject {
  protected:
    enum : int { NewButton = 1003, DeleteButton = 1004, FindButton = 1005, TitleField = 1011 };

    // Takes what the user has typed into the title's field. False: the old title is back.
    bool CommitTitle();
    virtual bool ChangeTitle(const std::u16string& typed) = 0;
    virtual std::u16string Title() const = 0;

    // Positions count from 1; count + 1 is a new one.
    void EnableMoves(int position, int count) const;
    static bool IsMove(int id);  // New is one
    static int TargetOf(int id, int position, int count);
    static std::u16string PositionText(int position, int count);  // "2 of 5"

    void Load(int field, std::u16string_view text, int limit, bool read_only) const;
    // What the user has changed since it was last asked for.
    std::optional<std::u16string> TakeTyped(int field) const;
    void FocusTo(int id) const;  // when the message being handled is done: a field may be losing it
    int Ask(int text, unsigned style, const std::vector<TextArg>& arguments = {}) const;

    bool asking_ = false;  // fields lose the focus to a question about the title
};
