/*
 * Shows the facts of a person or marriage as lines of controls, above which one row of rows_ is
 * laid by scrolling, and stores what is typed in them. A control's id gives its line and column,
 * and top_ + line gives the row. StoreField and ChangeRow hand a change to a FactEdit made just
 * for it, then ReadRows brings rows_ up to date and Refresh shows it. In between, rows keep their
 * order on the screen, so that nothing jumps away under the user.
 */
#include "editors/facts/fact_page.h"

#include <algorithm>

#include "editors/facts/fact_dialogs.h"
#include "editors/sources/source_dialogs.h"
#include "model/facts/fact_labels.h"
#include "model/names/names_in_file.h"
#include "model/people/marriage.h"
#include "platform/base/system.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/controls/spoken_names.h"
#include "platform/ui/windows/input.h"
#include "storage/file/preferences.h"
#include "storage/pages/undo.h"
#include "texts/help.h"
#include "texts/undo.h"
#include "viewkit/fastfields/completion_edit.h"

namespace {

constexpr Stretch kStretches[] = {{20, 50, 0.1}, {145, 165, 0.25}, {250, 280, 0.65}};
constexpr int RowUnits = 13;  // dialog units from one row to the next
constexpr int MostLines = 60;
constexpr int MoreRowsId = 3001;  // from here on: the ids of rows beyond those that every window has

constexpr int RefNumberCaption = 2052, RefNumberLimit = 11;

}  // namespace

FactPage::FactPage(MoreAbout& view)
    : AboutPage(view, view.record.marriage ? "VKWDlgVWMAFacts_Mrg" : "VKWDlgVWMAFacts_Ind", kStretches, 0),
      ids_(view.record.marriage ? Ids{2001, 10, 2060, 2061} : Ids{1001, 13, 1071, 1072}) {
    current_ = ids_.new_name;
}

// ---- the controls ----

int FactPage::IdOf(int line, Column column) const {
    return (line < ids_.designed_rows ? ids_.first_row : MoreRowsId) + line * Columns + column;
}

// The reverse of IdOf. Going back through IdOf rejects ids that fit the arithmetic but belong to
// no line, such as those of the controls that follow the designed rows. Whatever is rejected gives
// a default Cell, which callers recognise by its line.
FactPage::Cell FactPage::CellOf(int id) const {
    const int offset = id - (id >= MoreRowsId ? MoreRowsId : ids_.first_row);
    // An id below the first row has a negative offset; std::abs keeps the column in range until
    // the next line rejects it.
    const Cell cell{offset / Columns, static_cast<Column>(std::abs(offset) % Columns)};
    return offset >= 0 && cell.line < MostLines && IdOf(cell.line, cell.column) == id ? cell : Cell{};
}

int FactPage::RowOf(int id) const {
    const int line = CellOf(id).line;
    return line >= 0 && line < lines_ && top_ + line < Count() ? top_ + line : -1;
}

void FactPage::SetUp() {
    // Further lines are set up when MakeLine creates them.
    SetUpLine(0);
    Window_SendMessage(Item(NewId(NameColumn)), CB_LIMITTEXT, FactLabelMaxLength);
    Edit_SetLimit(Item(NewId(DateColumn)), DateLimit);
    SetTip(NewId(NameColumn), Tip::NewName);
    SetTip(NewId(DateColumn), Tip::Date);
    SetTip(NewId(TextColumn), Tip::FactText);
    SetTip(NewId(PreferredColumn), Tip::Preferred);
    // The reference number and the status exist only in the template for marriages.
    if (!Record().marriage) return;
    ref_number_ = RefNumberField;
    Edit_SetLimit(Item(RefNumberField), RefNumberLimit);
    SetTip(RefNumberField, Tip::RefNumber);
    SetTip(StatusCombo, Tip::Status);
    for (int status = 0; status <= FldValue_Last(ValueTable::MarriageStatus); ++status)
        Combo_Add(Item(StatusCombo), FldValue_Text(ValueTable::MarriageStatus, status), status);
    for (const int id : {RefNumberCaption, RefNumberField}) SetVisible(id, Vkw_Edition() != EditionSleuth);
}

void FactPage::SetUpLine(int line) {
    Edit_SetLimit(Item(IdOf(line, NameColumn)), FactLabelMaxLength);
    Edit_SetLimit(Item(IdOf(line, DateColumn)), DateLimit);
    SetTip(IdOf(line, NameColumn), Tip::FactName);
    SetTip(IdOf(line, DateColumn), Tip::Date);
    SetTip(IdOf(line, TextColumn), Tip::FactText);
    SetTip(IdOf(line, PreferredColumn), Tip::Preferred);
}

