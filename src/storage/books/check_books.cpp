// The books' part in the check of a file, and what is seen to whenever one is opened.

#include <ranges>
#include <set>

#include "platform/base/errors/error.h"
#include "storage/books/book_care.h"
#include "storage/books/book_record.h"
#include "storage/records/ind_record.h"
#include "storage/styles/placed_items.h"
#include "storage/styles/style_defaults.h"

namespace {

const std::u16string kStyleName = u", Book view";

// Ancestor and descendant trees of all books; within a book from the last to the first.
std::vector<BookEntry> Trees(const FamilyFile& file) {
    std::vector<BookEntry> trees;
    for (std::size_t i = 0, count = Book_Count(file); i < count; ++i) {
        const std::vector<BookEntry> entries = Book_GetEntries(file, Book_GetAt(file, i));
        // The reverse order decides who keeps a shared chain in Book_CheckDeltaChains: if the
        // second and the fifth item of a book name the same one, the fifth comes first and has the
        // claim.
        for (const BookEntry& entry : entries | std::views::reverse)
            if (entry.kind == BookAncestorTree || entry.kind == BookDescendantTree) trees.push_back(entry);
    }
    return trees;
}

// True when the line is sound. The number is compared with the table before its owner is read, so
// a number past the end is never looked up; it counts as the book's and is left to Chain_Check.
bool BookCheck_Line(CheckContext& context, RecordNo book, RecordNo line) {
    // Like the book's own record, its texts may name no owner.
    const bool ownerless = line < Aux_GetCount(context.file) && (!line || !Aux_GetOwner(context.file, line));
    if (const CheckScope owner(context, ownerless ? CheckSubject::File : CheckSubject::Book,
                               ownerless ? 0 : book);
        Chain_Check(context, line, FIELDCODE_NONE, 20530))
        return true;
    // The scope opened in the condition has ended here, so this message is logged under the
    // subject of the caller.
    Check_LogError(context, 20521, u"Book Line %lu corrupt", {Check_Number(line)});
    return false;
}

// An item without a style gets its kind's when it is shown.
void DropStyle(FamilyFile& file, const BookEntry& entry) {
    // Clearing the item isn't enough: a permanent slot may have been lent to this same style, with
    // its usual one parked meanwhile. Then the parked style goes back and the loan is ended, or
    // the slot would still lead to the damaged style. Nothing is freed.
    Book_SetItemStyle(file, entry.item, 0);
    const LentSlot lent = Style_GetLentSlot(file);
    if (!lent.parked || Style_GetPermanent(file, lent.number) != entry.style) return;
    Style_SetPermanent(file, lent.number, lent.parked);
    Style_SetLentSlot(file, {});
}

void CheckItem(CheckContext& context, const BookEntry& entry) {
    const FamilyFile& file = context.file;
    const auto about = [&](std::uint64_t what) {
        return std::vector{Check_Number(entry.item.book), Check_Number(entry.item.slot), Check_Number(what)};
    };
    const std::u16string place = Text_Format(u" in Book: %lu, Item: %lu, type: %lu", about(entry.kind));
    // The note's number is read from the style, so it is checked only if the style passed or there
    // is none. In this whole check context.fix is the file to repair, and null when errors are
    // only to be reported.
    if (entry.style && !Style_Check(context, entry.style, kStyleName, place)) {
        if (context.fix) DropStyle(*context.fix, entry);
    } else if (!Aux_CheckRef(context, Style_GetValue(file, entry.style, Opt::ItemNote), AUX_ATTCH, 20560)) {
        if (context.fix) Style_SetValue(*context.fix, entry.style, Opt::ItemNote, 0);
    }
    // An unknown kind is reported and left as it is, like the depth and the person below.
    if (entry.kind > BookLastKind)
        Check_LogError(context, 20541, u"Illegal BOOKITEMTYPE Book: %lu, Item: %lu, type: %lu",
                       about(entry.kind));
    // The line is checked before context.fix is asked. The other way round, a run without repair
    // would skip the check and report nothing.
    if (!BookCheck_Line(context, entry.item.book, Book_GetItemTitleLine(file, entry.item)) && context.fix)
        Book_ForgetItemTitle(*context.fix, entry.item);
    // Chapters have one level below them: 0 and 1 pass, 2 is reported.
    if (entry.depth > 1)
        Check_LogError(context, 20551, u"Illegal depth Book: %lu, Item: %lu, Depth: %lu", about(entry.depth));
    // A number equal to the table size still passes, and so does 0, which means that the person
    // was deleted.
    if (const RecordNo person = Book_GetItemPerson(file, entry.item).individual;
        person > Ind_GetTableSize(file))
        Check_LogError(context, 20551, u"Illegal Book IND: %lu, Item: %lu, IND: %lu", about(person));
}

void BookCheck_Book(CheckContext& context, RecordNo book) {
    const FamilyFile& file = context.file;
    // A book may be without a style; only one that fails the check is replaced, and the damaged
    // one isn't freed.
    if (const RecordNo style = Book_GetStyle(file, book);
        style && !Style_Check(context, style, kStyleName) && context.fix)
        Book_ResetStyle(*context.fix, book);
    // The saved views are exempt from the rule that numbering starts at 1 or later.
    if (book != Book_GetSavedViews(file) && Book_GetStartPage(file, book) == 0) {
        Check_LogError(context, 20511, u"Book %lu with illegal starting page: %lu", {Check_Number(book), 0});
        if (context.fix) Book_SetStartPage(*context.fix, book, 1);
    }
    for (const BookField line : {BookTitleAt, BookAuthorAt})
        if (!BookCheck_Line(context, book, Book_GetField(file, book, line)) && context.fix)
            Book_SetField(*context.fix, book, line, 0);
    for (const BookEntry& entry : Book_GetEntries(file, book)) CheckItem(context, entry);
}

}  // namespace

