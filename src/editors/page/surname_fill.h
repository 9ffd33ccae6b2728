#pragma once
// The first letter of a new name brings a surname along, behind the caret.
//
// Both functions may set the field's text: the page mustn't take that for typing.

#include <string>

#include "platform/ui/windows/window.h"

class SurnameFill {
  public:
    // Nothing happens unless the field holds one letter and there is a surname.
    void Begin(Window edit, const std::u16string& surname);
    bool IsOn() const { return !behind_.empty(); }
    // After each further change. Whoever types the surname all the same doesn't get it twice, and one press
    // of Delete removes it for another one.
    void Follow(Window edit);

  private:
    std::u16string typed_;   // before the caret
    std::u16string behind_;  // a blank and the surname
};
