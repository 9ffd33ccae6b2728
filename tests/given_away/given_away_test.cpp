// A family with a mark in every place where somebody can type or store something. All that the program gives
// away is made from it, unpacked, and searched for marks that aren't the receiver's business.

#include "books/books_startup.h"
#include "books/contents/book_list.h"
#include "books/text/text_item.h"
#include "exchange/gedcom/export/export.h"
#include "model/journal/journal.h"
#include "model/sources/citations.h"
#include "model/sources/notes.h"
#include "model/sources/sources.h"
#include "model/user_info.h"
#include "namesearch/namesearch_commands.h"
#include "online/contribution/package.h"
#include "pictures/objects/owned_copy.h"
#include "pictures/pictures_startup.h"
#include "pictures/store/embedded_file.h"
#include "pictures/store/stored_picture.h"
#include "platform/base/files/scoped_files.h"
#include "platform/base/process.h"
#include "richtext/builder.h"
#include "search/rules/data_rules.h"
#include "search/search_test.h"
#include "search/tools/privatize.h"
#include "shell/files/copy_marked.h"
#include "storage/backup/backup.h"
#include "storage/styles/placed_items.h"
#include "viewkit/fastfields/word_lists.h"
#include "viewkit/viewkit_startup.h"

namespace {

// Whose business a mark is.
enum Audience : char16_t {
    // The value itself becomes the third letter of a mark. A string such as "LDO" given to
    // ExpectClean therefore names the audiences whose marks must not turn up in a file.
    Anybody = u'A',
    Living = u'L',    // tells of somebody who may be living
    Stranger = u'S',  // of somebody who isn't in a view
    Deleted = u'D',
    Own = u'O',   // the user's alone
    User = u'U',  // who he is
};

// Sets up one family for all tests: every text goes in through Mark, which notes where it was put,
// and the Expect methods later look for the marks in whatever a test has written. The start-ups
// come before MakeFamily because it stores objects, books and word lists.
struct GivenAway : SearchTest {
    GivenAway() {
        Viewkit_Startup();
        Obj_Startup();
        NameSearch_Startup();
        Books_Startup();
        MakeFamily();
    }

    // A word that stands nowhere else: "qzL017". Short enough for every field.
    std::u16string Mark(Audience audience, const std::string& where) {
        // Adding 1000 and dropping the first digit keeps the leading zeros: with 17 places noted,
        // 1017 gives "017". A mark thus has six characters, the length that MarksIn waits for.
        const std::string number = std::to_string(1000 + places_.size()).substr(1);
        places_.push_back(where);
        return std::u16string(u"qz") + static_cast<char16_t>(audience) + ToUtf16(number);
    }

    // ---- the family ----

    MasterSource SourceOf(Audience who, const std::string& where) {
        const auto mark = [&](const char* field) { return Mark(who, where + ", " + field); };
        // A braced list is evaluated from left to right, so the marks are numbered in the order of
        // the fields.
        return {mark("title"),    mark("author"),  mark("publication"), mark("call number"),
                mark("location"), mark("quality"), mark("comments"),    mark("medium")};
    }
    // Makes a new source for each citation, so no source is shared between audiences. One citation
    // takes eleven marks: eight in the source and three of its own.
    Citation CitationOf(Audience who, const std::string& where) {
        return {Cite_NewSourceWithFields(*file, SourceOf(who, where + ", source")),
                Mark(who, where + ", quotation"), Mark(who, where + ", page"),
                Mark(who, where + ", footnote"), true};
    }

