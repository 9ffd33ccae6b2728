/*
 * Recognises the pieces of a backup that was split over several disks, finds them beside the first
 * one and unpacks them into a single family file; it also parses the dated labels of disks. A
 * caller lists the pieces first, which checks each header and disk number, and then hands that
 * list, which must not be empty, to the join. The header at the start of each piece supplies all
 * that is known of it.
 */
#include "rpx/intake/pieces.h"

#include <algorithm>

#include "platform/base/errors/error.h"
#include "platform/base/packing/packer.h"
#include "rpx/base/work_files.h"
#include "rpx/base/work_folders.h"
#include "texts/shared.h"

namespace {

constexpr std::size_t SignatureEnd = 12;  // what comes before it names the program

// A text ends at its first zero unit or where `next` begins, so one that fills its field needs no
// terminator.
std::string HeaderText(const VolumeHeader& header, VolumeHeader::Field field, VolumeHeader::Field next) {
    std::u16string text;
    for (int at = field; at < next && Load16(&header.bytes[at]); at += 2) text += Load16(&header.bytes[at]);
    return ToUtf8(text);
}

// Only the last 12 characters of our signature must match the end of what stands before the first
// zero byte, so another program name in front still passes.
bool HasSignature(const VolumeHeader& header) {
    const auto begin = header.bytes.begin();
    const std::string found(begin, std::find(begin, begin + VolumeHeader::HeaderBytes, 0));
    const std::string ours = ToUtf8(String_Load(Text::Signature));
    return found.ends_with(ours.substr(ours.size() - std::min(ours.size(), SignatureEnd)));
}

}  // namespace

bool RpxPiece::IsOfPackage() const {
    const auto is_package = [](const std::string& path) {
        // Without a separator find_last_of gives npos, and adding 1 wraps to 0, so the whole path
        // counts as the name.
        return Rpx_Upper(path.substr(path.find_last_of("/\\:") + 1)).starts_with(Rpx_ContainerExtension());
    };
    return is_package(HeaderText(header, VolumeHeader::Name, VolumeHeader::Individuals)) ||
           is_package(HeaderText(header, VolumeHeader::Destination, VolumeHeader::Date));
}

std::optional<RpxPiece> RpxMfbc_ReadHeader(const std::string& path) {
    const std::string bytes = Rpx_ReadStart(path, VolumeHeader::Size).value_or("");
    // A file that can't be read counts as empty and fails here like one that is too short.
    if (bytes.size() != VolumeHeader::Size) return {};
    RpxPiece piece;
    std::ranges::copy(bytes, piece.header.bytes.begin());
    return piece.header.IsSound() && HasSignature(piece.header) ? std::optional(piece) : std::nullopt;
}

std::string RpxMfbc_PiecePath(const std::string& first, int disk) {
    return disk == 1 ? first
                     : Rpx_WithExtension(first, Rpx_Extension(first).substr(0, 1) + Rpx_Padded(disk, 2));
}

std::vector<std::string> RpxMfbc_ListPieces(const std::string& first) {
    std::vector<std::string> paths;
    // There is no upper bound: the loop ends at the piece that has a total, or raises at the first
    // number whose file is no piece.
    for (int disk = 1;; ++disk) {
        const std::string& path = paths.emplace_back(RpxMfbc_PiecePath(first, disk));
        const std::optional<RpxPiece> piece = RpxMfbc_ReadHeader(path);
        if (!piece) Rpx_RaiseError(RPX_MFBC_FILE, path);
        if (piece->Disk() != disk) Rpx_RaiseError(RPX_MFBC_FILE_ORDER, path);
        if (piece->Total() != 0) return paths;
    }
}

void RpxMfbc_Join(const std::vector<std::string>& pieces, const std::string& output) {
    const int failure = pieces.size() < 2 ? RPX_LOADING : RPX_MFBC_PROBLEM;
    std::optional<VolumeReader> reader;
    Rpx_Guard(RPX_MFBC_FILE, pieces.front(), [&] { reader.emplace(pieces); });
    const auto read = [&](std::uint8_t* bytes, std::size_t count) {
        try {
            return reader->Read({bytes, count});
        } catch (const ProgramError&) {
            Rpx_RaiseError(reader->IsIntact() ? RPX_MFBC_FILE : RPX_MFBC_FILE_CRC, pieces.front());
        }
    };
    Rpx_Guard(RPX_FILE_WRITE, output, [&] {
        SafeFile file(output);
        std::uint32_t left = reader->FileSize();
        const int result = explode(read, [&](const std::uint8_t* bytes, std::size_t count) {
            // Tested before the write: with 100 bytes left, a chunk of 4096 stops the unpacking
            // unwritten, and `left` stays 100, which fails the test below.
            if (count > left) return false;
            left -= static_cast<std::uint32_t>(count);
            file.Write({reinterpret_cast<const char*>(bytes), count});
            return true;
        });
        // To the end in any case: a wrong checksum says more than that the data made no sense.
        for (std::uint8_t rest[4096]; read(rest, sizeof rest);) {
        }
        if (result != PackDone || left != 0 || !reader->IsIntact()) Rpx_RaiseError(failure, pieces.front());
        file.Commit();
    });
}

std::optional<RpxDatedName> Rpx_ParseDatedName(std::string_view label) {
    constexpr std::size_t numbered = 11, plain = 8;
    constexpr int first_year = 70;
    if ((label.size() != numbered && label.size() != plain) || label[0] != 'F' ||
        label.find_first_not_of("0123456789", 1) != label.npos)
        return {};
    const auto number = [&](std::size_t at, std::size_t digits) {
        return static_cast<int>(Rpx_LeadingNumber(label.substr(at, digits)));
    };
    // F2612310002 gives 26, below 70 and so 2026, then month 12, day 31 and disk 2. F9902290001
    // gives 1999 and is refused, since that February ends on the 28th.
    const int year = number(1, 2) + (number(1, 2) < first_year ? 2000 : 1900), month = number(3, 2),
              day = number(5, 2), disk = label.size() == numbered ? number(7, 4) : 0;
    if (day < 1 || day > DateLastDayOfMonth(month, year) || (label.size() == numbered && disk == 0))
        return {};
    return RpxDatedName{DateSet(year, month, day, DatePlain), disk};
}
