/*
 * Prints through QPrinter, either on a system printer or into a PDF file. DC_Create finds the
 * printer, applies the mode and gives the device the size of the page. A job then goes through
 * DC_StartDoc, DC_StartPage and DC_EndPage for its pages, and DC_EndDoc or DC_AbortDoc. These
 * calls share the open flag and page count in Printer, and the device's target, which holds the
 * painter only while a document is open. A PDF grows under a temporary name and gets its real one
 * when it is complete.
 */
#include "platform/ui/printer.h"

#include <QFile>
#include <QLocale>
#include <QPageLayout>
#include <QPrinter>
#include <QPrinterInfo>
#include <algorithm>
#include <cmath>

#include "platform/base/files.h"
#include "platform/base/texts.h"
#include "platform/ui/application.h"
#include "platform/ui/common_dialogs.h"
#include "platform/ui/internal/device_handle.h"

namespace {

constexpr int kDotsPerInch = 600;  // a whole part of the 2400 units that views count in

struct Printer : PrintJob {
    QPrinter printer;
    bool pdf;
    QString file;     // where the document goes in the end
    QString partial;  // and while it is written
    bool open = false;
    // Pages started in the open document; Finish sets it back to 0.
    int pages = 0;

    explicit Printer(const QPrinterInfo& info, bool is_pdf)
        : printer(info, QPrinter::HighResolution), pdf(is_pdf) {
        if (pdf) printer.setOutputFormat(QPrinter::PdfFormat);
        printer.setResolution(kDotsPerInch);
        // Coordinates then start at the corner of the paper, not of the printable area; TakePage
        // makes up for it with the placement.
        printer.setFullPage(true);
    }
};

// Holds only for devices from DC_Create, which puts a Printer into print.
Printer& PrinterOf(Device device) { return static_cast<Printer&>(*device->print); }

// An invalid size means that none was asked for, and Apply then leaves the paper alone. Code 256
// takes its measures in tenths of a millimetre, so 2100 by 2970 is 210 by 297 mm; other codes are
// Windows paper numbers.
QPageSize PageSizeOf(const PrinterMode& mode) {
    if ((mode.fields & DM_PAPERSIZE) == 0 || mode.paper_size == 0) return {};
    if (mode.paper_size == 256)
        return QPageSize(QSizeF(mode.paper_width / 10.0, mode.paper_length / 10.0), QPageSize::Millimeter);
    return QPageSize(QPageSize::id(mode.paper_size));
}

// The device's size and corner follow the page.
void TakePage(Device device) {
    const PrinterPage page = DC_GetPage(device);
    device->pixels_per_inch_x = device->pixels_per_inch_y = PrinterOf(device).printer.resolution();
    device->size = {page.printable.width(), page.printable.height()};
    device->placement.dx = page.printable.left;
    device->placement.dy = page.printable.top;
}

// Only values whose bit is set in fields and that aren't 0 are applied; the others keep what the
// printer has.
void Apply(QPrinter& printer, const PrinterMode& mode) {
    const auto given = [&](int field, int value) { return (mode.fields & field) && value != 0; };
    if (const QPageSize size = PageSizeOf(mode); size.isValid()) printer.setPageSize(size);
    if (given(DM_ORIENTATION, mode.orientation))
        printer.setPageOrientation(mode.orientation == 2 ? QPageLayout::Landscape : QPageLayout::Portrait);
    if (given(DM_COLOR, mode.color))
        printer.setColorMode(mode.color == 1 ? QPrinter::GrayScale : QPrinter::Color);
    if (given(DM_DUPLEX, mode.duplex))
        printer.setDuplex(mode.duplex == 2   ? QPrinter::DuplexLongSide
                          : mode.duplex == 3 ? QPrinter::DuplexShortSide
                                             : QPrinter::DuplexNone);
    if (given(DM_DEFAULTSOURCE, mode.source))
        printer.setPaperSource(static_cast<QPrinter::PaperSource>(mode.source));
}

// Returns an empty path when no file is chosen, which DC_StartDoc turns into PrintUserAborted.
std::string AskForFile(const std::u16string& document) {
    FileDialog dialog;
    dialog.owner = Window_Active();
    dialog.filter = u"PDF|*.pdf|";
    dialog.path = ToUtf8(document) + ".pdf";
    // A slash in the document's name would be taken for a folder: "Report 1/2" becomes "Report
    // 1-2.pdf".
    std::replace(dialog.path.begin(), dialog.path.end(), '/', '-');
    dialog.flags = OFN_OVERWRITEPROMPT | OFN_PATHMUSTEXIST | OFN_HIDEREADONLY;
    dialog.default_extension = "pdf";
    return GetSaveFileName(dialog) == 1 ? dialog.path : std::string();
}

// Drops the painter but keeps the printer and its settings, so that another document can be
// started on the same device.
void Finish(Device device) {
    device->target.reset();
    Printer& job = PrinterOf(device);
    job.open = false;
    job.pages = 0;
}

}  // namespace

