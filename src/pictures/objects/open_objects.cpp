/*
 * Keeps for each family file a list of the objects that are open in other programs, each with its
 * work copy. Ole_OpenObject fills a copy, adds it to the list and starts the opener; from then on
 * a timer calls Watch, which takes a saved copy back once its file has come to rest. Close tries
 * that a last time and leaves on disk what it couldn't take. List and timer live in the file's
 * File_State. An entry whose attachment has gone for good carries 0, set by the two Obj_Forget
 * functions, and Watch closes it.
 */
#include "pictures/objects/open_objects.h"

#include <atomic>
#include <list>
#include <memory>
#include <utility>

#include "pictures/edit/shared_change.h"
#include "pictures/objects/object_clipboard.h"
#include "pictures/objects/work_copy.h"
#include "pictures/store/embedded_file.h"
#include "pictures/store/picture_file.h"
#include "platform/base/dates/clock.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/files.h"
#include "platform/base/process.h"
#include "platform/base/progress.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/services/file_types.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"
#include "storage/pages/undo.h"
#include "texts/pictures.h"
#include "texts/undo.h"
#include "viewkit/view/view_messages.h"

namespace {

constexpr int kWatchMilliseconds = 250;

struct OpenObject {
    OpenObject(RecordNo attachment, const std::string& name, bool is_new)
        : attachment(attachment), name(name), is_new(is_new), copy(name) {}

    RecordNo attachment;  // 0: it is gone
    std::string name;
    bool is_new;
    bool takes_back = true;  // not into a read-only file, nor a foreign object
    // Shared with the callback of Process_Start, which may come after this entry has been closed;
    // its own pointer keeps the flag alive. Atomic, so that it may be set from another thread.
    std::shared_ptr<std::atomic<bool>> has_no_program = std::make_shared<std::atomic<bool>>(false);
    WorkCopy copy;
};

// The timer's callback holds a reference to the family file, so the timer must end with this state
// at the latest.
struct OpenObjects {
    ~OpenObjects() { StopWatching(); }
    void StopWatching() {
        // Set to 0 as it is killed: a second call does nothing, and Ole_OpenObject sees that it
        // has to set a new one.
        if (timer) Timer_Kill(nullptr, std::exchange(timer, 0));
    }

