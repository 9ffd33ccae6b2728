/*
 * Keeps the menu bar in step with the view on the screen and with what the open file allows.
 * Main_BuildMenuBar takes out unwanted items and words the others for the kind of view.
 * Main_OnInitMenuPopup then prepares a single popup: it refills the parts that change, sets each
 * item's state through StateOf, lets the view have its say, and last greys again what Main_CanRun
 * refuses. Main_OnMenuSelect follows the user's pointing and puts the fitting help line in the
 * status bar. Nothing is remembered here between calls: what lasts is in MainState and in the
 * menus themselves.
 */
#include "shell/window/menu_state.h"

#include "online/menu/internet_menu.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "platform/ui/windows/message.h"
#include "shell/commands/commands.h"
#include "shell/start/edition.h"
#include "shell/views/view_switch.h"
#include "texts/shared.h"
#include "texts/shell.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_items.h"
#include "viewkit/view/view_messages.h"

namespace {

// What the menu shows of an item. Both start false, so a separator or an empty popup comes out
// grey and unmarked.
struct ItemState {
    bool enabled = false;
    bool shown = false;  // the command of the view on the screen
};

// Declared ahead because the two functions call each other: an item may be a popup, whose items
// may be popups again.
ItemState StateOf(const MainState& main, Menu menu, int position);

// A popup counts as what is in it.
ItemState StateOfPopup(const MainState& main, Menu popup) {
    // Starts with nothing and gathers by "or": one item that can run is enough to enable the
    // popup, and the shown view marks each popup on the way down to its command.
    ItemState all;
    for (int i = 0; i < GetMenuItemCount(popup); ++i) {
        const ItemState item = StateOf(main, popup, i);
        all.enabled = all.enabled || item.enabled;
        all.shown = all.shown || item.shown;
    }
    return all;
}

ItemState StateOf(const MainState& main, Menu menu, int position) {
    // Popups must be sorted out first, as they have no command of their own to ask about.
    if (const Menu popup = GetSubMenu(menu, position)) return StateOfPopup(main, popup);
    const int command = GetMenuItemId(menu, position);
    if (command == 0) return {};  // separator
    // Without a view nothing is marked, whatever view_kind still says.
    return {Main_CanRun(main, command), main.app.view && command == Main_GetViewCommand(main.app.view_kind)};
}

// The pages of More About: those of a person, or those of a marriage.
void FillMoreAbout(const MainState& main, Menu view_menu) {
    // The search below is for the popup that still holds the other kind's pages: with a family on
    // the screen it looks for PopupMoreIndividual. Finding none means that there is nothing to
    // exchange.
    const bool family = Window_SendMessage(main.app.view, VIEW_SHOWS_FAMILY) != 0;
    Menu pages = nullptr;
    for (int i = 0; i < GetMenuItemCount(view_menu) && !pages; ++i) {
        const int key = Menu_GetPopupKey(GetSubMenu(view_menu, i));
        if (key == (family ? PopupMoreIndividual : PopupMoreFamily)) pages = GetSubMenu(view_menu, i);
    }
    if (!pages) return;  // they are there already
    while (GetMenuItemCount(pages) > 0) DeleteMenu(pages, 0, MF_BYPOSITION);
    struct Page {
        int command;
        int text;
    };
    constexpr Page of_person[] = {{CommandFactsPage, Text::MenuFacts},
                                  {CommandAddressPage, Text::MenuAddress},
                                  {CommandMedicalPage, Text::MenuMedical},
                                  {CommandLineagePage, Text::MenuLineage},
                                  {CommandNotesPage, Text::MenuNotes}};
    constexpr Page of_marriage[] = {{CommandMarriageFactsPage, Text::MenuFacts},
                                    {CommandMarriageNotesPage, Text::MenuNotes}};
    // Both kinds use the same wording for facts and for notes, but each has its own command behind
    // it.
    const auto add = [&](const Page& page) {
        AppendMenu(pages, MF_STRING, page.command, String_Load(page.text));
    };
    if (family)
        for (const Page& page : of_marriage) add(page);
    else
        for (const Page& page : of_person) add(page);
}

// Puts the command above Undo when it can run. The item of an earlier opening has to go first: it
// would stand at position 0 itself, so that the test for CommandUndo there would fail. That test
// also keeps the item out of popups that don't begin with Undo.
void OfferUndoAppend(const MainState& main, Menu popup) {
    DeleteMenu(popup, CommandUndoAppend, MF_BYCOMMAND);
    if (GetMenuItemId(popup, 0) == CommandUndo && Main_CanRun(main, CommandUndoAppend))
        InsertMenu(popup, 0, MF_BYPOSITION, CommandUndoAppend, String_Load(Text::FirstMenuWording));
}

// ---- texts ----

// Charts and scrapbooks name what these would take. Everywhere else they take what is selected in a field.
void ResetClipboardItems(Menu edit) {
    constexpr std::pair<int, int> items[] = {{CommandCut, Text::MenuCut},
                                             {CommandCopy, Text::MenuCopy},
                                             {CommandPaste, Text::MenuPaste},
                                             {CommandDelete, Text::MenuDelete}};
    // The empty argument fills the place where a view would put a name. It has to be given, since
    // these texts are made to be formatted.
    for (const auto& [command, text] : items)
        Menu_SetText(edit, command, Text_Format(String_Load(text), {std::u16string()}));
}

// What charts and scrapbooks append for the picture that is selected there.
void ResetPictureItems(Menu picture) {
    // Without this item the loop below would have nothing to stop at.
    if (GetMenuState(picture, CommandMoreAboutObject, MF_BYCOMMAND) < 0) return;
    // Goes from the end towards the front, so a deletion doesn't shift the positions still to be
    // visited. With the item at position 4 of 7, positions 6 and 5 are deleted and the loop stops
    // at 4.
    for (int last = GetMenuItemCount(picture) - 1; GetMenuItemId(picture, last) != CommandMoreAboutObject;
         --last)
        DeleteMenu(picture, last, MF_BYPOSITION);
}

// Commands that mean something else in a kind of view.
constexpr struct {
    int kind, command, text;
} kOtherHelpLines[] = {{NotesPage, CommandOpen, Text::LineImportNotes},
                       {NotesPage, CommandExport, Text::LineExportNotes},
                       {MarriageNotesPage, CommandOpen, Text::LineImportNotes},
                       {MarriageNotesPage, CommandExport, Text::LineExportNotes},
                       {KinseekerReport, CommandFindErrors, Text::LineFetchArchives},
                       {KinseekerReport, CommandGenerations, Text::LineMatchQuality}};

// The line for a command, from the most special source to the most general: the table for this
// kind of view, the settings for Internet addresses, then the text whose number is FirstHelpLine
// plus the command. New commands therefore need their help text at the matching number.
std::u16string HelpLineOf(int kind, int command) {
    for (const auto& row : kOtherHelpLines)
        if (row.kind == kind && row.command == command) return String_Load(row.text);
    // The settings count from 1: CommandFirstAddress + 2 reads the key "3". An address without an
    // entry gives an empty line.
    if (command >= CommandFirstAddress && command <= CommandLastAddress)
        return Ini_GetString("InternetStatusBar", std::to_string(command - CommandFirstAddress + 1), {});
    // All verbs share the help line of the first.
    if (command >= CommandFirstVerb && command <= CommandLastVerb) command = CommandFirstVerb;
    return String_Load(Text::FirstHelpLine + command);
}

// Items whose text follows the view on the screen. The first row that fits counts, and the last row of a
// command fits all; a text may name the view.
using KindTest = bool (*)(int kind);
// Makes a plain function from a list of kinds, so that a table row can hold it as a KindTest just
// like the handwritten tests. An empty list would fit no kind.
template <int... Kinds>
bool Is(int kind) {
    return ((kind == Kinds) || ...);
}
bool Any(int) { return true; }
// BooksView is turned down whatever its style index is.
bool IsChartOrReport(int kind) { return View_StyleIndexOfType(kind) != 0 && kind != BooksView; }
bool IsTree(int kind) {
    return Is<AncestorTree, DescendantTree, OutlineTree, AncestorFan, DescendantFan, HourglassFan,
              HourglassTree, VerticalTree, AllInOneTree>(kind);
}
// Two of the tests are ranges, so they rest on the order in which the kinds are numbered. A kind
// added between the ends counts as a report by itself; one added outside them must be named here.
bool IsReport(int kind) {
    return Is<KinshipReport, CustomReport>(kind) ||
           (kind >= RelationshipReport && kind <= AlternateFactsReport) ||
           (kind >= RegisterReport && kind <= AhnentafelReport);
}
constexpr KindTest IsText = Is<NotesPage, MarriageNotesPage, TextItemView>;

// The rows of one command must stay next to each other, because NameItemsForView remembers just
// the last command it named. A row with Any has to come after the special ones, or they would
// never be reached.
constexpr struct {
    int command;
    KindTest fits;
    int text;
} kViewTexts[] = {
    {CommandOpen, Is<NotesPage, MarriageNotesPage>, Text::MenuImportNotes},
    {CommandOpen, Any, Text::MenuOpenFile},
    {CommandExport, Is<RegisterReport, NgsReport, AhnentafelReport>, Text::MenuExportGenealogyReport},
    {CommandExport, Is<DocumentedEventsReport, BibliographyReport>, Text::MenuExportReport},
    {CommandExport, Is<BookIndexView>, Text::MenuExportIndex},
    {CommandExport, Is<BookContentsView>, Text::MenuExportContents},
    {CommandExport, Is<NotesPage, MarriageNotesPage>, Text::MenuExportNotes},
    {CommandExport, Any, Text::MenuCopyFile},
    {CommandExportView, Is<EmptyView>, Text::MenuCopyPeopleInView},
    {CommandExportView, Any, Text::MenuCopyPeopleIn},
    {CommandPrint, Is<EmptyView>, Text::MenuPrint},
    {CommandPrint, Any, Text::MenuPrintNamed},
    {CommandBatchPrint, IsChartOrReport, Text::MenuPrintManyNamed},
    {CommandBatchPrint, Any, Text::MenuPrintMany},
    {CommandFind, IsText, Text::MenuFindText},
    {CommandFind, Is<ScrapbookView>, Text::MenuFindPicture},
    {CommandFind, Any, Text::MenuFindPerson},
    {CommandSpellCheck, IsText, Text::MenuCheckSpelling},
    {CommandSpellCheck, Is<BooksView>, Text::MenuCheckSpelling},
    {CommandSpellCheck, Any, Text::MenuCheckNotesSpelling},
    {CommandBoxStyles, Is<CalendarView, LabelsView, TimelineView>, Text::MenuBoxStylesOf},
    {CommandBoxStyles, Any, Text::MenuBoxStyles},
    {CommandPeopleToInclude, Is<MarriageReport, LdsSealingReport>, Text::MenuPeopleAndMarriages},
    {CommandPeopleToInclude, Any, Text::MenuPeopleToInclude},
    {CommandItems, Is<KinseekerReport, ResearchJournal>, Text::MenuItemsToDisplay},
    {CommandItems, Any, Text::MenuItemsToInclude},
    {CommandFormat, IsTree, Text::MenuTreeFormat},
    {CommandFormat, IsReport, Text::MenuReportFormat},
    {CommandFormat, Is<MapView>, Text::MenuMapFormat},
    {CommandFormat, Any, Text::MenuFormat},
    {CommandMaximumWidths, Is<MapView>, Text::MenuMapSize},
    {CommandMaximumWidths, Any, Text::MenuMaximumWidths},
    {CommandSort, IsReport, Text::MenuSortReport},
    {CommandSort, Is<ScrapbookView, ScrapbookTable>, Text::MenuSortScrapbook},
    {CommandSort, Any, Text::MenuSort},
    {CommandDeleteSelected, IsChartOrReport, Text::MenuDeletePeopleIn},
    {CommandDeleteSelected, Any, Text::MenuDeletePeople},
    {CommandGenerations, Is<KinseekerReport>, Text::MenuMatchQuality},
    {CommandGenerations, Any, Text::MenuGenerations},
};

// Gives each command of kViewTexts its wording for this kind. The kind's name is handed to every
// text, also to those that have no place for it.
void NameItemsForView(Menu bar, int kind) {
    int named = 0;
    for (const auto& row : kViewTexts) {
        // Skips the remaining rows of a command that has its text. For CommandFind in a
        // ScrapbookView the row with IsText doesn't fit, the second gives MenuFindPicture, and the
        // row with Any is passed over.
        if (row.command == named || !row.fits(kind)) continue;
        named = row.command;
        Menu_SetText(bar, row.command, Text_Format(String_Load(row.text), {ViewKind_GetName(kind)}));
    }
}

}  // namespace

