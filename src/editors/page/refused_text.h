#pragma once
// What becomes of a typed text when an error keeps it from being stored.

#include "platform/base/errors/error.h"
#include "platform/ui/windows/window.h"

class RefusedText {
  public:
    // True: it stays in its field. A drive that didn't answer may do so in a moment; but a text that stayed
    // for good would bring the error again with every step. When the file has to be closed, the user finds it
    // on the clipboard, and reads so.
    bool Stays(const ProgramError& error, Window field);
    void Stored() { drive_failed_ = false; }

  private:
    bool drive_failed_ = false;
};
