#pragma once
// How the family file keeps its fact labels: fact_labels.h is the way to use them.

#include <array>
#include <optional>
#include <set>
#include <vector>

#include "model/facts/fact_labels.h"
#include "storage/records/alt_chain.h"

// The record that heads the lists, FACT_LABEL in type, named by the header.
enum LabelRecord : int {
    RecTag = 0,
    RecVersion = 2,
    RecSize = 4,
    RecLists = 6,
    RecCounters = 14,
    RecCounts = 18
};
inline constexpr std::uint16_t LabelRecordTag = 18508, LabelRecordVersion = 2, LabelRecordSize = 59;

// An entry of a list. The last entry is followed by one with FactNone for a number.
enum LabelEntry : int {
    EntTag = 0,
    EntVersion = 2,
    EntSize = 4,
    EntNumber = 6,
    EntCode = 8,
    EntMark = 12,
    EntLine = 14,
    EntMayRename = 18,
    EntRenamed = 22,
    EntForeign = 26,
    EntListed = 30
};
inline constexpr std::uint16_t LabelEntryTag = 0x4C46, LabelEntryVersion = 1;
inline constexpr std::uint32_t LabelEntrySize = 59;
using LabelEntryBytes = std::array<std::uint8_t, LabelEntrySize>;

// The label of an entry, without its text. None for the end mark and what is no entry.
std::optional<FactLabel> FactLabel_FromEntry(const std::uint8_t* entry);
RecordNo FactLabel_GetList(const FamilyFile& file, bool marriage);  // 0 for none

// Writes the lists anew with these labels. What was there before is freed.
void FactLabel_Rebuild(FamilyFile& file, const std::vector<FactLabel>& labels);
// Of damaged lists: every label that is left or can be told, each with the number that people's facts know it
// by. A number in use whose name is lost is called unknown.
std::vector<FactLabel> FactLabel_Rescue(const FamilyFile& file);
bool FactLabel_IsLegible(std::u16string_view text);  // it holds only what a name may hold
std::u16string FactLabel_Unknown(FactNo fact);
std::set<FactNo> FactLabel_NumbersInUse(const FamilyFile& file);  // of custom facts
void FactLabel_NameAll(FamilyFile& file);                         // gives those a label that have none
// The file was opened with a record of an older version, under which facts may have lost their labels.
bool FactLabel_WasUpgraded(const FamilyFile& file);
