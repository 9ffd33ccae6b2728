/*
 * Enters two reports about sources as one kind of rich report view, so that they share texts,
 * upload kind and cue card, and differ in the writer that Make picks by the view's type. Each has
 * its own option dialog, described as a list of controls and style options that OptionDlg_Run
 * works through.
 */
#include "reports/document/source_report_dialogs.h"

#include "platform/base/resources/texts.h"
#include "reports/document/rich_report_view.h"
#include "reports/document/source_reports.h"
#include "storage/file/preferences.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "texts/reports.h"
#include "texts/undo.h"
#include "viewkit/dialogs/option_dialog.h"
#include "viewkit/view/view_services.h"

namespace {

bool BibliographyOptions(ViewState& view) {
    enum { Standard = 1000, WithFootnotes = 1002 };
    return OptionDlg_Run(view, {.dialog = "VKWDLGBIBLIOGRAPHYOPTIONS",
                                .action = Undo::Options,
                                .options = {Option_Choice(Standard, 2, Opt::Annotated).Otherwise(0),
                                            Option_Check(WithFootnotes, Opt::UnlinkedFootnotes)}});
}

bool EventsOptions(ViewState& view) {
    // Each choice takes consecutive ids from its first: whom 1000 to 1002, what 1003 to 1005, form
    // 1006 and 1007. OnlyUndocumented is thus the second answer to whom, as UndocumentedOnly is 1.
    // While it is on, the question of what does not apply.
    enum { FirstWhom = 1000, OnlyUndocumented = 1001, FirstWhat = 1003, FirstForm = 1006 };
    const auto lists_facts = [](const OptionDialog& dialog) { return !dialog.IsOn(OnlyUndocumented); };
    return OptionDlg_Run(
        view, {.dialog = "VKWDLGEVNTREPTOPTIONS",
               .action = Undo::Options,
               .options = {Option_Choice(FirstWhom, 3, Opt::DocumentedWhom).Otherwise(0),
                           Option_Choice(FirstWhat, 3, Opt::DocumentedWhat).Otherwise(0).When(lists_facts),
                           Option_Choice(FirstForm, 2, Opt::DocumentedFull).Otherwise(0)}});
}

// Whatever is not the documented events report becomes a bibliography, so a further type in the
// list below needs a case here.
std::unique_ptr<ReportDoc> Make(ViewState& view, const ReportInput& input) {
    return view.type == DocumentedEventsReport ? DocEvtRpt_Create(input) : BiblioRpt_Create(input);
}

}  // namespace

void SourceReports_Enter() {
    RichReportView_Enter(
        {DocumentedEventsReport, BibliographyReport},
        {.make = Make,
         .unsupported = {CommandGenerations},
         .save_title = Text::ExportSourceReport,
         .bare_text = Text::SourceReportIsEmpty,
         .upload_kind = 7,
         .cue_card = 8,
         .shown = [](ViewState& view) { DBPrefsSetReportKind(*view.owner->file, view.type); }});
    View_SetDialog(CommandOptions, {PermBibliography}, BibliographyOptions);
    View_SetDialog(CommandOptions, {PermDocumentedEvents}, EventsOptions);
}
