/*
 * Opens saved views and keeps track of the one on the screen. A saved view is an item of a book
 * with a style record; Lend puts that record in the slot where the view kind has its settings, and
 * parks the view's own record meanwhile. What the user changes goes into the item's record itself,
 * so TakeSnapshot keeps a copy to compare with and to fall back on. Saving renews the copy, giving
 * up puts it in the record's place. ViewMgr_MayLeave settles such changes, and boxes moved in a
 * plain tree, before another view is shown.
 */
#include "shell/view_manager.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "model/family_links.h"
#include "model/field_text.h"
#include "model/name_format.h"
#include "platform/base/system.h"
#include "platform/base/texts.h"
#include "platform/ui/msgbox.h"
#include "search/people_index_dialog.h"
#include "shell/saved_views_dialog.h"
#include "shell/view_switch.h"
#include "storage/ind_record.h"
#include "storage/preferences.h"
#include "storage/undo.h"
#include "viewkit/view_base.h"
#include "viewkit/view_registry.h"

namespace {

constexpr int AskSaveItem = 4501, AskKeepMoves = 4507, CantBeSaved = 4508, PersonGone = 4846,
              ChoosePerson = 6080;
constexpr int SaveAction = 63;

// The settings lent to the view on the screen; nothing when it shows its own.
LentSlot GetShownSlot(const MainState& main) {
    if (!main.app.file) return {};
    const LentSlot lent = Style_GetLentSlot(*main.app.file);
    // `parked` is the view's own style record and tells whether anything is lent. A slot lent to
    // another kind of view doesn't count here.
    return lent.parked && lent.number == View_StyleIndexOfType(main.view_kind) ? lent : LentSlot{};
}

// Lend writes both numbers into the record, so the style in a lent slot is enough to find its
// item.
BookItem ItemOf(const FamilyFile& file, RecordNo style) {
    return {Style_GetValue(file, style, Opt::Book),
            static_cast<std::uint16_t>(Style_GetValue(file, style, Opt::ItemIndex))};
}

bool CanBeSaved(const FamilyFile& file) { return !file.IsReadOnly() && !DBPrefsIsPrivatized(&file); }

// ---- people ----

void SetPeople(FamilyFile& file, const BookItem& item, const BookPeople& people) {
    // The person is stored twice: IsChanged compares the one in the style with the current person,
    // while FindPeople asks the item. The item must have its style already.
    const RecordNo style = Book_GetItemStyle(file, item);
    Style_SetValue(file, style, Opt::Individual, people.individual);
    Style_SetValue(file, style, Opt::Family, people.marriage);
    Book_SetItemPerson(file, item, people);
}

// Whom the item shows. When the person was deleted, the user chooses another one; none: he would rather not.
std::optional<BookPeople> FindPeople(const MainState& main, const BookItem& item) {
    FamilyFile& file = *main.app.file;
    // An empty BookPeople means that no person is needed, nullopt that the user cancelled. A newly
    // chosen person isn't stored here; Lend does that, after the last question at which the user
    // can back out.
    if (!BookKind_HasView(Book_GetItemKind(file, item))) return BookPeople();
    BookPeople people = Book_GetItemPerson(file, item);
    if (!Ind_IsInUse(file, people.individual)) {
        const std::u16string title = Book_GetItemTitle(file, item);
        if (MsgBox_StringId(main.app.main_window, PersonGone, MB_OKCANCEL | MB_ICONEXCLAMATION, {},
                            {title}) != IDOK)
            return std::nullopt;
        people = {IndIndex_Run(main.app.main_window, file,
                               {.title = String_Load(ChoosePerson), .can_go_to_family = false})
                      .individual,
                  0};
        if (!people.individual) return std::nullopt;
    }
    const std::vector<RecordNo> marriages = Rec_GetMarriages(file, people.individual);
    // A marriage that isn't among the person's any more gives way to the preferred one; so does
    // the 0 of a person chosen just now.
    if (std::ranges::find(marriages, people.marriage) == marriages.end())
        people.marriage = Rec_GetPrefMarriage(file, people.individual);
    return people;
}

// ---- the item's way into the view and out of it ----

void Lend(MainState& main, const BookItem& item, const BookPeople& people) {
    FamilyFile& file = *main.app.file;
    // The previous loan has to end first. Otherwise `own` could be another item's record, and the
    // view's own would no longer be the parked one.
    Style_RestoreLentSlot(file);
    Cache_Commit(file);
    const int slot = BookKind_GetStyleIndex(Book_GetItemKind(file, item));
    const RecordNo own = Style_GetPermanent(file, slot);
    if (!Book_GetItemStyle(file, item)) Book_SetItemStyle(file, item, Style_CopyToFile(file, own, file));
    SetPeople(file, item, people);
    const RecordNo style = Book_GetItemStyle(file, item);
    Style_SetValue(file, style, Opt::Book, item.book);
    Style_SetValue(file, style, Opt::ItemIndex, item.slot);
    // No snapshot yet: until TakeSnapshot makes one, IsChanged reports no change.
    Style_SetLentSlot(file, {slot, own, 0});
    Style_SetPermanent(file, slot, style);
    Cache_Commit(file);
    if (people.individual) Main_SetCurrent(main, people.individual, people.marriage);
}

// From here on it counts what the user changes.
void TakeSnapshot(MainState& main) {
    FamilyFile& file = *main.app.file;
    // Runs when an item has just been opened, and again to save it. The changes are in its record
    // already, so saving takes no more than the current person and a new copy.
    LentSlot lent = GetShownSlot(main);
    if (!lent.parked) return;
    const RecordNo style = Style_GetPermanent(file, lent.number);
    const BookItem item = ItemOf(file, style);
    // Before the copy is made, so that the record and its snapshot name the same person.
    if (BookKind_HasView(Book_GetItemKind(file, item)))
        SetPeople(file, item, {main.app.individual, main.app.marriage});
    Style_Free(file, lent.snapshot);
    lent.snapshot = Style_CopyToFile(file, style, file);
    Style_SetLentSlot(file, lent);
    Cache_Commit(file);
}

// Going to another person counts as a change, though the record doesn't hold that person until
// SetPeople runs.
bool IsChanged(const MainState& main, const LentSlot& lent) {
    const FamilyFile& file = *main.app.file;
    const RecordNo style = Style_GetPermanent(file, lent.number);
    return lent.snapshot && (!Style_Equal(file, style, lent.snapshot) ||
                             Style_GetValue(file, style, Opt::Individual) != main.app.individual);
}

// The snapshot becomes the item's record, so the slot lets go of it before it is restored. The
// changed record isn't freed yet, since the chart on the screen may still name it; it waits in
// old_styles for ViewMgr_FreeStyles.
void GiveUpChanges(MainState& main, const LentSlot& lent) {
    FamilyFile& file = *main.app.file;
    const RecordNo changed = Style_GetPermanent(file, lent.number);
    const BookItem item = ItemOf(file, changed);
    Book_SetItemStyle(file, item, lent.snapshot);
    main.history.SetItemStyle(item, lent.snapshot);
    Style_SetLentSlot(file, {lent.number, lent.parked, 0});
    Style_RestoreLentSlot(file);
    main.old_styles.push_back(changed);
    const BookPeople people = Book_GetItemPerson(file, item);
    if (people.individual && Ind_IsInUse(file, people.individual))
        Main_SetCurrent(main, people.individual, people.marriage);
}

// False when the user wants to stay.
bool CloseItem(MainState& main, const LentSlot& lent) {
    FamilyFile& file = *main.app.file;
    Cache_Commit(file);
    if (IsChanged(main, lent)) {
        const bool can_save = CanBeSaved(file);
        const std::u16string title =
            Book_GetItemTitle(file, ItemOf(file, Style_GetPermanent(file, lent.number)));
        const int answer = MsgBox_StringId(
            main.app.main_window, can_save ? AskSaveItem : CantBeSaved,
            can_save ? MB_YESNOCANCEL | MB_ICONQUESTION : MB_OKCANCEL | MB_ICONEXCLAMATION, {}, {title});
        if (answer == IDCANCEL) return false;
        // Covers OK as well as No: when nothing can be saved, OK means that the user accepts the
        // loss.
        if (answer != IDYES) return GiveUpChanges(main, lent), true;
        TakeSnapshot(main);
    }
    Style_RestoreLentSlot(file);
    return true;
}

// ---- moved boxes ----

// In the tree's own settings: those of a saved view are closed with it.
bool HasMovedBoxes(const MainState& main) {
    const ViewState* tree = View_IsAncDescTree(main.view_kind) ? main.chart : nullptr;
    // An item's record in the slot passes this test too, so callers look for a loan first.
    return tree && tree->boxes_moved && tree->style == Style_GetPermanent(*main.app.file, tree->style_index);
}

// Call it only for a tree where HasMovedBoxes has held, as main.chart is used unchecked. The flag
// is renewed because HasMovedBoxes reads it: left set, it would bring the same question again.
void ClearMoves(MainState& main) {
    FamilyFile& file = *main.app.file;
    for (const StyleKey key : {Opt::MovedBoxes, Opt::PlacedPictures})
        Style_SetBytes(file, main.chart->style, key, {});
    Cache_Commit(file);
    View_UpdateMovedFlag(*main.chart);
}

// ---- new saved views ----

BookItem SaveUnderName(MainState& main) {
    FamilyFile& file = *main.app.file;
    const auto name = SaveView_AskName(main.app.main_window, file, ViewMgr_GetViewName(main));
    // The name comes before Undo_BeginAction, so a cancelled dialog begins no action; the caller
    // gets an empty item.
    if (!name) return {};
    Telemetry("Feature", "Books->Create Custom Book It");
    Undo_BeginAction(file, SaveAction);
    const BookItem item = Book_InsertItem(file, Book_GetSavedViews(file),
                                          BookKind_FromView(main.view_kind, main.chart->style_index));
    const RecordNo style = Style_CopyToFile(file, main.chart->style, file);
    Book_SetItemStyle(file, item, style);
    Book_SetItemTitle(file, item, *name);
    // After Book_SetItemStyle, because SetPeople writes to the style that the item has.
    SetPeople(file, item, {main.app.individual, main.app.marriage});
    Style_SetValue(file, style, Opt::BookItem, 0);
    Book_SetItemFlagDefaults(file, item);
    Cache_Commit(file);
    return item;
}

// Boxes that the user moved are lost with the tree, unless it is saved.
bool KeepMoves(MainState& main) {
    const FamilyFile& file = *main.app.file;
    const bool can_save = CanBeSaved(file) && !main.app.archive_mode;
    const int answer =
        can_save ? MsgBox_StringId(main.app.main_window, AskKeepMoves, MB_YESNOCANCEL | MB_ICONQUESTION)
                 : MsgBox_StringId(main.app.main_window, CantBeSaved, MB_OKCANCEL | MB_ICONEXCLAMATION, {},
                                   {ViewMgr_GetViewName(main)});
    if (answer == IDCANCEL) return false;
    if (answer == IDYES) {
        const BookItem item = SaveUnderName(main);
        if (!item) return false;
        // The place on the screen turns into the saved view, so that Back finds the moved boxes
        // there; the plain tree loses them below.
        main.history.Replace(
            {main.view_kind, main.app.individual, main.app.marriage, item, Book_GetItemStyle(file, item)});
    }
    ClearMoves(main);
    return true;
}

struct ViewName {
    int style;
    int text;
};
constexpr ViewName kViewNames[] = {
    {PermAncestorTree, 2853},
    {PermDescendantTree, 2854},
    {PermFamilyGroupSheet, 2857},
    {PermKinship, 2855},
    {PermKinshipOnly, 2855},
    {PermList, 2860},
    {PermOutline, 2856},
    {PermLabels, 2864},
    {PermDataErrors, 2892},
    {PermMedical, 2870},
    {PermAddress, 2871},
    {PermBirthday, 2872},
    {PermMarriage, 2873},
    {PermParent, 2874},
    {PermLdsIndividual, 2903},
    {PermLdsMarriage, 2904},
    {PermRegister, 2862},
    {PermNgs, 2863},
    {PermAhnentafel, 2861},
    {PermDocumentedEvents, 2875},
    {PermBibliography, 2876},
    {PermVerticalTree, 2790},
    {PermFanAncestor, 2893},
    {PermFanDescendant, 2894},
    {PermFanBoth, 2895},
    {PermHourglass, 2902},
    {PermTimeline, 2899},
    {PermAlternateFacts, 2901},
    {PermMap, 2791},
};
constexpr int kOtherView = 2866, kCalendar = 2884;

// Birthdays, wedding days or both.
std::u16string CalendarName(const FamilyFile& file, RecordNo style) {
    // The texts lie in a row: field 150 adds 1 and field 151 adds 2, so both together give 2884 +
    // 3 = 2887. It counts on each field being listed once at most.
    int text = kCalendar;
    for (const std::uint32_t field : Style_EnumValues(file, style))
        text += field == 150 ? 1 : field == 151 ? 2 : 0;
    return Text_Format(String_Load(static_cast<std::uint32_t>(text)),
                       {static_cast<long long>(Style_GetValue(file, style, Opt::Year))});
}

}  // namespace

