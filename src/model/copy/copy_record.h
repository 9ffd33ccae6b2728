#pragma once
// Copies the data of single records into another family file. copy_people.h copies people with all that
// belongs to them.

#include <functional>

#include "model/sources/citations.h"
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

// Formats 28 and 29 know the standard facts alone. For the date's code of one of them, the fact and
// occurrence that is to stand there; code 0 leaves it empty.
struct OldFact {
    FIELDCODE code = 0;
    int occurrence = 0;
};
using OldFacts = std::function<OldFact(FIELDCODE)>;

struct RecordCopy {
    int version = CurrentFormatVersion;  // that the target will be written as
    const SourceMap* sources = nullptr;  // numbers of the master sources in the target; none: no citations
    OldFacts old_facts;
};
// Copies name and data into `to`, a record that Ind_NewBlock made, and enters it into the indexes. Family
// links, attachments and groups are the caller's.
void Ind_CopyToFile(const FamilyFile& source, RecordNo n, FamilyFile& target, RecordNo to,
                    const RecordCopy& how);
// The same with a marriage, into one that Mrg_New made.
void Mrg_CopyToFile(const FamilyFile& source, RecordNo n, FamilyFile& target, RecordNo to,
                    const RecordCopy& how);
