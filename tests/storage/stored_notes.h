/*
 * Gives any fixture with an open `file` notes to work with, each a stream in the file's storage
 * whose name is made from the note's id.
 */
#pragma once
// Notes as stored objects, for fixtures with an open file.

#include "storage/family_file.h"
#include "storage/objects/object_store.h"

template <class Fixture>
struct WithNotes : Fixture {
    FILEID NewNote(const std::string& text) {
        // The base depends on the template parameter, so its members are found only through
        // `this->`.
        const FILEID id = ObjStore_NewFileId(*this->file, ObjKind::Stream);
        WriteNote(id, text);
        return id;
    }
    void WriteNote(FILEID id, const std::string& text) {
        ObjStore_JournalObject(*this->file, id);
        std::unique_ptr<CompoundStream> stream;
        ASSERT_EQ(this->file->storage->OpenStream(ObjStore_StreamName(id), stream), S_OK);
        std::size_t done = 0;
        // Emptied first, or a shorter text would keep the end of a longer one.
        stream->SetSize(0);
        stream->WriteAt(0, text.data(), text.size(), done);
    }
    // "none" when there is no stream.
    std::string ReadNote(FILEID id) const {
        std::unique_ptr<CompoundStream> stream;
        if (!id || this->file->storage->OpenStream(ObjStore_StreamName(id), stream) != S_OK) return "none";
        std::string text(stream->Size(), '\0');
        std::size_t done = 0;
        stream->ReadAt(0, text.data(), text.size(), done);
        return text;
    }
};
