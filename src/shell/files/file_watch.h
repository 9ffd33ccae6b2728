#pragma once
// Looks every few seconds whether the open family files are still where they were and as they were left, also
// while the user rests, a dialog is open or a long job runs. What was changed in an open dialog is saved
// then.

#include <chrono>

#include "platform/ui/windows/message.h"
#include "shell/main_state.h"

class FileWatch {
  public:
    explicit FileWatch(MainState& main);
    ~FileWatch();
    FileWatch(const FileWatch&) = delete;
    FileWatch& operator=(const FileWatch&) = delete;

    // After each message of the main loop: tells the user where his family is now, and that his settings
    // won't last, but not while he types. A message box would take half a word for the whole entry, and the
    // next key for its answer.
    void After(const Message& message);

  private:
    void Look();
    void TellAtLeisure();
    void WaitFor(int milliseconds);

    MainState& main_;
    bool told_of_settings_ = false;
    std::optional<std::chrono::steady_clock::time_point> settings_wait_since_;  // to be written
    int timer_ = 0;
    int waits_ = 0;  // milliseconds
    std::chrono::steady_clock::time_point last_key_;
};
