// What other programs do for the scripted user: they drop files, fill the clipboard and paste from it.

#include <QApplication>
#include <QClipboard>
#include <QDir>
#include <QDropEvent>
#include <QFile>
#include <QImage>
#include <QMimeData>
#include <QUrl>
#include <QWidget>
#include <stdexcept>

#include "driver/driver.h"
#include "platform/ui/windows/application.h"

namespace {

// Paths count from the user's documents.
QString Full(const QString& path) {
    // A path that is already absolute comes back as it is; a relative one gets the folder in
    // front.
    return QDir(QString::fromStdString(Desktop_DocumentsFolder())).absoluteFilePath(path);
}

// The list is parted at spaces, so "a.txt b.txt" gives two files, and a path with a space in it
// can't be named here.
QList<QUrl> UrlsOf(const QString& files) {
    QList<QUrl> urls;
    for (const QString& path : files.split(u' ', Qt::SkipEmptyParts)) urls += QUrl::fromLocalFile(Full(path));
    return urls;
}

void Open(QFile& file, QIODevice::OpenMode mode) {
    if (!file.open(mode)) throw std::runtime_error("can't open " + file.fileName().toStdString());
}

}  // namespace

// The screen point is asked for when the action runs, not when the list is built, so it fits the
// window as it then stands.
std::vector<DriverAction> Driver_Drop(const QString& files, std::function<QPoint()> screen) {
    return {[=] {
        QWidget* const top = Driver_ActiveTop();
        QWidget* widget = top->childAt(top->mapFromGlobal(screen()));
        while (widget && !widget->acceptDrops()) widget = widget->parentWidget();
        if (!widget) throw NotYet{"a window that takes drops"};
        QMimeData data;
        data.setUrls(UrlsOf(files));
        const QPoint at = widget->mapFromGlobal(screen());
        // Shift makes moving the proposed action. A widget that just accepts what is proposed
        // therefore ends with MoveAction and fails the check below; it has to choose CopyAction
        // itself.
        QDragEnterEvent enter(at, Qt::MoveAction | Qt::CopyAction, &data, Qt::LeftButton, Qt::ShiftModifier);
        QDropEvent drop(at, Qt::MoveAction | Qt::CopyAction, &data, Qt::LeftButton, Qt::ShiftModifier);
        QApplication::sendEvent(widget, &enter);
        QApplication::sendEvent(widget, &drop);
        if (drop.isAccepted() && drop.dropAction() != Qt::CopyAction)
            throw std::runtime_error("the files count as moved: a file manager would delete them");
    }};
}

std::vector<DriverAction> Driver_Copy(const QString& what) {
    return {[type = what.section(u' ', 0, 0), rest = what.section(u' ', 1)] {
        auto data = std::make_unique<QMimeData>();
        // For "files" the rest is a list of paths, not one path; the QFile is then made but not
        // opened.
        if (QFile file(Full(rest)); type != "files") {
            Open(file, QIODevice::ReadOnly);
            data->setData(type, file.readAll());
        } else {
            data->setUrls(UrlsOf(rest));
        }
        // The clipboard takes ownership, hence the release. Until then the unique_ptr frees the
        // data if Open throws.
        QApplication::clipboard()->setMimeData(data.release());
    }};
}

std::vector<DriverAction> Driver_Paste(const QString& what) {
    return {[type = what.section(u' ', 0, 0), path = Full(what.section(u' ', 1))] {
        const QMimeData* const data = QApplication::clipboard()->mimeData();
        // The file is opened, and so emptied, only once the clipboard has the type; a try that
        // ends in NotYet leaves an older file untouched.
        if (QFile file(path); data && data->hasFormat(type)) {
            Open(file, QIODevice::WriteOnly);
            file.write(data->data(type));
        } else if (type != "image/png" ||
                   !QApplication::clipboard()->image().save(path, "png")) {  // as on a desktop
            throw NotYet{type.toStdString() + " on the clipboard"};
        }
    }};
}