    // JPEG with what a camera writes into it.
    std::string PhotoFile(Audience who, const std::string& where) {
        // The size matters: Photo crops against 800 by 600, and ExpectPicturesAsShown compares
        // sizes later.
        const PicImage image = Image_Draw({800, 600}, [](Device device) {
            G32_FillRect(device, {0, 0, 400, 600}, Brush_Create(0x0000FF));
            G32_FillRect(device, {400, 0, 800, 600}, Brush_Create(0xFF0000));
        });
        std::string jpeg = Image_EncodeJpeg(image, 90);
        // The marker bytes of two application segments and of a comment, three places where a JPEG
        // can carry text beside the picture. Each gets its own mark, so a copy that drops just one
        // kind of segment is still caught.
        for (const char kind : {'\xE1', '\xED', '\xFE'}) {
            const std::string text = "Exif\0\0" + ToUtf8(Mark(who, where + ", camera's data"));
            // Offset 2 is right behind the start-of-image marker, where segments may begin. The
            // length counts its own two bytes, hence the + 2, and its high byte is fixed at zero,
            // so the text must stay below 254 bytes.
            jpeg.insert(2, std::string("\xFF") + kind + '\0' + static_cast<char>(text.size() + 2) + text);
        }
        return jpeg;
    }
    // With a part that was cut away.
    NewContent Photo(Audience who, const std::string& where, bool crop) {
        // The path the picture came from is marked too, as it would tell the name of a folder on
        // the user's disk.
        StoredPicture picture = Pic_New(PictureFile(Obj_Share(PhotoFile(who, where))),
                                        "/home/" + ToUtf8(Mark(who, where + ", path")) + "/photo.jpg");
        // Shows 300 by 300 of 800 by 600. The cut is part of the edit, while the file handed over
        // above has the whole picture; that difference is what ExpectPicturesAsShown looks for in
        // a copy.
        if (crop) picture.edit.Crop({0, 0, 300, 300}, {800, 600});
        return *Pic_MakeContent(picture);
    }
    // Takes two audiences because they can differ for one picture: the caption of a dead man's
    // photo may be given away, while the camera's data and the path stay the user's own.
    RecordNo AddPhoto(RecordRef owner, Audience texts, Audience camera, const std::string& where, bool crop) {
        return AddObject(owner, texts, where, Photo(camera, where, crop));
    }
    // Stores the content, gives it an owner, marks its three texts and enters it in the owner's
    // list. Works for a person and for a marriage, as the owner's reference tells which it is.
    RecordNo AddObject(RecordRef owner, Audience texts, const std::string& where, const NewContent& content) {
        const RecordNo photo = Obj_StoreContent(*file, 0, content);
        (owner.marriage ? Attch_SetMrgOwner : Attch_SetIndOwner)(*file, photo, owner.number);
        for (const FIELDCODE text : {ATTCH_CAPTION, ATTCH_CATEGORY, ATTCH_DESCRIPTION})
            Attch_SetText(*file, photo, text, Mark(texts, where + ", text"));
        // The next position behind the fixed ones: with two items in the scrapbook, the third goes
        // to AttchFixedPositions + 3.
        Rec_SetAttch(*file, owner, AttchFixedPositions + 1 + Rec_GetScrapbookCount(*file, owner), photo);
        return photo;
    }

