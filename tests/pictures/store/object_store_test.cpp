/*
 * Checks how pictures and objects are stored in the family file: sharing, replacing and undoing,
 * the bytes of the records, what the file's check finds, and the sizes handed out for screen,
 * paper and web. Most tests store something with Add, change it through Obj_RunAction or by
 * writing a part directly, and then draw it, read it back or run the check. Reopen stands between
 * the steps where the file itself has to hold the result, not just the memory.
 */
#include "storage/objects/object_store.h"

#include "pictures/picture_test.h"
#include "pictures/store/embedded_file.h"
#include "pictures/store/picture_cache.h"
#include "platform/ui/drawing/picture.h"
#include "storage/books/book_objects.h"
#include "storage/styles/style.h"
#include "support/kept_text.h"
#include "texts/undo.h"

namespace {

// The previews of a plain colour are JPEG files, and nearly right.
bool Near(ColorRef a, ColorRef b) {
    // Adds up the differences of red and blue and leaves green out, so it suits only colours that
    // differ in those two.
    return std::abs(Color_Red(a) - Color_Red(b)) + std::abs(Color_Blue(a) - Color_Blue(b)) < 8;
}

}  // namespace

TEST_F(PictureTest, FourTurnsInFourEditsLeaveBytesAndPixelsAsTheyWere) {
    const PictureFile original(Obj_Share(Image_EncodeJpeg(Speckled({40, 30}), 70)));
    const RecordNo photo = Add(*Pic_MakeContent(Pic_New(original)));
    for (int turn = 1; turn <= 4; ++turn) {
        StoredPicture picture = Pic_Load(*file, photo);
        // Each round loads the stored picture with its edits and adds one quarter turn, so the
        // fourth must cancel the other three.
        picture.edit.Turn(1);
        Obj_RunAction(*file, Undo::EditPicture,
                      [&] { Obj_ReplaceContent(*file, photo, *Pic_MakeContent(picture), false); });
        // 40 x 30 pixels give 1000 x 750 units, 25 to a pixel. After an odd number of turns the
        // sides are swapped.
        EXPECT_EQ(Obj_GetSize(*file, photo), turn % 2 ? (Size{750, 1000}) : (Size{1000, 750}));
    }
    Reopen();
    // The JPEG must be the very same bytes: encoding it again at each turn would lose a little
    // every time.
    EXPECT_EQ(*Pic_Load(*file, photo).file.bytes(), *original.bytes());
    EXPECT_EQ(PixelsOf(Pic_Load(*file, photo).Render()), PixelsOf(original.Render()));
    EXPECT_EQ(Findings(), std::set<int>());
}

TEST_F(PictureTest, AChangeIsForAllWhoShareOrForOneAndUndoShowsTheOldPicture) {
    // Duplicates share one object, so all three show the same stored picture until one is replaced
    // alone.
    const RecordNo first = Add(kRed), second = Own(Attch_Duplicate(*file, first, 0)),
                   third = Own(Attch_Duplicate(*file, first, 0));
    const auto replace = [&](RecordNo which, ColorRef color, bool alone) {
        Obj_RunAction(*file, Undo::EditPicture, [&] {
            Obj_ReplaceContent(*file, which, ContentOf(Plain({9, 9}, color)), alone);
        });
    };
    replace(first, kBlue, true);
    EXPECT_EQ((std::vector{Shown(first), Shown(second), Shown(third)}), (std::vector{kBlue, kRed, kRed}));
    // By now only second and third still share, so this change reaches both, and third shows it
    // without being named.
    replace(second, kBlue, false);
    EXPECT_EQ(Shown(third), kBlue);
    Undo_Toggle(*file);
    EXPECT_EQ(Shown(third), kRed);
    replace(second, kGrey, false);  // takes the id that the undone action had, and that was drawn
    // Blue was drawn under this id before the undo. A drawing kept from then would show here
    // instead of grey.
    EXPECT_EQ(Shown(third), kGrey);
    // Unsharing gives second an object of its own; third keeps the old one and its look.
    Obj_RunAction(*file, Undo::PictureInformation, [&] { Obj_Unshare(*file, second); });
    EXPECT_NE(Attch_GetObj(*file, second), Attch_GetObj(*file, third));
    EXPECT_EQ(Shown(third), kGrey);
    Reopen();
    EXPECT_EQ(Findings(), std::set<int>());
}

