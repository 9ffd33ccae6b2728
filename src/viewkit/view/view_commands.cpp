/*
 * Carries out the commands of a view. View_OnCommand ends a pending move and help mode, then lets
 * Run work inside View_TryCommand, and rebuilds the view if that reports an error. Run looks in
 * the table of dialogs first, then among the commands handled here, and takes what is left for a
 * verb on the selected object. The handlers share the ViewState, change it together with the style
 * or records in the family file, and finish with a repaint, a new layout or a full rebuild.
 */
#include "viewkit/view/view_commands.h"

#include <algorithm>
#include <iterator>
#include <optional>

#include "model/people/attachment_list.h"
#include "platform/base/errors/error.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/dialogs/msgbox.h"
#include "platform/ui/windows/application.h"
#include "storage/pages/undo.h"
#include "storage/styles/style.h"
#include "storage/styles/view_type.h"
#include "texts/shared.h"
#include "texts/undo.h"
#include "texts/viewkit.h"
#include "viewkit/dialogs/zoom_dialog.h"
#include "viewkit/printing/print_batch.h"
#include "viewkit/printing/print_run.h"
#include "viewkit/printing/print_settings.h"
#include "viewkit/view/view_base.h"
#include "viewkit/view/view_geometry.h"
#include "viewkit/view/view_input.h"
#include "viewkit/view/view_paint.h"
#include "viewkit/view/view_services.h"