// Like the first one, which the template has. Only rows that show something are made.
void FactPage::MakeLine(int line) {
    for (int column = 0; column < Columns; ++column) {
        const Window model = Item(ids_.first_row + column);
        // Starts invisible and can be typed in, whatever state the model is in just now; LoadLine
        // decides on both for each line.
        const Window control =
            Window_CreateEx(0, Window_ClassName(model), {}, Window_Style(model) & ~(WS_VISIBLE | ES_READONLY),
                            0, 0, 1, 1, window_, IdOf(line, static_cast<Column>(column)));
        Window_SendMessage(control, WM_SETFONT, Window_SendMessage(model, WM_GETFONT), 0);
        Control_SetSpokenName(control, Control_GetSpokenName(model));
    }
    SetUpLine(line);
    PlaceLine(line);
}

void FactPage::PlaceLine(int line) {
    for (int column = 0; column < Columns; ++column) {
        const Window model = Item(ids_.first_row + column),
                     control = Item(IdOf(line, static_cast<Column>(column)));
        const Rect place = Window_MapRect(nullptr, window_, Window_Rect(model));
        Window_Move(control, place.left, place.top + line * line_height_, place.width(), place.height());
        Window_SendMessage(control, WM_SETFONT, Window_SendMessage(model, WM_GETFONT), 1);
    }
}

void FactPage::PlaceMore(const PageScale&, double unit_down) {
    const Rect first = Window_MapRect(nullptr, window_, Window_Rect(Item(ids_.first_row)));
    // Whole pixels make all distances equal.
    line_height_ = std::max(1, static_cast<int>(RowUnits * unit_down));
    // Can stop at the first missing control, because Load makes the lines in order and without
    // gaps.
    for (int line = 1; Item(IdOf(line, NameColumn)); ++line) PlaceLine(line);
    const int room = (Window_ClientRect(window_).bottom - first.top) / line_height_;
    // The field that is being typed in stays where it is.
    const int least =
        HasTypedText() ? std::max(ids_.designed_rows, CellOf(current_).line + 1) : ids_.designed_rows;
    // The row is looked up while lines_ still has its old value, on which RowOf depends. With 13
    // designed rows, room for 8 lines still gives 13, room for 25 gives 25 and room for 80 gives
    // 60.
    const int row = RowOf(current_), lines = std::clamp(room, least, MostLines);

    const Window bar = Item(ids_.scroll_bar);
    const Rect place = Window_MapRect(nullptr, window_, Window_Rect(bar));
    // The bar reaches from the top of the first line to the bottom of the last one.
    Window_Move(bar, place.left, first.top, place.width(), (lines - 1) * line_height_ + first.height());
    // lines_ takes its new value here in any case; only a different number of lines makes a
    // refresh necessary.
    if (std::exchange(lines_, lines) == lines || rows_.empty()) return;
    const Column column = CellOf(current_).column;
    Refresh();
    // If the current control no longer shows the row it had, the focus follows the row.
    if (row >= 0 && RowOf(current_) != row) GoTo(row, column);
}

// ---- loading ----

void FactPage::Open() {
    ClearNewRow();
    top_ = 0;
    current_ = NewId(NameColumn);
    AboutPage::Open();
}

void FactPage::Reload() {
    // What is being typed belongs to the row under it.
    if (HasTypedText() && HasRecord())
        ReadRows();
    else
        rows_ = HasRecord() ? Facts_LoadRows(File(), Record(), Facts_GetOrder()) : std::vector<FactRow>();
    AboutPage::Reload();
    KeepFocus();
}

// The changed row is first replaced or removed in the old list, so that Facts_KeepOrder finds it
// there in its new form and leaves it where it stood. Without `changed`, only fresh contents are
// taken over in the old order.
void FactPage::ReadRows(int changed, FactPlace now) {
    std::vector<FactRow> rows = Facts_LoadRows(File(), Record(), Facts_GetOrder());
    if (const int found = Facts_FindRow(rows, now); changed >= 0 && found >= 0)
        rows_[static_cast<std::size_t>(changed)] = rows[static_cast<std::size_t>(found)];
    else if (changed >= 0)
        rows_.erase(rows_.begin() + changed);
    rows_ = Facts_KeepOrder(std::move(rows), rows_);
}

