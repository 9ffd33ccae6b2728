/*
 * Writes the text and the enabled state of an undo item into a menu. The entry points differ in
 * where the item comes from, a code or the file, and in whether its key is shown.
 */
#include "storage/pages/undo_view.h"

namespace {

void Set(Menu menu, int item, const UndoMenuItem& shown, bool with_key) {
    std::u16string_view text = shown.text;
    // The key stands behind a tab. In a text without one, find gives npos and substr keeps all of
    // it.
    if (!with_key) text = text.substr(0, text.find(u'\t'));
    ModifyMenu(menu, item, MF_BYCOMMAND | (shown.enabled ? MF_ENABLED : MF_GRAYED), item, text);
}

}  // namespace

void Undo_SetMenuText(Menu menu, int item, bool undo, int code) {
    Set(menu, item, Undo_MakeMenuItem(undo, code), true);
}
void Undo_UpdateMenu(const FamilyFile* file, Menu menu, int item) {
    Set(menu, item, Undo_GetMenuItem(file), true);
}
void Undo_SetPopupMenuText(Menu menu, int item, bool undo, int code) {
    Set(menu, item, Undo_MakeMenuItem(undo, code), false);
}
void Undo_UpdatePopupMenu(const FamilyFile* file, Menu menu, int item) {
    Set(menu, item, Undo_GetMenuItem(file), false);
}
