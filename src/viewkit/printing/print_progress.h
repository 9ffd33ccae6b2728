#pragma once
// The box that stands while a batch or a book is printed: a modeless dialog with a Cancel button. Its owner
// takes no input meanwhile. It stands in for the progress boxes of the views that are built, and stops them.

#include <string_view>

#include "platform/base/progress.h"
#include "platform/ui/windows/window.h"

class PrintProgress {
  public:
    PrintProgress(std::string_view dialog_template, Window owner);
    ~PrintProgress();
    PrintProgress(const PrintProgress&) = delete;
    PrintProgress& operator=(const PrintProgress&) = delete;

    Window window() const { return window_; }
    // Lets the box show and listen. Raises ErrorCancelled when the user has pressed Cancel.
    void Serve();

  private:
    static LResult Procedure(Window dialog, unsigned message, WParam wParam, LParam lParam);
    bool IsCancelled();

    WaitBoxScope job_;
    Window owner_;
    bool owner_was_enabled_;
    Window window_ = nullptr;
    bool cancelled_ = false;
    WaitBoxStandIn stand_in_;
};
