// Undo on the family page has two layers. A step that makes or deletes people or facts is an action of the
// family file: undo takes it back with the records, and the page's state from before with them. What is typed
// into a field that exists isn't: there undo exchanges the text with the one before, and the field is stored
// again when it is left. The first key typed after an action makes the action final.

#include <algorithm>
#include <utility>

#include "editors/completion_edit.h"
#include "editors/family_page_state.h"
#include "platform/ui/controls.h"
#include "storage/undo.h"
#include "viewkit/view_messages.h"

namespace {

class Committing {
  public:
    explicit Committing(FamPage& page) : page_(page), before_(std::exchange(page.committing, true)) {}
    ~Committing() { page_.committing = before_; }
    Committing(const Committing&) = delete;
    Committing& operator=(const Committing&) = delete;

  private:
    FamPage& page_;
    bool before_;
};

void UndoTyping(FamPage& page) {
    auto& typing = page.typing;
    int& control = typing.control;
    if (IsChildControl(control)) {
        int row = typing.position - page.now.first_row;
        if (row < 0 || row >= page.rows) {
            if (!FamPage_CommitCurrent(page) || !control) return;
            page.now.first_row = std::clamp(typing.position, 1, FamPage_LastFirstRow(page));
            FamPage_LoadFields(page, ShowChildren);
            FamPage_TakeTextAtFocus(page);
            row = typing.position - page.now.first_row;
        }
        control = InRow(InFirstRow(control), row);
    }
    const Window edit = ControlOf(page, control);
    const int target = control == page.now.current && typing.other ? typing.other : control;
    FastField_HideButton(edit);

    page.loading = true;
    std::u16string text = Window_GetText(edit);
    Window_SetText(edit, typing.text);
    Edit_SetModified(edit);
    typing.text = std::move(text);
    page.loading = false;
    typing.undone = !typing.undone;

    if (target != page.now.current) {
        typing.other = page.now.current;
        FamPage_FocusTo(page, target);
    }
    FamPage_CommitField(page, control, false);
}

}  // namespace

void FamPage_NameAction(FamPage& page, int code) {
    page.typing.control = 0;
    page.before = page.now;
    page.action = code;
}

void FamPage_BeginAction(FamPage& page, int code) {
    FamPage_NameAction(page, code);
    const Committing guard(page);
    Undo_BeginAction(FileOf(page), code);
}

void FamPage_EndUndone(FamPage& page) {
    const UndoState state = Cache_GetUndoState(FileOf(page));
    if (state != UndoUndone && state != UndoRedone) return;
    page.action = 0;
    const Committing guard(page);
    Undo_BeginAction(FileOf(page), 0);
}

void FamPage_Undo(FamPage& page) {
    FamilyFile& file = FileOf(page);
    if (page.typing.control && Undo_GetAction(file) == 0) return UndoTyping(page);
    if (Cache_GetUndoState(file) == UndoNothing) return;
    const bool own = page.action == Undo_GetAction(file);
    if (own && Cache_GetUndoState(file) != UndoUndone) page.after = page.now;
    Undo_Toggle(file);
    if (own) page.now = Cache_GetUndoState(file) == UndoRedone ? page.after : page.before;
    FamPage_KeepInRows(page);
    page.typing.control = 0;
    Window_SendMessage(page.window, VIEW_REBUILD);
    FamPage_FocusTo(page, page.now.current);
}

void FamPage_RememberTyping(FamPage& page) {
    const bool action = Undo_GetAction(FileOf(page)) != 0;
    if (page.typed_since_focus && !page.typing.undone && !action) return;
    if (action) FamPage_BeginAction(page, 0);
    page.typing = {
        .control = page.now.current,
        .position = IsChildControl(page.now.current) ? page.now.first_row + RowOf(page.now.current) : 0,
        .text = page.text_at_focus};
    page.typed_since_focus = true;
}
