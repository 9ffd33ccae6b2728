// What the menus offer in each kind of chart and report, and what a selection, a file or a setting changes of
// it.

#include "model/people/marriage.h"
#include "storage/books/books.h"
#include "storage/styles/view_type.h"
#include "support/described_menus.h"
#include "support/kept_text.h"
#include "viewkit/family_view.h"

namespace {

// Collects what the menus offer in one text, a heading for each state and the menus' description
// below it. The text is compared with the kept one only at the end, so the order of the states and
// the words of their headings are part of what is kept.
class ViewMenus : public FamilyView {
  protected:
    void Describe(const std::string& state) { all += state + "\n" + menus.Describe(view.window); }

    DescribedMenus menus;
    std::string all;
};

TEST_F(ViewMenus, AreAsBefore) {
    // Whoever made them, all dialogs are there.
    for (int command = 100; command < 700; ++command)
        View_Services().dialogs[{command, -1}] = [](ViewState&) { return false; };
    const std::pair<int, const char*> kinds[] = {
        {AncestorTree, "An ancestor tree"},     {OutlineTree, "An outline"},
        {CustomReport, "A custom report"},      {KinshipReport, "A kinship report"},
        {RegisterReport, "A genealogy report"}, {MapView, "A map"},
        {TimelineView, "A timeline"},           {CalendarView, "A calendar"},
        {GroupSheet, "A group sheet"},          {BooksView, "The books"}};
    for (const auto& [kind, name] : kinds) {
        Open(kind);
        Describe(name);
        Window_Destroy(view.window);
    }
    Open(AncestorTree);
    Describe("A tree again");
    view.empty = true;
    Describe("Without anybody in it");
    view.empty = false;
    // From here on the states build on each other: what is set stays set until a line puts it
    // back, so moving a step changes the descriptions after it.
    view.selected = 0;
    Describe("A person is selected");
    main.owner.individual = 1;
    Describe("Who is the current one");
    view.object = 7;
    Describe("A picture is selected");
    view.selected_picture = 0;
    Describe("One that was placed there");
    view.selected_picture = -1;
    view.object = 0;
    view.page_lines = true;
    Style_SetBytes(File(), view.style, Opt::MovedBoxes, Bytes(8, 1));
    // The boxes were written straight into the style, so the view has to be told to look at them
    // again.
    View_UpdateMovedFlag(view);
    Describe("With page lines and moved boxes");
    view.book_item = true;
    Describe("As an item of a book");
    view.book_item = false;
    File().read_only = true;
    Describe("In a file that can only be read");
    // Taken back before the next line, which adds a marriage to the file.
    File().read_only = false;
    main.owner.marriage = Mrg_New(File(), 1);
    Describe("A marriage is current");
    // Nobody may be current any more when person 1 is deleted.
    main.owner.individual = main.owner.marriage = 0;
    Ind_Delete(File(), 1);
    Describe("In a file of nobody");
    ExpectAsKept("view_menus", all);
}

}  // namespace
