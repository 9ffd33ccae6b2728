#include "storage/pages/undo.h"

#include <cstring>
#include <exception>
#include <utility>

#include "platform/base/errors/error.h"
#include "platform/base/errors/kept_error.h"
#include "platform/base/message.h"
#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "storage/file/file_hooks.h"
#include "storage/file/lifecycle.h"
#include "storage/file/rescue.h"
#include "storage/file/streams.h"
#include "storage/indexes/index_trees.h"
#include "storage/objects/attachment.h"
#include "storage/pages/page_cache.h"
#include "storage/pages/saved_action.h"
#include "storage/pages/user_changes.h"
#include "texts/shared.h"
#include "texts/storage.h"
#include "texts/undo.h"

namespace {

// Header fields that hold their latest value through undo and redo: ids once given out are never given out
// twice, and the attachments and styles named here are committed at once.
struct KeptField {
    int offset, size;
};
constexpr KeptField kept_fields[] = {
    {HdrNextFileId, 6},     {HdrFileIdLimit, 6},  {HdrTakenFileIds, 4},
    {HdrClipboardAttch, 4}, {HdrPendingAttch, 4}, {HdrPermanentStyles + 4 * 40, 4},
    {HdrRevertStyle, 6},
};

struct Pending {
    int number = 1;          // of the action: tells whose it is
    int scopes = 0;          // in which actions are under way
    int saves = 0;           // by Undo_Save, of this action and those before
    int steps = 0;           // of the user: actions with a name
    bool backwards = false;  // to undo it does what was done, and to redo it takes that back
    UndoWay way;             // of a step that was offered; it leads from the undone state to the redone one
};
Pending& PendingOf(const FamilyFile& file) { return File_State<Pending>(file); }

void ForgetWay(FamilyFile& file) {
    PendingOf(file).backwards = false;
    PendingOf(file).way = {};
}

void SwitchHeader(FamilyFile& file, const DbHeader& to) {
    const DbHeader latest = file.header;
    file.header = to;
    for (const KeptField& kept : kept_fields)
        std::memcpy(file.header.At(kept.offset), latest.At(kept.offset), kept.size);
}

void WriteHeader(FamilyFile& file) {
    std::size_t done = 0;
    Db_Retry(file,
             [&] { return file.streams[StreamGeneral]->WriteAt(0, file.header.At(0), HeaderSize, done); });
    if (done != HeaderSize) Db_RaiseStorageError(file, STG_E_WRITEFAULT, 0);
}

// The clipboard's former attachment goes with the commit that follows its replacement.
void DeletePendingAttachment(FamilyFile& file) {
    const RecordNo attachment = file.header.Get32(HdrPendingAttch);
    if (!attachment) return;
    file.header.Set32(HdrPendingAttch, 0);
    if (file.undo.state == UndoUndone || file.undo.state == UndoRedone) Cache_Commit(file);
    if (attachment < Aux_GetCount(file) && Attch_IsAttch(file, attachment)) Attch_Delete(file, attachment);
    Cache_MarkChanged(file);
}

void GiveUpUndone(FamilyFile& file) {
    file.undo.redo_lost = true;
    ForgetWay(file);
    File_RunGiveUp(file);
    Cache_DropChangedPages(file);
    file.deleted_individuals = 0;
}

// The pending action as Undo_Save found it last: what a crash would leave of it.
void ReturnToSaved(FamilyFile& file) {
    const bool held = file.undo.held;
    Cache_Undo(file);
    GiveUpUndone(file);
    file.undo.half_written = true;  // nothing that the container has got since counts
    Db_ReopenStorage(file);
    file.undo.state = UndoNothing;
    SavedAction_Load(file);
    file.undo.held = held;
    file.undo.unsaved = false;
}

// People who wait for their place in the indexes get it now, as part of the action; it stays done or redone.
void SettleIndexes(FamilyFile& file) {
    struct Step {
        UndoState& state;
        UndoState before = std::exchange(state, UndoCommitting);
        ~Step() { state = before; }
    };
    if (file.undo.state == UndoUndone) return;
    const Step step{file.undo.state};
    Index_Settle(file);
}

// Can it be taken back or brought back?
bool IsPending(const FamilyFile& file) {
    const UndoLog& undo = file.undo;
    return !file.read_only && undo.state != UndoNothing && !(undo.state == UndoUndone && undo.redo_lost);
}

}  // namespace

