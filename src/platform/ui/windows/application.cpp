// Start and end of the window system, and the desktop's measures.

#include "platform/ui/windows/application.h"

#include <QApplication>
#include <QFontMetrics>
#include <QScreen>
#include <QStyle>
#include <clocale>
#include <cstdlib>

#include "platform/ui/internal/controls.h"
#include "platform/ui/internal/windows.h"

namespace {

// Null before the start and again after the end, so the system can be started anew.
QApplication* application = nullptr;

}  // namespace

void Ui_Initialize() {
    if (application) return;
    if (!std::getenv("QT_QPA_PLATFORM") && !std::getenv("DISPLAY") && !std::getenv("WAYLAND_DISPLAY"))
        setenv("QT_QPA_PLATFORM", "offscreen", 0);  // a batch run: nobody looks
    // Qt keeps references to the count and the arguments as long as the application lives, so they
    // can't be locals.
    static int count = 1;
    static char name[] = "vinekeep";
    static char* arguments[] = {name, nullptr};
    QCoreApplication::setAttribute(Qt::AA_DontUseNativeMenuBar);
    // Set before the steps below: a nested Ui_Initialize, such as SuperClass_Register makes, then
    // returns at once.
    application = new QApplication(count, arguments);
    DesktopStyle_Install();
    std::setlocale(LC_NUMERIC, "C");  // Qt took the user's; numbers in files have a point
    QGuiApplication::setDesktopFileName("vinekeep");
    // Closing a window doesn't end the program; the loops end when a quit is posted.
    QApplication::setQuitOnLastWindowClosed(false);
    Input_Install();
    Desktop_Watch();
    Controls_Register();
    MsgBox_Initialize();
    ProgressBox_Initialize();
    Session_Initialize();
}

// The list is fetched anew in each round, since destroying one window may take others with it.
// Records and windows go before the application, which Qt widgets need.
void Ui_Uninitialize() {
    if (!application) return;
    while (!Record_TopLevels().empty()) Window_Destroy(Record_TopLevels().back()->handle);
    Record_FreeRemoved();
    delete application;
    application = nullptr;
}

int GetSystemMetrics(int what) {
    // Style, font and screen exist only once the application does.
    Ui_Initialize();
    const QStyle& style = *QApplication::style();
    const QSize screen = QGuiApplication::primaryScreen()->size();
    switch (what) {
        case SM_CXSCREEN: return screen.width();
        case SM_CYSCREEN: return screen.height();
        case SM_CXVSCROLL:
        case SM_CYHSCROLL: return style.pixelMetric(QStyle::PM_ScrollBarExtent);
        case SM_CYCAPTION: return style.pixelMetric(QStyle::PM_TitleBarHeight);
        case SM_CXBORDER:
        case SM_CYBORDER: return 1;
        case SM_CYMENU:
            // With a spacing of 6 and a font 17 high this gives 31.
            return style.pixelMetric(QStyle::PM_MenuBarItemSpacing) +
                   QFontMetrics(QApplication::font()).height() + 8;
        case SM_CYCURSOR: return 32;
        case SM_CXFRAME:
        case SM_CYFRAME: return 4;
        case SM_CXMENUCHECK:
        case SM_CYMENUCHECK: return style.pixelMetric(QStyle::PM_IndicatorWidth);
    }
    // Measures that aren't listed are 0.
    return 0;
}

unsigned HelpMessage() { return 0xC000; }
