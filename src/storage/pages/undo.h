#pragma once
// Undoable actions. Every change of a family file belongs to one; the file keeps exactly one step of undo and
// redo.
//
//   const UndoAction action(file, Undo::SortChildren);   commits what was pending
//   ... change records ...               an error that leaves the scope takes back this, and nothing else
//
//   Undo_Toggle(file);                   the user takes all of it back; once more brings it back
//
// Changes wait in memory until the next action begins or the file is closed. A commit is all or nothing, on
// the disk when it returns. Undo_Save keeps what waits from being lost when the program or the machine fails.

#include <functional>
#include <string>

#include "storage/family_file.h"

// The code is a name such as Undo::SortChildren (resources/texts/user/undo.tsv has what the menu says); 0 has
// no name. While the file is held the call does nothing: the running action goes on. Whoever changes more
// than a single value makes an UndoAction instead.
void Undo_BeginAction(FamilyFile& file, int code);

// An action that belongs to the scope that began it. When an error ends the scope, nothing of it stays. While
// the file is held, that is what has changed since Undo_Save, if the scope begins right after it.
class UndoAction {
  public:
    UndoAction(FamilyFile& file, int code);
    // The pending one, from whoever began it.
    explicit UndoAction(FamilyFile& file);
    ~UndoAction();
    UndoAction(const UndoAction&) = delete;
    UndoAction& operator=(const UndoAction&) = delete;

    // It is complete. An error in what still follows, such as a question about it, no longer takes it back.
    void Keep() { number_ = 0; }
    // The user has changed his mind. Nothing happens when another action has begun since.
    void TakeBack();

  private:
    FamilyFile& file_;
    int number_ = 0;  // of the action, 0 when it is (or has become) somebody else's business
    int saves_ = 0;   // before it, of a held action
    const int errors_;
};

// Stores what the user has typed or chosen, which an action that can't be saved mustn't cost him: on a full
// disk the new one joins it, after he has read so. `store` may be called twice.
void Undo_StoreTyped(FamilyFile& file, const std::function<void()>& store);
// Stores what a dialog remembers for the next time. That is no action of the user's: his last one can still
// be undone, or redone; then nothing is stored.
void Undo_StoreSettings(FamilyFile& file, const std::function<void()>& store);

// One step of undo for what was committed in many, as a text that is saved while it is written. `back`
// changes the file to how it was before, `forth` to how it is now. Nobody sees that until the user chooses
// Undo. Both are kept as long as the step is, and own what they need.
struct UndoWay {
    std::function<void()> back, forth;
};
void Undo_OfferWayBack(FamilyFile& file, int code, UndoWay way);

// Around what only shows something, but has to commit for that: such a step can still be undone, or redone,
// afterwards, unless the user has begun another one.
class UndoWayKept {
  public:
    explicit UndoWayKept(FamilyFile& file);
    ~UndoWayKept();
    UndoWayKept(const UndoWayKept&) = delete;
    UndoWayKept& operator=(const UndoWayKept&) = delete;

  private:
    FamilyFile& file_;
    UndoWay way_;  // from how the file is now
    int code_ = 0, steps_ = 0;
    bool is_undo_ = true;
};

int Undo_GetAction(const FamilyFile& file);
// The Undo/Redo command. Nothing happens when nothing is pending or the file is read-only.
void Undo_Toggle(FamilyFile& file);
bool Undo_CanUndo(const FamilyFile& file);
// Undo or Redo came last. To store anything then ends the other of the two, which only the user should do.
bool Undo_WasToggled(const FamilyFile& file);
// Saves the pending action as it is now: done, undone or redone. After a crash or a power cut, opening the
// file brings it to that state; undo and redo go on as if nothing had happened. Its records must be complete.
// The main window calls it when the user has stopped for a moment, also while a dialog is open: then only
// when no UndoAction is under way. So nobody else needs to.
//
// One flush; nothing when nothing has changed since. When it fails, on a full disk, the action is pending as
// before, and the user reads so once.
void Undo_Save(FamilyFile& file);
bool Undo_IsUnderWay(const FamilyFile& file);  // somebody's UndoAction
inline bool Undo_IsSaved(const FamilyFile& file) { return !file.undo.unsaved; }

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
class CacheHold {
  public:
    explicit CacheHold(FamilyFile& file) : file_(file), before_(file.undo.held) { Cache_SetHold(file, true); }
    ~CacheHold() { Cache_SetHold(file_, before_); }
    CacheHold(const CacheHold&) = delete;
    CacheHold& operator=(const CacheHold&) = delete;

  private:
    FamilyFile& file_;
    const bool before_;
};

inline void Cache_ClearMarks(FamilyFile& file) { file.marks.Clear(); }
inline std::uint32_t Cache_GetMarkCount(const FamilyFile& file) { return file.marks.Count(); }
inline RecordNo Cache_GetNthMarked(const FamilyFile& file, std::uint32_t n) { return file.marks.Nth(n); }
