/*
 * Converts the facts about one tree to a record of fixed layout and back, and words places and
 * dates for the lists. Both directions use the same offsets and the same table of counts, so a
 * change to either alters the format, and files written before it no longer read correctly. The CD
 * and the tree number aren't stored and come back as 0.
 */
#include "rpx/disc/tree_info.h"

#include "rpx/munge/tally.h"
#include "search/index_codes.h"

namespace {

// The parts from the localities on join without gaps: 808 and a tally of 532 bytes give 1340, 64
// foreign codes give 1404, five years of two bytes give 1414, and the last year gives 1416.
enum Offset : std::size_t {
    SequenceAt = 4,
    TitleAt = 8,
    SubmitterAt = 72,
    DateAt = 136,
    IndividualsAt = 144,
    SurnamesAt = 148,
    LocalitiesAt = 808,
    ForeignAt = 1340,
    FirstYearsAt = 1404,
    LastYearAt = 1414,
    CountsAt = 1416,

    // Within a tally
    KindAt = 16,
    // Eight slots of 64 bytes fit between here and the count, as 18 + 8 * 64 = 530.
    TopAt = 18,
    TopCountAt = 530,
};
constexpr std::size_t SlotBytes = 64;
constexpr int ByteKind = 1, NoYear = 0xFFFF;

// The order here is the order in the file, four bytes each, so a new count belongs at the end.
constexpr std::int32_t RpxTreeInfo::*kCounts[] = {&RpxTreeInfo::with_data, &RpxTreeInfo::with_notes,
                                                  &RpxTreeInfo::scrapbook_items, &RpxTreeInfo::extra_books,
                                                  &RpxTreeInfo::sources};

// The third surname has rank 2 and lies at 148 + 18 + 2 * 64 = 294.
constexpr std::size_t Slot(std::size_t tally, std::size_t rank) { return tally + TopAt + rank * SlotBytes; }

// An empty tally was never ranked, which is -1.
void PutTopCount(RpxRecord& record, std::size_t tally, std::size_t count) {
    record.Put(tally + TopCountAt, 2, count ? static_cast<long long>(count) : -1);
}

std::size_t GetTopCount(const RpxRecord& record, std::size_t tally) {
    const std::size_t count = record.Get(tally + TopCountAt, 2);
    // The -1 of an empty tally comes back as 65535, since Get doesn't extend the sign. A count
    // above RpxTallyRanks is taken as none, which keeps the reading loops within the slots.
    return count <= RpxTallyRanks ? count : 0;
}

}  // namespace

std::string RpxTreeInfo::YearRange() const {
    return first_years.empty() || !last_year
               ? ""
               : std::to_string(first_years[0]) + "-" + std::to_string(last_year);
}

RpxRecord RpxTreeInfo_ToRecord(const RpxTreeInfo& info) {
    // The record starts as zeros, so whatever isn't put below reads as zero. The caller must keep
    // the lists within their room, as the loops don't limit them: a ninth locality would land on
    // the tally's count, and a 65th foreign code on the first years.
    RpxRecord record(RpxTreeInfoSize);
    record.Put(SequenceAt, 4, info.sequence);
    record.PutText(TitleAt, RpxTitleBytes, info.title);
    record.PutText(SubmitterAt, SlotBytes, info.submitter);
    record.PutDate(DateAt, info.date);
    record.Put(IndividualsAt, 4, info.individuals);
    for (std::size_t i = 0; i < info.surnames.size(); ++i)
        record.PutText(Slot(SurnamesAt, i), SlotBytes, info.surnames[i]);
    PutTopCount(record, SurnamesAt, info.surnames.size());
    record.Put(LocalitiesAt + KindAt, 2, ByteKind);
    for (std::size_t i = 0; i < info.localities.size(); ++i)
        record.Put(Slot(LocalitiesAt, i), 1, info.localities[i]);
    PutTopCount(record, LocalitiesAt, info.localities.size());
    for (std::size_t i = 0; i < info.foreign.size(); ++i) record.Put(ForeignAt + i, 1, info.foreign[i]);
    for (std::size_t i = 0; i < RpxFirstYears; ++i)
        record.Put(FirstYearsAt + 2 * i, 2, i < info.first_years.size() ? info.first_years[i] : NoYear);
    // An unknown last year is stored as 0, unlike the first years, whose unused places hold
    // NoYear.
    record.Put(LastYearAt, 2, info.last_year);
    for (std::size_t i = 0; i < std::size(kCounts); ++i) record.Put(CountsAt + 4 * i, 4, info.*kCounts[i]);
    return record;
}

RpxTreeInfo RpxTreeInfo_FromRecord(const RpxRecord& record) {
    const auto number = [&](std::size_t at, std::size_t size) {
        return static_cast<int>(record.Get(at, size));
    };
    RpxTreeInfo info;
    info.sequence = record.GetSigned(SequenceAt);
    info.title = record.GetText(TitleAt, RpxTitleBytes);
    info.submitter = record.GetText(SubmitterAt, SlotBytes);
    info.date = record.GetDate(DateAt);
    info.individuals = record.GetSigned(IndividualsAt);
    for (std::size_t i = 0; i < GetTopCount(record, SurnamesAt); ++i)
        info.surnames.push_back(record.GetText(Slot(SurnamesAt, i), SlotBytes));
    for (std::size_t i = 0; i < GetTopCount(record, LocalitiesAt); ++i)
        info.localities.push_back(number(Slot(LocalitiesAt, i), 1));
    // The foreign codes have no count. A zero ends them, and a full list of 64 ends at the limit.
    for (std::size_t i = 0; i < RpxForeignCodes && number(ForeignAt + i, 1); ++i)
        info.foreign.push_back(number(ForeignAt + i, 1));
    // Both 0 and NoYear count as unknown and are skipped, so the years that remain close up and
    // keep their order.
    for (std::size_t i = 0; i < RpxFirstYears; ++i)
        if (const int year = number(FirstYearsAt + 2 * i, 2); year != 0 && year != NoYear)
            info.first_years.push_back(year);
    info.last_year = number(LastYearAt, 2);
    for (std::size_t i = 0; i < std::size(kCounts); ++i)
        info.*kCounts[i] = record.GetSigned(CountsAt + 4 * i);
    return info;
}

RpxRecordFile RpxTreeInfo_OpenRead(const std::string& path) {
    return {path, RpxTreeInfoSize, RPX_TREE_INFO_READ, RPX_TREE_INFO_BAD};
}

std::string Rpx_LocalitiesText(const std::vector<int>& codes) {
    std::vector<std::string> texts;
    for (const int code : codes) texts.push_back(ToUtf8(NdxCode_LocalityText(code)));
    return Rpx_JoinList(texts);
}

std::string Rpx_MonthDayYear(DateValue date) {
    return std::to_string(DateGetMonth(date)) + "/" + std::to_string(DateGetDay(date)) + "/" +
           std::to_string(DateGetYear(date));
}