BookItem ViewMgr_GetShownItem(const MainState& main) {
    const LentSlot lent = GetShownSlot(main);
    return lent.parked ? ItemOf(*main.app.file, Style_GetPermanent(*main.app.file, lent.number)) : BookItem();
}

bool ViewMgr_CanSaveView(const MainState& main) {
    if (!main.chart || main.chart->empty || main.app.archive_mode) return false;
    const BookItemKind kind = BookKind_FromView(main.view_kind, main.chart->style_index);
    // Relies on the order of BookItemKind: the comparison shuts out BookBlankPage and what comes
    // before it.
    return kind > BookBlankPage && kind != BookContents && kind != BookIndex;
}

bool ViewMgr_HasSavedViews(const MainState& main) {
    return main.app.file && (Book_Count(*main.app.file) > 1 ||
                             Book_GetItemCount(*main.app.file, Book_GetSavedViews(*main.app.file)) > 0);
}

bool ViewMgr_IsPlainView(const MainState& main) { return !GetShownSlot(main).parked && !HasMovedBoxes(main); }

// True means that the changes are settled and a lent slot has the view's own settings back, so go
// on to show a view. A loan is dealt with alone, since boxes moved in an item belong to its
// record.
bool ViewMgr_MayLeave(MainState& main) {
    if (const LentSlot lent = GetShownSlot(main); lent.parked) return CloseItem(main, lent);
    return !HasMovedBoxes(main) || KeepMoves(main);
}

