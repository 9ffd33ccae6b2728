#include "viewkit/printing/print_run.h"

#include "model/names/name_format.h"
#include "model/names/record_names.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/ui/dialogs/msgbox.h"
#include "texts/shared.h"
#include "texts/viewkit.h"
#include "viewkit/printing/print_dialogs.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_services.h"

namespace {

// Trees keep their boxes and only leave them empty; these two are laid out as forms.
void SetBlank(ViewState& view, bool blank) {
    if (std::exchange(view.blank_boxes, blank) == blank) return;
    if (view.type == CalendarView || view.type == GroupSheet) View_Rebuild(view);
}

std::u16string TitleOf(const ViewState& view) {
    if (view.printing.title) return String_Load(view.printing.title);
    // The pages of the editors are printed by a group sheet that nobody sees.
    if (view.type != GroupSheet || view.owner->view_kind == GroupSheet)
        return View_Services().status_text(view);
    return Text_Format(
        String_Load(Text::ViewOfPerson),
        {Print_NameOfShown(view), Rec_IndName(*view.owner->file, view.primary_individual, NameFull)});
}

// The sheets at the corners of a large tree often have nothing on them. False: the user gives up.
bool AskForEmptySheets(ViewState& view, SheetRange& range) {
    std::vector<int> empty = Print_FindEmptySheets(view, range);
    if (empty.empty()) return true;
    const int answer = MsgBox_StringId(view.window, Text::AskForEmptySheets,
                                       MB_YESNOCANCEL | MB_ICONQUESTION | MB_DEFBUTTON2, {},
                                       {static_cast<long long>(empty.size())});
    if (answer == IDNO) range.without = std::move(empty);
    return answer != IDCANCEL &&
           !Print_SheetOrder(view.pages_across, view.pages_down, view.page_metrics, range).empty();
}

}  // namespace

void Print_RunGuarded(ViewState& view, const std::function<void()>& job) {
    try {
        job();
    } catch (const ProgramError& error) {
        if (ErrorLevel(error.code()) > LevelEndsCommand) throw;
    }
    Window_Invalidate(view.window);  // it wasn't painted meanwhile
}

void Print_RunCommand(ViewState& view, bool without_dialog) {
    if (view.empty) return;
    std::optional<PrintRequest> request =
        without_dialog ? PrintRequest{Print_SettingsFromStyle(view)} : Print_RunPrintDialog(view);
    if (!request || view.empty) return;
    Print_RunGuarded(view, [&] {
        SetBlank(view, request->blank);
        if (!AskForEmptySheets(view, request->range)) return;
        PrintDocument document(request->choice, TitleOf(view));
        document.Print(view, request->range);
        document.Finish();
        MsgBox_TaskComplete();
    });
    SetBlank(view, false);
}

void Print_RunPageSetup(ViewState& view) {
    if (view.owner->file) Print_RunSetupDialog(view);
}
