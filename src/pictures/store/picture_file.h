#pragma once
// The bytes of a picture file, and the pixels that they stand for. Photo CD, PCX, HEIC and older TGA files
// are read by GraphicsMagick, as a program of its own; all others by platform/ui.

#include <climits>

#include "pictures/store/object_streams.h"
#include "pictures/store/picture_edit.h"
#include "platform/ui/images/image.h"

enum class PictureFault { None, Unreadable, NoPicture, TooLarge, NoConverter };
// What the user reads about it.
std::u16string Pic_FaultText(PictureFault fault, std::u16string_view name);

// None, and why, for what is no plain file, can't be read or is too large.
SharedBytes Obj_ReadBytes(const std::string& path, PictureFault& fault);

class PictureFile {
  public:
    PictureFile() = default;
    // Neither raises: see fault().
    explicit PictureFile(SharedBytes bytes);
    static PictureFile FromPath(const std::string& path);
    static PictureFile FromPixels(const PicImage& image);  // a PNG file
    // A Photo CD file has its picture in several resolutions, from 1 (128 x 192) on; this is one of them, as
    // PNG.
    static PictureFile FromPhotoCd(std::string_view bytes, int resolution);

    explicit operator bool() const { return fault_ == PictureFault::None; }
    PictureFault fault() const { return fault_; }
    const SharedBytes& bytes() const { return bytes_; }
    // Of the file itself; the media type is empty for those that other programs seldom read.
    const ImageInfo& info() const { return info_; }
    bool IsCutOff() const;  // it can be read, but its end is missing

    // As it is shown, with a longer side of at most `longest`. None when the file proves damaged.
    PicImage Render(const PictureEdit& edit = {}, int longest = INT_MAX) const;

  private:
    static PictureFile Failed(PictureFault fault);

    SharedBytes bytes_, readable_;  // the same, unless they had to be converted
    ImageInfo info_;
    PictureFault fault_ = PictureFault::NoPicture;
    mutable PicImage decoded_;  // the finest so far
};

// Without reading more than its first bytes, 2,100 or so: could that be a picture file?
inline constexpr std::size_t PictureHeadBytes = 2100;
bool Pic_BeginsLikePicture(std::string_view first_bytes);
int PhotoCd_HighestResolution(std::uint64_t file_size);
