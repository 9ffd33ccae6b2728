#pragma once
// The dialog that goes through the doubtful words of a text. It shows only when there is a word to ask about.

#include <string>
#include <string_view>

#include "platform/ui/windows/window.h"

enum SpellResult {
    SpellFinished = 64,
    SpellCancelled = -17,  // or there is no dictionary: the user is told
};

void SpellEng_SetDialogOrigin(int x, int y);  // from its owner's corner; else it stands over the middle
// Selects each doubtful word in the field and changes it there, within the field's limit.
SpellResult SpellEng_CheckCtrlDlgTmplt(Window owner, Window edit, std::string_view dialog_template);
// The same for a text, which may grow to `limit` characters.
SpellResult SpellEng_CheckBlockDlgTmplt(Window owner, std::u16string& text, int limit,
                                        std::string_view dialog_template);
