/*
 * Prints one view for many records in turn. Batch_Run asks for the people, attaches a
 * BatchPrintRecord to the view and asks for the printer; PrintAll then shows the view each record
 * and prints it. While this runs, the view's own record and the program's current one are both
 * moved about, so both are noted beforehand and End puts them back. The attached record is a local
 * of Batch_Run, and BatchScope detaches it before it dies.
 */
#include "viewkit/printing/print_batch.h"

#include <optional>
#include <unordered_set>

#include "model/kin/family_links.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/dialog.h"
#include "storage/styles/style.h"
#include "texts/viewkit.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/printing/print_dialogs.h"
#include "viewkit/printing/print_progress.h"
#include "viewkit/printing/print_run.h"
#include "viewkit/view/view_services.h"

namespace {

constexpr int kCountControl = 100;

struct BatchItem {
    RecordNo individual, marriage;
};

// A couple that is wholly among the members comes once, from the husband's side.
std::vector<BatchItem> ItemsOf(const FamilyFile& file, const BatchPrintRecord& batch, bool by_family) {
    // A set, as each marriage may ask whether the spouse is a member, too.
    const std::unordered_set<RecordNo> members(batch.members.begin(), batch.members.end());
    std::vector<BatchItem> items;
    for (const RecordNo person : batch.members) {
        // By family, husband 5 and wife 8 with marriage 3 give one item when both are members: 5
        // is the husband, and 8 is passed over because 5 is there. If only 8 is a member, the item
        // is hers. People without a marriage give an item only if singles are wanted.
        const std::vector<RecordNo> marriages = Rec_GetMarriages(file, person);
        if (!by_family || (marriages.empty() && batch.singles))
            items.push_back({person, Rec_GetPrefMarriage(file, person)});
        else
            for (const RecordNo marriage : marriages)
                if (Rec_GetHusband(file, marriage) == person ||
                    !members.contains(Rec_GetSpouse(file, person, marriage)))
                    items.push_back({person, marriage});
    }
    return items;
}

// The message comes last, so that the view finds the program's current record and its own already
// changed when it hears of it.
void ShowRecord(ViewState& view, BatchItem item) {
    Main_SetCurrent(*view.owner, item.individual, item.marriage);
    view.primary_individual = item.individual;
    view.primary_marriage = item.marriage;
    Window_SendMessage(view.window, VIEW_CURRENT_CHANGED);
}

// The file that holds them all; none on paper.
std::string PrintAll(ViewState& view, BatchPrintRecord& batch, const PrintRequest& request) {
    const std::vector<BatchItem> items = ItemsOf(*view.owner->file, batch, view.printing.by_family);
    // Nobody names 500 files; on paper each record is a job of its own, and stays when a later one is
    // stopped.
    const bool one_document = request.choice.names.device == PdfPrinterName;
    std::optional<PrintDocument> document;
    if (one_document) document.emplace(request.choice, Print_NameOfShown(view));
    PrintProgress box("VKWDLGBATCHPRINTING", view.owner->main_window);
    int pages = 0;
    const auto show_count = [&] {
        Dialog_SetItemText(box.window(), kCountControl,
                           Text_Format(String_Load(Text::PagesPrinted), {pages}));
        box.Serve();
    };
    for (const BatchItem item : items) {
        show_count();
        // With numbers running through, a record that follows three printed pages starts with 3
        // pages before it. This is set before ShowRecord, so that the view has it when it takes up
        // the record.
        view.pages_before = batch.numbering == BatchNumbering::Through ? pages : 0;
        ShowRecord(view, item);
        // Whether there is anything to print is known only once the view has taken up the record.
        // One empty record is enough to set the flag for the whole batch.
        batch.some_empty |= view.empty;
        if (view.empty) continue;
        // The name is asked for after ShowRecord, so that it can be that of this record.
        if (!one_document) document.emplace(request.choice, View_Services().status_text(view));
        // Each call counts as one page, whatever its arguments; the count runs on over all
        // records.
        document->progress = [&](std::int64_t, std::int64_t) { ++pages, show_count(); };
        document->Print(view, request.range);
        if (!one_document) document->Finish();
    }
    return one_document ? document->Finish() : std::string();
}

// The batch is detached while the old record is shown again, so that the view treats it as an
// ordinary change. The view's record and the program's may differ, so the current one is set once
// more after ShowRecord has moved it.
void End(ViewState& view, BatchPrintRecord& batch, BatchItem primary) {
    view.pages_before = 0;
    view.batch = nullptr;
    view.painting_allowed = true;
    ShowRecord(view, primary);
    Main_SetCurrent(*view.owner, batch.individual, batch.marriage);
    view.batch = &batch;  // the view may want to tell what wasn't printed
    Window_SendMessage(view.window, VIEW_BATCH_END);
}

// The view knows of the record for exactly as long as it lives.
class BatchScope {
  public:
    BatchScope(ViewState& view, BatchPrintRecord& batch) : view_(view) {
        view.batch = &batch;
        view.owner->batch_print = true;
    }
    ~BatchScope() {
        view_.batch = nullptr;
        view_.owner->batch_print = false;
    }
    // A copy would detach the batch when it dies, while the first scope is still in use.
    BatchScope(const BatchScope&) = delete;
    BatchScope& operator=(const BatchScope&) = delete;

  private:
    ViewState& view_;
};

}  // namespace

void Batch_Run(ViewState& view) {
    AppState& app = *view.owner;
    FamilyFile& file = *app.file;
    const bool has_lines = Style_GetValue(file, view.style, Opt::Field | 1) != 0;
    if (!has_lines && view.style_index != PermNotes && view.style != Style_GetPermanent(file, PermNotes))
        return;
    View_Services().close_find(app);
    // Declared before the scope and thus destroyed after it, so the view's pointer is cleared
    // while the record still exists.
    BatchPrintRecord batch{.individual = app.individual, .marriage = app.marriage};
    if (!View_Services().choose_batch(view)) return;
    for (std::uint32_t i = 0, count = Group_GetSize(file, GroupCommon); i < count; ++i)
        batch.members.push_back(Group_GetMember(file, GroupCommon, i).individual);

    // The record the view shows, which need not be the program's current one.
    const BatchItem primary{view.primary_individual, view.primary_marriage};
    const BatchScope scope(view, batch);
    std::string saved;
    Window_SendMessage(view.window, VIEW_BATCH_BEGIN);
    Print_RunGuarded(view, [&] {
        const std::optional<PrintRequest> request = Print_AskForBatch(view);
        // This leaves only the lambda: End still runs after a cancelled dialog, as the view has
        // already heard VIEW_BATCH_BEGIN.
        if (!request) return;
        // End allows painting again.
        view.painting_allowed = false;
        saved = PrintAll(view, batch, *request);
        MsgBox_TaskComplete();
    });
    End(view, batch, primary);
    if (!saved.empty()) StatusBar_TellSaved(app.status_bar, saved);  // the view has put its own text there
}

bool Print_NumbersPages(const ViewState& view) {
    if (view.batch) return view.batch->numbering != BatchNumbering::None;
    return view.Setting(Opt::PageNumbers) != 0;
}
