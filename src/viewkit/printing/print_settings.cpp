/*
 * Turns the printer, paper and margins kept in a view's style into a validated printer mode and
 * into page_metrics, and writes changes back. Reading goes from the style through
 * Print_SettingsFromStyle to a device, whose real paper and rims MeasurePage uses to fit the
 * margins, joins and overlaps. Print_ChangeSettings goes that way twice and stores in between what
 * the printer could grant. page_metrics and view.measuring are derived from the style, so they are
 * out of date after a change until MeasurePage has run again. Without a file, reading falls back
 * on defaults; storing needs a file.
 */
#include "viewkit/printing/print_settings.h"

#include <algorithm>

#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "texts/labels.h"
#include "texts/viewkit.h"
#include "viewkit/printing/label_stocks.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"

namespace {

// Ties a style key to the mode's member and to the bit that marks the member as set. Reading and
// storing both walk this table, so a row added here works in both directions.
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

// One margin in its three forms: the key in the style, the inches that the user sees and the units
// of page_metrics.
struct MarginKey {
    StyleKey key;
    float PageSettings::*inches;
    int Edges::*units;
};
constexpr MarginKey kMarginKeys[] = {
    {Opt::MarginLeft, &PageSettings::left, &Edges::left},
    {Opt::MarginTop, &PageSettings::top, &Edges::top},
    {Opt::MarginRight, &PageSettings::right, &Edges::right},
    {Opt::MarginBottom, &PageSettings::bottom, &Edges::bottom},
};

// Rounds up by half of the last digit that users type. What no paper has comes from a damaged file.
int MarginOf(const FamilyFile& file, RecordNo style, StyleKey key) {
    const double inches = Style_GetFloat(file, style, key);
    // The upper limit also keeps the product within an int, and a value that isn't a number fails
    // the comparison and gives 0. 0.5 becomes 0.505 inches before the cut to whole units.
    return inches >= 0 && inches < 1000 ? static_cast<int>((inches + 0.005) * ViewInch) : 0;
}

// What had to be done to the margins that were asked for, as the user is told it.
enum MarginChange {
    // Must stay 0: callers test a change as true or false.
    MarginsKept = 0,
    MarginsRaised = Text::MarginsRaised,
    MarginsNarrowed = Text::MarginsNarrowed
};

// Margins keep clear of the rims that can't be printed, and leave an inch between them.
MarginChange FitMargins(int paper, int rim_before, int rim_after, int& before, int& after) {
    // Judged before the margins are altered below.
    const bool raised = before < rim_before || after < rim_after;
    const bool narrowed = paper - std::max(before, rim_before) - std::max(after, rim_after) < ViewInch;
    // On paper 8 inches wide, margins of 4 and 3.5 leave only half an inch, so both become 3.5.
    // The rims are applied afterwards and win. The paper must be at least an inch, which
    // MeasurePage sees to, or this would be negative.
    if (narrowed) before = after = (paper - ViewInch) / 2;
    before = std::max(before, rim_before);
    after = std::max(after, rim_after);
    return raised ? MarginsRaised : narrowed ? MarginsNarrowed : MarginsKept;
}

int ToUnits(Device printer, int dots, int capability) {
    // MulDiv rounds to the nearest unit and doesn't overflow in between. At 300 dots to the inch,
    // 150 dots are half of ViewInch.
    return MulDiv(dots, ViewInch, DC_Capabilities(printer, capability));
}

// The whole paper with its rims, as the printer reports it, without the lower limit that
// MeasurePage applies.
Size PaperOf(Device printer) {
    const Size dots = DC_GetPage(printer).paper;
    return {ToUnits(printer, dots.cx, LOGPIXELSX), ToUnits(printer, dots.cy, LOGPIXELSY)};
}

// How the pages of a chart meet: with a strip in common or, on endless paper, without a seam.
void JoinPages(const ViewState& view, const PrinterChoice& choice, PageMetrics& page) {
    const auto is_on = [&](StyleKey key) { return view.Setting(key) != 0; };
    if (view.printing.may_join && is_on(Opt::ContinuousForms) && choice.names.device != PdfPrinterName) {
        const Edges& rim = page.unprintable;
        const bool landscape = choice.mode.orientation == DMORIENT_LANDSCAPE;
        // Only one direction can be joined, depending on the orientation. A rim in that direction
        // would leave a gap at each seam, so both of its rims must be 0.
        page.join_across = landscape && !view.printing.one_page_wide && rim.left == 0 && rim.right == 0;
        page.join_down = !landscape && !view.paged && rim.top == 0 && rim.bottom == 0;
    }
    // The overlaps then stay 0, as MeasurePage has cleared them.
    if (!is_on(Opt::OverlapPages)) return;
    const auto overlap = [](int key, int printable) {
        // At most half of the printable size, so that each page still advances by at least the
        // other half. The inner max keeps the upper bound from falling below 0, which clamp
        // doesn't allow.
        return std::clamp(Ini_GetInt(Label(Name::ProgramSection), Label(key), ViewInch / 4), 0,
                          std::max(printable / 2, 0));
    };
    if (!page.join_across && !view.printing.one_page_wide)
        page.overlap.cx = overlap(Name::OverlapAcrossKey, page.printable.cx);
    if (!page.join_down && !view.paged) page.overlap.cy = overlap(Name::OverlapDownKey, page.printable.cy);
}

// Labels lie where their stock has them, so their margins are the rims.
MarginChange MeasurePage(ViewState& view) {
    const PrinterChoice choice = Print_SettingsFromStyle(view);
    // Made before anything is measured: paper and rims are read from this device.
    view.measuring = Print_CreatePrinterDC(choice);
    const FamilyFile* file = view.owner->file.get();
    const bool labels = view.type == LabelsView;
    // Also clears the joins and overlaps of the last measurement, which JoinPages sets only where
    // they apply.
    PageMetrics& page = view.page_metrics = {};
    const Size paper = PaperOf(view.measuring.get());
    page.paper = {std::max(paper.cx, ViewInch), std::max(paper.cy, ViewInch)};
    if (!labels || !Ini_GetBool(Label(Name::ProgramSection), "LabelsNoMargins", false))
        page.unprintable = Print_GetRim(view.measuring.get());
    Edges& margins = page.margins;
    if (labels) margins = page.unprintable;
    // Without a file the margins are still 0 here, and FitMargins raises them to the rims.
    if (file && !labels)
        for (const MarginKey& row : kMarginKeys) margins.*row.units = MarginOf(*file, view.style, row.key);
    const Edges& rim = page.unprintable;
    const MarginChange across = FitMargins(page.paper.cx, rim.left, rim.right, margins.left, margins.right),
                       down = FitMargins(page.paper.cy, rim.top, rim.bottom, margins.top, margins.bottom);
    // Taken from the fitted margins, and needed by JoinPages to limit the overlap.
    page.printable = {page.paper.cx - margins.left - margins.right,
                      page.paper.cy - margins.top - margins.bottom};
    if (file && !labels) JoinPages(view, choice, page);
    if (file)
        view.brightness = static_cast<std::int16_t>(Style_GetValue(*file, view.style, Opt::PrintBrightness));
    // One message stands for both directions, and raised goes before narrowed: narrowed across and
    // raised down gives raised. If only one direction changed, that one is returned.
    return down == MarginsRaised || !across ? down : across;
}

// The stock's page, whichever way the paper lies.
bool HoldsLabels(const PageMetrics& page, const LabelStock& thousandths) {
    constexpr int rounding = ViewInch / 50;
    const Size stock = LabelStock_ToUnits(thousandths).page;
    // Short side is compared with short side, so a stock of 8.5 by 11 inches also fits paper that
    // lies as 11 by 8.5. A fiftieth of an inch may be missing.
    const auto [narrow, wide] = std::minmax(page.paper.cx, page.paper.cy);
    return narrow + rounding >= std::min(stock.cx, stock.cy) &&
           wide + rounding >= std::max(stock.cx, stock.cy) &&
           !(thousandths.IsContinuous() && (page.margins.top > 0 || page.margins.bottom > 0));
}

void StorePageSettings(ViewState& view, const PageSettings& settings) {
    FamilyFile& file = *view.owner->file;
    Style_SetValue(file, view.style, Opt::PrintBrightness, static_cast<std::uint32_t>(settings.brightness));
    // For labels the margins, overlap and joining in the style stay untouched, as they come from
    // the stock and the rims.
    if (view.type == LabelsView)
        return Style_SetValue(file, view.style, Opt::LabelStock, settings.label_stock);
    for (const MarginKey& row : kMarginKeys) Style_SetFloat(file, view.style, row.key, settings.*row.inches);
    Style_SetValue(file, view.style, Opt::OverlapPages, settings.overlap);
    Style_SetValue(file, view.style, Opt::ContinuousForms, settings.continuous);
}

}  // namespace