void FactPage::Load() {
    // With 30 rows and 13 lines the view can't begin below row 17. While something is being typed,
    // top_ stays, since the text would otherwise end up over another row.
    if (!HasTypedText()) top_ = std::clamp(top_, 0, std::max(0, Count() - lines_));
    for (int line = 0; line < MostLines; ++line) {
        if (!Item(IdOf(line, NameColumn))) {
            // A line without controls that has nothing to show ends the loop. Lines that have
            // controls but no row still go through LoadLine, which hides them.
            if (line >= lines_ || top_ + line >= Count()) break;
            MakeLine(line);
        }
        LoadLine(line);
    }
    // The bar counts from 1, so row 0 at the top is position 1.
    if (Count() > lines_)
        VKW_SetScrollInfo(Item(ids_.scroll_bar), SB_CTL, top_ + 1, 1, Count(), lines_,
                          SCROLL_POSITION | SCROLL_RANGE | SCROLL_PAGE);
    SetVisible(ids_.scroll_bar, Count() > lines_);
    LoadNames();
    LoadNewRow();
    if (Record().marriage) LoadMarriage();
}

void FactPage::LoadLine(int line) {
    const int index = RowOf(IdOf(line, NameColumn));
    // Without a row an empty one is loaded, which also clears what the hidden controls held.
    const FactRow row = index >= 0 ? rows_[static_cast<std::size_t>(index)] : FactRow{};
    const auto id = [&](Column column) { return IdOf(line, column); };
    SetField(id(NameColumn), row.name);
    SetField(id(DateColumn), DateToString(&File(), row.date));
    SetField(id(TextColumn), row.text);
    SetField(id(MarkColumn),
             Src_GetMark(row.citations && Vkw_Edition() != EditionSleuth &&
                         Cite_HasAny(File(), Record(), row.place.code, row.place.occurrence)));
    Button_SetCheck(Item(id(PreferredColumn)), row.preferred);
    for (const Column column : {NameColumn, DateColumn, TextColumn})
        Edit_SetReadOnly(Item(id(column)), IsReadOnly());
    for (int column = 0; column < Columns; ++column) SetVisible(id(static_cast<Column>(column)), index >= 0);
    Enable(id(DateColumn), !row.IsName());
    // Without rivals there is nothing to prefer the fact to.
    Enable(id(PreferredColumn), row.has_rivals && !IsReadOnly());
}

void FactPage::LoadMarriage() {
    const bool there = HasRecord();
    SetField(RefNumberField, there ? Rec_GetFieldText(File(), Record(), MRG_REF_NUM) : std::u16string());
    Edit_SetReadOnly(Item(RefNumberField), IsReadOnly());
    const Window combo = Item(StatusCombo);
    // Looks from the last entry down for the stored status. Without a record it begins at -1, so
    // that no marriage is asked and nothing is selected.
    int row = there ? Combo_Count(combo) - 1 : -1;
    while (row >= 0 && Combo_GetData(combo, row) != Mrg_GetStatus(File(), Record().number)) --row;
    Combo_SetSel(combo, row);
    // Among several endings the preferred one decides.
    Enable(StatusCombo, !IsReadOnly() && Fact_Count(File(), Record(), MRG_DATE_1) <= 1);
}

// A text field holds a name or a place, by the fact that it shows just now.
void FactPage::SetUpText(int id) {
    const int row = RowOf(id);
    // In the new row the name typed so far decides, as no FactRow stands behind it.
    const bool is_name = id == NewId(TextColumn) ? NewFactCode() == IND_NAME
                                                 : row >= 0 && rows_[static_cast<std::size_t>(row)].IsName();
    Edit_SetLimit(Item(id), is_name ? int{NameMaxLength} : TextLimit);
    FastField_Attach(words_, Item(id), is_name ? IND_NAME : Record().marriage ? IND_LINE_4 : IND_LINE_2);
    // Only an empty name field is prepared to be given the surname, and only if the file's
    // preferences want it.
    fills_surname_ = is_name && Window_GetText(Item(id)).empty() && DBPrefsFillsSurname(&File());
}

bool FactPage::IsTextField(int id) const {
    return id == NewId(TextColumn) || (CellOf(id).line >= 0 && CellOf(id).column == TextColumn);
}

void FactPage::AttachWords(const FamilyFile* file) {
    words_ = file;
    // The field in use was attached to the previous word list and has to be attached again.
    if (IsTextField(current_)) SetUpText(current_);
}

// ---- typing and storing ----