    // A list, because Find hands out pointers to its entries, which must stay good while others
    // come and go.
    std::list<OpenObject> list;
    int timer = 0;
};

std::list<OpenObject>& ListOf(const FamilyFile& file) { return File_State<OpenObjects>(file).list; }

// Undo takes a new attachment away without a word, and redo brings it back.
bool IsThere(const FamilyFile& file, const OpenObject& open) {
    // The count is checked first: after an undo the number may lie beyond the last record, and the
    // other calls would ask for one that isn't there.
    return open.attachment && open.attachment < Aux_GetCount(file) && Attch_IsAttch(file, open.attachment) &&
           Attch_GetType(file, open.attachment) == AttchOle;
}

// All that share an object work on one copy of it: with two, the later save would undo the earlier one.
OpenObject* Find(const FamilyFile& file, RecordNo attachment) {
    // With attachment 0 no object is compared, and the search finds an entry that has lost its
    // attachment. Watch uses this; other callers must rule out 0 first, as Ole_IsOpen does.
    const FILEID object = attachment ? Attch_GetObj(file, attachment) : 0;
    const auto found = std::ranges::find_if(ListOf(file), [&](const OpenObject& open) {
        return open.attachment == attachment ||
               (object && IsThere(file, open) && Attch_GetObj(file, open.attachment) == object);
    });
    return found == ListOf(file).end() ? nullptr : &*found;
}

// True when the object was replaced. False when nothing has changed, the copy can't be read, or
// Obj_Replace declines; the note then stays as it was, so that a changed copy still counts as
// changed.
bool TakeBack(FamilyFile& file, OpenObject& open, Window window) {
    PictureFault fault = PictureFault::None;
    const SharedBytes bytes =
        open.takes_back && IsThere(file, open) ? Obj_ReadBytes(open.copy.path(), fault) : nullptr;
    if (!bytes || !open.copy.Differs(*bytes)) return false;
    const bool as_icon =
        Obj_ReadSiteData(file, Attch_GetObj(file, open.attachment)).value_or(ObjSiteData{}).as_icon;
    if (!Obj_Replace(file, Undo::ChangeObject, open.attachment, window,
                     Obj_MakeContent({open.name, bytes, as_icon})))
        return false;
    // It has content of its own now, so Close must not discard it as a blank one.
    open.is_new = false;
    Undo_Save(file);  // only then may the copy go
    // If the save failed, the old fingerprint stays. Close then finds changes and keeps the copy
    // on disk, although the family file in memory already has the new object.
    if (Undo_IsSaved(file)) Error_Try([&] { open.copy.MarkTaken(*bytes); });
    return true;
}

void TellKept(Window window, const std::string& path) {
    MsgBox_StringId(window, Text::CopyKept, MB_OK | MB_ICONEXCLAMATION, {},
                    {ToUtf16(File_Split(path).folder)});
}

// What the user has written about it stays, as a caption; and one that he has copied he means to keep.
void Discard(FamilyFile& file, RecordNo attachment) {
    if (!Attch_GetRing(file, attachment).empty()) return;
    // With a caption only the object goes and the attachment stays; without one the main window
    // deletes the whole attachment.
    if (Attch_HasCaptionText(file, attachment))
        Obj_RunAction(file, 0, [&] { Obj_RemoveContent(file, attachment); });
    else
        Window_SendMessage(GlobalWnd(), MAIN_DELETE_OBJECT, AsParam(&file), attachment);
}

bool Close(FamilyFile& file, OpenObject& open, Window window) {
    // The order counts: HasChanges looks at what is left after the attempt to take it back.
    const bool taken = TakeBack(file, open, window), kept = open.copy.HasChanges();
    // The number is copied out because `open` is destroyed before Discard runs. A new object whose
    // copy is kept is not discarded.
    const RecordNo unused = open.is_new && !kept && IsThere(file, open) ? open.attachment : 0;
    if (kept) {
        TellKept(window, open.copy.path());
        open.copy.Disown();
    }
    // From here on `open` refers to nothing. It leaves the list before Discard, so that the
    // deletion finds no entry for this attachment.
    ListOf(file).remove_if([&](const OpenObject& each) { return &each == &open; });
    if (ListOf(file).empty()) File_State<OpenObjects>(file).StopWatching();
    if (unused) Discard(file, unused);
    Obj_PostChanged(0, unused != 0);
    return taken || unused;
}

// Never in the middle of something that the user does.
void Watch(FamilyFile& file) {
    // A tick that comes at a bad moment does nothing; the next one, 250 ms later, looks again.
    if (!Ui_WaitsForCommand() || WaitBox_ActiveRanges() > 0 || Cache_IsHeld(file) || !file.storage) return;
    // Close changes the list, so one entry is dealt with and the tick ends. Further ones wait for
    // the next tick.
    if (OpenObject* gone = Find(file, 0)) return static_cast<void>(Close(file, *gone, GlobalWnd()));
    // Reading the flag clears it. If the copy has changes, some program did work with it, and the
    // failure is passed over.
    const auto unopened = std::ranges::find_if(ListOf(file), [](const OpenObject& open) {
        return open.has_no_program->exchange(false) && !open.copy.HasChanges();
    });
    if (unopened != ListOf(file).end()) {
        const std::u16string name = ToUtf16(unopened->name);
        Close(file, *unopened, GlobalWnd());
        return static_cast<void>(
            MsgBox_StringId(GlobalWnd(), Text::NoProgramForIt, MB_OK | MB_ICONEXCLAMATION, {}, {name}));
    }
    // IsThere must be asked first: HasComeToRest reports a save just once. Asked while the
    // attachment is undone, it would use up that report, and after a redo the save would not be
    // taken back until Close.
    for (OpenObject& open : ListOf(file))
        if (IsThere(file, open) && open.copy.HasComeToRest()) TakeBack(file, open, GlobalWnd());
}

// False when it won't be opened: the user knows why.
bool Fill(const FamilyFile& file, OpenObject& open, Window window) {
    // Asks before writing anything to disk, with No as the default button. A new object is not
    // asked about, nor is one that Obj_LoadEmbedded can't load, which is exported from its storage
    // instead.
    const CursorScope wait;
    const FILEID id = Attch_GetObj(file, open.attachment);
    const std::optional<EmbeddedFile> embedded = Obj_LoadEmbedded(file, id);
    open.takes_back = embedded && !file.IsReadOnly();
    // It may have come with somebody else's family file.
    if (embedded && !open.is_new && !FileType_IsHarmless(open.name, *embedded->bytes) &&
        MsgBox_StringId(window, Text::MayRun, MB_YESNO | MB_ICONEXCLAMATION | MB_DEFBUTTON2, {},
                        {ToUtf16(open.name)}) != IDYES)
        return false;
    // An exported object is read again and put through Write too, so that its note and stamp fit
    // the file.
    if (embedded)
        open.copy.Write(*embedded->bytes);
    else if (Ole_ExportStorage(file, id, open.copy.path()))
        open.copy.Write(File_ReadAll(open.copy.path()).value_or(""));
    else
        return MsgBox_Warning(window, Text::ObjectIsDamaged), false;
    // Last, because Write gives the file back its write permission.
    if (!open.takes_back) File_SetReadOnly(open.copy.path(), true);
    return true;
}

}  // namespace

