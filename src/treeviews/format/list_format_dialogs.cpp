// Format of the views that are lists: outline, timeline, group sheet, and the choice of a report.

#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/msgbox.h"
#include "storage/file/preferences.h"
#include "storage/styles/view_type.h"
#include "texts/labels.h"
#include "texts/treeviews.h"
#include "texts/undo.h"
#include "treeviews/format/format_common.h"
#include "treeviews/format/format_dialogs.h"

namespace {

// One bit for each check box.
bool ChooseEvents(Window owner, std::uint32_t& categories) {
    // Box number and bit move together: box 1003 is bit 3, with the value 8.
    constexpr int first_box = 1000, count = 10;
    OptionForm form{.dialog = Label(Name::TimelineEventsTemplate)};
    for (int i = 0; i < count; ++i)
        form.options.push_back(Option_Check(first_box + i, &categories).Bit(1u << i));
    if (!OptionDlg_Run(owner, nullptr, 0, form)) return false;
    // Drops whatever lies above the ten boxes: 1029, which is 1024 + 5, becomes 5.
    categories &= (1u << count) - 1;
    return true;
}

// The order here is the order of the rows in the list. The style index finds the row of the
// present view, and the command is what the row's choice sends.
constexpr struct {
    int text, command, style_index;
} kReports[] = {{Text::CustomReportChoice, CommandLastReport, PermList},
                {Text::KinshipChoice, CommandKinshipReport, PermKinship},
                {Text::RelationshipChoice, CommandRelationshipReport, PermKinshipOnly},
                {Text::DataErrorsChoice, CommandDataErrorsReport, PermDataErrors},
                {Text::MedicalInformationChoice, CommandMedicalReport, PermMedical},
                {Text::AddressesChoice, CommandAddressReport, PermAddress},
                {Text::BirthdaysChoice, CommandBirthdayReport, PermBirthday},
                {Text::MarriagesChoice, CommandMarriageReport, PermMarriage},
                {Text::ParentageChoice, CommandParentageReport, PermParent},
                {Text::DocumentedEventsChoice, CommandDocumentedEvents, PermDocumentedEvents},
                {Text::BibliographyChoice, CommandBibliography, PermBibliography},
                {Text::AlternateFactsChoice, CommandAlternateFacts, PermAlternateFacts},
                {Text::LdsOrdinancesChoice, CommandLdsOrdinancesReport, PermLdsIndividual},
                {Text::LdsSealingsChoice, CommandLdsSealingReport, PermLdsMarriage}};

}  // namespace

bool OdtFmtDlg_Run(ViewState& view) {
    enum { Character = 1001, Indent = 1002, InInches = 1003, InCm = 1004, Rows = 1005, BlankLines = 1006 };
    enum { OnePageWide = 1007, Numbers = 1008, StartCaption = 1009, Start = 1010 };
    FamilyFile& file = *view.owner->file;
    const OptionPlace character{
        [&] {
            // The style keeps the character as a number. A 0 would make a string of one null
            // character, so it is shown as a space.
            const auto stored = static_cast<char16_t>(view.Setting(Opt::IndentCharacter));
            return std::u16string(1, stored ? stored : u' ');
        },
        [&](const std::u16string& text) {
            // An emptied field is stored as a space too, which also keeps text[0] away from an
            // empty string.
            Style_SetValue(file, view.style, Opt::IndentCharacter, text.empty() ? u' ' : text[0]);
        }};
    // Decides both the wording of the refusal and the caption that is hidden, so the two name the
    // same unit: with metric, InInches goes.
    const bool metric = DBPrefsIsMetric(&file);
    return OptionDlg_Run(
        view, {.dialog = Label(Name::OutlineFormatTemplate),
               .action = Undo::TreeFormat,
               .options = {Option_Text(Character, character, 1),
                           Option_Length(Indent, Opt::Indent, 0, 99.99)
                               .Refusal(metric ? Text::IndentRangeCentimeters : Text::IndentRangeInches),
                           Option_Number(Rows, Opt::RowsPerPerson, 1, 99),
                           Option_Number(BlankLines, Opt::BlankLines, 0, 99),
                           Option_Check(Numbers, Opt::LabelGenerations),
                           Option_Number(Start, Opt::FirstNumber, 0, 9999)
                               .With(StartCaption)
                               .NeededFor(Numbers, 1)
                               .When(Option_IsOn(Numbers)),
                           Option_Check(OnePageWide, Opt::OnePageWide)},
               .prepare = [&](OptionDialog& d) { d.Hide({metric ? InInches : InCm}); }});
}

