/*
 * Builds small families, sets view options, opens trees and other charts for a root, and checks
 * the boxes, pages, selection and messages that come out. An option is set before the view is
 * opened, since the checks read the layout of the view just opened. Clicks, moves and queries then
 * go to the view as window messages, as they would from the pointer. The value in answer stands
 * ready before a view may ask something, and what was said or asked is counted in messages. Two
 * tests turn their outcome into text and compare it with a kept copy.
 */
#include "treeviews/tree/tree_view.h"

#include <QCursor>
#include <QWidget>
#include <thread>

#include "boxes/placed_pictures.h"
#include "charts/chart_view_test.h"
#include "model/people/attachment_list.h"
#include "pictures/pictures_startup.h"
#include "pictures/store/object_change.h"
#include "pictures/store/stored_picture.h"
#include "platform/ui/drawing/printed_page.h"
#include "platform/ui/internal/keys.h"
#include "platform/ui/internal/windows.h"
#include "support/kept_text.h"
#include "texts/help.h"
#include "treeviews/treeviews_startup.h"
#include "viewkit/printing/print_document.h"
#include "viewkit/view/view_commands.h"
#include "viewkit/view/view_geometry.h"

namespace {

// Values of Opt::TreeFormat. A tree that is to fit the page but gets No for an answer ends up with
// kCustom, see FittingToThePageAsksOnceAndKeepsTheName.
constexpr std::uint32_t kFitToPage = 0, kCustom = 1, kBook = 2;

// Adds to the chart fixture what trees need: their startup, typed access to the open view, and
// moves by message. The constructor runs anew for each test.
struct TreeViewTest : ChartViewTest {
    TreeViewTest() { Treeviews_Startup(); }

