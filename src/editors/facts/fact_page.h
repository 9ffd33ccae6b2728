#pragma once
// The facts of an individual or a marriage: a row for a new one, and under it as many rows of the list as the
// window has room for.
//
//   fact_page.cpp           the rows: making, placing, loading, storing
//   fact_page_entry.cpp     the row for a new fact
//   fact_page_keys.cpp      keys and scrolling
//   fact_page_commands.cpp  commands and menus

#include "editors/facts/fact_edit.h"
#include "editors/more_about/about_page.h"
#include "editors/page/surname_fill.h"

class FactPage : public AboutPage {
  public:
    explicit FactPage(MoreAbout& view);

    void Open() override;
    void Reload() override;
    void GoToField(FIELDCODE code, int occurrence) override;
    void AttachWords(const FamilyFile* file) override;
    bool TakesCommand(int command) const override;
    void OnMenuCommand(int command) override;
    void UpdateMenu(Menu popup) override;

  private:
    // The controls of a row have ids in this order; those of the new fact's row, too, but for the mark.
    enum Column { NameColumn, DateColumn, TextColumn, MarkColumn, PreferredColumn, Columns };
    struct Ids {
        int first_row, designed_rows, scroll_bar, new_name;
    };
    // Where a control stands; `line` counts the rows on the screen, and is -1 for all other controls.
    struct Cell {
        int line = -1;
        Column column = NameColumn;
    };
    static constexpr int RefNumberField = 2051, StatusCombo = 2053;  // of a marriage
    static constexpr int DateLimit = 49, TextLimit = 256;

    void SetUp() override;
    void Load() override;
    bool StoreField(int id, bool ask) override;
    bool StoreRest(bool ask) override;
    bool IsStoredField(int id) const override { return !IsInNewRow(id); }
    void OnFocus(int id) override;
    void OnTyping(int id) override;
    void OnControl(int id, int notification) override;
    bool OnKey(int key) override;
    bool OnMessage(unsigned message, WParam wParam, LParam lParam) override;
    void PlaceMore(const PageScale& across, double unit_down) override;
    bool HasSource() const override;
    void Undo() override;

    // ---- the rows ----
    int IdOf(int line, Column column) const;
    Cell CellOf(int id) const;
    int RowOf(int id) const;  // index in rows_; -1 when the control shows none
    int Count() const { return static_cast<int>(rows_.size()); }
    void MakeLine(int line);
    void SetUpLine(int line);
    void PlaceLine(int line);
    bool IsTextField(int id) const;
    void SetUpText(int id);
    void LoadLine(int line);
    void LoadMarriage();
    // Anew, in the order that they have on the screen. The row that was changed is at `now`, or gone.
    void ReadRows(int changed = -1, FactPlace now = {});
    FactEdit::Result Edit(bool ask, const std::function<FactEdit::Result(FactEdit&)>& change);
    void ChangeRow(int index, FactEdit::Result (FactEdit::*change)(const FactRow&));
    void StoreStatus();

    // ---- the new fact ----
    int NewId(Column column) const { return ids_.new_name + std::min<int>(column, MarkColumn); }
    bool IsInNewRow(int id) const { return id >= NewId(NameColumn) && id <= NewId(PreferredColumn); }
    NewFact ReadNewFact() const;
    bool HasNewFact() const;        // a name, and a date or a text
    FIELDCODE NewFactCode() const;  // 0 for a new name
    void LoadNames();
    void LoadNewRow();
    void OnNewName(int notification);
    void ClearNewRow();
    bool AcceptNewName();
    FactEdit::Result AddNewFact(bool ask);
    void FinishNewFact();

    // ---- moving about ----
    bool ScrollTo(int top);
    void BringIntoView(int row);
    void GoTo(int row, Column column);  // outside the list: to the new fact
    void KeepFocus();
    bool OnKeyInNewRow(int key);
    bool OnKeyInList(int key);

    // ---- commands ----
    bool CanDelete() const;
    void EditSources();
    void ShowContextMenu(Point point);

    const Ids ids_;
    std::vector<FactRow> rows_;
    int top_ = 0;                          // index of the row in the first line
    int lines_ = 1;                        // that the window has room for
    std::vector<std::u16string> offered_;  // what the new fact's list holds
    std::u16string added_;                 // the name of the last new fact
    int line_height_ = 1;
    const FamilyFile* words_ = nullptr;  // whose word lists complete the texts
    bool fills_surname_ = false;         // the current field was empty, and is for a name
    SurnameFill surname_;
    Menu context_menu_ = nullptr;  // while it is open
};
