#pragma once
// The inside of an import (import.h): one object that walks through the lines. Its parts stand in
// import_*.cpp. A function that is named for a line finds the cursor on it.

#include <deque>
#include <map>
#include <optional>
#include <set>
#include <unordered_map>

#include "exchange/gedcom/fact_text.h"
#include "exchange/gedcom/import/import.h"
#include "exchange/gedcom/lines/cursor.h"
#include "exchange/gedcom/lines/xref.h"
#include "model/kin/family_links.h"
#include "model/names/name_value.h"
#include "model/sources/citations.h"
#include "model/sources/sources.h"
#include "platform/base/dates/date.h"
#include "platform/base/text/languages.h"

class GedImport : public GedCursor {
  public:
    GedImport(FamilyFile& file, const GedContent& content)
        : GedCursor(content), file_(file), content_(content) {}

    void Scan();
    void Run(const GedImportOptions& options);
    std::size_t CountPeople() const { return people_; }
    std::u16string FactNameOf(GedTag tag) const;
    RecordRef LastRecord() const;

    GedTagCounts counts;
    std::u16string producer;
    bool is_whole = false;  // it has its last line

  private:
    static constexpr std::size_t PlaceLimit = 257;

    // import.cpp: the passes
    void ScanRecord();
    RecordNo NewRecord(GedXrefKind kind);
    RecordNo RecordToRead(GedXrefKind kind);
    void ImportRecords();
    void TellLooseEnds();
    void Finish();
    bool IsLeftOut(GedTag tag) const;  // by the user's choice

    // import_header.cpp
    void ImportHeader();
    void ImportProducer();
    void ReadFactNames();
    void ImportSubmitter();
    bool IsHabit(GedWarning warning, const GedLine& line) const;

    // import_records.cpp
    void ImportIndividual(RecordNo individual, RecordNo family);
    void ImportFamily(RecordNo family);
    void NameEndings(RecordNo family);
    void ImportChild(RecordNo family);
    void SetSex(RecordNo individual, int sex);
    void ImportSex(RecordNo individual);
    bool IsDenied();     // "1 DIV N", "1 NO DIV"
    bool SaysPrivate();  // "1 RESN confidential", which is read with it
    void MarkPrivate(RecordRef record, FIELDCODE fact);

    // import_links.cpp
    struct FamilyLine;
    RecordNo Pointer(GedXrefKind kind);  // of the line's value; 0 with a warning
    void LinkChild(RecordNo child, RecordNo family);
    void LinkSpouse(RecordNo individual, RecordNo family, bool as_husband);
    // Ties of a child to its parents: by birth, adopted, ...
    void TellTie(RecordNo child, RecordNo family, std::optional<int> to_father, std::optional<int> to_mother);
    int ReadTie(RecordNo child);
    void ImportParentage(RecordNo child, RecordNo family, bool father_side);
    void ImportAdoption(RecordNo child, RecordNo family, GedTag tag);
    bool TellsOfLink(RecordNo person, const std::u16string& note, FamilyLine* below);
    void ImportParentLine(RecordNo child);
    void ImportEventParents(RecordNo child, GedTag event);
    void ImportSpouseLine(RecordNo individual);
    void SettleParents();
    void LeaveOutOfTrees();
    void GuessAdoptions();
    void KeepAdoptions();
    void SettleTies(RecordNo child);
    void OrderMarriages();
    void PlacePartners();
    void SettleMarriages();
    void TellOwnAncestors();

    // import_fields.cpp: what a record has one field for
    void ImportField(RecordRef record);  // or a fact, when the line is one
    static bool IsContact(const GedLine& line);
    void KeepContact(RecordRef record, std::u16string_view what);
    void ImportTitle(RecordNo individual);
    void ImportPhone(RecordNo individual);
    void ImportRefNum(RecordRef record, GedTag tag);
    void ImportTextWithSources(RecordNo individual, FIELDCODE field);
    void ImportAddress(RecordNo individual);
    std::u16string ReadAddress();
    // The beginning or the end, as the options have it.
    std::u16string Cut(std::u16string text, std::size_t limit) const;
    // The same, with a warning. The note gets all of a text that is cut.
    std::u16string FitField(RecordRef record, std::u16string_view what, const GedLine& line,
                            std::u16string text, std::size_t limit);