void Main_BuildMenuBar(const MainState& main) {
    const AppState& app = main.app;
    const Menu bar = GetMenu(app.main_window);
    // Deleted by command, so it doesn't matter in which popup an item is. One that is gone already
    // does no harm, which lets this run again on the same bar.
    for (const int command : main.left_out) DeleteMenu(bar, command, MF_BYCOMMAND);
    // Without a view the texts are those for EmptyView, such as MenuPrint, which needs no name.
    NameItemsForView(bar, app.view ? app.view_kind : EmptyView);
    // In EditionSleuth this item keeps the text it has.
    if (Vkw_Edition() != EditionSleuth)
        Menu_SetTextId(bar, CommandFindErrors,
                       app.view_kind == KinseekerReport ? Text::SearchAgain : Text::FindErrors);
    if (Edition_Traits().is_viewer) Menu_SetTextId(bar, CommandAbout, Text::AboutViewer);
    // In this edition the whole popup depends on archive mode, so the bar must be built again
    // after that mode changes.
    if (Vkw_Edition() == EditionSmallViewer) Menu_EnablePopup(bar, PopupView, app.archive_mode);
}

void Main_OnInitMenuPopup(MainState& main, Menu popup, LParam position) {
    // A popup that is built there is finished; none of the steps below may touch it.
    if (InetMenu_Build(main.app, popup, [&](int command) { return Main_CanRun(main, command); })) return;
    // These three change which items there are or what they say. They come before the states are
    // set, so that new items get theirs too, and before the view is asked, so that its own names
    // aren't wiped out.
    if (Menu_GetPopupKey(popup) == PopupView) FillMoreAbout(main, popup);
    if (Menu_GetPopupKey(popup) == PopupEdit) ResetClipboardItems(popup);
    if (Menu_GetPopupKey(popup) == PopupPicture) ResetPictureItems(popup);
    // First the program's own opinion, for each item by position, since popups have no command to
    // find them by.
    for (int i = 0; i < GetMenuItemCount(popup); ++i) {
        const ItemState state = StateOf(main, popup, i);
        EnableMenuItem(popup, i, MF_BYPOSITION | (state.enabled ? MF_ENABLED : MF_GRAYED));
        if (state.shown) SetMenuItemBullet(popup, i, MF_BYPOSITION);
        CheckMenuItem(popup, i, MF_BYPOSITION | (state.shown ? MF_CHECKED : MF_ENABLED));
    }
    if (!main.app.view) return;
    // The view gets the same message and may reword, add, enable or grey items.
    Window_SendMessage(main.app.view, WM_INITMENUPOPUP, reinterpret_cast<WParam>(popup), position);
    // The view decides about its own commands, but it can't allow what the file forbids.
    for (int i = 0; i < GetMenuItemCount(popup); ++i)
        if (!StateOf(main, popup, i).enabled) EnableMenuItem(popup, i, MF_BYPOSITION | MF_GRAYED);
    // Comes last, because it shifts all positions by one. The item is inserted only when it can
    // run, so it needs no state.
    OfferUndoAppend(main, popup);
}

// Called as the pointer or the keys move through a menu, and once more when the menu closes.
void Main_OnMenuSelect(MainState& main, int item, unsigned flags, Menu menu) {
    // Windows reports a closed menu by this pair of values: no menu and all flags set.
    const bool closed = !menu && flags == 0xFFFF;
    const Menu popup = flags & MF_POPUP ? GetSubMenu(menu, item) : nullptr;
    main.menu_item = closed || popup ? 0 : item;
    // Using the menu shows that the program lives on after an error. The next uncaught error may
    // then be recovered from again, instead of ending the program from a safe view.
    main.recovering = false;
    if (closed) {
        StatusBar_RedrawPanes(main.app.status_bar, false);
        // Posted and not sent, so the pane writes its own status text only after this message is
        // done with.
        Window_PostMessage(main.focus_pane, VIEW_UPDATE_STATUS, 1);
        return;
    }
    // For a plain item the popup is null and the key isn't used. A popup without a key has a
    // negative one and clears the line.
    const int key = Menu_GetPopupKey(popup);
    StatusBar_SetText(main.app.status_bar, 0,
                      !popup    ? HelpLineOf(main.app.view_kind, item)
                      : key < 0 ? u""
                                : String_Load(Text::FirstHelpLine + key));
}
