// The messages that the window of a table report leaves to its layout.

#include "boxes/box_formats.h"
#include "model/people/individual.h"
#include "platform/base/errors/error.h"
#include "platform/base/files/scoped_files.h"
#include "platform/base/resources/texts.h"
#include "storage/pages/undo.h"
#include "tables/layout/report_layout.h"
#include "tables/layout/table_text.h"
#include "texts/tables.h"
#include "viewkit/dialogs/file_dialogs.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_services.h"

namespace {

constexpr char kExtension[] = "txt";

// An empty title writes no title line. Commit comes last, so an exception on the way, such as the
// user stopping the progress box, skips it.
void WriteFile(const RptLayout& layout, const std::string& path, std::u16string_view title) {
    SafeFile file(path);
    file.Write("\xEF\xBB\xBF");  // tells spreadsheets that it is UTF-8
    Table_WriteText(*layout.row_layout(), title, [&](std::u16string_view line) { file.Write(ToUtf8(line)); });
    file.Commit();
}

void Export(const RptLayout& layout) {
    const ViewState& view = layout.view();
    // Proposes the path of the family file, with its extension replaced.
    const std::string proposed = File_SetExt(view.owner->file->path, kExtension);
    FileDialog dialog{.owner = view.window,
                      .filter = String_Load(Text::ExportReportTypes),
                      .path = proposed,
                      .folder = File_Split(proposed).folder,
                      .title = String_Load(Text::ExportReport),
                      .flags = OFN_OVERWRITEPROMPT | OFN_PATHMUSTEXIST | OFN_HIDEREADONLY,
                      .default_extension = kExtension};
    // Only errors graver than LevelClosesFile go on to the caller. The others end here, and the
    // view stays open.
    try {
        if (CommDlg_GetSaveFileName(dialog)) WriteFile(layout, dialog.path, {});
    } catch (const ProgramError& error) {
        // The user has read why. The family file was only read, so there is nothing to take back.
        if (ErrorLevel(error.code()) > LevelClosesFile) throw;
    }
}

// What the home page calls the report.
int UploadKind(int view_type) {
    constexpr std::pair<int, int> kinds[] = {
        {OutlineTree, 4},          {KinshipReport, 16},    {RelationshipReport, 17},
        {DataErrorsReport, 18},    {MedicalReport, 14},    {AddressReport, 13},
        {BirthdayReport, 19},      {MarriageReport, 20},   {ParentageReport, 12},
        {LdsOrdinancesReport, 21}, {LdsSealingReport, 22}, {AlternateFactsReport, 15}};
    for (const auto& [type, kind] : kinds)
        if (type == view_type) return kind;
    // A view type without a pair above is sent as 3.
    return 3;
}

// Unlike an export, the text begins with the title. The temporary file belongs to this function,
// so the upload must have finished with it on return. Errors are not caught here and reach the
// caller.
bool Publish(const RptLayout& layout) {
    const ScopedTempFile file;
    WriteFile(layout, file.path(), layout.title());
    return View_Services().upload(layout.view(), file.path(), UploadKind(layout.view().type));
}

void MakeCurrent(const RptLayout& layout) {
    if (!layout.selection()) return;
    AppState& app = *layout.view().owner;
    const RowPeople& people = layout.selection()->people;
    // The people were copied when the row was selected. The person may have been deleted since, so
    // the flag is looked up now.
    if (!Ind_GetFlag(*app.file, people.individual, IND_DELETED))
        Main_SetCurrent(app, people.individual, people.marriage);
}

void MarkAll(const RptLayout& layout, FIELDCODE mark) {
    FamilyFile& file = *layout.view().owner->file;
    // Earlier marks go first, so that afterwards the marked people are those of this report. A
    // person in several rows is simply marked again, and record 0 means that there is nobody.
    Cache_ClearMarks(file);
    const RptRows& rows = layout.row_layout()->rows();
    for (std::size_t row = 0; row < rows.Count(); ++row)
        for (const RowPeople people = rows.People(row);
             const RecordNo individual : {people.individual, people.partner})
            if (individual) Ind_SetFlag(file, individual, mark, true);
}

}  // namespace

