// Which text of the program's tables something is that can be read on the screen.

#include <QDirIterator>
#include <QFile>
#include <QFileInfo>
#include <QMap>
#include <QRegularExpression>
#include <algorithm>
#include <vector>

#include "driver/driver.h"
#include "platform/base/resources/resource_file.h"

namespace {

struct NamedText {
    QString table, name;
    QRegularExpression pattern;  // with a group for each thing that is put in
    qsizetype letters = 0;       // its own
};

// Nothing for a text that is little but what is put in: it would fit everything. Texts without a name of
// their own count on from the last one that has one.
std::optional<NamedText> ReadLine(const QString& table, const QString& line, QString& last_name,
                                  int& last_number) {
    static const QRegularExpression row(R"(^(\d+)(?: (\w+)[^\t]*)?\t([^\t]*))"),
        argument("%(?:[-+0]*\\d*(?:\\.\\d+)?(?:l?[diu]|s\\d?|c|f))");
    const QRegularExpressionMatch match = row.match(line);
    if (!match.hasMatch()) return {};
    const int number = match.captured(1).toInt();
    if (!match.captured(2).isEmpty()) last_name = match.captured(2), last_number = number;
    const QString name =
        last_name + (number > last_number ? "+" + QString::number(number - last_number) : "");
    const QString text = match.captured(3).section("\\t", 0, 0);  // the rest is the key of a menu item
    const QString own = QString(text).remove(argument);
    constexpr int fewest = 4;
    if (std::ranges::count_if(own, [](QChar c) { return c.isLetter(); }) < fewest) return {};
    QString pattern;
    qsizetype at = 0;
    for (const auto& place : argument.globalMatch(text)) {
        pattern += QRegularExpression::escape(text.sliced(at, place.capturedStart() - at)) + "(.*)";
        at = place.capturedEnd();
    }
    pattern += QRegularExpression::escape(text.sliced(at));
    return NamedText{table, name, QRegularExpression(QRegularExpression::anchoredPattern(pattern)),
                     own.size()};
}

// First those with the most letters of their own: of two that fit, it says more.
const std::vector<NamedText>& AllTexts() {
    static const std::vector<NamedText> all = [] {
        std::vector<NamedText> texts;
        QStringList files;
        for (QDirIterator tables(QString::fromStdString(Resource_Folder()) + "texts/user"); tables.hasNext();)
            files.push_back(tables.next());
        files.sort();
        for (const QString& path : files) {
            QFile file(path);
            if (!file.open(QIODevice::ReadOnly)) continue;
            QString name;
            int number = 0;
            for (const QString& line : QString::fromUtf8(file.readAll()).split('\n'))
                if (std::optional<NamedText> text = ReadLine(QFileInfo(path).baseName(), line, name, number))
                    texts.push_back(std::move(*text));
        }
        std::ranges::stable_sort(texts, std::ranges::greater(), &NamedText::letters);
        return texts;
    }();
    return all;
}

QString Find(const QString& text, const QString& table) {
    for (const NamedText& named : AllTexts())
        if (const QRegularExpressionMatch match = named.pattern.match(text);
            match.hasMatch() && (table.isEmpty() || named.table == table))
            return (QStringList(named.name) + match.capturedTexts().sliced(1)).join(' ');
    return text;
}

}  // namespace

QString Driver_TextByName(const QString& text, const QString& table) {
    static QMap<QString, QString> found;
    QStringList names;
    static const QRegularExpression bar(R"(\s*\|\s*)");
    for (const QString& piece : text.split(bar)) {
        auto known = found.find(table + piece);
        if (known == found.end()) known = found.insert(table + piece, Find(piece, table));
        names.push_back(*known);
    }
    return names.join(" | ");
}
