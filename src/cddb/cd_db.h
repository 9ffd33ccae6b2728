#pragma once
// The database on an archive disc, as those who read one see it. The program has no reader for the discs'
// format: CdDb_Open fails unless somebody, a test for one, has entered a reader.
//
// A database has numbered attributes and parts; a part has records, counted from 0, and a record has fields.

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>

inline constexpr int CdDone = 0, CdEndOfData = 53, CdBufferTooSmall = 60;  // other results are other failures
inline constexpr int CdNoSlot = 65535;
inline constexpr int CdKindNameIndex = 1;

enum CdAttribute {
    CdDiscNumber = 8,
    CdListVersion = 111,
    CdTitle = 112,
    CdDiscCount = 180,     // in its set
    CdDiscSequence = 181,  // its place there, from 1
    CdDiscLetters = 183,   // with which the surnames of each disc begin
};
enum CdPartKind { CdPartNames = 4, CdPartSources = 6 };

// The picture of a page. Destroying it closes it.
class CdImageStream {
  public:
    virtual ~CdImageStream() = default;
    virtual int Read(std::span<std::uint8_t> buffer, std::size_t& count) = 0;  // CdEndOfData at its end
    virtual int Seek(std::int64_t offset, int origin) = 0;                     // SEEK_SET and the like
};

// Destroying it closes it.
class CdDb {
  public:
    virtual ~CdDb() = default;

    virtual int GetKind() const = 0;
    // None when it can't be read.
    virtual std::optional<std::uint32_t> GetNumber(CdAttribute attribute) const = 0;
    virtual std::optional<std::string> GetString(CdAttribute attribute) const = 0;

    virtual int PartCount() const = 0;
    virtual int PartKind(int part) const = 0;
    virtual std::int64_t PartLastRecord(int part) const = 0;  // -1: not known
    // `step` is -2 to 2; `by_unit` goes by the records that begin an entry.
    virtual std::optional<std::int64_t> StepRecord(int part, std::int64_t record, bool by_unit,
                                                   int step) const = 0;

    virtual int FieldSlot(int part, std::int64_t record, int field) const = 0;
    // Fills in the text, with a zero behind it.
    virtual int GetFieldText(int part, std::int64_t record, int slot, std::span<char> buffer) const = 0;
    virtual std::unique_ptr<CdImageStream> OpenImageStream(int part, std::int64_t record) const = 0;
};

using CdReader = std::function<std::unique_ptr<CdDb>(const std::string& folder)>;
void CdDb_SetReader(CdReader reader);
std::unique_ptr<CdDb> CdDb_Open(const std::string& folder);  // none when it fails, and without a session

void CdDisc_StartEngine();
void CdDisc_StopEngine();
bool CdDb_IsSessionOpen();
