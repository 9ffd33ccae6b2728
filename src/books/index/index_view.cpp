/*
 * Registers the views of a book's index and of its table of contents, which share one way of
 * making their report and differ in the title for saving. The index's options dialog is hooked to
 * the options command here as well.
 */
#include "books/index/index_view.h"

#include "books/index/book_reports.h"
#include "reports/document/rich_report_view.h"
#include "storage/styles/view_type.h"
#include "texts/books.h"
#include "texts/undo.h"
#include "viewkit/dialogs/option_dialog.h"
#include "viewkit/view/view_services.h"

namespace {

// The view's type picks the report: BookIndexView gets the index, the other view the contents.
// There is no report when view.book isn't a book of the file.
std::unique_ptr<ReportDoc> Make(ViewState& view, const ReportInput& input) {
    if (!Book_IsBook(input.file, view.book)) return nullptr;
    return (view.type == BookIndexView ? BookIndexReport_New : BookContentsReport_New)(input, view.book);
}

bool RunIndexOptions(ViewState& view) {
    enum { OneColumn = 100, Group = 110, Letters = 111 };
    return OptionDlg_Run(view, {.dialog = "VKWDlgBookIndexOptions",
                                .action = Undo::Options,
                                .options = {Option_Choice(OneColumn, 3, Opt::IndexColumns, 1).Otherwise(2),
                                            Option_Check(Group, Opt::GroupFirstNames),
                                            Option_Check(Letters, Opt::IndexLetters)}});
}

}  // namespace

void BookIndexView_Enter() {
    RichReportKind kind{.make = Make,
                        .unsupported = {CommandGenerations, CommandPeopleToInclude, CommandExportView},
                        .save_title = Text::SaveIndex};
    RichReportView_Enter({BookIndexView}, kind);
    // The same record serves the second view, so the title may change only after the index view
    // has been entered with its own.
    kind.save_title = Text::SaveContents;
    RichReportView_Enter({BookContentsView}, kind);
    View_SetDialog(CommandOptions, {PermBookIndex}, RunIndexOptions);
}
