/*
 * Gathers what a window puts on the clipboard into one QMimeData object and hands that object to
 * Qt in a single step at the closing. The setters only fill optional fields of the object being
 * filled. Afterwards Qt asks it for its formats and fetches each by name, and pictures are drawn
 * at that moment. Qt then owns the object, and its destruction is how the window that filled it
 * learns that its contents are gone. Reading asks the desktop's clipboard directly and needs no
 * opening.
 */
#include "platform/ui/services/clipboard.h"

#include <QBuffer>
#include <QClipboard>
#include <QGuiApplication>
#include <QMimeData>
#include <QPainter>
#include <QSvgGenerator>
#include <algorithm>
#include <optional>

#include "platform/base/errors/error.h"
#include "platform/ui/internal/painting.h"
#include "platform/ui/internal/widget.h"
#include "platform/ui/windows/application.h"
#include "platform/ui/windows/message.h"

namespace {

constexpr char kDrawing[] = "image/svg+xml";

// The names under which other programs know our formats, the richer ones first.
struct FormatName {
    int format;
    const char* name;
};
constexpr FormatName kNames[] = {
    {CF_RICHTEXT, "text/rtf"}, {CF_RICHTEXT, "application/rtf"},       {CF_RICHTEXT, "text/richtext"},
    {CF_TEXT, "text/plain"},   {CF_PICTURE, "application/x-qt-image"},  // Qt offers it as PNG and others
    {CF_PICTURE, kDrawing},
};

// 0 for a name that isn't ours. A character set may follow the name.
int FormatOf(const QString& name) {
    // Compares beginnings, so "text/plain;charset=utf-8" gives CF_TEXT. No name in the table
    // begins another one, so the order doesn't matter here.
    for (const FormatName& known : kNames)
        if (name.startsWith(QLatin1String(known.name))) return known.format;
    return 0;
}

constexpr int kImageDotsPerInch = 192;
constexpr int kLargestImage = 8000;  // pixels along one side

double InchesAcross(const MetaFilePict& pict) {
    return static_cast<double>(pict.width) / std::max(1, pict.units_per_inch_x);
}
double InchesDown(const MetaFilePict& pict) {
    return static_cast<double>(pict.height) / std::max(1, pict.units_per_inch_y);
}

// The painter ends when this returns, and only then does the SVG generator write its document, so
// DrawingOf can return the bytes right after the call.
void PlayOn(QPaintDevice& paper, QSize size, const MetaFilePict& pict) {
    QPainter painter(&paper);
    const PainterDevice device(&painter);
    MetaFile_Play(device, {0, 0, size.width(), size.height()}, pict);
}

QImage ImageOf(const MetaFilePict& pict) {
    // The 0.01 keeps an empty picture from dividing by zero below. A side of 10 inches gets the
    // full 192 dots and 1920 pixels; one of 100 inches gets 8000 / 100 = 80 dots, and so 8000
    // pixels.
    const double longest = std::max({InchesAcross(pict), InchesDown(pict), 0.01});
    const double dots = std::min<double>(kImageDotsPerInch, kLargestImage / longest);
    QImage image(std::max(1, static_cast<int>(InchesAcross(pict) * dots)),
                 std::max(1, static_cast<int>(InchesDown(pict) * dots)), QImage::Format_RGB32);
    // A new QImage holds undefined pixels, and the picture needn't cover them all.
    image.fill(Qt::white);
    // Qt counts dots to the metre and an inch is 0.0254 m: 192 dots to the inch become 7559.
    image.setDotsPerMeterX(static_cast<int>(dots / 0.0254));
    image.setDotsPerMeterY(static_cast<int>(dots / 0.0254));
    PlayOn(image, image.size(), pict);
    return image;
}

QByteArray DrawingOf(const MetaFilePict& pict) {
    QByteArray svg;
    QBuffer buffer(&svg);
    QSvgGenerator generator;
    generator.setOutputDevice(&buffer);
    generator.setResolution(96);
    const QSize size(static_cast<int>(InchesAcross(pict) * 96), static_cast<int>(InchesDown(pict) * 96));
    generator.setSize(size);
    generator.setViewBox(QRect(QPoint(), size));
    PlayOn(generator, size, pict);
    return svg;
}

// What was set between one opening and closing. Pictures are drawn when somebody asks.
class Contents : public QMimeData {
  public:
    Window owner = nullptr;
    // Set only at the closing. Contents deleted before that send no message, since no window has
    // lost anything.
    bool offered = false;  // on the desktop's clipboard
    std::optional<QString> text_set;
    std::optional<QByteArray> rich_text_set;
    std::optional<MetaFilePict> picture_set;