void RptLayout_InitView(ViewState& view) {
    view.paged = view.header = view.footer = view.no_picture_copy = true;
    view.printing.may_be_blank = false;
    view.unsupported.insert({CommandBatchPrint, CommandBackgroundPicture});
    // Publish calls the upload service without testing for it, so the command is made available
    // only where there is one.
    if (View_Services().upload && View_IsPublishable(view.type)) view.unsupported.erase(CommandPublish);
}

// The place is both question and answer: `which` is read from it, and the page and rectangle are
// written back.
LResult View_AnswerPageEnd(const ViewState& view, LParam place) {
    ViewPlace& end = *FromParam<ViewPlace>(place);
    // Whatever is not ViewHome means the end, which is the last page.
    end.page = end.which == ViewHome ? 1 : view.pages_down;
    const PageMetrics& page = view.page_metrics;
    // Coordinates start at the printable area, so the margin and the header lie above 0. With a
    // top margin of 700 and a header of 300 the rectangle begins at -1000, which takes both in.
    end.rect = {0, -page.margins.top - view.header_height, page.printable.cx, page.printable.cy};
    return 1;
}

LResult RptLayout_ViewMessage(RptLayout& layout, Window window, unsigned message, WParam wParam,
                              LParam lParam) {
    // Handled before the test for pages, as the rows must be released even when there are none.
    if (message == WM_DESTROY) {
        const LResult result = View_DefWndProc(window, message, wParam, lParam);
        // The rows go before the selection is cleared. With no pages left, Deselect does not try
        // to repaint a window that is being destroyed.
        layout.SetRows(nullptr);
        layout.Deselect();
        return result;
    }
    // Pages exist only while there are rows, so the cases below may use row_layout() without
    // testing it.
    if (!layout.page_count() || layout.view().empty) return View_DefWndProc(window, message, wParam, lParam);
    const auto& selection = layout.selection();
    switch (message) {
        case VIEW_DRAW: layout.PaintPage(); return 0;
        case VIEW_GET_END: return View_AnswerPageEnd(layout.view(), lParam);
        case VIEW_CLICK: layout.SelectAt(*FromParam<const ViewPoint>(lParam)); return 0;
        // 0 means that nobody is selected.
        case VIEW_GET_INDIVIDUAL: return selection ? selection->people.individual : 0;
        case VIEW_GET_OBJECT: return selection && selection->picture ? selection->picture->attachment : 0;
        // Without a selected picture the caller's place is left untouched. The answer is 0 either
        // way, so it does not tell which happened.
        case VIEW_GET_OBJECT_PLACE:
            if (selection && selection->picture)
                *FromParam<ViewPlace>(lParam) = {.rect = selection->picture->rect,
                                                 .page = layout.PlaceOf(selection->row).page};
            return 0;
        case VIEW_FORGET_OBJECT: layout.Deselect(); return 0;
        case VIEW_MAKE_CURRENT: MakeCurrent(layout); return 0;
        // Marks the people of all rows, whatever is selected. wParam says which mark to set.
        case VIEW_MARK_SELECTED: MarkAll(layout, static_cast<FIELDCODE>(wParam)); return 0;
        case VIEW_EXPORT: Export(layout); return 0;
        case VIEW_PUBLISH: return Publish(layout);
        case VIEW_GET_TEXT:
            // The text is added to what the caller's string already holds.
            Table_WriteText(*layout.row_layout(), layout.title(),
                            [&](std::u16string_view line) { *FromParam<std::u16string>(lParam) += line; });
            return 0;
        case VIEW_GET_RICH_TEXT:
            *FromParam<std::string>(lParam) = Table_RichText(
                *layout.row_layout(), Box_GetFormat(layout.view(), SlotTitle).Item(layout.title()));
            return 0;
    }
    return View_DefWndProc(window, message, wParam, lParam);
}
