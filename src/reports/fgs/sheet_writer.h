#pragma once
// What the builders of a sheet share: whom it is about, and how fields become rows.

#include "model/fields/report_text.h"
#include "reports/document/recorded_facts.h"
#include "reports/fgs/sheet.h"
#include "reports/lds_facts.h"
#include "storage/styles/style_keys.h"

struct SheetFamily {
    RecordNo marriage = 0;
    RecordNo husband = 0, wife = 0;  // somebody without a marriage stands here alone, by sex
    std::vector<RecordNo> children = {};
    bool blank = false;
};

// Appends to the last block of a sheet.
class SheetWriter {
  public:
    SheetWriter(const SheetSource& source, const SheetFamily& family, Sheet& sheet);

    const SheetSource& source;
    const FamilyFile& file;
    const SheetFamily& family;
    Sheet& sheet;
    const LdsFacts facts;

    // For the rows that follow.
    FieldRow whose;
    bool empty_rows = false;  // a label stands without its value too
    bool citations = false;
    bool preferred_only = false;

    bool Setting(StyleKey key) const;
    int NewGroup() { return ++groups_; }

    SheetBlock& Begin(SheetBlock block);
    SheetBlock& block() { return sheet.blocks.back(); }
    void Add(std::vector<SheetCell> cells) { block().rows.push_back({std::move(cells)}); }
    void AddToRow(std::vector<SheetCell> cells);  // the last one
    void Rule(int width) { block().rows.push_back({.rule = width}); }

    std::u16string Text(FIELDCODE code, int occurrence = 0) const;  // empty for code 0
    std::u16string Name(RecordNo individual) const;                 // may be empty, to be filled in
    std::u16string NameAmongWords(RecordNo person) const;           // "(no name)" for that
    // "Born:", and with a number "Born 2:".
    SheetCell Label(FIELDCODE code, int number = 0) const;
    static SheetCell Word(int text, bool bold = false);  // in the place of a label

    // A label and a value, unless the value is empty and empty rows are off.
    void Line(SheetCell label, std::u16string value, SheetSlot slot = SlotWide);
    void Field(FIELDCODE code) { Line(Label(code), Text(code)); }
    // If they are wanted, and there are any.
    void Citations(FIELDCODE fact, int occurrence = 0, SheetSlot slot = SlotWide);
    // Those with a date or a place; of each only the first when that is wanted.
    std::vector<RecordedFact> FactsOf(RecordRef record) const;
    int NumberOf(const RecordedFact& fact) const;  // for its label; 0 when it stands alone
    // The rows of notes, under their heading.
    void Notes(RecordRef record);

    bool IsUnwed(RecordNo marriage) const;  // friends or partners

  private:
    const FactWalk walk_;
    FieldFormat format_;
    int groups_ = 0;
};

// Each adds its blocks. `entries` are lines of the style, with their field codes.
struct SheetEntry {
    FIELDCODE code;
    int line;
};
void Fgs_BuildMainPage(SheetWriter& out, SheetEntry entry);
void Fgs_BuildAddtRun(SheetWriter& out, std::span<const SheetEntry> entries);
