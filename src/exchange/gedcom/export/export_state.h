#pragma once
// The inside of an export (export.h). Its parts stand in export_*.cpp.

#include <map>

#include "exchange/gedcom/export/export.h"
#include "exchange/gedcom/fact_text.h"
#include "exchange/gedcom/lines/writer.h"
#include "model/facts/fact_codes.h"
#include "model/people/record_ref.h"
#include "platform/base/dates/date.h"

class GedExport {
  public:
    GedExport(const FamilyFile& file, SafeFile& out, const GedExportOptions& options);
    std::vector<GedLoss> Run(const std::string& path);
    const std::vector<RecordRef>& CutNotes() const { return cut_notes_; }  // whose notes can't be read whole

    // What a destination takes.
    struct Rules {
        bool own_tags;  // all of them, not only where the standard has no word
        bool further_parents;
        bool death_cause;
        bool unknown_date;  // as a word; else the date's line stays empty
        bool bare_events;   // that have no line for a date when nothing is known of them
        bool temples;       // the text of an ordinance is its temple, and no note has an empty line
    };

  private:
    // export.cpp
    bool IsIncluded(RecordNo individual) const;
    bool IsFamilyIncluded(RecordNo marriage) const;
    std::string IdOf(RecordRef record) const;
    void Lose(const GedLoss& loss);
    void EndRecord(RecordRef record);

    // export_header.cpp
    void WriteHeader(const std::string& path);
    void WriteFactNames();
    void WriteSubmitter();

    // export_records.cpp
    void WriteIndividual(RecordNo n);
    void WriteNames(RecordNo n);
    void WriteTitle(RecordNo n);
    void WriteAddress(RecordNo n);
    void WriteLinks(RecordNo n);
    void WriteFamily(RecordNo marriage);
    void WriteChild(RecordNo child, RecordNo marriage);
    void WriteKindAndStatus(RecordNo marriage);
    void WriteNote(RecordRef record);

    // export_facts.cpp
    struct FactKind {
        GedTag tag;
        std::u16string label;
    };
    const FactKind& KindOf(FIELDCODE code, bool marriage);
    GedFactText TextOf(GedTag tag, const std::u16string& text);
    void WriteFacts(RecordRef record);
    void WriteFact(RecordRef record, FIELDCODE code, int occurrence);
    bool HasText(RecordNo n, FIELDCODE field) const;  // or citations of it
    void WriteText(int level, GedTag tag, RecordNo n, FIELDCODE field);
    void WriteDate(int level, DateValue date);

    // export_sources.cpp
    std::string SourceId(RecordNo source);
    void WriteCitations(int level, RecordRef record, FIELDCODE code, int occurrence = 0);
    std::string RepositoryId(const std::u16string& location);
    void WriteSources();
    void WriteSource(RecordNo number, const MasterSource& source);

    const FamilyFile& file_;
    const GedExportOptions& options_;
    const Rules rules_;
    GedWriter writer_;
    std::map<RecordNo, RecordNo> families_;  // with their numbers in the file
    std::map<RecordNo, RecordNo> sources_;   // likewise: those that were cited
    std::map<std::u16string, RecordNo> repositories_;
    std::map<FactNo, FactKind> kinds_;
    GedTextGuess guess_{file_};
    RecordNo adopted_ = 0;  // the last person with a fact of adoption or fostering
    std::vector<GedLoss> losses_;
    std::vector<RecordRef> cut_notes_;
};
