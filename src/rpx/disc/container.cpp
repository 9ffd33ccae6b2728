/*
 * Packs a file with implode behind a header and unpacks it with explode, both fed by the callbacks
 * from Reading and Writing, which keep their counts in the caller's variables. Compress learns the
 * sizes only at the end, so it writes an unfinished header first and fills it in before the
 * commit. Expand checks the header before it opens the destination.
 */
#include "rpx/disc/container.h"

#include <fcntl.h>

#include <algorithm>

#include "platform/base/files/files.h"
#include "platform/base/packing/packer.h"
#include "rpx/base/work_folders.h"
#include "rpx/disc/records.h"

namespace {

constexpr std::string_view Magic = "XYYX";
// Each is a number of 4 bytes. The magic takes bytes 0 to 3, and bytes 24 to 67 stay zero.
enum Offset : std::size_t {
    LengthAt = 4,
    HeaderLengthAt = 8,
    FormatAt = 12,
    ValueAt = 16,
    SourceSizeAt = 20
};
constexpr std::int64_t HeaderLength = 68, Format = 1, Largest = UINT32_MAX;
constexpr std::int64_t Unknown = UINT32_MAX;  // as a size: older tools could not always take it

// The bytes from `at` to `end`, for the packer.
PackRead Reading(const RpxDescriptor& file, std::int64_t& at, std::int64_t end, int error) {
    return [&file, &at, end, error](std::uint8_t* buffer, std::size_t wanted) {
        // Near the end the request shrinks: with 2048 wanted and 100 left, 100 are read, and after
        // that 0, which tells the packer that there is no more.
        const auto bytes = file.ReadAt(at, std::min(wanted, static_cast<std::size_t>(end - at)));
        if (!bytes) Rpx_RaiseError(error);
        std::ranges::copy(*bytes, buffer);
        at += std::ssize(*bytes);
        return bytes->size();
    };
}

PackWrite Writing(SafeFile& file, std::int64_t& written, std::int64_t most) {
    return [&file, &written, most](const std::uint8_t* bytes, std::size_t count) {
        // The count grows before the test, so a block that would pass the limit isn't written at
        // all: with a limit of 100 and 80 written, a block of 30 makes 110 and the answer is
        // false.
        written += static_cast<std::int64_t>(count);
        if (written <= most) file.Write({reinterpret_cast<const char*>(bytes), count});
        return written <= most;
    };
}

// The operator names these files himself, so a link is followed.
RpxDescriptor Open(const std::string& path, int error) {
    RpxDescriptor file(open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC));
    if (!file) Rpx_RaiseError(error, path);
    return file;
}

}  // namespace

void RpxBox_Compress(const std::string& destination, const std::string& source, std::uint32_t value) {
    Rpx_Guard(RPX_CMV_CANT_COMPRESS, destination, [&] {
        const RpxDescriptor from = Open(source, RPX_CMV_CANT_COMPRESS);
        RpxRecord header(std::string(Magic).append(HeaderLength - Magic.size(), '\0'));
        SafeFile to(destination);
        to.Write(header.bytes());
        // Since `length` starts at the header's 68 bytes, it ends as the length of the whole
        // container; `size` ends as the number of bytes read.
        std::int64_t size = 0, length = HeaderLength;
        if (implode(Reading(from, size, from.Size(), RPX_CMV_CANT_COMPRESS), Writing(to, length, Largest)) !=
                PackDone ||
            size > Largest)
            Rpx_RaiseError(RPX_CMV_CANT_COMPRESS);
        header.Put(LengthAt, 4, length);
        header.Put(HeaderLengthAt, 4, HeaderLength);
        header.Put(FormatAt, 4, Format);
        header.Put(ValueAt, 4, value);
        header.Put(SourceSizeAt, 4, size);
        to.Rewrite(0, header.bytes());
        to.Commit();
    });
}

std::uint32_t RpxBox_Expand(const std::string& destination, const std::string& source,
                            std::optional<RpxBoxPlace> within) {
    const RpxDescriptor from = Open(source, RPX_CMV_CANT_DECOMPRESS);
    const RpxBoxPlace place = within.value_or(RpxBoxPlace{0, from.Size()});
    const RpxRecord header(from.ReadAt(place.offset, HeaderLength).value_or(""));
    if (header.bytes().size() != HeaderLength) Rpx_RaiseError(RPX_CMV_CANT_DECOMPRESS, source);
    // The length must match exactly, so a container that was cut off or has bytes behind it is
    // refused.
    if (!header.bytes().starts_with(Magic) || header.Get(LengthAt, 4) != place.length ||
        place.length < HeaderLength || header.Get(HeaderLengthAt, 4) != HeaderLength ||
        header.Get(FormatAt, 4) != Format)
        Rpx_RaiseError(RPX_CMV_INVALID, source);
    Rpx_Guard(RPX_CMV_CANT_DECOMPRESS, source, [&] {
        const std::int64_t size = header.Get(SourceSizeAt, 4);
        std::int64_t at = place.offset + HeaderLength, written = 0;
        SafeFile to(destination);
        // The announced size also limits the writing. If it is Unknown, that limit stands at
        // 4294967295 and the final count isn't compared.
        if (explode(Reading(from, at, place.offset + place.length, RPX_CMV_CANT_DECOMPRESS),
                    Writing(to, written, size)) != PackDone ||
            (size != Unknown && written != size))
            Rpx_RaiseError(RPX_CMV_CANT_DECOMPRESS);
        to.Commit();
    });
    return header.Get(ValueAt, 4);
}

void Rpx_ConvertContainer(const std::string& path) {
    const std::string target = Rpx_WithExtension(path, Rpx_FamilyExtension());
    // Where file names differ by case, a family file with its extension in capitals would escape a
    // single test.
    for (const std::string& taken : {target, Rpx_WithExtension(path, Rpx_Upper(Rpx_FamilyExtension()))})
        if (File_Exists(taken)) Rpx_RaiseError(RPX_FILE_CREATE, taken);
    RpxBox_Expand(target, path);
}
