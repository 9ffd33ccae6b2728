/*
 * Puts a text in the edit control of a dialog and returns the button that closed it. Title, text
 * and buttons travel as a Viewer on the caller's stack, whose address is the dialog's lParam; the
 * procedure keeps it in the window's user slot for later clicks. A file is read and converted
 * first, then takes the same path.
 */
#include "viewkit/dialogs/text_viewer.h"

#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"

namespace {

enum { TextEdit = 100 };

struct Viewer {
    std::u16string_view title;
    std::u16string_view text;
    int columns;
    ViewerButtons buttons;
};

// The largest font from 12 points down to 8 in which the columns fit; none when they never do.
Font FontForColumns(Window edit, int columns) {
    const ScreenDevice screen;
    const int room = Window_ClientRect(edit).width();
    for (int points = 12; points >= 8; --points) {
        const int height = Font32_HeightFromPoints(points, DC_Capabilities(screen, LOGPIXELSY));
        const Font font =
            Font32_Create({.height = height, .weight = 700, .pitch_and_family = 1, .face = u"Courier New"});
        DC32_SelectFont(screen, font);
        // In a room of 600, 80 columns need an average width of 7 at most: 7 * 80 is 560, while 8
        // * 80 is 640 and sends the loop on to a smaller size.
        if (DC_GetTextMetrics(screen).average_width * columns <= room) return font;
    }
    return nullptr;
}

void Open(Window dialog, const Viewer& viewer) {
    const Window edit = Dialog_Item(dialog, TextEdit);
    if (viewer.columns > 0)
        if (const Font font = FontForColumns(edit, viewer.columns))
            Window_SendMessage(edit, WM_SETFONT, AsParam(font));
    Window_SetText(edit, viewer.text);
    Window_SetText(dialog, viewer.title);
    const bool asks = viewer.buttons == ViewerButtons::YesNo;
    // With Ok, asks is false, so IDOK compares equal and shows while the other two hide; with
    // YesNo it is the reverse.
    for (const int id : {IDOK, IDYES, IDNO})
        Window_Show(Dialog_Item(dialog, id), (id != IDOK) == asks ? SW_SHOW : SW_HIDE);
}

LResult ViewerProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        Window_SetLong(dialog, SLOT_USER, lParam);
        Open(dialog, *FromParam<const Viewer>(lParam));
    }
    if (message == WM_COMMAND && HiWord(wParam) == BN_CLICKED) {
        const bool asks =
            FromParam<const Viewer>(Window_GetLong(dialog, SLOT_USER))->buttons == ViewerButtons::YesNo;
        switch (LoWord(wParam)) {
            case IDOK:
            case IDYES:
            case IDNO: Dialog_End(dialog, LoWord(wParam)); return 0;
            case IDCANCEL:  // a question wants its answer
                // Cancelling a plain text counts as IDOK, so the caller sees no separate result
                // for it. A question gets past this line and stays open.
                if (!asks) Dialog_End(dialog, IDOK);
                return 0;
        }
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

}  // namespace

int TextView_Show(Window owner, std::u16string_view title, std::u16string_view text, int columns,
                  ViewerButtons buttons) {
    const Viewer viewer{title, text, columns, buttons};
    return VkwDlg_Box("VKWDlgTextViewer", owner, ViewerProc, AsParam(&viewer));
}

int TextView_ShowFile(Window owner, std::u16string_view title, const std::string& path, int columns,
                      ViewerButtons buttons) {
    const std::optional<std::string> bytes = File_ReadAll(path);
    // The converted text is a temporary that lives until the whole return expression is done, so
    // the view into it holds while the dialog is open.
    return bytes ? TextView_Show(owner, title, ToUtf16(*bytes), columns, buttons) : 0;
}