TEST_F(PictureTest, ABooksTextGoesOnShowingPicturesThatChange) {
    const RecordNo first = Add(kRed), second = Own(Attch_Duplicate(*file, first, 0)),
                   third = Own(Attch_Duplicate(*file, first, 0));
    const BookItem text = Book_InsertItem(*file, Book_New(*file, u"The Bergs"), BookTextItem);
    Book_SetItemStyle(*file, text, Style_CopyToFile(*file, Style_GetPermanent(*file, PermTimeline), *file));
    std::vector<BookObjEntry> shown;
    // Each entry notes the attachment together with the object it had at the time. When the object
    // changes, the list in the book has to follow.
    for (const RecordNo picture : {first, second, third})
        shown.push_back({picture, Attch_GetObj(*file, picture)});
    Book_WriteObjectList(*file, text, shown);
    // The changes build on each other: first leaves the shared object, then second and third
    // change together, then second gets its own copy.
    const std::pair<const char*, std::function<void()>> changes[] = {
        {"for one",
         [&] {
             Obj_ReplaceContent(*file, first, ContentOf(Plain({9, 9}, kBlue)), true);
         }},
        {"for all",
         [&] {
             Obj_ReplaceContent(*file, second, ContentOf(Plain({9, 9}, kGrey)), false);
         }},
        {"its own copy", [&] { Obj_Unshare(*file, second); }}};
    for (const auto& [what, change] : changes) {
        Obj_RunAction(*file, Undo::EditPicture, change);
        // The list is read anew after each change, and all three entries must hold, not only that
        // of the changed picture.
        for (const BookObjEntry& entry : Book_ReadObjectList(*file, text))
            EXPECT_TRUE(BookObj_IsValid(*file, entry)) << what << ' ' << entry.attachment;
    }
}

TEST_F(PictureTest, AnActionThatFailsLeavesNothingAndSparesTheOneBefore) {
    const RecordNo kept = Add(kRed);
    // Add has stored the picture and entered it into the scrapbook before the error comes, so both
    // must be taken back.
    EXPECT_FALSE(Obj_RunAction(*file, Undo::InsertPicture, [&] { Add(kBlue), Error(ErrorDiskFull); }));
    Reopen();
    // Counted after reopening: only the picture from before the failed action may be in the file.
    EXPECT_EQ(Rec_GetScrapbookCount(*file, IndRef(anna)), 1);
    EXPECT_EQ(Shown(kept), kRed);
    EXPECT_EQ(Findings(), std::set<int>());
}

TEST_F(PictureTest, ObjectsLieWhereExistingFilesHaveThem) {
    const RecordNo letter = Add(Obj_MakeContent({"letter.txt", Obj_Share("Dear Anna")})), photo = Add(kRed);
    // Collects the streams that can't be opened, so an empty string means that all are there, and
    // a failure names the missing ones.
    const auto missing = [&](RecordNo of, std::initializer_list<std::u16string_view> streams) {
        std::unique_ptr<CompoundStorage> storage;
        file->storage->OpenStorage(ObjStore_StreamName(Attch_GetObj(*file, of)), storage);
        std::string names;
        for (const std::u16string_view name : streams)
            if (std::unique_ptr<CompoundStream> stream; storage->OpenStream(name, stream) != S_OK)
                names += ToUtf8(name) + ' ';
        return names;
    };
    EXPECT_EQ(missing(letter, {u"CONTENT", u"NAME", u"\3OBJSITE.DB"}), "");
    EXPECT_EQ(missing(photo, {u"\3IMAGE.DB", u"PREVIEW", u"\3THUMBNAIL.DB", u"\3OBJATTCH.DB"}), "");
}

