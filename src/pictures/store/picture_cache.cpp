/*
 * Gives the pixels of a stored picture or object in a wanted size, through a cache kept for each
 * open file. A request can pass through the cache twice: first for a form read at one of a few
 * sizes, then for that form scaled and toned as asked. Pictures come from their thumbnail or
 * preview, else from the full file; objects use the same small forms, or a new rendering when more
 * pixels are needed. What was used longest ago makes room.
 */
#include "pictures/store/picture_cache.h"

#include <bit>
#include <list>

#include "pictures/store/embedded_file.h"
#include "pictures/store/stored_picture.h"
#include "storage/file/switches.h"

namespace {

constexpr long kUsualRoom = 256 << 20;
constexpr std::size_t kEntryOverhead = 1024;  // so that entries without pixels don't pile up

// The id must stay the first member: the order compares it first, which keeps the entries of one
// id together for Forget.
struct Key {
    FILEID id;
    int width, height;  // 0 high: not fitted yet, and at most `width` along its longer side
    ImageTone tone;
    auto operator<=>(const Key&) const = default;
};

class PictureCache {
  public:
    template <class Make>
    PicImage Get(const Key& key, Make make) {
        if (const auto known = places_.find(key); known != places_.end()) {
            entries_.splice(entries_.begin(), entries_, known->second);
            return known->second->second;
        }
        // An empty result is kept too, so a failed reading isn't repeated at each request. An
        // image larger than the whole room is dropped at once but still returned, from this local
        // copy.
        const PicImage image = make();
        entries_.emplace_front(key, image);
        places_[key] = entries_.begin();
        used_ += Image_MemorySize(image) + kEntryOverhead;
        while (used_ > room_ && !entries_.empty()) Drop(places_.find(entries_.back().first));
        return image;
    }

    // Width 0 sorts before the positive widths in use, so the walk starts at the id's first entry.
    // The iterator moves on before Drop erases the place it pointed to.
    void Forget(FILEID id) {
        for (auto at = places_.lower_bound({id, 0, 0, {}}); at != places_.end() && at->first.id == id;)
            Drop(at++);
    }

  private:
    using Entries = std::list<std::pair<Key, PicImage>>;  // the one used last comes first

    void Drop(std::map<Key, Entries::iterator>::iterator place) {
        used_ -= Image_MemorySize(place->second->second) + kEntryOverhead;
        entries_.erase(place->second);
        places_.erase(place);
    }

    Entries entries_;
    std::map<Key, Entries::iterator> places_;
    std::size_t used_ = 0;
    std::size_t room_ =
        static_cast<std::size_t>(std::max(0L, Ini_GetLong(Db_IniSection(), "ImageCacheSize", kUsualRoom)));
};

PicImage ReadSmall(const FamilyFile& file, FILEID id, int longest) {
    const ObjPart part = longest <= ThumbnailPixels ? ObjPart::Thumbnail : ObjPart::Preview;
    return Image_Decode(Ole_ReadStream(file, id, part).value_or(""), longest == PreviewPixels / 2 ? 2 : 1);
}

PicImage ReadPicture(const FamilyFile& file, RecordNo attachment, int longest) {
    const FILEID id = Attch_GetObj(file, attachment);
    // A preview mustn't hide from the user that the picture behind it is lost.
    if (longest <= PreviewPixels &&
        Pic_BeginsLikePicture(Ole_ReadStream(file, id, ObjPart::Image, PictureHeadBytes).value_or("")))
        if (PicImage small = ReadSmall(file, id, longest)) return small;
    return Pic_Load(file, attachment).Render(longest);
}

PicImage ReadObject(const FamilyFile& file, FILEID id, int longest) {
    const PicImage small = ReadSmall(file, id, longest);
    const PicImage large =
        small && longest > PreviewPixels ? Obj_RenderStored(file, id, longest) : PicImage();
    return large ? large : small;
}

}  // namespace

PicImage Pic_GetPixels(const FamilyFile& file, RecordNo attachment, Size wanted, const ImageTone& tone) {
    const FILEID id = Attch_GetObj(file, attachment);
    if (!id || !file.storage || wanted.cx <= 0 || wanted.cy <= 0) return {};
    PictureCache& cache = File_State<PictureCache>(file);
    // Few sizes are read, so that zooming and resizing find them again.
    const int longer = std::min(std::max(wanted.cx, wanted.cy), 1 << 20);
    // Up to 96 the thumbnail's size is read, above that the next power of two, at least 256: 100
    // gives 256, 300 gives 512, 1200 gives 2048. The cap on `longer` keeps the result of bit_ceil
    // within int.
    const int longest =
        longer <= ThumbnailPixels
            ? ThumbnailPixels
            : std::max(PreviewPixels / 2, static_cast<int>(std::bit_ceil(static_cast<unsigned>(longer))));
    const PicImage read = cache.Get({id, longest, 0, {}}, [&] {
        return Obj_IsPicture(file, attachment) ? ReadPicture(file, attachment, longest)
                                               : ReadObject(file, id, longest);
    });
    // Each side is limited to what was read, never enlarged: with 512 x 384 read, a wish for 600 x
    // 450 gives 512 x 384 and, without a tone, needs no second entry.
    const Size have = PicImage_GetSize(read),
               size{std::min(wanted.cx, have.cx), std::min(wanted.cy, have.cy)};
    if (!read || (size == have && tone == ImageTone{})) return read;
    return cache.Get({id, size.cx, size.cy, tone}, [&] { return Image_Tone(Image_Scale(read, size), tone); });
}

void Pic_Forget(const FamilyFile& file, FILEID id) { File_State<PictureCache>(file).Forget(id); }
void Pic_ForgetFile(FamilyFile& file) { File_State<PictureCache>(file) = {}; }
