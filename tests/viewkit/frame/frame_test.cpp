// What a view shows around itself: status bar, menus, scroll panels.

#include <gtest/gtest.h>

#include "driver/drive.h"
#include "model/fields/field_text.h"
#include "model/people/individual.h"
#include "platform/base/errors/error.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/internal/surface.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "viewkit/controls/date_cell.h"
#include "viewkit/controls/field_cell.h"
#include "viewkit/controls/picture_preview.h"
#include "viewkit/controls/small_controls.h"
#include "viewkit/family_view.h"
#include "viewkit/frame/key_state.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/frame/notice_page.h"
#include "viewkit/view/view_commands.h"
#include "viewkit/view/view_services.h"

namespace {

using FrameTest = FamilyView;

TEST_F(FrameTest, StatusBarTellsAboutTheView) {
    Open(3);
    // Setting the count alone doesn't reach the status bar; the panes are written by
    // View_UpdateStatusBar.
    view.item_count = 2000;
    View_UpdateStatusBar(view);
    EXPECT_EQ(Panes(), "Generations: 2000|19.8\" x 33.2\"||");
    view.selected = 0;
    View_UpdateStatusBar(view);
    EXPECT_EQ(StatusBar_GetText(main.owner.status_bar, 0).find(u"Selected:"), 0u);
    // Sent with 0, this message empties the four panes instead of filling them.
    Window_SendMessage(view.window, VIEW_UPDATE_STATUS, 0);
    EXPECT_EQ(Panes(), "|||");
    // Open fills the same view object again, so the old window goes first.
    Window_Destroy(view.window);

    Open(10, true);
    EXPECT_EQ(Panes(), "All people|One label per family|3 x 1 pages|");
    // Each option shows in a pane of its own: Group 3 turns All people into Selected people, and
    // LabelsPer tells person (2) from couple (3), while the number of pages stays.
    Style_SetValue(File(), view.style, Opt::Group, 3);
    Style_SetValue(File(), view.style, Opt::LabelsPer, 2);
    View_UpdateStatusBar(view);
    EXPECT_EQ(Panes(), "Selected people|One label per person|3 x 1 pages|");
    Style_SetValue(File(), view.style, Opt::LabelsPer, 3);
    View_UpdateStatusBar(view);
    EXPECT_EQ(Panes(), "Selected people|One label per couple|3 x 1 pages|");
}

// For some seconds, whatever the panes say meanwhile.
TEST_F(FrameTest, TheStatusBarTellsWhereAFileWasSaved) {
    Open(AncestorTree);
    const Window bar = main.owner.status_bar;
    // Plays the steps to their end before the next line runs, so the checks before and after the
    // timer can't mix.
    const auto play = [](const char* steps) {
        Drive_Play(steps);
        Drive_Finish();
    };
    // This text is covered by the message about the file, not lost: it must be back once the
    // message goes.
    StatusBar_SetText(bar, 0, u"Anna Smith");
    StatusBar_TellSaved(bar, "/home/ann/smith.ged");
    play("expect /home/ann/smith.ged\nexpect not Anna Smith");
    // Sends the timer's message by hand, so the test needn't wait until the time is up.
    Window_SendMessage(bar, WM_TIMER, 1);
    play("expect not /home/ann/smith.ged\nexpect Anna Smith");
}

// Who prints labels for some people only, or one for each person, sees that in yellow.
TEST_F(FrameTest, UnusualChoicesStandOutInTheStatusBar) {
    // Tells whether a pane has the yellow ground. It looks for the pane by probing the bar from
    // left to right, 8 pixels below its top, and then reads one pixel of what was painted.
    // Window_Update comes first, since a change may not be painted yet.
    const auto yellow = [&](int wanted) {
        const Window bar = main.owner.status_bar;
        Window_Update(bar);
        const Point corner = Window_ToScreen(bar, {0, 0});
        Rect place;
        for (int x = 0; x < 1000; ++x)
            if (StatusBar_PaneAt(bar, {corner.x + x, corner.y + 8}, place) == wanted) break;
        // The pane's place is given on the screen, the image begins at the bar's own corner, so
        // that corner is subtracted. Three pixels in from the lower right, the sample keeps away
        // from the pane's edge.
        const int right = place.right - corner.x - 3, bottom = place.bottom - corner.y - 3;
        return Window_Surface(bar)->image().pixel(right, bottom) == qRgb(255, 255, 128);
    };
    Open(LabelsView, true);
    EXPECT_TRUE(!yellow(1) && yellow(2) && !yellow(3));
    // Group 3 adds pane 1 to the yellow ones. Pane 2 has been yellow from the start, and pane 3
    // stays plain throughout.
    Style_SetValue(File(), view.style, Opt::Group, 3);
    View_UpdateStatusBar(view);
    EXPECT_TRUE(yellow(1) && yellow(2) && !yellow(3));
}

TEST_F(FrameTest, ZoomAndPageLinesAreKeptAndCanBeUndone) {
    Open(4);
    const int zoom = view.zoom_level;
    const bool lines = view.page_lines;
    View_SetZoom(view, 200);
    // With the window closed and the view opened again, the 200 has to come from what was stored
    // with the style.
    Window_Destroy(view.window);
    Open(4);
    EXPECT_EQ(view.zoom_level, 200);
    // The zoom was set in the window before, so undoing it here shows that the steps to undo
    // outlive a view's window.
    View_OnCommand(view, CommandUndo);
    EXPECT_EQ(view.zoom_level, zoom);
    View_OnCommand(view, CommandPageLines);
    EXPECT_NE(view.page_lines, lines);
    View_OnCommand(view, CommandUndo);
    EXPECT_EQ(view.page_lines, lines);

    // A stored zoom out of range isn't cut to the nearest one allowed; the view opens at 100
    // instead.
    Style_SetValue(File(), view.style, Opt::Zoom, 70000);  // from a damaged file
    Window_Destroy(view.window);
    Open(4);
    EXPECT_EQ(view.zoom_level, 100);
}

TEST_F(FrameTest, TheZoomIsChosenInItsDialog) {
    Open(4);
    // The steps are handed over before the command, because the command returns only when its
    // dialog is closed, and it is the steps that close it.
    const auto choose = [&](const char* steps) {
        Drive_Play(steps);
        View_OnCommand(view, CommandZoom);
        Drive_Finish();
        return view.zoom_level;
    };
    EXPECT_EQ(choose("click 75%\nclick OK"), 75);
    EXPECT_EQ(choose("click 200%\nclick Cancel"), 75);
    // OK without a choice keeps 75, so the dialog must open with the current zoom marked.
    EXPECT_EQ(choose("click OK"), 75);
    // Fitting the window is kept as zoom 0, not as the percentage that results.
    EXPECT_EQ(choose("click \"Size to window\"\nclick OK"), 0);
    // With 60 no button is marked when the dialog opens, and OK must not take that for a choice.
    view.zoom_level = 60;  // none of those offered
    EXPECT_EQ(choose("click OK"), 60);
}

TEST_F(FrameTest, DialogsRebuildTheViewOnlyWhenTheyChangeSomething) {
    Open(3);
    int built = 0;
    view.on_build = [&] { ++built; };
    int laid_out = 0;
    view.on_layout = [&] { ++laid_out; };
    // The handlers below hold a reference to this, so setting it changes what the next run of the
    // dialog answers.
    bool changed = false;
    // A caption moves boxes, but its text comes from no record.
    for (const int command : {CommandOptions + 0, CommandInsertCaption + 0}) {
        // The key is a command and a kind of view; under -1 the dialog serves any kind.
        View_Services().dialogs[{command, -1}] = [&](ViewState&) { return changed; };
        changed = false;
        Window_SendMessage(view.window, WM_COMMAND, command);
        changed = true;
        Window_SendMessage(view.window, WM_COMMAND, command);
        // The options' dialog answers false, then true, and so builds the view once. The caption's
        // adds nothing to that in either run, so the count is 1 after both commands.
        EXPECT_EQ(built, 1) << command;
        // The layout is counted apart: still 0 after the options, whose rebuild doesn't call
        // on_layout, and 1 after the caption.
        EXPECT_EQ(laid_out, command == CommandInsertCaption) << command;
    }
    for (const int command : {270, 272, 650, 9999})
        Window_SendMessage(view.window, WM_COMMAND, command);  // nobody's
    // Serves what is still waiting in the queue, so that a rebuild that was only posted would be
    // counted, too.
    ServeMessages();
    EXPECT_EQ(built, 1);
}

// The zoom is a change made earlier and finished, the dialog is what fails. In the first round it
// fails before changing anything: if the command then simply undid the latest step, the zoom of 50
// would go. In the second round it has changed the generations, and these must go back while the
// zoom of 75 stays.
TEST_F(FrameTest, AFailedCommandTakesBackOnlyItsOwnChanges) {
    Open(3);
    for (const bool changes : {false, true}) {
        // Each round sets another zoom, so the value checked at its end can't be left over from
        // the round before.
        View_SetZoom(view, changes ? 75 : 50);
        View_Services().dialogs[{CommandItems, -1}] = [&](ViewState&) -> bool {
            // ErrorLongJmp doesn't come back, which is why neither way through this handler ends
            // in a return.
            if (!changes) ErrorLongJmp(ErrorCancelled);
            // Opens the dialog's own step to undo, so the 77 belongs to it and not to the step
            // that set the zoom.
            const UndoAction action(File(), 21);
            Style_SetValue(File(), view.style, Opt::Generations, 77);
            ErrorLongJmp(ErrorCancelled);
        };
        View_OnCommand(view, CommandItems);
        EXPECT_EQ(View_StoredZoom(view), changes ? 75 : 50);
        EXPECT_NE(Style_GetValue(File(), view.style, Opt::Generations), 77u);
    }
}

TEST_F(FrameTest, UndoDoesntBringADamagedZoomIntoForce) {
    // Written before the view opens, so this value is what the style holds when the zoom is set to
    // 50, and what undoing brings back. The range has to be checked then as well as on opening.
    Style_SetValue(File(), Style_GetPermanent(File(), PermAncestorTree), Opt::Zoom, 0x7FFFFFFF);
    Open(3);
    EXPECT_EQ(view.zoom_level, 100);
    View_SetZoom(view, 50);
    View_OnCommand(view, CommandUndo);
    EXPECT_EQ(view.zoom_level, 100);
}

TEST_F(FrameTest, CellsShowTheFieldThatTheyAreAskedFor) {
    std::u16string name = u"John Smith", aka = u"Jack";
    // The two fields are set on one person, so the cells differ only in the field and the options
    // they are asked for.
    Rec_SetFieldText(File(), IndRef(1), IND_NAME, 0, name, nullptr);
    Rec_SetFieldText(File(), IndRef(1), IND_AKA, 0, aka, nullptr);
    // A window procedure is a plain function pointer, and a lambda converts to one only without
    // captures. The file therefore reaches it through a static, which is set in a statement of its
    // own because a static's initializer runs just once.
    static const FamilyFile* file;
    file = &File();
    const WindowProc list = [](Window window, unsigned message, WParam wParam, LParam lParam) -> LResult {
        if (message != WM_PAINT) return Window_DefProc(window, message, wParam, lParam);
        const PaintDevice device(window);
        // Each cell gets a strip of 20 pixels. The first adds the other name in quotes and puts
        // the surname in front; the second, asked for a spouse, writes the name of the very person
        // it is given, in full and in natural order.
        FieldCell_Draw(*file, 1, IND_NAME, device, {0, 0, 300, 20}, {.aka_in_name = true});
        FieldCell_Draw(*file, 1, IND_SPOUSE, device, {0, 20, 300, 40}, {.name_style = NameFull});
        // Record 0 is nobody. These two cells need only get through the painting, as no text is
        // expected from them.
        FieldCell_Draw(*file, 0, IND_DATE_0, device, {0, 40, 300, 60});
        MrgCell_Draw(*file, 0, MRG_DATE_0, device, {0, 60, 300, 80});
        return 0;
    };
    const Window window =
        GenWnd_Create(0, {}, WS_CHILD | WS_VISIBLE, {0, 0, 300, 80}, main.owner.main_window, 0, list);
    Drive_Play("expect Smith, John \"Jack\"\nexpect John Smith");
    Drive_Finish();
    Window_Destroy(window);
}

TEST_F(FrameTest, APreviewHasItsPictureDrawnInsideItsFrame) {
    // The class must be registered before a window can be created by its name below.
    ViewControls_Register();
    std::vector<std::pair<RecordNo, Rect>> drawn;
    // Takes the place of the drawing and only notes which picture was asked for, and in what room.
    View_Services().draw_object = [&](const RenderContext&, const FamilyFile&, RecordNo picture,
                                      const Rect& room, int) { drawn.emplace_back(picture, room); };
    const Window preview = Window_CreateEx(0, "VKWClassPicturePreview", {}, WS_CHILD | WS_VISIBLE, 0, 0, 100,
                                           80, main.owner.main_window, 1);
    for (const RecordNo picture : {5, 0}) {
        PicPreview_Show(preview, File(), picture);
        // Paints at once; otherwise the second picture could replace the first before that was
        // ever drawn.
        Window_Update(preview);
    }
    // Picture 0 means none, so there is one call for two pictures shown. The preview is 100 x 80,
    // and the room keeps 7 pixels from each side: 100 - 7 = 93 and 80 - 7 = 73.
    EXPECT_EQ(drawn, (std::vector{std::pair(RecordNo{5}, Rect{7, 7, 93, 73})}));
}

// In a column that gets narrower, a date loses letters that aren't missed before it loses digits.
TEST_F(FrameTest, DatesInListsAreWrittenShorterBeforeTheyAreCut) {
    const ScreenDevice screen;
    const DateValue date = DateFromString(&File(), u"about 12 september 1850").date;
    std::string seen;
    // Goes through all widths from wide to narrow and notes a text only when it differs from the
    // one noted last, which leaves the list of forms in the order in which they appear.
    for (int width = 400; width > 0; --width) {
        const std::string text = ToUtf8(DateCell_Text(screen, File(), date, width));
        if (!seen.ends_with(text)) seen += "|" + text;
    }
    // Chooses a date format in numbers with the day before the month, so 12/9 is the twelfth of
    // September. Even for 5 pixels the text comes back whole: DateCell_Text picks a form and
    // doesn't cut it.
    DBPrefsSetDateFormat(File(), 1 | 8 | 0x10);
    EXPECT_EQ(seen + "|" + ToUtf8(DateCell_Text(screen, File(), date, 5)),
              "|Abt September 12, 1850|Abt Sep 12, 1850|Abt 12/9/1850");
}

TEST_F(FrameTest, ADateThatFitsStaysAsItIsBesideShorterOnes) {
    const ScreenDevice screen;
    const auto date = [this](std::u16string_view text) { return DateFromString(&File(), text).date; };
    // One pixel less than the September date needs, so that one has to be shortened. The April
    // date is narrower and still fits, and must not be shortened for the sake of its neighbour.
    const int width =
        G32_GetTextExtentPoint(screen, DateToString(&File(), date(u"30 september 1850"))).cx - 1;
    EXPECT_EQ(ToUtf8(DateCell_Text(screen, File(), date(u"30 september 1850"), width)), "Sep 30, 1850");
    EXPECT_EQ(ToUtf8(DateCell_Text(screen, File(), date(u"1 april 1850"), width)), "April 1, 1850");
}

// A page that only tells something: its title stands in the status bar, too, and its buttons give commands.
TEST_F(FrameTest, ANoticeLeadsElsewhere) {
    constexpr int text = 56572, other_text = 56573, bitmap = 134;
    // Each button is given as the command it sends, its picture and the number of its text. In the
    // notice's own text, #A stands for the program's name, which the steps below expect in its
    // place.
    const ViewPage page = NoticePage_Create(
        main.owner, {u"No archives yet",
                     u"#A finds nothing.",
                     {{CommandJournal, bitmap, text}, {CommandSearchResults, bitmap, other_text}}});
    EXPECT_EQ(StatusBar_GetText(main.owner.status_bar, 0), u"No archives yet");
    // Only the first line of the button's text is looked for. Without a line break, find gives
    // npos, and substr then takes the whole text.
    const std::u16string choice = String_Load(other_text);
    Drive_Play("expect \"No archives yet\"\nexpect \"" + ToUtf8(Vkw_GetAppName()) +
               " finds nothing.\"\nexpect \"" + ToUtf8(choice.substr(0, choice.find(u'\n'))) + "\"\nclick #" +
               std::to_string(CommandSearchResults));
    Drive_Finish();
    // The button's command may still be in the queue, so it is served before the list of commands
    // is read.
    ServeMessages();
    EXPECT_EQ(main.commands, std::vector<int>{CommandSearchResults});
    // The buttons carry their commands as window numbers, by which both the steps above and these
    // lines find them.
    const Window first = Window_Item(page.window, CommandJournal),
                 second = Window_Item(page.window, CommandSearchResults);
    EXPECT_GT(Window_Rect(second).top, Window_Rect(first).bottom);
    Window_Destroy(page.window);
}

// ---- menus ----

struct Bar {
    Menu menu = CreatePopupMenu();
    std::map<int, Menu> popups;
    // Makes a popup with the given commands and hangs it into the bar. A 0 becomes a separator,
    // which counts when items are asked for by position.
    Menu Add(std::initializer_list<int> commands) {
        const Menu popup = CreatePopupMenu();
        for (const int command : commands)
            AppendMenu(popup, command ? MF_STRING : MF_SEPARATOR, command, u"Item");
        AppendMenu(menu, MF_POPUP, popup, u"Popup");
        return popup;
    }
    // As usual with Windows menus, destroying the bar destroys the popups hanging in it, so Add's
    // callers don't free theirs.
    ~Bar() { DestroyMenu(menu); }
};
// Meant for commands that are in the menu: for others GetMenuState gives -1, in which every bit is
// set, and that would count as gray.
bool IsGray(Menu menu, int command) { return GetMenuState(menu, command, MF_BYCOMMAND) & MF_GRAYED; }

TEST_F(FrameTest, MenusOfferWhatTheViewCanDo) {
    Open(3);
    // Commands and the keys of whole popups stand in the same set.
    view.unsupported.insert({107, 293, PopupFixRelations});
    Bar bar;
    const Menu file = bar.Add({104, 106, 107, 108, 109, 0, 112, 233});
    const Menu people = bar.Add({255, 264, 265});
    const Menu fix = CreatePopupMenu();
    AppendMenu(fix, MF_STRING, 260, u"Fix");
    AppendMenu(people, MF_POPUP, fix, u"Fix");
    const Menu contents = bar.Add({290, 292, 293});
    const Menu format = bar.Add({309, 212, 314});
    // The title's dialog is another kind's, so that item stays grey.
    for (const int command : {290, 293, 309})
        View_SetDialog(command, {view.style_index}, [](ViewState&) { return false; });
    View_SetDialog(292, {view.style_index + 1}, [](ViewState&) { return false; });
    // Enables everything first, so that what is gray afterwards was made so by this opening and
    // isn't left from an earlier one. The message is the one that Windows sends before a popup
    // appears.
    const auto open = [&](Menu popup) {
        Menu_EnableAll(popup);
        Window_SendMessage(view.window, WM_INITMENUPOPUP, reinterpret_cast<WParam>(popup));
    };
    for (const Menu popup : {file, people, contents, format}) open(popup);
    EXPECT_TRUE(!IsGray(file, 104) && !IsGray(file, 106) && IsGray(file, 107) && !IsGray(file, 108) &&
                IsGray(file, 112));
    EXPECT_TRUE(IsGray(people, 255) && IsGray(people, 264) && !IsGray(people, 265));
    // A popup has no command number, so it is asked for by position: 255, 264 and 265 are at 0 to
    // 2, and the popup at 3.
    EXPECT_TRUE(GetMenuState(people, 3, MF_BYPOSITION) & MF_GRAYED);
    EXPECT_TRUE(!IsGray(contents, 290) && IsGray(contents, 292) && IsGray(contents, 293));
    EXPECT_TRUE(!IsGray(format, 309) && IsGray(format, 314));

    // The same popup is opened again: 104 and 106, offered a moment ago, go gray once the view
    // shows nobody.
    view.empty = true;
    open(file);
    EXPECT_TRUE(IsGray(file, 104) && IsGray(file, 106));
}

// In the order of the items; a dot is grey.
TEST_F(FrameTest, EditAndPictureMenusFollowWhatIsSelected) {
    const std::pair<char, int> edit_items[] = {{'U', CommandUndo},         {'X', CommandCut},
                                               {'C', CommandCopy},         {'V', CommandPaste},
                                               {'S', CommandPasteSpecial}, {'D', CommandDelete}};
    const std::pair<char, int> picture_items[] = {
        {'F', CommandPictureFromFile},      {'P', CommandPictureFromCd},   {'S', CommandPictureFromScanner},
        {'B', CommandPictureFromScrapbook}, {'O', CommandInsertObject},    {'C', CommandInsertCaption},
        {'K', CommandBackgroundPicture},    {'M', CommandMoreAboutObject}, {'T', CommandPictureCaption},
        {'R', CommandPictureProperties},    {'N', CommandContrast}};
    // Opens a popup with these items and writes one character for each: its letter if it can be
    // chosen, a dot if it is gray, a dash if the view took it out of the menu. The dash is looked
    // for first, since -1 would pass for gray.
    const auto offered = [&](std::span<const std::pair<char, int>> items) {
        const Menu popup = CreatePopupMenu();
        for (const auto& [letter, command] : items) AppendMenu(popup, MF_STRING, command, u"Item");
        Window_SendMessage(view.window, WM_INITMENUPOPUP, reinterpret_cast<WParam>(popup));
        std::string letters;
        for (const auto& [letter, command] : items)
            letters += GetMenuState(popup, command, MF_BYCOMMAND) < 0 ? '-'
                       : IsGray(popup, command)                       ? '.'
                                                                      : letter;
        // This popup hangs in no other menu, so nothing else would free it.
        DestroyMenu(popup);
        return letters;
    };
    for (const int command : {CommandPictureFromFile, CommandPictureFromCd, CommandPictureFromScanner,
                              CommandPictureFromScrapbook, CommandInsertCaption, CommandBackgroundPicture,
                              CommandMoreAboutObject, CommandPictureCaption, CommandPictureProperties})
        View_SetDialog(command, {}, [](ViewState&) { return false; });
    Size size{100, 100};
    // Refers to the local size, so each case below can decide how large its picture seems to be.
    View_Services().object_size = [&](const FamilyFile&, RecordNo) { return size; };
    // Whoever keeps the pictures offers what can be done with this one.
    View_Services().object_menu = [](const ViewState&, RecordNo object, Menu popup) {
        for (const int command : {CommandCut, CommandCopy, CommandDelete, CommandMoreAboutObject,
                                  CommandPictureCaption, CommandPictureProperties, CommandContrast})
            Menu_Enable(popup, command, object != 0);
    };
    // The order matters: what comes from Placed on counts as placed on the chart by the user, and
    // gets a selected_picture.
    enum Selected { Nothing, InABox, Placed, CaptionAlone };
    const struct {
        const char* when;
        int type;
        bool custom;
        Selected selected;
        const char *edit, *picture;
    } cases[] = {
        {"a tree", AncestorTree, false, Nothing, "..C...", "......K...."},
        {"a tree, picture of a person", AncestorTree, false, InABox, "..C..D", "......KM..N"},
        {"a custom tree", AncestorTree, true, Nothing, "..C...", "FPSB.CK...."},
        {"a custom tree, picture of a person", AncestorTree, true, InABox, "..C..D", "FPSB.CKM..N"},
        {"a custom tree, placed picture", AncestorTree, true, Placed, "..C..D", "FPSB.CKMTRN"},
        {"a custom tree, placed caption", DescendantTree, true, CaptionAlone, "..C..D", "FPSB.CK.TR-"},
        {"descendants", DescendantTree, false, Nothing, "..C...", "......K...."},
        {"books", BooksView, false, Nothing, "......", "......K...."},
    };
    for (const auto& c : cases) {
        Open(c.type);
        const bool ancestors = c.type == AncestorTree;
        // The two options are opposites: an ancestor tree is custom with TreeFormat 1, a
        // descendant tree with DescendantBook 0. Comparing the two flags gives both: custom
        // descendants make true == false, that is 0, and plain ones false == false, that is 1.
        Style_SetValue(File(), view.style, ancestors ? Opt::TreeFormat : Opt::DescendantBook,
                       c.custom == ancestors);
        view.object = c.selected != Nothing;
        // 0 is the first picture placed on the chart, so none has to be -1.
        view.selected_picture = c.selected >= Placed ? 0 : -1;
        // A caption without a picture is an object of no size. Contrast then vanishes from the
        // menu instead of going gray, which is the dash in that case's last place.
        size = c.selected == CaptionAlone ? Size() : Size{100, 100};
        EXPECT_EQ(offered(edit_items), c.edit) << c.when;
        EXPECT_EQ(offered(picture_items), c.picture) << c.when;
        Window_Destroy(view.window);
    }
    Open(AncestorTree);
    view.object = 1;
    view.empty = true;
    EXPECT_EQ(offered(picture_items), ".......M...");
    // Put back so that the next check depends on the archive mode alone. Looking at more about the
    // picture changes nothing and stays possible in both.
    view.empty = false;
    main.owner.archive_mode = true;  // nothing may be changed
    EXPECT_EQ(offered(picture_items), ".......M...");
}

TEST(MenuTools, FindPopupsByWhatTheyHold) {
    Bar bar;
    const Menu view_menu = bar.Add({201, 0, 202});
    const Menu more = CreatePopupMenu();
    AppendMenu(more, MF_STRING, 390, u"Facts");
    AppendMenu(view_menu, MF_POPUP, more, u"More About");
    bar.Add({350});
    // The key comes from the commands a popup holds, not from its title. The bar itself holds
    // nothing but popups and so has no key.
    EXPECT_EQ(Menu_GetPopupKey(view_menu), PopupView);
    EXPECT_EQ(Menu_GetPopupKey(more), PopupMoreIndividual);
    EXPECT_EQ(Menu_GetPopupKey(bar.menu), -1);
    // This popup hangs inside another one, so the search has to go down from the bar into its
    // popups.
    Menu_GrayPopup(bar.menu, PopupMoreIndividual);
    Menu_GrayPopup(bar.menu, PopupHelp);
    Menu_GrayPopup(bar.menu, 13);  // no such key
    // Position 3 comes after 201, the separator and 202. The popup around it must stay enabled,
    // while the one holding 350 is gray because it was found as the help menu.
    EXPECT_TRUE(GetMenuState(view_menu, 3, MF_BYPOSITION) & MF_GRAYED);
    EXPECT_FALSE(GetMenuState(bar.menu, 0, MF_BYPOSITION) & MF_GRAYED);
    EXPECT_TRUE(GetMenuState(bar.menu, 1, MF_BYPOSITION) & MF_GRAYED);
    Menu_GrayAll(view_menu);
    EXPECT_TRUE(IsGray(view_menu, 202));
}

// ---- scroll panels ----

TEST(ScrollPanels, TheThumbReachesBothEndsOfAnyRange) {
    MainWindow main;
    // The ranges go from a single step to 2^40, more than a scroll bar's own int can count, so the
    // panel has to convert between its positions and the thumb's.
    for (const std::int64_t range :
         {std::int64_t{1}, std::int64_t{900}, std::int64_t{100'000}, std::int64_t{1} << 40}) {
        const auto panels = ScrollPanel_CreatePair(main.owner.main_window, main.owner.main_window);
        ScrollPanel& panel = panels->vertical;
        EXPECT_FALSE(panel.shown());
        ScrollPanel_SetRange(panel, 0, range);
        // For the range of 1 this is a page of 0, which the panel has to bear as well.
        ScrollPanel_SetPage(panel, range / 5);
        // Both ends and one step beyond each: -5 has to become 0, and range + 1 the range itself.
        for (const std::int64_t position : {std::int64_t{-5}, range / 3, range, range + 1}) {
            ScrollPanel_SetPos(panel, position);
            EXPECT_EQ(panel.position, std::clamp<std::int64_t>(position, 0, range));
            const int thumb = ScrollBar_GetPosition(panel.bar, SB_CTL);
            // The way over the thumb may lose a ten-thousandth of the range, and 1 for rounding:
            // about 1.09 for 900, but some 110 million for 2^40.
            EXPECT_NEAR(static_cast<double>(ScrollPanel_FromProportional(panel, thumb)),
                        static_cast<double>(panel.position), range / 10000.0 + 1);
        }
        // The last position tried was cut to the end of the range. There, and at 0, no loss is
        // allowed, or the view couldn't be scrolled to its very edge.
        EXPECT_EQ(ScrollPanel_FromProportional(panel, ScrollBar_GetPosition(panel.bar, SB_CTL)), range);
        ScrollPanel_SetPos(panel, 0);
        EXPECT_EQ(ScrollPanel_FromProportional(panel, ScrollBar_GetPosition(panel.bar, SB_CTL)), 0);
    }
}

TEST(ScrollPanels, LieAtTheEdgesAndLeaveTheCornerFree) {
    MainWindow main;
    const auto panels = ScrollPanel_CreatePair(main.owner.main_window, main.owner.main_window);
    const Rect area{10, 20, 510, 420};
    const int width = ScrollPanel_BarWidth(), height = ScrollPanel_BarHeight();
    const Point corner = Window_ToScreen(main.owner.main_window, {0, 0});
    // Gives a window's place within the main window, the coordinates in which the area was given.
    const auto place = [&](Window window) { return Window_Rect(window).moved(-corner.x, -corner.y); };
    // A range of 1 makes a panel appear and 0 hides it, so the three rounds show the vertical one,
    // the horizontal one and both.
    for (const auto& [down, across] : {std::pair(1, 0), {0, 1}, {1, 1}}) {
        ScrollPanel_SetRange(panels->vertical, 0, down);
        ScrollPanel_SetRange(panels->horizontal, 0, across);
        ScrollPanel_Place(*panels, area);
        if (down) {
            // The vertical panel stands at the right edge. It reaches down to 420 when alone and
            // stops one bar's height earlier when the horizontal one is there, which leaves the
            // corner free.
            EXPECT_EQ(place(panels->vertical.window), (Rect{510 - width, 20, 510, 420 - across * height}));
        }
        if (across) {
            EXPECT_EQ(place(panels->horizontal.window), (Rect{10, 420 - height, 510 - down * width, 420}));
        }
        for (const ScrollPanel& panel : {panels->vertical, panels->horizontal}) {
            const Rect bar = place(panel.bar), back = place(panel.back), forward = place(panel.forward);
            const Rect whole = place(panel.window);
            // Together the three parts fill the panel, and the next two checks have them touch
            // without a gap: the bar first, then the button back, then the one forward.
            EXPECT_EQ(Rect_Union(Rect_Union(bar, back), forward), whole);
            EXPECT_EQ(panel.vertical ? bar.bottom : bar.right, panel.vertical ? back.top : back.left);
            EXPECT_EQ(panel.vertical ? back.bottom : back.right, panel.vertical ? forward.top : forward.left);
        }
    }
}

TEST(StatusBar, TellsThatTypingReplacesLetters) {
    Key_InstallHook();  // before the bar asks for it
    {
        MainWindow main;
        Drive_Play("expect not OVR\nkey Ins\nexpect OVR\nkey Ins\nexpect not OVR");
        Drive_Finish();
    }
    // The inner block has ended by now, so the window is gone before the hook that its status bar
    // relied on.
    Key_RemoveHook();
}

TEST(StatusBar, APanesColoursAreSeenAtOnce) {
    MainWindow main;
    const Window bar = main.owner.status_bar;
    // One pane takes up the bar, so the pixel read from the middle belongs to it.
    StatusBar_SetPanes(bar, 0, {100});
    StatusBar_SetText(bar, 0, u"Some people");
    const auto background = [&] {
        Window_Update(bar);
        const QImage& image = Window_Surface(bar)->image();
        // Leaves out the alpha byte, so the result can be compared with a plain 0xFFFF80.
        return image.pixel(image.width() / 2, image.height() / 2) & 0xFFFFFF;
    };
    const auto usual = background();
    StatusBar_SetPaneColour(bar, 0, 0, Color_FromRGB(255, 255, 128));
    EXPECT_EQ(background(), 0xFFFF80u);
    StatusBar_SetDefaultColour(bar, 0);
    EXPECT_EQ(background(), usual);
}

TEST(StatusBar, FixedPanesKeepTheirWidthOnANarrowWindow) {
    MainWindow main({300, 200});
    const Window bar = main.owner.status_bar;
    // A negative width is fixed, in pixels; the others share what is left, here 180 of the
    // window's 300 at most.
    StatusBar_SetPanes(bar, 0, {50, -120, 50});
    const Point corner = Window_ToScreen(bar, {0, 0});
    std::vector<int> widths;
    int last = -1;
    for (int x = 0; x < 300; ++x) {
        Rect place;
        const int pane = StatusBar_PaneAt(bar, {corner.x + x, corner.y + 8}, place);
        // Moving right, a pane's width is noted once, when its number first exceeds all those
        // before. Points that hit no new pane add nothing.
        if (pane > last) widths.push_back(place.width());
        last = std::max(last, pane);
    }
    // Stops here if the second pane was never met, since the next line reads its width.
    ASSERT_GE(widths.size(), 2u);
    EXPECT_EQ(widths[1], 120);
}

}  // namespace
