#include "viewkit/printing/print_settings.h"

#include <algorithm>

#include "platform/base/errors/error.h"
#include "platform/base/resources/label_numbers.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"

namespace {

constexpr int kLetterPaper = 1, kLandscape = 2;
constexpr int kOverlapAcrossKey = 394, kOverlapDownKey = 395;  // of the settings

struct ModeKey {
    StyleKey key;
    PrinterField field;
    int PrinterMode::*value;
};
constexpr ModeKey kModeKeys[] = {
    {Opt::Orientation, DM_ORIENTATION, &PrinterMode::orientation},
    {Opt::PaperSize, DM_PAPERSIZE, &PrinterMode::paper_size},
    {Opt::PrintQuality, DM_PRINTQUALITY, &PrinterMode::quality},
    {Opt::PrintColor, DM_COLOR, &PrinterMode::color},
    {Opt::Duplex, DM_DUPLEX, &PrinterMode::duplex},
    {Opt::TrueType, DM_TTOPTION, &PrinterMode::tt_option},
    {Opt::PrintScale, DM_SCALE, &PrinterMode::scale},
    {Opt::PaperSource, DM_DEFAULTSOURCE, &PrinterMode::source},
};

// Rounds up by half of the last digit that users type. What no paper has comes from a damaged file.
int MarginOf(const FamilyFile& file, RecordNo style, StyleKey key) {
    const double inches = Style_GetFloat(file, style, key);
    return inches >= 0 && inches < 1000 ? static_cast<int>((inches + 0.005) * ViewInch) : 0;
}

// Margins keep clear of the rims that can't be printed, and leave an inch between them.
void FitMargins(int paper, int rim_before, int rim_after, int& before, int& after) {
    if (paper - before - after < ViewInch) before = after = (paper - ViewInch) / 2;
    before = std::max(before, rim_before);
    after = std::max(after, rim_after);
}

void MeasurePaper(Device printer, PageMetrics& page) {
    const PrinterPage dots = DC_GetPage(printer);
    const auto units = [&](int length, int capability) {
        return MulDiv(length, ViewInch, DC_Capabilities(printer, capability));
    };
    page.paper = {std::max(units(dots.paper.cx, LOGPIXELSX), ViewInch),
                  std::max(units(dots.paper.cy, LOGPIXELSY), ViewInch)};
    page.unprintable = {units(dots.printable.left, LOGPIXELSX), units(dots.printable.top, LOGPIXELSY),
                        units(dots.paper.cx - dots.printable.right, LOGPIXELSX),
                        units(dots.paper.cy - dots.printable.bottom, LOGPIXELSY)};
}

// How the pages of a chart meet: with a strip in common or, on endless paper, without a seam.
void JoinPages(const ViewState& view, const PrinterChoice& choice, PageMetrics& page) {
    const auto is_on = [&](StyleKey key) { return Style_GetValue(*view.owner->file, view.style, key) != 0; };
    if (is_on(Opt::ContinuousForms) && choice.names.device != PdfPrinterName) {
        const Edges& rim = page.unprintable;
        const bool landscape = choice.mode.orientation == kLandscape;
        page.join_across = landscape && rim.left == 0 && rim.right == 0;
        page.join_down = !landscape && !view.paged && rim.top == 0 && rim.bottom == 0;
    }
    if (!is_on(Opt::OverlapPages)) return;
    const auto overlap = [](int key, int printable) {
        return std::clamp(Ini_GetInt(Label(ProgramSection), Label(key), ViewInch / 4), 0,
                          std::max(printable / 2, 0));
    };
    if (!page.join_across) page.overlap.cx = overlap(kOverlapAcrossKey, page.printable.cx);
    if (!page.join_down && !view.paged) page.overlap.cy = overlap(kOverlapDownKey, page.printable.cy);
}

PageMetrics PageOf(const ViewState& view, const PrinterChoice& choice) {
    PageMetrics page;
    MeasurePaper(view.measuring.get(), page);
    const FamilyFile* file = view.owner->file.get();
    Edges& margins = page.margins;
    if (file)
        margins = {MarginOf(*file, view.style, Opt::MarginLeft), MarginOf(*file, view.style, Opt::MarginTop),
                   MarginOf(*file, view.style, Opt::MarginRight),
                   MarginOf(*file, view.style, Opt::MarginBottom)};
    FitMargins(page.paper.cx, page.unprintable.left, page.unprintable.right, margins.left, margins.right);
    FitMargins(page.paper.cy, page.unprintable.top, page.unprintable.bottom, margins.top, margins.bottom);
    page.printable = {page.paper.cx - margins.left - margins.right,
                      page.paper.cy - margins.top - margins.bottom};
    if (file) JoinPages(view, choice, page);
    return page;
}

}  // namespace

PrinterChoice Print_SettingsFromStyle(const ViewState& view) {
    PrinterChoice choice{Printer_Default(), {.fields = DM_PAPERSIZE, .paper_size = kLetterPaper}};
    if (const FamilyFile* file = view.owner->file.get()) {
        const auto name = [&](StyleKey key) { return ToUtf8(Style_GetString(*file, view.style, key)); };
        if (!Style_GetValue(*file, view.style, Opt::DefaultPrinter) && Printer_Exists(name(Opt::PrinterName)))
            choice.names = {name(Opt::PrinterDriver), name(Opt::PrinterName), name(Opt::PrinterPort)};
        for (const ModeKey& row : kModeKeys) {
            choice.mode.fields |= row.field;
            choice.mode.*row.value = static_cast<std::int16_t>(Style_GetValue(*file, view.style, row.key));
        }
        constexpr int own_size = 256;  // styles keep no measures for it
        if (choice.mode.paper_size == own_size) choice.mode.paper_size = 0;
    }
    choice.mode = Printer_Validate(choice.names.device, choice.mode);
    return choice;
}

void Print_SettingsToStyle(ViewState& view, const PrinterChoice& choice) {
    FamilyFile& file = *view.owner->file;
    for (const ModeKey& row : kModeKeys)
        if (choice.mode.fields & row.field)
            Style_SetValue(file, view.style, row.key, static_cast<std::uint32_t>(choice.mode.*row.value));
    Style_SetValue(file, view.style, Opt::DefaultPrinter, choice.names.follow_default);
    Style_SetString(file, view.style, Opt::PrinterDriver, ToUtf16(choice.names.driver));
    Style_SetString(file, view.style, Opt::PrinterName, ToUtf16(choice.names.device));
    Style_SetString(file, view.style, Opt::PrinterPort, ToUtf16(choice.names.port));
}

PrinterDevice Print_CreatePrinterDC(const PrinterChoice& choice) {
    PrinterDevice printer(DC_Create(choice.names, choice.mode));
    if (!printer) Error(ErrorNoPrinter);
    View_SetZoomMapping(printer.get(), ViewFullZoom);
    return printer;
}

void Print_SetupView(ViewState& view, bool begin_action) {
    FamilyFile* file = view.owner->file.get();
    if (file && begin_action) Undo_BeginAction(*file, 0);
    const PrinterChoice choice = Print_SettingsFromStyle(view);
    view.measuring = Print_CreatePrinterDC(choice);
    view.page_metrics = PageOf(view, choice);
    if (file)
        view.brightness = static_cast<std::int16_t>(Style_GetValue(*file, view.style, Opt::PrintBrightness));
    View_Rebuild(view);
}
