/*
 * Changes who is current, deletes the selected people and walks through the views seen before. The
 * current person and marriage in the AppState are shared by all of this: they are set first, and
 * then the view is told to follow or another one is shown. Since the selection in a view can
 * differ from the current person, the index and the history first make the selected one current.
 * Deleting works through the marks of the file, which select the people, count them and feed the
 * warning about texts.
 */
#include "shell/commands/people_commands.h"

#include <algorithm>

#include "editors/relations/people_commands.h"
#include "editors/relations/relatives_dialogs.h"
#include "model/kin/family_ops.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "search/index/people_index_dialog.h"
#include "shell/views/view_manager.h"
#include "shell/views/view_switch.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"
#include "storage/styles/placed_items.h"
#include "storage/styles/style.h"
#include "texts/shell.h"
#include "texts/undo.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_messages.h"
#include "viewkit/view/view_services.h"

namespace {

// Main_GoHistory has asked whether the view may be left, and has moved the history itself, before
// a view is shown with these options.
constexpr ShowOptions kRevisit{.check = false, .commit = false, .history = false};

// On the pages of facts the message would also end their lists.
void MakeSelectedCurrent(const AppState& app) {
    if (app.view_kind != FactsPage && app.view_kind != MarriageFactsPage)
        Window_SendMessage(app.view, VIEW_MAKE_CURRENT);
}

// Views of one family ask which of the person's is meant. False: the user has chosen none.
bool ChooseFamily(const AppState& app, Window index, RecordNo individual, RecordNo& marriage) {
    FamilyFile& file = *app.file;
    const int kind = app.view_kind;
    marriage = Rec_GetPrefMarriage(file, individual);
    if (kind != GroupSheet && kind != MarriageFactsPage && kind != MarriageNotesPage) return true;
    if (marriage) {
        marriage = RelDlg_ChooseSpouse(file, individual, {.read_only = file.IsReadOnly()}, index).marriage;
        return marriage != 0;
    }
    if (kind != GroupSheet) MsgBox_Warning(index, Text::HasNoMarriage);
    return kind == GroupSheet;  // a sheet can be one person's
}

// Somebody who is marked, or a family of which less than two remain without those.
bool GoesWithMarked(const FamilyFile& file, RecordRef who) {
    if (!who.number) return false;
    // Number 0 stands for a missing husband or wife and doesn't count as somebody who stays.
    const auto stays = [&](RecordNo person) { return person && !Ind_GetFlag(file, person, IND_TEMP_1); };
    if (!who.marriage) return !stays(who.number);
    // With the husband marked, an unmarked wife and one unmarked child make 2, so the family
    // stays. Without that child only 1 is left, and the family goes.
    return std::ranges::count_if(Rec_GetChildren(file, who.number), stays) +
               stays(Rec_GetHusband(file, who.number)) + stays(Rec_GetWife(file, who.number)) <
           2;
}

void ShowBook(MainState& main, RecordNo book) {
    FamilyFile& file = *main.app.file;
    // Book 0 leaves the current book as it is.
    if (book) Style_SetValue(file, Style_GetPermanent(file, PermBooks), Opt::CurrentBook, book);
    Main_ShowView(main, BooksView, kRevisit);
}

}  // namespace

void Main_ShowIndex(const CommandCall& call) {
    MainState& main = call.main;
    AppState& app = main.app;
    // Making the selected person current can change both values, so they are kept to be put back
    // if the index is cancelled or the view may not show the chosen person.
    const RecordNo individual_before = app.individual, marriage_before = app.marriage;
    MakeSelectedCurrent(app);
    RecordNo marriage = 0;
    // Writes the family into the variable outside, which is still there when the index has closed.
    const auto accept = [&](Window index, RecordNo individual) {
        return ChooseFamily(app, index, individual, marriage);
    };
    const PeopleIndexAnswer answer =
        IndIndex_Run(app.main_window, *app.file, {.selected = app.individual, .accept = accept});
    if (!answer.individual || (!answer.go_to_family && !ViewMgr_MayShowPerson(main, answer.individual))) {
        app.individual = individual_before;
        app.marriage = marriage_before;
        return;
    }
    Main_SetCurrent(main.app, answer.individual, marriage);
    // On the family page itself the way goes on below, as for any other view that stays.
    if (answer.go_to_family && main.app.view_kind != FamilyPage) {
        Main_ShowView(main, FamilyPage, {.commit = false});
        return;
    }
    const CursorScope wait;
    if (main.chart) View_TakeCurrent(*main.chart);
    // A view that answers 0 hasn't gone to the person itself, so it is shown anew.
    if (!Window_SendMessage(app.view, VIEW_GO_TO_CURRENT)) Main_ShowCurrent(main);
    Window_PostMessage(main.focus_pane, VIEW_UPDATE_STATUS, 1);
    if (!app.archive_mode)
        View_Services().add_to_history(app, main.app.view_kind, answer.individual, marriage);
}

