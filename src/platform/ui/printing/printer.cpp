// A document is recorded page by page and played on the printer when it is complete: Qt can't take back what
// it has begun, and would print the first pages of a document that the user stopped. A file can be
// thrown away, so there each page is played as soon as it ends.

#include "platform/ui/printing/printer.h"

#include <QFile>
#include <QFileInfo>
#include <QPageLayout>
#include <QPrinter>
#include <QPrinterInfo>
#include <algorithm>
#include <cmath>

#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/dialogs/common_dialogs.h"
#include "platform/ui/internal/device_handle.h"
#include "platform/ui/internal/pdf_paper.h"
#include "platform/ui/windows/application.h"

namespace {

constexpr int kDotsPerInch = 600;  // a whole part of the 2400 units that views count in
// Files get printed, too, and styles with margins of 0 count on a rim.
constexpr qreal kPdfRimInches = 0.25;

struct Tray {
    int source;
    QPrinter::PaperSource in_qt;
};
// A source that isn't listed, or 0 for none given, matches no line and leaves the printer's tray
// as it was.
constexpr Tray kTrays[] = {
    {1, QPrinter::Upper},        {2, QPrinter::Lower},          {3, QPrinter::Middle},
    {4, QPrinter::Manual},       {5, QPrinter::Envelope},       {6, QPrinter::EnvelopeManual},
    {7, QPrinter::Auto},         {8, QPrinter::Tractor},        {9, QPrinter::SmallFormat},
    {10, QPrinter::LargeFormat}, {11, QPrinter::LargeCapacity}, {14, QPrinter::Cassette},
    {15, QPrinter::FormSource},
};

// What is known of a document between DC_StartDoc and its end. The modes are a copy, so that a
// change for a later page doesn't reach the first one.
struct Document {
    std::u16string name;
    std::string file;                // empty: on paper
    std::vector<PrinterMode> modes;  // of its first page
    int pages = 0;

    QString Partial() const { return QString::fromStdString(file + ".part"); }  // while it is written
};

// Serves in two roles. The device that the program draws on has one for measuring pages and
// holding the open document; the player inside it has another, whose QPrinter or PdfPaper is
// really painted on and which never has a document open.
struct Printer : PrintJob {
    QPrinterInfo info;                  // null for the PDF printer
    std::vector<PrinterMode> modes;     // each changes the fields that it means
    std::unique_ptr<QPrinter> printer;  // of a file's pages only the measures
    std::unique_ptr<PdfPaper> pdf;      // of a player that writes a file
    std::optional<Document> open;
    std::unique_ptr<DeviceHandle> player;  // of the open document, once it has begun to play

