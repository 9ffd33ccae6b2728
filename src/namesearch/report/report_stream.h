#pragma once
// The stream in which a family file keeps its name-search report, section by section
// (docs/name-search-report.md). What doesn't fit together raises ErrorDamagedBuffer. report_file.h is what
// callers use.

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "namesearch/report/seg_buf.h"
#include "namesearch/sources/source_list.h"
#include "storage/family_file.h"

inline constexpr std::string_view NsStreamName = "W0000001.QNS";
inline constexpr std::uint32_t NsHeaderSize = 118, NsReportVersion = 5;

enum NsMethod : std::uint8_t { NsByDiscs = 0, NsOnline = 1, NsNoMethod = 255 };

struct NsFileHeader {
    std::uint32_t header_size = NsHeaderSize;
    std::uint16_t major_version = 8, minor_version = 0;
    std::uint32_t report_version = NsReportVersion;
    std::uint32_t pending_discs = 0;  // a bit for each disc that an unfinished search has before it
    std::uint32_t built_time = 0, previous_built_time = 0, reminder_time = 0;
    std::uint32_t rvt_info_size = 0, ind_list_size = 0, cluster_list_size = 0, detail_size = 0,
                  hit_flags_size = 0;
    std::uint32_t ind_count = 0, word_count = 0, ext_count = 0;
    std::uint8_t last_method = NsNoMethod, previous_method = NsNoMethod;
    std::array<std::uint32_t, 3> method_seconds{}, method_count{};  // of the last search by each NsMethod
    std::uint32_t ind_count_at_build = 0;
    std::uint32_t unused20 = 0, unused24 = 0, unused44 = 0, unused48 = 0, unused60 = 0, unused64 = 0,
                  unused72 = 0;

    std::uint64_t FlagsOffset() const {
        return std::uint64_t{header_size} + rvt_info_size + ind_list_size + cluster_list_size + detail_size;
    }
    std::uint64_t DeletedOffset() const { return FlagsOffset() + hit_flags_size; }
};
// From the stream's first bytes; what older versions lack is as in a new one. A newer one raises
// ErrorNewerReport.
NsFileHeader NsHeader_Read(ByteSpan stream);
Bytes NsHeader_Write(NsFileHeader header);

enum class NsReportState { Finished, DiscsPending, NeverSearched, Old };
NsReportState NameSrch_ReportState(const NsFileHeader& header);

struct NsSections {
    ByteSpan sources, individuals, words, details, flags, deleted;
};
NsSections NsStream_Split(const NsFileHeader& header, ByteSpan stream);

// ---- people and their words ----

// A hit's word.
struct NsHit {
    static constexpr std::uint32_t kSourceMask = 0xFFF, kScoreShift = 12, kClusterShift = 19;
    static constexpr std::uint32_t kNew = 1 << 16, kChecked = 1 << 17, kMarked = 1 << 18,
                                   kClusterMark = 1 << 27;
    static constexpr int kBestScore = 14;
    std::uint32_t word = 0;

    int Source() const { return word & kSourceMask; }
    int Score() const { return word >> kScoreShift & 15; }
    int Cluster() const { return word >> kClusterShift & 255; }
    bool IsNew() const { return word & kNew; }
    bool IsChecked() const { return word & kChecked; }  // the user reads "done"
    bool IsMarked() const { return word & kMarked; }
    bool HasClusterMark() const { return word & kClusterMark; }
};

// A person's words are his hits, then the extension values of those that have one. These hits come first.
struct NsIndEntry {
    RecordNo individual = 0;
    Segment words;
    Segment details;  // one packed block
    std::uint32_t ext_count = 0;

    std::uint32_t FirstHit() const { return words.offset / 4; }
    std::uint32_t WordCount() const { return words.length / 4; }
    std::uint32_t HitCount() const { return WordCount() - ext_count; }
};

// As they are stored: their segments may lie anywhere. No extension values are counted yet.
std::vector<NsIndEntry> NsStream_ReadIndividuals(const NsFileHeader& header, ByteSpan packed);
Bytes NsStream_WriteIndividuals(std::span<const NsIndEntry> entries);
// All words, those of version 1 widened; counts the entries' extension values.
Bytes NsStream_ReadWords(const NsFileHeader& header, ByteSpan packed, const NsReport& report,
                         std::span<NsIndEntry> entries);
std::vector<RecordNo> NsStream_ReadDeleted(ByteSpan deleted);

// ---- what the archive has for a hit ----

inline constexpr std::uint8_t NsNoCode = 255;
inline constexpr std::size_t NsMostDetails = 65535;  // of one hit

struct NsDetailEntry {
    std::string first_name, last_name;  // 8-bit
    std::uint8_t date = NsNoCode;       // codes of search/index_codes.h
    std::uint8_t place = NsNoCode;
    bool operator==(const NsDetailEntry&) const = default;
};
using NsDetailGroup = std::vector<NsDetailEntry>;

struct NsDetails {
    std::vector<NsDetailGroup> groups;  // one for each hit, unless the block is damaged
    bool cut_short = false;
};
// `hits` are the words of the person's hits.
NsDetails NsStream_ReadDetails(ByteSpan packed, ByteSpan hits, const NsReport& report);
Bytes NsStream_WriteDetails(std::span<const NsDetailGroup> groups, ByteSpan hits, const NsReport& report);

// ---- in the family file ----

bool NsStream_Exists(const FamilyFile& file);
// So many bytes from there on, or as many as there are. None without a stream.
std::optional<Bytes> NsStream_Read(const FamilyFile& file, std::uint64_t offset = 0,
                                   std::uint64_t most = UINT64_MAX);
// Puts the bytes there, in a new stream if need be; with `cut` they are its end. The caller commits.
void NsStream_Write(FamilyFile& file, std::uint64_t offset, ByteSpan bytes, bool cut);
