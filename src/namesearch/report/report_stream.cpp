/*
 * Turns the report's stored sections into values and back, and moves bytes between memory and the
 * stream in the family file. The header comes first, since its sizes cut the rest into sections.
 * The individuals then give the lengths by which the words are shared out, and the words need the
 * sources to tell hits from extension values. Details are unpacked separately, one person's block
 * at a time, with his hits at hand. No state is kept between calls, so header, entries and report
 * must come from the same stream.
 */
#include "namesearch/report/report_stream.h"

#include <algorithm>
#include <utility>

#include "storage/file/streams.h"

namespace {

// Binds only the writer. The reader takes any 16-bit value but 0 as a short delta.
constexpr std::uint32_t kLongestShortDelta = 4095;
// Looked for only where an entry would begin, so spaces inside names do no harm.
constexpr std::uint8_t kGroupSeparator = ' ';

// Hands `visit` the fields in their stored order.
template <class Visit>
void VisitFields(NsFileHeader& h, Visit visit) {
    // This order and the fields' types are the format, for reading and writing alike. The sizes
    // add up to NsHeaderSize: the last field starts at byte 114 and ends at 118.
    const auto each = [&](auto&... fields) { (visit(fields), ...); };
    each(h.header_size, h.major_version, h.minor_version, h.report_version, h.pending_discs, h.built_time,
         h.unused20, h.unused24, h.rvt_info_size, h.ind_list_size, h.ind_count, h.cluster_list_size,
         h.unused44, h.unused48, h.word_count, h.ext_count, h.unused60, h.unused64, h.detail_size, h.unused72,
         h.previous_built_time, h.last_method, h.previous_method);
    for (std::uint32_t& seconds : h.method_seconds) visit(seconds);
    for (std::uint32_t& count : h.method_count) visit(count);
    each(h.hit_flags_size, h.reminder_time, h.ind_count_at_build);
}

const NsSource& SourceOf(ByteSpan hits, std::size_t n, const NsReport& report) {
    // A group beyond the last hit is taken as one of source 0, so that nothing is read past the
    // end of `hits`.
    return report.Source(4 * n < hits.size() ? NsHit{Load32(&hits[4 * n])}.Source() : 0);
}

// Reading changes nothing of the family file.
std::unique_ptr<CompoundStream> Open(const FamilyFile& file) {
    return file.storage ? Db_OpenStream(const_cast<FamilyFile&>(file), NsStreamName) : nullptr;
}

}  // namespace

// ---- header ----

NsFileHeader NsHeader_Read(ByteSpan stream) {
    const std::uint32_t size = ByteReader(stream).Get32();
    if (size > NsHeaderSize) Error(ErrorNewerReport);
    Ns_Require(size >= 4);
    // A shorter header is laid over the bytes of a default one, so the fields that it lacks keep
    // their defaults. One of 106 bytes leaves the last three fields, 12 bytes, at 0.
    Bytes bytes = NsHeader_Write({});
    std::ranges::copy(ByteReader(stream).Take(size), bytes.begin());
    NsFileHeader header;
    ByteReader in(bytes);
    VisitFields(header, [&]<class T>(T& field) {
        field = static_cast<T>(sizeof field == 1 ? in.Get8() : sizeof field == 2 ? in.Get16() : in.Get32());
    });
    if (header.report_version > NsReportVersion) Error(ErrorNewerReport);
    // Version 1 has the seconds and the count of its one method at bytes 20 and 24. They move to
    // the NsByDiscs place of the arrays. Without a flags size, ReadFlags gets an empty section.
    if (header.report_version == 1) {
        header.previous_built_time = header.hit_flags_size = 0;
        header.last_method = NsByDiscs;
        header.previous_method = NsNoMethod;
        header.method_seconds = {std::exchange(header.unused20, 0)};
        header.method_count = {std::exchange(header.unused24, 0)};
    }
    if (header.report_version == 1 || header.report_version == 3)
        header.reminder_time = header.ind_count_at_build = 0;
    return header;
}

Bytes NsHeader_Write(NsFileHeader header) {
    Bytes out;
    VisitFields(header, [&](auto field) {
        // Lowest byte first, whatever the machine: a size of 118 is written as 76 00 00 00 in hex.
        for (std::size_t i = 0; i < sizeof field; ++i)
            out.push_back(static_cast<std::uint8_t>(field >> 8 * i));
    });
    return out;
}