std::vector<std::string> Printer_List() {
    Ui_Initialize();
    std::vector<std::string> names;
    for (const QString& name : QPrinterInfo::availablePrinterNames()) names.push_back(name.toStdString());
    names.push_back(PdfPrinterName);
    const auto first = std::find(names.begin(), names.end(), Printer_Default().device);
    // Moves the default printer to the front and keeps the order of the others: A, B, C with C as
    // default becomes C, A, B.
    if (first != names.end()) std::rotate(names.begin(), first, first + 1);
    return names;
}

PrinterNames Printer_Default() {
    Ui_Initialize();
    const std::string name = QPrinterInfo::defaultPrinterName().toStdString();
    return {"", name.empty() ? PdfPrinterName : name, "", true};
}

bool Printer_Exists(const std::string& device) {
    return device == PdfPrinterName || !QPrinterInfo::printerInfo(QString::fromStdString(device)).isNull();
}

// A printer that reports no sizes, or isn't known to the system, gets all sizes that Qt knows.
// Sizes without a Windows number are left out, and the custom size 256 is added at the end.
std::vector<int> Printer_PaperSizes(const std::string& device) {
    QList<QPageSize> sizes = QPrinterInfo::printerInfo(QString::fromStdString(device)).supportedPageSizes();
    if (sizes.isEmpty())
        for (int id = 0; id <= QPageSize::LastPageSize; ++id)
            sizes << QPageSize(static_cast<QPageSize::PageSizeId>(id));
    std::vector<int> codes;
    for (const QPageSize& size : sizes)
        if (size.windowsId() > 0) codes.push_back(size.windowsId());
    std::sort(codes.begin(), codes.end());
    // Works only on the sorted list, since it drops equal neighbours.
    codes.erase(std::unique(codes.begin(), codes.end()), codes.end());
    codes.push_back(256);
    return codes;
}

std::u16string Printer_PaperName(int paper_size) {
    return QPageSize(QPageSize::id(paper_size)).name().toStdU16String();
}

// Turns a wish into a mode the printer can do: what it doesn't support falls back to a default
// instead of failing.
PrinterMode Printer_Validate(const std::string& device, const PrinterMode& wanted) {
    PrinterMode mode = wanted;
    const std::vector<int> papers = Printer_PaperSizes(device);
    if (std::find(papers.begin(), papers.end(), mode.paper_size) == papers.end()) mode.paper_size = 0;
    const QPrinterInfo info = QPrinterInfo::printerInfo(QString::fromStdString(device));
    const QPageSize size = info.defaultPageSize();
    // The printer's own default comes first; without one it is Letter (1) where US measures are in
    // use and A4 (9) elsewhere.
    if (mode.paper_size == 0)
        mode.paper_size = size.isValid() && size.windowsId() > 0                       ? size.windowsId()
                          : QLocale().measurementSystem() == QLocale::ImperialUSSystem ? 1
                                                                                       : 9;
    if (mode.orientation != 2) mode.orientation = 1;
    if (mode.color != 1) mode.color = 2;
    // Two-sided printing is checked for the side asked for: 3 needs the short side, other values
    // the long one. If that is missing, the mode becomes 1, one-sided.
    const QPrinter::DuplexMode both = mode.duplex == 3 ? QPrinter::DuplexShortSide : QPrinter::DuplexLongSide;
    if (mode.duplex < 2 || !info.supportedDuplexModes().contains(both)) mode.duplex = 1;
    mode.scale = 100;
    // Apply looks at these bits, so the values filled in above would have no effect without them.
    mode.fields |= DM_PAPERSIZE | DM_ORIENTATION | DM_COLOR | DM_DUPLEX;
    mode.fields &= ~DM_SCALE;
    return mode;
}

