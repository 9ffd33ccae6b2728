#pragma once
// Goes through the people of a file from one doubtful name or date to the next, and stores what the user
// makes of each. Looking changes nothing.

#include <optional>
#include <string>

#include "model/fields/field_text.h"
#include "search/rules/data_rules.h"

// A datum that the user may correct.
struct DoubtfulField {
    RecordRef record;
    FIELDCODE code = FIELDCODE_NONE;
    int occurrence = 0;
};

struct DataError {
    int rule = 0;
    int title = 0;  // the text that tells what is wrong
    RecordNo individual = 0;
    RecordNo parent = 0;  // whose date is the second
    // A name, perhaps with the title or alternate name that part of it belongs in; or two dates.
    DoubtfulField first = {}, second = {};
    // What they would be when corrected; empty when there is no correction, or it doesn't fit.
    std::u16string suggested = {}, suggested_second = {};

    bool IsOfName() const { return first.code == IND_NAME; }
};

struct DataErrChecks {
    bool names = true, dates = true;
    RecordNo individual = 0;  // 0: everybody
    int name_occurrence = 0;
};

class DataErrScan {
  public:
    DataErrScan(const FamilyFile& file, const DataErrChecks& checks);
    // Passes over what the user said to ignore. None at the end. Shows the progress box.
    std::optional<DataError> FindNext();
    // FindNext begins anew with the same person, whose name or date was just typed.
    void LookAgain() { name_step_ = date_step_ = 0; }

  private:
    std::optional<DataError> FindInName();
    std::optional<DataError> FindInDates();

    DataRules rules_;
    DataErrChecks checks_;
    RecordNo individual_;
    std::size_t name_step_ = 0, date_step_ = 0;
};

bool DataErr_LooksAtDate(const FamilyFile& file, FIELDCODE field);  // of a person or a marriage

struct DataErrEdits {
    std::u16string first, second;
    bool ignore = false;  // this kind of error, names or dates, for this person from now on
    bool operator==(const DataErrEdits&) const = default;
};
DataErrEdits DataErr_GetTexts(const FamilyFile& file, const DataError& error);  // as typed
// Stores those that differ from the file's, and commits. False when one is refused: `ask` has told why.
bool DataErr_Apply(FamilyFile& file, const DataError& error, DataErrEdits& edits, FieldQuestions& ask);
void DataErr_ResetIgnored(FamilyFile& file);