    // Puts a mark into every kind of field that a person has here: facts, address, names, notes,
    // citations and three pictures. The person must exist already; the name given here serves only
    // to describe the places.
    void FillIndividual(RecordNo n, Audience who, const std::string& name) {
        const auto mark = [&](const std::string& where) { return Mark(who, name + ", " + where); };
        for (FIELDCODE fact = IND_LINE_0; fact <= IND_LINE_14; ++fact) {
            const std::string where = "fact " + std::to_string(fact - IND_LINE_0);
            // Somebody who may be living gets no burial, which would say that she is dead, and no
            // fact dated by IND_DATE_1 either. Both occurrences and the citation are skipped with
            // it.
            if (const FIELDCODE date = Field_FactPart(fact, FactDate);
                who == Living && (date == IND_DATE_1 || date == DataRule_BurialField(*file)))
                continue;
            // Two occurrences with a mark each, so that a copy which filters only the first one is
            // found out.
            for (const int occurrence : {0, 1}) Ind_SetFactLine(*file, n, fact, mark(where), occurrence);
            // The citation hangs on the date part of the fact, so it has to be kept or dropped
            // together with a fact that it isn't stored in.
            Cite_Add(*file, IndRef(n), Field_FactPart(fact, FactDate), CitationOf(who, name + ", " + where));
        }
        // The name of a fact of one's own is typed text as well, so it carries a mark beside the
        // fact's text.
        Ind_SetFactLine(*file, n, Fact(mark("name of a fact"), FactText), mark("own fact"));
        // Per is dead and his facts may go into a private copy, but his address is also that of
        // Liv, who lives. His address marks are therefore Living ones, and a copy that judges by
        // the owner alone fails.
        for (const FIELDCODE field :
             {IND_STREET_1, IND_STREET_2, IND_CITY, IND_STATE, IND_ZIP, IND_COUNTRY, IND_PHONE})
            Ind_SetFactLine(*file, n, field,
                            Mark(n == per ? Living : who, name + ", where the widow lives, too"));
        Ind_SetFactLine(*file, n, IND_MEDICAL, mark("medical notes"));
        Ind_SetName(*file, n, IND_NAME, Name_SetText(mark("other name")), 1);
        Ind_SetName(*file, n, IND_AKA, Name_SetText(mark("alternate name")));
        Ind_SetTitle(*file, n, mark("title"));
        Ind_SetRefNum(*file, n, mark("reference"));
        Cite_Add(*file, IndRef(n), IND_NAME, CitationOf(who, name + ", name"));
        Note_Set(*file, IndRef(n), mark("note"));
        // What the camera wrote and the path are the user's alone even if the person is long dead.
        // For a living person they count as hers, like the caption.
        AddPhoto(IndRef(n), who, who == Living ? Living : Own, name + ", photo", false);
        AddPhoto(IndRef(n), who, who == Living ? Living : Own, name + ", cropped photo", true);
        const std::string object = name + ", photo as an object";
        // The same kind of photo, but stored as a plain object with its file name and bytes
        // instead of through Pic_New. The camera's data must be found on this way, too.
        AddObject(IndRef(n), who, object,
                  Obj_MakeContent(
                      {"photo.jpg", Obj_Share(PhotoFile(who == Living ? Living : Own, object)), false}));
    }
    // Like FillIndividual for a marriage, with the same rule for the camera's data. A marriage
    // counts as Living if one of the two may be living, or if the user marked it.
    void FillMarriage(RecordNo n, Audience who, const std::string& name) {
        for (FIELDCODE fact = MRG_LINE_0; fact <= MRG_LINE_2; ++fact)
            for (const int occurrence : {0, 1})
                Mrg_SetFactLine(*file, n, fact, Mark(who, name + ", fact"), occurrence);
        Cite_Add(*file, MrgRef(n), MRG_DATE_0, CitationOf(who, name));
        Mrg_SetRefNum(*file, n, Mark(who, name + ", reference"));
        Note_Set(*file, MrgRef(n), Mark(who, name + ", note"));
        AddPhoto(MrgRef(n), who, who == Living ? Living : Own, name + ", photo", false);
    }

    static BookText TextOf(std::u16string_view plain) {
        BookText text;
        RichBuilder out(text.doc);
        out.BeginParagraph({}, {});
        out.Add(plain);
        return text;
    }

