#pragma once
// The clipboard: text and pictures, shared with other programs.

#include "platform/ui/picture.h"

#include <string>
#include <string_view>

enum ClipboardFormat { CF_TEXT = 1, CF_METAFILEPICT = 3 };

// Open while it lives. Setting something replaces what the clipboard held before it was opened.
class ClipboardScope {
  public:
    explicit ClipboardScope(Window* owner);  // raises 118 when it can't be opened
    ~ClipboardScope();
    ClipboardScope(const ClipboardScope&) = delete;
    ClipboardScope& operator=(const ClipboardScope&) = delete;

    void Empty();
    void SetText(std::u16string_view text);
    void SetPicture(const MetaFilePict& picture);  // others are offered a vector image and a bitmap
};

bool Clipboard_Has(int format);
std::u16string Clipboard_GetText();  // empty without text; lines end in CR LF
int Clipboard_TextSize();            // characters; -1 when there is no text
