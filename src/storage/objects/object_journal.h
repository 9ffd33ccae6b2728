#pragma once
// Copies of stored objects in a temporary file, from which their contents are put back.

#include <map>

#include "storage/family_file.h"

class ObjectJournal {
  public:
    ObjectJournal() = default;
    ~ObjectJournal();
    ObjectJournal(const ObjectJournal&) = delete;
    ObjectJournal& operator=(const ObjectJournal&) = delete;

    // Copies what the object's stream holds now; the first copy of an object counts. When the disk is full,
    // the user reads so and 101 is raised; the copies made before stay good.
    void Save(const FamilyFile& file, FILEID id);
    void Restore(FamilyFile& file) const;
    void Forget(FILEID id) { copies_.erase(id); }

    struct Copy {
        std::int64_t offset = 0;  // in the temporary file
        std::uint64_t size = 0;
    };
    const std::map<FILEID, Copy>& Copies() const { return copies_; }

  private:
    std::map<FILEID, Copy> copies_;
    std::string path_;
    int handle_ = -1;
    std::int64_t end_ = 0;
};
