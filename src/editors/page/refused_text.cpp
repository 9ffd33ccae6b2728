/*
 * Judges whether a text that couldn't be stored keeps its place: the first drive error since the
 * last Stored() leaves it in the field, and an error that closes the file sends it to the
 * clipboard with a message.
 */
#include "editors/page/refused_text.h"

#include <utility>

#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/services/clipboard.h"
#include "platform/ui/windows/session.h"
#include "texts/editors.h"

namespace {

void HandOver(Window field) {
    constexpr std::size_t kMostShown = 200;  // a note may be long
    std::u16string text = Window_GetText(field);
    if (text.empty() || Session_IsEnding()) return;
    Clipboard_Open(field);
    Clipboard_Empty();
    Clipboard_SetText(text);
    Clipboard_Close();
    if (text.size() > kMostShown) text = text.substr(0, kMostShown) + u"…";
    MsgBox_StringId(field, Text::EntryOnClipboard, MB_OK | MB_ICONEXCLAMATION, {}, {text});
}

}  // namespace

bool RefusedText::Stays(const ProgramError& error, Window field) {
    const bool is_drive = error.code() == ErrorReadFault || error.code() == ErrorFileFault;
    // Other errors leave the flag alone; a second drive error finds it set and goes on.
    if (is_drive && !std::exchange(drive_failed_, true)) return true;
    if (ErrorLevel(error.code()) == LevelClosesFile) HandOver(field);
    return false;
}
