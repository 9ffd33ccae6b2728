/*
 * Stands in for the user: a FactEdit that gets a pointer to it has its questions answered from yes
 * and for_all, and a test sets these beforehand. What was asked or told piles up in texts, dated
 * and other_kind until the test clears it.
 */
#pragma once
// Answers what typing on a facts page asks, and notes what it was.

#include "editors/facts/fact_edit.h"

struct FactAnswers : FactQuestions, FieldQuestions {
    bool yes = true, for_all = false;
    std::vector<int> texts;
    std::vector<RecordNo> dated;  // whose dates are looked at again
    int other_kind = 0;

    FieldQuestions& Fields() override { return *this; }
    bool ConfirmNewFact(const std::u16string&) override { return yes; }
    bool RenameForAll(const std::u16string&, const std::u16string&) override { return for_all; }
    void TellOtherKind(bool) override { ++other_kind; }
    bool ConfirmRename(RecordNo, const std::u16string& name) override { return !name.empty(); }
    void NameStored(RecordNo, int, const NameValue&) override {}
    void DateStored(RecordNo person) override { dated.push_back(person); }
    // An empty answer means that nothing was chosen, so a century, a corrected date or a sex is
    // never supplied.
    std::optional<int> AskCentury(int) override { return {}; }
    std::optional<std::u16string> CorrectDate(FIELDCODE, std::u16string_view, int) override { return {}; }
    std::optional<Sex> AskSex() override { return {}; }
    bool Confirm(int text) override { return texts.push_back(text), yes; }
    void Warn(int text) override { texts.push_back(text); }
};
