/*
 * Lends the slot of a view's settings to the style of a book item and takes it back. The file
 * keeps a LentSlot with the slot's number, the parked settings of its own and a snapshot of the
 * item's style. Loading fills the slot without a snapshot, activating makes the item's people
 * current and takes the snapshot, and closing compares with it, saves what changed and restores
 * the slot.
 */
#include "viewkit/view/view_items.h"

#include "storage/pages/undo.h"
#include "viewkit/view/view_base.h"

namespace {

bool ShowsPeople(const FamilyFile& file, const BookItem& item) {
    return BookKind_HasView(Book_GetItemKind(file, item));
}

// The item has them, and so has its style.
void SetPeople(FamilyFile& file, const BookItem& item, const BookPeople& people) {
    if (!ShowsPeople(file, item)) return;
    const RecordNo style = Book_GetItemStyle(file, item);
    Style_SetValue(file, style, Opt::Individual, people.individual);
    Style_SetValue(file, style, Opt::Family, people.marriage);
    Book_SetItemPerson(file, item, people);
}

}  // namespace

// The style in the slot names its own item: ViewMgr_LoadItem wrote the book and the index into it.
BookItem ViewMgr_GetShownItem(const FamilyFile& file, int slot) {
    const LentSlot lent = Style_GetLentSlot(file);
    if (!lent.parked || lent.number != slot) return {};
    const RecordNo style = Style_GetPermanent(file, slot);
    return {Style_GetValue(file, style, Opt::Book),
            static_cast<std::uint16_t>(Style_GetValue(file, style, Opt::ItemIndex))};
}

BookItem ViewMgr_GetShownItem(const AppState& app) {
    return app.file ? ViewMgr_GetShownItem(*app.file, View_StyleIndexOfType(app.view_kind)) : BookItem();
}

void ViewMgr_LoadItem(FamilyFile& file, const BookItem& item) {
    // First of all, since the slot must hold its own settings when they are read below. Otherwise
    // the style of the item lent before would be parked as the view's own.
    Style_RestoreLentSlot(file);
    Cache_Commit(file);
    const int slot = BookKind_GetStyleIndex(Book_GetItemKind(file, item));
    const RecordNo own = Style_GetPermanent(file, slot);
    if (!Book_GetItemStyle(file, item)) Book_SetItemStyle(file, item, Style_CopyToFile(file, own, file));
    SetPeople(file, item, Book_GetItemPerson(file, item));
    const RecordNo style = Book_GetItemStyle(file, item);
    Style_SetValue(file, style, Opt::Book, item.book);
    Style_SetValue(file, style, Opt::ItemIndex, item.slot);
    // Without a snapshot (0) the item counts as unchanged until ViewMgr_ActivateItem has taken
    // one.
    Style_SetLentSlot(file, {slot, own, 0});
    Style_SetPermanent(file, slot, style);
    Cache_Commit(file);
}

void ViewMgr_ActivateItem(AppState& app, const BookItem& item) {
    const BookPeople people = Book_GetItemPerson(*app.file, item);
    // The item's people have to become current first, because storing writes the current ones into
    // the item. An item without a person thus receives those that are current.
    if (ShowsPeople(*app.file, item) && people.individual)
        Main_SetCurrent(app, people.individual, people.marriage);
    ViewMgr_StoreItemPerson(app);
}

void ViewMgr_StoreItemPerson(AppState& app) {
    FamilyFile& file = *app.file;
    LentSlot lent = Style_GetLentSlot(file);
    if (!lent.parked) return;
    SetPeople(file, ViewMgr_GetShownItem(file, lent.number), {app.individual, app.marriage});
    Style_Free(file, lent.snapshot);
    // Copied after the people are set, so that a comparison right afterwards finds no difference.
    lent.snapshot = Style_CopyToFile(file, Style_GetPermanent(file, lent.number), file);
    Style_SetLentSlot(file, lent);
    Cache_Commit(file);
}

bool ViewMgr_IsItemChanged(const AppState& app) {
    const FamilyFile& file = *app.file;
    const LentSlot lent = Style_GetLentSlot(file);
    if (!lent.parked || !lent.snapshot) return false;
    const RecordNo style = Style_GetPermanent(file, lent.number);
    // The person is compared apart: choosing another one changes the application's state, but not
    // the style.
    return !Style_Equal(file, style, lent.snapshot) ||
           (ShowsPeople(file, ViewMgr_GetShownItem(file, lent.number)) &&
            Style_GetValue(file, style, Opt::Individual) != app.individual);
}

void ViewMgr_CloseItem(AppState& app) {
    // An unchanged item isn't written again; the slot gets its own settings back either way.
    if (ViewMgr_IsItemChanged(app)) ViewMgr_StoreItemPerson(app);
    Style_RestoreLentSlot(*app.file);
}

BookItem ViewMgr_NewItem(FamilyFile& file, RecordNo book, RecordNo style, BookItemKind kind,
                         std::u16string_view title, const BookPeople& people) {
    const BookItem item = Book_InsertItem(file, book, kind);
    if (!item) return {};
    // A copy, so that the item and the settings it came from can change apart from each other.
    const RecordNo copy = Style_CopyToFile(file, style, file);
    Book_SetItemStyle(file, item, copy);
    Book_SetItemTitle(file, item, title);
    SetPeople(file, item, people);
    // Saved from a book, it mustn't go on counting the book's pages.
    if (Style_GetValue(file, copy, Opt::BookItem)) Style_SetValue(file, copy, Opt::FirstPage, 1);
    Style_SetValue(file, copy, Opt::BookItem, 0);
    // A text and its pictures belong to one item.
    if (Style_GetValue(file, copy, Opt::ItemNote)) Style_SetValue(file, copy, Opt::ItemNote, 0);
    if (Style_GetValue(file, copy, Opt::ItemObjects)) Style_SetBytes(file, copy, Opt::ItemObjects, {});
    Book_SetItemFlagDefaults(file, item);
    return item;
}

BookItem ViewMgr_AddWindowItem(AppState& app, RecordNo book, BookItemKind kind, std::u16string_view title) {
    // While the slot is lent, this is the style of the item shown, and ViewMgr_NewItem then clears
    // what ties the copy to its book.
    const RecordNo style = Style_GetPermanent(*app.file, BookKind_GetStyleIndex(kind));
    return ViewMgr_NewItem(*app.file, book, style, kind, title, {app.individual, app.marriage});
}
