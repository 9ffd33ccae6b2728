// Pictures in a book's texts: how large they become, and how they are drawn with their captions.

#include "books/text/text_pictures.h"

#include "books/book_test.h"
#include "books/output/item_loop.h"
#include "books/text/editor_window.h"
#include "books/text/text_view.h"
#include "driver/drive.h"
#include "model/people/attachment_list.h"
#include "pictures/pictures_startup.h"
#include "pictures/store/stored_picture.h"
#include "platform/ui/images/image.h"
#include "richtext/rtf/rtf_writer.h"
#include "support/kept_text.h"

namespace {

// A ColorRef has red in its lowest byte, so this is pure red and 0xFF0000 would be blue.
constexpr ColorRef kRed = 0x0000FF;

struct TextPicturesTest : BookTest {
    TextPicturesTest() { Obj_Startup(); }

    // Draws a plain red image, stores it as an object in the file and attaches it to owner behind
    // the pictures that are there already. The content is stored first, because the record number
    // that comes back is what the later calls work on. The last member of the entry is true only
    // when a caption was given.
    BookObjEntry Picture(Size pixels, std::u16string_view caption) {
        const PicImage image = Image_Draw(pixels, [&](Device device) {
            G32_FillRect(device, {0, 0, pixels.cx, pixels.cy}, Brush_Create(kRed));
        });
        const RecordNo picture =
            Obj_StoreContent(*file, 0, *Pic_MakeContent(Pic_New(PictureFile::FromPixels(image))));
        Attch_SetIndOwner(*file, picture, owner);
        // With a count of 0 this is position AttchFixedPositions + 1, the one that the test of the
        // deleted picture empties by hand.
        Rec_SetAttch(*file, IndRef(owner),
                     AttchFixedPositions + 1 + Rec_GetScrapbookCount(*file, IndRef(owner)), picture);
        Attch_SetText(*file, picture, ATTCH_CAPTION, caption);
        return {picture, Attch_GetObj(*file, picture), !caption.empty()};
    }
    // The text item as it is built for paper.
    void Built(const std::function<void(const TextEdView&)>& look) {
        // The view belongs to shown and ends with it, so look may use the reference only while it
        // runs.
        const BookItem item = Add(BookTextItem, u"Text");
        EXPECT_EQ(InWorkspace([&](AppState& app) {
                      const ShownItem shown(app, item);
                      look(static_cast<const TextEdView&>(shown.view()));
                  }),
                  0);
    }

    // The paragraph holds one object and no letters, so Shift+End in the editor has nothing else
    // to select. The object's number 0 is the index of its entry in text.pictures.
    BookItem AddWithPicture() {
        const BookItem item = Add(BookTextItem, u"Text");
        BookText text;
        RichBuilder out(text.doc);
        out.BeginParagraph({}, {});
        out.AddObject({0, 4800, 2500});
        text.pictures = {Picture({200, 100}, {})};
        BookText_Save(*file, item, text);
        return item;
    }
    // The steps are handed over before the editor opens. Both callers end them with Ctrl+W and
    // read the file only after this has returned.
    void Edit(const BookItem& item, const char* steps) {
        main.owner.view = GenWnd_Create(0, {}, WS_CHILD | WS_VISIBLE, {0, 0, 900, 650},
                                        main.owner.main_window, 0, Window_DefProc);
        InWorkspace([&](AppState& app) {
            Drive_Play(steps);
            TextEd_OpenEditor(app, item);
            Drive_Finish();
        });
    }

