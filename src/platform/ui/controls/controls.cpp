// Short functions over the messages of the standard controls.

#include "platform/ui/controls/controls.h"

#include "platform/ui/internal/controls.h"

namespace {

// Each function here packs its arguments into one message, sends it to the control and unpacks the
// answer, so callers need no casts and no parameter layouts. Texts pass through SendText, which
// copies the view into a std::u16string, because the receiver expects a pointer to one; the copy
// lives until the send returns. Results come back either as the message's answer or through a
// pointer to a local variable that the control fills.
LResult SendText(Window control, unsigned message, WParam wParam, std::u16string_view text) {
    const std::u16string copy(text);
    return Window_SendMessage(control, message, wParam, AsParam(&copy));
}

}  // namespace

// The FlexText call belongs to this list as well: it registers a window class, like its
// neighbours.
void Controls_Register() {
    Edit_RegisterClass();
    ListBox_RegisterClass();
    Combo_RegisterClass();
    Button_RegisterClass();
    Static_RegisterClass();
    ScrollBar_RegisterClass();
    SizeGrip_RegisterClass();
    FlexText_Initialize();
    TextCheck_Register();
    SpokenNames_Initialize();
}

// ---- EDIT ----

void Edit_SetLimit(Window edit, int characters) { Window_SendMessage(edit, EM_LIMITTEXT, characters); }

// The control writes both ends through the pointers. If nothing handles the message, the range
// stays 0 to 0.
TextRange Edit_GetSel(Window edit) {
    TextRange range;
    Window_SendMessage(edit, EM_GETSEL, AsParam(&range.start), AsParam(&range.end));
    return range;
}

void Edit_SetSel(Window edit, int start, int end) { Window_SendMessage(edit, EM_SETSEL, start, end); }
// An end of -1 is turned into the text's length by the field, so the caller needn't know the
// length.
void Edit_SelectAll(Window edit) { Edit_SetSel(edit, 0, -1); }
void Edit_ReplaceSel(Window edit, std::u16string_view text, bool can_undo) {
    SendText(edit, EM_REPLACESEL, can_undo, text);
}
bool Edit_IsModified(Window edit) { return Window_SendMessage(edit, EM_GETMODIFY) != 0; }
void Edit_SetModified(Window edit, bool on) { Window_SendMessage(edit, EM_SETMODIFY, on); }
void Edit_SetReadOnly(Window edit, bool on) { Window_SendMessage(edit, EM_SETREADONLY, on); }

// ---- LISTBOX ----

int ListBox_Add(Window list, std::u16string_view text, LParam data) {
    // A sorted list may put the row anywhere, so the data goes to the row that the list answers,
    // not to the last one. A negative answer is an error code and is passed on; no data is set
    // then.
    const int row = static_cast<int>(SendText(list, LB_ADDSTRING, 0, text));
    if (row >= 0 && data) ListBox_SetData(list, row, data);
    return row;
}

int ListBox_Insert(Window list, int row, std::u16string_view text, LParam data) {
    // `row` is the wish on the way in and the true position afterwards: with 3 rows, -1 goes in
    // and 3 comes out. The data must use the second value.
    row = static_cast<int>(SendText(list, LB_INSERTSTRING, row, text));
    if (row >= 0 && data) ListBox_SetData(list, row, data);
    return row;
}

void ListBox_Delete(Window list, int row) { Window_SendMessage(list, LB_DELETESTRING, row); }
void ListBox_Clear(Window list) { Window_SendMessage(list, LB_RESETCONTENT); }
int ListBox_Count(Window list) { return static_cast<int>(Window_SendMessage(list, LB_GETCOUNT)); }
int ListBox_GetSel(Window list) { return static_cast<int>(Window_SendMessage(list, LB_GETCURSEL)); }
void ListBox_SetSel(Window list, int row) { Window_SendMessage(list, LB_SETCURSEL, row); }

// The list fills the vector through the pointer; it stays empty if nothing is written.
std::vector<int> ListBox_SelectedRows(Window list) {
    std::vector<int> rows;
    Window_SendMessage(list, LB_GETSELITEMS, 0, AsParam(&rows));
    return rows;
}

std::u16string ListBox_GetText(Window list, int row) {
    std::u16string text;
    Window_SendMessage(list, LB_GETTEXT, row, AsParam(&text));
    return text;
}

LParam ListBox_GetData(Window list, int row) { return Window_SendMessage(list, LB_GETITEMDATA, row); }
void ListBox_SetData(Window list, int row, LParam data) {
    Window_SendMessage(list, LB_SETITEMDATA, row, data);
}

int ListBox_FindExact(Window list, std::u16string_view text) {
    // The search begins after the row given, so -1 makes row 0 the first one looked at.
    return static_cast<int>(SendText(list, LB_FINDSTRINGEXACT, -1, text));
}

void ListBox_SetTabStops(Window list, const std::vector<int>& stops) {
    Window_SendMessage(list, LB_SETTABSTOPS, static_cast<WParam>(stops.size()), AsParam(stops.data()));
}

// ---- COMBOBOX ----

int Combo_Add(Window combo, std::u16string_view text, LParam data) {
    // As with the list box, only the answered row is right for the data, since CBS_SORT may move
    // it. Data of 0 is not sent.
    const int row = static_cast<int>(SendText(combo, CB_ADDSTRING, 0, text));
    if (row >= 0 && data) Combo_SetData(combo, row, data);
    return row;
}

void Combo_Clear(Window combo) { Window_SendMessage(combo, CB_RESETCONTENT); }
int Combo_Count(Window combo) { return static_cast<int>(Window_SendMessage(combo, CB_GETCOUNT)); }
int Combo_GetSel(Window combo) { return static_cast<int>(Window_SendMessage(combo, CB_GETCURSEL)); }
void Combo_SetSel(Window combo, int row) { Window_SendMessage(combo, CB_SETCURSEL, row); }

// The text is empty if the control writes nothing, so an empty result doesn't tell a blank row
// from a missing one.
std::u16string Combo_GetText(Window combo, int row) {
    std::u16string text;
    Window_SendMessage(combo, CB_GETLBTEXT, row, AsParam(&text));
    return text;
}

LParam Combo_GetData(Window combo, int row) { return Window_SendMessage(combo, CB_GETITEMDATA, row); }
void Combo_SetData(Window combo, int row, LParam data) {
    Window_SendMessage(combo, CB_SETITEMDATA, row, data);
}

int Combo_FindExact(Window combo, std::u16string_view text) {
    // Starts at row 0 too, because -1 stands for the row before the first.
    return static_cast<int>(SendText(combo, CB_FINDSTRINGEXACT, -1, text));
}

// ---- BUTTON ----

int Button_GetCheck(Window button) { return static_cast<int>(Window_SendMessage(button, BM_GETCHECK)); }
void Button_SetCheck(Window button, int state) { Window_SendMessage(button, BM_SETCHECK, state); }