    ~Contents() override;

    bool Offers(int format) const {
        return (format == CF_TEXT && text_set) || (format == CF_RICHTEXT && rich_text_set) ||
               (format == CF_PICTURE && picture_set);
    }
    QStringList formats() const override {
        QStringList names;
        for (const FormatName& known : kNames)
            if (Offers(known.format)) names << known.name;
        return names;
    }
    bool hasFormat(const QString& name) const override { return formats().contains(name); }

  protected:
    // Qt comes here when somebody pastes. A name that isn't offered gives an empty value. A
    // picture is drawn anew at each request; nothing is kept.
    QVariant retrieveData(const QString& name, QMetaType) const override {
        const int format = FormatOf(name);
        if (!Offers(format)) return {};
        if (format == CF_TEXT) return *text_set;
        if (format == CF_RICHTEXT) return *rich_text_set;
        return name == QLatin1String(kDrawing) ? QVariant(DrawingOf(*picture_set))
                                               : QVariant(ImageOf(*picture_set));
    }
};

// Owned here until Clipboard_Close gives it to Qt or deletes it. The setters do nothing while it
// is null.
Contents* filling = nullptr;  // between Clipboard_Open and Close
bool is_open = false;

Contents::~Contents() {
    if (offered && owner) CalledByQt([&] { Window_SendMessage(owner, WM_DESTROYCLIPBOARD); });
}

QClipboard& Desktop() {
    Ui_Initialize();
    return *QGuiApplication::clipboard();
}

}  // namespace

void Clipboard_Open(Window window) {
    if (is_open) Error(ErrorClipboardBusy);
    is_open = true;
    filling = new Contents;
    filling->owner = window;
}

void Clipboard_Empty() {
    // Clearing makes Qt delete the contents before, whose destructor tells their owner. What is
    // being filled now isn't touched.
    if (is_open) CallQt([] { Desktop().clear(); });
}

void Clipboard_SetText(std::u16string_view text) {
    if (filling)
        filling->text_set =
            QString::fromUtf16(text.data(), static_cast<qsizetype>(text.size())).replace("\r\n", "\n");
}

void Clipboard_SetRichText(std::string_view rtf) {
    if (filling) filling->rich_text_set = QByteArray(rtf.data(), static_cast<qsizetype>(rtf.size()));
}

void Clipboard_SetPicture(const MetaFilePict& picture) {
    if (filling) filling->picture_set = picture;
}

void Clipboard_Close() {
    if (!is_open) return;
    is_open = false;
    // The state is closed before Qt takes over, because setMimeData may delete older contents, and
    // the window told of that may open the clipboard again.
    Contents* const filled = std::exchange(filling, nullptr);
    // When nothing was set, the desktop's clipboard stays as it is.
    if (filled->formats().isEmpty()) {
        delete filled;
        return;
    }
    filled->offered = true;
    CallQt([&] { Desktop().setMimeData(filled); });
}

std::u16string Clipboard_GetText() {
    return CallQt([] { return Desktop().text(); }).toStdU16String();
}

std::string Clipboard_GetRichText() {
    const QMimeData* const contents = Desktop().mimeData();
    // Other programs may use any of the three names, so the first one present in table order wins.
    for (const FormatName& known : kNames)
        if (known.format == CF_RICHTEXT && contents && contents->hasFormat(known.name))
            return CallQt([&] { return contents->data(known.name); }).toStdString();
    return {};
}

bool Clipboard_HasText() {
    const QMimeData* const contents = Desktop().mimeData();
    return contents && contents->hasText();
}
