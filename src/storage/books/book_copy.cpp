// Copies of items within a file, and of all books into another one.

#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "storage/books/book_care.h"
#include "storage/books/book_numbering.h"
#include "storage/books/book_objects.h"
#include "storage/books/book_record.h"
#include "storage/objects/attachment.h"
#include "storage/objects/object_store.h"
#include "storage/styles/placed_items.h"

namespace {

constexpr int first_with_moved_boxes = 32;  // format

// Older versions of the program don't know every kind.
bool IsKnownTo(int version, BookItemKind kind) {
    // With version 31, vertical trees and placeholders are taken and maps are left out; with 30
    // all three are. Other kinds need version 0, so they pass.
    return version >= (kind == BookMap ? 32 : kind == BookVerticalTree || kind == BookPlaceholder ? 31 : 0);
}

// "Ancestors", "Ancestors (2)", ...
template <class IsFree>
std::u16string FreeTitle(const std::u16string& title, IsFree is_free) {
    // The title is tried as it is first, and numbers start at 2. The loop ends only when is_free
    // accepts one.
    std::u16string tried = title;
    for (long long n = 2; !is_free(tried); ++n) {
        const std::u16string number = Text_Format(u" (%d)", {n});
        // Cuts the title, not the number, so that both fit into BookMaxTitle: " (2)" leaves room
        // for BookMaxTitle - 4 characters.
        tried = title.substr(0, BookMaxTitle - number.size()) + number;
    }
    return tried;
}

// Gives the copied item a note of its own, with its own copy of the text object, so that the two
// items don't share one. Without a note the result is 0.
RecordNo CopyNote(const FamilyFile& source, RecordNo note, FamilyFile& target) {
    if (!note) return 0;
    const RecordNo copy = Attch_Create(target, 0);
    Attch_SetType(target, copy, AttchNote);
    Attch_SetObj(target, copy, ObjStore_CopyObject(source, Attch_GetObj(source, note), target, false));
    return copy;
}

// The copy names the same pictures, and in another file the same people by their numbers there.
BookItem CopyItem(const FamilyFile& source, const BookItem& item, FamilyFile& target, RecordNo book,
                  std::uint16_t before, const PeopleMap& map) {
    // The item must exist before anything can be set in it. When the list takes no more, the error
    // ends the copying here.
    const BookItem copy = Book_InsertItem(target, book, Book_GetItemKind(source, item), before);
    if (!copy) Error(ErrorListFull);
    const RecordNo style = Style_CopyToFile(source, Book_GetItemStyle(source, item), target, map);
    Book_SetItemStyle(target, copy, style);
    // The copied style only tells that there is a note. The note itself is read from the source
    // item, and the number of its copy replaces the one in the style.
    if (Style_GetValue(target, style, Opt::ItemNote))
        Style_SetValue(target, style, Opt::ItemNote,
                       CopyNote(source, Book_GetItemNote(source, item), target));
    Book_SetItemTitle(target, copy, Book_GetItemTitle(source, item));
    Book_SetItemPerson(target, copy, Book_MapPerson(Book_GetItemPerson(source, item), map));
    Book_SetItemDepth(target, copy, Book_GetItemDepth(source, item));
    Book_SetItemPageCount(target, copy, Book_GetItemPageCount(source, item));
    return copy;
}

// Carries one run from source to target. It keeps references to both files and to `copied`, so
// these must outlive it.
class BookCopier {
  public:
    BookCopier(const FamilyFile& source, FamilyFile& target, const CopiedPeople& copied)
        : source_(source), target_(target), copied_(copied), people_{copied.individuals, copied.marriages} {}

    void CopySavedViews() {
        const RecordNo to = Book_GetSavedViews(target_);
        for (const BookItem& item : KnownItems(Book_GetSavedViews(source_))) {
            // The title is chosen before the item is copied: afterwards the copy would itself hold
            // the title and always be given a number. Views copied earlier in the loop count as
            // taken too.
            const std::u16string title = FreeTitle(
                Book_GetItemTitle(source_, item),
                [&](const std::u16string& tried) { return Book_IsItemTitleFree(target_, to, tried); });
            Book_SetItemTitle(target_, Copy(item, to), title);
        }
    }

