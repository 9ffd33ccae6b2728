/*
 * Reads and writes the list of pictures in a text item, kept as bytes in the item's style, and
 * keeps its entries pointing at the right pictures. An entry names an attachment and the object
 * that this showed when it was placed; it counts as valid only while the two still belong
 * together. Changes go through one path: read the list, alter entries in place, write it back.
 * Entries are never removed on the way, because the text refers to them by position.
 */
#include "storage/books/book_objects.h"

#include <algorithm>

#include "storage/objects/attachment.h"

namespace {

constexpr std::size_t head_size = 4, entry_size = 32;
// Offsets within an entry. The object's number takes 48 bits, split into a low part of 32 and a
// high part of 16.
enum {
    object_low_at = 0,
    object_high_at = 4,  // 16 bits, like the flags
    flags_at = 6,
    owner_at = 8,
    attachment_at = 12,
    left_at = 16,
    top_at = 20,
    right_at = 24,
    bottom_at = 28
};
constexpr std::uint16_t caption_bit = 1;

// The subtraction is unsigned, so a right edge left of the left one wraps to a huge number and is
// cut to the limit. 100 and 50 give 240000, which is 100 inches, and never a negative length.
int Length(const std::uint8_t* entry, int from, int to) {
    constexpr std::uint32_t longest = 100 * 2400;
    return static_cast<int>(std::min(Load32(entry + to) - Load32(entry + from), longest));
}

RecordNo OwnerOf(const FamilyFile& file, const BookObjEntry& entry) {
    if (!BookObj_IsValid(file, entry)) return 0;
    const RecordNo individual = Attch_GetIndOwner(file, entry.attachment);
    return individual ? individual : Attch_GetMrgOwner(file, entry.attachment);
}

void Repoint(FamilyFile& file, RecordNo from, RecordNo to, FILEID object) {
    // Starts at 1, so the list at place 0 isn't searched.
    for (std::size_t i = 1, count = Book_Count(file); i < count; ++i) {
        for (const BookEntry& text : Book_GetEntries(file, Book_GetAt(file, i))) {
            if (!Style_GetValue(file, text.style, Opt::ItemObjects)) continue;
            std::vector<BookObjEntry> list = Book_ReadObjectList(file, text.item);
            for (BookObjEntry& entry : list) {
                // An entry that was already invalid stays so, even if its number matches: the
                // record may hold another picture by now.
                if (entry.attachment != from || !BookObj_IsValid(file, entry)) continue;
                entry.attachment = to;
                entry.object = object;
            }
            Book_WriteObjectList(file, text.item, list);
        }
    }
}

}  // namespace

std::vector<BookObjEntry> Book_ReadObjectList(const FamilyFile& file, const BookItem& item) {
    const Bytes bytes = Style_GetBytes(file, Book_GetItemStyle(file, item), Opt::ItemObjects);
    if (bytes.size() < head_size) return {};
    // The stored count is believed only as far as the bytes reach. A count of 5 in 68 bytes gives
    // (68 - 4) / 32 = 2 entries.
    std::vector<BookObjEntry> list(
        std::min<std::size_t>(Load32(&bytes[0]), (bytes.size() - head_size) / entry_size));
    for (std::size_t i = 0; i < list.size(); ++i) {
        const std::uint8_t* at = &bytes[head_size + i * entry_size];
        list[i] = {Load32(at + attachment_at),
                   FILEID{Load16(at + object_high_at)} << 32 | Load32(at + object_low_at),
                   (Load16(at + flags_at) & caption_bit) != 0, Length(at, left_at, right_at),
                   Length(at, top_at, bottom_at)};
    }
    return list;
}

void Book_WriteObjectList(FamilyFile& file, const BookItem& item, const std::vector<BookObjEntry>& list) {
    // An empty list is stored as no bytes at all, without a count of 0.
    Bytes bytes(list.empty() ? 0 : head_size + list.size() * entry_size);
    if (!list.empty()) Store32(&bytes[0], static_cast<std::uint32_t>(list.size()));
    for (std::size_t i = 0; i < list.size(); ++i) {
        const BookObjEntry& entry = list[i];
        std::uint8_t* at = &bytes[head_size + i * entry_size];
        Store32(at + object_low_at, static_cast<std::uint32_t>(entry.object));
        Store16(at + object_high_at, static_cast<std::uint16_t>(entry.object >> 32));
        Store16(at + flags_at, entry.caption ? caption_bit : 0);
        // The owner is looked up anew with each write, and an invalid entry gets 0. Reading
        // ignores this field.
        Store32(at + owner_at, OwnerOf(file, entry));
        Store32(at + attachment_at, entry.attachment);
        // Left and top stay 0, so the right and bottom edges are the width and height, and reading
        // gives the same sizes back.
        Store32(at + right_at, static_cast<std::uint32_t>(entry.width));
        Store32(at + bottom_at, static_cast<std::uint32_t>(entry.height));
    }
    const RecordNo style = Book_GetItemStyle(file, item);
    if (bytes != Style_GetBytes(file, style, Opt::ItemObjects))
        Style_SetBytes(file, style, Opt::ItemObjects, bytes);
}

std::set<std::u16string> Book_ListTextsWith(const FamilyFile& file,
                                            const std::function<bool(RecordNo attachment)>& wanted) {
    std::set<std::u16string> titles;
    for (std::size_t i = 1, count = Book_Count(file); i < count; ++i)
        for (const BookEntry& text : Book_GetEntries(file, Book_GetAt(file, i)))
            if (std::ranges::any_of(Book_ReadObjectList(file, text.item), [&](const BookObjEntry& entry) {
                    return BookObj_IsValid(file, entry) && wanted(entry.attachment);
                }))
                titles.insert(Book_GetItemTitle(file, text.item));
    return titles;
}

// The number is compared with the record count before the record is touched. Comparing the object
// notices a picture that was replaced under the same number.
bool BookObj_IsValid(const FamilyFile& file, const BookObjEntry& entry) {
    return entry.attachment && entry.attachment < Aux_GetCount(file) &&
           Attch_IsAttch(file, entry.attachment) && Attch_GetObj(file, entry.attachment) == entry.object;
}

// `to` must already have its object, and `from` must still be intact, or its entries no longer
// count as valid and are passed over.
void Book_FollowPicture(FamilyFile& file, RecordNo from, RecordNo to) {
    Repoint(file, from, to, Attch_GetObj(file, to));
}

// Entries are matched by the attachment's present object. Once the attachment had the new one,
// none of the old entries would be found.
void Book_FollowObject(FamilyFile& file, RecordNo attachment, FILEID object) {
    Repoint(file, attachment, attachment, object);
}