PrinterChoice Print_SettingsFromStyle(const ViewState& view) {
    // Letter is the paper only for a view without a file; otherwise the style's paper or the 0
    // below replaces it.
    PrinterChoice choice{Printer_Default(), {.fields = DM_PAPERSIZE, .paper_size = DMPAPER_LETTER}};
    if (const FamilyFile* file = view.owner->file.get()) {
        const auto name = [&](StyleKey key) { return ToUtf8(Style_GetString(*file, view.style, key)); };
        const std::string made_for = name(Opt::PrinterName);
        // A printer that is no longer installed falls back on the default one, as if the style
        // followed it.
        if (!Style_GetValue(*file, view.style, Opt::DefaultPrinter) && Printer_Exists(made_for))
            choice.names = {name(Opt::PrinterDriver), made_for, name(Opt::PrinterPort)};
        // Paper and quality were chosen for that printer; another one has its own.
        const bool other_printer = !made_for.empty() && made_for != choice.names.device;
        for (const ModeKey& row : kModeKeys) {
            if (other_printer && row.field != DM_ORIENTATION) continue;
            choice.mode.fields |= row.field;
            // 0xFFFC becomes -4, while 0x10000 and above are taken as 32 bits, so 0xFFFFFFFC is -4
            // too.
            const std::uint32_t value = Style_GetValue(*file, view.style, row.key);
            // Some older files have 16 bits of a number below 0; a paper's measures have more.
            choice.mode.*row.value =
                value > 0xFFFF ? static_cast<int>(value) : static_cast<std::int16_t>(value);
        }
        if (other_printer) choice.mode.paper_size = 0;
        // Comes after the printer is settled, whose papers it searches, and after the line above,
        // whose 0 it replaces.
        if (view.type == LabelsView)
            Print_ChooseLabelPaper(static_cast<int>(Style_GetValue(*file, view.style, Opt::LabelStock)),
                                   choice);
    }
    choice.mode = Printer_Validate(choice.names.device, choice.mode);
    return choice;
}

