/*
 * Shows a card with picture and text as a child of the main window, which ends by a timer or by a
 * close message that two input hooks post. Splash_Show creates it and keeps its handle in the main
 * state, and the hooks' numbers in the window itself, so that the window procedure can remove them
 * however the card ends. The text is measured before the window exists and painted later, so both
 * steps must use the same font, format and width.
 */
#include "shell/start/splash.h"

#include <algorithm>

#include "platform/base/resources/texts.h"
#include "platform/base/settings/settings.h"
#include "platform/base/text/locale.h"
#include "platform/ui/drawing/bitmap.h"
#include "platform/ui/drawing/color.h"
#include "platform/ui/drawing/device.h"
#include "platform/ui/windows/input.h"
#include "platform/ui/windows/message.h"
#include "shell/start/edition.h"
#include "shell/window/main_frame.h"
#include "texts/labels.h"
#include "viewkit/frame/generic_window.h"

namespace {

constexpr int Lifetime = 5000;
constexpr Size kPicture{208, 117};  // low, to lie below the family page's fields
constexpr int TextWidth = 460, Margin = 12;
constexpr unsigned kTextFormat = DT_WORDBREAK | DT_NOPREFIX;
constexpr int SlotKeyHook = 8, SlotMouseHook = 12;

std::u16string Text() {
    std::u16string all;
    for (const int number : Edition_Traits().splash)
        all += std::u16string(String_Trim(String_Load(number))) + u"\n";
    // Takes off the last line break, so that it isn't measured as part of the text. This needs at
    // least one text, which the traits of each edition have.
    all.pop_back();
    return Text_ReplaceTokens(all);
}

int HeightOfText() {
    // Measures on the screen's device, as Splash_Show needs the height before there is a window.
    // DT_CALCRECT draws nothing; the answer is the height of the text wrapped at TextWidth.
    const ScreenDevice device;
    DC32_SelectFont(device, Font32_Stock(SYSTEM_FONT));
    Rect place{0, 0, TextWidth, 0};
    return DrawText(device, Text(), place, kTextFormat | DT_CALCRECT);
}

void Paint(Window window) {
    PaintDevice device(window);
    const Rect client = Window_ClientRect(window), inside = client.grown(-1, -1);
    // The inner fill leaves one pixel of this colour on each side, which makes the frame.
    G32_FillRect(device, client, Brush(ColorShadow));
    G32_FillRect(device, inside, Brush(ColorWhite));
    Bitmap_Paint(device, {1, inside.bottom - kPicture.cy, 1 + kPicture.cx, inside.bottom},
                 *Bitmap_Load(Edition_Traits().picture));
    DC32_SelectFont(device, Font32_Stock(SYSTEM_FONT));
    DC_SetBkMode(device, TRANSPARENT);
    DC_SetTextColor(device, Color(ColorBlack));
    // In a card 692 wide the text runs from 220 to 680, which is the 460 that HeightOfText wraps
    // at.
    Rect place{kPicture.cx + Margin, (client.bottom - HeightOfText()) / 2, client.right - Margin,
               client.bottom};
    DrawText(device, Text(), place, kTextFormat);
}

LResult SplashProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    switch (message) {
        // Paint fills the whole card, so erasing it first would only flicker.
        case WM_ERASEBKGND: return 1;
        case WM_PAINT: Paint(window); return 0;
        case WM_TIMER:
        case WM_CLOSE: Window_Destroy(window); return 0;
        case WM_DESTROY:
            for (const int slot : {SlotKeyHook, SlotMouseHook})
                Hook_Remove(static_cast<int>(Window_GetLong(window, slot)));
            break;
    }
    return Window_DefProc(window, message, wParam, lParam);
}

}  // namespace

void Splash_Show(MainState& main) {
    if (!Ini_GetBool(Label(Name::ProgramSection), Label(Name::SplashKey), true)) return;
    const Window parent = main.app.main_window;
    // The picture with its frame needs 117 + 2 = 119. A text higher than 95 makes the card higher,
    // since it adds two margins of 12.
    const Rect size{0, 0, kPicture.cx + TextWidth + 2 * Margin,
                    std::max(kPicture.cy + 2, HeightOfText() + 2 * Margin)};
    const Window splash = main.splash =
        GenWnd_Create(0, {}, WS_CHILD | WS_VISIBLE, size, parent, 0, SplashProc);
    Window_PassMouse(splash);
    // Posts the close instead of destroying the card, since destroying it removes the hook that is
    // just running. The answer is false for a press as well, so the input goes on to where it was
    // meant.
    const HookProc end_on_input = [splash](const Message& input) {
        constexpr unsigned presses[] = {WM_KEYDOWN, WM_SYSKEYDOWN, WM_LBUTTONDOWN, WM_RBUTTONDOWN,
                                        WM_MOUSEWHEEL};
        for (const unsigned press : presses)
            if (input.message == press) Window_PostMessage(splash, WM_CLOSE);
        return false;
    };
    Window_SetLong(splash, SlotKeyHook, Hook_Set(Hook::Keyboard, end_on_input));
    Window_SetLong(splash, SlotMouseHook, Hook_Set(Hook::Mouse, end_on_input));
    Timer_Set(splash, 1, Lifetime);
    Splash_Layout(main);
}

void Splash_Layout(const MainState& main) {
    // The handle stays in the main state after the card has gone, so it is tested before use.
    if (!Window_Is(main.splash)) return;
    const Rect area = Main_GetViewArea(main), card = Window_Rect(main.splash);
    // An area that ends at 1000 puts a card 692 wide at 1000 - 12 - 692 = 296.
    Window_MoveTo(main.splash, area.right - Margin - card.width(), area.bottom - Margin - card.height());
    Window_BringToTop(main.splash);
}
