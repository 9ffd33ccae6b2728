/*
 * Copies people from one family file into another and checks what arrives with them: families,
 * citations, notes, pictures, saved views, books and columns. The usual path is to change the
 * source file, mark people, let Copy fill target, and then look there for the same things. Record
 * numbers of the source mean nothing in the target, so they are translated through the individuals
 * and marriages of the result, which give 0 for what stayed behind. Copies that append to a target
 * with content call Db_CopyMarked directly, and one test goes through the repair, which ends in a
 * file with everybody in it.
 */
#include "model/copy/copy_people_test.h"

#include "model/every_field.h"
#include "model/facts/facts.h"
#include "platform/base/resources/texts.h"
#include "storage/books/book_numbering.h"
#include "storage/books/book_objects.h"
#include "storage/books/books.h"
#include "storage/check/check.h"
#include "storage/indexes/name_index.h"
#include "storage/objects/attachment_origin.h"
#include "storage/styles/placed_items.h"
#include "storage/styles/style.h"
#include "texts/storage.h"

namespace {

TEST_F(CopyPeopleTest, ChosenPeopleKeepWhatBelongsToThem) {
    // Partners, nobody knows since when, who married later.
    const FIELDCODE wedding = Fact_FieldCode(FactMarriageKind + MarriageMarried, FactDate);
    Mrg_SetKind(*file, alone, MarriagePartners);
    Fact_SetDate(*file, MrgRef(alone), wedding, 0, DateSet(1905, 0, 0, DatePlain));
    // Now only the wedding has a date. The copy must keep 1905 there and must not make it the date
    // of the partnership.
    Mrg_SetFactDate(*file, alone, MRG_DATE_0, DateEmpty);
    // first and stranger stay behind, so links to them have to end in 0 and not in a number that
    // means somebody else in the target.
    Mark({man, second, son, daughter});
    const CopiedPeople copied = Copy({.preferences = true});
    const RecordRef partners = MrgRef(copied.marriages(alone));
    EXPECT_EQ(Mrg_GetKind(*target, partners.number), MarriagePartners);
    EXPECT_EQ(Mrg_GetFactDate(*target, partners.number, MRG_DATE_0), DateEmpty);
    EXPECT_EQ(Rec_GetFieldText(*target, partners, wedding), u"1905");
    EXPECT_EQ(Ind_GetCount(*target), 4u);
    EXPECT_EQ(copied.individuals(stranger), 0u);
    EXPECT_EQ(copied.marriages(with_stranger), 0u);
    const RecordNo father = copied.individuals(man), family = copied.marriages(with_second);
    EXPECT_EQ(Name(father), Rec_GetFieldText(*file, IndRef(man), IND_NAME));
    EXPECT_EQ(Rec_GetMarriages(*target, father).size(), 3u) << "with the one whose other partner isn't known";
    EXPECT_EQ(Rec_GetPrefMarriage(*target, father), family);
    EXPECT_EQ(Rec_GetWife(*target, family), copied.individuals(second));
    EXPECT_EQ(Rec_GetWife(*target, copied.marriages(with_first)), 0u);
    EXPECT_EQ(Rec_GetFather(*target, copied.individuals(daughter), true), father);
    EXPECT_EQ(Rec_GetFather(*target, copied.individuals(son), true), father);
    EXPECT_TRUE(Rec_GetMarriages(*target, copied.individuals(son)).empty());
    EXPECT_EQ(Mrg_GetKind(*target, family), MarriagePartners);
    for (const FIELDCODE code : {MRG_DATE_0, MRG_LINE_0})
        EXPECT_EQ(Rec_GetFieldText(*target, MrgRef(family), code),
                  Rec_GetFieldText(*file, MrgRef(with_second), code));
    const std::vector<Citation> citations = Cite_Read(*target, MrgRef(family), MRG_DATE_0);
    ASSERT_EQ(citations.size(), 1u);
    EXPECT_EQ(Cite_GetSourceTitle(*target, citations[0].source), u"Parish book");
    // The target counts for itself: one citation came along, so the source is used once.
    EXPECT_EQ(Source_GetUseCount(*target, citations[0].source), 1u);
    EXPECT_EQ(Note_Get(*target, IndRef(copied.individuals(daughter))), u"Sailed in 1923.");

    const RecordRef heir = IndRef(copied.individuals(son));
    // The son and the family each have an attachment of their own, and both show the same stored
    // object. Attachments, owners and object all have to be linked anew with the target's numbers.
    const RecordNo picture = Rec_GetAttch(*target, heir, 10),
                   again = Rec_GetAttch(*target, MrgRef(family), 10);
    // Two places of the son lead to one attachment. Copying place by place would make two of it.
    EXPECT_EQ(Rec_GetAttch(*target, heir, 2), picture);
    EXPECT_EQ(Attch_GetIndOwner(*target, picture), heir.number);
    EXPECT_EQ(Attch_GetMrgOwner(*target, again), family);
    EXPECT_EQ(Attch_GetText(*target, again, ATTCH_CAPTION), u"The farm");
    EXPECT_EQ(Attch_GetObj(*target, again), Attch_GetObj(*target, picture)) << "one picture, stored once";
    // The two attachments that share the object name each other, so the link must be right in both
    // directions.
    EXPECT_EQ(Attch_GetObjOther(*target, again), picture);
    EXPECT_EQ(Attch_GetObjOther(*target, picture), again);
}

// The daughter gets second parents, of whom only stranger is entered. As stranger isn't marked,
// that family has nobody to bring along, and her parents go back from two to one.
TEST_F(CopyPeopleTest, AChildKeepsTheParentsWhoCome) {
    const RecordNo foster = Rec_NewMrg(*file);
    Rec_AddMarriage(*file, stranger, foster, false);
    Rec_AddChild(*file, daughter, {foster}, 0, 1);
    Mark({man, second, daughter});
    const CopiedPeople copied = Copy({});
    const RecordNo child = copied.individuals(daughter);
    EXPECT_EQ(Rec_GetParentsCount(*target, child), 1);
    EXPECT_EQ(Rec_GetFather(*target, child, false), copied.individuals(man));
    // One entry for each of the three who came, and none for those left behind.
    EXPECT_EQ(NameNdx_GetCount(*target), 3u);
    EXPECT_TRUE(Check_Run(*target).IsClean()) << Text(Check_Run(*target));
}

// The numbers may stand on papers.
TEST_F(CopyPeopleTest, OfEverybodyKeepsTheNumbers) {
    // Leaves a gap among the numbers. A copy that closed it would give the people behind it other
    // numbers.
    Rec_DeleteWithLinks(*file, man);
    Cache_Commit(*file);
    Db_MarkEverybody(*file);
    const CopiedPeople copied = Copy({.preferences = true});
    for (const RecordNo n : {first, second, son, daughter, stranger}) {
        EXPECT_EQ(copied.individuals(n), n);
        EXPECT_EQ(Name(n), Rec_GetFieldText(*file, IndRef(n), IND_NAME));
    }
    // Must be compared before the next line, which adds a person to the target.
    EXPECT_EQ(Ind_GetCount(*target), Ind_GetCount(*file));
    EXPECT_EQ(Rec_NewInd(*target, SexMale), man) << "the free number is given out again";
    EXPECT_TRUE(Check_Run(*target).IsClean()) << Text(Check_Run(*target));
}

TEST_F(CopyPeopleTest, OfNobodyIsAnEmptyFile) {
    // The fixture's own file has people, so an empty one is made to copy from. It takes
    // target_path; the copy needs another path, which the test itself deletes after closing both
    // files.
    std::unique_ptr<FamilyFile> empty = Db_Create(target_path), copy;
    const std::string path_of_copy = File_TempFile("empty.vkw");
    copy = Db_Create(path_of_copy);
    Db_CopyEverybody(*empty, *copy);
    EXPECT_EQ(Ind_GetCount(*copy), 0u);
    Db_Close(empty);
    Db_Close(copy);
    File_Delete(path_of_copy);
}

TEST_F(CopyPeopleTest, EveryFieldComesAlong) {
    for (const RecordRef record : {IndRef(man), MrgRef(with_second)}) FillEveryField(*file, record);
    // With everybody marked there is no reason to drop a link, so the fields of both files can be
    // expected to be equal.
    Db_MarkEverybody(*file);
    const CopiedPeople copied = Copy({.preferences = true});
    EXPECT_EQ(EveryField(*target, IndRef(copied.individuals(man))), EveryField(*file, IndRef(man)));
    EXPECT_EQ(EveryField(*target, MrgRef(copied.marriages(with_second))),
              EveryField(*file, MrgRef(with_second)));
}

TEST_F(CopyPeopleTest, SavedViewsGoAlong) {
    // Two views with the same content, but the first shows the daughter, who is marked, and the
    // second the stranger, who isn't.
    for (const RecordNo person : {daughter, stranger}) {
        const BookItem item =
            Book_InsertItem(*file, Book_GetSavedViews(*file), BookKind_FromView(3, PermAncestorTree));
        // Each view gets a style of its own, so the zoom and the moved boxes don't end up in the
        // permanent one.
        const RecordNo style = Style_CopyToFile(*file, Style_GetPermanent(*file, PermAncestorTree), *file);
        Style_SetValue(*file, style, Opt::Zoom, 77);
        // Only the son's box may arrive, under his new number and still at 5, 6. The stranger's
        // has nobody to belong to in the target.
        BoxDelta_StoreBoxes(*file, style, PlacedKind::Ancestors,
                            {{son, 1, 1, {5, 6}}, {stranger, 1, 1, {7, 8}}});
        const RecordNo picture = Attch_Create(*file, 0);
        // The two people of the origin are translated one by one: the son gets his new number, the
        // stranger becomes 0.
        Attch_SetOrigin(*file, picture, {son, stranger});
        BoxDelta_StorePictures(*file, style, {{picture, 1, 50, 3, 4}});
        Book_SetItemStyle(*file, item, style);
        Book_SetItemTitle(*file, item, u"Wall chart");
        Book_SetItemPerson(*file, item, {person, with_second});
    }
    const StyleKey between[] = {Opt::LineRoot, Opt::LineEnd, Opt::RelationFrom, Opt::RelationTo};
    const RecordNo tree = Style_GetPermanent(*file, PermAncestorTree);
    // The style keeps these as plain values, but they are numbers of people, so the copy has to
    // translate them like links. LineEnd gets the stranger and must become 0.
    for (const StyleKey key : between) Style_SetValue(*file, tree, key, key == Opt::LineEnd ? stranger : son);
    Mark({man, second, son, daughter});
    const CopiedPeople copied = Copy({.preferences = true});
    for (const StyleKey key : between)
        EXPECT_EQ(Style_GetValue(*target, Style_GetPermanent(*target, PermAncestorTree), key),
                  key == Opt::LineEnd ? 0 : copied.individuals(son));
    const std::vector<BookItem> items = Book_GetItems(*target, Book_GetSavedViews(*target));
    // Both views come, even the one whose person stays behind; the items are read by index below.
    ASSERT_EQ(items.size(), 2u);
    EXPECT_EQ(Book_GetItemTitle(*target, items[0]), u"Wall chart");
    EXPECT_EQ(Style_GetValue(*target, Book_GetItemStyle(*target, items[0]), Opt::Zoom), 77u);
    EXPECT_EQ(BoxDelta_LoadBoxes(*target, Book_GetItemStyle(*target, items[0]), PlacedKind::Ancestors),
              (std::vector<MovedBox>{{copied.individuals(son), 1, 1, {5, 6}}}));
    const std::vector<PlacedPicture> pictures =
        BoxDelta_LoadPictures(*target, Book_GetItemStyle(*target, items[0]));
    ASSERT_EQ(pictures.size(), 1u);
    EXPECT_EQ(std::tuple(pictures[0].scale, pictures[0].x, pictures[0].y), std::tuple(50, 3, 4));
    EXPECT_EQ(Attch_GetOrigin(*target, pictures[0].attachment), (AttchOrigin{copied.individuals(son), 0}));
    EXPECT_EQ(Book_GetItemPerson(*target, items[0]),
              (BookPeople{copied.individuals(daughter), copied.marriages(with_second)}));
    // The family with_second did come along, as the first view shows, but without the person the
    // view doesn't keep it either.
    EXPECT_EQ(Book_GetItemPerson(*target, items[1]), BookPeople());
}

TEST_F(CopyPeopleTest, BooksGoAlongWithAllThatIsInThem) {
    // Tells a book without any record numbers: people by name, notes by their text, pictures by
    // size and caption. Only so can books of two files be compared as text. A link that was
    // translated wrongly shows as another name, text or caption.
    const auto described = [](const FamilyFile& of, RecordNo book) {
        std::string text = ToUtf8(Book_GetTitle(of, book) + u" by " + Book_GetAuthor(of, book) + u" of " +
                                  DateToString(nullptr, Book_GetCreated(of, book)) + u", " +
                                  DateToString(nullptr, Book_GetEdited(of, book))) +
                           (Book_GetRomanFront(of, book) ? ", roman\n" : "\n");
        for (const BookEntry& entry : Book_GetEntries(of, book)) {
            const RecordNo who = Book_GetItemPerson(of, entry.item).individual,
                           note = Book_GetItemNote(of, entry.item);
            text += std::to_string(entry.kind) + " " + ToUtf8(Book_GetItemTitle(of, entry.item)) + " " +
                    std::to_string(entry.depth) + " " + std::to_string(entry.page_count) + " " +
                    std::to_string(entry.first_page) + " " +
                    std::to_string(Style_GetValue(of, entry.style, Opt::ItemFlags)) + " " +
                    ToUtf8((who ? Ind_GetName(of, who).text : u"") +
                           (note ? Note_ReadText(of, Attch_GetObj(of, note)) : u""));
            for (const BookObjEntry& picture : Book_ReadObjectList(of, entry.item))
                text += " " + std::to_string(picture.width) + "x" + std::to_string(picture.height) +
                        (picture.caption ? " " + ToUtf8(Attch_GetText(of, picture.attachment, ATTCH_CAPTION))
                                         : "");
            text += "\n";
        }
        return text;
    };
    const RecordNo book = Book_New(*file, u"The Bergs");
    Book_SetAuthor(*file, book, u"Nils");
    Book_SetCreated(*file, book, DateSet(2001, 2, 3, DatePlain));
    Book_SetEdited(*file, book, DateSet(2004, 5, 6, DatePlain));
    Book_SetStartPage(*file, book, 5);
    Book_SetRomanFront(*file, book, true);
    for (const auto& [kind, title, depth, pages] : {std::tuple(BookTextItem, u"Preface", 0, 2),
                                                    {BookContents, u"Contents", 0, 1},
                                                    {BookTextItem, u"The farm", 0, 3},
                                                    {BookTextItem, u"The barn", 1, 4}}) {
        const BookItem item = Book_InsertItem(*file, book, kind);
        // Flags and note are kept in the style. If the items shared one, the barn's note would
        // belong to all of them.
        Book_SetItemStyle(*file, item,
                          Style_CopyToFile(*file, Style_GetPermanent(*file, PermTimeline), *file));
        Book_SetItemTitle(*file, item, title);
        Book_SetItemDepth(*file, item, depth);
        Book_SetItemPageCount(*file, item, pages);
        Book_SetItemPerson(*file, item, {son, 0});
        // The depth serves as the flag too: 0 for the first three, 1 for the barn, which alone has
        // to start on an odd page.
        Book_SetItemFlag(*file, item, ItemStartsOdd, depth);
    }
    const BookItem barn = Book_GetItems(*file, book).back();
    const RecordNo note = Attch_Create(*file, 0), picture = Rec_GetAttch(*file, IndRef(son), 10);
    Attch_SetType(*file, note, AttchNote);
    // The attachment needs its object first, as the text is written into that object and not into
    // the attachment.
    Attch_SetObj(*file, note, ObjStore_NewFileId(*file, ObjKind::Stream));
    Note_WriteText(*file, Attch_GetObj(*file, note), u"Burned down in 1901.");
    // Another record number among the values of a style. If it were copied as it is, the barn
    // would lose its text or show something else.
    Style_SetValue(*file, Book_GetItemStyle(*file, barn), Opt::ItemNote, note);
    Book_WriteObjectList(*file, barn, {{picture, Attch_GetObj(*file, picture), true, 4800, 2400}});
    // Needs the page counts, the flags and the start page, so it comes after them. The roman front
    // counts from 1: the preface has pages 1 and 2, the contents page 3. Then the start page
    // counts: the farm has 5 to 7, and the barn skips 8 to start on 9.
    Book_RenumberAll(*file, book);
    // The current book is a record number as well, and has to lead to the copied book afterwards.
    Style_SetValue(*file, Style_GetPermanent(*file, PermBooks), Opt::CurrentBook, book);
    const std::string whole = described(*file, book);
    // After the title come depth, page count, first page and flags, so the barn's "1 4 9 1" means
    // depth 1, four pages, from page 9, starting odd.
    EXPECT_EQ(whole, R"(The Bergs by Nils of February 3, 2001, May 6, 2004, roman
2 Preface 0 2 1 0 Nils Berg
26 Contents 0 1 3 0 Nils Berg
2 The farm 0 3 5 0 Nils Berg
2 The barn 1 4 9 1 Nils BergBurned down in 1901. 4800x2400 The farm
)");

    Mark({man, second, son, daughter});
    Copy({.preferences = true});
    EXPECT_EQ(described(*target, Book_GetAt(*target, 1)), whole);
    EXPECT_EQ(Style_GetValue(*target, Style_GetPermanent(*target, PermBooks), Opt::CurrentBook),
              Book_GetAt(*target, 1));
    Mark({man, second, son, daughter});
    Db_CopyMarked(*file, *target, {.appending = true});
    // The two copied books are at 1 and 2; index 0 is taken by another one.
    ASSERT_EQ(Book_Count(*target), 3u);
    // A second book of the same title gets a number behind it. From " by " on, the text must be
    // the same as before.
    EXPECT_EQ(described(*target, Book_GetAt(*target, 2)), "The Bergs (2)" + whole.substr(whole.find(" by ")));
}

TEST_F(CopyPeopleTest, EarlierPeopleOfTheTargetStay) {
    target = Db_Create(target_path);
    const RecordNo earlier = Rec_NewInd(*target, SexMale);
    // Has the title of the source that will be copied, but another author. If sources were matched
    // by title alone, the citation would lead here and the author below wouldn't be empty.
    Cite_NewSourceWithFields(*target, {.title = u"Parish book", .author = u"Another one"});
    Mark({man, second, daughter});
    const CopiedPeople copied = Db_CopyMarked(*file, *target, {.appending = true});
    EXPECT_EQ(copied.first_individual, copied.individuals(man));
    // Copied people are put behind those already there, so no number of the target is taken over.
    EXPECT_GT(copied.individuals(man), earlier);
    const std::vector<Citation> citations =
        Cite_Read(*target, MrgRef(copied.marriages(with_second)), MRG_DATE_0);
    ASSERT_EQ(citations.size(), 1u);
    EXPECT_EQ(Cite_ReadSource(*target, citations[0].source).title, u"Parish book");
    EXPECT_EQ(Cite_ReadSource(*target, citations[0].source).author, u"");
}

TEST_F(CopyPeopleTest, ARepairMovesEverybodyIntoANewFile) {
    Ind_Delete(*file, first);  // leaves links that lead nowhere
    file->header.Set16(HdrFormatNotice, u'?');
    Db_Close(file);
    // The repaired file takes the place of the old one. Without care it would get the usual
    // permissions, and others could read what was the owner's alone.
    const auto own_eyes_only = std::filesystem::perms::owner_read | std::filesystem::perms::owner_write;
    std::filesystem::permissions(path, own_eyes_only);
    int questions = 0;
    Message_SetWindow([&](const std::u16string& text, int, const std::u16string&) {
        ++questions;
        // Only the question whether to rebuild gets a yes. Each message is counted, whatever the
        // answer.
        return text == String_Load(Text::Rebuild) ? AnswerYes : AnswerNo;
    });
    file = Db_Repair(path);
    ASSERT_TRUE(file);
    EXPECT_EQ(questions, 3);
    EXPECT_EQ(std::filesystem::status(path).permissions(), own_eyes_only);
    // Six people less the deleted first.
    EXPECT_EQ(Ind_GetCount(*file), 5u);
    EXPECT_TRUE(Check_Run(*file).IsClean());
}

TEST_F(CopyPeopleTest, AColumnShowsTheSameFactInTheCopy) {
    // The codes of such facts belong to the file. Stamps is asked for before Gout here, and the
    // target may number them otherwise, so the column can't simply keep its value.
    const FIELDCODE hobby = Field_FactPart(Field_IndFactByName(*file, u"Stamps"), FactText);
    Fact_SetLineText(*file, IndRef(man), Field_IndFactByName(*file, u"Gout"), 0, u"Met first");
    Style_SetValue(*file, Style_GetPermanent(*file, PermList), Opt::Field | 2,
                   static_cast<std::uint32_t>(hobby));
    // The man has an entry for Gout but none for Stamps, which only the column names. It must
    // still come along.
    Mark({man});
    Copy({.preferences = true});
    const auto column = static_cast<FIELDCODE>(
        Style_GetValue(*target, Style_GetPermanent(*target, PermList), Opt::Field | 2));
    // Looked up by its label in the target, since comparing with hobby would only hold if both
    // files had the same codes.
    EXPECT_EQ(column, Field_IndFactByLabel(*target, u"Stamps", FactText));
}

}  // namespace
