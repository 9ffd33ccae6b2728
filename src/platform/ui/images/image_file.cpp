// Reading and writing picture files.

#include <QBuffer>
#include <QColorSpace>
#include <QImageReader>
#include <QImageWriter>
#include <QPainter>
#include <QSvgRenderer>
#include <QXmlStreamReader>
#include <tuple>
#include <utility>

#include "platform/ui/images/drawing_process.h"
#include "platform/ui/images/exif.h"
#include "platform/ui/internal/image_pixels.h"
#include "platform/ui/internal/tiff_colors.h"
#include "platform/ui/windows/application.h"

namespace {

// Whatever other readers the desktop has installed never see a file.
struct Format {
    const char* name;
    const char* media_type;
};
// The order counts: Image_Decode knows JPEG by its place as the first entry, and FileReader ends
// its search at tga, so a format added after that would not be tried for files without the TGA
// footer.
constexpr Format kFormats[] = {
    {"jpeg", "image/jpeg"},
    {"png", "image/png"},
    {"tiff", "image/tiff"},
    {"webp", "image/webp"},
    {"gif", "image/gif"},
    {"bmp", "image/bmp"},
    {"ppm", "image/x-portable-pixmap"},
    {"pgm", "image/x-portable-graymap"},
    {"pbm", "image/x-portable-bitmap"},
    {"tga", "image/x-tga"},
};
constexpr int kMostMegabytes = 4 * ImageMostPixels >> 20;

// Copies nothing, so the bytes must outlive the array and whatever reads from it.
QByteArray Borrowed(std::string_view bytes) {
    return QByteArray::fromRawData(bytes.data(), static_cast<qsizetype>(bytes.size()));
}

// Finds the first format in the table whose reader accepts the bytes; `format` stays null when
// none does. The file is only borrowed, so it must outlive this object.
struct FileReader {
    explicit FileReader(std::string_view file) {
        Ui_Initialize();
        QImageReader::setAllocationLimit(kMostMegabytes);
        buffer.setData(Borrowed(file));
        buffer.open(QIODevice::ReadOnly);
        reader.setAutoDetectImageFormat(false);
        reader.setAutoTransform(true);
        for (const Format& each : kFormats) {
            // A TGA has no mark at its beginning, so only files with the footer are tried. The
            // length 8 keeps the final NUL in the comparison.
            if (each.name == std::string_view("tga") && !file.ends_with(std::string_view("-XFILE.\0", 8)))
                break;
            buffer.seek(0);
            reader.setFormat(each.name);
            reader.setDevice(&buffer);
            if (!reader.canRead()) continue;
            format = &each;
            break;
        }
    }

