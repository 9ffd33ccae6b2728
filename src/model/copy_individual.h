#pragma once
// Copies individuals into another family file, for new files made of marked people and for older formats.

#include "model/citations.h"
#include "storage/family_file.h"

// Numbers of the copies: the n-th individual with the work mark becomes the target's n-th. It describes the
// marks as they were when it was made.
class MarkIndex {
  public:
    MarkIndex() = default;  // everyone is copied and keeps the number
    explicit MarkIndex(const FamilyFile& file);
    RecordNo UpTo(RecordNo n) const;    // marked individuals among 1 to n
    RecordNo Nth(RecordNo rank) const;  // from 1; 0 when there is none

  private:
    bool everyone_ = true;
    std::vector<RecordNo> marked_;
};

// Copies name and data into `to`, a record that Ind_NewBlock made, and enters it into the indexes. Family
// links, attachments and groups are the caller's. `sources`: the master sources' numbers in the target;
// without it the sources keep theirs.
void Ind_CopyToFile(const FamilyFile& source, RecordNo n, FamilyFile& target, RecordNo to,
                    const SourceMap* sources, int version);
