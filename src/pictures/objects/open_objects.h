#pragma once
// Objects that are open in other programs.
//
// The desktop's program gets a copy (work_copy.h). Whenever the user saves it there, it is taken back into
// the family file, as an action that he can undo. Nobody learns when that program ends: the object counts as
// open until the user says Done, or the file is closed.

#include "platform/ui/windows/window.h"
#include "storage/family_file.h"

// Programs and scripts are refused. `is_new`: a blank document, which goes again unless something is saved in
// it.
void Ole_OpenObject(FamilyFile& file, RecordNo attachment, Window window, bool is_new = false);
bool Ole_IsOpen(const FamilyFile& file, RecordNo attachment);
bool Ole_CloseObject(FamilyFile& file, RecordNo attachment,
                     Window window);  // true: the attachment has changed

// Before the file is closed or copied: asks, takes back what was saved, and closes them all. False: the user
// wants to stay.
bool Ole_QueryCloseObjects(FamilyFile* file, Window window);
// The same before it is closed for good, which may also take the clipboard's object away.
bool Obj_PrepareClose(FamilyFile* file, Window window);
// Tells where the changes lie that an earlier run couldn't take back.
void Ole_TellLeftCopies(Window window);

// For the family file's hooks: the attachment is deleted; an undone action, which may have made it, is given
// up.
void Obj_ForgetAttch(FamilyFile& file, RecordNo attachment);
void Obj_ForgetUndone(FamilyFile& file);
