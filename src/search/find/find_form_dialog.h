#pragma once
// What the find pages share: the list of fields, and beside it the control for that field's value.

#include <optional>
#include <vector>

#include "search/find/find_values.h"
#include "viewkit/dialogs/dialog_object.h"

class FindForm : public DialogObject {
  protected:
    // At OnOpen. `values` follow what the user enters. `root`: whose relatives can be asked for.
    void OpenForm(const FamilyFile& file, FindPage page, FindValues& values, RecordNo root = 0);
    void OnNotice(int id, int notification) override;
    virtual void OnEntered() {}  // another field or value

    std::optional<SearchCriterion> Compile();  // none: the user is told, and back at the value
    void TellNotFound();
    bool HasValue() const;
    void FocusValue();

  private:
    void ShowValue();

    const FamilyFile* file_ = nullptr;
    FindPage page_ = FindPage::People;
    FindValues* values_ = nullptr;
    RecordNo root_ = 0;
    std::vector<FIELDCODE> fields_;
    FindValue kind_ = FindValue::None;
    bool filling_ = false;  // the program sets the controls, not the user
};

struct FindChoice {
    SearchCriterion criterion;
    std::vector<RecordNo> people;  // who meet it; not for the fields of relatives
};
// The modal page of Individuals to Include. None: cancelled.
std::optional<FindChoice> Find_RunAddDialog(Window owner, const FamilyFile& file, RecordNo root,
                                            bool removing);