    ~Printer() override { Drop(); }
    // Ends a document in whatever state it is, and does nothing if none is open. The painter has
    // to end before the player takes away the paper beneath it, and before the partial file is
    // removed.
    void Drop() {
        if (player) player->target->painter.end();
        player.reset();
        if (open && !open->file.empty()) QFile::remove(open->Partial());
        open.reset();
    }
};

// Only for devices made by DC_Create or BeginPlayer, whose print is a Printer; the cast doesn't
// check it.
Printer& PrinterOf(Device device) { return static_cast<Printer&>(*device->print); }

// The value when the mode means it, else 0.
int Given(const PrinterMode& mode, PrinterField field, int value) { return mode.fields & field ? value : 0; }

constexpr int kLargestNumber = 0xFFFF;  // codes beyond are measures

// A larger code holds the width in its upper 16 bits and the height in its lower ones, in tenths
// of a millimetre: 2100 and 2970 make 210 by 297. Without a given size the result is invalid, and
// Apply leaves the paper alone.
QPageSize PageSizeOf(const PrinterMode& mode) {
    const int size = Given(mode, DM_PAPERSIZE, mode.paper_size);
    if (size > kLargestNumber)
        return QPageSize(QSizeF((size >> 16) / 10.0, (size & 0xFFFF) / 10.0), QPageSize::Millimeter);
    return size ? QPageSize(QPageSize::id(size)) : QPageSize();
}

// The way back from PageSizeOf: the Windows number if the paper has one, else a code found by its
// measures in tenths of a millimetre.
int CodeOf(const QPageSize& paper) {
    if (paper.windowsId() > 0 && paper.id() != QPageSize::Custom) return paper.windowsId();
    const QSizeF size = paper.size(QPageSize::Millimeter) * 10;
    return Printer_PaperOfSize(static_cast<int>(std::lround(size.width())),
                               static_cast<int>(std::lround(size.height())));
}

QPrinter::DuplexMode DuplexOf(int duplex) {
    return duplex == DMDUP_LONGEDGE    ? QPrinter::DuplexLongSide
           : duplex == DMDUP_SHORTEDGE ? QPrinter::DuplexShortSide
                                       : QPrinter::DuplexNone;
}

// The device's size and corner follow the page.
void TakePage(Device device) {
    const PrinterPage page = DC_GetPage(device);
    device->pixels_per_inch_x = device->pixels_per_inch_y = PrinterOf(device).printer->resolution();
    device->size = {page.printable.width(), page.printable.height()};
    // Qt counts from the corner of the sheet, as MakePrinter asks for the full page; this is the
    // way from there to the printable area.
    device->placement.dx = page.printable.left;
    device->placement.dy = page.printable.top;
}

// Changes only what the mode means, so several modes can be applied one after another and the
// later one wins where both speak.
void Apply(QPrinter& printer, const PrinterMode& mode) {
    if (const QPageSize size = PageSizeOf(mode); size.isValid()) printer.setPageSize(size);
    if (const int orientation = Given(mode, DM_ORIENTATION, mode.orientation))
        printer.setPageOrientation(orientation == DMORIENT_LANDSCAPE ? QPageLayout::Landscape
                                                                     : QPageLayout::Portrait);
    // Qt keeps the colours with which a document has begun.
    if (const int color = Given(mode, DM_COLOR, mode.color);
        color && printer.printerState() != QPrinter::Active)
        printer.setColorMode(color == DMCOLOR_MONOCHROME ? QPrinter::GrayScale : QPrinter::Color);
    if (const int duplex = Given(mode, DM_DUPLEX, mode.duplex)) printer.setDuplex(DuplexOf(duplex));
    // Given yields 0 for a mode without a source, and no tray has that number.
    for (const Tray& tray : kTrays)
        if (tray.source == Given(mode, DM_DEFAULTSOURCE, mode.source)) printer.setPaperSource(tray.in_qt);
    if (const int copies = Given(mode, DM_COPIES, mode.copies); copies > 0) printer.setCopyCount(copies);
    if (mode.fields & DM_COLLATE) printer.setCollateCopies(mode.collate != 0);
}

std::unique_ptr<QPrinter> MakePrinter(const QPrinterInfo& info, const std::vector<PrinterMode>& modes,
                                      bool to_file) {
    auto printer = std::make_unique<QPrinter>(info, QPrinter::HighResolution);
    if (to_file) printer->setOutputFormat(QPrinter::PdfFormat);
    printer->setResolution(kDotsPerInch);
    printer->setFullPage(true);
    for (const PrinterMode& mode : modes) Apply(*printer, mode);
    return printer;
}

// The PDF printer has no default size, so the setting decides there: 0 or no entry means A4,
// anything else Letter.
int UsualPaper(const QPrinterInfo& info) {
    if (const QPageSize size = info.defaultPageSize(); size.isValid()) return CodeOf(size);
    return Profile_GetInt("intl", "iPaper", 0) ? DMPAPER_LETTER : DMPAPER_A4;
}

// The complete document is renamed, which would also replace a protected file, or the open family file.
bool MayWrite(const std::string& file) {
    const QFileInfo target(QString::fromStdString(file));
    // The folder counts as well as the file, since the partial file is created in it and renamed
    // there.
    return QFileInfo(target.path()).isWritable() &&
           (!target.exists() || (target.isWritable() && !File_InUse(file)));
}

// Beside the last one, under the document's name; never one that is taken.
std::string AskForFile(const std::u16string& document) {
    // Kept for as long as the program runs, and changed only when a dialog is accepted.
    static std::string folder = Desktop_DocumentsFolder();
    // Trimmed again after the cut, which may leave a space at the end.
    std::string name = QString::fromStdU16String(document).simplified().left(80).trimmed().toStdString();
    // A slash in the name would be read as a folder.
    std::ranges::replace(name, '/', '-');
    if (name.ends_with('.')) name.pop_back();  // of "Jr."
    FileDialog dialog;
    dialog.owner = Window_Active();
    dialog.filter = u"PDF|*.pdf|";
    dialog.path = File_FreeName(folder + name + ".pdf");
    dialog.flags = OFN_OVERWRITEPROMPT | OFN_PATHMUSTEXIST | OFN_HIDEREADONLY;
    dialog.default_extension = "pdf";
    // An empty result tells DC_StartDoc that the user cancelled.
    if (GetSaveFileName(dialog) != 1) return {};
    folder = File_Split(dialog.path).folder;
    return dialog.path;
}

// Makes a second printer from the modes of the first page. The device's own can't be used, as by
// now it may be set for a later page; the player gets such changes from the recorded DC_Reset
// calls, in their turn.
std::unique_ptr<DeviceHandle> BeginPlayer(const QPrinterInfo& info, const Document& document) {
    auto job = std::make_unique<Printer>();
    job->info = info;
    job->printer = MakePrinter(info, document.modes, !document.file.empty());
    QPrinter& printer = *job->printer;
    const QString name = QString::fromStdU16String(document.name);
    printer.setDocName(name);
    // Written under the partial name, so an existing file stays whole until the new one is
    // complete.
    if (!document.file.empty())
        job->pdf = std::make_unique<PdfPaper>(document.Partial(), name, printer.pageLayout(), kDotsPerInch,
                                              printer.colorMode() == QPrinter::GrayScale);

    const auto target = std::make_shared<SharedPainter>();
    target->vector = true;
    target->pdf = job->pdf.get();
    // Fails if the file or the printer can't be opened; DC_EndPage and DC_EndDoc then report it.
    if (!target->painter.begin(job->pdf ? static_cast<QPaintDevice*>(job->pdf.get()) : &printer))
        return nullptr;
    auto player = std::make_unique<DeviceHandle>();
    player->technology = TechnologyPrinter;
    // Only the ownership moves; the paper that the painter is using stays where it is.
    player->print = std::move(job);
    player->target = target;
    TakePage(player.get());
    return player;
}

// Plays what was recorded since the last time, and forgets it.
bool Play(Device device) {
    Printer& job = PrinterOf(device);
    // The first call begins the player. For paper that is not before DC_EndDoc, so a document
    // stopped earlier never reaches the printer.
    if (!job.player) job.player = BeginPlayer(job.info, *job.open);
    if (!job.player) return false;
    // The list is emptied before the calls run, so the next Play starts with what is recorded
    // after this one.
    for (const RecordedCall& call : std::exchange(*device->calls, {})) call(job.player.get());
    return true;
}

}  // namespace

