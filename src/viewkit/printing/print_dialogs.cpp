/*
 * Runs Print Setup, Print and Batch Print, and turns what the user chose into a PrintRequest. All
 * three go through Ask, which opens the printer dialog with two hooks of ours; these share one
 * Answers, reached through a pointer kept in each dialog's window. The hooks only gather answers
 * while the dialogs are open. Once the dialog has ended well, Ask stores a changed setup in the
 * view's style and reads the settings back from there. For a batch, Print_AskForBatch then passes
 * the numbering on to the batch record and the style.
 */
#include "viewkit/printing/print_dialogs.h"

#include <algorithm>
#include <tuple>

#include "model/fields/field_questions_dialog.h"
#include "model/fields/field_values.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "texts/labels.h"
#include "texts/shared.h"
#include "texts/undo.h"
#include "texts/viewkit.h"
#include "viewkit/controls/spin_edit.h"
#include "viewkit/printing/page_setup_controls.h"
#include "viewkit/printing/print_batch.h"
#include "viewkit/printing/printer_dialog.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_commands.h"

namespace {

enum { Blank = 100, Color = 101, Heading = 118 };
enum { NoNumbers = 201, NumberThrough = 202, NumberEach = 204, StartCaption = 206, StartNumber = 207 };
constexpr int LastStartNumber = 99999;

// What the dialogs have been told so far.
struct Answers {
    ViewState& view;
    // Print Setup starts from here each time it opens, so settings taken once are seen again when
    // it is opened a second time from Print.
    PageSettings page = Print_GetPageSettings(view);
    // Set only by OK in Print Setup; without it, Ask stores nothing in the style.
    bool page_changed = false;
    // Kept apart from the page until OK, so that cancelling Print Setup also drops a new
    // brightness.
    int brightness = 0;  // while Print Setup is open
    bool blank = false;
    bool use_color = true;
    // 0, 1 or 2, in the order of BatchNumbering.
    int numbering = 0;
    int start_number = 1;
};

// At WM_INITDIALOG the lParam is the PrintDialog, whose data leads to the Answers; the pointer is
// then put in the window for later messages. Windows sends some messages before that one, when the
// slot isn't filled yet, so callers must sort those out first.
Answers& AnswersOf(Window dialog, unsigned message, LParam lParam) {
    if (message == WM_INITDIALOG) Window_SetLong(dialog, SLOT_USER, FromParam<PrintDialog>(lParam)->data);
    return *FromParam<Answers>(Window_GetLong(dialog, SLOT_USER));
}

bool IsClick(unsigned message, WParam wParam, int button) {
    return message == WM_COMMAND && LoWord(wParam) == button && HiWord(wParam) == BN_CLICKED;
}

bool IsOneOf(int type, std::initializer_list<int> types) {
    return std::ranges::find(types, type) != types.end();
}

std::u16string NameOf(const ViewState& view) {
    if (view.printing.title) return String_Load(view.printing.title);
    return String_Load(
        ViewType_Name(view.type == ScrapbookTable && view.print_only ? ScrapbookView : view.type));
}

// The group sheet also prints the pages of the editors: each has a text of its own behind the general one.
std::u16string TitleOf(const ViewState& view, int general) {
    // Relies on the order of the texts: modes 2 and 4 take the second text after the general one,
    // 3 and 5 the third, and 1 the first. Mode 0 uses the general text with the view's name in it.
    const int sheet = view.type == GroupSheet ? view.printing.sheet_mode : 0;
    const int page = IsOneOf(sheet, {2, 4}) ? 2 : IsOneOf(sheet, {3, 5}) ? 3 : 1;
    if (sheet) return String_Load(general + page);
    return Text_Format(String_Load(general), {NameOf(view)});
}

// ---- Print Setup ----

void ShowSetup(Window dialog, Answers& answers) {
    const ViewState& view = answers.view;
    // In this edition the group sheet goes by the name of the family page, in the title and in the
    // heading.
    const bool sheet = view.type == GroupSheet, only_page = sheet && Vkw_Edition() == EditionSleuth;
    const std::u16string name = only_page ? String_Load(ViewType_Name(FamilyPage))
                                : view.type == CustomReport && view.style_index == PermArchiveIndex
                                    ? String_Load(Text::Archive)
                                    : NameOf(view);
    Window_SetText(dialog, Text_Format(String_Load(Text::PageSetupFor), {name}));
    Dialog_SetItemText(dialog, Heading,
                       sheet && !only_page ? String_Load(Text::SheetHeading)
                                           : Text_Format(String_Load(Text::Heading), {name}));
    PageSetup_Show(dialog, view, answers.page);
    answers.brightness = answers.page.brightness;
}

LResult Print_SetupDlgProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    // Must stand before AnswersOf, which can't serve messages that come ahead of WM_INITDIALOG.
    if (message != WM_INITDIALOG && message != WM_COMMAND) return 0;
    if (message == WM_COMMAND && HiWord(wParam) != BN_CLICKED) return 0;
    Answers& answers = AnswersOf(dialog, message, lParam);
    if (message == WM_INITDIALOG) return ShowSetup(dialog, answers), 1;
    // Changes only the value in Answers; it reaches the page with OK.
    if (IsClick(message, wParam, PageSetupBrightness)) PicBrightness_Run(dialog, answers.brightness);
    if (IsClick(message, wParam, ID_HELP)) DlgBoxPostHelpMsg(dialog);
    if (IsClick(message, wParam, IDOK)) {
        // A result other than 0 marks the OK as handled, so that the dialog doesn't close over a
        // bad margin.
        if (!PageSetup_Take(dialog, answers.view, answers.page)) return 1;  // stays open
        answers.page.brightness = answers.brightness;
        answers.page_changed = true;
    }
    return 0;
}