NsReportState NameSrch_ReportState(const NsFileHeader& header) {
    // Asked first, so an older report with discs pending counts as Old, in step with NsFile::Read,
    // which doesn't load it.
    if (header.report_version < NsReportVersion) return NsReportState::Old;
    if (header.pending_discs) return NsReportState::DiscsPending;
    return header.method_count[NsByDiscs] || header.method_count[NsOnline] ? NsReportState::Finished
                                                                           : NsReportState::NeverSearched;
}

NsSections NsStream_Split(const NsFileHeader& header, ByteSpan stream) {
    ByteReader in(stream);
    in.Take(header.header_size);
    // Braces evaluate from left to right, which the successive Take calls need. The deleted people
    // have no size in the header and get what is left. The spans point into `stream`, which must
    // outlive them.
    return {in.Take(header.rvt_info_size), in.Take(header.ind_list_size),  in.Take(header.cluster_list_size),
            in.Take(header.detail_size),   in.Take(header.hit_flags_size), in.Rest()};
}

// ---- people and their words ----

std::vector<NsIndEntry> NsStream_ReadIndividuals(const NsFileHeader& header, ByteSpan packed) {
    const Bytes bytes = Ns_Unpack(packed);
    ByteReader in(bytes);
    std::vector<NsIndEntry> entries;
    // The entry is carried from round to round, as the list holds differences: 5 and 3 mean people
    // 5 and 8. Word counts of 4 and 2 give segments at 0 and 16, of 16 and 8 bytes.
    for (NsIndEntry entry; entries.size() < header.ind_count; entries.push_back(entry)) {
        entry.individual += in.Get32();
        entry.words = {entry.words.offset + entry.words.length, 4u * in.Get16()};
        Ns_Require(entry.words.offset + entry.words.length <= NsLargestBlock);
        const std::uint32_t short_delta = in.Get16();
        // A 0 says that the full 32-bit difference follows.
        entry.details.offset += short_delta ? short_delta : in.Get32();
    }
    std::uint32_t end = header.detail_size;
    // Only the starts of the details are stored, so each block ends where the next begins, the
    // last at detail_size. Starts 0 and 300 with a size of 500 give lengths 300 and 200. Starts
    // out of order are refused later, by NsFile::Validate.
    for (NsIndEntry& entry : entries | std::views::reverse) {
        entry.details.length = entry.words.length ? end - entry.details.offset : 0;
        end = entry.details.offset;
    }
    return entries;
}

Bytes NsStream_WriteIndividuals(std::span<const NsIndEntry> entries) {
    Bytes out;
    NsIndEntry previous;
    for (const NsIndEntry& entry : entries) {
        const std::uint32_t delta = entry.details.offset - previous.details.offset;
        // Offsets 0, 300 and 5300 give differences 0, 300 and 5000. Only 300 is short. The
        // difference 0 needs the long form, since a short 0 announces it.
        const bool is_short = delta >= 1 && delta <= kLongestShortDelta;
        Bytes_Put32(out, entry.individual - previous.individual);
        Bytes_Put16(out, entry.WordCount());
        Bytes_Put16(out, is_short ? delta : 0);
        if (!is_short) Bytes_Put32(out, delta);
        previous = entry;
    }
    return Ns_Pack(out);
}

Bytes NsStream_ReadWords(const NsFileHeader& header, ByteSpan packed, const NsReport& report,
                         std::span<NsIndEntry> entries) {
    const bool narrow = header.report_version == 1;
    const Bytes stored = Ns_Unpack(packed);
    ByteReader in(stored);
    Bytes words;
    for (NsIndEntry& entry : entries) {
        bool leading = true;
        // HitCount shrinks as ext_count grows, so ext_count must start at 0. Of five words of
        // which the first two are extended hits and the third is a plain one, the limit falls from
        // 5 to 3, and the last two words are values.
        for (std::uint32_t i = 0; i < entry.WordCount(); ++i) {
            std::uint32_t word = narrow ? in.Get16() : in.Get32();
            // Nothing marks an extension value: each hit that has one takes a word off the end.
            if (i < entry.HitCount()) {
                // The low byte is the source and the next four bits are the score: 0x0523 becomes
                // 0x15023, source 35 with score 5, marked as new.
                if (narrow) word = (word & 255) | (word >> 8 & 15) << NsHit::kScoreShift | NsHit::kNew;
                leading = leading && report.Source(NsHit{word}.Source()).IsExtended();
                entry.ext_count += leading;
            }
            Bytes_Put32(words, word);
        }
    }
    return words;
}

std::vector<RecordNo> NsStream_ReadDeleted(ByteSpan deleted) {
    std::vector<RecordNo> people;
    for (ByteReader in(deleted); !in.AtEnd();) people.push_back(in.Get32());
    return people;
}