void Cache_Undo(FamilyFile& file) {
    if (!Undo_CanUndo(file)) return;
    file.undo.redo_lost = false;
    if (file.undo.half_written) Db_ReopenStorage(file);  // back to what was committed
    file.undo.undone = file.header;
    SwitchHeader(file, file.undo.committed);
    file.undo.state = UndoUndone;
    file.undo.held = false;
    file.undo.unsaved = true;
    File_RunUndo(file);
}

void Cache_Redo(FamilyFile& file) {
    if (file.undo.state != UndoUndone || !IsPending(file)) return;
    SwitchHeader(file, file.undo.undone);
    file.undo.state = UndoRedone;
    file.undo.held = false;
    file.undo.unsaved = true;
    File_RunRedo(file);
}

void Undo_BeginAction(FamilyFile& file, int code) {
    if (file.undo.held) return;
    if (file.undo.state != UndoNothing && !file.read_only) {
        file.undo.finished = true;
        Cache_Commit(file);
    }
    file.undo.finished = false;
    ++PendingOf(file).number;
    if (code) ++PendingOf(file).steps;
    file.undo.action = file.read_only ? 0 : code;
}

UndoAction::UndoAction(FamilyFile& file) : file_(file), errors_(std::uncaught_exceptions()) {
    ++PendingOf(file).scopes;
    const UndoLog& undo = file.undo;
    if (undo.held && undo.saved && !undo.unsaved && !undo.save_failed && !undo.half_written)
        saves_ = PendingOf(file).saves;
    if (saves_ || !(undo.held || undo.finished)) number_ = PendingOf(file).number;
}

UndoAction::UndoAction(FamilyFile& file, int code) : UndoAction((Undo_BeginAction(file, code), file)) {}

UndoAction::~UndoAction() {
    --PendingOf(file_).scopes;
    if (std::uncaught_exceptions() > errors_) EvenWhenFailing([this] { TakeBack(); });
}

void UndoAction::TakeBack() {
    const int number = std::exchange(number_, 0);
    if (!number || number != PendingOf(file_).number || file_.undo.finished) return;
    if (saves_) {
        const ErrorQuiet told_already;
        if (saves_ == PendingOf(file_).saves && file_.undo.unsaved) ReturnToSaved(file_);
        return;
    }
    file_.undo.action = 0;
    if (!Undo_CanUndo(file_)) return;
    const ErrorQuiet told_already;
    Cache_Undo(file_);
    // For good: there is nothing to redo now. It isn't committed here: on a full disk that would fail.
    Cache_MarkChanged(file_);
}

void Undo_StoreTyped(FamilyFile& file, const std::function<void()>& store) {
    try {
        return store();
    } catch (const ProgramError& error) {
        // Does the one before wait for room on the disk?
        if (!file.undo.finished || file.undo.held || ErrorLevel(error.code()) > LevelEndsCommand) throw;
    }
    const CacheHold joining(file);
    store();
}

void Undo_StoreSettings(FamilyFile& file, const std::function<void()>& store) {
    if (file.read_only || (file.undo.state == UndoUndone && IsPending(file))) return;
    if (file.undo.state == UndoNothing) Undo_BeginAction(file, 0);
    store();
    Cache_MarkChanged(file);
}

void Undo_OfferWayBack(FamilyFile& file, int code, UndoWay way) {
    const UndoAction action(file, code);
    way.back();
    if (!Undo_CanUndo(file)) return;
    Cache_Undo(file);
    PendingOf(file).backwards = true;
    PendingOf(file).way = std::move(way);
}

UndoWayKept::UndoWayKept(FamilyFile& file) : file_(file), steps_(PendingOf(file).steps) {
    if (!IsPending(file) || !PendingOf(file).way.back) return;
    way_ = PendingOf(file).way;
    code_ = file.undo.action;
    const bool is_undone = file.undo.state == UndoUndone;
    if (!is_undone) std::swap(way_.back, way_.forth);
    is_undo_ = is_undone == PendingOf(file).backwards;
}

UndoWayKept::~UndoWayKept() {
    if (!way_.back || file_.undo.held || steps_ != PendingOf(file_).steps || std::uncaught_exceptions())
        return;
    EvenWhenFailing([this] {
        Undo_OfferWayBack(file_, code_, std::move(way_));
        PendingOf(file_).backwards = is_undo_;
        PendingOf(file_).steps = steps_;  // it is the same one
    });
}

int Undo_GetAction(const FamilyFile& file) { return file.undo.action; }

