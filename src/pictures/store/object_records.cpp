/*
 * Encodes, decodes and checks the two binary records kept beside an object: ATTCHDATA for a
 * picture, OBJSITEDATA for an embedded file or foreign object. Both begin with the same id, then
 * size and version. Record reaches the fields by byte offset, so the enums are the layout in the
 * family file, and moving a field would make stored records unreadable. The readers give nothing
 * when the id is wrong and limit some numbers, while the checks log what is wrong and go on.
 */
#include "pictures/store/object_records.h"

#include <utility>

#include "pictures/store/object_streams.h"
#include "storage/objects/object_store.h"

namespace {

constexpr std::uint16_t kRecordId = 0x9300;
enum { IdAt = 0, SizeAt = 2, VersionAt = 4 };

namespace picture {
// What follows byte 16 depends on the kind: a file name of 260 units, which ends at 16 + 520 =
// 536, or the fields of a Photo CD below, or zeros.
enum {
    KindAt = 6,
    FileIdAt = 8,
    CompressionAt = 14,
    RestAt = 16,
    FileNameAt = 16,
    FileNameEnd = 536,
    Length = 802
};
// The disc's 12 units fill 16 to 40, and the file name's 260 units fill 42 to 562.
enum { DiscAt = 16, NumberAt = 40, DiscFileAt = 42, ResolutionAt = 562, FormAt = 564, DiscEnd = 566 };
constexpr int kNameUnits = 260, kDiscUnits = 12, kTests = 43000;
}  // namespace picture

namespace site {
// Extent and pixels are two 32-bit numbers each, the class id takes 16 bytes and the type name 64,
// which leads to 106.
enum {
    ExtentAt = 6,
    PixelsAt = 14,
    AspectAt = 22,
    ClassAt = 26,
    TypeNameAt = 42,
    RestAt = 106,
    Length = 132
};
constexpr int kOldLength = 128;  // with 16-bit pixel sizes: what follows them stands 4 bytes earlier
enum { AspectContent = 1, AspectIcon = 4 };
constexpr int kTypeNameUnits = 32, kTests = 42000;
constexpr char kEmbeddedFile[] = "{7B1E6C52-93A4-4D0F-8C27-5E0A41D6B9F3}";
}  // namespace site

// A record of fixed length. What a short stream lacks is zero.
class Record {
  public:
    // Cuts a longer stream and fills up a shorter one, so each offset below `length` can be read.
    // The accessors don't check their offsets.
    Record(std::string bytes, int length) : bytes_(std::move(bytes)) { bytes_.resize(length); }
    // The version stays 0, which is what the checks expect.
    static Record New(int length) {
        Record record({}, length);
        Store16(record.At(IdAt), kRecordId);
        record.Set16(SizeAt, length);
        return record;
    }

    std::uint8_t* At(int offset) { return reinterpret_cast<std::uint8_t*>(bytes_.data()) + offset; }
    const std::uint8_t* At(int offset) const {
        return reinterpret_cast<const std::uint8_t*>(bytes_.data()) + offset;
    }
    int Get16(int offset) const { return Load16(At(offset)); }
    int Get32(int offset) const { return static_cast<std::int32_t>(Load32(At(offset))); }
    void Set16(int offset, int value) { Store16(At(offset), static_cast<std::uint16_t>(value)); }
    void Set32(int offset, int value) { Store32(At(offset), static_cast<std::uint32_t>(value)); }

    // Here the low part of an id comes first.
    FILEID GetId(int offset) const { return Load32(At(offset)) | FILEID{Load16(At(offset + 4))} << 32; }
    // An id takes six bytes, 32 low bits and 16 high ones: at FileIdAt that is 8 to 13, right
    // before the compression at 14. Higher bits would be lost.
    void SetId(int offset, FILEID id) {
        Set32(offset, static_cast<int>(id)), Set16(offset + 4, static_cast<int>(id >> 32));
    }

    // Ends at the first zero, or after `units` when there is none. A text as long as its field
    // therefore has no terminator, which is how the checks find one.
    std::u16string GetText(int offset, int units) const {
        std::u16string text;
        for (int i = 0; i < units && Get16(offset + 2 * i); ++i)
            text += static_cast<char16_t>(Get16(offset + 2 * i));
        return text;
    }
    // Writes no terminator and clears nothing behind the text, so the field must still be zero, as
    // in a record from New.
    void SetText(int offset, int units, std::u16string_view text) {
        for (const char16_t unit : text.substr(0, units)) Set16(std::exchange(offset, offset + 2), unit);
    }
    bool IsZeroFrom(int offset) const { return bytes_.find_first_not_of('\0', offset) == std::string::npos; }
    const std::string& bytes() const { return bytes_; }

