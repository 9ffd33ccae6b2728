#pragma once
// The check of spelling, over platform/ui/services/spelling.h: its options, and the walk through all notes.

#include <optional>
#include <string>

#include "platform/ui/services/spelling.h"
#include "viewkit/app_state.h"
#include "viewkit/dialogs/spelling_dialog.h"

struct SpellOptions {
    bool known_names = false;  // are right: those of the file's people, and the usual given names
    bool capitals = false;     // words in capitals aren't checked
    bool digits = false;       // nor those with digits
};
SpellOptions Spell_GetOptions();
void Spell_SetOptions(const SpellOptions& options);
void Pref_RunSpellCheck(AppState& app);

// Before a check: tells the checker the file's names, or that it is to forget them.
void Spell_LoadNames(const FamilyFile& file);
inline std::optional<TextRange> Spell_FindFirstError(std::u16string_view text) {
    return SpellEng_CheckBlock(text);
}
SpellResult Spell_CheckControl(Window owner, Window edit);
SpellResult Spell_CheckTextDialog(Window owner, std::u16string& text, int limit);

// Shows each note that has a doubtful word, and asks about it. False when the user closed the check.
bool Spell_CheckAllNotes(AppState& app);
// That, the texts of all books, and a message at the end.
void Main_SpellCheckNotes(AppState& app);
// The command. A note that is being shown comes first; then the user is asked about the rest.
void Spell_RunCommand(AppState& app);

void Spell_Startup();  // Search_Startup calls it
