/*
 * Guards the way from one view to the next. A saved view or book item borrows the settings slot of
 * its view type, whose own style is parked meanwhile; GetShownSlot tells whether the view on the
 * screen is such a one. ViewMgr_MayLeave settles unsaved changes or moved boxes with the user, and
 * Main_OpenItem goes on to load and show an item only after that. Styles given up on the way wait
 * in old_styles for ViewMgr_FreeStyles, and the history is kept in step with items that get
 * another style or are deleted.
 */
#include "shell/views/view_manager.h"

#include <algorithm>
#include <utility>

#include "model/kin/family_links.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/dialogs/msgbox.h"
#include "search/index/people_index_dialog.h"
#include "shell/toolbar/toolbar.h"
#include "shell/views/saved_views_dialog.h"
#include "shell/views/view_switch.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "storage/styles/placed_items.h"
#include "texts/shell.h"
#include "texts/undo.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_items.h"
#include "viewkit/view/view_registry.h"
#include "viewkit/view/view_services.h"

namespace {

// The settings lent to the view on the screen; nothing when it shows its own.
LentSlot GetShownSlot(const MainState& main) {
    if (!main.app.file) return {};
    const LentSlot lent = Style_GetLentSlot(*main.app.file);
    // A slot can be lent for another type than the one shown. That counts as nothing lent, so
    // callers only have to test parked.
    return lent.parked && lent.number == View_StyleIndexOfType(main.app.view_kind) ? lent : LentSlot{};
}

// Whose chart is on the screen. The workspace's current person may be another by now.
BookPeople PeopleOfView(const MainState& main) {
    // Needs an open file and a chart; callers make sure of both.
    const ViewState& chart = *main.chart;
    if (!Ind_IsInUse(*main.app.file, chart.primary_individual))
        return {main.app.individual, main.app.marriage};
    return {chart.primary_individual, chart.primary_marriage};
}

std::u16string NameOfView(const MainState& main) {
    return ViewMgr_GetViewName(*main.app.file, PeopleOfView(main).individual,
                               View_StyleIndexOfType(main.app.view_kind));
}

bool CanBeSaved(const FamilyFile& file) { return !file.IsReadOnly() && !DBPrefsIsPrivatized(&file); }

// 0: the user would rather not.
RecordNo ChooseOtherPerson(const MainState& main, const BookItem& item) {
    const AppState& app = main.app;
    const std::u16string title = Book_GetItemTitle(*app.file, item);
    if (MsgBox_StringId(app.main_window, Text::PersonGone, MB_OKCANCEL | MB_ICONEXCLAMATION, {}, {title}) !=
        IDOK)
        return 0;
    return IndIndex_Run(app.main_window, *app.file,
                        {.title = String_Load(Text::ChoosePerson), .can_go_to_family = false})
        .individual;
}

// Of a title that names the person who is gone, as the program's own titles do.
void OfferNewTitle(const MainState& main, const BookItem& item, RecordNo individual) {
    FamilyFile& file = *main.app.file;
    if (!CanBeSaved(file)) return;
    const int slot = BookKind_GetStyleIndex(Book_GetItemKind(file, item));
    // The name for nobody serves as the pattern of the program's own titles. If it were "Tree",
    // the title "Tree of A" would be offered a new name, but "Summer list" would be left alone.
    const std::u16string before = Book_GetItemTitle(file, item),
                         title = ViewMgr_GetViewName(file, individual, slot).substr(0, BookMaxTitle),
                         of_nobody = ViewMgr_GetViewName(file, 0, slot);
    if (title == of_nobody || title == before || !before.starts_with(of_nobody)) return;
    // Only among the saved views does a title have to be free. In other books the same one may
    // occur twice.
    if (item.book == Book_GetSavedViews(file) && !Book_IsItemTitleFree(file, item.book, title)) return;
    if (MsgBox_StringId(main.app.main_window, Text::AskRetitleView, MB_YESNO | MB_ICONQUESTION, {},
                        {before, title}) == IDYES)
        Book_SetItemTitle(file, item, title);
}

// ---- the item's way out of the view ----

void GiveUpChanges(MainState& main, const LentSlot& lent) {
    FamilyFile& file = *main.app.file;
    // The style with the user's changes, and the item it belongs to, are read before the slot is
    // restored, since afterwards the slot has its own style again.
    const RecordNo changed = Style_GetPermanent(file, lent.number);
    const BookItem item = ViewMgr_GetShownItem(file, lent.number);
    Book_SetItemStyle(file, item, lent.snapshot);
    // The history finds an item in another slot by its style, so it has to learn of the change.
    main.history.SetItemStyle(item, lent.snapshot);
    // The snapshot belongs to the item from here on, so the slot gives it up before it is
    // restored.
    Style_SetLentSlot(file, {lent.number, lent.parked, 0});
    Style_RestoreLentSlot(file);
    // Not freed here, as the view still on the screen may be using it.
    main.old_styles.push_back(changed);
    const BookPeople people = Book_GetItemPerson(file, item);
    if (people.individual && Ind_IsInUse(file, people.individual))
        Main_SetCurrent(main.app, people.individual, people.marriage);
}

// False when the user wants to stay.
bool CloseItem(MainState& main, const LentSlot& lent) {
    FamilyFile& file = *main.app.file;
    Cache_Commit(file);
    if (ViewMgr_IsItemChanged(main.app)) {
        const bool can_save = CanBeSaved(file);
        const std::u16string title = Book_GetItemTitle(file, ViewMgr_GetShownItem(file, lent.number));
        const int answer = MsgBox_StringId(
            main.app.main_window, can_save ? Text::AskSaveItem : Text::CantBeSaved,
            can_save ? MB_YESNOCANCEL | MB_ICONQUESTION : MB_OKCANCEL | MB_ICONEXCLAMATION, {}, {title});
        if (answer == IDCANCEL) return false;
        // Without the right to save, the box has OK instead of Yes and No, so OK ends up here and
        // drops the changes. An item that is saved or unchanged goes on to ViewMgr_CloseItem.
        if (answer != IDYES) return GiveUpChanges(main, lent), true;
    }
    ViewMgr_CloseItem(main.app);
    return true;
}

// ---- moved boxes ----

// In the tree's own settings: those of a saved view are closed with it.
bool HasMovedBoxes(const MainState& main) {
    // Null for other kinds of view and when there is no chart. A true result therefore promises
    // callers that main.chart is set.
    const ViewState* tree = View_IsAncDescTree(main.app.view_kind) ? main.chart : nullptr;
    return tree && tree->boxes_moved && tree->style == Style_GetPermanent(*main.app.file, tree->style_index);
}

void ClearMoves(MainState& main) {
    FamilyFile& file = *main.app.file;
    BoxDelta_Clear(file, main.chart->style);
    Cache_Commit(file);
    // HasMovedBoxes goes by this flag; left as it was, it would make the user answer the same
    // question again.
    View_UpdateMovedFlag(*main.chart);
}

// ---- new saved views ----

BookItem SaveUnderName(MainState& main) {
    FamilyFile& file = *main.app.file;
    const auto name = SaveView_AskName(main.app.main_window, file, NameOfView(main));
    if (!name) return {};
    Telemetry("Feature", "Books->Create Custom Book It");
    // Begun only after a name was given, and in force until the return, so the new item and the
    // commit both fall under it.
    const UndoAction action(file, Undo::SaveView);
    const BookItem item = ViewMgr_NewItem(file, Book_GetSavedViews(file), main.chart->style,
                                          BookKind_FromView(main.app.view_kind, main.chart->style_index),
                                          *name, PeopleOfView(main));
    Cache_Commit(file);
    return item;
}

// Boxes that the user moved are lost with the tree, unless it is saved.
bool KeepMoves(MainState& main) {
    const FamilyFile& file = *main.app.file;
    const bool can_save = CanBeSaved(file) && !main.app.archive_mode;
    const int answer =
        can_save ? MsgBox_StringId(main.app.main_window, Text::AskKeepMoves, MB_YESNOCANCEL | MB_ICONQUESTION)
                 : MsgBox_StringId(main.app.main_window, Text::CantBeSaved, MB_OKCANCEL | MB_ICONEXCLAMATION,
                                   {}, {NameOfView(main)});
    if (answer == IDCANCEL) return false;
    if (answer == IDYES) {
        const BookItem item = SaveUnderName(main);
        // Whoever cancels the name stays in the tree, with the moved boxes untouched.
        if (!item) return false;
        const BookPeople people = PeopleOfView(main);
        // Going back now leads to the saved view with its boxes, not to the plain tree that is
        // about to lose them.
        main.history.Replace(
            {main.app.view_kind, people.individual, people.marriage, item, Book_GetItemStyle(file, item)});
    }
    // Done for Yes as well as No, and after saving, because the new item is made from the style
    // that is cleared here.
    ClearMoves(main);
    return true;
}

}  // namespace