void Ole_OpenObject(FamilyFile& file, RecordNo attachment, Window window, bool is_new) {
    OpenObjects& objects = File_State<OpenObjects>(file);
    // An object that is open already keeps its copy, with all that was saved in it; the opener is
    // just started on it again.
    if (!Find(file, attachment)) {
        const std::string name =
            Obj_GetInfo(file, Attch_GetObj(file, attachment)).value_or(ObjectInfo{}).name;
        // Built in a list of its own: if Fill declines or throws, the entry goes with its copy and
        // the file's list has never seen it. The splice below moves the node without copying it.
        std::list<OpenObject> fresh;
        if (!Fill(file, fresh.emplace_back(attachment, name.empty() ? "object.ole" : name, is_new), window))
            return;
        objects.list.splice(objects.list.end(), fresh);
    }
    if (!objects.timer)
        objects.timer = Timer_Set(nullptr, 0, kWatchMilliseconds, [&file](Window, int) { Watch(file); });
    Obj_PostChanged(0, false);
    // It tells that no program could be started. Where it waits for the program's end, it tells the same when
    // that one, which the user has worked with, ends with an error.
    constexpr int no_program = 3, program_failed = 4;
    // Exit code 3 after 200 ms counts as a failed start; code 4 after ten minutes doesn't, since
    // the user had the program by then.
    constexpr std::uint32_t longest_start = 3000;
    // Holds the flag, not the entry, and does nothing but set it. Watch closes the object and
    // tells the user later.
    const auto note_failure = [failed = Find(file, attachment)->has_no_program,
                               start = GetTickCount()](int exit_code) {
        if ((exit_code == no_program || exit_code == program_failed) &&
            GetTickCount() - start < longest_start)
            *failed = true;
    };
    // Here the opener itself couldn't be started, so the object is closed again at once.
    if (Process_Start({"xdg-open", Find(file, attachment)->copy.path()}, note_failure)) return;
    MsgBox_Warning(window, Text::NoOpener);
    Ole_CloseObject(file, attachment, window);
}

bool Ole_IsOpen(const FamilyFile& file, RecordNo attachment) { return attachment && Find(file, attachment); }

bool Ole_CloseObject(FamilyFile& file, RecordNo attachment, Window window) {
    return Ole_IsOpen(file, attachment) && Close(file, *Find(file, attachment), window);
}

bool Ole_QueryCloseObjects(FamilyFile* file, Window window) {
    if (!file) return true;
    // Copies that are just for reading can't be taken back, so if there are no others they are
    // closed without a question. On Cancel nothing has been closed yet.
    if (std::ranges::any_of(ListOf(*file), &OpenObject::takes_back) &&
        MsgBox_StringId(window, Text::ObjectsOpen, MB_OKCANCEL | MB_ICONEXCLAMATION) != IDOK)
        return false;
    while (!ListOf(*file).empty()) Close(*file, ListOf(*file).front(), window);
    return true;
}

bool Obj_PrepareClose(FamilyFile* file, Window window) {
    // Both questions come before anything is closed, so Cancel at either leaves all objects open.
    if (file && Ole_ClipboardNeedsFile(*file) &&
        MsgBox_StringId(window, Text::ClipboardGoes, MB_OKCANCEL | MB_ICONEXCLAMATION) != IDOK)
        return false;
    return Ole_QueryCloseObjects(file, window);
}

void Ole_TellLeftCopies(Window window) {
    for (const std::string& path : WorkCopy_CleanUp()) TellKept(window, path);
}

void Obj_ForgetAttch(FamilyFile& file, RecordNo attachment) {
    OpenObject* const open = Find(file, attachment);
    // Find also answers for an attachment that merely shares the object. The entry then stands on
    // another one and needs no change.
    if (!open || open->attachment != attachment) return;
    std::vector<RecordNo> others = Attch_GetRing(file, attachment);
    // The entry moves to another attachment that shows the same object. If 12 and 30 are left and
    // 30 is the clipboard's, it goes to 12; with 30 alone it becomes 0, and Watch closes it.
    std::erase(others, Attch_GetClipboard(file));
    open->attachment = others.empty() ? 0 : others.front();
}

void Obj_ForgetUndone(FamilyFile& file) {
    // Until now the number was kept, as a redo could have brought the attachment back.
    for (OpenObject& open : ListOf(file))
        if (!IsThere(file, open)) open.attachment = 0;
}