    // What somebody typed for a chart, a saved view and a book, and who is named in it.
    void FillViews(Audience who, const std::u16string& name, RecordNo shown) {
        const std::string whose = ToUtf8(name);
        // The person's full name stands before each mark, as in "Liv Moe qzL017", so the text can
        // be recognized as telling of her.
        const auto typed = [&](const char* where) { return name + u" " + Mark(who, whose + "'s " + where); };
        // Each audience has its own permanent chart; on a shared one the second call would
        // overwrite title and footnote of the first.
        const RecordNo chart =
            Style_GetPermanent(*file, who == Living ? PermDescendantTree : PermAncestorTree);
        Style_SetString(*file, chart, Opt::Title, typed("title of a chart"));
        Style_SetString(*file, chart, Opt::Footnote, typed("footnote"));
        Book_SetItemPerson(*file,
                           BookList_Add(*file, Book_GetSavedViews(*file), BookMaxItems,
                                        {BookAncestorTree, typed("saved view")}, {shown, 0}),
                           {shown, 0});
        const RecordNo book = BookList_NewBook(*file, typed("book"), u"Ann");
        const BookItem text = BookList_Add(*file, book, BookMaxItems, {BookTextItem, typed("chapter")}, {});
        BookText_Save(*file, text, TextOf(u"Of " + typed("chapter's text")));
        const BookItem by_given_name =
            BookList_Add(*file, book, BookMaxItems, {BookTextItem, typed("other chapter")}, {});
        // Cuts at the first space: "Liv Moe" gives "Liv". The chapter then says "That summer Liv
        // was ill.", which a search for the full name would miss.
        const std::u16string given = name.substr(0, name.find(u' '));
        BookText_Save(*file, by_given_name,
                      TextOf(u"That summer " + given + u" was ill. " +
                             Mark(who, whose + "'s chapter that gives no surname")));
    }

    // Puts a duplicate on the chart, not the picture itself, and flags it as owned by a style. The
    // number is one more than the pictures already there, so the first gets 1.
    void PlaceOnChart(RecordNo picture, RecordNo chart) {
        std::vector<PlacedPicture> pictures = BoxDelta_LoadPictures(*file, chart);
        const RecordNo placed = Pic_DuplicateWithOrigin(*file, picture);
        Attch_SetFlag(*file, placed, ATTCH_STYLE_OWNER, true);
        pictures.push_back({placed, static_cast<std::uint32_t>(pictures.size() + 1)});
        BoxDelta_StorePictures(*file, chart, pictures);
    }

    // The order counts: first what stays in the file, then what is deleted, and last the step that
    // is undone. Deleted things must have been really stored before, or there would be no remains
    // to look for.
    void MakeFamily() {
        FillIndividual(ole, Anybody, "Ole");
        FillIndividual(liv, Living, "Liv");
        FillIndividual(per, Stranger, "Per");
        FillMarriage(Family(ole, Person(u"Kari Dahl", SexFemale, u"1852", u"1930")), Anybody,
                     "Ole's marriage");
        // Per is dead, but the marriage tells of Liv as well, so all of it is Living.
        FillMarriage(Family(per, liv), Living, "Liv's marriage");
        FillViews(Anybody, u"Ole Berg", ole);
        FillViews(Living, u"Liv Moe", liv);

        // A dead couple that the user marked "Private", and a map of his own.
        const RecordNo secret = Family(Person(u"Jon Dahl", SexMale, u"1850", u"1930"),
                                       Person(u"Ida Dahl", SexFemale, u"1852", u"1930"));
        // Both died in 1930, so only the status set below can hold this marriage back. Its marks
        // are Living ones because the same tests must forbid them.
        FillMarriage(secret, Living, "marked marriage");
        constexpr int status_private = 8;
        Mrg_SetStatus(*file, secret, status_private);
        // This is the chart that bears Ole's title, which may be given away. The path has to go
        // although the chart stays.
        Style_SetString(*file, Style_GetPermanent(*file, PermAncestorTree), Opt::MapFile,
                        u"/home/" + Mark(Own, "folder of a map") + u"/farm.map");

        // A picture that its owner no longer has.
        const RecordNo portrait = AddPhoto(IndRef(liv), Living, Living, "Liv's picture on a chart", false);
        // Liv's picture lands on the chart made for Ole. It must be placed before the original is
        // detached; afterwards no owner tells that it shows somebody living, only the origin that
        // the duplicate keeps.
        PlaceOnChart(portrait, Style_GetPermanent(*file, PermAncestorTree));
        Rec_DetachAttch(*file, portrait);

        UserInfo_Store(*file, {.first = u"Ann", .last = u"Lee", .address1 = Mark(User, "user's address")});
        Journal journal(*file);
        journal.SetText(journal.Add(TodoOwn), TODO_NOTE1, Mark(Own, "to-do item"));
        // The list of words typed earlier into a field is no part of any person's record, so
        // filtering people alone would leave it in the file.
        FastField_GetList(*file, IND_LINE_0)->Add(Mark(Own, "word typed before"));
        Undo_BeginAction(*file, 0);

        // Deleted: a person, a picture, a note; and what was undone.
        const RecordNo gone = Person(u"Gone Berg", SexMale, u"1800", u"1870");
        FillIndividual(gone, Deleted, "deleted person");
        const RecordNo lost_picture = AddPhoto(IndRef(ole), Deleted, Deleted, "deleted picture", false);
        // The boy has no other marks; his note is stored here only to be emptied again below.
        Note_Set(*file, IndRef(kid), Mark(Deleted, "deleted note"));
        Undo_BeginAction(*file, 0);
        Rec_DeleteWithLinks(*file, gone);
        // Deleting the person takes away the citations but not the sources they used. Those have
        // no use left and are deleted one by one, while sources still cited have a count and stay.
        for (const RecordNo source : Cite_ListSources(*file))
            if (!Source_GetUseCount(*file, source)) Cite_DeleteSource(*file, source);
        Rec_DetachAttch(*file, lost_picture);
        Note_Set(*file, IndRef(kid), {});
        Undo_BeginAction(*file, 0);
        // Overwrites Ole's phone number in an action of its own. Undo_Toggle then takes the step
        // back, so the mark has left the record and can remain only in what is kept for undoing.
        Ind_SetFactLine(*file, ole, IND_PHONE, Mark(Deleted, "undone step"));
        Undo_Save(*file);
        Undo_Toggle(*file);
    }

