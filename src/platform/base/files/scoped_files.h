#pragma once
// Files that are closed, or removed, however a scope is left.

#include "platform/base/files/files.h"

class ScopedFile {
  public:
    ScopedFile(const std::string& path, int mode) : handle_(File_Open(path, mode)) {}
    ~ScopedFile() {
        if (*this) File_Close(handle_);
    }
    ScopedFile(const ScopedFile&) = delete;
    ScopedFile& operator=(const ScopedFile&) = delete;

    explicit operator bool() const { return handle_ >= 0; }  // it could be opened
    int handle() const { return handle_; }

  private:
    const int handle_;
};

class ScopedTempFile {
  public:
    // Without a path: a new, empty file in the run's private folder.
    explicit ScopedTempFile(std::string path = File_GetTempFileName("VKW")) : path_(std::move(path)) {}
    ~ScopedTempFile() { File_RemoveTempFile(path_); }
    ScopedTempFile(const ScopedTempFile&) = delete;
    ScopedTempFile& operator=(const ScopedTempFile&) = delete;

    const std::string& path() const { return path_; }

  private:
    const std::string path_;
};
