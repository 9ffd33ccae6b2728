#pragma once
// The streams in the storage of a picture or object (docs/family-file.md).
//
// A storage is written once and never changed: a change is a new storage under a new id. So undo needs to
// know nothing about them. Reading creates nothing and raises nothing; what is missing or unreadable is none.

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "storage/family_file.h"

enum class ObjPart { Image, Edit, AttchData, Content, Name, SiteData, Thumbnail, Preview };

inline constexpr int ThumbnailPixels = 96, PreviewPixels = 512;  // their longer sides, at most
inline constexpr std::size_t ObjMostBytes = std::size_t{1} << 30;

// The bytes of a file, which may be very many.
using SharedBytes = std::shared_ptr<const std::string>;
inline SharedBytes Obj_Share(std::string bytes) {
    return std::make_shared<const std::string>(std::move(bytes));
}
using ObjParts = std::map<ObjPart, SharedBytes>;

std::optional<std::string> Ole_ReadStream(const FamilyFile& file, FILEID id, ObjPart part,
                                          std::size_t most = ObjMostBytes);
std::optional<std::uint64_t> Ole_StreamSize(const FamilyFile& file, FILEID id, ObjPart part);
// The whole storage as a container file of its own: all that can be done with an object of a foreign kind.
bool Ole_ExportStorage(const FamilyFile& file, FILEID id, const std::string& path);

// Both belong to the pending action, and raise what the disk has against it. Large parts show the progress
// box.
FILEID Ole_CreateStorage(FamilyFile& file, const ObjParts& parts);
void Ole_WriteStream(FamilyFile& file, FILEID new_id, ObjPart part, std::string_view bytes);
