/*
 * Checks that the program's colors follow the palette of the desktop and keep enough contrast on
 * light and dark ones. Brightness and Contrast measure a pair of colors as the web accessibility
 * guidelines do. One test sets palettes and refreshes the colors by hand; the other lets the
 * change reach a window as a message. The palette belongs to the whole application, so both put
 * the old one back.
 */
#include "platform/ui/drawing/color.h"

#include <gtest/gtest.h>

#include <QApplication>
#include <QPalette>
#include <cmath>

#include "platform/ui/windows/application.h"
#include "platform/ui/windows/message.h"

namespace {

// Relative luminance from 0 for black to 1 for white. Each part is first freed of its sRGB gamma,
// since the weights hold for linear light only.
double Brightness(ColorRef color) {
    const auto part = [](int value) {
        const double v = value / 255.0;
        return v <= 0.04045 ? v / 12.92 : std::pow((v + 0.055) / 1.055, 2.4);
    };
    return 0.2126 * part(Color_Red(color)) + 0.7152 * part(Color_Green(color)) +
           0.0722 * part(Color_Blue(color));
}

// From 1 for equal colors to 21 for black on white, 1.05 / 0.05; the order of the two doesn't
// matter. The added 0.05 also keeps black from becoming a zero divisor.
double Contrast(ColorRef a, ColorRef b) {
    const double first = Brightness(a) + 0.05, second = Brightness(b) + 0.05;
    return std::max(first, second) / std::min(first, second);
}

TEST(Colors, StayReadableOnLightAndDarkDesktops) {
    Ui_Initialize();
    const QPalette before = QApplication::palette();
    // Made once, before the palettes change: a brush that is already in use must follow each of
    // them.
    const BrushRef list = Brush(ColorWhite);
    // Face and window of common desktops; Qt derives the rest.
    for (const auto& [face, window] :
         {std::pair{0xF0F0F0, 0xFFFFFF}, {0xEFF0F1, 0xFCFCFC}, {0x31363B, 0x232629}, {0x2D2D2D, 0x1E1E1E}}) {
        QApplication::setPalette(QPalette(QColor(QRgb(face)), QColor(QRgb(window))));
        // No messages are served in this loop, so the refresh is called directly.
        Brush_SysColorChange();
        const struct {
            int text, ground;
            double least;
        } pairs[] = {
            {ColorBlack, ColorWhite, 4.5},     {ColorFieldText, ColorField, 4.5},
            {ColorButtonText, ColorFace, 4.5}, {ColorBarText, ColorBarFace, 4.5},
            {ColorPending, ColorWhite, 4.5},   {ColorGrey, ColorWhite, 2.5},
            {ColorGrey, ColorFace, 2.5},       {ColorShadow, ColorFace, 1.5},
            {ColorDarkFrame, ColorFace, 2},
        };
        for (const auto& pair : pairs)
            EXPECT_GE(Contrast(Color(pair.text), Color(pair.ground)), pair.least)
                << std::hex << face << ' ' << std::dec << pair.text;
        EXPECT_GE(Contrast(GetSysColor(COLOR_HIGHLIGHTTEXT), GetSysColor(COLOR_HIGHLIGHT)), 3);
        EXPECT_EQ(Brush_GetColor(list), Color(ColorWhite));
    }
    QApplication::setPalette(before);
    Brush_SysColorChange();
}

int color_changes = 0;

LResult CountingProc(Window window, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_SYSCOLORCHANGE) ++color_changes;
    return Window_DefProc(window, message, wParam, lParam);
}

TEST(Colors, WindowsHearWhenTheDesktopTurnsDark) {
    RegisterClass({.name = "Counting", .procedure = CountingProc});
    const Window window =
        Window_CreateEx(0, "Counting", u"", WS_POPUP | WS_VISIBLE, 0, 0, 50, 50, nullptr, 0);
    const QPalette before = QApplication::palette();
    QApplication::setPalette(QPalette(QColor(0x31363B), QColor(0x232629)));
    // Read before the queue is served: the color must be dark at once, not only after the message
    // has arrived.
    const ColorRef list = Color(ColorWhite);
    Message message;
    while (Message_Peek(message)) Message_Dispatch(message);
    // One change of palette must give one message, not one for each color or event.
    EXPECT_EQ(color_changes, 1);
    EXPECT_LT(Brightness(list), 0.1);
    QApplication::setPalette(before);
    Window_Destroy(window);
}

}  // namespace
