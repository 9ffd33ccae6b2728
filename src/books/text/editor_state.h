#pragma once
// What the files of the editor's window share.

#include <chrono>

#include "books/text/text_canvas.h"
#include "platform/ui/menus/menu.h"

// Those that only the editor has; resources/menus/VKWMENUTEXTEDITOR.menu.
enum EditorCommand {
    EditorClose = 6000,
    EditorRedo,
    EditorSelectAll,
    EditorFont = 6010,
    EditorColor,
    EditorBold,
    EditorItalic,
    EditorUnderline,
    EditorAlignLeft = 6020,  // these four in the order of ParaAlign
    EditorAlignCenter,
    EditorAlignRight,
    EditorAlignJustified,
    EditorIndentMore,
    EditorIndentLess,
    EditorInsertPicture = 6030,
    EditorSizePicture,
    EditorHelp = 6040,
};

struct TextEditor {
    TextEditor(TextEdView& shown, const BookItem& edited) : view(shown), item(edited) {}

    TextEdView& view;
    const BookItem item;
    TextEditing editing{view.text, view.layout};
    TextCanvas canvas{view, editing};
    Window window = nullptr;

    std::optional<std::chrono::steady_clock::time_point> unsaved_since;
    bool only_spelling = false;  // it closes when the check ends
    bool spelling_finished = false;
    bool closed = false;

    AppState& app() const { return *view.owner; }
    FamilyFile& file() const { return *view.owner->file; }
    bool CanChange() const { return !file().IsReadOnly() && !app().archive_mode; }
};

// ---- editor_window.cpp ----

void TextEd_Save(TextEditor& editor);  // nothing when nothing has changed
void TextEd_Close(TextEditor& editor);

// ---- editor_commands.cpp ----

void TextEd_UpdateMenu(const TextEditor& editor, Menu popup);
void TextEd_OnCommand(TextEditor& editor, int command);