// Byte by byte, as docs/family-file.md has them: other programs and older files know no other form.
TEST_F(PictureTest, RecordsHaveTheirFieldsInTheirPlaces) {
    std::string text;
    const auto note = [&](const std::string& heading, const std::string& record) {
        text += heading + ", " + std::to_string(record.size()) + " bytes\n";
        // Rows of 16 bytes, with their offset. Rows of zeros are left out, and the length in the
        // heading still tells of them.
        for (std::size_t at = 0; at < record.size(); at += 16) {
            const std::string row = record.substr(at, 16);
            if (row.find_first_not_of('\0') == row.npos) continue;
            text += "  " + std::to_string(at) + ":";
            // As unsigned char, or bytes from 128 on would be printed as negative numbers.
            for (const unsigned char byte : row) text += " " + std::to_string(byte);
            text += "\n";
        }
    };
    // Five bytes that all differ, so the kept text shows the order in which the id is written.
    constexpr FILEID id = 0x123456789A;
    note("picture from a file",
         Obj_EncodeAttchData({.kind = PictureFromFile, .compression = 3, .file_name = u"/a/b.png"}, id));
    note("picture from a Photo CD", Obj_EncodeAttchData({.kind = PicturePhotoCd,
                                                         .file_name = u"c.pcd",
                                                         .disc = u"123456789012",
                                                         .number = 9,
                                                         .resolution = 3},
                                                        id));
    note("embedded file", Obj_EncodeSiteData({.extent = {1000, 700}, .type_name = u"Text"}));
    note("shown as an icon",
         Obj_EncodeSiteData({.extent = {1000, 700}, .as_icon = true, .type_name = u"Sheet"}));
    ExpectAsKept("object_records", text);
}

TEST_F(PictureTest, TheCheckFindsWhatIsWrongWithARecord) {
    const RecordNo letter = Add(Obj_MakeContent({"letter.txt", Obj_Share("Dear Anna")})), photo = Add(kRed);
    std::string text;
    for (const auto& [attachment, part, length] :
         {std::tuple(photo, ObjPart::AttchData, 802), {letter, ObjPart::SiteData, 132}}) {
        const FILEID id = Attch_GetObj(*file, attachment);
        const std::string sound = Ole_ReadStream(*file, id, part).value();
        EXPECT_EQ(std::ssize(sound), length);
        // Tries every second offset up to 48 and then one in 59. For the 132 bytes of SiteData
        // these are 0, 2, ... 48 and 107, which makes 26 damaged records. The byte after each is
        // overwritten.
        for (int at = 0; at < length; at += at < 48 ? 2 : 59) {
            // Starts from the sound record each time, so exactly one byte can be wrong.
            std::string damaged_record = sound;
            damaged_record[at + 1] = '\xFF';
            Ole_WriteStream(*file, id, part, damaged_record);
            const std::set<int> findings = Findings();
            if (findings.empty()) continue;  // a name may be anything
            text += (attachment == photo ? "picture, byte " : "object, byte ") + std::to_string(at + 1) + ":";
            for (const int finding : findings) text += " " + std::to_string(finding);
            text += "\n";
        }
        // Restores the record, or its findings would mix with those of the next one, and the check
        // after the loop would fail.
        Ole_WriteStream(*file, id, part, sound);
    }
    EXPECT_EQ(Findings(), std::set<int>());
    ExpectAsKept("object_findings", text);
}

TEST_F(PictureTest, ToneIsAppliedOnlyWhileDrawing) {
    const RecordNo photo = Add(kGrey);
    Obj_SetContrast(*file, photo, -50);
    // Contrast -50 brings 0x40 nearer to the middle, to 0x50. Brightness 100 then lifts that to
    // 0x90, and a faded picture at 200 ends in white.
    EXPECT_EQ(Shown(photo), 0x505050u);
    EXPECT_EQ(Shown(photo, 60, 0, 100), 0x909090u);
    EXPECT_EQ(Shown(photo, 60, ObjFaded, 200), 0xFFFFFFu);
    // The loaded picture still has its old grey, so the contrast is kept beside the pixels and not
    // worked into them.
    EXPECT_EQ(Image_GetPixel(Pic_Load(*file, photo).Render(), {}), kGrey);
}

