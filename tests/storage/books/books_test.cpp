// Books, and the hidden one that holds the saved views.

#include "storage/books/books.h"

#include "platform/base/resources/texts.h"
#include "storage/books/book_care.h"
#include "storage/books/book_numbering.h"
#include "storage/books/book_objects.h"
#include "storage/family_test.h"
#include "storage/objects/attachment.h"
#include "storage/objects/object_store.h"
#include "storage/records/ind_record.h"

namespace {

struct BooksTest : FamilyTest {
    // Adds a view to the saved ones. The permanent style is copied into a record of the item's
    // own, so a test can change one item's values without touching the template or another item.
    BookItem Save(std::u16string_view title) {
        const BookItem item = Book_InsertItem(*file, views, BookKind_FromView(53, PermTimeline));
        Book_SetItemStyle(*file, item,
                          Style_CopyToFile(*file, Style_GetPermanent(*file, PermTimeline), *file));
        Book_SetItemTitle(*file, item, title);
        return item;
    }
    // Joins the titles in the order of the book, each with a semicolon after it, so one comparison
    // covers order, number and text.
    std::string Titles() {
        std::string all;
        for (const BookItem& item : Book_GetItems(*file, views))
            all += ToUtf8(Book_GetItemTitle(*file, item)) + ";";
        return all;
    }
    const RecordNo views = Book_GetSavedViews(*file);
};

TEST_F(BooksTest, SavedViewsStayWithTheFile) {
    ASSERT_NE(views, 0u);
    const BookItem first = Save(u"Eerste"), second = Save(u"Ålesund 1900");
    const BookPeople people{Ind_TakeRecord(*file), Aux_Alloc(*file, AUX_MRG, 0)};
    Book_SetItemPerson(*file, second, people);
    Style_SetValue(*file, Book_GetItemStyle(*file, second), Opt::Zoom, 150);
    // The copy is made after the person and the zoom of 150 were set, and gets its own title and a
    // zoom of 50 afterwards. That the original still has 150 after reopening shows that the two
    // don't share a style.
    const BookItem copy = Book_CopyItem(*file, second, views);
    Book_DeleteItem(*file, first);
    Book_SetItemTitle(*file, copy, u"Copy");
    Style_SetValue(*file, Book_GetItemStyle(*file, copy), Opt::Zoom, 50);
    Reopen();
    // The hidden book of saved views counts as a book, so a family without any other has one.
    EXPECT_EQ(Book_Count(*file), 1u);
    EXPECT_EQ(Titles(), "Ålesund 1900;Copy;");
    EXPECT_EQ(Book_GetItemPerson(*file, copy), people);
    EXPECT_EQ(Style_GetValue(*file, Book_GetItemStyle(*file, second), Opt::Zoom), 150u);
    // The items were obtained before Reopen and still serve as handles after it; the deleted one
    // isn't taken for one of the two that are left.
    EXPECT_FALSE(Book_HasItem(*file, first));
    EXPECT_TRUE(Book_HasItem(*file, second));

    // Deleting and adding belong to one action, so a single toggle brings back the old view and
    // takes the new one away.
    Undo_BeginAction(*file, 63);
    Book_DeleteItem(*file, second);
    Save(u"New");
    Undo_Toggle(*file);
    EXPECT_EQ(Titles(), "Ålesund 1900;Copy;");
    damaged = true;  // the file hasn't these people
}

TEST_F(BooksTest, DamagedBooksKeepNobodyFromHisFamily) {
    Save(u"Lost");
    // Five bytes take the place of the chain whose number stands 4 bytes into the book root's
    // record. The file must still open, with the saved views there but empty.
    Chain_Write(*file, Load32(Aux_Get(*file, file->header.Get32(HdrBookRoot)) + 4), Bytes(5), FIELDCODE_NONE,
                0);
    Reopen();
    // The book is asked for again, because the number in views was fetched before the damage.
    EXPECT_EQ(Book_GetItemCount(*file, Book_GetSavedViews(*file)), 0u);
    EXPECT_EQ(Book_Count(*file), 1u);
}

TEST_F(BooksTest, EachBookIsFoundByItsTitle) {
    const std::vector<std::u16string> titles = {u"The Bergs", u"Letters", u"Åsa's line"};
    std::vector<RecordNo> books;
    for (const std::u16string& title : titles) books.push_back(Book_New(*file, title));
    for (std::size_t i = 0; i < titles.size(); ++i) {
        EXPECT_EQ(Book_FindByTitle(*file, titles[i]), books[i]);
        EXPECT_EQ(Book_GetTitle(*file, books[i]), titles[i]);
    }
    // Only a whole title matches; the beginning of one gives 0, as if there were no such book.
    EXPECT_EQ(Book_FindByTitle(*file, u"The"), 0u);
    EXPECT_EQ(Book_Count(*file), 1 + titles.size());
}

TEST_F(BooksTest, OnlyANoteIsAnItemsNote) {
    const BookItem item = Save(u"With a note");
    // A new attachment counts as a picture until its type is set, so the style can name it and the
    // item still has no note.
    const RecordNo style = Book_GetItemStyle(*file, item), note = Attch_Create(*file, 0);
    EXPECT_EQ(Book_GetItemNote(*file, item), 0u);
    Style_SetValue(*file, style, Opt::ItemNote, note);
    EXPECT_EQ(Book_GetItemNote(*file, item), 0u) << "a picture";
    Attch_SetType(*file, note, AttchNote);
    EXPECT_EQ(Book_GetItemNote(*file, item), note);
    // The style lets go of the note before it is deleted, so that no item is left naming a record
    // that is gone.
    Style_SetValue(*file, style, Opt::ItemNote, 0);
    Attch_Delete(*file, note);
}

TEST_F(BooksTest, EachViewIsSavedAsTheKindThatShowsIt) {
    for (BookItemKind kind = 4; kind <= 41; ++kind) {
        const int view = BookKind_GetViewKind(kind);
        constexpr BookItemKind empty[] = {18, 19, 28, 29, 40};
        // Comparing the two truths tests both ways: the five listed kinds must give view 1, and no
        // other kind may.
        EXPECT_EQ(view == 1, std::ranges::count(empty, kind) == 1) << kind;
        // View 1 stands for several kinds, so there is no single way back from it. For view 46 the
        // way back isn't tested either. Every other kind must return from its view and style
        // index.
        if (view == 1 || view == 46) continue;
        EXPECT_EQ(BookKind_FromView(view, BookKind_GetStyleIndex(kind)), kind);
    }
    // A view that no kind shows gives 0, which lies outside the range of kinds tested above.
    EXPECT_EQ(BookKind_FromView(2, 0), 0);
}

// When people are merged, when a picture is edited, and when somebody's name is corrected.
TEST_F(BooksTest, TextsAndTitlesFollowWhatTheyShow) {
    const auto picture = [&](FILEID object) {
        const RecordNo n = Attch_Create(*file, 0);
        Attch_SetObj(*file, n, object);
        return n;
    };
    const auto object = [&] { return ObjStore_NewFileId(*file, ObjKind::Stream); };
    const RecordNo kept = picture(object()), merged = picture(object()), other = picture(object());
    const RecordNo book = Book_New(*file, u"The Bergs");
    const BookItem text = Book_InsertItem(*file, book, BookTextItem);
    Book_SetItemStyle(*file, text, Style_CopyToFile(*file, Style_GetPermanent(*file, PermTimeline), *file));
    // Each entry names an attachment together with the object it has now, so both must follow when
    // one of them changes.
    Book_WriteObjectList(*file, text,
                         {{merged, Attch_GetObj(*file, merged)}, {other, Attch_GetObj(*file, other)}});
    // Reads the list anew on each call, checks every entry against the file and returns the
    // attachments in their order.
    const auto shown = [&] {
        std::vector<RecordNo> shown;
        for (const BookObjEntry& entry : Book_ReadObjectList(*file, text)) {
            EXPECT_TRUE(BookObj_IsValid(*file, entry));
            shown.push_back(entry.attachment);
        }
        return shown;
    };
    Book_FollowPicture(*file, merged, kept);
    EXPECT_EQ(shown(), (std::vector{kept, other}));
    const FILEID edited = object();
    // The list is told of the new object while the attachment still has the old one; the
    // attachment gets it on the next line. Only then do the two agree, and shown() may look.
    Book_FollowObject(*file, other, edited);
    Attch_SetObj(*file, other, edited);
    EXPECT_EQ(shown(), (std::vector{kept, other}));

    Book_SetItemPerson(*file, text, {7, 0});
    Book_SetItemTitle(*file, text, u"About Anna Berg of Oslo");
    // Person 8 isn't the one in this item, so the title stays, although the name stands in it.
    Book_FollowName(*file, 8, u"Anna Berg", u"Anne Berg");
    // A name that became empty changes nothing, else the title would be left with a hole.
    Book_FollowName(*file, 7, u"Anna", u"");
    EXPECT_EQ(Book_GetItemTitle(*file, text), u"About Anna Berg of Oslo");
    Book_FollowName(*file, 7, u"Anna Berg", u"Anne Bergh");
    EXPECT_EQ(Book_GetItemTitle(*file, text), u"About Anne Bergh of Oslo");
    // When the new name contains the old one, a title that already has the new one must stay:
    // replacing Ann Lee in Ann Lee Smith would give Ann Lee Smith Smith. A comma ends a name, but
    // a further letter or a hyphen doesn't, so Ann Leeson and Ann Lee-Ray are other people.
    const std::u16string_view renamed[][4] = {
        // title, name before and after, title then
        {u"Family of Ann Lee Smith", u"Ann Lee", u"Ann Lee Smith", u"Family of Ann Lee Smith"},
        {u"Family of Ann Lee Smith", u"Lee Smith", u"Ann Lee Smith", u"Family of Ann Lee Smith"},
        {u"Family of Ann Lee, 1900", u"Ann Lee", u"Ann Lee Smith", u"Family of Ann Lee Smith, 1900"},
        {u"Joann Lee and Ann Lee", u"Ann Lee", u"Eve Lee", u"Joann Lee and Eve Lee"},
        {u"Ann Leeson, Ann Lee-Ray", u"Ann Lee", u"Eve Lee", u"Ann Leeson, Ann Lee-Ray"},
    };
    for (const auto& [title, before, after, then] : renamed) {
        // The title is set anew for each row, so no row depends on what the one before made of it.
        Book_SetItemTitle(*file, text, title);
        Book_FollowName(*file, 7, before, after);
        EXPECT_EQ(Book_GetItemTitle(*file, text), then);
    }
    damaged = true;  // nobody shows the pictures in a scrapbook, and there is no person 7
}

TEST_F(BooksTest, NobodyTakesThePlaceOfAPersonWhoWasDeleted) {
    const RecordNo gone = Ind_TakeRecord(*file), stays = Ind_TakeRecord(*file);
    const BookItem of_gone = Save(u"Gone"), of_other = Save(u"Other");
    Book_SetItemPerson(*file, of_gone, {gone, 0});
    Book_SetItemPerson(*file, of_other, {stays, 0});
    Undo_BeginAction(*file, 63);
    Ind_ReleaseRecord(*file, gone);
    // The item must lose its person before the record's number is used again, or it would show
    // whoever gets that number next.
    Book_NoteDeletion(*file);
    Cache_Commit(*file);
    EXPECT_EQ(Ind_TakeRecord(*file), gone) << "the number is given out again";
    EXPECT_EQ(Book_GetItemPerson(*file, of_gone), BookPeople());
    EXPECT_EQ(Book_GetItemPerson(*file, of_other), (BookPeople{stays, 0}));
}

TEST_F(BooksTest, AChapterHasAllItemsUpToTheNext) {
    const RecordNo book = Book_New(*file, u"The Bergs");
    std::vector<BookItem> items;
    // A depth of 0 begins a chapter. Items 1 and 4 do, so items 2 and 3 belong to 1, and item 5 to
    // 4. Item 0 has no chapter before it and is its own top item, which makes 011144.
    for (const int depth : {1, 0, 1, 1, 0, 1}) {
        items.push_back(Book_InsertItem(*file, book, BookTextItem));
        Book_SetItemDepth(*file, items.back(), depth);
    }
    std::string chapters;
    for (const BookItem& item : items)
        chapters += std::to_string(Book_GetItemIndex(*file, Book_GetTopItem(*file, item)));
    EXPECT_EQ(chapters, "011144");
    Book_Delete(*file, book);
}

TEST_F(BooksTest, EachItemPrintsThePageNumbersThatItHasInTheBook) {
    const RecordNo book = Book_New(*file, u"The Bergs");
    std::vector<BookItem> items;
    for (const int pages : {3, 2, 1}) {
        items.push_back(Book_InsertItem(*file, book, BookTextItem));
        // The page number is kept in the item's style, so each item needs one of its own before
        // the book is renumbered.
        Book_SetItemStyle(*file, items.back(),
                          Style_CopyToFile(*file, Style_GetPermanent(*file, PermTimeline), *file));
        Book_SetItemPageCount(*file, items.back(), pages);
    }
    Book_SetStartPage(*file, book, 10);
    Book_RenumberAll(*file, book);
    std::vector<std::uint32_t> first;
    for (const BookItem& item : items)
        first.push_back(Style_GetValue(*file, Book_GetItemStyle(*file, item), Opt::FirstPage));
    // Starting at 10, three pages put the second item on 13, and two more put the third on 15.
    EXPECT_EQ(first, (std::vector<std::uint32_t>{10, 13, 15}));
    Book_Delete(*file, book);
}

}  // namespace
