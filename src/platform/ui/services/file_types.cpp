/*
 * Asks Qt's MIME database what kind a file is, from its name and its first bytes, and checks kinds
 * against a fixed list. The description takes the database's joint verdict on both. The check
 * looks at name and content separately, so that a listed name can't cover for content of another
 * kind.
 */
#include "platform/ui/services/file_types.h"

#include <QMimeDatabase>
#include <algorithm>

namespace {

// Nothing in them runs when they are opened. Web pages, drawings, and documents that may have macros aren't
// among them.
constexpr const char* kHarmlessTypes[] = {
    "application/pdf",
    "application/rtf",
    "application/vnd.openxmlformats-officedocument.presentationml.presentation",
    "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet",
    "application/vnd.openxmlformats-officedocument.wordprocessingml.document",
    "audio/aac",
    "audio/flac",
    "audio/mp4",
    "audio/mpeg",
    "audio/ogg",
    "audio/x-ms-wma",
    "audio/x-opus+ogg",
    "audio/x-vorbis+ogg",
    "audio/x-wav",
    "image/bmp",
    "image/gif",
    "image/heif",
    "image/jpeg",
    "image/png",
    "image/tiff",
    "image/webp",
    "text/csv",
    "text/plain",
    "video/mp4",
    "video/mpeg",
    "video/ogg",
    "video/quicktime",
    "video/webm",
    "video/x-matroska",
    "video/x-ms-wmv",
    "video/x-msvideo",
};

bool IsHarmless(const QMimeType& type) {
    // The database may know a listed type under another main name, so its aliases count too.
    return std::ranges::any_of(kHarmlessTypes, [&](const char* each) {
        return type.name() == QLatin1String(each) || type.aliases().contains(QLatin1String(each));
    });
}

QByteArray Head(std::string_view bytes) {
    return QByteArray(bytes.data(), static_cast<qsizetype>(std::min<std::size_t>(bytes.size(), 16384)));
}

}  // namespace

FileType FileType_Of(const std::string& name, std::string_view first_bytes) {
    const QMimeType type =
        QMimeDatabase().mimeTypeForFileNameAndData(QString::fromStdString(name), Head(first_bytes));
    return {type.name().toStdString(), type.comment().toStdU16String()};
}

bool FileType_IsHarmless(const std::string& name, std::string_view first_bytes) {
    const QMimeDatabase known;
    // A name can fit several types, and then each of them has to pass.
    const QList<QMimeType> by_name = known.mimeTypesForFileName(QString::fromStdString(name));
    const QMimeType content = known.mimeTypeForData(Head(first_bytes));
    // Without a type by name the content decides alone; content that isn't recognised has the
    // default type, which isn't listed.
    if (by_name.isEmpty()) return IsHarmless(content);
    // The content may only be told roughly: a letter with formats as an archive.
    return std::ranges::all_of(by_name, [&](const QMimeType& type) {
        // A .docx told only as application/zip passes, since its type inherits from that one. HTML
        // in a file named .png fails: it is recognised, not listed, and no parent of image/png.
        return IsHarmless(type) &&
               (content.isDefault() || IsHarmless(content) || type.inherits(content.name()));
    });
}
