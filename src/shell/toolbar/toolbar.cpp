/*
 * Runs the two bars with one window procedure and one Toolbar record for each window.
 * Toolbar_SetButtons asks for the set that fits the view, the mode and the width, drops what can't
 * be used and has MakeButtons turn the rest into child windows, which Refresh greys and checks. A
 * press either opens a menu or goes into the queue of pressed buttons, with a posted WM_COMMAND
 * that tells the main window to ask for it by TOOLBAR_GET_COMMAND. Toolbar_Layout places both
 * bars, and starts Toolbar_SetButtons again when the width has reached another level.
 */
#include "shell/toolbar/toolbar.h"

#include <algorithm>
#include <deque>
#include <utility>

#include "online/service/service_settings.h"
#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/system.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/controls/spoken_names.h"
#include "platform/ui/controls/tooltip.h"
#include "platform/ui/drawing/bitmap.h"
#include "platform/ui/drawing/device.h"
#include "platform/ui/menus/menu.h"
#include "platform/ui/windows/message.h"
#include "shell/commands/commands.h"
#include "shell/start/edition.h"
#include "shell/toolbar/name_box.h"
#include "shell/toolbar/toolbar_custom.h"
#include "shell/toolbar/toolbar_sets.h"
#include "storage/file/preferences.h"
#include "storage/styles/view_type.h"
#include "texts/labels.h"
#include "texts/shell.h"
#include "viewkit/controls/bitmap_button.h"
#include "viewkit/frame/generic_window.h"
#include "viewkit/frame/status_bar.h"
#include "viewkit/view/view_messages.h"

