#pragma once
// Knows a file again, whatever happens to its name: while a program has it open, others may move it, delete
// it or put another in its place. Programs that keep folders alike on several computers do that.

#include <memory>
#include <string>

class FilePlace {
  public:
    FilePlace() = default;
    explicit FilePlace(const std::string& path);

    // Does the path lead to this file? True also for a file that couldn't be looked at.
    bool Is(const std::string& path) const;
    // Where it is now. Empty when no name leads to it any longer, or its drive was taken away.
    std::string Path() const;
    // It has no name anywhere: only who has it open can still read it.
    bool IsDeleted() const;
    // Leads to it also then, for as long as this lives.
    std::string Link() const;

  private:
    std::shared_ptr<const int> file_;  // a descriptor that neither reads nor locks
};
