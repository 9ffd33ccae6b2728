/*
 * Makes windows of one shared class, each with its own procedure. GenWnd_Create leaves the
 * procedure in `pending` and creates the window; during that call GenWnd_ClassProc takes it at
 * WM_NCCREATE, installs it and passes the message on. After that the class procedure has no part
 * in the window.
 */
#include "viewkit/frame/generic_window.h"

#include <utility>

#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "texts/labels.h"

namespace {

WindowProc pending;  // of the window that is being made: its first message takes it

LResult GenWnd_ClassProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    // Windows may send WM_GETMINMAXINFO before WM_NCCREATE; it gets the default answer, and
    // `pending` waits.
    if (message != WM_NCCREATE) return Window_DefProc(window, message, wParam, lParam);
    const WindowProc procedure = std::exchange(pending, nullptr);
    // The record goes in first, because the procedure may read it at this very message.
    Window_SetLong(window, SLOT_RECORD, FromParam<const CreateInfo>(lParam)->parameter);
    Window_SetProcedure(window, procedure);
    return Window_CallProcedure(procedure, window, message, wParam, lParam);
}

}  // namespace

Window GenWnd_Create(unsigned ex_style, std::u16string_view title, unsigned style, const Rect& place,
                     Window parent, MenuOrId menu_or_id, WindowProc procedure, LParam record) {
    RegisterClass(
        {.name = Label(Name::GenericClass),
         .style = CS_BYTEALIGNCLIENT | CS_DBLCLKS,
         .icon = Vkw_Edition() == EditionSleuth ? Label(Name::SleuthIcon) : Label(Name::ProgramIcon),
         .cursor = CURSOR_ARROW,
         .background = BACKGROUND_WHITE,
         .procedure = GenWnd_ClassProc});
    for (;;) {
        // Set anew for each try, since a failed one may have used it up.
        pending = procedure;
        const Window window =
            Window_CreateEx(ex_style, Label(Name::GenericClass), title, style, place.left, place.top,
                            place.width(), place.height(), parent, menu_or_id, record);
        pending = nullptr;
        if (window) return window;
        Error(ErrorNoWindow, 1);
    }
}