    // import_facts.cpp
    // A fact that is being read.
    struct Fact {
        GedLine line;
        GedTag tag = GedUnknown;
        std::u16string name;  // when it isn't the tag's
        FIELDCODE code = 0;   // of the date
        int occurrence = 0;
        bool has_date = false;       // be it one that isn't understood
        bool tells_of_past = false;  // which does say that it happened
        bool is_private = false;
        bool is_denied = false;   // a death or a wedding that was none
        std::optional<int> kind;  // of a couple in place of that wedding
        DateValue date;
        std::u16string date_text;                     // as it was written
        std::u16string what, place, temple, address;  // parts of its text
        std::vector<std::u16string> notes;
        std::vector<Citation> citations;
        bool IsBare() const {
            return what.empty() && place.empty() && temple.empty() && address.empty() && citations.empty();
        }
        std::u16string Name() const { return name.empty() ? Ged_TagFactName(tag) : name; }
    };
    FIELDCODE FactOf(RecordRef record, GedTag tag);
    FIELDCODE FactByName(RecordRef record, const std::u16string& name);
    Fact BeginFact(RecordRef record, GedTag tag, FIELDCODE code);
    std::u16string HeadingOf(const Fact& fact) const;
    void SettlePlace(Fact& fact) const;
    std::u16string TextFor(RecordRef record, const Fact& fact);
    bool IsToBeMarked(RecordRef record, FIELDCODE code, const GedFactText& parts);
    void MarkTexts();
    void KeepNotesOf(RecordRef record, const Fact& fact);
    void StoreFact(RecordRef record, Fact& fact);
    void AddFact(RecordRef record, GedTag tag, const GedLine& line, std::u16string text);
    // What a couple is called of whom no wedding is told: "Not Married", "Partners". None for other words.
    static std::optional<int> KindWithoutWedding(std::u16string_view words);
    void HearKind(std::u16string_view words);
    // "_MKIND Partners", "_MSTAT Separated". False when the word says neither, or the file has said it.
    bool HearKindOrStatus(GedTag tag, const std::u16string& word);
    static void DenyDeath(Fact& fact, bool lacks_yes, bool has_cause);
    void ImportEvent(RecordRef record, GedTag tag);
    void ImportTypedEvent(RecordRef record);
    static bool IsForeign(const GedLine& line);
    bool NamesPerson();  // the line of another program
    bool HoldsForeignWords() const;
    bool HoldsWords() const;
    void KeepForeignEvent(RecordRef record);
    bool ReadEventLines(RecordRef record, Fact& fact);
    void ImportEventLine(RecordRef record, Fact& fact, GedTag tag);
    std::u16string ReadPlace(RecordRef record, Fact& fact);

    // import_dates.cpp
    static DateValue DateOfWord(std::u16string_view word) { return DateFromString(nullptr, word).date; }
    void ImportDate(RecordRef record, Fact& fact);
    bool TakeDate(Fact& fact, const GedLine& line, const std::u16string& written);
    std::u16string WithEnglishMonths(const std::u16string& text);

    // import_names.cpp
    struct WrittenName {
        GedLine line;
        FIELDCODE field = IND_NAME;
        std::u16string written, text;  // as it stands there, and with what the lines below it add
        std::vector<std::pair<GedTag, std::u16string>> parts;  // which these name
        std::vector<Citation> citations;
        std::vector<WrittenName> others;  // in another script, or by which the person was known
    };
    void ImportName(RecordNo individual, FIELDCODE field);
    WrittenName ReadName(RecordNo individual, FIELDCODE field);
    void ReadNameLine(RecordNo individual, WrittenName& name, GedTag tag);
    void AddNamePart(RecordNo individual, WrittenName& name, GedTag tag, const std::u16string& part);
    bool MoveTitle(RecordNo individual, WrittenName& name, const std::u16string& title);
    void StoreName(RecordNo individual, WrittenName& name);
    void SettleOnlyName(RecordNo individual);
    void SettleNicknames();
    // The note gets all of a name that is cut.
    NameValue NormalizeName(RecordNo individual, std::u16string name, const GedLine& line);