namespace {

// ---- dialogs of others ----

enum class After { Nothing, Layout, Rebuild };
enum class Needs { Nothing, Tree, Object, PlacedPicture };
struct DialogRule {
    int command;
    After after;  // what a change asks for
    Needs needs;
};
// A command listed here never reaches the switch in Run, so a row added for one that is handled
// there takes it over.
constexpr DialogRule kDialogs[] = {
    {CommandMoreAboutObject, After::Rebuild, Needs::Object},
    {CommandPictureFromFile, After::Nothing, Needs::Tree},
    {CommandPictureFromCd, After::Nothing, Needs::Tree},
    {CommandPictureFromScanner, After::Nothing, Needs::Tree},
    {CommandPictureFromScrapbook, After::Nothing, Needs::Tree},
    {CommandInsertCaption, After::Layout, Needs::Nothing},
    {CommandBackgroundPicture, After::Rebuild, Needs::Nothing},
    {CommandPictureCaption, After::Layout, Needs::PlacedPicture},
    {CommandPictureProperties, After::Layout, Needs::PlacedPicture},
    {CommandItems, After::Rebuild, Needs::Nothing},
    {CommandTitle, After::Rebuild, Needs::Nothing},
    {CommandGenerations, After::Rebuild, Needs::Nothing},
    {CommandOptions, After::Rebuild, Needs::Nothing},
    {CommandPeopleToInclude, After::Rebuild, Needs::Nothing},
    {CommandFormat, After::Rebuild, Needs::Nothing},
    {CommandBoxStyles, After::Rebuild, Needs::Nothing},
    {CommandTextStyles, After::Rebuild, Needs::Nothing},
    {CommandMaximumWidths, After::Rebuild, Needs::Nothing},
    {CommandSort, After::Rebuild, Needs::Nothing},
};

// 0 stands for no object. An empty view gives it without asking the window.
RecordNo SelectedObject(const ViewState& view) {
    return view.empty ? 0 : static_cast<RecordNo>(Window_SendMessage(view.window, VIEW_GET_OBJECT));
}

bool Has(const ViewState& view, Needs needs) {
    switch (needs) {
        case Needs::Nothing: return true;
        case Needs::Tree: return View_IsAncDescTree(view.type);
        case Needs::Object: return SelectedObject(view) != 0;
        // selected_picture is an index, so 0 counts as a selection and -1 means none; the window
        // must also name a record for it.
        case Needs::PlacedPicture: return view.selected_picture >= 0 && SelectedObject(view) != 0;
    }
    return false;
}

void RecordUse(const ViewState& view, int command) {
    if (command == CommandPeopleToInclude) Telemetry("Menu->Contents", "Ind to Include");
    if (command == CommandTextStyles)
        Telemetry("Menu->Format", "Text Styles", ToUtf8(String_Load(ViewType_UsageName(view.type))));
}

void RunDialog(ViewState& view, const DialogRule& rule) {
    const auto* dialog = View_FindDialog(view, rule.command);
    // A dialog that isn't entered for this view, or whose need isn't met, makes the command do
    // nothing, and no use of it is recorded.
    if (!dialog || !Has(view, rule.needs)) return;
    RecordUse(view, rule.command);
    if (!(*dialog)(view)) return;
    if (rule.needs == Needs::PlacedPicture) View_Services().load_pictures(view);
    if (rule.after == After::Layout) View_RebuildLayout(view);
    if (rule.after == After::Rebuild) View_Rebuild(view);
}

// ---- commands of the view base ----

void TogglePageLines(ViewState& view) {
    view.page_lines = !view.page_lines;
    if (FamilyFile* file = view.owner->file.get()) {
        Undo_BeginAction(*file, Undo::PageLines);
        Style_SetValue(*file, view.style, Opt::PageLines, view.page_lines);
    }
    Window_Invalidate(view.window);
}

// To the next level beside the one in force. Fit is never reached this way, but left.
void StepZoom(ViewState& view, bool in) {
    // At Fit zoom_level is 0, so the step starts from the computed zoom, kept in hundredths of a
    // level: 8750 counts as 87.
    const int now = view.zoom_level ? view.zoom_level : view.zoom / 100;
    // The first entry is Fit, hence skipped. It still lies before first, so stepping down from the
    // lowest level lands on a valid iterator, which the check below answers with a beep.
    const auto first = std::next(std::begin(ZoomLevels)), end = std::end(ZoomLevels);
    auto level = std::find_if(first, end, [&](int each) { return each >= now; });
    if (level == end) return;
    // level is now the first one not below the zoom. Going out takes the one before. Going in
    // takes level itself when the zoom lies between two, and the one after when it is exactly in
    // force: with levels 75 and 100, a fitted 87 goes in to 100 and out to 75.
    if (!in)
        --level;
    else if (*level == view.zoom_level)
        ++level;
    if (level < first || level == end)
        MessageBeep();
    else
        View_SetZoom(view, *level);
}

void ResetBoxes(ViewState& view) {
    if (MsgBox_StringId(view.window, Text::ResetsBoxes, MB_OKCANCEL | MB_ICONEXCLAMATION) != IDOK) return;
    FamilyFile& file = *view.owner->file;
    UndoAction action(file, Undo::TreeFormat);
    Style_SetBytes(file, view.style, Opt::MovedBoxes, {});
    action.Keep();
    View_UpdateMovedFlag(view);
    view.selected_picture = -1;
    View_Rebuild(view);
}

void DeletePicture(ViewState& view) {
    FamilyFile* file = view.owner->file.get();
    if (!file || file->IsReadOnly() || !View_IsAncDescTree(view.type) || !Has(view, Needs::PlacedPicture))
        return;
    if (MsgBox_StringId(view.window, Text::AskDeletePicture, MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2) !=
        IDYES)
        return;
    // The record number is fetched while the picture is still selected and placed; detaching it
    // needs the number after remove_picture has run.
    const RecordNo picture = SelectedObject(view);
    UndoAction action(*file, Undo::DeletePicture);
    View_Services().remove_picture(view);
    View_UpdateMovedFlag(view);
    Rec_DetachAttch(*file, picture);
    // Kept only when both the chart and the attachment record are done, so the two belong to one
    // undo step.
    action.Keep();
    view.selected_picture = -1;
    Window_SendMessage(view.window, VIEW_PICTURE_DELETED);
    View_Services().load_pictures(view);
    View_RebuildLayout(view);
}

void Undo(ViewState& view) {
    AppState& owner = *view.owner;
    if (!owner.file || owner.file->IsReadOnly() || Cache_GetUndoState(*owner.file) == UndoNothing) return;
    FamilyFile& file = *owner.file;
    // Read before the toggle, which may change the undo state that the number comes from.
    const int action = Undo_GetAction(file);
    Undo_Toggle(file);
    View_UpdateMovedFlag(view);
    // The current individual and marriage are set back from the owner's saved pair, and the view
    // takes them over before the rebuild at the end.
    if (action == Undo::DeleteSelected) {
        owner.individual = owner.undo_individual;
        owner.marriage = owner.undo_marriage;
        View_TakeCurrent(view);
        Undo_BeginAction(file, 0);
    }
    switch (action) {
        case Undo::Zoom:
            // The exchange puts the stored level in force and hands View_Relayout the level that
            // was left, which it needs to treat leaving Fit differently.
            return View_Relayout(view, true, std::exchange(view.zoom_level, View_StoredZoom(view)));
        case Undo::PageLines:
            view.page_lines = Style_GetValue(file, view.style, Opt::PageLines) != 0;
            return Window_Invalidate(view.window);
        case Undo::PrinterSettings: return Print_SetupView(view, false);
    }
    View_Rebuild(view);
}

// What the object's server offers, and what the program does with pictures.
void RunVerb(ViewState& view, int command) {
    const std::optional<int> verb = View_VerbOfCommand(command);
    const RecordNo object = verb ? SelectedObject(view) : 0;
    if (!object) return;
    ViewPlace place;
    Window_SendMessage(view.window, VIEW_GET_OBJECT_PLACE, 0, AsParam(&place));
    // What changes its size is told by MAIN_OBJECT_CHANGED.
    if (View_Services().run_object(view, object, View_RectToDevice(view, place), *verb))
        Window_Invalidate(view.window);
}

// Tells one pending action from the next. Nothing while none is.
void Run(ViewState& view, int command) {
    if (const auto rule = std::ranges::find(kDialogs, command, &DialogRule::command);
        rule != std::end(kDialogs))
        return RunDialog(view, *rule);
    switch (command) {
        case CommandPrint:
        case CommandPrintNow: return Print_RunCommand(view, command == CommandPrintNow);
        case CommandBatchPrint: return Batch_Run(view);
        case CommandPageSetup: return Print_RunPageSetup(view);
        case CommandPublish: return View_ExportText(view);
        case CommandUndo: return Undo(view);
        case CommandCopy:
            if (const RecordNo object = SelectedObject(view))
                return View_Services().copy_object(view, object);
            return View_CopyToClipboard(view);
        case CommandPageLines: return TogglePageLines(view);
        case CommandZoom: return ZoomDlg_Run(view);
        case CommandZoomIn:
        case CommandZoomOut: return StepZoom(view, command == CommandZoomIn);
        case CommandResetBoxes: return ResetBoxes(view);
        case CommandDelete: return DeletePicture(view);
    }
    RunVerb(view, command);
}

}  // namespace

