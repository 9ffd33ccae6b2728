// The row for a new fact. Its name opens the other fields; nothing is stored before it has a date or a text,
// and the user leaves it.

#include "editors/facts/fact_page.h"
#include "model/facts/fact_labels.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "storage/pages/undo.h"
#include "texts/undo.h"
#include "viewkit/fastfields/completion_edit.h"

NewFact FactPage::ReadNewFact() const {
    const auto read = [this](Column column) {
        const Window field = Item(NewId(column));
        return Window_IsEnabled(field) ? String_Trim(Window_GetText(field)) : std::u16string();
    };
    return {read(NameColumn), read(DateColumn), read(TextColumn),
            Button_GetCheck(Item(NewId(PreferredColumn))) != 0};
}

bool FactPage::HasNewFact() const {
    const NewFact fact = ReadNewFact();
    return !fact.name.empty() && (!fact.date.empty() || !fact.text.empty());
}

FIELDCODE FactPage::NewFactCode() const {
    return Fact_FieldCode(FactLabel_Find(File(), Record().marriage, ReadNewFact().name), FactDate);
}

void FactPage::LoadNames() {
    std::vector<std::u16string> names = Facts_ListNames(File(), Record().marriage);
    if (names == offered_) return;
    offered_ = std::move(names);
    const Window combo = Item(NewId(NameColumn));
    const std::u16string typed = Window_GetText(combo);
    Combo_Clear(combo);
    for (const std::u16string& name : offered_) Combo_Add(combo, name);
    Window_SetText(combo, typed);
}

void FactPage::LoadNewRow() {
    Enable(NewId(NameColumn), !IsReadOnly());
    const bool named = !ReadNewFact().name.empty();
    const FIELDCODE code = named ? NewFactCode() : 0;
    Enable(NewId(DateColumn), named && code != IND_NAME);
    Enable(NewId(TextColumn), named);
    // The first of its kind is the preferred one anyway.
    const Window box = Item(NewId(PreferredColumn));
    const bool has_rivals = code && Facts_CountRivals(File(), Record(), code) > 0;
    if (!has_rivals || !Window_IsEnabled(box)) Button_SetCheck(box, named && !has_rivals);
    Window_Enable(box, has_rivals);
}

void FactPage::ClearNewRow() {
    const PageFlag loading(loading_);
    FastField_Learn(Item(NewId(TextColumn)));
    FastField_HideButton(Item(NewId(TextColumn)));
    Combo_SetSel(Item(NewId(NameColumn)), -1);
    for (const Column column : {NameColumn, DateColumn, TextColumn}) Window_SetText(Item(NewId(column)), {});
}

void FactPage::OnNewName(int notification) {
    if (notification == CBN_KILLFOCUS && Task_IsActive()) AcceptNewName();
    if (notification != CBN_EDITUPDATE && notification != CBN_SELCHANGE) return;
    const PageFlag loading(loading_);
    LoadNewRow();
}

bool FactPage::AcceptNewName() {
    const std::u16string typed = ReadNewFact().name;
    if (typed.empty()) return false;
    std::optional<std::u16string> name;
    Storing([&](bool ask) {
        Edit(ask, [&](FactEdit& edit) { return name = edit.AcceptName(typed), std::nullopt; });
        return true;
    });
    const PageFlag loading(loading_);
    SetField(NewId(NameColumn), name.value_or(u""));
    LoadNewRow();
    if (!name) FocusTo(NewId(NameColumn));
    return name.has_value();
}

// A fact that is refused stays in the row, to be mended or given up.
FactEdit::Result FactPage::AddNewFact(bool ask) {
    const FactEdit::Result result =
        Edit(ask, [this](FactEdit& edit) { return edit.Add(ReadNewFact(), closing_); });
    if (!result) return result;
    added_ = ReadNewFact().name;
    ClearNewRow();
    return result;
}

// A fact that is taken back can be typed again at once. Its name alone stores nothing.
void FactPage::Undo() {
    const UndoState before = Cache_GetUndoState(File());
    AboutPage::Undo();
    const UndoState state = Cache_GetUndoState(File());
    if (state == before || Undo_GetAction(File()) != Undo::AddFact || HasNewFact()) return;
    const PageFlag loading(loading_);
    SetField(NewId(NameColumn), state == UndoUndone ? added_ : std::u16string());
    LoadNewRow();
    if (state == UndoUndone) FocusTo(NewId(NameColumn));
}

bool FactPage::StoreRest(bool ask) {
    if (!HasNewFact()) return true;
    if (!AddNewFact(ask)) return false;
    ReadRows();
    Refresh();
    KeepFocus();
    return true;
}

// The user has said that it is complete: it takes its place in the list, and the next one can be typed.
void FactPage::FinishNewFact() {
    FactEdit::Result added;
    if (HasNewFact()) Storing([&](bool ask) { return (added = AddNewFact(ask)).has_value(); });
    FocusTo(NewId(NameColumn));
    if (!added) return;
    Reload();
    BringIntoView(Facts_FindRow(rows_, *added));
}
