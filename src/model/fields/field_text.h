#pragma once
// Every field as text, and typed text back into the field.

#include <optional>
#include <string>
#include <string_view>

#include "model/fields/field_values.h"
#include "model/fields/fields.h"
#include "model/names/record_names.h"
#include "model/people/individual.h"

// As the user typed it or would type it; empty for an empty field and for fields without text.
std::u16string Rec_GetFieldText(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence = 0);
std::u16string Rec_AttchFieldText(const FamilyFile& file, RecordNo attachment, FIELDCODE code);
// The reference number that the record shows is none of its own, but made of its record's.
bool Rec_RefNumIsAuto(const FamilyFile& file, RecordRef record);
// The occurrence has neither date nor citations: without its text nothing would be left of it.
bool Rec_FactIsBare(const FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence);

// Questions that typed text can raise. Without anyone to ask, the text is refused and the record unchanged.
class FieldQuestions {
  public:
    virtual ~FieldQuestions() = default;
    // The year that was meant by two digits; none when the user gives up.
    virtual std::optional<int> AskCentury(int year) = 0;
    // A date that isn't understood, and why (DateError): the text as corrected.
    virtual std::optional<std::u16string> CorrectDate(FIELDCODE code, std::u16string_view text,
                                                      int error) = 0;
    virtual std::optional<Sex> AskSex() = 0;
    virtual bool Confirm(int text) = 0;  // OK or Cancel
    virtual void Warn(int text) = 0;
};

// Stores typed text. True: it is stored, and `text` is now what the field shows. A birth, death or marriage
// of which nothing is left is deleted, and the next alternate takes its place: that begins an undoable action
// of its own, everything else belongs to the caller's. Another name, birth or death takes back what the user
// said of the old one: that the person is not the same as somebody else, and which errors to ignore.
bool Rec_SetFieldText(FamilyFile& file, RecordRef record, FIELDCODE code, int occurrence,
                      std::u16string& text, FieldQuestions* ask);
// For a page that shows only a fact's first occurrence: any fact is deleted when nothing is left of it.
bool Rec_SetShownFactText(FamilyFile& file, RecordRef record, FIELDCODE code, std::u16string& text,
                          FieldQuestions* ask);
// The date that is meant for the field, asked about until it is a good one. None when the text is refused or
// the user gives up; the text is then as it was typed last.
std::optional<DateValue> FldValue_ResolveDateError(const FamilyFile& file, FIELDCODE code,
                                                   std::u16string& text, FieldQuestions* ask);