namespace {

constexpr unsigned TOOLBAR_REFRESH = WM_USER;
// A button's id is FirstButton plus its index in Toolbar::buttons: the entry with index 2 is the
// child 1102.
constexpr int FirstButton = 1100, MinimizeButton = 1099;
constexpr Size kButton{40, 34};
constexpr int Edge = 3, kMinimizedWidth = 16, kRowHeight = kButton.cy + 2 * Edge;

// Made by CreateBar and owned by its window, which deletes it at WM_NCDESTROY.
struct Toolbar {
    MainState& main;
    bool vertical;
    bool minimized = false;
    // As of the last Toolbar_SetButtons; Toolbar_Layout compares it with the present width.
    int width_level = 0;
    // Gaps are among them: they take up an index but have no window.
    std::vector<ToolbarButton> buttons;
    Window name_box = nullptr;
    std::deque<ToolbarButton> pressed;  // those that the main window has yet to ask for
};

// Null until WM_NCCREATE has stored the record, and again once WM_NCDESTROY has cleared it.
Toolbar* ToolbarOf(Window window) { return FromParam<Toolbar>(Window_GetLong(window, SLOT_RECORD)); }

// All reports share one button, and so do the pages of a book.
int ShownCommand(int view_kind) {
    // Counts on the numbers of the view kinds: whatever lies between RelationshipReport and
    // AlternateFactsReport is taken for a report.
    if (view_kind == KinshipReport || view_kind == CustomReport ||
        (view_kind >= RelationshipReport && view_kind <= AlternateFactsReport))
        return CommandLastReport;
    if (view_kind >= BookIndexView && view_kind <= TextItemView) return CommandBooks;
    return Main_GetViewCommand(view_kind);
}

// Itself or with its menu.
bool Offers(const ToolbarButton& button, int command) {
    // A button without a menu has menu 0, whose list is empty, so only its own command counts.
    // CommandAncestorFan, on the other hand, is found in menu 1 and so checks the button of
    // CommandAncestorTree.
    const std::vector<ToolbarMenuItem>& menu = Toolbar_GetMenu(button.menu);
    return button.command == command ||
           std::ranges::find(menu, command, &ToolbarMenuItem::command) != menu.end();
}

void Refresh(Window window, const Toolbar& toolbar) {
    const int shown = ShownCommand(toolbar.main.app.view_kind);
    for (std::size_t i = 0; i < toolbar.buttons.size(); ++i) {
        const Window button = Window_Item(window, FirstButton + static_cast<int>(i));
        // Gaps have no window, and a minimized bar has none for its tools.
        if (!button) continue;
        Window_Enable(button, Main_IsCommandEnabled(toolbar.main, toolbar.buttons[i].command));
        Button_SetCheck(button, Offers(toolbar.buttons[i], shown));
    }
}

// The height of the upper bar, 34 + 2 * 3 = 40 and the name box if there is one; the width of the
// vertical bar, 40 + 2 * 3 = 46, or 16 when minimized.
int Thickness(const Toolbar& toolbar) {
    if (!toolbar.vertical)
        return kRowHeight + (toolbar.name_box ? Window_Rect(toolbar.name_box).height() : 0);
    return toolbar.minimized ? kMinimizedWidth : kButton.cx + 2 * Edge;
}

void MakeButtons(Window window, Toolbar& toolbar) {
    // The name box is a child as well, but it outlives the set of buttons; toolbar.name_box still
    // points to it.
    for (const Window button : Window_Children(window))
        if (button != toolbar.name_box) Window_Destroy(button);
    // Runs along the bar: x in the upper one, y in the vertical one.
    int at = Edge;
    // The length counts in the vertical bar only. There the minimize button takes y 3 to 20, half
    // a button, and the first tool starts at 20; in the upper bar the buttons start at x 3, 43, 83
    // and so on.
    const auto add = [&](int id, int bitmap, std::u16string tip, int length) {
        const int edge = toolbar.minimized ? 1 : Edge;
        const int x = toolbar.vertical ? edge : at;
        const int y = toolbar.vertical ? at : Edge;
        const int width = toolbar.vertical ? Thickness(toolbar) - 2 * edge : kButton.cx;
        const int height = toolbar.vertical ? length : kButton.cy;
        const Window button = Window_CreateEx(0, Label(Name::PictureButtonClass), ToUtf16(Label(bitmap)),
                                              WS_CHILD | WS_VISIBLE | BMB_CHECK | BMB_NO_FOCUS, x, y, width,
                                              height, window, id);
        Tooltip_Set(button, [text = std::move(tip)](Window) { return text; });
        // It gets an empty tip, so its name has to be given separately.
        if (id == MinimizeButton) Control_SetSpokenName(button, String_Load(Text::ToolbarSize));
        at += toolbar.vertical ? height : kButton.cx;
    };
    if (toolbar.vertical)
        add(MinimizeButton, toolbar.minimized ? Name::RestoreBarPicture : Name::MinimizeBarPicture, {},
            kButton.cy / 2);
    // The tools stay in toolbar.buttons, so restoring the bar needs no new set.
    if (toolbar.minimized) return;
    // A gap only moves on by 20 pixels. As it still uses up its index, the ids after it go on
    // matching toolbar.buttons.
    for (std::size_t i = 0; i < toolbar.buttons.size(); ++i)
        if (toolbar.buttons[i].command == ToolbarGap)
            at += kButton.cx / 2;
        else
            add(FirstButton + static_cast<int>(i), toolbar.buttons[i].bitmap,
                String_InstLoad(toolbar.buttons[i].tip), kButton.cy);
}

void OfferMenu(Window window, const Toolbar& toolbar, int id) {
    const Menu menu = CreatePopupMenu();
    const int archive_text = toolbar.main.app.archive_mode;  // each text is followed by the archive's
    for (const ToolbarMenuItem& item :
         Toolbar_GetMenu(toolbar.buttons[static_cast<std::size_t>(id - FirstButton)].menu))
        if (Main_HasCommand(toolbar.main, item.command))
            AppendMenu(menu, MF_STRING, item.command, String_Load(item.text + archive_text));
    CheckMenuItem(menu, Main_GetViewCommand(toolbar.main.app.view_kind), MF_CHECKED);
    const Rect place = Window_Rect(Window_Item(window, id));
    // The main window owns the menu and so gets the choice itself; nothing goes into
    // toolbar.pressed.
    TrackPopupMenu(menu, {place.left, place.bottom}, toolbar.main.app.main_window);
    DestroyMenu(menu);
}

void OnPress(Window window, Toolbar& toolbar, int id) {
    if (id == MinimizeButton) {
        toolbar.minimized = !toolbar.minimized;
        Telemetry("VerticalToolbar->MinMax", toolbar.minimized ? "Minimize" : "Maximize");
        // New windows start without their state, hence Refresh. Toolbar_Layout comes before the
        // message to the view, because Toolbar_Width reads the size that the window really has.
        MakeButtons(window, toolbar);
        Refresh(window, toolbar);
        Toolbar_Layout(toolbar.main);
        Window_SendMessage(toolbar.main.app.view, VIEW_RELAYOUT);
        return;
    }
    const auto index = static_cast<std::size_t>(id - FirstButton);
    if (id < FirstButton || index >= toolbar.buttons.size()) return;
    if (toolbar.buttons[index].menu) return OfferMenu(window, toolbar, id);
    // The posted message carries command 0 and this bar's handle, not the button. Each entry
    // belongs to one such message. It is a copy, so a set that is replaced before the main window
    // asks doesn't change what was pressed.
    toolbar.pressed.push_back(toolbar.buttons[index]);
    Telemetry(toolbar.vertical ? "VerticalToolbar->Tool" : "Toolbar->View",
              ToUtf8(String_InstLoad(toolbar.buttons[index].tip)));
    Window_PostMessage(toolbar.main.app.main_window, WM_COMMAND, 0, AsParam(window));
}

// Oldest first; 0 if nothing waits.
int TakePressed(Toolbar& toolbar) {
    if (toolbar.pressed.empty()) return 0;
    const ToolbarButton button = toolbar.pressed.front();
    toolbar.pressed.pop_front();
    Telemetry("Toolbar", button.event ? button.event : "unregistered button");
    return button.command;
}

void SetNameBox(Window window, Toolbar& toolbar, bool on) {
    if (on == (toolbar.name_box != nullptr)) return;
    MainState& main = toolbar.main;
    if (on) {
        toolbar.name_box = NameBox_Create(main, window);
        // At y 37, over the lower edge of the row. As Thickness adds the box to the full 40, 3
        // pixels stay free below it for the line that Paint draws.
        Window_MoveTo(toolbar.name_box, 0, kRowHeight - Edge);
        Window_Show(toolbar.name_box, SW_SHOWNOACTIVATE);
    } else {
        // The keyboard goes back to the view before the box that has it is destroyed. The pane is
        // the bar, not the box.
        if (main.focus_pane == window)
            Window_SendMessage(main.app.main_window, MAIN_SET_FOCUS_PANE, PaneFocus, AsParam(main.app.view));
        // Null before the window goes, so that a message sent during its destruction no longer
        // finds it.
        Window_Destroy(std::exchange(toolbar.name_box, nullptr));
    }
    // The bar's thickness has changed, so all that lies below it has to move.
    Window_SendMessage(main.app.main_window, WM_SIZE);
}

void Paint(Window window, const Toolbar& toolbar) {
    const PaintDevice device(window);
    const Rect client = Window_ClientRect(window);
    // The whole background is painted here, since WM_ERASEBKGND does nothing but claim to have
    // done it.
    G32_FillRect(device, client, Brush(ColorFace));
    if (toolbar.main.app.archive_mode) Bitmap_Tile(device, client, *Bitmap_Load("VKWBmpCMVToolbar256"));
    const Rect line = toolbar.vertical ? Rect{0, 0, 1, client.bottom}
                                       : Rect{0, client.bottom - 1, client.right, client.bottom};
    G32_FillRect(device, line, Brush(ColorShadow));
}

LResult ToolbarProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_NCCREATE)
        Window_SetLong(window, SLOT_RECORD, FromParam<const CreateInfo>(lParam)->parameter);
    Toolbar* toolbar = ToolbarOf(window);
    if (!toolbar) return Window_DefProc(window, message, wParam, lParam);
    switch (message) {
        case WM_NCDESTROY:
            // Cleared first, so that a later message finds no record instead of a deleted one.
            Window_SetLong(window, SLOT_RECORD, 0);
            delete toolbar;
            break;
        case WM_SIZE: Window_Invalidate(window); break;  // the line at its edge moves
        case WM_ERASEBKGND: return 1;
        case WM_PAINT: Paint(window, *toolbar); return 0;
        case WM_COMMAND:
            // With a handle in lParam it comes from a button. Commands of menus and shortcuts have
            // none; they go on to the name box, as typing does.
            if (lParam) return OnPress(window, *toolbar, LoWord(wParam)), 0;
            [[fallthrough]];
        case WM_SETFOCUS:
        case WM_CHAR:
        case WM_INITMENUPOPUP: return Window_SendMessage(toolbar->name_box, message, wParam, lParam);
        case PANE_LOST_FOCUS: NameBox_Clear(toolbar->name_box); return 0;
        case VIEW_UPDATE_STATUS: return Window_SendMessage(toolbar->main.app.view, message, wParam, lParam);
        case TOOLBAR_GET_STATE: return ToolbarPlain | (toolbar->name_box ? ToolbarNameBox : 0u);
        case TOOLBAR_SET_STATE: SetNameBox(window, *toolbar, wParam & ToolbarNameBox); return 0;
        case TOOLBAR_REFRESH: Refresh(window, *toolbar); return 0;
        case TOOLBAR_GET_COMMAND: return TakePressed(*toolbar);
    }
    return Window_DefProc(window, message, wParam, lParam);
}

