#pragma once
// What the imports of the DOS-era file and the two databases share: they put people, facts and links into a
// family file, and what doesn't fit there into a log. They run inside the caller's action; after an error the
// caller takes it back, or deletes the new file.

#include <array>
#include <optional>
#include <string>
#include <vector>

#include "model/kin/family_links.h"
#include "model/people/individual.h"
#include "model/people/record_ref.h"

struct OldTarget {
    FamilyFile& file;
    std::string path;     // by which the user knows the family file; the log lies beside it
    bool is_new = false;  // made for this import, so it takes on the other's preferences and submitter
};

struct OldImported {
    int errors = 0, warnings = 0;
    std::string log;  // its path; empty when there is none
};

class OldImport {
  public:
    OldImport(const std::string& source, const OldTarget& target);

    // ---- the log ----
    void Warn(const std::u16string& text);
    void Warn(int text, RecordRef record);  // a user text about the record's name
    std::u16string NameOf(RecordRef record) const;
    enum class DateFault { Impossible, Year, DoubleYear };
    void LogDate(RecordRef record, FIELDCODE fact, DateFault fault);
    void LogDate(RecordRef record, FIELDCODE fact, const std::u16string& unread_text,
                 bool is_kept = false);  // as it most likely is meant
    // The empty date, after an entry in the log, for one that a family file can't hold.
    DateValue Checked(RecordRef record, FIELDCODE fact, DateValue date);

    // ---- records ----
    RecordNo NewPerson(Sex sex);
    RecordNo NewFamily();
    // The fact of this name, made when it is missing.
    FIELDCODE FactNamed(std::u16string_view label, bool of_marriage);
    // As a further occurrence -> its number. With neither date nor text only the number is answered.
    int AddFact(RecordRef record, FIELDCODE fact, DateValue date, std::u16string_view text);
    void LinkChild(RecordNo child, const ParentLink& link);
    void LinkSpouse(RecordNo individual, RecordNo family, bool as_husband);

    // Whom a new file shows first; without anybody, the first who was made.
    void SetCurrent(RecordNo individual = 0, RecordNo marriage = 0);
    // Tidies the records up and writes the log. With `always` also one that has nothing to tell.
    OldImported Finish(bool always);

    FamilyFile& file;
    const bool is_new;
    std::vector<RecordNo> people, families;  // that were made

  private:
    void Log(int prefix, const std::u16string& text);
    std::u16string DateHead(RecordRef record, FIELDCODE fact) const;

    const std::string path_;
    std::u16string log_;
    OldImported result_;
};
