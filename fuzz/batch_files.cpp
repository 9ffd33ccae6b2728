// What the batch processor reads: any bytes give a record or a refusal, and nothing unpacks beyond what its
// header announces. The first byte says which reader gets the others.
#include <cstdlib>
#include <fstream>

#include "platform/base/files/files.h"
#include "rpx/base/work_files.h"
#include "rpx/disc/container.h"
#include "rpx/disc/records.h"
#include "rpx/entry.h"
#include "rpx/intake/pieces.h"
#include "rpx/submission/data_file.h"
#include "rpx/submission/submit_stream.h"

namespace {

constexpr std::int64_t Announced = 4096;

// Whatever was read must survive our own files.
void Rewrite(const std::optional<RpxSubmitData>& record) {
    if (record && !RpxSubmit_FromBytes(RpxSubmit_ToBytes(*record))) std::abort();
}

// Behind a sound header, or the fuzzer would never get past it.
void Unpack(const std::string& header, std::string_view data,
            void (*unpack)(const std::string&, const std::string&)) {
    const std::string packed = File_TempFile("packed.fbc"), plain = File_TempFile("plain");
    std::ofstream(packed, std::ios::binary) << header << data;
    const RpxError error = Rpx_Try(RPX_UNKNOWN, "", [&] { unpack(packed, plain); });
    if (Rpx_FileSize(plain) != (error ? -1 : Announced)) std::abort();
    File_Delete(plain);
}

void Container(std::string_view data) {
    RpxRecord header("XYYX" + std::string(64, '\0'));
    for (std::size_t at = 4; const long long number : {68 + std::ssize(data), 68L, 1L, 0L, Announced})
        header.Put(std::exchange(at, at + 4), 4, number);
    Unpack(header.bytes(), data,
           [](const std::string& from, const std::string& to) { RpxBox_Expand(to, from); });
}

void Piece(std::string_view data) {
    VolumeHeader header = Backup_MakeHeader({}, "");
    header.Set32(VolumeHeader::FileSize, Announced);
    for (const auto field : {VolumeHeader::VolumeBytes, VolumeHeader::RunningTotal})
        header.Set32(field, static_cast<std::uint32_t>(VolumeHeader::Size + data.size()));
    header.Set32(VolumeHeader::VolumeCount, 0x10001);  // disk 1 of 1
    header.Set32(VolumeHeader::Flags, VolumeHeader::Complete);
    for (std::size_t i = 0; i + 1 < data.size() && i < 8; i += 2)  // a few damages among its numbers
        if (data[i] < 0)
            header.bytes[VolumeHeader::Crc + (data[i] & 0x7F) % 20] = static_cast<std::uint8_t>(data[i + 1]);
    Unpack(
        {header.bytes.begin(), header.bytes.end()}, data,
        [](const std::string& from, const std::string& to) { RpxMfbc_Join(RpxMfbc_ListPieces(from), to); });
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    [[maybe_unused]] static const bool started = Rpx_Startup();
    if (size == 0) return 0;
    const std::string_view text(reinterpret_cast<const char*>(data + 1), size - 1);
    RpxSubmitData record = RpxSubmitData_Init(1);
    switch (data[0] % 5) {
        case 0: Rewrite(RpxSubmitData_FromText(text)); break;
        case 1: Rewrite(RpxSubmit_FromBytes({data + 1, size - 1})); break;
        case 2:
            RpxSubmitData_MergeInfo(record, text);
            if (!RpxSubmitData_FromText(RpxSubmitData_ToText(record))) std::abort();
            break;
        case 3: Container(text); break;
        default: Piece(text);
    }
    return 0;
}
