/*
 * Runs a page of input controls inside a view: scales them, shows a record's text in them and
 * stores what is typed. Notices go from Procedure through OnNotice to OnEdit, which keeps the
 * field being typed into in typed_ and has it stored by CommitField when the focus leaves. Storing
 * wraps that work, decides whether questions may be asked, and deals with refusals and errors.
 * While loading_ or storing_ is set, notices don't count as typing; undone_ keeps text that was
 * taken back. Create has to come before Layout, and after Close messages get default handling.
 */
#include "editors/more_about/about_page.h"

#include "editors/editor_services.h"
#include "editors/page/page_menus.h"
#include "model/fields/field_questions_dialog.h"
#include "platform/base/errors/error.h"
#include "platform/base/system.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/controls/tooltip.h"
#include "platform/ui/drawing/device.h"
#include "platform/ui/windows/input.h"
#include "search/find/find_dialog.h"
#include "storage/pages/undo_view.h"
#include "storage/styles/view_type.h"
#include "texts/editors.h"
#include "texts/shared.h"
#include "texts/undo.h"
#include "viewkit/command_ids.h"
#include "viewkit/controls/form_keys.h"
#include "viewkit/fastfields/completion_edit.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/help_aids.h"
#include "viewkit/view/view_messages.h"

namespace {

// Notes don't ask to be selected when Tab leads into them, but they have a limit as other fields.
bool IsEdit(Window control) {
    return Window_SendMessage(control, WM_GETDLGCODE) & DLGC_HASSETSEL ||
           Window_SendMessage(control, EM_GETLIMITTEXT) > 0;
}

}  // namespace

// ---- the window ----

void AboutPage::Create(const LogFont& font) {
    window_ = VkwDlg_Create(template_name_, view_.window, Procedure);
    if (!window_) Error(ErrorNoControl);
    font_ = font;
    // The places as designed are noted before anything moves; each Layout computes from them, so
    // rounding doesn't add up.
    places_ = DlgItems_Allocate(window_);
    SetUp();
    // Until the slot is set Procedure finds no page, so notices caused by SetUp get default
    // handling.
    Window_SetLong(window_, SLOT_DIALOG_RECORD, AsParam(this));
    Window_Show(window_);
}

void AboutPage::Layout(const Rect& place, double text) {
    FastField_HideButton(Item(current_));
    Window_Move(window_, place.left, place.top, place.width(), place.height());
    Rect form;
    DlgItems_FindRect(places_, window_, form);
    // Mapping 800 units at once keeps the fraction: 1400 pixels give 1.75 a unit, where mapping a
    // single unit would give a whole number.
    const Rect units = Dialog_MapRect({0, 0, 800, 800});
    const double room = place.width() - form.width() * text;
    // Spare width first widens the form, up to WidestForm times its scaled width, and half of the
    // rest becomes the left margin: with 400 to spare and 300 used, 50. A place that is too narrow
    // gives 0 for both. WidestForm mustn't be less than 1, or the bounds of std::clamp would be
    // reversed.
    const double wider = std::clamp(room, 0.0, form.width() * text * (WidestForm - 1));
    const PageScale across{stretches_, units.width() / 800.0, text, wider,
                           std::max(0, int(room - wider) / 2)};
    LogFont look = font_;
    look.height = DlgItems_Coordinate(text, look.height);
    const Font font = Font32_Create(look);
    for (const auto& [control, design] : places_) {
        if (control == window_) continue;
        // Both edges are scaled and the width is their difference, so controls that meet in the
        // design still meet after rounding.
        const int x = across.X(design.left);
        Window_SendMessage(control, WM_SETFONT, reinterpret_cast<WParam>(font), 1);
        Window_Move(control, x, DlgItems_Coordinate(text, design.top),
                    std::max(1, across.X(design.right) - x),
                    std::max(1, DlgItems_Coordinate(text, design.height())));
    }
    PlaceMore(across, text * units.height() / 800.0);
    Window_Invalidate(window_);
}