bool View_LacksDialog(const ViewState& view, int command) {
    return std::ranges::find(kDialogs, command, &DialogRule::command) != std::end(kDialogs) &&
           !View_FindDialog(view, command);
}

void View_OnCommand(ViewState& view, int command) {
    View_FinishMove(view);
    // One command ends help mode, whichever it is. Undo and copy are then only passed on as a help
    // message; other commands are carried out as usual.
    if (std::exchange(view.owner->help_mode, false)) {
        constexpr int leave_help_mode = 8002;
        Window_PostMessage(view.owner->main_window, HelpMessage(), leave_help_mode);
        if (command == CommandUndo || command == CommandCopy) {
            Window_PostMessage(view.owner->main_window, HelpMessage(), 0, command);
            return;
        }
    }
    view.last_command = command;
    // After an error the command may have stopped halfway, so what the view shows is built again.
    if (!View_TryCommand([&] { Run(view, command); })) View_Rebuild(view);
}

bool View_TryCommand(const std::function<void()>& command) {
    try {
        command();
        return true;
    } catch (const ProgramError& error) {
        // Graver errors than one command can end go on to the caller, as do exceptions of other
        // types. ErrorNothingToDo counts as success, which spares the view a rebuild.
        if (ErrorLevel(error.code()) > LevelEndsCommand) throw;
        return error.code() == ErrorNothingToDo;
    }
}

std::optional<int> View_VerbOfCommand(int command) {
    switch (command) {
        case CommandContrast: return VerbContrast;
        case CommandEditPicture: return VerbEdit;
        case CommandViewPicture: return VerbView;
        case CommandRetakePicture: return VerbRetake;
    }
    if (command < CommandFirstVerb || command > CommandLastVerb) return std::nullopt;
    return command - CommandFirstVerb;
}

void View_PlacePictureAtCentre(ViewState& view, RecordNo attachment) {
    view.selected_picture = -1;
    const ViewPoint centre = View_WindowCentre(view);
    const Size size = View_Services().object_size(*view.owner->file, attachment);
    // Kept from before the placing, because place_picture may shift the centring.
    const Point centring = view.centring;
    View_Services().place_picture(view, {centre.x - size.cx / 2, centre.y - size.cy / 2}, attachment);
    // The chart may begin on another page now: the window keeps showing the same part of it.
    const ScrollPosition scrolled = View_GetScrollPos(view);
    // If the centring grew from 0 to 9600, every place lies 9600 further on, and so must the
    // scroll position.
    View_SetScrollPos(view,
                      {scrolled.x + view.centring.x - centring.x, scrolled.y + view.centring.y - centring.y});
    Window_Invalidate(view.window);
}