    QBuffer buffer;
    // Declared after the buffer so that it is destroyed first, for it holds a pointer to it.
    QImageReader reader;
    const Format* format = nullptr;
};

// With 16 bits a colour, pixels take twice the room until they are converted.
bool NeedsTooMuch(const QImageReader& reader) {
    const QSize size = reader.size();
    const int words = QImage::toPixelFormat(reader.imageFormat()).bitsPerPixel() > 32 ? 2 : 1;
    // 64 bits keep the product from overflowing. 8000 x 5000 counts as 40 million, or as 80
    // million with 64 bits a pixel.
    return std::int64_t{size.width()} * size.height() * words > ImageMostPixels;
}

// What comes before the place where a file was cut off or damaged, on grey: so JPEG readers show it, too.
QImage ReadBeginning(std::string_view file) {
    FileReader from(file);
    QImage nothing(from.reader.size(), from.reader.imageFormat());
    if (nothing.isNull()) return {};
    nothing.fill(Qt::gray);
    // The two share memory until bits() gives `image` its own. `nothing` thus stays plain grey and
    // tells afterwards whether the reader has painted at all.
    QImage image = nothing;
    const uchar* const own_pixels = image.bits();
    from.reader.read(&image);
    // A reader that took other memory has left in it what lay there before.
    return image.constBits() == own_pixels && image != nothing ? image : QImage();
}

// A part of the drawing, or a picture that it carries. What that looks like counts, not what it is called: it
// could be another drawing.
bool IsInDrawing(const QString& reference) {
    constexpr QStringView packed = u"base64,";
    if (reference.startsWith(u'#')) return true;
    const qsizetype at = reference.lastIndexOf(packed);
    if (at < 0 || !reference.startsWith(u"data:")) return false;
    const QByteArray picture = QByteArray::fromBase64(reference.mid(at + packed.size()).toLatin1());
    // The table has no SVG, so a drawing inside the drawing is refused whatever media type it
    // claims.
    return FileReader({picture.data(), static_cast<std::size_t>(picture.size())}).format;
}

// A drawing may come from anybody, and name other files: a picture of the user's own would show in it and be
// passed on with it, and a device would never end. Here it loses such names.
QByteArray WithoutOtherFiles(std::string_view svg) {
    // Writes the drawing anew from its elements, attributes and texts; comments and processing
    // instructions are not copied. Texts arrive with their entities resolved and are escaped
    // again. Damaged XML gives an empty array, which the renderer then finds invalid.
    QXmlStreamReader in(Borrowed(svg));
    in.setNamespaceProcessing(false);
    QString out;
    while (!in.atEnd()) {
        in.readNext();
        if (in.isStartElement()) {
            out.append(u'<').append(in.qualifiedName());
            for (const QXmlStreamAttribute& attribute : in.attributes()) {
                const QString value = attribute.value().trimmed().toString();
                // Only the end of the name is compared, so xlink:href is caught like href. Without
                // the trimming above, a leading blank would hide the # or data: of a value that
                // may stay.
                if (attribute.qualifiedName().endsWith(u"href") && !IsInDrawing(value)) continue;
                out.append(u' ').append(attribute.qualifiedName()).append(u"=\"");
                out.append(value.toHtmlEscaped()).append(u'"');
            }
            out.append(u'>');
        } else if (in.isEndElement()) {
            out.append(u"</").append(in.qualifiedName()).append(u'>');
        } else if (in.isCharacters()) {
            out.append(in.text().toString().toHtmlEscaped());
        }
    }
    return in.hasError() ? QByteArray() : out.toUtf8();
}

std::string Encode(const QImage& image, const char* format, int quality) {
    QByteArray file;
    QBuffer buffer(&file);
    QImageWriter writer(&buffer, format);
    writer.setQuality(quality);
    writer.setOptimizedWrite(true);
    return writer.write(image) ? file.toStdString() : std::string();
}

}  // namespace

bool Image_HasAllReaders() {
    Ui_Initialize();
    const QList<QByteArray> installed = QImageReader::supportedImageFormats();
    return std::ranges::all_of(kFormats,
                               [&](const Format& format) { return installed.contains(format.name); });
}

std::optional<ImageInfo> Image_Probe(std::string_view file) {
    const FileReader from(file);
    QSize size = from.format ? from.reader.size() : QSize();
    if (size.isEmpty()) return std::nullopt;
    // The reader gives the size of the stored pixels. This bit is set in each transformation that
    // swaps the sides, Rotate270 included: 4000 x 3000 becomes 3000 x 4000.
    if (from.reader.transformation() & QImageIOHandler::TransformationRotate90) size.transpose();
    const QImage::Format pixels = from.reader.imageFormat();
    ImageInfo info{from.format->media_type,
                   {size.width(), size.height()},
                   pixels == QImage::Format_Mono || pixels == QImage::Format_MonoLSB,
                   NeedsTooMuch(from.reader)};
    // Indexed by the Exif orientation: mirrored or not, then quarter turns, so 6 gives one turn
    // without mirroring. They are noted only where the reader can't turn the picture itself, else
    // the turn would count twice. Values past the table change nothing.
    constexpr std::pair<bool, int> ways[] = {{false, 0}, {false, 0}, {true, 0}, {false, 2}, {true, 2},
                                             {true, 3},  {false, 1}, {true, 1}, {false, 3}};
    if (const int noted = Exif_Orientation(Exif_Find(file));
        noted < std::ssize(ways) && !from.reader.supportsOption(QImageIOHandler::ImageTransformation))
        std::tie(info.mirrored, info.quarter_turns) = ways[noted];
    return info;
}

bool Image_BeginsLikeFile(std::string_view first_bytes) { return FileReader(first_bytes).format; }

