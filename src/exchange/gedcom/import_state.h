#pragma once
// The inside of an import (import.h): one object that walks through the lines. Its parts stand in
// import_*.cpp.

#include <array>
#include <map>
#include <optional>
#include <set>
#include <unordered_map>

#include "exchange/gedcom/import.h"
#include "exchange/gedcom/xref.h"
#include "model/citations.h"
#include "model/name_value.h"
#include "model/record_ref.h"
#include "model/sources.h"
#include "platform/base/date.h"

class GedImport {
  public:
    GedImport(FamilyFile& file, const GedContent& content)
        : file_(file), content_(content), reader_(content) {}

    void Scan();
    void Run(const GedImportOptions& options);

    GedTagCounts counts;
    GedLog log;
    std::map<GedTag, std::u16string> fact_names;  // from the file's header

  private:
    // import.cpp: walking through the lines.
    void Begin(bool checking);  // at the first line
    void Advance();
    void Check();  // what is wrong with the line itself
    void Warn(GedWarning warning);
    void Skip();  // the line and all below it, without a word: it is read elsewhere or says nothing
    // The same with a warning that holds all that is skipped.
    void LeaveOut(GedWarning warning = GedWarnUnexpected);
    void Pass();  // a line that was read; what stands below it has no place
    // The line and all below it in one line of text.
    std::u16string Flat();
    std::u16string Value();
    GedTag ParentTag() const {
        return line_.level ? tags_[static_cast<std::size_t>(line_.level - 1)] : GedUnknown;
    }
    // Calls `each` with the tag of every line one level below `level`. What it doesn't consume is passed.
    template <class Each>
    void Below(int level, Each each) {
        while (!end_ && line_.level > level) {
            const int number = line_.number;
            if (line_.level > level + 1)
                LeaveOut(jumped_ ? GedWarnTooDeep : GedWarnUnexpected);
            else
                each(tag_);
            if (!end_ && line_.number == number) Pass();
        }
    }
    // The same for the lines below the current one, which is consumed.
    template <class Each>
    void Inside(Each each) {
        const int level = line_.level;
        Advance();
        Below(level, each);
    }
    // The value with the lines that continue it, at most `limit` characters.
    std::u16string ReadText(std::size_t limit);
    // The line and all below it as plain text, tags included: what has no field of its own.
    std::u16string CollectText(std::size_t limit);

    RecordNo NewRecord(GedXrefKind kind);
    void CreateRecords();
    RecordNo RecordToRead(GedXrefKind kind);
    void ImportRecords();
    void Finish();

    // import_header.cpp
    void ImportHeader();
    void ReadFactNames();

    // import_records.cpp
    void ImportIndividual(RecordNo individual, RecordNo family);
    void ImportFamily(RecordNo family);
    void ImportChild(RecordNo family);
    void SetSex(RecordNo individual, int sex);
    void ImportSex(RecordNo individual);
    bool SaysYes();  // a divorce "N" didn't happen

    // import_links.cpp
    RecordNo Pointer(GedXrefKind kind);  // of the line's value; 0 with a warning
    void LinkChild(RecordNo child, RecordNo family);
    void LinkSpouse(RecordNo individual, RecordNo family, bool as_husband);
    // Ties of a child to its parents: by birth, adopted, ...
    void SetTie(RecordNo child, RecordNo family, std::optional<int> to_father, std::optional<int> to_mother);
    void ImportParentage(RecordNo child, RecordNo family, bool father_side);
    void ImportAdoption(RecordNo child, RecordNo family, GedTag tag);
    void ImportParentLine(RecordNo child);
    void ImportEventParents(RecordNo child, GedTag event);
    void ImportSpouseLine(RecordNo individual);
    void SettleParents();
    void SettleTies(RecordNo child);
    void SettleMarriages();

