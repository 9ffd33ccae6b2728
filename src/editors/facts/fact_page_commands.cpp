// Commands and menus of the facts page.

#include "editors/facts/fact_page.h"
#include "editors/page/page_menus.h"
#include "editors/sources/source_dialogs.h"
#include "platform/base/system.h"
#include "platform/ui/windows/input.h"
#include "texts/editors.h"
#include "viewkit/command_ids.h"
#include "viewkit/frame/menu_tools.h"

bool FactPage::HasSource() const {
    return RowOf(current_) >= 0 || (IsInNewRow(current_) && !ReadNewFact().name.empty());
}

bool FactPage::CanDelete() const {
    const int row = RowOf(current_);
    return row >= 0 && !IsReadOnly() && !rows_[static_cast<std::size_t>(row)].IsPrimaryName();
}

void FactPage::EditSources() {
    const auto cite = [this](FactPlace place, bool in_action) {
        return Src_RunSourcesDialog(window_, File(), {Record(), place.code, place.occurrence},
                                    {.read_only = IsReadOnly(), .in_callers_action = in_action});
    };
    if (IsInNewRow(current_)) {
        // The fact and its citations are one step. It may consist of them alone.
        FactEdit::Result added;
        Storing([&](bool ask) {
            if (!HasNewFact())
                added = Edit(ask, [&](FactEdit& edit) {
                    return edit.AddCited(ReadNewFact(), [&](FactPlace place) { cite(place, true); });
                });
            else if ((added = AddNewFact(ask)))
                cite(*added, true);
            return true;
        });
        if (added && !ReadNewFact().name.empty()) added_ = ReadNewFact().name;
        if (added) ClearNewRow();
        Reload();
        if (added) BringIntoView(Facts_FindRow(rows_, *added));
        return FocusTo(NewId(NameColumn));
    }
    // A row whose last text is being taken away is gone with it.
    if (const int before = Count(); !CommitField() || Count() < before) return;
    const int row = RowOf(current_), before = Count();
    const FactPlace place = rows_[static_cast<std::size_t>(row)].place;
    if (!cite(place, false)) return;
    const bool gone = std::ssize(Facts_LoadRows(File(), Record(), FactOrder::ByName)) < before;
    ReadRows(row, gone ? FactPlace{} : place);
    Refresh();
    KeepFocus();
}

// A new fact isn't stored before it gets its source, nor a text before its row is deleted.
bool FactPage::TakesCommand(int command) const {
    return command == CommandSource || command == CommandDeleteFact || AboutPage::TakesCommand(command);
}

void FactPage::OnMenuCommand(int command) {
    if (command == CommandSource && HasRecord() && HasSource()) return EditSources();
    if (command != CommandDeleteFact || !CanDelete()) return AboutPage::OnMenuCommand(command);
    DropTypedText();
    ChangeRow(RowOf(current_), &FactEdit::Delete);
}

void FactPage::UpdateMenu(Menu popup) {
    AboutPage::UpdateMenu(popup);
    if (popup != context_menu_) return;
    Page_UpdateEditMenu(popup, FocusedEdit(), IsReadOnly());
    if (!IsReadOnly()) UpdateUndo(popup, true);
    Menu_Enable(popup, CommandDeleteFact, CanDelete());
}

void FactPage::ShowContextMenu(Point point) {
    Telemetry("Feature", "Rt Mouse Click");
    const Window field = Window_ChildAt(window_, point);
    const int id = Window_Id(field);
    const bool in_list = RowOf(id) >= 0 && CellOf(id).column <= TextColumn;
    const bool other_field = id == RefNumberField || id == NewId(DateColumn) || id == NewId(TextColumn);
    if (!(in_list || other_field) || !Window_IsEnabled(field)) return;
    // What is selected in the field with the focus stays so: it is what the user wants to copy.
    if (Focus_Get() != field) Window_SendMessage(window_, WM_NEXTDLGCTL, reinterpret_cast<WParam>(field), 1);
    if (current_ != id) return;  // the field that was left is refused
    Key_Clear(VK_RBUTTON);
    context_menu_ = Page_MakeFieldMenu();
    if (in_list) Page_AppendToMenu(context_menu_, CommandDeleteFact, Text::MenuDeleteFact);
    UpdateMenu(context_menu_);
    TrackPopupMenu(context_menu_, Window_ToScreen(window_, point), view_.app.main_window);
    DestroyMenu(std::exchange(context_menu_, nullptr));
}
