#pragma once
// Fresh copies of a tree. They get its people, sources and preferences and nothing else: no books, saved
// views, search report, user or submitter, and no freed sector in which stripped text could still be read.

#include <array>
#include <memory>
#include <string>
#include <vector>

#include "model/people/record_ref.h"
#include "storage/family_file.h"

// Puts such a copy in the file's place, with its individuals numbered without gaps.
void RpxCd_RebuildTree(std::unique_ptr<FamilyFile>& file);

struct RpxVersionPaths {
    std::string v28, v29, v30;
    std::array<std::string, 3> All() const { return {v28, v29, v30}; }
};
// The three copies for the CD, in which everybody has the record number that he has in the file. The file
// itself is of no use afterwards. All three or none; one that is there already raises CD_50PROCESSING.
// -> whose notes had to be shortened.
std::vector<RecordRef> RpxCd_WriteVersions(FamilyFile& file, const RpxVersionPaths& paths, bool is_old);

std::string Rpx_TempName(const std::string& path);  // beside it
