#pragma once
// What a dialog knows beside its window, and how its file reads.

#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "platform/ui/internal/modal.h"
#include "platform/ui/internal/windows.h"

struct DialogState {
    std::string name;                // of the template that it was made from
    int default_id = 0;              // the button that Enter presses when the focus is on no other button
    Window shown_default = nullptr;  // the button that looks like it
    Window placed_focus = nullptr;   // where the program put it last
    bool ended = false;
    int result = 0;
    ModalScope* modal = nullptr;     // of a modal dialog
    WindowProc procedure = nullptr;  // takes over with WM_INITDIALOG
};

struct DialogItem {
    std::string class_name;
    std::u16string text;
    int id = 0;
    unsigned style = 0;
    Rect units;
    std::u16string spoken_name;  // for screen readers, where no label says it
};
struct DialogTemplate {
    std::string name;
    std::u16string title;
    Size units;
    unsigned style = 0;
    std::vector<DialogItem> items;
    std::vector<int> bad_lines;  // that could not be read
};
// None when there is no such file. A line that can't be read ends up in the log.
const DialogTemplate* Dialog_LoadTemplate(std::string_view name);
// The same from text. Tests bring their own dialogs with it.
const DialogTemplate* Dialog_ReadTemplate(std::string_view name, std::string_view text);

// The nearest dialog round a window, or the window itself.
WindowRecord* Dialog_Of(Window window);
Window Dialog_NextControl(Window dialog, Window control, bool back);  // the next one that Tab stops at
void Dialog_GoTo(Window control);        // the focus, with an edit's text selected
void Dialog_FocusMoved(Window control);  // the default button follows the focus
// Carries out a click on a button. Then the focus goes back from a push button, so that Enter doesn't press
// it again, unless the dialog has put the focus there itself.
void Dialog_Click(Window button, Window before, const std::function<void()>& click);
