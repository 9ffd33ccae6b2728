// Dialogs: making them from templates, running them, and what their windows do by themselves.

#include "platform/ui/dialogs/dialog.h"

#include <QApplication>
#include <QFontMetricsF>
#include <algorithm>

#include "platform/ui/controls/controls.h"
#include "platform/ui/controls/spoken_names.h"
#include "platform/ui/drawing/device.h"
#include "platform/ui/internal/controls.h"
#include "platform/ui/internal/dialog.h"
#include "platform/ui/internal/painting.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"

namespace {

// Create reads this while it makes the controls, so a change doesn't reach dialogs that are
// already open.
bool help_offered = true;

constexpr char DialogClass[] = "Dialog";

// Pixels of four units across and eight down: an average letter of the desktop's font.
struct Base {
    double x;
    double y;
};
// The width is the mean over all 52 letters and stays fractional: letters that take 364 pixels
// together give 7.0. The font is read anew on each call, so a changed application font counts from
// the next dialog on.
Base BaseUnits() {
    const QFontMetricsF metrics(QApplication::font());
    static const QString letters = QStringLiteral("ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz");
    return {metrics.horizontalAdvance(letters) / letters.size(), metrics.height()};
}

// Rounds the edges, not the width and height, so controls that share an edge in units share it in
// pixels too. With 7 pixels to four units, 3 to 6 becomes 5 to 11: 6 pixels wide, though a width
// of 3 rounded alone would give 5.
Rect ToPixels(const Rect& units) {
    const Base base = BaseUnits();
    const auto x = [&](int unit) { return static_cast<int>(std::lround(unit * base.x / 4)); };
    const auto y = [&](int unit) { return static_cast<int>(std::lround(unit * base.y / 8)); };
    return {x(units.left), y(units.top), x(units.right), y(units.bottom)};
}

// Moves the rectangle without resizing it. On a desktop from 0 to 1000, a place from 900 to 1200
// moves by -200. One that is too wide, from 100 to 1300, moves by only -100: the left and top
// edges win, and the rest hangs over on the right or below.
Rect KeptOnDesktop(Rect place) {
    const Rect desktop = Window_DesktopRect();
    const int dx = std::max(desktop.left - place.left, std::min(0, desktop.right - place.right));
    const int dy = std::max(desktop.top - place.top, std::min(0, desktop.bottom - place.bottom));
    return place.moved(dx, dy);
}

Rect OverOwner(Window owner, Size size) {
    const Window top = Window_TopLevel(owner);
    const Rect around =
        top && Window_IsVisible(top) && !Window_IsMinimized(top) ? Window_Rect(top) : Window_DesktopRect();
    const int x = around.left + (around.width() - size.cx) / 2;
    // A third of the spare height goes above: a dialog 300 high over an owner 600 high starts 100
    // below its top.
    const int y = around.top + (around.height() - size.cy) / 3;
    return KeptOnDesktop({x, y, x + size.cx, y + size.cy});
}

// While the controls are made, the dialog's own procedure is only asked how rows that it draws are.
LResult BeforeInit(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    const WindowRecord* record = Window_Record(dialog);
    const WindowProc procedure = record && record->dialog ? record->dialog->procedure : nullptr;
    // Any other message would reach the procedure before its WM_INITDIALOG, which is promised to
    // come first.
    if (procedure && (message == WM_MEASUREITEM || message == WM_COMPAREITEM))
        return procedure(dialog, message, wParam, lParam);
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

// Everything up to WM_INITDIALOG.
Window Create(const DialogTemplate& form, Window owner, WindowProc procedure, LParam data,
              ModalScope* modal) {
    static const int registered =
        RegisterClass({.name = DialogClass, .background = BACKGROUND_FACE, .procedure = VkwDlg_DefWndProc});
    static_cast<void>(registered);
    const Rect size = ToPixels({0, 0, form.units.cx, form.units.cy});
    const bool child = form.style & WS_CHILD;
    const Rect place = child ? size : OverOwner(owner, {size.right, size.bottom});
    // Made hidden even when the template says visible, so that it doesn't appear half filled. The
    // style is looked at again at the end.
    const Window dialog = Window_CreateEx(0, DialogClass, form.title, form.style & ~WS_VISIBLE, place.left,
                                          place.top, place.width(), place.height(), owner, 0);
    WindowRecord* record = Window_Record(dialog);
    if (!record) return nullptr;
    // Shared, because VkwDlg_Box still reads the result from it after the window may be gone.
    record->dialog = std::make_shared<DialogState>();
    record->dialog->name = form.name;
    record->dialog->modal = modal;
    record->dialog->procedure = procedure;
    Window_SetProcedure(dialog, BeforeInit);
    if (modal) record->frame->setWindowModality(Qt::ApplicationModal);
    try {
        for (const DialogItem& item : form.items) {
            const Rect at = ToPixels(item.units);
            const Window control = Window_CreateEx(0, item.class_name, item.text, item.style, at.left, at.top,
                                                   at.width(), at.height(), dialog, item.id);
            // One control that fails gives up the whole dialog; the caller gets none instead of an
            // incomplete one.
            if (!control) {
                Window_Destroy(dialog);
                return nullptr;
            }
            if (!item.spoken_name.empty()) Control_SetSpokenName(control, item.spoken_name);
            if (item.id == ID_HELP && !help_offered) Window_Enable(control, false);
            // The low four bits are a number for the button's type, not separate flags, so they
            // are compared as a whole. If a template has several default buttons, the last one
            // counts.
            if (item.class_name == "BUTTON" && (item.style & 0xF) == BS_DEFPUSHBUTTON) {
                record->dialog->default_id = item.id;
                record->dialog->shown_default = control;
            }
        }
        Window_ReplaceTextTokens(dialog);
        // Has to come before WM_INITDIALOG is sent, or BeforeInit would swallow it.
        Window_SetProcedure(dialog, procedure ? procedure : VkwDlg_DefWndProc);
        const Window first = Dialog_NextControl(dialog, nullptr, false);
        const bool by_default =
            Window_SendMessage(dialog, WM_INITDIALOG, reinterpret_cast<WParam>(first), data);
        // The procedure may have called Dialog_End already. The dialog then comes back still
        // hidden, and VkwDlg_Box takes the result from its state without running the loop.
        if (!Window_Is(dialog) || record->dialog->ended) return dialog;
        Control_TakeNames(dialog);
        // An answer of 0 means that the procedure has placed the focus itself. A page inside
        // another window leaves the focus where it is.
        if (by_default && !child) {
            // Asked again: now that the dialog is filled, another choice of the first group may be on.
            const Window start = Dialog_NextControl(dialog, nullptr, false);
            record->last_focus = start;
            // Selects the whole text of an edit field, so that typing replaces it.
            if (Window_SendMessage(start, WM_GETDLGCODE) & DLGC_HASSETSEL)
                Window_SendMessage(start, EM_SETSEL, 0, -1);
        }
        // A page must not take the activation from the window that holds it.
        if (form.style & WS_VISIBLE) Window_Show(dialog, child ? SW_SHOWNOACTIVATE : SW_SHOW);
    } catch (...) {
        // An error in a handler must not leave a half-made dialog behind.
        Window_Destroy(dialog);
        throw;
    }
    // Showing the window runs handlers too, and they may have destroyed it.
    return Window_Is(dialog) ? dialog : nullptr;
}

// Null for a window that is gone and for one that isn't a dialog. The pointer doesn't keep the
// state alive.
DialogState* StateOf(Window dialog) {
    const WindowRecord* record = Window_Record(dialog);
    return record ? record->dialog.get() : nullptr;
}

}  // namespace

int VkwDlg_Box(std::string_view name, Window owner, WindowProc procedure, LParam data) {
    Ui_Initialize();
    const DialogTemplate* form = Dialog_LoadTemplate(name);
    if (!form) return -1;
    Capture_Release();  // or no click would reach the dialog
    ModalScope modal(owner);
    // Cleans up on every way out, errors included. The owner is released before the dialog is
    // destroyed, as in Dialog_End; after a normal end this is the second release.
    struct Closing {
        ModalScope& modal;
        Window dialog = nullptr;
        ~Closing() {
            EvenWhenFailing([&] {
                modal.release();
                Window_Destroy(dialog);
            });
        }
    };
    int result = -1;
    {
        Closing closing{modal};
        const Window dialog = closing.dialog = Create(*form, owner, procedure, data, &modal);
        if (!dialog) return -1;
        const std::shared_ptr<DialogState> state = Window_Record(dialog)->dialog;  // outlives the window
        if (!state->ended) {
            Window_Show(dialog);
            // Also stops when the window was destroyed without Dialog_End, or the loop would wait
            // for an answer that can't come.
            Modal_Loop([&] { return state->ended || !Window_Is(dialog); });
        }
        // The scope is local to this call, so the state must not lead a late Dialog_End to it.
        state->modal = nullptr;
        if (!state->ended) Session_GiveUpQuestion();
        // Without Dialog_End the answer stays -1, the same as for a missing template.
        if (state->ended) result = state->result;
    }
    // Stands after the inner block, so the dialog is gone and its owner released before a kept
    // error is raised to the caller.
    Exception_RaiseKept();
    return result;
}

Window VkwDlg_Create(std::string_view name, Window owner, WindowProc procedure, LParam data) {
    Ui_Initialize();
    const DialogTemplate* form = Dialog_LoadTemplate(name);
    // Without a scope the dialog isn't application modal, and the call returns without running a
    // loop.
    return form ? Create(*form, owner, procedure, data, nullptr) : nullptr;
}

// Only marks and hides the dialog, so the handler that called this can go on using the window. The
// first call counts; later ones change nothing.
void Dialog_End(Window dialog, int result) {
    DialogState* state = StateOf(dialog);
    if (!state || state->ended) return;
    state->ended = true;
    // Keeps the low 16 bits with their sign: 65535 becomes -1 and 70000 becomes 4464.
    state->result = static_cast<std::int16_t>(result);
    if (state->modal) state->modal->release();  // the owner becomes active before the dialog goes
    Window_Hide(dialog);
    // Modal_Loop has to wake to see that its condition has changed.
    Queue_Wake();
}

LResult VkwDlg_DefWndProc(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    DialogState* state = StateOf(dialog);
    switch (message) {
        // Tells Create to choose the first control itself.
        case WM_INITDIALOG: return 1;
        case WM_CLOSE:
            // Closing acts like a click on Cancel, since the high word 0 is BN_CLICKED. The
            // procedure decides what follows: if it ignores IDCANCEL, the dialog stays open.
            Window_PostMessage(dialog, WM_COMMAND, IDCANCEL,
                               reinterpret_cast<LParam>(Dialog_Item(dialog, IDCANCEL)));
            return 0;
        case WM_COMMAND:
            // Help also sends other notifications, such as for the focus, and those must not open
            // the topic.
            if (LoWord(wParam) == ID_HELP && HiWord(wParam) == BN_CLICKED) DlgBoxPostHelpMsg(dialog);
            return 0;
        case WM_SETFOCUS:
            // The dialog itself has no use for the focus and passes it on to its first control.
            if (const Window first = Dialog_NextControl(dialog, nullptr, false)) Dialog_GoTo(first);
            return 0;
        case WM_NEXTDLGCTL: {
            // With lParam set, wParam is the control to go to. Otherwise wParam is a direction: 0
            // for the next control, anything else for the previous one.
            Window to = reinterpret_cast<Window>(wParam);
            if (!lParam) to = Dialog_NextControl(dialog, Focus_Get(), wParam != 0);
            if (to) Dialog_GoTo(to);
            return 0;
        }
        case WM_ERASEBKGND: {
            const LResult brush = Window_SendMessage(dialog, WM_CTLCOLORDLG, wParam, AsParam(dialog));
            // No brush from the procedure: the default procedure paints the background.
            if (!brush) break;
            G32_FillRect(FromParam<DeviceHandle>(wParam), Window_ClientRect(dialog),
                         FromParam<const BrushHandle>(brush));
            return 1;
        }
        case WM_GETFONT: {
            const LResult font = Window_DefProc(dialog, message, wParam, lParam);
            return font ? font : AsParam(Font32_Stock(SYSTEM_FONT));
        }
        case DM_GETDEFID: return state ? state->default_id : 0;
        case DM_SETDEFID:
            if (state) {
                state->default_id = static_cast<int>(wParam);
                // Handled as if the focus had just moved, so the new default takes effect at once;
                // with no focus anywhere, the dialog stands in.
                Dialog_FocusMoved(Focus_Get() ? Focus_Get() : dialog);
            }
            return 1;
    }
    return Window_DefProc(dialog, message, wParam, lParam);
}

void Dialog_OfferHelp(bool offered) { help_offered = offered; }

void DlgBoxPostHelpMsg(Window dialog) {
    const std::u16string topic = Dialog_GetItemText(dialog, ID_HELP_TOPIC);
    // Text that is empty or no number gives 0, and then nothing is posted.
    const int number = QString::fromStdU16String(topic).trimmed().toInt();
    if (number) Window_PostMessage(GlobalWnd(), HelpMessage(), 0, number);
}

// ---- controls by their ids ----

Window Dialog_Item(Window dialog, int id) { return Window_Item(dialog, id); }
void Dialog_SetItemText(Window dialog, int id, std::u16string_view text) {
    Window_SetText(Window_Item(dialog, id), text);
}
std::u16string Dialog_GetItemText(Window dialog, int id) { return Window_GetText(Window_Item(dialog, id)); }
LResult Dialog_SendItem(Window dialog, int id, unsigned message, WParam wParam, LParam lParam) {
    return Window_SendMessage(Window_Item(dialog, id), message, wParam, lParam);
}
void Dialog_Check(Window dialog, int id, int state) { Dialog_SendItem(dialog, id, BM_SETCHECK, state); }
int Dialog_IsChecked(Window dialog, int id) {
    return static_cast<int>(Dialog_SendItem(dialog, id, BM_GETCHECK));
}

// ---- placing ----

void Dialog_Center(Window dialog) {
    const Rect place =
        OverOwner(Window_Parent(dialog), {Window_Rect(dialog).width(), Window_Rect(dialog).height()});
    Window_MoveTo(dialog, place.left, place.top);
}

void Dialog_Stagger(Window dialog, int dx, int dy) {
    const Rect size = Window_Rect(dialog);
    const Rect owner = Window_Rect(Window_TopLevel(Window_Parent(dialog)));
    // Near the edge of the desktop the offsets give way, so the dialog may stand closer to the
    // owner's corner than asked.
    const Rect place = KeptOnDesktop(
        {owner.left + dx, owner.top + dy, owner.left + dx + size.width(), owner.top + dy + size.height()});
    Window_MoveTo(dialog, place.left, place.top);
}

Rect Dialog_MapRect(const Rect& units) {
    // Measuring the font needs Qt's application object, and a caller may come here before any
    // dialog was made.
    Ui_Initialize();
    return ToPixels(units);
}

// A snapshot, to be taken before the page is first resized. It holds the dialog and its direct
// children, not windows inside those, and is empty when the dialog doesn't exist.
DlgItems DlgItems_Allocate(Window dialog) {
    DlgItems items;
    if (const WindowRecord* record = Window_Record(dialog)) {
        items.emplace_back(dialog, Window_ClientRect(dialog));
        for (const WindowRecord* control : record->children)
            items.emplace_back(control->handle, control->place);
    }
    return items;
}

// Leaves the caller's rectangle untouched when it answers false.
bool DlgItems_FindRect(const DlgItems& items, Window window, Rect& place) {
    const auto item =
        std::find_if(items.begin(), items.end(), [&](const auto& i) { return i.first == window; });
    if (item == items.end()) return false;
    place = item->second;
    return true;
}

int DlgItems_Coordinate(double scale, int length) { return static_cast<int>(std::lround(scale * length)); }

Font DlgItems_CreateFont(const DlgItems& items, Window control, const LogFont& like, double scale) {
    LogFont description = like;
    // Heights may be negative, so only their size counts; 0 means the height of the system font.
    const int size =
        like.height ? std::abs(like.height) : std::abs(Font32_GetLogFont(Font32_Stock(SYSTEM_FONT)).height);
    int height = DlgItems_Coordinate(scale, size);
    // A line takes a quarter more than its letters, and a field has an edge.
    if (Rect place; DlgItems_FindRect(items, control, place) && !place.empty())
        height = std::min(height, DlgItems_Coordinate(scale, place.height()) * 7 / 10);
    // Negative asks for the height of the letters, not of the line. With a height of -16 at scale
    // 1.5, the font wants 24; a control designed 20 high becomes 30 and allows 21, so the result
    // is -21. Below 6 nothing would be readable, so 6 holds even where the control allows less.
    description.height = -std::max(height, 6);
    return Font32_Create(description);
}