std::vector<std::string> Printer_List() {
    Ui_Initialize();
    std::vector<std::string> names;
    for (const QString& name : QPrinterInfo::availablePrinterNames()) names.push_back(name.toStdString());
    names.push_back(PdfPrinterName);
    const auto first = std::find(names.begin(), names.end(), Printer_Default().device);
    // Brings the default to the front and leaves the others in order: A, B, C with C as default
    // becomes C, A, B.
    if (first != names.end()) std::rotate(names.begin(), first, first + 1);
    return names;
}

PrinterNames Printer_Default() {
    Ui_Initialize();
    const std::string name = QPrinterInfo::defaultPrinterName().toStdString();
    // Without a default printer the PDF printer takes its place, so there is always a name.
    return {"", name.empty() ? PdfPrinterName : name, "", true};
}

bool Printer_Exists(const std::string& device) {
    return device == PdfPrinterName || !QPrinterInfo::printerInfo(QString::fromStdString(device)).isNull();
}

std::vector<PaperSize> Printer_PaperSizes(const std::string& device) {
    QList<QPageSize> papers = QPrinterInfo::printerInfo(QString::fromStdString(device)).supportedPageSizes();
    // The PDF printer and unknown ones name no papers, so they get those of Qt that have a Windows
    // number, and the largest A sizes.
    if (papers.isEmpty()) {
        for (int id = 0; id <= QPageSize::LastPageSize; ++id)
            if (const QPageSize paper(static_cast<QPageSize::PageSizeId>(id));
                paper.windowsId() > 0 || id == QPageSize::A1 || id == QPageSize::A0)
                papers << paper;
        papers << QPageSize(QSizeF(1189, 1682), QPageSize::Millimeter, QStringLiteral("2A0"));
    }
    std::vector<PaperSize> sizes;
    for (const QPageSize& paper : papers) sizes.push_back({CodeOf(paper), paper.name().toStdU16String()});
    // Sorting brings equal codes together, as unique only compares neighbours; being stable, it
    // keeps the name that was listed first.
    std::ranges::stable_sort(sizes, {}, &PaperSize::code);
    const auto again = std::ranges::unique(sizes, {}, &PaperSize::code);
    sizes.erase(again.begin(), again.end());
    return sizes;
}