bool ViewMgr_CanSaveView(const MainState& main) {
    if (!main.chart || main.chart->empty || main.app.archive_mode) return false;
    const BookItemKind kind = BookKind_FromView(main.app.view_kind, main.chart->style_index);
    // Relies on the order of the kinds: those up to BookBlankPage can't be saved as views.
    return kind > BookBlankPage && kind != BookContents && kind != BookIndex;
}

bool ViewMgr_HasSavedViews(const MainState& main) {
    return main.app.file && (Book_Count(*main.app.file) > 1 ||
                             Book_GetItemCount(*main.app.file, Book_GetSavedViews(*main.app.file)) > 0);
}

bool ViewMgr_IsPlainView(const MainState& main) { return !GetShownSlot(main).parked && !HasMovedBoxes(main); }

bool ViewMgr_MayLeave(MainState& main) {
    // A lent item comes first. Its moved boxes are among its own changes, and HasMovedBoxes
    // doesn't look at them.
    if (GetShownSlot(main).parked) return ViewMgr_CloseWindowItem(main);
    return !HasMovedBoxes(main) || KeepMoves(main);
}

bool ViewMgr_MayShowPerson(MainState& main, RecordNo individual) {
    // The question comes last, so it is put only when boxes were moved in the tree's own settings
    // and somebody else is to be shown. In a lent item people can change freely.
    return GetShownSlot(main).parked || !HasMovedBoxes(main) ||
           individual == main.chart->primary_individual || KeepMoves(main);
}

