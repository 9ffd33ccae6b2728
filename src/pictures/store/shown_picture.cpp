#include "pictures/store/shown_picture.h"

#include <utility>

#include "pictures/store/stored_picture.h"
#include "platform/ui/images/exif.h"

namespace {

constexpr int kQuality = 95;

int Byte(std::string_view file, std::size_t at) {
    return at < file.size() ? static_cast<unsigned char>(file[at]) : -1;
}

// ---- JPEG: a list of segments, each FF, its kind and its length; the pixels follow the scans' heads ----

enum Segment {
    RestartFirst = 0xD0,
    RestartLast = 0xD7,
    End = 0xD9,
    Scan = 0xDA,
    App0 = 0xE0,
    App15 = 0xEF,
    Comment = 0xFE
};

// Of the data that programs add to a JPEG file, its colours need these. A longer first one holds a preview.
bool IsForColors(std::string_view segment) {
    constexpr std::size_t head = 4, plain_length = 18;
    const std::string_view name = segment.substr(std::min(head, segment.size()));
    return (name.starts_with("JFIF") && segment.size() == plain_length) || name.starts_with("ICC_PROFILE") ||
           name.starts_with("Adobe");
}

// How the camera was held, 1 to 8; 0 when the segment doesn't tell.
int OrientationOf(std::string_view segment) {
    constexpr std::size_t data_at = 10;
    if (segment.substr(std::min<std::size_t>(4, segment.size())).substr(0, 4) != "Exif") return 0;
    return Exif_Orientation(segment.substr(std::min(data_at, segment.size())));
}

// The camera's data with nothing else in it.
std::string OrientationSegment(int orientation) {
    using namespace std::string_literals;
    return "\xFF\xE1\0\x22"s + "Exif\0\0"s + "MM\0*\0\0\0\x08"s + "\0\x01"s + "\x01\x12\0\x03\0\0\0\x01\0"s +
           static_cast<char>(orientation) + "\0\0"s + "\0\0\0\0"s;
}

std::size_t EndOfScan(std::string_view file, std::size_t at) {
    const auto is_marker = [](int kind) { return kind > 0 && (kind < RestartFirst || kind > RestartLast); };
    for (; (at = file.find('\xFF', at)) != file.npos; ++at)
        if (is_marker(Byte(file, at + 1))) return at;
    return file.size();
}

std::string KeepOnlyJpegPixels(std::string_view file) {
    std::string kept(file.substr(0, 2));
    bool has_orientation = false;
    for (std::size_t at = 2; Byte(file, at + 3) >= 0 && Byte(file, at + 1) != End;) {
        if (Byte(file, at) != 0xFF) return {};
        const int kind = Byte(file, at + 1);
        if (kind == 0xFF) {  // filled up
            ++at;
            continue;
        }
        const std::string_view segment = file.substr(at, 2 + (Byte(file, at + 2) << 8 | Byte(file, at + 3)));
        at += segment.size();
        if ((kind < App0 || kind > App15 || IsForColors(segment)) && kind != Comment) kept += segment;
        if (const int orientation = kind == App0 + 1 ? OrientationOf(segment) : 0;
            orientation > 1 && orientation <= 8 && !std::exchange(has_orientation, true))
            kept += OrientationSegment(orientation);
        if (kind == Scan) {
            const std::size_t end = EndOfScan(file, at);
            kept += file.substr(at, end - at);
            at = end;
        }
    }
    return kept + "\xFF\xD9";
}

// ---- PNG: a list of chunks, each its length, its name, the data and a check sum ----

std::string KeepOnlyPngPixels(std::string_view file) {
    constexpr std::size_t signature = 8, around_data = 12;
    constexpr std::string_view shown[] = {"IHDR", "PLTE", "IDAT", "IEND", "tRNS", "gAMA",
                                          "cHRM", "sRGB", "iCCP", "sBIT", "pHYs"};
    std::string kept(file.substr(0, signature));
    for (std::size_t at = signature; at + around_data <= file.size();) {
        std::size_t length = 0;
        for (int i = 0; i < 4; ++i) length = length << 8 | static_cast<std::size_t>(Byte(file, at + i));
        const std::string_view name = file.substr(at + 4, 4);
        if (name == "eXIf") return {};  // it may have to be turned
        if (std::ranges::count(shown, name)) kept += file.substr(at, length + around_data);
        if (name == "IEND") return kept;
        at += length + around_data;
    }
    return {};
}

// Anew only where bytes would tell more: what was cut off, or a format that keeps its secrets elsewhere.
std::string EncodeShown(const StoredPicture& picture) {
    if (!picture.file) return {};
    const std::string& type = picture.file.info().media_type;
    if (picture.edit == PictureEdit{})
        if (std::string same = Pic_KeepOnlyPixels(*picture.file.bytes()); !same.empty()) return same;
    const PicImage shown = picture.Render();
    // Photos would take ten times the room as PNG.
    const bool is_photo = type.empty() || type == "image/jpeg" || type == "image/webp";
    return is_photo && !Image_IsTransparent(shown) ? Image_EncodeJpeg(shown, kQuality)
                                                   : Image_EncodePng(shown);
}

// A photo that was stored as an object is kept whole in the family file, but goes out without these data,
// too.
bool CopyPhotoObject(const FamilyFile& source, FILEID id, FamilyFile& target, RecordNo to) {
    constexpr std::size_t largest_photo = 100'000'000;
    std::string photo =
        Pic_KeepOnlyPixels(Ole_ReadStream(source, id, ObjPart::Content, largest_photo).value_or(""));
    if (photo.empty()) return false;
    ObjParts parts = {{ObjPart::Content, Obj_Share(std::move(photo))}};
    for (const ObjPart part : {ObjPart::Name, ObjPart::SiteData, ObjPart::Thumbnail, ObjPart::Preview})
        if (std::optional<std::string> bytes = Ole_ReadStream(source, id, part))
            parts[part] = Obj_Share(std::move(*bytes));
    Attch_SetObj(target, to, Ole_CreateStorage(target, parts));
    return true;
}

}  // namespace

std::string Pic_KeepOnlyPixels(std::string_view file) {
    if (file.starts_with("\xFF\xD8")) return KeepOnlyJpegPixels(file);
    return file.starts_with("\x89PNG") ? KeepOnlyPngPixels(file) : "";
}

bool Pic_CopyShown(const FamilyFile& source, RecordNo picture, FamilyFile& target, RecordNo to) {
    if (!Obj_IsPicture(source, picture))
        return CopyPhotoObject(source, Attch_GetObj(source, picture), target, to);
    ObjParts parts;
    for (const ObjPart part : {ObjPart::Thumbnail, ObjPart::Preview})
        if (std::string look =
                Pic_KeepOnlyPixels(Ole_ReadStream(source, Attch_GetObj(source, picture), part).value_or(""));
            !look.empty())
            parts[part] = Obj_Share(std::move(look));
    const StoredPicture stored = Pic_Load(source, picture);
    if (std::string shown = EncodeShown(stored); !shown.empty())
        parts[ObjPart::Image] = Obj_Share(std::move(shown));
    else if (parts.contains(ObjPart::Preview))
        parts[ObjPart::Image] = parts[ObjPart::Preview];  // all that is left of a damaged one
    const FILEID id = Ole_CreateStorage(target, parts);
    Ole_WriteStream(
        target, id, ObjPart::AttchData,
        Obj_EncodeAttchData({.kind = stored.data.kind, .compression = stored.data.compression}, id));
    Attch_SetObj(target, to, id);
    return true;
}
