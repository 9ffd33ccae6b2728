#pragma once
// Who holds which file. The system's own lock keeps out other processes; a table by device and inode keeps
// out other openers in this one, whatever the file system makes of locks.

#include <cstdint>
#include <utility>

class FileHold {
  public:
    FileHold() = default;
    ~FileHold() { Release(); }
    FileHold(FileHold&& other) noexcept : file_(std::exchange(other.file_, {})) {}
    FileHold& operator=(FileHold&& other) noexcept {
        std::swap(file_, other.file_);
        return *this;
    }

    // Exclusive: no other opener at all. Otherwise others may hold it the same way. False when someone holds
    // it against that. The descriptor stays the caller's; closing it ends the lock, so release first.
    bool Take(int descriptor, bool exclusive);
    void Release();

  private:
    std::pair<std::uint64_t, std::uint64_t> file_;  // device and inode; 0, 0 for none
};