  private:
    std::string bytes_;
};

// A missing stream reads as zeros; its id then isn't kRecordId, and callers treat it as no record.
Record Read(const FamilyFile& file, FILEID id, ObjPart part, int length) {
    return {Ole_ReadStream(file, id, part, length).value_or(""), length};
}

// Logs under base + test: test 20 of an ATTCHDATA is error 43020. A failed test doesn't end the
// check.
struct Tests {
    CheckContext& context;
    int base;
    void Expect(bool holds, int test, std::u16string_view message,
                const std::vector<TextArg>& values = {}) const {
        if (!holds) Check_LogError(context, base + test, message, values);
    }
    void AtMost(long long value, long long most, int test, std::u16string_view message) const {
        Expect(value <= most, test, message, {value});
    }
    void Equal(long long value, long long wanted, int test, std::u16string_view message) const {
        Expect(value == wanted, test, message, {value});
    }
    void IsRecord(const Record& record, std::u16string_view message) const {
        // Both sides are made signed 16-bit numbers to suit the %d of the messages.
        Equal(static_cast<std::int16_t>(record.Get16(IdAt)), static_cast<std::int16_t>(kRecordId), 10,
              message);
    }
};

void Ole_CheckAttchData(CheckContext& context, FILEID id, RecordNo attachment) {
    using namespace picture;
    const Tests tests{context, kTests};
    const Record record = Read(context.file, id, ObjPart::AttchData, Length);
    const int kind = record.Get16(KindAt);
    tests.IsRecord(record, u"illegal ATTCHDATA id (%d)");
    tests.Equal(record.Get16(SizeAt), Length, 20, u"illegal ATTCHDATA wSize (%u)");
    tests.Equal(record.Get16(VersionAt), 0, 30, u"illegal ATTCHDATA wVersion (%u)");
    tests.Expect(kind == Attch_GetType(context.file, attachment), 40,
                 u"ATTCHDATA with ATTCHTYPE (%u) different than ATTCH (%lu)",
                 {Check_Number(kind), Check_Number(attachment)});
    // A copied object fails here until Obj_RenumberAttchData has given its record the new id.
    tests.Expect(record.GetId(FileIdAt) == id, 50, u"ATTCHDATA with wrong FILEID (%s)",
                 {ObjStore_PlainName(record.GetId(FileIdAt))});
    tests.AtMost(record.Get16(CompressionAt), 9, 60, u"illegal ATTCHDATA uCompression (%u)");
    // A name that fills all 260 units has no zero behind it.
    const auto ends = [&](int offset) { return std::ssize(record.GetText(offset, kNameUnits)) < kNameUnits; };
    constexpr char16_t not_zero[] = u"an ATTCHDATA ending with non-zero bytes";
    if (kind == PictureFromFile || kind == PictureTwoColors) {
        tests.Expect(ends(FileNameAt), 210, u"unterminated ATTCHDATA wzFileName");
        tests.Expect(record.IsZeroFrom(FileNameEnd), 290, not_zero);
    } else if (kind == PicturePhotoCd) {
        tests.AtMost(record.Get16(ResolutionAt), 6, 110, u"illegal ATTCHDATA PCDres (%u)");
        tests.AtMost(record.Get16(FormAt), 13, 120, u"illegal ATTCHDATA PCDform (%u)");
        tests.Expect(ends(DiscFileAt), 130, u"unterminated ATTCHDATA wzImgFileName");
        tests.Expect(record.IsZeroFrom(DiscEnd), 190, not_zero);
    } else {
        tests.Expect(record.IsZeroFrom(RestAt), 390, not_zero);
    }
}

void Ole_CheckObjSiteData(CheckContext& context, FILEID id) {
    using namespace site;
    const Tests tests{context, kTests};
    const Record record = Read(context.file, id, ObjPart::SiteData, Length);
    tests.IsRecord(record, u"illegal OBJSITEDATA id (%d)");
    // The tests below know only the present layout; of an older record just the id is checked.
    if (record.Get16(SizeAt) == kOldLength) return;
    tests.Equal(record.Get16(SizeAt), Length, 20, u"illegal OBJSITEDATA wSize (%u)");
    tests.Equal(record.Get16(VersionAt), 0, 30, u"illegal OBJSITEDATA wVersion (%u)");
    // Extent has tests 41 and 42, pixels 51 and 52, for cx and cy.
    for (const auto& [at, test] : {std::pair{ExtentAt, 41}, {PixelsAt, 51}}) {
        const long long cx = record.Get32(at), cy = record.Get32(at + 4);
        tests.Expect(cx >= 0, test, u"negative OBJSITEDATA SIZE cx (%ld)", {cx});
        tests.Expect(cy >= 0, test + 1, u"negative OBJSITEDATA SIZE cy (%ld)", {cy});
    }
    const std::uint32_t aspect = Load32(record.At(AspectAt));
    tests.Expect(aspect == AspectContent || aspect == AspectIcon, 60,
                 u"illegal OBJSITEDATA dwDrawAspect (%lu)", {Check_Number(aspect)});
    tests.Expect(record.IsZeroFrom(RestAt), 90, u"an OBJSITEDATA ending with non-zero bytes");
}

}  // namespace

