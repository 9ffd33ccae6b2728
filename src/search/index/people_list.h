#pragma once
// Everybody in the family file, one row for each name, in the order and with the names that the user chose:
// what the index of people shows. Rows count from 0. The list describes the file as it was when it was made.

#include <string>
#include <string_view>
#include <vector>

#include "storage/file/preferences.h"
#include "storage/indexes/name_index.h"

struct PersonRow {
    enum Name : std::uint8_t { Own, Aka, Married };  // a wife under her husband's surname
    RecordNo individual = 0;
    Name name = Own;
    std::uint32_t place = 0;  // in the file's index
    bool operator==(const PersonRow&) const = default;
};

class PeopleList {
  public:
    PeopleList() = default;
    // Every name from A on, as the file's index has them: a row is the place there.
    explicit PeopleList(const FamilyFile& file, IndList list = IndList::All);
    // Shows the progress box. When the user stops it, married names are left out, and the options say so.
    PeopleList(const FamilyFile& file, IndexOptions& options, IndList list = IndList::All);

    int Count() const { return static_cast<int>(rows_.size()); }
    const PersonRow& At(int row) const { return rows_[static_cast<std::size_t>(Turned(row))]; }
    std::u16string NameAt(int row) const;  // "Smith, John"

    // The row of that name, else of the own one; -1 when the person isn't there.
    int FindPerson(RecordNo individual, PersonRow::Name name = PersonRow::Own) const;
    // The first name that begins like the typed one, "Smith, Jo" or "John Smith", else the first that has all
    // its words, each from its beginning: "jo sm"; -1 when none has. Only in the order of names from A on.
    int FindTyped(std::u16string_view typed) const;
    // The first text that no name begins with makes FindTyped read all names. While the user thinks, they can
    // be read before, some at each call. False: all are read.
    bool ReadAhead() const;
    // The next row after `from`, or before it, that has the text anywhere in its name; -1 when there is none.
    // Shows the progress box.
    int FindAnywhere(std::u16string_view text, int from, bool forward) const;

  private:
    int Turned(int row) const { return descending_ ? Count() - 1 - row : row; }
    void AddMarriedNames();
    int FindRow(std::u16string_view beginning) const;  // -1: none
    int FindBeginning(std::u16string_view typed) const;
    int FindWords(std::u16string_view typed) const;
    const std::u16string& WordsAt(int row) const;  // of any row up to the first that wasn't read yet

    const FamilyFile* file_ = nullptr;
    IndList list_ = IndList::All;
    bool by_birth_ = false;
    bool descending_ = false;
    bool aka_in_name_ = false;
    bool has_married_ = false;
    std::vector<PersonRow> rows_;                // ascending
    mutable std::vector<std::u16string> words_;  // of the first rows
};
