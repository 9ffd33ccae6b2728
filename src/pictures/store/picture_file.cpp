/*
 * Turns bytes, a path, pixels or a Photo CD image into a PictureFile, and draws it with an edit at
 * a wanted size. The constructor tries Image_Probe first; only when that fails and CoderOf knows
 * the format does it run gm and take its PNG. bytes_ stays as given, while readable_ is what gets
 * decoded. Render keeps its last decoding in decoded_, for later calls and for IsCutOff.
 */
#include "pictures/store/picture_file.h"

#include <filesystem>

#include "platform/base/files/files.h"
#include "platform/base/process.h"
#include "platform/base/resources/texts.h"
#include "texts/pictures.h"

namespace {

constexpr int kConverterSeconds = 120;

bool HasAt(std::string_view bytes, std::size_t at, std::string_view mark) {
    return bytes.size() > at && bytes.substr(at).starts_with(mark);
}

// The older form has no mark: only a header whose numbers fit together.
bool LooksLikeTga(std::string_view bytes) {
    enum { HasPaletteAt = 1, KindAt = 2, WidthAt = 12, HeightAt = 14, BitsAt = 16, HeaderSize = 18 };
    if (bytes.size() <= HeaderSize) return false;
    const auto* const header = reinterpret_cast<const std::uint8_t*>(bytes.data());
    constexpr int packed = 8, with_palette = 1, last_kind = 3;
    // The value 8 marks packing and is taken off, so 10 counts as 2. A palette must be there for
    // kind 1 and for no other.
    const int kind = header[KindAt] & ~packed, bits = header[BitsAt];
    return kind >= with_palette && kind <= last_kind && header[HasPaletteAt] == (kind == with_palette) &&
           Load16(header + WidthAt) && Load16(header + HeightAt) && bits % 8 == 0 && bits >= 8 && bits <= 32;
}

// The converter is always told the format: left to guess, it would also run what it takes for a script.
std::string CoderOf(std::string_view bytes) {
    if (HasAt(bytes, 0x800, "PCD_IPI")) return "PCD";
    for (const char* brand : {"ftypheic", "ftypheix", "ftyphevc", "ftypheim", "ftypheis", "ftypmif1"})
        if (HasAt(bytes, 4, brand)) return "HEIC";
    constexpr std::size_t pcx_header = 128;
    if (bytes.size() > pcx_header && bytes[0] == 10 && static_cast<unsigned char>(bytes[1]) <= 5 &&
        static_cast<unsigned char>(bytes[2]) <= 1)
        return "PCX";
    // TGA comes last because its test is the weakest: bytes with a real mark must be claimed
    // before it.
    return LooksLikeTga(bytes) ? "TGA" : "";
}

ProcessResult Convert(std::string_view bytes, const std::string& coder, int resolution) {
    // Gives "PCD:-[5]" or "HEIC:-", where the dash stands for standard input. Only Photo CD takes
    // a resolution.
    const std::string source = coder + ":-" + (coder == "PCD" ? '[' + std::to_string(resolution) + ']' : "");
    constexpr char packed_lightly[] = "20";
    return Process_Run({.arguments = {"gm", "convert", "-limit", "pixels", std::to_string(ImageMostPixels),
                                      source, "-quality", packed_lightly, "PNG:-"},
                        .input = bytes,
                        .most_seconds = kConverterSeconds});
}

}  // namespace

std::u16string Pic_FaultText(PictureFault fault, std::u16string_view name) {
    // The texts must follow the order of PictureFault: the fault with value 1 gets FirstFault
    // itself.
    const std::u16string text =
        Text_Format(String_Load(Text::FirstFault + static_cast<int>(fault) - 1), {std::u16string(name)});
    return fault == PictureFault::NoPicture && !Image_HasAllReaders()
               ? text + String_Load(Text::ReadersMissing)
               : text;
}

SharedBytes Obj_ReadBytes(const std::string& path, PictureFault& fault) {
    std::error_code failed;
    const std::uintmax_t size = std::filesystem::file_size(path, failed);  // fails for devices and pipes, too
    // Set ahead for the case that nothing is read; success clears it below. The size is checked
    // first, so a file above ObjMostBytes isn't loaded.
    fault = !failed && size > ObjMostBytes ? PictureFault::TooLarge : PictureFault::Unreadable;
    std::optional<std::string> bytes = failed || size > ObjMostBytes ? std::nullopt : File_ReadAll(path);
    if (!bytes) return nullptr;
    fault = PictureFault::None;
    return Obj_Share(std::move(*bytes));
}

// `bytes` mustn't be null, and bytes_ has to be declared before readable_, which copies it.
PictureFile::PictureFile(SharedBytes bytes) : bytes_(std::move(bytes)), readable_(bytes_) {
    std::optional<ImageInfo> info = Image_Probe(*bytes_);
    if (const std::string coder = CoderOf(*bytes_); !info && !coder.empty()) {
        ProcessResult converted = Convert(*bytes_, coder, PhotoCd_HighestResolution(bytes_->size()));
        if (!converted.started) fault_ = PictureFault::NoConverter;
        readable_ = Obj_Share(std::move(converted.output));
        if (converted.succeeded()) info = Image_Probe(*readable_);
        // The type would describe the PNG and not bytes_. Being empty, it also sends IsCutOff to
        // the decoder instead of the search for JPEG marks.
        if (info) info->media_type.clear();
    }
    if (!info) return;
    info_ = *info;
    fault_ = info_.too_large ? PictureFault::TooLarge : PictureFault::None;
}