void Undo_Toggle(FamilyFile& file) {
    if (!IsPending(file)) return;
    if (file.undo.state == UndoUndone) {
        Cache_Redo(file);
    } else {
        Cache_Undo(file);
    }
    // These two can't be redone after an undo, nor undone after a redo.
    if (file.undo.action == Undo::IndividualsToInclude || file.undo.action == Undo::Replace) {
        Cache_Commit(file);
        file.undo.action = 0;
    }
}

bool Undo_WasToggled(const FamilyFile& file) {
    const UndoState state = Cache_GetUndoState(file);
    return state == UndoUndone || state == UndoRedone;
}

bool Undo_CanUndo(const FamilyFile& file) {
    return !file.read_only && (file.undo.state == UndoChanged || file.undo.state == UndoRedone);
}

UndoMenuItem Undo_MakeMenuItem(bool undo, int code) {
    UndoMenuItem item{String_Load(undo ? Text::Undo : Text::Redo), code != 0};
    if (code) item.text += String_Load(static_cast<std::uint32_t>(Text::Undo + code));
    return item;
}

UndoMenuItem Undo_GetMenuItem(const FamilyFile* file) {
    const bool pending = file && IsPending(*file);
    const bool is_done = !pending || (file->undo.state == UndoUndone) == PendingOf(*file).backwards;
    return Undo_MakeMenuItem(is_done, pending ? file->undo.action : 0);
}

void Cache_MarkChanged(FamilyFile& file) {
    // A change without an action of its own: the undone one can't be redone any more.
    if (file.undo.state == UndoUndone) GiveUpUndone(file);
    if (file.undo.state != UndoCommitting) file.undo.state = UndoChanged;
    file.undo.unsaved = true;
}

bool Undo_IsUnderWay(const FamilyFile& file) { return PendingOf(file).scopes > 0; }

void Undo_Save(FamilyFile& file) {
    UndoLog& undo = file.undo;
    if (!std::exchange(undo.unsaved, false) || undo.state == UndoNothing || file.read_only || file.building)
        return;
    // What a failed commit wrote in part must not be committed with it.
    if (undo.half_written) return;
    // Of an undone action that was never saved there is nothing on the disk.
    if (undo.state == UndoUndone && !undo.saved) return;
    // A damaged index doesn't cost the user what he entered: a repair makes it anew.
    std::exception_ptr damage;
    try {
        SettleIndexes(file);
    } catch (const ProgramError&) {
        damage = std::current_exception();
    }
    undo.unsaved = false;
    undo.saved = true;
    StgResult result = Db_Rescue(file);
    if (result == S_OK) result = SavedAction_Write(file);
    if (result == S_OK) {
        ++PendingOf(file).saves;
        undo.save_failed = false;
    } else if (!std::exchange(undo.save_failed, true)) {
        Message_Show(ErrorText(StgErrorCode(result)), MessageOk | MessageWarning, AnswerOk);
    }
    if (damage) std::rethrow_exception(damage);
}

void Cache_Commit(FamilyFile& file) {
    if (file.read_only || file.undo.held) return;
    Db_Retry(file, [&] { return Db_Rescue(file); });
    DeletePendingAttachment(file);
    // When this fails, the container keeps what it was given and the pages stay changed: the next commit goes
    // on.
    file.undo.half_written = true;
    if (file.undo.state == UndoUndone) GiveUpUndone(file);
    File_RunCommit(file);
    if (file.undo.state == UndoNothing) {
        file.undo.half_written = false;
        return;
    }

    // Stopping here would leave finished work unsaved.
    WaitBoxHold unstoppable;
    UserChanges_Note(file);
    Cache_WriteChangedPages(file);
    WriteHeader(file);
    if (file.undo.saved) SavedAction_Remove(file);
    Db_Retry(file, [&] { return file.storage->Commit(); });
    file.undo.half_written = false;
    ++file.undo.commits;
    Cache_SettlePages(file);
    file.undo.committed = file.header;
    file.undo.state = UndoNothing;
    file.undo.finished = false;
    file.undo.saved = file.undo.unsaved = file.undo.save_failed = false;
    ForgetWay(file);
}

void Cache_CommitIfSpilled(FamilyFile& file) {
    if (Cache_IsFull(file)) Cache_Commit(file);
}

void Cache_Rollback(FamilyFile& file) {
    Cache_Undo(file);
    Cache_Commit(file);
}
