#pragma once
// The first letter of a new name brings a surname along, behind the caret.
//
// Both functions may set the field's text: the page mustn't take that for typing.

#include <map>
#include <string>

#include "platform/ui/windows/window.h"
#include "storage/family_file.h"

class SurnameFill {
  public:
    // Nothing happens unless the field holds one letter and there is a surname. `fathers` is also one that
    // the user may mean.
    void Begin(Window edit, const FamilyFile& file, const std::u16string& surname,
               const std::u16string& fathers = {});
    bool IsOn() const { return !behind_.empty(); }
    // After each further change. Whoever types a surname doesn't get another one behind it, and one press of
    // Delete removes it for good.
    void Follow(Window edit);

  private:
    bool HasSurname(const std::u16string& typed);
    bool IsSurname(const std::u16string& words) const;

    const FamilyFile* file_ = nullptr;
    std::u16string fathers_;
    std::map<std::u16string, bool> known_;  // words that were looked up
    std::u16string typed_;                  // before the caret
    std::u16string behind_;                 // a blank and the surname
    bool hidden_ = false;                   // while another one is typed
};
