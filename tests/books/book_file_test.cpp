// Books in the family file: their order, their texts, copies, and the check.

#include "books/book_test.h"
#include "books/contents/running_heads.h"
#include "model/copy/copy_people.h"
#include "model/people/attachment_list.h"
#include "model/sources/notes.h"
#include "storage/books/book_numbering.h"
#include "storage/books/book_record.h"
#include "storage/objects/attachment.h"
#include "storage/styles/placed_items.h"
#include "support/kept_text.h"
#include "viewkit/view/view_services.h"

namespace {

// Adds texts with pictures to the book that BookTest makes. AddTextWith takes the entries that
// PictureOf returns and saves one text item whose objects refer to them by position, so object n
// stands for pictures[n].
struct BookFileTest : BookTest {
    // A text knows of a picture only that it is an attachment with an object.
    BookObjEntry PictureOf(RecordNo person) {
        // The note gives the person an attachment at AttchNotePosition. Clearing the note takes
        // that attachment away again, which is how a later test loses a picture.
        Note_Set(*file, IndRef(person), u"stands in for a picture");
        const RecordNo attachment = Rec_GetAttch(*file, IndRef(person), AttchNotePosition);
        return {attachment, Attch_GetObj(*file, attachment), true};
    }
    BookItem AddTextWith(const std::vector<BookObjEntry>& pictures) {
        BookText text = TextOf(u"See ");
        RichBuilder out(text.doc);
        out.BeginParagraph({}, {});
        // The widths tell which entry an object came from: 1000 for the first, 1001 for the
        // second.
        for (int n = 0; n < std::ssize(pictures); ++n) out.AddObject({n, 1000 + n, 500});
        text.pictures = pictures;
        const BookItem item = Add(BookTextItem, u"Text");
        BookText_Save(*file, item, text);
        return item;
    }
};

// The title has braces, a backslash and letters outside ASCII, which must come back from the
// reopened file as plain characters.
TEST_F(BookFileTest, TheTitlePageSaysJustTheTitle) {
    Reopen();
    EXPECT_EQ(BookText_Flat(BookText_Load(*file, Book_GetItems(*file, book).at(0)).doc),
              u"Müller {1} \\ 李\nby Ann");
}

TEST_F(BookFileTest, TheTitlePageStaysFirstAndTheIndexLast) {
    EXPECT_NE(BookList_Move(*file, book, 0, 1), 0);  // alone, too
    Add(BookIndex, u"Index");
    Add(BookTextItem, u"B");
    BookList_Add(*file, book, 0, {BookTextItem, u"A"}, {});
    Add(BookTextItem, u"C");
    // The order is now Title Page, A, B, C, Index: A asked for place 0 but stays behind the title
    // page, and B and C asked for the last place but stay before the index. Each refused move
    // would touch place 0 or the index at 4.
    const std::pair<int, int> refused[] = {{0, 1}, {1, 0}, {4, 3}, {3, 4}};
    for (const auto& [from, to] : refused) EXPECT_NE(BookList_Move(*file, book, from, to), 0);
    EXPECT_EQ(BookList_Move(*file, book, 1, 3), 0);
    EXPECT_EQ(Titles(*file, book), "Title Page;B;C;A;Index;");
    // The title page takes no number, so B, C and A, with one page each, begin on 1, 2 and 3.
    EXPECT_EQ(Book_GetEntries(*file, book)[3].first_page, 3);
    EXPECT_EQ(std::ranges::count(BookList_GetAvailable(*file, book, 0), BookIndex, &AvailableItem::kind), 0);
}

// Whatever the views look like outside, in a book they fill single pages, whose numbers its header may have.
TEST_F(BookFileTest, ItemsArePreparedForTheirBook) {
    const RecordNo ann = Named(u"Ann Lee");
    constexpr StyleKey layouts[] = {Opt::TreeFormat, Opt::DescendantBook, Opt::TimelineFormat,
                                    Opt::MapLayout};
    std::string all;
    // The first book has the page in its footer, the second has no page number in either place, so
    // the kept text covers both.
    for (const auto& [header, footer] : {std::pair(HeadBook, HeadPage), {HeadNothing, HeadChapter}}) {
        const RecordNo shown = BookList_NewBook(*file, u"Book " + ToUtf16(std::to_string(header)), {});
        Style_SetValue(*file, Book_GetStyle(*file, shown), Opt::Header, header);
        Style_SetValue(*file, Book_GetStyle(*file, shown), Opt::Footer, footer);
        for (const AvailableItem& what : BookList_GetAvailable(*file, shown, ann)) {
            if (what.kind == BookSeparator) continue;
            const RecordNo model = Style_GetPermanent(*file, BookKind_GetStyleIndex(what.kind));
            // The 7 goes into the permanent style before the item is added, so a 7 in the text
            // below shows a layout that the item took over as it was.
            for (const StyleKey key : layouts) Style_SetValue(*file, model, key, 7);
            const BookItem item = BookList_Add(*file, shown, BookMaxItems, what, {ann, 0});
            const RecordNo style = Book_GetItemStyle(*file, item);
            EXPECT_EQ(Style_GetValue(*file, style, Opt::BookStyle), Book_GetStyle(*file, shown));
            all += ToUtf8(what.title) + ":";
            for (const StyleKey key : layouts) all += " " + std::to_string(Style_GetValue(*file, style, key));
            all += Style_GetValue(*file, style, Opt::PageNumbers) ? ", with page numbers\n" : "\n";
        }
    }
    ExpectAsKept("items_for_books", all);
}

TEST_F(BookFileTest, TitlesFollowTheCorrectedNameOfWhomTheyShow) {
    const RecordNo ann = Named(u"Ann Smiht"), bob = Named(u"Bob Lee");
    Add(BookAncestorTree, u"Ancestors of Ann Smiht", ann);
    // This item belongs to Bob, so correcting Ann's name leaves its title alone, although her old
    // name stands in it.
    Add(BookAncestorTree, u"How Ann Smiht met Bob Lee", bob);
    Ind_SetName(*file, ann, IND_NAME, Name_SetText(u"Ann Smith"));
    EXPECT_EQ(Titles(*file, book), "Title Page;Ancestors of Ann Smith;How Ann Smiht met Bob Lee;");
}

TEST_F(BookFileTest, TheRomanPagesEndWithTheContents) {
    Book_SetRomanFront(*file, book, true);
    const BookItem contents = Add(BookContents, u"Contents"), text = Add(BookTextItem, u"Text");
    // The 2 counts the title page and the contents, the items before the Arabic numbers begin. It
    // falls to 0 once the contents are gone, even with the Roman front still switched on.
    EXPECT_EQ(Book_GetField(*file, book, BookFrontEndAt), 2u);
    EXPECT_EQ(Book_GetPageNumber(*file, contents, 1), (PageNumber{1, true}));
    Book_DeleteItem(*file, contents);
    Book_RenumberAll(*file, book);
    EXPECT_EQ(Book_GetField(*file, book, BookFrontEndAt), 0u);
    // Without the contents the text begins on Arabic 1, so its second page is 2.
    EXPECT_EQ(Book_GetPageNumber(*file, text, 2), (PageNumber{2, false}));
}

// Behind everything else the contents would have nothing to list.
TEST_F(BookFileTest, ContentsThatAreAddedLastGoToTheFront) {
    Add(BookTextItem, u"Text");
    Add(BookIndex, u"Index");
    // Add asks for the last place, yet the contents go to place 1, right behind the title page.
    Add(BookContents, u"Contents");
    EXPECT_EQ(Titles(*file, book), "Title Page;Contents;Text;Index;");
}

TEST_F(BookFileTest, ADeletedBookLeavesNothingBehind) {
    // Deleted records stay in the table with the type AUX_DELETED, so Aux_GetCount alone wouldn't
    // tell what is still in use.
    const auto used = [&] {
        int count = 0;
        for (RecordNo n = 1; n < Aux_GetCount(*file); ++n) count += Aux_GetType(*file, n) != AUX_DELETED;
        return count;
    };
    // Adding a book may enlarge the list of books. Doing so once before the count keeps that
    // growth out of the comparison.
    Book_Delete(*file, BookList_NewBook(*file, u"Makes room in the list of books", {}));
    const int before = used();
    const RecordNo other = BookList_NewBook(*file, u"Other", u"Bob");
    BookList_Add(*file, other, 1, {BookAncestorTree, u"Tree"}, {});
    BookList_SetCurrent(*file, other);
    Book_Delete(*file, other);
    EXPECT_EQ(BookList_GetCurrent(*file), book);
    EXPECT_LE(used(), before + 1);  // the style that names the current book may have grown
}

TEST_F(BookFileTest, InPlaceOfADeletedBookTheNewestIsShown) {
    // The declarations run from left to right, so the second book is the last one made. It must
    // win over the fixture's book, which is older than both.
    const RecordNo gone = BookList_NewBook(*file, u"Gone", {}), newest = BookList_NewBook(*file, u"New", {});
    BookList_SetCurrent(*file, gone);
    Book_Delete(*file, gone);
    EXPECT_EQ(BookList_GetCurrent(*file), newest);
}

TEST_F(BookFileTest, ADeletedPictureLeavesTheTextAndOneWithoutAnchorGoesToItsEnd) {
    const RecordNo ann = Person(), bob = Person();
    const BookItem item = AddTextWith({PictureOf(ann), PictureOf(bob)});
    std::vector<BookObjEntry> list = Book_ReadObjectList(*file, item);
    // The text has two objects and the list now three entries. The third, a copy of Bob's, has no
    // object that refers to it.
    list.push_back(list[1]);
    Book_WriteObjectList(*file, item, list);
    // Without her note Ann's attachment is gone, and the first entry of the list has nothing left
    // to show.
    Note_Set(*file, IndRef(ann), {});

    bool lost = false;
    const BookText text = BookText_Load(*file, item, &lost);
    EXPECT_TRUE(lost);
    // Ann's object has left the text. The first U+FFFC is Bob's picture, 1001 wide, and the second
    // is the entry without an anchor, in a paragraph of its own at the end.
    EXPECT_EQ(BookText_Flat(text.doc), u"See \n\uFFFC\n\uFFFC");
    EXPECT_EQ(BookText_FindPictures(text.doc).at(0).object.width, 1001);
    BookText_Save(*file, item, text);
    // The flag is set back because the first load left it true. Once saved, the text and its list
    // agree again, so nothing more is lost.
    EXPECT_EQ(BookText_Load(*file, item, &(lost = false)).pictures.size(), 2u);
    EXPECT_FALSE(lost);
}

TEST_F(BookFileTest, CopiesAndAppendsKeepTheBooks) {
    const RecordNo left_out = Named(u"Left Out"), ann = Named(u"Ann Lee");
    Book_SetStartPage(*file, book, 7);
    Book_SetRomanFront(*file, book, true);
    Add(BookContents, u"Contents");
    AddTextWith({PictureOf(left_out), PictureOf(ann)});
    const BookItem tree = Add(BookAncestorTree, u"Tree", ann);
    Book_SetItemDepth(*file, tree, 1);
    Book_SetItemFlag(*file, tree, ItemStartsOdd, true);
    Add(BookAncestorTree, u"Nobody's", left_out);
    BookList_SaveAsView(*file, tree, u"View", {});

    const std::string other_path = File_TempFile("other.vkw");
    std::unique_ptr<FamilyFile> other = Db_Create(other_path);
    file->marks.Clear();
    // Only Ann is marked, so whatever hangs on the other person, a picture and a tree, has to come
    // over without him.
    file->marks.Set(ann, true);
    Db_CopyMarked(*file, *other, {.preferences = true});
    // The second copy is appended to the first, so the other file has the book and the view twice,
    // the later ones with "(2)". The result maps old record numbers to new ones and gives the
    // second Ann, not the first.
    const RecordNo appended_ann = Db_CopyMarked(*file, *other, {.appending = true}).individuals(ann);

    EXPECT_EQ(Titles(*other, Book_GetSavedViews(*other)), "View;View (2);");
    const RecordNo copy = Book_FindByTitle(*other, u"Müller {1} \\ 李 (2)");
    ASSERT_EQ(Titles(*other, copy), Titles(*file, book));
    const std::vector<BookEntry> items = Book_GetEntries(*other, copy);
    EXPECT_EQ(Book_GetAuthor(*other, copy), u"Ann");
    EXPECT_EQ(Book_GetCreated(*other, copy), Book_GetCreated(*file, book));
    EXPECT_EQ(Book_GetPageNumber(*other, items[1].item, 1), (PageNumber{1, true}));
    // The start page 7 counts from behind the Roman front. The text takes 7, and the tree, which
    // must begin on an odd page, skips 8 and gets 9.
    EXPECT_EQ(items[3].first_page, 9);
    EXPECT_EQ(items[3].depth, 1);
    EXPECT_EQ(Book_GetItemPerson(*other, items[3].item).individual, appended_ann);
    // The tree of the person who wasn't copied stays in the book, with 0 for nobody.
    EXPECT_EQ(Book_GetItemPerson(*other, items[4].item).individual, 0u);
    const BookText text = BookText_Load(*other, items[2].item);
    const std::vector<TextPicture> pictures = BookText_FindPictures(text.doc);
    ASSERT_EQ(pictures.size(), 1u);
    // An object's number is its place in text.pictures, which leads to the attachment and from
    // there to its owner.
    EXPECT_EQ(Attch_GetIndOwner(*other, text.pictures[pictures[0].object.number].attachment), appended_ann);
    EXPECT_TRUE(Check_Run(*other).IsClean()) << Text(Check_Run(*other));
    Db_Close(other);
    File_Delete(other_path);
}

TEST_F(BookFileTest, TheCheckMendsWhatItCan) {
    const BookItem item = Add(BookTextItem, u"Text");
    Book_SetStartPage(*file, book, 0);
    // Five past the count is a number that no record has.
    Book_SetField(*file, book, BookAuthorAt, Aux_GetCount(*file) + 5);
    Book_SetItemDepth(*file, item, 2);
    const auto tests = [&] {
        // A set sorts the findings and drops repeats, so only the kinds of finding matter, not how
        // many there are or in what order.
        std::set<int> found;
        for (const CheckFinding& finding : Check_Run(*file).findings) found.insert(finding.test);
        return found;
    };
    EXPECT_EQ(tests(), (std::set{20511, 20521, 20531, 20551}));
    Check_RunFixToFile(*file, File_TempFile("check.log"));
    // The fix clears three of the four findings and turns the start page 0 into 1, while 20551 is
    // still reported.
    EXPECT_EQ(tests(), std::set{20551});
    EXPECT_EQ(Book_GetStartPage(*file, book), 1);
    Book_SetItemDepth(*file, item, 1);
}

TEST_F(BookFileTest, OfTwoTreesWithOneListOfMovesTheLaterKeepsIt) {
    const RecordNo ann = Person();
    const RecordNo first = Book_GetItemStyle(*file, Add(BookAncestorTree, u"A", ann)),
                   second = Book_GetItemStyle(*file, Add(BookAncestorTree, u"B", ann));
    BoxDelta_MoveBox(*file, second, PlacedKind::Ancestors, {.individual = ann, .alone = {5, 5}});
    // The option refers to a list of moves instead of holding it, so both trees now share the list
    // made for the second.
    Style_SetValue(*file, first, Opt::MovedBoxes, Style_GetValue(*file, second, Opt::MovedBoxes));
    Reopen();
    // Opening the file ends the sharing: the first tree is left with 0, no list, and the second
    // keeps its one moved box.
    EXPECT_EQ(Style_GetValue(*file, first, Opt::MovedBoxes), 0u);
    EXPECT_EQ(BoxDelta_LoadBoxes(*file, second, PlacedKind::Ancestors).size(), 1u);
}

// Its heads and numbers may have changed since it was added.
TEST_F(BookFileTest, AnItemIsOpenedAsTheBookHasItNow) {
    const BookItem tree = Add(BookAncestorTree, u"Tree", Named(u"Ann Lee"));
    const RecordNo style = Book_GetItemStyle(*file, tree), book_style = Book_GetStyle(*file, book);
    const auto values = [&] {
        std::string all;
        for (const StyleKey key : {Opt::PageNumbers, Opt::TreeFormat, Opt::BookItem, Opt::FirstPage})
            all += std::to_string(Style_GetValue(*file, style, key)) + " ";
        return all;
    };
    EXPECT_EQ(values(), "1 2 1 1 ");
    Style_SetValue(*file, book_style, Opt::Header, HeadNothing);
    Style_SetValue(*file, book_style, Opt::Footer, HeadNothing);
    Style_SetValue(*file, style, Opt::TreeFormat, 1);
    Book_SetStartPage(*file, book, 7);
    EXPECT_EQ(InWorkspace([&](AppState& app) { View_Services().prepare_item(app, tree); }), 0);
    // Both heads are empty now, so page numbers are off. The tree format is back at 2 after being
    // set to 1, and the first page follows the new start page 7.
    EXPECT_EQ(values(), "0 2 1 7 ");
}

}  // namespace