void BookCheck_Run(CheckContext& context) {
    std::size_t count = 0;
    // Without a count there is nothing to walk through, so a failure here ends the pass.
    if (!Check_Subject(context, CheckSubject::File, 0, [&] { count = Book_Count(context.file); })) return;
    if (count == 0) Check_LogError(context, 20501, u"Books not initialized, no Saved View Book");
    // Book_GetAt raises errors of its own, so it is called inside the subject of its book and not
    // before it.
    for (std::size_t i = 0; i < count; ++i)
        Check_Subject(context, CheckSubject::File, 0,
                      [&] { BookCheck_Book(context, Book_GetAt(context.file, i)); });
}

// Nothing here tells whether a style was split before; the version test in OnOpen is what keeps
// newer files out.
void Book_ConvertItemOptions(FamilyFile& file) {
    for (const BookEntry& tree : Trees(file)) Style_SplitBoxSettings(file, tree.style);
}

// With all set, every tree loses its moved boxes and placed pictures. Otherwise a chain stays only
// with the first tree that names it, and only if it can be read and passes its check.
void Book_CheckDeltaChains(FamilyFile& file, bool all) {
    std::set<RecordNo> seen;
    for (const BookEntry& tree : Trees(file)) {
        for (const StyleKey key : {Opt::MovedBoxes, Opt::PlacedPictures}) {
            const RecordNo chain = Style_GetValue(file, tree.style, key);
            if (!chain) continue;
            bool sound = false;
            // One set serves both keys, so a chain named once for boxes and once for pictures
            // counts as shared, too. The number goes in before the check, so a later tree can't
            // claim a chain that failed.
            if (!all && seen.insert(chain).second)
                Error_Try([&] {
                    // If reading the bytes raises an error, sound keeps its false and the chain is
                    // dropped like one that failed.
                    sound = BoxDelta_CheckChain(Style_GetBytes(file, tree.style, key),
                                                key == Opt::PlacedPictures);
                });
            if (!sound)
                Style_SetValue(file, tree.style, key, 0);  // whose chain it is, nobody knows: it stays
        }
    }
}
