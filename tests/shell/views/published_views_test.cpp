// Charts and reports that the user puts on the home page from the list of views, without looking at them.

#include "online/home_page/home_page.h"
#include "online/service/service_settings.h"
#include "servers/loopback_server.h"
#include "shell/views/family_to_show.h"
#include "storage/styles/view_type.h"
#include "support/kept_text.h"
#include "viewkit/view/view_items.h"

namespace {

// Publishes views to a loopback server that takes the place of the real host and compares what
// arrives there. The constructor points the online code at the server and the destructor clears
// the host name again. Publish picks a view by its listed name; Named looks people up in the file,
// and PeopleSent reads the names out of an uploaded GEDCOM. Uploads are read back by number, so
// the order of the Publish calls decides which number a check has to use.
class PublishedViews : public FamilyToShow {
  protected:
    PublishedViews() { Online_SetHostName(server.Address()); }
    ~PublishedViews() override { Online_SetHostName({}); }

    // Record numbers begin at 1, so 0 is free to mean that nobody has this name.
    RecordNo Named(std::u16string_view name) const {
        for (RecordNo n = 1; n < Ind_GetTableSize(*main.app.file); ++n)
            if (Ind_IsInUse(*main.app.file, n) && Ind_GetName(*main.app.file, n).text == name) return n;
        return 0;
    }
    bool Publish(std::u16string_view name) {
        for (const HomePageView& view : HomePage_ListViews(main.app))
            if (view.name == name) return HomePage_PublishView(nullptr, main.app, view);
        ADD_FAILURE() << ToUtf8(name);
        return false;
    }
    std::string PeopleSent(int request) const {
        std::istringstream gedcom(server.Kept(std::to_string(request) + "/uploaded_file"));
        std::string people;
        // The 7 characters of "1 NAME " are skipped, and the name ends before the carriage return
        // that getline leaves in the line.
        for (std::string line; std::getline(gedcom, line);)
            if (line.starts_with("1 NAME ")) people += line.substr(7, line.find('\r') - 7) + ", ";
        return people;
    }

    LoopbackServer server{"web_server.py"};
};

TEST_F(PublishedViews, ShowWhomTheyWereSavedOf) {
    AppState& app = main.app;
    const RecordNo adam = app.individual;
    Main_SetCurrent(app, Named(u"Eva Berg"), 0);
    const BookItem saved = ViewMgr_AddWindowItem(
        app, Book_GetSavedViews(*app.file), BookKind_FromView(AncestorTree, PermAncestorTree), u"Her line");
    // Adam is current again before anything is sent, so Eva in the title can only come from the
    // saved item.
    Main_SetCurrent(app, adam, 0);
    std::string views;
    for (const HomePageView& view : HomePage_ListViews(app)) views += ToUtf8(view.name) + "\n";
    ExpectAsKept("published_views", views);

    EXPECT_TRUE(Publish(u"Her line*"));
    EXPECT_EQ(server.Kept("1/title"), "Ancestors of Eva Berg");
    const std::string his =
        "Otto /Berg/, Olga /Voll/, Per /Voll/, Sara /Voll/, Nils /Berg/, Rut /Moe/, "
        "Knut /Voll/, Liv /Aas/, Odd /Voll/, Tone /Vik/, ";
    EXPECT_EQ(PeopleSent(1), "Adam Paul /Berg/, Clara /Eng/, Eva /Berg/, " + his);
    EXPECT_TRUE(Publish(u"Ancestor Tree of Adam Paul Berg"));
    EXPECT_EQ(PeopleSent(2), "Adam Paul /Berg/, " + his);
    // With the answer 500 publishing fails, and even then the current person and the settings must
    // be as before.
    server.Answer("500");
    EXPECT_FALSE(Publish(u"Her line*"));
    EXPECT_EQ(app.individual, adam);
    EXPECT_FALSE(ViewMgr_GetShownItem(*app.file, PermAncestorTree)) << "its own settings are back";
    EXPECT_EQ(Book_GetItemPerson(*app.file, saved).individual, Named(u"Eva Berg"));
}

}  // namespace
