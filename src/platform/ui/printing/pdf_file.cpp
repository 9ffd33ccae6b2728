/*
 * Writes a PDF file object by object and remembers where each one starts. Begin comes first, then
 * objects in whatever order their numbers allow, and Finish last, which writes the table of places
 * and tells whether the writing went well. A number from Reserve can be referred to before its
 * object is written.
 */
#include "platform/ui/internal/pdf_file.h"

#include <charconv>
#include <cmath>

bool PdfFile::Begin() {
    // The second line tells programs that copy files that this is no text.
    return file_.open(QIODevice::WriteOnly) && file_.write("%PDF-1.4\n%\xE2\xE3\xCF\xD3\n") > 0;
}

// Numbers start at 1, as 0 belongs to the table's fixed first entry. The place stays 0 until
// WriteObject is called for the number.
int PdfFile::Reserve() {
    places_ << 0;
    return static_cast<int>(places_.size());
}

void PdfFile::WriteObject(int number, const QByteArray& content) {
    places_[number - 1] = file_.pos();
    Write(QByteArray::number(number) + " 0 obj\n" + content + "\nendobj\n");
}

// With packed the bytes go out as they are, and entries must name their filter.
void PdfFile::WriteStream(int number, const QByteArray& entries, const QByteArray& bytes, bool packed) {
    // Qt puts the length before what it packs.
    const QByteArray content = packed ? bytes : qCompress(bytes).mid(4);
    WriteObject(number, "<<" + entries + (packed ? "" : "/Filter/FlateDecode") + "/Length " +
                            QByteArray::number(content.size()) + ">>stream\n" + content + "\nendstream");
}

int PdfFile::AddObject(const QByteArray& content) {
    const int number = Reserve();
    WriteObject(number, content);
    return number;
}

int PdfFile::AddStream(const QByteArray& entries, const QByteArray& bytes, bool packed) {
    const int number = Reserve();
    WriteStream(number, entries, bytes, packed);
    return number;
}

bool PdfFile::Finish(int catalog, int info) {
    const qint64 table = file_.pos();
    const QByteArray count = QByteArray::number(places_.size() + 1);
    Write("xref\n0 " + count + "\n0000000000 65535 f \n");
    // Readers find an entry by its number, so each line has exactly 20 bytes: an object at 1234 is
    // listed as 0000001234.
    for (const qint64 place : places_)
        Write(QByteArray::number(place).rightJustified(10, '0') + " 00000 n \n");
    Write("trailer\n<</Size " + count + "/Root " + Pdf_Reference(catalog) + "/Info " + Pdf_Reference(info) +
          ">>\nstartxref\n" + QByteArray::number(table) + "\n%%EOF\n");
    // flush stands first so that it runs even after an earlier failure.
    written_ = file_.flush() && written_;
    file_.close();
    return written_ && file_.error() == QFile::NoError;
}

QByteArray Pdf_Reference(int object) { return QByteArray::number(object) + " 0 R"; }

// UTF-16 in hex after a byte order mark: "A" becomes <FEFF0041>.
QByteArray Pdf_Text(const QString& text) {
    QByteArray bytes = "<FEFF";
    for (const QChar c : text) bytes += QByteArray::number(c.unicode(), 16).rightJustified(4, '0');
    return bytes + ">";
}

// At most two decimals, without zeros at the end and never with an exponent: 12.5 gives "12.5 ",
// -0.05 gives "-0.05 " and 3.001 gives "3 ".
void Pdf_Append(std::string& to, double number) {
    long long hundredths = std::llround(number * 100);
    char text[24];
    char* end = text;
    if (hundredths < 0) *end++ = '-', hundredths = -hundredths;
    end = std::to_chars(end, text + 22, hundredths / 100).ptr;
    if (const int rest = static_cast<int>(hundredths % 100); rest != 0) {
        *end++ = '.';
        *end++ = static_cast<char>('0' + rest / 10);
        if (rest % 10 != 0) *end++ = static_cast<char>('0' + rest % 10);
    }
    *end++ = ' ';
    to.append(text, end);
}
