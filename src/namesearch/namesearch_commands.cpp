/*
 * Joins the name search to the rest of the program. NameSearch_Startup is the way in: it starts
 * the parts for the report and the view, gives commands their handlers, and fills the service
 * tables of the editors and of the search with functions from here. The handlers work on the file
 * that is open in the application. The questions whether a report is ready and how long a search
 * takes read just the header of the stream, through HeaderOf, so they load no hits.
 */
#include "namesearch/namesearch_commands.h"

#include <cstdlib>

#include "editors/editor_services.h"
#include "namesearch/match/search_time.h"
#include "namesearch/report/file_report.h"
#include "namesearch/view/list_view.h"
#include "namesearch/view/todo_dialog.h"
#include "namesearch/wizard/wizard_dialog.h"
#include "platform/base/errors/error.h"
#include "platform/net/net_client.h"
#include "platform/ui/dialogs/msgbox.h"
#include "search/search_services.h"
#include "storage/styles/view_type.h"
#include "texts/labels.h"
#include "texts/namesearch.h"
#include "texts/shared.h"
#include "viewkit/command_handlers.h"
#include "viewkit/frame/notice_page.h"

namespace {

// In any view but the journal, which does it itself. Whoever gives it up can still undo his last step.
void NsJournal_NewItem(AppState& app) { NsDlg_EditTodo(app.main_window, *app.file, {}, true); }

// Goes by the view the user is in. The report and the journal only get a message; elsewhere he
// must agree, and No is the button that Enter presses.
void DiscardReport(AppState& app) {
    if (app.view_kind == KinseekerReport || app.view_kind == ResearchJournal) {
        MsgBox_StringId(app.main_window, Text::NotInThisView, MB_OK | MB_ICONSTOP, {},
                        {String_Load(ViewType_Name(app.view_kind))});
    } else if (MsgBox_StringId(app.main_window, Text::ReallyDiscard,
                               MB_YESNO | MB_ICONEXCLAMATION | MB_DEFBUTTON2) == IDYES) {
        NsReport_Reset(*app.file);
        // Posted rather than sent, so the page is rebuilt from the message queue after this
        // handler has returned.
        if (app.view_kind == FamilyPage) Window_PostMessage(app.view, VIEW_REBUILD);
    }
}

// Vinesleuth's way to the report, which it brings up to date.
void RunSearchWizard(AppState& app) {
    // In the report view there is no need to ask the file. Elsewhere its header decides, and it is
    // asked before the view changes; if it can't be read, update stays false and the view just
    // opens.
    bool update = app.view_kind == KinseekerReport;
    if (!update) Error_Try([&] { update = NsFile_HasReport(*app.file); });
    if (app.view_kind != KinseekerReport) View_Services().show_view(app, KinseekerReport);
    // The kind is compared again after show_view, so that the command goes out only if the report
    // really is the view now.
    if (update && app.view_kind == KinseekerReport)
        Window_SendMessage(app.view, WM_COMMAND, CommandFindErrors);
}

ViewPage NsCenter_Create(int, AppState& app) {
    return NoticePage_Create(app, {String_Load(Text::KinseekerTitle),
                                   String_Load(Text::SearchesNoArchives),
                                   {{CommandJournal, Name::JournalPicture, Text::JournalChoice},
                                    {CommandSearchResults, Name::ResultsPicture, Text::ResultsChoice},
                                    {CommandArchive, Name::SearchPicture, Text::DiscsChoice}}});
}

// ---- for Individuals to Include ----

NsFileHeader HeaderOf(const ViewState& view) {
    // Stays a default header when there is no stream or the reading fails, so the callers need no
    // error handling of their own.
    NsFileHeader header;
    Error_Try([&] {
        if (const std::optional<Bytes> bytes = NsStream_Read(*view.owner->file, 0, NsHeaderSize))
            header = NsHeader_Read(*bytes);
    });
    return header;
}

bool NsView_IsReportReady(const ViewState& view) {
    return NameSrch_ReportState(HeaderOf(view)) == NsReportState::Finished;
}

std::u16string NsView_EstimateTimeText(const ViewState& view, std::uint32_t people, bool online) {
    const NsFileHeader header = HeaderOf(view);
    // The header keeps seconds and count apart for each method, so an online estimate rests on the
    // figures of online searches alone.
    const NsMethod method = online ? NsOnline : NsByDiscs;
    return Ns_FormatDuration(
        Ns_EstimateSeconds(people, header.method_seconds[method], header.method_count[method], online));
}

bool NsView_ConfirmLargeSearch(Window owner, std::uint32_t people) {
    // Closing the box counts as Cancel, so only a plain OK lets the search begin.
    return MsgBox_StringId(owner, Text::TakesLong, MB_OKCANCEL | MB_ICONEXCLAMATION, {},
                           {static_cast<long long>(people)}) == IDOK;
}

OnlineCheck NsView_CheckOnline(Window owner) {
    if (!Net_SearchServer().empty()) return OnlineCheck::GoOn;
    MsgBox_Warning(owner, Text::NoServer);
    return OnlineCheck::GiveUp;
}

}  // namespace

void NameSearch_Startup() {
    NsFile_Startup();
    NsView_Startup();
    ViewKind_SetMaker({KinseekerCenter}, {.page = NsCenter_Create});
    Command_SetHandler(CommandNewToDo, NsJournal_NewItem);
    Command_SetHandler(CommandSearchWizard, RunSearchWizard);
    for (const int command : {CommandResetSearchReport, CommandDeleteSearchReport})
        Command_SetHandler(command, DiscardReport);

    EditorServices& editors = Editor_Services();
    editors.name_search_level = [](const FamilyFile& file, RecordNo individual) {
        // Indexed by NsHitClass, so the order must follow that enum: NsNoHits (0) gives None,
        // NsDoneHits (1) Weak, NsOldHits (2) Good, NsNewHits (3) Best. A class added there needs a
        // level here, or the index runs past the end.
        constexpr NameSearchLevel levels[] = {NameSearchLevel::None, NameSearchLevel::Weak,
                                              NameSearchLevel::Good, NameSearchLevel::Best};
        return levels[NsFile_IndHitLevel(file, individual)];
    };
    editors.set_search_subject = NsView_SetSubject;

    SearchServices& search = Search_Services();
    search.is_report_ready = NsView_IsReportReady;
    search.estimate_search_time = NsView_EstimateTimeText;
    search.confirm_large_search = NsView_ConfirmLargeSearch;
    search.check_online = NsView_CheckOnline;
    // Only whether the variable is set counts, not what it holds: a value of 0 turns the offer off
    // too.
    NsWizard_Offer(!std::getenv("VINEKEEP_NO_WIZARD"));  // for scripts: tools/README.md
}
