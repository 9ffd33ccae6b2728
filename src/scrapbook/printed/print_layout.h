#pragma once
// Which items of a scrapbook are printed, and where on the page. Cells count in 1/10,000 of what the title
// leaves.

#include <vector>

#include "model/people/record_ref.h"
#include "platform/ui/drawing/geometry.h"
#include "storage/family_file.h"

inline constexpr int ScrapPresets = 5, ScrapCustomLayout = 5, ScrapMostAcross = 50;

std::vector<Rect> ScrapFmt_Grid(int across, int down);
std::vector<Rect> ScrapFmt_Preset(int layout);  // 0 to 4
// The cells that Opt::ScrapLayout, ScrapAcross and ScrapDown stand for, into Opt::ScrapCells.
void ScrapFmt_StoreLayout(FamilyFile& file, RecordNo style);
std::vector<Rect> ScrapFmt_LoadCells(const FamilyFile& file, RecordNo style,
                                     const Rect& area);  // in the area's units

struct PrintedItem {
    RecordNo attachment;
    int number;  // in the scrapbook: it tells where items are left out
    bool operator==(const PrintedItem&) const = default;
};
std::vector<PrintedItem> ScrapTable_GetItems(const FamilyFile& file, RecordRef owner, RecordNo style);
