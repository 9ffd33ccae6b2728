/*
 * Shows a page with a title, a text and choices, each a button with words beside it. Walk does the
 * layout for both purposes: Place runs it to move the buttons, Paint to draw the words, so a
 * change to the layout reaches both. NoticePage_Create makes the buttons before the first Place,
 * because Walk looks them up by their commands. A click goes on to the main window as a command.
 */
#include "viewkit/frame/notice_page.h"

#include <algorithm>

#include "platform/base/resources/texts.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/controls/spoken_names.h"
#include "platform/ui/drawing/device.h"
#include "platform/ui/windows/input.h"
#include "viewkit/controls/bitmap_button.h"
#include "viewkit/frame/generic_window.h"
#include "viewkit/frame/menu_tools.h"
#include "viewkit/frame/status_bar.h"

namespace {

// The window keeps a bare pointer to it, so it has to live as long as the window;
// NoticePage_Create returns the two together.
struct NoticePage {
    AppState& app;
    const Notice notice;
};

// Goes down the page once: to draw it, or to put the buttons in their places.
void Walk(Window window, const Notice& notice, Device device, bool draw) {
    const Rect client = Window_ClientRect(window);
    // In a client area of 1000 by 768 at 96 pixels an inch, gap is 16 and side 48, the column is
    // 528 wide from x = 236, and the title starts at y = 128. In a low window it starts at gap.
    const int inch = DC_Capabilities(device, LOGPIXELSY), gap = inch / 6, side = inch / 2;
    const int width = std::min(client.width() - 2 * gap, 11 * inch / 2), left = (client.width() - width) / 2;
    int y = std::max(gap, (client.height() - 4 * inch) / 3);
    // Draws or just measures; y moves down by the height either way. The right edge stays at left
    // + width, so an indented text has shorter lines.
    const auto write = [&](std::u16string_view text, int x, int points, int weight) {
        constexpr int format = DT_WORDBREAK | DT_NOPREFIX;
        DC32_SelectFont(device, Font32_Create({.height = Font32_HeightFromPoints(points, inch),
                                               .weight = weight,
                                               .face = Font32_GetLogFont(Font32_Stock(SYSTEM_FONT)).face}));
        Rect place{x, y, left + width, client.bottom};
        y += DrawText(device, text, place, draw ? format : format | DT_CALCRECT);
    };
    constexpr int plain = 400, bold = 700;
    write(notice.title, left, 18, bold);
    y += gap;
    write(Text_ReplaceTokens(notice.text), left, 11, plain);
    for (const Notice::Choice& choice : notice.choices) {
        const int top = y += 3 * gap / 2;
        if (!draw) Window_Move(Window_Item(window, choice.command), left, top, side, side);
        const std::u16string text = String_Load(choice.text);
        const std::size_t name_end = std::min(text.find(u'\n'), text.size() - 1);
        write(text.substr(0, name_end), left + side + gap, 11, bold);
        write(text.substr(name_end + 1), left + side + gap, 10, plain);
        // A text lower than its button mustn't let the next choice rise beside it.
        y = std::max(y, top + side);
    }
}

void Place(Window window, const NoticePage& page) {
    Rect area;
    Window_SendMessage(page.app.main_window, MAIN_GET_VIEW_AREA, 0, AsParam(&area));
    Window_Move(window, area.left, area.top, area.width(), area.height());
    Walk(window, page.notice, ScreenDevice(window), false);
    // Lines may break elsewhere at the new width, so the whole page is drawn again.
    Window_Invalidate(window);
}

void Paint(Window window, const Notice& notice) {
    const PaintDevice device(window);
    G32_FillRect(device, Window_ClientRect(window), Brush(ColorWhite));
    DC_SetBkMode(device, TRANSPARENT);
    DC_SetTextColor(device, Color(ColorBlack));
    Walk(window, notice, device, true);
}

// There is nothing on it to print, edit or format.
void GrayMenu(Menu popup) {
    const int key = Menu_GetPopupKey(popup);
    // PopupFixRelations is named here and at the end: Menu_GrayPopup finds it from the popup above
    // it, but not when it is itself the one being opened.
    if (key == PopupPicture || key == PopupContents || key == PopupFormat || key == PopupFixRelations)
        Menu_GrayAll(popup);
    for (const int command :
         {CommandPrint,        CommandBatchPrint,   CommandPageSetup,    CommandPublish,
          CommandUndo,         CommandCut,          CommandCopy,         CommandPaste,
          CommandPasteSpecial, CommandDelete,       CommandZoom,         CommandSource,
          CommandAddUnrelated, CommandInsertChild,  CommandMoveChild,    CommandDeletePerson,
          CommandSortChildren, CommandOtherSpouses, CommandOtherParents, CommandMergeTwo})
        Menu_Gray(popup, command);
    // Takes in every id between the two, so a new command numbered there is grayed as well.
    for (int command = CommandBookProperties; command <= CommandRemoveItem; ++command)
        Menu_Gray(popup, command);
    Menu_GrayPopup(popup, PopupFixRelations);
}

LResult NoticePage_WndProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    const NoticePage& page = *FromParam<NoticePage>(Window_GetLong(window, SLOT_RECORD));
    switch (message) {
        case WM_PAINT: Paint(window, page.notice); return 0;
        case WM_COMMAND:
            // lParam is 0 for commands from menus and shortcut keys. The click is posted, so the
            // button is done with it before the main window acts.
            if (lParam && HiWord(wParam) == BN_CLICKED)
                Window_PostMessage(page.app.main_window, WM_COMMAND, LoWord(wParam));
            return 0;
        case WM_INITMENUPOPUP: GrayMenu(reinterpret_cast<Menu>(wParam)); return 0;
        case VIEW_COMMIT: return 1;
        case VIEW_RELAYOUT: Place(window, page); return 0;
        case VIEW_UPDATE_STATUS: StatusBar_SetText(page.app.status_bar, 0, page.notice.title, true); return 0;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

}  // namespace

ViewPage NoticePage_Create(AppState& app, Notice notice) {
    const auto page = std::make_shared<NoticePage>(app, std::move(notice));
    const Window window = GenWnd_Create(0, {}, WS_CHILD | WS_CLIPSIBLINGS, {}, app.main_window, 0,
                                        NoticePage_WndProc, AsParam(page.get()));
    for (const Notice::Choice& choice : page->notice.choices) {
        const std::u16string text = String_Load(choice.text);
        // The button has no caption of its own; the first line of the choice's text becomes its
        // spoken name.
        Control_SetSpokenName(Dlg_MakeBitmapButton(window, ToUtf16(Label(choice.bitmap)), {}, choice.command),
                              text.substr(0, text.find(u'\n')));
    }
    Place(window, *page);
    StatusBar_SetPanes(app.status_bar, StatusAllKeys, {100});
    Window_SendMessage(window, VIEW_UPDATE_STATUS, 1);
    // Made without WS_VISIBLE, so it appears with everything in place.
    Window_Show(window);
    return {window, page};
}
