#include "platform/ui/services/file_types.h"

#include <QMimeDatabase>
#include <algorithm>

namespace {

// With all the types that the desktop derives from them.
constexpr const char* kProgramTypes[] = {
    "application/x-executable",
    "application/x-sharedlib",
    "application/x-pie-executable",
    "application/x-shellscript",
    "application/x-desktop",
    "application/x-java-archive",
    "application/java-archive",
    "application/x-java",
    "application/x-java-jnlp-file",
    "application/x-ms-dos-executable",
    "application/x-msi",
    "application/vnd.debian.binary-package",
    "application/x-rpm",
    "application/vnd.flatpak",
    "application/vnd.flatpak.ref",
    "application/vnd.appimage",
    "application/vnd.snap",
    "application/x-php",
};
// For desktops that don't know them.
constexpr const char* kProgramEndings[] = {".exe", ".com",     ".bat", ".cmd",     ".scr", ".lnk",
                                           ".vbs", ".js",      ".ps1", ".sh",      ".run", ".py",
                                           ".pl",  ".desktop", ".jar", ".appimage"};
constexpr std::string_view kProgramBeginnings[] = {"#!", "\177ELF"};

QByteArray Head(std::string_view bytes) {
    return QByteArray(bytes.data(), static_cast<qsizetype>(std::min<std::size_t>(bytes.size(), 16384)));
}

}  // namespace

FileType FileType_Of(const std::string& name, std::string_view first_bytes) {
    const QMimeType type =
        QMimeDatabase().mimeTypeForFileNameAndData(QString::fromStdString(name), Head(first_bytes));
    return {type.name().toStdString(), type.comment().toStdU16String()};
}

bool FileType_IsProgram(const std::string& name, std::string_view first_bytes) {
    const QString file = QString::fromStdString(name);
    const QMimeDatabase known;
    QList<QMimeType> types = known.mimeTypesForFileName(file);
    types += known.mimeTypeForData(Head(first_bytes));
    for (const QMimeType& type : types)
        if (std::ranges::any_of(kProgramTypes, [&](const char* each) { return type.inherits(each); }))
            return true;
    return std::ranges::any_of(kProgramEndings,
                               [&](const char* each) { return file.endsWith(each, Qt::CaseInsensitive); }) ||
           std::ranges::any_of(kProgramBeginnings, [&](auto each) { return first_bytes.starts_with(each); });
}