Window CreateBar(MainState& main, bool vertical) {
    // The vertical bar starts hidden, and Toolbar_SetButtons shows it once a view has tools. The
    // size given here lasts until Toolbar_Layout.
    return GenWnd_Create(0, {}, WS_CHILD | (vertical ? 0u : WS_VISIBLE), {0, 0, 1, kRowHeight},
                         main.app.main_window, 0, ToolbarProc, AsParam(new Toolbar{main, vertical}));
}

}  // namespace

void Toolbar_Create(MainState& main) {
    if (!Ini_GetBool(Label(Name::ProgramSection), Label(Name::ToolbarsKey), true)) return;
    if (Edition_Traits().custom_toolbar) main.custom_buttons = Toolbar_LoadCustomSet();
    BmButton_Register();
    main.app.toolbar = CreateBar(main, false);
    main.app.format_bar = CreateBar(main, true);
}

void Toolbar_SetButtons(MainState& main) {
    const int width_level = Toolbar_WidthLevel(Window_ClientRect(main.app.main_window).width());
    const FamilyFile* file = main.app.file.get();
    const bool keeps_views =
        file && !main.app.archive_mode && !file->IsReadOnly() && !DBPrefsIsPrivatized(file);
    const auto set = [&](Window window, std::vector<ToolbarButton> buttons) {
        Toolbar* toolbar = ToolbarOf(window);
        if (!toolbar) return;
        // Tools of charts are the view's own commands; all others must be known here.
        std::erase_if(buttons, [&](const ToolbarButton& button) {
            // Must come first: a gap is no command of the main window and would be dropped below.
            if (button.command == ToolbarGap) return false;
            if (button.command == CommandSaveView && !keeps_views) return true;
            // A user who put it into a set of his own keeps it even when the online service isn't
            // installed.
            if (button.command == CommandOnline && main.custom_buttons.empty() && !Online_IsInstalled())
                return true;
            return !Main_HasCommand(main, button.command) ||
                   (!toolbar->vertical && !Main_FindCommand(button.command));
        });
        toolbar->buttons = std::move(buttons);
        // Must be stored before Toolbar_Layout runs below, which calls Toolbar_SetButtons again
        // for as long as the levels differ.
        toolbar->width_level = width_level;
        MakeButtons(window, *toolbar);
        Refresh(window, *toolbar);
    };
    set(main.app.toolbar,
        Toolbar_GetSet(main.app.view_kind, main.app.archive_mode, width_level, main.custom_buttons));
    const std::vector<ToolbarButton> tools = Toolbar_GetFormatSet(main.app.view_kind);
    // Read before the bar is shown or hidden, for the comparison at the end.
    const bool was_shown = Window_IsVisible(main.app.format_bar);
    Window_Show(main.app.format_bar, tools.empty() ? SW_HIDE : SW_SHOWNOACTIVATE);
    set(main.app.format_bar, tools);
    Toolbar_Layout(main);
    // True just when the bar has appeared or gone: shown before and no tools now, or hidden before
    // and tools now.
    if (was_shown == tools.empty()) Window_SendMessage(main.app.view, VIEW_RELAYOUT);
}