// ---- Print and Batch Print ----

void ShowPrint(Window dialog, const ViewState& view, const PrintDialog& record) {
    Window_SetText(dialog, TitleOf(view, view.batch ? Text::Batch : Text::Print));
    // These views get neither color nor the choice of blank boxes. The next group can be printed
    // in color but can't be left blank either.
    const bool only_text = IsOneOf(view.type, {RegisterReport, NgsReport, AhnentafelReport, BookContentsView,
                                               BookIndexView, DocumentedEventsReport, BibliographyReport});
    const bool no_boxes = only_text || IsOneOf(view.type, {TextItemView, TimelineView}) ||
                          (view.type == GroupSheet && IsOneOf(view.printing.sheet_mode, {4, 5}));
    // For other views the box starts with what the printer's settings say.
    Dialog_Check(dialog, Color, !only_text && record.mode.color == DMCOLOR_COLOR);
    Window_Enable(Dialog_Item(dialog, Color), !only_text);
    Window_Enable(Dialog_Item(dialog, Blank), !no_boxes && view.printing.may_be_blank);
}

void ShowNumbering(Window dialog, const ViewState& view) {
    const auto setting = [&](StyleKey key) { return view.Setting(key); };
    // Trees don't offer numbering in a batch: they show "none", and the other controls are
    // disabled.
    const bool numbered = !View_IsAncDescTree(view.type);
    const std::uint32_t numbering = numbered ? setting(Opt::BatchNumbering) : 0;
    Dialog_Check(dialog, numbering == 0 ? NoNumbers : numbering == 1 ? NumberThrough : NumberEach, 1);
    // A stored 0 is shown as 1, the lowest number that TakeNumbering accepts.
    SpinEdit_SetLong(Dialog_Item(dialog, StartNumber), std::max(setting(Opt::FirstPage), 1u), 1, 1,
                     LastStartNumber, 5);
    for (const int control : {NumberThrough, NumberEach, StartCaption, StartNumber})
        Window_Enable(Dialog_Item(dialog, control), numbered);
}

// A title of the user's own would stand over everybody.
bool AgreesToOwnTitle(Window dialog, const ViewState& view) {
    const FamilyFile& file = *view.owner->file;
    if (Style_GetValue(file, view.style, Opt::AutomaticTitle)) return true;
    const std::u16string question =
        IsOneOf(view.type, {ScrapbookView, ScrapbookTable})
            ? String_Load(Text::OwnScrapTitle)
            : Text_Format(String_Load(Text::OwnTitle), {Style_GetString(file, view.style, Opt::Title)});
    return MsgBox_String(dialog, question, MB_OKCANCEL | MB_ICONEXCLAMATION) == IDOK;
}

// False keeps the dialog from going on with its OK.
bool TakeNumbering(Window dialog, Answers& answers) {
    // Refusing the title gives up the whole dialog, unlike a bad number below, which leaves it
    // open for another try.
    if (!AgreesToOwnTitle(dialog, answers.view)) return Dialog_End(dialog, IDCANCEL), false;
    // Text that is no number becomes 0, which is out of range.
    const unsigned start = FldValue_ParseUnsigned(Dialog_GetItemText(dialog, StartNumber)).value_or(0);
    if (start < 1 || start > LastStartNumber) {
        FldValue_NumberMessage(dialog, Text::NumberRange, 1, LastStartNumber);
        Window_SendMessage(dialog, WM_NEXTDLGCTL, reinterpret_cast<WParam>(Dialog_Item(dialog, StartNumber)),
                           1);
        return false;
    }
    answers.start_number = static_cast<int>(start);
    // The radio buttons are asked in turn; what is neither of the first two is numbering for each
    // record alone.
    answers.numbering = Dialog_IsChecked(dialog, NoNumbers)       ? 0
                        : Dialog_IsChecked(dialog, NumberThrough) ? 1
                                                                  : 2;
    return true;
}