TEST_F(PictureTest, PaperWithoutColoursGetsGreyPictures) {
    const RecordNo photo = Add(kRed);
    for (const bool use_color : {true, false}) {
        PictureDevice paper;
        Obj_Draw(Gfx_BeginRender(paper, paper, use_color), *file, photo, {0, 0, 60, 60}, 0);
        // What was drawn on the paper device is a recording; it is played into an image so that a
        // pixel can be read.
        const MetaFilePict picture = MetaFile_SetPict(60, 60, 2400, 2400, paper.Close());
        const PicImage image = Image_Draw({60, 60}, [&](Device device) {
            MetaFile_Play(device, {0, 0, 60, 60}, picture);
        });
        const ColorRef shown = Image_GetPixel(image, {30, 30});
        // Pure red has a red channel far above its blue one. In grey both are equal, so the
        // comparison must agree with use_color.
        EXPECT_EQ(Color_Red(shown) != Color_Blue(shown), use_color);
    }
}

TEST_F(PictureTest, PaperAndTheWebGetNoMorePixelsThanTheyNeed) {
    const RecordNo photo = Add(ContentOf(Plain({1600, 1200}, kRed)));
    // At 25 units a pixel this would be 40000 wide. It is held to 19200, with the height in
    // proportion.
    EXPECT_EQ(Obj_GetSize(*file, photo), (Size{8 * 2400, 6 * 2400}));
    // Asked for less, the picture comes reduced; asked for 4000 x 3000, it comes with the pixels
    // it has and isn't enlarged.
    EXPECT_EQ(PicImage_GetSize(Pic_GetPixels(*file, photo, {300, 225})), (Size{300, 225}));
    EXPECT_EQ(PicImage_GetSize(Pic_GetPixels(*file, photo, {4000, 3000})), (Size{1600, 1200}));
    EXPECT_EQ(Image_Probe(Pic_ExportJpeg(*file, photo, 800))->size, (Size{800, 600}));
}

TEST_F(PictureTest, ADamagedPictureShowsAsSuchAndIsLeftAlone) {
    // Three pictures: one whose image part is unreadable while its other parts stay, one with a
    // kind and a size but no parts at all, and a sound one.
    NewContent spoilt = ContentOf(Plain({600, 400}, kRed));
    spoilt.parts[ObjPart::Image] = Obj_Share("no reader knows this");
    const RecordNo unknown = Add(spoilt), empty = Add({.kind = PictureFromFile, .size = {5, 5}}),
                   sound = Add(kRed);
    Reopen();
    // From far below the stored 600 x 400 to above its width; the sound picture must show at each
    // size, too.
    for (const int pixels : {60, 200, 700}) {
        EXPECT_FALSE(Pic_GetPixels(*file, unknown, {pixels, pixels}));
        EXPECT_NE(Shown(empty, pixels), 0xFFFFFFu);  // the symbol
        EXPECT_TRUE(Near(Shown(sound, pixels), kRed));
    }
    EXPECT_EQ(Pic_ExportJpeg(*file, unknown, 800), "");
    EXPECT_EQ(Findings(), (std::set{43010, 43020, 43040, 43050}));
    // Showing and exporting must not repair anything: the missing record is still missing, and
    // there is nothing to undo.
    EXPECT_FALSE(Ole_StreamSize(*file, Attch_GetObj(*file, empty), ObjPart::AttchData));
    EXPECT_EQ(Cache_GetUndoState(*file), UndoNothing);
    // Tells the base fixture that the file is left with findings on purpose.
    damaged = true;
}

