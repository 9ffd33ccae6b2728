/*
 * Reads, writes and deletes the notes of individuals and marriages. A record leads to an
 * attachment at AttchNotePosition, the attachment to an object id, and the id to a stream that
 * holds the text in 16-bit units. There are two ways to read: Note_ReadText goes through Db_Retry
 * and wants the whole stream, while Note_Salvage takes what it can get and marks the gaps.
 * Note_Set builds the chain from the record down before Note_WriteText fills the stream.
 */
#include "model/sources/notes.h"

#include <algorithm>
#include <optional>

#include "model/kin/family_links.h"
#include "model/names/record_names.h"
#include "model/people/attachment_list.h"
#include "platform/base/errors/error.h"
#include "platform/base/message.h"
#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "storage/file/streams.h"
#include "storage/objects/object_store.h"
#include "storage/pages/undo.h"
#include "texts/model.h"

namespace {

std::unique_ptr<CompoundStream> Open(const FamilyFile& file, FILEID id) {
    // Reading changes nothing, but a container's streams are opened through the file.
    return id ? Db_OpenStream(const_cast<FamilyFile&>(file), ToUtf8(ObjStore_StreamName(id))) : nullptr;
}

// An odd last byte is dropped: 5 bytes give 2 characters.
std::u16string Decode(const Bytes& bytes) {
    std::u16string text(bytes.size() / 2, u'\0');
    for (std::size_t i = 0; i < text.size(); ++i) text[i] = FromStoredUnit(Load16(&bytes[2 * i]));
    return text;
}

// None when it can't be read, or holds the zeros that a disk answers for a lost sector.
std::optional<std::u16string> ReadPiece(CompoundStream& stream, std::uint64_t at, std::size_t size) {
    Bytes bytes(size);
    std::size_t done = 0;
    if (stream.ReadAt(at, bytes.data(), size, done) != S_OK || done < size) return {};
    std::u16string text = Decode(bytes);
    // Zeros among other characters are let through; the caller has to look for them. A piece too
    // short for one character counts as unreadable too.
    if (text.find_first_not_of(u'\0') == text.npos) return {};
    return text;
}

}  // namespace

std::u16string Note_ReadText(const FamilyFile& file, FILEID id) {
    const std::unique_ptr<CompoundStream> stream = Open(file, id);
    if (!stream) return {};
    Bytes bytes(static_cast<std::size_t>(stream->Size()));
    Db_Retry(file, [&] {
        std::size_t done = 0;
        const StgResult result = stream->ReadAt(0, bytes.data(), bytes.size(), done);
        // A read that succeeds but falls short is turned into a fault, or the unread rest of the
        // buffer would be decoded as text.
        return result == S_OK && done < bytes.size() ? STG_E_READFAULT : result;
    });
    return Decode(bytes);
}

ReadableNote Note_Salvage(const FamilyFile& file, FILEID id) {
    constexpr std::size_t piece = 64;  // the least that a container loses
    const std::u16string gap = u"[...]";
    if (!id) return {};
    std::unique_ptr<CompoundStream> stream;
    if (file.storage->OpenStream(ObjStore_StreamName(id), stream) != S_OK) return {gap, false};
    const auto size = static_cast<std::size_t>(stream->Size());
    if (!size) return {};
    // The usual case, one read for the whole note. A single zero character is enough to go on
    // piece by piece, as it may come from a lost sector.
    if (const auto all = ReadPiece(*stream, 0, size); all && all->find(u'\0') == all->npos) return {*all};
    ReadableNote note;
    // Neighbouring gaps become one mark. If the second and third pieces of a 200-byte note are
    // lost, the result is 32 characters, "[...]" and the last 4 characters, and `whole` is false.
    // The piece size is even, so no character is split between two reads.
    for (std::size_t at = 0; at < size; at += piece) {
        const auto part = ReadPiece(*stream, at, std::min(piece, size - at));
        note.whole &= part.has_value();
        if (part || !note.text.ends_with(gap)) note.text += part.value_or(gap);
    }
    return note;
}

