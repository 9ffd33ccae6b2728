// The test of the notes' texts.
#include "model/check/check_model.h"
#include "model/sources/notes.h"
#include "platform/base/progress.h"
#include "storage/objects/attachment.h"
#include "storage/objects/object_store.h"

namespace {

// What is left goes into a new object: the old one can't be written any more.
void Replace(FamilyFile& file, RecordNo note, const std::u16string& text) {
    const FILEID old = Attch_GetObj(file, note), fresh = ObjStore_NewFileId(file, ObjKind::Stream);
    // The text is written before any attachment is pointed at the new object, so none of them
    // leads to an object without its text.
    Note_WriteText(file, fresh, text);
    // The attachments in the note's ring are moved along with it. The old number is given back
    // last, when neither they nor the note use it any more.
    for (const RecordNo other : Attch_GetRing(file, note)) Attch_SetObj(file, other, fresh);
    Attch_SetObj(file, note, fresh);
    ObjStore_FreeFileId(file, old);
}

}  // namespace

void Note_Check(CheckContext& context) {
    const FamilyFile& file = context.file;
    for (RecordNo n = 1; n < Aux_GetCount(file); ++n) {
        if (n % 64 == 0) WaitBox(n, Aux_GetCount(file));
        if (!Attch_IsAttch(file, n) || Attch_GetType(file, n) != AttchNote) continue;
        const ReadableNote note = Note_Salvage(file, Attch_GetObj(file, n));
        if (note.whole) continue;
        const RecordRef owner = Note_GetOwner(file, n);
        // The finding is filed under the note's owner if it has one, else under the attachment
        // itself.
        const CheckScope scope(context,
                               !owner.number    ? CheckSubject::Attachment
                               : owner.marriage ? CheckSubject::Marriage
                                                : CheckSubject::Individual,
                               owner.number ? owner.number : n);
        Check_LogError(context, CheckNoteGap, u"a note that can't be read whole");
        if (context.fix) Replace(*context.fix, n, note.text);
    }
}
