#pragma once
// The dialogs of File > Preferences. Each is true when the user changed something, which is stored then.
//
// Privacy is in files/privatize.h, Help Tools in help/help_tools_dialog.h, the toolbar in
// toolbar/toolbar_custom.h. Spelling and Fastfields come with their folders.

#include "platform/ui/windows/window.h"
#include "storage/family_file.h"

// ---- kept in the program's settings ----

bool Pref_RunStartup(Window owner);  // cache size and editing mode hold at once
bool Pref_RunFactsPage(Window owner);

// ---- kept in the family file ----

// These can be undone.
bool Pref_RunLabels(Window owner, FamilyFile& file);
bool Pref_RunDates(Window owner, FamilyFile& file);
bool Pref_RunTitles(Window owner, FamilyFile& file);
bool Pref_RunRefNumbers(Window owner, FamilyFile& file);

bool Pref_RunErrorChecking(Window owner, FamilyFile& file);
bool Pref_RunPictures(Window owner, FamilyFile& file);
bool Pref_RunKinseeker(Window owner, FamilyFile& file);  // all but Soundex in the program's settings