LResult AboutPage::Procedure(Window window, unsigned message, WParam wParam, LParam lParam) {
    auto* page = FromParam<AboutPage>(Window_GetLong(window, SLOT_DIALOG_RECORD));
    // Covers the time before Create has finished, after Close, and a view without a file; the code
    // below relies on all three.
    if (!page || page->closed_ || !page->view_.app.file)
        return VkwDlg_DefWndProc(window, message, wParam, lParam);
    if (page->OnMessage(message, wParam, lParam)) return 1;
    const auto control = FromParam<WindowHandle>(lParam);
    switch (message) {
        case WM_ERASEBKGND: return Window_SendMessage(page->view_.window, WM_ERASEBKGND, wParam);
        case WM_SETFOCUS: page->TakeFocus(); return 0;
        case WM_KEYDOWN: return page->OnKey(static_cast<int>(wParam));
        case WM_COMMAND:
            if (control)
                page->OnNotice(LoWord(wParam), HiWord(wParam), control);
            else if (LoWord(wParam) == IDOK)
                page->OnKey(VK_RETURN);  // from a control that doesn't offer its keys
            return 0;
        case WM_CTLCOLOREDIT:
            // A number that the program has made up, until the user types his own.
            if (Window_Id(control) != page->ref_number_ || Edit_IsModified(control) || !page->HasRecord() ||
                !Rec_RefNumIsAuto(page->File(), page->Record()))
                break;
            DC_SetTextColor(FromParam<DeviceHandle>(wParam), Color(ColorPending));
            return AsParam(Brush(ColorField));
    }
    return VkwDlg_DefWndProc(window, message, wParam, lParam);
}

void AboutPage::OnNotice(int id, int notification, Window control) {
    // Filling the fields sends the same notices as typing, and must not mark them as typed.
    if (loading_) return;
    // Edit notices start at EN_SETFOCUS, 256; those of buttons and combo boxes compared below are
    // small numbers.
    if (notification >= EN_SETFOCUS) return OnEdit(id, notification);
    const bool button = Window_SendMessage(control, WM_GETDLGCODE) & DLGC_BUTTON;
    // The kind of control has to be known, as the numbers overlap: 6 is BN_SETFOCUS for a button
    // but CBN_EDITUPDATE for a combo box.
    if (notification == (button ? int{BN_SETFOCUS} : int{CBN_SETFOCUS}))
        OnEdit(id, EN_SETFOCUS);
    else if (!storing_)
        OnControl(id, notification);
}

void AboutPage::OnEdit(int id, int notification) {
    // A question asked while storing can move the focus. The new place is noted, but nothing
    // starts a second storing.
    if (storing_) {
        if (notification == EN_SETFOCUS) current_ = id;
        return;
    }
    switch (notification) {
        case EN_KILLFOCUS:
            // Whoever goes to another program, to look something up, hasn't finished the field.
            if (id == typed_ && Task_IsActive()) CommitField();
            break;
        case EN_SETFOCUS:
            // If storing on EN_KILLFOCUS was refused and the user was told, refusal_told_ sends
            // him straight back without a second message. Otherwise storing is tried here. The
            // last test lets him go on if the failed attempt has dropped the text.
            if (id != typed_ && HasTypedText() && (refusal_told_ || !CommitField()) && HasTypedText())
                return FocusTo(typed_);
            OnFocus(id);
            break;
        case EN_UPDATE:
            if (id != current_)
                Focus_Set(Item(id));  // text that is dropped into a field comes without the focus
            // New typing ends the chance to bring back undone text, and a text refused earlier may
            // be tried again.
            if (IsStoredField(id)) typed_ = id;
            undone_ = {};
            refusal_told_ = false;
            OnTyping(id);
            break;
        case EN_MAXTEXT:
            MessageBeep();
            StatusBar_SetText(
                view_.app.status_bar, 0,
                Text_Format(String_Load(Text::FieldIsFull),
                            {static_cast<long long>(Window_SendMessage(Item(id), EM_GETLIMITTEXT))}));
            break;
    }
}

void AboutPage::OnFocus(int id) {
    // Undone text lasts while the focus is in its own field. After RememberRefused it also
    // survives one move to another field, which uses up the leaving flag; the next move drops it.
    if (id != undone_.control && !std::exchange(undone_.leaving, false)) undone_ = {};
    current_ = id;
    ShowStatus(true, true);
    Find_RefreshPage(view_.app, Item(id));
}

void AboutPage::ShowStatus(bool active, bool now) const {
    std::u16string text;
    // The status texts must be numbered in the order of the view kinds, starting with
    // AncestorTree.
    if (active) text = String_Load(Text::FirstViewStatus + view_.kind - AncestorTree);
    if (active && HasRecord() && HasSource()) text += u"  |  " + String_Load(Text::SourceHint);
    StatusBar_SetText(view_.app.status_bar, 0, text, now);
}

bool AboutPage::OnKey(int key) { return FormNav_HandleKey(window_, Item(current_), key); }

// ---- controls ----

bool AboutPage::IsReadOnly() const { return !HasRecord() || view_.app.archive_mode || File().IsReadOnly(); }

void AboutPage::SetVisible(int id, bool on) const {
    // Tests the control's own style bit, which is right even while the whole page is hidden.
    if (((Window_Style(Item(id)) & WS_VISIBLE) != 0) != on) Window_Show(Item(id), on ? SW_SHOW : SW_HIDE);
}

