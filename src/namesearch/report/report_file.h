#pragma once
// A name-search report in memory: its sources, the hits of each person, and what the archives have for each
// hit.
//
//     NsFile report = NsFile::Load(file);
//     for (NsHitNo hit = report.NextHit(NoHit); hit != NoHit; hit = report.NextHit(hit)) ...
//
// A hit is named by the position of its word. Positions hold until hits are added or removed, or all is
// saved.

#include "namesearch/report/report_stream.h"

using NsHitNo = std::uint32_t;
inline constexpr NsHitNo NoHit = 0xFFFFFF;

// From the score that a hit's word holds, 0 to 14: -1 is surely not the person, 1 surely is.
inline float Ns_HitCertainty(int score) { return static_cast<float>(score - 7) / 7; }
int Ns_CertaintyLevel(float certainty);  // stars, 0 to 5
inline int Ns_HitLevel(NsHit hit) { return Ns_CertaintyLevel(Ns_HitCertainty(hit.Score())); }

class NsFile {
  public:
    // ---- the stream: report_file_io.cpp ----

    // An empty report without a stream, and for an old one whose search was never finished. Raises
    // ErrorDamagedBuffer for a damaged one, ErrorNewerReport for one of a newer program. The hits of people
    // who were deleted are left out.
    static NsFile Load(const FamilyFile& file);
    static NsFile Read(ByteSpan stream);
    // Loads it, and saves it when the stream lists deleted people.
    static NsFile LoadAndTidy(FamilyFile& file);

    Bytes Write();  // always as today's version
    // The stream lies outside undo: these end the user's action and commit.
    void Save(FamilyFile& file);
    void SaveFlags(FamilyFile& file);  // only the user's marks, and only when they changed
    void StampReminder(FamilyFile& file);
    void ResetIndCountAtBuild(FamilyFile& file);
    // The hits of those who were copied, under their new numbers, which must be in the same order.
    void CopyTo(FamilyFile& target, const std::function<RecordNo(RecordNo)>& copy_of) &&;

    NsReport report;
    const NsFileHeader& header() const { return header_; }
    NsReportState State() const { return NameSrch_ReportState(header_); }
    // For whoever has searched: `count` is people times discs or passes.
    void FinishSearch(NsMethod method, std::uint32_t seconds, std::uint32_t count,
                      std::uint32_t people_in_file);
    void SetPendingDiscs(std::uint32_t discs) { header_.pending_discs = discs; }

    // ---- hits ----

    std::uint32_t HitTotal() const { return header_.word_count - header_.ext_count; }
    std::span<const NsIndEntry> entries() const { return entries_; }  // by record number; some have no hits
    NsHitNo NextHit(NsHitNo after) const;  // NoHit before the first and after the last
    NsHit Hit(NsHitNo hit) const { return {Word(hit)}; }
    const NsSource& HitSource(NsHitNo hit) const { return report.Source(Hit(hit).Source()); }
    RecordNo HitIndividual(NsHitNo hit) const { return entries_[EntryOfHit(hit)].individual; }
    std::uint32_t HitExtValue(NsHitNo hit) const;  // 0 where the source has none
    // The first of the person's hits in that source; with a value, for that record.
    NsHitNo FindHit(RecordNo individual, int source, std::optional<std::uint32_t> ext_value = {}) const;
    // For each position, the place of the hit's person among those of the report, by name.
    std::vector<std::uint32_t> SortKeys(const FamilyFile& file) const;

    void SetChecked(NsHitNo hit, bool on) { marks_changed_ |= SetBits(hit, NsHit::kChecked, on ? ~0u : 0); }
    void SetMarked(NsHitNo hit, bool on) { marks_changed_ |= SetBits(hit, NsHit::kMarked, on ? ~0u : 0); }
    void SetNew(NsHitNo hit, bool on) { SetBits(hit, NsHit::kNew, on ? ~0u : 0); }
    void SetClusterMark(NsHitNo hit, bool on) { SetBits(hit, NsHit::kClusterMark, on ? ~0u : 0); }
    void SetCluster(NsHitNo hit, std::uint8_t cluster) {
        SetBits(hit, 255 << NsHit::kClusterShift, cluster << NsHit::kClusterShift);
    }
    void SetScore(NsHitNo hit, int score);

    // A new hit with score 0, unless a SourceUnique source has it already; and the entry for it, unless it
    // has an equal one. NoHit when there is no such source or no room. Quickest in the order of the records.
    NsHitNo AddHit(RecordNo individual, int source, std::uint32_t ext_value, NsDetailEntry entry);
    const NsDetailGroup& HitDetails(
        NsHitNo hit);  // until the next call; ErrorDamagedBuffer when they are damaged
    void RemoveDetail(NsHitNo hit, std::size_t n);  // from 0; with the last one the hit goes
    int RemoveIndividual(RecordNo individual);      // -> how many hits he had

    // NsReport::Merge, with the hits following their sources.
    void MergeSources(const NsReport& list);

  private:
    std::uint32_t Word(NsHitNo at) const { return Load32(&words_.All()[4 * at]); }
    bool SetBits(NsHitNo hit, std::uint32_t mask, std::uint32_t bits);  // -> whether that is a change
    ByteSpan HitWords(const NsIndEntry& entry) const {
        return words_.At(entry.words).first(4 * entry.HitCount());
    }
    std::size_t LowerEntry(RecordNo individual) const;
    const NsIndEntry* FindEntry(RecordNo individual) const;
    std::size_t EntryOfHit(NsHitNo hit) const;
    std::uint32_t LowerHit(const NsIndEntry& entry, int source, std::uint32_t ext_value) const;
    void SelectDetail(RecordNo individual);  // 0: nobody
    void RemapSources(std::span<const int> old_to_new);
    void Compact();

    void Validate(std::size_t detail_size) const;
    void ReadFlags(ByteSpan packed);
    Bytes WriteFlags() const;
    void SaveHeader(FamilyFile& file);
    bool IsStoredAsItIs() const {
        return stored_ && header_.report_version == NsReportVersion && header_.header_size == NsHeaderSize;
    }

    NsFileHeader header_;
    std::vector<NsIndEntry> entries_;
    SegBuf words_, details_;
    bool in_order_ = true;  // the entries' words follow each other
    mutable std::size_t last_entry_ = 0;
    bool marks_changed_ = false;
    bool stored_ = false;  // the stream has these hits at these positions
    bool lists_deleted_ = false;

    // The details of one person, unpacked.
    RecordNo current_ = 0;
    std::vector<NsDetailGroup> groups_;
    bool groups_changed_ = false;
};