    // import_facts.cpp
    struct TextPart {
        GedTag tag;
        std::u16string text;
    };
    // A fact that is being read: its lines give the parts of its text.
    struct Fact {
        GedLine line;
        GedTag tag = GedUnknown;
        std::u16string name;  // when it isn't the tag's
        FIELDCODE code = 0;   // of the date
        int occurrence = 0;
        bool first = false;     // the record had none of it
        bool has_date = false;  // be it one that isn't understood
        DateValue date;
        std::vector<TextPart> parts;
    };
    void ImportFact(RecordRef record);
    bool IsLeftOut(GedTag tag) const;  // by the user's choice: fields that aren't facts
    FIELDCODE FactOf(RecordRef record, GedTag tag);
    FIELDCODE FactByName(RecordRef record, const std::u16string& name);
    Fact BeginFact(RecordRef record, GedTag tag, FIELDCODE code);
    static std::u16string NameOf(const Fact& fact);
    void StoreFact(RecordRef record, const Fact& fact);
    void ImportEvent(RecordRef record, GedTag tag);
    void ImportTypedEvent(RecordRef record);
    void ImportEventLine(RecordRef record, Fact& fact, GedTag tag);
    void ImportName(RecordNo individual, FIELDCODE field);
    void ImportAddress(RecordNo individual);
    std::u16string ReadAddress();
    void AddFact(RecordRef record, GedTag tag, const std::u16string& text);
    void KeepInNote(RecordRef record, const Fact& fact);
    void KeepInNote(RecordRef record, std::u16string_view fact);
    void ImportRefNum(RecordRef record, GedTag tag);
    DateValue ReadDate(RecordRef record, const Fact& fact);
    void ImportTextWithSources(RecordNo individual, FIELDCODE field, std::size_t limit);
    DateValue ParseDate(std::u16string text);
    // With a warning about the line when something is cut.
    std::u16string FitPlace(const GedLine& line, std::u16string text, std::size_t limit,
                            bool is_place = true);
    NameValue NormalizeName(std::u16string name, const GedLine& line);

    // import_sources.cpp
    void ImportSource(RecordNo source);
    void ImportRepository(MasterSource& source);
    void ImportCitation(RecordRef record, FIELDCODE code, int occurrence);
    void AddCitation(RecordRef record, FIELDCODE code, int occurrence, Citation citation);
    Citation ReadCitation();
    void ImportNote(RecordRef record);
    void AddNote(RecordRef record, const std::u16string& text);
    std::u16string ReadNote(std::size_t limit);  // inline, or the record that the line points to
    void AddSourceNote(MasterSource& source, const std::u16string& text);
    void ImportNoteRecord();
    void ImportAssociate(RecordRef record);
    void StoreNotes();

    FamilyFile& file_;
    const GedContent& content_;
    GedReader reader_;
    GedImportOptions options_;

    GedLine line_;
    GedTag tag_ = GedUnknown;
    bool end_ = false;
    bool jumped_ = false;    // the line is more than one level below the line before it
    bool checking_ = false;  // the last pass: warnings count
    bool seen_header_ = false;
    std::array<GedTag, 100> tags_{};  // the latest tag of each level

    GedXrefs xrefs_;
    // Records that others refer to, as text; read first.
    std::unordered_map<std::string_view, std::u16string> note_records_;
    std::unordered_map<std::string_view, std::u16string> repositories_;
    std::set<std::string_view> used_notes_;
    std::map<std::pair<bool, RecordNo>, std::u16string>
        notes_;                                           // of individuals and marriages, stored at the end
    std::map<std::pair<bool, GedTag>, FIELDCODE> facts_;  // made for tags
    RecordNo first_individual_ = 0;

    // What a person's record says about families. It is settled when these are read.
    struct FamilyLine {
        GedLine line;
        RecordNo person = 0;
        RecordNo family = 0;  // 0: the first
        std::optional<int> to_father, to_mother;
        bool orders = false;  // its place among such lines counts
    };
    std::vector<FamilyLine> parent_lines_, spouse_lines_;
    struct Told {
        bool father = false, mother = false;
    };
    std::map<std::pair<RecordNo, RecordNo>, Told> told_ties_;  // of a child in a family
    std::set<RecordNo> with_more_parents_;
    struct Associate {
        RecordRef record;
        RecordNo person;
        std::u16string role, name;
    };
    std::vector<Associate> associates_;
    std::vector<std::u16string> submitters_;
};
