#include "model/sources/notes.h"

#include "model/people/attachment_list.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "storage/file/streams.h"
#include "storage/objects/object_store.h"
#include "storage/pages/undo.h"

namespace {

std::unique_ptr<CompoundStream> Open(const FamilyFile& file, FILEID id) {
    // Reading changes nothing, but a container's streams are opened through the file.
    return id ? Db_OpenStream(const_cast<FamilyFile&>(file), ToUtf8(ObjStore_StreamName(id))) : nullptr;
}

}  // namespace

std::u16string Note_ReadText(const FamilyFile& file, FILEID id) {
    const std::unique_ptr<CompoundStream> stream = Open(file, id);
    if (!stream) return {};
    Bytes bytes(static_cast<std::size_t>(stream->Size()));
    Db_Retry(file, [&] {
        std::size_t done = 0;
        const StgResult result = stream->ReadAt(0, bytes.data(), bytes.size(), done);
        return result == S_OK && done < bytes.size() ? STG_E_READFAULT : result;
    });
    std::u16string text(bytes.size() / 2, u'\0');
    for (std::size_t i = 0; i < text.size(); ++i) text[i] = FromStoredUnit(Load16(&bytes[2 * i]));
    return text;
}

void Note_WriteText(FamilyFile& file, FILEID id, std::u16string_view text) {
    if (file.IsReadOnly() || !id) return;
    ObjStore_JournalObject(file, id);
    std::unique_ptr<CompoundStream> stream = Open(file, id);
    if (!stream) stream = Db_CreateStream(file, ToUtf8(ObjStore_StreamName(id)));
    Bytes bytes(text.size() * 2);
    for (std::size_t i = 0; i < text.size(); ++i) Store16(&bytes[2 * i], ToStoredUnit(text[i]));
    Db_Retry(file, [&] {
        std::size_t done = 0;
        const StgResult result = stream->WriteAt(0, bytes.data(), bytes.size(), done);
        if (result != S_OK || done < bytes.size()) return result == S_OK ? STG_E_WRITEFAULT : result;
        return stream->SetSize(bytes.size());
    });
    Cache_MarkChanged(file);
}

std::u16string Note_Get(const FamilyFile& file, RecordRef record) {
    const RecordNo note = Rec_GetAttch(file, record, AttchNotePosition);
    return note ? Note_ReadText(file, Attch_GetObj(file, note)) : std::u16string();
}

void Note_Set(FamilyFile& file, RecordRef record, std::u16string_view text) {
    if (file.IsReadOnly()) return;
    RecordNo note = Rec_GetAttchCount(file, record) ? Rec_GetAttch(file, record, AttchNotePosition) : 0;
    if (text.empty()) {
        if (!note) return;
        Attch_Delete(file, note);
        Rec_SetAttch(file, record, AttchNotePosition, 0);
        return;
    }
    if (!note) {
        note = Attch_Create(file, record.number);
        Attch_SetType(file, note, AttchNote);
        if (record.marriage)
            Attch_SetMrgOwner(file, note, record.number);
        else
            Attch_SetIndOwner(file, note, record.number);
        Rec_SetAttch(file, record, AttchNotePosition, note);
    }
    FILEID id = Attch_GetObj(file, note);
    if (!id) Attch_SetObj(file, note, id = ObjStore_NewFileId(file, ObjKind::Stream));
    Note_WriteText(file, id, text);
}
