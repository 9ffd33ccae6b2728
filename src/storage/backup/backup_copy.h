#pragma once
// The automatic backup copy: smith.fbk beside smith.vkw. It is the family as it was when the file was closed
// last, or at the first change of a day. Only this module writes one.
//
// A backup copy gives its place only to a file that has grown out of it (storage/file/lineage.h). Any other
// stays, under a name of its own: it belongs to another family, or has what the file lost by damage, by a
// repair, or because somebody put an older file in its place. The new copy is looked at as well, since damage
// may have gone unseen.

#include <ctime>
#include <memory>
#include <mutex>
#include <string>

#include "platform/base/files/quiet_copy.h"
#include "storage/family_file.h"

std::string BackupCopy_Path(const std::string& family_file);
// For a new family file: the path, or with a number behind the name when there is such a file, or a backup
// copy of one. That may be all that is left of a family.
std::string BackupCopy_FreeName(const std::string& family_file);

// When the backup copy was made; 0 when there is none, or it is of a file that was damaged already.
std::time_t BackupCopy_SoundSince(const std::string& family_file);

class BackupCopies {
  public:
    // Of a family file that isn't open. When it can't be made, the last one stays.
    bool Make(const std::string& family_file);
    // Of an open one, unless its copy is of today: in the background, as it was committed last.
    void MakeDaily(const FamilyFile& file);
    // Where the backup copies lie that had to step aside since the last call, one a line; empty for none.
    std::string TakeKept();

  private:
    bool PutInPlace(const std::string& copy, const std::string& backup);

    std::mutex lock_;
    std::string kept_;
    int last_day_ = 0;
    std::string last_path_;  // what was copied in the background then
    std::unique_ptr<QuietCopy> daily_;
};
