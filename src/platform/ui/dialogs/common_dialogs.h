#pragma once
// The desktop's dialogs for opening and saving a file and for choosing a colour.

#include <string>
#include <string_view>

#include "platform/ui/drawing/color.h"
#include "platform/ui/windows/message.h"

enum : unsigned {
    OFN_OVERWRITEPROMPT = 2,  // asks before an existing file is chosen for saving
    OFN_HIDEREADONLY = 4,
    OFN_SHOWHELP = 0x10,
    OFN_ENABLEHOOK = 0x20,
    OFN_ENABLETEMPLATE = 0x40,
    OFN_NOVALIDATE = 0x100,
    OFN_PATHMUSTEXIST = 0x800,
    OFN_FILEMUSTEXIST = 0x1000,
    OFN_NOREADONLYRETURN = 0x8000,
    OFN_EXPLORER = 0x80000,
};

// Controls of the dialog, children of the hook's parent. They take and give text, can be hidden and disabled,
// and the types answer CB_GETCURSEL and CB_SETCURSEL.
enum : int {
    FILEDLG_OK = 1,
    FILEDLG_CANCEL = 2,
    FILEDLG_NAME = 1152,
    FILEDLG_TYPES = 1136,
    FILEDLG_TYPES_LABEL = 1089,
    FILEDLG_PLACE = 1119,  // a text in the template: the dialog's own part lies there. Without it, above all
};

struct FileDialog {
    Window owner = nullptr;
    // Pairs of a description and its patterns ("Pictures|*.png;*.jpg|"). The last character is the separator.
    std::u16string filter;
    int filter_index = 1;  // from 1; the one chosen comes back here
    std::string path;      // a name to begin with; the chosen file comes back here
    std::string folder;
    std::u16string title;
    unsigned flags = 0;
    std::string default_extension;  // added to a name without one; the hook may change it
    LParam data = 0;                // the caller's own

    // With a template ("child" in its first line) its controls stand above and below the dialog's own, and
    // the hook is the procedure of the page that holds them. It gets their commands and, also without one:
    //   WM_INITDIALOG                               lParam FileDialog
    //   WM_COMMAND FILEDLG_TYPES, CBN_SELCHANGE     another file type
    //   WM_COMMAND FILEDLG_NAME, EN_CHANGE          another name, typed or picked
    //   FILEDLG_ACCEPT                              lParam FileDialog with its path: 1 refuses it and the
    //   dialog stays
    // Post the parent a WM_COMMAND FILEDLG_OK or FILEDLG_CANCEL to end the dialog as its buttons do, and a
    // WM_NEXTDLGCTL to move the focus.
    WindowProc hook = nullptr;
    std::string template_name;
};
inline constexpr unsigned FILEDLG_ACCEPT = 0xC001;

// 1 with path and filter_index, or 0 and the record as it was. The program's modeless dialogs take no input
// meanwhile.
int GetOpenFileName(FileDialog& dialog);
int GetSaveFileName(FileDialog& dialog);
// For a hook, with its parent: the file that is named right now, with its folder.
std::string FileDialog_GetPath(Window dialog);
// Why the last one answered 0: 0 the user cancelled, else the dialog could not be shown.
int CommDlgExtendedError();

// The chosen colour, or `color` when the user cancelled.
ColorRef ChooseColor(Window owner, ColorRef color);