void FactPage::OnFocus(int id) {
    // Compared before AboutPage::OnFocus runs, which may change current_.
    const bool moved = id != current_;
    AboutPage::OnFocus(id);
    if (!moved) return;
    surname_ = {};
    fills_surname_ = false;
    if (IsTextField(id)) SetUpText(id);
    // Moving within the new row stores nothing; leaving it stores the fact. If that fails, the
    // focus goes back to its name.
    if (IsInNewRow(id) || !HasNewFact()) return;
    if (!Storing([this](bool ask) { return StoreRest(ask); })) FocusTo(NewId(NameColumn));
}

// The first letter of another name brings the individual's surname along: once, unless only the letters
// before it were taken back.
void FactPage::OnTyping(int id) {
    const PageFlag loading(loading_);
    // Read before Follow changes the field: text that was there and is gone afterwards was taken
    // out by Follow, and only then may the surname come again. A field that the user emptied
    // himself isn't filled once more.
    const bool is_cleared = Window_GetText(Item(id)).empty();
    if (surname_.IsOn()) {
        surname_.Follow(Item(id));
        fills_surname_ = !is_cleared && Window_GetText(Item(id)).empty();
    } else if (std::exchange(fills_surname_, false)) {
        surname_.Begin(Item(id), Name_GetSurname(Ind_GetName(File(), Record().number)),
                       [this](const std::u16string& words) { return Name_IsSurnameOf(File(), words); });
    }
}

// Without `ask` the FactEdit gets no dialogs, so a change that raises a question comes back
// refused instead of opening a window.
FactEdit::Result FactPage::Edit(bool ask, const std::function<FactEdit::Result(FactEdit&)>& change) {
    FactDialogs dialogs(File(), window_, view_.app.marriage);
    FactEdit edit(File(), Record(), ask ? &dialogs : nullptr);
    return change(edit);
}

bool FactPage::StoreField(int id, bool ask) {
    if (id == RefNumberField) return StoreAsField(id, MRG_REF_NUM, ask);
    const int index = RowOf(id);
    // No row is under this control, so there is nothing to store and the text counts as dealt
    // with.
    if (index < 0) return DropTypedText(), true;
    const FactRow row = rows_[static_cast<std::size_t>(index)];
    const std::u16string typed = Window_GetText(Item(id));
    const FactEdit::Result result = Edit(ask, [&](FactEdit& edit) {
        switch (CellOf(id).column) {
            case NameColumn: return edit.SetFactName(row, typed);
            case DateColumn: return edit.SetDate(row, typed);
            default: return edit.SetText(row, typed);
        }
    });
    // The typed text stays in the field, so that it can be tried again with questions allowed.
    if (!result && !ask) return false;
    DropTypedText();  // what the user didn't correct he has given up
    if (result) ReadRows(index, *result);
    Refresh();
    // Comes after Refresh, which has put the stored value back into the field.
    if (!result && !typed.empty()) RememberRefused(id, typed);
    // The deleted row's place goes to its successor. If row 4 of 5 is gone, 4 rows remain and
    // min(4, 4 - 1) leads to row 3, the last one.
    if (result && !result->code) GoTo(std::min(index, Count() - 1), NameColumn);
    return result.has_value();
}

void FactPage::ChangeRow(int index, FactEdit::Result (FactEdit::*change)(const FactRow&)) {
    Storing([&](bool ask) {
        const FactRow row = rows_[static_cast<std::size_t>(index)];
        if (const auto result = Edit(ask, [&](FactEdit& edit) { return (edit.*change)(row); }))
            ReadRows(index, *result);
        // A refused change counts as done too, since there is no typed text to keep; the refresh
        // below resets the button.
        return true;
    });
    Refresh();
    KeepFocus();
}

void FactPage::StoreStatus() {
    Storing([this](bool) {
        const auto status =
            static_cast<int>(Combo_GetData(Item(StatusCombo), Combo_GetSel(Item(StatusCombo))));
        // Choosing the same status again makes no undo action.
        if (status == Mrg_GetStatus(File(), Record().number)) return true;
        const UndoAction action(File(), Undo::Typing);
        Mrg_SetStatus(File(), Record().number, status);
        return true;
    });
    Reload();
}

void FactPage::OnControl(int id, int notification) {
    if (id == NewId(NameColumn)) return OnNewName(notification);
    if (id == StatusCombo && notification == CBN_SELCHANGE) StoreStatus();
    // RowOf keeps out clicks on buttons without a row, so ChangeRow gets a valid index.
    if (CellOf(id).column == PreferredColumn && notification == BN_CLICKED && RowOf(id) >= 0)
        ChangeRow(RowOf(id), &FactEdit::MakePreferred);
}