// A loan to the same kind of view stays, since its record is what that view is to show; one to
// another kind ends.
void ViewMgr_PrepareSlot(MainState& main, int kind) {
    if (!main.app.file || kind == EmptyView) return;
    const LentSlot lent = Style_GetLentSlot(*main.app.file);
    if (lent.parked && lent.number != View_StyleIndexOfType(kind)) Style_RestoreLentSlot(*main.app.file);
}

void ViewMgr_FreeStyles(MainState& main) {
    // The list is emptied first, so a second call doesn't free the same numbers again. Without a
    // file they are just dropped.
    for (const RecordNo style : std::exchange(main.old_styles, {}))
        if (main.app.file) Style_Free(*main.app.file, style);
}

HistoryEntry ViewMgr_GetPlace(const MainState& main, int kind) {
    const BookItem item = ViewMgr_GetShownItem(main);
    return {kind, main.app.individual, main.app.marriage, item,
            item ? Book_GetItemStyle(*main.app.file, item) : 0};
}

std::u16string ViewMgr_GetShownTitle(const MainState& main) {
    const BookItem item = ViewMgr_GetShownItem(main);
    if (!item) return {};
    const FamilyFile& file = *main.app.file;
    const std::u16string book = Book_GetTitle(file, item.book), title = Book_GetItemTitle(file, item);
    return book.empty() ? title : book + u" - " + title;
}

