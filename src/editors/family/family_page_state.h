#pragma once
// The family page's record, and the functions that its files share.
//
//   family_page.cpp      the window: set-up, messages
//   family_show.cpp      who is on the page, and another family onto it
//   family_fields.cpp    the records into fields, marks, captions and the status bar
//   family_names.cpp     what screen readers call the controls
//   family_typing.cpp    the focus and what is being typed
//   family_commit.cpp    what was typed into the records
//   family_undo.cpp      undo
//   family_keys.cpp      keys, and scrolling through the children
//   family_commands.cpp  buttons and commands
//   family_moves.cpp     to parents, spouses and children
//   family_people.cpp    the People menu, duplicates and sources
//   family_self_test.cpp the hidden random test
//   family_menus.cpp     what the menus offer
//   family_layout.cpp    its place in the window
//   family_tabs.cpp      the tabs at its right edge
//
// One rule keeps typed text from being lost or stored with the wrong person: a field that is marked modified
// holds text that isn't stored. Only the current control can be so; loading leaves it alone, the focus
// returns to it, and whoever puts another person under it stores it first.

#include "editors/family/family_controls.h"
#include "editors/family/family_entry.h"
#include "editors/page/page_flag.h"
#include "editors/page/refused_text.h"
#include "editors/page/surname_fill.h"
#include "editors/relations/people_commands.h"
#include "model/people/record_ref.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/menus/menu.h"
#include "viewkit/app_state.h"

// What undo brings back together with the records.
struct FamPageData {
    ShownFamily family;
    int first_row = 1;  // position among the children of the one in the first row
    int current = 0;    // control that has, or last had, the focus
    bool operator==(const FamPageData&) const = default;
};

struct FamPage {
    explicit FamPage(AppState& workspace) : owner(workspace) {}

    AppState& owner;
    Window window = nullptr;
    Window tabs = nullptr;
    bool read_only = false;
    int rows = TemplateRows;  // for children: as many as the window has room for

    FamPageData now, before, after;  // before and after the action that undo takes back
    int action = 0;                  // its code

    // Storing a field, or ending an action, may show boxes: nothing is stored from inside.
    bool committing = false;
    bool interactive = true;    // storing a field may ask and warn
    bool refusal_told = false;  // the user has just read why the current field isn't stored
    RefusedText refused;
    bool loading = false;       // the page itself writes into its fields
    bool keep_ties = false;     // the next family shown is new parents to be typed in: their ties stay

    // What was typed last, for undo; it doesn't depend on the records.
    struct {
        int control = 0;   // 0: nothing to take back
        int position = 0;  // of the child, if it is one's: the rows may have scrolled since
        int other = 0;     // to which the focus returns
        std::u16string text;
        bool undone = false;   // the menu offers Redo
        bool goes_on = false;  // the next key belongs to it
    } typing;
    // Made while the user went to another program, maybe from half a name: he may go on typing it.
    RecordNo half_named = 0;

    SurnameFill filled;  // of a new child
    ChildMove move;      // between the two steps of Move Child

    DlgItems template_places;
    LogFont template_font;
};

FamPage* FamPage_Of(Window window);
inline FamilyFile& FileOf(const FamPage& page) { return *page.owner.file; }
inline Window ControlOf(const FamPage& page, int id) { return Dialog_Item(page.window, id); }

// ---- who and what ----

int FamPage_ChildCount(const FamPage& page);
RecordNo FamPage_ChildInRow(const FamPage& page, int row);    // from 0
RecordNo FamPage_PersonOf(const FamPage& page, int control);  // 0 for the marriage's controls
RecordNo FamPage_FocusedPerson(const FamPage& page);          // the nearest to the control with the focus
// ThirdFactDate and ThirdFactText become the file's own codes; 0 when it has no such fact.
FIELDCODE FamPage_Field(const FamPage& page, const PageControl& control);
RecordRef FamPage_RecordOf(const FamPage& page, const PageControl& control);
std::u16string FamPage_StoredText(const FamPage& page, const PageControl& control);
// The workspace's current person and family become those of the page.
void FamPage_MakeCurrent(FamPage& page);

// ---- showing ----