// Text that isn't stored yet stays: also that of a field which has just got it, while the last one is stored.
void AboutPage::SetField(int id, std::u16string_view text) const {
    // Equal text isn't set again, since that would put the caret back to the start.
    if (!Edit_IsModified(Item(id)) && Window_GetText(Item(id)) != text) Window_SetText(Item(id), text);
}

void AboutPage::SetTip(int id, int tip) const {
    const auto text = [tip](Window control) {
        return IsEdit(control) && !Window_GetText(control).empty() ? std::u16string() : Bubble_GetTip(tip);
    };
    Tooltip_Set(Item(id), text, TooltipKind::Help);
}

void AboutPage::FocusTo(int id) {
    // Posted because OnEdit calls this in the middle of a focus change. While another program is
    // active only current_ is set, and TakeFocus goes there later.
    if (Task_IsActive())
        Window_PostMessage(window_, WM_NEXTDLGCTL, reinterpret_cast<WParam>(Item(id)), 1);
    else
        current_ = id;
}

void AboutPage::TakeFocus() const {
    const Window control = Item(HasTypedText() ? typed_ : current_);
    const bool usable = Window_IsEnabled(control) && (Window_Style(control) & WS_VISIBLE);
    if (usable) return void(Focus_Set(control));  // selects nothing: typing goes on where it was
    // The wanted control is hidden or disabled, so the first child that Tab could reach takes the
    // focus. WS_DISABLED is in the mask but not in the result, so it must be off.
    for (const Window other : Window_Children(window_))
        if ((Window_Style(other) & (WS_TABSTOP | WS_VISIBLE | WS_DISABLED)) == (WS_TABSTOP | WS_VISIBLE))
            return void(Focus_Set(other));
}

Window AboutPage::FocusedEdit() const {
    const Window focus = Focus_Get();
    return Window_IsChild(window_, focus) && IsEdit(focus) ? focus : nullptr;
}

// ---- showing and storing ----

void AboutPage::Refresh() {
    const PageFlag loading(loading_);
    // Cleared here, so whoever wants to keep undone text must set it after Refresh, as Undo does.
    undone_ = {};
    Load();
    MoreAbout_ShowTitle(view_);
}

void AboutPage::Open() {
    // Typed text is discarded without storing; a caller who wants to keep it has to commit first.
    DropTypedText();
    Reload();
    if (Window_IsVisible(window_) && Task_IsActive() && Window_IsChild(view_.window, Focus_Get()))
        TakeFocus();
}

void AboutPage::Reload() {
    Refresh();
    AttachWords(&File());
}

// typed_ keeps its number after storing, so the control's modified mark decides.
bool AboutPage::HasTypedText() const { return typed_ && Edit_IsModified(Item(typed_)); }

void AboutPage::DropTypedText() {
    FastField_HideButton(Item(typed_));
    // The text itself stays in the control. Clearing the mark lets SetField replace it at the next
    // load.
    Edit_SetModified(Item(typed_), false);
}

void AboutPage::RememberRefused(int id, std::u16string text) { undone_ = {id, std::move(text), true}; }

bool AboutPage::Storing(const std::function<bool(bool ask)>& work) {
    if (IsReadOnly()) return true;
    // A question shown by the work can take the focus away and lead back here; the outer call is
    // still storing.
    if (storing_) return false;
    const PageFlag storing(storing_);
    // False in the background and while closing: the work must then decide without questions.
    const bool ask = view_.interactive && Task_IsActive();
    try {
        bool stored = false;
        Undo_StoreTyped(File(), [&] { stored = work(ask); });
        // Counts as told only if the user could be asked, so that a silent refusal is still
        // reported at the next attempt.
        refusal_told_ = !stored && ask;
        refused_.Stored();
        return stored;
    } catch (const ProgramError& error) {
        // For some errors the text stays in its field to be corrected. Otherwise it is dropped,
        // errors above LevelEndsCommand go on to the caller, and the rest end with the stored
        // state shown again.
        if (HasTypedText() && refused_.Stays(error, Item(typed_))) return false;
        DropTypedText();
        if (ErrorLevel(error.code()) > LevelEndsCommand) throw;
        Reload();
        return false;
    }
}

bool AboutPage::CommitField() {
    return !HasTypedText() || Storing([this](bool ask) {
        FastField_Learn(Item(typed_));
        return StoreField(typed_, ask);
    });
}

bool AboutPage::Commit() {
    // The typed field goes first; if it is refused, the rest isn't stored.
    return CommitField() && Storing([this](bool ask) { return StoreRest(ask); });
}

bool AboutPage::ShowRefusal() {
    TakeFocus();  // from behind another program, too
    return !refusal_told_ && Commit();
}

