#pragma once
// The clipboard: text, rich text and pictures, shared with other programs. A format may be promised and made
// only when somebody pastes it.

#include <string>
#include <string_view>

#include "platform/ui/drawing/picture.h"
#include "platform/ui/windows/window.h"

enum : int { CF_TEXT = 1, CF_PICTURE = 3, CF_RICHTEXT = 0xC002 };

// Between Open and Close. Open raises ErrorClipboardBusy when the clipboard can't be had.
void Clipboard_Open(Window window);
void Clipboard_Empty();  // the window that opened it then owns the contents; the owner before gets
                         // WM_DESTROYCLIPBOARD
void Clipboard_SetText(std::u16string_view text);
void Clipboard_SetRichText(std::string_view rtf);
void Clipboard_SetPicture(const MetaFilePict& picture);  // others are offered a drawing (SVG) and an image
void Clipboard_Close();

std::u16string Clipboard_GetText();   // lines end in LF
std::string Clipboard_GetRichText();  // empty when there is none
bool Clipboard_HasText();
