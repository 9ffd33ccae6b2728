// Any bytes as a name-search report: it is read and can be used and written again, or it is refused with an
// error.

#include <cstddef>
#include <cstdint>
#include <cstdlib>

#include "namesearch/report/report_file.h"
#include "namesearch/sources/source_record.h"
#include "platform/base/errors/error.h"

namespace {

// Random bytes rarely unpack. So half of the inputs are the unpacked sections, each behind a byte for its
// length.
Bytes Assemble(ByteSpan input) {
    ByteReader in(input);
    NsFileHeader header;
    header.report_version = in.Get8() % 6;
    header.ind_count = in.Get8();
    header.word_count = in.Get8();
    header.ext_count = in.Get8();
    Bytes body;
    for (std::uint32_t* size : {&header.rvt_info_size, &header.ind_list_size, &header.cluster_list_size,
                                &header.detail_size, &header.hit_flags_size}) {
        const Bytes packed = Ns_Pack(in.Take(2 * in.Get8()));
        *size = static_cast<std::uint32_t>(packed.size());
        Bytes_Put(body, packed);
    }
    Bytes stream = NsHeader_Write(header);
    Bytes_Put(stream, body);
    Bytes_Put(stream, in.Rest());
    return stream;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    if (size < 1) return 0;
    const ByteSpan input(data + 1, size - 1);
    NsSource_Parse(input, NsFirstOnlineList);
    Error_Try([&] {
        NsFile report = data[0] & 1 ? NsFile::Read(Assemble(input)) : NsFile::Read(input);
        NsReport::Check(report.report.Serialise(), [](int) {});
        for (NsHitNo hit = report.NextHit(NoHit); hit != NoHit; hit = report.NextHit(hit)) {
            report.FindHit(report.HitIndividual(hit), report.Hit(hit).Source(), report.HitExtValue(hit));
            report.HitDetails(hit);
        }
        report.AddHit(1, 1, 1, {"A", "B"});
        if (NsFile::Read(report.Write()).HitTotal() != report.HitTotal()) std::abort();
    });
    return 0;
}
