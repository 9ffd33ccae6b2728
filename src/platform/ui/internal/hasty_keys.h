#pragma once
// Who looks at his papers while he types doesn't see that a question came up by itself. What he types before
// he could see it must neither answer it nor change the texts in it, and letters never answer it: those keys
// beep and do nothing.

#include "platform/ui/internal/keys.h"

// Lives as long as a modal window is shown, and a little before.
class HastyKeys {
  public:
    HastyKeys();
    ~HastyKeys();
    HastyKeys(const HastyKeys&) = delete;
    HastyKeys& operator=(const HastyKeys&) = delete;

  private:
    const bool was_typing_;
};

void HastyKeys_OnTaken(const Message& key, Qt::KeyboardModifiers held);  // a message of the keyboard's
void HastyKeys_OnMouse();                                                // whoever clicks looks
void HastyKeys_OnPaint();                                                // of a modal window
bool HastyKeys_Swallow(const QKeyEvent& event);                          // did it come too early?