TEST_F(PictureTest, TheCheckKnowsBothRecords) {
    // Each case puts one value at one offset of a fresh record. The last one expects no finding:
    // at offset 2 the value \x80 is accepted, while \x82 is reported.
    const struct {
        bool picture;
        int at;
        char value;
        std::set<int> findings;
    } cases[] = {{true, 14, 10, {43060}},     {true, 600, 1, {43290}}, {true, 8, 99, {43050}},
                 {false, 2, '\x82', {42020}}, {false, 22, 2, {42060}}, {false, 9, '\x80', {42041}},
                 {false, 131, 1, {42090}},    {false, 2, '\x80', {}}};
    for (const auto& c : cases) {
        // Opens an action that the rollback below takes back, so each case meets a file without
        // the damage of the one before.
        Undo_BeginAction(*file, 0);
        const FILEID id =
            Attch_GetObj(*file, c.picture ? Add(kRed) : Add(Obj_MakeContent({"a.txt", Obj_Share("a")})));
        const ObjPart part = c.picture ? ObjPart::AttchData : ObjPart::SiteData;
        std::string record = *Ole_ReadStream(*file, id, part);
        record[c.at] = c.value;
        Ole_WriteStream(*file, id, part, record);
        EXPECT_EQ(Findings(), c.findings) << c.at;
        Cache_Rollback(*file);
    }
}

TEST_F(PictureTest, APathThatIsTooLongIsLeftOut) {
    // With 301 characters the path is dropped as a whole, not cut short, since a shortened path
    // would name another file.
    const std::string long_path = '/' + std::string(300, 'x');
    EXPECT_EQ(Pic_GetFileName(*file, Add(kRed)), u"/photos/mill.png");
    EXPECT_EQ(
        Pic_GetFileName(*file,
                        Add(*Pic_MakeContent(Pic_New(PictureFile::FromPixels(Plain({9, 9}, 0)), long_path)))),
        u"");
}

TEST_F(PictureTest, ALargeObjectIsStoredBlockByBlock) {
    // Nine megabytes with a changing mark at every thousandth byte, so that blocks which are lost
    // or mixed up are likely to show.
    std::string film(9 << 20, '\0');
    for (std::size_t i = 0; i < film.size(); i += 1000) film[i] = static_cast<char>(i / 1000);
    const RecordNo object = Add(Obj_MakeContent({"film.bin", Obj_Share(film)}));
    // Compared inside EXPECT_TRUE, for EXPECT_EQ would print both films on a failure.
    EXPECT_TRUE(*Obj_LoadEmbedded(*file, Attch_GetObj(*file, object))->bytes == film);
}

TEST_F(PictureTest, AnObjectsNameLeadsNowhereElse) {
    NewContent content = Obj_MakeContent({"letter.txt", Obj_Share("Dear Anna")});
    // Put in after the content was made, as a file from elsewhere might have it. The folders and
    // the leading dot must be gone when it is read.
    content.parts[ObjPart::Name] = Obj_Share("../../.profile");
    EXPECT_EQ(Obj_LoadEmbedded(*file, Attch_GetObj(*file, Add(content)))->name, "profile");
}

TEST_F(PictureTest, AForeignObjectKeepsItsTypeAndCanBeTakenOut) {
    // Makes an older record out of a new one: four bytes less from offset 16 on, and another mark
    // at offset 2. What follows moves up, so offset 22 here was 26 before.
    std::string old_record = Obj_EncodeSiteData({.extent = {2540, 5080}, .type_name = u"Clip"});
    old_record.erase(16, 4);
    old_record[2] = '\x80';
    old_record[22] = 1;  // another class
    const RecordNo object =
        Add({.size = {2540, 5080}, .parts = {{ObjPart::SiteData, Obj_Share(old_record)}}});
    const FILEID id = Attch_GetObj(*file, object);
    // The extent is in hundredths of a millimetre, 2540 to the inch, and the size in 2400 units to
    // the inch, so 5080 becomes 4800.
    EXPECT_EQ(Obj_GetSize(*file, object), (Size{2400, 4800}));
    EXPECT_EQ(Obj_GetInfo(*file, id)->type_name, u"Clip");
    // There is a record but no content, so no embedded file can be loaded; the storage can still
    // be copied out whole.
    EXPECT_FALSE(Obj_LoadEmbedded(*file, id));
    const std::string copy = File_TempFile("foreign.ole");
    ASSERT_TRUE(Ole_ExportStorage(*file, id, copy));
    std::unique_ptr<CompoundStorage> root;
    ASSERT_EQ(StgOpenStorage(copy, StgRead, root), S_OK);
    EXPECT_EQ(root->Elements().size(), 1u);
}
