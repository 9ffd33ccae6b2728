#pragma once
// Dialogs from the templates in resources/dialogs (their README tells the form).
//
// Buttons send WM_COMMAND for more than clicks: a procedure that ends the dialog looks at the notification,
// BN_CLICKED, or the dialog closes as soon as OK has the focus.
//
// A dialog's procedure gets every message first and hands on what it leaves alone to VkwDlg_DefWndProc.
// WM_INITDIALOG comes first; only WM_MEASUREITEM and WM_COMPAREITEM, from rows that the dialog draws itself,
// may come before.

#include <string_view>
#include <vector>

#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/drawing/font.h"
#include "platform/ui/windows/message.h"

enum : int { ID_HELP = 7500, ID_HELP_TOPIC = 7501 };  // beside IDOK, IDCANCEL, ... of msgbox.h
enum : unsigned {
    DM_GETDEFID = 1024 /* answers the default button's id */,
    DM_SETDEFID = 1025 /* wParam the button's id */
};

// Shows a modal dialog and answers what its procedure gave to Dialog_End, in 16 bits with sign; -1 when there
// is no such template. Owner and other windows take no input meanwhile. An error raised in it closes it and
// is raised here; so is ErrorCancelled when a termination signal closed it.
int VkwDlg_Box(std::string_view name, Window owner, WindowProc procedure, LParam data = 0);
// Makes a modeless dialog, or a page inside its owner when the template says "child"; hidden unless the
// template says "visible". None when it could not be made.
Window VkwDlg_Create(std::string_view name, Window owner, WindowProc procedure, LParam data = 0);
LResult VkwDlg_DefWndProc(Window dialog, unsigned message, WParam wParam, LParam lParam);
// Inside WM_INITDIALOG the dialog never shows. It lives until the handler that is running returns.
void Dialog_End(Window dialog, int result);

// Asks the main window for the help topic whose number the hidden static 7501 holds.
void DlgBoxPostHelpMsg(Window dialog);
// False where nobody would answer: the dialogs that are made from then on have their Help button greyed.
void Dialog_OfferHelp(bool offered);

// What the user is asked for when something doesn't work: program, file, desktop and printer.
void Dlg_SysInfo(Window owner, std::u16string_view title, const std::string& program,
                 const std::string& folder, const std::string& device, const std::string& driver,
                 const std::string& port);

Window Dialog_Item(Window dialog, int id);
void Dialog_SetItemText(Window dialog, int id, std::u16string_view text);
std::u16string Dialog_GetItemText(Window dialog, int id);
LResult Dialog_SendItem(Window dialog, int id, unsigned message, WParam wParam = 0, LParam lParam = 0);
void Dialog_Check(Window dialog, int id, int state);
int Dialog_IsChecked(Window dialog, int id);

void Dialog_Center(Window dialog);                   // over its owner
void Dialog_Stagger(Window dialog, int dx, int dy);  // from its owner's corner
// Dialog units to pixels. All dialogs have one font.
Rect Dialog_MapRect(const Rect& units);

// Where a dialog's controls stand as designed, for pages that grow with their window. The dialog itself is
// among them: its rectangle is the size of its client area.
using DlgItems = std::vector<std::pair<Window, Rect>>;
DlgItems DlgItems_Allocate(Window dialog);
bool DlgItems_FindRect(const DlgItems& items, Window window,
                       Rect& place);  // false for a window that was not there
int DlgItems_Coordinate(double scale, int length);
// A font for the page at that scale: like `like`, and no higher than the control allows.
Font DlgItems_CreateFont(const DlgItems& items, Window control, const LogFont& like, double scale);
