#pragma once
// Windows that keep all others from taking input.

#include <vector>

#include "platform/ui/internal/hasty_keys.h"
#include "platform/ui/windows/message.h"

class QDialog;

// While it lives, the owner and everything above it takes no input.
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
    HastyKeys hasty_keys_;
};

// As the one in widget.h; `first` may take a message before anybody else sees it.
bool Modal_Loop(const std::function<bool()>& done, const HookProc& first);

// Shows one of Qt's own dialogs as a modal window of ours while it lives.
class QtDialogWindow {
  public:
    enum Showing { ShowNow, ShowLater };
    QtDialogWindow(QDialog& dialog, Window owner, Showing showing = ShowNow);
    ~QtDialogWindow();
    QtDialogWindow(const QtDialogWindow&) = delete;
    QtDialogWindow& operator=(const QtDialogWindow&) = delete;
    void show();
    Window window() const { return window_; }

  private:
    QDialog& dialog_;
    ModalScope modal_;
    Window window_;
};