    // ---- what the receiver finds ----

    static void Unpack(CompoundStorage& storage, std::string& all) {
        for (const CompoundElement& element : storage.Elements()) {
            std::unique_ptr<CompoundStorage> folder;
            std::unique_ptr<CompoundStream> stream;
            // Kind 1 is a folder in a compound file and is entered recursively; anything else is
            // read as a stream.
            if (element.kind == 1 && storage.OpenStorage(element.name, folder) == S_OK) {
                Unpack(*folder, all);
            } else if (storage.OpenStream(element.name, stream) == S_OK) {
                std::string bytes(stream->Size(), '\0');
                std::size_t done = 0;
                stream->ReadAt(0, bytes.data(), bytes.size(), done);
                // The line break keeps the end of one stream and the start of the next from
                // joining into a mark that is in neither.
                all += bytes + '\n';
            }
        }
    }

    // The bytes as they lie on the disk, free pages too, and each part of a family file in one piece.
    static std::string BytesOf(const std::string& path) {
        // A compound file is stored in sectors that needn't be neighbours, so a mark may be torn
        // apart in the raw bytes and whole only in its stream. A GEDCOM file is no compound file
        // and adds nothing beyond its raw bytes.
        std::string all = File_ReadAll(path).value_or("");
        std::unique_ptr<CompoundStorage> root;
        if (StgOpenStorage(path, StgReadShared, root) == S_OK) Unpack(*root, all);
        return all;
    }

    // Marks in either form of letters.
    static std::set<std::string> MarksIn(const std::string& bytes) {
        std::set<std::string> found;
        // Step 1 reads one byte for a letter, step 2 reads UTF-16 with the low byte first. So
        // "qzL017" is found in 6 bytes as well as in 12.
        for (const std::size_t step : {1, 2})
            for (std::size_t at = 0; (at = bytes.find('q', at)) != bytes.npos; ++at) {
                std::string mark;
                for (std::size_t i = at; i < bytes.size() && mark.size() < 6; i += step) {
                    // In the wide form the byte after each letter must be zero; otherwise this is
                    // no plain letter and the candidate is given up.
                    if (step == 2 && i + 1 < bytes.size() && bytes[i + 1]) break;
                    mark += bytes[i];
                }
                if (mark.size() == 6 && mark.starts_with("qz") &&
                    mark.find_first_not_of("0123456789", 3) == mark.npos)
                    found.insert(mark);
            }
        return found;
    }

