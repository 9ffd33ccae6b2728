/*
 * Decides whether two stored objects are equal by walking their storages side by side. Elements
 * are paired in the order listed and must agree in name and kind. Nested storages are compared the
 * same way, streams by size and then by bytes. A failed open or read counts as a difference, so no
 * error is raised for it here.
 */
#include "storage/objects/object_compare.h"

#include <algorithm>

#include "platform/base/resources/texts.h"
#include "storage/objects/object_store.h"
#include "texts/labels.h"

namespace {

constexpr int kStorage = 1, kDeepest = 16;
bool SameStream(CompoundStorage& a, CompoundStorage& b, const CompoundElement& element) {
    std::unique_ptr<CompoundStream> of_a, of_b;
    if (a.OpenStream(element.name, of_a) != S_OK || b.OpenStream(element.name, of_b) != S_OK) return false;
    // Read in blocks, so that a big picture needn't fit in memory twice: 150000 bytes go as 65536,
    // 65536 and 18928. The caller has already found both sizes equal, so the one size serves for
    // both.
    constexpr std::uint64_t block = 65536;
    for (std::uint64_t at = 0; at < element.size; at += block) {
        Bytes one(std::min(block, element.size - at)), other(one.size());
        std::size_t done = 0;
        if (of_a->ReadAt(at, one.data(), one.size(), done) != S_OK ||
            of_b->ReadAt(at, other.data(), other.size(), done) != S_OK || one != other)
            return false;
    }
    return true;
}

bool SameStorage(CompoundStorage& in_a, std::u16string_view name_a, CompoundStorage& in_b,
                 std::u16string_view name_b, int depth) {
    std::unique_ptr<CompoundStorage> a, b;
    // Depth starts at 0, so 17 levels are opened at most; anything nested deeper counts as
    // different.
    if (depth > kDeepest || in_a.OpenStorage(name_a, a) != S_OK || in_b.OpenStorage(name_b, b) != S_OK)
        return false;
    return std::ranges::equal(a->Elements(), b->Elements(),
                              [&](const CompoundElement& one, const CompoundElement& other) {
                                  if (one.name != other.name || one.kind != other.kind) return false;
                                  if (one.kind == kStorage)
                                      return SameStorage(*a, one.name, *b, one.name, depth + 1);
                                  // It tells where a picture came from, and names the storage that it
                                  // lies in: no two are alike.
                                  return one.name == ToUtf16(Label(Name::AttachmentStream)) ||
                                         (one.size == other.size && SameStream(*a, *b, one));
                              });
}

}  // namespace

bool ObjStore_SameContent(const FamilyFile& file, FILEID a, FILEID b) {
    // Two zeros are the same; a zero and an id are not.
    if (a == b || !a || !b) return a == b;
    if (const auto drop = ObjStore_GetHooks().drop) drop(file, a), drop(file, b);  // whoever holds them open
    return SameStorage(*file.storage, ObjStore_StreamName(a), *file.storage, ObjStore_StreamName(b), 0);
}