void Toolbar_Update(const AppState& app) {
    // The waiting message itself serves as the flag, so there is none to reset.
    for (const Window window : {app.toolbar, app.format_bar})
        if (window && !Message_IsWaiting(window, TOOLBAR_REFRESH))
            Window_PostMessage(window, TOOLBAR_REFRESH);
}

void Toolbar_Layout(MainState& main) {
    const Rect client = Window_ClientRect(main.app.main_window);
    const Toolbar* toolbar = ToolbarOf(main.app.toolbar);
    if (!toolbar) return;
    // From 1020 to 1030 pixels, say, the level goes from 1 to 2. Toolbar_SetButtons stores the new
    // level and calls back here, and then the test lets it pass.
    if (toolbar->width_level != Toolbar_WidthLevel(client.width())) return Toolbar_SetButtons(main);
    const int top = Toolbar_Height(main.app.toolbar);
    Window_Move(main.app.toolbar, 0, 0, client.width(), top);
    const int width = Thickness(*ToolbarOf(main.app.format_bar));
    Window_Move(main.app.format_bar, client.right - width, top, width,
                client.height() - top - StatusBar_Height(main.app.status_bar));
}

// Worked out from the record, so it is right even before the window has been moved.
int Toolbar_Height(Window toolbar) { return toolbar ? Thickness(*ToolbarOf(toolbar)) : 0; }
// Taken from the window, so it is right only after Toolbar_Layout.
int Toolbar_Width(Window toolbar) { return Window_IsVisible(toolbar) ? Window_Rect(toolbar).width() : 0; }