void Print_SettingsToStyle(ViewState& view, const PrinterChoice& choice) {
    FamilyFile& file = *view.owner->file;
    // Members whose bit isn't set keep what the style had.
    for (const ModeKey& row : kModeKeys)
        if (choice.mode.fields & row.field)
            Style_SetValue(file, view.style, row.key, static_cast<std::uint32_t>(choice.mode.*row.value));
    Style_SetValue(file, view.style, Opt::DefaultPrinter, choice.names.follow_default);
    Style_SetString(file, view.style, Opt::PrinterDriver, ToUtf16(choice.names.driver));
    // Stored also when the default printer is followed: by this name Print_SettingsFromStyle
    // notices later that the default has become another printer.
    Style_SetString(file, view.style, Opt::PrinterName, ToUtf16(choice.names.device));
    Style_SetString(file, view.style, Opt::PrinterPort, ToUtf16(choice.names.port));
}

PrinterDevice Print_CreatePrinterDC(const PrinterChoice& choice) {
    PrinterDevice printer(DC_Create(choice.names, choice.mode));
    // Raises, so callers never get an empty device.
    if (!printer) Error(ErrorNoPrinter);
    View_SetZoomMapping(printer.get(), ViewFullZoom);
    return printer;
}

PageSettings Print_GetPageSettings(const ViewState& view) {
    if (!view.owner->file) return {};
    const FamilyFile& file = *view.owner->file;
    const PageMetrics& page = view.page_metrics;
    // Reads page_metrics, so MeasurePage must have run for this style. `continuous` tells whether
    // pages really join, not whether the style asks for it.
    PageSettings settings{.overlap = Style_GetValue(file, view.style, Opt::OverlapPages) != 0,
                          .continuous = page.join_across || page.join_down,
                          .brightness = view.brightness,
                          .label_stock = static_cast<int>(Style_GetValue(file, view.style, Opt::LabelStock))};
    for (const MarginKey& row : kMarginKeys) {
        const int units = page.margins.*row.units, asked = MarginOf(file, view.style, row.key);
        // One that was narrowed is rounded down, or it would be too wide again when it comes back.
        const int kept = units > asked ? units : std::max(units / 24 - 1, 0) * 24;
        // A margin that wasn't changed returns the style's own number, so what the user typed
        // doesn't drift through the conversion to units and back.
        settings.*row.inches =
            units == asked ? Style_GetFloat(file, view.style, row.key) : static_cast<float>(kept) / ViewInch;
    }
    return settings;
}