LResult PrintHook(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        const ViewState& view = AnswersOf(dialog, message, lParam).view;
        ShowPrint(dialog, view, *FromParam<PrintDialog>(lParam));
        if (view.batch) ShowNumbering(dialog, view);
        return 1;
    }
    if (IsClick(message, wParam, ID_HELP)) DlgBoxPostHelpMsg(dialog);
    if (!IsClick(message, wParam, IDOK)) return 0;
    Answers& answers = AnswersOf(dialog, message, lParam);
    // Read now, as the controls are gone once the dialog has closed.
    answers.blank = Dialog_IsChecked(dialog, Blank);
    answers.use_color = Dialog_IsChecked(dialog, Color);
    // True holds the OK back. Outside a batch there is no numbering to take, and the dialog goes
    // on.
    return answers.view.batch && !TakeNumbering(dialog, answers);
}

// ---- all three ----

bool IsSame(const PrinterChoice& one, const PrinterChoice& other) {
    // Only what is compared here counts as a change of the printer; a difference in another field
    // of the mode alone doesn't lead to storing.
    const auto asked = [](const PrinterChoice& choice) {
        return std::tie(choice.names.follow_default, choice.names.device, choice.mode.orientation,
                        choice.mode.paper_size);
    };
    return asked(one) == asked(other);
}

// Returns false only when the label stock doesn't go with the printer's paper, and then nothing
// has been stored.
bool StoreSetup(ViewState& view, PrinterChoice choice, const PageSettings& page) {
    // Whoever changed nothing can still undo his last step. What is wrong with labels is told each time.
    if (view.type != LabelsView && page == Print_GetPageSettings(view) &&
        IsSame(choice, Print_SettingsFromStyle(view)))
        return true;
    // Settled before the undo action begins, so that a refusal leaves no step behind.
    if (view.type == LabelsView && !Print_ChooseLabelPaper(page.label_stock, choice))
        return Print_WarnOfLabelPaper(view.window), false;
    UndoAction action(*view.owner->file, Undo::PrinterSettings);
    Print_ChangeSettings(view, choice, page);
    action.Keep();
    View_Rebuild(view);
    return true;
}

std::optional<PrintRequest> Ask(Answers& answers, unsigned flags) {
    ViewState& view = answers.view;
    const PrinterChoice stored = Print_SettingsFromStyle(view);
    // Multiplied in 64 bits and then capped: 70000 by 70000 pages are 4.9 billion, more than the
    // int of the dialog can hold.
    const auto pages = std::min<std::int64_t>(std::int64_t{view.pages_across} * view.pages_down, INT32_MAX);
    PrintDialog record{
        .owner = view.print_only ? view.owner->main_window : view.window,
        .names = stored.names,
        .mode = stored.mode,
        .flags = flags,
        .to_page = static_cast<int>(pages),
        .min_page = 1,
        .max_page = view.batch ? 0 : static_cast<int>(pages),
        .data = AsParam(&answers),
        .print_hook = PrintHook,
        .setup_hook = Print_SetupDlgProc,
        .print_template = Label(view.batch ? Name::BatchTemplate : Name::PrintTemplate),
        .setup_template = Label(view.type == LabelsView ? Name::LabelSetupTemplate : Name::SetupTemplate)};
    // Any result but 1 means that there is nothing to print or store.
    if (PrintDlg(record) != 1) return {};
    if (answers.page_changed && !StoreSetup(view, {record.names, record.mode}, answers.page)) return {};
    // Read from the style again rather than from the dialog's record, as StoreSetup may just have
    // changed it.
    PrintRequest request{Print_SettingsFromStyle(view),
                         {.copies = record.copies,
                          .collate = (record.flags & PD_COLLATE) != 0,
                          .use_color = answers.use_color},
                         answers.blank};
    // Without this flag the request keeps its default range, whatever numbers the dialog's record
    // holds.
    if (record.flags & PD_PAGENUMS)
        request.range.first = record.from_page, request.range.last = record.to_page;
    return request;
}

}  // namespace

// Goes by the kind of view the program shows, not by the type of the view passed in.
std::u16string Print_NameOfShown(const ViewState& view) {
    return String_Load(ViewType_Name(view.owner->view_kind));
}

bool Print_RunSetupDialog(ViewState& view) {
    Answers answers{view};
    // False after a cancelled dialog and also when the setup couldn't be stored.
    return Ask(answers, PD_PRINTSETUP).has_value();
}

std::optional<PrintRequest> Print_RunPrintDialog(ViewState& view) {
    Answers answers{view};
    return Ask(answers, PD_COLLATE);
}

std::optional<PrintRequest> Print_AskForBatch(ViewState& view) {
    Answers answers{view};
    const std::optional<PrintRequest> request = Ask(answers, PD_COLLATE);
    if (!request) return {};
    // The cast holds because TakeNumbering yields only 0, 1 or 2, and trees get 0 from the button
    // set for them.
    view.batch->numbering = static_cast<BatchNumbering>(answers.numbering);
    // Trees had no choice to make, so their style keeps the numbering it has.
    if (View_IsAncDescTree(view.type)) return request;
    FamilyFile& file = *view.owner->file;
    const UndoAction action(file, 0);
    Style_SetValue(file, view.style, Opt::BatchNumbering, answers.numbering);
    Style_SetValue(file, view.style, Opt::FirstPage, answers.start_number);
    return request;
}