    // Initialised after BookTest is built but before the constructor body, so the record exists by
    // the time Obj_Startup is called.
    const RecordNo owner = Named(u"Anna Berg", SexFemale);
};

// Three sizes, three captions and three wanted widths make 27 cases. The long caption has 60 times
// 8, so 480 characters, and has to fit into the room together with its picture. The loop checks
// only the limits; the sizes themselves are held by the kept text.
TEST_F(TextPicturesTest, APictureAndItsCaptionFitThePage) {
    std::u16string long_caption;
    for (int word = 0; word < 60; ++word) long_caption += u"caption ";
    std::vector<std::pair<std::string, BookObjEntry>> pictures;
    for (const Size size : {Size{100, 20}, {200, 900}, {1200, 900}})
        for (const std::u16string& caption : {std::u16string(), std::u16string(u"The mill"), long_caption})
            pictures.emplace_back(std::to_string(size.cx) + "x" + std::to_string(size.cy) + ", caption of " +
                                      std::to_string(caption.size()),
                                  Picture(size, caption));
    std::string all;
    Built([&](const TextEdView& view) {
        const Size room = BookObj_Room(view);
        for (const auto& [name, entry] : pictures)
            for (const int wanted : {0, 2400, 99999}) {
                const RichObject sized = BookObj_Sized(view, entry, 3, wanted);
                EXPECT_EQ(sized.number, 3);
                EXPECT_LE(sized.width, room.cx) << name << wanted;
                EXPECT_LE(sized.height, room.cy) << name << wanted;
                // BookObj_WidthOf turns a sized object back into the width to ask for, and asking
                // for that must give an equal object.
                EXPECT_EQ(BookObj_Sized(view, entry, 3, BookObj_WidthOf(sized)), sized)
                    << name << wanted << ": it would shrink each time that the text is opened";
                // A length of ViewInch comes out as 72. The division drops fractions, so a
                // difference of less than a point doesn't show in the kept text.
                const auto points = [](int length) { return std::to_string(length * 72 / ViewInch); };
                all += name + ", " + (wanted ? std::to_string(wanted) + " wide" : "new") + "  @" +
                       points(sized.width) + "x" + points(sized.height) + "\n";
            }
    });
    ExpectAsKept("pictures_in_texts", all);
}

TEST_F(TextPicturesTest, AFrameIsOnlySeenWhereItIsWanted) {
    constexpr ColorRef white = 0xFFFFFF, grey = 0x808080;
    constexpr int units = 24;  // of a pixel
    const BookObjEntry picture = Picture({200, 100}, u"The old mill");
    Built([&](const TextEdView& view) {
        const RichObject sized = BookObj_Sized(view, picture, 0, 4800);
        const Rect place{0, 0, sized.width, sized.height};
        // Both rounds probe the same points: without a brush the border keeps its room and stays
        // white, so the picture and its caption don't move.
        for (const bool framed : {false, true}) {
            const PicImage image =
                Image_Draw({sized.width / units, sized.height / units}, [&](Device device) {
                    // 24 units become one pixel, so a picture 4800 units wide covers 200 pixels,
                    // one for each of its own.
                    DC_SetMapping(device, {{}, {units, units}, {}, {1, 1}});
                    BookObj_Draw(view, Gfx_BeginRender(device, device), picture, place,
                                 framed ? Brush_Create(grey) : nullptr);
                });
            const auto color = [&](int x, int y) { return Image_GetPixel(image, {x / units, y / units}); };
            const int edge = BookObjFrame, below = edge + 2400;  // the picture is twice as wide as high
            // The first two probes lie in the middle of the left and the lower border, the next
            // three just inside the picture's corners and just below it.
            EXPECT_EQ(color(edge / 2, sized.height / 2), framed ? grey : white);
            EXPECT_EQ(color(sized.width / 2, sized.height - edge / 2), framed ? grey : white);
            EXPECT_EQ(color(edge + 50, edge + 50), kRed);
            EXPECT_EQ(color(sized.width - edge - 50, below - 50), kRed);
            EXPECT_EQ(color(sized.width - edge - 50, below + 50), white);
            int ink = 0;  // of the caption
            // Starts a whole pixel below the picture's edge, so that a row which is still partly
            // red isn't counted as caption.
            for (int y = below + units; y < sized.height - edge; y += units)
                for (int x = edge; x < sized.width - edge; x += units) ink += color(x, y) != white;
            EXPECT_GT(ink, 50);
        }
    });
}

// Shift+End selects the picture, and Ctrl+A in the dialog makes the typed 1 replace the old value
// instead of adding to it. A single Undo_Toggle on the file must then take back all that the
// editor did.
TEST_F(TextPicturesTest, OneUndoBringsBackTheSizeFromBeforeTheEditor) {
    const BookItem item = AddWithPicture();
    const auto width = [&] { return Book_ReadObjectList(*file, item).at(0).width; };
    const int before = width();
    Edit(item, "key Shift+End\nmenu Picture > Size Picture\nkey Ctrl+A\ntype 1\nanswer OK\nkey Ctrl+W");
    EXPECT_LT(width(), before);
    Undo_Toggle(*file);
    EXPECT_EQ(width(), before);
}

// The deletion is the last undoable action, and the editor is then opened and closed without a
// change. If that look began an action of its own, Undo_Toggle would take back the look and the
// picture would stay away.
TEST_F(TextPicturesTest, ADeletedPictureComesBackWithUndoAlsoAfterALook) {
    const BookItem item = AddWithPicture();
    // Counts only entries whose attachment is still valid, so an entry that stays in the list
    // after the deletion doesn't count.
    const auto pictures = [&] {
        return std::ranges::count_if(Book_ReadObjectList(*file, item), [&](const BookObjEntry& entry) {
            return BookObj_IsValid(*file, entry);
        });
    };
    const RecordNo picture = Book_ReadObjectList(*file, item).at(0).attachment;
    Undo_BeginAction(*file, 12);
    // The owner's reference and the attachment go within the same action, so that one undo brings
    // back both.
    Rec_SetAttch(*file, IndRef(owner), AttchFixedPositions + 1, 0);
    Attch_Delete(*file, picture);
    Edit(item, "key Ctrl+W");
    EXPECT_EQ(pictures(), 0);
    Undo_Toggle(*file);
    EXPECT_EQ(pictures(), 1);
    // The object must still have its place in the text as well; an entry in the list alone would
    // not show the picture.
    EXPECT_NE(Rtf_Text(BookText_Load(*file, item).doc).find("vkwobject"), std::string::npos);
}

}  // namespace