void Print_ChangeSettings(ViewState& view, const PrinterChoice& choice, const PageSettings& settings) {
    // Stored first, because MeasurePage finds the printer through the style.
    Print_SettingsToStyle(view, choice);
    StorePageSettings(view, settings);
    // The warning below uses this first result: it compares with what was asked for, while the
    // second measurement starts from margins that already fit.
    const MarginChange change = MeasurePage(view);
    StorePageSettings(view, Print_GetPageSettings(view));
    MeasurePage(view);
    // Asks the device again, since page_metrics.paper is never below an inch.
    if (const Size paper = PaperOf(view.measuring.get()); paper.cx < ViewInch || paper.cy < ViewInch)
        MsgBox_Warning(view.window, Text::TinyPaper);
    if (view.type != LabelsView && change) MsgBox_Warning(view.window, change);
    if (view.type == LabelsView && !HoldsLabels(view.page_metrics, LabelStock_ByCode(settings.label_stock)))
        Print_WarnOfLabelPaper(view.window);
}

bool Print_ChooseLabelPaper(int label_stock, PrinterChoice& choice) {
    constexpr Size a4{8268, 11693}, letter{8500, 11000};
    constexpr int a4_small = 10, letter_small = 2, note = 18;
    const Size sheet = LabelStock_ByCode(label_stock).page;
    // In order of preference: the first of these that the printer has is taken. The list stays
    // empty for a stock of any other size.
    const std::vector<int> wanted = sheet == a4       ? std::vector{+DMPAPER_A4, a4_small}
                                    : sheet == letter ? std::vector{+DMPAPER_LETTER, letter_small, note}
                                                      : std::vector<int>();
    const auto paper =
        std::ranges::find_first_of(wanted, Printer_PaperSizes(choice.names.device), {}, {}, &PaperSize::code);
    choice.mode.fields |= DM_PAPERSIZE;
    // The empty list must be tested first, as its search ends at end() too. The sheet's
    // thousandths of an inch become tenths of a millimetre: 8500 * 254 / 1000 = 2159.
    choice.mode.paper_size = wanted.empty()
                                 ? Printer_PaperOfSize(sheet.cx * 254 / 1000, sheet.cy * 254 / 1000)
                             : paper == wanted.end() ? DMPAPER_LETTER
                                                     : *paper;
    // False only when the stock is A4 or Letter and the printer offers none of the wanted papers;
    // Letter is then set all the same.
    return wanted.empty() || paper != wanted.end();
}

void Print_WarnOfLabelPaper(Window owner) {
    MsgBox_StringId(owner, Text::WrongLabelPaper, MB_ICONEXCLAMATION, {}, {String_Load(Text::Labels)});
}

Edges Print_GetRim(Device printer) {
    // With paper 2550 dots wide, printable from 75 to 2475 at 300 to the inch, the rims left and
    // right are 75 dots each, a quarter of an inch.
    const auto [paper, printable] = DC_GetPage(printer);
    return {ToUnits(printer, printable.left, LOGPIXELSX), ToUnits(printer, printable.top, LOGPIXELSY),
            ToUnits(printer, paper.cx - printable.right, LOGPIXELSX),
            ToUnits(printer, paper.cy - printable.bottom, LOGPIXELSY)};
}

// Drops the result, so the user isn't told of fitted margins, and the style keeps those that were
// asked for.
void Print_ComputePageMetrics(ViewState& view) { MeasurePage(view); }

void Print_SetupView(ViewState& view, bool begin_action) {
    if (view.owner->file && begin_action) Undo_BeginAction(*view.owner->file, 0);
    // Measured before the rebuild, so that the view is laid out with the metrics of its current
    // style.
    Print_ComputePageMetrics(view);
    View_Rebuild(view);
}
