// System information: what the user is asked for when something doesn't work.

#include <QGuiApplication>
#include <QLocale>
#include <QScreen>
#include <QSysInfo>

#include "platform/base/files/files.h"
#include "platform/base/resources/texts.h"
#include "platform/base/system.h"
#include "platform/ui/controls/controls.h"
#include "platform/ui/dialogs/dialog.h"

namespace {

// These must be the ids of the text controls in VKWDlgSysInfo.
enum : int {
    Program = 101,
    Folder = 102,
    FreeSpace = 103,
    System = 104,
    Memory = 105,
    Screen = 106,
    Printer = 107
};

// Lives on the stack of Dlg_SysInfo and is read once, in WM_INITDIALOG.
struct Page {
    std::u16string title;
    std::vector<std::pair<int, QString>> texts;
};

QString SizeText(std::uint64_t bytes) { return QLocale().formattedDataSize(static_cast<qint64>(bytes)); }

QString ScreenText() {
    const QScreen& screen = *QGuiApplication::primaryScreen();
    // Qt gives the size in units that don't depend on the scale: 1280 × 800 at a ratio of 1.5 is
    // shown as 1920 × 1200, 150 %.
    const QSize size = screen.size() * screen.devicePixelRatio();
    return QStringLiteral("%1 × %2, %3 %, %4")
        .arg(size.width())
        .arg(size.height())
        .arg(qRound(screen.devicePixelRatio() * 100))
        .arg(QGuiApplication::platformName());
}

LResult Procedure(Window dialog, unsigned message, WParam wParam, LParam lParam) {
    if (message == WM_INITDIALOG) {
        const Page& page = *FromParam<const Page>(lParam);
        Window_SetText(dialog, page.title);
        for (const auto& [id, text] : page.texts) Dialog_SetItemText(dialog, id, text.toStdU16String());
        return 1;
    }
    // Whichever button is clicked, the box closes, as it only shows texts.
    if (message == WM_COMMAND && HiWord(wParam) == BN_CLICKED) {
        Dialog_End(dialog, 1);
        return 0;
    }
    return VkwDlg_DefWndProc(dialog, message, wParam, lParam);
}

}  // namespace

void Dlg_SysInfo(Window owner, std::u16string_view title, const std::string& program,
                 const std::string& folder, const std::string& device, const std::string& driver,
                 const std::string& port) {
    QStringList printer;
    // Empty parts are left out, so no stray commas appear; with none left, the printer's text is
    // empty.
    for (const std::string* part : {&device, &driver, &port})
        if (!part->empty()) printer += QString::fromStdString(*part);
    // The memory is widened to 64 bits before it is multiplied: 8388608 KB are 8589934592 bytes,
    // more than 32 bits hold. The order of the rows doesn't matter, since each text goes to its
    // control by id.
    const Page page{std::u16string(title),
                    {{Program, QString::fromStdString(program)},
                     {Folder, QString::fromStdString(folder)},
                     {FreeSpace, SizeText(File_FreeSpace(folder))},
                     {System, QSysInfo::prettyProductName() + ", " + QSysInfo::currentCpuArchitecture()},
                     {Memory, SizeText(static_cast<std::uint64_t>(SysInfo_MemoryKb()) * 1024)},
                     {Screen, ScreenText()},
                     {Printer, printer.join(u", ")}}};
    VkwDlg_Box("VKWDlgSysInfo", owner, Procedure, AsParam(&page));
}
