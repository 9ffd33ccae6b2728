#pragma once
// The first letter of a new name brings a surname along, behind the caret.
//
// Both functions may set the field's text: the page mustn't take that for typing.

#include <functional>
#include <string>

#include "platform/ui/windows/window.h"

class SurnameFill {
  public:
    // Nothing happens unless the field holds one letter and there is a surname. `others` tells which other
    // surnames the user may mean.
    void Begin(Window edit, const std::u16string& surname, std::function<bool(const std::u16string&)> others);
    bool IsOn() const { return !behind_.empty(); }
    // After each further change: what stands before the surname is the user's, wherever he mends it. Behind
    // the surname, a form of it or one of the others it doesn't stand; any other word is a middle name. One
    // press of Delete removes it for good.
    void Follow(Window edit);

  private:
    bool HasSurname(const std::u16string& typed) const;

    std::u16string surname_;
    std::function<bool(const std::u16string&)> others_;
    std::u16string typed_;   // by the user
    std::u16string behind_;  // a blank and the surname
    bool hidden_ = false;    // while another one is typed
};
