#pragma once
// Undoable actions. Every change of a family file belongs to one; the file keeps exactly one step of undo and
// redo.
//
//   Undo_BeginAction(file, 37);       commits what was pending
//   ... change records ...
//   Undo_Toggle(file);                takes all of it back; once more brings it back
//
// Changes wait in memory until the next action begins or the file is closed. A commit is all or nothing, on
// the disk when it returns. Undo_Save keeps what waits from being lost when the program or the machine fails.

#include <string>

#include "storage/family_file.h"

// The code names the action in the Undo menu (user text 3220 + code); 0 has no name. While the file is held
// the call does nothing: the running action goes on.
void Undo_BeginAction(FamilyFile& file, int code);
int Undo_GetAction(const FamilyFile& file);
// The Undo/Redo command. Nothing happens when nothing is pending or the file is read-only.
void Undo_Toggle(FamilyFile& file);
bool Undo_CanUndo(const FamilyFile& file);
// Undo or Redo came last. To store anything then ends the other of the two, which only the user should do.
bool Undo_WasToggled(const FamilyFile& file);
// Saves the pending action as it is now: done, undone or redone. After a crash or a power cut, opening the
// file brings it to that state; undo and redo go on as if nothing had happened. Its records must be complete.
// The main window calls it when the user has stopped for a moment, so nobody else needs to.
//
// One flush; nothing when nothing has changed since. When it fails, on a full disk, the action is pending as
// before, and the user reads so once.
void Undo_Save(FamilyFile& file);
inline bool Undo_IsSaved(const FamilyFile& file) { return !file.undo.unsaved; }
// For error handlers: throws the pending action away, unless the pending error is of `level` or graver (then
// the file is about to be closed). None is allowed.
void Undo_AbortAction(FamilyFile* file, int level);

// What the Undo item of a menu shows; undo_view.h puts it there. It is enabled when the text names an action.
struct UndoMenuItem {
    std::u16string text;
    bool enabled = false;
};
UndoMenuItem Undo_MakeMenuItem(bool undo, int code);
UndoMenuItem Undo_GetMenuItem(const FamilyFile* file);

// When it fails, on a full disk, the action is pending as before and a later call saves all of it.
void Cache_Commit(FamilyFile& file);
// The two halves of Undo_Toggle. Each does nothing when the action is that way already.
void Cache_Undo(FamilyFile& file);
void Cache_Redo(FamilyFile& file);
// Long operations call this now and then: it commits when changed pages fill most of the cache.
void Cache_CommitIfSpilled(FamilyFile& file);
void Cache_Rollback(FamilyFile& file);  // undoes the pending action for good

inline UndoState Cache_GetUndoState(const FamilyFile& file) { return file.undo.state; }
inline bool Cache_IsChanged(const FamilyFile* file) { return file && file->undo.state == UndoChanged; }
// For changes of the header alone: the next commit writes it.
void Cache_MarkChanged(FamilyFile& file);

// While held, commits are skipped and new actions join the pending one: many replacements become one undo
// step. Undo and redo end it.
inline void Cache_SetHold(FamilyFile& file, bool on) { file.undo.held = on; }
inline bool Cache_IsHeld(const FamilyFile& file) { return file.undo.held; }

inline void Cache_ClearMarks(FamilyFile& file) { file.marks.Clear(); }
inline std::uint32_t Cache_GetMarkCount(const FamilyFile& file) { return file.marks.Count(); }
inline RecordNo Cache_GetNthMarked(const FamilyFile& file, std::uint32_t n) { return file.marks.Nth(n); }