// The caller owns the device and gives it back with DC_Delete. Returns null when the system
// doesn't know the printer. With follow_default the default is looked up at this moment.
Device DC_Create(const PrinterNames& names, const PrinterMode& mode) {
    const std::string name = names.follow_default ? Printer_Default().device : names.device;
    const bool pdf = name == PdfPrinterName;
    const QPrinterInfo info = pdf ? QPrinterInfo() : QPrinterInfo::printerInfo(QString::fromStdString(name));
    if (!pdf && info.isNull()) return nullptr;
    auto device = std::make_unique<DeviceHandle>();
    device->technology = 2;
    device->print = std::make_unique<Printer>(info, pdf);
    Apply(PrinterOf(device.get()).printer, mode);
    // Must come after Apply, because paper and orientation decide the size.
    TakePage(device.get());
    return device.release();
}

void DC_Delete(Device device) {
    if (!device) return;
    // An open document has to end first: its painter draws on the printer that is deleted with the
    // device.
    if (PrinterOf(device).open) DC_AbortDoc(device);
    delete device;
}

void DC_Reset(Device device, const PrinterMode& mode) {
    Apply(PrinterOf(device).printer, mode);
    TakePage(device);
}

// Measures are in dots. The printable area lies within the paper's margins, which are rounded up
// so that it never reaches into them: 0.1251 inch at 600 dots is 75.06 and becomes 76.
PrinterPage DC_GetPage(Device device) {
    const QPrinter& printer = PrinterOf(device).printer;
    QPageLayout layout = printer.pageLayout();
    const int dots = printer.resolution();
    const QRect paper = layout.fullRectPixels(dots);
    layout.setUnits(QPageLayout::Inch);
    const QMarginsF rim = layout.minimumMargins();
    const auto pixels = [&](qreal inches) { return static_cast<int>(std::ceil(inches * dots)); };
    return {{paper.width(), paper.height()},
            {pixels(rim.left()), pixels(rim.top()), paper.width() - pixels(rim.right()),
             paper.height() - pixels(rim.bottom())}};
}

int DC_StartDoc(Device device, const std::u16string& name, const std::string& file) {
    Printer& job = PrinterOf(device);
    job.printer.setDocName(QString::fromStdU16String(name));
    if (job.pdf) {
        const std::string chosen = file.empty() ? AskForFile(name) : file;
        if (chosen.empty()) return PrintUserAborted;
        job.file = QString::fromStdString(chosen);
        // A file that already has the final name stays whole until the new one is complete.
        job.partial = job.file + ".part";
        job.printer.setOutputFileName(job.partial);
    }
    device->target = std::make_shared<SharedPainter>();
    device->target->vector = true;
    if (!device->target->painter.begin(&job.printer)) {
        // Takes the target away again, so that the device is as it was before the call.
        Finish(device);
        return PrintFailed;
    }
    job.open = true;
    return PrintDone;
}

int DC_StartPage(Device device) {
    Printer& job = PrinterOf(device);
    if (!job.open) return PrintFailed;
    // Starting the painter has already opened the first page, so three pages need newPage twice.
    if (job.pages++ > 0 && !job.printer.newPage()) return PrintFailed;
    device->target->current = nullptr;
    return PrintDone;
}

// Only reports the printer's state; the page itself ends with the next newPage or with the
// painter.
int DC_EndPage(Device device) {
    const QPrinter::PrinterState state = PrinterOf(device).printer.printerState();
    return state == QPrinter::Error ? PrintFailed : state == QPrinter::Aborted ? PrintAborted : PrintDone;
}

int DC_EndDoc(Device device) {
    Printer& job = PrinterOf(device);
    if (!job.open) return PrintFailed;
    // Writes the rest of the document, so it must happen before the file is checked below.
    device->target->painter.end();
    Finish(device);
    if (!job.pdf) return PrintDone;
    // Qt doesn't tell when the disk is full; a complete document has its end mark.
    QFile written(job.partial);
    // Only the last 16 bytes are read; a shorter file is read from its start.
    const bool complete = written.open(QIODevice::ReadOnly) &&
                          written.seek(std::max<qint64>(0, written.size() - 16)) &&
                          written.readAll().contains("%%EOF");
    // Closed before the rename, which some systems refuse for an open file.
    written.close();
    if (complete && File_Rename(job.partial.toStdString(), job.file.toStdString())) return PrintDone;
    written.remove();
    // Reached when the end mark is missing, which counts as a full disk, or when the complete file
    // couldn't be renamed. The partial file is removed in both cases.
    return complete ? PrintFailed : PrintDiskFull;
}

void DC_AbortDoc(Device device) {
    Printer& job = PrinterOf(device);
    if (!job.open) return;
    // Comes before the painter's end, which would otherwise complete the job.
    job.printer.abort();
    device->target->painter.end();
    Finish(device);
    if (job.pdf) QFile::remove(job.partial);
}
