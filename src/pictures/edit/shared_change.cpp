/*
 * Stores chosen content as one undoable action, with a wait cursor while it runs. Replacing first
 * settles whether a shared picture changes everywhere or for this attachment alone.
 */
#include "pictures/edit/shared_change.h"

#include "pictures/objects/object_clipboard.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "texts/pictures.h"

bool Obj_AskAlone(const FamilyFile& file, RecordNo attachment, Window window) {
    std::vector<RecordNo> others = Attch_GetRing(file, attachment);
    // The clipboard's attachment counts as another user of the content just while the clipboard
    // still holds a file object.
    if (!Ole_ClipboardHasFileObject(file)) std::erase(others, Attch_GetClipboard(file));
    // True needs an explicit No. With no others, nothing is asked.
    return !others.empty() && MsgBox_StringId(window, Text::ChangeAll, MB_YESNO | MB_ICONQUESTION) == IDNO;
}

RecordNo Obj_Insert(FamilyFile& file, int action, RecordNo target, const NewContent& content) {
    const CursorScope wait;
    RecordNo attachment = 0;
    Obj_RunAction(file, action, [&] { attachment = Obj_StoreContent(file, target, content); });
    return attachment;
}

bool Obj_Replace(FamilyFile& file, int action, RecordNo attachment, Window window,
                 const NewContent& content) {
    const bool alone = Obj_AskAlone(file, attachment, window);
    const CursorScope wait;
    return Obj_RunAction(file, action, [&] { Obj_ReplaceContent(file, attachment, content, alone); });
}
