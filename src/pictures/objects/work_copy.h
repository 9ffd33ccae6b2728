#pragma once
// The copy of an object that another program works on.
//
// It lies alone in a private folder below Config_Folder: the temporary folder would be emptied with changes
// still in it. A note beside that folder tells which contents the family file has, so that even after a crash
// a copy is deleted only when nothing is lost with it.

#include <memory>
#include <optional>
#include <string>
#include <vector>

class WorkCopy {
  public:
    // An empty folder, for a file of that name. Raises ErrorCantCreate when it can't be made.
    explicit WorkCopy(const std::string& name);
    ~WorkCopy();  // deletes it, unless it has changes
    WorkCopy(const WorkCopy&) = delete;
    WorkCopy& operator=(const WorkCopy&) = delete;

    const std::string& path() const { return path_; }
    void Write(std::string_view bytes);          // raises what SafeFile raises
    void MarkTaken(std::string_view bytes);      // the family file has these
    bool Differs(std::string_view bytes) const;  // from those
    bool HasChanges() const;
    // Ask now and then. True once after each save, when the file has been left alone for a second.
    bool HasComeToRest();
    void Disown();  // the user knows of it: it stays, and isn't told again

  private:
    std::string folder_, path_;
    std::string stamp_, rested_stamp_;  // of the file as it was seen last, and when it last came to rest
    std::uint32_t since_ = 0;
};

// At the start: deletes what earlier runs have left. -> the copies with changes, which stay; each is told
// once.
std::vector<std::string> WorkCopy_CleanUp();