void Note_WriteText(FamilyFile& file, FILEID id, std::u16string_view text) {
    if (file.IsReadOnly() || !id) return;
    // Must come before the stream is written, while the old text that an undo needs is still
    // there.
    ObjStore_JournalObject(file, id);
    std::unique_ptr<CompoundStream> stream = Open(file, id);
    if (!stream) stream = Db_CreateStream(file, ToUtf8(ObjStore_StreamName(id)));
    Bytes bytes(text.size() * 2);
    for (std::size_t i = 0; i < text.size(); ++i) Store16(&bytes[2 * i], ToStoredUnit(text[i]));
    Db_Retry(file, [&] {
        std::size_t done = 0;
        const StgResult result = stream->WriteAt(0, bytes.data(), bytes.size(), done);
        if (result != S_OK || done < bytes.size()) return result == S_OK ? STG_E_WRITEFAULT : result;
        // Cuts off what is left of a longer old text. Going from 100 characters to 40 leaves 80
        // bytes; without this, reading by the stream's size would bring back the old end.
        return stream->SetSize(bytes.size());
    });
    Cache_MarkChanged(file);
}

std::u16string Note_Get(const FamilyFile& file, RecordRef record) {
    const RecordNo note = Rec_GetAttch(file, record, AttchNotePosition);
    return note ? Note_ReadText(file, Attch_GetObj(file, note)) : std::u16string();
}

void Note_Set(FamilyFile& file, RecordRef record, std::u16string_view text) {
    // Checked here as well as in Note_WriteText, since the attachment is made or deleted before
    // that is reached.
    if (file.IsReadOnly()) return;
    RecordNo note = Rec_GetAttchCount(file, record) ? Rec_GetAttch(file, record, AttchNotePosition) : 0;
    if (text.empty()) {
        if (!note) return;
        Attch_Delete(file, note);
        // The record must let go of the number too, or it would still point to the deleted
        // attachment.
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
    // An existing note keeps its object and just gets new text. A new id is stored in the
    // attachment first; Note_WriteText then creates the stream for it.
    if (!id) Attch_SetObj(file, note, id = ObjStore_NewFileId(file, ObjKind::Stream));
    Note_WriteText(file, id, text);
}

ReadableNote Note_GetReadable(const FamilyFile& file, RecordRef record) {
    const RecordNo note = Rec_GetAttch(file, record, AttchNotePosition);
    return note ? Note_Salvage(file, Attch_GetObj(file, note)) : ReadableNote();
}

RecordRef Note_GetOwner(const FamilyFile& file, RecordNo attachment) {
    // The marriage is asked first, and a number there decides; Note_Set fills in one of the two
    // owners.
    const RecordNo marriage = Attch_GetMrgOwner(file, attachment);
    return marriage ? MrgRef(marriage) : IndRef(Attch_GetIndOwner(file, attachment));
}

void Note_TellGaps(const FamilyFile& file, const std::vector<RecordRef>& owners) {
    constexpr std::size_t most = 30;
    std::vector<RecordNo> people;  // each once, whatever is missing of them
    for (const RecordRef& owner : owners) {
        // A marriage is reported under the name of its spouse 0. The list keeps the order of
        // `owners`; with 31 people the message has 30 names and then ", ...".
        const RecordNo person = owner.marriage ? Rec_GetSpouse(file, 0, owner.number) : owner.number;
        if (person && std::ranges::find(people, person) == people.end()) people.push_back(person);
    }
    if (owners.empty()) return;
    std::u16string names;
    for (std::size_t i = 0; i < std::min(people.size(), most); ++i)
        names += (i ? u", " : u"") + Rec_IndName(file, people[i], NameFull);
    if (people.size() > most) names += u", ...";
    Message_Show(Text_Format(String_Load(Text::Gaps), {names}), MessageOk | MessageWarning, AnswerOk);
}
