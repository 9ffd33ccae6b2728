#pragma once
// What typing on a facts page does to the records. No windows.
//
// Each change asks its questions first, then begins one undoable action, and leaves the alternates in their
// order. After an error the caller takes the action back.

#include <functional>
#include <optional>

#include "editors/facts/fact_rows.h"
#include "model/fields/field_text.h"

class FactQuestions {
  public:
    virtual ~FactQuestions() = default;
    virtual FieldQuestions& Fields() = 0;  // about dates; and plain warnings and questions
    virtual bool ConfirmNewFact(const std::u16string& name) = 0;
    virtual bool RenameForAll(const std::u16string& old_name, const std::u16string& name) = 0;
    virtual void TellOtherKind(bool on_marriage) = 0;  // the name belongs to the other kind of record
    virtual bool ConfirmRename(RecordNo individual, const std::u16string& name) = 0;
    // Afterwards, for whoever looks for mistakes.
    virtual void NameStored(RecordNo individual, int occurrence, const NameValue& before) = 0;
    virtual void DateStored(RecordNo individual) = 0;  // of a birth, death or marriage that is shown
};

struct NewFact {
    std::u16string name, date, text;
    bool preferred = false;
};

class FactEdit {
  public:
    // Without anybody to ask, whatever raises a question is refused.
    FactEdit(FamilyFile& file, RecordRef record, FactQuestions* ask)
        : file_(file), record_(record), ask_(ask) {}

    // Where the occurrence is now; with code 0 when nothing was left of it. None: refused, nothing changed.
    using Result = std::optional<FactPlace>;
    Result SetFactName(const FactRow& row, std::u16string_view typed);
    Result SetDate(const FactRow& row, std::u16string typed);
    Result SetText(const FactRow& row, std::u16string_view typed);
    Result MakePreferred(const FactRow& row);
    Result Delete(const FactRow& row);

    // The name as it will be stored; none when it can't be used for this record.
    std::optional<std::u16string> AcceptName(std::u16string_view typed) const;
    // It has a date or a text. `surely`: a name of the user's own needs no confirmation.
    Result Add(NewFact fact, bool surely = false);
    // A fact that consists of citations. `cite` gives them to the place behind the last occurrence; without
    // any, nothing remains of the action.
    Result AddCited(const NewFact& fact, const std::function<void(FactPlace)>& cite);

  private:
    FIELDCODE Find(std::u16string_view name) const;  // 0: there is no such label
    FIELDCODE FindOrAdd(std::u16string_view name);
    std::optional<std::u16string> ConfirmName(std::u16string_view typed) const;
    bool ConfirmAsName(bool has_date, bool too_long) const;
    Result Refuse(int warning) const;
    FieldQuestions* Fields() const { return ask_ ? &ask_->Fields() : nullptr; }
    FactPlace Settle(FactPlace place);
    FactPlace Prefer(FactPlace place);
    void TellDate(FactPlace place) const;

    FamilyFile& file_;
    RecordRef record_;
    FactQuestions* ask_;
};