bool Obj_IsPicture(const FamilyFile& file, RecordNo attachment) {
    // Attachment 0 counts as a caption and isn't looked up.
    const int kind = attachment ? Attch_GetType(file, attachment) : AttchNone;
    return kind == PictureFromFile || kind == PictureTwoColors || kind == PicturePhotoCd ||
           kind == PictureWithoutFile;
}

std::string Obj_EncodeAttchData(const AttchData& data, FILEID id) {
    using namespace picture;
    Record record = Record::New(Length);
    record.Set16(KindAt, data.kind);
    // The caller must have created the object already, since its id becomes part of the record.
    record.SetId(FileIdAt, id);
    record.Set16(CompressionAt, data.compression);
    // A path that was cut would name another file.
    if (data.kind != PictureWithoutFile && std::ssize(data.file_name) < kNameUnits)
        record.SetText(data.kind == PicturePhotoCd ? int{DiscFileAt} : int{FileNameAt}, kNameUnits,
                       data.file_name);
    if (data.kind == PicturePhotoCd) {
        record.SetText(DiscAt, kDiscUnits, data.disc);
        record.Set16(NumberAt, data.number);
        record.Set16(ResolutionAt, data.resolution);
    }
    return record.bytes();
}

std::optional<AttchData> Obj_ReadAttchData(const FamilyFile& file, RecordNo attachment) {
    using namespace picture;
    const Record record = Read(file, Attch_GetObj(file, attachment), ObjPart::AttchData, Length);
    if (record.Get16(IdAt) != kRecordId) return std::nullopt;
    // The kind comes from the attachment, not from the record, and decides which layout is read;
    // the check reports when the two differ.
    AttchData data{.kind = Attch_GetType(file, attachment),
                   .compression = std::min(record.Get16(CompressionAt), 9)};
    data.file_name =
        record.GetText(data.kind == PicturePhotoCd ? int{DiscFileAt} : int{FileNameAt}, kNameUnits);
    if (data.kind == PicturePhotoCd) {
        data.disc = record.GetText(DiscAt, kDiscUnits);
        data.number = record.Get16(NumberAt);
        // The same limits as in the check, so callers needn't expect a damaged number.
        data.resolution = std::min(record.Get16(ResolutionAt), 6);
    }
    return data;
}

void Obj_RenumberAttchData(FamilyFile& file, RecordNo attachment) {
    const FILEID id = Attch_GetObj(file, attachment);
    Record record = Read(file, id, ObjPart::AttchData, picture::Length);
    // Objects without this record, such as embedded files, are left alone, so it can be called
    // after copying an object of either sort.
    if (record.Get16(IdAt) != kRecordId) return;
    record.SetId(picture::FileIdAt, id);
    Ole_WriteStream(file, id, ObjPart::AttchData, record.bytes());
}

std::string Obj_EncodeSiteData(const ObjSiteData& data) {
    using namespace site;
    Record record = Record::New(Length);
    // `at` is 0 for cx and 4 for cy. Each length goes in twice, in 1/100 mm and as pixels at 96 an
    // inch: 2540 is stored as 96 too.
    for (int at = 0; const int length : {data.extent.cx, data.extent.cy}) {
        record.Set32(ExtentAt + at, length);
        record.Set32(PixelsAt + at, MulDiv(length, 96, 2540));
        at += 4;
    }
    record.Set32(AspectAt, data.as_icon ? AspectIcon : AspectContent);
    // This class id marks an embedded file; Obj_ReadSiteData takes an object with another one for
    // foreign.
    std::ranges::copy(CLSIDFromString(kEmbeddedFile).bytes, record.At(ClassAt));
    record.SetText(TypeNameAt, kTypeNameUnits, data.type_name);
    return record.bytes();
}

std::optional<ObjSiteData> Obj_ReadSiteData(const FamilyFile& file, FILEID id) {
    using namespace site;
    const Record record = Read(file, id, ObjPart::SiteData, Length);
    if (record.Get16(IdAt) != kRecordId) return std::nullopt;
    // In an old record the aspect stands at 18 instead of 22, the class id at 22 and the type name
    // at 38. The extent comes before the pixel sizes and hasn't moved.
    const int earlier = record.Get16(SizeAt) == kOldLength ? Length - kOldLength : 0;
    ClassId kind;
    std::copy_n(record.At(ClassAt - earlier), sizeof kind.bytes, kind.bytes);
    return ObjSiteData{.extent = {record.Get32(ExtentAt), record.Get32(ExtentAt + 4)},
                       .as_icon = record.Get32(AspectAt - earlier) == AspectIcon,
                       .embedded_file = kind == CLSIDFromString(kEmbeddedFile),
                       .type_name = record.GetText(TypeNameAt - earlier, kTypeNameUnits)};
}

// The attachment's type chooses the record to check; a mere caption has neither.
void Ole_CheckObject(CheckContext& context, FILEID id, RecordNo attachment) {
    if (Obj_IsPicture(context.file, attachment)) Ole_CheckAttchData(context, id, attachment);
    if (Attch_GetType(context.file, attachment) == AttchOle) Ole_CheckObjSiteData(context, id);
}