void ViewMgr_PrepareSlot(MainState& main, int kind) {
    if (!main.app.file || kind == EmptyView) return;
    const LentSlot lent = Style_GetLentSlot(*main.app.file);
    // A slot lent for the same type stays lent, since the view to be shown takes its settings from
    // it. One lent for another type gets its own style back first.
    if (lent.parked && lent.number != View_StyleIndexOfType(kind)) Style_RestoreLentSlot(*main.app.file);
}

void ViewMgr_FreeStyles(MainState& main) {
    // The list is emptied even without a file. The numbers mean nothing in the next one.
    for (const RecordNo style : std::exchange(main.old_styles, {}))
        if (main.app.file) Style_Free(*main.app.file, style);
}

HistoryEntry ViewMgr_GetPlace(const MainState& main, int kind) {
    if (kind == BooksView && main.app.file) {
        const FamilyFile& file = *main.app.file;
        const RecordNo book = Style_GetValue(file, Style_GetPermanent(file, PermBooks), Opt::CurrentBook);
        // Only the book is given: the place is the Books window with that book, not one of its
        // items.
        return {kind, main.app.individual, main.app.marriage, {book}};
    }
    const BookItem item = ViewMgr_GetShownItem(main.app);
    return {kind, main.app.individual, main.app.marriage, item,
            item ? Book_GetItemStyle(*main.app.file, item) : 0};
}

std::u16string ViewMgr_GetShownTitle(const MainState& main) {
    const BookItem item = ViewMgr_GetShownItem(main.app);
    if (!item) return {};
    const FamilyFile& file = *main.app.file;
    const std::u16string book = Book_GetTitle(file, item.book), title = Book_GetItemTitle(file, item);
    return book.empty() ? title : book + u" - " + title;
}

bool ViewMgr_CloseWindowItem(MainState& main) {
    const LentSlot lent = GetShownSlot(main);
    return !lent.parked || CloseItem(main, lent);
}

