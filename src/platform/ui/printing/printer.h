#pragma once
// Printers. One that writes PDF files always exists, so there is always a default printer; the system's
// printers come beside it. Like them it has a rim that it doesn't print on.

#include <string>
#include <vector>

#include "platform/ui/drawing/device.h"

// Which printer. Family files store the names.
struct PrinterNames {
    std::string driver;
    std::string device;  // the printer's name
    std::string port;
    bool follow_default = false;
};

enum PrinterField {  // which fields of PrinterMode are meant
    DM_ORIENTATION = 1,
    DM_PAPERSIZE = 2,
    DM_SCALE = 0x10,
    DM_COPIES = 0x100,
    DM_DEFAULTSOURCE = 0x200,
    DM_PRINTQUALITY = 0x400,
    DM_COLOR = 0x800,
    DM_DUPLEX = 0x1000,
    DM_TTOPTION = 0x4000,
    DM_COLLATE = 0x8000,
};

// Family files store these numbers.
enum : int { DMORIENT_PORTRAIT = 1, DMORIENT_LANDSCAPE = 2 };
enum : int { DMPAPER_LETTER = 1, DMPAPER_A4 = 9 };
enum : int { DMCOLOR_MONOCHROME = 1, DMCOLOR_COLOR = 2 };
enum : int { DMDUP_SIMPLEX = 1, DMDUP_LONGEDGE = 2, DMDUP_SHORTEDGE = 3 };

// How it prints. 0 in a field that is meant leaves it to the printer.
struct PrinterMode {
    int fields = 0;
    int orientation = 0;
    int paper_size = 0;  // one of Printer_PaperSizes, or any Printer_PaperOfSize
    int scale = 0;       // percent
    int copies = 0;      // that the printer makes of each document; a file holds one
    int source = 0;      // 1 upper tray, 2 lower, 4 by hand, 7 automatic, ...
    int quality = 0;     // dots to the inch, or -1 draft to -4 high
    int color = 0;
    int duplex = 0;
    int tt_option = 0;
    int collate = 0;  // 1: whole copies one after the other
};

inline constexpr char PdfPrinterName[] = "PDF file";

std::vector<std::string> Printer_List();  // the default printer first
PrinterNames Printer_Default();
bool Printer_Exists(const std::string& device);
struct PaperSize {
    int code = 0;  // in PrinterMode::paper_size
    std::u16string name;
};
std::vector<PaperSize> Printer_PaperSizes(const std::string& device);
// A size that has no number, such as A0 or what a plotter cuts from its roll, in 1/10 mm: its code is its
// measures.
constexpr int Printer_PaperOfSize(int width, int length) { return width << 16 | length; }
// The printer's own mode with the fields of `wanted` that it can do.
PrinterMode Printer_Validate(const std::string& device, const PrinterMode& wanted);

// A device for measuring and printing; null when the printer doesn't exist. Delete it at the end.
Device DC_Create(const PrinterNames& names, const PrinterMode& mode);
void DC_Delete(Device device);
void DC_Reset(Device device, const PrinterMode& mode);  // takes effect on the next page

// The page in pixels of the device.
struct PrinterPage {
    Size paper;
    Rect printable;
};
PrinterPage DC_GetPage(Device device);

enum PrintResult {
    PrintDone = 1,
    PrintFailed = -1,
    PrintAborted = -2,
    PrintUserAborted = -3,
    PrintDiskFull = -4,
    PrintNoMemory = -5
};
// Pages lie between StartDoc and EndDoc, each between StartPage and EndPage. The device's place (0, 0) is the
// corner of the printable area. With a `file` every printer writes a PDF file in place of paper; without, the
// PDF printer asks the user for one, and a refusal is PrintUserAborted. The file takes its name when the
// document is complete. Below 0 = failed.
int DC_StartDoc(Device device, const std::u16string& name, const std::string& file = {});
int DC_StartPage(Device device);
int DC_EndPage(Device device);
int DC_EndDoc(Device device);
std::string DC_GetDocFile(Device device);  // where the document goes before its end, empty: on paper
void DC_AbortDoc(Device device);           // nothing reaches the printer, no file is left behind