bool TlFmtDlg_Run(ViewState& view) {
    enum {
        Scale = 1000,
        Ticks = 1003,
        Direction = 1004,
        Events = 1006,
        EventsPlace = 1007,
        Estimates = 1009,
        Choose = 1010
    };
    // A working copy. The events dialog changes this alone, and the style gets it in `stored`, so
    // cancelling the format dialog also drops the events chosen from it.
    std::uint32_t categories = view.Setting(Opt::EventCategories);
    // The place of the events matters only while they are shown, and a book's item has it locked
    // besides.
    const auto may_place = [&](const OptionDialog& d) { return d.IsOn(Events) && !ViewFmt_IsBookItem(view); };
    return OptionDlg_Run(
        view,
        {.dialog = Label(Name::TimelineFormatTemplate),
         .action = Undo::TimelineFormat,
         .options =
             {Option_Choice(Scale, 3, Opt::YearsPerInch).Otherwise(2),
              Option_Number(Ticks, Opt::TickDecades, 1, 10),
              Option_Choice(Direction, 2, Opt::RightToLeft).Otherwise(1).When(ViewFmt_OutsideBooks(view)),
              Option_Check(Events, Opt::HistoricalEvents),
              Option_Choice(EventsPlace, 2, Opt::EventsAtBottom).Otherwise(1).When(may_place),
              Option_Check(Estimates, Opt::EstimatedDates)},
         .changed =
             [&](OptionDialog& d, int control) {
                 // The categories belong to no option of this form, so it has to be told that they
                 // changed.
                 if (control == Choose && ChooseEvents(d.window(), categories)) d.MarkChanged();
             },
         .stored =
             [&](OptionDialog&) {
                 // Writes the whole set, even if the events dialog wasn't opened; the value is
                 // then the one read at the start.
                 Style_SetValue(*view.owner->file, view.style, Opt::EventCategories, categories);
             }});
}

bool FgsFmtDlg_Run(ViewState& view) {
    return OptionDlg_Run(view, {.dialog = Label(Name::SheetFormatTemplate),
                                .action = Undo::GroupSheetFormat,
                                .options = {Option_Check(101, Opt::PersonOnNewPage)}});
}

// Stores nothing in the view's style. The chosen row becomes a command for the main window, which
// opens the other report.
bool RptFmtDlg_Run(ViewState& view) {
    constexpr int list = 1020;
    FamilyFile& file = *view.owner->file;
    std::vector<OptionEntry> rows;
    // Stays if no row matches the view. PermArchiveIndex, for one, gets this dialog but has no
    // row, so the list starts at the custom report.
    int command = CommandLastReport;
    for (const auto& report : kReports) {
        const bool ordinances =
            report.style_index == PermLdsIndividual || report.style_index == PermLdsMarriage;
        // Skipped before the comparison with the view, so `command` can't point to a row that
        // isn't in the list.
        if (ordinances && !DBPrefsIsLdsLayout(&file)) continue;
        rows.push_back({.value = report.command, .text = String_Load(report.text)});
        if (report.style_index == view.style_index) command = report.command;
    }
    const auto accept = [](OptionDialog& d) {
        Telemetry("Report Format Selected",
                  ToUtf8(ListBox_GetText(d.Item(list), ListBox_GetSel(d.Item(list)))));
        d.MarkChanged();  // the first row may stand for a report that the list lacks
        return true;
    };
    // A double click on a row counts as OK. The message is posted, so the list finishes with the
    // click first, and the empty answer claims no result for the message.
    const auto on_double_click = [](OptionDialog& d, unsigned message, WParam wParam, LParam) {
        if (message == WM_COMMAND && LoWord(wParam) == list && HiWord(wParam) == LBN_DBLCLK)
            Window_PostMessage(d.window(), WM_COMMAND, IDOK);
        return std::optional<LResult>();
    };
    // The list writes its choice into the local `command`, which the lines after the dialog read.
    // After a cancel nothing is sent.
    if (!OptionDlg_Run(view, {.dialog = Label(Name::ReportFormatTemplate),
                              .action = -1,
                              .options = {Option_List(list, &command, rows)},
                              .accept = accept,
                              .message = on_double_click}))
        return false;
    // These two commands show whichever report of their group was chosen last.
    if (command == CommandLastReport) DBPrefsSetReportKind(file, CustomReport);
    if (command == CommandKinshipReport) DBPrefsSetKinshipKind(file, KinshipReport);
    // Posted, so the main window deals with it after this function has returned and is done with
    // the view.
    Window_PostMessage(view.owner->main_window, WM_COMMAND, command);
    // False after OK as well, because the answer tells whether the style was changed.
    return false;
}