void Main_DeleteSelected(const CommandCall& call) {
    MainState& main = call.main;
    FamilyFile& file = *main.app.file;
    const Window window = main.app.main_window;
    // Marks left from earlier work would be counted and deleted along with the selection.
    Cache_ClearMarks(file);
    Window_SendMessage(main.app.view, VIEW_MARK_SELECTED, IND_TEMP_1);
    const std::uint32_t count = Cache_GetMarkCount(file);
    if (count == 0) return MessageBeep();
    // Somebody must remain: of 10 people, 9 can be deleted but not 10.
    if (count >= Ind_GetCount(file)) return MsgBox_Warning(window, Text::EverybodySelected);
    constexpr unsigned question = MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2;
    // Counts as owners also the families that would be left with fewer than two people, not just
    // those who are marked.
    const std::u16string texts =
        Rel_WarnOfTexts(file, [&](RecordRef owner) { return GoesWithMarked(file, owner); });
    if (MsgBox_StringId(window, Text::AskDeleteShownPeople, question, {},
                        {static_cast<long long>(count), texts}) != IDYES)
        return;

    View_BeginEdit(*main.chart, Undo::DeleteSelected);
    // Deleting the people and clearing the moved boxes both lie between here and Keep, so they
    // belong to one action.
    UndoAction action(file);
    View_SetEmpty(*main.chart, true);  // the progress box lets it paint, and its boxes name these people
    Rec_DeleteMarked(file, IND_TEMP_1);
    // The chart has another form now: its boxes find their own places.
    BoxDelta_Clear(file, main.chart->style);
    action.Keep();
    View_TakeCurrent(*main.chart);  // its root may be among them
    View_Rebuild(*main.chart);
}

// A negative argument goes back, any other goes forward. Asking whether the view may be left comes
// before anything is changed.
void Main_GoHistory(const CommandCall& call) {
    MainState& main = call.main;
    const bool is_back = call.argument < 0, from_item = static_cast<bool>(ViewMgr_GetShownItem(main.app));
    if (!ViewMgr_MayLeave(main)) return;
    MakeSelectedCurrent(main.app);
    // The place being left is recorded with its current person before the history moves.
    main.history.Leave(main.app.view_kind, main.app.individual, main.app.marriage);
    auto place = is_back ? main.history.Back(*main.app.file) : main.history.Forward(*main.app.file);
    // At the end of the history there is still one step from a saved view or book item: to the
    // same kind of view without the item. From a plain view nothing is left to do.
    if (!place && !from_item) return;
    if (!place) place = {main.app.view_kind, main.app.individual, main.app.marriage};
    Main_SetCurrent(main.app, place->individual, place->marriage);
    if (place->item) {
        if (!Main_OpenItem(main, place->item, false)) {
            // Nobody is wanted in place of its person who is gone: the way back doesn't ask for one again.
            Main_ShowView(main, FamilyPage, kRevisit);
            // The entry whose item couldn't be opened gives way to the family page now shown.
            main.history.Replace(ViewMgr_GetPlace(main, FamilyPage));
        }
    } else if (place->kind == BooksView) {
        ShowBook(main, place->item.book);
    } else if (place->kind == main.app.view_kind && !from_item) {
        // The same kind of view only needs the other person. Coming from an item it is built again
        // below, since the item had its own form.
        Main_ShowCurrent(main);
    } else {
        Main_ShowView(main, place->kind, kRevisit);
    }
    View_Services().update_toolbar(main.app);
}
