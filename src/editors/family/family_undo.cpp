// Undo on the family page has two layers. A step that makes or deletes people or facts is an action of the
// family file: undo takes it back with the records, and the page's state from before with them. What is typed
// into a field that exists isn't: there undo exchanges the text with the one before, and the field is stored
// again when it is left. The first key typed after an action makes the action final.

#include <algorithm>
#include <utility>

#include "editors/family/family_page_state.h"
#include "platform/base/errors/error.h"
#include "platform/base/progress.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/windows/input.h"
#include "storage/pages/undo.h"
#include "viewkit/fastfields/completion_edit.h"

namespace {

void UndoTyping(FamPage& page) {
    auto& typing = page.typing;
    if (IsChildControl(typing.control)) {
        const int row = typing.position - page.now.first_row;
        if (row < 0 || row >= page.rows) {
            page.now.first_row = std::clamp(typing.position, 1, FamPage_LastFirstRow(page));
            FamPage_LoadFields(page, ShowChildren);
        }
        typing.control = InRow(InFirstRow(typing.control), typing.position - page.now.first_row);
    }
    const int control = typing.control;
    const Window edit = ControlOf(page, control);
    const bool was_stored = !Edit_IsModified(edit);
    // The user sees what changes, and the next undo leads back to where he was.
    const int focus = control == page.now.current && typing.other ? typing.other : control;
    if (focus != page.now.current) typing.other = page.now.current;

    FastField_HideButton(edit);
    FamPage_EnterField(page, control);
    FamPage_PutText(page, control, std::exchange(typing.text, Window_GetText(edit)));
    typing.undone = !typing.undone;
    FamPage_UpdateEnables(page);
    // What is only being typed isn't stored by taking it back and bringing it again.
    const bool stored = was_stored && FamPage_CommitField(page, control, false);
    if (stored && Undo_GetAction(FileOf(page)) != 0) {
        // The fact went with its text. That is no step of its own: the next undo types the text again.
        FamPage_BeginAction(page, 0);
        typing.control = control;
    }
    if (stored && Window_IsEnabled(ControlOf(page, focus)) && Window_IsVisible(ControlOf(page, focus)))
        FamPage_EnterField(page, focus);
    if (Focus_Get() != ControlOf(page, page.now.current)) return FamPage_FocusTo(page, page.now.current);
    const int end = static_cast<int>(Window_GetText(edit).size());
    Edit_SetSel(edit, end, end);
}

}  // namespace

void FamPage_NameAction(FamPage& page, int code) {
    page.typing.control = 0;
    page.before = page.now;
    page.action = code;
}

void FamPage_BeginAction(FamPage& page, int code) {
    const PageFlag committing(page.committing);
    Undo_BeginAction(FileOf(page), code);
    FamPage_NameAction(page, code);  // not before: if it fails, the last action goes on
}

void FamPage_EndUndone(FamPage& page) {
    if (!Undo_WasToggled(FileOf(page))) return;
    const PageFlag committing(page.committing);
    Undo_BeginAction(FileOf(page), 0);
    page.action = 0;
}

void FamPage_Undo(FamPage& page) {
    FamilyFile& file = FileOf(page);
    if (Undo_GetAction(file) == 0) {
        if (page.typing.control) UndoTyping(page);
        return;
    }
    if (Cache_GetUndoState(file) == UndoNothing) return;
    const bool own = page.action == Undo_GetAction(file);
    if (own && Cache_GetUndoState(file) != UndoUndone) page.after = page.now;
    Undo_Toggle(file);
    if (own) page.now = Cache_GetUndoState(file) == UndoRedone ? page.after : page.before;
    page.typing.control = 0;
    FamPage_DropTypedText(page);
    FamPage_EnterField(page, page.now.current);
    FamPage_Reload(page);
    FamPage_FocusTo(page, page.now.current);
}

void FamPage_RememberRefused(FamPage& page, int control) {
    if (Undo_GetAction(FileOf(page)) != 0) return;  // that is what Undo takes back
    page.typing = {.control = control,
                   .position = IsChildControl(control) ? page.now.first_row + RowOf(control) : 0,
                   .text = Window_GetText(ControlOf(page, control)),
                   .undone = true};
}

void FamPage_RememberTyping(FamPage& page) {
    if (Undo_GetAction(FileOf(page)) != 0) {
        const WaitBoxDelay long_enough(5000);  // a box would take the keys from whoever is typing
        // Storing what is typed tells what is wrong.
        if (!Error_Try([&] { FamPage_BeginAction(page, 0); })) return;
    }
    if (page.typing.control && page.typing.goes_on) return;
    const int current = page.now.current;
    page.typing = {.control = current,
                   .position = IsChildControl(current) ? page.now.first_row + RowOf(current) : 0,
                   .text = FamPage_StoredText(page, FamPage_Control(current)),
                   .goes_on = true};
}
