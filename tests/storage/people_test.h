/*
 * Gives tests a file with simple people and keeps the name index in step with their records. The
 * constructor hands the index four functions that read names and birth dates straight out of a
 * record, so a record has to hold the right data whenever the index is asked to insert or delete
 * it. Add, Change and Remove keep to that order, while Write goes past the index.
 */
#pragma once
// People with nothing but names and a birth date, for tests of what needs them in order.

#include <algorithm>

#include "platform/base/dates/date.h"
#include "storage/family_test.h"
#include "storage/indexes/name_index.h"
#include "storage/records/ind_record.h"

struct TestPerson {
    std::u16string name, aka;  // as they sort: surname first, at most 24 letters
    int year = 0;              // of birth
};

class PeopleTest : public FamilyTest {
  protected:
    PeopleTest() {
        NameNdx_SetPeople({StoredName, NameText,
                           [](const FamilyFile& of, RecordNo n) { return Text(of, n, aka_at) != u""; },
                           [](const FamilyFile& of, RecordNo n) { return Load32(Ind_Get(of, n)); }});
    }

    // The record is written before it is inserted, because the index reads the name and the date
    // from it.
    RecordNo Add(const TestPerson& person) {
        const RecordNo n = Ind_TakeRecord(*file);
        Write(n, person);
        NameNdx_Insert(*file, n);
        return n;
    }
    // The old entry goes first, while the record still holds the name and date under which it was
    // sorted.
    void Change(RecordNo n, const TestPerson& person) {
        NameNdx_Delete(*file, n);
        Write(n, person);
        NameNdx_Insert(*file, n);
    }
    void Remove(RecordNo n) {
        NameNdx_Delete(*file, n);
        Ind_ReleaseRecord(*file, n);
    }
    // Past the index, as damage would.
    void Write(RecordNo n, const TestPerson& person) {
        std::uint8_t* record = Ind_GetForWrite(*file, n);
        // The date fills the first four bytes, which the index loads as its key for the order by
        // birth. Year 0 stands for no date.
        Store32(record, person.year ? DateSet(person.year, 0, 0, DatePlain).first : Date1stHalfEmpty);
        for (const auto& [at, text] : {std::pair(name_at, person.name), std::pair(aka_at, person.aka)}) {
            // Runs one step past the text to write the zero that Text stops at. A name of 24
            // letters takes 50 bytes, 24 to 73, and so ends before the other name at 78.
            for (std::size_t i = 0; i <= text.size(); ++i)
                Store16(record + at + 2 * i, i < text.size() ? text[i] : 0);
        }
    }

  private:
    // Places in the record that the storage leaves to its users.
    static constexpr int name_at = 24, aka_at = 78;

    static std::u16string Text(const FamilyFile& of, RecordNo n, int at) {
        std::u16string text;
        for (const std::uint8_t* c = Ind_Get(of, n) + at; Load16(c); c += 2)
            text += static_cast<char16_t>(Load16(c));
        return text;
    }
    // The array starts out as zeros, so the text, which begins at byte 8, is closed by a zero for
    // NameText to find.
    static StoredNameBytes StoredName(const FamilyFile& of, IndEntry entry) {
        StoredNameBytes bytes{};
        const std::u16string text = Text(of, entry.individual, entry.variant ? aka_at : name_at);
        for (std::size_t i = 0; i < text.size(); ++i) Store16(&bytes[8 + 2 * i], text[i]);
        return bytes;
    }
    static std::u16string NameText(std::span<const std::uint8_t> bytes) {
        std::u16string text;
        for (std::size_t i = 8; Load16(&bytes[i]); i += 2) text += static_cast<char16_t>(Load16(&bytes[i]));
        return text;
    }
};