std::u16string ViewMgr_GetViewName(const MainState& main) {
    const FamilyFile& file = *main.app.file;
    const int index = View_StyleIndexOfType(main.view_kind);
    const RecordNo style = Style_GetPermanent(file, index);
    if (index == PermCalendar) return CalendarName(file, style);
    const auto found = std::ranges::find(kViewNames, index, &ViewName::style);
    // A timeline's own title wins while it isn't automatic; an empty one falls back to the table.
    const std::u16string title = index == PermTimeline && !Style_GetValue(file, style, Opt::AutomaticTitle)
                                     ? Style_GetString(file, style, Opt::Title)
                                     : u"";
    if (!title.empty()) return title;
    const int text = found == std::end(kViewNames) ? kOtherView : found->text;
    return Text_Format(String_Load(static_cast<std::uint32_t>(text)),
                       {Rec_IndName(file, main.app.individual, NameFull)});
}

bool Main_OpenItem(MainState& main, const BookItem& item, bool history) {
    constexpr int map_needs_writable = 5187, view_names = 1184;
    const FamilyFile& file = *main.app.file;
    const int kind = BookKind_GetViewKind(Book_GetItemKind(file, item));
    if (!ViewKind_GetMaker(kind)) return false;
    if (file.IsReadOnly() && kind == MapView) {
        MsgBox_StringId(main.app.main_window, map_needs_writable, MB_OK | MB_ICONEXCLAMATION, {},
                        {String_Load(view_names + MapView)});
        return false;
    }
    // Both questions come before the first change: a cancelled choice of person or a wish to stay
    // leaves the present view as it is. Lend then has to run before Main_ShowView, so that the
    // slot holds the item's settings.
    const std::optional<BookPeople> people = FindPeople(main, item);
    if (!people || !ViewMgr_MayLeave(main)) return false;
    Lend(main, item, *people);
    // Leaving is settled above, and the place is added below, once the item is known to be shown.
    Main_ShowView(main, kind, {.check = false, .commit = false, .history = false});
    if (ViewMgr_GetShownItem(main) != item)
        return true;  // it couldn't be made, and another view took its place
    TakeSnapshot(main);
    if (history) main.history.Add(ViewMgr_GetPlace(main, kind));
    return true;
}

