#pragma once
// The text fields of the editors. They complete what is typed from the words typed before in fields of the
// same kind, and learn their text when the user leaves them. While a completion is proposed, a small button
// beside the text (or Ctrl+D) forgets the proposed word.
//
// Dialog templates name their classes: VKWClassEdit1 and VKWClassEdit2 are data-entry fields
// (viewkit/controls/form_keys.h), VKWClassEdit3 is a plain one, VKWClassEdit4 an entry field that the keys
// don't lead to.

#include "platform/ui/windows/window.h"
#include "storage/family_file.h"
#include "storage/records/field_code.h"

void FastField_RegisterClasses();

// Which list the field completes from and learns into: again after the file, its undo state or the user's
// choice changed. None detaches it. Names learn surnames, and complete them behind a given name.
void FastField_Attach(const FamilyFile* file, Window edit, FIELDCODE code);
// Takes away the button, and with it the proposal: before the field moves.
void FastField_HideButton(Window edit);
// Adds the text to the list when something was typed: for texts that go without the focus leaving the field.
void FastField_Learn(Window edit);

// Sent to the parent on a right click: not 0 takes it, as WM_RBUTTONDOWN in its own coordinates.
inline constexpr unsigned EDIT_ASKS_FOR_MENU = 2085;

// Where fields complete. True when the user changed it: attach the fields again.
bool FastField_RunPrefsDialog(Window owner, FamilyFile& file);