    void ExpectClean(const std::string& what, const std::string& path, std::string_view forbidden) {
        // A failed ASSERT leaves only this method, so the calling test goes on with its other
        // files.
        ASSERT_TRUE(File_Exists(path)) << what;
        std::map<std::string, std::string> leaks;
        int others = 0;
        for (const std::string& mark : MarksIn(BytesOf(path)))
            if (forbidden.find(mark[2]) != forbidden.npos)
                leaks[places_.at(std::stoul(mark.substr(3)))] = mark;
            else
                ++others;
        // An empty or broken copy would have no leaks either. More than 60 different permitted
        // marks prove that the search had something to look through.
        EXPECT_GT(others, 60) << what << " lacks what it should hold";
        std::string told;
        for (const auto& [place, mark] : leaks) told += "  " + mark + " " + place + "\n";
        EXPECT_TRUE(leaks.empty()) << what << " tells:\n" << told;
    }
    // Restores the backup into a file of its own and searches that, as the marks are to be judged
    // in what a receiver would unpack. The head of the backup itself is looked at separately.
    void ExpectCleanBackup(const std::string& what, const std::string& path, std::string_view forbidden) {
        const ScopedTempFile restored(File_TempFile("restored.vkw"));
        ASSERT_TRUE(Backup_Restore(restored.path(), path)) << what;
        std::string header = File_ReadAll(path).value().substr(0, 1180);
        // Without the zero bytes a path in UTF-16 reads like one in single bytes, so one search
        // finds the folder in both forms.
        std::erase(header, '\0');
        EXPECT_EQ(header.find(File_Split(path).folder), header.npos) << what << " tells the user's folders";
        ExpectClean(what, restored.path(), forbidden);
    }
    // Whatever picture is left has no more pixels than are shown.
    void ExpectPicturesAsShown(const std::string& path) {
        const std::unique_ptr<FamilyFile> copy = Db_Open(path);
        int pictures = 0;
        // Goes through all records by number from 1 and picks out the pictures.
        for (RecordNo n = 1; n < Aux_GetCount(*copy); ++n) {
            if (!Attch_IsAttch(*copy, n) || !Obj_IsPicture(*copy, n)) continue;
            const StoredPicture picture = Pic_Load(*copy, n);
            // A cropped photo shows 300 by 300. If the copy's file still had 800 by 600, the part
            // cut away would be given along, and the sizes would differ here.
            EXPECT_EQ(picture.file.info().size, picture.size()) << n;
            EXPECT_EQ(static_cast<std::uint32_t>(picture.size().cx), Attch_GetNumber(*copy, n, ATTCH_WIDTH));
            ++pictures;
        }
        // Without this, a copy that lost all pictures would pass.
        EXPECT_GT(pictures, 0);
        Db_Abandon(*copy);
    }

