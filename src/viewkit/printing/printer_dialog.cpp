/*
 * Shows the print dialog and the printer set-up dialog, and carries their answers between controls
 * and a PrintDialog record. PrintDlg calls Show, which links a Run from its own stack frame into
 * the chain at `innermost` and gives both kinds of dialog the same Procedure. Procedure looks up
 * the Run of its window, fills the controls on WM_INITDIALOG and reads them back on OK. The set-up
 * button calls Show again with the same record, which nests a second Run.
 */
#include "viewkit/printing/printer_dialog.h"

#include <algorithm>
#include <charconv>

#include "platform/base/resources/texts.h"
#include "platform/base/text/locale.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "platform/ui/windows/input.h"
#include "texts/viewkit.h"

namespace {

constexpr int MostCopies = 999;

// One dialog that is open; a set-up lies inside a print dialog.
struct Run {
    PrintDialog& record;
    bool setup;
    Window dialog = nullptr;
    Run* outer;
};
Run* innermost = nullptr;

Run* RunOf(Window dialog) {
    // A Run without a window belongs to a dialog still being made and takes the messages until
    // WM_INITDIALOG stores its handle. Otherwise the walk goes outwards to the matching handle, or
    // ends with null.
    Run* run = innermost;
    while (run && run->dialog && run->dialog != dialog) run = run->outer;
    return run;
}

std::string PrinterOf(const PrinterNames& names) {
    return names.follow_default || !Printer_Exists(names.device) ? Printer_Default().device : names.device;
}

// ---- set-up ----

void FillPapers(Window dialog, const std::string& printer, int chosen) {
    const Window papers = Dialog_Item(dialog, SETUPDLG_PAPERS);
    Combo_Clear(papers);
    for (const PaperSize& size : Printer_PaperSizes(printer)) Combo_Add(papers, size.name, size.code);
    // The row is found by the paper's code. If the printer hasn't that code, no row is selected
    // here; TakeSetup keeps the old size when it finds no selection.
    for (int row = 0; row < Combo_Count(papers); ++row)
        if (Combo_GetData(papers, row) == chosen) Combo_SetSel(papers, row);
}

void ShowSetup(Window dialog, const PrintDialog& record) {
    const std::string printer = PrinterOf(record.names);
    // A validated copy: showing the dialog doesn't change the record, so cancelling has nothing to
    // restore.
    const PrinterMode mode = Printer_Validate(printer, record.mode);
    const Window printers = Dialog_Item(dialog, SETUPDLG_PRINTERS);
    for (const std::string& name : Printer_List()) Combo_Add(printers, ToUtf16(name));
    Combo_SetSel(printers, Combo_FindExact(printers, ToUtf16(printer)));
    Dialog_Check(dialog, record.names.follow_default ? SETUPDLG_DEFAULT_PRINTER : SETUPDLG_THIS_PRINTER, 1);
    Dialog_Check(dialog, mode.orientation == DMORIENT_LANDSCAPE ? SETUPDLG_LANDSCAPE : SETUPDLG_PORTRAIT, 1);
    FillPapers(dialog, printer, mode.paper_size);
}

bool TakeSetup(Window dialog, PrintDialog& record) {
    const auto chosen = [&](int id) {
        const Window list = Dialog_Item(dialog, id);
        return std::pair(list, Combo_GetSel(list));
    };
    record.names.follow_default = Dialog_IsChecked(dialog, SETUPDLG_DEFAULT_PRINTER) != 0;
    // The default's name is stored as well, because Printer_Validate below checks the mode against
    // this device.
    if (record.names.follow_default)
        record.names.device = Printer_Default().device;
    else if (const auto [list, row] = chosen(SETUPDLG_PRINTERS); row >= 0)
        record.names.device = ToUtf8(Combo_GetText(list, row));
    // Without this button in the template the orientation stays as it was; so does the paper when
    // no row is selected.
    if (Dialog_Item(dialog, SETUPDLG_LANDSCAPE))
        record.mode.orientation =
            Dialog_IsChecked(dialog, SETUPDLG_LANDSCAPE) ? DMORIENT_LANDSCAPE : DMORIENT_PORTRAIT;
    if (const auto [list, row] = chosen(SETUPDLG_PAPERS); row >= 0)
        record.mode.paper_size = static_cast<int>(Combo_GetData(list, row));
    // These bits say which members of the mode count, so they are set before it is validated.
    record.mode.fields |= DM_ORIENTATION | DM_PAPERSIZE;
    record.mode = Printer_Validate(record.names.device, record.mode);
    return true;
}

// Clicking the default button moves the list to the default printer; choosing from the list while
// that button is checked moves the check to the other one. Both then refill the papers, and other
// notifications end at the return.
void SetupCommand(Window dialog, int id, int notification) {
    const Window printers = Dialog_Item(dialog, SETUPDLG_PRINTERS);
    if (id == SETUPDLG_DEFAULT_PRINTER && notification == BN_CLICKED)
        Combo_SetSel(printers, Combo_FindExact(printers, ToUtf16(Printer_Default().device)));
    else if (id != SETUPDLG_PRINTERS || notification != CBN_SELCHANGE)
        return;
    else if (Dialog_IsChecked(dialog, SETUPDLG_DEFAULT_PRINTER))
        Dialog_Check(dialog, SETUPDLG_DEFAULT_PRINTER, 0), Dialog_Check(dialog, SETUPDLG_THIS_PRINTER, 1);
    const Window papers = Dialog_Item(dialog, SETUPDLG_PAPERS);
    // The chosen code is read before FillPapers clears the list: if it was 9, then 9 is selected
    // again where the new printer has it.
    FillPapers(dialog, ToUtf8(Window_GetText(printers)),
               static_cast<int>(Combo_GetData(papers, Combo_GetSel(papers))));
}

// ---- print ----

void ShowPrint(Window dialog, const PrintDialog& record) {
    const auto number = [&](int id, int value) {
        Dialog_SetItemText(dialog, id, ToUtf16(std::to_string(value)));
    };
    Dialog_SetItemText(dialog, PRINTDLG_PRINTER, ToUtf16(PrinterOf(record.names)));
    Dialog_Check(dialog, record.flags & PD_PAGENUMS ? PRINTDLG_PAGES : PRINTDLG_ALL, 1);
    for (const int id : {PRINTDLG_PAGES, PRINTDLG_FROM, PRINTDLG_TO})
        Window_Enable(Dialog_Item(dialog, id), record.max_page > 0);
    if (record.max_page > 0) number(PRINTDLG_FROM, record.from_page), number(PRINTDLG_TO, record.to_page);
    number(PRINTDLG_COPIES, record.copies);
    Dialog_Check(dialog, PRINTDLG_COLLATE, record.flags & PD_COLLATE ? 1 : 0);
}

// Writes `value` only on success. A field that the template lacks counts as success and keeps the
// value; a wrong entry tells the user the range and returns false, which keeps the dialog open.
bool TakeNumber(Window dialog, int id, int least, int most, int& value) {
    const Window field = Dialog_Item(dialog, id);
    if (!field) return true;
    const std::string text = ToUtf8(String_Trim(Window_GetText(field)));
    int number = 0;
    const auto [end, fault] = std::from_chars(text.data(), text.data() + text.size(), number);
    // The whole text must be used up: "3-5" yields 3 but stops at the dash, so it is refused.
    // Empty text and numbers too big for an int arrive as a fault.
    if (fault != std::errc() || end != text.data() + text.size() || number < least || number > most) {
        MsgBox_StringId(dialog, Text::WrongNumber, MB_OK | MB_ICONEXCLAMATION, {},
                        {static_cast<long long>(least), static_cast<long long>(most)});
        Window_SendMessage(dialog, WM_NEXTDLGCTL, reinterpret_cast<WParam>(field), 1);
        return false;
    }
    value = number;
    return true;
}

bool TakePrint(Window dialog, PrintDialog& record) {
    // Gathered in locals first, so that one refused number leaves the whole record untouched.
    int from = record.from_page, to = record.to_page, copies = record.copies;
    const bool pages = Dialog_IsChecked(dialog, PRINTDLG_PAGES) != 0;
    // The second field starts from the number just read: with pages 1 to 20 and 7 in the first, it
    // accepts 7 to 20.
    if (pages && !(TakeNumber(dialog, PRINTDLG_FROM, record.min_page, record.max_page, from) &&
                   TakeNumber(dialog, PRINTDLG_TO, from, record.max_page, to)))
        return false;
    if (!TakeNumber(dialog, PRINTDLG_COPIES, 1, MostCopies, copies)) return false;
    record.from_page = from, record.to_page = to, record.copies = copies;
    record.flags &= ~(PD_PAGENUMS | PD_COLLATE);
    if (pages) record.flags |= PD_PAGENUMS;
    if (Dialog_IsChecked(dialog, PRINTDLG_COLLATE)) record.flags |= PD_COLLATE;
    return true;
}

int Show(PrintDialog& record, Window owner, bool setup);

// The set-up writes to the same record, so just the printer's name is shown anew. EN_CHANGE also
// comes when the program fills a field, as ShowPrint does; the focus test tells typing from that.
void PrintCommand(Window dialog, PrintDialog& record, int id, int notification) {
    if (id == PRINTDLG_SETUP && notification == BN_CLICKED) {
        if (Show(record, dialog, true) == IDOK)
            Dialog_SetItemText(dialog, PRINTDLG_PRINTER, ToUtf16(PrinterOf(record.names)));
    } else if ((id == PRINTDLG_FROM || id == PRINTDLG_TO) && notification == EN_CHANGE &&
               Focus_Get() == Dialog_Item(dialog, id)) {
        Dialog_Check(dialog, PRINTDLG_ALL, 0);  // who types page numbers wants those pages
        Dialog_Check(dialog, PRINTDLG_PAGES, 1);
    }
}

// ---- both ----

LResult Procedure(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    Run* run = RunOf(dialog);
    if (!run) return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
    PrintDialog& record = run->record;
    const WindowProc hook = run->setup ? record.setup_hook : record.print_hook;
    if (message == WM_INITDIALOG) {
        // Stored first, so that RunOf can tell this dialog from one opened above it.
        run->dialog = dialog;
        run->setup ? ShowSetup(dialog, record) : ShowPrint(dialog, record);
        return hook ? hook(dialog, message, wParam, lParam) : 1;
    }
    // A hook that answers non-zero to OK stops it before the record is read from the controls.
    if (const LResult taken = hook ? hook(dialog, message, wParam, lParam) : 0) return taken;
    if (message != WM_COMMAND) return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
    const int id = LoWord(wParam), notification = HiWord(wParam);
    if (id == IDOK && notification == BN_CLICKED) {
        if (run->setup ? TakeSetup(dialog, record) : TakePrint(dialog, record)) Dialog_End(dialog, IDOK);
    } else if (id == IDCANCEL && notification == BN_CLICKED) {
        Dialog_End(dialog, IDCANCEL);
    } else if (run->setup) {
        SetupCommand(dialog, id, notification);
    } else {
        PrintCommand(dialog, record, id, notification);
    }
    return 0;
}

int Show(PrintDialog& record, Window owner, bool setup) {
    Run run{record, setup, nullptr, innermost};
    innermost = &run;
    // Unlinks the Run on return and on an exception alike; otherwise the chain would point into a
    // stack frame that is gone.
    struct End {
        ~End() { innermost = innermost->outer; }
    } end;
    return VkwDlg_Box(setup ? record.setup_template : record.print_template, owner, Procedure,
                      AsParam(&record));
}

}  // namespace

int PrintDlg(PrintDialog& dialog) {
    const int answer = Show(dialog, dialog.owner, dialog.flags & PD_PRINTSETUP);
    return answer == IDOK ? 1 : answer < 0 ? -1 : 0;
}
