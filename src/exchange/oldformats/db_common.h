#pragma once
// What the multi-file and the single-file database have in common: names and places in four parts, notes in
// chains of blocks, and the order in which their records are read.

#include <functional>

#include "exchange/gedcom/tags.h"
#include "exchange/oldformats/old_import.h"
#include "exchange/oldformats/record_file.h"

inline constexpr std::size_t DbLongestNote = 29999;

using DbParts = std::array<std::u16string, 4>;  // of a place; three given names and the surname
// Leaves out the empty ones. With `mark_last` the fourth stands between backslashes.
std::u16string Db_JoinNameParts(const DbParts& parts, std::u16string_view separator, bool mark_last = false);

// The text of a note, put together from its blocks. Its lines end in a NUL; a second NUL or a 1 follows.
class DbNoteText {
  public:
    // With `returns` a line break is a return, and the second NUL means nothing.
    DbNoteText(std::size_t limit, bool returns) : limit_(limit), returns_(returns) {}
    void AddBlock(const FileRecord& block, std::size_t from);
    void Add(std::u16string_view text);

    const std::u16string& text() const { return text_; }
    bool is_cut() const { return cut_; }

  private:
    enum { AtStart, InLine, BehindLine } state_ = AtStart;
    const std::size_t limit_;
    const bool returns_;
    std::u16string text_;
    bool cut_ = false;
};

class DbImport : public OldImport {
  public:
    virtual ~DbImport() = default;
    // Shows the progress box.
    OldImported Run();

  protected:
    // `first_label`: of the progress box, followed by those of the next three passes.
    DbImport(const std::string& source, const OldTarget& target, int first_label)
        : OldImport(source, target), first_label_(first_label) {}

    // Records have numbers from 1. The letters also tell which are deleted.
    virtual std::uint32_t CountPeople() const = 0;
    virtual std::uint32_t CountFamilies() const = 0;
    virtual std::uint8_t SexLetter(std::uint32_t person) const = 0;
    virtual std::uint8_t StatusLetter(std::uint32_t family) const = 0;
    virtual void ReadSubmitter() = 0;
    virtual void ReadSources() {}
    virtual void ReadPerson(std::uint32_t number, RecordNo individual) = 0;
    virtual void ReadFamily(std::uint32_t number, RecordNo family) = 0;

    // 0 for none and for a deleted one. A number that the database doesn't have raises ErrorDatabaseCut.
    RecordNo PersonOf(std::uint32_t number) const;
    RecordNo FamilyOf(std::uint32_t number) const;

    void StoreName(RecordNo individual, DbParts parts, const std::u16string& title);
    void StoreId(RecordNo individual, const std::u16string& id);
    void StoreNote(RecordRef record, const DbNoteText& note);
    void LinkPartners(RecordNo family, std::uint32_t husband, std::uint32_t wife);
    std::u16string JoinPlace(RecordRef record, const DbParts& parts);
    FIELDCODE FactOf(GedTag tag);  // beside birth, death and marriage

  private:
    template <class Each>
    void Pass(int label, int from, std::size_t count, Each each);

    const int first_label_;
    std::vector<RecordNo> person_of_{0}, family_of_{0};
};
