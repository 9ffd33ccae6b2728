/*
 * Declares the dialog side of FactQuestions, which FactEdit calls while it makes a change.
 * Questions about dates and plain warnings go through the one DialogQuestions object that Fields
 * hands out.
 */
#pragma once
// The user answers the questions of a facts page.

#include "editors/facts/fact_edit.h"
#include "model/fields/field_questions_dialog.h"

class FactDialogs : public FactQuestions {
  public:
    // `marriage`: the family through which the individual was reached.
    FactDialogs(FamilyFile& file, Window owner, RecordNo marriage)
        : file_(file), owner_(owner), marriage_(marriage), fields_(file, owner) {}

    FieldQuestions& Fields() override { return fields_; }
    bool ConfirmNewFact(const std::u16string& name) override;
    bool RenameForAll(const std::u16string& old_name, const std::u16string& name) override;
    void TellOtherKind(bool on_marriage) override;
    bool ConfirmRename(RecordNo individual, const std::u16string& name) override;
    void NameStored(RecordNo individual, int occurrence, const NameValue& before) override;
    void DateStored(RecordNo individual) override;

  private:
    // Held by reference: the file has to outlive this object, which is made for a single change.
    FamilyFile& file_;
    Window owner_;
    RecordNo marriage_;
    DialogQuestions fields_;
};
