/*
 * Connects the three genealogy reports to the view system. GenealogyReports_Enter registers their
 * view types with Make, which creates the document for a view's type, and attaches the two
 * dialogs. ChooseOptions changes settings of the view's style, which the reports read when they
 * are built. ChooseFormat changes no style: it stores the chosen report kind for the file and asks
 * the main window to open that report instead.
 */
#include "reports/narrative/genealogy_dialogs.h"

#include "platform/base/resources/texts.h"
#include "reports/document/rich_report_view.h"
#include "reports/narrative/genealogy_reports.h"
#include "reports/narrative/source_notes.h"
#include "storage/file/preferences.h"
#include "storage/pages/page_cache.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "texts/reports.h"
#include "texts/undo.h"
#include "viewkit/dialogs/option_dialog.h"
#include "viewkit/view/view_services.h"

namespace {

// The formats' view types, buttons, samples and commands all stand in the same order.
bool ChooseFormat(ViewState& view) {
    enum { FirstFormat = 1003, Sample = 1006 };
    // Counts from 0, so the third format is 2. The same number is added to the first sample, the
    // first view type and the first command.
    int format = view.type - RegisterReport;
    const auto show_sample = [](OptionDialog& dialog, int) {
        Window_SetText(dialog.Item(Sample), String_Load(Text::FirstSample + dialog.Number(FirstFormat, 0)));
    };
    if (!OptionDlg_Run(view, {.dialog = "VKWDLGGENEALOGYREPORTFMT",
                              .action = -1,
                              .options = {Option_Choice(FirstFormat, 3, &format)},
                              .changed = show_sample}))
        return false;
    FamilyFile& file = *view.owner->file;
    DBPrefsSetGenRptKind(file, RegisterReport + format);
    Undo_BeginAction(file, 0);
    Cache_MarkChanged(file);
    // Posted and not called directly: the command is handled only after this function has
    // returned, so the view isn't replaced while its own dialog code still runs.
    Window_PostMessage(view.owner->main_window, WM_COMMAND, CommandRegisterReport + format);
    return false;  // another view takes this one's place
}

bool ChooseOptions(ViewState& view) {
    // The numbers run on from 1050 to 1061 and have to match the controls of the dialog. A name
    // put in the middle would shift those behind it.
    enum {
        Notes = 1050,
        MarriageNotes,
        Endnotes,
        Inline,
        NoSources,
        OldestAncestor,
        Immigrant,
        Facts,
        PreferredFacts,
        MarriageFacts,
        PreferredMarriageFacts,
        Titles
    };
    // The choice between oldest ancestor and immigrant concerns the lineage, which the descendant
    // reports print and the Ahnentafel doesn't.
    const auto has_lineage = [&](const OptionDialog&) { return view.type != AhnentafelReport; };
    // The two "preferred" boxes are inverted: ticking one turns the setting for all occurrences
    // off. Each depends on the box that asks for such facts at all.
    return OptionDlg_Run(
        view, {.dialog = "VKWDLGGENREPTOPTIONS",
               .action = Undo::Options,
               .options = {
                   Option_Check(Notes, Opt::IndividualNotes),
                   Option_Check(Facts, Opt::MoreFacts),
                   Option_Check(PreferredFacts, Opt::AllOccurrences).Inverted().When(Option_IsOn(Facts)),
                   Option_Check(MarriageNotes, Opt::MarriageNotes),
                   Option_Check(MarriageFacts, Opt::MarriageFacts),
                   Option_Check(PreferredMarriageFacts, Opt::AllMarriageOccurrences)
                       .Inverted()
                       .When(Option_IsOn(MarriageFacts)),
                   Option_Check(Titles, Opt::ReportTitles),
                   Option_Choice(
                       {{SourcesAsEndnotes, Endnotes}, {SourcesInline, Inline}, {SourcesLeftOut, NoSources}},
                       Opt::ReportSources)
                       .Otherwise(SourcesLeftOut),
                   Option_Choice({{0, OldestAncestor}, {1, Immigrant}}, Opt::Immigrant)
                       .Otherwise(1)
                       .When(has_lineage),
               }});
}

std::unique_ptr<ReportDoc> Make(ViewState& view, const ReportInput& input) {
    // Without a root there is nobody to start a generation list from, so no document is made.
    if (!input.root) return nullptr;
    return view.type == AhnentafelReport ? AhnentafelRpt_Create(input)
           : view.type == NgsReport      ? NgsRpt_Create(input)
                                         : RegisterRpt_Create(input);
}

}  // namespace

// A further format needs its type and permission here, a branch in Make, where an unknown type
// becomes a Register, and a place in ChooseFormat.
void GenealogyReports_Enter() {
    RichReportView_Enter({RegisterReport, NgsReport, AhnentafelReport},
                         {.make = Make,
                          .unsupported = {CommandPeopleToInclude},
                          .save_title = Text::ExportGenealogyReport,
                          .upload_kind = 6,
                          .cue_card = 14});
    View_SetDialog(CommandFormat, {PermRegister, PermNgs, PermAhnentafel}, ChooseFormat);
    View_SetDialog(CommandOptions, {PermRegister, PermNgs, PermAhnentafel}, ChooseOptions);
}
