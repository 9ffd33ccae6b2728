// Changes of the desktop, told to every top-level window: other colours, fonts, language or screens. Where
// the user keeps documents.

#include <QApplication>
#include <QDir>
#include <QEvent>
#include <QScreen>
#include <QStandardPaths>

#include "platform/ui/drawing/color.h"
#include "platform/ui/internal/windows.h"
#include "platform/ui/services/places.h"
#include "platform/ui/windows/application.h"

namespace {

constexpr int kWindowMetrics = 42;  // wParam of WM_WININICHANGE

void Tell(unsigned message, WParam wParam = 0) noexcept {
    for (const WindowRecord* top : Record_TopLevels()) Window_PostMessage(top->handle, message, wParam);
}

class DesktopFilter : public QObject {
  protected:
    bool eventFilter(QObject* target, QEvent* event) override {
        if (target != qApp) return false;
        switch (event->type()) {
            case QEvent::ApplicationPaletteChange:
                Brush_SysColorChange();
                for (WindowRecord* top : Record_TopLevels()) Paint_InvalidateAll(*top);
                Tell(WM_SYSCOLORCHANGE);
                break;
            case QEvent::ApplicationFontChange: Tell(WM_WININICHANGE, kWindowMetrics); break;
            case QEvent::LocaleChange: Tell(WM_WININICHANGE); break;
            default: break;
        }
        return false;
    }
};

}  // namespace

void Desktop_Watch() {
    qApp->installEventFilter(new DesktopFilter);
    const auto tell = [] { Tell(WM_DISPLAYCHANGE); };
    const auto watch = [tell](const QScreen* screen) {
        QObject::connect(screen, &QScreen::geometryChanged, qApp, tell);
    };
    for (const QScreen* screen : QGuiApplication::screens()) watch(screen);
    QObject::connect(qApp, &QGuiApplication::screenAdded, qApp, watch);
    QObject::connect(qApp, &QGuiApplication::primaryScreenChanged, qApp, tell);
}

std::string Desktop_DocumentsFolder() {
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    const bool there = QDir().mkpath(folder);
    return (there ? folder : QDir::homePath()).toStdString() + '/';
}

std::string Desktop_PicturesFolder() {
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::PicturesLocation);
    return QDir(folder).exists() ? folder.toStdString() + '/' : Desktop_DocumentsFolder();
}

bool Ui_IsOnDesktop() {
    Ui_Initialize();
    return QGuiApplication::platformName() != "offscreen";
}

bool Ui_WaitsForCommand() {
    return Queue_LoopDepth() <= 1 && !QApplication::activeModalWidget() &&
           !QApplication::activePopupWidget() && Window_IsEnabled(GlobalWnd());
}

void Ui_CoverScreen(Window window) {
    const WindowRecord* const record = Window_Record(window);
    if (record && record->frame) CallQt([&] { record->frame->setWindowState(Qt::WindowFullScreen); });
}