PicImage Image_Decode(std::string_view file, int reduction) {
    const std::optional<RelabelledTiff> relabelled = Tiff_Relabel(file);
    // The view now points into `relabelled`, which must therefore live until the last read.
    if (relabelled) file = relabelled->file;
    FileReader from(file);
    const QSize size = from.format ? from.reader.size() : QSize();
    // The empty size is ruled out first: for an unknown one NeedsTooMuch would multiply -1 by -1.
    if (size.isEmpty() || NeedsTooMuch(from.reader)) return {};
    // Only JPEG is reduced here; other formats come in full size. The shorter side must hold
    // `reduction` at least once, else it would become 0. 4000 x 3001 by 8 gives 500 x 375.
    if (reduction > 1 && from.format == &kFormats[0] && std::min(size.width(), size.height()) >= reduction) {
        from.reader.setScaledSize({size.width() / reduction, size.height() / reduction});
        // Else Qt smooths the whole picture once more to lose the odd row that the decoder has rounded up.
        constexpr int without_smoothing = 49;
        from.reader.setQuality(without_smoothing);
    }
    QImage image = from.reader.read();
    const bool cut_off = image.isNull();
    // Starts over with a new reader and without the scaling, so what is left of a damaged file
    // comes in full size even when a reduction was asked for.
    if (cut_off) image = ReadBeginning(file);
    // The reader took the numbers for RGB. They must become real colours before the steps below
    // cut them to 8 bits.
    if (relabelled) image = Tiff_ToRgb(std::move(image), *relabelled);
    if (image.depth() > 32)
        image.convertTo(image.hasAlphaChannel() ? QImage::Format_ARGB32 : QImage::Format_RGB32);
    if (image.format() == QImage::Format_Grayscale16) image.convertTo(QImage::Format_Grayscale8);
    if (image.depth() == 32 && image.colorSpace().isValid()) image.convertToColorSpace(QColorSpace::SRgb);
    image.setColorSpace({});
    // Taken before the next line moves the image away, and after the conversions, so a 16-bit grey
    // PNG counts, too.
    const bool line_art = image.depth() <= 8 && from.format->name == std::string_view("png");
    return Image_FromQt(std::move(image), line_art, cut_off);
}

Size Image_DrawingSize(std::string_view svg) {
    if (Drawing_HasProcess()) return Drawing_AskSize(svg);
    Ui_Initialize();
    const QSvgRenderer drawing(WithoutOtherFiles(svg));
    const QSize size = drawing.defaultSize();
    return drawing.isValid() && !size.isEmpty() ? Size{size.width(), size.height()} : Size{};
}

PicImage Image_FromDrawing(std::string_view svg, Size size) {
    if (Drawing_HasProcess()) return Drawing_Ask(svg, size);
    Ui_Initialize();
    QSvgRenderer drawing(WithoutOtherFiles(svg));
    QImage image(size.cx, size.cy, QImage::Format_ARGB32_Premultiplied);
    if (!drawing.isValid() || image.isNull()) return {};
    image.fill(Qt::transparent);
    QPainter painter(&image);
    drawing.render(&painter);
    // The painter must let go of the image before it is moved away.
    painter.end();
    return Image_FromQt(std::move(image));
}

std::string Image_EncodePng(const PicImage& image) {
    constexpr int quickly = 85;  // packing a large photo harder takes many seconds and saves little
    const Size size = PicImage_GetSize(image);
    QImage pixels = ToQt(image);
    // A picture marked as line art that has since grown deeper than 8 bits goes back to 8-bit
    // grey, if it has neither colour nor transparency to lose.
    if (image && image.pixels->line_art && pixels.depth() > 8 && !pixels.hasAlphaChannel() &&
        pixels.allGray())
        pixels.convertTo(QImage::Format_Grayscale8);
    return Encode(pixels, "png", std::int64_t{size.cx} * size.cy > 2'000'000 ? quickly : -1);
}

std::string Image_EncodeJpeg(const PicImage& image, int quality) {
    // JPEG stores no transparency, so such a picture is first painted into a new one of the same
    // size.
    if (!Image_IsTransparent(image)) return Encode(ToQt(image), "jpeg", quality);
    const Size size = PicImage_GetSize(image);
    const PicImage on_white = Image_Draw(size, [&](Device paper) {
        Image_Paint(paper, {0, 0, size.cx, size.cy}, image);
    });
    return Encode(ToQt(on_white), "jpeg", quality);
}