    // The cast is unchecked, so the type must be one whose view is a TreeView; tests that go
    // through fans or the timeline call Show instead. Each call opens a view, so take the
    // reference afresh and copy a Place that is still needed after the next call.
    TreeView& Tree(int type, RecordNo root) { return static_cast<TreeView&>(Show(type, root)); }
    static const Place& PlaceOf(const TreeView& tree, int box) {
        return tree.sheets.at(0).boxes.at(box).place;
    }
    // Clicks the middle of the box to select it, begins the move and drops it dx, dy further on,
    // in the units of Place. The place is only read for the click, so it may refer into the tree
    // that is about to change. A failed assertion leaves Drag alone, not the test that called it.
    void Drag(const Place& place, int dx, int dy, bool with_branch = true) {
        Click({static_cast<int>(place.centre()), static_cast<int>(place.middle())});
        Point start;
        ASSERT_TRUE(Window_SendMessage(view->window, VIEW_BEGIN_MOVE, with_branch, AsParam(&start)));
        // The drop carries its own distance, so the state of the drag just begun is cleared
        // instead of being led along by pointer messages.
        view->drag = {};
        const ViewPoint way{dx, dy};
        Window_SendMessage(view->window, VIEW_DROP_MOVE, 0, AsParam(&way));
    }
    // There is one step to undo: a second call in a row undoes the undoing, and so brings the move
    // back.
    void Undo() { View_OnCommand(*view, CommandUndo); }
};

// Moves the father with his branch and then alone, steps back and forth over the second move, and
// opens the tree again to see that the places were kept.
TEST_F(TreeViewTest, AMoveIsUndoneRedoneAndKeptForItsRootAlone) {
    const RecordNo root = WithAncestors(3);
    TreeView* tree = &Tree(AncestorTree, root);
    // Copies, not references: they hold the places before the move, which every later check is
    // measured against.
    const Place father = PlaceOf(*tree, 1), grandfather = PlaceOf(*tree, 2);
    Drag(father, -30000, -500);
    Drag(PlaceOf(*tree, 1), 0, 70, false);
    // Only the father's height varies. He goes up by 500 with his branch and down by 70 alone,
    // hence -430, while the grandfather must stay at -500 whether the second move is done or
    // undone.
    const auto expect = [&](Length dy) {
        EXPECT_EQ(PlaceOf(*tree, 1).y, father.y + dy);
        EXPECT_EQ(PlaceOf(*tree, 2).x, grandfather.x - 30000);
        EXPECT_EQ(PlaceOf(*tree, 2).y, grandfather.y - 500);
        // A move this far left passes the old edge of the drawing. The origin has to go along, or
        // the box would lie outside, and with the centring added it may not fall below zero.
        EXPECT_LT(tree->origin.x, PlaceOf(*tree, 1).x);
        EXPECT_GE(tree->origin.x + tree->centring.x, 0);
    };
    expect(-430);
    Undo();
    expect(-500);
    Undo();
    expect(-430);
    tree = &Tree(AncestorTree, root);
    expect(-430);
    Set(AncestorTree, Opt::Generations, 2);
    Tree(AncestorTree, root);
    EXPECT_TRUE(messages.empty());  // only saved views tell that they have changed
    // The same type of tree for another person must not inherit the moves.
    EXPECT_FALSE(Tree(AncestorTree, root + 1).boxes_moved);
}

// Rows would take as few pages, and the moves with them.
TEST_F(TreeViewTest, TheAutomaticLayoutStaysTheOneThatBoxesWereMovedFor) {
    // Values of Opt::DescendantLayout. The box is moved while one column is demanded; afterwards
    // the choice is left to the tree, which must arrive at one column again.
    constexpr std::uint32_t automatic = 0, one_column = 2;
    const RecordNo root = Person();
    Family(root, 0, People(3));
    Set(DescendantTree, Opt::DescendantLayout, one_column);
    const TreeView& tree = Tree(DescendantTree, root);
    Drag(PlaceOf(tree, 2), 700, 0);
    // The whole Place is compared, so a change of layout would show even if the distance moved
    // were kept.
    const Place moved = PlaceOf(tree, 2);
    Set(DescendantTree, Opt::DescendantLayout, automatic);
    EXPECT_EQ(PlaceOf(Tree(DescendantTree, root), 2), moved);
}

// Undoing twice leaves the first move in force with an undo step behind it that belongs to the old
// root. The same window then changes to another person, and the move made there must be the one
// that is stored for that person.
TEST_F(TreeViewTest, AMoveForANewRootOutlastsThoseThatRedoLeftOfTheOldOne) {
    const RecordNo root = WithAncestors(3), other = WithAncestors(2);
    TreeView& tree = Tree(AncestorTree, root);
    Drag(PlaceOf(tree, 1), 0, -500);
    Undo();
    Undo();
    Main_SetCurrent(main.owner, other, 0);
    // The tree is told of its new root by message and stays open, unlike with Tree, which would
    // start with a new view and no step left to undo.
    Window_SendMessage(tree.window, VIEW_CURRENT_CHANGED);
    Drag(PlaceOf(tree, 1), 0, -900);
    const Place moved = PlaceOf(tree, 1);
    EXPECT_EQ(PlaceOf(Tree(AncestorTree, other), 1), moved);
}

// In a book a branch that does not fit is continued on another page. A click on the box that leads
// on, or on its twin over there, has to select the person whose branch it is.
TEST_F(TreeViewTest, AContinuationBoxStandsForItsPersonAndTheRightButtonTakesNoBox) {
    const RecordNo descendant = WithAncestors(8), ancestor = Person();
    Family(ancestor, 0, People(60));
    Set(AncestorTree, Opt::TreeFormat, kBook);
    Set(DescendantTree, Opt::DescendantBook, 1);
    for (const int type : {AncestorTree, DescendantTree}) {
        const TreeView& tree = Tree(type, type == AncestorTree ? descendant : ancestor);
        const auto middle_of = [&](int sheet, int box) {
            const Place& place = tree.sheets.at(sheet).boxes.at(box).place;
            // Sheets count from 0 but the pages of a ViewPoint from 1.
            return ViewPoint{static_cast<int>(place.centre()), static_cast<int>(place.middle()), sheet + 1};
        };
        const std::vector<ChartBox>& boxes = tree.sheets.at(0).boxes;
        // The first sheet must have such a box, otherwise the test would prove nothing; eight
        // generations, or sixty children, see to that.
        const auto way_on = std::ranges::find(boxes, BoxKind::ContinuedOn, &ChartBox::kind);
        ASSERT_NE(way_on, boxes.end());
        // The person is read from the clone on the other page and not from the box that leads
        // there, so the two ends are checked against each other.
        const RecordNo continued =
            std::ranges::find(tree.sheets.at(way_on->twin_page).boxes, BoxKind::Clone, &ChartBox::kind)
                ->who.individual;
        // twin_page and twin_box are indexes into sheets and their boxes, which is why they go to
        // middle_of unchanged.
        for (const ViewPoint point : {middle_of(0, static_cast<int>(way_on - boxes.begin())),
                                      middle_of(way_on->twin_page, way_on->twin_box)}) {
            Click(point);
            EXPECT_EQ(Selected(), continued);
        }
        // A person is still selected from the loop above. The right button on the root's own box
        // must end that without selecting the root.
        const ViewPoint root = middle_of(0, 0);
        Window_SendMessage(tree.window, VIEW_CLICK, WM_RBUTTONDOWN, AsParam(&root));
        EXPECT_EQ(Selected(), 0u);
    }
}

// Follows one caption through placing, moving, deleting and undoing. The width of the drawing
// tells whether it is counted in: it grows with the caption moved far right and falls back once
// that is deleted.
TEST_F(TreeViewTest, APlacedCaptionIsMovedDeletedAndBroughtBack) {
    TreeView& tree = Tree(DescendantTree, WithAncestors(1));
    const int width = tree.content.cx;
    const RecordNo caption = Obj_NewCaptionedAttch(tree.file(), u"At home");
    View_PlacePictureAtCentre(tree, caption);
    EXPECT_EQ(Window_SendMessage(tree.window, VIEW_GET_OBJECT), caption);
    // Taken before the move, so that the place after Undo can be told as this one shifted by
    // 20000.
    const Rect rect = Box_PictureRect(*Box_SelectedPicture(tree));
    const ViewPoint way{20000, 0};
    Window_SendMessage(tree.window, VIEW_DROP_MOVE, 0, AsParam(&way));
    EXPECT_GT(tree.content.cx, width + 10000);

    // Deleting asks first, and this is the answer it gets.
    answer = IDYES;
    View_OnCommand(tree, CommandDelete);
    EXPECT_EQ(tree.content.cx, width);
    Undo();
    // The caption comes back where it lay when it was deleted, not where it was first placed.
    EXPECT_EQ(Box_GetPicturesExtent(tree), rect.moved(20000, 0));

    // Opened as a book, the tree no longer has the caption, and the record itself must be gone
    // from the file.
    Set(DescendantTree, Opt::DescendantBook, 1);
    EXPECT_FALSE(Attch_IsAttch(Tree(DescendantTree, 1).file(), caption));
}

// A box with its branch, a box or a picture alone, or nothing.
TEST_F(TreeViewTest, ThePointerAndItsTipTellWhatWouldMove) {
    const RecordNo root = WithAncestors(1);
    for (const int type : {AncestorTree, DescendantTree}) {
        TreeView& tree = Tree(type, root);
        View_PlacePictureAtCentre(tree, Obj_NewCaptionedAttch(tree.file(), u"At home"));
        const ViewPoint aside{20000, 0};
        Window_SendMessage(tree.window, VIEW_DROP_MOVE, 0, AsParam(&aside));
        // The caption has been dropped aside by now. Left at the centre it might cover the only
        // box, and the two places could not be told apart.
        const Rect box = ToRect(PlaceOf(tree, 0)), caption = Box_PictureRect(*Box_SelectedPicture(tree));
        const bool up = type == AncestorTree;
        const struct {
            Rect place;
            bool ctrl;
            Qt::CursorShape shape;
            int tip;
        } cases[] = {
            {box, false, Qt::SizeAllCursor, up ? Tip::AncestorBox : Tip::DescendantBox},
            {box, true, Qt::ClosedHandCursor, up ? Tip::AncestorBox : Tip::DescendantBox},
            {caption, false, Qt::ClosedHandCursor, up ? Tip::AncestorPicture : Tip::DescendantPicture},
            {box.moved(0, -2 * box.height()), false, Qt::ArrowCursor, 0},
        };
        // The arrows to all sides stand for a box with its branch, the closed hand for a box or
        // picture alone. With Ctrl the box goes alone although its tip stays the same. Two heights
        // above the box there is nothing, so neither a tip nor another pointer may appear.
        for (const auto& [place, ctrl, shape, tip] : cases) {
            // Scrolling has to come before the conversion to pixels, as the pixel place of a
            // rectangle depends on how far the view is scrolled.
            View_ScrollIntoView(tree, {.rect = place, .page = 0});
            const Rect pixels = View_RectToDevice(tree, {.rect = place, .page = 0});
            const Point at = Window_ToScreen(
                tree.window, {(pixels.left + pixels.right) / 2, (pixels.top + pixels.bottom) / 2});
            QCursor::setPos(at.x, at.y);
            // The keys are set before the mouse message, because the shape is chosen while that
            // message is handled.
            Keys_Apply({.modifiers = ctrl ? Qt::ControlModifier : Qt::NoModifier}, {});
            Message_Dispatch({.window = tree.window, .message = WM_MOUSEMOVE});
            EXPECT_EQ(Window_Record(tree.window)->widget->cursor().shape(), shape) << type << tip;
            BubbleQuery query{.point = at};
            // The text starts as 0 and must still be 0 where nothing can be moved. Where there is
            // a tip, its area must contain the pointer.
            Window_SendMessage(tree.window, VIEW_BUBBLE_HELP, 0, AsParam(&query));
            EXPECT_EQ(query.text, tip) << type;
            if (tip) EXPECT_TRUE(query.place.contains(at));
        }
        // Key states outlive the view, so none may be left for whatever runs next.
        Keys_ReleaseAll();
    }
}

// Clicks through the root's box in a close grid, in five kinds of view, and collects what each
// click reports as the selected picture.
TEST_F(TreeViewTest, APictureInABoxIsFoundWhereItIsClicked) {
    Obj_Startup();
    const RecordNo root = WithAncestors(1);
    Ind_SetFactDate(*file, root, IND_DATE_0, DateSet(1850, 0, 0, DatePlain));
    const PicImage photo = Image_Draw({60, 40}, [](Device device) {
        G32_FillRect(device, {0, 0, 60, 40}, Brush(GRAY_BRUSH));
    });
    const RecordNo picture =
        Obj_StoreContent(*file, 0, *Pic_MakeContent(Pic_New(PictureFile::FromPixels(photo))));
    Attch_SetIndOwner(*file, picture, root);
    constexpr int first_for_trees = 4;
    // One picture is attached at two positions, so that the different kinds of view all find it
    // where they look for it.
    for (const int place : {first_for_trees, AttchFixedPositions + 1})
        Rec_SetAttch(*file, IndRef(root), place, picture);
    for (const int type : {AncestorTree, DescendantTree, HourglassTree, AllInOneTree, TimelineView}) {
        Set(type, Opt::Field | 1, IND_NAME);
        Set(type, Opt::Field | 2, IND_PHOTO_OBJ);
        Show(type, root);
        ViewPlace place{.which = ViewHome};
        Window_SendMessage(view->window, VIEW_GET_END, 0, AsParam(&place));
        std::set<RecordNo> found;
        // Steps of 150 over a width of 8000 give 54 clicks a row. The picture has to be larger
        // than one step to be met for certain.
        for (int y = place.rect.top; y < place.rect.bottom; y += 150)
            for (int x = place.rect.left; x < place.rect.left + 8000; x += 150) {
                Click({x, y, place.page});
                found.insert(static_cast<RecordNo>(Window_SendMessage(view->window, VIEW_GET_OBJECT)));
            }
        // Both must occur: 0 where the click meets the box beside the picture, and the picture's
        // number. Any third value means that something else was reported.
        EXPECT_EQ(found, (std::set<RecordNo>{0, picture})) << type;
    }
}

// Each in colours of its own, so that none can stand in for another.
TEST_F(TreeViewTest, FramesFillingsShadowsAndLinesAreAsTheyWereChosen) {
    const RecordNo root = Person(), father = Person(), mother = Person(SexFemale), wife = Person(SexFemale),
                   son = Person(), foster_child = Person(SexUnknown);
    for (const auto& [person, name] : {std::pair(root, u"Root"),
                                       {father, u"Father"},
                                       {mother, u"Mother"},
                                       {wife, u"Wife"},
                                       {son, u"Son"},
                                       {foster_child, u"Foster"}}) {
        Ind_SetName(*file, person, IND_NAME, Name_SetText(name));
        // The year follows from the record number, so no two people share one: number 3 gets 1830.
        Ind_SetFactDate(*file, person, IND_DATE_0,
                        DateSet(1800 + 10 * static_cast<int>(person), 0, 0, DatePlain));
        Ind_SetFactDate(*file, person, IND_DATE_1, DateSet(1900, 0, 0, DatePlain));
    }
    Family(father, mother, {root});
    const RecordNo family = Family(root, wife, {son});
    // Foster child on both parents' sides, which gives Opt::MarkNonNatural something to mark.
    // Being of unknown sex, the child also brings the third set of box colours into the drawing.
    const ParentSide foster{ParentageFoster};
    Rec_AddChild(*file, foster_child, {family, foster, foster});

    Obj_Startup();
    const NewContent photo =
        *Pic_MakeContent(Pic_New(PictureFile::FromPixels(Image_Draw({60, 40}, [](Device device) {
            G32_FillRect(device, {0, 0, 60, 40}, Brush(GRAY_BRUSH));
        }))));
    const std::string pdf = File_TempFile("designs.pdf");
    // Filled at the first view, because the print settings are taken from a view's style; all
    // later views are printed into the same document.
    std::optional<PrintDocument> document;
    for (const int type : {AncestorTree, DescendantTree, HourglassTree, VerticalTree, AllInOneTree,
                           AncestorFan, DescendantFan, HourglassFan, TimelineView}) {
        // The styles are changed through file, so the last view is closed first; while one is open
        // the records are reached through main.owner.file.
        Close();
        const RecordNo style = Style_GetPermanent(*file, View_StyleIndexOfType(type));
        // The byte tells the part and its value the owner: frames use the lowest byte, shadows the
        // middle one, fillings the highest. Men have 11, women 22, unknown 33, pictures 77 and
        // captions 88, so 0x002200 can only be a woman's shadow. Lines, page border and background
        // have three equal bytes.
        for (const auto& [key, value] : {std::pair(Opt::MaleBox, std::uint32_t{BoxSingle}),
                                         {Opt::FemaleBox, std::uint32_t{BoxDouble}},
                                         {Opt::UnknownBox, std::uint32_t{BoxShadowed}},
                                         {Opt::MaleFrame, 0x000011u},
                                         {Opt::FemaleFrame, 0x000022u},
                                         {Opt::UnknownFrame, 0x000033u},
                                         {Opt::MaleFill, 0x110000u},
                                         {Opt::FemaleFill, 0x220000u},
                                         {Opt::UnknownFill, 0x330000u},
                                         {Opt::MaleShadow, 0x001100u},
                                         {Opt::FemaleShadow, 0x002200u},
                                         {Opt::UnknownShadow, 0x003300u},
                                         {Opt::PictureBox, std::uint32_t{BoxShadowed}},
                                         {Opt::CaptionBox, std::uint32_t{BoxShadowed}},
                                         {Opt::PictureFrame, 0x000077u},
                                         {Opt::CaptionFrame, 0x000088u},
                                         {Opt::PictureFill, 0x770000u},
                                         {Opt::CaptionFill, 0x880000u},
                                         {Opt::PictureShadow, 0x007700u},
                                         {Opt::CaptionShadow, 0x008800u},
                                         {Opt::LineColor, 0x444444u},
                                         {Opt::LineWidth, 2u},
                                         {Opt::PageBorder, 2u},
                                         {Opt::PageBorderColor, 0x555555u},
                                         {Opt::Background, 0x666666u},
                                         {Opt::FootnoteBox, 1u},
                                         {Opt::ThickRoot, 1u},
                                         {Opt::MarkNonNatural, 1u},
                                         {Opt::HistoricalEvents, 0u}})
            Style_SetValue(*file, style, key, value);
        Style_SetString(*file, style, Opt::Footnote, u"Drawn in 1999");
        for (const bool by_generation : {false, true}) {
            Set(type, Opt::ColorGenerations, by_generation);
            Show(type, root);
            // Placed pictures are drawn once, in the very first view printed.
            if (type == AncestorTree && !by_generation) {
                View_PlacePictureAtCentre(*view, Obj_NewCaptionedAttch(*main.owner.file, u"Placed caption"));
                // Both are placed at the centre, so the caption moves aside before the photo
                // comes.
                const ViewPoint way{6000, 0};
                Window_SendMessage(view->window, VIEW_DROP_MOVE, 0, AsParam(&way));
                View_PlacePictureAtCentre(*view, Obj_StoreContent(*main.owner.file, 0, photo));
            }
            if (!document) document.emplace(Print_SettingsFromStyle(*view), u"Designs", pdf);
            document->Print(*view);
        }
    }
    // The pages can be read only when the document is finished, and the file is deleted only after
    // that.
    document->Finish();
    ExpectAsKept("box_designs", ReadPages(pdf));
    File_Delete(pdf);
}

// Refusing leaves the tree unfitted. Agreeing fits it to one page at the cost of a generation and
// some lines, and the next opening finds it fitted already and asks nothing.
TEST_F(TreeViewTest, FittingToThePageAsksOnceAndKeepsTheName) {
    const RecordNo root = WithAncestors(7);
    Set(AncestorTree, Opt::TreeFormat, kFitToPage);
    answer = IDNO;
    EXPECT_EQ(Tree(AncestorTree, root).Setting(Opt::TreeFormat), kCustom);

    Set(AncestorTree, Opt::TreeFormat, kFitToPage);
    Set(AncestorTree, Opt::Field | 1, IND_SEX);
    // The name stands behind the sex on purpose: simply cutting off the last lines would lose it.
    Set(AncestorTree, Opt::Field | 4, IND_NAME);
    answer = IDYES;
    const TreeView& tree = Tree(AncestorTree, root);
    EXPECT_EQ(messages.size(), 1u);
    // Six generations remain of the seven in the file.
    EXPECT_EQ(tree.item_count, 6);
    EXPECT_EQ(tree.pages_across * tree.pages_down, 1);
    EXPECT_TRUE(IsTidy(tree.sheets.at(0)));
    const auto lines = Style_EnumValues(tree.file(), tree.style);
    EXPECT_LT(lines.size(), 4u);
    EXPECT_EQ(lines.back(), std::uint32_t{IND_NAME});

    const Place first = PlaceOf(tree, 0);
    EXPECT_EQ(PlaceOf(Tree(AncestorTree, root), 0), first);
    EXPECT_TRUE(messages.empty());
}

// Here neither people nor lines are lost: four generations and five lines stay, yet the tree still
// has to ask.
TEST_F(TreeViewTest, SmallerLettersAreAskedForOnceToo) {
    const RecordNo root = WithAncestors(4);
    Set(AncestorTree, Opt::TreeFormat, kFitToPage);
    for (int line = 1; line <= 5; ++line) Set(AncestorTree, Opt::Field | line, IND_NAME);
    answer = IDYES;
    // One question at the first opening and none at the second. The count is of the latest opening
    // alone.
    for (const std::size_t questions : {1, 0}) {
        const TreeView& tree = Tree(AncestorTree, root);
        EXPECT_EQ(messages.size(), questions);
        EXPECT_EQ(tree.item_count, 4);
        EXPECT_EQ(Style_EnumValues(tree.file(), tree.style).size(), 5u);
    }
}

// First the ornaments go, then the room between boxes and large letters, then lines, and people last.
TEST_F(TreeViewTest, TheSmallerThePageTheMoreATreeGivesUpToFitIt) {
    const RecordNo root = WithAncestors(4), sister = Person(SexFemale);
    Rec_AddChild(*file, sister, {Rec_GetFirstParents(*file, root)});
    const std::pair<const char*, StyleKey> settings[] = {
        {"generations", Opt::Generations}, {"connections", Opt::Connections}, {"siblings", Opt::RootSiblings},
        {"border", Opt::PageBorder},       {"line width", Opt::LineWidth},    {"boxes", Opt::MaleBox}};
    // The wishes are kept in this style, which no tree is opened with. Fitting changes a tree's
    // own style, so every round gets a fresh copy and does not start from what the last one gave
    // up.
    const RecordNo chosen = Style_GetPermanent(*file, PermAncestorTree);
    for (const auto& [key, value] : {std::pair(Opt::TreeFormat, kFitToPage),
                                     {Opt::RootSiblings, 1u},
                                     {Opt::PageBorder, 3u},
                                     {Opt::LineWidth, 4u},
                                     {Opt::MaleBox, std::uint32_t{BoxDouble}},
                                     {Opt::Field | 1, std::uint32_t{IND_NAME}},
                                     {Opt::Field | 2, std::uint32_t{IND_SEX}},
                                     {Opt::Field | 3, std::uint32_t{IND_SEX}}})
        Style_SetValue(*file, chosen, key, value);
    answer = IDYES;
    std::string all;
    // Ten rounds with margins from 0.5 to 5.0 inches on all four sides. The page shrinks from both
    // ends, by an inch more each way in every round.
    for (int margin = 2; margin <= 20; margin += 2) {  // quarters of an inch
        Close();
        const RecordNo style = Style_CopyToFile(*file, chosen, *file);
        Style_SetPermanent(*file, PermAncestorTree, style);
        for (const StyleKey side : {Opt::MarginTop, Opt::MarginBottom, Opt::MarginLeft, Opt::MarginRight})
            Style_SetFloat(*file, style, side, margin / 4.0);
        const TreeView& tree = Tree(AncestorTree, root);
        // std::to_string gives six decimals, 0.500000, of which four characters are kept: 0.50.
        all += std::to_string(margin / 4.0).substr(0, 4) + " inches:";
        for (const auto& [name, key] : settings)
            all += std::string(" ") + name + " " + std::to_string(tree.Setting(key)) + ",";
        all += " lines " + std::to_string(Style_EnumValues(tree.file(), tree.style).size()) + "; shows " +
               std::to_string(tree.item_count) + " generations" +
               (messages.empty() ? "\n" : " after a question\n");
    }
    ExpectAsKept("fit_to_page", all);
}

// He is his son's father and his son's child, a ring without an end. Three generations are he, the
// son and he again, where the tree has to stop, and without a message.
TEST_F(TreeViewTest, WhoIsHisOwnAncestorIsMetOnceMore) {
    const RecordNo he = Person(), son = Person();
    damaged = true;
    Family(he, 0, {son});
    Family(son, 0, {he});
    for (const int type : {AncestorTree, DescendantTree}) EXPECT_EQ(Tree(type, he).item_count, 3);
    EXPECT_TRUE(messages.empty());
}

// Siblings marry siblings, so the same people are reached by more and more ways. The tree must
// limit itself to four generations, say so once and write the number into its setting.
TEST_F(TreeViewTest, ATreeThatDoublesWithEachGenerationIsShownWithFour) {
    const auto [first, last] = MarriedSiblings(20);
    for (const int type : {AncestorTree, DescendantTree}) {
        const TreeView& tree = Tree(type, type == AncestorTree ? last : first);
        EXPECT_EQ(messages.size(), 1u);
        EXPECT_EQ(tree.item_count, 4);
        EXPECT_EQ(tree.Setting(Opt::Generations), 4u);
    }
}

// The wait box is replaced by one that reports a stop as soon as it is shown. The view must then
// be marked empty, not left half built.
TEST_F(TreeViewTest, StopLeavesAnEmptyViewAndSaysSoOnce) {
    WithAncestors(3);
    WaitBox_SetTimes(0);
    for (const int type : {AncestorTree, DescendantTree, OutlineTree, TimelineView}) {
        Close();
        messages.clear();
        WaitBox_SetWindow({.show = [](int, int) { return true; }});
        // The steps of Show are done by hand here, since the stop has to be in place between
        // registering the view and creating it. The file goes to main.owner before a view is
        // registered for it.
        main.owner.file = std::move(file);
        Main_SetCurrent(main.owner, 1, 0);
        view = ViewKind_Register(type, main.owner, false);
        // The box only gets its turn after a while.
        const WaitBoxScope progress(0);
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        ViewKind_Create(*view);
        EXPECT_TRUE(view->empty) << type;
        ASSERT_EQ(messages.size(), 1u) << type;
        EXPECT_NE(messages[0].find(u"was stopped"), std::u16string::npos);
    }
}

// Number 7 is the mother's mother, the last of the grandparents 4 to 7. Among descendants the last
// is the second grandchild, though the root has children who come after the grandchildren's
// parent.
TEST_F(TreeViewTest, TheEndOfATreeIsItsLowestAncestorOrTheLastOfTheYoungest) {
    const RecordNo root = WithAncestors(3), grandmother = Rec_AncestorByNumber(*file, root, 7, false);
    const std::vector<RecordNo> children = People(3), grandchildren = People(2);
    Family(root, 0, children);
    Family(children[0], 0, grandchildren);
    for (const auto& [type, last] :
         {std::pair(AncestorTree, grandmother), {DescendantTree, grandchildren[1]}}) {
        const TreeView& tree = Tree(type, root);
        for (const auto& [which, person] : {std::pair(ViewHome, root), {ViewLast, last}}) {
            ViewPlace place{.which = which};
            Window_SendMessage(tree.window, VIEW_GET_END, 0, AsParam(&place));
            const auto& boxes = tree.sheets.at(0).boxes;
            const auto box =
                std::ranges::find(boxes, person, [](const ChartBox& each) { return each.who.individual; });
            EXPECT_EQ(place.rect, ToRect(box->place)) << type;
        }
    }
}

TEST_F(TreeViewTest, EmptyBranchesCountAsBoxes) {
    const RecordNo root = WithAncestors(2);
    Set(AncestorTree, Opt::EmptyBranches, 1);
    answer = IDCANCEL;
    // Fifteen is 1 + 2 + 4 + 8, the boxes of four generations with every place counted, taken or
    // not.
    EXPECT_EQ(Tree(AncestorTree, root).sheets.at(0).boxes.size(), 15u);
    ASSERT_EQ(messages.size(), 2u);
    EXPECT_NE(messages[1].find(u"65535"), std::u16string::npos);
}

// The trees must need several pages, otherwise there would be no break to keep clear of.
TEST_F(TreeViewTest, NoBoxLiesOnAPageBreakWhenNoneMay) {
    const RecordNo ancestor = RandomFamily(0, 600).front(), descendant = WithAncestors(7);
    Family(ancestor, 0, People(60));
    for (const int type : {AncestorTree, DescendantTree}) {
        Set(type, Opt::OverlapPageBreaks, 0);
        Set(type, Opt::LabelGenerations, 1);
        const TreeView& tree = Tree(type, type == AncestorTree ? descendant : ancestor);
        EXPECT_GT(tree.pages_across * tree.pages_down, 1);
        const PageMetrics& page = tree.page_metrics;
        // Pages begin every printable - overlap units, and the strip between is printed on both.
        // With 1000 and 100, a box from 950 to 1200 lies in one step of 900 but starts 50 into it,
        // within the strip, and fails; one from 1000 to 1200 passes. The first page has no strip
        // before it.
        const auto on_one_page = [](Length from, Length to, int printable, int overlap) {
            return from / (printable - overlap) == to / (printable - overlap) &&
                   (from < printable - overlap || from % (printable - overlap) >= overlap);
        };
        EXPECT_TRUE(IsTidy(tree.sheets.at(0)));
        for (const ChartBox& box : tree.sheets.at(0).boxes) {
            // Pages are counted on the centred drawing, so the centring is added first. The last
            // unit of a box is its start plus its size less one.
            const Length x = box.place.x + tree.centring.x, y = box.place.y + tree.centring.y;
            ASSERT_TRUE(on_one_page(x, x + box.place.width - 1, page.printable.cx, page.overlap.cx)) << x;
            ASSERT_TRUE(on_one_page(y, y + box.place.height - 1, page.printable.cy, page.overlap.cy)) << y;
        }
    }
}

// Ancestor 200 is in the eighth generation, which has the numbers 128 to 255, so the path from the
// root has to cross pages and be drawn on at least two of them.
TEST_F(TreeViewTest, ThePathBetweenTwoPeopleLeadsOverPagesAndSiblingsAreIndexed) {
    const RecordNo root = WithAncestors(8), sister = Person(SexFemale);
    Rec_AddChild(*file, sister, {Rec_GetFirstParents(*file, root)});
    for (const auto& [key, value] : {std::pair(Opt::TreeFormat, kBook),
                                     {Opt::RootSiblings, 1u},
                                     {Opt::HighlightRelation, 1u},
                                     {Opt::RelationFrom, root},
                                     {Opt::RelationTo, Rec_AncestorByNumber(*file, root, 200, false)}})
        Set(AncestorTree, key, value);
    BookPages index;
    const auto& tree = static_cast<TreeView&>(Show(AncestorTree, root, &index));
    EXPECT_GT(tree.pages_down, 2);
    EXPECT_EQ(tree.pages_across, 1);
    EXPECT_FALSE(tree.sheets[0].path.empty());
    EXPECT_GE(std::ranges::count_if(tree.sheets, [](const ChartSheet& sheet) { return !sheet.path.empty(); }),
              2);
    std::size_t entries = 0;
    for (const auto& page : index.people) entries += page.size();
    // Eight full generations are 255 people, and the sister makes 256. Nobody may be missing from
    // the index or be listed twice for being continued on another page.
    EXPECT_EQ(entries, 256u);
    EXPECT_EQ(std::ranges::count(index.people.at(0), sister), 1);
}

}  // namespace