bool ViewMgr_CheckItemPerson(MainState& main, const BookItem& item) {
    FamilyFile& file = *main.app.file;
    if (!BookKind_HasView(Book_GetItemKind(file, item))) return true;
    const BookPeople stored = Book_GetItemPerson(file, item);
    BookPeople people = stored;
    // The marriage belonged to the person who is gone, so it starts from 0 and is filled in below.
    if (!Ind_IsInUse(file, people.individual)) people = {ChooseOtherPerson(main, item), 0};
    // Nobody was chosen. The item hasn't been written to so far and stays as it was.
    if (!people.individual) return false;
    const std::vector<RecordNo> marriages = Rec_GetMarriages(file, people.individual);
    // The stored marriage may have been deleted or may no longer be this person's; the preferred
    // one then takes its place.
    if (std::ranges::find(marriages, people.marriage) == marriages.end())
        people.marriage = Rec_GetPrefMarriage(file, people.individual);
    if (people != stored) Book_SetItemPerson(file, item, people);
    if (people.individual != stored.individual) OfferNewTitle(main, item, people.individual);
    return true;
}

bool Main_OpenItem(MainState& main, const BookItem& item, bool history) {
    AppState& app = main.app;
    FamilyFile& file = *app.file;
    const int kind = BookKind_GetViewKind(Book_GetItemKind(file, item));
    if (!ViewKind_GetMaker(kind)) return false;
    if (file.IsReadOnly() && kind == MapView) {
        MsgBox_StringId(app.main_window, Text::NeedsWritableFile, MB_OK | MB_ICONEXCLAMATION, {},
                        {ViewKind_GetName(kind)});
        return false;
    }
    // The person is settled first, so somebody who chooses nobody isn't asked to give up the view
    // on the screen.
    if (!ViewMgr_CheckItemPerson(main, item) || !ViewMgr_MayLeave(main)) return false;
    if (item.book != Book_GetSavedViews(file)) View_Services().prepare_item(app, item);
    // Texts are edited without a view of their own, so the slot isn't lent and the history gets no
    // place.
    if (kind == TextItemView) return View_Services().edit_text(app, item), true;
    ViewMgr_LoadItem(file, item);
    ViewMgr_ActivateItem(app, item);
    // ViewMgr_MayLeave has already dealt with the old view. The history waits until it is certain
    // that the item is really shown.
    Main_ShowView(main, kind, {.check = false, .commit = false, .history = false});
    if (ViewMgr_GetShownItem(app) != item)
        return true;               // it couldn't be made, and another view took its place
    ViewMgr_StoreItemPerson(app);  // what the new view has filled in is no change by the user
    if (history) main.history.Add(ViewMgr_GetPlace(main, kind));
    Toolbar_Update(app);
    return true;
}

void Main_SaveView(const CommandCall& call) {
    MainState& main = call.main;
    const bool under_new_name = call.argument;
    const LentSlot lent = GetShownSlot(main);
    // Only a lent item can be saved without a name. A plain view is asked for one even when
    // call.argument is false.
    if (lent.parked && !under_new_name) return ViewMgr_StoreItemPerson(main.app);
    const BookItem item = SaveUnderName(main);
    if (!item) return;
    // The new one has the changes. The old one stays as it was.
    if (lent.parked && ViewMgr_IsItemChanged(main.app))
        GiveUpChanges(main, lent);
    else if (!lent.parked && HasMovedBoxes(main))
        ClearMoves(main);
    // The old view has no changes left by now, so ViewMgr_MayLeave in here has nothing to ask.
    Main_OpenItem(main, item);
}

void Main_ChooseSavedView(const CommandCall& call) {
    MainState& main = call.main;
    const SavedViewsAnswer answer =
        SaveView_RunList(main.app.main_window, *main.app.file, ViewMgr_GetShownItem(main.app));
    // Before anything is opened, so that Back can't lead to a deleted item. After Cancel the
    // answer is empty and both steps are skipped.
    for (const BookItem& item : answer.deleted) main.history.Forget(item);
    if (answer.open && Main_OpenItem(main, answer.open)) Telemetry("Feature", "Books->Edit Cust Book Item");
}

void Main_CloseItem(const CommandCall& call) {
    MainState& main = call.main;
    // Has to be read before the item is closed, because afterwards no item is shown.
    const bool is_saved_view = ViewMgr_GetShownItem(main.app).book == Book_GetSavedViews(*main.app.file);
    if (!ViewMgr_CloseWindowItem(main)) return;
    Telemetry("Feature", is_saved_view ? "Books->Leave Cust Book Item" : "Books->Leave Book View");
    // The same kind is made again, this time with its own settings, which closing the item has put
    // back.
    Main_ShowView(main, main.app.view_kind, {.check = false, .commit = false, .history = false});
}