void Main_SaveView(const CommandCall& call) {
    MainState& main = call.main;
    const bool under_new_name = call.argument;
    const LentSlot lent = GetShownSlot(main);
    if (lent.parked && !under_new_name) return TakeSnapshot(main);
    // Once the copy exists, the changes are removed from where they were made, so that
    // Main_OpenItem has nothing left to ask about.
    const BookItem item = SaveUnderName(main);
    if (!item) return;
    // The new one has the changes. The old one stays as it was.
    if (IsChanged(main, lent))
        GiveUpChanges(main, lent);
    else if (!lent.parked && HasMovedBoxes(main))
        ClearMoves(main);
    Main_OpenItem(main, item);
}

void Main_ChooseSavedView(const CommandCall& call) {
    MainState& main = call.main;
    const SavedViewsAnswer answer =
        SaveView_RunList(main.app.main_window, *main.app.file, ViewMgr_GetShownItem(main));
    // Before the new place is added, so that Back and Forward don't lead to a deleted item.
    for (const BookItem& item : answer.deleted) main.history.Forget(item);
    if (answer.open && Main_OpenItem(main, answer.open)) Telemetry("Feature", "Books->Edit Cust Book Item");
}

// Shows the same kind of view again, now with its own settings, which ViewMgr_MayLeave has put
// back in the slot.
void Main_CloseItem(const CommandCall& call) {
    MainState& main = call.main;
    if (!ViewMgr_MayLeave(main)) return;
    Telemetry("Feature", "Books->Leave Cust Book Item");
    Main_ShowView(main, main.view_kind, {.check = false, .commit = false, .history = false});
}