// Turns a mode that may be old, partial or from another printer into one that this printer can
// follow. What isn't given or isn't possible gets the printer's usual value or a plain one.
PrinterMode Printer_Validate(const std::string& device, const PrinterMode& wanted) {
    const QPrinterInfo info = QPrinterInfo::printerInfo(QString::fromStdString(device));
    const std::vector<PaperSize> papers = Printer_PaperSizes(device);
    PrinterMode mode = wanted;
    const int paper = Given(wanted, DM_PAPERSIZE, wanted.paper_size);
    constexpr int narrowest = 254;  // what is less comes from a damaged file
    // The shift comes before the comparison: each half must be at least 254, or 25.4 millimetres.
    // Paper given by such measures is accepted even if the printer doesn't list it.
    const bool is_measured = paper >> 16 >= narrowest && (paper & 0xFFFF) >= narrowest;
    if (!is_measured && std::ranges::find(papers, paper, &PaperSize::code) == papers.end())
        mode.paper_size = UsualPaper(info);
    if (Given(wanted, DM_ORIENTATION, wanted.orientation) != DMORIENT_LANDSCAPE)
        mode.orientation = DMORIENT_PORTRAIT;

    const int color = Given(wanted, DM_COLOR, wanted.color);
    const bool usually_grey = !info.isNull() && info.defaultColorMode() == QPrinter::GrayScale;
    // A given colour mode decides; only without one does the printer's own default count.
    mode.color = color == DMCOLOR_MONOCHROME || (!color && usually_grey) ? DMCOLOR_MONOCHROME : DMCOLOR_COLOR;

    const int duplex = Given(wanted, DM_DUPLEX, wanted.duplex);
    const QPrinter::DuplexMode sides = duplex ? DuplexOf(duplex) : info.defaultDuplexMode();
    mode.duplex = DMDUP_SIMPLEX;
    // Both sides are used only if the printer can do it that way; everything else, also a default
    // that names neither edge, stays single-sided.
    for (const int both : {DMDUP_LONGEDGE, DMDUP_SHORTEDGE})
        if (sides == DuplexOf(both) && info.supportedDuplexModes().contains(sides)) mode.duplex = both;

    // A file needs no second copy, so the PDF printer has always one.
    mode.copies = info.isNull() ? 1 : std::max(1, Given(wanted, DM_COPIES, wanted.copies));
    mode.scale = 100;
    // Marks the values as meant, since Given and with it Apply would otherwise pass over them.
    mode.fields |= DM_PAPERSIZE | DM_ORIENTATION | DM_COLOR | DM_DUPLEX;
    mode.fields &= ~DM_SCALE;
    return mode;
}

// Returns null if the printer is gone. A null info marks the PDF printer from here on. The caller
// owns the device and gives it back to DC_Delete.
Device DC_Create(const PrinterNames& names, const PrinterMode& mode) {
    Ui_Initialize();
    const std::string name = names.follow_default ? Printer_Default().device : names.device;
    const bool pdf = name == PdfPrinterName;
    const QPrinterInfo info = pdf ? QPrinterInfo() : QPrinterInfo::printerInfo(QString::fromStdString(name));
    if (!pdf && info.isNull()) return nullptr;
    auto device = std::make_unique<DeviceHandle>();
    auto job = std::make_unique<Printer>();
    job->info = info;
    job->modes = {mode};
    job->printer = MakePrinter(info, job->modes, pdf);
    device->technology = TechnologyPrinter;
    device->print = std::move(job);
    TakePage(device.get());
    return device.release();
}

// An open document is dropped with it, as the destructor of Printer does what an abort does.
void DC_Delete(Device device) { delete device; }

// Before the first page the change belongs to the start of the document; after that it is
// recorded, to take effect between the right pages. When it is played, the device is the player,
// which has no open document and so just applies the mode.
void DC_Reset(Device device, const PrinterMode& mode) {
    Printer& job = PrinterOf(device);
    job.modes.push_back(mode);
    if (job.open && job.open->pages > 0)
        Record(device, [=](Device d) { DC_Reset(d, mode); });
    else if (job.open)
        job.open->modes = job.modes;
    // The device's own printer changes at once in each case, because the program measures the next
    // page before anything is played.
    Apply(*job.printer, mode);
    TakePage(device);
}

