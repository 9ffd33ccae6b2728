// What the menus offer for what is selected.

#include "pictures/objects/object_menus.h"

#include "pictures/objects/object_clipboard.h"
#include "pictures/picture_test.h"
#include "pictures/store/embedded_file.h"
#include "storage/styles/view_type.h"
#include "support/described_menus.h"
#include "viewkit/frame/menu_tools.h"

namespace {

// Lends the family file to an AppState, has the menus updated for one attachment and reads back
// which items can still be chosen. One menu bar is loaded for the whole test, so each update has
// to overwrite the marks that the one before has left.
class ObjectMenus : public PictureTest {
  protected:
    ~ObjectMenus() override { DestroyMenu(bar_); }

    // The items that can be chosen, each by its text without marks and key; "-" separates.
    std::string Offered(int popup_key, int view_kind, RecordNo attachment) {
        // The update wants an AppState that holds the file, so the file moves there and comes back
        // below. In between `file` is empty, and nothing may use it.
        app.file = std::move(file);
        app.view_kind = view_kind;
        std::string offered;
        for (int i = 0; i < GetMenuItemCount(bar_); ++i) {
            const Menu popup = GetSubMenu(bar_, i);
            // A popup is known by its key, not by its place in the bar.
            if (Menu_GetPopupKey(popup) != popup_key) continue;
            Ole_UpdateEditMenu(app, attachment, popup);
            for (int item = 0; item < GetMenuItemCount(popup); ++item) offered += TextOf(popup, item);
        }
        file = std::move(app.file);
        // Cuts off what comes after the part under test. Where that text is missing, find gives
        // npos and the whole string comes back.
        return offered.substr(0, offered.find("- Find Individual"));
    }

    AppState app;

  private:
    static std::string TextOf(Menu popup, int item) {
        const int state = GetMenuState(popup, item, MF_BYPOSITION);
        // Asked before the grey flag, so a separator is noted even if it is grey as well.
        if (state & MF_SEPARATOR) return "- ";
        return state & MF_GRAYED ? "" : MenuItemName(popup, item) + "; ";
    }
    const Menu bar_ = LoadMenu("VKWMENUMAIN", nullptr);
};

TEST_F(ObjectMenus, ThePictureMenuFollowsWhatIsSelected) {
    const auto picture = [&](const PicImage& pixels, const std::string& path) {
        return Add(*Pic_MakeContent(Pic_New(PictureFile::FromPixels(pixels), path)));
    };
    const auto object = [&](const std::string& name, const std::string& bytes) {
        return Add(Obj_MakeContent({name, Obj_Share(bytes)}));
    };
    const PicImage photo = Plain({9, 9}, kRed);
    const std::string always =
        "Insert Picture from File...; Insert Photo CD Picture...; Insert Picture from Scanner/Camera...; "
        "Picture From "
        "Scrapbook...; Insert Object...; Caption...; Tree Background Picture...; - ";
    const std::string more = "More About Picture/Object...; ", show = "- Play Scrapbook...; ",
                      on_chart = "Caption Text...; Properties...; ", view = "- View Picture/Object; ";
    const struct {
        const char* what;
        RecordNo attachment;
        // An empty `own` also tells that there is no picture or object to view; only then is
        // in_scrapbook used.
        std::string own, in_scrapbook;
    } cases[] = {
        {"nothing", 0, "", more + show},
        {"caption", Own(Obj_NewCaptionedAttch(*file, u"Mill")), "", more + show},
        {"from a file", picture(photo, "/mill.png"), "Contrast...; Edit Picture...; Take Picture Again...; ",
         ""},
        {"pasted", picture(photo, ""), "Contrast...; Edit Picture...; ", ""},
        {"two colours", picture(Image_ToTwoColors(photo, 128), "/mill.png"), "Edit Picture...; ", ""},
        {"document", object("a.txt", "Dear Anna"), "Open Object; ", ""},
        {"sound", object("a.mp3", "ID3\3"), "Play Object; Open Object; ", ""},
    };
    for (const auto& c : cases) {
        const bool shows = !c.own.empty();
        // For "document" this is the fixed part, "More About", "Open Object", "View" and "Play
        // Scrapbook". For "caption" `own` is empty, and the fixed part with more + show is left.
        EXPECT_EQ(Offered(PopupPicture, ScrapbookView, c.attachment),
                  always + (shows ? more + c.own + view + show : c.in_scrapbook))
            << c.what;
        // On a tree the chart's items need some attachment: "nothing" gets the fixed part alone,
        // "caption" gets more + on_chart, and a picture gets its own items and "View" as well.
        EXPECT_EQ(Offered(PopupPicture, AncestorTree, c.attachment),
                  always + (c.attachment ? more + on_chart + c.own + (shows ? view : "") : ""))
            << c.what;
    }
}

TEST_F(ObjectMenus, TheEditMenuTellsWhatItWouldTakeAndIsGreyWhereNothingCanChange) {
    const RecordNo photo = Add(kRed), placed = Attch_Duplicate(*file, photo, 0);
    Attch_SetFlag(*file, placed, ATTCH_STYLE_OWNER, true);
    const std::string cut = "Undo; - Cut Picture/Object; ", copy = "Copy Picture/Object; ",
                      paste = "Paste Picture/Object; Paste Special...; ", remove = "Delete Picture/Object; ";
    // Empties the clipboard, so that Paste is grey whatever was copied earlier.
    Clipboard_Offer({});
    EXPECT_EQ(Offered(PopupEdit, ScrapbookView, photo), cut + copy + remove);
    Ole_CopyToClipboard(*file, photo);
    EXPECT_EQ(Offered(PopupEdit, ScrapbookView, photo), cut + copy + paste + remove);
    EXPECT_EQ(Offered(PopupEdit, ScrapbookView, 0), "Undo; - " + paste);
    EXPECT_EQ(Offered(PopupEdit, AncestorTree, photo), cut + copy) << "it belongs to its person";
    // The copy with the style as its owner can be deleted on the tree, unlike the person's photo.
    EXPECT_EQ(Offered(PopupEdit, AncestorTree, placed), cut + copy + remove);
    app.archive_mode = true;
    EXPECT_EQ(Offered(PopupEdit, ScrapbookView, photo), "Undo; - " + copy);
    app.archive_mode = false;
    // It was never given to Own, so no scrapbook lists it; it goes before the file is closed.
    Attch_Delete(*file, placed);
    Db_Close(file);
    // The flag is set while the file is closed, so that Db_Open meets a file it can't write to.
    File_SetReadOnly(path, true);
    file = Db_Open(path);
    EXPECT_EQ(Offered(PopupEdit, ScrapbookView, photo), "Undo; - " + copy);
    File_SetReadOnly(path, false);
}

}  // namespace