void AboutPage::Close() {
    // Makes Storing pass ask as false, so the last Commit can't open a question.
    view_.interactive = false;
    closing_ = true;
    const bool failed = Window_SendMessage(view_.app.main_window, MAIN_QUERY, QueryError) != 0;
    if (!failed) Error_Try([this] { Commit(); });
    // Set last, because Procedure stops serving the page from here on.
    closed_ = true;
}

bool AboutPage::StoreAsField(int id, FIELDCODE code, bool ask) {
    std::u16string text = Window_GetText(Item(id));
    // Unchanged text makes no undo action. A refusal returns before the modified mark is cleared,
    // so the field still counts as typed.
    if (text != Rec_GetFieldText(File(), Record(), code)) {
        DialogQuestions questions(File(), window_);
        const UndoAction action(File(), Undo::Typing);
        if (!Rec_SetFieldText(File(), Record(), code, 0, text, ask ? &questions : nullptr)) return false;
    }
    // Has to come before Refresh, which would otherwise leave the typed form in the field and not
    // what the record now holds.
    DropTypedText();
    Refresh();
    return true;
}

// ---- commands ----

// Text that is being typed goes back to what is stored, and comes again; everything else is the file's.
void AboutPage::Undo() {
    // A field that isn't stored by itself is left to the edit control's own undo.
    if (const Window edit = FocusedEdit(); edit && !IsStoredField(current_) && Edit_IsModified(edit)) {
        Window_SendMessage(edit, WM_UNDO);
    } else if (HasTypedText()) {
        // Copied before Refresh overwrites the field. With "Ann" typed over a stored "Anna", the
        // first undo shows "Anna" and keeps "Ann"; the next brings "Ann" back, marked as typed.
        const std::u16string text = Window_GetText(Item(typed_));
        DropTypedText();
        Refresh();
        undone_ = {typed_, text};
    } else if (const auto [control, text, leaving] = undone_; control) {
        // The binding above is a copy, so the text survives when notices from these calls clear
        // undone_.
        Focus_Set(Item(control));
        Window_SetText(Item(control), text);
        Edit_SetModified(Item(control));
    } else if (Undo_GetAction(File()) != 0) {
        Undo_Toggle(File());
        Reload();
    }
}

void AboutPage::UpdateUndo(Menu menu, bool right_click) const {
    const Window edit = FocusedEdit();
    // Follows the cases in Undo, so that the menu names what the command will do. With text in
    // undone_ it offers to bring the typing back.
    if (HasTypedText() || undone_.control || (edit && Edit_IsModified(edit)))
        (right_click ? Undo_SetPopupMenuText : Undo_SetMenuText)(menu, CommandUndo, !undone_.control,
                                                                 Undo::Typing);
    else
        (right_click ? Undo_UpdatePopupMenu : Undo_UpdateMenu)(&File(), menu, CommandUndo);
}

bool AboutPage::TakesCommand(int command) const {
    return Command_IsAboutText(command) || command == CommandSelectAll;
}

void AboutPage::OnMenuCommand(int command) {
    if (Page_RunTextCommand(FocusedEdit(), command)) return;
    if (command == CommandUndo && !IsReadOnly()) Undo();
    if (!Page_IsPrintCommand(command) || !HasRecord()) return;
    const bool notes = view_.kind == NotesPage || view_.kind == MarriageNotesPage;
    if (command == CommandPageSetup)
        Telemetry(notes ? "Menu->File(Vwnotes)" : "Menu->File(Vwfacts)", "Print Setup");
    if (command == CommandBatchPrint && notes) Telemetry("Print", "View Notes(Batch)");
    Editor_Services().print_page(view_.app, command);
}

void AboutPage::UpdateMenu(Menu popup) {
    // The general state comes first; the cases below then change it for this page.
    Page_UpdateMenu(popup);
    switch (Menu_GetPopupKey(popup)) {
        case PopupFile:
            if (Vkw_Edition() == EditionSleuth) Page_Gray(popup, {CommandPrint});  // it prints only charts
            break;
        case PopupEdit:
            Page_UpdateEditMenu(popup, FocusedEdit(), IsReadOnly());
            if (!IsReadOnly()) UpdateUndo(popup, false);
            break;
        case PopupView:
            Page_Gray(popup, {CommandPageLines, CommandZoom});
            Menu_Enable(popup, CommandSource, HasRecord() && HasSource());
            break;
        case PopupPicture: Page_OfferPictures(popup, !IsReadOnly()); break;
        case PopupPeople:
        case PopupFixRelations:
            // All are greyed first, then the three commands this page still offers are enabled
            // again; the order matters.
            Menu_GrayAll(popup);
            for (const int command : {CommandRelationshipCalculator, CommandSoundexCalculator, CommandFind})
                Menu_Enable(popup, command);
            break;
        default: break;
    }
}