    std::vector<std::string> places_;
    // Members are initialized before the constructor's body, so these four exist when MakeFamily
    // runs. Liv has no year of death and is the one who may be living.
    const RecordNo ole = Person(u"Ole Berg", SexMale, u"1850", u"1920"),
                   liv = Person(u"Liv Moe", SexFemale, u"1990"),
                   per = Person(u"Per Moe", SexMale, u"1985", u"2015"),
                   kid = Person(u"Tor Dahl", SexMale, u"1880", u"1890");
    const ScopedTempFile out{File_TempFile("given.vkw")};
};

TEST_F(GivenAway, ThePrivateCopyAndWhatIsMadeOfIt) {
    std::unique_ptr<FamilyFile> copy = Db_Create(out.path());
    Privatize_Copy(*file, *copy);
    const ScopedTempFile gedcom(File_TempFile("given.ged")), backup(File_TempFile("given.fbc"));
    Ged_Export(*copy, gedcom.path(), {});
    const std::string text = File_ReadAll(gedcom.path()).value();
    for (const char* word : {"DATE PRIVATE", "DATE DEAD"}) EXPECT_EQ(text.find(word), text.npos) << word;
    EXPECT_TRUE(Backup_Run(copy, backup.path(), true));
    // Closed before the checks, as they read the file from the disk.
    Db_Close(copy);
    ExpectClean("private copy", out.path(), "LDO");
    ExpectClean("GEDCOM of the private copy", gedcom.path(), "LDO");
    ExpectCleanBackup("backup of the private copy", backup.path(), "LDO");
    ExpectPicturesAsShown(out.path());
}

TEST_F(GivenAway, ACopyOfTheWholeFile) {
    Main_CopyEverybody(*file, out.path());
    // A full copy remains the user's own data, so living people and private things belong in it.
    // Only what was deleted or undone must be gone.
    ExpectClean("copy of the file", out.path(), "D");
}

TEST_F(GivenAway, ThePeopleOfAView) {
    const ScopedTempFile gedcom(File_TempFile("given.ged")), backup(File_TempFile("given.fbc"));
    // Marks left from before would add people to the view; after this Ole is the only one in it.
    Cache_ClearMarks(*file);
    file->marks.Set(ole, true);
    Main_CopyMarked(*file, out.path());
    Main_BackupMarked(*file, backup.path());
    Ged_Export(*file, gedcom.path(), {.mark = IND_TEMP_1});
    ExpectClean("people of a view", out.path(), "LDOSU");
    ExpectCleanBackup("backup of the people of a view", backup.path(), "LDOSU");
    ExpectClean("GEDCOM of the people of a view", gedcom.path(), "LDS");
    ExpectPicturesAsShown(out.path());
}

TEST_F(GivenAway, WhatIsSentToTheWebService) {
    const ScopedTempFile package(File_TempFile("given.fbc"));
    ASSERT_TRUE(Package_Write(*file, {.home_page = HomePagePeople()}, package.path()));
    ExpectCleanBackup("home page", package.path(), "LDOU");
    // The next package gets the same path. With the old one gone, the check can't look at the
    // former by mistake.
    File_Delete(package.path());
    ASSERT_TRUE(
        Package_Write(*file, {.home_page = HomePagePeople{.chosen = std::vector{ole}}}, package.path()));
    // Only Ole is chosen here, so marks of Strangers are forbidden in addition to those of the
    // full home page.
    ExpectCleanBackup("home page of one", package.path(), "LDOSU");
    File_Delete(package.path());
    ASSERT_TRUE(Package_Write(*file, {.contributor = UserInfo{u"Ann"}}, package.path()));
    // A contribution may hold living people, so L isn't forbidden, but the user's address and
    // private things are.
    ExpectCleanBackup("contribution", package.path(), "DOU");
}

TEST_F(GivenAway, TheContainersOfADisc) {
    const std::string folder = File_TempFile("disc") + "/";
    std::filesystem::create_directories(folder);
    while (Book_Count(*file) > 1) Book_Delete(*file, Book_GetAt(*file, 1));  // no disc takes them
    Main_CopyEverybody(*file, folder + "in.vkw");
    // Runs the program as a process of its own, with its path and the batch switch put before the
    // given arguments. A failure shows what the program reported and doesn't end the test.
    const auto run = [&](std::vector<std::string> arguments) {
        arguments.insert(arguments.begin(), {VINEKEEP_PROGRAM, "--batch"});
        const ProcessResult result = Process_Run({.arguments = arguments, .most_seconds = 120});
        EXPECT_TRUE(result.succeeded()) << result.errors;
    };
    run({"RPXALL", "-INFILE:" + folder + "in.vkw"});
    for (const std::string name : {"30", "40", "50"}) {
        // Turns a container back into a family file with the same base name, which the checks can
        // open and unpack.
        run({"CMVCONV", folder + name + ".CMV"});
        ExpectClean("container " + name, folder + name + ".vkw", "LDOU");
    }
    ExpectPicturesAsShown(folder + "50.vkw");
    std::filesystem::remove_all(folder);
}

}  // namespace