PictureFile PictureFile::Failed(PictureFault fault) {
    PictureFile file;
    file.fault_ = fault;
    return file;
}

PictureFile PictureFile::FromPath(const std::string& path) {
    // A film or an archive that the user passes on the way to a picture is not read whole.
    std::error_code failed;
    if (std::filesystem::is_regular_file(path, failed)) {
        // An empty head isn't judged here, so that Obj_ReadBytes can still report the file as
        // unreadable.
        const std::string head = File_ReadStart(path, PictureHeadBytes);
        if (!head.empty() && !Pic_BeginsLikePicture(head)) return Failed(PictureFault::NoPicture);
    }
    PictureFault fault = PictureFault::None;
    const SharedBytes bytes = Obj_ReadBytes(path, fault);
    return bytes ? PictureFile(bytes) : Failed(fault);
}

PictureFile PictureFile::FromPixels(const PicImage& image) {
    PictureFile file(Obj_Share(Image_EncodePng(image)));
    file.decoded_ = image;
    return file;
}

// Unlike the constructor, this keeps the converted PNG as the picture's bytes, at the chosen
// resolution, and not the Photo CD original.
PictureFile PictureFile::FromPhotoCd(std::string_view bytes, int resolution) {
    ProcessResult converted = Convert(bytes, "PCD", resolution);
    if (converted.succeeded()) return PictureFile(Obj_Share(std::move(converted.output)));
    return Failed(converted.started ? PictureFault::NoPicture : PictureFault::NoConverter);
}

// JPEG readers don't tell that they made up what is missing. The end mark is looked for behind the segments
// of the head, where cameras keep a small picture with an end mark of its own.
bool PictureFile::IsCutOff() const {
    if (info_.media_type != "image/jpeg") {
        // One pixel is asked for only to fill decoded_, at a strong reduction if nothing is
        // decoded yet.
        Render({}, 1);
        return Image_IsCutOff(decoded_);
    }
    const std::string_view bytes = *bytes_;
    const auto byte = [&](std::size_t at) { return static_cast<unsigned char>(bytes[at]); };
    constexpr int start_of_scan = 0xDA;
    // Starts behind the two bytes of the start mark. A segment at 2 with length 16 leads to 20, as
    // the length counts its own two bytes but not the mark; a doubled 0xFF is filler and moves on
    // by one. If a length leads past the end, nothing is found and the file counts as cut off.
    std::size_t at = 2;
    while (at + 4 <= bytes.size() && byte(at) == 0xFF && byte(at + 1) != start_of_scan)
        at += byte(at + 1) == 0xFF ? 1 : 2 + (byte(at + 2) << 8 | byte(at + 3));
    return bytes.find("\xFF\xD9", at) == std::string_view::npos;
}

PicImage PictureFile::Render(const PictureEdit& edit, int longest) const {
    if (!*this) return {};
    const Size original = info_.size;
    const Rect part = edit.PartOf(original);
    // Finds the strongest reduction that still leaves `longest` pixels: for a side of 4000 and 512
    // wanted, 8 would leave 500, so 4 is taken, with 1000.
    int reduction = 8;
    while (reduction > 1 && std::max(part.width(), part.height()) / reduction < longest) reduction /= 2;
    if (!decoded_ || PicImage_GetSize(decoded_).cx < original.cx / reduction)
        decoded_ = Image_Decode(*readable_, reduction);
    const Size have = PicImage_GetSize(decoded_);
    // The part is in original pixels, but the decoding may be smaller. At a quarter of the size,
    // edges 400 and 401 both become 100, and the right one is raised to 101 so that a pixel
    // remains.
    const Point corner{MulDiv(part.left, have.cx, original.cx), MulDiv(part.top, have.cy, original.cy)};
    const PicImage cut = Image_Crop(
        decoded_, {corner.x, corner.y, std::max(corner.x + 1, MulDiv(part.right, have.cx, original.cx)),
                   std::max(corner.y + 1, MulDiv(part.bottom, have.cy, original.cy))});
    // The target size comes from the part in original pixels, so it doesn't depend on the
    // reduction used for decoding.
    return Image_Orient(Image_Scale(cut, Pic_FitSize({part.width(), part.height()}, longest)), edit.mirrored,
                        edit.quarter_turns);
}

bool Pic_BeginsLikePicture(std::string_view first_bytes) {
    return Image_BeginsLikeFile(first_bytes) || !CoderOf(first_bytes).empty();
}

int PhotoCd_HighestResolution(std::uint64_t file_size) {
    constexpr std::uint64_t three_resolutions = 788'480;
    return file_size <= three_resolutions ? 3 : 5;
}
