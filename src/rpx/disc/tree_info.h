#pragma once
// What the lists of a CD say about one tree. MUNGE appends a record of 2,056 bytes for each to the tree info
// file, and INDEX reads them back (docs/batch.md).

#include <string>
#include <vector>

#include "rpx/disc/records.h"

inline constexpr std::size_t RpxTreeInfoSize = 2056, RpxTitleBytes = 64, RpxFirstYears = 5,
                             RpxForeignCodes = 64;

struct RpxTreeInfo {
    int cd = 0, tree = 0;  // INDEX fills them in: its CD, and its place there from 1
    RpxNumber sequence = RpxNoNumber;
    std::string title, submitter;
    DateValue date;  // of the submission
    std::int32_t individuals = 0;
    std::vector<std::string> surnames;  // the most common first
    std::vector<int> localities;        // the same
    std::vector<int> foreign;           // all localities outside the United States, by their codes
    std::vector<int> first_years;       // the earliest, ascending
    int last_year = 0;
    // Of the individuals and marriages that aren't private
    std::int32_t with_data = 0, with_notes = 0, scrapbook_items = 0;
    std::int32_t extra_books = 0, sources = 0;

    bool operator==(const RpxTreeInfo&) const = default;
    std::string YearRange() const;  // "1750-1990"; empty unless both are known
};

RpxRecord RpxTreeInfo_ToRecord(const RpxTreeInfo& info);
RpxTreeInfo RpxTreeInfo_FromRecord(const RpxRecord& record);
RpxRecordFile RpxTreeInfo_OpenRead(const std::string& path);

std::string Rpx_LocalitiesText(const std::vector<int>& codes);  // "IL, Germany"
std::string Rpx_MonthDayYear(DateValue date);                   // "3/5/1999"