struct FamilyToShow {
    RecordNo marriage = 0;
    RecordNo individual = 0;  // without a marriage: with the preferred one
    RecordNo child = 0;       // stands alone when there is neither
    bool alone = false;  // an individual without a marriage, for a new partner; part of the running action
    int focus = 0;       // control; 0: the individual's name
};
void FamPage_Show(FamPage& page, const FamilyToShow& what);
void FamPage_ShowCurrent(FamPage& page);  // of the workspace
// As the user left it for another view, unless somebody else has become current since.
void FamPage_ShowAsLeft(FamPage& page);
// For whoever has found something: the focus goes to that field.
void FamPage_GoToIndividual(FamPage& page, RecordNo individual, FIELDCODE field);
void FamPage_GoToMarriage(FamPage& page, RecordNo marriage, FIELDCODE field, bool wife);
// After the records changed behind the page.
void FamPage_Reload(FamPage& page);
enum : unsigned { ShowHusband = 1, ShowWife = 2, ShowMarriage = 4, ShowChildren = 8, ShowAll = 15 };
void FamPage_LoadFields(FamPage& page, unsigned sections = ShowAll);
// The fields of somebody new open while the name is typed, so that Tab leads into them. The row behind the
// last child is open for another.
void FamPage_UpdateEnables(FamPage& page);
void FamPage_MakeChildRows(FamPage& page, int rows);
void FamPage_NameControls(const FamPage& page);  // for screen readers
void FamPage_UpdateStatus(const FamPage& page, bool active, bool now);
void FamPage_AttachWords(FamPage& page, bool on);

// ---- typing ----

void FamPage_FocusTo(const FamPage& page, int control);  // when the message being handled is done
// Makes it the current control, or starts afresh in it; the focus doesn't move.
void FamPage_EnterField(FamPage& page, int control);
bool FamPage_HasTypedText(const FamPage& page);  // that isn't stored
void FamPage_DropTypedText(FamPage& page);       // the next loading shows what is stored
bool FamPage_FieldIsBlank(const FamPage& page, int control);
// As if the user had typed it, but nothing follows from it.
void FamPage_PutText(FamPage& page, int control, std::u16string_view text);
void FamPage_OnFocus(FamPage& page, int control);
void FamPage_OnTyping(FamPage& page, int control);

// ---- storing and undo ----

// False: the text is refused. It stays in the field, unless the user has given it up.
bool FamPage_CommitField(FamPage& page, int control, bool interactive);
bool FamPage_CommitCurrent(FamPage& page, bool interactive = true);
// What follows can be taken back under that name, until the next action begins.
void FamPage_BeginAction(FamPage& page, int code);
// Ends an action that was undone or redone, so that it stays as it is.
void FamPage_EndUndone(FamPage& page);
// The snapshot alone: the action has begun already, or begins with the next change.
void FamPage_NameAction(FamPage& page, int code);
void FamPage_Undo(FamPage& page);
void FamPage_RememberTyping(FamPage& page);
// The text of a field that is about to show what is stored again: Esc may have been a slip, and Redo brings
// it back.
void FamPage_RememberRefused(FamPage& page, int control);

// ---- moving about ----

// Scrolls by VK_ keys, or by the scroll bar to a position. False: it isn't for the child rows.
bool FamPage_MoveInChildren(FamPage& page, int key, int position = 0, bool commit = true);
int FamPage_LastFirstRow(const FamPage& page);  // the rows don't scroll further
// After undo, or in a window of another size: the current control can be typed in, and its child is in one of
// the rows.
void FamPage_KeepInRows(FamPage& page);
bool FamPage_OnKey(FamPage& page, int key, bool down);
void FamPage_SetUpStatus(Window combo);  // its keys
void FamPage_AddToHistory(FamPage& page, RecordNo individual, RecordNo marriage);
void FamPage_ShowParents(FamPage& page, RecordNo individual);
void FamPage_ShowPerson(FamPage& page, RecordNo individual);
void FamPage_ShowNobody(FamPage& page);  // an empty page, for somebody unrelated
void FamPage_OtherSpouses(FamPage& page, RecordNo individual);
void FamPage_OtherParents(FamPage& page, RecordNo individual);
void FamPage_WalkSiblings(FamPage& page, bool next);

// ---- commands and menus ----

void FamPage_OnCommand(FamPage& page, int id, int notification, Window control);
// Attach, Detach, Insert, Move, Sort, Delete or Merge, for whoever has the focus.
void FamPage_RunPeopleCommand(FamPage& page, int command, RelationQuestions& ask);
// After a name or birth date was stored. True: the person was merged into another one, who is shown.
bool FamPage_CheckDuplicates(FamPage& page, RecordNo person);
bool FamPage_HasSource(const FamPage& page);  // can the current field have citations?
void FamPage_EditSources(FamPage& page);
void FamPage_SelfTest(FamPage& page);
// Anything done on the page ends the mode in which the next click asks for help. True when it was on.
bool FamPage_EndHelpMode(FamPage& page);
void FamPage_OnInitMenuPopup(FamPage& page, Menu popup);
void FamPage_OnContextMenu(FamPage& page, Point point);

// ---- layout ----

void FamPage_Layout(FamPage& page);
void TabStrip_Register();
double TabStrip_DesignWidth(int form_width);                   // 0: the user switched it off
void TabStrip_Create(FamPage& page, int width, double scale);  // again in each layout
void TabStrip_Redraw(const FamPage& page);
