// NsFile on its way from and to the stream.

#include <algorithm>

#include "namesearch/report/file_report.h"
#include "namesearch/report/report_file.h"
#include "platform/base/dates/clock.h"
#include "storage/pages/undo.h"
#include "storage/records/ind_record.h"

namespace {

// From this version on, every 32 hits have two 32-bit flag words, the checked bits and then the
// marked bits. Older reports have the checked bits alone.
constexpr std::uint32_t kFirstWithTwoMarks = 4;

void Commit(FamilyFile& file) {
    NsFile_FreeCache(file);
    Cache_MarkChanged(file);
    Undo_BeginAction(file, 0);
}

}  // namespace

// ---- reading ----

NsFile NsFile::Read(ByteSpan stream) {
    NsFile read;
    const NsFileHeader header = NsHeader_Read(stream);
    // Nothing is in `read` yet, so an unfinished search of an older version yields an empty
    // report.
    if (header.report_version < NsReportVersion && header.pending_discs) return read;
    const NsSections sections = NsStream_Split(header, stream);
    read.header_ = header;
    read.report = NsReport::Deserialise(sections.sources);
    read.entries_ = NsStream_ReadIndividuals(header, sections.individuals);
    // Needs the sources and the entries read above, and sets each entry's ext_count, on which
    // HitCount and Validate rest.
    read.words_ = SegBuf(NsStream_ReadWords(header, sections.words, read.report, read.entries_));
    read.details_ = SegBuf({sections.details.begin(), sections.details.end()});
    read.Validate(sections.details.size());
    read.ReadFlags(sections.flags);
    read.stored_ = true;
    read.lists_deleted_ = !sections.deleted.empty();
    for (const RecordNo deleted : NsStream_ReadDeleted(sections.deleted)) read.RemoveIndividual(deleted);
    return read;
}

// All that the other members rely on.
void NsFile::Validate(std::size_t detail_size) const {
    // Hit numbers stay below NoHit, which ends the NextHit loops.
    Ns_Require(header_.word_count == words_.All().size() / 4 && header_.word_count < NoHit);
    Ns_Require(std::ranges::is_partitioned(report.sources, &NsSource::IsExtended));
    RecordNo previous = 0;
    std::uint32_t ext_count = 0, detail_offset = 0;
    for (const NsIndEntry& entry : entries_) {
        // Numbers ascend from 1 without duplicates. Each extension value needs a hit of its own:
        // five words that all look like extended hits count 3 values, and 6 > 5 is refused.
        Ns_Require(entry.individual > previous && 2 * entry.ext_count <= entry.WordCount());
        Ns_Require(entry.details.offset >= detail_offset && entry.details.offset <= detail_size);
        previous = entry.individual;
        detail_offset = entry.details.offset;
        ext_count += entry.ext_count;
        // Starts anew for each person, whose hits must be ordered by source. As the extended
        // sources come first in the report, so do the extended hits.
        int least_source = 1;
        for (std::uint32_t n = 0; n < entry.HitCount(); ++n) {
            const NsHit hit = Hit(entry.FirstHit() + n);
            Ns_Require(hit.Source() >= least_source && hit.Source() <= report.SourceCount() &&
                       hit.Score() <= NsHit::kBestScore);
            least_source = hit.Source();
        }
    }
    Ns_Require(ext_count == header_.ext_count);
}

void NsFile::ReadFlags(ByteSpan packed) {
    if (packed.empty()) return;
    const bool pairs = header_.report_version >= kFirstWithTwoMarks;
    const std::size_t step = pairs ? 8 : 4;
    const Bytes flags = Ns_Unpack(packed);
    // Rounds up to whole groups of 32: 33 words in a paired report need 2 * 8 = 16 bytes.
    Ns_Require(flags.size() >= (header_.word_count + 31) / 32 * step);
    for (NsHitNo hit = NextHit(NoHit); hit != NoHit; hit = NextHit(hit)) {
        const std::uint8_t* at = &flags[hit / 32 * step];
        SetChecked(hit, Load32(at) >> hit % 32 & 1);
        SetMarked(hit, pairs && Load32(at + 4) >> hit % 32 & 1);
    }
    // The marks just set are those in the stream, so SaveFlags has nothing to write for them.
    marks_changed_ = false;
}

NsFile NsFile::Load(const FamilyFile& file) {
    const std::optional<Bytes> stream = NsStream_Read(file);
    if (!stream) return {};
    NsFile loaded = Read(*stream);
    // Those whom the pending action deletes aren't listed yet.
    for (const NsIndEntry& entry : loaded.entries_)
        if (!Ind_IsInUse(file, entry.individual) && loaded.RemoveIndividual(entry.individual))
            loaded.lists_deleted_ = true;
    return loaded;
}

NsFile NsFile::LoadAndTidy(FamilyFile& file) {
    NsFile loaded = Load(file);
    // A read-only file keeps its list of deleted people, and the report in memory is without them
    // all the same.
    if (loaded.lists_deleted_ && !file.IsReadOnly()) loaded.Save(file);
    return loaded;
}