PrinterPage DC_GetPage(Device device) {
    const QPrinter& printer = *PrinterOf(device).printer;
    QPageLayout layout = printer.pageLayout();
    const int dots = printer.resolution();
    const QRect paper = layout.fullRectPixels(dots);
    // The smallest margins come in the layout's unit, and the rim is reckoned in inches.
    layout.setUnits(QPageLayout::Inch);
    const QMarginsF rim =
        PrinterOf(device).info.isNull() ? QMarginsF() + kPdfRimInches : layout.minimumMargins();
    // Rounded up, so the printable area never reaches into the rim. At 600 dots per inch the PDF
    // rim is 150 pixels: a page 5100 wide is printable from 150 to 4950.
    const auto pixels = [&](qreal inches) { return static_cast<int>(std::ceil(inches * dots)); };
    return {{paper.width(), paper.height()},
            {pixels(rim.left()), pixels(rim.top()), paper.width() - pixels(rim.right()),
             paper.height() - pixels(rim.bottom())}};
}

// One document at a time. The user is asked only when the PDF printer gets no file name; nothing
// is opened or changed until the name has been accepted.
int DC_StartDoc(Device device, const std::u16string& name, const std::string& file) {
    Printer& job = PrinterOf(device);
    if (job.open) return PrintFailed;
    const bool asks = file.empty() && job.info.isNull();
    const Document document{name, asks ? AskForFile(name) : file, job.modes};
    if (asks && document.file.empty()) return PrintUserAborted;
    if (!document.file.empty() && !MayWrite(document.file)) return PrintFailed;
    job.open = document;
    // From here on there is a list to record in; Play empties it and DC_AbortDoc takes it away.
    device->calls = std::make_unique<std::vector<RecordedCall>>();
    device->recorded.reset();
    return PrintDone;
}

int DC_StartPage(Device device) {
    Printer& job = PrinterOf(device);
    if (!job.open) return PrintFailed;
    // The player's painter begins with a page already there, so only the second and later ones ask
    // for a new one.
    if (job.open->pages++ > 0)
        Record(device, [](Device d) {
            // This is the player's job, not the one above, and its printer already has the layout
            // of a DC_Reset recorded before this page.
            const Printer& job = PrinterOf(d);
            job.pdf ? job.pdf->NewPage(job.printer->pageLayout()) : void(job.printer->newPage());
            d->target->current = nullptr;
        });
    return PrintDone;
}

int DC_EndPage(Device device) {
    const Printer& job = PrinterOf(device);
    // Pages for paper just stay recorded. Those for a file are played now, so a failure to begin
    // it shows at the first page.
    return job.open && (job.open->file.empty() || Play(device)) ? PrintDone : PrintFailed;
}

int DC_EndDoc(Device device) {
    Printer& job = PrinterOf(device);
    if (!job.open) return PrintFailed;
    const Document& document = *job.open;
    const bool played = Play(device), to_file = !document.file.empty();
    // Ending the painter writes the rest of the file, and its result says whether that worked. The
    // player is looked at only if Play has made one.
    const bool complete = played && job.player->target->painter.end() &&
                          PrinterOf(job.player.get()).printer->printerState() != QPrinter::Error;
    // Gives up the file before it is renamed.
    job.player.reset();
    // A file that could be begun but not completed is reported as a full disk; on paper, or if
    // nothing could be played, it is a plain failure.
    int result = complete ? PrintDone : played && to_file ? PrintDiskFull : PrintFailed;
    if (complete && to_file && !File_Rename(document.Partial().toStdString(), document.file))
        result = PrintFailed;
    // Clears up after success, too: the partial file then has its final name, so there is none
    // left to remove. The reference to the document ends here.
    DC_AbortDoc(device);
    return result;
}

std::string DC_GetDocFile(Device device) {
    const Printer& job = PrinterOf(device);
    return job.open ? job.open->file : std::string();
}

// Throws away what hasn't been played and ends the recording. Without an open document there is
// nothing to drop.
void DC_AbortDoc(Device device) {
    PrinterOf(device).Drop();
    device->calls.reset();
}
