#pragma once
// The parts of a PDF file: numbered objects, streams of packed bytes, and the table that finds them.

#include <QByteArray>
#include <QFile>
#include <QList>
#include <cstdint>
#include <string>

class PdfFile {
  public:
    explicit PdfFile(const QString& path) : file_(path) {}
    bool Begin();
    int Reserve();  // the number of an object that is written later
    void WriteObject(int number, const QByteArray& content);
    // `entries` go into the stream's dictionary. `packed`: the bytes have a filter of their own already.
    void WriteStream(int number, const QByteArray& entries, const QByteArray& bytes, bool packed = false);
    int AddObject(const QByteArray& content);
    int AddStream(const QByteArray& entries, const QByteArray& bytes, bool packed = false);
    // False when not everything could be written, as on a full disk.
    bool Finish(int catalog, int info);

  private:
    void Write(const QByteArray& bytes) { written_ = written_ && file_.write(bytes) == bytes.size(); }

    QFile file_;
    bool written_ = true;
    QList<qint64> places_;  // of object 1, 2, ...
};

QByteArray Pdf_Reference(int object);             // "12 0 R"
QByteArray Pdf_Text(const QString& text);         // any script
void Pdf_Append(std::string& to, double number);  // to 1/100, with a blank behind it