// ---- writing ----

Bytes NsFile::WriteFlags() const {
    // One group more than needed when the count divides by 32: 64 words give 24 bytes, where
    // ReadFlags asks for at least 16.
    Bytes pairs(8 * (header_.word_count / 32 + 1));
    for (NsHitNo hit = NextHit(NoHit); hit != NoHit; hit = NextHit(hit)) {
        // Hit 45 goes to byte 8 + 13 / 8 = 9, bit 5, which is bit 13 of its group's first word
        // when ReadFlags loads it.
        const std::size_t at = hit / 32 * 8 + hit % 32 / 8;
        pairs[at] |= Hit(hit).IsChecked() << hit % 8;
        pairs[at + 4] |= Hit(hit).IsMarked() << hit % 8;
    }
    return Ns_Pack(pairs);
}

Bytes NsFile::Write() {
    // The stream holds only the lengths of the word segments, so they must lie one behind the
    // other in entry order before anything is written.
    Compact();
    Bytes plain(words_.All().begin(), words_.All().end());
    for (NsHitNo hit = NextHit(NoHit); hit != NoHit; hit = NextHit(hit))
        Store32(&plain[4 * hit], Word(hit) & ~(NsHit::kChecked | NsHit::kMarked));

    Bytes out(NsHeaderSize);
    const auto put = [&](ByteSpan section) {
        Bytes_Put(out, section);
        return static_cast<std::uint32_t>(section.size());
    };
    // Save sets it again after the stream is written, so a write that fails leaves it false.
    stored_ = false;
    header_.header_size = NsHeaderSize;
    header_.report_version = NsReportVersion;
    header_.ind_count = static_cast<std::uint32_t>(entries_.size());
    header_.rvt_info_size = put(report.Serialise());
    header_.ind_list_size = put(NsStream_WriteIndividuals(entries_));
    header_.cluster_list_size = put(Ns_Pack(plain));
    header_.detail_size = put(details_.All());
    // The sections must follow in the order in which NsStream_Split takes them. The header goes in
    // last, into the room kept for it, as its sizes are known only now.
    header_.hit_flags_size = put(WriteFlags());
    std::ranges::copy(NsHeader_Write(header_), out.begin());
    return out;
}

void NsFile::Save(FamilyFile& file) {
    NsStream_Write(file, 0, Write(), true);
    stored_ = true;
    marks_changed_ = lists_deleted_ = false;
    NsFile_NoteRewritten(file, entries_);
    Commit(file);
}

void NsFile::SaveFlags(FamilyFile& file) {
    if (!marks_changed_) return;
    // The offsets in header_ are good for a partial write only while the stream holds just what
    // they describe.
    if (!IsStoredAsItIs()) return Save(file);
    Bytes tail = WriteFlags();
    const auto flags_size = static_cast<std::uint32_t>(tail.size());
    // The packed flags may change in size, so the list of deleted people behind them moves along:
    // with flags at 1000 growing from 40 to 52 bytes, it goes from 1040 to 1052. It must be read
    // before hit_flags_size changes, which DeletedOffset uses.
    Bytes_Put(tail, NsStream_Read(file, header_.DeletedOffset()).value_or(Bytes()));
    NsStream_Write(file, header_.FlagsOffset(), tail, true);
    header_.hit_flags_size = flags_size;
    marks_changed_ = false;
    SaveHeader(file);
}

// An older header is shorter, and can't be written in its place.
void NsFile::SaveHeader(FamilyFile& file) {
    if (!IsStoredAsItIs()) return Save(file);
    // Not cut, as the sections follow the header.
    NsStream_Write(file, 0, NsHeader_Write(header_), false);
    Commit(file);
}

void NsFile::StampReminder(FamilyFile& file) {
    // Not before the search, whose clock may have been ahead: it would be told again and again.
    header_.reminder_time = std::max(Clock_Now(), header_.built_time);
    SaveHeader(file);
}

void NsFile::ResetIndCountAtBuild(FamilyFile& file) {
    header_.ind_count_at_build = header_.ind_count;
    SaveHeader(file);
}

// Uses up the report, whose entries take the numbers of the copies. People for whom copy_of gives
// 0 are left out. Validate wants ascending numbers when the copy is read, which holds if copy_of
// keeps the people's order.
void NsFile::CopyTo(FamilyFile& target, const std::function<RecordNo(RecordNo)>& copy_of) && {
    if (report.sources.empty()) return;
    SelectDetail(0);
    for (const NsIndEntry& entry : entries_)
        if (!copy_of(entry.individual)) RemoveIndividual(entry.individual);
    std::erase_if(entries_, [](const NsIndEntry& entry) { return entry.WordCount() == 0; });
    for (NsIndEntry& entry : entries_) entry.individual = copy_of(entry.individual);
    Save(target);
}
