/*
 * Reads and writes the parts of a stored picture or object, each a named stream inside a storage
 * that is found by its id. Reading goes through OpenStorage and OpenStream, where a missing file,
 * id, storage or stream ends as a null pointer. Ole_CreateStorage takes a new id, creates the
 * storage and hands each part to Ole_WriteStream, which writes block by block under Db_Retry.
 */
#include "pictures/store/object_streams.h"

#include "platform/base/progress.h"
#include "platform/base/resources/texts.h"
#include "storage/file/streams.h"
#include "storage/objects/object_store.h"
#include "texts/labels.h"
#include "texts/pictures.h"

namespace {

constexpr std::size_t kBlock = 4 << 20;

std::u16string NameOf(ObjPart part) {
    switch (part) {
        case ObjPart::Image: return u"\3IMAGE.DB";
        case ObjPart::Edit: return u"EDIT";
        case ObjPart::AttchData: return ToUtf16(Label(Name::AttachmentStream));
        case ObjPart::Content: return u"CONTENT";
        case ObjPart::Name: return u"NAME";
        case ObjPart::SiteData: return ToUtf16(Label(Name::SiteData));
        case ObjPart::Thumbnail: return u"\3THUMBNAIL.DB";
        case ObjPart::Preview: return u"PREVIEW";
    }
    return {};
}

std::unique_ptr<CompoundStorage> OpenStorage(const FamilyFile& file, FILEID id) {
    std::unique_ptr<CompoundStorage> storage;
    if (file.storage && id) file.storage->OpenStorage(ObjStore_StreamName(id), storage);
    return storage;
}

std::unique_ptr<CompoundStream> OpenStream(const FamilyFile& file, FILEID id, ObjPart part) {
    std::unique_ptr<CompoundStream> stream;
    if (const auto storage = OpenStorage(file, id)) storage->OpenStream(NameOf(part), stream);
    return stream;
}

}  // namespace

// `most` works in two ways. At ObjMostBytes or more it is a limit, and a longer stream gives none.
// Below that it asks for a head: a stream of 5000 bytes read with 1000 gives its first 1000. A
// short read counts as a failure.
std::optional<std::string> Ole_ReadStream(const FamilyFile& file, FILEID id, ObjPart part, std::size_t most) {
    const auto stream = OpenStream(file, id, part);
    if (!stream || (most >= ObjMostBytes && stream->Size() > most)) return std::nullopt;
    std::string bytes(std::min<std::uint64_t>(stream->Size(), most), '\0');
    std::size_t done = 0;
    if (stream->ReadAt(0, bytes.data(), bytes.size(), done) != S_OK || done < bytes.size())
        return std::nullopt;
    return bytes;
}

std::optional<std::uint64_t> Ole_StreamSize(const FamilyFile& file, FILEID id, ObjPart part) {
    const auto stream = OpenStream(file, id, part);
    return stream ? std::optional(stream->Size()) : std::nullopt;
}

bool Ole_ExportStorage(const FamilyFile& file, FILEID id, const std::string& path) {
    const auto from = OpenStorage(file, id);
    std::unique_ptr<CompoundStorage> to;
    return from && StgCreateDocfile(path, StgReadWrite | StgCreate, to) == S_OK &&
           to->SetClass(from->GetClass()) == S_OK && from->CopyTo(*to) == S_OK && to->Commit() == S_OK;
}

FILEID Ole_CreateStorage(FamilyFile& file, const ObjParts& parts) {
    const FILEID id = ObjStore_NewFileId(file, ObjKind::Storage);
    {
        // The inner block closes this handle before Ole_WriteStream opens the same storage again
        // by its id.
        std::unique_ptr<CompoundStorage> storage;
        Db_Retry(file, [&] { return file.storage->CreateStorage(ObjStore_StreamName(id), true, storage); });
    }
    for (const auto& [part, bytes] : parts) Ole_WriteStream(file, id, part, *bytes);
    return id;
}

void Ole_WriteStream(FamilyFile& file, FILEID new_id, ObjPart part, std::string_view bytes) {
    std::unique_ptr<CompoundStream> stream;
    // A storage that can't be opened counts as a write fault, so that Db_Retry sees a failure
    // instead of a null `stream`.
    Db_Retry(file, [&] {
        const auto storage = OpenStorage(file, new_id);
        return storage ? storage->CreateStream(NameOf(part), true, stream) : STG_E_WRITEFAULT;
    });
    std::optional<WaitBoxScope> box;
    if (bytes.size() > kBlock) box.emplace(Text::Storing);
    // 10 MiB go out as 4, 4 and 2. Each block has its own retry and a fixed place, so a repeated
    // one overwrites only itself. Empty bytes leave an empty stream.
    for (std::size_t at = 0; at < bytes.size(); at += kBlock) {
        const std::string_view block = bytes.substr(at, kBlock);
        Db_Retry(file, [&] {
            std::size_t done = 0;
            // A write that reports success but stored too little is made a failure, or the gap
            // would go unnoticed.
            const StgResult result = stream->WriteAt(at, block.data(), block.size(), done);
            return result == S_OK && done < block.size() ? STG_E_WRITEFAULT : result;
        });
        if (box) WaitBox(static_cast<long long>(at), static_cast<long long>(bytes.size()));
    }
}
