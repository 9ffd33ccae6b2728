#pragma once
// While it lives, the owner and everything above it takes no input.

#include <vector>

#include "platform/ui/window.h"

class ModalScope {
  public:
    explicit ModalScope(Window owner);
    ~ModalScope();
    ModalScope(const ModalScope&) = delete;
    ModalScope& operator=(const ModalScope&) = delete;
    // Gives input back before the modal window goes, so that the owner can become active.
    void release();

  private:
    std::vector<Window> disabled_;
};
