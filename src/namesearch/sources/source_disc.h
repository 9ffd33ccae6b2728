#pragma once
// The list of sources on an index disc, and asking the user for that disc.

#include <chrono>

#include "cddb/cd_db.h"
#include "namesearch/sources/source_list.h"

// For NsReport::Merge. Raises ErrorDiscAttribute for an attribute that can't be read, where the user may
// retry, and ErrorDiscField for a field.
NsReport NsDisc_LoadSources(const CdDb& disc);

struct NsWantedDisc {
    int sequence = 0;           // in its set, from 1; 0: any index disc will do
    std::uint32_t version = 0;  // of the list, with a sequence
    std::u16string label = {};
    std::chrono::milliseconds patience = std::chrono::seconds(30);  // for the drive to take a disc in
};
// Asks until the disc is in the drive. None when the user gives up.
std::unique_ptr<CdDb> NsDisc_Ask(const NsWantedDisc& wanted);

// Notices when the disc is changed during a search.
class NsDiscWatch {
  public:
    void RememberDisc();
    bool DiscChanged() const;  // also when there is none

  private:
    std::u16string id_;
};
