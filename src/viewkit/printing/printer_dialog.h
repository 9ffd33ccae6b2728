#pragma once
// Choosing a printer, how it prints, and which pages.

#include <string>

#include "platform/ui/printing/printer.h"
#include "platform/ui/windows/message.h"

enum : unsigned {
    PD_PAGENUMS = 2,       // only the pages from_page to to_page
    PD_COLLATE = 0x10,     // whole copies one after the other
    PD_PRINTSETUP = 0x40,  // the set-up dialog alone
};

// Both dialogs come from the caller's templates. Controls with these ids are served here, each only when it
// is there; all others are the caller's.
enum : int {
    SETUPDLG_PORTRAIT = 1056,
    SETUPDLG_LANDSCAPE = 1057,
    SETUPDLG_DEFAULT_PRINTER = 1058,
    SETUPDLG_THIS_PRINTER = 1059,  // radio buttons
    SETUPDLG_PRINTERS = 1136,
    SETUPDLG_PAPERS = 1137,   // lists that fold away
    PRINTDLG_PRINTER = 1088,  // text: where it is going to print
    PRINTDLG_ALL = 1056,
    PRINTDLG_PAGES = 1058,  // radio buttons
    PRINTDLG_FROM = 1152,
    PRINTDLG_TO = 1153,
    PRINTDLG_COPIES = 1154,   // text fields
    PRINTDLG_COLLATE = 1041,  // check box
    PRINTDLG_SETUP = 1024,    // button: the set-up dialog
};

struct PrintDialog {
    Window owner = nullptr;
    PrinterNames names;
    PrinterMode mode;
    unsigned flags = 0;
    int from_page = 1;
    int to_page = 1;
    int min_page = 0;
    int max_page = 0;  // 0: pages can't be chosen
    int copies = 1;
    LParam data = 0;  // the caller's own

    // A hook gets every message first: WM_INITDIALOG with lParam PrintDialog, when the controls above are
    // filled, and WM_COMMAND before OK is served. 0 leaves the message to the dialog.
    WindowProc print_hook = nullptr;
    WindowProc setup_hook = nullptr;
    std::string print_template;
    std::string setup_template;
};

// 1 with what the user chose, 0 when he cancelled: then only a set-up that he confirmed on the way has
// changed the record. -1 when there is no such template.
int PrintDlg(PrintDialog& dialog);