    RecordNo CopyBook(RecordNo book) {
        const auto is_free = [&](const std::u16string& tried) { return !Book_FindByTitle(target_, tried); };
        const RecordNo copy = Book_New(target_, FreeTitle(Book_GetTitle(source_, book), is_free));
        Book_SetAuthor(target_, copy, Book_GetAuthor(source_, book));
        // The style field isn't among these, since it holds a record number of the source file.
        // The front matter fields are missing because Book_RenumberAll works them out below.
        for (const BookField field :
             {BookCreatedAt, BookEditedAt, BookStartPageAt, BookOptionsAt, BookMoreOptionsAt})
            Book_SetField(target_, copy, field, Book_GetField(source_, book, field));
        if (const RecordNo style =
                Style_CopyToFile(source_, Book_GetStyle(source_, book), target_, people_)) {
            // The new book already has a style. It is freed while the field still names it; when
            // there is nothing to copy, the book keeps it.
            Style_Free(target_, Book_GetStyle(target_, copy));
            Book_SetField(target_, copy, BookStyleAt, style);
        }
        // Each item's style names the style of its book. This has to wait until the book's style
        // is settled above.
        for (const BookItem& item : KnownItems(book))
            Style_SetValue(target_, Book_GetItemStyle(target_, Copy(item, copy)), Opt::BookStyle,
                           Book_GetStyle(target_, copy));
        // Only now are all items in place. Kinds that were left out also change the positions and
        // page numbers of those behind them.
        Book_RenumberAll(target_, copy);
        return copy;
    }

  private:
    std::vector<BookItem> KnownItems(RecordNo book) const {
        std::vector<BookItem> items;
        for (const BookEntry& entry : Book_GetEntries(source_, book))
            if (IsKnownTo(copied_.version, entry.kind)) items.push_back(entry.item);
        return items;
    }

    BookItem Copy(const BookItem& item, RecordNo to) {
        const BookItem copy = CopyItem(source_, item, target_, to, NoSlot, people_);
        // Reads the list from the copy's style, so it must follow CopyItem.
        MapPictures(copy);
        if (copied_.version < first_with_moved_boxes)
            BoxDelta_Clear(target_, Book_GetItemStyle(target_, copy));
        return copy;
    }

    // Entries keep their places, by which the text names them.
    void MapPictures(const BookItem& copy) {
        std::vector<BookObjEntry> list = Book_ReadObjectList(target_, copy);
        for (BookObjEntry& entry : list) {
            // The list still has the source's numbers, so the source is asked whether the picture
            // is the one that was placed. Only then is the number translated; a result of 0 clears
            // the entry.
            entry.attachment = BookObj_IsValid(source_, entry) ? copied_.attachments(entry.attachment) : 0;
            entry.object = entry.attachment ? Attch_GetObj(target_, entry.attachment) : 0;
        }
        Book_WriteObjectList(target_, copy, list);
    }

    const FamilyFile& source_;
    FamilyFile& target_;
    const CopiedPeople& copied_;
    const PeopleMap people_;
};

}  // namespace

// The empty map leaves the people as they are. Picture lists need no mapping either, as
// attachments keep their numbers within one file.
BookItem Book_CopyItem(FamilyFile& file, const BookItem& item, RecordNo to, std::uint16_t before) {
    return CopyItem(file, item, file, to, before, {});
}

void Book_CopyAll(const FamilyFile& source, FamilyFile& target, const CopiedPeople& copied) {
    if (!Book_GetSavedViews(target)) return;
    BookCopier copier(source, target, copied);
    copier.CopySavedViews();
    const RecordNo current = Style_GetValue(source, Style_GetPermanent(source, PermBooks), Opt::CurrentBook);
    // Starts at 1 because the saved views have been copied by their own pass.
    for (std::size_t i = 1, count = Book_Count(source); i < count; ++i) {
        const RecordNo book = Book_GetAt(source, i), copy = copier.CopyBook(book);
        // The setting holds a record number, so the copy's number is stored, not the source's. A
        // target that is being appended to keeps its own current book.
        if (book == current && !copied.appending)
            Style_SetValue(target, Style_GetPermanent(target, PermBooks), Opt::CurrentBook, copy);
    }
}