    // import_notes.cpp
    struct Note {  // inline, or the id of a record that may come later
        std::string_view id;
        std::u16string text;
    };
    struct TextRecord {
        GedLine line;
        std::u16string text;
        std::vector<Note> notes;  // of a repository
        std::vector<Citation> sources;
        bool used = false;
    };
    using TextRecords = std::unordered_map<std::string_view, TextRecord>;
    void ScanTextRecord(TextRecords& records);
    void PassTextRecord(const TextRecords& records);
    TextRecord ReadTextRecord();
    Note ReadOwnNote();
    std::u16string TextOfNote(const Note& note);
    std::u16string ReadNote();
    std::u16string ReadTitle();  // which may stand in a record of its own, too; what is below isn't consumed
    std::u16string NoteFor(RecordRef record);
    void ImportNote(RecordRef record, FamilyLine* link = nullptr);  // below a person's link to a family
    // The line is the one to name when it doesn't fit.
    void AddNote(RecordRef record, std::u16string_view text, const GedLine& line);
    void AddNote(RecordRef record, std::u16string_view text) { AddNote(record, text, line_); }
    // These take the line and all below it.
    std::u16string ReadRemark();
    std::u16string ReadForeignRemark();
    void KeepInNote(RecordRef record, std::u16string_view fact);
    void ImportAssociate(RecordRef record);
    void KeepSourcesOfNotes();
    void StoreNotes();

    // import_sources.cpp
    void ImportSource(RecordNo source);
    void KeepLongComments();
    void ReadRepository(TextRecord& repository);
    void ImportRepository(MasterSource& source);
    void ReadCitation(std::vector<Citation>& citations);
    void ReadCitationLine(Citation& citation, GedTag tag);
    void ReadCitedWords(Citation& citation);
    std::u16string AllThatItSays(const Citation& citation) const;  // in one line
    void AddCitations(RecordRef record, FIELDCODE code, int occurrence, const GedLine& line,
                      std::vector<Citation>& citations);

    FamilyFile& file_;
    const GedContent& content_;
    GedImportOptions options_;

    std::size_t people_ = 0;  // that the file tells of
    GedXrefs xrefs_;
    std::vector<RecordNo> individuals_, families_;  // that were made
    TextRecords note_records_, repositories_;       // read first: others refer to them
    std::vector<std::u16string> submitters_;
    bool seen_header_ = false;
    std::u16string header_date_, language_;
    bool days_come_first_ = false;    // in its dates in figures, by that language
    std::vector<MonthNames> months_;  // of that language, and of others that files are written in
    std::map<GedTag, std::u16string> fact_names_;  // from the header
    // By "of a marriage" and:
    std::map<std::pair<bool, RecordNo>, std::u16string> notes_;                 // stored at the end
    std::set<std::tuple<bool, RecordNo, std::string_view>> held_note_records_;  // with the note's id
    // By the note's id; in the end, those that nobody has.
    std::unordered_map<std::string_view, std::vector<Citation>> sources_of_note_records_;
    std::map<std::pair<bool, RecordNo>, std::vector<Citation>> sources_of_notes_;
    struct OneText {  // of a fact that only says where it was, or what there was
        RecordRef record;
        FIELDCODE code;
        GedTag tag;  // that an export gives it
        GedFactText parts;
    };
    std::vector<OneText> texts_to_check_;
    std::map<FIELDCODE, GedTag> tags_of_facts_;
    std::map<std::pair<bool, GedTag>, FIELDCODE> facts_of_tags_;
    std::map<std::pair<bool, std::u16string>, FIELDCODE> facts_of_names_;

    std::map<RecordNo, std::pair<GedLine, std::u16string>> long_comments_;  // of sources
    std::map<RecordNo, RecordRef> cited_;  // sources, and who cites them first

    // What a person's record says about families. It is settled when these are read.
    struct FamilyLine {
        GedLine line;
        RecordNo person = 0;
        RecordNo family = 0;
        std::optional<int> to_father, to_mother;
        bool orders = false;  // its place among such lines counts
        bool is_preferred = false, leaves_father_out = false, leaves_mother_out = false;
    };
    std::deque<FamilyLine> parent_lines_, spouse_lines_;
    std::vector<FamilyLine> adoptions_;  // that name no family
    std::vector<FamilyLine> mentions_;   // of parents, in events that don't make them so
    std::vector<FamilyLine> christenings_;
    struct Told {
        GedLine line;
        std::optional<int> to_father, to_mother;
    };
    std::map<std::pair<RecordNo, RecordNo>, Told> told_ties_;  // of a child in a family
    // Of the family that is being read:
    std::optional<int> kind_, status_;
    std::optional<int> told_kind_;            // that holds unless a wedding is recorded
    std::vector<Citation> family_citations_;  // that belong to no fact
    std::set<RecordNo> with_more_parents_;
    struct Nickname {
        GedLine line;
        RecordNo person;
        std::u16string text;
    };
    std::vector<Nickname> nicknames_;
    struct Associate {
        RecordRef record;
        RecordNo person;
        std::u16string role, name;
    };
    std::vector<Associate> associates_;
};
