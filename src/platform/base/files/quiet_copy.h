#pragma once
// A copy of a file that this program goes on working with, made in the background.

#include <atomic>
#include <functional>
#include <string>
#include <thread>

#include "platform/base/files/file_place.h"

// The copy is as the file was at one moment: it is made anew until nobody has written to the file meanwhile.
class QuietCopy {
  public:
    // `copy` is an empty file. `finish` gets it, still in the background: it may show nothing and raise
    // nothing. What isn't finished is deleted.
    QuietCopy(FilePlace file, std::string copy, std::function<void(const std::string& copy)> finish);
    // Breaks it off.
    ~QuietCopy() = default;

    bool IsRunning() const { return running_; }

  private:
    void Run(const std::stop_token& stop);

    const FilePlace file_;
    const std::string copy_;
    const std::function<void(const std::string& copy)> finish_;
    std::atomic<bool> running_ = true;
    std::jthread thread_;  // the last one: it uses the others
};
