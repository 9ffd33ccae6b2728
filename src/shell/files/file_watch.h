#pragma once
// Looks every few seconds whether the open family files are still where they were and as they were left, also
// while the user rests, a dialog is open or a long job runs.

#include "shell/main_state.h"

class FileWatch {
  public:
    explicit FileWatch(MainState& main);
    ~FileWatch();
    FileWatch(const FileWatch&) = delete;
    FileWatch& operator=(const FileWatch&) = delete;

  private:
    void Look();
    void WaitFor(int milliseconds);

    MainState& main_;
    int timer_ = 0;
};
