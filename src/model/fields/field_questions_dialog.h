#pragma once
// Asks the user what a typed text means, by dialogs and message boxes.

#include "model/fields/field_text.h"
#include "platform/ui/windows/window.h"

class DialogQuestions : public FieldQuestions {
  public:
    // The labels of the file's facts stand in the questions.
    DialogQuestions(const FamilyFile& file, Window owner) : file_(file), owner_(owner) {}

    std::optional<int> AskCentury(int year) override;
    std::optional<std::u16string> CorrectDate(FIELDCODE code, std::u16string_view text, int error) override;
    std::optional<Sex> AskSex() override;
    bool Confirm(int text) override;
    void Warn(int text) override;

  private:
    const FamilyFile& file_;
    Window owner_;
};

// A number isn't within its limits. The user text names the two; decimals are written with two places.
void FldValue_NumberMessage(Window owner, int text, int low, int high);
void FldValue_FloatRangeMessage(Window owner, int text, double low, double high);
