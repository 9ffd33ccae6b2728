/*
 * Moves data between programs in both directions, on top of Qt's QMimeData. A Transfer holds a
 * function that it asks for the data at each call, so one from the clipboard sees what is there at
 * that moment, while one from a drop reads a kept copy. What this program offers is wrapped in an
 * object that runs the caller's functions when Qt fetches a format. Drags reach the target through
 * an event filter: it is asked during the drag, and after the drop a timer hands it the copy.
 */
#include "platform/ui/services/transfer.h"

#include <QClipboard>
#include <QDropEvent>
#include <QGuiApplication>
#include <QMimeData>
#include <QUrl>

#include "platform/ui/internal/image_pixels.h"
#include "platform/ui/internal/widget.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/input.h"

namespace {

constexpr char kPixels[] = "application/x-qt-image";  // Qt offers it as PNG and others
// The timer is set on the target's own window, so that window must not use this number for another
// one.
constexpr int kDropTimer = 0x7D00;

class Offered : public QMimeData {
  public:
    explicit Offered(TransferOffer offer) : offer_(std::move(offer)) {}

    // The caller's order is kept, as receivers read it as preference; the pixels come last.
    QStringList formats() const override {
        QStringList names;
        for (const auto& [media_type, make] : offer_.bytes) names << QString::fromStdString(media_type);
        if (offer_.pixels) names << kPixels;
        return names;
    }

  protected:
    // A name that isn't on offer leaves the variant invalid, which Qt treats as no data.
    QVariant retrieveData(const QString& name, QMetaType) const override {
        QVariant made;
        CalledByQt([&] {
            for (const auto& [media_type, make] : offer_.bytes)
                if (name.toStdString() == media_type) made = QByteArray::fromStdString(make());
            if (name == kPixels && offer_.pixels) made = ToQt(offer_.pixels());
        });
        return made;
    }

  private:
    TransferOffer offer_;
};

// What was dragged is gone when the drop is over.
Transfer Keep(const QMimeData& dropped) {
    // Only links, image formats and the picture are copied. A target may see further formats while
    // it is asked, but `drop` doesn't get them.
    const auto kept = std::make_shared<QMimeData>();
    if (dropped.hasUrls()) kept->setUrls(dropped.urls());
    for (const QString& name : dropped.formats())
        if (name.startsWith("image/")) kept->setData(name, dropped.data(name));
    if (dropped.hasImage()) kept->setImageData(dropped.imageData());
    // The function shares ownership, so the data lives as long as the last copy of the Transfer.
    return Transfer([kept] { return kept.get(); });
}

// The widget is its parent and deletes it.
class DropFilter : public QObject {
  public:
    DropFilter(QWidget* widget, Window window, DropTarget target)
        : QObject(widget), window_(window), target_(std::move(target)) {}

  protected:
    bool eventFilter(QObject*, QEvent* event) override {
        const QEvent::Type type = event->type();
        // Other events go on to the widget; the three drag events end here.
        if (type != QEvent::DragEnter && type != QEvent::DragMove && type != QEvent::Drop) return false;
        // Qt derives the enter and move events from QDropEvent, so one cast serves all three.
        auto& drag = static_cast<QDropEvent&>(*event);
        const QPoint at = drag.position().toPoint();
        bool accepted = false;
        // The target isn't even asked while a dialog or menu is open, or when the source allows no
        // copy.
        if (Window_Is(window_) && Ui_WaitsForCommand() && drag.possibleActions() & Qt::CopyAction)
            CalledByQt([&] {
                // This Transfer refers to the event and is good only during the call; `accepts`
                // must not keep it.
                accepted = target_.accepts(Transfer([&] { return drag.mimeData(); }), {at.x(), at.y()});
            });
        drag.setDropAction(Qt::CopyAction);
        drag.setAccepted(accepted || type == QEvent::DragEnter);  // else nothing more is heard of this drag
        // The data is copied now, while the event still owns it, but `drop` runs only after this
        // event has returned.
        if (accepted && type == QEvent::Drop)
            Timer_Set(window_, kDropTimer, 0,
                      [drop = target_.drop, dropped = Keep(*drag.mimeData())](Window window, int id) {
                          // Copied to the stack first, because killing the timer may destroy this
                          // lambda and what it captured. It is killed before the call, else a
                          // dialog's loop could fire it again.
                          const auto [now, what] = std::pair(drop, dropped);
                          Timer_Kill(window, id);
                          now(what);
                      });
        return true;
    }

  private:
    Window window_;
    DropTarget target_;
};

}  // namespace

std::vector<std::string> Transfer::MediaTypes() const {
    std::vector<std::string> types;
    if (const QMimeData* data = source_ ? source_() : nullptr)
        for (const QString& name : data->formats()) types.push_back(name.toStdString());
    return types;
}

// Empty for a missing format and for an empty one alike.
std::string Transfer::Bytes(const std::string& media_type) const {
    const QMimeData* const data = source_ ? source_() : nullptr;
    return data ? CallQt([&] { return data->data(QString::fromStdString(media_type)); }).toStdString() : "";
}

std::vector<std::string> Transfer::Files() const {
    std::vector<std::string> paths;
    if (const QMimeData* data = source_ ? source_() : nullptr; data && data->hasUrls())
        for (const QUrl& url : data->urls())
            if (url.isLocalFile()) paths.push_back(url.toLocalFile().toStdString());
    return paths;
}

// Qt files a picture from setImageData under this same name, so kept drops are found too.
bool Transfer::HasPixels() const { return std::ranges::count(MediaTypes(), kPixels) > 0; }

PicImage Transfer::Pixels() const {
    // HasPixels has just found a source with data, so the result isn't checked again.
    return HasPixels() ? Image_FromQt(CallQt([&] { return qvariant_cast<QImage>(source_()->imageData()); }))
                       : PicImage();
}

Transfer Clipboard_GetTransfer() {
    Ui_Initialize();
    return Transfer([] { return QGuiApplication::clipboard()->mimeData(); });
}

void Clipboard_Offer(TransferOffer offer) {
    Ui_Initialize();
    // The clipboard takes ownership of the object and deletes it.
    CallQt([&] { QGuiApplication::clipboard()->setMimeData(new Offered(std::move(offer))); });
}

void Window_AcceptDrops(Window window, DropTarget target) {
    QWidget* const widget = Widget_As<QWidget>(window);
    if (!widget) return;
    widget->setAcceptDrops(true);
    // Qt asks the newest filter first, and this one ends drag events, so a second call for a
    // window overrides the first.
    widget->installEventFilter(new DropFilter(widget, window, std::move(target)));
}