// ---- details ----

NsDetails NsStream_ReadDetails(ByteSpan packed, ByteSpan hits, const NsReport& report) {
    constexpr std::size_t largest = 8 << 20;  // for one person
    const Bytes bytes = Ns_Unpack(packed, largest);
    NsDetails details;
    if (!bytes.empty()) details.groups.emplace_back();
    for (std::size_t at = 0; at < bytes.size();) {
        if (bytes[at] == kGroupSeparator) {
            // With two hits, a third group is still opened, and the next separator ends the
            // reading.
            if (details.groups.size() > hits.size() / 4) break;  // one too many tells enough
            details.groups.emplace_back();
            ++at;
            continue;
        }
        const NsSource& source = SourceOf(hits, details.groups.size() - 1, report);
        NsDetailEntry entry;
        for (std::string* name : {&entry.first_name, &entry.last_name})
            at += (*name = Bytes_TextAt(bytes, at)).size() + 1;
        // The codes that the source calls for must still fit: if the names end at 9 in a block of
        // 10 bytes, a date and a place would need 11. That entry is dropped and those before it
        // stay.
        details.cut_short = at + source.Has(SourceHasDate) + source.Has(SourceHasPlace) > bytes.size();
        if (details.cut_short) break;
        if (source.Has(SourceHasDate)) entry.date = bytes[at++];
        if (source.Has(SourceHasPlace)) entry.place = bytes[at++];
        // Up to 65536 entries are kept, one more than NsMostDetails. Later ones are still parsed,
        // to get to the next group.
        if (details.groups.back().size() <= NsMostDetails) details.groups.back().push_back(std::move(entry));
    }
    return details;
}

Bytes NsStream_WriteDetails(std::span<const NsDetailGroup> groups, ByteSpan hits, const NsReport& report) {
    Bytes out;
    for (std::size_t n = 0; n < groups.size(); ++n) {
        // Stands between groups, not after the last. A single empty group therefore writes no
        // bytes and is read back as no group.
        if (n > 0) out.push_back(kGroupSeparator);
        const NsSource& source = SourceOf(hits, n, report);
        for (const NsDetailEntry& entry : groups[n]) {
            Bytes_PutText(out, entry.first_name);
            Bytes_PutText(out, entry.last_name);
            if (source.Has(SourceHasDate)) out.push_back(entry.date);
            if (source.Has(SourceHasPlace)) out.push_back(entry.place);
        }
    }
    return Ns_Pack(out);
}

// ---- in the family file ----

bool NsStream_Exists(const FamilyFile& file) { return Open(file) != nullptr; }

std::optional<Bytes> NsStream_Read(const FamilyFile& file, std::uint64_t offset, std::uint64_t most) {
    const std::unique_ptr<CompoundStream> stream = Open(file);
    if (!stream) return {};
    // An offset past the end gives 0 bytes instead of wrapping. From 90 in a stream of 100 bytes,
    // at most 10 are read.
    const std::uint64_t size = std::min(most, stream->Size() - std::min(offset, stream->Size()));
    Ns_Require(size <= 8 * NsLargestBlock);
    Bytes bytes(size);
    std::size_t done = 0;
    if (size) Db_Retry(file, [&] { return stream->ReadAt(offset, bytes.data(), bytes.size(), done); });
    if (done != bytes.size()) Error(ErrorFileFault);
    return bytes;
}

void NsStream_Write(FamilyFile& file, std::uint64_t offset, ByteSpan bytes, bool cut) {
    std::unique_ptr<CompoundStream> stream = Open(file);
    const bool is_new = !stream;
    if (is_new) stream = Db_CreateStream(file, NsStreamName);
    const std::uint64_t end = offset + bytes.size();
    try {
        // The room comes first, so that a full disk leaves the old report whole.
        if (end > stream->Size()) Db_Retry(file, [&] { return stream->SetSize(end); });
        std::size_t done = 0;
        Db_Retry(file, [&] { return stream->WriteAt(offset, bytes.data(), bytes.size(), done); });
        if (done != bytes.size()) Error(ErrorFileFault);
        // Shortens a longer old stream, and only once the new bytes are in.
        if (cut) Db_Retry(file, [&] { return stream->SetSize(end); });
    } catch (const ProgramError&) {
        // The stream is let go before its element is destroyed. Only one that this call created is
        // removed.
        stream.reset();
        if (is_new) Error_Try([&] { Db_DestroyElement(file, NsStreamName); });
        throw;
    }
}
